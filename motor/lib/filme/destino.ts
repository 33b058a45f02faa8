// Where the film goes: its name, that it replaces none of its own sources, and that it will fit there.

import { access, constants, rename, stat, statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, extname, join, parse, resolve, sep } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { codigoDoErro } from '../../../comum/erros.ts';
import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { RE_VIDEO } from '../programas/codecs.ts';
import { decimais } from '../programas/grafo.ts';
import { criarPasta } from '../sistema/criar-pasta.ts';
import { caminhoParcial } from '../sistema/lixo.ts';

/**
 * Absolute, with the extension of what is really written: a ProRes film is no .mp4. What no film ends with
 * is part of the name, or "aula 1.2" would lose its number. A path that ends in a slash is the folder for the
 * film. `sufixo` ends the name of one of several films.
 */
export function caminhoDeSaida(pedido: string, ext: string, sufixo = ''): string {
  const ehPasta = pedido.endsWith('/') || pedido.endsWith(sep);
  const caminho = resolve(pedido, ehPasta ? 'quobrin' : '');
  const antiga = RE_VIDEO.test(caminho) ? extname(caminho) : '';
  return `${caminho.slice(0, caminho.length - antiga.length)}${sufixo}.${ext}`;
}

/**
 * Gives the finished film its name. When what stands there must stay or can't be replaced, the film gets the
 * next free name, since hours of work may be in it.
 */
export async function colocarFilme(pronto: string, saida: string, preservar = false): Promise<string> {
  const protegido = preservar && (await identidade(saida));
  if (!protegido && (await tomarLugar(pronto, saida))) return saida;
  const { dir, name, ext } = parse(saida);
  for (let n = 2; ; n++) {
    const livre = join(dir, `${name} (${n})${ext}`);
    // A render that is still writing this name would replace the film at its end.
    if ((await identidade(livre)) || (await identidade(caminhoParcial(livre)))) continue;
    await rename(pronto, livre);
    return livre;
  }
}

/** False when it can't: Windows replaces no file that a player holds open, and nothing replaces a folder. */
async function tomarLugar(pronto: string, saida: string): Promise<boolean> {
  for (let tentativa = 1; ; tentativa++) {
    try {
      await rename(pronto, saida);
      return true;
    } catch (erro) {
      if (tentativa === 5) return false;
      if (!(await identidade(saida)) || !(await identidade(pronto))) throw erro;
      // A virus scanner lets go of a file after a moment.
      await esperar(200 * tentativa);
    }
  }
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

/** Makes the film's folder, before the hours that an upscale may take. */
export async function exigirPasta(saida: string): Promise<void> {
  const pasta = dirname(saida);
  try {
    await criarPasta(pasta);
    await access(pasta, constants.W_OK);
  } catch (erro) {
    const codigo = codigoDoErro(erro);
    const motivo = codigo ? ` (${codigo})` : '';
    throw new Error(
      `não consigo gravar na pasta "${pasta}"${motivo} — escolha outra pasta de saída. Nada foi gerado.`,
    );
  }
}

const BYTES_POR_SEGUNDO = 4_000_000;
/** Of formats for further editing. */
const BYTES_POR_SEGUNDO_DE_EDICAO = 35_000_000;

/** Refuses a film that would fill the disk halfway. */
export async function exigirEspaco(saida: string, perfil: string, segundos: number): Promise<void> {
  const taxa = /prores|dnxhr/.test(perfil) ? BYTES_POR_SEGUNDO_DE_EDICAO : BYTES_POR_SEGUNDO;
  await exigirLivre(dirname(saida), segundos * taxa, 'Libere espaço ou escolha outra pasta de saída.');
}

/** Refuses a film whose temporary files would fill their disk. */
export async function exigirEspacoTemporario(bytes: number): Promise<void> {
  if (bytes) await exigirLivre(tmpdir(), bytes, 'Libere espaço para os arquivos temporários.');
}

async function exigirLivre(pasta: string, bytes: number, conselho: string): Promise<void> {
  // Some network disks don't tell: then it is tried.
  const disco = await statfs(pasta).catch(() => null);
  if (!disco) return;
  const livre = disco.bavail * disco.bsize;
  const preciso = bytes + 200_000_000;
  if (livre >= preciso) return;
  throw new Error(
    `não há espaço em disco para exportar: preciso de uns ${decimais(preciso / 1e9, 1)} GB livres em "${pasta}" ` +
      `e há ${decimais(livre / 1e9, 1)} GB. ${conselho} Nada foi gerado.`,
  );
}
