// Where the film goes: its name, that it replaces none of its own sources, and that it will fit there.

import { stat, statfs } from 'node:fs/promises';
import { dirname, extname, resolve } from 'node:path';
import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { decimais } from '../../lib/grafo.ts';
import { caminhoParcial } from '../../lib/lixo.ts';

/** Absolute, with the extension of what is really written: a ProRes film is no .mp4. */
export function caminhoDeSaida(pedido: string, ext: string): string {
  const caminho = resolve(pedido);
  return `${caminho.slice(0, caminho.length - extname(caminho).length)}.${ext}`;
}

/** Refuses to write over a file that the film is made of. */
export async function exigirOutroArquivo(saida: string, { trilhas, marca }: Projeto): Promise<void> {
  const clipes = trilhas.flatMap((trilha) => trilha.clipes);
  const fontes = [
    ...clipes.map(({ caminho }) => ({ caminho, nome: 'do clipe de entrada' })),
    ...clipes.map(({ recorte }) => ({ caminho: recorte?.mascara ?? '', nome: 'da máscara de recorte' })),
    { caminho: marca.arquivo, nome: "da marca d'água" },
  ];
  // The unfinished film would do the same harm.
  const alvos = new Set(await Promise.all([saida, caminhoParcial(saida)].map(identidade)));
  const lidas = await Promise.all(fontes.map(({ caminho }) => (caminho ? identidade(caminho) : null)));
  const mesma = fontes.find((_, i) => lidas[i] && alvos.has(lidas[i]));
  if (mesma)
    throw new Error(
      `a saída "${saida}" é o mesmo arquivo ${mesma.nome} "${mesma.caminho}". Escolha outro nome para o ` +
        'vídeo final. Nada foi gerado.',
    );
}

/** The same for all names of one file: "Video.mp4" and "video.mp4" may be one. Null when there is none. */
export async function identidade(arquivo: string): Promise<string | null> {
  const dados = await stat(arquivo, { bigint: true }).catch(() => null);
  return dados && `${dados.dev}:${dados.ino}`;
}

const BYTES_POR_SEGUNDO = 4_000_000;
const BYTES_POR_SEGUNDO_EM_PRORES = 35_000_000;

/** Refuses a film that would fill the disk halfway. */
export async function exigirEspaco(saida: string, perfil: string, segundos: number): Promise<void> {
  const pasta = dirname(saida);
  // Some network disks don't tell: then it is tried.
  const disco = await statfs(pasta).catch(() => null);
  if (!disco) return;
  const livre = disco.bavail * disco.bsize;
  const taxa = perfil.includes('prores') ? BYTES_POR_SEGUNDO_EM_PRORES : BYTES_POR_SEGUNDO;
  const preciso = segundos * taxa + 200_000_000;
  if (livre >= preciso) return;
  throw new Error(
    `não há espaço em disco para exportar: preciso de uns ${decimais(preciso / 1e9, 1)} GB livres em "${pasta}" ` +
      `e há ${decimais(livre / 1e9, 1)} GB. Libere espaço ou escolha outra pasta de saída. Nada foi gerado.`,
  );
}
