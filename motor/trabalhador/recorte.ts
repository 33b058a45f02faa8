// Following a face and making a mask, as work for a process of its own.

import type { EnquadreDeRosto, MascaraFeita, PedidoDeRecorte, PedidoDeRosto } from '../../comum/api.ts';
import { gerar } from '../lib/analise/recorte.ts';
import { enquadrar, medir } from '../lib/analise/rosto.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

export async function rosto({
  caminho,
  L,
  A,
  ...opcoes
}: Required<PedidoDeRosto>): Promise<EnquadreDeRosto | { semRosto: true }> {
  return enquadrar(await medir(caminho, opcoes), { L, A }) ?? { semRosto: true };
}

export function recorte({ caminho, modo }: Required<PedidoDeRecorte>, avisos: Avisos): Promise<MascaraFeita> {
  return gerar(caminho, { modo, aoProgresso: ({ porcento }) => avisos.progresso(porcento) });
}
