// Which files an export writes: known before it begins, so that no other one writes them too.

import { basename, dirname } from 'node:path';
import { DESTINOS, resolverId, SAIDA } from '../../programas/codecs.ts';
import { existe } from '../../sistema/existe.ts';
import { EH_MAC, EH_WIN } from '../../sistema/plataforma.ts';
import { caminhoDeSaida, identidade } from '../destino.ts';
import type { Projeto } from '../projeto.ts';

type Exportacao = {
  projeto: Projeto;
  formatos: readonly string[];
  /** Empty for a name of the program's own in the working folder. */
  saida: string;
  destino: string;
};

/** The film of one of the `formatos`. The profile, which a destination may choose, brings its own extension. */
export function arquivoDoFormato({ projeto, formatos, saida, destino }: Exportacao, formato: string): string {
  const lugar = Object.entries(DESTINOS).find(([id]) => id === (destino || projeto.destino))?.[1];
  const perfil = resolverId(lugar?.codec ?? projeto.codec) || 'h264';
  const sufixo = formatos.length > 1 ? `-${formato.replace(':', 'x')}` : '';
  return caminhoDeSaida(saida || 'quobrin', SAIDA[perfil].ext, sufixo);
}

/** What to ask for in place of `saida`, from the second try on: "aula (2).mp4". The profile still sets the ending. */
export function comNumero(saida: string, numero: number): string {
  return numero === 1 ? saida : caminhoDeSaida(saida, 'mp4', ` (${numero})`);
}

/** Whether writing these files would replace one that is not among the `dispensados`. */
export async function algumOcupado(
  arquivos: readonly string[],
  dispensados: readonly string[],
): Promise<boolean> {
  const presentes = await Promise.all(
    arquivos.filter((arquivo) => !dispensados.includes(arquivo)).map(existe),
  );
  return presentes.includes(true);
}

/** Whether the lists share a film, also when it is spelt in two ways or reached through a link. */
export async function algumIgual(uns: readonly string[], outros: readonly string[]): Promise<boolean> {
  const marcas = async (lista: readonly string[]) => (await Promise.all(lista.map(marcasDe))).flat();
  const dosOutros = new Set(await marcas(outros));
  return (await marcas(uns)).some((marca) => dosOutros.has(marca));
}

/** Its place, and what the disk knows it by, once the film is there. */
async function marcasDe(arquivo: string): Promise<string[]> {
  const [pasta, presente] = await Promise.all([dirname(arquivo), arquivo].map(identidade));
  const nome = basename(arquivo);
  // Most disks of these systems take "Vídeo.mp4" and "vídeo.mp4" for one, however the accent is written.
  const noDisco = EH_WIN || EH_MAC ? nome.normalize('NFC').toLowerCase() : nome;
  return [`${pasta ?? dirname(arquivo)}/${noDisco}`, ...(presente ? [presente] : [])];
}
