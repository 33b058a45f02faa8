// What leaves with words that are struck in the text: the titles and pictures that lie over them alone. A pause that is cut
// beside them takes none along.

import type { Fala } from '../cartelas.ts';
import { type ClipeNaTrilha, trechoNaTimeline, trechosNoAparo, unidos, vinculadosA } from '../clipes.ts';
import { semPontuacao } from '../palavras.ts';
import { type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Projeto } from '../projeto/tipos.ts';
import { sonsDe } from './com-os-seus.ts';
import { papelNoFilme } from './papel.ts';
import { abreOFilme, menosAbertura, soSob, tirarTitulos } from './titulos.ts';

type Filme = Pick<Projeto, 'trilhas'>;
type CorteDeFala = ClipeNaTrilha & { fala?: Fala | undefined };

/** Call it before the words are cut. What opens the film goes on doing so. */
export function tirarSobreRiscadas(projeto: Filme, cortes: readonly CorteDeFala[]): void {
  const riscados = unidos(
    cortes
      .filter((corte) => corte.fala && papelNoFilme(projeto, corte) === 'filme')
      .flatMap(({ clipe, fala }) =>
        trechosNoAparo(clipe, riscadasDe(fala!)).map((riscada) => trechoNaTimeline(clipe, riscada)),
      ),
  );
  if (!riscados.length) return;
  tirarTitulos(menosAbertura(projeto, riscados, (titulo) => soSob(riscados, titulo)));
  const imagens = imagensSobre(projeto, riscados, cortes);
  const saem = new Set(
    [...imagens, ...imagens.flatMap((um) => sonsDe(projeto, um))].map(({ clipe }) => clipe),
  );
  for (const trilha of projeto.trilhas) trilha.clipes = trilha.clipes.filter((clipe) => !saem.has(clipe));
}

/** Those that were recorded with the words are cut along. */
function imagensSobre(
  projeto: Filme,
  riscados: readonly Trecho[],
  cortes: readonly CorteDeFala[],
): ClipeNaTrilha[] {
  const cortados = cortes.map(({ clipe }) => clipe);
  const juntos = new Set([...cortados, ...vinculadosA(projeto, cortados).map(({ clipe }) => clipe)]);
  return projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'video' && !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => !juntos.has(clipe) && soSob(riscados, trechoDoClipe(clipe)))
    .filter((um) => papelNoFilme(projeto, um) === 'imagem' && !abreOFilme(projeto, um.clipe));
}

/**
 * The struck words, with what lies between two of them. A false start isn't gone: the next phrase says it again, and may finish
 * its last word.
 */
function riscadasDe({ palavras, mantidas }: Fala): Trecho[] {
  const riscadas: Trecho[] = [];
  const dita = (i: number): string | undefined => palavras[i] && semPontuacao(palavras[i].texto);
  for (let i = 0; i < palavras.length; i++) {
    if (mantidas[i]) continue;
    const primeira = i;
    while (mantidas[i + 1] === 0) i++;
    const seguinte = i + 1;
    const denovo = palavras
      .slice(primeira, seguinte)
      .every((_, k) => dita(seguinte + k)?.startsWith(dita(primeira + k)!));
    if (!denovo) riscadas.push({ inicio: palavras[primeira]!.de, fim: palavras[i]!.ate });
  }
  return riscadas;
}
