// The deterministic planner. A recipe is a fixed way to one kind of delivery, in which only the numbers change, and
// each number comes from a measure of the material: the same measures and options always give the same plan.

export { type Ajustes, ajustesDe, FAIXA_AJUSTES, PERFIS_DE_CORTE } from './receitas/ajustes.ts';
export { ALVO_LUFS_DAS_REDES, cadenciaDeZoom, parametrosDaCara } from './receitas/cara.ts';
export { MAX_CLIPES_NA_RECEITA } from './receitas/corte.ts';
export {
  destinoDaReceita,
  gerar,
  listar,
  type OpcoesDaReceita,
  type PlanoDeReceita,
} from './receitas/gerar.ts';
export { loudness, type Medidas, medir, modeloInstalado } from './receitas/medir.ts';
export { type IdDeReceita, RECEITAS } from './receitas/tabela.ts';
