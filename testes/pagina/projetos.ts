// Projects on the disk and in the page, for the tests of saving. Each side changes a field of its own, so
// that a project tells at a glance whose changes it holds.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { Projeto } from '../../comum/projeto.ts';
import { salvar } from '../../motor/lib/filme/projeto.ts';
import { pastaProjetos } from '../../motor/lib/sistema/pastas.ts';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { nosVideos } from './pagina.ts';

/** The page moves the clip; the other program sets the grain. */
export type Marcas = { inicio: number | undefined; grao: number };

let filme: Promise<string> | undefined;

export const arquivoDe = (nome: string): string => join(pastaProjetos(), `${nome}.qbrn.json`);

export async function comUmClipe(nome = '', campos: object = {}, saida = 1): Promise<object> {
  filme ??= nosVideos(video({ segundos: 2 }), 'filme.mp4');
  return { nome, trilhas: [{ id: 'v1', clipes: [{ caminho: await filme, saida }] }], ...campos };
}

export async function gravarDeFora(nome: string, campos: object = {}): Promise<string> {
  return salvar(await comUmClipe(nome, campos), arquivoDe(nome));
}

export function mover(pagina: Page, inicio: number): Promise<void> {
  return pagina.evaluate(
    (t) =>
      window.mudar('mover', () => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { inicio: t })),
    inicio,
  );
}

export async function noDisco(nome: string): Promise<Marcas> {
  return marcasDe(await readFile(arquivoDe(nome), 'utf8'));
}

export async function naPagina(pagina: Page): Promise<Marcas> {
  return marcasDe(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
}

/** Where the clip stands in each stored draft. */
export async function nosRascunhos(pagina: Page): Promise<Marcas['inicio'][]> {
  const textos = await pagina.evaluate(() =>
    Object.entries<string>(localStorage)
      .filter(([chave]) => chave.startsWith('quobrin.rascunho'))
      .map(([, texto]) => JSON.stringify(JSON.parse(texto).projeto)),
  );
  return textos.map((texto) => marcasDe(texto).inicio).sort();
}

export async function esperarTexto(pagina: Page, seletor: string, texto: string | RegExp): Promise<void> {
  // A toast leaves by itself, and its words stay.
  await pagina.locator(seletor, { hasText: texto }).waitFor({ state: 'attached' });
}

/**
 * Until the page has asked for the file's time so often from now on, and got its answer; five take longer than an autosave
 * waits.
 */
export async function olhadas(pagina: Page, quantas: number): Promise<void> {
  // The answer to a question that is under way may speak of what was before.
  for (let i = 0; i < quantas; i++) await (await pagina.waitForRequest('**/api/projeto/versao?*')).response();
}

/** Until the page's routes are taken off: on a slow machine an autosave would come before what is tested. */
export async function semAutosave(pagina: Page): Promise<void> {
  await pagina.route('**/api/projeto', (rota) =>
    rota.request().postDataJSON().arquivo ? rota.fulfill({ json: { erro: 'agora não' } }) : rota.fallback(),
  );
}

function marcasDe(texto: string): Marcas {
  const { trilhas, grao }: Projeto = JSON.parse(texto);
  return { inicio: trilhas[0]?.clipes[0]?.inicio, grao };
}

/** The engine's copies come after the page's start where the machine is slow. */
export async function comRascunhos(pagina: Page, ...inicios: number[]): Promise<void> {
  let vistos: unknown[] = [];
  await esperar(
    () => `the drafts ${inicios}, beside ${vistos}`,
    async () => {
      vistos = await nosRascunhos(pagina);
      return String(vistos) === String(inicios);
    },
  );
}
