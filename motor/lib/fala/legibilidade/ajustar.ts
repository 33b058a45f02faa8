// Mends a list of cards until they can be read: what holds too much is split, what passes too quickly
// gets time from the pauses around it or joins a neighbour.

import { semSobra } from '../../../../comum/cartelas.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { medidorDeLinhas } from '../../letras/texto.ts';
import { cartelaCom, falasDe } from './falas.ts';
import {
  type ContarLinhas,
  cabe,
  ehRajada,
  FOLGA,
  type Legivel,
  LIMITES,
  type Limites,
  medir,
  paraBaixo,
  type Regua,
  tempoDeLeitura,
} from './regua.ts';
import { darTempo } from './tempo.ts';

export type OpcoesDeAjuste = {
  /** Width of the frame in pixels. */
  L?: number;
  /** Seconds; no card is made to last beyond it. */
  limiteFim?: number;
  /** Nor to begin before this one. */
  limiteInicio?: number;
  limites?: Partial<Limites>;
  /** What `contarLinhas` has measured of these cards, in place of `L`. */
  contador?: Regua['contador'];
  /** For typed text, which keeps time with no voice: first each card gets the time that reading it takes. */
  crescer?: boolean;
};

/** A card that can't be read even so. */
export type Restante = {
  indice: number;
  /** The beginning of the card's text. */
  texto: string;
  inicio: number;
  fim: number;
  violacoes: string[];
};

export type Contagens = { divididas: number; estendidas: number; unidas: number };

export type Ajuste<C extends Legivel> = Contagens & {
  /** In time order; the cards that came are left as they were. */
  cartelas: C[];
  restantes: Restante[];
};

type Resultado = Omit<Ajuste<Legivel>, 'cartelas'>;

export async function ajustar<C extends Legivel>(
  cartelas: readonly C[],
  {
    L = 1080,
    contador,
    limiteInicio = 0,
    limiteFim = Number.POSITIVE_INFINITY,
    limites,
    crescer,
  }: OpcoesDeAjuste = {},
): Promise<Ajuste<C>> {
  const regua: Regua = {
    limites: { ...LIMITES, ...limites },
    limiteInicio,
    limiteFim: paraBaixo(limiteFim),
    contador: contador ?? (await contarLinhas(cartelas, L)),
  };
  const emOrdem = cartelas.toSorted((a, b) => a.inicio - b.inicio);
  const crescidas = crescer ? emOrdem.map((cartela) => crescida(cartela, regua)) : emOrdem;
  const partes = crescidas.flatMap((cartela) => dividir(cartela, regua));
  const { prontas, estendidas } = darTempo(partes, regua);
  return {
    cartelas: prontas,
    restantes: prontas.flatMap((cartela, indice) => oQueResta(cartela, indice, regua)),
    divididas: partes.length - emOrdem.length,
    estendidas: estendidas + crescidas.filter((cartela, i) => cartela !== emOrdem[i]).length,
    unidas: partes.length - prontas.length,
  };
}

/** Of the cards of several clips. */
export function somarAjustes(ajustes: readonly Resultado[]): Resultado {
  const soma = (qual: keyof Contagens): number => ajustes.reduce((total, um) => total + um[qual], 0);
  return {
    divididas: soma('divididas'),
    estendidas: soma('estendidas'),
    unidas: soma('unidas'),
    restantes: ajustes.flatMap(({ restantes }) => restantes),
  };
}

/** One sentence for a notice; nothing when there is nothing to say. */
export function resumirAjuste({ divididas, estendidas, unidas, restantes }: Resultado): string | undefined {
  const { cps, durMin, durMax, linhas } = LIMITES;
  const feito = [
    divididas && `${divididas} repartida(s)`,
    estendidas && `${estendidas} estendida(s)`,
    unidas && `${unidas} fundida(s)`,
  ].filter(Boolean);
  const frases = feito.length
    ? [`${feito.join(', ')} para caber em ${cps} cps, ${durMin}–${durMax} s e ${linhas} linhas`]
    : [];
  const [primeira] = restantes;
  if (primeira)
    frases.push(
      `${restantes.length} cartela(s) seguem fora da régua porque a própria fala é mais rápida que ${cps} cps (${primeira.violacoes.join(', ')} em "${primeira.texto}")`,
    );
  return frases.length ? `legibilidade: ${frases.join('; ')}` : undefined;
}

/**
 * The words are measured once for each way of drawing them: hundreds of groupings are tried. Each measure starts a program,
 * which is too slow for each of hundreds of clips.
 */
export async function contarLinhas(cartelas: readonly Legivel[], L: number): Promise<Regua['contador']> {
  const corpos = new Map<string, Legivel>();
  for (const cartela of cartelas) corpos.set(corpoDe(cartela), cartela);
  // Of all cards: those that are joined needn't be drawn alike.
  const palavras = cartelas.flatMap(({ texto }) => palavrasDe(texto));
  const medidos = new Map<string, ContarLinhas>();
  if (palavras.length)
    for (const [corpo, { tamanho, estilo, fonte }] of corpos)
      medidos.set(corpo, await medidorDeLinhas(palavras, L, tamanho, estilo, fonte));
  return (cartela) => medidos.get(corpoDe(cartela))!;
}

function corpoDe({ tamanho = 1, estilo = 'contorno', fonte = '' }: Legivel): string {
  return JSON.stringify([tamanho, estilo, fonte]);
}

function crescida<C extends Legivel>(cartela: C, { limites, limiteFim }: Regua): C {
  if (ehRajada(cartela) || !cartela.texto.trim()) return cartela;
  const lida = arredondar(cartela.inicio + tempoDeLeitura(cartela.texto, limites), 2);
  const fim = Math.min(lida, limiteFim);
  return fim > cartela.fim + FOLGA ? { ...cartela, fim } : cartela;
}

function dividir<C extends Legivel>(cartela: C, regua: Regua): C[] {
  if (ehRajada(cartela) || !cartela.texto.trim() || cabeInteira(cartela, regua)) return [cartela];
  const { palavras, reais } = falasDe(cartela);
  const cabem = (grupo: readonly PalavraCronometrada[]): boolean =>
    cabe(regua, cartela, textoDe(grupo), grupo.at(-1)!.ate - grupo[0]!.de);
  const grupos: PalavraCronometrada[][] = [];
  for (const palavra of palavras) {
    const atual = grupos.at(-1);
    if (atual && cabem([...atual, palavra])) atual.push(palavra);
    else grupos.push([palavra]);
  }
  const partes = semSobra(grupos, cabem);
  return partes.map((grupo, i) => {
    const inicio = grupo[0]!.de;
    // The pieces touch, so that the screen is never empty in the middle of a sentence.
    const fim = partes[i + 1]?.[0]?.de ?? cartela.fim;
    return cartelaCom(
      cartela,
      { palavras: grupo, reais },
      inicio,
      Math.max(fim, paraBaixo(grupo.at(-1)!.ate)),
    );
  });
}

/** What is only too quick needs time, not pieces. */
function cabeInteira(cartela: Legivel, regua: Regua): boolean {
  return cabe(regua, cartela, cartela.texto, cartela.fim - cartela.inicio);
}

function oQueResta(cartela: Legivel, indice: number, { limites, contador }: Regua): Restante[] {
  const temTexto = cartela.texto.trim() !== '';
  const { violacoes } = medir(cartela, { limites, ...(temTexto && { linhasTela: contador(cartela) }) });
  const texto = juntarPalavras(palavrasDe(cartela.texto)).slice(0, 60);
  return violacoes.length ? [{ indice, texto, inicio: cartela.inicio, fim: cartela.fim, violacoes }] : [];
}
