// The clip that a cutting tool works on. The person goes on editing while the engine measures, and an undo
// replaces every record of the project, so a tool holds a way to find its clip and never the clip itself.

import type { ParteUsada } from '../../comum/api.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { primeiroOuvido } from '../../comum/ouvidos.ts';
import type { Clipe, Trilha } from '../../comum/projeto.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { clipePorId, itemSelecionado } from '../app/projeto.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { T } from '../i18n.ts';

/** A clip as it was when the engine was asked about it, and the project that it was in. */
export type Alvo = Pick<Clipe, 'caminho' | 'entrada' | 'saida'> & {
  id: string | undefined;
  abertura: number;
};

/** Those that have a file, in the order of the tracks. */
export function clipesDoProjeto(tipo?: Trilha['tipo']): ClipeNaTrilha[] {
  return APP.projeto.trilhas
    .filter((trilha) => !tipo || trilha.tipo === tipo)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.caminho);
}

/** The selected clip, else the first that is heard on a track of this kind. Null after saying why none can be cut. */
export function alvoDoCorte(semClipe: string, tipo?: Trilha['tipo']): Alvo | null {
  const selecionado = itemSelecionado()?.item;
  const lugar =
    clipesDoProjeto().find(({ clipe }) => clipe === selecionado) ??
    primeiroOuvido(clipesDoProjeto(tipo), APP.projeto.trilhas);
  if (!lugar) recusarAcao(semClipe);
  return lugar && !recusarTrancada(lugar.trilha) ? alvoDe(lugar.clipe) : null;
}

export function alvoDe({ _id, caminho, entrada, saida }: Clipe): Alvo {
  return { id: _id, caminho, entrada, saida, abertura: APP.abertura };
}

/** For a request: what was trimmed away is not measured, and so never comes back. */
export function parteUsada(
  clipe: Pick<Clipe, 'caminho' | 'entrada' | 'saida'>,
): ParteUsada & { caminho: string } {
  return { caminho: clipe.caminho, de: clipe.entrada, ate: clipe.saida ?? undefined };
}

/** Where the clip stands now; null after saying that it is gone. */
export function reencontrar({ id, caminho, abertura }: Alvo): ClipeNaTrilha | null {
  const lugar = clipePorId(id);
  if (APP.abertura === abertura && lugar?.clipe.caminho === caminho) return lugar;
  dizerPorQueSaiu(abertura);
  return null;
}

/** All clips that play the file now; none after saying why. */
export function reencontrarArquivo({ caminho, abertura }: Pick<Alvo, 'caminho' | 'abertura'>): Clipe[] {
  const clipes = clipesDoProjeto().flatMap(({ clipe }) => (clipe.caminho === caminho ? clipe : []));
  if (APP.abertura === abertura && clipes.length) return clipes;
  dizerPorQueSaiu(abertura);
  return [];
}

function dizerPorQueSaiu(abertura: number): void {
  const outro = APP.abertura !== abertura;
  aviso(
    outro
      ? T('outro projeto foi aberto — o resultado não entrou')
      : T('o clipe saiu do projeto — o resultado não entrou'),
    'erro',
  );
}

/** As `reencontrar`, for an edit: it waits for the end of a drag, which the edit would abandon, and respects a lock. */
export async function paraEditar(alvo: Alvo): Promise<ClipeNaTrilha | null> {
  await semArrasto();
  const lugar = reencontrar(alvo);
  return lugar && !recusarTrancada(lugar.trilha) ? lugar : null;
}

/** As `paraEditar`, for one edit of several clips: those that are still there. None after saying why. */
export async function paraEditarJuntos(alvos: readonly Alvo[]): Promise<ClipeNaTrilha[]> {
  await semArrasto();
  const lugares = alvos.flatMap(({ id, caminho, abertura }) => {
    const lugar = APP.abertura === abertura ? clipePorId(id) : undefined;
    return lugar?.clipe.caminho === caminho && !lugar.trilha.trancada ? lugar : [];
  });
  if (!lugares.length && alvos[0]) await paraEditar(alvos[0]);
  return lugares;
}
