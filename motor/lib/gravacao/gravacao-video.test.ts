/*
 * Checks video recording from the list of devices to the finished take. Most tests hand made-up
 * listings to `fontes` or `modoDaCamera`, pass the result on to `montarArgs`, and compare the
 * ffmpeg command as text, so both systems are covered on one machine. Two others run ffmpeg on the
 * filters of that command, to measure what they do to picture and sound. The last one drives
 * `iniciar`, `estado` and `parar` against a fake ffmpeg. It changes `PATH` and other variables of
 * the process without restoring them, so a test placed after it would inherit them.
 */
import assert from 'node:assert/strict';
import { readdirSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { LISTA_DO_MAC, LISTA_DO_WINDOWS } from '../../../testes/dispositivos.ts';
import { esperar } from '../../../testes/esperar.ts';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { exec, rodar } from '../programas/ff.ts';
import { EH_WIN, MAQUINA } from '../sistema/plataforma.ts';
import { montarArgs, type PedidoDeComando, type TipoDeFonte } from './gravacao-video/comando.ts';
import { explicarFalha } from './gravacao-video/falhas.ts';
import { modoDaCamera } from './gravacao-video/modos.ts';
import { estado, fontes, iniciar, parar } from './gravacao-video.ts';
import { gravacoesEmCurso } from './ocupado.ts';
import { nomeSeguro, pastaDosTakes } from './take-de-video.ts';

/**
 * The empty `env` keeps this process's own variables out of whatever reads them from the machine.
 */
const maquina = (sistema: NodeJS.Platform) => ({ ...MAQUINA, sistema, env: {} });
const listar = (sistema: NodeJS.Platform, texto: string) => fontes(maquina(sistema), async () => texto);

test('screens are told from cameras, phones are marked, and what is missing is explained', async () => {
  // The extra line gives the phone index 2 behind the screen's 1. Ids follow the index in
  // brackets, not the place among the cameras, so the second camera is `camera:2`.
  const mac = await listar('darwin', LISTA_DO_MAC.replace('screen 0', 'screen 0\n[x] [2] iPhone Camera'));
  assert.deepEqual(mac.telas, [{ id: 'tela:1', nome: 'Tela 0', indice: 1 }]);
  assert.deepEqual(mac.cameras, [
    { id: 'camera:0', nome: 'FaceTime HD Camera', indice: 0, celular: false },
    { id: 'camera:2', nome: 'iPhone Camera', indice: 2, celular: true },
  ]);
  assert.deepEqual(
    [mac.microfones[1], mac.avisos],
    [{ id: 'mic:1', nome: 'MacBook Pro Microphone', indice: 1 }, []],
  );

  // In these patterns a dot doesn't match a line break, so each row also fixes how many notices
  // come and in which order. Windows keeps its desktop with an empty listing, and so lacks only
  // the camera's notice.
  const vazios: [NodeJS.Platform, telas: string[], avisos: RegExp][] = [
    ['darwin', [], /^nenhuma tela .*\nnenhuma câmera .*$/],
    ['win32', ['tela:desktop'], /^nenhuma câmera .*$/],
    ['linux', [], /^a gravação de tela e câmera existe no macOS e no Windows\nnenhuma câmera .*$/],
  ];
  for (const [sistema, ids, frases] of vazios) {
    const { telas, avisos } = await listar(sistema, '');
    assert.deepEqual(
      telas.map(({ id }) => id),
      ids,
    );
    assert.match(avisos.join('\n'), frases);
  }
});

test('each system opens its sources in its own way, and unknown ones are refused', async () => {
  const listas = {
    darwin: await listar('darwin', LISTA_DO_MAC),
    win32: await listar('win32', LISTA_DO_WINDOWS),
  };
  // `mais` is spread last, so a case can replace any field, even the list that its system would
  // get.
  const montar = (sistema: keyof typeof listas, fonte: string, mais: Partial<PedidoDeComando>) =>
    montarArgs(
      { fonte, microfone: null, fps: 30, encoder: 'libx264', lista: listas[sistema], ...mais },
      maquina(sistema),
    );
  // A Mac names picture and sound as one pair of indices, with `none` for no microphone. On
  // Windows a camera shares one dshow input with its microphone, but the desktop comes from
  // gdigrab, so its sound needs a second input.
  const casos: [
    keyof typeof listas,
    fonte: string,
    microfone: string | null,
    TipoDeFonte,
    entradas: string,
  ][] = [
    [
      'darwin',
      'tela:1',
      'mic:0',
      'tela',
      'avfoundation -framerate 30 -capture_cursor 1 -capture_mouse_clicks 1 -i 1:0',
    ],
    ['darwin', 'camera:0', null, 'câmera', 'avfoundation -framerate 30 -i 0:none'],
    [
      'win32',
      'tela:desktop',
      'mic:2',
      'tela',
      'gdigrab -framerate 30 -draw_mouse 1 -i desktop -f dshow -i audio=Mistura estéreo',
    ],
    ['win32', 'camera:0', null, 'câmera', 'dshow -framerate 30 -rtbufsize 128M -i video=USB Camera'],
    // The second of two equal cards.
    [
      'win32',
      'camera:0',
      'mic:1',
      'câmera',
      'dshow -framerate 30 -rtbufsize 128M -i video=USB Camera:audio=@device_cm_{A}\\wave_{2}',
    ],
  ];
  for (const [sistema, fonte, microfone, tipo, entradas] of casos) {
    const comando = montar(sistema, fonte, { microfone });
    assert.equal(comando.tipo, tipo);
    // The whole command is compared because order counts in ffmpeg: options before an `-i` belong
    // to that input, and those after the last one to the take. Only a Mac with a microphone gets
    // the `aresample` filter.
    assert.equal(
      comando.args.join(' '),
      `-hide_banner -loglevel error -f ${entradas} -vf scale=trunc(iw/2)*2:trunc(ih/2)*2 -c:v libx264 -b:v 10M ` +
        `-pix_fmt yuv420p ${microfone ? '-c:a aac -aac_pns 0 -b:a 160k -ac 2' : '-an'} ` +
        (microfone && sistema === 'darwin' ? '-af aresample=async=1000:min_hard_comp=0.005 ' : '') +
        '-movflags +frag_keyframe+empty_moov+default_base_moof -progress pipe:1 -nostats -y',
    );
  }

  // The frame rate is checked first, then the source, then the microphone, so each row passes the
  // checks before its own. With no source to offer, the notices of the list take the place of the
  // ids.
  const recusas: [Partial<PedidoDeComando>, string][] = [
    [{ fps: 29 }, 'fps 29 não existe — use 24, 25, 30, 50, 60'],
    [{ fonte: 'camera:1' }, 'a fonte "camera:1" não existe — as opções são tela:1, camera:0'],
    [
      { lista: { telas: [], cameras: [], microfones: [], avisos: ['acorde a tela', 'ligue a câmera'] } },
      'a fonte "tela:1" não existe — as opções são (nenhuma: acorde a tela; ligue a câmera)',
    ],
    [
      { microfone: 'mic:0', lista: { ...listas.darwin, microfones: [] } },
      'o microfone "mic:0" não existe — as opções são (nenhum)',
    ],
  ];
  for (const [mais, message] of recusas) assert.throws(() => montar('darwin', 'tela:1', mais), { message });
});

test('a camera is recorded in its best landscape mode, and only at the frame rates of that', async () => {
  // The modes come as part of a refusal: the listing opens by rejecting a size of 1x1, and each
  // line carries the device's prefix.
  const doMac = (...modos: string[]) =>
    ['Selected video size (1x1) is not supported by the device.', 'Supported modes:', ...modos]
      .map((linha) => `[avfoundation @ 0x7f8] ${linha}\n`)
      .join('');
  const doWindows = `[dshow @ 0000] DirectShow video device options (from video devices)
[dshow @ 0000]  Pin "Capture" (alternative pin name "0")
[dshow @ 0000]   pixel_format=yuyv422  min s=640x480 fps=5 max s=640x480 fps=30
[dshow @ 0000]   pixel_format=yuyv422  min s=1920x1080 fps=5 max s=1920x1080 fps=5
[dshow @ 0000]   vcodec=mjpeg  min s=1280x720 fps=5 max s=1280x720 fps=60.0002
[dshow @ 0000]   vcodec=mjpeg  min s=1920x1080 fps=5 max s=1920x1080 fps=30 (pc, bt470bg/bt709/unknown, center)
`;
  // Size goes before speed: on Windows 1920x1080 at 30 wins over 1280x720 at 60. The Mac's
  // 3840x2160 and the upright 1080x1920 are passed over, and both ranges of 1920x1080 are merged
  // in rising order. There a range offers only its top: 1 to 29.970030 gives 30, but not 24 or 25,
  // while 5 to 30 on Windows gives all three. The key is the round rate, and ffmpeg gets the
  // device's own 29.970030.
  const casos: [NodeJS.Platform, listagem: string, quadros: number[], pedido: string][] = [
    [
      'darwin',
      doMac(
        '  1280x720@[24.000000 24.000000]fps',
        '  1920x1080@[60.000000 60.000000]fps',
        '  1920x1080@[1.000000 29.970030]fps',
        '  3840x2160@[1.000000 30.000000]fps',
        '  1080x1920@[1.000000 30.000000]fps',
        '  320x240@[1.000000 30.000000]fps',
      ),
      [30, 60],
      '-framerate 29.970030 -video_size 1920x1080 -i 0:none',
    ],
    [
      'win32',
      doWindows,
      [24, 25, 30],
      '-framerate 30 -video_size 1920x1080 -rtbufsize 128M -i video=USB Camera',
    ],
    // Without a mode that serves, ffmpeg chooses as before.
    [
      'darwin',
      doMac('  1080x1920@[1.000000 30.000000]fps', '  1280x720@[1.000000 15.000000]fps'),
      [],
      '-framerate 30 -i 0:none',
    ],
    ['darwin', 'Cannot use FaceTime HD Camera', [], '-framerate 30 -i 0:none'],
  ];
  for (const [sistema, listagem, quadros, esperado] of casos) {
    const lista = await listar(sistema, sistema === 'darwin' ? LISTA_DO_MAC : LISTA_DO_WINDOWS);
    const modo = await modoDaCamera(lista.cameras[0]!, maquina(sistema), async () => listagem);
    assert.deepEqual([...(modo?.taxas.keys() ?? [])], quadros);
    const pedido = { fonte: 'camera:0', microfone: null, encoder: 'libx264', lista, modo };
    const comando = montarArgs({ ...pedido, fps: 30 }, maquina(sistema)).args.join(' ');
    // The `-vf` right behind the input shows that no further input or option has slipped in
    // between.
    assert.ok(comando.includes(`${esperado} -vf`), comando);
    const recusado = () => montarArgs({ ...pedido, fps: 50 }, maquina(sistema));
    // With no mode the choice falls back on the general list of rates, which has 50, so the same
    // request passes.
    if (modo) assert.throws(recusado, { message: `fps 50 não existe — use ${quadros.join(', ')}` });
    else assert.doesNotThrow(recusado);
  }
});

test('a screen of any size fits into what the encoder takes, in its shape and with even sides', async () => {
  const lista = await listar('darwin', LISTA_DO_MAC);
  // With the hardware encoder, 4112x2658 is wider than 4096, so its limits are 4096 and 2304. The
  // height is the tighter one, and 2304 × 4112 / 2658 gives 3564. For an upright 2880x5120 the
  // limits swap. 3025x1965 is within them and only loses its odd pixels, as does 5121x1441 with
  // libx264, which has no limit.
  const casos: [encoder: string, tela: string, take: string][] = [
    ['h264_videotoolbox', '5120x2880', '4096x2304'],
    ['h264_videotoolbox', '4112x2658', '3564x2304'],
    ['h264_videotoolbox', '2880x5120', '2304x4096'],
    ['h264_videotoolbox', '3025x1965', '3024x1964'],
    ['libx264', '5121x1441', '5120x1440'],
  ];
  for (const [encoder, tela, take] of casos) {
    const { args } = montarArgs(
      { fonte: 'tela:1', microfone: null, fps: 30, encoder, lista },
      maquina('darwin'),
    );
    // `showinfo` logs the frame as it leaves the scaler, so the size is read from stderr and no
    // file is needed.
    const filtro = `${args[args.indexOf('-vf') + 1]},showinfo`;
    const { stderr } = await rodar([
      '-f',
      'lavfi',
      '-i',
      `color=s=${tela}`,
      '-vf',
      filtro,
      '-frames:v',
      '1',
      '-f',
      'null',
      '-',
    ]);
    assert.equal(/ s:(\d+x\d+) /.exec(stderr)?.[1], take, tela);
  }
});

test('sound that a Mac loses beside the picture is silence in the take, and the rest stays in step', async () => {
  // Each buffer holds 512 samples, about 10.7 ms. This drops all of them from 0.2 to 0.5 s, and
  // one in twenty elsewhere. The tone starts at 0.8 s, so closed gaps would bring it about a third
  // of a second early.
  const perdas = "aselect='not(between(t,0.2,0.5)+eq(mod(n,20),9))'";
  const fonte = await midia('perdas.nut', [
    ...['-f', 'lavfi', '-i', 'color=s=64x64:d=0.9', '-c:v', 'rawvideo'],
    ...['-f', 'lavfi', '-i', "aevalsrc='0.5*gte(t,0.8)*sin(3000*t)':s=48000:n=512:d=0.9", '-af', perdas],
    ...['-c:a', 'pcm_f32le'],
  ]);
  const lista = await listar('darwin', LISTA_DO_MAC);
  const pedido = { fonte: 'camera:0', microfone: 'mic:1', fps: 30, encoder: 'libx264', lista };
  const { args } = montarArgs(pedido, maquina('darwin'));
  const take = join(pastaDeTeste(), 'perdas.mp4');
  // Keeps what follows the value of `-i`, which is all of the take's own options, and puts the
  // damaged file in place of the camera. This relies on the command having a single input.
  await exec(['-i', fonte, ...args.slice(args.indexOf('-i') + 2), take]);
  // As a player that joins all sound that there is.
  const bytes = await exec(['-i', take, '-ac', '1', '-f', 's8', '-'], { encoding: 'buffer' });
  // One byte is one sample, so the index over 48,000 is the time. The buffer shows negative
  // samples as 128 and more, hence the upper bound. If no tone is found, -1 gives a time near 0,
  // and the check fails.
  const segundo = bytes.findIndex((valor) => valor > 20 && valor < 128) / 48_000;
  assert.ok(Math.abs(segundo - 0.8) < 0.03, `${segundo}`);
});

test("a failure gets the sentence of the first rule that matches ffmpeg's words", () => {
  const formatos = `[avfoundation @ 0x7f8] Selected pixel format (yuv420p) is not supported by the input device.
[avfoundation @ 0x7f8] Supported pixel formats:
[avfoundation @ 0x7f8]   uyvy422
`;
  const semEncoder = `[h264_videotoolbox @ 0x7f9] Error: cannot create compression session: -12902
[h264_videotoolbox @ 0x7f9] Try -allow_sw 1. The hardware encoder may be busy, or not supported.`;
  const negado = '[avfoundation @ 0x7f8] Failed to create AV capture input device: ';
  // Many rows match several rules and so pin their order. The encoder's message also says "busy"
  // and "not supported", yet must not blame the source. The pixel format line counts only when
  // nothing more telling comes with it. Text that no rule knows is quoted by its last line, cut to
  // 120 characters.
  const casos: [texto: string, TipoDeFonte, RegExp][] = [
    [formatos, 'tela', /^o sistema não entregou a imagem da tela — dê a permissão de Gravação de Tela/],
    [formatos, 'câmera', /^não consegui abrir esta fonte/],
    [`${formatos}${semEncoder}`, 'tela', /^o codificador de vídeo deste computador recusou/],
    [`${formatos}${negado}Cannot use Mesa [8] USB`, 'tela', /^o sistema não deixou usar o microfone/],
    [`${negado}Cannot use FaceTime HD Camera`, 'câmera', /^o sistema não deixou usar a câmera/],
    [`${negado}FaceTime HD Camera is in use by another application.`, 'câmera', /^a câmera está em uso/],
    ['Operation not permitted\nInput/output error', 'tela', /^o sistema não deixou gravar a tela/],
    ['busy: access DENIED', 'câmera', /^o sistema não deixou usar a câmera/],
    ['Device or resource busy\nInput/output error', 'tela', /^a câmera está em uso/],
    ['Selected framerate (24)\nInput/output error', 'câmera', /tente 30 fps$/],
    ['Could not find video device', 'câmera', /^não consegui abrir esta fonte/],
    [`um\n${'x'.repeat(200)}\n`, 'tela', /^o ffmpeg não conseguiu gravar \(x{120}\)$/],
    ['No space left on device\nError initializing output stream', 'tela', /^o disco está cheio/],
    ['', 'tela', /\(sem detalhe\)$/],
  ];
  for (const [texto, tipo, frase] of casos) assert.match(explicarFalha(texto, tipo), frase);
});

test("a take's name stays in its folder, and in sight", () => {
  // Only the last extension goes. A name with no usable letter becomes empty, and `iniciar` then
  // uses `gravacao` instead.
  const nomes = ['Meu vídeo.final.mp4', '../../x.y', '日本語', 'a'.repeat(30)];
  assert.deepEqual(
    nomes.map((nome) => nomeSeguro(nome, 20)),
    ['Meu-v-deo.final', 'x', '', 'a'.repeat(20)],
  );
});

test('a source that is busy, silent or vanishes gets its sentence', {
  skip: EH_WIN && 'needs sh',
}, async () => {
  // The frame rate chooses how this ffmpeg misbehaves.
  const roteiro = `#!/bin/sh
PATH='${process.env.PATH}'
case "$*" in
  *1280x720:rate=50*) echo 'Device or resource busy' >&2; exit 1;;
  *1280x720:rate=60*) exec sleep 120;;
  *1280x720:rate=25*) exec ffmpeg -t 0.6 "$@";;
esac
exec ffmpeg "$@"`;
  // The script holds the `PATH` from before the next line changes it. With the new one, its `exec
  // ffmpeg` would find the script itself again and never reach the real program.
  writeFileSync(join(pastaDeTeste(), 'ffmpeg'), roteiro, { mode: 0o755 });
  process.env.PATH = pastaDeTeste() + delimiter + process.env.PATH;
  process.env.QUOBRIN_VIDEO_SIMULADO = '1';
  // The simulated source puts `fps` into its `testsrc2` input, which is the text that the script's
  // patterns look for. The deadline is read from the environment at each start, so every call can
  // have its own.
  const gravar = (fps: number, prazo: number) => {
    process.env.QB_PRIMEIRO_QUADRO_MS = String(prazo);
    return iniciar({ fonte: 'simulada:teste', fps });
  };
  // The process exits at once, which ends the wait long before the generous deadline, and its own
  // words choose the sentence.
  await assert.rejects(gravar(50, 60_000), /a câmera está em uso/);
  // Here ffmpeg neither speaks nor ends. After 100 ms without a frame, `capturar` supplies
  // "Input/output error" itself, and that leads to this sentence.
  await assert.rejects(gravar(60, 100), /não consegui abrir esta fonte/);

  const { id } = await gravar(25, 60_000);
  // `interrompida` turns true only when the recorder ends before any stop, so this wait has to
  // come before `parar`. The take stays listed as running meanwhile.
  await esperar('the source to vanish', async () => (await estado(id))?.interrompida);
  const take = await parar(id);
  // `-t 0.6` before the input ends it after 15 frames at 25 fps, which make 0.6 s.
  assert.deepEqual([take.estado, take.interrompida, take.duracao], ['pronto', true, 0.6]);
  assert.match(`${take.aviso}`, /^a gravação PAROU SOZINHA aos 0\.6 s/);
  // The two failed starts must have deleted their partial files, and all three must have given up
  // their place among the running recordings.
  assert.deepEqual([readdirSync(pastaDosTakes()), gravacoesEmCurso()], [[take.nome], []]);
});
