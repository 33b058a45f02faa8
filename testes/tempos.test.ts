// Footage as people have it: screen recordings, camcorder files, songs with a cover and files that break
// off. Every frame of a sample shows its own number, so a film tells which frames it was made of.

import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { exec } from '../motor/lib/programas/ff.ts';
import { quadroEm } from '../motor/lib/programas/leitura-de-cor.ts';
import { novoLixo } from '../motor/lib/sistema/lixo.ts';
import { codificar } from '../motor/quobrin/renderizar/codificar.ts';
import { type Filme, filmar, preparar } from './filme.ts';
import { midia, pastaDeTeste } from './midia.ts';
import { comPacotesVazios } from './ogg.ts';

const QUADRO = { L: 32, A: 32 };
const APITO = 2.5;

/** Four seconds at 30 frames a second, of which `quais` are kept, with a beep at 2.5 s. */
function numerado(nome: string, quais = '1', opcoes: readonly string[] = []): Promise<string> {
  // The left half gives the twelves and the right half the units, in luma steps of 18, wide enough
  // to outlast the compression. Frame 66 is 5 and 6, so lumas 106 and 124; the last, 119, is 9 and
  // 11 and reaches 214.
  const numero = "geq=lum='16+18*if(lt(X,16),floor(N/12),mod(N,12))':cb=128:cr=128";
  // Frames are numbered before select drops some, so those kept still tell their place in the four
  // seconds, and vfr leaves the gaps open instead of filling them. The caller's options come last
  // because ffmpeg takes the last of two that clash, as with the audio codec of camera.mts.
  return midia(nome, [
    ...['-f', 'lavfi', '-i', `color=s=32x32:r=30:d=4,${numero}`],
    ...['-f', 'lavfi', '-i', `aevalsrc='0.5*sin(2000*PI*t)*between(t,${APITO},${APITO + 0.1})':s=48000:d=4`],
    ...['-vf', `select='${quais}'`, '-fps_mode', 'vfr'],
    ...['-c:v', 'libx264', '-qp', '5', '-g', '45', '-sc_threshold', '0'],
    ...['-pix_fmt', 'yuv420p', '-c:a', nome.endsWith('.mkv') ? 'flac' : 'aac', ...opcoes],
  ]);
}

/** The screen changes at 0 s, in six frames from 1 s on, at 2.5 s and at 3.5 s. */
const TELA = 'eq(n,0)+between(n,30,35)+eq(n,75)+eq(n,105)';

const ARQUIVOS = {
  comum: () => numerado('comum.mp4'),
  'tela.mp4': () => numerado('tela.mp4', TELA, ['-bf', '0']),
  'tela.mkv': () => numerado('tela.mkv', TELA),
  'curta.mp4': () => numerado('curta.mp4', 'lt(n,30)'),
  'curta.mkv': () => numerado('curta.mkv', 'lt(n,30)'),
  'tardia.mkv': () => numerado('tardia.mkv', 'gte(n,60)'),
  // Two packets are missing before the beep, at two places.
  'falhas.mp4': () =>
    numerado('falhas.mp4', '1', ['-bsf:a', "noise=drop='between(n,30,31)+between(n,60,61)'"]),
  // AAC begins well before the picture, and the file's clock with it.
  'camera.mts': () => numerado('camera.mts', '1', ['-c:a', 'ac3']),
  'furada.ogv': async () => comPacotesVazios('furada.ogv', ['-i', await numerado('comum.mp4')]),
  'capa.mp3': async () => {
    // The cover is the picture at 1 s, frame 30, which is the number that the cases of capa.mp3
    // expect.
    const capa = await midia('capa.jpg', ['-ss', '1', '-i', await numerado('comum.mp4'), '-frames:v', '1']);
    const faixas = ['-map', '0:a', '-map', '1', '-c:v', 'copy'];
    return midia('capa.mp3', ['-i', await numerado('comum.mp4'), '-i', capa, ...faixas]);
  },
};

/** The numbers of the frames shown: "30×3" stands three times, "30-35" counts up and "35-30" down. */
function mostrados({ quadros, pixel }: Filme): string {
  // Pixels come as RGB, where luma 16 to 235 has become 0 to 255, so the value is scaled back
  // before it is divided by the step of 18. Luma 124 shows as about 126, and 126 × 219 / 255 / 18
  // rounds to 6.
  const algarismo = (n: number, x: number): number => Math.round((pixel(n, x)[1]! * 219) / 255 / 18);
  const numeros = Array.from({ length: quadros }, (_, n) => algarismo(n, 0.2) * 12 + algarismo(n, 0.8));
  const series: { de: number; ate: number; vezes: number }[] = [];
  for (const [i, numero] of numeros.entries()) {
    const serie = series.at(-1);
    // A number joins a run only if the next frame does not repeat it, so that a count belongs to a
    // single number: 117, 118, 119, 119 becomes "117-118 119×2" and not "117-119×2".
    const segue = serie?.vezes === 1 && Math.abs(numero - serie.ate) === 1 && numeros[i + 1] !== numero;
    if (serie?.ate === numero) serie.vezes++;
    else if (segue) serie.ate = numero;
    else series.push({ de: numero, ate: numero, vezes: 1 });
  }
  return series
    .map(({ de, ate, vezes }) => `${de}${ate === de ? '' : `-${ate}`}${vezes > 1 ? `×${vezes}` : ''}`)
    .join(' ');
}

/**
 * The limit is about a quarter of the beep's height. Without a beep the index is -1 and the time a
 * hair below zero, far from those expected here.
 */
const apitoDe = ({ som }: Filme): number => som.findIndex((valor) => Math.abs(valor) > 4000) / 48000;

const corte = (entrada: number, saida: number, outros: object = {}): object => ({
  entrada,
  saida,
  ...outros,
});

/**
 * The samples last four seconds, so a cut up to 4.4 s fits this length but passes the file's real
 * end.
 */
const REFEITO = { _duracaoArquivo: 6 };

/**
 * Beeps are given in seconds of the film, and left out where they are not checked. From 2.2 to 2.8
 * s come 18 frames, 66 to 83, with the beep 0.3 s in; backwards it starts with its end, 2.8 - 2.6
 * = 0.2 s in. At double speed, a cut from 2.1 s has it at 0.4 / 2 = 0.2 s.
 */
const CASOS: [arquivo: keyof typeof ARQUIVOS, clipes: object[], quadros: string, apito?: number][] = [
  ['comum', [corte(2.2, 2.8)], '66-83', 0.3],
  ['comum', [corte(2.2, 2.8, { reverso: true })], '83-66', 0.2],
  // The file had six seconds when these were cut.
  ['comum', [corte(3.8, 4.4, REFEITO)], '114-118 119×13'],
  ['comum', [corte(3.9, 4.2, { ...REFEITO, velocidade: 0.5 })], '117×2 118×2 119×14'],
  ['comum', [corte(3.8, 4.4, { ...REFEITO, reverso: true })], '119×13 118-114'],
  ['comum', [corte(3.6, 3.8), corte(3.9, 4.3, { ...REFEITO, inicio: 0.2 })], '108-113 117-118 119×10'],
  ['falhas.mp4', [corte(0.2, 2.8)], '6-83', 2.3],
  ['falhas.mp4', [corte(0.2, 2.8, { reverso: true })], '83-6', 0.2],
  ['curta.mp4', [corte(2.2, 2.8)], '29×18', 0.3],
  ['curta.mkv', [corte(2.2, 2.8)], '29×18', 0.3],
  ['curta.mkv', [corte(2.2, 2.8, { reverso: true })], '29×18', 0.2],
  ['tardia.mkv', [corte(0.2, 0.8)], '60×18'],
  ['capa.mp3', [corte(2.2, 2.8)], '30×18', 0.3],
  ['capa.mp3', [corte(2.2, 2.8, { reverso: true })], '30×18', 0.2],
  ['capa.mp3', [{ entrada: 2, congelar: 0.2 }], '30×6'],
  ['camera.mts', [corte(2.2, 2.8)], '66-83', 0.3],
  ['camera.mts', [corte(0.5, 0.7), corte(2.4, 2.8, { inicio: 0.2 })], '15-20 72-83', 0.3],
  ['camera.mts', [corte(2.2, 2.8, { reverso: true })], '83-66', 0.2],
  ['camera.mts', [corte(2.2, 2.8, { mudo: true })], '66-83'],
  ['camera.mts', [{ entrada: 2.2, congelar: 0.2 }], '66×6'],
  ['furada.ogv', [corte(2.2, 2.8)], '66-83', 0.3],
  ...(['tela.mp4', 'tela.mkv'] as const).flatMap((tela): typeof CASOS => [
    [tela, [corte(1.5, 2.1)], '35×18'],
    [tela, [corte(2.2, 2.8)], '35×9 75×9', 0.3],
    [tela, [corte(2.1, 2.9, { velocidade: 2 })], '35×6 75×6', 0.2],
    [
      tela,
      [corte(0.2, 0.4), corte(1.5, 1.7, { inicio: 0.2 }), corte(3, 3.2, { inicio: 0.4 })],
      '0×6 35×6 75×6',
    ],
    [tela, [{ entrada: 2, congelar: 0.2 }], '35×6'],
    [tela, [corte(0.8, 1.4, { reverso: true })], '35×7 34-30 0×6'],
    [tela, [corte(3.6, 4)], '105×12'],
  ]),
];

test('a clip shows what its file has on the screen, in step with the sound', {
  concurrency: 4,
}, async (t) => {
  // The subtests are awaited together, since node:test cancels those still running when their
  // parent ends.
  await Promise.all(
    CASOS.map(([arquivo, cortes, quadros, apito]) =>
      t.test(`${arquivo} ${JSON.stringify(cortes)}`, async () => {
        const caminho = await ARQUIVOS[arquivo]();
        const clipes = cortes.map((clipe) => ({ caminho, ...clipe }));
        const filme = await filmar({ trilhas: [{ clipes }] }, QUADRO);
        assert.equal(mostrados(filme), quadros);
        // The tolerance is less than one frame, which lasts 0.033 s.
        if (apito) assert.ok(Math.abs(apitoDe(filme) - apito) < 0.02, `the beep is at ${apitoDe(filme)} s`);
      }),
    ),
  );
});

test('a single frame is the one that is on the screen at its time', async () => {
  // A time just short of a frame must still give that frame: 0.13 s is 3.9 frames in, and 4 is
  // expected, not 3.
  const casos: [arquivo: keyof typeof ARQUIVOS, segundo: number, numero: number][] = [
    // Rounded to hundredths, as the cover studio asks.
    ['comum', 0.07, 2],
    ['comum', 0.1, 3],
    ['comum', 0.13, 4],
    // It stands there from 1.17 to 2.5 s.
    ['tela.mp4', 2.2, 35],
    // Between keyframes, and after the last one.
    ['camera.mts', 0.5, 15],
    ['camera.mts', 2.2, 66],
    ['camera.mts', 3.5, 105],
    // The sound goes on without a picture, and the picture begins after the sound.
    ['curta.mp4', 3, 29],
    ['tardia.mkv', 0.5, 60],
  ];
  for (const [arquivo, segundo, numero] of casos) {
    const { entrada, leitura } = await quadroEm(await ARQUIVOS[arquivo](), segundo);
    // Of the raw bytes the first 32 are read as the luma of the top row, so bytes 4 and 28 lie in
    // the left and the right half. No RGB is involved, hence the plain 16 and 18.
    const quadro = ['-vf', leitura.join(','), '-frames:v', '1', '-f', 'rawvideo', '-'];
    const luz = await exec(['-v', 'error', ...entrada, ...quadro], { encoding: 'buffer' });
    const algarismo = (x: number): number => Math.round((luz[x]! - 16) / 18);
    assert.equal(algarismo(4) * 12 + algarismo(28), numero, `${arquivo} at ${segundo} s`);
  }
});

test('a fade moves on while the screen of a recording stands still', async () => {
  const clipe = { caminho: await ARQUIVOS['tela.mp4'](), entrada: 1.5, saida: 2.1, fadeEntrada: 0.4 };
  const { pixel } = await filmar({ trilhas: [{ clipes: [clipe] }] }, QUADRO);
  // The whole clip shows frame 35, whose right half has digit 11 and about 230 in RGB, hence 10
  // when divided by 23. The fade lasts 12 frames, so frame 6 is half as bright.
  const luz = [0, 6, 17].map((quadro) => Math.round(pixel(quadro, 0.8)[1]! / 23));
  assert.deepEqual(luz, [0, 5, 10]);
});

test('a video on a sound track lasts as long as its sound', async () => {
  const caminho = await ARQUIVOS['curta.mp4']();
  const filme = await filmar({ trilhas: [{ tipo: 'audio', clipes: [{ caminho, saida: 3 }] }] }, QUADRO);
  // The picture of this file ends after one second, its sound after four.
  assert.deepEqual([filme.duracaoTotal, apitoDe(filme).toFixed(1)], [3, '2.5']);
});

test('without its picture, sound that begins late still plays at its second of the file', async () => {
  // The offset applies to the input that follows it, the sound, so the beep at its second 1 lies
  // at 2.5 s of the file.
  const caminho = await midia('tardio.ts', [
    ...['-f', 'lavfi', '-i', 'color=s=32x32:r=30:d=4', '-itsoffset', '1.5', '-f', 'lavfi'],
    ...['-i', "aevalsrc='0.5*sin(2000*PI*t)*between(t,1,1.1)':s=48000:d=2.5", '-c:a', 'mp2'],
  ]);
  // Backwards, the beep's end at 2.6 s comes first: 3 - 2.6 = 0.4 s.
  for (const [clipe, apito] of [
    [corte(0, 3), 2.5],
    [corte(1, 3), 1.5],
    [corte(2, 3), 0.5],
    [corte(1, 3, { reverso: true }), 0.4],
  ] as const) {
    const filme = await filmar({ trilhas: [{ tipo: 'audio', clipes: [{ caminho, ...clipe }] }] }, QUADRO);
    assert.ok(Math.abs(apitoDe(filme) - apito) < 0.02, `${JSON.stringify(clipe)}: ${apitoDe(filme)} s`);
  }
});

test('a recording that tells no length is as long as its packets', async () => {
  // With -live the muxer writes no length into the header.
  const caminho = await midia('navegador.webm', ['-f', 'lavfi', '-i', 'color=s=32x32:d=1', '-live', '1']);
  const filme = (clipe: object) => filmar({ trilhas: [{ clipes: [{ caminho, ...clipe }] }] }, QUADRO);
  assert.deepEqual(
    [(await filme({})).quadros, (await filme({ entrada: 0.2, saida: 0.8 })).quadros],
    [30, 18],
  );
});

test('a file that breaks off is named when a clip reaches the break, and its last picture stands', async () => {
  for (const [nome, tipo] of [
    ['partido.mp4', 'video'],
    ['partido.mkv', 'video'],
    ['partido.mp4', 'audio'],
  ] as const) {
    // With faststart the MP4 index stands before the media, so the file still opens when its tail
    // is cut off, and still claims six seconds.
    const inteiro = await midia(nome, [
      ...['-f', 'lavfi', '-i', 'testsrc2=s=64x64:r=30:d=6', '-f', 'lavfi', '-i', 'anoisesrc=d=6'],
      ...['-g', '15', '-c:a', 'aac', '-movflags', '+faststart'],
    ]);
    const dados = await readFile(inteiro);
    const caminho = join(pastaDeTeste(), nome);
    await writeFile(caminho, dados.subarray(0, dados.length * 0.6));
    const projeto = (clipe: object): object => ({ trilhas: [{ tipo, clipes: [{ caminho, ...clipe }] }] });
    const avisos = async (clipe: object): Promise<string> => {
      const linhas: string[] = [];
      await preparar(projeto(clipe), QUADRO, { aviso: (linha) => linhas.push(linha) });
      return linhas.join('\n');
    };
    assert.match(await avisos({}), /^ {2}⚠ "partido\.m.." está incompleto: acaba em 3\.\d s, de 6\.0 s/);
    assert.equal(await avisos({ saida: 2 }), '');
    assert.equal(await avisos({ caminho: inteiro }), '');
    // The clip lies wholly behind the break and must still last its half second.
    assert.equal((await filmar(projeto(corte(5, 5.5)), QUADRO)).quadros, 15);
  }
});

test('a result without a picture is a failure', async () => {
  // select=0 drops every frame, so the encoder gets sound and no picture.
  const filme = {
    entradas: [],
    partes: ['color=s=32x32:d=1,select=0[v]', 'sine=d=1[a]'],
    video: [],
    audio: [],
    rotuloVideo: 'v',
    rotuloAudio: 'a',
    duracao: 1,
    saida: join(pastaDeTeste(), 'cego.mp4'),
  };
  const lixo = novoLixo();
  await assert.rejects(codificar(filme, { lixo, contexto: '' }), /sem nenhuma imagem/);
  await lixo.esvaziar();
  // The output is looked for after lixo is emptied, so the check is on what a failed run leaves
  // behind.
  await assert.rejects(readFile(filme.saida), { code: 'ENOENT' });
});

test('smooth slow motion goes on to the last frame of a clip', async () => {
  const clareia = await midia('clareia.mp4', [
    ...['-f', 'lavfi', '-i', 'color=s=64x64:r=30:d=1.2,geq=lum=16+4*N:cb=128:cr=128'],
    ...['-qp', '4', '-pix_fmt', 'yuv420p'],
  ]);
  const clipe = { caminho: clareia, saida: 0.5, velocidade: 0.25, suave: true };
  const { quadros, pixel } = await filmar({ encaixe: 'cortar', trilhas: [{ clipes: [clipe] }] }, QUADRO);
  assert.equal(quadros, 60);
  // Eight frames at quarter speed cover two of the source, 8 steps of luma or about 9 in RGB. A
  // picture that froze on the way would brighten by less.
  const [antes = 0, fim = 0] = [pixel(51)[0], pixel(59)[0]];
  assert.ok(fim - antes >= 6, `it goes from ${antes} to ${fim} in its last eight frames`);
});
