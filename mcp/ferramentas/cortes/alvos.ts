// Which clips a cut by sound or speech is for: the one that was named, or all of the track in which somebody speaks.

import type { PalavraFalada } from '../../../comum/api.ts';
import type { ClipeNaTrilha } from '../../../comum/clipes.ts';
import { arquivosOuvidos, type Falas, quemFala } from '../../../comum/falas.ts';
import { faladosJuntos } from '../../../comum/ouvidos.ts';
import type { Projeto, Trilha } from '../../../comum/projeto.ts';
import { doCache, FaltaInstalar, transcrever } from '../../../motor/lib/fala/transcricao.ts';
import { SondaInterrompida } from '../../../motor/lib/programas/ff.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { chamada } from '../../chamada.ts';
import {
  acharTrilha,
  exigirDestrancada,
  medir,
  medirAoLado,
  reencontrar,
  reencontrarTrilha,
  verClipe,
} from '../../projeto.ts';

type Pedido = { trilha?: string | number; clipe?: string | number; idioma?: string };

type Opcoes = {
  /** Whether the clips are cut, and not only looked at. */
  corta: boolean;
};

/** As the project stands when it is asked: slow work lies between. */
export type Alvos = (projeto: Projeto) => ClipeNaTrilha[];

export async function alvosDoCorte(
  projeto: Projeto,
  { idioma, trilha: ref, clipe }: Pedido,
  { corta }: Opcoes,
): Promise<Alvos> {
  const daTrilha = acharTrilha(projeto, ref);
  if (corta) exigirDestrancada(daTrilha);
  if (clipe !== undefined) {
    const alvo = { trilha: daTrilha, clipe: verClipe(daTrilha, clipe) };
    return (agora) => [reencontrar(agora, alvo)];
  }
  const lugaresEm: Alvos = (agora) => {
    const trilha = reencontrarTrilha(agora, daTrilha);
    return trilha.clipes.map((um) => ({ trilha, clipe: um }));
  };
  const comSom = await medirAoLado(projeto, lugaresEm(projeto));
  const falas = await ouvirTrilha(projeto, daTrilha, idioma);
  const alvos: Alvos = (agora) => lugaresEm(agora).filter(quemFala(agora, { falas, comSom }));
  if (!alvos(projeto).length)
    throw new Error(
      `ninguém fala nos clipes da trilha "${daTrilha.nome}" — para cortar um deles pelo som, passe clipe. Nada foi alterado.`,
    );
  return alvos;
}

/** Hears what nobody has heard yet on the track, where it plays several files to be told apart. */
async function ouvirTrilha(projeto: Projeto, { clipes }: Trilha, idioma?: string): Promise<Falas> {
  const falas = new Map<string, readonly PalavraFalada[] | null>();
  const daTrilha: string[] = [];
  for (const arquivo of arquivosOuvidos(projeto)) {
    const soa = await temSom(arquivo);
    falas.set(arquivo, soa ? ((await doCache(arquivo))?.palavras ?? null) : []);
    if (soa && clipes.some(({ caminho }) => caminho === arquivo)) daTrilha.push(arquivo);
  }
  for (const arquivo of daTrilha.length > 1 ? daTrilha : []) {
    if (falas.get(arquivo)) continue;
    const filme = faladosJuntos(projeto.trilhas, arquivo);
    const lida = await transcrever(arquivo, { idioma, filme, signal: chamada().signal }).catch(semModelo);
    falas.set(arquivo, lida?.palavras ?? null);
  }
  return falas;
}

/** A file that is lost or broken says nothing. */
async function temSom(arquivo: string): Promise<boolean> {
  try {
    return (await existe(arquivo)) && (await medir(arquivo)).temAudio;
  } catch (erro) {
    if (erro instanceof SondaInterrompida) throw erro;
    return false;
  }
}

/** Where nothing is installed to hear with, the sound of the files decides. */
function semModelo(erro: unknown): null {
  if (erro instanceof FaltaInstalar) return null;
  throw erro;
}
