// Gathers timed words into caption cards.

import type { CartelaDeFala } from '../api.ts';
import { arredondar } from '../numeros.ts';
import { acabaFrase, textoDe } from '../palavras.ts';
import { CARTELA_MINIMA } from '../projeto/itens.ts';
import type { PalavraCronometrada } from '../projeto/tipos.ts';
import { marcasDe } from './ditas.ts';
import { encadear, PAUSA_CURTA, PAUSA_DA_LEGENDA } from './encadear.ts';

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

/** Seconds for which the last word before a pause stays. */
const SOBRA = 0.25;
/** Seconds. A longer pause ends a line. */
const PAUSA_DE_FRASE = 0.6;

/** One to a few words of a sentence at a time. No card is made to last beyond `fimDoArquivo`. */
export function porPalavra(
  palavras: Palavras,
  { palavras: pedidas = 1, posicao = 'centro', tamanho = 1.05, ...resto }: OpcoesDeCartela,
  fimDoArquivo: number,
): CartelaDeFala[] {
  const quantas = Math.max(1, Math.floor(pedidas));
  const grupos = palavrasPorCartela(emOrdem(palavras), quantas);
  return encadear(
    grupos.map((grupo, i) => {
      const { ate } = grupo.at(-1)!;
      const limite = grupos[i + 1]?.[0]?.de ?? Math.max(ate, fimDoArquivo);
      return {
        ...cartela(grupo, Math.min(ate + SOBRA, limite), { ...resto, posicao, tamanho }),
        texto: textoDe(grupo).toUpperCase(),
        palavras: noTempoDaCartela(grupo),
        ...(quantas <= 2 && { ritmo: 'rajada' }),
      };
    }),
  );
}

/** So many words at a time, and never of two sentences, or from both sides of a long pause. */
export function palavrasPorCartela<P extends PalavraCronometrada>(
  palavras: readonly P[],
  quantas: number,
): P[][] {
  const frases = agrupar(
    palavras,
    (frase, palavra) => acabaFrase(textoDe(frase)) || pausa(frase, palavra) > PAUSA_DA_LEGENDA,
  );
  return frases.flatMap((frase) => semSobra(agrupar(frase, ({ length }) => length >= quantas)));
}

/** One short phrase at a time. */
export function emBloco(
  palavras: Palavras,
  { maxCaracteres = 30, posicao = 'baixo', tamanho = 0.62, ...resto }: OpcoesDeCartela,
): CartelaDeFala[] {
  const cabe = (linha: Palavras): boolean => textoDe(linha).length <= maxCaracteres;
  const frases = agrupar(
    emOrdem(palavras),
    (frase, palavra) => acabaFrase(textoDe(frase)) || pausa(frase, palavra) > PAUSA_DE_FRASE,
  );
  const grupos = frases.flatMap((frase) =>
    semSobra(
      agrupar(frase, (linha, palavra) => !cabe([...linha, palavra])),
      cabe,
    ),
  );
  return grupos.map((grupo) => ({
    ...cartela(grupo, grupo.at(-1)!.ate, { ...resto, posicao, tamanho }),
    _ditas: noTempoDaCartela(grupo),
  }));
}

/** The cards of one sentence: a single word left over for the last one gets another from the card before. */
export function semSobra<P extends PalavraCronometrada>(
  grupos: readonly P[][],
  cabe: (grupo: Palavras) => boolean = () => true,
): P[][] {
  const [antes, ultimo] = grupos.slice(-2);
  if (ultimo?.length !== 1 || !antes || antes.length < 3) return [...grupos];
  const [ficam, cheio] = [antes.slice(0, -1), [antes.at(-1)!, ...ultimo]];
  const seLe = cheio[0]!.de - ficam[0]!.de >= CARTELA_MINIMA;
  return seLe && pausa(antes, ultimo[0]!) <= PAUSA_CURTA && cabe(cheio)
    ? [...grupos.slice(0, -2), ficam, cheio]
    : [...grupos];
}

/** Recognition may put a word before the one that is said before it. */
function emOrdem(palavras: Palavras): PalavraCronometrada[] {
  let antes = 0;
  return palavras.map((palavra) => {
    antes = Math.max(antes, palavra.de);
    return palavra.de < antes ? { ...palavra, de: antes, ate: Math.max(antes, palavra.ate) } : palavra;
  });
}

/** Adds each word to the last group, unless that `termina` before it. */
function agrupar<P extends PalavraCronometrada>(
  palavras: readonly P[],
  termina: (grupo: Palavras, palavra: PalavraCronometrada) => boolean,
): P[][] {
  const grupos: P[][] = [];
  for (const palavra of palavras) {
    const atual = grupos.at(-1);
    if (atual && !termina(atual, palavra)) atual.push(palavra);
    else grupos.push([palavra]);
  }
  return grupos;
}

function noTempoDaCartela(grupo: Palavras): PalavraCronometrada[] {
  const inicio = grupo[0]!.de;
  return grupo.map(({ texto, de, ate, ...dita }) => ({
    texto: texto.trimEnd(),
    de: arredondar(de - inicio, 3),
    ate: arredondar(ate - inicio, 3),
    ouvida: texto.trimEnd(),
    ...marcasDe(dita),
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
