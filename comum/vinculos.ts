// Clips that are linked, as a film and its separated sound are: where one goes, the others go along.

export {
  type ClipeNaTrilha,
  dividirComVinculados,
  dividirTodas,
  emSincronia,
  falasSemFilme,
  levarVinculado,
  moverPara,
  vinculadosA,
} from './vinculos/ligados.ts';
export { dividirSomDesde, type SomPartilhado, somPartilhado } from './vinculos/partilhado.ts';
export { repartirSom } from './vinculos/repartir.ts';
