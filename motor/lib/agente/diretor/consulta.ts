// Asks the language model once. Whatever keeps it from answering becomes a sentence that tells the person what to do.

import { setTimeout as dormir } from 'node:timers/promises';
import { CONSOLE_DA_API, LUGAR_DA_CHAVE } from '../../../../comum/diretor.ts';
import { type Registro, registro } from '../../../../comum/registro.ts';
import { comecoDe } from '../../../../comum/texto.ts';
import { HOST_DAS_MENSAGENS, pedirMensagens } from '../mensagens.ts';
import { SemResposta } from '../servico.ts';

/** The service takes neither this conversation nor, as it grows, any that continues it. */
export class ConversaRecusada extends Error {}

/**
 * `json` is undefined when the body could not be read as JSON.
 */
type Recusada = { status: number; json: unknown };

const ROTULO = 'Modo Diretor — sua conversa com a IA (pedido seu)';
const PRAZO_MS = 120_000;
const PAUSA_MS = 1500;
const PAUSA_MAXIMA_MS = 10_000;
const LETRAS_DO_DETALHE = 200;

/** The service's answer, which holds a list in `content`. */
export async function chamarClaude(chave: string, corpo: object): Promise<Registro> {
  const prazo = prazoDaApi();
  // The loop ends only by a return or a throw, after two requests at most. Each gets the full
  // deadline, so a call can last twice `prazo` plus the pause.
  for (let repetida = false; ; repetida = true) {
    const pedido = pedirMensagens({ rotulo: ROTULO, chave, corpo, prazo });
    // Silence or a broken connection is not repeated: it goes straight to the person as a
    // sentence.
    const { ok, status, cabecalhos, json } = await pedido.catch((erro: unknown) => {
      throw new Error(fraseDoSilencio(erro, prazo));
    });
    const resposta = registro(json);
    if (ok && Array.isArray(resposta.content)) return resposta;
    // Only 429 and 5xx are worth a second try. A success without a list in `content` also ends
    // here, as a refusal.
    if (repetida || (status !== 429 && status < 500)) throw recusaDe({ status, json });
    await dormir(pausaDe(cabecalhos.get('retry-after')));
  }
}

function prazoDaApi(): number {
  // Unset or unreadable gives NaN, which is not above 0, so the default holds, as it does for zero
  // and negative values.
  const pedido = Number(process.env.QB_DIRETOR_TIMEOUT_MS);
  return pedido > 0 ? pedido : PRAZO_MS;
}

/** The header may also hold a date. */
function pausaDe(segundos: string | null): number {
  // A date gives NaN and a missing header 0, and both fall back to 1500 ms. A header of "30" asks
  // for 30000 ms and gets 10000.
  const pedida = Number(segundos) * 1000;
  return Math.min(pedida > 0 ? pedida : PAUSA_MS, PAUSA_MAXIMA_MS);
}

function fraseDoSilencio(erro: unknown, prazo: number): string {
  // An error of another kind has neither field, and gets the general sentence without a code.
  const { demorou = false, codigo = undefined } = erro instanceof SemResposta ? erro : {};
  if (demorou)
    return `a API não respondeu em ${Math.round(prazo / 1000)} s — confira a internet e tente de novo`;
  const frase = `não consegui falar com a API da Anthropic — sem internet, ou um proxy/firewall bloqueando ${HOST_DAS_MENSAGENS}. Confira a conexão e tente de novo`;
  return codigo ? `${frase} (${codigo})` : frase;
}

function recusaDe(recusada: Recusada): Error {
  const { status } = recusada;
  const detalhe = detalheDe(recusada);
  if (status === 401) return new Error(`a chave da API foi recusada — confira em ${LUGAR_DA_CHAVE}`);
  if (status === 429) return new Error('a API está limitando o ritmo — espere um instante e tente de novo');
  // Must come before the general 400 below, which would give up the conversation although only the
  // balance is lacking.
  if (status === 400 && /credit|balance|billing/i.test(detalhe))
    return new Error(
      `a conta da API está sem saldo — adicione créditos em ${CONSOLE_DA_API} e tente de novo`,
    );
  const dito = comecoDe(detalhe, LETRAS_DO_DETALHE);
  const frase = `a API respondeu: ${dito}${dito === detalhe ? '' : '…'}`;
  // The type tells the caller that this conversation cannot continue; after a plain `Error` it
  // still can.
  return status === 400 || status === 413 ? new ConversaRecusada(frase) : new Error(frase);
}

function detalheDe({ status, json }: Recusada): string {
  const { message } = registro(registro(json).error);
  if (typeof message === 'string' && message) return message;
  if (json !== undefined) return `HTTP ${status}`;
  return `HTTP ${status} com resposta que não é JSON (proxy ou página de erro no caminho)`;
}
