// Where a topic's video is put: its base path, from which the projects and all that belongs to them are named.

import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../../comum/nomes.ts';
import { chaveTema } from '../../../motor/lib/agente/tema-video.ts';
import { pastaRenders } from '../../../motor/lib/sistema/pastas.ts';
import { exigirDentroDasPastas, garantirPasta } from '../../caminhos.ts';

const LETRAS_DO_NOME = 50;

const pastaDosTemas = (): string => join(pastaRenders(), 'Do tema ao vídeo');

/** Refuses a place that the call may not write to. The folder counts: "/videos" would put its files beside it. */
export async function exigirLugar(caminho: string | undefined): Promise<void> {
  await exigirDentroDasPastas(caminho ? dirname(caminho) : pastaDosTemas(), 'a pasta do projeto');
}

/** The base that was asked for, else one in a new folder named after the topic and the minute. */
export async function criarBase(caminho: string | undefined, tema: string): Promise<string> {
  if (caminho) return caminho.replace(ARQUIVO_DE_PROJETO, '');
  const minuto = new Date().toISOString().replace(/\D/g, '').slice(0, 12);
  const assunto = chaveTema(tema).replaceAll(' ', '-').slice(0, LETRAS_DO_NOME) || 'video';
  await garantirPasta(pastaDosTemas());
  for (let n = 1; ; n++) {
    const nome = `${assunto}-${minuto}${n === 1 ? '' : `-${n}`}`;
    const pasta = join(pastaDosTemas(), nome);
    // Two videos in one minute would write over each other's projects; only one of them can make the folder.
    const falha = await mkdir(pasta).catch(codigoDoErro);
    if (falha !== 'EEXIST') {
      await garantirPasta(pasta);
      return join(pasta, nome);
    }
  }
}
