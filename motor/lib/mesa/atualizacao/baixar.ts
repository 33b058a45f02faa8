// Downloads the installer. The file gets its name only when its size and SHA-256 are those that the feed signed.

import { createHash } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pastaDados } from '../../sistema/plataforma.ts';
import { rotular } from '../../sistema/rede.ts';
import { renomear } from '../../sistema/renomear.ts';
import { type Busca, buscar, ehSeguro } from './buscar.ts';
import type { Novidade } from './feed.ts';

/** `total` is 0 while it is not known, and so is `porcento`. */
type AoProgresso = (porcento: number, recebido: number, total: number) => void;

/**
 * Also the answer to a malformed hash: without one to compare, nothing is downloaded.
 */
export const SEM_INSTALADOR =
  'esta versão não tem instalador para o seu computador — use a página de download';

const CAIU = 'a conexão caiu durante o download';
/**
 * `ocioso` limits the silence between bytes, not the whole download, so a slow connection that
 * keeps sending may take longer than 20 seconds.
 */
const BUSCA: Busca = {
  ocioso: 20_000,
  falhas: {
    silencio: CAIU,
    queda: CAIU,
    status: (status) => `o servidor respondeu ${status} ao baixar a atualização`,
  },
};

/** Gives the installer's path. */
export async function baixar(
  { versao, arquivo }: Pick<Novidade, 'versao' | 'arquivo'>,
  aoProgresso: AoProgresso = () => {},
  { permitirLocal = false } = {},
): Promise<string> {
  // Only lower-case digits pass, as `digest('hex')` writes them and the two are compared as plain
  // strings later.
  if (!arquivo?.url || !/^[0-9a-f]{64}$/.test(arquivo.sha256)) throw new Error(SEM_INSTALADOR);
  if (!URL.canParse(arquivo.url)) throw new Error('endereço do instalador inválido');
  const url = new URL(arquivo.url);
  if (!ehSeguro(url, permitirLocal)) throw new Error('o instalador precisa vir por https');

  const destino = join(pastaAtualizacoes(), nomeDe(url) || `Quobrin-${versao}.bin`);
  // In the same folder as the final file, so that the renaming stays within one file system.
  const parcial = `${destino}.parcial`;
  await rm(parcial, { force: true });
  try {
    const { recebido, sha256 } = await rotular(
      `baixar atualização ${versao} — pedido por você ("Instalar agora")`,
      () => receber(url, parcial, arquivo.tamanho, aoProgresso),
    );
    // An announced size of 0 means unknown and skips this check; the hash below still decides.
    if (arquivo.tamanho && recebido !== arquivo.tamanho)
      throw new Error(
        `o arquivo baixado veio com ${recebido} bytes e o esperado era ${arquivo.tamanho} — tente de novo`,
      );
    if (sha256 !== arquivo.sha256)
      throw new Error(
        'o arquivo baixado não confere com o publicado (assinatura SHA-256) — foi descartado por segurança',
      );
    await renomear(parcial, destino);
    return destino;
  } finally {
    // Runs after success too, when the file has already moved; `force` keeps its absence from
    // being an error.
    await rm(parcial, { force: true });
  }
}

/** Creates the folder when it isn't there. */
export function pastaAtualizacoes(): string {
  const pasta = process.env.QB_PASTA_ATUALIZACOES || join(pastaDados(), 'atualizacoes');
  mkdirSync(pasta, { recursive: true });
  return pasta;
}

/** Escapes stay undecoded, so that no "%2F" becomes a folder. */
function nomeDe({ pathname }: URL): string {
  return pathname.slice(pathname.lastIndexOf('/') + 1).replace(/[^\w.-]+/g, '_');
}

/**
 * Hashes the very bytes it writes, so the file needn't be read again. Closing it in `finally`
 * comes before the caller renames or removes it, which Windows may refuse for an open file.
 */
async function receber(
  url: URL,
  parcial: string,
  anunciado: number,
  aoProgresso: AoProgresso,
): Promise<{ recebido: number; sha256: string }> {
  const arquivo = await open(parcial, 'w');
  try {
    const { tamanho, corpo } = await buscar(url, BUSCA);
    // The server's own length comes first; the feed's figure fills in when there is none.
    const total = tamanho || anunciado;
    const resumo = createHash('sha256');
    let recebido = 0;
    let avisado = 0;
    for await (const pedaco of corpo) {
      resumo.update(pedaco);
      // Awaited before the next piece is taken, so a slow disk slows the reading instead of
      // filling memory.
      await arquivo.appendFile(pedaco);
      recebido += pedaco.length;
      // Stops at 99 because the size and hash checks are still to come. With 1,000 bytes expected,
      // 505 give 50, and the callback runs again only once 510 have arrived.
      const porcento = total && Math.min(99, Math.floor((recebido / total) * 100));
      if (porcento !== avisado) aoProgresso(porcento, recebido, total);
      avisado = porcento;
    }
    return { recebido, sha256: resumo.digest('hex') };
  } finally {
    await arquivo.close();
  }
}
