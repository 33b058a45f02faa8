/*
 * Checks the audio treatment at two levels: the exact filter text that `cadeia` builds, and the
 * sound that ffmpeg makes of it through `tratar`. The text tests run no audio, so a changed
 * rounding, limit or filter order shows there directly. Expected strings hold finished numbers,
 * because reusing the module's own formulas would let a wrong formula agree with itself.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exec } from '../programas/ff.ts';
import { ativa, cadeia, doModelo, MODELOS, PADRAO, tratar } from './audio-cadeia.ts';

/**
 * `teto` is an amplitude with the codec margin already taken off: a limit of -1 dB gives
 * 10^(-1.25/20) = 0.86596.
 */
const limitador = (teto: string): string[] => [
  'aresample=192000',
  `alimiter=limit=${teto}:attack=5:release=50:level=disabled`,
  'aresample=48000',
];
/**
 * For a strength of 0.55 the threshold is -19.7 dB = 0.10351, the ratio 1.8 + 5.2 × 0.55 = 4.66,
 * and the make-up 13.7 × (1 − 1/4.66) = 10.76 dB = 3.4515.
 */
const compressor = (limiar: string, razao: string, reposicao: string): string =>
  `acompressor=threshold=${limiar}:ratio=${razao}:attack=12:release=180:knee=6:makeup=${reposicao}:detection=rms`;

test('the chain of a voice runs from its cuts to its limiter', () => {
  assert.deepEqual(cadeia(doModelo('voz')), [
    'highpass=f=85:poles=2',
    'afftdn=nr=13.2:nf=-28:tn=1',
    'equalizer=f=120:t=q:w=0.9:g=-1.50',
    'equalizer=f=1000:t=q:w=1.1:g=1.50',
    'equalizer=f=8000:t=q:w=0.8:g=2.50',
    'deesser=i=0.40:m=0.5:f=0.5:s=o',
    compressor('0.10351', '4.66', '3.4515'),
    'volume=3.00dB',
    ...limitador('0.86596'),
  ]);
  // Both cuts are doubled, since 400 Hz is at least 180 and 3200 Hz at most 8000. The preset sets
  // no limit, so `cadeia` ends at the gain.
  assert.deepEqual(cadeia(doModelo('telefone')), [
    ...[
      'highpass=f=400:poles=2',
      'highpass=f=400:poles=2',
      'lowpass=f=3200:poles=2',
      'lowpass=f=3200:poles=2',
    ],
    compressor('0.08128', '5.44', '4.4135'),
    'volume=4.00dB',
  ]);
  assert.deepEqual(cadeia(doModelo('musica')), [
    compressor('0.18197', '2.84', '1.9278'),
    'stereotools=mlev=1:slev=1.15',
    ...limitador('0.86596'),
  ]);
  // The positions 2 and 6 depend on this preset leaving `eqGrave` at 0: a low band would push the
  // compressor to 7.
  const podcast = cadeia(doModelo('podcast'));
  assert.equal(podcast[2], 'agate=threshold=0.00442:ratio=2.9:attack=5:release=250:knee=4');
  assert.equal(podcast[6], compressor('0.07499', '5.70', '4.7892'));
});

test('every setting has its limits', () => {
  const grave = (hertz: number): string => `highpass=f=${hertz}:poles=2`;
  const agudo = (hertz: number): string => `lowpass=f=${hertz}:poles=2`;
  // Neighbouring cases stand on either side of a threshold: 20 adds no cut, but 20.5 is rounded to
  // 21 before it is compared.
  const casos: [Record<string, unknown>, string[]][] = [
    [{ corteGrave: 20 }, []],
    [{ corteGrave: 20.5 }, [grave(21)]],
    [{ corteGrave: 180 }, [grave(180), grave(180)]],
    [{ corteAgudo: 1000 }, []],
    [{ corteAgudo: 8000 }, [agudo(8000), agudo(8000)]],
    [{ corteAgudo: 8001 }, [agudo(8001)]],
    [{ deEsser: 1 }, ['deesser=i=0.90:m=0.5:f=0.5:s=o']],
    [{ eqMedio: 2, eqMedioFreq: 0 }, ['equalizer=f=1000:t=q:w=1.1:g=2.00']],
    [{ eqMedio: 2, eqMedioFreq: 9000 }, ['equalizer=f=6000:t=q:w=1.1:g=2.00']],
    [{ compressor: 1 }, [compressor('0.05012', '7.00', '7.1969')]],
    [{ largura: 0 }, ['stereotools=mlev=1:slev=0.02']],
    [{ largura: 3 }, ['stereotools=mlev=1:slev=2.50']],
    [{ limite: 2 }, limitador('0.96051')],
    [{ limite: -0.05 }, limitador('0.96051')],
    [{ limite: -99 }, limitador('0.09716')],
    [{ ruido: 30 }, ['afftdn=nr=30.0:nf=-28:tn=1']],
    [{ ruido: -1, porta: -1, deEsser: -1, compressor: -1, presenca: -1 }, []],
    [{ ganho: '2.5' }, ['volume=2.50dB']],
  ];
  for (const [campos, esperado] of casos) assert.deepEqual(cadeia(campos), esperado, JSON.stringify(campos));
});

test('nothing switched on adds nothing, and what is no number is refused by name', () => {
  // An empty `largura` must keep the default of 1. Read as 0, it would turn the clip mono.
  for (const neutro of [null, undefined, {}, PADRAO, doModelo('nenhum'), { ganho: null, largura: '' }])
    assert.equal(ativa(neutro), false);
  // Passed through as text, this value would add a second filter to the chain.
  assert.throws(() => cadeia({ ganho: '3,volume=9' }), /audio\.ganho="3,volume=9" não é um número/);
  assert.throws(() => doModelo('xyz'), { message: 'modelo de áudio desconhecido: xyz' });
  // Every object inherits `constructor`, so only a check of own keys refuses it.
  assert.throws(() => doModelo('constructor'), { message: 'modelo de áudio desconhecido: constructor' });
  assert.deepEqual(doModelo('telefone'), {
    ...PADRAO,
    corteGrave: 400,
    corteAgudo: 3200,
    compressor: 0.7,
    ganho: 4,
    modelo: 'telefone',
  });
});

test('ffmpeg takes the chain of every preset, and of a sound without width, and none brings a voice to clip', async () => {
  const tratamentos = [...Object.keys(MODELOS).map(doModelo), { largura: 0 }];
  const voz = '0.5*sin(1000*PI*t)*(0.5+0.5*sin(1600*PI*t))*gt(sin(4*PI*t)\\,0)';
  const picos = await Promise.all(
    tratamentos.map(async (tratamento) => {
      const fonte = ['-f', 'lavfi', '-i', `aevalsrc=${voz}|${voz}:s=48000:d=1`];
      // The preset `nenhum` yields no filters, and ffmpeg needs a name after `-af`. Float output
      // keeps peaks above 1 visible, where integers would flatten them.
      const filtros = ['-af', tratar(tratamento).join(',') || 'anull', '-f', 'f32le', '-'];
      const bytes = await exec(['-v', 'error', ...fonte, ...filtros], { encoding: 'buffer' });
      // The copy gives the bytes a buffer of their own; that of a Node Buffer may be larger and
      // start elsewhere.
      const amostras = new Float32Array(new Uint8Array(bytes).buffer);
      // One second of two channels at 48 kHz: the padding and trimming in `tratar` must cancel out
      // exactly.
      assert.equal(amostras.length, 96000);
      return amostras.reduce((maior, valor) => Math.max(maior, Math.abs(valor)), 0);
    }),
  );
  assert.ok(Math.min(...picos) > 0.3 && Math.max(...picos) < 1, picos.join());
});
