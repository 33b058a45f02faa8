// Links each film to the sound that is heard with it, before a tool takes one along with the other. The editor's blade
// divides a picture or a sound alone, and the second half is linked to nothing.

import { novosGrupos, podeDividir } from '../divisao.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, MENOR_TRECHO } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { type ClipeNaTrilha, dividirJuntos, emSincronia, vinculadosA } from './ligados.ts';

/**
 * Each silent film gets its own part of the sound. The sounds of the track that is about to be edited stay whole: there,
 * all films over a sound are linked to it, and a film under several sounds is divided between them.
 */
export function repartirSom(projeto: Pick<Projeto, 'trilhas'>, editada?: Trilha): void {
  ligarSonsSoltos(projeto);
  const { juntosA, dividir } = criarDivisao(projeto);
  if (editada?.tipo === 'audio') repartirFilmes(editada, { juntosA, dividir });

  const filmes = clipesDeVideo(projeto);
  const sonsEm = porSegundo(
    vinculadosA(projeto, filmes).map((som) => ({
      inicio: som.clipe.inicio,
      fim: fimDoClipe(som.clipe),
      partes: [som],
    })),
  );
  const comSom = new Set<string>();
  for (const filme of filmes.filter(({ mudo }) => mudo).sort(porInicio)) {
    const proprio = filme.grupo && !comSom.has(filme.grupo) ? filme.grupo : undefined;
    const seus = proprio ? juntosA(filme).filter(({ trilha }) => trilha.tipo === 'audio') : [];
    // The blade may have cut the sound elsewhere: the film then begins over the one before its own.
    const desde = Math.min(...seus.map(({ clipe }) => clipe.inicio));
    const ali = desde > filme.inicio + MENOR_TRECHO ? sonsEm(filme.inicio) : [];
    // The rest of a sound that was divided last is the likeliest.
    const som = ali
      .flatMap(
        ({ partes }) =>
          partes.findLast(({ clipe }) => emSincronia(clipe, filme) && podeDividir(clipe, filme.inicio)) ?? [],
      )
      .at(-1);
    if (som && som.trilha === editada) {
      const lugar = podeDividir(filme, desde) && juntosA(filme).find(({ clipe }) => clipe === filme);
      if (lugar) dividir(lugar, desde);
      filme.grupo = som.clipe.grupo!;
    } else if (som) {
      const resto = dividir(som, filme.inicio, proprio);
      filme.grupo = resto[0]!.clipe.grupo!;
      for (const { partes } of ali) partes.push(...resto);
    }
    if (filme.grupo) comSom.add(filme.grupo);
  }
}

/** A sound that is linked to no film is the voice of the silent one that it runs with. */
function ligarSonsSoltos(projeto: Pick<Projeto, 'trilhas'>): void {
  const filmes = clipesDeVideo(projeto);
  const comFilme = new Set(filmes.map(({ grupo }) => grupo));
  const soltos = projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .flatMap(({ clipes }) => clipes.filter(({ grupo }) => !grupo || !comFilme.has(grupo)));
  if (!soltos.length) return;
  const mudos = filmes.filter(({ mudo }) => mudo);
  const entre = porSegundo(mudos.map((clipe) => ({ clipe, inicio: clipe.inicio, fim: fimDoClipe(clipe) })));
  const grupos = novosGrupos(projeto);
  for (const som of soltos) {
    const filme = entre(som.inicio, fimDoClipe(som)).find(({ clipe }) => emSincronia(clipe, som))?.clipe;
    if (filme) som.grupo = filme.grupo ??= grupos(filme);
  }
}

function repartirFilmes({ clipes }: Trilha, { juntosA, dividir }: Divisao): void {
  const comFilme = new Set<string>();
  for (const som of clipes.toSorted(porInicio)) {
    if (!som.grupo) continue;
    const filme =
      comFilme.has(som.grupo) &&
      juntosA(som).find(
        ({ trilha, clipe }) =>
          trilha.tipo === 'video' && podeDividir(clipe, som.inicio) && emSincronia(clipe, som),
      );
    if (filme) dividir(filme, som.inicio);
    comFilme.add(som.grupo);
  }
}

type Divisao = {
  juntosA: (clipe: Clipe) => readonly ClipeNaTrilha[];
  /** Answers what stands behind that moment, the clip's own half first. That is linked to `novo`, or to nothing else. */
  dividir: (alvo: ClipeNaTrilha, em: number, novo?: string) => readonly ClipeNaTrilha[];
};

/** Divides linked clips as `dividirComVinculados` does, but thousands in a row. */
function criarDivisao({ trilhas }: Pick<Projeto, 'trilhas'>): Divisao {
  const grupos = novosGrupos({ trilhas });
  const porGrupo = new Map<string | undefined, ClipeNaTrilha[]>();
  const anotar = (lugar: ClipeNaTrilha): void => {
    const { grupo } = lugar.clipe;
    const juntos = porGrupo.get(grupo);
    if (juntos) juntos.push(lugar);
    else if (grupo) porGrupo.set(grupo, [lugar]);
  };
  for (const trilha of trilhas.filter(({ trancada }) => !trancada))
    for (const clipe of trilha.clipes) anotar({ trilha, clipe });

  const juntosA = ({ grupo }: Clipe): ClipeNaTrilha[] => porGrupo.get(grupo) ?? [];
  return {
    juntosA,
    dividir(alvo, em, novo) {
      const { grupo } = alvo.clipe;
      const outros = juntosA(alvo.clipe).filter(({ clipe }) => clipe !== alvo.clipe);
      const resto = dividirJuntos([alvo, ...outros], em, (antigo) => novo ?? grupos(`${antigo} ${em}`));
      porGrupo.set(
        grupo,
        [alvo, ...outros].filter(({ clipe }) => clipe.grupo === grupo),
      );
      resto.forEach(anotar);
      return resto;
    },
  };
}

function clipesDeVideo({ trilhas }: Pick<Projeto, 'trilhas'>): Clipe[] {
  return trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
}
