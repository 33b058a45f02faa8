// Media whose frames and tones name their own time, and the reading of both in the page: what is really
// seen and heard, not what the elements say of themselves.

import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midiaComum } from '../midia.ts';
import { nosVideos, type OpcoesDaPagina, porProjeto } from './bancada.ts';

/** One frame of the page. Times are those that the media name; null for black, and for silence. */
export type Leitura = {
  agulha: number;
  /** Where the frame on show begins. */
  imagem: number | null;
  /** By track id. */
  sons: Record<string, number | null>;
};

/** What these leave out takes the defaults. */
export type ClipeDeTeste = { caminho: string; [campo: string]: unknown };
type TrilhaDeTeste = { clipes: readonly ClipeDeTeste[]; [campo: string]: unknown };

declare global {
  interface Window {
    lerPrevia: () => Leitura;
  }
}

export const FPS = 30;
const SEGUNDOS = 20;

/** A frame's number stands in so many black and white columns; the tone rises steadily from `grave` hertz. */
const CODIGO = { bits: 12, grave: 400, hertzPorSegundo: 100, fps: FPS };

/** For a page whose test is about the preview: every tile of a clip's strip would start an ffmpeg beside it. */
export const SEM_MINIATURAS: OpcoesDaPagina = {
  antes: (pagina) =>
    pagina.addInitScript(() => {
      const src = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;
      Object.defineProperty(HTMLImageElement.prototype, 'src', {
        ...src,
        set(endereco: string) {
          if (!endereco.startsWith('/api/thumb')) src.set!.call(this, endereco);
        },
      });
    }),
};

/** Two films, of which `b` names the times from 20 on, and a sound. */
export async function amostrasMarcadas(): Promise<{ a: string; b: string; musica: string }> {
  const [a, b, musica] = await Promise.all([
    filmeMarcado('a.mp4'),
    filmeMarcado('b.mp4', 20),
    somMarcado('m.wav'),
  ]);
  return { a, b, musica };
}

/** Twenty seconds that name the times from `desde` on, so that two files can be told apart. */
function filmeMarcado(nome: string, desde = 0): Promise<string> {
  const numero = `N+${desde * FPS + 1}`;
  const colunas = `color=s=${CODIGO.bits}x2:r=${FPS}:d=${SEGUNDOS},format=gray,geq=lum='255*mod(floor((${numero})/pow(2,X)),2)'`;
  const args = [
    ...['-f', 'lavfi', '-i', `${colunas},scale=192:16:flags=neighbor,setsar=1`],
    ...[...tom(desde), '-c:a', 'aac'],
    ...['-c:v', 'libx264', '-preset', 'ultrafast', '-g', '15', '-pix_fmt', 'yuv420p'],
  ];
  return nosVideos(midiaComum('marcado.mp4', args), nome);
}

export function somMarcado(nome: string, desde = 0): Promise<string> {
  return nosVideos(midiaComum('marcado.wav', tom(desde)), nome);
}

/** Puts the tracks before the page, and waits until every file's proxy is known to be there, or has failed. */
export async function montarEdicao(
  pagina: Page,
  trilhas: readonly TrilhaDeTeste[],
  projeto: object = {},
): Promise<void> {
  const arquivos = [...new Set(trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)))];
  // Those that the page orders ahead give way to every other program, and on a busy machine take half a minute.
  await pagina.evaluate(async (todos) => {
    for (const um of todos) await fetch(`/api/proxy?f=${encodeURIComponent(um)}`, { method: 'HEAD' });
  }, arquivos);
  await instalarLeitor(pagina);
  await porProjeto(pagina, { versao: 2, formato: '16:9', encaixe: 'barras', ...projeto, trilhas });
  await pagina.evaluate(() => window.QTL.ajustar());
  await pagina.waitForFunction(
    (todos) => {
      // The page forgets a proxy that has failed.
      const falhos = window.APP.projeto.trilhas.flatMap(({ clipes }) => clipes.filter((c) => c._erroMidia));
      return todos.every(
        (um) => window.PLAYER.proxiesProntos.has(um) || falhos.some(({ caminho }) => caminho === um),
      );
    },
    arquivos,
    { timeout: PRAZO_LONGO },
  );
}

export function instalarLeitor(pagina: Page): Promise<void> {
  return pagina.evaluate(({ bits, grave, hertzPorSegundo, fps }) => {
    const tela = new OffscreenCanvas(bits * 4, 1).getContext('2d', { willReadFrequently: true })!;
    const imagem = (): number | null => {
      tela.clearRect(0, 0, bits * 4, 1);
      tela.drawImage(document.querySelector<HTMLVideoElement>('#video')!, 0, 0, bits * 4, 1);
      const { data } = tela.getImageData(0, 0, bits * 4, 1);
      let numero = 0;
      for (let bit = 0; bit < bits; bit++) if (data[(bit * 4 + 2) * 4]! > 128) numero += 2 ** bit;
      return numero ? (numero - 1) / fps : null;
    };
    const som = (analisador: AnalyserNode): number | null => {
      const onda = new Float32Array(analisador.fftSize);
      analisador.getFloatTimeDomainData(onda);
      const subidas = [...onda.keys()]
        .filter((i) => onda[i - 1]! < 0 && onda[i]! >= 0)
        .map((i) => i - onda[i]! / (onda[i]! - onda[i - 1]!));
      if (subidas.length < 3 || Math.max(...onda) < 0.02) return null;
      const hertz = (analisador.context.sampleRate * (subidas.length - 1)) / (subidas.at(-1)! - subidas[0]!);
      return (hertz - grave) / hertzPorSegundo;
    };
    window.lerPrevia = () => ({
      agulha: window.QTL.cursor(),
      imagem: imagem(),
      sons: Object.fromEntries(
        [...window.MIX.medidores].map(([id, { analisador }]) => [id, som(analisador)]),
      ),
    });
  }, CODIGO);
}

/** Every frame of the page, until `quantos` are read or playback stops. */
export function lerQuadros(pagina: Page, quantos: number): Promise<Leitura[]> {
  return esperar(
    `${quantos} frames of playback`,
    pagina.evaluate(async (total) => {
      const leituras: Leitura[] = [];
      do {
        await new Promise(requestAnimationFrame);
        leituras.push(window.lerPrevia());
      } while (leituras.length < total && window.PLAYER.tocando);
      return leituras;
    }, quantos),
    PRAZO_LONGO,
  );
}

/** Until the picture is the frame that names `tempo`, or one of the `vizinhos` on either side. */
export async function verQuadro(pagina: Page, tempo: number, vizinhos = 0): Promise<void> {
  await pagina.waitForFunction(
    ({ quadro, folga, fps }) =>
      Math.abs(Math.round((window.lerPrevia().imagem ?? -1) * fps) - quadro) <= folga,
    { quadro: Math.floor(tempo * FPS + 0.001), folga: vizinhos, fps: FPS },
  );
}

function tom(desde: number): string[] {
  const { grave, hertzPorSegundo } = CODIGO;
  const fase = `(${grave + hertzPorSegundo * desde}+${hertzPorSegundo / 2}*t)*t`;
  return ['-f', 'lavfi', '-i', `aevalsrc=0.4*sin(2*PI*${fase}):s=48000:d=${SEGUNDOS}`];
}
