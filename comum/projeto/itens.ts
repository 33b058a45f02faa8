// Repairs what stands on the tracks: clips and text cards.

import { COR_PADRAO } from '../cor.ts';
import { GIROS, LIMITES, prender } from '../limites.ts';
import { arredondar, numero } from '../numeros.ts';
import { normalizarChroma, normalizarRecorte } from '../recorte.ts';
import { copiar, ehRegistro, type Registro, registro, sobre } from '../registro.ts';
import { acertarCartela, acertarClipe, palavrasCronometradas } from './especies.ts';
import { CLIPE_PADRAO, TEXTO_PADRAO } from './padroes.ts';
import { MENOR_CORTE } from './tempo.ts';
import type { Cartela, Clipe, Cor, PalavraCronometrada } from './tipos.ts';

/** The colour fields that version 1 kept loose on the clip. */
const CORES_SOLTAS = ['brilho', 'contraste', 'saturacao', 'temperatura'] as const;

/** Seconds by which rounding, to the hundredth, may put a card behind its first word. */
const QUASE = 0.01;

/** Words whose times run past the card by more than this were counted from the start of the file. */
const SOBRA_DE_PALAVRAS = 0.75;

/** Seconds that a card stands at least. */
export const CARTELA_MINIMA = 0.3;

/** Captions of a word or two last as long as these are spoken: a longer one would cover the next. */
export const RAJADA_MINIMA = 0.01;

export function normalizarClipe(bruto: unknown): Clipe {
  return completarClipe(acertarClipe(copiar(registro(bruto))));
}

export function normalizarTexto(bruto: unknown): Cartela {
  return completarTexto(acertarCartela(copiar(registro(bruto))));
}

/** For a record that nobody else holds: it may be changed. */
export function completarClipe(dados: Registro): Clipe {
  const soltas = tirarCoresSoltas(dados);
  const clipe = sobre(CLIPE_PADRAO, dados);
  prender(clipe, LIMITES.clipe, CLIPE_PADRAO);
  clipe.girar = GIROS.find((giro) => giro === numero(clipe.girar)) ?? 0;
  clipe.saida = fimDoCorte(clipe.saida, clipe.entrada);
  clipe.recorte = normalizarRecorte(clipe.recorte);
  clipe.chroma = normalizarChroma(clipe.chroma);
  if (soltas || ehRegistro(clipe.cor)) clipe.cor = corCompleta({ ...soltas, ...registro(clipe.cor) });
  return clipe;
}

export function completarTexto(dados: Registro): Cartela {
  const cartela = sobre(TEXTO_PADRAO, dados);
  prender(cartela, LIMITES.cartela, TEXTO_PADRAO);
  const fim = numero(cartela.fim) || cartela.inicio + 2;
  cartela.fim = Math.max(cartela.inicio + duracaoMinima(cartela), fim);
  cartela.palavras = palavrasDaCartela(cartela);
  lerCedido(cartela);
  return cartela;
}

export function duracaoMinima({ ritmo }: { inicio: number; ritmo?: unknown }): number {
  return ritmo === 'rajada' ? RAJADA_MINIMA : CARTELA_MINIMA;
}

function tirarCoresSoltas(dados: Registro): Registro | null {
  const soltas: Registro = {};
  for (const campo of CORES_SOLTAS) {
    if (dados[campo] === undefined || dados[campo] === null) continue;
    soltas[campo] = dados[campo];
    delete dados[campo];
  }
  return Object.keys(soltas).length ? soltas : null;
}

/** Null is the end of the file, and so is a text that is no number. */
function fimDoCorte(saida: unknown, entrada: number): number | null {
  const lida = saida === '' ? 0 : numero(saida, Number.NaN);
  return Number.isNaN(lida) ? null : Math.max(entrada + MENOR_CORTE, lida);
}

function corCompleta(dados: Registro): Cor {
  const cor = sobre(copiar(COR_PADRAO), dados);
  prender(cor, LIMITES.cor, COR_PADRAO);
  return cor;
}

function palavrasDaCartela(cartela: Cartela): PalavraCronometrada[] | null {
  const palavras = palavrasCronometradas(cartela.palavras);
  const [primeira, ultima] = [palavras?.[0], palavras?.at(-1)];
  if (!palavras || !primeira || !ultima) return null;
  // A trim, or a card that needed room, has left words of this one behind its end.
  const dura = Math.max(cartela.fim, numero(cartela.fimOriginal)) - cartela.inicio;
  if (cartela._aparada || primeira.de <= 0 || ultima.ate <= dura + SOBRA_DE_PALAVRAS) return palavras;
  return palavras.map(({ de, ate, ...palavra }) => ({
    ...palavra,
    de: arredondar(Math.max(0, de - primeira.de), 3),
    ate: arredondar(Math.max(0.01, ate - primeira.de), 3),
  }));
}

/** Earlier versions kept only the end at which a card was left. A first word before its start told that this had given way. */
function lerCedido(cartela: Cartela): void {
  const { inicio, fim, fimOriginal, _fimCedido, palavras, _ditas, _aparada } = cartela;
  delete cartela._fimCedido;
  const primeira = (palavras ?? _ditas)?.[0]?.de ?? 0;
  const de = primeira < -QUASE && !_aparada ? inicio + primeira : inicio;
  if (de < inicio || fimOriginal !== undefined)
    cartela._cedeu ??= { inicio, fim: numero(_fimCedido, fim), de, ate: numero(fimOriginal, fim) };
}
