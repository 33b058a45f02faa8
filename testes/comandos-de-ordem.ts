// Commands that change the order of a film's shots, or replace one, in "Simples" and by an agent.

import type { ClipeNaTrilha } from '../comum/clipes.ts';
import { fimDoClipe, normalizarClipe } from '../comum/projeto.ts';
import { ajustarClipe } from '../mcp/ferramentas/clipes.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { colarEm, copiadosDe, recortadosDe } from '../painel/edicao/copiados.ts';
import { removerComTudo } from '../painel/edicao/ripple.ts';
import { type Comando, chamarNoClipe, type Efeito, textos } from './comandos.ts';
import { ehDele, ouvidasEm } from './ouvir-e-ver.ts';

/**
 * Gets the shot that `noPlano` has found, together with its track.
 */
type NoPlano = (projeto: Projeto, plano: ClipeNaTrilha) => Efeito | Promise<Efeito>;

/** They do nothing in films whose shots have no sentence of their own. */
export const DE_ORDEM: Record<string, Comando> = {
  'ajustar_clipe para o começo': noPlano((projeto, plano) => levarPara(projeto, plano, 0)),
  'ajustar_clipe para o fim': noPlano((projeto, plano) => levarPara(projeto, plano, 999)),
  'ajustar_clipe antes do anterior': noPlano((projeto, plano) => {
    // In front of the first shot there is index -1, which holds nothing, so it goes to 0.
    const { clipes } = plano.trilha;
    return levarPara(projeto, plano, clipes[clipes.indexOf(plano.clipe) - 1]?.inicio ?? 0);
  }),
  'recortar um plano e colar no fim': noPlano((projeto, plano) => {
    // Copied while the shot still stands in the project.
    const copiados = recortadosDe(projeto, [plano]);
    removerComTudo(projeto, [plano], () => null);
    // The end is measured after the removal, when the others stand where they will stay. The 0
    // serves a track left empty, where the maximum would be -Infinity.
    colarEm(projeto, copiados, Math.max(0, ...plano.trilha.clipes.map(fimDoClipe)));
    return {};
  }),
  'trocar um plano': noPlano((projeto, plano) => {
    // The new one has another path, so it counts as another file, and it takes the start of the
    // old one, which is removed only afterwards.
    const { caminho, inicio } = plano.clipe;
    const novo = normalizarClipe({ caminho: `outro ${caminho}`, inicio, congelar: 4 });
    colarEm(projeto, copiadosDe([{ ...plano, clipe: novo }]), inicio);
    removerComTudo(projeto, [plano], () => null);
    return {};
  }),
  'Delete de um plano': noPlano((projeto, plano) => {
    // Where another piece of the same file stays on the track, no words are reported as gone.
    const outroPedaco = plano.trilha.clipes.some(
      (um) => um !== plano.clipe && um.caminho === plano.clipe.caminho,
    );
    // Has to be read before the removal, since afterwards these words are no longer heard.
    const fora = outroPedaco ? [] : ouvidasEm(projeto).filter(({ clipe }) => ehDele(clipe, plano.clipe));
    removerComTudo(projeto, [plano], () => null);
    return { fora: textos(fora) };
  }),
};

/** The command gets the photo whose sentence says the word. */
function noPlano(comando: NoPlano): Comando {
  // Without a matching shot on a video track the command returns an empty effect and changes
  // nothing.
  return (projeto, { clipe }) => {
    const planos = projeto.trilhas.flatMap((trilha) => trilha.clipes.map((um) => ({ trilha, clipe: um })));
    const plano = planos.find((um) => um.trilha.tipo === 'video' && ehDele(clipe, um.clipe));
    return plano ? comando(projeto, plano) : {};
  };
}

/**
 * A start of 999 lies far behind these short films and so means the end.
 */
async function levarPara(projeto: Projeto, plano: ClipeNaTrilha, inicio: number): Promise<Efeito> {
  return { projeto: await chamarNoClipe(projeto, plano, ajustarClipe, { inicio, fechar: true }) };
}
