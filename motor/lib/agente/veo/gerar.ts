// From the request to the file. Once the service has accepted, the clip is paid for: from then on a passing
// fault of the network must not lose it.

import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, extname } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import type { FaseDoVeo } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { noPrazo } from '../../sistema/prazo.ts';
import { SemResposta } from '../servico.ts';
import { FalhaVeo } from './falha.ts';
import { type Gasto, registrarGasto, reservar } from './gastos.ts';
import { exigirChave } from './modelos.ts';
import { DURACOES, type Resolucao } from './precos.ts';
import { baixar, falhaDe, perguntar } from './servico.ts';

/** What a value outside the choices becomes is the cheapest, or the phone's format. */
export type OpcoesDeGeracao = {
  chave: string | null;
  modelo: string;
  prompt: unknown;
  proporcao?: unknown;
  segundos?: unknown;
  resolucao?: unknown;
  /** Path of a picture to begin with. */
  imagem?: string;
  /** US$ a day; null for none. */
  teto: number | null;
  arqGastos: string;
  /** Path of the film to write. */
  destino: string;
  /** `porcento` is an estimate: the service tells none. */
  aoAndar?: (fase: FaseDoVeo, porcento: number) => void;
  /** Asked while waiting. */
  cancelado?: () => boolean;
};

export type Gerado = { arquivo: string; modelo: string; segundos: number; resolucao: Resolucao; usd: number };

const MAIOR_ESPERA = 10 * 60_000;
/** Questions that may fail for want of a network: five minutes. Any other failure counts as several of them. */
const MAIS_FALHAS = 60;
const FALHAS_POR_RECUSA = 8;
const MENOS_BYTES = 1000;
/** A film of 8 seconds takes less. */
const MAIS_BYTES = 30_000_000;
/** Where a connection fails with one of these, the request never left. */
const NAO_SAIU = new Set<unknown>([
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNREFUSED',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'UND_ERR_CONNECT_TIMEOUT',
]);

export async function gerar(opcoes: OpcoesDeGeracao): Promise<Gerado> {
  const { modelo, teto, arqGastos, destino, aoAndar = () => {} } = opcoes;
  const chave = exigirChave(opcoes.chave);
  const prompt = escrito(opcoes.prompt).trim();
  if (prompt.length < 3) throw new FalhaVeo('prompt', 'descreva o vídeo em pelo menos uma frase');
  const segundos = DURACOES.find((duracao) => duracao === opcoes.segundos) ?? DURACOES[0];
  const resolucao = opcoes.resolucao === '1080p' ? '1080p' : '720p';
  const pedido = {
    instances: [{ prompt, ...(opcoes.imagem && { image: await lerImagem(opcoes.imagem) }) }],
    parameters: {
      aspectRatio: opcoes.proporcao === '16:9' ? '16:9' : '9:16',
      durationSeconds: segundos,
      resolution: resolucao,
      sampleCount: 1,
    },
  };
  await exigirEspaco(destino);
  const reserva = await reservar({ modelo, segundos, resolucao, teto, arqGastos });

  aoAndar('pedindo', 2);
  const aceito = await pedir(chave, pedido, arqGastos, reserva);
  const endereco = enderecoDoVideo(await esperar(chave, aceito, opcoes));
  aoAndar('baixando', 92);
  const bytes = await insistir(() => baixar(chave, endereco));
  if (bytes.length < MENOS_BYTES) throw new FalhaVeo('arquivo', 'o arquivo que o Google devolveu está vazio');
  await gravarAtomico(destino, bytes).catch((erro) => {
    throw new FalhaVeo('arquivo', `não consegui gravar o vídeo em ${destino}: ${mensagemDe(erro)}`);
  });
  aoAndar('pronto', 100);
  return { arquivo: destino, modelo, segundos, resolucao, usd: reserva.usd };
}

/** The film is paid for before it comes: a disk that is gone, full or read-only has to show sooner. */
async function exigirEspaco(destino: string): Promise<void> {
  const prova = `${destino}.parcial`;
  try {
    await mkdir(dirname(destino), { recursive: true });
    await writeFile(prova, Buffer.alloc(MAIS_BYTES));
  } catch (cause) {
    const frase = `não há como gravar o vídeo em ${dirname(destino)} — confira se o disco está conectado e tem espaço. Nada foi pedido ao Google.`;
    throw new FalhaVeo('arquivo', frase, { cause });
  } finally {
    await rm(prova, { force: true }).catch(() => {});
  }
}

async function lerImagem(imagem: string): Promise<object> {
  const tipos: Record<string, string> = { '.png': 'image/png', '.webp': 'image/webp' };
  const mimeType = tipos[extname(imagem).toLowerCase()] ?? 'image/jpeg';
  return { bytesBase64Encoded: await readFile(imagem, 'base64'), mimeType };
}

/** The operation that the service has begun. Its price is given back only when the service has surely begun none. */
async function pedir(chave: string, pedido: object, arqGastos: string, reserva: Gasto): Promise<Registro> {
  // Where this fails, the reservation stays and counts as much.
  const fechar = (operacao: string | null) => registrarGasto(arqGastos, reserva, operacao).catch(() => {});
  try {
    const caminho = `models/${encodeURIComponent(reserva.modelo)}:predictLongRunning`;
    const aceito = await perguntar(chave, caminho, pedido);
    const operacao = escrito(aceito.name);
    if (!operacao) throw new FalhaVeo('rede', 'o Google não devolveu a operação da geração');
    await fechar(operacao);
    return aceito;
  } catch (erro) {
    if (erro instanceof FalhaVeo && erro.cause instanceof SemResposta && !NAO_SAIU.has(erro.cause.codigo))
      throw new FalhaVeo(
        'rede',
        'o Google não respondeu e pode ter cobrado este vídeo, que já conta no gasto de hoje — confira no Google AI Studio antes de pedir de novo',
      );
    await fechar(null);
    throw erro;
  }
}

/** The operation as it ended. */
async function esperar(
  chave: string,
  aceito: Registro,
  { aoAndar, cancelado }: Pick<OpcoesDeGeracao, 'aoAndar' | 'cancelado'>,
): Promise<Registro> {
  // Not the time of day, which somebody may set meanwhile.
  const inicio = performance.now();
  return noPrazo(MAIOR_ESPERA, async (prazo) => {
    let operacao = aceito;
    while (operacao.done !== true) {
      if (cancelado?.()) throw new FalhaVeo('cancelado', 'cancelado — o Google já cobrou o pedido');
      if (prazo.aborted)
        throw new FalhaVeo('tempo', 'o Google não entregou em 10 minutos — tente de novo mais tarde');
      await descansar();
      const nome = escrito(operacao.name) || escrito(aceito.name);
      operacao = await insistir(() => perguntar(chave, nome));
      aoAndar?.('gerando', Math.min(90, Math.round(5 + (performance.now() - inicio) / 1200)));
    }
    return operacao;
  });
}

function enderecoDoVideo({ error, response }: Registro): string {
  if (error) throw falhaDe(400, escrito(registro(error).message));
  const resposta = registro(registro(response).generateVideoResponse);
  const endereco = escrito(registro(registros(resposta.generatedSamples)[0]?.video).uri);
  if (URL.canParse(endereco)) return endereco;
  const { raiMediaFilteredReasons: motivos } = resposta;
  const motivo = Array.isArray(motivos) ? escrito(motivos[0]) : '';
  throw new FalhaVeo(
    'recusado',
    motivo ? `o Google não entregou o vídeo: ${motivo}` : 'o Google terminou sem devolver o vídeo',
  );
}

/** Asks again while the network or the service is only passing through a bad moment. */
async function insistir<T>(pergunta: () => Promise<T>): Promise<T> {
  for (let falhas = 0; ; ) {
    try {
      return await pergunta();
    } catch (erro) {
      if (!(erro instanceof FalhaVeo) || !['rede', 'cota'].includes(erro.codigo)) throw erro;
      // Without a network it fails at once; a question that nobody answers takes minutes.
      const semRede = erro.cause instanceof SemResposta && !erro.cause.demorou;
      falhas += semRede ? 1 : FALHAS_POR_RECUSA;
      if (falhas >= MAIS_FALHAS) throw erro;
    }
    await descansar();
  }
}

function descansar(): Promise<void> {
  return dormir(Number(process.env.QB_VEO_INTERVALO) || 5000);
}
