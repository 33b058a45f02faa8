// Receives the files that the person drops on the page. Only what is whole and readable gets a name in the
// folder `entrada`, and nothing that has one is ever replaced.

import { mkdir, mkdtemp, open, readdir, rm, stat, statfs } from 'node:fs/promises';
import { basename, join, parse } from 'node:path';
import type { InfoDaMidia, RecusaDeEntrada } from '../../../comum/api.ts';
import { SondaInterrompida } from '../programas/ff.ts';
import { FotoNova } from '../programas/foto-inteira.ts';
import { sondarMidia } from '../programas/midias.ts';
import { sondar } from '../programas/sonda.ts';
import { esteProcesso, vive } from '../sistema/dono.ts';
import { pastaEntrada } from '../sistema/pastas.ts';
import { resumoDe } from '../sistema/resumo.ts';
import { tomarNome } from '../sistema/tomar-nome.ts';
import { Recusa } from './http.ts';

export type Entrada = {
  caminho: string;
  /** The same file had been received before, and serves again. */
  jaExistia: boolean;
  /** Null only for an old file that can no longer be read. */
  info: InfoDaMidia | null;
};

export class FalhaDeEntrada extends Recusa {
  readonly corpo: RecusaDeEntrada;

  constructor(status: number, corpo: RecusaDeEntrada) {
    super(status, corpo.erro);
    this.corpo = corpo;
  }
}

/** Left free beyond the declared size. */
const MARGEM = 200_000_000;

export type Envio = {
  /** A file name and nothing else. */
  nome: string;
  /** Bytes as announced; 0 when they were not. */
  tamanho: number;
  corpo: AsyncIterable<Uint8Array>;
};

export async function receberArquivo({ nome, tamanho, corpo }: Envio): Promise<Entrada> {
  const pasta = pastaEntrada();
  await mkdir(pasta, { recursive: true });
  await apagarRestos(pasta);
  const falta = await faltaDeEspaco(pasta, tamanho);
  if (falta) {
    // Read to its end: a client that is still sending would see a reset instead of the answer.
    for await (const _ of corpo);
    const erro = `não há espaço em disco para importar "${nome}": ${falta}. Libere espaço e tente de novo.`;
    throw new FalhaDeEntrada(507, { erro, codigo: 'sem-espaco' });
  }
  const propria = await mkdtemp(join(pasta, await inicioDoNome()));
  try {
    // Under its own name: ffmpeg knows some formats only by it.
    const recebido = join(propria, nome);
    await gravarCorpo(corpo, recebido);
    return await guardar(recebido, join(pasta, nome));
  } finally {
    await rm(propria, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}

/** Where a file is received, named by the process that does it. */
const RECEBENDO = /^\.recebendo-(\d+)-(\d+)-/;

async function inicioDoNome(): Promise<string> {
  const { pid, inicio } = await esteProcesso();
  return `.recebendo-${pid}-${inicio}-`;
}

/** What engines left behind that were killed in the middle of an upload. */
async function apagarRestos(pasta: string): Promise<void> {
  for (const nome of await readdir(pasta)) {
    const [, pid, inicio] = RECEBENDO.exec(nome) ?? [];
    if (pid && !(await vive({ pid: Number(pid), inicio: Number(inicio) })))
      await rm(join(pasta, nome), { recursive: true, force: true }).catch(() => {});
  }
}

/** Null when there is enough. */
async function faltaDeEspaco(pasta: string, tamanho: number): Promise<string | null> {
  // Some network disks don't tell. What doesn't fit there fails while it is written.
  const disco = await statfs(pasta).catch(() => null);
  const livre = disco ? disco.bavail * disco.bsize : Number.POSITIVE_INFINITY;
  if (tamanho === 0 || tamanho + MARGEM <= livre) return null;
  const gb = (bytes: number): string => `${(bytes / 1e9).toFixed(1)} GB`;
  return `o arquivo tem ${gb(tamanho)} e a pasta de entrada tem ${gb(livre)} livres`;
}

async function gravarCorpo(corpo: AsyncIterable<Uint8Array>, arquivo: string): Promise<void> {
  const aberto = await open(arquivo, 'wx');
  let falha: Error | undefined;
  try {
    // Read to its end even when the disk is full, as above.
    for await (const pedaco of corpo)
      if (!falha)
        await aberto.appendFile(pedaco).catch((erro: Error) => {
          falha = erro;
        });
  } catch {
    falha = new Error('envio interrompido pelo navegador');
  } finally {
    await aberto.close();
  }
  if (falha)
    throw new FalhaDeEntrada(400, {
      erro: `a importação de "${basename(arquivo)}" foi interrompida (${falha.message}) — tente de novo`,
      codigo: 'envio-interrompido',
    });
}

async function guardar(recebido: string, destino: string): Promise<Entrada> {
  const nome = basename(destino);
  if ((await stat(recebido)).size === 0)
    throw new FalhaDeEntrada(422, {
      erro: `o arquivo "${nome}" está vazio (0 bytes)`,
      codigo: 'arquivo-vazio',
      nome,
    });
  const reusar = async (): Promise<Entrada | null> =>
    (await mesmoConteudo(recebido, destino))
      ? { caminho: destino, jaExistia: true, info: await medir(destino) }
      : null;
  const antigo = await reusar();
  if (antigo) return antigo;
  const info = await medir(recebido);
  if (!info)
    throw new FalhaDeEntrada(422, {
      erro: `não consegui abrir "${nome}": o arquivo está incompleto ou danificado`,
      codigo: 'arquivo-ilegivel',
      nome,
    });
  if (await tomarNome(recebido, destino)) return { caminho: destino, jaExistia: false, info };
  // Another upload may have brought the same file a moment ago.
  return (await reusar()) ?? { caminho: await tomarOutroNome(recebido, destino), jaExistia: false, info };
}

/** Null for a file that can't be read. Fails where the file isn't to blame. */
async function medir(arquivo: string): Promise<InfoDaMidia | null> {
  const info = await sondarMidia(arquivo, undefined, { insistir: true });
  if (info) return info;
  try {
    // Only this one tells the reason.
    await sondar(arquivo);
  } catch (erro) {
    if (erro instanceof FotoNova)
      throw new FalhaDeEntrada(422, { erro: erro.message, codigo: 'foto-nova', nome: basename(arquivo) });
    if (!(erro instanceof SondaInterrompida)) return null;
    throw new FalhaDeEntrada(503, { erro: erro.message, codigo: 'sonda-interrompida' });
  }
  // A disk that gave no answer before gives one now.
  return info === undefined ? medir(arquivo) : null;
}

async function mesmoConteudo(a: string, b: string): Promise<boolean> {
  const [um, outro] = await Promise.all([a, b].map((arquivo) => stat(arquivo).catch(() => null)));
  if (!um || !outro?.isFile() || um.size !== outro.size) return false;
  const [resumo, outroResumo] = await Promise.all([a, b].map((arquivo) => resumoDe(arquivo, 'sha256')));
  return resumo === outroResumo;
}

async function tomarOutroNome(recebido: string, destino: string): Promise<string> {
  const { dir, name, ext } = parse(destino);
  for (let ms = Date.now(); ; ms++) {
    const outro = join(dir, `${name}-${ms.toString(36)}${ext}`);
    if (await tomarNome(recebido, outro)) return outro;
  }
}
