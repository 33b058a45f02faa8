// When each scene of a narrated video starts, in how many shots it is shown, and which stretch of a file fills one.

import { FRESTA } from '../../../comum/limites.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { planosDaCena } from '../../../motor/lib/agente/tema-video.ts';

/** A picture's place on the timeline; `cena` and `ordem` count from 0. */
export type Plano = { cena: number; ordem: number; inicio: number; fim: number };

export type Trecho = { entrada: number; saida: number; velocidade: number };

/** Seconds of silence between the narrations of two scenes. */
const FOLGA_CENA = 0.25;
/** The picture goes on for so long after the last word, which would otherwise end abruptly. */
const CAUDA = 0.6;
const MENOR_VELOCIDADE = 0.25;

/** Where each scene starts, from how long its narration is, and where the video ends. */
export function temposDasCenas(falas: readonly number[]): { inicios: number[]; total: number } {
  const inicios: number[] = [];
  let fim = -FOLGA_CENA;
  for (const duracao of falas) {
    const inicio = arredondar(fim + FOLGA_CENA, 3);
    inicios.push(inicio);
    fim = inicio + duracao;
  }
  return { inicios, total: arredondar(fim + CAUDA, 3) };
}

/** Each scene is shown until the next one starts, in shots of about `porPlano` seconds. */
export function planosDoVideo(inicios: readonly number[], total: number, porPlano: number): Plano[] {
  return inicios.flatMap((inicio, cena) => {
    const duracao = (inicios[cena + 1] ?? total) - inicio;
    const quantos = planosDaCena(duracao, porPlano);
    const corte = (ordem: number): number => arredondar(inicio + (duracao * ordem) / quantos, 3);
    return Array.from({ length: quantos }, (_, ordem) => ({
      cena,
      ordem,
      inicio: corte(ordem),
      fim: corte(ordem + 1),
    }));
  });
}

/** Two videos on one topic don't open on the same frame. A file that is too short is slowed to fill the shot. */
export function trechoDoArquivo(
  { cena, ordem, inicio, fim }: Plano,
  duracao: number,
  semente: number,
): Trecho {
  const pedido = fim - inicio;
  const parte = ((semente + 7 * cena + 3 * ordem) % 1000) / 1000;
  const entrada = duracao > pedido + 0.5 ? arredondar(parte * (duracao - pedido - 0.2), 3) : 0;
  const saida = arredondar(Math.min(duracao, entrada + pedido), 3);
  const usados = saida - entrada;
  const cobre = usados >= pedido - FRESTA;
  const velocidade = cobre ? 1 : Math.max(MENOR_VELOCIDADE, arredondar(usados / pedido, 3));
  return { entrada, saida, velocidade };
}
