// A green-screen clip over a narrow, mirrored blue one, and the colours that stage and export show across the frame.

import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { filmar, type Quadro } from '../filme.ts';
import { midia } from '../midia.ts';
import { nosVideos } from './bancada.ts';
import { montarEdicao } from './marcados.ts';

/** Where the colours are read, in fractions of the frame's width. The blue clip lies under the middle two. */
const PONTOS = [0.1, 0.45, 0.6, 0.9];
/** Far longer than any test plays, so that playback never ends by itself. */
const SEGUNDOS = 60;

const CORES: Record<string, number[]> = {
  preto: [0, 0, 0],
  vermelho: [255, 0, 0],
  amarelo: [255, 255, 0],
  azul: [0, 0, 255],
  verde: [0, 255, 0],
  /** The green of a real cloth. */
  pano: [0, 177, 64],
};

/** Two frames a second of what these filters draw, which are given RGB. */
export function filmeDe(nome: string, desenho: string, segundos = SEGUNDOS): Promise<string> {
  const [fonte, ...filtros] = desenho.split(';');
  const cadeia = [
    `${fonte}:r=2:d=${segundos}`,
    'format=rgb24',
    ...filtros,
    'scale=out_color_matrix=bt709',
    'format=yuv420p',
  ];
  const rotulos = ['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'];
  const args = [
    '-f',
    'lavfi',
    '-i',
    cadeia.join(','),
    '-preset',
    'ultrafast',
    '-crf',
    '4',
    '-g',
    '5',
    ...rotulos,
  ];
  return nosVideos(midia(nome, args), nome);
}

/** The subject is red: at the left in the first second, then at the right. Its clip's tab "Recorte" is open. */
export async function montarTelaVerde(pagina: Page, segundos = SEGUNDOS): Promise<void> {
  const sujeito = "drawbox=w=40:c=red:t=fill:enable='lt(t,1)';drawbox=x=120:c=red:t=fill:enable='gte(t,1)'";
  const [azul, verde] = await Promise.all([
    filmeDe('azul.mp4', 'color=blue:s=90x160', segundos),
    filmeDe('verde.mp4', `color=lime:s=160x90;drawbox=x=86:w=20:c=0x00B140:t=fill;${sujeito}`, segundos),
  ]);
  const trilhas = [
    { id: 'baixo', tipo: 'video', clipes: [{ caminho: azul, saida: segundos, espelhar: true }] },
    { id: 'cima', tipo: 'video', clipes: [{ caminho: verde, saida: segundos }] },
  ];
  await montarEdicao(pagina, trilhas, { fps: 30, nitidez: 0, denoise: 0 });
  await pagina.evaluate(() => window.selecionar({ trilha: 'cima', tipo: 'clipe', indice: 0 }));
  await pagina.getByRole('tab', { name: 'Recorte' }).click();
}

/** Until the stage shows these colours, named from left to right. */
export async function verNoPalco(pagina: Page, esperadas: string): Promise<void> {
  let vistas = '';
  const olhar = async (): Promise<boolean> => {
    const foto = await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! });
    vistas = nomear(await pagina.evaluate(lerPontos, { png: foto.toString('base64'), pontos: PONTOS }));
    return vistas === esperadas;
  };
  await esperar(() => `"${esperadas}" on the stage, which shows "${vistas}"`, olhar, PRAZO_LONGO);
}

/** The export of the page's project shows these colours, by second. It is cut off after the last of them. */
export async function verNoFilme(
  pagina: Page,
  esperadas: [t: number, cores: string][],
  quadro: Quadro = { L: 160, A: 90 },
): Promise<void> {
  const projeto = await pagina.evaluate(() => structuredClone(window.APP.projeto));
  for (const clipe of projeto.trilhas.flatMap(({ clipes }) => clipes))
    clipe.saida = esperadas.at(-1)![0] + 0.2;
  const { pixel } = await filmar(projeto, quadro);
  const vistas = esperadas.map(([t]) => [
    t,
    nomear(PONTOS.map((x) => pixel(Math.round(t * projeto.fps), x))),
  ]);
  assert.deepEqual(vistas, esperadas);
}

async function lerPontos({ png, pontos }: { png: string; pontos: number[] }): Promise<number[][]> {
  const foto = await createImageBitmap(
    new Blob([Uint8Array.from(atob(png), (letra) => letra.charCodeAt(0))]),
  );
  const tinta = new OffscreenCanvas(foto.width, 1).getContext('2d')!;
  tinta.drawImage(foto, 0, -Math.round(foto.height / 2));
  return pontos.map((x) => [...tinta.getImageData(x * foto.width, 0, 1, 1).data.subarray(0, 3)]);
}

function nomear(cores: number[][]): string {
  const nome = (cor: number[]): string =>
    Object.keys(CORES).find((uma) => CORES[uma]!.every((nivel, i) => Math.abs(nivel - cor[i]!) <= 14)) ??
    `${cor}`;
  return cores.map(nome).join(' ');
}
