// What a clip is to the film that it stands in. That decides what an edit of its length takes along, or of its place.

import { type ClipeNaTrilha, emSincronia, vinculadosA } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { emComum, fimDoClipe, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { QUASE } from './folgas.ts';
import { filmados, mostra, ondeFica, type Plano, planosDe } from './lacos.ts';

/**
 *     film      | a   | b    | c   |      'filme': all that belongs to the film goes along
 *     pictures     | d |                  'imagem': laid over the film, or behind it, moves nothing
 *     song      | e              |        'som': moves what follows it without a gap on its own track
 *
 * A separated sound is what its film is.
 */
export type Papel = 'filme' | 'imagem' | 'som';

export function papelNoFilme(projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha): Papel {
  const imagem = lugar.trilha.tipo === 'video' ? lugar : filmeDoSom(projeto, lugar.clipe);
  if (!imagem) return filmados(projeto).has(lugar.clipe.caminho) ? 'filme' : 'som';
  const porCima = temFilmePorBaixo(projeto, imagem) || ehFundo(projeto, imagem);
  return porCima && !ehLembrado(projeto, imagem.clipe) ? 'imagem' : 'filme';
}

/** The shots that make the film, on whatever tracks. */
export function planosDoFilme(projeto: Pick<Projeto, 'trilhas'>): Plano[] {
  return projeto.trilhas.flatMap((trilha) =>
    planosDe(trilha).filter(({ clipe }) => papelNoFilme(projeto, { trilha, clipe }) === 'filme'),
  );
}

/** Whether these clips are all shots of the film, whatever else is among them. */
export function todoOFilme(projeto: Pick<Projeto, 'trilhas'>, clipes: readonly Clipe[]): boolean {
  const estes = new Set(clipes);
  const planos = planosDoFilme(projeto);
  return planos.length > 0 && planos.every(({ clipe }) => estes.has(clipe));
}

/** What lay over a moment that was trimmed off a clip had it for its film. A photo behind may be seen more since. */
function ehLembrado({ trilhas }: Pick<Projeto, 'trilhas'>, clipe: Clipe): boolean {
  return trilhas.some(({ clipes }) =>
    clipes.some(({ _laco, inicio }) => {
      if (!_laco || _laco.plano !== clipe._plano || mostra(clipe, _laco.segundo)) return false;
      return Math.abs(ondeFica(clipe, _laco.segundo) + _laco.longe - inicio) < QUASE;
    }),
  );
}

function filmeDoSom(projeto: Pick<Projeto, 'trilhas'>, som: Clipe): ClipeNaTrilha | undefined {
  const imagens = projeto.trilhas
    .filter(({ tipo }) => tipo === 'video')
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  return (
    vinculadosA(projeto, [som]).find(({ trilha }) => trilha.tipo === 'video') ??
    imagens.find(({ clipe }) => clipe.mudo && emSincronia(clipe, som))
  );
}

/**
 * At its middle, or for most of its time: while a shot is drawn elsewhere, there is black. The first video track is the lowest
 * one.
 */
function temFilmePorBaixo({ trilhas }: Pick<Projeto, 'trilhas'>, { trilha, clipe }: ClipeNaTrilha): boolean {
  const trecho = trechoDoClipe(clipe);
  const meio = meioDe(trecho);
  return trilhas
    .slice(0, trilhas.indexOf(trilha))
    .filter(({ tipo, oculta }) => tipo === 'video' && !oculta)
    .some(
      (uma) =>
        (uma.clipes.some((um) => um.inicio <= meio && meio < fimDoClipe(um)) ||
          cobertos(uma.clipes, trecho) > meio - trecho.inicio) &&
        !ehFundoDe(trilha, uma),
    );
}

function ehFundo({ trilhas }: Pick<Projeto, 'trilhas'>, { trilha }: ClipeNaTrilha): boolean {
  const porCima = trilhas.slice(trilhas.indexOf(trilha) + 1);
  return porCima.some((uma) => uma.tipo === 'video' && !uma.oculta && ehFundoDe(uma, trilha));
}

/**
 * A photo that a track covers for half of its time is the background of what that track shows. Several photos are a film of
 * their own, whatever lies over them, and so is one among the clips of a film.
 */
function ehFundoDe({ clipes }: Trilha, { clipes: fotos }: Trilha): boolean {
  if (!fotos.every((foto) => tempoParado(foto) && foto.caminho === fotos[0]!.caminho)) return false;
  const inicio = Math.min(...fotos.map((foto) => foto.inicio));
  const fim = Math.max(...fotos.map(fimDoClipe));
  return cobertos(clipes, { inicio, fim }) > (fim - inicio) / 2 - FRESTA;
}

/** For how much of this span clips are seen. */
function cobertos(clipes: readonly Clipe[], trecho: Trecho): number {
  return clipes.reduce((soma, um) => soma + Math.max(0, emComum(trechoDoClipe(um), trecho)), 0);
}
