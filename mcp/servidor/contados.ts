// What the agent knows of each project: its tracks, as the answers have told them that it has read.

import { randomUUID } from 'node:crypto';
import { normalizar, type Projeto } from '../../motor/lib/filme/projeto.ts';
import type { Chamada } from '../chamada.ts';
import type { PlanoMostrado } from '../ferramentas/cortes/aprovar.ts';
import { type FilmeContado, type Marcas, mesmosLugares } from '../projeto/contado.ts';

/** By the real path of each project. */
type Lidos = ReadonlyMap<string, FilmeContado>;

type Contados = {
  /** What the agent knows as it sends a call, which has just arrived. The calls of one message were chosen together. */
  chegou(mensagem: string): Lidos;
  /** For a call on the project with this real path. Ask in the call's turn. */
  para(caminho: string, lidos: Lidos): Conhecido;
  /** For a plan, whose steps see what the ones before them have made. Its answer doesn't tell the tracks that it leaves. */
  paraPlano(caminho: string): Conhecido;
};

type Conhecido = {
  campos: Pick<Chamada, 'agente' | 'contado' | 'aoContar' | 'aoSituar' | 'mostrados' | 'aoMostrar'>;
  /** Call it once the call's answer goes out. */
  respondeu(): void;
};

export function criarContados(): Contados {
  const agente = `-${randomUUID().slice(0, 8)}`;
  /** As the agent's tools have left each film, also where no answer has told that yet. */
  const agora = new Map<string, FilmeContado>();
  /** Of each clip or track that was planned, the last one. */
  const mostrados = new Map<string, PlanoMostrado[]>();
  let lidos: Lidos = new Map();
  let ultima: { mensagem: string; lidos: Lidos } = { mensagem: '', lidos };
  let marcas = 0;
  const novaMarca = (): number => ++marcas;
  return {
    chegou(mensagem) {
      if (!mensagem || mensagem !== ultima.mensagem) ultima = { mensagem, lidos };
      return ultima.lidos;
    },

    para(caminho, sabidos) {
      const [lido, atual] = [sabidos.get(caminho), agora.get(caminho)];
      let contado: FilmeContado | undefined;
      let noTempo: Projeto | undefined;
      return {
        campos: {
          agente,
          contado: lido && atual && { lido, agora: atual },
          aoContar({ projeto, marcas, mudou }) {
            const antes = agora.get(caminho);
            const novo = normalizar(projeto);
            // An undo by the person brings an earlier edit back, and a redo the later one.
            novo._edicaoDeAgente = ultimaEdicao(novo, antes?.projeto);
            contado = {
              projeto: novo,
              marcas: completar(marcas, novo, { antes, novaMarca }),
              mudancas: (antes?.mudancas ?? 0) + Number(mudou),
              quando: Date.now(),
            };
            agora.set(caminho, contado);
          },
          mostrados: mostrados.get(caminho),
          aoMostrar(plano) {
            const outros = mostrados.get(caminho)?.filter(({ alvo }) => alvo !== plano.alvo) ?? [];
            mostrados.set(caminho, [...outros, plano]);
          },
          aoSituar(projeto) {
            noTempo = projeto;
          },
        },
        respondeu() {
          const ultimo = contado ?? lidos.get(caminho);
          if (ultimo && (contado || noTempo)) lidos = new Map([...lidos, [caminho, { ...ultimo, noTempo }]]);
        },
      };
    },

    paraPlano: (caminho) => ({
      campos: { agente },
      respondeu() {
        lidos = new Map([...lidos].filter(([um]) => um !== caminho));
      },
    }),
  };
}

/**
 * A mark for each clip and card. A call that began before another one ended doesn't know the marks which that has left: they
 * stay where the places do. Of the pieces of a clip that was cut, the first one keeps its mark.
 */
function completar(
  marcas: readonly Marcas[],
  { trilhas }: Projeto,
  { antes, novaMarca }: { antes: FilmeContado | undefined; novaMarca: () => number },
): Marcas[] {
  const dadas = new Set<number>();
  const unica = (marca: number): number => {
    const sua = marca && !dadas.has(marca) ? marca : novaMarca();
    dadas.add(sua);
    return sua;
  };
  return trilhas.map((trilha, i) => {
    const [suas, era] = [marcas[i]!, antes?.projeto.trilhas[i]];
    const semMarcas = ![...suas.clipes, ...suas.textos].some(Boolean);
    const ficaram = semMarcas && era && mesmosLugares(era, trilha);
    const { clipes, textos } = (ficaram && antes?.marcas[i]) || suas;
    return { clipes: clipes.map(unica), textos: textos.map(unica) };
  });
}

function ultimaEdicao(...projetos: (Projeto | undefined)[]): string {
  return projetos
    .map((projeto) => projeto?._edicaoDeAgente ?? '')
    .sort()
    .at(-1)!;
}
