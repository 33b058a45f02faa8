// What the phone's server answers. Anyone on the network can reach it, so everything lies behind a session's
// token, and a refusal says nothing more than that.

import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { OrdemAoCelular } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { registro } from '../../../../comum/registro.ts';
import { bloqueado, contarErro } from './bloqueio.ts';
import { type RespostaAoCelular, receberPedaco } from './pedacos.ts';
import { marcarInicio, prolongar, type Sessao, sessaoDoToken } from './sessoes.ts';

type Resposta = RespostaAoCelular | { status: number; tipo: 'text/html' | 'text/plain'; texto: string };
type Atendente = (sessao: Sessao, req: IncomingMessage, query: URLSearchParams) => Promise<Resposta>;

const SEGURANCA = {
  'Cache-Control': 'no-store',
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'X-Frame-Options': 'DENY',
  'Content-Security-Policy':
    "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; connect-src 'self'; " +
    "media-src 'self' blob:; img-src data:; base-uri 'none'; form-action 'none'",
};

/** The build makes it from `painel/celular/`, with script and styles inside. */
const PAGINA = new URL('../../../../pagina/celular.html', import.meta.url);

const ENDERECO = /^\/c\/([A-Za-z0-9]{10})(\/[a-z]+)?(?:\?(.*))?$/;
const TETO_PEDACO = 16 * 1024 * 1024;
const TETO_INFO = 4096;
const OK: Resposta = { status: 200, corpo: { ok: true } };

/** By method, and by what follows the token. */
const ROTAS: Readonly<Record<string, Atendente>> = {
  async 'GET /'(sessao, { headers }) {
    const pagina = ++sessao.paginas;
    // The page that is opened last films; once one does, no other takes its place.
    if (!sessao.filmando) {
      sessao.camera = pagina;
      sessao.conectado = true;
      if (sessao.estado === 'aguardando') sessao.estado = 'conectado';
      sessao.dispositivo = (headers['user-agent'] ?? '').replace(/[^ -~]/g, '').slice(0, 120) || null;
      sessao.perguntouEm = Date.now();
    }
    prolongar(sessao);
    return { status: 200, tipo: 'text/html', texto: await paginaDoCelular(sessao.token, pagina) };
  },
  async 'GET /estado'(sessao) {
    const { comando, esperado } = sessao;
    sessao.perguntouEm = Date.now();
    return { status: 200, corpo: { comando, pedacos: esperado } satisfies OrdemAoCelular };
  },
  async 'POST /info'(sessao, req) {
    sessao.mime = mimeDe(await lerCorpo(req, TETO_INFO)) ?? sessao.mime;
    return OK;
  },
  async 'POST /iniciou'(sessao) {
    // A notice that the network held back must not reopen a session that was stopped meanwhile.
    if (!sessao.parada) marcarInicio(sessao);
    sessao.filmando = true;
    return OK;
  },
  'POST /chunk': (sessao, req, query) =>
    receberPedaco(sessao, query.get('n') ?? '', () => lerCorpo(req, TETO_PEDACO)),
  async 'POST /fim'(sessao, _req, query) {
    sessao.totalDeclarado = numero(query.get('total')) || sessao.esperado;
    sessao.fimEm ??= Date.now();
    return { status: 200, corpo: { ok: true, recebidos: sessao.esperado } };
  },
};

export function atender(req: IncomingMessage, saida: ServerResponse): void {
  encaminhar(req).then(
    (resposta) => enviar(saida, resposta),
    // A body that broke off or passed its limit has no connection left, and the phone sends it again.
    () => enviar(saida, recusa(500)),
  );
}

export async function paginaDoCelular(token: string, pagina = 1): Promise<string> {
  return (await readFile(PAGINA, 'utf8')).replace('{{token}}', token).replace('{{pagina}}', `${pagina}`);
}

async function encaminhar(req: IncomingMessage): Promise<Resposta> {
  const ip = req.socket.remoteAddress ?? '';
  if (bloqueado(ip)) return recusa(429);
  const [, token = '', rota = '/', query] = ENDERECO.exec(req.url ?? '') ?? [];
  const sessao = sessaoDoToken(token);
  if (!sessao) {
    contarErro(ip);
    return recusa(404);
  }
  const perguntas = new URLSearchParams(query);
  // For the other pages, on a second phone or in a second tab, the session is over: two films would get mixed.
  const ehCamera = Number(perguntas.get('pagina') ?? sessao.camera) === sessao.camera;
  const atender = ehCamera ? ROTAS[`${req.method} ${rota}`] : undefined;
  return atender?.(sessao, req, perguntas) ?? recusa(404);
}

function recusa(status: number): Resposta {
  return { status, tipo: 'text/plain', texto: status === 404 ? 'não encontrado' : 'recusado' };
}

function enviar(saida: ServerResponse, resposta: Resposta): void {
  const [tipo, texto] =
    'corpo' in resposta
      ? ['application/json', JSON.stringify(resposta.corpo)]
      : [resposta.tipo, resposta.texto];
  saida.writeHead(resposta.status, { ...SEGURANCA, 'Content-Type': `${tipo}; charset=utf-8` }).end(texto);
}

/** A body over the limit loses its connection, without an answer. */
async function lerCorpo(req: IncomingMessage, teto: number): Promise<Buffer> {
  const partes: Buffer[] = [];
  let total = 0;
  for await (const parte of req) {
    total += parte.length;
    if (total > teto) {
      req.socket.destroy();
      throw new Error(`o corpo passa de ${teto} bytes`);
    }
    partes.push(parte);
  }
  return Buffer.concat(partes);
}

function mimeDe(corpo: Buffer): string | null {
  try {
    const { mime } = registro(JSON.parse(corpo.toString()));
    return typeof mime === 'string' ? mime.slice(0, 120) : null;
  } catch {
    // The type only chooses the raw file's extension; ffmpeg goes by the content.
    return null;
  }
}
