/*
 * Pins down the filter graph that `cadeiaVideo` writes for a clip, mostly by comparing its text
 * and once by letting FFmpeg render it and reading the alpha bytes. `grafo` lays each case over a
 * plain clip and one shared context, so a case names just what differs from them. The expected
 * strings carry that context's size, rate and `indice`, and change along with it. The framing
 * lines and the pixel format helpers are checked directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { COR_PADRAO } from '../../../comum/cor.ts';
import { CLIPE_PADRAO, type Clipe } from '../../../comum/projeto.ts';
import { midia } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { comAlfa, semAlfa } from '../programas/pix.ts';
import { type ContextoDeVideo, cadeiaVideo, enquadrar } from './filtros.ts';

const CONTEXTO: ContextoDeVideo = {
  L: 1080,
  A: 1920,
  fps: 30,
  encaixe: 'cortar',
  indice: 't0g0_0',
  entradaFfmpeg: 0,
  info: { largura: 1920, altura: 1080, duracao: 4 },
  duracaoFinal: 4,
  // No command is run with this context, so the index needs no input behind it.
  novaEntrada: () => 9,
};

/**
 * The merge is shallow: a `cor` given here replaces the default record whole, hence the spread of
 * `COR_PADRAO` in the cases below. `object` lets through values of the wrong type.
 */
async function grafo(clipe: object, ctx: Partial<ContextoDeVideo> = {}): Promise<string> {
  const { partes } = await cadeiaVideo({ ...CLIPE_PADRAO, ...clipe }, { ...CONTEXTO, ...ctx });
  return partes.join(';');
}

/**
 * A 1920x1080 source grows to about 3413x1920 before its sides are cropped to 1080.
 */
const CHEIO = 'scale=1080:1920:flags=lanczos:force_original_aspect_ratio=increase,crop=1080:1920';
const SIMPLES = `[0:v]${CHEIO}[pre_fimt0g0_0];[pre_fimt0g0_0]fps=30:start_time=0,setsar=1,format=yuv420p,settb=AVTB[vt0g0_0]`;
/**
 * The framed picture goes straight on to `setsar`, without the `fps` that `SIMPLES` has there.
 */
const SEM_OUTRA_TAXA = '[pre_fimt0g0_0];[pre_fimt0g0_0]setsar=1,';
const sintese = (fps: number): string =>
  `minterpolate=fps=${fps}:mi_mode=mci:mc_mode=aobmc:me_mode=bidir:vsbmc=1`;

test('settings that change nothing leave the plain chain of two lines', async () => {
  // `constructor` is a name that plain objects inherit, so a careless table lookup would find
  // something under it.
  const nada: Partial<Clipe>[] = [
    {},
    { log: 'bruto', filtro: 'constructor', vinheta: 0 },
    { esticarX: 1.0005, esticarY: 0 },
    // What is left of a fade after the arithmetic of a drag: FFmpeg would draw it over 25 frames.
    { fadeEntrada: 5.5e-17 },
    // A still has neither speed nor direction.
    { congelar: 4, velocidade: 2, reverso: true, envelopeVelocidade: '0:1,2:0.5' },
  ];
  for (const clipe of nada) assert.equal(await grafo(clipe), SIMPLES, JSON.stringify(clipe));
});

test('the frame rate changes where the next filter needs it, and only there', async () => {
  // Half speed at 30 fps needs 30 / 0.5 = 60 drawn frames, which `setpts` then spreads over twice
  // the time. A constant speed has no ceiling (60 / 0.25 = 240), whereas a ramp down to 0.3 would
  // ask for 100 and is held at 60.
  const casos: [clipe: Partial<Clipe>, ctx: Partial<ContextoDeVideo>, trecho: string][] = [
    [
      { velocidade: 0.5, suave: true },
      {},
      `[0:v]${sintese(60)},setpts=PTS/0.5,fps=30:start_time=0[pret0g0_0]`,
    ],
    [{ velocidade: 0.25, suave: true }, { fps: 60 }, sintese(240)],
    [{ envelopeVelocidade: '0:1,2:0.3', suave: true }, {}, `[0:v]${sintese(60)},setpts='(if(lt(T,`],
    [{ movimento: 'aproximar' }, {}, ',fps=30:start_time=0,zoompan='],
    [{ movimento: 'panCima' }, {}, `:interpolation=cubic${SEM_OUTRA_TAXA}`],
    [{ movimento: 'constructor' }, {}, SEM_OUTRA_TAXA],
  ];
  for (const [clipe, ctx, trecho] of casos) {
    const texto = await grafo(clipe, ctx);
    assert.ok(texto.includes(trecho), `${JSON.stringify(clipe)}\n${texto}\n${trecho}`);
  }
});

test('a value that is no number is refused by its name, numeric text is taken', async () => {
  assert.equal(await grafo({ fadeEntrada: '0.5' }), await grafo({ fadeEntrada: 0.5 }));
  // Starts with a digit, so a lenient parser would read 0. Pasted into a graph, the comma would
  // begin a second filter, one that writes a file.
  const injecao = '0,metadata=mode=print:file=/tmp/x';
  for (const campo of ['vinheta', 'fadeEntrada', 'fadeSaida', 'velocidade', 'logExposicao']) {
    await assert.rejects(grafo({ log: 'slog3', [campo]: injecao }), (erro: Error) =>
      erro.message.startsWith(`${campo}=`),
    );
  }
  await assert.rejects(grafo({ movimento: 'aproximar', movimentoForca: injecao }), /^Error: movimentoForca=/);
  // A part that starts and ends at 0.5 leaves the move no distance to cover.
  const semCaminho = { movimento: 'panCima', _parteDoMovimento: { movimento: 'panCima', de: 0.5, ate: 0.5 } };
  await assert.rejects(grafo(semCaminho), /^Error: _parteDoMovimento=/);
});

test('a logo keeps the holes of its picture, and has nothing around it', async () => {
  // Transparent in the left 32 columns, opaque in the right 32. Fitted into 64x64, it fills rows
  // 16 to 47.
  const logo = "color=red:s=64x32:d=0.1,format=rgba,geq=r=255:g=0:b=0:a='255*gte(X,32)'[logo]";
  const ctx = {
    L: 64,
    A: 64,
    rotuloFonte: 'logo',
    alfa: true,
    transparente: true,
    duracaoFinal: 0.1,
    // The Hald image is the sole `-i` of the command below, hence input 0.
    novaEntrada: () => 0,
  };
  const lut = await midia('hald.png', ['-f', 'lavfi', '-i', 'haldclutsrc=4', '-frames:v', '1']);
  const args = ['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgba', '-'];
  // `cheio` is the alpha expected in the opaque half: 255 * 0.5 = 127.5 comes out as 127.
  const casos: [clipe: object, encaixe: string, cheio: number][] = [
    [{}, 'desfoque', 255],
    [{ chaves: [{ t: 0, opacidade: 0.5 }] }, 'desfoque', 127],
    [{ cor: { ...COR_PADRAO, contraste: 1.2 } }, 'barras', 255],
    [{ movimento: 'panCima' }, 'barras', 255],
    [{ vinheta: 0.5 }, 'desfoque', 255],
    [{ cor: { ...COR_PADRAO, lut } }, 'desfoque', 255],
    [{ cor: { ...COR_PADRAO, lut, lutForca: 0.5 }, chaves: [{ t: 0, opacidade: 0.5 }] }, 'barras', 127],
    [{ filtro: 'vintage', limparIA: 1 }, 'desfoque', 255],
  ];
  for (const [clipe, encaixe, cheio] of casos) {
    const completo = `${logo};${await grafo(clipe, { ...ctx, encaixe })}`;
    const rgba = await exec(
      ['-v', 'error', '-i', lut, '-filter_complex', completo, '-map', '[vt0g0_0]', ...args],
      {
        encoding: 'buffer',
      },
    );
    // Four bytes a pixel, alpha last: (50, 4) is byte (4 * 64 + 50) * 4 + 3 = 1227.
    const alfa = (x: number, y: number) => rgba[(y * 64 + x) * 4 + 3]!;
    // Stops 8 columns short of the edge at 32, where filters may mix both halves.
    const noFuro = Array.from({ length: 24 }, (_, x) => alfa(x, 32));
    // In order: above the logo, the highest alpha in its hole, and its opaque half.
    const vistos = [alfa(50, 4), Math.max(...noFuro), alfa(50, 32)];
    assert.deepEqual(vistos, [0, 0, cheio], `${encaixe} ${JSON.stringify(clipe)}`);
  }
});

test('the blurred fill is drawn at a quarter of the size', () => {
  // 1080 / 4 = 270 and 1920 / 4 = 480; sigma is 480 / 60 = 8. The suffix has to land after the
  // overlay, on the finished frame.
  assert.deepEqual(enquadrar('desfoque', 1080, 1920, 'a', 'b', ',fps=30'), [
    '[a]split=2[bg_b][fr_b]',
    '[bg_b]scale=270:480:flags=fast_bilinear:force_original_aspect_ratio=increase,crop=270:480,' +
      'gblur=sigma=8,eq=brightness=-0.06,scale=1080:1920:flags=bilinear[bgb_b]',
    '[fr_b]scale=1080:1920:flags=lanczos:force_original_aspect_ratio=decrease[frt_b]',
    '[bgb_b][frt_b]overlay=(W-w)/2:(H-h)/2,fps=30[b]',
  ]);
  // Sigma doubles with the frame, so the blur looks equally strong at both sizes.
  assert.match(enquadrar('desfoque', 2160, 3840, 'a', 'b').join(), /scale=540:960:.*gblur=sigma=16,/);
});

test('every pixel format has its way to an alpha plane and back', () => {
  assert.equal(comAlfa('yuv422p10le'), 'yuva422p10le');
  assert.equal(comAlfa('yuva444p10le'), 'yuva444p10le');
  // Here the way to alpha drops from 10 bits to 8, unlike 4:2:2 above.
  assert.equal(comAlfa('yuv420p10le'), 'yuva420p');
  assert.equal(semAlfa('yuva444p10le'), 'yuv444p10le');
});
