// Links each film to the sound that is heard with it, before a tool takes one along with the other. The editor's blade
// divides a picture or a sound alone, and the second half is linked to nothing.

import { novosGrupos, podeDividir } from '../divisao.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { type ClipeNaTrilha, dividirJuntos, emSincronia, vinculadosA } from './ligados.ts';

/**
 * Each silent film gets its own part of the sound. The sounds of the track that is about to be edited stay whole: there,
 * all films over a sound are linked to it, and a film under several sounds is divided between them.
 */
export function repartirSom(projeto: Pick<Projeto, 'trilhas'>, editada?: Trilha): void {
  const soltos = sonsSoltos(projeto);
  if (soltos.length) {
    // Where the blade cut both, the film's beginning is heard in a sound that is linked already.
    darSomAosMudos(projeto, criarDivisao(projeto), editada);
    ligarSonsSoltos(projeto, soltos);
  }
  const divisao = criarDivisao(projeto);
  if (editada?.tipo === 'audio') repartirFilmes(editada, divisao);
  darSomAosMudos(projeto, divisao, editada);
}

function darSomAosMudos(projeto: Pick<Projeto, 'trilhas'>, { dividir }: Divisao, editada?: Trilha): void {
  const filmes = clipesDeVideo(projeto);
  const sons = vinculadosA(projeto, filmes);
  const comSom = new Set<string>();
  for (const filme of filmes.filter(({ mudo }) => mudo).sort(porInicio)) {
    const repartir = !filme.grupo || comSom.has(filme.grupo);
    // The rest of the sound that was divided last is the likeliest.
    const som =
      repartir && sons.findLast(({ clipe }) => emSincronia(clipe, filme) && podeDividir(clipe, filme.inicio));
    if (som && som.trilha === editada) filme.grupo = som.clipe.grupo!;
    else if (som) {
      const resto = dividir(som, filme.inicio);
      filme.grupo = resto[0]!.clipe.grupo!;
      sons.push(...resto);
    }
    if (filme.grupo) comSom.add(filme.grupo);
  }
}

/** Sounds that are linked to no film. */
function sonsSoltos(projeto: Pick<Projeto, 'trilhas'>): Clipe[] {
  const comFilme = new Set(clipesDeVideo(projeto).map(({ grupo }) => grupo));
  return projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .flatMap(({ clipes }) => clipes.filter(({ grupo }) => !grupo || !comFilme.has(grupo)));
}

/** Each is the voice of the silent film that it runs with. */
function ligarSonsSoltos(projeto: Pick<Projeto, 'trilhas'>, soltos: readonly Clipe[]): void {
  const mudos = clipesDeVideo(projeto).filter(({ mudo }) => mudo);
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
  /** Answers what stands behind that moment, the clip's own half first. */
  dividir: (alvo: ClipeNaTrilha, em: number) => readonly ClipeNaTrilha[];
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
    dividir(alvo, em) {
      const { grupo } = alvo.clipe;
      const outros = juntosA(alvo.clipe).filter(({ clipe }) => clipe !== alvo.clipe);
      const resto = dividirJuntos([alvo, ...outros], em, (antigo) => grupos(`${antigo} ${em}`));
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
