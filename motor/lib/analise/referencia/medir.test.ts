/*
 * Checks the steps that turn raw tool output into a film's measurements, each on small hand-built
 * data instead of a film. The cases follow the data: probe output to inventory, detected cuts to
 * shots, pixel bytes to a colour, timed words to phrases, and shots with phrases to rhythm
 * figures. The last one covers the text left behind by a measurement that failed. The tests share
 * no state, and many values sit exactly on a threshold, so a changed comparison or rounding shows
 * up here.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortadoEm, faladoEm, medicoes } from '../../../../testes/referencia.ts';
import { lerInventario } from './inventario.ts';
import { textoDoLimite } from './medir.ts';
import { descreverCor, dividirEmPlanos } from './planos.ts';
import { agruparFrases, derivar } from './ritmo.ts';

test('the inventory tells the picture as it is shown, and leaves unknown what ffprobe does not tell', () => {
  // A quarter turn swaps width and height, and a half turn doesn't. 30000/1001 against 30 is too
  // small a gap to count as variable, while 24 against 30 counts. With an average of 0/0 the other
  // rate is used and the variability stays null.
  const casos: [faixa: object, esperado: object][] = [
    [{ side_data_list: [{}, { rotation: -90 }] }, { largura: 90, altura: 160 }],
    [{ side_data_list: [{ rotation: 180 }] }, { largura: 160, altura: 90 }],
    [
      { avg_frame_rate: '30000/1001', r_frame_rate: '30/1' },
      { fps: 29.97, fpsVariavel: false },
    ],
    [
      { avg_frame_rate: '24/1', r_frame_rate: '30/1' },
      { fps: 24, fpsVariavel: true },
    ],
    [
      { avg_frame_rate: '0/0', r_frame_rate: '30/1' },
      { fps: 30, fpsVariavel: null },
    ],
    [{ duration: '2.00049' }, { duracao: 2, fps: null, temAudio: false, canais: null }],
    [{ disposition: { attached_pic: 1 } }, { temVideo: false }],
  ];
  for (const [faixa, esperado] of casos) {
    const lido = lerInventario({
      streams: [{ codec_type: 'video', width: 160, height: 90, ...faixa }],
      format: { duration: 'N/A' },
    });
    // Spreading the result under the expected fields compares only the fields that a case names.
    assert.deepEqual(lido, { ...lido, ...esperado });
  }
});

test('the shots fill the probed length, and the cuts keep changes that made no shot', () => {
  const trechos = [
    { inicio: 0, fim: 1 },
    { inicio: 1, fim: 3 },
  ];
  // The cuts at 0 and at the very end are dropped, 1.2 stays although no shot begins there, and
  // the last shot is stretched from 3 to 3.004.
  assert.deepEqual(dividirEmPlanos({ trechos, cortes: [0, 1, 1.2, 3.004] }, 3.004), {
    trechos: [
      { inicio: 0, fim: 1 },
      { inicio: 1, fim: 3.004 },
    ],
    cortes: [1, 1.2],
  });
  // The second start, 1, lies beyond a length of 0.9, so its shot goes and the first one ends at
  // 0.9.
  assert.deepEqual(dividirEmPlanos({ trechos, cortes: [1] }, 0.9).trechos, [{ inicio: 0, fim: 0.9 }]);
  assert.deepEqual(dividirEmPlanos({ trechos: [], cortes: [] }, 0.3).trechos, [{ inicio: 0, fim: 0.3 }]);
});

test('a colour is warm or cold when red and blue differ by more than 12', () => {
  const cor = (...pixel: number[]) => descreverCor(Buffer.from(pixel));
  assert.deepEqual(cor(255, 0, 0), { hex: '#ff0000', luma: 54.2, temperatura: 'quente' });
  // Against a blue of 128, a red of 140 or 116 differs by exactly 12 and is still neutral; 141 and
  // 115 differ by 13.
  assert.deepEqual(
    [140, 141, 116, 115].map((r) => cor(r, 128, 128)?.temperatura),
    ['neutra', 'quente', 'neutra', 'fria'],
  );
  assert.equal(cor(1, 2), null);
});

test('a pause of 0.45 s begins a new phrase', () => {
  const frases = (de: number) =>
    agruparFrases([
      { texto: ' bom', de: 1, ate: 1.6 },
      { texto: 'hum', de: Number.NaN, ate: 1.7 },
      { texto: ' dia ', de, ate: 2.5 },
    ]);
  // The pause runs from 1.6 to 2.04, which is 0.44 s. The entry with a NaN start adds neither a
  // word nor its end time: counted from 1.7, the 2.05 below would not split either.
  assert.deepEqual(frases(2.04), [{ inicio: 1, fim: 2.5, palavras: 2, texto: 'bom dia' }]);
  assert.equal(frases(2.05).length, 2);
});

test('the rhythm of shots and of speech', () => {
  const { planos } = cortadoEm(1, 3, 6, 10, 15);
  planos[5]!.fim = 21;
  const d = derivar(
    { duracao: 21 },
    medicoes({ planos, cortes: [1, 3, 6, 10, 15], ...faladoEm([0.5, 2], [3, 4], [6, 6.5]) }),
  );
  // The shots last 1, 2, 3, 4, 5 and 6 s. Five cuts in 21 s make 2.381 per 10 s, and the cut at
  // exactly 3 s is outside the first three seconds.
  assert.deepEqual(d.planos, {
    n: 6,
    mediana: 3.5,
    p10: 2,
    p90: 6,
    cortesPor10s: 2.381,
    primeiroCorte: 1,
    cortesNosPrimeiros3s: 1,
  });
  // Speech fills 1.5 + 1 + 0.5 = 3 s. The word rate is taken over those 3 s, not over the film,
  // while the spoken share is 3 / 21.
  assert.deepEqual(d.fala, {
    frases: 3,
    palavras: 3,
    pausas: [1, 2],
    pausaMediana: 1.5,
    pausaMaxima: 2,
    palavrasPorMinuto: 60,
    proporcaoFalada: 0.143,
    inicioDaFala: 0.5,
  });
});

test('the boundaries are the starts of phrases, the middles of pauses and the last end', () => {
  const naFronteira = (corte: number) =>
    derivar({ duracao: 10 }, medicoes({ ...cortadoEm(corte), ...faladoEm([0.55, 2], [3, 4]) })).alinhamento
      ?.naFronteira;
  // The boundaries are 0.55, 2.5, 3 and 4, and a cut may miss one by 0.25 s at most. So 0.3 counts
  // and 0.81 doesn't, and 2, where the first phrase ends, is too far from 2.5.
  assert.deepEqual([0.3, 0.81, 2, 2.3, 3.2, 4.25].map(naFronteira), [1, 0, 0, 1, 1, 1]);
});

test('a limit text is one short line that names files without their folders', () => {
  // The film's own path is replaced whole first, since its folder with a colon and a final blank
  // would defeat the general pattern. The slash in "e/ou" stays because no path can begin right
  // after a letter. The last case has 125 characters and is cut at the last blank that fits.
  const casos: [mensagem: string, limite: string][] = [
    ['não li /Users/ana/a: b /filme.mp4', 'não li filme.mp4'],
    [
      'o modelo (/Users/Ana Maria/Application Support/ggml.bin) falhou\n em /tmp/x/a.wav',
      'o modelo (ggml.bin) falhou em a.wav',
    ],
    ['rm "C:\\Users\\Ana Maria\\ggml.bin" e/ou tente', 'rm "ggml.bin" e/ou tente'],
    ['x'.repeat(120), 'x'.repeat(120)],
    ['x'.repeat(200), `${'x'.repeat(119)}…`],
    [`${'x'.repeat(110)} baixe o modelo`, `${'x'.repeat(110)} baixe o…`],
  ];
  for (const [mensagem, limite] of casos)
    assert.equal(
      textoDoLimite('rosto', new Error(mensagem), '/Users/ana/a: b /filme.mp4'),
      `rosto: ${limite}`,
    );
});
