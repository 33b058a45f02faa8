// What page and engine do to text cards: gather them from timed words, give them a model's look, place a file's captions
// on a clip, correct and split their text, take time out from under them.

export * from './cartelas/com-o-filme.ts';
export * from './cartelas/curtas.ts';
export * from './cartelas/da-fala.ts';
export * from './cartelas/de-arquivo.ts';
export * from './cartelas/ditas.ts';
export * from './cartelas/dono.ts';
export { encadear, fecharVaos, PAUSA_CURTA } from './cartelas/encadear.ts';
export {
  anotarEscrita,
  apagarCartela,
  cartelasComEscritas,
  type Escritas,
  lembradas,
  trocasPor,
} from './cartelas/escritas.ts';
export { type CartelaDita, cartelasDaFala } from './cartelas/fala-nos-clipes.ts';
export type { Partes } from './cartelas/filme.ts';
export * from './cartelas/lugar.ts';
export * from './cartelas/modelos.ts';
export { lidasCom, trilhaComLegendas, trilhaDasLegendas } from './cartelas/na-trilha.ts';
export * from './cartelas/no-arrasto.ts';
export * from './cartelas/no-clipe.ts';
export { comSegundo, ondeSeFala, segundoDitoEm } from './cartelas/onde-se-fala.ts';
export { separarAsDe } from './cartelas/partes.ts';
export { quaisSaem, refazerLegendas, type Saem } from './cartelas/refazer.ts';
export { revezarLegendas } from './cartelas/revezar.ts';
export { type Fala, falaSem, type Riscado, riscadoNosCortes } from './cartelas/riscadas.ts';
export * from './cartelas/sem-trecho.ts';
export { mostrarEm, porEm, porTempos } from './cartelas/tempo.ts';
export * from './cartelas/texto.ts';
export * from './cartelas/visual.ts';
