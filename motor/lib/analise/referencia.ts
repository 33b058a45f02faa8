// Measures a film that someone likes into a package that can be read and reused: its rhythm, pauses, loudness,
// colour and framing, never its words, brand or pictures. What no local tool can see is said to be unverified.

export { CABECALHO_CSV, CATEGORIAS, KINDS_DE_REGRA, VERSAO_ESQUEMA } from './referencia/contrato.ts';
export { escreverCsv } from './referencia/csv.ts';
export { porCento } from './referencia/escrita.ts';
export { extrair, hashDoArquivo, type OpcoesDeExtracao } from './referencia/extrair.ts';
export { frase, frasesEm } from './referencia/frases.ts';
export { inventario } from './referencia/inventario.ts';
export {
  abrirPacote,
  arquivoDePacote,
  ehIdDePacote,
  lerReceita,
  listarPacotes,
} from './referencia/pacotes.ts';
export { agruparFrases } from './referencia/ritmo.ts';
