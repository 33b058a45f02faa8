// Finding frames and titles for a cover, as work for a process of its own.

import { chave } from '../../comum/a-traduzir.ts';
import type { EscolhaDeQuadros, TitulosDeCapa } from '../../comum/api.ts';
import { type Escuta, escolherQuadros, type OpcoesDeEscolha, titulosDaFala } from '../lib/analise/capa-ia.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

export function capaQuadros(
  { caminho, ...opcoes }: { caminho: string } & Omit<OpcoesDeEscolha, 'dir'>,
  avisos: Avisos,
): Promise<EscolhaDeQuadros> {
  // `escolherQuadros` isn't given the log, so this line is what the task has to show while the
  // frames are chosen.
  avisos.log(chave('Escolhendo os melhores quadros…'));
  return escolherQuadros(caminho, opcoes);
}

export async function capaTitulos(
  { caminho, ...escuta }: { caminho: string } & Escuta,
  avisos: Avisos,
): Promise<TitulosDeCapa> {
  // The log is handed on here, so the search can report its own progress.
  const achados = await titulosDaFala(caminho, escuta, avisos.log);
  // A video without speech is no failure: the task ends well, and `aviso` asks for a title written
  // by hand. It comes after the spread so that it replaces a field of the same name.
  return {
    ...achados,
    aviso: achados.palavras ? null : 'não achei fala neste vídeo — escreva o título à mão',
  };
}
