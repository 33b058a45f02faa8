// Which clips a cut by sound or speech is for: the one that was named, or all of the track in which somebody speaks.

import { type ClipeNaTrilha, type ComSom, criarGravadosJuntos } from '../../../comum/clipes.ts';
import { dizAlgo, faladosJuntos, quemSoa } from '../../../comum/ouvidos.ts';
import { type PalavraCronometrada, type Projeto, tempoParado } from '../../../comum/projeto.ts';
import { doCache, transcrever } from '../../../motor/lib/fala/transcricao.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { chamada } from '../../chamada.ts';
import { acharAlvo, acharTrilha, medirAoLado, reencontrar, reencontrarTrilha } from '../../projeto.ts';

type Pedido = { trilha?: string | number; clipe?: string | number; idioma?: string };

/** By file; null where nobody could hear it. */
type Falas = Map<string, readonly PalavraCronometrada[] | null>;

/** As the project stands when it is asked: slow work lies between. */
export type Alvos = (projeto: Projeto) => ClipeNaTrilha[];

export async function alvosDoCorte(projeto: Projeto, { idioma, ...pedido }: Pedido): Promise<Alvos> {
  const { clipe } = pedido;
  if (clipe !== undefined) {
    const alvo = acharAlvo(projeto, { ...pedido, clipe });
    return (agora) => [reencontrar(agora, alvo)];
  }
  const trilha = acharTrilha(projeto, pedido.trilha);
  const lugares = trilha.clipes.map((um) => ({ trilha, clipe: um }));
  const comSom = await medirAoLado(projeto, lugares);
  const falas = await ouvirQuemFala(projeto, lugares, idioma);
  const alvos: Alvos = (agora) => quemFala(agora, reencontrarTrilha(agora, trilha), { falas, comSom });
  if (!alvos(projeto).length)
    throw new Error(
      `ninguém fala nos clipes da trilha "${trilha.nome}" — para cortar um deles pelo som, passe clipe. Nada foi alterado.`,
    );
  return alvos;
}

/** Hears the files of which nobody knows what they say, where there are several to be told apart. */
async function ouvirQuemFala(
  projeto: Projeto,
  lugares: readonly ClipeNaTrilha[],
  idioma?: string,
): Promise<Falas> {
  const { signal } = chamada();
  const soa = quemSoa(projeto.trilhas);
  const falas: Falas = new Map();
  // A lost file says nothing.
  for (const arquivo of new Set(projeto.trilhas.flatMap(({ clipes }) => clipes.map((um) => um.caminho))))
    if (await existe(arquivo)) falas.set(arquivo, (await doCache(arquivo))?.palavras ?? null);
  const ouvidos = lugares.filter(
    ({ clipe }) => soa(clipe) && !tempoParado(clipe) && falas.has(clipe.caminho),
  );
  const arquivos = new Set(ouvidos.map(({ clipe }) => clipe.caminho));
  for (const arquivo of arquivos.size > 1 ? arquivos : []) {
    if (falas.get(arquivo)) continue;
    const filme = faladosJuntos(projeto.trilhas, arquivo);
    // Without a speech model, its sound decides.
    const lida = await transcrever(arquivo, { idioma, filme, signal }).catch(() => null);
    signal.throwIfAborted();
    falas.set(arquivo, lida?.palavras ?? null);
  }
  return falas;
}

/** Photos, muted shots and those in which nobody speaks stay whole. A muted camera is heard by its microphones. */
function quemFala(
  projeto: Projeto,
  trilha: ClipeNaTrilha['trilha'],
  { falas, comSom }: { falas: Falas; comSom: ComSom },
): ClipeNaTrilha[] {
  const soa = quemSoa(projeto.trilhas);
  const gravadosCom = criarGravadosJuntos(projeto, comSom);
  const fala = ({ clipe }: ClipeNaTrilha): boolean => {
    const palavras = falas.get(clipe.caminho);
    return soa(clipe) && (palavras === null || (palavras !== undefined && dizAlgo(clipe, palavras)));
  };
  return trilha.clipes
    .map((clipe) => ({ trilha, clipe }))
    .filter((lugar) => !tempoParado(lugar.clipe) && [lugar, ...gravadosCom(lugar)].some(fala));
}
