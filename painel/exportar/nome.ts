// What an exported film is called.

import { nomeDeProjeto } from '../../comum/nomes.ts';

/** After its project, with letters of any script; after the moment when the name holds nothing to keep. */
export function nomeDoVideo(nome: string, agora: number): string {
  if (!/[\p{L}\p{N}]/u.test(nome)) return `quobrin-${agora.toString(36)}`;
  return nomeDeProjeto(nome.replaceAll('_', ' ')).replace(/[.-]+$/, '');
}

/** Whether the engine added a number, as in "aula (2).mp4". The names made above hold no brackets. */
export function ganhouNumero(nome: string): boolean {
  return / \(\d+\)/.test(nome);
}
