// Anything can be thrown, not only errors.

import { chave } from './a-traduzir.ts';

export const DISCO_CHEIO = chave('o disco está cheio — libere espaço e tente de novo');

export const DISCO_MUDO = chave('este disco não responde — confira se ele está ligado e conectado');

export const PASTA_TRANCADA = chave(
  'o sistema não deixa o Quobrin ler esta pasta — confira a permissão dela (num Mac, em Ajustes do Sistema › Privacidade e Segurança › Arquivos e Pastas, para o Quobrin ou o Terminal que o abriu)',
);

/** Also of a quota that is used up. */
const CHEIO = new Set<unknown>(['ENOSPC', 'EDQUOT']);
/** macOS gives the first for a folder that the person has not released to the app, Windows for any. */
const SEM_PERMISSAO = new Set<unknown>(['EPERM', 'EACCES']);

export function mensagemDe(erro: unknown): string {
  // Any work may meet a full disk, and the system tells it in English.
  if (CHEIO.has(codigoDoErro(erro))) return DISCO_CHEIO;
  return erro instanceof Error ? erro.message : String(erro);
}

export function semPermissao(erro: unknown): boolean {
  return SEM_PERMISSAO.has(codigoDoErro(erro));
}

/** The name that the system gives a failure, such as 'ENOENT'. */
export function codigoDoErro(erro: unknown): string | undefined {
  return erro instanceof Error && 'code' in erro && typeof erro.code === 'string' ? erro.code : undefined;
}
