// Which version of a file the film was made of: people record a take again over the same one.

import type { PalavraFalada } from '../../comum/api.ts';
import { adotarVersao } from '../../comum/cartelas.ts';
import type { PalavraCronometrada } from '../../comum/projeto.ts';
import { APP } from './estado.ts';
import { pedir, recusou } from './motor.ts';
import { VISTAS } from './vistas.ts';

/** The present version of each of these files that the engine can read. Never fails. */
export async function versoesDe(caminhos: readonly string[]): Promise<Record<string, string>> {
  const pares = await Promise.all(
    caminhos.map(async (f) => {
      const resposta = await pedir('GET /api/conteudo', { f }).catch(() => null);
      return resposta && !recusou(resposta) ? [[f, resposta.versao] as const] : [];
    }),
  );
  return Object.fromEntries(pares.flat());
}

/** Whether any of these files was recorded anew since the open film was made of it. Of most films nobody knows. */
export async function foramRegravados(caminhos: readonly string[]): Promise<boolean> {
  const { _versoes = {} } = APP.projeto;
  const agora = await versoesDe(caminhos.filter((caminho) => _versoes[caminho]));
  return Object.entries(agora).some(([caminho, versao]) => versao !== _versoes[caminho]);
}

/** Of the files that were heard since the page was opened. */
const ouvidas = new Map<string, string>();

/**
 * For whoever is about to make captions of the words that were heard in a file, some of which may be of an earlier recording. No undo
 * step: it is nobody's decision.
 */
export async function adotarOuvida(
  caminho: string,
  palavras: readonly (PalavraFalada | PalavraCronometrada)[],
): Promise<void> {
  const { abertura } = APP;
  const { [caminho]: versao } = await versoesDe([caminho]);
  if (!versao) return;
  ouvidas.set(caminho, versao);
  const { trilhas, _versoes } = APP.projeto;
  const temLegendas = trilhas.some(({ textos }) => textos.some(({ _ouvidaEm }) => _ouvidaEm === caminho));
  if (APP.abertura !== abertura || !temLegendas || _versoes?.[caminho] === versao) return;
  adotarVersao(APP.projeto, caminho, { versao, palavras });
  VISTAS.aoEditar();
}

/** Part of the edit that adds captions of these files. */
export function anotarOuvidas(arquivos: readonly string[]): void {
  const versoes = [...new Set(arquivos)].flatMap((arquivo) => {
    const versao = ouvidas.get(arquivo);
    return versao ? [[arquivo, versao]] : [];
  });
  if (versoes.length) APP.projeto._versoes = { ...APP.projeto._versoes, ...Object.fromEntries(versoes) };
}
