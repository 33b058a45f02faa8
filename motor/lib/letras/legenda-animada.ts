// Captions that light up word by word, laid over the film as small images. Preparing a card draws its
// images and may take time; do it for all cards at once, so that they share the runs of ffmpeg. Mounting
// it is plain text, in the order of the project.

import { estiloDaLegenda, estiloDeReserva } from '../../../comum/legendas.ts';
import type { Cartela } from '../../../comum/projeto/tipos.ts';
import {
  type Caixa,
  type Camada,
  caixaDasCamadas,
  type Montagem,
  montarCamadas,
  type Palco,
  temQuadro,
} from './legenda-animada/camadas.ts';
import { camadasClassicas } from './legenda-animada/classicas.ts';
import { lerLegenda, type Quadro } from './legenda-animada/legenda.ts';
import { camadasPorPalavra } from './legenda-animada/motion.ts';

export { ESTILOS } from '../../../comum/legendas.ts';
export type { Caixa } from './legenda-animada/camadas.ts';

export type CartelaPreparada = {
  camadas: Camada[];
  fps: number;
  /** The part of the frame that the card touches, its movements included. */
  caixa: Caixa;
};

/** Null for a card that has nothing to show. */
export async function prepararCartela(cartela: Cartela, quadro: Quadro): Promise<CartelaPreparada | null> {
  const legenda = await lerLegenda(cartela, quadro);
  if (!legenda) return null;
  const estilo = estiloDaLegenda(cartela.animacao);
  const classico = 'motor' in estilo ? estiloDeReserva(estilo) : estilo;
  const porPalavra = 'motor' in estilo ? await camadasPorPalavra(legenda, estilo) : null;
  const camadas = (porPalavra ?? (await camadasClassicas(legenda, classico))).filter((camada) =>
    temQuadro(camada, quadro.fps),
  );
  if (!camadas.length) return null;
  return { camadas, fps: quadro.fps, caixa: caixaDasCamadas(camadas, quadro) };
}

/** The lines that lay a prepared card over the stage, and the label of the result. */
export function montarCartela({ camadas, fps }: CartelaPreparada, palco: Palco): Montagem {
  return montarCamadas(camadas, fps, palco);
}

export async function camadasDaCartela(
  cartela: Cartela,
  { L, A, fps, ...palco }: Quadro & Palco,
): Promise<Montagem | null> {
  const preparada = await prepararCartela(cartela, { L, A, fps });
  return preparada && montarCartela(preparada, palco);
}
