/*
 * Checks the vocabulary of formats from names to finished files. Names and argument lists are
 * compared literally, then the installed ffmpeg encodes tiny clips with those arguments and a
 * probe reads back what came out. What is expected of real files follows the machine, because it
 * offers only the encoders that work there. The last test puts a script with three encoders in
 * ffmpeg's place and has to restore both the search path and the remembered answer.
 */
import assert from 'node:assert/strict';
import { chmod, mkdir, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { describe, test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { recarregar } from './capacidades.ts';
import { argumentosDoEncoder, argumentosTemporarios } from './codecs/video.ts';
import {
  AAC,
  AUDIO_SAIDA,
  ajustarPerfil,
  argumentosAudio,
  argumentosVideo,
  audioQueCabe,
  audiosDisponiveis,
  encoderDe,
  idsAceitos,
  intermediario,
  pixGrafo,
  RE_IMAGEM,
  RE_MIDIA,
  resolverId,
  type SAIDA,
  saidasDisponiveis,
} from './codecs.ts';
import { exec, probe } from './ff.ts';

describe('names', () => {
  test('camera formats and any letter case are media, a name that only holds ".mp4" is not', () => {
    for (const nome of ['CLIP.MXF', 'a.braw', 'photo.HEIC', 'voz.Opus']) assert.match(nome, RE_MIDIA);
    for (const nome of ['notes.txt', 'filme.mp4.txt', 'mp4', 'xmp4']) assert.doesNotMatch(nome, RE_MIDIA);
    assert.doesNotMatch('animado.gif', RE_IMAGEM);
  });

  test('a profile is found by id and by its older names, and nothing else becomes a profile', () => {
    // Case and surrounding spaces don't count. An empty or absent name gives an empty string,
    // which differs from the null of an unknown one. "constructor" must not be found through the
    // prototype of an object.
    const nomes = [' ProRes ', 'H.264', 'HEVC', 'gif', '', undefined, 'divx', 'constructor'];
    assert.deepEqual(nomes.map(resolverId), ['prores_hq', 'h264', 'h265', 'gif', '', '', null, null]);
    // A fixed number: whoever adds or removes an accepted name has to change it here too.
    assert.equal(idsAceitos().length, 20);
  });
});

describe('arguments', () => {
  test('the picture arguments follow profile, encoder, resolution and wishes', () => {
    // Only the rate varies between the cases. The comparison is strict about order as well, so
    // moving an argument breaks it.
    const h264 = (taxa: string): string[] => [
      ...['-c:v', 'h264_videotoolbox', '-b:v', taxa, '-tag:v', 'avc1', '-pix_fmt', 'yuv420p', '-bsf:v'],
      'h264_metadata=colour_primaries=1:transfer_characteristics=1:matrix_coefficients=1',
    ];
    const vt = 'h264_videotoolbox';
    assert.deepEqual(argumentosDoEncoder('h264', vt, '4k').args, h264('45M'));
    assert.deepEqual(argumentosDoEncoder('h264', vt, '4k', { bitrate: '9M' }).args, h264('9M'));
    // A null bitrate counts as no wish: the profile's own rate for 720p applies.
    assert.deepEqual(argumentosDoEncoder('h264', vt, '720p', { bitrate: null }).args, h264('12M'));

    const prores = ['-pix_fmt', 'yuv422p10le', '-movflags', '+write_colr+faststart'];
    // The bitrate is given on purpose: ProRes takes its rate from the profile, so 9M must not
    // appear among the arguments.
    const pix = { pix: 'yuv422p10le', bitrate: '9M' };
    assert.deepEqual(argumentosDoEncoder('prores_hq', 'prores_ks', '4k', pix).args, [
      ...['-c:v', 'prores_ks', '-profile:v', '3'],
      ...prores,
    ]);
    // This encoder gets no -profile:v, but the same pixel format and flags, even though no pix was
    // asked for.
    assert.deepEqual(argumentosDoEncoder('prores_hq', 'prores', '4k').args, ['-c:v', 'prores', ...prores]);
  });

  test('temporary files keep a high rate and the tag of their codec', () => {
    assert.deepEqual(argumentosTemporarios('libsvtav1'), [
      ...['-c:v', 'libsvtav1', '-b:v', '90M', '-tag:v', 'av01', '-pix_fmt', 'yuv420p'],
    ]);
  });

  test('the graph works in the chroma that the profile promises', () => {
    // Alpha changes the format of prores_4444 only: prores_lt and h264 are asked for it too and
    // keep their opaque formats. An unknown id falls back to yuv420p.
    const casos: [string, boolean, string][] = [
      ['prores_4444', false, 'yuv444p10le'],
      ['prores_4444', true, 'yuva444p10le'],
      ['prores_lt', true, 'yuv422p10le'],
      ['dnxhr_hq', false, 'yuv422p'],
      ['h264', true, 'yuv420p'],
      ['constructor', false, 'yuv420p'],
    ];
    for (const [id, alfa, pix] of casos) assert.equal(pixGrafo(id, { alfa }), pix, id);
  });
});

describe('real files', () => {
  // Codec, tag, pixel format. FFmpeg decodes ProRes 4444 with 12 bits.
  const ESPERADO: Record<keyof typeof SAIDA, string> = {
    h264: 'h264,avc1,yuv420p',
    h265: 'hevc,hvc1,yuv420p',
    prores_proxy: 'prores,apco,yuv422p10le',
    prores_lt: 'prores,apcs,yuv422p10le',
    prores_422: 'prores,apcn,yuv422p10le',
    prores_hq: 'prores,apch,yuv422p10le',
    prores_4444: 'prores,ap4h,yuva444p12le',
    prores_xq: 'prores,ap4x,yuva444p12le',
    dnxhr_hq: 'dnxhd,AVdh,yuv422p',
    vp9: 'vp9,[0][0][0][0],yuv420p',
    av1: 'av1,av01,yuv420p',
    gif: 'gif,[0][0][0][0],bgra',
  };

  test('every profile that this machine offers gives its codec, chroma and Rec.709 tags', async () => {
    const disponiveis = Object.keys(await saidasDisponiveis()) as (keyof typeof SAIDA)[];
    // Without this floor, a machine that offers next to nothing would pass with hardly a file
    // tested.
    assert.ok(disponiveis.length > 6, `only ${disponiveis}`);
    await Promise.all(
      disponiveis.map(async (id) => {
        const { args, ext, tags709 } = await argumentosVideo(id, '1080p', { bitrate: '1M' });
        // H.264 and H.265 describe their colour themselves; the others take it from labelled frames.
        const rotular = tags709 && !args.includes('-bsf:v');
        // setparams only labels the frames and leaves the pixels alone.
        const cor = 'setparams=color_primaries=bt709:color_trc=bt709:colorspace=bt709';
        const arquivo = await midia(`saida.${ext}`, [
          ...['-f', 'lavfi', '-i', 'testsrc2=s=256x128:r=5:d=1', '-vf', rotular ? cor : 'null', ...args],
        ]);
        // The first three values identify the format, the rest are matrix, transfer and primaries.
        // All three must read bt709, so their order doesn't matter.
        const [codec, tag, pix, ...cores] = (await faixa(arquivo, 'v')).split(',');
        assert.equal(`${codec},${tag},${pix}`, ESPERADO[id]);
        if (tags709) assert.deepEqual(cores, ['bt709', 'bt709', 'bt709'], id);
      }),
    );
  });

  test('temporary files keep the chroma of the graph', async () => {
    const formatos = ['yuv420p', 'yuv422p10le', 'yuva444p10le'];
    const lidos = formatos.map(async (pix) => {
      const { args, ext } = await intermediario(pix);
      const quadro = ['-f', 'lavfi', '-i', 'testsrc2=s=64x64:r=10:d=0.2'];
      return (await faixa(await midia(`temporario.${ext}`, [...quadro, ...args]), 'v')).split(',')[2];
    });
    // What must survive is the chroma: yuva444p10le comes back as yuv444p12le, still 4:4:4 though
    // depth and alpha differ.
    assert.deepEqual(await Promise.all(lidos), ['yuv420p', 'yuv422p10le', 'yuv444p12le']);
  });

  test('whatever sound is chosen, its container gets a file, lossless for lossless', async () => {
    // Three containers by seven sounds make 21 requests, container by container. The expected list
    // below has the same order, one row for each container.
    const pedidos = ['mp4', 'mov', 'webm'].flatMap((ext) =>
      Object.keys(AUDIO_SAIDA).map((id) => ({ ext, id })),
    );
    const saidas = await Promise.all(
      pedidos.map(async ({ ext, id }) => {
        const arquivo = join(pastaDeTeste(), `som-${id}.${ext}`);
        return { arquivo, args: [...(await argumentosAudio(id, `.${ext}`)), arquivo] };
      }),
    );
    const silencio = ['-v', 'error', '-f', 'lavfi', '-i', 'anullsrc=r=48000', '-t', '0.1'];
    // One run writes all the files from one silent source. An output option holds for the next
    // file only, so every output after the first repeats -t 0.1; the first takes the one that ends
    // the shared arguments. The source is endless, and an output without a limit would not finish.
    await exec([...silencio, ...saidas.flatMap(({ args }, i) => (i ? ['-t', '0.1', ...args] : args))]);

    const codecs = await Promise.all(saidas.map(({ arquivo }) => faixa(arquivo, 'a')));
    // Whether MP4 takes FLAC or PCM depends on the FFmpeg version, so the expectation is asked
    // for: a notice means that ALAC took its place.
    const flacEmMp4 = (await audioQueCabe('flac', 'mp4')).aviso ? 'alac' : 'flac';
    const pcmEmMp4 = (await audioQueCabe('pcm', 'mp4')).aviso ? 'alac' : 'pcm_s24le';
    assert.deepEqual(codecs, [
      ...['aac', 'aac', 'alac', flacEmMp4, pcmEmMp4, 'opus', 'mp3'],
      ...['aac', 'aac', 'alac', 'alac', 'pcm_s24le', 'aac', 'mp3'],
      ...['opus', 'opus', 'opus', 'opus', 'opus', 'opus', 'opus'],
    ]);
  });

  // A function declaration is hoisted, so the tests above can call it.
  async function faixa(arquivo: string, tipo: 'v' | 'a'): Promise<string> {
    const campos =
      tipo === 'v'
        ? 'codec_name,codec_tag_string,pix_fmt,color_space,color_transfer,color_primaries'
        : 'codec_name';
    return (await probe(arquivo, { campos: `stream=${campos}`, faixas: tipo, como: 'valores' })).trim();
  }
});

test('a sound that its container refuses is told, and an unknown one is AAC', async () => {
  assert.deepEqual(await audioQueCabe('flac', 'mov'), {
    id: 'alac',
    aviso: 'MOV não aceita som em FLAC sem perda — entregando em ALAC sem perda',
  });
  // The extension may come with or without its dot. An unknown sound becomes AAC without a notice.
  assert.deepEqual(await audioQueCabe('constructor', '.mp4'), { id: 'aac', aviso: null });
  assert.deepEqual(await argumentosAudio('mp3', '.mp4'), ['-c:a', 'libmp3lame', '-b:a', '320k']);
});

test('a picture too large for H.264 is delivered in H.265', async () => {
  // The limit is inclusive: 4096 on both sides is still H.264.
  assert.deepEqual(await ajustarPerfil('h264', 4096, 4096), { id: 'h264', aviso: null });
  assert.deepEqual(await ajustarPerfil('h264', 4320, 7680), {
    id: 'h265',
    aviso:
      'H.264 não codifica 4320×7680 (o limite é 4096 px por lado) — entregando em H.265, que vai até 8192 px',
  });
});

test('a machine with few encoders is offered only what works there, and the rest is refused by name', async () => {
  const pasta = join(pastaDeTeste(), 'poucos');
  await mkdir(pasta);
  const programa = join(pasta, 'ffmpeg');
  // The "x" stands where a description would be: the list parser wants white space after the name.
  // None of the three counts as a hardware encoder, so no trial is run.
  const lista = [' V..... libopenh264 x', ' V..... libsvtav1 x', ' A..... aac x'].join('\n');
  await writeFile(programa, `#!/bin/sh\ncase "$*" in *-encoders*) echo '${lista}';; esac\n`);
  await chmod(programa, 0o755);
  const caminhos = process.env.PATH;
  try {
    process.env.PATH = `${pasta}${delimiter}${caminhos}`;
    // The answer about ffmpeg is remembered, so a changed search path has no effect until it is
    // asked again.
    await recarregar();
    assert.equal(await encoderDe('h264'), 'libopenh264');
    assert.deepEqual(Object.keys(await saidasDisponiveis()), ['h264', 'av1']);
    assert.deepEqual(Object.keys(await audiosDisponiveis()), ['aac', 'aac320']);
    // 5120 is beyond the limit of 4096, but no H.265 encoder is listed here, so the profile stays
    // and no notice is given.
    assert.deepEqual(await ajustarPerfil('h264', 5120, 2880), { id: 'h264', aviso: null });
    assert.deepEqual(await argumentosAudio('aac', 'webm'), [...AAC, '-b:a', '192k']);
    assert.equal((await intermediario('yuv422p10le')).args[1], 'libsvtav1');
    await assert.rejects(argumentosVideo('h265', '1080p'), {
      message:
        'o perfil "h265" (H.265 · metade do tamanho) não está disponível nesta máquina: nenhum dos encoders ' +
        '[hevc_videotoolbox, hevc_nvenc, hevc_qsv, hevc_amf, libx265] existe e funciona aqui — ' +
        'escolha outro com --formatos',
    });
    await assert.rejects(
      argumentosVideo('divx', '1080p'),
      /^Error: perfil de saída "divx" não existe — opções: h264, /,
    );
  } finally {
    // The path has to be back before the reload, or the script would be asked once more. Being in
    // finally, this also happens after a failed assertion.
    process.env.PATH = caminhos;
    await recarregar();
  }
});
