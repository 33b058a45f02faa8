// Which fonts there are, and where. The person's own live in the data folder, as copies: a project
// keeps its face when the folder that the font came from is tidied.

import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { Fonte } from '../../../../comum/api.ts';
import { semDispositivo } from '../../../../comum/nomes.ts';
import { pastaDados, recursos } from '../../sistema/plataforma.ts';
import { lerFonte } from './leitor.ts';

export type { Fonte };

/** Web formats stay out: FFmpeg's text filter can't open them. */
export const SUPORTADAS = /\.(ttf|otf|ttc)$/i;

/** Friendly name and path, in the order of preference for captions. */
export const POR_SISTEMA = {
  darwin: [
    ['Arial Black', '/System/Library/Fonts/Supplemental/Arial Black.ttf'],
    ['Arial Bold', '/System/Library/Fonts/Supplemental/Arial Bold.ttf'],
    ['Helvetica', '/System/Library/Fonts/Helvetica.ttc'],
    ['Impact', '/System/Library/Fonts/Supplemental/Impact.ttf'],
    ['Futura', '/System/Library/Fonts/Supplemental/Futura.ttc'],
    ['Georgia Bold', '/System/Library/Fonts/Supplemental/Georgia Bold.ttf'],
    ['Courier New Bold', '/System/Library/Fonts/Supplemental/Courier New Bold.ttf'],
    ['Verdana Bold', '/System/Library/Fonts/Supplemental/Verdana Bold.ttf'],
    ['SF Pro', '/System/Library/Fonts/SFNS.ttf'],
  ],
  win32: [
    ['Arial Black', 'C:/Windows/Fonts/ariblk.ttf'],
    ['Arial Bold', 'C:/Windows/Fonts/arialbd.ttf'],
    ['Segoe UI Bold', 'C:/Windows/Fonts/segoeuib.ttf'],
    ['Impact', 'C:/Windows/Fonts/impact.ttf'],
    ['Bahnschrift', 'C:/Windows/Fonts/bahnschrift.ttf'],
    ['Georgia Bold', 'C:/Windows/Fonts/georgiab.ttf'],
    ['Consolas Bold', 'C:/Windows/Fonts/consolab.ttf'],
    ['Verdana Bold', 'C:/Windows/Fonts/verdanab.ttf'],
    ['Calibri Bold', 'C:/Windows/Fonts/calibrib.ttf'],
  ],
  linux: [
    ['DejaVu Sans Bold', '/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf'],
    ['Liberation Sans Bold', '/usr/share/fonts/truetype/liberation/LiberationSans-Bold.ttf'],
    ['Noto Sans Bold', '/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf'],
  ],
} as const satisfies Record<string, readonly (readonly [string, string])[]>;

/** The rows of `POR_SISTEMA` that count on this machine, whether their files exist or not. */
export const DO_SISTEMA: readonly (readonly [nome: string, caminho: string])[] =
  POR_SISTEMA[process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux'];

/** The folder of the person's own fonts. */
export const dir = (): string => join(pastaDados(), 'fontes');

export function listar(): Fonte[] {
  prepararPasta();
  const importadas = readdirSync(dir())
    .filter((nome) => SUPORTADAS.test(nome))
    .map((nome) => ({ ...importada(nome), origem: 'usuario' as const }));
  const doSistema = DO_SISTEMA.filter(([, caminho]) => existsSync(caminho)).map(([nome, caminho]) => ({
    id: `sistema:${nome}`,
    nome,
    caminho,
    origem: 'sistema' as const,
  }));
  return [...importadas, ...doSistema];
}

/** The faces that stand in when the one a card names is gone. */
export const padroes = (): string[] =>
  DO_SISTEMA.map(([, caminho]) => caminho).filter((caminho) => existsSync(caminho));

/** The file behind an id, a name or an absolute path. An imported font wins over a system font of its name. */
export function resolver(id: string | null | undefined): string | null {
  if (!id) return null;
  if (isAbsolute(id) && existsSync(id)) return id;
  return listar().find((fonte) => fonte.id === id || fonte.nome === id)?.caminho ?? null;
}

export async function importar(origem: string): Promise<Omit<Fonte, 'origem'>> {
  if (!existsSync(origem)) throw new Error('arquivo não existe');
  if (!SUPORTADAS.test(origem)) {
    throw new Error(
      'formato não suportado — use .ttf, .otf ou .ttc (.woff e .woff2 são de web e não funcionam aqui)',
    );
  }
  // What is imported is served to the page, so a link to some other file must not pass for a font.
  if (!(await lerFonte(origem)))
    throw new Error(
      `não consegui ler a fonte "${basename(origem)}" — o arquivo está danificado ou não é uma fonte`,
    );
  prepararPasta();
  const nova = importada(semDispositivo(basename(origem)));
  copiarInteira(origem, nova.caminho);
  return nova;
}

export function remover(id: string): true {
  const caminho = resolver(id);
  if (!caminho || !dentroDaPasta(caminho)) {
    throw new Error('só dá para apagar fonte importada por você');
  }
  rmSync(resolve(caminho), { force: true });
  return true;
}

const importada = (arquivo: string): Omit<Fonte, 'origem'> => ({
  id: `usuario:${arquivo}`,
  nome: arquivo.replace(SUPORTADAS, ''),
  caminho: join(dir(), arquivo),
});

function dentroDaPasta(caminho: string): boolean {
  const trecho = relative(dir(), caminho);
  return trecho !== '' && trecho !== '..' && !trecho.startsWith(`..${sep}`) && !isAbsolute(trecho);
}

const preparadas = new Set<string>();

/** Makes the folder and, once per process, puts the shipped fonts into it. */
function prepararPasta(): void {
  const pasta = dir();
  mkdirSync(pasta, { recursive: true });
  if (preparadas.has(pasta)) return;
  preparadas.add(pasta);
  try {
    copiarAusentes(recursos('fontes'), pasta);
  } catch {
    // Without the shipped fonts there are still the person's and the system's.
  }
}

export function copiarAusentes(origem: string, destino: string): void {
  for (const nome of existsSync(origem) ? readdirSync(origem) : []) {
    const [de, para] = [join(origem, nome), join(destino, nome)];
    if (!statSync(de).isFile() || existsSync(para)) continue;
    try {
      copiarInteira(de, para);
    } catch {
      // On Windows a virus scanner may have the new file open. The next process copies it, and this one the others.
    }
  }
}

/** A copy cut short never stands under the font's name, where it would be listed and fail a render. */
function copiarInteira(origem: string, destino: string): void {
  const provisorio = `${destino}.${process.pid}.parcial`;
  try {
    copyFileSync(origem, provisorio);
    renameSync(provisorio, destino);
  } finally {
    rmSync(provisorio, { force: true });
  }
}
