// Where two clips overlap, as under a transition, both are heard at once: their captions take turns. What a card gives up
// it remembers, and gets back when there is room again.

import { noMesmoLugar } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { CARTELA_MINIMA } from '../projeto/itens.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDaImagem, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto } from '../projeto/tipos.ts';
import { comDitas, ditasDe, inteira } from './ditas.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';

/** Nobody can read a card that stands for less. */
const LEGIVEL = 0.1;
const MENOR_CARTELA = 0.01;

/**
 * Of two captions at one moment and place, the first ends when the other begins; one that would outlast the other by
 * more begins after it. Other cards may cover each other, unless `seguiam` tells that they followed one another
 * before an edit.
 *
 *     | first ======|                  | first |
 *             | second ======|   ->            | second ======|
 */
export function revezarLegendas(
  projeto: Pick<Projeto, 'trilhas'>,
  seguiam: (a: Cartela, b: Cartela) => boolean = () => false,
): void {
  const acaba = fimDaImagem(projeto);
  let donoDe: ReturnType<typeof criarDonoDeCartela> | undefined;
  const clipeDe = (cartela: Cartela): Clipe | undefined => {
    donoDe ??= criarDonoDeCartela(projeto);
    return donoDe(cartela)?.clipe;
  };
  // Who captions a clip twice wants to see both.
  const dizemOMesmo = (a: Cartela, b: Cartela): boolean =>
    falasDe(a).some((fala) => falaDurante(b, fala)) && clipeDe(a) === clipeDe(b);

  for (const { textos } of projeto.trilhas.filter(({ trancada }) => !trancada)) {
    for (const cartela of textos) devolver(cartela, acaba);
    const emOrdem = textos.toSorted(porInicio);
    for (const [i, a] of emOrdem.entries())
      for (let j = i + 1; emOrdem[j] && emOrdem[j]!.inicio < a.fim - ENCOSTADO; j++) {
        const b = emOrdem[j]!;
        if (emComum(a, b) <= ENCOSTADO || !noMesmoLugar(a, b)) continue;
        if (seguiam(a, b) || (ehLegenda(a) && ehLegenda(b) && !dizemOMesmo(a, b))) separar(a, b);
      }
    textos.sort(porInicio);
  }
}

/** Gives a card back what it gave up, up to this moment. */
export function devolver(cartela: Cartela, ate: number): void {
  const { inicio, fim } = inteira(cartela);
  if (inicio < cartela.inicio) comecarEm(cartela, inicio);
  if (cartela.fimOriginal === undefined) return;
  cartela.fim = arredondar(Math.max(cartela.fim, Math.min(fim, ate)), 3);
  cartela._fimCedido = cartela.fim;
  if (cartela.fim < fim - ENCOSTADO) return;
  delete cartela.fimOriginal;
  delete cartela._fimCedido;
}

/** Its words stay where they are said: those behind the new end are lit in its last moments. */
export function encurtar(cartela: Cartela, fim: number): void {
  cartela.fimOriginal = inteira(cartela).fim;
  cartela.fim = arredondar(fim, 3);
  cartela._fimCedido = cartela.fim;
  marcarCurta(cartela);
}

/** Puts it there, with what it remembers. */
export function porEm(cartela: Cartela, inicio: number, fim: number): void {
  const passo = fim - cartela.fim;
  if (cartela.fimOriginal !== undefined) cartela.fimOriginal = arredondar(cartela.fimOriginal + passo, 3);
  cartela.inicio = arredondar(Math.max(0, inicio), 3);
  cartela.fim = arredondar(Math.max(fim, cartela.inicio + MENOR_CARTELA), 3);
  if (cartela._fimCedido !== undefined) cartela._fimCedido = cartela.fim;
  marcarCurta(cartela);
}

/** The project would stretch a short card over the next one. */
function marcarCurta(cartela: Cartela): void {
  if (arredondar(cartela.fim - cartela.inicio, 3) < CARTELA_MINIMA) cartela.ritmo = 'rajada';
}

function comecarEm(cartela: Cartela, inicio: number): void {
  const passo = arredondar(inicio, 3) - cartela.inicio;
  const ditas = ditasDe(cartela).map((dita) => ({
    ...dita,
    de: arredondar(dita.de - passo, 3),
    ate: arredondar(dita.ate - passo, 3),
  }));
  if (ditas.length) Object.assign(cartela, comDitas(cartela, ditas));
  cartela.inicio = arredondar(inicio, 3);
  marcarCurta(cartela);
}

function separar(a: Cartela, b: Cartela): void {
  const [antes, depois] = [b.inicio - a.inicio, a.fim - b.fim];
  if (Math.max(antes, depois) <= LEGIVEL + ENCOSTADO) {
    const meio = (b.inicio + Math.min(a.fim, b.fim)) / 2;
    encurtar(a, meio);
    comecarEm(b, meio);
  } else if (antes >= depois) encurtar(a, b.inicio);
  else comecarEm(a, b.fim);
}

/** While each of its words is said. Without any, its first moments tell. */
function falasDe(cartela: Cartela): Trecho[] {
  const { inicio } = cartela;
  const ditas = ditasDe(cartela);
  if (!ditas.length) return [{ inicio, fim: inicio + LEGIVEL }];
  return ditas.map(({ de, ate }) => ({ inicio: inicio + de, fim: inicio + ate }));
}

function falaDurante(cartela: Cartela, trecho: Trecho): boolean {
  return falasDe(cartela).some((fala) => emComum(fala, trecho) > LEGIVEL / 2);
}
