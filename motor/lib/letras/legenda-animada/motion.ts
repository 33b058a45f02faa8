// Captions whose every word is an image of its own: it can grow, turn or fall without pushing its
// neighbours. Needs FFmpeg's text filter and a font.

import type { EstiloPorPalavra } from '../../../../comum/legendas.ts';
import { desenhador } from '../desenhador.ts';
import type { Camada } from './camadas.ts';
import { reducaoDaCartela } from './imagem.ts';
import type { Legenda } from './legenda.ts';
import { type Cena, criarCena, distribuir, type PalavraEmCena } from './motion/cena.ts';
import { pecasDaEntrada } from './motion/entradas.ts';
import { desenharImagem, type ImagemDePalavra, type PedidoDeImagem } from './motion/imagens.ts';
import { centrada } from './pecas.ts';

/** Null on a machine that can't draw single words. */
export async function camadasPorPalavra(
  legenda: Legenda,
  estilo: EstiloPorPalavra,
): Promise<Camada[] | null> {
  const { fonte, textos } = legenda;
  if (!fonte || (await desenhador(fonte.arquivo)).nome !== 'ffmpeg') return null;
  // By the resting words, which alone make the lines: a lit one grows beyond its place.
  const reducao = await reducaoDaCartela(legenda, { escala: 1 }, fonte);
  const cena = criarCena(legenda, estilo, fonte, reducao);
  const pecas = textos.map((texto) => pecasDaEntrada(estilo.entrada, texto, cena));
  // All at once: images that are asked for together are drawn together.
  const [paradas, ...imagens] = await Promise.all([
    desenhar(textos.map((texto) => cena.parada(texto))),
    ...pecas.map((daPalavra) => desenhar(daPalavra.map(({ pedido }) => pedido))),
  ]);
  const palavras = distribuir(cena, paradas);
  const faladas = palavras.flatMap((palavra) => {
    const todas = imagens[palavra.indice]!;
    return pecas[palavra.indice]!.map(({ camada }, i) => camada(todas[i]!, palavra, todas));
  });
  return [...palavras.map((palavra) => emRepouso(palavra, cena)), ...faladas];
}

const desenhar = (pedidos: readonly PedidoDeImagem[]): Promise<ImagemDePalavra[]> =>
  Promise.all(pedidos.map(desenharImagem));

/** The word while others are spoken. It hides behind its lit self, which may be smaller at first. */
function emRepouso(palavra: PalavraEmCena, { estilo, inicio, fim }: Cena): Camada {
  const { de, ate, parada } = palavra;
  const sempre = centrada(palavra, parada, { de: inicio, ate: fim });
  if (estilo.acumula || estilo.entrada === 'cascata') return { ...sempre, de: ate };
  // Painted over bit by bit.
  if (estilo.entrada === 'preencher') return sempre;
  return { ...sempre, exceto: { de, ate } };
}
