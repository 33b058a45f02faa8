// The searches for cuts that have to hear the speech first, as work for a process of its own.

import type { AnaliseViral, Decupagem } from '../../comum/api.ts';
import { analisar, type OpcoesVirais } from '../lib/analise/cortes-virais.ts';
import { type OpcoesDeDecupagem, decupar as planejarCortes } from '../lib/analise/decupar.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

export function decupar(
  { caminho, opcoes }: { caminho: string; opcoes: OpcoesDeDecupagem },
  avisos: Avisos,
): Promise<Decupagem> {
  return planejarCortes(caminho, { ...opcoes, aoAndar: avisos.log });
}

export function virais(
  { caminho, opcoes }: { caminho: string; opcoes: OpcoesVirais },
  avisos: Avisos,
): Promise<AnaliseViral> {
  return analisar(caminho, { ...opcoes, aoAndar: avisos.log });
}
