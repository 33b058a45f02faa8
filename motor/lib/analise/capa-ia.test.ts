/*
 * Checks how frames and titles are chosen for a cover, from the bare ranking rules up to pictures
 * cut from real films. Titles are tried on timed words, and the ranking on blank competitors, so
 * that every point in a result comes from the rule under test. The other tests make small films
 * with ffmpeg, and set face readings for them before the choice asks for any. Colours are compared
 * as raw RGB bytes, either with known levels or with the film that the same clip gives.
 */
import assert from 'node:assert/strict';
import { readdirSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { test } from 'node:test';
import { aparenciaDe } from '../../../comum/clipes.ts';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { filmar } from '../../../testes/filme.ts';
import { foto, midia, video } from '../../../testes/midia.ts';
import { macCom, porRostos } from '../../../testes/nativos.ts';
import { dizer } from '../../../testes/palavras.ts';
import { exec } from '../programas/ff.ts';
import { encurtar } from './capa-ia/encurtar.ts';
import { type Concorrente, classificar, comRosto } from './capa-ia/escolha.ts';
import { frasesDe } from './capa-ia/titulos.ts';
import {
  escolherQuadros,
  quadroEm,
  quantosQuadros,
  sugerirTitulos,
  tituloSoComPalavrasDitas,
} from './capa-ia.ts';

const quadro = (segundo: number, nota = 0): Concorrente => ({
  segundo,
  nota,
  motivos: [],
  rosto: null,
  brilho: null,
  contraste: null,
  borrao: null,
});

/** Four seconds of one picture, in whose last the face meter sees a face. */
async function comRostoNoFim(): Promise<string> {
  // The face covers 0.2 × 0.3 = 0.06 of the picture, worth 400 × 0.06 = 24 points. As the picture
  // never changes, nothing else sets a late frame above an early one.
  const parado = await video({ imagem: 'smptebars', segundos: 4, fps: 5, tom: 0 });
  porRostos(parado, [{ t: 0 }, { t: 4, x: 0.5, y: 0.4, w: 0.2, h: 0.3 }]);
  return parado;
}

/** Red, green and blue of each pixel. */
const pontosDe = (imagem: string): Promise<Buffer> =>
  exec(['-v', 'error', '-i', imagem, '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'], { encoding: 'buffer' });

/**
 * Looks at the first three bytes alone, so a caller who wants another pixel passes a view that
 * begins there. Four levels of slack absorb the losses of YUV and of compression.
 */
function assertCor(pontos: Buffer, cor: number[]): void {
  const perto = cor.every((nivel, i) => Math.abs(pontos[i]! - nivel) <= 4);
  assert.ok(perto, `${[...pontos.subarray(0, 3)]} instead of ${cor}`);
}

test('a phrase is shortened by removing words only', () => {
  // In order: two openings dropped one by one; two openings of two words, then the clause that
  // ends at the semicolon; a cut after the comma; a cut before "e", the seventh word; a cut at
  // eight words that then loses the weak "de um"; and a question of nine words, which stays whole
  // because questions may have eleven.
  const casos: [frase: string, titulo: string][] = [
    ['Então, gente, o segredo do vídeo viral é simples.', 'o segredo do vídeo viral é simples'],
    ['E aí, vamos lá, isso funciona bem; o resto não', 'isso funciona bem'],
    [
      'Eu fiz três vídeos diferentes, e o último passou de um milhão de views.',
      'Eu fiz três vídeos diferentes',
    ],
    ['Eu testei cinco apps de edição e o último foi o melhor', 'Eu testei cinco apps de edição'],
    ['Hoje eu vou mostrar o preço de um vídeo bom', 'Hoje eu vou mostrar o preço'],
    ['Você sabe por que o seu vídeo não viraliza?', 'Você sabe por que o seu vídeo não viraliza?'],
  ];
  for (const [frase, titulo] of casos) assert.equal(encurtar(frase), titulo);
});

test('a pause of 0.6 s ends a phrase', () => {
  const com = (de: number) =>
    frasesDe([
      { texto: 'um', de: 1, ate: 1.1 },
      { texto: ' dois', de, ate: 2 },
    ]);
  // The first word ends at 1.1, so the pauses are 0.59 and 0.6. In floating point 1.7 − 1.1 falls
  // just short of 0.6: a bare subtraction compared with 0.6 would join the second pair too.
  assert.deepEqual(com(1.69), [{ texto: 'um dois', de: 1, ate: 2 }]);
  assert.equal(com(1.7).length, 2);
});

test('one title of each type comes before a second of any, and none comes twice', () => {
  // "Comodidade" begins with the letters of "Como" and must still count as a plain phrase. The
  // question at 20 is the second of its type and gives way to the number and the phrase.
  const palavras = [
    ...dizer('Comodidade importa para todo mundo.', 0),
    ...dizer('Qual o segredo dos 3 vídeos?', 10),
    ...dizer('Como fazer dois cortes bons?', 20),
    ...dizer('Eu fiz dez vídeos ontem.', 30),
    ...dizer('Muito obrigado.', 40),
  ];
  const resumo = (...args: Parameters<typeof sugerirTitulos>) =>
    sugerirTitulos(...args).map(({ tipo, de, pontos }) => `${tipo} ${de} ${pontos}`);
  assert.deepEqual(resumo(palavras), ['pergunta 10 10', 'numero 30 4', 'frase-forte 0 2']);
  // The hook begins at 0.2, after its phrase has begun at 0, and still claims it. With 5 points
  // that phrase now passes the number's 4.
  assert.deepEqual(resumo(palavras, { gancho: { de: 0.2, ate: 5 } }), [
    'pergunta 10 9',
    'gancho 0 5',
    'numero 30 4',
  ]);
  // An opening word, a lost accent and other punctuation don't make a second title.
  assert.equal(resumo([...dizer('Eu fiz dez vídeos.', 0), ...dizer('Bom, eu fiz dez videos!', 5)]).length, 1);
  assert.ok(sugerirTitulos(palavras).every(({ texto }) => tituloSoComPalavrasDitas(texto, palavras)));
  assert.ok(!tituloSoComPalavrasDitas('Eu fiz mil vídeos', palavras));
  // Eight words end this title right before the amount, so `paraNoMeio` holds for it, and the
  // plainer phrase said later goes first.
  const preco = dizer(
    'No fim do mês são mais ou menos mil e cem reais, trabalhando só de quinta a sábado.',
    0,
  );
  assert.deepEqual(
    sugerirTitulos([...preco, ...dizer('Eu gosto muito do que faço.', 20)]).map(({ texto }) => texto),
    ['Eu gosto muito do que faço', 'No fim do mês são mais ou menos'],
  );
  // Japanese words are joined without the blanks they were heard with, while Korean keeps its own.
  const outras = [...dizer('今日は 動画 編集の コツです。', 0), ...dizer('왜 소리가 더 중요할까요?', 10)];
  assert.deepEqual(
    sugerirTitulos(outras).map(({ texto }) => texto),
    ['왜 소리가 더 중요할까요?', '今日は動画編集のコツです'],
  );
});

test('a face counts by its size, within a second', () => {
  // Each face is half the picture high, so w = 0.1 gives an area of 0.05 and 20 points, and w =
  // 0.4 would give 80 but stops at 40. The sample at 5 is the nearest but has no face, and mustn't
  // hide the one beside it. A distance of exactly 1 s still counts.
  const casos: [t: number, w: number, nota: number, motivos: string[]][] = [
    [5, 0.1, 20, ['rosto grande']],
    [6, 0.04, 8, ['rosto visível']],
    [4, 0.4, 40, ['rosto grande']],
    [6.2, 0.4, 0, []],
  ];
  for (const [t, w, ...esperado] of casos) {
    const { nota, motivos } = comRosto(quadro(5), [{ t: 5 }, { t, x: 0.5, y: 0.5, w, h: 0.5 }]);
    assert.deepEqual([nota, motivos], esperado);
  }
});

test('of two frames less than a second apart the better one stays', () => {
  // The frame at 0.5 lies 0.8 s from the better one at 1.3 and goes. The one at 2.3 stays at
  // exactly 1 s, though a bare 2.3 − 1.3 comes out a hair below 1. The one at 9 is far from all
  // and falls only to the limit of two.
  const quadros = classificar([quadro(0.5, 1), quadro(1.3, 3), quadro(2.3, 2), quadro(9, 0)], 2);
  assert.deepEqual(
    quadros.map(({ posicao, segundo }) => [posicao, segundo]),
    [
      [1, 1.3],
      [2, 2.3],
    ],
  );
  // Zero counts as no request and gives the usual 6, while a negative number is raised to 1.
  assert.deepEqual([50, 0, undefined, -2].map(quantosQuadros), [10, 6, 6, 1]);
});

test('a frame of the hook outscores an equal one by 8, and no picture is left behind', async () => {
  // The hook is looked at after 0.25 and 0.6 of its length, at 2.5 s and 6 s; the second lies
  // beyond the four seconds of film and is skipped. With `rosto: false` the face at the end is
  // never measured, hence `semRosto`.
  const opcoes = { quantos: 2, gancho: { de: 0, ate: 10 }, rosto: false };
  const { quadros, semRosto } = await escolherQuadros(await comRostoNoFim(), opcoes, macCom());
  assert.ok(semRosto);
  assert.deepEqual(
    [quadros[0]?.segundo, quadros[0]?.motivos],
    [2.5, ['nítido e bem exposto', 'no trecho do gancho']],
  );
  assert.equal(Math.round(quadros[0]!.nota - quadros[1]!.nota), 8);
  // The process id in the name keeps folders of other runs out of the count.
  assert.deepEqual(
    readdirSync(tmpdir()).filter((nome) => nome.startsWith(`quobrin-capa-q-${process.pid}`)),
    [],
  );
});

test('a frame is offered for what it shows, not for what follows it', async () => {
  // Black where the first and the third sample are taken.
  const escuro = "drawbox=c=black:t=fill:enable='lt(t,0.4)+between(t,1,1.2)'";
  // Eight samples are taken even for one frame. Each black stretch ends soon after its sample, so
  // a sample that also weighed the frames behind it would pass as bright.
  const filme = await midia('escuro.mp4', ['-f', 'lavfi', '-i', `testsrc2=s=320x180:r=10:d=4,${escuro}`]);
  const { quadros, descartados } = await escolherQuadros(filme, { quantos: 1, rosto: false });
  assert.deepEqual(
    [quadros.length, descartados],
    [1, [0.24, 1.12].map((segundo) => ({ segundo, motivo: 'escuro demais' }))],
  );
});

test('where faces can be measured, the frame with one comes first', async () => {
  const { semRosto, quadros } = await escolherQuadros(await comRostoNoFim(), { quantos: 1 }, macCom());
  assert.deepEqual([semRosto, quadros[0]?.motivos.at(-1)], [false, 'rosto grande']);
});

test('the frame at the very end is the last one, in its own colours, and is made once', async () => {
  // Red, with a last frame of green that begins half a second before the end.
  const filme = await midia('lento.mp4', [
    ...[
      '-f',
      'lavfi',
      '-i',
      "color=red:s=320x180:r=2:d=2,format=rgb24,drawbox=c=0x20c040:t=fill:enable='gt(t,1.2)'",
    ],
    ...['-vf', 'scale=out_color_matrix=bt709,format=yuv420p', '-colorspace', 'bt709'],
  ]);
  // The four frames begin at 0, 0.5, 1 and 1.5, so none begins at 2 and the last must be given.
  // Its green, read with the BT.601 matrix, would come out near 217 instead of 192.
  const { arquivo, duracao } = await quadroEm(filme, '2', { largura: 100 });
  const pontos = await pontosDe(arquivo);
  assert.deepEqual([duracao, pontos.length], [2, 160 * 90 * 3]);
  assertCor(pontos, [0x20, 0xc0, 0x40]);
  // Widths of 100 and 160 both give 160 pixels, and so share one file; an unchanged inode shows
  // that it wasn't replaced.
  const { ino } = statSync(arquivo);
  assert.equal(statSync((await quadroEm(filme, 2, { largura: 160 })).arquivo).ino, ino);
  assert.notEqual((await quadroEm(filme, 2)).arquivo, arquivo);
});

test('a phone film in HDR is developed as in its export', async () => {
  const marcas = ['-color_trc', 'arib-std-b67', '-color_primaries', 'bt2020', '-colorspace', 'bt2020nc'];
  const quadros = [
    'color=0x8f8070:s=320x180:d=0.2,format=gbrp,scale=out_color_matrix=bt2020,format=yuv420p',
    'setparams=color_trc=arib-std-b67:color_primaries=bt2020:colorspace=bt2020nc',
  ].join(',');
  const { arquivo } = await quadroEm(await midia('hlg.mp4', ['-f', 'lavfi', '-i', quadros, ...marcas]), 0);
  // The levels put in were 143, 128 and 112: a frame taken without tone conversion misses the red
  // by 14.
  assertCor(await pontosDe(arquivo), [157, 124, 106]);
});

test('the frame of a clip has the shape and the colours of its film', async () => {
  // Blue at the top left and green at the bottom right: a turn or a mirroring that got lost would
  // put them in other quarters.
  const cartela = [
    'color=0xc09060:s=320x180:r=25:d=0.2,format=gbrp',
    'drawbox=0:0:160:90:0x3060c0:t=fill,drawbox=160:90:160:90:0x60a040:t=fill',
    'scale=out_color_matrix=bt709,format=yuv420p',
  ].join(',');
  const caminho = await midia('cartela.mp4', ['-f', 'lavfi', '-i', cartela, '-colorspace', 'bt709']);
  const lut = 'lut:Cinema/Azul e laranja.cube';
  // L and A are the size expected for a `largura` of 320: a quarter turn swaps the sides, and
  // `esticarX` of 0.5 halves the width.
  const casos: [campos: object, L: number, A: number][] = [
    [{ girar: 90, espelhar: true, fadeEntrada: 0.2 }, 180, 320],
    [{ esticarX: 0.5, vinheta: 0.5 }, 160, 180],
    [{ filtro: 'pb', cor: { temperatura: 0.4, curvaB: '0/0.2 1/1' } }, 320, 180],
    [{ log: 'slog3', logExposicao: -0.5, cor: { lut, lutForca: 0.5, exposicao: 0.4 } }, 320, 180],
  ];
  for (const [campos, L, A] of casos) {
    const clipe = normalizarClipe({ caminho, saida: 0.2, ...campos });
    const { arquivo } = await quadroEm(caminho, 0, { largura: 320, aparencia: aparenciaDe(clipe) });
    const pontos = await pontosDe(arquivo);
    assert.equal(pontos.length, L * A * 3);
    // The film is made without its fade-in, which would blacken the first frame; the cover has to
    // leave the fade out by itself.
    const filme = await filmar(
      { encaixe: 'cortar', trilhas: [{ tipo: 'video', clipes: [{ ...clipe, fadeEntrada: 0 }] }] },
      { L, A },
    );
    // The middle of each quarter, far from the edges where colours blend. For 320 × 180 the first
    // lies at row 45, column 80: byte (45 × 320 + 80) × 3 = 43440.
    for (const [x, y] of [0.25, 0.75].flatMap((x) => [0.25, 0.75].map((y) => [x, y] as const)))
      assertCor(pontos.subarray((y * A * L + x * L) * 3), filme.pixel(0, x, y));
  }
});

test('a photo gives its picture at any second of its clip', async () => {
  assert.ok(statSync((await quadroEm(await foto(), 3.5)).arquivo).size > 0);
});
