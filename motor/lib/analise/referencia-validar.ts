// Proves that a reference package keeps its format, also after a person or an agent has edited it: ids that
// resolve between the four files, times inside the film, and no claim beyond what was measured.

export { lerCsv } from './referencia/csv.ts';
export { validarPacote } from './referencia-validar/validar.ts';
