// The still frame that fills the stage while a clip's light copy is being made. The copy takes seconds, a
// frame a moment.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { endereco } from '../app/motor.ts';
import { elemento } from '../elementos.ts';
import type { ClipeAchado } from './cena.ts';
import { PLAYER } from './estado.ts';
import { descartarMidia } from './fontes.ts';
import { pontoDoQuadro } from './relogio.ts';

/** `v` is the file's version once it was written anew: without it the browser would show the older picture. */
type Pedido = { arquivo: string; ponto: number; v?: string | undefined };

/** Pixels: that of a wide stage. */
const LARGURA = 960;
/** Milliseconds after which the browser counts as unable to find the frame: longer than a busy machine needs. */
const PACIENCIA = 15_000;

/** What the stage is to show; null while no clip waits. */
let pedido: Pedido | null = null;
let buscando = false;
/** Holds the file itself, for the next frame of the same one. */
let leitor: HTMLVideoElement | undefined;

/** During playback a file's first frame has to do. */
export function mostrarQuadroParado(achado: ClipeAchado, tocando: boolean): void {
  const arquivo = achado.c.caminho;
  const ponto = pontoDoQuadro(achado);
  const v = PLAYER.regravados.get(arquivo);
  if (pedido?.arquivo === arquivo && pedido.v === v && (tocando || pedido.ponto === ponto)) return;
  tirarQuadroParado(arquivo);
  pedido = { arquivo, ponto, v };
  if (!buscando) void buscar();
}

/** `menos` is the file whose frame may stay. */
export function tirarQuadroParado(menos?: string): void {
  if (!pedido || pedido.arquivo === menos) return;
  pedido = null;
  if (!buscando) descartarMidia(leitor);
  pintar('');
}

/** One at a time: a drag of the playhead asks for dozens. */
async function buscar(): Promise<void> {
  buscando = true;
  for (let feito: Pedido | null = null; pedido && pedido !== feito; ) {
    feito = pedido;
    // Without either the stage stays black, as it does for a file that can't be read.
    const foto = (await doNavegador(feito)) ?? (await doMotor(feito));
    if (foto && pedido?.arquivo === feito.arquivo) pintar(foto);
  }
  buscando = false;
  if (!pedido) descartarMidia(leitor);
}

/** Far quicker than the engine, which has to start programs, but only for the formats that browsers know. */
async function doNavegador({ arquivo, ponto, v }: Pedido): Promise<string | null> {
  if (RE_IMAGEM.test(arquivo)) return null;
  leitor ??= Object.assign(document.createElement('video'), { muted: true, preload: 'auto' });
  const video = leitor;
  const src = endereco('/api/video', { f: arquivo, ...(v && { v }) });
  const chegou = new Promise<boolean>((resolver) => {
    video.onseeked = () => resolver(true);
    video.onerror = () => resolver(false);
    setTimeout(() => resolver(false), PACIENCIA);
  });
  if (video.getAttribute('src') !== src) video.src = src;
  video.currentTime = ponto;
  if (!(await chegou) || !video.videoWidth) return null;
  const width = Math.min(LARGURA, video.videoWidth);
  const height = Math.round((width * video.videoHeight) / video.videoWidth);
  const tela = Object.assign(document.createElement('canvas'), { width, height });
  tela.getContext('2d')?.drawImage(video, 0, 0, width, height);
  return tela.toDataURL('image/jpeg');
}

async function doMotor({ arquivo, ponto, v }: Pedido): Promise<string | null> {
  const src = endereco('/api/capa/quadro', {
    f: arquivo,
    t: Math.floor(10 * ponto) / 10,
    w: LARGURA,
    ...(v && { v }),
  });
  return Object.assign(new Image(), { src })
    .decode()
    .then(
      () => src,
      () => null,
    );
}

function pintar(foto: string): void {
  const { style, classList } = elemento('palco-vazio');
  style.backgroundImage = foto && `url("${foto}")`;
  classList.toggle('com-quadro', foto !== '');
}
