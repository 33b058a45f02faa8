/*
 * Pins down the cover studio's rules with exact results: how a title is wrapped, sized and laid
 * out, how the picture is framed and adjusted, where the title goes, and what the cover check
 * says. Nothing is drawn: text widths come from small measuring functions, and a picture is a
 * plain object with a natural size. Where a test has many cases, a local helper fills in the
 * common fields, so that a case shows only what it changes. The tests share constants alone, and
 * can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FORMATOS, type FormatoDeCapa } from '../../comum/capa.ts';
import { normalizarClipe } from '../../comum/projeto.ts';
import { ids } from '../../comum/registro.ts';
import { comporTexto, enquadrar, rostoNaCapa } from './compor.ts';
import { conferir, type MedidasDaCapa } from './conferir.ts';
import { enquadreDoFilme } from './enquadre.ts';
import { ajustarPixels } from './pixels.ts';
import { melhorCorpo, quebrarLinhas } from './titulo.ts';
import { escolherPosicao, type Rosto } from './zonas.ts';

/**
 * One unit a letter, so the widths in the wrapping cases are counts of characters.
 */
const letras = (texto: string): number => texto.length;
/**
 * Two words never fit together, whatever the size, so a title takes as many lines as it has words.
 */
const umaPorLinha = (texto: string): number => (texto.includes(' ') ? Number.POSITIVE_INFINITY : 1);

// "um dois" is exactly 7 wide and stays whole. "Vela rosa R$" would fit in 12, so that case fails
// if the price is no longer held together by its no-break space.
test('a title is wrapped at words, up to the exact width, and never inside a word', () => {
  const casos: [texto: string, largura: number, linhas: number, esperado: string[] | null][] = [
    ['  ', 9, 3, []],
    [' um  dois\ntrês quatro ', 7, 3, ['um dois', 'três', 'quatro']],
    ['um dois três quatro', 7, 2, null],
    ['um paralelepípedo', 9, 3, null],
    ['Vela rosa R$ 39,90', 12, 3, ['Vela rosa', 'R$\xa039,90']],
    ['初心者向け 動画編集のコツ', 10, 3, ['初心者向け 動画', '編集のコツ']],
  ];
  for (const [texto, largura, linhas, esperado] of casos)
    assert.deepEqual(quebrarLinhas(texto, letras, largura, linhas), esperado, texto);
});

// Text is as wide as its letters times the size, and three lines are allowed.
test('the size goes down by two from the ceiling, and ends at the floor whether the text fits or not', () => {
  const corpo = (texto: string, larguraMax: number, teto: number, alturaMax?: number) =>
    melhorCorpo(texto, (parte, px) => parte.length * px, larguraMax, 3, teto, 24, alturaMax);
  // 157.6 is rounded to 158, so the even sizes are tried: 26 needs 104 of the 100, and 24 fits.
  assert.deepEqual(corpo('abcd', 100, 157.6), { px: 24, linhas: ['abcd'] });
  // From 203 the odd sizes are tried, and 25 fills the 100 exactly.
  assert.deepEqual(corpo('abcd', 100, 203), { px: 25, linhas: ['abcd'] });
  // Here the height decides: one line at 86 takes 86 × 1.16 = 99.76, and at 88 it would take more
  // than 100.
  assert.deepEqual(corpo('a b', 300, 100, 100), { px: 86, linhas: ['a b'] });
  // At the floor the limit of three lines is given up, so all four words are kept.
  assert.deepEqual(corpo('a b c d', 24, 203), { px: 24, linhas: ['a', 'b', 'c', 'd'], apertado: true });
  // "bcdef" is 120 wide even at 24, so no wrapping exists and the text comes back as one line.
  assert.deepEqual(corpo('a bcdef', 100, 40), { px: 24, linhas: ['a bcdef'], apertado: true });
});

const COMUNS = { apoio: '', estilo: 'contorno', posicao: 'topo', destaque: '#C6FF00' } as const;

// Each column isolates one limit: a text that always fits shows the ceiling, three forced lines
// show the height, and a word ten times as wide as its size shows the width. The margin is read
// from the top of the box, which is why the shared position is the top.
test('each format has its own ceiling, height, width and margin for the title', () => {
  const esperado: Record<
    FormatoDeCapa,
    [teto: number, emTresLinhas: number, aoLargo: number, margem: number]
  > = {
    youtube: [158, 82, 110, 43],
    short: [288, 154, 72, 115],
    quadrado: [238, 124, 92, 65],
    feed: [203, 131, 91, 81],
    podcast: [308, 160, 120, 84],
  };
  for (const formato of ids(FORMATOS)) {
    const compor = (titulo: string, medir: (texto: string, px: number) => number) =>
      comporTexto({ ...COMUNS, formato, titulo }, FORMATOS[formato], medir);
    const solta = compor('oi', () => 1);
    assert.deepEqual(
      [
        solta?.corpo,
        compor('um dois três', umaPorLinha)?.corpo,
        compor('larga', (_, px) => 10 * px)?.corpo,
        solta?.caixa.y,
      ],
      esperado[formato],
      formato,
    );
  }
});

// Every text measures four times its size, so the title's 4 × 158 = 632 sets the width of the box.
// The support line starts at 43 + 183 + 28 = 254.
test('the support line keeps its case under the title, and the style puts its bars behind both', () => {
  const compor = (campos: object) =>
    comporTexto(
      { ...COMUNS, formato: 'youtube', titulo: 'um título', apoio: ' e o Apoio ', ...campos },
      FORMATOS.youtube,
      (_, px) => 4 * px,
    );
  const linhas = [
    { texto: 'UM TÍTULO', px: 158, y: 43 },
    { texto: 'e o Apoio', px: 73, y: 254 },
  ];
  // 183 for the title, 28 between the two, 88 for the support line.
  const caixa = { x: 324, y: 43, w: 632, h: 299 };
  assert.deepEqual(compor({}), { barras: [], linhas, caixa, corpo: 158 });
  // The dark bar runs past the foot of the text, which is at 43 + 299 = 342.
  assert.deepEqual(compor({ estilo: 'faixa' })?.barras, [
    { cor: 'rgb(0 0 0 / 0.62)', y: 0, h: 441 },
    { cor: '#C6FF00', y: 0, h: 9 },
  ]);
  assert.deepEqual(compor({ estilo: 'bloco', posicao: 'rodape' })?.barras, [
    { cor: '#C6FF00', y: 315, h: 425 },
  ]);
  assert.equal(compor({ posicao: 'centro' })?.caixa.y, 211);
  // A support line alone makes no layout: without a title there is nothing to place.
  for (const sem of [{ estilo: 'limpo' }, { titulo: ' ' }]) assert.equal(compor(sem), null);
});

// At zoom 1 the picture is 1920 wide on a cover of 1080, so 840 is spare and the centre is at
// -420. Nothing is spare in height, so `dy` changes nothing there.
test('the picture covers the cover, an offset of 1 shows its left edge, and its face moves with it', () => {
  const img = { naturalWidth: 1920, naturalHeight: 1080 };
  const capa = { largura: 1080, altura: 1080 };
  const rosto: Rosto = { cx: 0.25, cy: 0.5, w: 0.1, h: 0.2 };
  const em = (campos: object) => {
    const E = { img, rosto, zoom: 1, dx: 0, dy: 0, ...campos };
    return [enquadrar(img, capa, E), rostoNaCapa(E, capa)];
  };
  // The face's width goes from a fraction of the picture to one of the cover.
  const w = 0.1 * (1920 / 1080);
  assert.deepEqual(em({ dy: 1 }), [
    { x: -420, y: 0, w: 1920, h: 1080 },
    { cx: 60 / 1080, cy: 0.5, w, h: 0.2 },
  ]);
  assert.deepEqual(em({ dx: 1 }), [
    { x: 0, y: 0, w: 1920, h: 1080 },
    { cx: 480 / 1080, cy: 0.5, w, h: 0.2 },
  ]);
  // The face's centre lands at 960 - 2760 = -1800, outside the cover, and isn't clamped.
  assert.deepEqual(em({ zoom: 2, dx: -1, dy: -1 }), [
    { x: -2760, y: -1080, w: 3840, h: 2160 },
    { cx: -1800 / 1080, cy: 0, w: 2 * w, h: 0.4 },
  ]);
});

test('a cover begins with the piece of the picture that the film shows', () => {
  const img = { naturalWidth: 1920, naturalHeight: 1080 };
  const [alta, quadrada, larga] = [
    { largura: 1080, altura: 1920 },
    { largura: 1080, altura: 1080 },
    { largura: 1920, altura: 1080 },
  ];
  // The film is upright, 9:16, whatever the shape of the cover.
  const ver = (encaixe: string, chave: object, capa: typeof alta, campos = {}): number[] => {
    const chaves = [{ t: 0, ...chave }];
    const _quadroDasChaves = { proporcao: 9 / 16 };
    const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 4, chaves, _quadroDasChaves, ...campos });
    const { zoom, dx, dy } = enquadreDoFilme({ encaixe }, { clipe, t: 1, img }, capa);
    // Adding 0 turns -0 into 0, which a strict comparison tells apart.
    return [zoom, dx, dy].map((valor) => Math.round(valor * 100) / 100 + 0);
  };
  // The picture is 3.16 film widths wide, which leaves 1.08 spare on each side: 0.8 / 1.08 = 0.74.
  assert.deepEqual(ver('cortar', { x: -0.8 }, alta), [1, 0.74, 0]);
  // The picture is mirrored and turned before it comes here.
  assert.deepEqual(ver('cortar', { x: -0.8 }, alta, { espelhar: true, girar: 90 }), [1, 0.74, 0]);
  // The same place on a wider cover: 0.3 of a film width is 182 px of the picture, out of 420
  // spare.
  assert.deepEqual(ver('cortar', { x: -0.3 }, quadrada), [1, 0.43, 0]);
  assert.deepEqual(ver('cortar', { x: -0.8 }, larga), [1, 0, 0]);
  // A scale of 3.161 makes the whole picture, fitted inside the frame, fill it as a crop would.
  assert.deepEqual(ver('desfoque', { escala: 3.161, x: 0.5 }, alta), [1, -0.46, 0]);
  assert.deepEqual(ver('desfoque', {}, alta), [1, 0, 0]);
});

test('pixels are clamped only once all three adjustments are made', () => {
  const ajustar = (...ajuste: [number, number, number]): number[] => {
    // This array rounds and clamps whatever is written to it, as a canvas's data does.
    const data = new Uint8ClampedArray([200, 100, 50, 7]);
    ajustarPixels({ data }, ...ajuste);
    return [...data];
  };
  assert.deepEqual(ajustar(1, 1, 1), [200, 100, 50, 7]);
  // Red goes to 400 and back to 264 before it is cut to 255. Clamped after the brightness, it
  // would end at 192.
  assert.deepEqual(ajustar(2, 0.5, 1), [255, 164, 114, 7]);
  assert.deepEqual(ajustar(1, 1, 0), [124, 124, 124, 7]);
  assert.deepEqual(ajustar(1, 2, 0.5), [196, 96, 46, 7]);
});

// On YouTube the foot touches the player's clock, so the top wins until a face lies there. The
// centre then costs nothing. Formats without zones tie, and keep the foot.
test('the automatic position keeps clear of the player and of the face', () => {
  const rosto = { cx: 0.5, cy: 0.2, w: 0.2, h: 0.25 };
  const sem = { youtube: 'topo', short: 'centro', quadrado: 'rodape', feed: 'topo', podcast: 'rodape' };
  for (const formato of ids(FORMATOS)) assert.equal(escolherPosicao(formato, null), sem[formato], formato);
  assert.equal(escolherPosicao('youtube', rosto), 'centro');
});

test('the cover check tells what will not work in a feed', () => {
  // Passes every rule that applies to it. With sides of 1000, a box reads as thousandths of the
  // cover.
  const boa: MedidasDaCapa = {
    W: 1000,
    H: 1000,
    formato: 'quadrado',
    estilo: 'contorno',
    corTexto: '#FFFFFF',
    palavras: 8,
    caixa: { x: 100, y: 100, w: 800, h: 200 },
    corpo: 100,
    rosto: null,
    quadro: null,
  };
  /** "! " before the detail of a rule that failed. */
  const regra = (id: string, campos: Partial<MedidasDaCapa>): string | undefined => {
    // A rule that doesn't apply is missing from the list, and gives undefined. A list of zones is
    // joined by bare commas, since nothing is translated here.
    const item = conferir({ ...boa, ...campos }).itens.find((um) => um.id === id);
    return (
      item && `${item.ok ? '' : '! '}${item.det.replace(/\{(\w)\}/g, (_, nome) => String(item.vars?.[nome]))}`
    );
  };
  assert.equal(conferir(boa).veredito, 'APROVADA');
  assert.deepEqual(conferir({ ...boa, estilo: 'limpo' }), {
    itens: [{ id: 'texto', ok: false, rot: 'Sem título', det: 'estilo "sem texto"' }],
    veredito: 'SEM TEXTO',
  });
  // Cases sit on both sides of a limit where they can: contrast passes at 7.0 and fails at 6.9,
  // and type of 31.25 on a width of 1000 shrinks to 10 px at 320. A colour that isn't six hex
  // digits counts as white, so "#f00" passes where "#ff0000" fails.
  const casos: [id: string, campos: Partial<MedidasDaCapa>, esperado: string | undefined][] = [
    ['texto', { palavras: 0 }, '! escreva um título'],
    ['contraste', { corTexto: 'branco' }, '21.0:1 com o contorno'],
    ['contraste', { corTexto: '959595' }, '7.0:1 com o contorno'],
    ['contraste', { corTexto: '#949494' }, '! 6.9:1 com o contorno — escolha uma cor de texto mais clara'],
    ['contraste', { corTexto: '#f00', estilo: 'faixa' }, 'faixa escura atrás'],
    [
      'contraste',
      { corTexto: '#ff0000', estilo: 'faixa' },
      '! 5.3:1 — o texto é escuro demais para a faixa escura',
    ],
    ['contraste', { corTexto: '#000000', estilo: 'bloco' }, 'bloco de cor atrás'],
    ['feed', { corpo: 31.25 }, '10 px de corpo numa miniatura de 320 px'],
    ['feed', { corpo: 24 }, '! 8 px de corpo numa miniatura de 320 px — encurte o título'],
    ['zonas', {}, 'este formato não tem zona coberta'],
    ['zonas', { formato: 'feed' }, 'nada coberto'],
    ['zonas', { formato: 'feed', caixa: { x: 0, y: 822, w: 1000, h: 100 } }, 'nada coberto'],
    [
      'zonas',
      { formato: 'short', caixa: { x: 100, y: 100, w: 800, h: 300 } },
      '! o texto invade: barra do topo do app,botões laterais do app (posição aproximada)',
    ],
    ['rosto', {}, undefined],
    ['rosto', { rosto: { cx: 0.5, cy: 0.37, w: 0.2, h: 0.2 } }, 'texto não cobre o rosto'],
    ['rosto', { rosto: { cx: 0.5, cy: 0.3, w: 0.2, h: 0.2 } }, '! o texto cobre 50% do rosto'],
    ['palavras', {}, '8 palavra(s)'],
    ['palavras', { palavras: 9 }, '! 9 palavra(s) — até 8 lê melhor'],
    ['quadro', { quadro: { brilho: null, borrao: 99 } }, undefined],
    ['quadro', { quadro: { brilho: 28, borrao: null } }, 'medido'],
    ['quadro', { quadro: { brilho: 232, borrao: 9 } }, 'medido'],
    [
      'quadro',
      { quadro: { brilho: 233, borrao: 1 } },
      '! escuro, estourado ou fora de foco — troque o quadro',
    ],
    [
      'quadro',
      { quadro: { brilho: 99, borrao: 9.1 } },
      '! escuro, estourado ou fora de foco — troque o quadro',
    ],
  ];
  // The message names the rule and the changed fields, since many cases share a rule.
  for (const [id, campos, esperado] of casos)
    assert.equal(regra(id, campos), esperado, `${id} ${JSON.stringify(campos)}`);
});
