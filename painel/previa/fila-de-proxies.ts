// The order in which the edit will need its proxies, and how far the engine is with a batch of them.

import type { ResumoDeProxies } from '../../comum/api.ts';
import { fimDoClipe, type Trilha } from '../../comum/projeto.ts';

/** Each file once: the one under the needle, then those to come, then those behind, nearest first. */
export function ordemDeEdicao(trilhas: readonly Trilha[], t: number): string[] {
  const postos = trilhas
    .flatMap(({ clipes }) => clipes)
    .filter(({ caminho }) => caminho)
    .map((c) => {
      if (c.inicio <= t && t < fimDoClipe(c)) return { caminho: c.caminho, grupo: 0, lugar: 0 };
      return { caminho: c.caminho, grupo: c.inicio >= t ? 1 : 2, lugar: Math.abs(c.inicio - t) };
    })
    .sort((a, b) => a.grupo - b.grupo || a.lugar - b.lugar);
  return [...new Set(postos.map(({ caminho }) => caminho))];
}

/** Changes with the files of the clips and their order, not when a clip is moved or trimmed. */
export function assinaturaDosArquivos(trilhas: readonly Trilha[]): string {
  return trilhas.map(({ clipes }) => clipes.map(({ caminho }) => caminho).join(',')).join('|');
}

/** Proxy `n` of `m` is being made, and `p` percent of all is done: never 100 while anything is left. */
export function andamentoDoLote(
  { total, ativos }: Pick<ResumoDeProxies, 'total' | 'ativos'>,
  vistos: number,
): { n: number; m: number; p: number } {
  const m = Math.max(vistos, total, 1);
  const feitos = m - total;
  const emCurso = ativos.reduce((soma, { progresso }) => soma + progresso, 0);
  return { n: Math.min(m, feitos + 1), m, p: Math.min(99, Math.round(((feitos + emCurso) / m) * 100)) };
}
