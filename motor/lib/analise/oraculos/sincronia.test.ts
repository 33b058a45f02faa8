/*
 * Holds the measured offset between sound and picture against films that ffmpeg makes with known
 * delays. Marked films must give it through flash and beep, and a film too faint for a marker
 * through correlation. The limits of the detectors are tried on plain arrays, without any file.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { midia, som, video } from '../../../../testes/midia.ts';
import { bipesEm, flashesEm } from './marcador.ts';
import { julgarMarcador, sincronia } from './sincronia.ts';

/**
 * An ffmpeg expression that is 1 inside the given spans and 0 elsewhere; the spans must not
 * overlap, or the sum exceeds 1.
 */
const durante = (instantes: number[], duracao: number): string =>
  instantes.map((t) => `gte(t,${t})*lt(t,${t + duracao})`).join('+');

/** Two seconds of black with flashes, and of silence with beeps. */
function marcado(flashes: number[], bipes: number[], { nome = 'marcado.mov', atraso = 0 } = {}) {
  // Negating black gives the white flash. `-itsoffset` acts on the input that follows it, so only
  // the sound is delayed.
  return midia(nome, [
    ...['-f', 'lavfi', '-i', `color=black:s=32x32:r=25:d=2,negate=enable='${durante(flashes, 0.1)}'`],
    ...['-itsoffset', `${atraso}`, '-f', 'lavfi'],
    ...['-i', `aevalsrc='0.5*sin(2000*PI*t)*(${durante(bipes, 0.05)})':s=48000:d=2`],
    ...(nome.endsWith('.ts') ? ['-c:a', 'mp2'] : ['-c:a', 'pcm_s16le']),
  ]);
}

test('a marked file reads the offset of its sound to the millisecond', async () => {
  // The third film has pairs 20 and 65 ms apart and must report 65, not an average that would
  // pass. In the fourth, the flash at 1.4 s is a whole second from the only beep, beyond the reach
  // of pairing.
  const casos: [arquivo: Promise<string>, ok: boolean, mensagem: RegExp][] = [
    [marcado([1], [1.05]), true, /^áudio 50 ms ATRASADO \(limite 60\): adiante o áudio 50 ms \(atrim\)/],
    [marcado([1], [0.955]), false, /^áudio 45 ms ADIANTADO \(limite 40\): atrase o áudio 45 ms \(adelay\)/],
    [marcado([0.4, 1.4], [0.42, 1.465]), false, /^áudio 65 ms ATRASADO/],
    [marcado([0.4, 1.4], [0.4]), false, /^1 flash\(es\) sem bipe correspondente/],
    [marcado([1], [1], { nome: 'tardio.mkv', atraso: 0.1 }), false, /^áudio 100 ms ATRASADO/],
    // Its clock starts at 1.4 s.
    [marcado([1], [1], { nome: 'marcado.ts' }), true, /^áudio (e imagem no mesmo instante|1 ms)/],
  ];
  for (const [arquivo, ok, mensagem] of casos) {
    const lido = await sincronia(await arquivo);
    assert.match(lido.mensagem, mensagem);
    assert.deepEqual([lido.ok, lido.indeterminado], [ok, undefined], lido.mensagem);
  }
  // Reading stops before the flash at 1.4 s, so the film that failed above has no orphan left.
  const { medida } = await sincronia(await marcado([0.4, 1.4], [0.4]), { ate: 1 });
  assert.deepEqual(medida, {
    metodo: 'marcador',
    deslocamentoMs: 0,
    pares: [{ flash: 0.4, bipe: 0.4, ms: 0 }],
  });
});

test('the limits of the window and of what counts as a marker', () => {
  const passa = (ms: number) => julgarMarcador({ pares: [{ flash: 1, bipe: 1, ms }], orfaos: [] }).ok;
  assert.deepEqual([-41, -40, 60, 61].map(passa), [false, true, true, false]);
  assert.deepEqual(flashesEm([0, 59]), []);
  // The pulse at 4 is dropped because it is still on when the signal ends. The one at 2 stays
  // despite its closeness, as a start at 0 hides no later one.
  assert.deepEqual(flashesEm([60, 0, 60, 0, 60]), [0, 2]);
  // A bright shot, which stays.
  assert.deepEqual(flashesEm([0, ...Array(300).fill(60), 0]), []);
  /** From the second millisecond on, so long and with so many periods in each millisecond. */
  const tom = (volume: number, ms: number, periodos = (_ms: number) => 1) =>
    Float32Array.from({ length: 16 * (ms + 2) }, (_, i) =>
      i < 16 || i >= 16 * (ms + 1) ? 0 : volume * Math.SQRT2 * Math.sin((Math.PI * i * periodos(i / 16)) / 8),
    );
  // The factor √2 in `tom` makes `volume` the RMS level, so 0.019 and 0.021 lie on either side of
  // the 0.02 threshold.
  assert.deepEqual(bipesEm(tom(0.019, 50)), []);
  assert.deepEqual(bipesEm(tom(0.021, 50)), [1]);
  assert.deepEqual(bipesEm(tom(0.5, 600)), []);
  // The pitch climbs all the way, so the periods are unequal and it isn't taken for a tone.
  assert.deepEqual(bipesEm(tom(0.5, 50, (ms) => 0.5 + ms / 50)), []);
});

test('without a marker the offset comes from what changes in both', async () => {
  const instantes = [0.4, 1.12, 1.6, 2.44];
  const atrasados = instantes.map((t) => t + 0.08);
  // Negating 0x70 turns 112 into 143, about 31 levels, too little for a flash; the default mode
  // must then fall back to correlation.
  const arquivo = await midia('suave.mov', [
    ...['-f', 'lavfi', '-i', `color=0x707070:s=32x32:r=25:d=3,negate=enable='${durante(instantes, 0.199)}'`],
    ...['-f', 'lavfi', '-i', `aevalsrc='0.5*sin(2000*PI*t)*(${durante(atrasados, 0.2)})':s=48000:d=3`],
    ...['-c:a', 'pcm_s16le'],
  ]);
  const { ok, medida } = await sincronia(arquivo);
  assert.ok(
    !ok && medida?.metodo === 'correlacao' && Math.abs(medida.deslocamentoMs - 80) <= 1,
    JSON.stringify(medida),
  );

  // No correlation can reach 1.1, which forces the refusal for a weak match.
  const semMedida: [Parameters<typeof sincronia>, RegExp][] = [
    [[arquivo, { modo: 'marcador' }], /não tem marcador — use modo "correlacao"$/],
    [[arquivo, { minCorrelacao: 1.1 }], /^correlação de 0\.\d+ \(mínimo 1\.1\)/],
    [[await video({ imagem: 'color=c=gray' })], /sem variação suficiente/],
    [[await som(), { modo: 'correlacao' }], /sem variação suficiente/],
  ];
  for (const [args, mensagem] of semMedida) {
    const lido = await sincronia(...args);
    assert.match(lido.mensagem, mensagem);
    assert.ok(lido.indeterminado);
  }
  // Without a picture the default mode rejects, whereas `correlacao` above answers that it is
  // undetermined.
  await assert.rejects(sincronia(await som()), /ffmpeg falhou ao ler o arquivo/);
});
