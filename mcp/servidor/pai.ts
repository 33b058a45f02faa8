// The server's side of a long tool: one child for each call, so that a cancel can end all that it started.

import type { ChildProcess } from 'node:child_process';
import { mensagemDe } from '../../comum/erros.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { registro } from '../../comum/registro.ts';
import { MODO_FILHO, type PedidoAoFilho } from '../../motor/lib/agente/ferramenta-em-filho.ts';
import { varrerRestos } from '../../motor/lib/sistema/lixo.ts';
import { registrarExternas } from '../../motor/lib/sistema/rede.ts';
import { iniciarScript, matarArvore } from '../../motor/lib/sistema/tarefas/filho.ts';
import type { Chamada } from '../chamada.ts';
import type { PlanoMostrado } from '../ferramentas/cortes/aprovar.ts';
import type { Relato } from '../projeto/contado.ts';

export type AoProgredir = (segundos: number, frase: string) => void;

type Acompanhamento = {
  signal: AbortSignal;
  aoProgredir: AoProgredir;
  aoLerProjeto(): void;
  aoContar: Chamada['aoContar'];
  aoMostrar: Chamada['aoMostrar'];
};

type Filhos = {
  /** The tool's value. An abort fails the call at once, with its reason, and ends the child afterwards. */
  executar(pedido: PedidoAoFilho, acompanhamento: Acompanhamento): Promise<unknown>;
  /** Waits until the children that were cancelled are gone with their files: each still holds its film's name. */
  recolhidos(): Promise<unknown>;
};

const BATIMENTO_PADRAO_MS = 5000;
/** A last message may be read just after the exit. */
const FOLGA_DA_SAIDA_MS = 50;
const LETRAS_DO_ERRO = 600;

export function criarFilhos(programa: URL): Filhos {
  let recolhidos: Promise<unknown> = Promise.resolve();
  return {
    recolhidos: () => recolhidos,

    async executar(pedido, acompanhamento) {
      const filho = iniciar(programa, pedido.nome);
      const recolher = (): void => {
        recolhidos = Promise.all([recolhidos, matarArvore(filho).then(varrerRestos)]);
      };
      const batimento = iniciarBatimento(pedido.nome, acompanhamento.aoProgredir);
      try {
        return await desfecho(filho, pedido, acompanhamento, recolher);
      } finally {
        clearInterval(batimento);
      }
    },
  };
}

function iniciar(programa: URL, nome: string): ChildProcess {
  try {
    return iniciarScript(programa, [MODO_FILHO]);
  } catch (erro) {
    throw naoIniciou(nome, erro);
  }
}

function iniciarBatimento(nome: string, aoProgredir: AoProgredir): NodeJS.Timeout {
  const pedido = numero(process.env.QB_MCP_BATIMENTO_MS);
  const inicio = performance.now();
  const bater = (): void => {
    const segundos = (performance.now() - inicio) / 1000;
    aoProgredir(arredondar(segundos, 1), `${nome} em andamento há ${Math.round(segundos)} s`);
  };
  return setInterval(bater, pedido > 0 ? pedido : BATIMENTO_PADRAO_MS);
}

/** The first ending wins. `recolher` is called for a child that may have had no chance to clean up. */
function desfecho(
  filho: ChildProcess,
  pedido: PedidoAoFilho,
  { signal, aoLerProjeto, aoContar, aoMostrar }: Acompanhamento,
  recolher: () => void,
): Promise<unknown> {
  return new Promise((responder, recusar) => {
    let acabou = false;
    let erros = '';
    const interromper = (motivo: unknown): void => {
      if (acabou) return;
      acabou = true;
      recolher();
      recusar(motivo);
    };
    filho.stdout?.resume();
    filho.stderr?.setEncoding('utf8').on('data', (pedaco) => {
      erros = (erros + pedaco).slice(-LETRAS_DO_ERRO);
    });
    filho.on('message', (recado) => {
      const { leuProjeto, contou, mostrou, rede, fim, resultado, erro } = registro(recado);
      registrarExternas(rede);
      if (leuProjeto) aoLerProjeto();
      if (contou) aoContar?.(contou as Relato);
      if (mostrou) aoMostrar?.(mostrou as PlanoMostrado);
      if (erro === undefined && !fim) return;
      acabou = true;
      if (fim) responder(resultado);
      else recusar(new Error(mensagemDe(erro)));
    });
    filho.on('error', (erro) => interromper(naoIniciou(pedido.nome, erro)));
    filho.on('exit', (codigo, sinal) => {
      const causa = sinal ?? `código ${codigo}`;
      setTimeout(() => interromper(parouDeRepente(pedido.nome, causa, erros)), FOLGA_DA_SAIDA_MS);
    });
    signal.addEventListener('abort', () => interromper(signal.reason));
    // A child that can't take the request says why by its exit.
    filho.send?.(pedido, () => {});
  });
}

function naoIniciou(nome: string, erro: unknown): Error {
  return new Error(`não consegui iniciar a ferramenta ${nome}: ${mensagemDe(erro)}`);
}

function parouDeRepente(nome: string, causa: string, erros: string): Error {
  const ultima = erros.trim().split('\n').at(-1)!.slice(0, 200);
  return new Error(`a ferramenta ${nome} parou de repente (${causa})${ultima && `: ${ultima}`}`);
}
