// The phone sends its recording in numbered slices, which make a film only when joined in order, each once.

import { createWriteStream } from 'node:fs';
import { finished } from 'node:stream/promises';
import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { anotar } from '../anotadas.ts';
import { reservarNome } from '../nomes.ts';
import { pastaDosTakes } from '../take-de-video.ts';
import { arquivoDe, prolongar, type Sessao } from './sessoes.ts';

export type RespostaAoCelular = { status: number; corpo: object };

const TETO_SESSAO = 6 * 1024 ** 3;

export async function receberPedaco(
  sessao: Sessao,
  numero: string,
  lerCorpo: () => Promise<Buffer>,
): Promise<RespostaAoCelular> {
  if (!/^\d{1,9}$/.test(numero)) return recusa(400, 'pedaço sem número');
  const n = Number(numero);
  const semLer = foraDaVez(sessao, n);
  if (semLer && semLer.status !== 200) return semLer;
  sessao.chegando++;
  const pedaco = await lerCorpo().finally(() => sessao.chegando--);
  // Asked again: the phone resends a slice whose answer it missed, and the first copy may still be arriving.
  return sessao.naFila(async () => foraDaVez(sessao, n) ?? guardar(sessao, pedaco));
}

/** Null for the slice that the session is waiting for. */
function foraDaVez({ esperado, estado, recebendo }: Sessao, n: number): RespostaAoCelular | null {
  if (n < esperado) return { status: 200, corpo: { ok: true, duplicado: true, esperado } };
  if (n > esperado) return { status: 409, corpo: { erro: 'pedaço fora de ordem', esperado } };
  return recebendo && estado !== 'aguardando' ? null : recusa(409, 'a gravação não está aberta');
}

async function guardar(sessao: Sessao, pedaco: Buffer): Promise<RespostaAoCelular> {
  if (pedaco.length === 0) return recusa(400, 'pedaço vazio');
  if (sessao.bytes + pedaco.length > TETO_SESSAO) {
    sessao.falha = 'a gravação do celular chegou a 6 GB, o máximo';
    return recusa(413, 'passou do limite da sessão');
  }
  try {
    sessao.arquivoBruto ??= await criarBruto(sessao);
    // At its offset and not at the end: a slice that a full disk cut short is written over when it comes again.
    await finished(createWriteStream(sessao.arquivoBruto, { flags: 'r+', start: sessao.bytes }).end(pedaco));
  } catch (erro) {
    const codigo = codigoDoErro(erro);
    const falha = `não consegui gravar no disco (${codigo ?? mensagemDe(erro)})`;
    sessao.falha = codigo === 'ENOSPC' ? 'o disco encheu (libere espaço antes de gravar de novo)' : falha;
    return recusa(500, falha);
  }
  sessao.falha = null;
  sessao.esperado++;
  sessao.bytes += pedaco.length;
  sessao.recebeuEm = Date.now();
  prolongar(sessao);
  return { status: 200, corpo: { ok: true, esperado: sessao.esperado } };
}

async function criarBruto(sessao: Sessao): Promise<string> {
  const [mp4, webm] = ['.parcial.mp4', '.parcial.webm'];
  const [sua, outra] = /mp4/i.test(sessao.mime ?? '') ? [mp4, webm] : [webm, mp4];
  sessao.base = await reservarNome(pastaDosTakes(), sessao.base, sua, outra, '.mp4');
  const { id, base, de, dispositivo } = sessao;
  const arquivoBruto = arquivoDe(sessao, sua);
  await anotar(id, { base, de, dispositivo, arquivoBruto });
  return arquivoBruto;
}

function recusa(status: number, erro: string): RespostaAoCelular {
  return { status, corpo: { erro } };
}
