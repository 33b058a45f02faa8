/*
 * Makes short sounds with ffmpeg, treats them with the functions for noise, level and tempo, and
 * measures the files that come out. `take` puts each sound into its own folder, where the treated
 * file lands beside it, so a test can also see what was left behind. `nivelar` builds on it to
 * level a sound and measure the result independently. The tempo tests mostly skip files and hand
 * samples straight to `andamentoDe`.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdtempSync, readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { comRedeNeutra } from '../../../testes/vozes.ts';
import { exec, probe } from '../programas/ff.ts';
import { MAQUINA } from '../sistema/plataforma.ts';
import { andamentoDe } from './take-ia/andamento.ts';
import { cadeiaDaRede, cadeiaEspectral } from './take-ia/ruido.ts';
import { destinoDe, gravarTratado } from './take-ia/tratado.ts';
import { ajustarGanho, andamento, reduzirRuido, tratar } from './take-ia.ts';

/** Alone in a folder of its own. */
async function take(fonte: string, codec = 'pcm_s24le'): Promise<string> {
  // The new folder lets takes of the same name be treated side by side, and makes a listing of it
  // show exactly what a treatment left.
  const arquivo = join(mkdtempSync(join(pastaDeTeste(), 'take-')), 'take.wav');
  copyFileSync(await midia('take.wav', ['-f', 'lavfi', '-i', fonte, '-c:a', codec]), arquivo);
  return arquivo;
}

test('a treated file keeps its resolution, and its container where that holds PCM', () => {
  // Each row holds the name and codec that go in, then the name and codec expected. AAC isn't PCM,
  // so it becomes 24 bits; the big-endian PCM of an MP4 turns little-endian, because its new
  // container is WAV.
  const casos = [
    ['a.wav', 'pcm_f32le', 'a-x.wav', 'pcm_f32le'],
    ['a.aiff', 'pcm_s16be', 'a-x.aiff', 'pcm_s16be'],
    ['a.MOV', 'aac', 'a-x.MOV', 'pcm_s24le'],
    ['a.b.mp3', 'mp3', 'a.b-x.wav', 'pcm_s24le'],
    ['a.mp4', 'pcm_s16be', 'a-x.wav', 'pcm_s16le'],
    ['a.mts', 'pcm_bluray', 'a-x.wav', 'pcm_s24le'],
  ] as const;
  for (const [nome, lido, arquivo, codec] of casos)
    assert.deepEqual(destinoDe(nome, '-x', lido), { arquivo, codec });
});

test('the filters are told the floor of the take and the strength', () => {
  // The floors -10 and -90 are held at -20 and -80. An unknown floor gets -50, the same as -47.5
  // does.
  const pisos = [-47.5, -10, -90, null].map((piso) => /nf=(-\d+)/.exec(cadeiaEspectral(piso))?.[1]);
  assert.deepEqual(pisos, ['-50', '-20', '-80', '-50']);
  assert.match(cadeiaDaRede('r', 0.5, null, 48_000), /,arnndn=m=r:mix=0\.500$/);
});

test('a network gives back the length of the take, without a burst at its end', async () => {
  const maquina = comRedeNeutra();
  // Rate, samples that go in, samples expected at 48 kHz: 44,247 at 44.1 kHz last as long as
  // 48,160 at 48 kHz. Neither expected length is a whole number of 480-sample blocks, so the last
  // block is a partial one.
  const casos = [
    [48_000, 86_016, 86_016],
    [44_100, 44_247, 48_160],
  ];
  for (const [taxa, amostras, esperadas] of casos) {
    const cru = await take(`aevalsrc=0.2*sin(3000*t):s=${taxa},atrim=end_sample=${amostras}`, 'pcm_s16le');
    // A strength of 7 is cut to 1, which the next line checks.
    const { arquivo, perfil, modelo, forca } = await reduzirRuido(cru, { perfil: 'voz', forca: 7 }, maquina);
    assert.deepEqual([basename(arquivo), perfil, modelo, forca], ['take-limpo.wav', 'voz', 'bd.rnnn', 1]);
    const bytes = await exec(['-i', arquivo, '-f', 's16le', '-'], { encoding: 'buffer' });
    const som = new Int16Array(bytes.buffer, bytes.byteOffset, bytes.length / 2);
    // The last 480 samples are 10 ms, more than four periods of this tone, so its peak of 0.2 must
    // show up there. A lower value would mean a faded or padded end, a higher one a burst.
    const pico = Math.max(...som.subarray(-480).map(Math.abs)) / 32_768;
    assert.equal(som.length, esperadas);
    assert.ok(pico > 0.15 && pico < 0.25, `${pico}`);
  }
});

test('a profile without its network says that the spectral one ran', async () => {
  const cru = await take('sine=d=1:r=44100', 'pcm_s16le');
  // The root is a folder without networks, which forces the fallback. The strength of -1 is raised
  // to 0.
  const limpo = await reduzirRuido(cru, { forca: -1 }, { ...MAQUINA, raiz: pastaDeTeste() });
  assert.deepEqual(
    [limpo.perfil, limpo.modelo, limpo.nome, limpo.forca],
    ['espectral', null, 'Espectral (sem rede)', 0],
  );
  // Without a network the take keeps its own rate and resolution; with one, the test above gets 48
  // kHz.
  const formato = await probe(limpo.arquivo, { campos: 'stream=codec_name,sample_rate', como: 'valores' });
  assert.equal(formato.trim(), 'pcm_s16le,44100');
});

/** Levelled to -16 LUFS, and measured as the networks do. */
async function nivelar(fonte: string, segundos: number) {
  const { arquivo, antes, aviso } = await ajustarGanho(
    await take(`aevalsrc='${fonte}':s=48000:d=${segundos}`),
    { lufs: -16 },
  );
  // The meter needs 0.4 s of sound, so less is played to it four times.
  const vezes = segundos < 0.4 ? ['-stream_loop', '3'] : [];
  // The peak is printed as a ratio, where 1 is full scale, hence the logarithm below.
  const medidor = 'ebur128=metadata=1:peak=true,ametadata=mode=print:file=-';
  const texto = await exec(['-v', 'error', ...vezes, '-i', arquivo, '-af', medidor, '-f', 'null', '-']);
  // The meter prints its values again and again as the sound runs; only the last covers all of it.
  const ultimo = (campo: string) => Number(texto.split(`lavfi.r128.${campo}=`).at(-1)!.split('\n')[0]);
  return { antes, aviso, I: ultimo('I'), pico: 20 * Math.log10(ultimo('true_peak')) };
}

test('a take of any length lands at its target', async () => {
  const tom = (volume: number) => `${volume}*sin(2*PI*300*t)*(0.8+0.2*sin(20*t))`;
  const baixo = tom(0.02);
  const alto = tom(0.9);
  // Sounds for 0.7 s in every 5, so 2.99 s hold one burst and 10 s hold two, with silence around
  // them.
  const silencioNasPontas = `${tom(0.05)}*between(mod(t,5),0.5,1.2)`;
  // A quiet tone with one burst near 0.1 s that reaches far above it: plain gain up to the target
  // would push that burst past the peak limit.
  const umPico = `${tom(0.1)}+0.85*sin(2*PI*900*t)*exp(-200*abs(t-0.1))`;
  const casos: [segundos: number, fonte: string][] = [
    [0.3, baixo],
    [0.3, umPico],
    [1, alto],
    [2.5, umPico],
    [2.99, silencioNasPontas],
    [3.5, umPico],
    [10, silencioNasPontas],
  ];
  const nivelados = casos.map(async ([segundos, fonte]) => {
    const { I, pico, aviso } = await nivelar(fonte, segundos);
    // Half a unit around -16 LUFS and a true peak of at most -0.95 dB; a notice would mean that
    // the target was missed.
    const ok = Math.abs(I + 16) <= 0.5 && pico <= -0.95 && !aviso;
    assert.ok(ok, `${segundos} s: ${I} LUFS, ${pico} dBTP, ${aviso}`);
  });
  await Promise.all(nivelados);
});

test('a take whose peaks keep it from its target gets no quieter, and says so', async () => {
  // Of lone clicks, the limiter takes back whatever a gain adds.
  const estalos = '0.99*sin(2*PI*900*t)*exp(-200*mod(t+0.4,0.5))';
  const casos: [segundos: number, fonte: string][] = [
    [0.3, estalos],
    [2.5, estalos],
    // A limiter lets such short ones through, or takes too much.
    [0.5, '0.7*lt(mod(t,0.25),0.001)'],
  ];
  for (const [segundos, fonte] of casos) {
    const { antes, I, pico, aviso } = await nivelar(fonte, segundos);
    // `antes` is the loudness before levelling; the 0.05 allows for rounding and the second
    // measurement.
    assert.ok(I > antes! - 0.05 && pico <= -0.95, `${antes} -> ${I} LUFS, ${pico} dBTP`);
    assert.match(aviso!, /os picos dele não deixam subir mais/);
  }
});

test('a sound that begins after its picture keeps its delay in the treated file', async () => {
  const imagem = ['-f', 'lavfi', '-i', 'color=s=64x64:d=1.5'];
  // The sound starts at 0.5 s and lasts 1 s, so a treated file that keeps the delay as silence is
  // 1.5 s long. The check reads only 0.45 s, to stay clear of the onset.
  const som = ['-itsoffset', '0.5', '-f', 'lavfi', '-i', 'sine=d=1:r=48000'];
  const cru = await midia('tarde.mp4', [...imagem, ...som]);
  const tratados = [await ajustarGanho(cru), await reduzirRuido(cru, { perfil: 'voz' }, comRedeNeutra())];
  for (const { arquivo } of tratados) {
    const silencio = await exec(['-i', arquivo, '-t', '0.45', '-f', 's16le', '-'], { encoding: 'buffer' });
    assert.ok(silencio.every((byte) => byte === 0));
    const duracao = await probe(arquivo, { campos: 'stream=duration', como: 'valores' });
    assert.ok(Math.abs(Number(duracao) - 1.5) < 0.03, duracao);
  }
});

test('a take below the loudness gate is raised by simple gain, unless it is mute', async () => {
  // The loudness weighting hardly hears a hum of 8 Hz; its RMS level is -54 dBFS.
  const { antes, porGanhoSimples, aviso } = await ajustarGanho(
    await take('aevalsrc=0.002822*sin(16*PI*t):d=1'),
  );
  assert.deepEqual([Math.round(antes!), porGanhoSimples], [-54, true]);
  assert.match(aviso!, /subi 36 dB por ganho simples$/);
  // About -75 dBFS RMS, some 21 dB below the hum above. The refusal must leave no file either.
  const mudo = await take('aevalsrc=0.00025*sin(3000*t):d=1');
  await assert.rejects(ajustarGanho(mudo), /este take está mudo/);
  assert.deepEqual(readdirSync(dirname(mudo)), ['take.wav']);
});

test('a treatment that is refused or fails leaves nothing', async () => {
  const cru = await take('sine=d=1:r=44100', 'pcm_s16le');
  // "constructor" is a name that every plain object inherits, so looking a profile up by key alone
  // would find something.
  const casos: [object, RegExp][] = [
    [{ ruido: 'constructor' }, /desconhecido: "constructor" — os perfis são instrumento · voz · narracao · /],
    [{ forca: 'toda' }, /forca="toda" não é um número/],
    [{ nivelar: '-16:x' }, /nivelar="-16:x" não é um número/],
    [{ nivelar: 0 }, /nivelar=0 está fora da faixa/],
  ];
  for (const [mais, frase] of casos)
    await assert.rejects(tratar(cru, { ruido: 'espectral', ...mais }), frase);
  // WAV refuses this codec only after its file has been opened.
  await assert.rejects(gravarTratado(cru, '-x', { codec: 'pcm_s16be', taxa: 0 }, 'anull'));
  assert.deepEqual(readdirSync(dirname(cru)), ['take.wav']);
});

test('a steady beat has its tempo, and anything else a reason', async () => {
  const cliques = (segundos: number, instantes: number[]): Int16Array => {
    const som = new Int16Array(segundos * 8000);
    // Each click is 0.1 s at 8000 samples a second. Writes past the end of a typed array are
    // ignored, so `pulso` can list 99 instants whatever the length.
    for (const instante of instantes)
      for (let i = 0; i < 800; i++) som[Math.round(instante * 8000) + i] = 20_000 * Math.sin(i) * 0.99 ** i;
    return som;
  };
  const pulso = (bpm: number, segundos: number) =>
    cliques(
      segundos,
      Array.from({ length: 99 }, (_, i) => 0.1 + (i * 60) / bpm),
    );
  const pulsos = [
    [120, 8],
    [120, 7.8],
    [128, 10],
    [93, 10],
    [60, 10],
    [174, 10],
  ] as const;
  for (const [bpm, segundos] of pulsos) {
    const lido = await andamentoDe(pulso(bpm, segundos));
    assert.ok(Math.abs(lido.bpm! - bpm) < 0.7 && lido.motivo === '', `${bpm}: ${JSON.stringify(lido)}`);
  }
  // The gaps grow steadily from 0.325 s to 0.925 s, and the last onset, at 8.225 s, still fits
  // into the 9 s: plenty of attacks, but no period.
  const livres = Array.from({ length: 14 }, (_, i) => 0.1 + 0.3 * i + 0.025 * i * i);
  const outros: [Int16Array, RegExp][] = [
    [pulso(120, 2.9), /curto demais/],
    [new Int16Array(32_000).map((_, i) => 9000 * Math.sin((i * Math.PI) / 4)), /som contínuo/],
    [cliques(4, [1, 2, 3]), /só 3 ataque\(s\)/],
    [cliques(9, livres), /nenhum pulso que se repita/],
  ];
  for (const [som, frase] of outros) {
    const { bpm, motivo } = await andamentoDe(som);
    assert.equal(bpm, null);
    assert.match(motivo, frase);
  }
  // A file that can't be read gives a reason in the result, not a rejection.
  assert.deepEqual(await andamento('/nada.wav'), {
    bpm: null,
    confianca: 0,
    motivo: 'não consegui ler o áudio',
  });
});
