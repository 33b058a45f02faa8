/*
 * Makes small films, photos and sounds, asks a running motor for their pictures and looks at
 * single pixels of what comes back. guardar() puts a sample in the folder under a name of its own,
 * and pedirFoto() fetches its picture and decodes it with ffmpeg, whatever its format. The motor
 * and the folder are shared by the tests, and pictures once made are kept, so a file name used
 * twice could be answered with an older picture.
 */
import assert from 'node:assert/strict';
import { copyFile, mkdir, readdir, rename, stat, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import { midia, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { alvosDoProxy } from '../lib/mesa/proxy.ts';
import { exec } from '../lib/programas/ff.ts';

const PASTA = join(homedir(), 'Downloads');
let motor: Motor;

before(async () => {
  await mkdir(PASTA, { recursive: true });
  motor = await subirMotor();
});
after(() => motor.parar());

/**
 * The sample is copied, so a test may rename or replace its file without spoiling the sample for
 * others.
 */
async function guardar(nome: string, amostra: Promise<string>): Promise<string> {
  const arquivo = join(PASTA, nome);
  await copyFile(await amostra, arquivo);
  return arquivo;
}

/** Red, but black at its very beginning; encoded like the footage of a camera. */
function filme(cor: string, segundos: number): Promise<string> {
  // The tags name the same matrix that the scale filter below converts with. If they differed, a
  // decoder would give back other colours than those asked for.
  const cores = ['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'];
  const quadros = `color=${cor}:s=320x180:r=25:d=${segundos},fade=d=0.2,scale=out_color_matrix=bt709`;
  return midia('filme.mp4', ['-f', 'lavfi', '-i', quadros, '-pix_fmt', 'yuv420p', ...cores]);
}

type Foto = { tipo: string | null; lados: [number, number]; cor: (x: number, y: number) => number[] };

async function pedirFoto(rota: string, arquivo: string, mais = ''): Promise<Foto> {
  const resposta = await motor.pedir(`/api/${rota}?f=${encodeURIComponent(arquivo)}${mais}`);
  assert.equal(resposta.status, 200, arquivo);
  // PPM is a short text header followed by bare RGB bytes, so pixels can be read without an image
  // library.
  const ppm = await exec(['-v', 'error', '-i', 'pipe:0', '-f', 'image2pipe', '-c:v', 'ppm', 'pipe:1'], {
    encoding: 'buffer',
    input: new Uint8Array(await resposta.arrayBuffer()),
  });
  // The header reads like "P6 200 112 255", parted by white space: the first piece is skipped, the
  // next two are width and height. 30 bytes are enough to hold it.
  const [, largura, altura] = ppm.toString('latin1', 0, 30).split(/\s/).map(Number);
  assert.ok(largura && altura);
  // The pixels are counted from the end, so the header's length needn't be known: for 200x112 they
  // are the last 67200 bytes.
  const pontos = ppm.subarray(-3 * largura * altura);
  return {
    tipo: resposta.headers.get('content-type'),
    lados: [largura, altura],
    // At three bytes a pixel, (100, 50) in a picture 200 wide starts at 3 * (50 * 200 + 100) =
    // 30300.
    cor: (x, y) => [...pontos.subarray(3 * (y * largura + x)).subarray(0, 3)],
  };
}

/**
 * JPEG and the change of colour space shift values a little, so each channel may be off by less
 * than 10.
 */
const perto = (cor: number[], esperada: number[]): boolean =>
  cor.every((valor, i) => Math.abs(valor - esperada[i]!) < 10);

test('a thumbnail shows the film once it has begun, in its own colours', async () => {
  const { tipo, lados, cor } = await pedirFoto('thumb', await guardar('filme.mp4', filme('0x20c040', 2)));
  // 320x180 brought to a width of 200 would be 112.5 high, and comes out as 112.
  assert.deepEqual([tipo, lados], ['image/jpeg', [200, 112]]);
  assert.ok(perto(cor(100, 50), [0x20, 0xc0, 0x40]), String(cor(100, 50)));
});

test('a logo and a title keep their holes, in which the page shows what lies behind', async () => {
  // The alpha is 0 in the left half and 255 in the right one, with the same colour in both.
  const furada = "color=red:s=320x160:d=0.4,format=rgba,geq=r=200:g=60:b=40:a='255*gt(X,W/2)'";
  const casos: [nome: string, como: string[]][] = [
    ['logo.png', ['-frames:v', '1']],
    ['titulo.mov', ['-c:v', 'qtrle']],
    ['titulo.webm', ['-c:v', 'libvpx-vp9', '-pix_fmt', 'yuva420p']],
  ];
  for (const [nome, como] of casos) {
    const arquivo = await guardar(nome, midia(nome, ['-f', 'lavfi', '-i', furada, ...como]));
    for (const rota of ['thumb', 'thumb-em']) {
      const resposta = await motor.pedir(`/api/${rota}?f=${encodeURIComponent(arquivo)}&t=0.1`);
      const input = new Uint8Array(await resposta.arrayBuffer());
      // Averaging by area leaves one pixel for each half, eight bytes in all. Byte 3 is the alpha
      // of the left one, and bytes 4 to 7 are the right one; the colour under the hole doesn't
      // matter.
      const pontos = ['-vf', 'scale=2:1:flags=area', '-pix_fmt', 'rgba', '-f', 'rawvideo', '-'];
      const lidos = await exec(['-v', 'error', '-i', 'pipe:0', ...pontos], { encoding: 'buffer', input });
      assert.ok(
        lidos[3]! < 10 && perto([...lidos.subarray(4)], [200, 60, 40, 255]),
        `${rota} ${nome}: ${[...lidos]}`,
      );
    }
  }
});

test('photos, clips of a moment and sounds have thumbnails too', async () => {
  const foto = await guardar(
    'foto.png',
    midia('foto.png', ['-f', 'lavfi', '-i', 'color=red:s=400x100:d=0.04']),
  );
  assert.deepEqual((await pedirFoto('thumb', foto)).lados, [200, 50]);
  // On the timeline it lasts as long as its clip.
  assert.deepEqual((await pedirFoto('thumb-em', foto, '&t=2.5')).lados, [640, 160]);
  // The whole film lasts 0.2 seconds, so a thumbnail taken at a fixed later moment would find no
  // frame.
  const instante = await guardar('instante.mp4', video({ segundos: 0.2, imagem: 'color=white' }));
  assert.ok(perto((await pedirFoto('thumb', instante)).cor(100, 50), [255, 255, 255]));

  const som = await guardar('som.wav', midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=0.2']));
  const { tipo, lados, cor } = await pedirFoto('thumb', som);
  assert.deepEqual([tipo, lados], ['image/png', [200, 112]]);
  // These points lie just inside a triangle that points to the right, with corners near (80, 35),
  // (80, 77) and (120, 56). Those in `fundo` lie just outside: at x = 100 its upper edge is near y
  // = 45, so y = 40 is background.
  const sinal = [
    [80, 35],
    [80, 77],
    [100, 56],
    [120, 56],
  ] as const;
  const fundo = [
    [79, 56],
    [80, 34],
    [100, 40],
    [121, 56],
  ] as const;
  // PNG loses nothing, so the colours are compared exactly.
  for (const [x, y] of sinal) assert.deepEqual(cor(x, y), [15, 15, 15], `${x},${y}`);
  for (const [x, y] of fundo) assert.deepEqual(cor(x, y), [198, 255, 0], `${x},${y}`);
});

test('a strip frame comes from the light copy of the film when there is one', async () => {
  const arquivo = await guardar('longo.mp4', filme('red', 2));
  // This has to come before the light copy is put in place: the frame made here, kept for second
  // 1.0, is the one the last request must get back in red.
  const { lados, cor } = await pedirFoto('thumb-em', arquivo, '&t=1.04');
  assert.deepEqual(lados, [284, 160]);
  assert.ok(perto(cor(100, 50), [255, 0, 0]), String(cor(100, 50)));
  // A blue film is laid where the light copy of the red one belongs, so the colour tells which of
  // them a frame came from. Second 1.5 has not been asked for yet and must be made anew.
  const { mp4 } = await alvosDoProxy(arquivo, await stat(arquivo));
  await mkdir(dirname(mp4), { recursive: true });
  await copyFile(await filme('blue', 2), mp4);
  const azul = (await pedirFoto('thumb-em', arquivo, '&t=1.5')).cor(100, 50);
  assert.ok(perto(azul, [0, 0, 255]), String(azul));
  // To a tenth of a second it is the same frame, made already.
  assert.ok(perto((await pedirFoto('thumb-em', arquivo, '&t=1')).cor(100, 50), [255, 0, 0]));
});

test('a strip shows the last frame of a film for as long as that frame lasts', async () => {
  // Five frames last 0.2 seconds each and only the last, number 4, is blue. It starts at 0.8, so
  // at 0.9 no further frame begins.
  const quadros = "color=red:s=160x90:r=5:d=1,drawbox=c=blue:t=fill:enable='eq(n,4)'";
  const arquivo = await guardar('lento.mp4', midia('lento.mp4', ['-f', 'lavfi', '-i', quadros]));
  const cor = (await pedirFoto('thumb-em', arquivo, '&t=0.9')).cor(100, 50);
  assert.ok(perto(cor, [0, 0, 255]), String(cor));
});

test('where there is no picture the answer says so and nothing is kept', async () => {
  const estragado = join(PASTA, 'estragado.mp4');
  await writeFile(estragado, 'no media');
  const curto = await guardar('curto.mp4', video());
  // readdir fails for a folder that isn't there, so both must exist by the time this test runs.
  const pastas = ['quobrin-thumbs', 'quobrin-tiras'].map((pasta) => join(tmpdir(), pasta));
  const guardadas = (): Promise<string[][]> => Promise.all(pastas.map((pasta) => readdir(pasta)));
  const antes = await guardadas();
  // "curto.mp4" is there both times it is asked for: once the moment lies past its end, and once
  // it is a film where only a picture will do.
  const semFoto: [string, string, string][] = [
    ['thumb', estragado, 'x'],
    ['thumb', join(PASTA, 'nada.mp4'), 'x'],
    ['thumb-em', curto, 'x'],
    ['thumb-em', join(PASTA, 'nada.mp4'), 'x'],
    ['thumb-arquivo', curto, '{"erro":"imagem não encontrada"}'],
    ['thumb-arquivo', join(PASTA, 'nada.png'), '{"erro":"imagem não encontrada"}'],
  ];
  // `t=9` goes with each request, though only thumb-em reads it.
  for (const [rota, arquivo, corpo] of semFoto) {
    const resposta = await motor.pedir(`/api/${rota}?f=${encodeURIComponent(arquivo)}&t=9`);
    assert.deepEqual([resposta.status, await resposta.text()], [404, corpo], `${rota} ${arquivo}`);
  }
  assert.deepEqual(await guardadas(), antes);
});

test('a picture that was made once serves for ever, even without its file', async () => {
  const arquivo = await guardar(
    'apagado.jpg',
    midia('a.jpg', ['-f', 'lavfi', '-i', 'color=red:s=64x64:d=0.04']),
  );
  const { lados } = await pedirFoto('thumb', arquivo);
  // Nothing is left under the old name, so the second thumbnail can only be the one kept from
  // before.
  await rename(arquivo, join(PASTA, 'outro.jpeg'));
  assert.deepEqual((await pedirFoto('thumb', arquivo)).lados, lados);
  assert.deepEqual((await pedirFoto('thumb-arquivo', join(PASTA, 'outro.jpeg'))).tipo, 'image/jpeg');
});
