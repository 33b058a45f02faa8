/*
 * Checks the sound graph of one clip in two ways: as exact text, and by ear, with FFmpeg rendering
 * a file of beeps at known moments. For the second, the clip goes through the chain into raw
 * samples, and the onset of each beep is searched near the moment that the speed curve predicts
 * for the picture. The difference in milliseconds, averaged over the beeps, must stay within the
 * tolerance of each case. A last case measures length alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, duracaoClipe, normalizarClipe } from '../../../../comum/projeto.ts';
import { aplicar, MODELOS as RAMPAS } from '../../../../comum/rampas.ts';
import { midia } from '../../../../testes/midia.ts';
import { exec } from '../../programas/ff.ts';
import { PREENCHER_SOM } from '../../programas/som.ts';
import { doModelo } from '../audio-cadeia.ts';
import { pontos, tempoDeSaida } from '../velocidade.ts';
import { cadeiaAudio } from './som.ts';

const info = { temAudio: true };
const clipe = (campos: object): Clipe => normalizarClipe({ caminho: 'toques.m4a', ...campos });

test('a slowed clip is compensated before its tempo changes, and placed after its fades', () => {
  const feita = cadeiaAudio(clipe({ velocidade: 0.5 }), {
    rotuloFonte: 's0',
    info,
    offset: 2.5,
    duracaoFinal: 8,
    rotulo: 'a0',
  });
  // At half speed the 0.02 s fade-in covers 0.01 s of the file, hence 480 samples. The 21 ms of
  // silence stand before atempo and are stretched with the sound. The fade-out starts at 8 - 0.02
  // = 7.980, and the offset of 2.5 s comes last as 2500 ms, so that the fade times count from the
  // clip's own start.
  assert.deepEqual(feita, {
    parte:
      '[s0]aformat=sample_fmts=fltp:sample_rates=48000:channel_layouts=stereo,' +
      "afade=t=in:ss=0:ns=480,adelay=21|21,asetpts='if(isnan(PTS),0,PTS)',atempo=0.5000,afade=t=in:st=0:d=0.02," +
      'afade=t=out:st=7.980:d=0.02,aformat=sample_fmts=fltp:sample_rates=48000:channel_layouts=stereo,' +
      'adelay=2500|2500[a0]',
    rotulo: 'a0',
  });
});

test('a clip without a usable sound gives none, and one with a false number is refused', () => {
  const ctx = { rotuloFonte: 's0', rotulo: 'a0', info, offset: 0, duracaoFinal: 2 };
  assert.equal(cadeiaAudio(clipe({ volume: 0 }), ctx), null);
  assert.equal(cadeiaAudio(clipe({ mudo: true }), ctx), null);
  assert.equal(cadeiaAudio(clipe({}), { ...ctx, info: { temAudio: false } }), null);
  // The reader of projects repairs such a value, but a render may be given the file as it was written.
  const bruto = Object.assign(clipe({}), { fadeAudioEntrada: '1,volume=9' });
  // The comma would end the fade and begin a second filter in the graph, so the error has to come
  // before any line is built.
  assert.throws(() => cadeiaAudio(bruto, ctx), {
    message: 'fadeAudioEntrada="1,volume=9" não é um número',
  });
});

/**
 * Seconds in the file. Neighbours stand at least half a second apart, so a search of 0.2 s to
 * either side of one never meets another.
 */
const TOQUES = [0.9, 1.407, 1.913, 2.502, 3.008, 3.611];
const DURA = 0.04;
const CORTE = { entrada: 0.513, saida: 4.217 };

/** The clip's sound as the montage gets it: its file cut at reading, then its chain. */
async function tocar(tocado: Clipe, offset: number): Promise<Float32Array> {
  // The sum is 1 during a beep and 0 elsewhere, which gates the 1000 Hz tone.
  const quando = TOQUES.map((t) => `between(t,${t},${t + DURA})`).join('+');
  const arquivo = await midia('toques.m4a', [
    ...['-f', 'lavfi', '-i', `aevalsrc='0.7*sin(2000*PI*t)*(${quando})':s=48000:d=4.5`, '-c:a', 'aac'],
  ]);
  const { entrada, saida } = tocado;
  const feita = cadeiaAudio(tocado, {
    rotuloFonte: 's0',
    rotulo: 'a0',
    info,
    offset,
    duracaoFinal: duracaoClipe(tocado),
  });
  const bytes = await exec(
    [
      ...['-v', 'error', '-ss', `${entrada}`, '-t', `${saida! - entrada}`, '-i', arquivo],
      ...[
        '-filter_complex',
        `[0:a]${PREENCHER_SOM}[s0];${feita!.parte}`,
        '-map',
        `[${feita!.rotulo}]`,
        '-ac',
        '1',
        '-f',
        'f32le',
        '-',
      ],
    ],
    { encoding: 'buffer' },
  );
  // Copied first: a Buffer may sit at an odd offset in a larger shared block, while the floats are
  // read from the start of their buffer.
  return new Float32Array(new Uint8Array(bytes).buffer);
}

/** How late each beep starts, in milliseconds, against the moment at which the picture shows it. */
async function atrasos(campos: object, offset = 0): Promise<number[]> {
  const tocado = clipe({ ...CORTE, ...campos });
  const som = await tocar(tocado, offset);
  // A constant speed becomes a flat ramp, so that one calculation predicts the place of a beep in
  // every case.
  const ramo = tocado.envelopeVelocidade || `0:${tocado.velocidade},1:${tocado.velocidade}`;
  const lista = pontos(ramo, CORTE.saida - CORTE.entrada);
  const noFilme = (fonte: number): number => offset + tempoDeSaida(lista, fonte);
  return TOQUES.map((t) => {
    // Played backwards, a beep begins with what was its end: the one at 0.9 s starts 4.217 - 0.9 -
    // 0.04 = 3.277 s into the clip, against 0.387 s forwards.
    const fonte = tocado.reverso ? CORTE.saida - t - DURA : t - CORTE.entrada;
    const de = Math.round(noFilme(Math.max(0, fonte - 0.2)) * 48000);
    const trecho = som.subarray(de, Math.round(noFilme(fonte + 0.2) * 48000));
    const pico = trecho.reduce((maior, valor) => Math.max(maior, Math.abs(valor)), 0);
    assert.ok(pico > 0.3, `no beep at ${t} s`);
    // Measured against the beep's own peak, so a treatment that changes the level does not move
    // the onset.
    const inicio = de + trecho.findIndex((valor) => Math.abs(valor) > pico / 4);
    return (inicio / 48000 - noFilme(fonte)) * 1000;
  });
}

/**
 * `folga` is the mean lateness allowed, early or late, in milliseconds: 10 unless a case says
 * otherwise.
 */
const TEMPOS: { nome: string; campos: object; offset?: number; folga?: number }[] = [
  { nome: 'as recorded', campos: {}, offset: 1.5 },
  { nome: 'half the speed', campos: { velocidade: 0.5 }, offset: 1.5 },
  // Two tempo stages blur an onset over 40 ms; one frame of the file lasts 133 ms here.
  { nome: 'a quarter of the speed', campos: { velocidade: 0.25 }, folga: 30 },
  { nome: 'twice the speed', campos: { velocidade: 2 } },
  { nome: 'three times the speed', campos: { velocidade: 3 } },
  { nome: 'a ramp that brakes', campos: { envelopeVelocidade: '0:1,3:0.5' } },
  { nome: 'a ramp that speeds up', campos: { envelopeVelocidade: '0:0.3,3.7:3' } },
  { nome: 'a ramp with a slow middle', campos: { envelopeVelocidade: '0:2,1.2:2,1.5:0.5,2.4:0.5,2.7:2' } },
  ...Object.keys(RAMPAS).map((id) => ({
    nome: `the ready ramp ${id}`,
    campos: { envelopeVelocidade: aplicar(id, CORTE.saida - CORTE.entrada) },
  })),
  { nome: 'treated', campos: { audio: doModelo('voz') }, folga: 1 },
  { nome: 'backwards', campos: { reverso: true } },
  { nome: 'backwards at half the speed', campos: { reverso: true, velocidade: 0.5 } },
  { nome: 'backwards along a ramp', campos: { reverso: true, envelopeVelocidade: '0:1,3:0.5' } },
];

test('sound starts where the picture has it', { concurrency: 4 }, async (t) => {
  // Awaited together, since a parent test that ends first cancels its unfinished subtests.
  await Promise.all(
    TEMPOS.map(({ nome, campos, offset, folga = 10 }) =>
      t.test(nome, async () => {
        const medidos = await atrasos(campos, offset);
        const media = medidos.reduce((soma, atraso) => soma + atraso, 0) / medidos.length;
        const texto = medidos.map((atraso) => atraso.toFixed(1)).join(', ');
        assert.ok(Math.abs(media) <= folga, `late by ${texto} ms`);
      }),
    ),
  );
});

test('a ramp lasts as long as its picture, even where the file has no more sound', async () => {
  const som = await tocar(clipe({ entrada: 3.5, saida: 6, envelopeVelocidade: '0:1,2.5:2' }), 0);
  // The clip asks for 2.5 s, of which the 4.5 s file has only the first. With the speed rising
  // evenly from 1 to 2, they last 2.5 · ln 2 = 1.733 s, and padding fills the end.
  assert.equal((som.length / 48000).toFixed(3), '1.733');
});
