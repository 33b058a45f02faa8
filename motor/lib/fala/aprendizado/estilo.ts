// How the person likes their captions, measured on the cards that they export.

import type { RespostaAprendizado } from '../../../../comum/api.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { palavrasDe } from '../../../../comum/palavras.ts';
import { escrito, type Registro } from '../../../../comum/registro.ts';
import { type Aprendizado, type Contagens, contar } from './estado.ts';

/** What each new set of cards weighs: the taste of today counts more than that of three months ago. */
const NOVIDADE = 0.25;

export function aprenderEstilo({ estilo }: Aprendizado, cartelas: readonly Registro[]): void {
  if (cartelas.length === 0) return;
  const novidade = estilo.amostras === 0 ? 1 : NOVIDADE;
  const media = (medida: (cartela: Registro) => number) =>
    cartelas.reduce((soma, cartela) => soma + medida(cartela), 0) / cartelas.length;
  const palavras = media(({ texto }) => palavrasDe(escrito(texto)).length || 1);
  const duracao = media(({ inicio, fim }) => numero(fim) - numero(inicio));
  estilo.palavrasPorCartela = entre(estilo.palavrasPorCartela, palavras, novidade);
  estilo.duracaoMedia = entre(estilo.duracaoMedia, duracao, novidade);
  estilo.amostras++;
  for (const cartela of cartelas) {
    const tamanho = numero(cartela.tamanho);
    const [posicao, desenho, fonte] = [cartela.posicao, cartela.estilo, cartela.fonte].map(escrito);
    if (posicao) contar(estilo.posicao, posicao);
    if (desenho) contar(estilo.estilo, desenho);
    if (tamanho) estilo.tamanho = estilo.tamanho ? entre(estilo.tamanho, tamanho, NOVIDADE) : tamanho;
    if (fonte) estilo.fonte = fonte;
  }
}

/** Null until there are cards to tell it from. */
export function estiloSugerido({ estilo }: Aprendizado): RespostaAprendizado['estilo'] {
  if (estilo.amostras === 0) return null;
  return {
    palavrasPorCartela: Math.max(1, arredondar(estilo.palavrasPorCartela || 3)),
    duracaoMedia: arredondar(estilo.duracaoMedia || 1.6, 2),
    posicao: maisVista(estilo.posicao) ?? 'centro',
    estilo: maisVista(estilo.estilo) ?? 'contorno',
    tamanho: arredondar(estilo.tamanho || 1, 2),
    fonte: estilo.fonte ?? '',
    amostras: estilo.amostras,
  };
}

function entre(antes: number, agora: number, peso: number): number {
  return antes * (1 - peso) + agora * peso;
}

/** Of equals the one that was seen first. */
function maisVista(vezes: Contagens): string | undefined {
  return [...vezes].sort(([, a], [, b]) => b - a)[0]?.[0];
}
