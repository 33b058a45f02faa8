// Scores a stretch against the rest of its own talk: dense, loud, fluent, and with a hook at its start.

import { chave } from '../../../../comum/a-traduzir.ts';
import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import type { Candidato } from './candidatos.ts';
import { type Curva, niveisEntre } from './energia.ts';
import { ganchoEm } from './gancho.ts';
import type { Sentenca } from './sentencas.ts';

/** A whole talk, with what is usual in it. */
export type Fala = {
  palavras: readonly PalavraCronometrada[];
  curva: Curva;
  /** LUFS of its quiet and of its loud speech. */
  p10: number;
  p90: number;
  /** Words a second. */
  densidadeMediana: number;
};

export type Nota = { pontos: number; motivos: string[] };

/** From 0 to 1, and what there is to say about it. */
type Parte = { valor: number; motivo: string | null };

const PARTES: readonly [peso: number, medir: (candidato: Candidato, fala: Fala) => Parte][] = [
  [40, densidade],
  [30, energia],
  [20, gancho],
  [10, fluencia],
];

const POR_PONTA_SOLTA = 8;
/** A part above this is worth a mention. */
const NOTAVEL = 0.6;
/** Seconds in which a viewer decides to stay. */
const ABERTURA = 3;
/** Seconds of a pause that leaves no points for fluency. */
const AR_MORTO = 1.5;

export function medirFala(
  palavras: readonly PalavraCronometrada[],
  sentencas: readonly Sentenca[],
  curva: Curva,
): Fala {
  // Only where somebody speaks: against the silences, all speech would be loud.
  const niveis = palavras.flatMap(({ de, ate }) => niveisEntre(curva, de, ate));
  const densidades = sentencas.map(({ de, ate, palavras }) => palavras.length / Math.max(0.4, ate - de));
  return {
    palavras,
    curva,
    p10: percentil(niveis, 0.1),
    p90: percentil(niveis, 0.9),
    densidadeMediana: percentil(densidades, 0.5),
  };
}

export function pontuar(candidato: Candidato, fala: Fala): Nota {
  let soma = 0;
  const motivos: string[] = [];
  for (const [peso, medir] of PARTES) {
    const { valor, motivo } = medir(candidato, fala);
    soma += peso * valor;
    if (motivo) motivos.push(motivo);
  }
  if (candidato.pontasSoltas) motivos.push(chave('corte por palavra (não coincide com o fim de uma frase)'));
  return { pontos: Math.max(0, Math.round(soma) - POR_PONTA_SOLTA * candidato.pontasSoltas), motivos };
}

function percentil(valores: readonly number[], p: number): number {
  return Float64Array.from(valores).sort()[Math.floor(p * (valores.length - 1))] ?? 0;
}

function densidade({ de, ate, primeira, ultima }: Candidato, { densidadeMediana }: Fala): Parte {
  const porSegundo = (ultima - primeira + 1) / (ate - de);
  const valor = limitar(porSegundo / (2 * densidadeMediana || 1), 0, 1);
  return {
    valor,
    motivo:
      valor > NOTAVEL ? chave('fala densa ({n} palavras/s)').replace('{n}', porSegundo.toFixed(1)) : null,
  };
}

function energia({ de, ate }: Candidato, { curva, p10, p90 }: Fala): Parte {
  const niveis = niveisEntre(curva, de, ate);
  const media = niveis.length ? niveis.reduce((soma, nivel) => soma + nivel) / niveis.length : p10;
  const valor = limitar((media - p10) / (p90 - p10 || 1), 0, 1);
  return { valor, motivo: valor > NOTAVEL ? chave('energia de voz alta') : null };
}

function gancho({ de, primeira, ultima, fimDaAbertura }: Candidato, { palavras }: Fala): Parte {
  for (let i = primeira; i <= fimDaAbertura; i++)
    if (/[?？]/.test(palavras[i]!.texto)) return { valor: 1, motivo: chave('abre com pergunta') };
  let depois = primeira;
  while (depois <= ultima && palavras[depois]!.de < de + ABERTURA) depois++;
  const motivo = ganchoEm(textoDe(palavras.slice(primeira, depois)));
  return { valor: motivo ? 1 : 0, motivo };
}

function fluencia({ primeira, ultima }: Candidato, { palavras }: Fala): Parte {
  let maior = 0;
  for (let i = primeira; i < ultima; i++) maior = Math.max(maior, palavras[i + 1]!.de - palavras[i]!.ate);
  const pausa = arredondar(maior, 6);
  if (pausa > AR_MORTO)
    return { valor: 0, motivo: chave('ar morto de {n} s desconta').replace('{n}', pausa.toFixed(1)) };
  return { valor: 1 - pausa / AR_MORTO, motivo: null };
}
