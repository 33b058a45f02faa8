// The measuring of a reference film and the check of its package, as work for a process of its own.

import type { ReferenciaConferida } from '../../comum/api.ts';
import { extrair, type OpcoesDeExtracao } from '../lib/analise/referencia.ts';
import { validarPacote } from '../lib/analise/referencia-validar.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

const QUEIXAS_MOSTRADAS = 8;

export async function referencia(
  { caminho, opcoes }: { caminho: string; opcoes: Omit<OpcoesDeExtracao, 'aoAndar'> },
  { log }: Avisos,
): Promise<ReferenciaConferida> {
  const { pasta, receita, resumo } = await extrair(caminho, { ...opcoes, aoAndar: log });
  const { ok, erros, avisos } = await validarPacote(pasta);
  const validacao = {
    ok,
    erros: erros.slice(0, QUEIXAS_MOSTRADAS),
    avisos: avisos.slice(0, QUEIXAS_MOSTRADAS),
  };
  return { pasta, receita, resumo, validacao };
}
