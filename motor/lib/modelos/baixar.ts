// Fetches one large file, going on where an earlier attempt stopped.

import { open, rm } from 'node:fs/promises';
import { type IncomingMessage, get as pedirHttp } from 'node:http';
import { get as pedirHttps } from 'node:https';
import { chave } from '../../../comum/a-traduzir.ts';
import { codigoDoErro } from '../../../comum/erros.ts';
import { marcarPrazo, type Prazo } from '../sistema/prazo.ts';
import { fonte } from './tabela.ts';

/** How a caller with a pause button stops a download: it sets `pausado` and calls `aoPausar`. */
export type SinalDePausa = { pausado: boolean; aoPausar?: (() => void) | undefined };

export type Andamento = { recebido: number; total: number; porcento: number };

export type Limites = {
  /** Milliseconds without a byte after which the download is given up. */
  ocioso?: number | undefined;
  sinal?: SinalDePausa | undefined;
};

export type Baixado = { recebido: number; total: number; jaCompleto?: true };

/** After either of these, the next download goes on from what has arrived. */
export class FalhaDeDownload extends Error {
  readonly pausado?: true;
  readonly incompleto?: true;
  readonly recebido?: number;
  readonly total?: number;

  constructor(
    mensagem: string,
    marcas: { pausado: true } | { incompleto: true; recebido: number; total: number },
  ) {
    super(mensagem);
    Object.assign(this, marcas);
  }
}

const MAXIMO_DE_SALTOS = 5;

/** Appends to the partial file, which keeps whatever arrives. `presentes` are the bytes that it already has. */
export async function baixarPara(
  endereco: string,
  parcial: string,
  aoProgresso: (andamento: Andamento) => void = () => {},
  presentes = 0,
  saltos = 0,
  limites: Limites = {},
): Promise<Baixado> {
  if (saltos > MAXIMO_DE_SALTOS) throw new Error('excesso de redirecionamentos');
  if (limites.sinal?.pausado) throw pausado();
  const resposta = await pedir(endereco, presentes, limites);
  const { statusCode: status = 0, headers } = resposta;
  if (status === 416 && presentes) {
    resposta.destroy();
    return { recebido: presentes, total: presentes, jaCompleto: true };
  }
  if (status >= 300 && status < 400 && headers.location) {
    resposta.destroy();
    const seguinte = proximoEndereco(endereco, headers.location);
    return baixarPara(seguinte, parcial, aoProgresso, presentes, saltos + 1, limites);
  }
  if (status !== 200 && status !== 206) {
    resposta.destroy();
    throw new Error(`o servidor respondeu ${status} ao baixar o modelo`);
  }
  // With 200 the file comes from its beginning, whatever was asked for; some servers call that a part, too.
  const continua = status === 206 && !headers['content-range']?.startsWith('bytes 0-');
  const inicio = continua ? presentes : 0;
  if (presentes && !inicio) await rm(parcial, { force: true });
  return receber(resposta, parcial, inicio, aoProgresso, limites);
}

/** Refuses to leave an encrypted connection: anybody on the way could then exchange the file. */
export function proximoEndereco(atual: string, local: string): string {
  const seguinte = new URL(local, atual);
  const aberto = seguinte.protocol !== 'https:' && seguinte.origin !== fonte();
  if (aberto && atual.startsWith('https:'))
    throw new Error(
      `o servidor mandou continuar o download sem criptografia (${seguinte.origin}) — recusado por segurança`,
    );
  return seguinte.href;
}

function pedir(endereco: string, presentes: number, { ocioso, sinal }: Limites): Promise<IncomingMessage> {
  return new Promise((resolver, recusar) => {
    const headers = presentes ? { range: `bytes=${presentes}-` } : {};
    const pedido = (endereco.startsWith('http:') ? pedirHttp : pedirHttps)(endereco, { headers });
    const prazo = esperar(ocioso, (s) => pedido.destroy(new Error(`o servidor não respondeu em ${s} s`)));
    aoPausar(sinal, () => pedido.destroy(pausado()));
    pedido.on('response', (resposta) => {
      prazo.soltar();
      resolver(resposta);
    });
    pedido.on('error', (erro) => {
      prazo.soltar();
      // Only what the network says has a code; our own sentences stand alone.
      recusar(codigoDoErro(erro) ? caiu(presentes, 0, erro) : erro);
    });
  });
}

async function receber(
  resposta: IncomingMessage,
  parcial: string,
  inicio: number,
  aoProgresso: (andamento: Andamento) => void,
  { ocioso, sinal }: Limites,
): Promise<Baixado> {
  const tamanho = Number(resposta.headers['content-length'] ?? 0);
  const total = tamanho && tamanho + inicio;
  let recebido = inicio;
  let avisado = 0;
  aoPausar(sinal, () => resposta.destroy(pausado()));
  const prazo = esperar(ocioso, (s) =>
    resposta.destroy(new Error(`o servidor parou de mandar dados por ${s} s`)),
  );
  const arquivo = await open(parcial, inicio ? 'a' : 'w');
  try {
    for await (const pedaco of ateCair(resposta, (erro) => caiu(recebido, total, erro))) {
      await arquivo.appendFile(pedaco);
      prazo.renovar();
      recebido += pedaco.length;
      if (total && recebido - avisado > total / 50) {
        avisado = recebido;
        aoProgresso({ recebido, total, porcento: Math.round((recebido / total) * 100) });
      }
    }
  } catch (erro) {
    if (codigoDoErro(erro) !== 'ENOSPC') throw erro;
    throw new FalhaDeDownload(
      'o disco encheu durante o download — abra espaço e baixe de novo para retomar de onde parou',
      { incompleto: true, recebido, total },
    );
  } finally {
    prazo.soltar();
    await arquivo.close();
  }
  if (total && recebido !== total)
    throw new FalhaDeDownload(
      `o download veio incompleto (${recebido} de ${total} bytes) — a conexão caiu; rode de novo para retomar de onde parou`,
      { incompleto: true, recebido, total },
    );
  return { recebido, total };
}

async function* ateCair(resposta: IncomingMessage, queda: (erro: unknown) => Error): AsyncGenerator<Buffer> {
  try {
    yield* resposta;
  } catch (erro) {
    throw queda(erro);
  }
}

/** The error for a connection that broke; a pause breaks it too, and stays what it is. */
function caiu(recebido: number, total: number, erro: unknown): Error {
  if (erro instanceof FalhaDeDownload) return erro;
  const motivo = erro instanceof Error && erro.message ? `: ${erro.message}` : '';
  return new FalhaDeDownload(
    chave('a conexão caiu durante o download ({detalhe}) — rode de novo para retomar de onde parou').replace(
      '{detalhe}',
      () => `${recebido} de ${total || '?'} bytes${motivo}`,
    ),
    { incompleto: true, recebido, total },
  );
}

function pausado(): FalhaDeDownload {
  return new FalhaDeDownload('download pausado', { pausado: true });
}

function aoPausar(sinal: SinalDePausa | undefined, soltar: () => void): void {
  if (!sinal) return;
  sinal.aoPausar = soltar;
  // The person may have paused while the server was being asked.
  if (sinal.pausado) soltar();
}

function esperar(ocioso = 60_000, desistir: (segundos: number) => void): Prazo {
  return marcarPrazo(ocioso, () => desistir(Math.max(1, Math.round(ocioso / 1000))));
}
