// What taking spans of time out of the timeline does to the cards that stand there.

import { ehLegenda, inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { MENOR_TRECHO, TOLERANCIA, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import { comDitas, comDuracao, ditasDe, queFicam } from './ditas.ts';
import { segundosDe } from './onde-se-fala.ts';
import { LEGIVEL, porTempos } from './tempo.ts';
import { textoSoCom } from './texto.ts';

/** A caption that came without times goes once less of its time is left: its words are likely to be gone. */
export const MENOR_PARTE = 1 / 4;

/** What remains of the card, which is changed in place. */
export function cartelaSemTrecho(cartela: Cartela, trecho: Trecho): Cartela | null {
  const { inicio, fim } = cartela;
  const [toda, segundos] = [inteira(cartela), segundosDe(cartela)];
  // Behind an end that gave way, it still has words.
  if (acabaAntes(toda.fim, trecho)) return cartela;
  const resta = semTrecho(cartela, trecho);
  porTempos(cartela, resta, semTrecho(toda, trecho));
  if (inicio >= trecho.fim - TOLERANCIA) return cartela;
  const semTempos = ehLegenda(cartela) && !ditasDe(cartela).length;
  const menor = semTempos ? Math.max(LEGIVEL, (fim - inicio) * MENOR_PARTE) : LEGIVEL;
  if (resta.fim - resta.inicio < menor - TOLERANCIA) return null;

  const naCartela = (t: number): number => arredondar(mapear(inicio + t, trecho) - cartela.inicio, 3);
  const antes = ditasDe(cartela);
  const ditas = antes.map((dita) => ({ ...dita, de: naCartela(dita.de), ate: naCartela(dita.ate) }));
  const fica = ({ de, ate }: PalavraCronometrada, i: number): boolean => {
    const dura = antes[i]!.ate - antes[i]!.de;
    return ate - de > Math.min(LEGIVEL, dura / 2) - TOLERANCIA;
  };
  const ficam = queFicam(ditas, fica, (dita, i) => !fica(dita, i));
  if (ditas.length && !ficam.includes(true)) return null;
  cartela.texto = textoSoCom(cartela.texto, ditas, ficam);
  // What was typed into the span stands beside it, for a moment.
  const restam = ditas.filter((_, i) => ficam[i]).map(comDuracao);
  // It begins with another second of its file. The rest of a clip that is no clip any more goes with the span.
  if (inicio > trecho.inicio - MENOR_TRECHO) {
    delete cartela._ouvidaAos;
    const segundo = segundos[ficam.indexOf(true)];
    if (segundo) cartela._ouvidaAos = arredondar(segundo.aos - restam[0]!.de, 2);
  }
  return Object.assign(cartela, ditas.length && comDitas(cartela, restam));
}

export function acabaAntes(fim: number, { inicio }: Trecho): boolean {
  return fim <= inicio + TOLERANCIA;
}

function semTrecho({ inicio, fim }: Trecho, trecho: Trecho): Trecho {
  return { inicio: mapear(inicio, trecho), fim: mapear(fim, trecho) };
}

/** Where a moment stands once the span is gone; those inside it all fall on its start. */
export function mapear(t: number, { inicio, fim }: Trecho): number {
  return arredondar(t <= inicio ? t : Math.max(inicio, t - (fim - inicio)), 3);
}
