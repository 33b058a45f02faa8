// Keeps the needle on the film while time is taken out of it.

import { ondeToca, segundoDoArquivo } from '../../comum/clipes.ts';
import type { CorteDoFilme } from '../../comum/cortes.ts';
import { type Clipe, fimDoClipe, MENOR_TRECHO, porInicio } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { acompanharCom, clipeEm } from '../previa.ts';
import { cursor } from '../timeline.ts';

/** Where the cuts of the present edit step leave the needle. It goes there afterwards, since undo puts it back to where it was. */
let destino: number | undefined;
/** Where the film ended after the latest edit. */
let fim = 0;

/** Runs a cut of an edit step. The needle stays on the moment that it showed, or goes to the nearest that is left. */
export function comAgulhaNoMomento(cortar: () => readonly CorteDoFilme[]): void {
  const t = Math.min(destino ?? cursor(), ultimoMomento());
  const aqui = clipeEm(t) ?? clipeEm(t, 'audio');
  const fila = aqui?.trilha.clipes.toSorted(porInicio) ?? [];
  const segundo = aqui ? segundoDoArquivo(aqui.c, t) : 0;
  const cortes = cortar();
  if (!aqui) return;

  const resta = (clipes: readonly Clipe[]): Clipe[] =>
    cortes.reduce((restam, { partes }) => restam.flatMap((um) => partes.get(um) ?? um), [...clipes]);
  const depois = fila.slice(fila.indexOf(aqui.c) + 1);
  const agora =
    ondeToca(resta([aqui.c]), { inicio: segundo, fim: segundo }) ??
    resta(depois)[0]?.inicio ??
    ultimoMomento();
  if (Math.abs(agora - t) > MENOR_TRECHO / 2) destino = agora;
}

/** For a project that takes the place of another one. */
export function esquecerAgulha(): void {
  destino = undefined;
  fim = fimDoFilme();
}

/**
 * After an edit. Behind a film that has just become shorter, the stage is black, and what is added there comes after it. Who has
 * put the needle further off wants it there, as for a paste.
 */
export function acertarAgulha(): void {
  const [antes, deixada, t] = [fim, destino, cursor()];
  esquecerAgulha();
  const ficouFora = fim > 0 && t > fim && t <= antes;
  const vai = deixada ?? (ficouFora ? ultimoMomento() : t);
  if (vai !== t) acompanharCom(vai);
}

/** At its very end a film shows nothing any more. */
function ultimoMomento(): number {
  return Math.max(0, fimDoFilme() - MENOR_TRECHO);
}

/** Where the pictures end, or the sounds of a film without any. */
function fimDoFilme(): number {
  const clipesDe = (quais: string): Clipe[] =>
    APP.projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === quais ? clipes : []));
  const filmes = clipesDe('video');
  return Math.max(0, ...(filmes.length ? filmes : clipesDe('audio')).map(fimDoClipe));
}
