// Lays the transform handles over the clip on the stage while it is selected.

import { selecionados } from '../../app/selecao.ts';
import { elemento } from '../../elementos.ts';
import type { Ponto } from '../../kit/medidas.ts';
import type { ClipeAchado } from '../cena.ts';
import { camadaEm, clipeEm } from '../clipes.ts';
import { tempoNoClipe, transformaEm } from '../efeitos/chaves.ts';
import { tempoDoPreview } from '../estado.ts';
import { quadroNaTela, tamanhoDoPalco } from '../quadro.ts';
import { lugarDoGiro, molduraDe } from './geometria.ts';

/** The clip on show, by itself or as the layer over the film, if it is selected: any other has nothing to frame. */
export function clipeDoGizmo(): ClipeAchado | null {
  const escolhidos = selecionados().map(({ clipe }) => clipe);
  if (!escolhidos.length) return null;
  const t = tempoDoPreview();
  const seFor = (visto: ClipeAchado | null) => (visto && escolhidos.includes(visto.c) ? visto : null);
  return seFor(clipeEm(t)) ?? seFor(camadaEm(t));
}

/** Runs on every frame of playback, and therefore reads nothing from the page's layout. */
export function atualizarGizmo(): void {
  const [gizmo, giro] = [elemento('gizmo'), elemento('giro')];
  const clipe = clipeDoGizmo()?.c;
  for (const parte of [gizmo, giro]) parte.toggleAttribute('hidden', !clipe);
  if (!clipe) return;
  const transformacao = transformaEm(clipe, tempoNoClipe(clipe, tempoDoPreview()));
  const moldura = molduraDe(clipe, transformacao, quadroNaTela());
  // The rectangle is sized and not scaled, so that its handles and its line keep their own size.
  gizmo.style.width = `${moldura.largura}px`;
  gizmo.style.height = `${moldura.altura}px`;
  gizmo.style.transform = `${deslocar(moldura.centro)} rotate(${moldura.rotacao}deg)`;
  giro.style.transform = deslocar(lugarDoGiro(moldura, tamanhoDoPalco()));
}

const deslocar = ({ x, y }: Ponto): string => `translate(${x}px, ${y}px)`;
