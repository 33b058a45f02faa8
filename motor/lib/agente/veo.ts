// Generates one short clip with Google's Veo models, paid with the person's own key. Nobody is surprised by a
// charge: the price is known before, a daily ceiling holds, and whatever was billed stays on record.

export { TETO_VEO as TETO_PADRAO } from '../sistema/config.ts';
export { FalhaVeo } from './veo/falha.ts';
export { conferirTeto, gastoDoDia, registrarGasto } from './veo/gastos.ts';
export { gerar, type OpcoesDeGeracao } from './veo/gerar.ts';
export { listarModelos, maisBarato } from './veo/modelos.ts';
export { custo, DURACOES, NOMES, PRECOS, precoPorSegundo } from './veo/precos.ts';
export { semAcesso } from './veo/servico.ts';
