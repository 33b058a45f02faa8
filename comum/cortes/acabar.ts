// What ended with the film before an edit still does afterwards. Whoever changes the film's length asks here, once the edit
// is over: also where a new clip makes the film longer.

import { acabarCom, ehLegenda } from '../cartelas.ts';
import { type ClipeNaTrilha, tempoNaTimeline } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { fimDaImagem, fimDoClipe, fimNoArquivo } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { acabarEm, cedeu, devolverFim, levarLigados } from './ceder.ts';
import { PONTA, QUASE } from './folgas.ts';
import { acabarMusica } from './musica.ts';
import { papelNoFilme } from './papel.ts';

type Filme = Pick<Projeto, 'trilhas'>;

export type FilmeAntes = Filme & {
  /** The clip as it was then, if it was there. */
  era: (clipe: Clipe) => Clipe | undefined;
};

/** For whoever changes the clips of this record in place. */
export function filmeAntes({ trilhas }: Filme): FilmeAntes {
  const eram = new Map(trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe, { ...clipe }])));
  const copias = trilhas.map((trilha) => ({
    ...trilha,
    clipes: trilha.clipes.map((clipe) => eram.get(clipe)!),
    textos: trilha.textos.map((cartela) => ({ ...cartela })),
  }));
  return { trilhas: copias, era: (clipe) => eram.get(clipe) };
}

/**
 *     film     | a    | b    |          | a    |          | a    | c  |
 *     frame    |             |    ->    |      |    ->    |           |
 *     music    |             |          |      |          |           |
 *
 * Without `imagens`, the music alone does. False where nothing was to be done.
 */
export function acabarComOFilme(projeto: Filme, antes: FilmeAntes, { imagens = true } = {}): boolean {
  const acabaram = imagens && acabarImagens(projeto, antes);
  return acabarMusica(projeto, antes) || acabaram;
}

/** What reached beyond the film, as an end card does, stays whole. Nothing gets longer than it was. */
function acabarImagens(projeto: Filme, antes: FilmeAntes): boolean {
  const eraSobre = ({ trilha, clipe }: ClipeNaTrilha): boolean => {
    const era = antes.era(clipe);
    const onde = era && antes.trilhas.find(({ clipes }) => clipes.includes(era));
    return onde ? estaSobre(antes, { trilha: onde, clipe: era }) : estaSobre(projeto, { trilha, clipe });
  };
  const [fimAntes, fim] = [fimDoFilme(antes, (um) => estaSobre(antes, um)), fimDoFilme(projeto, eraSobre)];
  if (!fimAntes || !fim || Math.abs(fim - fimAntes) < QUASE) return false;
  const cobriam = fimDaImagem(projeto);
  const acabavam = imagensDe(projeto).filter((um) => {
    const era = antes.era(um.clipe);
    const acabava = era ? fimDoClipe(era) : Number.POSITIVE_INFINITY;
    return !um.trilha.trancada && acabava < fimAntes + FRESTA && eraSobre(um);
  });
  for (const { trilha, clipe } of acabavam) {
    const [lugar, era] = [{ projeto, trilha, clipe }, antes.era(clipe)!];
    const comOFilme = fimDoClipe(era) > fimAntes - FRESTA;
    // A still may also have lost what lay over a removed clip.
    if (comOFilme && tempoParado(clipe) && fimDoClipe(clipe) > Math.min(fim, fimAntes) - FRESTA)
      clipe.congelar = tempoParado(cedeu(era) ? { ...era, congelar: era._cedeu!.antes } : era);
    else if (comOFilme && cedeu(clipe)) devolverFim(lugar);
    if (fim > fimAntes && comOFilme) voltar(lugar, antes);
    if (fimDoClipe(clipe) > fim + QUASE) acabarImagem(lugar, fim);
  }
  // Titles end with the last picture.
  const acaba = fimDaImagem(projeto);
  for (const titulo of projeto.trilhas.flatMap(({ textos, trancada }) => (trancada ? [] : textos)))
    if (!ehLegenda(titulo) && titulo.fim > acaba && titulo.fim < cobriam + ENCOSTADO)
      acabarCom(titulo, acaba);
  return acabavam.length > 0;
}

/** One of which hardly anything would be left begins earlier, as titles do. */
function acabarImagem(lugar: ClipeNaTrilha & { projeto: Filme }, fim: number): void {
  const { clipe } = lugar;
  const antes = { ...clipe };
  const dura = fimDoClipe(clipe) - clipe.inicio;
  if (fim - clipe.inicio < Math.min(PONTA, dura / 2)) clipe.inicio = arredondar(Math.max(0, fim - dura), 3);
  if (fimDoClipe(clipe) > fim + QUASE) acabarEm(clipe, fim);
  levarLigados(lugar, antes);
}

/** It had begun earlier since its moment was trimmed away: with that moment, it is back at its place. */
function voltar(lugar: ClipeNaTrilha & { projeto: Filme }, { era }: FilmeAntes): void {
  const { projeto, clipe } = lugar;
  const { caminho, segundo = 0 } = era(clipe)?._sobre ?? {};
  const filme = imagensDe(projeto).find(
    ({ clipe: um }) =>
      um.caminho === caminho && um.entrada <= segundo && segundo < fimNoArquivo(um) && era(um),
  );
  if (!filme) return;
  const antes = { ...clipe };
  clipe.inicio = Math.max(clipe.inicio, tempoNaTimeline(filme.clipe, segundo));
  levarLigados(lugar, antes);
}

/** Where the last clip ends that doesn't lie over the film; undefined without one. */
function fimDoFilme(projeto: Filme, ehSobre: (lugar: ClipeNaTrilha) => boolean): number | undefined {
  const doUltimo = imagensDe(projeto).sort((a, b) => fimDoClipe(b.clipe) - fimDoClipe(a.clipe));
  const ultimo = doUltimo.find((um) => !ehSobre(um));
  return ultimo && fimDoClipe(ultimo.clipe);
}

function estaSobre(projeto: Filme, lugar: ClipeNaTrilha): boolean {
  return papelNoFilme(projeto, lugar) === 'imagem';
}

function imagensDe({ trilhas }: Filme): ClipeNaTrilha[] {
  return trilhas.flatMap((trilha) =>
    trilha.tipo === 'video' ? trilha.clipes.map((clipe) => ({ trilha, clipe })) : [],
  );
}
