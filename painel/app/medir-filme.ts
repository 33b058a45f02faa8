// How long the files of the open film are by now: another program may have exported one of them again.

import { tempoParado } from '../../comum/projeto.ts';
import { APP } from './estado.ts';
import { semArrasto } from './gesto.ts';
import { foraDoHistorico } from './historico.ts';
import { duracaoNa, medirDeNovo } from './midias.ts';
import { estaSujo, instantaneo } from './projeto.ts';

/** Thousandths, to which lengths come rounded. */
const FOLGA = 0.002;

/**
 * Lets clips be pulled out to the new end of their files, one file after the other. Clips of a file that is shorter now keep the length
 * that it had, as in the render. A film that is only looked at is as saved as before.
 */
export async function medirFilme(caminhos: readonly string[] = arquivosDoFilme()): Promise<void> {
  const { abertura } = APP;
  for (const caminho of caminhos) {
    const info = await medirDeNovo(caminho);
    await semArrasto();
    if (APP.abertura !== abertura) return;
    const crescidos = APP.projeto.trilhas.flatMap((trilha) =>
      trilha.clipes
        .filter((clipe) => clipe.caminho === caminho && !tempoParado(clipe))
        .map((clipe) => ({ clipe, duracao: duracaoNa(trilha, info) }))
        .filter(({ clipe, duracao }) => clipe._duracaoArquivo && duracao > clipe._duracaoArquivo + FOLGA),
    );
    if (!crescidos.length) continue;
    const salvo = !estaSujo();
    foraDoHistorico(() => {
      for (const { clipe, duracao } of crescidos) {
        // One without an out point would grow over the clip behind it.
        clipe.saida ??= clipe._duracaoArquivo ?? null;
        clipe._duracaoArquivo = duracao;
      }
    });
    if (salvo) APP.salvoNoDisco = instantaneo();
  }
}

function arquivosDoFilme(): string[] {
  const clipes = APP.projeto.trilhas.flatMap((trilha) => trilha.clipes);
  return [...new Set(clipes.flatMap((clipe) => (clipe._duracaoArquivo ? clipe.caminho : [])))];
}
