// What the agent knows of each project: its tracks, as the last answer told them.

import { normalizar, type Projeto } from '../../motor/lib/filme/projeto.ts';
import type { Chamada } from '../chamada.ts';

/** Calls up to the one with the number `ate` were sent before the agent could read of a change by the person. */
type Contado = { projeto: Projeto; ate: number };

type Contados = {
  /** Numbers a call that has just arrived. Those of one message have the number of the first. */
  chegou(mensagem: string): number;
  /**
   * For a call on the project with this real path. Ask in the call's turn: an agent that sends several at once means each to
   * find the one before it done.
   */
  para(caminho: string, numero: number): Pick<Chamada, 'contado' | 'aoContar'>;
};

export function criarContados(): Contados {
  const contados = new Map<string, Contado>();
  let chegadas = 0;
  let ultima = { mensagem: '', numero: 0 };
  return {
    chegou(mensagem) {
      if (!mensagem || mensagem !== ultima.mensagem) ultima = { mensagem, numero: ++chegadas };
      return ultima.numero;
    },

    para(caminho, numero) {
      const sabido = contados.get(caminho);
      const atrasada = sabido !== undefined && numero <= sabido.ate;
      return {
        // Of a film that the person has changed, an earlier call knows no place.
        contado: atrasada ? { ...sabido.projeto, trilhas: [] } : sabido?.projeto,
        aoContar(projeto, mudou) {
          const antes = contados.get(caminho);
          const contado = normalizar(projeto);
          // An undo by the person brings an earlier edit back, and a redo the later one.
          contado._edicaoDeAgente = ultimaEdicao(contado, antes?.projeto);
          contados.set(caminho, { projeto: contado, ate: mudou && !atrasada ? chegadas : (antes?.ate ?? 0) });
        },
      };
    },
  };
}

function ultimaEdicao(...projetos: (Projeto | undefined)[]): string {
  return projetos
    .map((projeto) => projeto?._edicaoDeAgente ?? '')
    .sort()
    .at(-1)!;
}
