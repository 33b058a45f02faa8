// Shows the timeline at a moment: picture, sounds, meters and effects. Every edit, seek, skim and frame
// of playback comes through here.

import { FRESTA } from '../../comum/limites.ts';
import { TL } from '../timeline/estado.ts';
import { clipeEm } from './clipes.ts';
import { pintarEfeitos } from './efeitos.ts';
import { ESPIA, PLAYER } from './estado.ts';
import { calarPreparosLongeDe } from './fontes.ts';
import { mostrarImagem } from './imagem.ts';
import { atualizarMedidores } from './medidores.ts';
import { fontePronta } from './proxies.ts';
import { elegerLider } from './relogio.ts';
import { prepararReserva } from './reserva.ts';
import { sincronizarAudios } from './sons.ts';

/** Ends a skim. Media play only while the transport runs forward, whatever `tocando` asks. */
export function irPara(t: number, tocando = PLAYER.tocando): void {
  esquecerEspiada();
  const roda = tocando && PLAYER.tocando && PLAYER.taxa > 0;
  // A frame that falls between two clips which all but touch would empty the element for nothing.
  const achado = clipeEm(t) ?? (roda ? clipeEm(t + FRESTA) : null);
  const imagem = mostrarImagem(achado, t, roda);
  const sons = sincronizarAudios(t, roda);
  elegerLider(imagem ? [imagem, ...sons] : sons, t);
  prepararReserva(t, roda);
  calarPreparosLongeDe(t);
  atualizarMedidores();
  pintarEfeitos(achado?.c ?? null);
}

/** For what arrives late, such as a source or a frame: shows the same moment again, a skimmed one too. */
export function mostrarDeNovo(): void {
  // The play loop is about to, and with a fresher needle.
  if (PLAYER.tocando) return;
  if (ESPIA.t === null) irPara(TL.cursor);
  else mostrarEspiada(ESPIA.t);
}

/** After the project changed: a stopped preview shows what lies under the needle now. */
export function acompanharEdicao(): void {
  if (!PLAYER.tocando) irPara(TL.cursor);
}

/** Shows the picture under the pointer, without moving needle or sounds; null when the pointer has left. */
export function espiar(t: number | null): void {
  if (t === null) {
    if (ESPIA.t !== null) irPara(TL.cursor);
    return;
  }
  if (PLAYER.tocando) return;
  ESPIA.t = t;
  ESPIA.quadro ??= requestAnimationFrame(() => {
    ESPIA.quadro = null;
    mostrarDeNovo();
  });
}

function mostrarEspiada(t: number): void {
  const achado = clipeEm(t);
  // Passing over a clip is no reason to hurry its proxy.
  if (achado && !fontePronta(achado.c.caminho)) return;
  if (achado) mostrarImagem(achado, t, false);
  pintarEfeitos(achado?.c ?? null);
}

function esquecerEspiada(): void {
  if (ESPIA.quadro !== null) cancelAnimationFrame(ESPIA.quadro);
  ESPIA.t = ESPIA.quadro = null;
}
