// A stand-in for the Messages API, served on this machine. It says what the test tells it to say, and refuses the
// requests that the real service refuses, in the same words.

import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { escrito, type Registro, registro, registros } from '../comum/registro.ts';

/** A text of the model, a tool call made by `usar`, several of both, or whatever the function does with the response. */
export type Dito = Parte | readonly Parte[] | ((resposta: ServerResponse) => unknown);
type Parte = string | Registro;

/** The body of a request that was found to be in order. */
export type PedidoDeMensagem = Registro & { messages: Registro[]; tools: Registro[] };

export type ApiDeMensagens = Awaited<ReturnType<typeof fingirMensagens>>;

/** The only key that it accepts. */
export const CHAVE_ACEITA = 'sk-ant-chave-de-teste';

const NOME = /^[a-zA-Z0-9_-]{1,64}$/;
const MEIO_CARACTERE = /\p{Surrogate}/u;

/** The caller must `fechar`. */
export async function fingirMensagens() {
  const pedidos: PedidoDeMensagem[] = [];
  const recusas: string[] = [];
  let dizer: (pedido: PedidoDeMensagem) => Dito | undefined = () => undefined;

  const servidor = createServer(async (req, res) => {
    // A client that has given up takes its request with it.
    const corpo = await text(req).catch(() => '');
    const recusar = (status: number, motivo: string): void => {
      recusas.push(motivo);
      negar(status, motivo)(res);
    };
    if (`${req.method} ${req.url}` !== 'POST /v1/messages') return recusar(404, 'Not Found');
    const semChave = problemaDaChave(req.headers);
    if (semChave) return recusar(401, semChave);
    const [problema] = problemasDe(req.headers, corpo);
    if (problema) return recusar(400, problema);
    const pedido: PedidoDeMensagem = { tools: [], ...JSON.parse(corpo) };
    pedidos.push(pedido);
    const dito = dizer(pedido);
    if (dito === undefined) return recusar(400, 'the test has told no answer for this request');
    if (typeof dito === 'function') dito(res);
    else res.end(JSON.stringify(mensagem(dito)));
  });
  await once(servidor.listen(0, '127.0.0.1'), 'listening');

  return {
    /** For the engine, or the tool, that is to ask this service. */
    env: { QUOBRIN_DIRETOR_BASE: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}` },
    pedidos,
    /** Why it refused requests by itself. Empty while the program speaks the API's language. */
    recusas,
    /** What it says from now on: a list gives one answer to each request. */
    responder(ditos: readonly Dito[] | ((pedido: PedidoDeMensagem) => Dito)): void {
      const fila = typeof ditos === 'function' ? [] : [...ditos];
      dizer = typeof ditos === 'function' ? ditos : () => fila.shift();
    },
    fechar(): void {
      servidor.close().closeAllConnections();
    },
  };
}

let chamadas = 0;

/** The model's call of a tool. */
export function usar(name: string, input: Registro = {}): Registro {
  return { type: 'tool_use', id: `toolu_${++chamadas}`, name, input };
}

/** A refusal of the service. */
export function negar(status: number, motivo: string, cabecalhos: Record<string, string> = {}) {
  return (resposta: ServerResponse): void => {
    resposta.writeHead(status, cabecalhos);
    resposta.end(JSON.stringify({ type: 'error', error: { type: 'erro_de_teste', message: motivo } }));
  };
}

/** The whole answer of the service, with `campos` in place of what it would say of itself. */
export function mensagem(partes: Parte | readonly Parte[], campos: Registro = {}): Registro {
  const content = [partes]
    .flat()
    .map((parte) => (typeof parte === 'string' ? { type: 'text', text: parte } : parte));
  return {
    id: 'msg_teste',
    type: 'message',
    role: 'assistant',
    model: 'teste',
    content,
    stop_reason: content.some(({ type }) => type === 'tool_use') ? 'tool_use' : 'end_turn',
    usage: { input_tokens: 100, output_tokens: 10 },
    ...campos,
  };
}

function problemaDaChave({ 'x-api-key': chave }: IncomingHttpHeaders): string | null {
  if (!chave) return 'x-api-key header is required';
  return chave === CHAVE_ACEITA ? null : 'invalid x-api-key';
}

function* problemasDe(cabecalhos: IncomingHttpHeaders, texto: string): Generator<string> {
  if (!cabecalhos['anthropic-version']) yield 'anthropic-version: header is required';
  if (cabecalhos['content-type'] !== 'application/json') yield 'content-type: must be application/json';
  const corpo = lerInteiro(texto);
  if (typeof corpo === 'string') return yield `The request body is not valid JSON: ${corpo}`;
  const { model, max_tokens, tools, messages } = corpo;
  if (!escrito(model)) yield 'model: Field required';
  if (!(Number(max_tokens) >= 1)) yield 'max_tokens: Input should be greater than or equal to 1';
  yield* problemasDasFerramentas(registros(tools));
  yield* problemasDaConversa(registros(messages));
}

/** The record, or what is wrong with its text. */
function lerInteiro(texto: string): Registro | string {
  let partido = false;
  const vigiar = (chave: string, valor: unknown): unknown => {
    partido ||= MEIO_CARACTERE.test(chave) || (typeof valor === 'string' && MEIO_CARACTERE.test(valor));
    return valor;
  };
  try {
    const corpo = registro(JSON.parse(texto, vigiar));
    return partido ? 'no low surrogate in string' : corpo;
  } catch (erro) {
    return String(erro);
  }
}

function* problemasDasFerramentas(ferramentas: readonly Registro[]): Generator<string> {
  for (const [i, { name, input_schema }] of ferramentas.entries()) {
    if (!NOME.test(escrito(name)))
      yield `tools.${i}.custom.name: String should match pattern '${NOME.source}'`;
    if (registro(input_schema).type !== 'object')
      yield `tools.${i}.custom.input_schema.type: Input should be 'object'`;
    if (!propriedadesDe(registro(input_schema)).every((nome) => NOME.test(nome)))
      yield `tools.${i}.custom.input_schema.properties: Property keys should match pattern '${NOME.source}'`;
  }
  if (new Set(ferramentas.map(({ name }) => name)).size < ferramentas.length)
    yield 'tools: Tool names must be unique.';
}

/** At every depth. */
function propriedadesDe({ properties, items }: Registro): string[] {
  const proprias = registro(properties);
  const dentro = registros([...Object.values(proprias), items]);
  return [...Object.keys(proprias), ...dentro.flatMap(propriedadesDe)];
}

function* problemasDaConversa(mensagens: readonly Registro[]): Generator<string> {
  if (mensagens.length === 0) yield 'messages: at least one message is required';
  if (mensagens[0]?.role !== 'user') yield 'messages: first message must use the "user" role';
  let chamados: unknown[] = [];
  for (const [i, { role, content }] of mensagens.entries()) {
    const blocos = typeof content === 'string' ? [{ type: 'text', text: content }] : registros(content);
    if (blocos.length === 0) yield `messages.${i}: all messages must have non-empty content`;
    if (blocos.some(({ type, text }) => type === 'text' && !escrito(text).trim()))
      yield `messages.${i}: text content blocks must contain non-whitespace text`;

    const resultados = blocos.filter(({ type }) => type === 'tool_result');
    const respondidos = resultados.map(({ tool_use_id }) => tool_use_id);
    const orfao = chamados.find((id) => !respondidos.includes(id));
    if (orfao)
      yield `messages.${i - 1}: \`tool_use\` ids were found without \`tool_result\` blocks immediately after: ${orfao}`;
    const alheio = respondidos.find((id) => !chamados.includes(id));
    if (alheio) yield `messages.${i}: unexpected \`tool_use_id\` found in \`tool_result\` blocks: ${alheio}`;
    if (resultados.some(({ is_error, content: dito }) => is_error && !escrito(dito)))
      yield `messages.${i}: content cannot be empty if \`is_error\` is true`;
    chamados =
      role === 'assistant' ? blocos.filter(({ type }) => type === 'tool_use').map(({ id }) => id) : [];
  }
  if (mensagens.at(-1)?.role !== 'user')
    yield 'This model does not support assistant message prefill. The conversation must end with a user message.';
}
