// Runs one probe. Whatever it does, it ends as passed, failed or not applicable, with its reason.

import { mensagemDe } from '../../../comum/erros.ts';
import { anonimizar } from './anonimo.ts';

export type Veredito = { ok: boolean; detalhe: string };

export type Prova = {
  nome: string;
  /** Without it the probe applies everywhere. */
  aplica?: () => boolean;
  /** `pasta` is shared by all probes, and a later one may use what an earlier one wrote. */
  fazer: (pasta: string) => Promise<Veredito>;
};

export type ProvaFeita = { nome: string; ok: boolean | null; detalhe: string; ms: number };

export async function provar({ nome, aplica, fazer }: Prova, pasta: string): Promise<ProvaFeita> {
  if (aplica && !aplica()) return { nome, ok: null, detalhe: 'não se aplica a esta plataforma', ms: 0 };
  const inicio = Date.now();
  const { ok, detalhe } = await fazer(pasta).catch((erro: unknown) => reprovar('exceção: ', erro, 300));
  return { nome, ok, detalhe: anonimizar(detalhe), ms: Date.now() - inicio };
}

export function reprovar(inicio: string, erro: unknown, letras: number): Veredito {
  return { ok: false, detalhe: inicio + anonimizar(mensagemDe(erro)).slice(0, letras) };
}
