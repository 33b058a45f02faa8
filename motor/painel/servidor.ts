// The request handler: gate, then the route, then the page's files.

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { finished } from 'node:stream/promises';
import type { RespostaErro } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { corpoDe, responder } from '../lib/mesa/http.ts';
import { Negativa } from '../rotas/rota.ts';
import { deOutraConta } from './contas.ts';
import { lerEndereco } from './endereco.ts';
import { servirPagina } from './estaticos.ts';
import { CABECALHOS_SEGURANCA, motivoDeRecusa } from './portaria.ts';
import { rotaPara, rotasDe } from './tabela.ts';

export function criarServidor(): Server {
  const servidor = createServer(
    {
      // The gate refuses a request without `Host` itself, with its own words.
      requireHostHeader: false,
      // A long recording from a slow disk takes more than the five minutes that Node grants a request.
      requestTimeout: 0,
      // Only the client closes an idle connection: a request sent just as the server did so would be lost.
      keepAliveTimeout: 0,
    },
    (req, resposta) => void atender(req, resposta),
  );
  return servidor.on('connection', (conexao) => {
    if (deOutraConta(conexao)) alheias.add(conexao);
  });
}

/** The connections of this computer's other accounts. */
const alheias = new WeakSet<Socket>();

/** Never fails: whatever goes wrong in a route becomes its answer. */
async function atender(req: IncomingMessage, resposta: ServerResponse): Promise<void> {
  try {
    await encaminhar(req, resposta);
  } catch (erro) {
    console.error(`[painel] ${req.method} ${req.url} falhou:`, pilhaDe(erro));
    await responderFalha(resposta, erro);
  }
}

async function encaminhar(req: IncomingMessage, resposta: ServerResponse): Promise<void> {
  const endereco = lerEndereco(req.url ?? '');
  if (!endereco) return recusar(resposta, 400, 'endereço inválido');
  for (const [nome, valor] of Object.entries(CABECALHOS_SEGURANCA)) resposta.setHeader(nome, valor);
  if (alheias.has(req.socket))
    return recusar(resposta, 403, 'este Quobrin é de outra conta deste computador');
  const rotas = rotasDe(endereco.caminho);
  const motivo = await motivoDeRecusa(req.headers, endereco, rotas);
  if (motivo) return recusar(resposta, 403, motivo);
  const rota = rotaPara(req.method, rotas);
  if (!rota) return servirPagina(endereco.caminho, resposta);
  const retorno = await rota.atender({ req, query: endereco.query, lerCorpo: () => corpoDe(req) }, resposta);
  if (retorno instanceof Negativa) responder(resposta, retorno.status, retorno.corpo);
  else if (retorno !== undefined) responder(resposta, 200, retorno);
}

/** What is written about an error: the records that some carry along may be long, or private. */
export function pilhaDe(erro: unknown): unknown {
  return erro instanceof Error ? erro.stack : erro;
}

async function responderFalha(resposta: ServerResponse, erro: unknown): Promise<void> {
  if (resposta.headersSent) {
    // Ended in the usual way, half an answer would pass for a whole one.
    if (!resposta.writableEnded) resposta.destroy();
    return;
  }
  const mensagem = mensagemDe(erro);
  const status = statusDe(erro);
  if (status) await recusar(resposta, status, mensagem);
  else await recusar(resposta, 500, `o motor não conseguiu atender: ${mensagem}`);
}

async function recusar(resposta: ServerResponse, status: number, erro: string): Promise<void> {
  const { req, shouldKeepAlive } = resposta;
  // A client that is still sending would see a reset instead of the answer that closes its connection.
  if (!shouldKeepAlive && !req.complete) await finished(req.resume()).catch(() => {});
  responder(resposta, status, { erro } satisfies RespostaErro);
}

function statusDe(erro: unknown): number | null {
  if (!(erro instanceof Error) || !('status' in erro) || typeof erro.status !== 'number') return null;
  return erro.status >= 400 && erro.status <= 599 ? erro.status : null;
}
