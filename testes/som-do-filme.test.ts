// The sound of whole films: no clicks, one sound that gives way to the next, and music that keeps below the voice.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, fimDoClipe, normalizarClipe } from '../comum/projeto.ts';
import { aplicar, MODELOS as RAMPAS } from '../comum/rampas.ts';
import { doModelo, MODELOS } from '../motor/lib/clipe/audio-cadeia.ts';
import { exec } from '../motor/lib/programas/ff.ts';
import { type Filme, filmar, tom } from './filme.ts';
import { midia, video } from './midia.ts';

const QUADRO = { L: 16, A: 16 };

/** Half of full scale, on both channels. */
function nota(hertz: number): Promise<string> {
  // The wave is given twice, since aevalsrc takes one expression for each channel, parted by a
  // bar.
  const onda = `0.5*sin(2*PI*${hertz}*t)`;
  return midia(`${hertz}.wav`, ['-f', 'lavfi', '-i', `aevalsrc=${onda}|${onda}:s=48000:d=8`]);
}

/** The samples with nothing below 4 kHz left. */
async function agudos({ som }: Filme): Promise<Float32Array> {
  const pcm = ['-f', 's16le', '-ar', '48000', '-ac', '1', '-i', '-'];
  // The filters work in floating point, so a faint rest is not rounded away. Each pass takes about
  // 12 dB per octave: a tone of 220 Hz lies some four octaves below 4 kHz and loses about 50 dB
  // eight times over, while a click, which spreads over the whole spectrum, still shows.
  const filtros = ['aformat=sample_fmts=fltp', ...Array.from({ length: 8 }, () => 'highpass=f=4000')];
  const args = ['-v', 'error', ...pcm, '-af', filtros.join(','), '-f', 'f32le', '-'];
  const bytes = await exec(args, { encoding: 'buffer', input: Buffer.from(som.buffer) });
  // The copy has a buffer of its own. Node may hand out a Buffer that lies inside a larger pool,
  // and its .buffer would then bring in foreign bytes.
  return new Float32Array(new Uint8Array(bytes).buffer);
}

test('a low tone stays free of clicks', async () => {
  const caminho = await nota(220);
  const casos: [nome: string, campos: object][] = [
    ...Object.keys(RAMPAS).map((id): [string, object] => [id, { envelopeVelocidade: aplicar(id, 2) }]),
    ...Object.keys(MODELOS).map((id): [string, object] => [id, { audio: doModelo(id) }]),
    ...[0.5, 0.75, 1.25, 1.5, 3].map((v): [string, object] => [`${v}×`, { velocidade: v }]),
  ];
  let fim = 0;
  const clipes = casos.map(([, campos]): Clipe => {
    // It begins where the tone is loudest.
    const clipe = normalizarClipe({ caminho, inicio: fim, entrada: 1.00114, saida: 3, ...campos });
    // The next clip starts on a whole second, at least 0.2 s after this one, so the windows
    // measured below do not overlap. At 0.5× the 1.99886 s of source last 3.998 s: begun at 0,
    // such a clip makes the next one start at ceil(4.198) = 5.
    fim = Math.ceil(fimDoClipe(clipe) + 0.2);
    return clipe;
  });
  // Points of time and volume, with times counted in the film. The volume sinks over a second,
  // returns within 0.1 s, and at 2 s has two points at once, which is a sudden drop.
  const linha = [
    [0, 1],
    [1, 0.2],
    [1.1, 1],
    [2, 1],
    [2, 0.2],
  ].map(([t, v]) => `${fim + t!}:${v}`);
  // The first two clips of the third track overlap from fim + 5 to fim + 6. Its last clip starts
  // where the second ends and goes on at second 4 of the file, so the wave has no break there and
  // only the volume halves.
  const filme = await filmar(
    {
      trilhas: [
        { tipo: 'audio', clipes },
        { tipo: 'audio', envelope: linha.join(), clipes: [{ caminho, inicio: fim, saida: 3 }] },
        {
          tipo: 'audio',
          clipes: [
            { caminho, inicio: fim + 4, saida: 2, transicao: 'fade' },
            { caminho, inicio: fim + 5, entrada: 2.001, saida: 4 },
            { caminho, inicio: fim + 6.999, entrada: 4, saida: 5, volume: 0.5 },
          ],
        },
      ],
    },
    QUADRO,
  );
  const altos = await agudos(filme);
  const pico = (de: number, ate: number): number =>
    // Without the clip's own end.
    altos
      .subarray(de * 48000, (ate - 0.05) * 48000)
      .reduce((maior, valor) => Math.max(maior, Math.abs(valor)), 0);
  // Each peak carries its name, so a failed comparison with the empty list tells which cases
  // clicked and how loudly.
  const medidos: [string, number][] = [
    ...clipes.map((clipe, i): [string, number] => [casos[i]![0], pico(clipe.inicio, fimDoClipe(clipe))]),
    ['a volume line', pico(fim, fim + 3)],
    ['a crossfade and a change of volume', pico(fim + 4, fim + 8)],
  ];
  // -50 dB of full scale.
  assert.deepEqual(
    medidos.filter(([, valor]) => valor > 0.00316),
    [],
  );
});

test('under a transition one sound gives way to the other', async () => {
  const [grave, agudo] = [await nota(300), await nota(1000)];
  // The clips share the second from inicio + 1 to inicio + 2. Their different tones let each be
  // measured while both play.
  const par = (inicio: number, primeiro: object, segundo: object = {}) => [
    { caminho: grave, inicio, saida: 2, ...primeiro },
    { caminho: agudo, inicio: inicio + 1, saida: 2, ...segundo },
  ];
  const fade = { transicao: 'fade' };
  const trilha = {
    tipo: 'audio',
    clipes: [
      ...par(0, fade),
      ...par(4, {}),
      ...par(8, fade, { fadeAudioEntrada: 0.1 }),
      ...par(12, { ...fade, fadeAudioSaida: 0.1 }),
    ],
  };
  const filme = await filmar({ trilhas: [trilha] }, QUADRO);
  const ouvido = (t: number): number[] =>
    [300, 1000].map((hertz) => Number((tom(filme, hertz, t) / 0.5).toFixed(1)));
  // At 1.475 s, about halfway through the overlap, both stand at 0.7 of their level: their powers,
  // 0.49 each, add up to about that of one sound.
  assert.deepEqual(
    [0.9, 1.475, 2.1].map(ouvido),
    [
      [1, 0],
      [0.7, 0.7],
      [0, 1],
    ],
    'with a transition',
  );
  assert.deepEqual(ouvido(5.475), [1, 1], 'without one');
  // The second clip's own fade is over at 9.1 s, so it is at full level here, while the first
  // still sinks with the transition.
  assert.deepEqual(ouvido(9.475), [0.7, 1], 'with a fade that the person has set on the second');
  assert.deepEqual(ouvido(13.475), [1, 0.7], 'with one on the first');
});

test('behind a transition, and once a sound on another track has ended, all that plays is still heard', async () => {
  const [a, b, musica] = await Promise.all(
    [300, 1000, 600].map((hertz) => video({ segundos: 6, largura: 16, altura: 16, tom: hertz })),
  );
  const fundo = { tipo: 'audio', clipes: [{ caminho: musica, inicio: 0, saida: 5.6 }] };
  const fade = { transicao: 'fade', transicaoDuracao: 0.4 };
  const casos: [string, object[][]][] = [
    [
      'between two clips',
      [
        [
          { caminho: a, inicio: 0, saida: 2, ...fade },
          { caminho: b, inicio: 1.6, saida: 4 },
        ],
      ],
    ],
    [
      'before the last clip',
      [
        [
          { caminho: a, inicio: 0, saida: 1 },
          { caminho: a, inicio: 1, saida: 1, ...fade },
          { caminho: b, inicio: 1.6, saida: 4 },
        ],
      ],
    ],
    ['on two tracks', [[{ caminho: a, inicio: 0, saida: 2 }], [{ caminho: b, inicio: 0, saida: 5.6 }]]],
  ];
  for (const [caso, pistas] of casos) {
    const filme = await filmar({ trilhas: [...pistas.map((clipes) => ({ clipes })), fundo] }, QUADRO);
    // By 4.5 s the clips of 300 Hz have ended in the three cases, while b and the music run on to
    // 5.6 s.
    const ouvidos = [1000, 600].map((hertz) => tom(filme, hertz, 4.5) > 0.05);
    assert.deepEqual(ouvidos, [true, true], caso);
  }
});

test('music keeps below a voice of which a part was separated, and no other microphone does', async () => {
  const [fala, musica, microfone] = [await nota(1000), await nota(300), await nota(600)];
  const trecho = (inicio: number, campos: object = {}) => ({ caminho: fala, inicio, saida: 2, ...campos });
  // The same stretch of voice stands muted on track v and audible on track s, tied by its group.
  // The music must give way from 2 to 4 s though v itself is silent then.
  const separado = { entrada: 4, saida: 6, grupo: 'g' };
  const filme = await filmar(
    {
      trilhas: [
        {
          id: 'v',
          tipo: 'audio',
          clipes: [trecho(0, { grupo: 'm' }), trecho(2, { ...separado, mudo: true }), trecho(4)],
        },
        { id: 's', tipo: 'audio', clipes: [trecho(2, separado)] },
        {
          id: 'o',
          tipo: 'audio',
          clipes: [
            { caminho: microfone, inicio: 0, saida: 2, grupo: 'm' },
            { caminho: microfone, inicio: 4, saida: 2, _falaCom: 'v' },
          ],
        },
        { id: 'm', tipo: 'audio', clipes: [{ caminho: musica, inicio: 0, saida: 8 }] },
      ],
      audio: { ducking: true, duckingTrilha: 'v' },
    },
    QUADRO,
  );
  // The voice ends at 6 s, so at 7.5 s the music is back at its full 0.5.
  const niveis = [1, 3, 5, 7.5].map((t) => Number(tom(filme, 300, t).toFixed(1)));
  assert.deepEqual(niveis, [0.1, 0.1, 0.1, 0.5]);
  assert.equal(tom(filme, 1000, 3).toFixed(1), '0.5', 'the separated voice itself');
  const noMicrofone = [1, 5].map((t) => tom(filme, 600, t).toFixed(1));
  assert.deepEqual(noMicrofone, ['0.5', '0.5'], 'one that is linked, and one that speaks beside it');
});

test('a song begins on its stroke, stands where its track is panned, and does not stop dead with the film', async () => {
  const onda = ['-f', 'lavfi', '-i', "aevalsrc='0.5*sin(2*PI*440*t)':s=44100:d=8"];
  const cancao = await midia('canção.mp3', [...onda, '-b:a', '192k']);
  const imagem = await video({ segundos: 2, largura: 16, altura: 16, tom: 0 });
  const tocada = async (campos: object): Promise<Filme> => {
    const musica = { tipo: 'audio', clipes: [{ caminho: cancao, entrada: 2.013, saida: 7 }], ...campos };
    return filmar({ trilhas: [{ clipes: [{ caminho: imagem, saida: 2 }] }, musica] }, QUADRO);
  };
  const filme = await tocada({});
  // Times are in milliseconds here, 48 samples each.
  const pico = (de: number, ate: number): number =>
    filme.som.subarray(de * 48, ate * 48).reduce((maior, valor) => Math.max(maior, Math.abs(valor)), 0);
  const cheio = pico(1000, 1100);
  // From the smallest fade on.
  assert.ok(pico(16, 20) > 0.7 * cheio, `${pico(16, 20)} of ${cheio} at the start`);
  assert.ok(pico(1999, 2000) < 0.1 * cheio, `${pico(1999, 2000)} of ${cheio} at the end`);
  // All of one channel on one side, of which the mix of both has half.
  const deUmLado = await tocada({ pan: 1 });
  // 0.71 is the root of a half, about 3 dB below the centred song.
  assert.equal((tom(deUmLado, 440, 1) / tom(filme, 440, 1)).toFixed(2), '0.71');
});

test('a treated voice keeps its place beside the music, and loses its own hiss', async () => {
  // Half a second of every second, over hiss that lies 30 dB below.
  const onda = '0.08*sin(2*PI*500*t)*(0.6+0.4*sin(2*PI*7*t))*lt(mod(t,1),0.5)+0.004*(random(0)-0.5)';
  const caminho = await midia('chiado.wav', ['-f', 'lavfi', '-i', `aevalsrc='${onda}':s=48000:d=8`]);
  // The model's gain is set to 0, so the comparison shows what the rest of its processing does to
  // the level.
  const nivel = async (modelo: string, de: number): Promise<number> => {
    const clipes = [{ caminho, saida: 8, audio: { ...doModelo(modelo), ganho: 0 } }];
    const { som } = await filmar({ trilhas: [{ tipo: 'audio', clipes }] }, QUADRO);
    const trecho = [4, 5, 6].flatMap((t) => [...som.subarray((t + de) * 48000, (t + de + 0.2) * 48000)]);
    // The sum starts at 1, so total silence gives a finite number and not the logarithm of zero.
    // The samples are not scaled, so it is the difference between two results that means
    // something.
    return 10 * Math.log10(trecho.reduce((soma, valor) => soma + valor ** 2, 1) / trecho.length);
  };
  // From 0.2 to 0.4 s of a second the voice sounds, from 0.75 to 0.95 s there is hiss alone.
  const [voz, chiado] = [await nivel('nenhum', 0.2), await nivel('nenhum', 0.75)];
  for (const modelo of ['voz', 'celular', 'podcast']) {
    const tratada = await nivel(modelo, 0.2);
    assert.ok(Math.abs(tratada - voz) < 2, `${modelo}: ${tratada} dB instead of ${voz}`);
    const sobra = await nivel(modelo, 0.75);
    assert.ok(sobra < chiado - 3, `${modelo}: hiss at ${sobra} dB instead of ${chiado}`);
  }
});

test('a treated voice is as loud as before in a talk of which a hundred and thirty pauses were cut', async () => {
  const onda = '0.08*sin(2*PI*500*t)*(0.6+0.4*sin(2*PI*7*t))*lt(mod(t,2),0.5)';
  const caminho = await midia('fala-longa.wav', ['-f', 'lavfi', '-i', `aevalsrc='${onda}':s=16000:d=260`]);
  const nivel = async (modelo: string): Promise<number> => {
    const audio = { ...doModelo(modelo), ganho: 0 };
    // Clip i takes the half second that sounds from 2i on and sits directly after the one before:
    // clip 3 plays 6 to 6.5 s of the file at 1.5 s. The film is 65 s of voice without a pause.
    const clipes = Array.from({ length: 130 }, (_, i) => ({
      caminho,
      inicio: i * 0.5,
      entrada: 2 * i,
      saida: 2 * i + 0.5,
      audio,
    }));
    const { som } = await filmar({ trilhas: [{ tipo: 'audio', clipes }] }, QUADRO);
    return 10 * Math.log10(som.reduce((soma, valor) => soma + valor ** 2, 1) / som.length);
  };
  const [voz, tratada] = [await nivel('nenhum'), await nivel('voz')];
  assert.ok(Math.abs(tratada - voz) < 2, `${tratada} dB instead of ${voz}`);
});
