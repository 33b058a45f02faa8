/*
 * Checks beat detection, ducking, volume lines and panning against sounds whose right answer
 * follows from their formula. ffmpeg synthesises each source, so no recordings are needed. Beat
 * tests pass a generated file to `batidas`, while the ducking and volume tests run the filter text
 * through ffmpeg and read the samples back with `ouvir`. Filter strings are also compared
 * literally where their form matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { volumeEm } from '../../../comum/envelope.ts';
import { midia } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { batidas, ducking, duckingPartes, envelope, panorama } from './audio.ts';

/**
 * Takes an ffmpeg `lavfi` source description. Commas inside its expressions must be escaped, or
 * ffmpeg would read them as the start of another filter.
 */
const gerado = (fonte: string): Promise<string> => midia('som.wav', ['-f', 'lavfi', '-i', fonte]);

describe('beats', () => {
  /** A kick drum every half second from 0.0 s on. */
  const BUMBO = 'aevalsrc=0.9*sin(2*PI*60*mod(t\\,0.5))*exp(-12*mod(t\\,0.5)):s=44100';

  /** Five syllables of a low voice. */
  const FRASE =
    'aevalsrc=0.3*sin(750*t)*(between(t\\,0.1\\,0.28)+between(t\\,0.33\\,0.45)+between(t\\,0.62\\,0.9)' +
    '+between(t\\,0.95\\,1.1)+between(t\\,1.17\\,1.5)):d=1.7';

  /** The mains, heard in a silent room. */
  const ZUMBIDO =
    'aevalsrc=0.03*sin(2*PI*50*t)+0.02*sin(2*PI*100*t)+0.01*sin(2*PI*150*t)+0.01*(random(0)-0.5):s=44100:d=30';

  // Five seconds hold kicks at 0, 0.5, … 4.5 s, which makes ten, and 60 / 0.5 gives 120 beats a
  // minute.
  test('a steady kick drum is found on the beat, the first one at 0.0 s', async () => {
    const { batidas: tempos, bpm } = await batidas(await gerado(`${BUMBO}:d=5`));
    assert.equal(tempos.length, 10);
    for (const [i, tempo] of tempos.entries()) assert.ok(Math.abs(tempo - i / 2) <= 0.01, `${i}: ${tempo}`);
    assert.equal(bpm, 120);
  });

  test('the tempo of a metronome is that of its clicks', async () => {
    // A slow and a fast tempo, with clicks 1.2 s and 0.375 s apart, catch an answer that is half
    // or double the right one.
    for (const certo of [50, 160]) {
      const clique = `0.6*sin(6283*t)*exp(-90*mod(t\\,${60 / certo}))`;
      assert.equal((await batidas(await gerado(`aevalsrc=${clique}:s=8000:d=20`))).bpm, certo);
    }
  });

  test('four beats are a list but no tempo, and a longer pause drops those in between', async () => {
    const som = await gerado(`${BUMBO}:d=2`);
    const { batidas: tempos, bpm } = await batidas(som);
    assert.deepEqual([tempos.length, bpm], [4, null]);
    // The kicks are 0.5 s apart, so a minimum of 0.9 s leaves room for only every second one.
    assert.equal((await batidas(som, { minimoEntre: 0.9 })).batidas.length, 2);
  });

  test('a lower sensitivity also marks the weaker half beats', async () => {
    // Hits come every 0.25 s, in turn at volume 0.8 and 0.15. Ten seconds hold 20 loud ones, and
    // 40 with the weak ones.
    const volume = '(0.15+0.65*lt(mod(t\\,0.5)\\,0.25))';
    const som = await gerado(`aevalsrc=${volume}*sin(6283*t)*exp(-60*mod(t\\,0.25)):s=8000:d=10`);
    assert.equal((await batidas(som)).batidas.length, 20);
    assert.equal((await batidas(som, { sensibilidade: 0.8 })).batidas.length, 40);
  });

  test('a band that speeds up is marked on each beat, not on the loud bass between them', async () => {
    // From 90 to 102 beats a minute. The bass comes a quarter of a beat before the drum.
    const depoisDe = (batida: number): string => `0.6*mod(1.5*t+0.0025*t*t+${batida}\\,1)`;
    // `x` falls back to 0 at each beat and then grows, so the exponential makes a sharp start that
    // dies away.
    const nota = (volume: number, tom: number, x: string): string =>
      `${volume}*sin(2*PI*${tom}*${x})*exp(-12*${x})`;
    const musica = `${nota(0.7, 55, depoisDe(0))}+${nota(0.5, 98, depoisDe(0.25))}`;
    const { batidas: tempos, bpm } = await batidas(await gerado(`aevalsrc=${musica}:s=8000:d=40`));
    // The beats fall where 1.5t + 0.0025t² is a whole number i, and this is that equation solved
    // for t. Beat 1 falls at about 0.666 s. At 40 s the sum reaches 64, so beats 0 to 63 fit.
    const certas = Array.from({ length: 64 }, (_, i) => 200 * (Math.sqrt(2.25 + 0.01 * i) - 1.5));
    assert.equal(tempos.length, certas.length);
    for (const [i, tempo] of tempos.entries())
      assert.ok(Math.abs(tempo - certas[i]!) <= 0.01, `${i}: ${tempo} instead of ${certas[i]}`);
    // 64 beats in 40 s are 96 a minute, the average of a tempo that never stands still.
    assert.equal(bpm, 96);
  });

  test('a song between rain and applause has its beats and its tempo, and they have none', async () => {
    const chuva = 'anoisesrc=seed=1:a=0.1:r=44100:d=24';
    // 24 s of noise, 36 s of drum and 24 s of noise again: the 72 beats must all lie between 24
    // and 60 s.
    const som = await gerado(`${chuva}[a];${BUMBO}:d=36[b];${chuva}[c];[a][b][c]concat=n=3:v=0:a=1`);
    const { batidas: tempos, bpm } = await batidas(som);
    assert.deepEqual([tempos.length, bpm], [72, 120]);
    assert.ok(tempos[0]! > 23.9 && tempos.at(-1)! < 60.1, `from ${tempos[0]} to ${tempos.at(-1)} s`);
  });

  test('a quiet kick drum is found under somebody who talks, whose words alone have no beat', async () => {
    // The sine inside the sine makes the pauses between words irregular, so that the voice has no
    // period of its own to be found.
    const voz = '0.5*sin(2500*t)*gt(sin(17*t+9*sin(t))\\,0)';
    const tambor = '0.2*sin(2*PI*60*mod(t\\,0.5))*exp(-12*mod(t\\,0.5))';
    const { batidas: tempos, bpm } = await batidas(await gerado(`aevalsrc=${tambor}+${voz}:d=10`));
    assert.equal(tempos.length, 20);
    for (const [i, tempo] of tempos.entries()) assert.ok(Math.abs(tempo - i / 2) <= 0.01, `${i}: ${tempo}`);
    assert.equal(bpm, 120);
    // The same voice without the drum shows that the 20 beats above came from the drum.
    assert.deepEqual((await batidas(await gerado(`aevalsrc=${voz}:d=10`))).batidas, []);
  });

  test('where there is no pulse there is a reason, never a made-up tempo', async () => {
    // The patterns also check the number in the message: a measured periodicity has to be below
    // the 0.3 that it is compared with. The 0.4 s tone is long enough to be measured, unlike that
    // of 0.15 s, and fails for want of a pulse instead.
    const casos: [string, RegExp][] = [
      ['anullsrc=d=1', /^sem grave marcado \(áudio silencioso ou contínuo\)$/],
      ['sine=d=0.15', /^áudio curto demais para medir andamento$/],
      [
        'anoisesrc=seed=1:d=5',
        /^sem pulso regular \(periodicidade 0\.[012]\d < 0\.3\): fala, ruído ou ambiente/,
      ],
      [FRASE, /^sem pulso regular \(periodicidade 0\.[012]\d < 0\.3\): /],
      ['sine=f=60:d=0.4', /^sem pulso regular \(periodicidade 0\.00 < 0\.3\): /],
      [ZUMBIDO, /^sem pulso regular \(periodicidade 0\.00 < 0\.3\): /],
    ];
    for (const [fonte, motivo] of casos) {
      const resposta = await batidas(await gerado(fonte));
      assert.deepEqual([resposta.batidas, resposta.bpm], [[], null], fonte);
      assert.match(resposta.motivo ?? '', motivo);
    }
  });
});

describe('ducking', () => {
  test('the two lines name the copy of the voice, the music and the result', () => {
    // The music is the first input of `sidechaincompress` and the processed voice the second.
    // Swapped, the music would turn down the voice.
    assert.deepEqual(duckingPartes('outrasMix', 'duckB', 'abaixadas'), [
      '[duckB]highpass=f=120,acompressor=threshold=0.09:ratio=20:attack=5:release=9000,' +
        'agate=threshold=0.01:range=0.0005:ratio=20:attack=5:release=250:makeup=64,asoftclip=type=hard[duckB_sc]',
      '[outrasMix][duckB_sc]sidechaincompress=threshold=0.2:ratio=9:attack=80:release=800:makeup=1[abaixadas]',
    ]);
  });

  test('music gives way to a loud and to a quiet voice alike, also between its syllables, and not to the noise of a room', async () => {
    // The two voices are 20 dB apart and must lower the music by the same range.
    for (const volume of [0.5, 0.05]) {
      const musica = 'aevalsrc=0.2*sin(2*PI*300*t):s=8000:d=10[m]';
      // Each second syllable is a fifth as loud.
      const silabas = 'gt(t\\,2)*lt(t\\,5)*lt(mod(t\\,0.25)\\,0.15)*(0.2+0.8*lt(mod(t\\,0.5)\\,0.25))';
      // The voice speaks from 2 to 5 s only. The faint 900 Hz tone runs all the time and stands
      // for the room.
      const voz = `aevalsrc=${volume}*sin(2*PI*500*t)*${silabas}+0.007*sin(2*PI*900*t):s=8000:d=10[v]`;
      const grafo = `${musica};${voz};${ducking('m', 'v', 's')}`;
      const amostras = await ouvir(['-filter_complex', grafo, '-map', '[s]']);
      // A sine of amplitude 0.2 has a mean square of 0.02, which is -17 dB, so the result is how
      // many dB the music was lowered.
      const abaixada = (t: number): number => -17 - nivel(amostras, t, t + 0.05);
      // Two moments before the voice and two after it. At 6.5 s the music must be back to within
      // 0.2 dB.
      for (const t of [0.5, 1.9, 6.5, 9.5])
        assert.ok(Math.abs(abaixada(t)) < 0.2, `${abaixada(t)} dB at ${t} s`);
      // The steps of 0.05 s also land in the pauses between syllables, where the music must not
      // swell up. The start at 2.2 s leaves the compressor time to act.
      for (let t = 2.2; t < 4.9; t += 0.05)
        assert.ok(abaixada(t) > 8 && abaixada(t) < 15, `${abaixada(t)} dB lower at ${t} s`);
    }
  });
});

describe('volume line', () => {
  test('each stretch is one branch of the expression', () => {
    // Before the first point and after the last, the line holds the value of that point. At 7 s
    // the last slope gives 1 − 1 × (7 − 6) / 2 = 0.5.
    assert.equal(
      envelope('0:0,1.5:1,6:1,8:0'),
      'if(lt(t,0),0,if(lt(t,1.5),(0+(1.0000)*(t-0)/1.5000),' +
        'if(lt(t,6),(1+(0.0000)*(t-1.5)/4.5000),if(lt(t,8),(1+(-1.0000)*(t-6)/2.0000),0))))',
    );
    // A single point is a constant, an empty line leaves the volume at 1, and 9 is cut to 2.
    assert.deepEqual(['2:0.5', '', '0:9'].map(envelope), ['0.5', '1', '2']);
  });

  test('the file holds what the preview plays, however many points there are', async () => {
    // Points 0.01 s apart are 80 samples apart at 8 kHz, the size of a block, so each block starts
    // on a point. The values run 0, 1, 2 and repeat.
    const linha = Array.from({ length: 300 }, (_, i) => `${(i / 100).toFixed(2)}:${(i * 7) % 3}`).join(',');
    const fonte = ['-f', 'lavfi', '-i', 'aevalsrc=0.25:s=8000:n=80:d=3'];
    // Without `eval=frame` ffmpeg would work out the expression once, and the volume would stay
    // put.
    const amostras = await ouvir([...fonte, '-af', `volume=volume='${envelope(linha)}':eval=frame`]);
    // The filter sets the volume once for each block of 80 samples.
    for (let t = 0; t < 3; t += 0.25)
      assert.ok(Math.abs(amostras[t * 8000]! / 0.25 - volumeEm(linha, t)) < 0.01, `at ${t} s`);
  });
});

test('the pan is the one that the browser plays', () => {
  // A stereo sound keeps one side whole and folds the other into it. A mono one follows
  // equal-power gains times √2: at -0.5 the left gets 1.4142 × cos 22.5° = 1.3066.
  const casos: [pan: number, mono: boolean, esperado: string][] = [
    [-1, false, 'c0+1.0000*c1|c1=0.0000*c1'],
    [0.5, false, '0.7071*c0|c1=c1+0.7071*c0'],
    [1, true, '0.0000*c0|c1=1.4142*c1'],
    [-0.5, true, '1.3066*c0|c1=0.5412*c1'],
  ];
  for (const [pan, mono, esperado] of casos)
    assert.deepEqual(panorama(pan, mono), [`pan=stereo|c0=${esperado}`]);
  // In the centre both mono gains would be 1.4142 × 0.7071 = 1, so no filter is needed.
  assert.deepEqual(panorama(0, true), []);
});

/** What ffmpeg makes of these arguments: mono samples at 8 kHz, from -1 to 1. */
async function ouvir(args: readonly string[]): Promise<number[]> {
  // At this fixed rate, the sample at second t has the index t × 8000, on which the tests above
  // rely.
  const saida = ['-ac', '1', '-ar', '8000', '-f', 's16le', '-'];
  const bytes = await exec(['-v', 'error', ...args, ...saida], { encoding: 'buffer' });
  // Each sample takes two bytes. Dividing by 32768 maps the lowest value to exactly -1, and the
  // highest to just under 1.
  return Array.from({ length: bytes.length / 2 }, (_, i) => bytes.readInt16LE(2 * i) / 32768);
}

/** Loudness between two moments, in dB. */
function nivel(amostras: readonly number[], de: number, ate: number): number {
  // `slice` drops the fraction of an index, which sums of 0.05 can leave. A window of 0.05 s holds
  // 15 whole periods of the 300 Hz music, so its level does not depend on where it starts.
  const trecho = amostras.slice(de * 8000, ate * 8000);
  // The factor is 10, not 20, because the mean is of squares. Pure silence gives minus infinity,
  // which fails the upper bound of the ducking test.
  return 10 * Math.log10(trecho.reduce((soma, x) => soma + x * x, 0) / trecho.length);
}
