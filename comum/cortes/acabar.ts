// What ended with the film before an edit still does afterwards. Whoever changes the film's length asks here, once the edit
// is over: also where a new clip makes the film longer.

import { acabarCom, ehLegenda } from '../cartelas.ts';
import type { ClipeNaTrilha } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDaImagem, fimDoClipe, MENOR_CORTE } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { acabarEm, cedeu, fimInteiro, levarLigados, porFim } from './ceder.ts';
import { QUASE } from './folgas.ts';
import { mostra, ondeFica } from './lacos.ts';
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
  if (!fimAntes || !fim) return false;
  const mudou = Math.abs(fim - fimAntes) > QUASE;
  const cobriam = fimDaImagem(projeto);
  const acabavam = imagensDe(projeto).filter((um) => {
    const era = antes.era(um.clipe);
    // An edit may also have made one whole again that had ended with the film.
    if (!era || um.trilha.trancada || !(mudou || cedeu(era))) return false;
    return fimDoClipe(era) < fimAntes + FRESTA && eraSobre(um);
  });
  const havia = new Set(imagensDe(antes).map(({ clipe }) => clipe.caminho));
  const comecava = Math.min(...imagensDe(antes).map(({ clipe }) => clipe.inicio));
  const novos = imagensDe(projeto)
    .filter((um) => !havia.has(um.clipe.caminho) && !eraSobre(um))
    .map(({ clipe }) => clipe)
    .sort(porInicio);
  for (const { trilha, clipe } of acabavam) {
    const [era, agora] = [antes.era(clipe)!, { ...clipe }];
    const comOFilme = [fimDoClipe(era) - fimAntes, fimDoClipe(clipe) - Math.min(fim, fimAntes)];
    // Also what it has lost with a removed clip.
    if (comOFilme.every((passa) => passa > -FRESTA) && (tempoParado(era) || clipe.entrada === era.entrada))
      porFim(clipe, fimInteiro(era));
    if (fim > fimAntes) clipe.inicio = Math.max(clipe.inicio, momentoDe(projeto, antes, era));
    // One of which nothing would be left begins earlier, as titles do.
    if (clipe.inicio > fim - MENOR_CORTE)
      clipe.inicio = arredondar(Math.max(0, fim - duracaoNaTimeline(era)), 3);
    // What is new in the film is seen there, but for what began with the film, as a frame does.
    const acaba = fimDoClipe(era) - FRESTA;
    const novo = era.inicio > comecava + FRESTA ? novos.find((um) => um.inicio > acaba) : undefined;
    if (fimDoClipe(clipe) > Math.min(fim, novo?.inicio ?? fim) + QUASE) acabarEm(clipe, novo?.inicio ?? fim);
    // The next edit would bring it back.
    if (novo) delete clipe._cedeu;
    levarLigados({ projeto, trilha, clipe }, agora);
  }
  // Titles end with the last picture.
  const ultima = fimDaImagem(projeto);
  for (const titulo of projeto.trilhas.flatMap(({ textos, trancada }) => (trancada ? [] : textos)))
    if (!ehLegenda(titulo) && titulo.fim > ultima && titulo.fim < cobriam + ENCOSTADO)
      acabarCom(titulo, ultima);
  return acabavam.length > 0;
}

/** Where the moment is played again over which the picture began before that was trimmed away; 0 for none. */
function momentoDe(projeto: Filme, { era }: FilmeAntes, { _laco }: Clipe): number {
  if (!_laco) return 0;
  const { plano, segundo } = _laco;
  const filme = imagensDe(projeto).find(({ clipe }) => {
    const antes = era(clipe);
    return clipe._plano === plano && antes && !mostra(antes, segundo) && mostra(clipe, segundo);
  });
  return filme ? ondeFica(filme.clipe, segundo) : 0;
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
