// One question to the service, and its refusals as sentences.

import { escrito, type Registro, registro } from '../../../../comum/registro.ts';
import { pedirAoServico } from '../servico.ts';
import { FalhaVeo } from './falha.ts';

const ENDERECO = 'https://generativelanguage.googleapis.com/v1beta';
const ROTULO = 'geração de vídeo por IA no Google (Veo) — pedida por você';

/** A server on this machine may stand in for the service, so that trying it costs nothing. */
function base(): string {
  return process.env.QB_VEO_BASE || ENDERECO;
}

/** Asks below the base address; with a body it is a POST. Fails with `FalhaVeo` alone. */
export async function perguntar(chave: string, caminho: string, corpo?: object): Promise<Registro> {
  const { json } = await pedir(chave, `${base()}/${caminho}`, { ...(corpo && { corpo }), prazo: 60_000 });
  return registro(json);
}

/** The film may lie on a storage of its own, which never sees the key. */
export async function baixar(chave: string, endereco: string): Promise<Buffer> {
  const { bytes } = await pedir(chave, endereco, { prazo: 180_000 });
  // An office's login page comes with status 200 too.
  if (/^\s*</.test(bytes.toString('latin1', 0, 100)))
    throw new FalhaVeo('rede', 'a rede entregou uma página no lugar do vídeo — confira a internet');
  return bytes;
}

/** `mensagem` is the service's own, in English. */
export function falhaDe(status: number, mensagem: string): FalhaVeo {
  if (status === 400 && /api key not valid|api_key_invalid/i.test(mensagem)) return chaveRecusada();
  if (status === 403) return semAcesso();
  if (status === 429)
    return new FalhaVeo(
      'cota',
      'o Google recusou por cota (muitas gerações seguidas) — espere um minuto e tente de novo',
    );
  if (status === 400 && /safety|blocked|policy/i.test(mensagem))
    return new FalhaVeo(
      'recusado',
      'o Google recusou o pedido pelas regras de conteúdo — reescreva a descrição',
    );
  const detalhe = mensagem && `: ${mensagem.slice(0, 160)}`;
  return new FalhaVeo('rede', `o Google respondeu ${status}${detalhe}`);
}

export function semAcesso(): FalhaVeo {
  return new FalhaVeo(
    'permissao',
    'a chave não tem acesso ao Veo — ative o faturamento do projeto no Google AI Studio',
  );
}

async function pedir(chave: string, endereco: string, pedido: { corpo?: object; prazo: number }) {
  // With such a sign in it the request fails, and the error quotes the key.
  if (/[^!-~]/.test(chave)) throw chaveRecusada();
  const resposta = await pedirAoServico({
    ...pedido,
    rotulo: ROTULO,
    endereco,
    chave: { cabecalho: 'x-goog-api-key', valor: chave, de: base() },
  }).catch((cause: unknown) => {
    throw new FalhaVeo('rede', 'o Google não respondeu — confira a internet e tente de novo', { cause });
  });
  if (resposta.ok) return resposta;
  const doServico = new URL(endereco).host === new URL(base()).host;
  throw falhaDe(resposta.status, doServico ? escrito(registro(registro(resposta.json).error).message) : '');
}

function chaveRecusada(): FalhaVeo {
  return new FalhaVeo('chave', 'a chave Gemini não foi aceita — confira em Configurações ▸ Modelos de IA');
}
