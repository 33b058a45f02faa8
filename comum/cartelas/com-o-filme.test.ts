/*
 * Each test builds a small project, calls `acompanharFilme` while the clips still stand in their
 * old places, edits the clips and then calls the function it got back. That function compares the
 * film before and after and moves the cards in the project itself, so the checks read the tracks
 * afterwards. Clips are edited in place where they move or change speed. Where they are cut, new
 * pieces replace them, and a map from the old clip to its pieces goes along.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { janelas } from '../legendas.ts';
import { type Clipe, criarNormalizador } from '../projeto.ts';
import { acompanharFilme } from './com-o-filme.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

type Mudar = (a: Clipe, b: Clipe) => void;

/** "8-10 fim" is a card; "8-10 fim@9 já@9.5" one whose words are spoken then, for 0.2 s each. Nobody says "fim@9@". */
function cartelaDe(escrita: string) {
  const [tempos = '', ...ditas] = escrita.split(' ');
  const [inicio = 0, fim = 0] = tempos.split('-').map(Number);
  // The string has times of the film, while a card keeps its words in seconds from its own start:
  // in "8-10 fim@9", the word gets 1 to 1.2. A second @ leaves a third part after the split, if
  // only an empty one, and that makes the word `posta`.
  const palavras = ditas
    .map((dita) => dita.split('@'))
    .filter(([, t]) => t)
    .map(([texto, t, posta]) => ({
      texto,
      de: Number(t) - inicio,
      ate: Number(t) + 0.2 - inicio,
      posta: posta !== undefined,
    }));
  return { texto: ditas.join(' ').replace(/@[\d.@]+/g, ''), inicio, fim, palavras, ritmo: 'rajada' };
}

test('cards stay on their words while clips move and change their length', () => {
  // The second clip slides 0.4 s over the end of the first, which still plays up to 10. A caption
  // of the second goes from 10.1 to 9.7, and the one before it has to end there.
  const transicao: Mudar = (_a, b) => {
    b.inicio = 9.6;
  };
  // The first clip now takes 5 s, and the second follows at once. Words spoken at 2 and 3 are
  // heard at 1 and 1.5, but a title at 2-4 only begins earlier, at 1, and keeps its two seconds.
  const dobro: Mudar = (a, b) => {
    a.velocidade = 2;
    b.inicio = 5;
  };
  // The film ends at 15 instead of 20. A title from 17.8 lands at 13.9 and is cut at the end, as
  // 1.1 s are enough to read it. One from 18.2 would land at 14.1 with 0.9 s left, so it begins at
  // 13.2 and keeps its 1.8 s. A card that went on behind the old end, as 19-23, may still do so.
  const acabaAntes: Mudar = (_a, b) => {
    b.velocidade = 2;
  };
  // The film ends at 11.6, before the second title would begin. That one starts halfway between
  // the start of the first and the end, (10 + 11.6) / 2 = 10.8, and the first gives way there.
  const aparado: Mudar = (_a, b) => {
    b.saida = 1.6;
  };
  const semTransicao: Mudar = (_a, b) => {
    b.inicio = 10;
  };
  // Leaves five seconds of nothing between the clips. A card that went with its words would be
  // torn apart or stretched to 17.
  const separados: Mudar = (_a, b) => {
    b.inicio = 15;
  };
  const casos: [mudar: Mudar, antes: string[], depois: string[], inicioDeB?: number][] = [
    // The last caption before the seam ends when the next begins.
    [transicao, ['8-10 fim', '10.1-12 olá'], ['8-9.7 fim', '9.7-11.6 olá']],
    [transicao, ['8-10 no@9 fim@9.75', '10.1-12 olá'], ['8-9.7 no@9 fim@9.64', '9.7-11.6 olá']],
    [transicao, ['9-11 fim@9.5 olá@10.2', '11-12 já'], ['9-10.6 fim@9.5 olá@9.8', '10.6-11.6 já']],
    // It began just before the cut behind which its words are.
    [transicao, ['9.98-11 olá@10.1'], ['9.58-10.6 olá@9.7']],
    // Both at the same moment, and one spoken while the other clip's last word still is.
    [transicao, ['9.6-10 fim@9.6', '10-10.3 olá@10'], ['9.6-9.75 fim@9.6', '9.75-9.9 olá@9.75']],
    [transicao, ['9.8-10 fim@9.8', '10-10.4 olá@10'], ['9.8-10 fim@9.8', '9.6-9.8 olá@9.6']],
    // A title over both clips covered the caption before, too. What begins before the seam keeps its times.
    [transicao, ['7-13 Título', '10.1-12 olá'], ['7-13 Título', '9.7-11.6 olá']],
    [
      dobro,
      ['2-4 oi@2 tudo@3', '9-12 fim@9.4 olá@11', '12-13 já'],
      ['1-2 oi@1 tudo@1.5', '4.5-7 fim@4.7 olá@6', '7-8 já'],
    ],
    // Whoever reads a title needs as long for it over a faster film.
    [dobro, ['2-4 Título'], ['1-3 Título']],
    [dobro, ['8-12 Título'], ['4-8 Título']],
    // Where the film gets shorter, a title still ends with it, and has time to be read.
    [acabaAntes, ['16-19 Título'], ['13-15 Título']],
    [acabaAntes, ['17.8-20 Título'], ['13.9-15 Título']],
    [acabaAntes, ['18.2-20 Título'], ['13.2-15 Título']],
    [acabaAntes, ['19-23 Obrigado'], ['14.5-18.5 Obrigado']],
    // Two of them share what is left.
    [aparado, ['10-12.5 Receita', '12.5-15 Obrigado'], ['10-10.8 Receita', '10.8-11.6 Obrigado']],
    // Both clips are heard at the middle of "olá", and only the second one plays all of it.
    [semTransicao, ['8-10.4 fim@9 olá@9.85'], ['8-10.8 fim@9 olá@10.25'], 9.6],
    // A copied caption, of which nobody says a word, does as a title does.
    [separados, ['7-12 siga@9@ já@11@'], ['7-12 siga@9 já@11']],
    [acabaAntes, ['16-19 siga@16@ já@18@'], ['13-15 siga@13 já@14.333']],
    // The last word of the first one, rounded.
    [acabaAntes, ['8-10.005 já@9 fim@9.805'], ['8-10.005 já@9 fim@9.805'], 9.6],
  ];
  for (const [mudar, antes, depois, inicioDeB = 10] of casos) {
    const projeto = normalizar({
      trilhas: [
        {
          clipes: [
            { caminho: 'a.mp4', saida: 10 },
            { caminho: 'b.mp4', inicio: inicioDeB, saida: 10 },
          ],
        },
        { tipo: 'texto', textos: antes.map(cartelaDe) },
      ],
    });
    const [filme, texto] = projeto.trilhas;
    // Has to come before `mudar`, which changes the very clips whose old places are noted here.
    const levarCartelas = acompanharFilme(projeto);
    mudar(filme!.clipes[0]!, filme!.clipes[1]!);
    levarCartelas();
    // Read only now, because following the film gives the track a new list of cards. The result is
    // written as the cases are, with the words at times of the film.
    const ficaram = texto!.textos.map((cartela) => {
      const acesas = janelas(cartela).map(({ de }, i) => `${cartela.palavras![i]!.texto}@${de}`);
      return `${cartela.inicio}-${cartela.fim} ${acesas.join(' ') || cartela.texto}`;
    });
    // Both sides are sorted as text, so the order of the cards on the track isn't checked. The
    // message names the failing case by its cards.
    assert.deepEqual(ficaram.sort(), depois.toSorted(), antes.join());
  }
});

test('a title is shorter by what was cut out under it, as long as there is time to read it', () => {
  // The cut takes 0.9 s out of a title of 2 s, and 1.1 s are left: it ends at 3.1. A cut of 1.1 s
  // would leave 0.9, too little even for one word, and four words need more than 1.1, so both of
  // these keep the full length.
  for (const [texto, saida, entrada, fim] of [
    ['Título', 2.5, 3.4, 3.1],
    ['Título', 2.5, 3.6, 4],
    ['Três erros no pão', 2.5, 3.4, 4],
  ] as const) {
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'a.mp4', saida: 10 }] },
        { tipo: 'texto', textos: [cartelaDe('2-4 Título')] },
      ],
    });
    const [filme, escritas] = projeto.trilhas;
    const [escrita] = escritas!.textos;
    escrita!.texto = texto;
    const clipe = filme!.clipes[0]!;
    const levar = acompanharFilme(projeto);
    filme!.clipes = [
      { ...clipe, saida },
      { ...clipe, inicio: saida, entrada },
    ];
    // The pieces are new objects, and the map tells which clip they come from.
    levar(new Map([[clipe, filme!.clipes]]));
    assert.deepEqual([escrita!.inicio, escrita!.fim], [2, fim], texto);
  }
});

test('captions follow the film that is heard, not a silent one over it', () => {
  const projeto = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'a.mp4', saida: 5, mudo: true },
          { caminho: 'b.mp4', inicio: 5, saida: 5, mudo: true },
        ],
      },
      { clipes: [{ caminho: 'fala.mp4', saida: 10 }] },
      { tipo: 'texto', textos: [cartelaDe('6-7 olá')] },
    ],
  });
  const levarCartelas = acompanharFilme(projeto);
  // The voice on the second track hasn't moved. Following this silent clip would take the caption
  // to 5.6.
  projeto.trilhas[0]!.clipes[1]!.inicio = 4.6;
  levarCartelas();
  assert.equal(projeto.trilhas[2]!.textos[0]!.inicio, 6);
});

test('the last caption goes on over black while it is said, and no longer', () => {
  // The word is spoken from 9 to 9.2. With a picture up to 10 it is over in time, and the caption
  // ends with the picture. With one up to 8.5 it is still being said over black, so the caption
  // keeps its end at 12.
  for (const [corte, fim] of [
    [10, 10],
    [8.5, 12],
  ]) {
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'foto.png', inicio: 0, congelar: 12 }] },
        { tipo: 'audio', clipes: [{ caminho: 'voz.m4a', inicio: 0, saida: 9.5 }] },
        ...['fim', 'end'].map((dita) => {
          // Each caption has a track of its own, because only the last one on a track is cut at
          // the end of the picture.
          return { tipo: 'texto', textos: [{ ...cartelaDe(`8-12 ${dita}@9`), _ouvidaEm: 'voz.m4a' }] };
        }),
      ],
    });
    const [filme, , ...legendas] = projeto.trilhas;
    const levar = acompanharFilme(projeto);
    filme!.clipes[0]!.congelar = corte!;
    levar();
    assert.deepEqual(
      legendas.map(({ textos }) => textos[0]!.fim),
      [fim, fim],
    );
  }
});

test('a caption over a gap stays with its film, not with the picture that is seen through it', () => {
  // The middle of the caption, 5.05, falls into the gap between 5 and 5.1, where the photo alone
  // is seen. `_ouvidaEm` ties the caption to the film that moves.
  const projeto = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'foto.png', congelar: 10 }] },
      {
        clipes: [
          { caminho: 'fala.mp4', inicio: 1, saida: 4 },
          { caminho: 'fala.mp4', inicio: 5.1, entrada: 4.1, saida: 8 },
        ],
      },
      { tipo: 'texto', textos: [{ ...cartelaDe('4.5-5.6 olá@4.5 já@5.2'), _ouvidaEm: 'fala.mp4' }] },
    ],
  });
  const levarCartelas = acompanharFilme(projeto);
  for (const clipe of projeto.trilhas[1]!.clipes) clipe.inicio -= 1;
  levarCartelas();
  assert.equal(projeto.trilhas[2]!.textos[0]!.inicio, 3.5);
});

test('an imported caption stands over all the pieces that a pause cut has left of its film', () => {
  const projeto = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'a.mp4', saida: 12, _duracaoArquivo: 12 }] },
      { tipo: 'texto', textos: [{ texto: 'O plano custa mais', inicio: 4.1, fim: 9.3, origem: 'srt' }] },
    ],
  });
  const [filme, texto] = projeto.trilhas;
  const [clipe] = filme!.clipes;
  const levar = acompanharFilme(projeto);
  // Each piece begins where the one before it ends, so the pauses close up. Inside the caption
  // they took 0.2 + 0.4 + 0.2 s, which moves its end from 9.3 to 8.5.
  let inicio = 0;
  const pedacos = [
    [0, 4.1],
    [4.3, 5.1],
    [5.5, 6.5],
    [6.7, 9.3],
    [9.5, 12],
  ].map(([entrada = 0, saida = 0]) => {
    const pedaco = { ...clipe!, inicio, entrada, saida };
    inicio += saida - entrada;
    return pedaco;
  });
  filme!.clipes = pedacos;
  // Says that no struck word was cut. Moments of the caption that fell into the pauses therefore
  // still count as its film.
  levar(new Map([[clipe!, pedacos]]), () => false);
  assert.deepEqual(
    texto!.textos.map((cartela) => [cartela.inicio, cartela.fim]),
    [[4.1, 8.5]],
  );
});

test('a translation stays with the voice when narrated photos change places', () => {
  const projeto = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'a.jpg', congelar: 4 },
          { caminho: 'b.jpg', inicio: 4, congelar: 4 },
        ],
      },
      { tipo: 'audio', clipes: [{ caminho: 'voz.m4a', saida: 8 }] },
      { tipo: 'texto', textos: [{ ...cartelaDe('1-3 olá@1'), _ouvidaEm: 'voz.m4a' }] },
      { tipo: 'texto', textos: [{ texto: 'Hello', inicio: 1, fim: 3, origem: 'srt' }] },
    ],
  });
  const [a, b] = projeto.trilhas[0]!.clipes;
  const levar = acompanharFilme(projeto);
  // The translation lies over the first photo and would begin at 5 if it went along with that.
  a!.inicio = 4;
  b!.inicio = 0;
  levar();
  assert.deepEqual(
    projeto.trilhas.flatMap(({ textos }) => textos.map(({ inicio }) => inicio)),
    [1, 1],
  );
});

test('a caption whose end lies over the next clip stays there when film between them is played again', () => {
  const projeto = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'a.mp4', saida: 5, _duracaoArquivo: 20 },
          { caminho: 'a.mp4', inicio: 5, entrada: 12, saida: 20, _duracaoArquivo: 20 },
        ],
      },
      { tipo: 'texto', textos: [{ ...cartelaDe('4-5.08 fim@4.7'), _ouvidaEm: 'a.mp4' }] },
    ],
  });
  const levar = acompanharFilme(projeto);
  // The second clip now plays the file from 5 on, so second 12.08, over which the caption ended,
  // comes at 12.08 of the film. An edge that followed it would stretch the caption by seven
  // seconds.
  projeto.trilhas[0]!.clipes[1]!.entrada = 5;
  levar();
  assert.deepEqual(
    projeto.trilhas[1]!.textos.map(({ inicio, fim }) => [inicio, fim]),
    [[4, 5.08]],
  );
});
