/*
 * Checks the pause cut and the scene search at two depths. The pure steps get hand-written ffmpeg
 * reports, silences and loudness windows, so their results can be worked out on paper. The whole
 * pause cut then runs on short synthetic sounds, each built around one kind of recording that
 * would mislead a simpler measurement. Times are in seconds and levels in dB.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { midia } from '../../../testes/midia.ts';
import { protegerCaudas } from './cortes/caudas.ts';
import { lerCenas } from './cortes/cenas.ts';
import { lerSilencios } from './cortes/medir.ts';
import { limiarPara } from './cortes/pausas.ts';
import { entreSilencios } from './cortes/trechos.ts';
import { type OpcoesDePausas, PERFIS, trechosComSom } from './cortes.ts';

const trechos = (...pares: number[][]) => pares.map(([inicio = 0, fim = 0]) => ({ inicio, fim }));

test('the threshold follows the peak, keeps clear of the noise, and stays in its range', () => {
  // The second case is held up by its noise, about 6 dB above the floor of -38.26, and rounded to
  // one decimal. The last two stop at the ends of the range.
  const casos: [pico: number, piso: number | null, limiar: number][] = [
    [-3.04, null, -35],
    [-3, -38.26, -32.3],
    [-40, -120, -60],
    [0, -10, -16],
  ];
  for (const [pico, piso, limiar] of casos) assert.equal(limiarPara({ pico, piso }, PERFIS.pausas), limiar);
  assert.throws(() => limiarPara({ pico: null, piso: null }, PERFIS.pausas), /não tem faixa de áudio/);
});

test('silences are read wherever they stand in a line, and an open one ends with the file', () => {
  const relatorio = [
    '  Duration: 01:01:01.50, start: 0.000000',
    'size=N/A speed= 627x    [silencedetect @ 0x1] silence_start: -2.08333e-05',
    '[silencedetect @ 0x1] silence_end: 1.5 | silence_duration: 1.5',
    '[silencedetect @ 0x1] silence_start: 3600',
  ].join('\n');
  // The tiny negative start, written with an exponent, becomes 0. The silence left open at 3600
  // takes the file's length as its end: 3600 + 60 + 1.5.
  assert.deepEqual(lerSilencios(relatorio), {
    duracao: 3661.5,
    silencios: trechos([0, 1.5], [3600, 3661.5]),
  });
  assert.throws(() => lerSilencios('  Duration: N/A'), /não consegui ler a duração/);
});

test('what stays of 10 s around its silences', () => {
  // The margin of 0.08 s stays on each side of a pause. From 2 to 2.19 it would leave a gap of
  // only 0.03 s, so the speech runs on. A file that is all silence comes back whole.
  const casos = {
    'no pause': [[], trechos([0, 10])],
    'all silence': [trechos([0, 10]), trechos([0, 10])],
    'silence at both ends': [trechos([0, 1], [9, 10.01]), trechos([0.92, 9.08])],
    'a pause too short to open a gap': [trechos([2, 2.19], [5, 6]), trechos([0, 5.08], [5.92, 10])],
  };
  for (const [nome, [silencios = [], ficam]] of Object.entries(casos))
    assert.deepEqual(entreSilencios(silencios, 10, 0.08), ficam, nome);
});

test('a word reaches into a silence over a short closure, by 0.3 s at most, also in an hour of sound', () => {
  // A window is 10 ms, so index 100 is 1 s, where the loud first second ends.
  const envelope: number[] = Array(360_000).fill(-90).fill(-10, 0, 100);
  // A burst after 80 ms of closure, and a noise that comes too late to belong to the word.
  envelope.fill(-50, 108, 111).fill(-50, 125, 127);
  // A long breath before the next word, and a silence that is all tail.
  envelope.fill(-50, 250, 300).fill(-50, 500, 540);
  // The tail level is -56, 46 under the peak, so -50 still sounds. The burst moves the first start
  // to 1.11, and 12 quiet windows end the search before the noise at 1.25. The breath starts at
  // 2.5, but only 30 windows are given back, to 2.7. In the second silence both sides meet at 5.3
  // and nothing remains.
  assert.deepEqual(
    protegerCaudas(trechos([1, 3], [5, 5.4]), { envelope, piso: -90 }, -42),
    trechos([1.11, 2.7]),
  );
});

test('a quiet ending stays with its word, and the options replace what is measured', async () => {
  // The word ends at 1 s, its tail 40 dB lower at 1.2 s, and the next word begins at 2 s.
  const som = "aevalsrc='sin(1400*t)*(0.5*(lt(t,1)+gte(t,2))+0.005*between(t,1,1.2))':s=16000:d=3";
  const arquivo = await midia('cauda.wav', ['-f', 'lavfi', '-i', som]);
  // The tail lies near -46 dB. By default it is given back up to 1.2 s, plus the margin of 0.08.
  // Without `caudas` the pause starts at 1 s, plus 0.1. At -70 the tail counts as sound, and the
  // 0.8 s left are shorter than `minimo`, so nothing is cut.
  const casos: [OpcoesDePausas, limiar: number, primeiroFim: number][] = [
    [{}, -38, 1.28],
    [{ perfil: 'agressivo', caudas: false, margem: 0.1 }, -31, 1.1],
    [{ limiar: -70, minimo: 0.9 }, -70, 3],
  ];
  for (const [opcoes, limiar, fim] of casos) {
    const achado = await trechosComSom(arquivo, opcoes);
    assert.deepEqual([achado.limiar, achado.trechos[0]?.fim], [limiar, fim]);
  }
});

test('the digital silence before a microphone starts hides no noise of the room', async () => {
  const som = "aevalsrc='gte(t,0.3)*(0.5*sin(1400*t)*(lt(t,1)+gte(t,2))+0.01*(2*random(0)-1))':s=16000:d=3";
  const arquivo = await midia('comeca-mudo.wav', ['-f', 'lavfi', '-i', som]);
  // Only a floor measured behind the silent start shows the room's noise, and so the pause from 1
  // to 2 s.
  assert.deepEqual((await trechosComSom(arquivo)).trechos, trechos([0, 1.08], [1.92, 3]));
});

test('one loud clap makes no silence of whoever speaks some metres away', async () => {
  // The clap fills 2 of 500 windows, fewer than the 5 that `picoDaVoz` passes over, so the peak is
  // taken from the voice, 40 dB lower.
  const som = "aevalsrc='sin(1400*t)*(lt(t,0.02)+0.01*(between(t,1,2)+between(t,3,5)))':s=16000:d=5";
  const arquivo = await midia('palma.wav', ['-f', 'lavfi', '-i', som]);
  assert.deepEqual((await trechosComSom(arquivo)).trechos, trechos([0.92, 2.08], [2.92, 5]));
});

test('the noise of a long recording in which one sentence is said stays silence', async () => {
  // One hundredth of 200 s is 2 s, longer than the sentence of 1.5 s, and would take the noise for
  // the voice. The limit of 1 s keeps the measurement inside the sentence.
  const som = "aevalsrc='0.3*sin(1400*t)*between(t,1,2.5)+0.002*(random(0)-0.5)*(1.5+sin(t))':s=8000:d=200";
  const arquivo = await midia('uma-frase.wav', ['-f', 'lavfi', '-i', som]);
  assert.equal((await trechosComSom(arquivo)).trechos.length, 1);
});

test('a picture that outlasts a sound which ends in silence leaves no stretch behind', async () => {
  // The sound stops at 2 s and the picture at 3. Unless the last silence is stretched to 3, that
  // final second would count as a stretch with sound.
  const som = "aevalsrc='0.5*sin(1400*t)*lt(t,1)':s=16000:d=2";
  const entradas = ['-f', 'lavfi', '-i', som, '-f', 'lavfi', '-i', 'color=s=32x32:r=10:d=3'];
  const arquivo = await midia('imagem-sobra.mkv', [...entradas, '-c:a', 'pcm_s16le']);
  assert.deepEqual((await trechosComSom(arquivo)).trechos, trechos([0, 1.08]));
});

test('a change of scene too soon after another is listed, but starts no stretch', () => {
  const mudancas = [2, 2.3, 4.7].map((t) => `[scdet @ 0x1] lavfi.scd.score: 60.1, lavfi.scd.time: ${t}`);
  // The change at 2.3 comes 0.3 s after the last, under the 0.4 a scene needs, so the next stretch
  // still starts at 2. The 0.3 s after 4.7 are dropped likewise.
  assert.deepEqual(lerCenas(['  Duration: 00:00:05.00,', ...mudancas].join('\n')), {
    cortes: [2, 2.3, 4.7],
    trechos: trechos([0, 2], [2, 4.7]),
    duracao: 5,
  });
  // Unlike `lerSilencios`, a report without a length doesn't throw here.
  assert.deepEqual(lerCenas('Invalid data found'), { cortes: [], trechos: [], duracao: null });
});
