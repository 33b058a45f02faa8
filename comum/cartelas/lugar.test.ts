/*
 * Checks where texts go in the picture so that titles, captions and translated lines don't cover
 * each other. Cards are built with a few fields, put into a normalized project where tracks
 * matter, and handed to the placing functions with an `Onde`, which tells the box that a card
 * takes. Most cases use a made-up frame of ten lines, so that the expected places and sizes can be
 * worked out by hand. The last two measure with `linhasNoQuadro` and fixed letter widths, since
 * boxes and real frame shapes matter there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { emFormato } from '../formatos.ts';
import { linhasNoQuadro, type Medidor } from '../legendas.ts';
import { type Cartela, criarNormalizador, normalizarTexto } from '../projeto.ts';
import {
  afastarLinhas,
  afastarTitulos,
  ehTitulo,
  lugarDoTitulo,
  type Onde,
  posicaoDasLegendas,
  titulosQueCedem,
} from './lugar.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/** A frame of ten lines, in which each word takes a line. The first one of a text at the top is line 0. */
const onde: Onde = ({ texto, tamanho, posicao, deslocaY }) => {
  // Size scales the height: six words at 0.75 take 4.5 lines.
  const altura = texto.split(' ').length * tamanho;
  // A text at the top hangs from the edge, while the other two places fix its middle. `deslocaY`
  // is a share of the frame's height, so 0.01 moves it by a tenth of a line.
  const meio = { topo: altura / 2, centro: 5, baixo: 8 }[posicao]! + deslocaY * 10;
  const [y0, y1] = [meio - altura / 2, meio + altura / 2];
  // Negative if the top is cut, positive if the bottom is, else 0. A box from 2 to 11 gives 0.1;
  // if both ends stick out, only the top is told.
  return { x0: 0, x1: 1, y0, y1, cortadas: Math.min(0, y0 / 10) || Math.max(0, y1 / 10 - 1) };
};

/**
 * Widths grow with the number of letters alone, so results don't depend on an installed font.
 */
const medir: Medidor = (tamanho, textos) => ({
  larguras: textos.map(({ length }) => 0.6 * tamanho * length),
  espaco: 0.3 * tamanho,
  maiuscula: 0.7 * tamanho,
});

const titulo = (texto: string, campos: Partial<Cartela> = {}): Cartela =>
  normalizarTexto({ texto, inicio: 0, fim: 3, ...campos });
const legenda = (inicio: number, campos: Partial<Cartela> = {}): Cartela =>
  normalizarTexto({ texto: 'DITO', inicio, fim: inicio + 1, origem: 'legenda', ...campos });

test('a text without a place goes where no other is read, above captions in smaller letters if it must', () => {
  const casos: [texto: string, outras: Cartela[], lugar: [string, number]][] = [
    ['um', [], ['centro', 1]],
    ['um', [legenda(2.95), legenda(1, { posicao: 'baixo' })], ['centro', 1]],
    ['um dois', [legenda(1)], ['topo', 1]],
    ['um dois três quatro cinco seis', [legenda(1)], ['topo', 0.75]],
    ['um', [legenda(1), titulo('outro', { posicao: 'topo' })], ['baixo', 1]],
    ['um', [legenda(1), titulo('a b c d e f g h i j')], ['topo', 1]],
  ];
  for (const [texto, outras, [posicao, tamanho]] of casos)
    assert.deepEqual(lugarDoTitulo([titulo(texto)], outras, onde), { posicao, tamanho });
  // Without shrinking, the seven lines keep their size, though they reach over the caption at 4.5.
  assert.deepEqual(lugarDoTitulo([titulo('a b c d e f g')], [legenda(1)], onde, { encolhe: false }), {
    posicao: 'topo',
    tamanho: 1,
  });
});

test('a title stays one where nobody speaks under it, and only an unmarked card of another look is known by who speaks', () => {
  const dita = legenda(0);
  const casos: [campos: Partial<Cartela>, sobreFala: boolean, depois: boolean][] = [
    [{ origem: 'titulo' }, true, true],
    [{ pedido: 'fim|5|8' }, true, true],
    [{ animacao: 'nenhuma', tamanho: 1.2 }, true, true],
    [{}, true, false],
    [{ origem: 'srt' }, false, false],
  ];
  for (const [campos, ...esperado] of casos) {
    // The same card from 0 s, over the caption, and from 5 s, long after it has ended.
    const em = (inicio: number): boolean => {
      const uma = titulo('fim', { ...campos, inicio, fim: inicio + 3 });
      return ehTitulo(uma, [dita, uma]);
    };
    assert.deepEqual([em(0), em(5)], esperado, JSON.stringify(campos));
  }
});

test('captions send away the titles in their place, and the parts of one text together', () => {
  // Both parts carry the same request. Only the second one meets the caption at 2 to 3 s, yet the
  // first must move with it.
  const pedido = 'um dois|0|6';
  const textos = [
    titulo('um', { pedido, fim: 1 }),
    titulo('dois', { pedido, inicio: 1 }),
    titulo('movido', { deslocaY: 0.02 }),
    titulo('embaixo', { posicao: 'baixo' }),
    titulo('depois', { inicio: 4, fim: 5 }),
  ];
  const legendas = [legenda(2)];
  // It stands in the captions' place at their time, and stays only because its track is locked.
  const trancado = titulo('trancado');
  const projeto = normalizar({
    trilhas: [
      { tipo: 'texto', textos },
      { tipo: 'texto', trancada: true, textos: [trancado] },
      { tipo: 'texto', textos: legendas },
    ],
  });
  const afastados = afastarTitulos(projeto, projeto.trilhas[2]!.textos, onde);
  assert.deepEqual(
    afastados.map(({ partes, lugar }) => [partes.map(({ texto }) => texto), lugar]),
    [[['um', 'dois'], { posicao: 'topo', tamanho: 1 }]],
  );
});

test('a title gives way in another format alone, to captions that it was clear of and not where a hand put it', () => {
  // Letters of twice the height, as in a wide frame.
  const nele =
    (doFilme: string): Onde =>
    (cartela, formato = doFilme) =>
      onde(formato === '9:16' ? cartela : { ...cartela, tamanho: 2 * cartela.tamanho });
  const casos: [campos: Partial<Cartela>, lugar: string | undefined][] = [
    [{ posicao: 'topo' }, 'topo 0.65'],
    [{ posicao: 'topo', tamanho: 0.6 }, undefined],
    [{ posicao: 'centro' }, undefined],
    [{ posicao: 'topo', deslocaY: 0.01 }, undefined],
    // Long lists, over captions and without any.
    [{ posicao: 'topo', tamanho: 0.5, texto: 'a b c d e f g h' }, 'topo 0.25'],
    [{ posicao: 'topo', inicio: 5, fim: 8, texto: 'a b c d e f g h' }, 'topo 0.6'],
    [{ posicao: 'topo', inicio: 5, fim: 8, texto: 'a b c d e f g h', deslocaY: 0.01 }, 'topo 0.6'],
  ];
  for (const [campos, lugar] of casos) {
    const textos = [titulo('um dois três', campos), legenda(1)];
    const projeto = normalizar({ formato: '9:16', trilhas: [{ tipo: 'texto', textos }] });
    const largo = emFormato(projeto, '16:9');
    const cedem = titulosQueCedem(largo, nele('16:9')).map(
      ({ lugar: { posicao, tamanho } }) => `${posicao} ${tamanho}`,
    );
    // In the format it was made in, no title gives way, not even the one that overlaps the
    // caption.
    assert.deepEqual(
      [titulosQueCedem(projeto, nele('9:16')), cedem],
      [[], lugar ? [lugar] : []],
      JSON.stringify(campos),
    );
    // Changing the format and back must lose nothing.
    assert.deepEqual(emFormato(largo, '9:16'), projeto);
  }
});

test('captions go elsewhere than others that are read with them, and take turns at a transition', () => {
  const novas = [legenda(10), legenda(11)];
  // Sharing half a second with the caption before is a mere transition, so the place is kept.
  // Captions that run 0.2 s behind the new ones are read along with them and push them away. A
  // title gives up the middle to captions unless a hand has moved it.
  const casos: [outras: Cartela[], posicao: string][] = [
    [[legenda(9.5), titulo('um', { inicio: 10, fim: 12 })], 'centro'],
    [[legenda(10.2), legenda(11.2)], 'baixo'],
    [[legenda(10.2), legenda(11.2, { posicao: 'baixo' })], 'topo'],
    [[titulo('posto à mão', { inicio: 10, fim: 12, deslocaY: 0.02 })], 'baixo'],
  ];
  for (const [outras, posicao] of casos)
    assert.equal(posicaoDasLegendas(novas, outras, onde, 'centro'), posicao);
});

test('a translation over which captions have come goes elsewhere as a whole, if its track is open', () => {
  const linhas = [
    titulo('line', { origem: 'srt', fim: 1 }),
    titulo('other', { origem: 'srt', inicio: 2, fim: 3 }),
  ];
  // Lines at the top are already clear of the captions, and those on a locked track may not be
  // moved.
  for (const [posicao, trancada, para] of [
    ['centro', false, 'baixo'],
    ['topo', false, undefined],
    ['centro', true, undefined],
  ] as const) {
    const textos = linhas.map((linha) => ({ ...linha, posicao }));
    const projeto = normalizar({
      trilhas: [
        { tipo: 'texto', textos: [legenda(0), legenda(2)] },
        { tipo: 'texto', trancada, textos },
      ],
    });
    const afastadas = afastarLinhas(projeto, onde);
    assert.deepEqual(
      [afastadas?.posicao, afastadas?.linhas.length],
      [para, para && 2],
      `${posicao} ${trancada}`,
    );
  }
});

test('a title in a box leaves room for the captions below the box, not just below its letters', () => {
  const noFilme: Onde = (cartela) => linhasNoQuadro(cartela, { L: 1920, A: 1080 }, medir);
  const dita = legenda(1, { posicao: 'baixo', tamanho: 0.62, estilo: 'sombra', animacao: 'nenhuma' });
  // Only the style differs between the two runs, so the box alone makes the title leave.
  const lugares = ['contorno', 'caixa'].map((estilo) => {
    const receita = titulo('Receita de pão', { estilo, tamanho: 1.2, animacao: 'nenhuma', origem: 'titulo' });
    const projeto = normalizar({ formato: '16:9', trilhas: [{ tipo: 'texto', textos: [receita, dita] }] });
    return afastarTitulos(projeto, projeto.trilhas[0]!.textos.slice(1), noFilme).map(
      ({ lugar }) => lugar.posicao,
    );
  });
  assert.deepEqual(lugares, [[], ['topo']]);
});

test('in a lower frame a title keeps its size where a hand put it, and its distance from captions that came since', () => {
  const QUADROS = { '9:16': { L: 1080, A: 1920 }, '1:1': { L: 1080, A: 1080 } };
  const noFilme: Onde = (cartela, formato = '1:1') =>
    linhasNoQuadro(cartela, QUADROS[formato as keyof typeof QUADROS], medir);
  const lista = 'Bolo\nFubá\nLeite';
  // The list of three lines would be cut at either edge, so it is pulled back just enough, from
  // 0.45 to 0.427 or from -0.4 to -0.351, at its old size. The five lines, which no hand has
  // moved, shrink to 0.8 instead.
  const casos: [texto: string, campos: Partial<Cartela>, lugar: object | undefined][] = [
    // All of it is in the picture, nearer to the edge than a place with a name.
    ['@fulana', { tamanho: 0.5, deslocaY: 0.45 }, undefined],
    [lista, { tamanho: 0.5, deslocaY: 0.45 }, { posicao: 'centro', tamanho: 0.5, deslocaY: 0.427 }],
    [lista, { tamanho: 1, deslocaY: -0.4 }, { posicao: 'centro', tamanho: 1, deslocaY: -0.351 }],
    [`${lista}\nOvos\nSal`, { tamanho: 1 }, { posicao: 'centro', tamanho: 0.8 }],
  ];
  for (const [texto, campos, lugar] of casos) {
    // `_formato` says that the title was placed in the tall frame, while the project is now
    // square.
    const escrito = titulo(texto, { ...campos, _formato: '9:16', animacao: 'nenhuma' });
    const dita = legenda(1, { posicao: 'baixo', tamanho: 0.62, animacao: 'nenhuma' });
    const projeto = normalizar({ formato: '1:1', trilhas: [{ tipo: 'texto', textos: [escrito, dita] }] });
    assert.deepEqual(titulosQueCedem(projeto, noFilme)[0]?.lugar, lugar, JSON.stringify(campos));
  }
});
