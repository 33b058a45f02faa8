// Whole renders: from a project to a finished file, judged by what a player would show and sound.

import assert from 'node:assert/strict';
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { exec } from '../motor/lib/programas/ff.ts';
import { disponivel } from '../motor/lib/programas/neural.ts';
import { renderizar } from '../motor/quobrin.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { midia, pastaDeTeste, video } from './midia.ts';

/**
 * The tests below name moments by frame number at this rate, also where a project sets no fps:
 * there, 0.2 s still has to come out as 6 frames.
 */
const FPS = 30;
/**
 * Each call makes a fresh folder, so a test can compare its whole listing to see what a render
 * left behind.
 */
const novaPasta = (): Promise<string> => mkdtemp(join(pastaDeTeste(), 'render-'));
const calado = { aviso: () => {} };

/** Black and silence, with a white flash and a beep of 1 kHz from 0.6 to 0.7 s. The sound ends early. */
const claquete = (): Promise<string> => {
  // Each factor is 1 or 0, so the product can switch the white box and also multiply the tone,
  // which keeps flash and beep in step. The end is excluded: at 30 frames a second the flash
  // covers frames 18, 19 and 20, not 21.
  const quando = 'gte(t,0.6)*lt(t,0.7)';
  return midia('claquete.mp4', [
    ...[
      '-f',
      'lavfi',
      '-i',
      `color=black:s=160x160:r=${FPS}:d=1.5,drawbox=t=fill:c=white:enable='${quando}'`,
    ],
    ...['-f', 'lavfi', '-i', `aevalsrc='0.5*sin(2000*PI*t)*${quando}':s=48000:d=1`, '-pix_fmt', 'yuv420p'],
  ]);
};

const cor = (nome: string, segundos: number): Promise<string> =>
  video({ imagem: `color=c=${nome}`, largura: 160, altura: 160, segundos, tom: 0 });

/** A magenta square in the middle of a green screen. */
const telaVerde = (): Promise<string> =>
  midia('verde.mp4', [
    ...['-f', 'lavfi', '-i', `color=lime:s=160x160:r=${FPS}:d=1,drawbox=60:60:40:40:magenta:fill`],
    ...['-pix_fmt', 'yuv420p'],
  ]);

/** The film of the first test, in seconds of its timeline. */
async function projetoCompleto() {
  const arquivo = await claquete();
  // The first half of this second lasts ln 2, the other one a second.
  const rampa = { entrada: 0.3, saida: 1.3, envelopeVelocidade: '0:1,0.5:0.5' };
  // Either use of the ramp lasts ln 2 + 1 = 1.693 s. The second one therefore starts at 1 + 1.693
  // = 2.693 and the film ends at 4.386. A change to the ramp moves these times and the frames that
  // the test expects.
  return {
    formato: '1:1',
    resolucao: '1080p',
    codec: 'h264',
    fps: FPS,
    encaixe: 'cortar',
    trilhas: [
      {
        id: 'fala',
        tipo: 'video',
        clipes: [
          { caminho: await cor('red', 1), saida: 0.5, transicao: 'fade', transicaoDuracao: 0.2 },
          { caminho: await cor('blue', 1), inicio: 0.5, saida: 0.5 },
          { caminho: arquivo, inicio: 1, ...rampa },
          { caminho: arquivo, inicio: 2.693, ...rampa, reverso: true },
        ],
      },
      {
        id: 'sobre',
        tipo: 'video',
        clipes: [{ caminho: await telaVerde(), inicio: 0.6, saida: 0.2, chroma: { cor: '#00FF00' } }],
      },
      {
        id: 'musica',
        tipo: 'audio',
        volume: 0.5,
        clipes: [{ caminho: await midia('musica.wav', ['-f', 'lavfi', '-i', 'sine=f=300:d=20']), inicio: 0 }],
      },
      {
        id: 'textos',
        tipo: 'texto',
        textos: [
          {
            texto: 'MMMM MMMM',
            inicio: 2,
            fim: 2.3,
            animacao: 'karaoke',
            palavras: [
              { texto: 'MMMM', de: 0, ate: 0.1 },
              { texto: 'MMMM', de: 0.1, ate: 0.3 },
            ],
          },
        ],
      },
    ],
    audio: { ducking: true, duckingTrilha: 'fala', normalizar: null },
    marca: {
      arquivo: await midia('marca.png', ['-f', 'lavfi', '-i', 'color=yellow:s=64x64', '-frames:v', '1']),
      posicao: 'superior-direita',
      tamanho: 0.1,
      opacidade: 1,
      margem: 0.02,
    },
  };
}

/**
 * A tenth of 1080, the side of a square film at 1080p.
 */
const LADO = 108;

/** Frames at a tenth of their size, and the sound as one channel of 48,000 samples a second. */
async function assistir(filme: string) {
  // Naming the matrix keeps the reading from depending on ffmpeg's own choice. With another matrix
  // the colours would shift, and the comparisons below with them.
  const quadros = [
    ...['-vf', `scale=${LADO}:${LADO}:in_color_matrix=bt709`, '-pix_fmt', 'rgb24', '-f', 'rawvideo'],
  ];
  const som = ['-ac', '1', '-ar', '48000', '-f', 's16le'];
  // The film is decoded twice at once, for picture and for sound. Both outputs are raw bytes, so
  // they have to come back as buffers: decoding them as text would spoil them.
  const [pontos, pcm] = await Promise.all(
    [quadros, som].map((formato) =>
      exec(['-v', 'error', '-i', filme, ...formato, '-'], { encoding: 'buffer' }),
    ),
  );
  // Places are fractions from 0 up to but not including 1; at x = 1 the index would slip into the
  // next row. The middle of frame 1 is (11664 + 54 × 108 + 54) × 3 = byte 52650. Past the last
  // frame the result is an empty array, not an error.
  const pixel = (quadro: number, x: number, y: number): number[] => {
    const i = (quadro * LADO * LADO + Math.floor(y * LADO) * LADO + Math.floor(x * LADO)) * 3;
    return [...pontos!.subarray(i, i + 3)];
  };
  return {
    quadros: pontos!.length / (LADO * LADO * 3),
    pixel,
    /** How loud a tone is in the hundredth of a second from `t` on, its amplitude from 0 to 1. */
    tom(hertz: number, t: number): number {
      // The sound is compared with a sine and a cosine of the wanted pitch, so its phase doesn't
      // matter. In 480 samples, tones at multiples of 100 Hz complete whole periods and cancel one
      // another out; 440 Hz makes 4.4 periods, so its readings are approximate.
      let [seno, cosseno] = [0, 0];
      for (let n = 0; n < 480; n++) {
        // Rounding comes before doubling: an odd byte offset would join halves of two neighbouring
        // samples. Reading beyond the end of the sound throws.
        const valor = pcm!.readInt16LE((Math.round(t * 48000) + n) * 2) / 32768;
        seno += valor * Math.sin((2 * Math.PI * hertz * n) / 48000);
        cosseno += valor * Math.cos((2 * Math.PI * hertz * n) / 48000);
      }
      // A sine of amplitude A adds up to A × 480 / 2 over the window, so dividing by 240 gives A
      // back: a beep of 0.5 sums to 120 and reads as 0.5.
      return Math.hypot(seno, cosseno) / 240;
    },
  };
}

type Assistido = Awaited<ReturnType<typeof assistir>>;

/**
 * A pixel is given one of these names however far it is from it, so a colour that a test must tell
 * apart needs its own entry. Purple is red and blue half mixed, as in the middle of a fade; orange
 * is the 0xC06030 of the test clips.
 */
const CORES: Readonly<Record<string, readonly number[]>> = {
  vermelho: [255, 0, 0],
  azul: [0, 0, 255],
  roxo: [128, 0, 128],
  magenta: [255, 0, 255],
  amarelo: [255, 255, 0],
  laranja: [192, 96, 48],
  branco: [255, 255, 255],
  preto: [0, 0, 0],
};

/** The nearest colour at a place told in fractions of the frame. */
function corEm(filme: Assistido, quadro: number, x: number, y: number): string {
  const rgb = filme.pixel(quadro, x, y);
  const longe = (cor: readonly number[]): number => Math.hypot(...cor.map((canal, i) => canal - rgb[i]!));
  return Object.entries(CORES).sort(([, a], [, b]) => longe(a) - longe(b))[0]![0];
}

/** The frames at which something begins. */
function inicios(quadros: number, ha: (quadro: number) => boolean): number[] {
  // Of a run of frames the first one counts, and frame 0 counts if the thing is already there: a
  // flash on frames 41 to 43 gives [41].
  return Array.from({ length: quadros }, (_, q) => q).filter((q) => ha(q) && !(q > 0 && ha(q - 1)));
}

/**
 * The encoded video packets are hashed without decoding, so equal hashes mean an identical stream
 * and not just a similar picture. Sound is left out.
 */
const hash = (filme: string): Promise<string> =>
  exec(['-v', 'error', '-i', filme, '-map', '0:v', '-c', 'copy', '-f', 'md5', '-']);

test('a film of everything agrees with its timeline, and renders twice to the same frames', async () => {
  const pasta = await novaPasta();
  const projeto = await projetoCompleto();
  // Both renders get the same object at the same time. The copy shows afterwards that neither of
  // them wrote into it.
  const antes = structuredClone(projeto);
  // Side by side, as two films of one person may be.
  const [um, dois] = await Promise.all(
    ['um.mov', 'dois.mp4'].map((nome) => renderizar(projeto, { saida: join(pasta, nome), ...calado })),
  );
  assert.ok(um && dois);
  assert.equal(await hash(dois.saida), await hash(um.saida));
  assert.deepEqual(projeto, antes);
  // The ending asked for was .mov, but the codec is h264 and the film is expected as .mp4. Its
  // length is 1 + 2 × 1.693 s.
  assert.deepEqual([um.saida, um.duracao], [join(pasta, 'um.mp4'), 4.386]);
  assert.equal((await stat(um.saida)).size, um.tamanho);

  const filme = await assistir(um.saida);
  // 4.386 s × 30 is 131.58, and the frame that has begun counts in full.
  assert.equal(filme.quadros, 132);
  // The magenta square spans 0.375 to 0.625 of the picture, so 0.3 lies on the green that is keyed
  // out and 0.5 on the square itself.
  const canto = (quadro: number): string => corEm(filme, quadro, 0.3, 0.3);
  const meio = (quadro: number): string => corEm(filme, quadro, 0.5, 0.5);
  // The fade takes the last 0.2 s of the red clip: frame 12, at 0.4 s, is half way through it, and
  // frame 15 is pure blue. At frame 30 the flash clip begins, still black.
  assert.deepEqual([6, 12, 15, 29, 30].map(canto), ['vermelho', 'roxo', 'azul', 'azul', 'preto']);
  // The green screen clip runs from 0.6 to 0.8 s, which is frames 18 to 23; the frames on either
  // side must be free of it.
  assert.deepEqual([17, 18, 23, 24].map(meio), ['azul', 'magenta', 'magenta', 'azul']);
  // With a size of 0.1 and a margin of 0.02 the logo's centre is at 0.93 across and 0.07 down. It
  // has to be there from the first frame to the last.
  assert.deepEqual(
    [0, 60, 131].map((quadro) => corEm(filme, quadro, 0.93, 0.07)),
    Array(3).fill('amarelo'),
  );
  // Forty points across the middle are tried, since a single one could fall into a gap between
  // letters. The clip behind is black in the frames looked at, so a bright point must be text.
  const escrito = (quadro: number): boolean =>
    Array.from({ length: 40 }, (_, i) => filme.pixel(quadro, 0.3 + i / 100, 0.5)[0]!).some(
      (luz) => luz > 128,
    );
  assert.deepEqual([58, 61, 67, 70].map(escrito), [false, true, true, false]);
  // On the ramps 0.357 and 0.893 s after their starts.
  const claroes = inicios(filme.quadros, (quadro) => canto(quadro) === 'branco');
  // The flash is 0.3 s into the clip, reached after -ln(0.7) = 0.357 s, at 1.357 s or frame 40.7.
  // Backwards it comes 0.6 s in, after ln 2 + 0.1 / 0.5 = 0.893 s, at 3.586 s or frame 107.6. The
  // next whole frames are 41 and 108.
  assert.deepEqual(claroes, [41, 108]);
  // Both clips are slowed here, so finding the beep at 1 kHz also shows that its pitch is kept.
  // The last frame is skipped to keep the reading clear of the end of the sound.
  const apitos = inicios(filme.quadros - 1, (quadro) => filme.tom(1000, quadro / FPS) > 0.1);
  assert.ok(
    apitos.length === 2 && apitos.every((apito, i) => Math.abs(apito - claroes[i]!) <= 1),
    `${apitos}`,
  );
  // The music gives way to them, and is back afterwards.
  const musica = [0.7, 1.5, 2.8].map((t) => filme.tom(300, t));
  // At 1.5 s the first beep still sounds, from 1.357 to 1.511 s; 2.8 s lies between the two beeps.
  // The music must drop below a third and return to at least nine tenths.
  assert.ok(musica[1]! < musica[0]! / 3 && musica[2]! > musica[0]! * 0.9, `${musica}`);
});

/** A second of orange; its last frame is white. */
const laranja = (): Promise<string> =>
  midia('laranja.mp4', [
    ...[
      '-f',
      'lavfi',
      '-i',
      `color=0xC06030:s=160x160:r=${FPS}:d=1,drawbox=t=fill:c=white:enable='eq(n,29)'`,
    ],
    ...['-vf', 'scale=out_color_matrix=bt709,setparams=colorspace=bt709:color_primaries=bt709'],
    ...['-pix_fmt', 'yuv420p', '-crf', '5'],
  ]);

/** White keeps: the left half in the first half of a second, then the right half. */
const mascara = (): Promise<string> =>
  midia('mascara.mkv', [
    ...['-f', 'lavfi', '-i', `color=black:s=160x160:r=${FPS}:d=1`, '-c:v', 'ffv1', '-pix_fmt', 'gray', '-vf'],
    "format=gray,drawbox=0:0:80:160:white:fill:enable='lt(t,0.5)',drawbox=80:0:80:160:white:fill:enable='gte(t,0.5)'",
  ]);

test('stills, cut-outs and followed faces look as they do in the clips that they come from', async () => {
  const caminho = await laranja();
  const imagem = (nome: string, filtro: string): Promise<string> =>
    midia(nome, ['-f', 'lavfi', '-i', filtro, '-frames:v', '1', '-q:v', '1', '-pix_fmt', 'yuvj444p']);
  const esquerda = await midia('esquerda.png', [
    ...['-f', 'lavfi', '-i', 'color=black:s=160x160,drawbox=0:0:80:160:white:fill', '-frames:v', '1'],
  ]);
  const largo = await midia('largo.mp4', [
    ...['-f', 'lavfi', '-i', `color=magenta:s=320x160:r=${FPS}:d=1,drawbox=160:0:160:160:yellow:fill`],
    ...['-pix_fmt', 'yuv420p'],
  ]);
  // A square cut from the wide picture is exactly one of its halves. The face moves from x = 0 at
  // 0 s to x = 1 at 0.2 s, so the start shows magenta and the end yellow.
  const rosto = { chaves: [0, 0.2].map((t) => ({ t, x: t * 5, y: 0.5 })) };
  const recorte = { mascara: await mascara() };
  // Each clip fills 0.2 s, or six frames, so clip i covers frames 6i to 6i + 5. The one at double
  // speed takes 0.4 s of its source for that.
  const clipes = [
    { caminho, saida: 0.2 },
    { caminho, entrada: 0.2, congelar: 0.2 },
    { caminho, entrada: 0.99, congelar: 0.2 },
    { caminho: await imagem('foto.jpg', 'color=red:s=160x160'), saida: 0.2 },
    { caminho, entrada: 0.4, saida: 0.6, reverso: true, recorte },
    { caminho, entrada: 0.7, congelar: 0.2, recorte },
    { caminho, saida: 0.4, velocidade: 2, recorte: { mascara: esquerda } },
    { caminho: largo, saida: 0.2, reverso: true, rosto },
    // Frozen, a reversed clip stands where it would begin.
    { caminho, saida: 1, reverso: true, congelar: 0.2 },
    { caminho: largo, saida: 0.2, reverso: true, congelar: 0.2, rosto },
  ].map((clipe, i) => ({ ...clipe, inicio: i / 5 }));
  // Blue lies beneath the whole row, so it shows wherever a mask cuts the orange away.
  const fundo = { caminho: await cor('blue', 2), saida: 2 };
  const projeto = {
    formato: '1:1',
    codec: 'h264',
    encaixe: 'cortar',
    trilhas: [{ clipes: [fundo] }, { clipes }],
  };
  const { saida } = await renderizar(projeto, { saida: join(await novaPasta(), 'filme.mp4'), ...calado });
  const filme = await assistir(saida);
  // To the digit: a jump of colour would show where the film stops.
  assert.deepEqual(filme.pixel(9, 0.5, 0.5), filme.pixel(3, 0.5, 0.5));
  // The two places are the middles of the halves into which the masks divide the picture.
  const lados = (quadro: number): string => [0.25, 0.75].map((x) => corEm(filme, quadro, x, 0.5)).join(' ');
  // Frames 25 and 28 belong to the reversed clip with the moving mask: it starts near 0.6 s, where
  // the right half is kept, and passes 0.5 s at frame 27, after which the left is. The mask must
  // thus run backwards too. Frames 42 and 47 show the same for the face, yellow first and magenta
  // last.
  assert.deepEqual([3, 9, 15, 21, 25, 28, 33, 41, 42, 47, 51, 57].map(lados), [
    ...['laranja laranja', 'laranja laranja', 'branco branco', 'vermelho vermelho'],
    ...['azul laranja', 'laranja azul', 'azul laranja', 'laranja azul'],
    ...['amarelo amarelo', 'magenta magenta', 'branco branco', 'amarelo amarelo'],
  ]);
});

test('an enlarged clip keeps its sound and its speed, and a logo over it its holes', async (t) => {
  // The return matters: t.skip marks the test but doesn't stop the function.
  if (!disponivel()) return t.skip('Real-ESRGAN is not installed: ./ferramentas/instalar-neural.sh');
  const pasta = await novaPasta();
  const caminho = await video({ largura: 48, altura: 64, segundos: 0.2, fps: 24, imagem: 'color=c=white' });
  const clipe = { caminho, saida: 0.2, velocidade: 0.5 };
  // The project holds this very array, so the logo pushed further down joins the film after the
  // estimate has been taken.
  const trilhas: object[] = [{ clipes: [clipe] }];
  const projeto = { formato: '1:1', codec: 'h264', neural: 'video', trilhas };
  const pedido = { saida: join(pasta, 'filme.mp4'), ...calado };
  const estimativa = await renderizar(projeto, { ...pedido, soEstimar: true });
  // The 5 frames are those of the source, 0.2 s × 24 = 4.8 rounded up, not the 12 of the finished
  // film. Estimating must leave the folder empty.
  assert.deepEqual([estimativa, await readdir(pasta)], [{ estimativaSegundos: 2, quadros: 5 }, []]);
  // Alpha is 0 in the left half and 255 in the right, so the white clip must show through on the
  // left and the logo cover it on the right.
  const furado = "color=red:s=64x64,format=rgba,geq=r=255:g=0:b=0:a='255*gt(X,W/2)'";
  const logo = await midia('logo.png', ['-f', 'lavfi', '-i', furado, '-frames:v', '1']);
  trilhas.push({ clipes: [{ caminho: logo, saida: 0.4 }] });
  const { saida, duracao } = await renderizar(projeto, pedido);
  const filme = await assistir(saida);
  assert.deepEqual([duracao, filme.quadros], [0.4, 12]);
  assert.deepEqual([corEm(filme, 6, 0.4, 0.5), corEm(filme, 6, 0.7, 0.5)], ['branco', 'vermelho']);
  assert.ok(filme.tom(440, 0.2) > 0.05);
  // This looks at the whole temporary folder, so leftovers of an earlier run, or of another render
  // still going on, would fail it as well.
  assert.deepEqual(await restos(), []);
});

test('a clip of few frames a second is enlarged frame by frame, and keeps its times', async (t) => {
  if (!disponivel()) return t.skip('Real-ESRGAN is not installed: ./ferramentas/instalar-neural.sh');
  /** A second each of orange, blue and yellow, and a tone while it is blue. */
  const lento = (fps: number): Promise<string> =>
    midia(`lento-${fps}.mp4`, [
      ...['0xC06030', '0x3030C0', '0xD0D030'].flatMap((tinta) => [
        ...['-f', 'lavfi', '-i', `color=${tinta}:s=32x32:r=${fps}:d=1`],
      ]),
      ...['-f', 'lavfi', '-i', "aevalsrc='0.5*sin(880*PI*t)*between(t,1,2)':s=48000:d=3"],
      ...['-filter_complex', 'concat=n=3', '-pix_fmt', 'yuv420p'],
    ]);
  const [dez, cinco] = await Promise.all([lento(10), lento(5)]);
  // Each clip starts the upscaler once more, which takes longer than its frames do.
  const clipes = [
    { caminho: dez, saida: 3, reverso: true },
    // Begins between two frames: the orange one of 0.8 s is still on the screen.
    { caminho: cinco, inicio: 3, entrada: 0.9, saida: 2.9 },
  ];
  const projeto = { formato: '1:1', codec: 'h264', neural: 'video', trilhas: [{ clipes }] };
  const linhas: string[] = [];
  const aviso = (linha: string): unknown => linhas.push(linha);
  const { saida } = await renderizar(projeto, { saida: join(await novaPasta(), 'filme.mp4'), aviso });
  // The notices give the total first and then each clip. The first clip has 3 s × 10 = 30 frames;
  // the second needs those from 0.8 s to 2.8 s at 5 a second, which makes 11. Counting the film's
  // own frames would give 150.
  const contados = linhas.flatMap((linha) => /(\d+) quadros/.exec(linha)?.[1] ?? []);
  assert.deepEqual(contados, ['41', '30', '11']);
  const filme = await assistir(saida);
  const cores = (...quadros: number[]): string =>
    quadros.map((quadro) => corEm(filme, quadro, 0.5, 0.5)).join(' ');
  // Backwards, yellow comes first, and the colours change at frames 30 and 60. The frames tested
  // stand a little to either side of each change.
  assert.equal(cores(0, 28, 31, 58, 61, 89), 'amarelo amarelo azul azul laranja laranja');
  // The clip enters at 0.9 s, so 0.1 s of orange is left, frames 90 to 92. Blue follows from 93
  // and yellow from 123.
  assert.equal(cores(90, 91, 94, 121, 124, 149), 'laranja laranja azul azul amarelo amarelo');
  // The tone sounds from 1 to 2 s of both sources. Reversed, that stays 1 to 2 s of the film; in
  // the second clip it becomes 3.1 to 4.1 s, counted from 0.9 s and not from the earlier frame
  // that is on the screen.
  const soa = [0.9, 1.1, 1.9, 2.1, 3.05, 3.15, 4.05, 4.15].map((s) => filme.tom(440, s) > 0.05);
  assert.deepEqual(soa, [false, true, true, false, false, true, true, false]);
});

test('songs that are longer than the film fade out before its end, which the end card comes to be', async () => {
  const some = { fadeAudioSaida: 1 };
  // The pitch names the file and tells the songs apart in the mix. In a film of 3 s the fade
  // covers 2 to 3 s, so it must also reach pieces that carry no fade of their own: the one that
  // ends at 2.7 s, and the one before a piece that starts at 5 s, after the end.
  const cancoes: [hertz: number, clipes: object[]][] = [
    [300, [{ saida: 20, velocidade: 2, ...some }]],
    // Divided in the midst of what is the fade by now.
    [440, [{ saida: 2.7 }, { inicio: 2.7, entrada: 2.7, saida: 20, ...some }]],
    // Quieter from the first second on, and divided again.
    [
      700,
      [
        { saida: 1 },
        { inicio: 1, entrada: 1, saida: 5, volume: 0.5 },
        { inicio: 5, entrada: 5, saida: 8, ...some },
      ],
    ],
  ];
  const musicas = cancoes.map(async ([hertz, clipes]) => {
    const caminho = await midia(`${hertz}.wav`, ['-f', 'lavfi', '-i', `sine=f=${hertz}:r=48000:d=20`]);
    return { tipo: 'audio', clipes: clipes.map((clipe) => ({ caminho, ...clipe })) };
  });
  const imagem = { caminho: await video({ segundos: 3, largura: 64, altura: 64, tom: 0 }), saida: 3 };
  // The picture lasts 3 s and sets the length of the film, though the songs go on for longer.
  const trilhas = [{ clipes: [imagem] }, ...(await Promise.all(musicas))];
  const projeto = { formato: '1:1', codec: 'h264', trilhas };
  for (const cartelaFinal of [false, true]) {
    const saida = join(await novaPasta(), 'filme.mp4');
    const filme = await renderizar(projeto, { saida, cartelaFinal, ...calado });
    assert.equal(filme.duracao, cartelaFinal ? 4 : 3);
    // The method can be taken out of the object because it reads its samples from the enclosing
    // function and not through this.
    const { tom } = await assistir(filme.saida);
    for (const [hertz] of cancoes) {
      // Levels are relative to 1.5 s, when the third song is already at half volume, so that its
      // own volume cancels out. In the film of 3 s the moments are 1.6, 2.5 and 2.9 s: before the
      // fade, half way, and with a tenth left.
      const niveis = [1.4, 0.5, 0.1].map((antes) => tom(hertz, filme.duracao - antes) / tom(hertz, 1.5));
      assert.deepEqual(
        niveis.map((nivel) => nivel.toFixed(1)),
        ['1.0', '0.5', '0.1'],
        `${hertz} Hz`,
      );
    }
  }
});

/** What renders leave in the temporary folder, but for the caches that they are meant to leave. */
const restos = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) =>
    /^(?:qb-(?!log|midia)|quobrin-(?!texto|legendas|tabelas))/.test(nome),
  );

/** A folder with the film of an earlier export. */
async function comFilmeAntigo() {
  const pasta = await novaPasta();
  const saida = join(pasta, 'filme.mp4');
  // Plain text will do, since the tests check that these bytes are untouched and don't play the
  // file.
  await writeFile(saida, 'the older film');
  // Being reversed, the clip makes the render write a qb-rev- file first, which the test of
  // cancelling waits for.
  const clipe = { caminho: await claquete(), saida: 1, reverso: true };
  return { pasta, saida, projeto: { formato: '1:1', codec: 'h264', trilhas: [{ clipes: [clipe] }] } };
}

test('a request that is refused names every problem and leaves no file', async () => {
  const { pasta, projeto } = await comFilmeAntigo();
  // Two settings are wrong at once, to show that checking doesn't stop at the first. The folder
  // novo doesn't exist, and the listing below proves that it isn't created either.
  const pedido = { ...projeto, formato: '3:4', fps: 29.97, saida: join(pasta, 'novo', 'filme.mp4') };
  await assert.rejects(renderizar(pedido, calado), {
    message:
      'o pedido tem erro e nada foi gravado:\n' +
      '  · projeto.formato=3:4 não existe — opções: 9:16, 16:9, 1:1, 4:5, 2:3, 21:9, 2.39:1\n' +
      '  · projeto.fps=29.97 não existe — opções: 24, 25, 30, 50, 60',
  });
  assert.deepEqual([await readdir(pasta), await restos()], [['filme.mp4'], []]);
});

test('a render that fails leaves the older film whole, and the graph to look into', async () => {
  const { pasta, saida, projeto } = await comFilmeAntigo();
  // The catch turns the failure into a value. A render that succeeded would give a result that is
  // no Error, and the next line would fail.
  const erro = await renderizar(projeto, { saida, bitrate: 'x', ...calado }).catch((falha: Error) => falha);
  assert.ok(erro instanceof Error);
  assert.match(erro.message, /^ffmpeg falhou \(saída \d+\)\.\nFiltro salvo em .*quobrin-filtro-.*\.txt\n.+/);
  assert.deepEqual([await readdir(pasta), await readFile(saida, 'utf8')], [['filme.mp4'], 'the older film']);
  // Exactly one file may remain: the saved filter graph that the message points to.
  const [copia, ...outros] = await restos();
  assert.deepEqual(outros, []);
  assert.match(await readFile(join(tmpdir(), copia!), 'utf8'), /\[saidaV\];\n/);
  // Its name matches what restos looks for, so leaving it would fail later tests that expect an
  // empty list.
  await rm(join(tmpdir(), copia!));
});

test('a render that is cancelled leaves the older film whole and nothing else', async (t) => {
  const { pasta, saida, projeto } = await comFilmeAntigo();
  // Two minutes of a still picture keep the writing going long enough for the cancellation to
  // arrive in the midst of it.
  const parado = { caminho: await claquete(), inicio: 1, congelar: 120 };
  const longo = { ...projeto, trilhas: [{ clipes: [...projeto.trilhas[0]!.clipes, parado] }] };
  // A file's appearance tells how far the render has come, which is surer than waiting for a fixed
  // time.
  const momentos = [
    { nome: 'while a clip is turned around', lugar: tmpdir(), sinal: 'qb-rev-' },
    { nome: 'while the film is written', lugar: pasta, sinal: '.parcial.' },
  ];
  for (const { nome, lugar, sinal } of momentos) {
    // Awaited, so the two cases run one after the other: they share the output path, and each
    // checks the temporary folder for leftovers.
    await t.test(nome, async () => {
      const cancelamento = new AbortController();
      const render = renderizar(longo, { saida, signal: cancelamento.signal, ...calado });
      await esperar(
        `a file named ${sinal}`,
        async () => (await readdir(lugar)).some((arquivo) => arquivo.includes(sinal)),
        PRAZO_LONGO,
      );
      // The render must reject with this very reason, not with an error about a stopped ffmpeg.
      cancelamento.abort(new Error('basta'));
      await assert.rejects(esperar('the cancelled render to end', render), { message: 'basta' });
      const sobrou = [await readdir(pasta), await readFile(saida, 'utf8'), await restos()];
      assert.deepEqual(sobrou, [['filme.mp4'], 'the older film', []]);
    });
  }
});
