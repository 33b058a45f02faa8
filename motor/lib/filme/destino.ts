// Where the film goes: its name, that it replaces none of its own sources, and that it will fit there.

import { access, constants, readdir, stat, statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, extname, join, parse, resolve, sep } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { RE_VIDEO } from '../programas/codecs.ts';
import { decimais } from '../programas/grafo.ts';
import { criarPasta } from '../sistema/criar-pasta.ts';
import { filmeDoParcial, poupar } from '../sistema/lixo.ts';
import { caminhoGravavel } from '../sistema/nomes.ts';
import { EH_WIN } from '../sistema/plataforma.ts';
import { renomear } from '../sistema/renomear.ts';
import { tomarNome } from '../sistema/tomar-nome.ts';

/**
 * Absolute, with the extension of what is really written: a ProRes film is no .mp4. What no film ends with
 * is part of the name, or "aula 1.2" would lose its number. A path that ends in a slash is the folder for the
 * film. `sufixo` ends the name of one of several films.
 */
export function caminhoDeSaida(pedido: string, ext: string, sufixo = '', windows = EH_WIN): string {
  const ehPasta = pedido.endsWith('/') || pedido.endsWith(sep);
  const caminho = resolve(pedido, ehPasta ? 'quobrin' : '');
  const antiga = RE_VIDEO.test(caminho) ? extname(caminho) : '';
  return caminhoGravavel(`${caminho.slice(0, caminho.length - antiga.length)}${sufixo}.${ext}`, windows);
}

/**
 * Gives the finished film its name, and tells it. When what stands there must stay or can't be replaced, the film
 * gets the next free name; when it can't have any, it stays as `pronto`, since hours of work may be in it.
 */
export async function colocarFilme(pronto: string, saida: string, preservar = false): Promise<string> {
  try {
    return (!preservar && (await tomarLugar(pronto, saida))) || (await tomarNomeLivre(pronto, saida));
  } catch (erro) {
    if (!(await identidade(pronto))) throw erro;
    await poupar(pronto);
    return pronto;
  }
}

/** Whether `colocarFilme` found no name for the film that was to become `saida`. */
export function ficouProvisorio(filme: string, saida: string): boolean {
  return filmeDoParcial(filme) === saida;
}

async function tomarNomeLivre(pronto: string, saida: string): Promise<string> {
  const { dir, name, ext } = parse(saida);
  for (let n = 1; ; n++) {
    const nome = n === 1 ? saida : join(dir, `${name} (${n})${ext}`);
    // A render that is still writing another name would replace the film at its end.
    if (n > 1 && (await emObras(nome))) continue;
    if (await tomarNome(pronto, nome)) return nome;
  }
}

/** Whether there is an unfinished file for this film, also another computer's in a shared folder. */
async function emObras(filme: string): Promise<boolean> {
  const nomes = await readdir(dirname(filme)).catch(() => []);
  return nomes.some((nome) => filmeDoParcial(nome) === basename(filme));
}

/** Null when it can't: Windows replaces no file that a player holds open, and nothing replaces a folder. */
function tomarLugar(pronto: string, saida: string): Promise<string | null> {
  return renomear(pronto, saida).then(
    () => saida,
    () => null,
  );
}

/** Refuses to write over a file that the film is made of. */
export async function exigirOutroArquivo(saida: string, { trilhas, marca }: Projeto): Promise<void> {
  const clipes = trilhas.flatMap((trilha) => trilha.clipes);
  const fontes = [
    ...clipes.map(({ caminho }) => ({ caminho, nome: 'do clipe de entrada' })),
    ...clipes.map(({ recorte }) => ({ caminho: recorte?.mascara ?? '', nome: 'da máscara de recorte' })),
    { caminho: marca.arquivo, nome: "da marca d'água" },
  ];
  const [alvo, ...lidas] = await Promise.all(
    [saida, ...fontes.map(({ caminho }) => caminho)].map((caminho) => (caminho ? identidade(caminho) : null)),
  );
  const mesma = alvo && fontes.find((_, i) => lidas[i] === alvo);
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
