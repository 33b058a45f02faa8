// The watermark, over everything but the fades.

import { resolve } from 'node:path';
import type { Marca } from '../../../../comum/projeto/tipos.ts';
import { semSequencia } from '../../programas/ff.ts';
import { CONVERSAO_EXATA, curto, finito, linha } from '../../programas/grafo.ts';
import { comAlfa } from '../../programas/pix.ts';
import { EM_RGBA } from '../../programas/rec709.ts';
import { existe } from '../../sistema/existe.ts';
import type { ContextoDeMontagem } from './tipos.ts';

/** By the margin in pixels. */
const POSICOES = new Map<string, (margem: number) => string>([
  ['superior-esquerda', (m) => `${m}:${m}`],
  ['superior-direita', (m) => `W-w-${m}:${m}`],
  ['inferior-esquerda', (m) => `${m}:H-h-${m}`],
  ['centro', () => '(W-w)/2:(H-h)/2'],
]);

/** Writes its lines and gives the label of the result; a mark whose file is gone is left out. */
export async function porMarca(
  partes: string[],
  palco: string,
  { arquivo, posicao, tamanho, margem, opacidade }: Marca,
  { L, A, pix, novaEntrada }: ContextoDeMontagem,
): Promise<string> {
  if (!arquivo || !(await existe(arquivo))) return palco;
  // Read once: the overlay keeps its last picture to the end.
  const entrada = novaEntrada(['-threads', '1', ...semSequencia(arquivo), '-i', resolve(arquivo)]);
  const largura = Math.max(1, Math.round(L * finito(tamanho, 'marca.tamanho')));
  const m = Math.round(Math.min(L, A) * finito(margem, 'marca.margem'));
  const onde = POSICOES.get(posicao)?.(m) ?? `W-w-${m}:H-h-${m}`;
  const filtros = [
    ...EM_RGBA,
    `scale=${curto(largura)}:-1:${CONVERSAO_EXATA}:in_color_matrix=auto`,
    'format=rgba',
    `colorchannelmixer=aa=${curto(opacidade, 'marca.opacidade')}`,
    // In RGB it would take the whole film there in a finer graph.
    `format=${comAlfa(pix)}`,
  ];
  partes.push(
    linha([`${entrada}:v`], filtros, ['marca']),
    linha([palco, 'marca'], [`overlay=${onde}`], ['commarca']),
  );
  return 'commarca';
}
