// What becomes of typed titles when the film under them is taken out, or clips change places there.

import { acabarCom, ehLegenda, mapear, porEm } from '../cartelas.ts';
import { noMesmoLugar } from '../legendas.ts';
import { ENCOSTADO } from '../numeros.ts';
import { emComum, fimDaImagem, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto, Trilha } from '../projeto/tipos.ts';
import { PONTA } from './folgas.ts';

type Filme = Pick<Projeto, 'trilhas'>;
export type TituloNaTrilha = { trilha: Trilha; cartela: Cartela };

/** Seconds from the film's end within which a title ends with it. */
const NO_FIM = 0.1;

function titulosDe({ trilhas }: Filme): TituloNaTrilha[] {
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.textos.map((cartela) => ({ trilha, cartela })))
    .filter(({ cartela }) => !ehLegenda(cartela));
}

/** Whether something lies over these spans alone. */
export function soSob(vaos: readonly Trecho[], { inicio, fim }: Trecho): boolean {
  const sob = vaos.reduce((soma, vao) => soma + Math.max(0, emComum(vao, { inicio, fim })), 0);
  return sob > Math.max((fim - inicio) / 2, fim - inicio - PONTA);
}

/**
 * Of the titles that leave with these stretches of the film, all but one that opens it, unless another one comes to lie there:
 *
 *     film    | A    | B    | C    |          | B    | C    |
 *     titles  [UM]   [DOIS] [TRÊS]      ->    [DOIS] [TRÊS]
 */
export function menosAbertura(
  projeto: Filme,
  vaos: readonly Trecho[],
  sai: (cartela: Cartela) => boolean,
): TituloNaTrilha[] {
  const depois = (t: number): number => vaos.reduceRight((em, vao) => mapear(em, vao), t);
  const titulos = titulosDe(projeto);
  const seus = titulos.filter(({ cartela }) => sai(cartela));
  const outros = titulos
    .filter((titulo) => !seus.includes(titulo))
    .map(({ cartela }) => ({ ...cartela, inicio: depois(cartela.inicio), fim: depois(cartela.fim) }));
  return seus.filter(({ cartela }) => !abreOFilme(projeto, cartela) || algumNoLugar(outros, cartela));
}

export function tirarTitulos(titulos: readonly TituloNaTrilha[]): void {
  for (const { trilha, cartela } of titulos) trilha.textos = trilha.textos.filter((um) => um !== cartela);
}

/**
 * A title that opens the film goes on doing so, as long as it was, whatever this edit does to the shots. With `fecho`, so does
 * one that ends with the film, as "Obrigado" does. Where another title comes to lie there, it goes with its shot. `acabava` is where
 * the film ended, for an edit whose shots have gone already.
 */
export function mantendoPontas(
  projeto: Filme,
  edicao: () => void,
  { fecho = false, acabava = fimDaImagem(projeto) } = {},
): void {
  const titulos = titulosDe(projeto).map(({ cartela }) => cartela);
  const comPartes = (quais: (titulo: Cartela) => boolean): Map<Cartela, Cartela> => {
    const seus = titulos.filter(quais);
    // A long title stands on several cards.
    const pedidos = new Set(seus.flatMap(({ pedido }) => pedido || []));
    const partes = titulos.filter((um) => seus.includes(um) || pedidos.has(um.pedido ?? ''));
    return new Map(partes.map((um) => [um, { ...um }]));
  };
  const aberturas = comPartes((um) => abreOFilme(projeto, um));
  const fechos = comPartes(
    (um) =>
      fecho && !aberturas.has(um) && Math.abs(um.fim - acabava) < NO_FIM && !um._cedeu && !um._laco?.dura,
  );
  edicao();
  const ficaram = titulosDe(projeto).map(({ cartela }) => cartela);
  const outros = ficaram.filter((um) => !aberturas.has(um) && !fechos.has(um));
  const acaba = fimDaImagem(projeto);
  const pontas = [...aberturas, ...fechos].flatMap(([titulo, era]) => {
    const passo = fechos.has(titulo) ? acaba - acabava : 0;
    const lugar = { ...era, inicio: era.inicio + passo, fim: era.fim + passo };
    return ficaram.includes(titulo) ? { titulo, era, lugar } : [];
  });
  // One that goes with its shot may come to lie where another of them would stay.
  const semLugar = (): number => pontas.findIndex(({ lugar }) => algumNoLugar(outros, lugar));
  for (let i = semLugar(); i >= 0; i = semLugar()) outros.push(pontas.splice(i, 1)[0]!.titulo);
  for (const { titulo, era, lugar } of pontas) {
    // Not with what it has lost on the way.
    Object.assign(titulo, { inicio: era.inicio, fim: era.fim, _cedeu: era._cedeu });
    porEm(titulo, lugar.inicio, lugar.fim);
    if (titulo.fim > acaba && era.fim < acabava + ENCOSTADO) acabarCom(titulo, acaba);
  }
}

export function abreOFilme({ trilhas }: Filme, { inicio }: Pick<Trecho, 'inicio'>): boolean {
  const filmes = trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  return inicio < Math.min(...filmes.map((filme) => filme.inicio)) + PONTA;
}

/** Whether one of these is drawn over the title. */
function algumNoLugar(outros: readonly Cartela[], titulo: Cartela): boolean {
  return outros.some((outro) => noMesmoLugar(outro, titulo) && emComum(outro, titulo) > ENCOSTADO);
}
