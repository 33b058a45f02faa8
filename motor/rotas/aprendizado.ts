// What the program has learned about the person's words: reading, teaching and forgetting it.

import type { RespostaAprendido, TrocaAprendida } from '../../comum/api.ts';
import { escrito, registro, registros } from '../../comum/registro.ts';
import {
  type Aprendizado,
  aprenderDeEdicao,
  aprenderEstilo,
  carregar,
  desaprenderEdicao,
  ensinarCorrecao,
  ensinarTermo,
  esquecerTermo,
  esquecerTudo,
  estiloSugerido,
  salvar,
} from '../lib/fala/aprendizado.ts';
import { endurecerDados } from '../lib/sistema/plataforma.ts';
import type { CorpoLido, Familia } from './rota.ts';

const LINHAS_DO_HISTORICO = 30;

export const APRENDIZADO = {
  'GET /api/aprendizado': {
    atender() {
      // Both tables go out with the highest count first. The page names a correction to forget by
      // its place in this list, so the order here and the one in `aprender` must come from the
      // same function.
      const aprendido = carregar();
      return {
        lexico: maisContados(aprendido.lexico).map(([termo, { contagem, variantes }]) => ({
          termo,
          contagem,
          variantes: [...variantes.keys()],
        })),
        correcoes: maisContados(aprendido.correcoes).map(([, { ouvido, correto, contexto, contagem }]) => ({
          ouvido,
          correto,
          contexto,
          contagem,
        })),
        estilo: estiloSugerido(aprendido),
        confianca: aprendido.confianca,
        historico: aprendido.historico.slice(0, LINHAS_DO_HISTORICO),
      };
    },
  },
  'POST /api/aprendizado': {
    async atender({ lerCorpo }) {
      const pedido = await lerCorpo();
      // The body is read before this, so the callback has nothing to wait for: all changes of one
      // request are made in a single synchronous pass over the state that `salvar` hands it.
      const aprendido = await salvar((estado) => aprender(estado, pedido));
      endurecerDados();
      return { ok: true, ...aprendido };
    },
  },
} satisfies Familia;

/** Of what the request leaves out, nothing is learned or forgotten. */
function aprender(
  estado: Aprendizado,
  pedido: CorpoLido<'POST /api/aprendizado'>,
): Omit<RespostaAprendido, 'ok'> {
  const { termo, cartelas, esquecerCorrecao } = pedido;
  const { de, para, contexto } = registro(pedido.correcao);
  // The person chose from the list that they saw.
  const vistas = maisContados(estado.correcoes);
  const aprendidos = aprenderEdicao(estado, pedido);
  ensinarTermo(estado, escrito(termo));
  ensinarCorrecao(estado, escrito(de), escrito(para), escrito(contexto) || null);
  aprenderEstilo(estado, registros(cartelas));
  esquecerTermo(estado, escrito(pedido.esquecerTermo));
  // The place counts in the list taken before anything was taught. With counts of 5, 3 and 1,
  // place 1 deletes the entry that had 3, even if the steps above have changed the order since. A
  // place outside the list, or one that isn't a number, finds nothing, and the empty list leaves
  // `chave` undefined.
  const [chave] = (typeof esquecerCorrecao === 'number' && vistas[esquecerCorrecao]) || [];
  if (chave !== undefined) estado.correcoes.delete(chave);
  // This comes last, so that it also covers what the same request has just taught; the terms are
  // counted after it.
  if (pedido.esquecerTudo === true) esquecerTudo(estado);
  return { aprendidos, termos: estado.lexico.size };
}

/** Gives what was learned. */
function aprenderEdicao(
  estado: Aprendizado,
  { antes, depois, desfeita, ...pedido }: CorpoLido<'POST /api/aprendizado'>,
): TrocaAprendida[] {
  const lidas = registro(pedido.vizinhas);
  const vizinhas = { antes: escrito(lidas.antes), depois: escrito(lidas.depois) };
  // Learning and undoing share this one tuple, so that an edit is undone with exactly the
  // arguments it was learned with.
  const edicao = [escrito(antes), escrito(depois), vizinhas, escrito(pedido.ouvido) || undefined] as const;
  if (desfeita !== true) return aprenderDeEdicao(estado, ...edicao);
  desaprenderEdicao(estado, ...edicao);
  return [];
}

/**
 * Works on a copy, as `sort` reorders in place. Entries with equal counts keep the order of the
 * map, for the sort is stable.
 */
function maisContados<T extends { contagem: number }>(tabela: ReadonlyMap<string, T>): [string, T][] {
  return [...tabela].sort(([, a], [, b]) => b.contagem - a.contagem);
}
