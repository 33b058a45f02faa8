/*
 * Tests how sources are opened, checked and laid out as ffmpeg inputs, with made-up measurements
 * in place of a probe. `abrir` normalises a small project and opens its sources; `preparar` builds
 * on it and goes on into `prepararFontes`, where the refusals arise. The remaining tests give
 * plain numbers to the helpers that set limits and sizes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizar } from '../lib/filme/projeto.ts';
import type { InfoDeMidia } from '../lib/programas/sonda.ts';
import { novoLixo } from '../lib/sistema/lixo.ts';
import { tamanhoQueCobre } from './entradas/neural.ts';
import { limiteReverso } from './entradas/reverso.ts';
import { abrirFontes, disporEntradas, prepararFontes } from './entradas.ts';

/** A file as ffprobe would tell it. */
const MEDIDA: InfoDeMidia = {
  largura: 1920,
  altura: 1080,
  rotacao: 0,
  fps: 30,
  duracao: 60,
  temAudio: true,
  transfer: 'bt709',
  primaries: 'bt709',
  matriz: 'bt709',
};

/**
 * `medida` overrides `MEDIDA` for every file of the project, and `linhas` gathers the notices in
 * order.
 */
async function abrir(trilhas: object[], medida: Partial<InfoDeMidia> = {}) {
  const projeto = normalizar({ trilhas });
  const linhas: string[] = [];
  const aviso = (linha: string): unknown => linhas.push(linha);
  const fontes = await abrirFontes(projeto, async () => ({ ...MEDIDA, ...medida }), aviso);
  return { projeto, fontes, linhas };
}

/**
 * `pix` is a parameter because the bytes of a frame, and so the longest reversal, depend on it.
 */
const preparar = async (clipe: object, medida: Partial<InfoDeMidia>, pix = 'yuv420p'): Promise<void> => {
  const { projeto, fontes } = await abrir([{ clipes: [{ caminho: '/v/a.mp4', ...clipe }] }], medida);
  await prepararFontes(fontes, projeto, {
    L: 1080,
    A: 1920,
    fps: 30,
    pix,
    lixo: novoLixo(),
    aviso: () => {},
  });
};

test('pieces that follow each other in a file as on the track share an input', async () => {
  const corte = (caminho: string, entrada: number, saida: number, inicio: number): object => ({
    caminho,
    entrada,
    saida,
    inicio,
  });
  const { fontes } = await abrir([
    {
      clipes: [
        corte('/v/a.mp4', 2, 4, 0),
        corte('/v/b.mp4', 0, 1, 2),
        corte('/v/a.mp4', 9, 10, 3),
        // Too far on, and back again.
        corte('/v/a.mp4', 20, 21, 4),
        corte('/v/a.mp4', 5, 6, 5),
      ],
    },
    { tipo: 'audio', clipes: [corte('/v/a.mp4', 10, 60, 0)] },
  ]);
  // The first input seeks to 2 and reads 10 − 2 = 8 s, so it serves the pieces 2–4 and 9–10
  // although b.mp4 plays between them. The audio piece gets its own input, being on another track.
  const entradas = disporEntradas(fontes, 30);
  assert.deepEqual(entradas.args(), [
    ...['-threads', '4', '-ss', '2', '-t', '8', '-i', '/v/a.mp4'],
    ...['-threads', '4', '-t', '1', '-i', '/v/b.mp4'],
    ...['-threads', '4', '-ss', '20', '-t', '1', '-i', '/v/a.mp4'],
    ...['-threads', '4', '-ss', '5', '-t', '1', '-i', '/v/a.mp4'],
    ...['-threads', '4', '-ss', '10', '-t', '50', '-i', '/v/a.mp4'],
  ]);
  // `trecho` counts from the input's start, not the file's: 9 − 2 = 7 and 10 − 2 = 8. It is null
  // where a clip has the input to itself.
  const lidas = fontes.map(({ clipe }) => entradas.fonteDe(clipe));
  assert.deepEqual(
    lidas.map(({ entrada, trecho }) => [entrada, trecho]),
    [
      [0, { de: 0, ate: 2 }],
      [1, null],
      [0, { de: 7, ate: 8 }],
      [2, null],
      [3, null],
      [4, null],
    ],
  );
  // Inputs 0 to 4 are taken, so the next index is 5.
  assert.equal(entradas.novaEntrada(['-i', '/v/marca.png']), 5);
});

test('what can not be shown is refused before any work', async () => {
  // The reversal limits follow from bytes per second. At 1.5 bytes a pixel, 1920 × 1080 × 30 fps
  // makes about 93 MB, and two billion bytes hold 21 s. Quarter speed at 30 fps draws on all 120
  // source frames a second, which leaves 5 s.
  const casos: [clipe: object, medida: Partial<InfoDeMidia>, sentenca: RegExp][] = [
    [
      { entrada: 9.99 },
      { duracao: 10 },
      /^o corte de "a.mp4" começa em 9.99 s, mas o arquivo só tem 10.00 s — use uma entrada entre 0 e 9.90 s\. Nada foi gravado\.$/,
    ],
    [{}, { largura: 0 }, /^"a.mp4" não tem imagem/],
    [
      { reverso: true, saida: 25 },
      {},
      /^o clipe "a.mp4" tem 25.0 s em reverso — nessa resolução \(1920×1080\) o reverso cabe na memória até 21 s\. Encurte/,
    ],
    // All frames of a slow motion are needed.
    [{ reverso: true, saida: 20, velocidade: 0.25 }, { fps: 120 }, /até 5 s/],
  ];
  for (const [clipe, medida, sentenca] of casos)
    await assert.rejects(preparar(clipe, medida), { message: sentenca });
  // Ten-bit 4:2:2 takes 4 bytes a pixel instead of 1.5, so the 21 s shrink to 8.
  await assert.rejects(preparar({ reverso: true, saida: 20 }, {}, 'yuv422p10le'), { message: /até 8 s/ });
});

test('a reversal may hold two billion bytes of frames', () => {
  assert.equal(limiteReverso(1920, 1080, 30, 20), null);
  assert.deepEqual(limiteReverso(3840, 2160, 30, 6), { cabem: 5, pedidos: 6 });
  // A rate of 0 counts as 30 fps here: the limit is again 21 s.
  assert.deepEqual(limiteReverso(1920, 1080, 0, 25), { cabem: 21, pedidos: 25 });
});

test('HDR and log footage is developed unless the clip says otherwise', async () => {
  const clipes = [{ log: 'nenhum' }, { log: 'nenhum' }, { log: 'bruto' }, { log: 'vlog' }].map(
    (clipe, i) => ({ caminho: '/v/praia.mov', inicio: i, saida: 1, ...clipe }),
  );
  const { fontes, linhas } = await abrir([{ clipes }], { transfer: 'arib-std-b67', primaries: 'bt2020' });
  // Only "nenhum" gives way to the detected curve; a value that the clip chose stays.
  assert.deepEqual(
    fontes.map(({ clipe }) => clipe.log),
    ['hlg', 'hlg', 'bruto', 'vlog'],
  );
  // Two clips were switched, but the file is announced once.
  assert.deepEqual(linhas, [
    '  🎨 praia.mov: fonte HLG (BT.2100) detectada — convertendo para Rec.709 (para manter o material cru, grave log: "bruto" no clipe)',
  ]);
});

test('an upscale covers the frame in the shape of its source', () => {
  const fonte = { largura: 640, altura: 360 };
  // Height decides: 1920 / 360 × 640 is 3413.3, which becomes the even 3414.
  assert.deepEqual(tamanhoQueCobre(fonte, 0, 1080, 1920), [3414, 1920]);
  // Turned by 90° the source stands 360 × 640 and needs a factor of 3; the size is given as the
  // file lies, before the turn.
  assert.deepEqual(tamanhoQueCobre(fonte, 90, 1080, 1920), [1920, 1080]);
  assert.deepEqual(tamanhoQueCobre({ largura: 0, altura: 0 }, 0, 1080, 1920), [1080, 1920]);
  // Covering would take a width of 13653; it stops at 8192, and the height follows the shape: 8192
  // × 360 / 640 = 4608.
  assert.deepEqual(tamanhoQueCobre(fonte, 0, 4320, 7680), [8192, 4608]);
});
