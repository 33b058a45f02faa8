// Somebody who speaks on over another shot, and what becomes of that voice when the shot leaves.

import { type ClipeNaTrilha, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { quemSoa } from '../ouvidos.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { emComum, fimDoClipe, fimNoArquivo, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { PONTA, QUASE } from './folgas.ts';
import { porBorda } from './na-pausa.ts';
import { papelNoFilme } from './papel.ts';
import { vaoDe } from './so-dele.ts';

type Filme = Pick<Projeto, 'trilhas'>;

type Volta = { quem: Clipe; som: Clipe };

/** Seconds by which a sound may be beside its film and still be heard with its lips. */
const COM_OS_LABIOS = 0.01;

/** What other films say over this one. */
export function vozesSobre(projeto: Filme, filme: ClipeNaTrilha): ClipeNaTrilha[] {
  const vao = vaoDe(projeto, filme);
  const { grupo } = filme.clipe;
  const fala = quemSoa(projeto.trilhas)(filme.clipe);
  // The end of what was said before is heard over the next film as it was over this one, if that speaks.
  const soAcaba = ({ inicio, fim }: Trecho): boolean =>
    fala && inicio < vao.inicio - QUASE && fim < vao.inicio + PONTA;
  return projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => !(grupo && clipe.grupo === grupo) && emComum(trechoDoClipe(clipe), vao) > QUASE)
    .filter((som) => !soAcaba(trechoDoClipe(som.clipe)) && papelNoFilme(projeto, som) === 'filme');
}

/** Of the films beside this one, without a transition, those that speak over it, each with that sound. */
export function quemFalaSobre(projeto: Filme, filme: ClipeNaTrilha): Volta[] {
  const { inicio, fim } = trechoDoClipe(filme.clipe);
  const aoLado = filme.trilha.clipes.filter(
    (um) => Math.abs(fimDoClipe(um) - inicio) < FRESTA || Math.abs(um.inicio - fim) < FRESTA,
  );
  const soa = quemSoa(projeto.trilhas);
  return vozesSobre(projeto, filme).flatMap(({ clipe: som }) => {
    const quem = aoLado.find((um) => diz(um, som));
    return quem && soa(som) ? { quem, som } : [];
  });
}

/**
 * They are seen again until they have spoken. Answers what is left of the shot:
 *
 *     film    | A   | view      | B |          | A       | view  | B |
 *     sound   | A       |       | B |    ->    | A       |       | B |
 */
export function mostrarQuemFala(projeto: Filme, filme: ClipeNaTrilha): ClipeNaTrilha {
  const voltam = quemFalaSobre(projeto, filme);
  if (!voltam.length) return filme;
  const { trilha, clipe } = filme;
  let { inicio, fim } = trechoDoClipe(clipe);
  for (const { quem, som } of voltam) {
    if (quem.inicio < inicio) {
      inicio = Math.min(fim, fimDoClipe(som));
      porBorda(quem, 'saida', segundoDoArquivo(quem, inicio));
    } else {
      fim = Math.max(inicio, som.inicio);
      porBorda(quem, 'entrada', segundoDoArquivo(quem, fim));
    }
    if (quem.grupo) som.grupo = quem.grupo;
  }
  const resto = { ...clipe, inicio, congelar: Math.max(QUASE / 2, fim - inicio) };
  trilha.clipes = trilha.clipes.with(trilha.clipes.indexOf(clipe), resto);
  return { trilha, clipe: resto };
}

/** Whether the sound is what the film would say there if it went on. */
function diz(filme: Clipe, som: Clipe): boolean {
  if (filme.caminho !== som.caminho || filme.reverso || som.reverso || tempoParado(filme)) return false;
  const longe = (segundo: number, t: number): number => Math.abs(tempoNaTimeline(filme, segundo) - t);
  return (
    longe(som.entrada, som.inicio) < COM_OS_LABIOS &&
    longe(fimNoArquivo(som), fimDoClipe(som)) < COM_OS_LABIOS
  );
}
