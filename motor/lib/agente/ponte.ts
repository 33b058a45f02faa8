// The engine's own client of the agent interface: one child for the whole engine, asked in JSON-RPC lines.

import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { escrito, type Registro, registro, registros } from '../../../comum/registro.ts';
import { marcarPrazo, type Prazo } from '../sistema/prazo.ts';
import { registrarExternas } from '../sistema/rede.ts';

export type Ponte = {
  /** False once the child has ended, or has failed to start. */
  readonly vivo: boolean;
  /** The answer to `initialize`. A request needn't wait for it. */
  pronto: Promise<unknown>;
  /** Gives the request's `result`. */
  pedir(metodo: string, params: Registro): Promise<Registro>;
};

type Espera = {
  responder(resultado: Registro): void;
  recusar(erro: Error): void;
  prazo: Prazo | undefined;
};

const SERVIDOR = fileURLToPath(new URL('../../../mcp/servidor.js', import.meta.url));
/** Seconds without an answer, or without a sign from a long tool that it is still working. */
const PRAZO_S = 480;

let atual: Ponte | undefined;

/** The live bridge; a new one when there is none, or its child has died. */
export function ponteMCP(): Ponte {
  if (!atual?.vivo) atual = criarPonte(process.execPath, [SERVIDOR]);
  return atual;
}

/**
 * The tool's text, which with `recusou` is its refusal. Fails only when the bridge does. With `manterFilmes` a film
 * takes the next free name where an older one stands. Calls of the same `mensagem` were all chosen before the first was answered.
 */
export async function chamarPelaPonte(
  nome: string,
  args: Registro,
  limites: { pastasPermitidas: readonly string[]; manterFilmes?: boolean; mensagem?: string },
): Promise<{ texto: string; recusou: boolean }> {
  const params = { name: nome, arguments: args, _meta: limites };
  const { content, isError } = await ponteMCP().pedir('tools/call', params);
  return { texto: escrito(registros(content)[0]?.text), recusou: isError === true };
}

export function criarPonte(programa: string, args: readonly string[]): Ponte {
  // Not `iniciarFilho`, which kills at the engine's exit. This child ends by its closed input, and so has the
  // time to close its recordings.
  const filho = spawn(programa, args, {
    stdio: ['pipe', 'pipe', 'ignore'],
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
    windowsHide: true,
  });
  const esperas = new Map<unknown, Espera>();
  let queda: Error | undefined;
  let ultimoId = 0;
  let sobra = '';

  const cair = (frase: string): void => {
    queda ??= new Error(frase);
    for (const { recusar } of esperas.values()) recusar(queda);
  };
  filho.on('error', ({ message }) => cair(`a ponte com o MCP não subiu: ${message}`));
  // Not "exit": an answer may still be in the pipe then.
  filho.on('close', (codigo, sinal) =>
    cair(`a ponte com o MCP caiu (${sinal ?? `código ${codigo}`}) — tente de novo`),
  );
  // A child that can't take a request says why by its end.
  filho.stdin.on('error', () => {});
  filho.stdout.setEncoding('utf8').on('data', (pedaco: string) => {
    // Not `linhasDe`: it also ends a line at U+2028, which JSON allows inside a text.
    const linhas = (sobra + pedaco).split('\n');
    sobra = linhas.pop()!;
    for (const { id, result, error, params } of linhas.map(interpretar)) {
      registrarExternas(registro(registro(result)._meta).rede);
      if (id === undefined) esperas.get(registro(params).progressToken)?.prazo?.renovar();
      else if (error) esperas.get(id)?.recusar(new Error(escrito(registro(error).message)));
      else esperas.get(id)?.responder(registro(result));
    }
  });

  async function pedir(method: string, params: Registro): Promise<Registro> {
    if (queda) throw new Error(`a ponte com o MCP está fechada: ${queda.message}`);
    const id = ++ultimoId;
    if (method === 'tools/call')
      params = { ...params, _meta: { ...registro(params._meta), progressToken: id } };
    let prazo: Prazo | undefined;
    try {
      return await new Promise((responder, recusar) => {
        const desistir = (): void => recusar(new Error(`o MCP não respondeu em ${PRAZO_S} s`));
        // A plan gives no sign, and would be reported as failed before it changes the project.
        if (params.name !== 'executar_plano') prazo = marcarPrazo(PRAZO_S * 1000, desistir);
        esperas.set(id, { responder, recusar, prazo });
        filho.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', id, method, params })}\n`);
      });
    } finally {
      prazo?.soltar();
      esperas.delete(id);
    }
  }

  const pronto = pedir('initialize', {
    protocolVersion: '2024-11-05',
    capabilities: {},
    clientInfo: { name: 'quobrin-diretor', version: '1' },
  });
  // Whoever doesn't wait for it hears of the failure from their own request.
  pronto.catch(() => {});
  return {
    get vivo() {
      return !queda;
    },
    pronto,
    pedir,
  };
}

/** A line that is no JSON answers nobody. */
function interpretar(linha: string): Registro {
  try {
    return registro(JSON.parse(linha));
  } catch {
    return {};
  }
}
