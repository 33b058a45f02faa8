/*
 * Trims and cuts a captioned clip, undoes or extends that, and checks that the captions come back
 * as they were. Each edit of the film goes through acompanharFilme in two steps: it is called
 * before the clips change, and the function that it returns is called once they have. The clip
 * keeps its start on the timeline when it is trimmed, so a later entry moves what is said to the
 * left. Scenes are built anew for each run, since the edits write to the clips and tracks
 * themselves.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Cartela, normalizarClipe, normalizarTexto, TRILHA_PADRAO } from '../projeto.ts';
import { acompanharFilme } from './com-o-filme.ts';
import { corrigirPalavras } from './texto.ts';

/** "1-2.5 SIM claro" says a word at second 1 and one at second 2, for half a second each. */
function legenda(escrita: string): Cartela {
  const [tempos = '', ...textos] = escrita.split(' ');
  const [inicio = 0, fim = 0] = tempos.split('-').map(Number);
  // Times count from the start of the card, not of the film: in "3-6 HOJE TEM BOLO", TEM goes from
  // 1 to 1.5 and is heard at second 4.
  const palavras = textos.map((texto, i) => ({ texto, de: i, ate: i + 0.5 }));
  // The clip plays its file from 0 at normal speed, so a second of the film is also the second of
  // the file.
  const ouvida = { _ouvidaEm: 'a.mp4', _ouvidaAos: inicio, ritmo: 'rajada' };
  return normalizarTexto({ texto: textos.join(' '), inicio, fim, palavras, ...ouvida });
}

/** A talk of eight seconds, with captions for each. */
function montar() {
  const escritas = ['0-1 BOM', '1-3 DIA! GENTE', '3-6 HOJE TEM BOLO', '6-7 DE', '7-8 MILHO'];
  const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 8, _duracaoArquivo: 8 });
  const filme = { ...TRILHA_PADRAO, clipes: [clipe] };
  const texto = { ...TRILHA_PADRAO, tipo: 'texto' as const, textos: escritas.map(legenda) };
  const projeto = { trilhas: [filme, texto] };
  return {
    projeto,
    clipe,
    texto,
    aparar(entrada: number, saida: number): void {
      const levar = acompanharFilme(projeto);
      // The clip stays the same object: filme.ts takes a clip for trimmed, and not for cut or
      // gone, by its identity.
      Object.assign(clipe, { entrada, saida });
      levar();
    },
    apagar: (qual: string) => {
      texto.textos = texto.textos.filter((cartela) => cartela.texto !== qual);
    },
  };
}
type Cena = ReturnType<typeof montar>;

test('a trim that is taken back leaves the captions as they were, wherever its edge has been', () => {
  // Comes from a scene of its own, which no trim touches.
  const eram = montar().texto.textos;
  for (let t = 0.25; t < 8; t += 0.25)
    for (const passos of [
      [[0, t]],
      [[t, 8]],
      // On in the same direction, and back in two steps.
      [
        [0, (t + 8) / 2],
        [0, t],
        [0, (t + 8) / 2],
      ],
      [
        [t / 2, 8],
        [t, 8],
        [t / 2, 8],
      ],
    ]) {
      const { aparar, texto } = montar();
      for (const [entrada, saida] of passos) aparar(entrada!, saida!);
      aparar(0, 8);
      // The way through JSON drops fields that are set to undefined, which the strict comparison
      // would count as a difference.
      assert.deepEqual(JSON.parse(JSON.stringify(texto.textos)), eram, JSON.stringify(passos));
    }
});

test('a typed word stays before the said one once a trim through both is taken back', () => {
  const { aparar, texto } = montar();
  const legenda = texto.textos[3]!;
  Object.assign(legenda, { palavras: corrigirPalavras(legenda, 'SÓ DE'), texto: 'SÓ DE' });
  // A copy, because following the film may write new words into the card.
  const eram = structuredClone(legenda.palavras);
  // DE was heard from 6 to 6.5, so an entry at 6.3 goes through the words instead of beside them.
  aparar(6.3, 8);
  aparar(0, 8);
  assert.deepEqual(texto.textos[3]!.palavras, eram);
});

test('a trim that is taken back brings the captions back that it has hidden', () => {
  const casos: [caso: string, editar: (cena: Cena) => void, ficam: string][] = [
    [
      'its end',
      ({ aparar }) => {
        aparar(0, 1.5);
        aparar(0, 8);
      },
      '0 BOM, 1 DIA! GENTE, 3 HOJE TEM BOLO, 6 DE, 7 MILHO',
    ],
    [
      'down to a pause, and only in part',
      ({ aparar }) => {
        // No word is said between 2.6 and 2.9, so no caption has one left. The next trim reaches
        // GENTE, HOJE and TEM, and the last one BOM and DIA!; BOLO, at 5, stays out.
        aparar(2.6, 2.9);
        aparar(1.9, 4.6);
        aparar(0, 4.6);
      },
      '0 BOM, 1 DIA! GENTE, 3 HOJE TEM',
    ],
    [
      'what somebody deleted meanwhile, and before',
      ({ aparar, apagar }) => {
        apagar('DE');
        // Hides the cards from second 3 on while BOM still stands, so BOM is deleted in plain view
        // and HOJE TEM BOLO has to return without it.
        aparar(0, 2.6);
        apagar('BOM');
        aparar(0, 8);
        apagar('MILHO');
        aparar(0, 5);
        aparar(0, 8);
      },
      '1 DIA! GENTE, 3 HOJE TEM BOLO',
    ],
    [
      'of a clip that was captioned anew',
      ({ aparar, texto }) => {
        aparar(0, 2.6);
        // The new card says all that the trimmed clip still says. Only what comes after it may
        // return, or DIA! GENTE would stand there twice.
        texto.textos = [legenda('0-2.6 BOM DIA! GENTE')];
        aparar(0, 8);
      },
      '0 BOM DIA! GENTE, 3 HOJE TEM BOLO, 6 DE, 7 MILHO',
    ],
    [
      'of a clip that was cut in two since',
      ({ aparar, projeto, clipe }) => {
        aparar(1, 6);
        const levar = acompanharFilme(projeto);
        // Of many cuts at once, each is followed without the captions first.
        const levarClipes = acompanharFilme({ trilhas: projeto.trilhas.slice(0, 1) });
        const pedacos = [
          { ...clipe, saida: 3 },
          { ...clipe, inicio: 2, entrada: 3 },
        ];
        projeto.trilhas[0]!.clipes = pedacos;
        // The map names the pieces that a clip became. In filme.ts, a clip that left its track
        // without such an entry counts as gone, and its captions with it.
        levarClipes(new Map([[clipe, pedacos]]));
        levar(new Map([[clipe, pedacos]]));
        // Has to be taken anew, as the earlier one knows the clip before the cut.
        const abrir = acompanharFilme(projeto);
        // The second piece plays the file from 3 at second 2 of the film, so DE, at 6 in the file,
        // returns at 5 and MILHO at 6. BOM stays hidden because the first piece still enters at 1.
        pedacos[1]!.saida = 8;
        abrir();
      },
      '0 DIA! GENTE, 2 HOJE TEM BOLO, 5 DE, 6 MILHO',
    ],
  ];
  for (const [caso, editar, ficam] of casos) {
    const cena = montar();
    editar(cena);
    assert.equal(cena.texto.textos.map(({ inicio, texto }) => `${inicio} ${texto}`).join(', '), ficam, caso);
  }

  const { texto, aparar } = montar();
  aparar(0, 2.6);
  // Only the cards in view are styled. The single entry expected below means that those which were
  // hidden return in the same look.
  for (const cartela of texto.textos) Object.assign(cartela, { cor: '#F2C94C', animacao: 'pop' });
  aparar(0, 8);
  assert.deepEqual(
    new Set(texto.textos.map(({ cor, animacao }) => `${cor} ${animacao}`)),
    new Set(['#F2C94C pop']),
  );
});

test('an imported caption over two takes has its whole time again once either trim is taken back', () => {
  // The first span reaches one second into each clip, so either trim takes all that it covered
  // there. The second reaches two seconds into the first clip, which keeps one of them, and half a
  // second into the other, which loses it.
  for (const [inicio, fim] of [
    [9, 11],
    [8, 10.5],
  ]) {
    const [a, b] = ['a.mp4', 'b.mp4'].map((caminho, i) =>
      normalizarClipe({ caminho, inicio: 10 * i, saida: 10, _duracaoArquivo: 10 }),
    );
    const textos = [normalizarTexto({ texto: 'FIM E COMEÇO', inicio, fim, origem: 'srt' })];
    const texto = { ...TRILHA_PADRAO, tipo: 'texto' as const, textos };
    const projeto = { trilhas: [{ ...TRILHA_PADRAO, clipes: [a!, b!] }, texto] };
    for (const [saida, entrada] of [
      [9, 0],
      [10, 0],
      [10, 1],
      [10, 0],
    ]) {
      const levar = acompanharFilme(projeto);
      Object.assign(a!, { saida });
      // The second clip starts where the first one ends, so that a trim leaves no gap between
      // them.
      Object.assign(b!, { inicio: saida, entrada });
      levar();
    }
    assert.deepEqual(
      texto.textos.map((cartela) => [cartela.texto, cartela.inicio, cartela.fim]),
      [['FIM E COMEÇO', inicio, fim]],
    );
  }
});

test('a trim that is taken back leaves a translation beside the captions as it was, and these beside it', () => {
  const linhas = ['0.9-3.1 Good bom dia', '3.1-6 There is bolo today'].map((escrita) => {
    const { texto, inicio, fim } = legenda(escrita);
    // Takes only text and times from the helper: without words or the name of a file, the line
    // counts as imported.
    return normalizarTexto({ texto, inicio, fim, origem: 'srt', posicao: 'baixo' });
  });
  for (let t = 0.5; t < 8; t += 0.5)
    for (const [entrada, saida] of [
      [0, t],
      [t, 8],
    ]) {
      const { projeto, texto, aparar } = montar();
      projeto.trilhas.push({ ...texto, textos: structuredClone(linhas) });
      // The position tells a translation from a caption, so a card that returned in the look of
      // the other row would show. Order and times are not compared.
      const lidas = (): string[] =>
        projeto.trilhas.flatMap(({ textos }) => textos.map((uma) => `${uma.texto} ${uma.posicao}`)).sort();
      const eram = lidas();
      aparar(entrada!, saida!);
      aparar(0, 8);
      assert.deepEqual(lidas(), eram, `${entrada}-${saida}`);
    }
});

test('a trim of a voice that is taken back brings its captions back, whatever lies over it on its track', () => {
  // One that was heard names its file. A line that was imported doesn't, and may belong to any sound of the track.
  for (const fonte of [{}, { _ouvidaEm: undefined, palavras: undefined, origem: 'srt' }]) {
    const { projeto, texto, clipe, aparar } = montar();
    texto.textos = texto.textos.map((uma) => normalizarTexto({ ...uma, ...fonte }));
    // Both sounds lie over the voice while HOJE TEM BOLO stands there, from 3 to 6, and are still
    // there when the voice is trimmed to 2.5.
    const efeitos = [4, 5].map((inicio) => normalizarClipe({ caminho: `${inicio}.wav`, inicio, saida: 0.5 }));
    Object.assign(projeto.trilhas[0]!, { tipo: 'audio', clipes: [clipe, ...efeitos] });
    const eram = JSON.parse(JSON.stringify(texto.textos));
    aparar(0, 2.5);
    aparar(0, 8);
    assert.deepEqual(JSON.parse(JSON.stringify(texto.textos)), eram, JSON.stringify(fonte));
  }
});
