// The neural voices: the Brazilian library with the person's clones, and one voice for each other language.

import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { EstadoDoAudioLocal, VozNeural } from '../../../../comum/api.ts';
import { ehRegistro, escrito, type Registro, registros } from '../../../../comum/registro.ts';
import { lerJson } from '../../sistema/ler-json.ts';
import { LOCUCAO, pastaDaBiblioteca } from './estado.ts';

export const BIBLIOTECA_VAZIA = 'a biblioteca de vozes neurais está vazia';

/** Clones first, because the person looks for their own voice first. Empty without the engine. */
export async function listarNeurais(motor: EstadoDoAudioLocal): Promise<VozNeural[]> {
  // Without this guard `readdir` would reject when the library folder is missing.
  const daBiblioteca = motor.voz ? await lerBiblioteca(motor) : [];
  const porIdioma = LOCUCAO.filter(({ idioma }) => motor.locucao.includes(idioma)).map(vozDeLocucao);
  // The sort is stable, so clones move to the front and both groups keep their order by file name.
  return [...daBiblioteca.toSorted((a, b) => Number(b.clone) - Number(a.clone)), ...porIdioma];
}

/** A name as the engine writes its profiles. */
export function slug(nome: unknown): string {
  // The accents must be split from their letters before they can be removed: "Zé da Silva" becomes
  // "ze-da-silva". A name without Latin letters or digits comes out empty, which the caller has to
  // refuse. The result holds no slash, dot or underscore, so it can serve as a file name.
  return escrito(nome)
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 40);
}

async function lerBiblioteca({ raiz, dados }: EstadoDoAudioLocal): Promise<VozNeural[]> {
  const pasta = pastaDaBiblioteca(dados);
  const arquivos = (await readdir(pasta)).sort();
  const catalogo = registros(await lerJson(join(raiz, 'biblioteca-br.json')));
  // Keyed by slug, so that the catalogue's "Ana Clara" meets the file `ana-clara.json`. If two
  // entries share a slug, the later one counts.
  const nomes = new Map(catalogo.map((entrada) => [slug(entrada.nome), entrada]));
  const vozes: VozNeural[] = [];
  for (const arquivo of arquivos) {
    // A leading underscore marks a profile as internal. One without its recording beside it is
    // incomplete and is skipped as well.
    const perfil = /^([^_].*)\.json$/.exec(arquivo)?.[1];
    if (!perfil || !arquivos.includes(`${perfil}.wav`)) continue;
    const ficha = await lerJson(join(pasta, arquivo));
    if (ehRegistro(ficha)) vozes.push(vozDaBiblioteca(perfil, ficha, nomes.get(perfil)));
  }
  return vozes;
}

/**
 * The catalogue's name comes first, then the owner's, then the file name with spaces for hyphens,
 * so "voz-grave" reads "voz grave".
 */
function vozDaBiblioteca(perfil: string, ficha: Registro, noCatalogo: Registro = {}): VozNeural {
  const clone = /clone/i.test(escrito(ficha.origem));
  const dono = escrito(ficha.dono) || null;
  return {
    id: `neural:${perfil}`,
    perfil,
    nome: escrito(noCatalogo.nome) || (dono ? `${dono} (clone)` : perfil.replaceAll('-', ' ')),
    categoria: clone ? 'Clones autorizados' : escrito(noCatalogo.categoria) || 'Vozes',
    descricao: escrito(ficha.descricao),
    tipo: 'neural',
    clone,
    dono,
    idioma: 'pt',
    locale: 'pt_BR',
  };
}

/**
 * The `locucao` mark tells these voices from a library profile that happens to have the same
 * `perfil`.
 */
function vozDeLocucao({ idioma, nome, locale }: (typeof LOCUCAO)[number]): VozNeural {
  return {
    id: `neural:locucao-${idioma}`,
    perfil: `locucao-${idioma}`,
    nome,
    categoria: 'Locução por idioma',
    descricao: 'voz padrão do Chatterbox Multilingual V3',
    tipo: 'neural',
    locucao: true,
    clone: false,
    dono: null,
    idioma,
    locale,
  };
}
