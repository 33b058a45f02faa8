// What becomes of typed titles when clips or struck words are taken out of the film under them, or clips change places there.

import { ehLegenda, type Fala, mapear } from '../cartelas.ts';
import { type ClipeNaTrilha, trechoNaTimeline, trechosNoAparo, unidos } from '../clipes.ts';
import { noMesmoLugar } from '../legendas.ts';
import { ENCOSTADO } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto, Trilha } from '../projeto/tipos.ts';
import { PONTA } from './folgas.ts';
import { papelNoFilme } from './papel.ts';
import { ehImagem, fazOFilme, soDele, soSob } from './so-dele.ts';

type Filme = Pick<Projeto, 'trilhas'>;
type TituloNaTrilha = { trilha: Trilha; cartela: Cartela };

export function titulosDe({ trilhas }: Filme): TituloNaTrilha[] {
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.textos.map((cartela) => ({ trilha, cartela })))
    .filter(({ cartela }) => !ehLegenda(cartela));
}

/**
 * Those that lie over films among these clips alone, and leave with them. One that opens the film goes on doing so, unless
 * another one comes to lie there:
 *
 *     film    | A    | B    | C    |          | B    | C    |
 *     titles  [UM]   [DOIS] [TRÊS]      ->    [DOIS] [TRÊS]
 */
export function titulosSobre(projeto: Filme, alvos: readonly ClipeNaTrilha[]): TituloNaTrilha[] {
  const vaos = alvos
    .filter((alvo) => ehImagem(alvo) && fazOFilme(projeto, alvo))
    .map((filme) => soDele(projeto, filme))
    .sort(porInicio);
  return titulosSob(projeto, vaos);
}

/** The same for a cut by text: those that lie over struck words alone. A pause that is cut beside them takes none along. */
export function titulosSobreRiscadas(
  projeto: Filme,
  cortes: readonly (ClipeNaTrilha & { fala?: Fala | undefined })[],
): TituloNaTrilha[] {
  const vaos = cortes
    .filter((corte) => corte.fala && papelNoFilme(projeto, corte) === 'filme')
    .flatMap(({ clipe, fala }) =>
      trechosNoAparo(clipe, riscadasDe(fala!)).map((riscada) => trechoNaTimeline(clipe, riscada)),
    );
  return titulosSob(projeto, unidos(vaos));
}

/** The struck words, and what lies between two of them. */
function riscadasDe({ palavras, mantidas }: Fala): Trecho[] {
  return unidos(
    palavras.flatMap(({ de, ate }, i) =>
      mantidas[i] ? [] : { inicio: de, fim: mantidas[i + 1] === 0 ? palavras[i + 1]!.de : ate },
    ),
  );
}

function titulosSob(projeto: Filme, vaos: readonly Trecho[]): TituloNaTrilha[] {
  const depois = (t: number): number => vaos.reduceRight((em, vao) => mapear(em, vao), t);
  const titulos = titulosDe(projeto);
  const seus = titulos.filter(({ cartela }) => soSob(vaos, cartela));
  const outros = titulos
    .filter((titulo) => !seus.includes(titulo))
    .map(({ cartela }) => ({ ...cartela, inicio: depois(cartela.inicio), fim: depois(cartela.fim) }));
  return seus.filter(({ cartela }) => !abreOFilme(projeto, cartela) || algumNoLugar(outros, cartela));
}

export function tirarTitulos(titulos: readonly TituloNaTrilha[]): void {
  for (const { trilha, cartela } of titulos) trilha.textos = trilha.textos.filter((um) => um !== cartela);
}

export function abreOFilme({ trilhas }: Filme, { inicio }: Cartela): boolean {
  const filmes = trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  return inicio < Math.min(...filmes.map((filme) => filme.inicio)) + PONTA;
}

/** Whether one of these is drawn over the title. */
export function algumNoLugar(outros: readonly Cartela[], titulo: Cartela): boolean {
  return outros.some((outro) => noMesmoLugar(outro, titulo) && emComum(outro, titulo) > ENCOSTADO);
}
