// Requests to the engine.

import type { Config, RespostaErro } from '../../comum/api.ts';
import { criarFila } from '../../comum/fila.ts';
import { ehRegistro } from '../../comum/registro.ts';

const FILA_CONFIG = criarFila();

/** `endereco('/api/existe', { f: caminho })` */
export function endereco(rota: string, parametros: Readonly<Record<string, string | number>>): string {
  const pares = Object.entries(parametros).map(([nome, valor]) => `${nome}=${encodeURIComponent(valor)}`);
  return `${rota}?${pares.join('&')}`;
}

/** The engine's answer or its refusal; a body makes it a POST. Fails only when no readable answer comes. */
export async function pedir<Resposta>(rota: string, corpo?: unknown): Promise<Resposta | RespostaErro> {
  return (await (corpo === undefined ? fetch(rota) : enviar(rota, corpo))).json();
}

export function recusou(resposta: unknown): resposta is RespostaErro {
  return ehRegistro(resposta) && typeof resposta.erro === 'string' && resposta.erro !== '';
}

/** One write at a time and in order, so that the value written last is the one that stays. */
export function salvarConfig(parcial: Config): Promise<Response> {
  return FILA_CONFIG(() => enviar('/api/config', parcial));
}

function enviar(rota: string, corpo: unknown): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' };
  return fetch(rota, { method: 'POST', headers, body: JSON.stringify(corpo) });
}
