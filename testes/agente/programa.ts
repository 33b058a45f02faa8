// The real agent interface for tests: through the protocol's official client, or line by line.

import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Registro } from '../../comum/registro.ts';
import { linhasDe } from '../../motor/lib/sistema/linhas.ts';
import { pastaNova } from '../agente.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';

const SERVIDOR = fileURLToPath(new URL('../../mcp/servidor.js', import.meta.url));

type Resultado = { content: { text: string }[]; isError?: boolean };
type OpcoesDoPedido = { signal?: AbortSignal; onprogress?: (aviso: Registro) => void; timeout?: number };

/** What the tests use of the official client. */
type Cliente = {
  listTools(): Promise<{ tools: { name: string }[] }>;
  callTool(params: Registro, esquema?: undefined, opcoes?: OpcoesDoPedido): Promise<Resultado>;
  ping(): Promise<unknown>;
  close(): Promise<void>;
};

export type Agente = {
  cliente: Cliente;
  pid: number;
  /** The tool's value. Its refusal is thrown, with the "Erro: " before it. */
  chamar<R = Registro>(nome: string, args?: Registro, opcoes?: OpcoesDoPedido): Promise<R>;
  fechar(): Promise<void>;
};

export type Mensagem = {
  id?: unknown;
  result?: Resultado & Registro;
  error?: { code: number; message: string };
  method?: string;
  params?: Registro;
};

/** Connects as the README says, from a folder that is not Quobrin's. The test must `fechar`. */
export async function conectar(env: NodeJS.ProcessEnv = {}): Promise<Agente> {
  // By a computed name, which keeps the package's large type declarations out of every build. Where it
  // is not found, `npm ci` installs it.
  const doPacote = (modulo: string) => import(`@modelcontextprotocol/sdk/client/${modulo}.js`);
  const [{ Client }, { StdioClientTransport }] = await Promise.all([doPacote('index'), doPacote('stdio')]);
  const transporte = new StdioClientTransport({
    command: process.execPath,
    args: [SERVIDOR],
    cwd: pastaNova(),
    // By itself the client passes on few variables, and the server would leave the test's own place.
    env: { ...process.env, ...env },
  });
  const cliente = new Client({ name: 'teste', version: '1' });
  await cliente.connect(transporte);
  return {
    cliente,
    pid: transporte.pid,
    chamar: async (name, args = {}, opcoes = {}) =>
      valorDe(
        await cliente.callTool({ name, arguments: args }, undefined, { timeout: PRAZO_LONGO, ...opcoes }),
      ),
    fechar: () => cliente.close(),
  };
}

/** The program with its pipes in the test's hands. The test must `fechar`. */
export function abrirLinhas(env: NodeJS.ProcessEnv = {}, programa = SERVIDOR) {
  const processo = spawn(process.execPath, [programa], { cwd: pastaNova(), env: { ...process.env, ...env } });
  const fechou = new Promise<number | null>((resolver) => processo.on('close', resolver));
  // A server that has ended says so by its exit status.
  processo.stdin.on('error', () => {});
  const recebidas: Mensagem[] = [];
  const erros: string[] = [];
  linhasDe(processo.stdout, (linha) => recebidas.push(JSON.parse(linha)));
  linhasDe(processo.stderr, (linha) => erros.push(linha));

  let ultimoId = 100;
  const enviar = (mensagem: Registro): void => void processo.stdin.write(`${JSON.stringify(mensagem)}\n`);
  const resposta = (id: unknown): Promise<Mensagem> =>
    esperar(`the answer to ${id}`, () => recebidas.find((mensagem) => mensagem.id === id), PRAZO_LONGO);
  const pedir = (method: string, params: Registro = {}, id: unknown = ++ultimoId): Promise<Mensagem> => {
    enviar({ jsonrpc: '2.0', id, method, params });
    return resposta(id);
  };
  const saida = (): Promise<number | null> => esperar('the server to exit', fechou);
  return {
    processo,
    recebidas,
    erros,
    enviar,
    resposta,
    pedir,
    saida,
    /** The text of the tool's result. */
    async chamar(name: string, args: unknown = {}, _meta: Registro = {}, id?: unknown): Promise<string> {
      return (await pedir('tools/call', { name, arguments: args, _meta }, id)).result!.content[0]!.text;
    },
    /** Ends the input, and gives the exit status. */
    fechar(): Promise<number | null> {
      processo.stdin.end();
      return saida();
    },
  };
}

function valorDe<R>({ content, isError }: Resultado): R {
  if (isError) throw new Error(content[0]!.text);
  return JSON.parse(content[0]!.text);
}
