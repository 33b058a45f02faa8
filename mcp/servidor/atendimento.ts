// When and where each tool call runs, and how the calls end with the server.

import { setTimeout as esperar } from 'node:timers/promises';
import { exigirProjeto } from '../caminhos.ts';
import { chamada, filmesDaChamada, naChamada } from '../chamada.ts';
import { conferirForma, type Ferramenta, segundosNomeados } from '../ferramenta.ts';
import { criarContados } from './contados.ts';
import { type AoProgredir, criarFilhos } from './pai.ts';
import { criarVezes } from './vezes.ts';

type PedidoDeChamada = {
  id: unknown;
  ferramenta: Ferramenta;
  args: unknown;
  pastas: readonly string[] | null;
  /** Whether a film of this call takes a free name where an older one stands. */
  manterFilmes: boolean;
  /** The same text for calls that were chosen together and come one after the other. Empty where nobody tells. */
  mensagem: string;
  aoProgredir: AoProgredir;
};

export type Atendimento = {
  ferramentas: readonly Ferramenta[];
  /** The call takes its place in line before this returns. */
  chamar(pedido: PedidoDeChamada): Promise<unknown>;
  /** Only a long call can be cancelled. */
  cancelar(id: unknown): void;
  /** Short calls are done to the last, the others are aborted, and nothing is left running. Never fails. */
  encerrar(): Promise<void>;
};

/** The server ended under this call, which gets no answer. */
export class Interrompida extends Error {}

type EmCurso = {
  id: unknown;
  nome: string;
  modo: Ferramenta['modo'];
  /** Whether it may go on for minutes. */
  demorada: boolean;
  controle: AbortController;
};

/** Milliseconds in which one of the short calls has to end, or those that may take minutes are given up. */
const PRAZO_DAS_DEMORADAS = 3000;
/** The same for edits, of which the first alone takes longer than that on a very busy machine. */
const PRAZO_DAS_EDICOES = 20_000;
/** Milliseconds that an aborted call may take to tidy up before the server ends without it. */
const PRAZO_PARA_PARAR = 5000;

export function criarAtendimento(ferramentas: readonly Ferramenta[], programa: URL): Atendimento {
  const emCurso = new Map<EmCurso, Promise<unknown>>();
  const naVez = criarVezes();
  const filhos = criarFilhos(programa);
  const contados = criarContados();

  async function executar(
    pedido: PedidoDeChamada,
    { modo, controle: { signal } }: EmCurso,
  ): Promise<unknown> {
    const { ferramenta, pastas, manterFilmes, aoProgredir } = pedido;
    const args = conferirForma(ferramenta, pedido.args);
    const lidos = contados.chegou(pedido.mensagem);
    const projeto = () => (ferramenta.projetoDe ? ferramenta.projetoDe(args) : args.projeto);
    const comecar = async (): Promise<{ fim: Promise<unknown> }> => {
      const nomeado = pastas && args.projeto && projeto();
      if (nomeado && typeof nomeado === 'string') await exigirProjeto(nomeado);
      if (modo === 'longa') {
        // A refusal needs no process.
        ferramenta.conferir(args);
        await filhos.recolhidos();
        signal.throwIfAborted();
        let aoLerProjeto = (): void => {};
        const leu = new Promise<void>((resolver) => {
          aoLerProjeto = resolver;
        });
        const { agente, contado, mostrados, aoContar, aoMostrar } = chamada();
        const noFilho = { nome: ferramenta.nome, args, pastas, manterFilmes, agente, contado, mostrados };
        const fim = filhos.executar(noFilho, { signal, aoProgredir, aoLerProjeto, aoContar, aoMostrar });
        // A child takes a moment to start, in which the next call would change what "clipe 2" means to it.
        if (args.projeto) await Promise.race([leu, fim]);
        return { fim };
      }
      signal.throwIfAborted();
      const fim = ferramenta.executar(args);
      if (!modo) await fim;
      // In a record, or the turn would last until it settles.
      return { fim };
    };
    const campos = {
      pastas,
      filmes: filmesDaChamada(manterFilmes),
      signal,
      segundos: segundosNomeados(ferramenta, args),
    };
    let respondeu = (): void => {};
    const naSuaVez = (caminho: string) => {
      if (!caminho) return naChamada(campos, comecar);
      const conhecido = ferramenta.plano ? contados.paraPlano(caminho) : contados.para(caminho, lidos);
      respondeu = conhecido.respondeu;
      return naChamada({ ...campos, ...conhecido.campos }, comecar);
    };
    try {
      return await (await naVez(projeto, naSuaVez)).fim;
    } finally {
      respondeu();
    }
  }

  async function terminarCurtas(motivo: Interrompida): Promise<void> {
    const curtas = [...emCurso].filter(([{ modo }]) => !modo);
    const fins = curtas.map(([, fim]) => fim);
    await enquantoAcabam(fins, PRAZO_DAS_DEMORADAS);
    for (const [{ demorada, controle }] of curtas) if (demorada) controle.abort(motivo);
    await enquantoAcabam(fins, PRAZO_DAS_EDICOES);
  }

  return {
    ferramentas,

    async chamar(pedido) {
      const { id, ferramenta } = pedido;
      const chamada = {
        id,
        nome: ferramenta.nome,
        modo: modoDe(ferramenta),
        demorada: ferramenta.plano === true || ferramenta.modo === 'longa',
        controle: new AbortController(),
      };
      const fim = executar(pedido, chamada);
      emCurso.set(chamada, fim);
      try {
        return await fim;
      } finally {
        emCurso.delete(chamada);
      }
    },

    cancelar(pedido) {
      for (const { id, nome, modo, controle } of emCurso.keys())
        if (id !== null && id === pedido && modo === 'longa')
          controle.abort(
            new Error(`${nome} cancelada pelo cliente — o que estava sendo gravado foi interrompido`),
          );
    },

    async encerrar() {
      const motivo = new Interrompida('o servidor foi encerrado');
      for (const { modo, controle } of emCurso.keys()) if (modo) controle.abort(motivo);
      await terminarCurtas(motivo);
      for (const { controle } of emCurso.keys()) controle.abort(motivo);
      await Promise.allSettled([
        filhos.recolhidos(),
        Promise.race([Promise.allSettled(emCurso.values()), esperar(PRAZO_PARA_PARAR)]),
        ...ferramentas.map(async (ferramenta) => ferramenta.encerrar?.()),
      ]);
    },
  };
}

/** Until none is left, or none has ended for so long. */
function enquantoAcabam(fins: readonly Promise<unknown>[], ms: number): Promise<void> {
  return new Promise((seguir) => {
    const prazo = setTimeout(seguir, ms);
    for (const fim of fins) fim.finally(() => prazo.refresh()).catch(() => {});
    void Promise.allSettled(fins).then(() => {
      clearTimeout(prazo);
      seguir();
    });
  });
}

function modoDe({ modo }: Ferramenta): Ferramenta['modo'] {
  return modo === 'longa' && process.env.QUOBRIN_MCP_SINCRONO ? undefined : modo;
}
