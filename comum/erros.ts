// Anything can be thrown, not only errors.

import { chave } from './a-traduzir.ts';

export const DISCO_CHEIO = chave('o disco está cheio — libere espaço e tente de novo');

/** Also of a quota that is used up. */
const CHEIO = new Set<unknown>(['ENOSPC', 'EDQUOT']);

export function mensagemDe(erro: unknown): string {
  // Any work may meet a full disk, and the system tells it in English.
  if (CHEIO.has(codigoDoErro(erro))) return DISCO_CHEIO;
  return erro instanceof Error ? erro.message : String(erro);
}

/** The name that the system gives a failure, such as 'ENOENT'. */
export function codigoDoErro(erro: unknown): string | undefined {
  return erro instanceof Error && 'code' in erro && typeof erro.code === 'string' ? erro.code : undefined;
}
