// One request to an outside service that the person has a key for. Whoever calls turns a missing answer and a
// refusal into the sentence that fits its feature.

import { codigoDoErro } from '../../../comum/erros.ts';
import { semMetades } from '../../../comum/texto.ts';
import { noPrazo } from '../sistema/prazo.ts';
import { rotular } from '../sistema/rede.ts';

export type PedidoDeServico = {
  /** What the network receipt says of the connection. */
  rotulo: string;
  endereco: string;
  /** The header that proves who asks. It goes only to the scheme, host and port of `de`. */
  chave?: { cabecalho: string; valor: string; de: string } | undefined;
  cabecalhos?: Readonly<Record<string, string>>;
  /** With a body the request is a POST in JSON. */
  corpo?: object;
  /** Milliseconds until the last byte of the answer. */
  prazo: number;
};

export type RespostaDeServico = {
  ok: boolean;
  status: number;
  cabecalhos: Headers;
  bytes: Buffer;
  /** The answer read as JSON, without the key should it repeat that; undefined when it is none. */
  json: unknown;
};

/** The service could not be reached, or its answer broke off. */
export class SemResposta extends Error {
  /** The time was up. */
  readonly demorou: boolean;
  /** What the system says of the connection, such as "ECONNREFUSED". */
  readonly codigo: string | undefined;

  constructor(causa: unknown) {
    super('o serviço não respondeu', { cause: causa });
    this.demorou = causa instanceof Error && (causa.name === 'TimeoutError' || causa.name === 'AbortError');
    this.codigo = codigoDoErro(causa instanceof Error ? (causa.cause ?? causa) : causa);
  }
}

const MAXIMO_DE_SALTOS = 5;

/** Gives any answer that came whole, a refusal too. Fails with `SemResposta` alone. */
export function pedirAoServico(pedido: PedidoDeServico): Promise<RespostaDeServico> {
  return rotular(pedido.rotulo, async () => {
    try {
      const { resposta, bytes } = await noPrazo(pedido.prazo, async (signal) => {
        const resposta = await seguir(pedido, signal);
        return { resposta, bytes: Buffer.from(await resposta.arrayBuffer()) };
      });
      const { ok, status, headers } = resposta;
      return {
        ok,
        status,
        cabecalhos: headers,
        bytes,
        get json() {
          return interpretar(bytes, visivel(pedido.chave?.valor ?? ''));
        },
      };
    } catch (erro) {
      throw new SemResposta(erro);
    }
  });
}

/** Follows redirects itself: `fetch` would take the key along to wherever the service points. */
async function seguir(pedido: PedidoDeServico, signal: AbortSignal): Promise<Response> {
  let endereco = new URL(pedido.endereco);
  let corpo = pedido.corpo && JSON.stringify(pedido.corpo, porTextos(semMetades));
  for (let saltos = 0; ; saltos++) {
    const resposta = await fetch(endereco, {
      method: corpo === undefined ? 'GET' : 'POST',
      headers: cabecalhosPara(endereco, corpo !== undefined, pedido),
      redirect: 'manual',
      signal,
      ...(corpo !== undefined && { body: corpo }),
    });
    const local = resposta.headers.get('location');
    if (resposta.status < 300 || resposta.status >= 400 || !local) return resposta;
    await resposta.body?.cancel();
    if (saltos === MAXIMO_DE_SALTOS) throw new Error('excesso de redirecionamentos');
    const seguinte = new URL(local, endereco);
    if (endereco.protocol === 'https:' && seguinte.protocol !== 'https:')
      throw new Error('o serviço mandou continuar sem criptografia');
    // Only these two ask for the same request again; after the others the answer is fetched.
    if (resposta.status !== 307 && resposta.status !== 308) corpo = undefined;
    endereco = seguinte;
  }
}

function cabecalhosPara(
  endereco: URL,
  comCorpo: boolean,
  { chave, cabecalhos }: PedidoDeServico,
): Record<string, string> {
  return {
    ...cabecalhos,
    ...(comCorpo && { 'content-type': 'application/json' }),
    ...(chave && new URL(chave.de).origin === endereco.origin && { [chave.cabecalho]: visivel(chave.valor) }),
  };
}

/** A key copied from a web page may bring invisible characters along, for which `fetch` fails before it asks. */
function visivel(chave: string): string {
  return chave.replace(/[^!-~]/g, '');
}

function interpretar(bytes: Buffer, segredo: string): unknown {
  const encobrir = (texto: string): string => (segredo ? texto.replaceAll(segredo, '…') : texto);
  try {
    return JSON.parse(bytes.toString('utf8'), porTextos(encobrir));
  } catch {
    return undefined;
  }
}

/** For JSON's functions: changes every text that is a value. */
function porTextos(mudar: (texto: string) => string): (nome: string, valor: unknown) => unknown {
  return (_, valor) => (typeof valor === 'string' ? mudar(valor) : valor);
}
