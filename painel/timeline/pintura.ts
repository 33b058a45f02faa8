// One paint of the timeline, whole and from scratch: each step lies over the ones before it.

import type { TipoDeTrilha } from '../../comum/projeto.ts';
import { CORES } from './cores.ts';
import { TL } from './estado.ts';
import { seguirFechamento } from './fechamento.ts';
import { type Linha, linhas } from './geometria.ts';
import { TELA } from './medidas.ts';
import { buscarFaltas, recomecarFaltas } from './miniaturas.ts';
import { pintarAgulha } from './pintura/agulha.ts';
import { pintarDestaque, pintarDestino } from './pintura/alvos.ts';
import { pintarCartelas } from './pintura/cartelas.ts';
import { pintarClipes } from './pintura/clipes.ts';
import type { Pincel } from './pintura/pincel.ts';
import { pintarGrade, pintarRegua } from './pintura/regua.ts';
import { pintarEnvelope, pintarValorDoNo } from './pintura/tracos.ts';
import { pintarVaosFechando } from './pintura/vaos.ts';
import { pintarVisaoGeral } from './pintura/visao-geral.ts';
import { mostraVolume } from './tracos.ts';

const FUNDOS: Record<TipoDeTrilha, keyof typeof CORES> = {
  video: 'fundo',
  audio: 'fundoAudio',
  texto: 'fundoTexto',
};

/** For the scheduler alone; everybody else asks it for a paint. */
export function pintar(p: Pincel): void {
  // Rows wholly under the ruler or below the canvas are dropped once here, so the loops below
  // share one list.
  const aVista = linhas().filter(({ topo, altura }) => topo + altura > TL.alturaRegua && topo < TELA.altura);
  p.clearRect(0, 0, TELA.largura, TELA.altura);
  p.textBaseline = 'middle';
  // Must come before the clips, which note their missing thumbnails while they are painted;
  // buscarFaltas then requests from this paint's list alone.
  recomecarFaltas();

  // One loop per layer, not one per row: the grid has to lie over all the backgrounds and yet
  // under the clips.
  for (const linha of aVista) pintarFundo(p, linha);
  pintarGrade(p);
  for (const linha of aVista) (linha.trilha.tipo === 'texto' ? pintarCartelas : pintarClipes)(p, linha);
  for (const linha of aVista) if (mostraVolume(linha.trilha)) pintarEnvelope(p, linha);
  // A pass of its own, after the volume lines, so that a neighbouring row can't paint over a
  // node's value.
  for (const linha of aVista) pintarValorDoNo(p, linha);
  pintarVaosFechando(p);
  // Rows scrolled partly under the ruler are still painted at full height, so the ruler has to
  // come after them.
  pintarRegua(p);
  pintarDestino(p);
  pintarDestaque(p);
  pintarAgulha(p);
  pintarVisaoGeral(p);

  buscarFaltas();
  seguirFechamento();
  TL.aoEscala?.(TL.escala);
}

/**
 * The separator takes the row's own last pixel: with topo 40.4 and altura 30 the fill covers 40 to
 * 70 and the line sits at 69. A track type without an entry in FUNDOS gets the video background.
 */
function pintarFundo(p: Pincel, { trilha, topo, altura }: Linha): void {
  const y = Math.round(topo);
  p.fillStyle = CORES[FUNDOS[trilha.tipo] ?? 'fundo'];
  p.fillRect(0, y, TELA.largura, altura);
  p.fillStyle = CORES.linha;
  p.fillRect(0, y + altura - 1, TELA.largura, 1);
}
