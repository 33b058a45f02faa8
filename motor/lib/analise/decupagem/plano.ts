// Finds the pauses, false starts and filler sounds of a clip, and sets apart those that must stay.

import type { PlanoDeCortes, TrechoDoPlano } from '../../../../comum/api.ts';
import { falaDosOutros } from '../../../../comum/clipes.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { emComum, type Trecho } from '../../../../comum/projeto.ts';
import { intervalo } from '../palavras.ts';
import { foraDe, type ParteDoArquivo, partesDe, soma, type Vao } from './aprovados.ts';
import { frasesDe, norm } from './frases.ts';
import { LISTAS } from './idiomas.ts';
import { protecaoEm } from './protecao.ts';

export type ClipeMedido = ParteDoArquivo & {
  palavras?: readonly PalavraCronometrada[];
  /** In which they are said. */
  idioma?: string;
  /** Those that carry sound. */
  trechos?: readonly Trecho[];
  /** Where others are heard beside this file: while they speak, nobody pauses or begins again. */
  outros?: readonly Trecho[] | undefined;
};

type Achado = Omit<TrechoDoPlano, 'duracao'>;

// All in seconds.
const MENOR_PAUSA = 0.05;
const MENOR_MULETA = 0.12;
const EM_VOLTA_DA_MULETA = 0.02;
const ANTES_DA_FRASE = 0.03;

export function planoDeCortes({
  palavras = [],
  idioma = 'pt',
  trechos = [],
  outros = [],
  ...parte
}: ClipeMedido): PlanoDeCortes {
  const partes = partesDe(parte);
  // A sentence that was cut out repeats nothing.
  const ditas = palavras.filter((dita) => partes.some((uma) => contem(uma, (dita.de + dita.ate) / 2)));
  const respostas = falaDosOutros(outros, ditas);
  const recomecos = falsosComecos(ditas).filter(
    ({ de, ate }) => !respostas.some((trecho) => emComum(trecho, { inicio: de, fim: ate }) > 0),
  );
  const comSom = trechos.length ? [...trechos, ...outros] : [];
  const achados = [
    ...partes.flatMap((uma) => pausas(comSom, uma)),
    ...[...recomecos, ...muletas(ditas, idioma)].flatMap((achado) => noQueToca(achado, partes)),
  ].sort((a, b) => a.de - b.de);

  const itens: PlanoDeCortes['itens'] = [];
  const bloqueados: PlanoDeCortes['bloqueados'] = [];
  for (const achado of achados) {
    const de = arredondar(achado.de, 3);
    const ate = arredondar(achado.ate, 3);
    const trecho = { ...achado, de, ate, duracao: arredondar(ate - de, 3) };
    // A pause is measured silence, and what a false start says is said again.
    const protegidos = achado.tipo === 'muleta' ? protecaoEm(ditas, de, ate, idioma).slice(0, 3) : [];
    const lista = protegidos.map(({ palavra, motivo }) => `"${palavra}" (${motivo})`).join(', ');
    if (protegidos.length) bloqueados.push({ ...trecho, protegidos, motivo: `fica: contém ${lista}` });
    else itens.push({ ...trecho, id: `p${itens.length + 1}` });
  }

  const antes = arredondar(soma(partes), 3);
  // Measured by what is left, so that items that overlap count once.
  const depois = arredondar(soma(partes.flatMap((uma) => foraDe(itens, uma))), 3);
  return { itens, bloqueados, antes, removido: arredondar(antes - depois, 3), depois };
}

function contem({ de, ate }: Vao, t: number): boolean {
  return de <= t && t <= ate;
}

/** From where the first piece plays it to where the last one does. */
function noQueToca(achado: Achado, partes: readonly Vao[]): Achado[] {
  const tocadas = partes.filter(({ de, ate }) => Math.min(ate, achado.ate) > Math.max(de, achado.de));
  const [primeira, ultima] = [tocadas[0], tocadas.at(-1)];
  if (!primeira || !ultima) return [];
  return [{ ...achado, de: Math.max(primeira.de, achado.de), ate: Math.min(ultima.ate, achado.ate) }];
}

/** Without any stretch of sound nothing was measured, and nothing is called a pause. */
function pausas(trechos: readonly Trecho[], clipe: Vao): Achado[] {
  if (!trechos.length) return [];
  const comSom = trechos.map(({ inicio, fim }) => ({ de: inicio, ate: fim }));
  return foraDe(comSom, clipe)
    .filter(({ de, ate }) => intervalo(de, ate) > MENOR_PAUSA)
    .map(({ de, ate }) => ({
      tipo: 'pausa',
      de,
      ate,
      evidencia: null,
      motivo: `pausa de ${intervalo(de, ate).toFixed(1)} s`,
    }));
}

/** What the next phrase says again from its start: the first saying goes. */
function falsosComecos(palavras: readonly PalavraCronometrada[]): Achado[] {
  const frases = frasesDe(palavras);
  return frases.flatMap((frase, i): Achado[] => {
    const seguinte = frases[i + 1];
    const comeco = seguinte && comecosDe(frase).find((dita) => recomeca(dita, seguinte));
    if (!comeco) return [];
    const recomeco = seguinte[0]!.de;
    return [
      {
        tipo: 'falso-comeco',
        de: comeco[0]!.de - ANTES_DA_FRASE,
        ate: recomeco - ANTES_DA_FRASE,
        evidencia: textoDe(comeco),
        motivo: `a frase recomeça em ${recomeco.toFixed(1)} s — fica a versão completa`,
      },
    ];
  });
}

/**
 * The phrase, and what it says behind each comma: of somebody who runs on from one sentence into the next, both are written as
 * one. Single words behind a comma are often said again on purpose.
 */
function comecosDe(frase: readonly PalavraCronometrada[]): PalavraCronometrada[][] {
  const depoisDeSinal = frase.flatMap((_, k) => (/[,;:]$/.test(frase[k - 1]?.texto ?? '') ? k : []));
  return [[...frase], ...depoisDeSinal.map((k) => frase.slice(k))].filter(
    (dita, i) => normais(dita).length >= (i ? 3 : 2),
  );
}

function recomeca(dita: readonly PalavraCronometrada[], seguinte: readonly PalavraCronometrada[]): boolean {
  const repetida = normais(seguinte);
  return normais(dita).every((palavra, k) => palavra === repetida[k]);
}

const normais = (palavras: readonly PalavraCronometrada[]): string[] =>
  palavras.map(({ texto }) => norm(texto)).filter(Boolean);

function muletas(palavras: readonly PalavraCronometrada[], idioma: string): Achado[] {
  const sons = new Set(LISTAS[idioma]?.sons.split(' ').map(norm));
  return palavras
    .filter(({ texto, de, ate }) => sons.has(norm(texto)) && intervalo(de, ate) >= MENOR_MULETA)
    .map(({ texto, de, ate }) => ({
      tipo: 'muleta',
      de: de - EM_VOLTA_DA_MULETA,
      ate: ate + EM_VOLTA_DA_MULETA,
      evidencia: texto,
      motivo: 'som sem palavra',
    }));
}
