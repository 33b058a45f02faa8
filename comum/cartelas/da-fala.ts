// Gathers timed words into caption cards.

import type { CartelaDeFala } from '../api.ts';
import { arredondar } from '../numeros.ts';
import { acabaFrase, textoDe } from '../palavras.ts';
import type { PalavraCronometrada } from '../projeto/tipos.ts';

export type OpcoesDeCartela = {
  /** How many stand on a dynamic card. */
  palavras?: number | undefined;
  /** Characters of a line. */
  maxCaracteres?: number | undefined;
  posicao?: string | undefined;
  tamanho?: number | undefined;
  cor?: string | undefined;
  estilo?: string | undefined;
};

type Palavras = readonly PalavraCronometrada[];

/** Seconds. Across a shorter pause a dynamic card waits for the next word, so that the screen is never empty. */
const PAUSA_DA_LEGENDA = 1.5;
/** How long the last word before a pause stays. */
const SOBRA = 0.25;
/** A longer pause ends a line. */
const PAUSA_DE_FRASE = 0.6;

/** One to a few words at a time. No card is made to last beyond `fimDoArquivo`. */
export function porPalavra(
  palavras: Palavras,
  { palavras: pedidas = 1, posicao = 'centro', tamanho = 1.05, ...resto }: OpcoesDeCartela,
  fimDoArquivo: number,
): CartelaDeFala[] {
  const quantas = Math.max(1, Math.floor(pedidas));
  const grupos = agrupar(
    palavras,
    (grupo, palavra) =>
      // Of words heard at one instant only the last would ever be seen alone.
      arredondar(palavra.de, 2) > arredondar(grupo[0]!.de, 2) &&
      (grupo.length >= quantas || pausa(grupo, palavra) > PAUSA_DA_LEGENDA),
  );
  return grupos.map((grupo, i) => {
    const { ate } = grupo.at(-1)!;
    const proxima = grupos[i + 1]?.[0];
    const sozinha = Math.max(ate, Math.min(ate + SOBRA, fimDoArquivo));
    const espera = proxima && pausa(grupo, proxima) <= PAUSA_DA_LEGENDA;
    return {
      ...cartela(grupo, espera ? proxima.de : sozinha, { ...resto, posicao, tamanho }),
      texto: textoDe(grupo).toUpperCase(),
      palavras: noTempoDaCartela(grupo),
      ...(quantas <= 2 && grupo.length <= 2 && { ritmo: 'rajada' }),
    };
  });
}

/** One short phrase at a time. */
export function emBloco(
  palavras: Palavras,
  { maxCaracteres = 30, posicao = 'baixo', tamanho = 0.62, ...resto }: OpcoesDeCartela,
): CartelaDeFala[] {
  const grupos = agrupar(
    palavras,
    (grupo, palavra) =>
      pausa(grupo, palavra) > PAUSA_DE_FRASE ||
      textoDe([...grupo, palavra]).length > maxCaracteres ||
      (grupo.length > 1 && acabaFrase(textoDe(grupo))),
  );
  return grupos.map((grupo) => ({
    ...cartela(grupo, grupo.at(-1)!.ate, { ...resto, posicao, tamanho }),
    _ditas: noTempoDaCartela(grupo),
  }));
}

/** Adds each word to the last group, unless that `termina` before it. */
function agrupar(
  palavras: Palavras,
  termina: (grupo: Palavras, palavra: PalavraCronometrada) => boolean,
): PalavraCronometrada[][] {
  const grupos: PalavraCronometrada[][] = [];
  for (const palavra of palavras) {
    const atual = grupos.at(-1);
    if (atual && !termina(atual, palavra)) atual.push(palavra);
    else grupos.push([palavra]);
  }
  return grupos;
}

function noTempoDaCartela(grupo: Palavras): PalavraCronometrada[] {
  const inicio = grupo[0]!.de;
  return grupo.map(({ texto, de, ate }) => ({
    ...{ texto: texto.trimEnd(), de: arredondar(de - inicio, 3), ate: arredondar(ate - inicio, 3) },
  }));
}

function pausa(grupo: Palavras, proxima: PalavraCronometrada): number {
  // Sums of thousandths miss their round value by less.
  return arredondar(proxima.de - grupo.at(-1)!.ate, 3);
}

function cartela(
  grupo: Palavras,
  fim: number,
  {
    posicao,
    tamanho,
    cor = '#FFFFFF',
    estilo = 'contorno',
  }: OpcoesDeCartela & { posicao: string; tamanho: number },
): CartelaDeFala {
  const lugar = { inicio: arredondar(grupo[0]!.de, 2), fim: arredondar(fim, 2) };
  return { texto: textoDe(grupo), ...lugar, posicao, tamanho, cor, estilo, animacao: 'nenhuma' };
}
