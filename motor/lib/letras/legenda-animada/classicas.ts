// Captions whose spoken word lights up inside the card: each word has its image of the whole card, which
// lies over the film while the word is spoken.

import {
  colocarLegenda,
  comecosDeLinha,
  ENTRADAS_DA_CARTELA,
  type EstiloClassico,
  efeito,
} from '../../../../comum/legendas.ts';
import { GRAUS_MAX, moverDe } from '../sfx-legenda.ts';
import type { Camada } from './camadas.ts';
import { desenharCartela, type PedidoDeCartela, reducaoDaCartela } from './imagem.ts';
import type { Legenda } from './legenda.ts';
import { centrada, inclinar, vezes } from './pecas.ts';

export async function camadasClassicas(legenda: Legenda, estilo: EstiloClassico): Promise<Camada[]> {
  const { textos, janelas, inicio, fim, fonte } = legenda;
  const reducao = await reducaoDaCartela(legenda, estilo, fonte);
  const comecos = comecosDeLinha(legenda.cartela);
  const todas = { textos, ...(comecos.length && { comecos }) };
  const momentos = janelas.map(({ de, ate }, i): Momento => {
    const mostradas = estilo.umaPorVez ? { textos: [textos[i]!], ativa: 0 } : { ...todas, ativa: i };
    // The last word stays lit as long as the card is there.
    return { ...mostradas, de, ate: i === janelas.length - 1 ? fim : ate };
  });
  const ateFalar = { ...todas, ativa: null, de: inicio, ate: Math.min(fim, momentos[0]?.de ?? fim) };
  return Promise.all(
    (estilo.umaPorVez ? momentos : [ateFalar, ...momentos])
      .filter(({ de, ate }) => ate > de)
      .map((momento) => camadaDoMomento(momento, reducao, legenda, estilo)),
  );
}

type Momento = Pick<PedidoDeCartela, 'textos' | 'comecos' | 'ativa'> & { de: number; ate: number };

async function camadaDoMomento(
  { de, ate, ...mostradas }: Momento,
  reducao: number,
  legenda: Legenda,
  estilo: EstiloClassico,
): Promise<Camada> {
  const { cartela, cor, corAtiva, fonte, L, A } = legenda;
  const pedido = { ...mostradas, estilo, L, tamanho: cartela.tamanho, reducao, cor, corAtiva };
  const imagem = await desenharCartela(pedido, fonte);
  const { largura, altura } = imagem;
  const canto = colocarLegenda(imagem, legenda, cartela);
  const lugar = { cx: canto.x + largura / 2, cy: canto.y + altura / 2, de, ate };
  if (mostradas.ativa === null) return centrada(lugar, imagem);

  const { sfx } = cartela;
  const movimento = (sfx !== 'nenhum' && efeito(sfx)) || ENTRADAS_DA_CARTELA[estilo.entrada];
  const camada = centrada(lugar, imagem);
  const repouso = { px: camada.x, py: camada.y, CL: largura, CA: altura, A, de };
  const { x, y, giro, zoom } = moverDe(movimento, repouso);
  return {
    ...camada,
    x,
    y,
    ...(giro && inclinar(imagem, GRAUS_MAX.get(sfx) ?? 0, giro)),
    ...(zoom && { escala: vezes(zoom) }),
  };
}
