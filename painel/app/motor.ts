// Requests to the engine. What each takes and answers is its row of `Rotas`.

import type {
  CaminhoDe,
  Config,
  CorpoDe,
  QueryDe,
  RespostaDe,
  RespostaErro,
  Rota,
  RotaQueResponde,
} from '../../comum/api.ts';
import { criarFila } from '../../comum/fila.ts';
import { ehRegistro, registro } from '../../comum/registro.ts';
import { T } from '../i18n.ts';
import { aviso } from './aviso.ts';
import { APP } from './estado.ts';

/** What follows the route in a call: a GET's query; a POST's body, and then its query where it has one. */
type Argumentos<R extends Rota> = R extends `GET ${string}` ? ComQuery<R> : [corpo: Corpo<R>, ...ComQuery<R>];
type Corpo<R extends Rota> = [CorpoDe<R>] extends [never]
  ? Record<string, never>
  : Extract<CorpoDe<R>, object>;
type ComQuery<R extends Rota> = [QueryDe<R>] extends [never]
  ? []
  : object extends QueryDe<R>
    ? [query?: QueryDe<R>]
    : [query: QueryDe<R>];

const FILA_CONFIG = criarFila();

/** For what is not read as JSON, such as an image's source: `endereco('/api/thumb', { f: caminho })`. */
export function endereco<Caminho extends CaminhoDe<Rota>>(
  caminho: Caminho,
  query: QueryDe<Rota & `${'GET' | 'POST'} ${Caminho}`>,
): string {
  return comQuery(caminho, query);
}

/**
 * The engine's answer or its refusal: `pedir('GET /api/existe', { f })`, `pedir('POST /api/cancelar', { id })`.
 * Fails only when no readable answer comes.
 */
export function pedir<R extends RotaQueResponde<object>>(
  rota: R,
  ...argumentos: Argumentos<R>
): Promise<RespostaDe<R> | RespostaErro>;
export async function pedir(rota: Rota, ...argumentos: unknown[]): Promise<unknown> {
  const [metodo, caminho = ''] = rota.split(' ');
  const [primeiro, segundo] = argumentos;
  const envio =
    metodo === 'GET' ? fetch(comQuery(caminho, primeiro)) : enviar(comQuery(caminho, segundo), primeiro);
  return (await envio).json();
}

/** For a page that is going away: the request outlives it, and only a page that stays hears that it was heeded. */
export function pedirAoSair<R extends Rota & `POST ${string}`>(
  rota: R,
  corpo: Corpo<R>,
  aoAtender?: () => void,
): void {
  enviar(rota.slice('POST '.length), corpo, true)
    .then(({ ok }) => ok && aoAtender?.())
    // A failure means that the engine is gone too, and has ended its own work.
    .catch(() => {});
}

/** For a question that may go unanswered: null when the engine refuses or doesn't answer. */
export async function seResponder<Resposta>(
  pedido: Promise<Resposta | RespostaErro>,
): Promise<Resposta | null> {
  const resposta = await pedido.catch(() => null);
  return recusou(resposta) ? null : resposta;
}

/** For a question that the person waits for: null after a toast has told of the refusal or of the silence. */
export async function ouAvisar<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta | null> {
  const resposta = await pedido.catch(() => ({ erro: T('o motor não respondeu') }));
  if (!recusou(resposta)) return resposta;
  aviso(resposta.erro, 'erro');
  return null;
}

export function recusou(resposta: unknown): resposta is RespostaErro {
  return ehRegistro(resposta) && typeof resposta.erro === 'string' && resposta.erro !== '';
}

/**
 * One write at a time and in order, so that the value written last is the one that stays. The stored settings
 * become `APP.config`; a refusal fails with the engine's sentence.
 */
export function salvarConfig(parcial: Config): Promise<void> {
  return FILA_CONFIG(async () => {
    APP.config = exigirResposta(await pedir('POST /api/config', parcial));
    if (APP.catalogo) APP.catalogo.config = APP.config;
  });
}

/** The catalogue brings the settings along, so it waits its turn among their writes. */
export function relerCatalogo(): Promise<void> {
  return FILA_CONFIG(async () => {
    APP.catalogo = exigirResposta(await pedir('GET /api/catalogo'));
    APP.config = APP.catalogo.config;
  });
}

/** Sends a body without holding it against `Rotas`: the caller's own signature does that. */
export function enviar(caminho: string, corpo: unknown, keepalive = false): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' };
  return fetch(caminho, { method: 'POST', headers, body: JSON.stringify(corpo), keepalive });
}

function exigirResposta<Resposta>(resposta: Resposta | RespostaErro): Resposta {
  if (recusou(resposta)) throw new Error(resposta.erro);
  return resposta;
}

function comQuery(caminho: string, query: unknown): string {
  const pares = Object.entries(registro(query))
    .filter(([, valor]) => valor !== undefined)
    .map(([nome, valor]) => `${nome}=${encodeURIComponent(String(valor))}`);
  return pares.length ? `${caminho}?${pares.join('&')}` : caminho;
}
