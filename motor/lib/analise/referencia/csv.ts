// The scene map as text, written and read.

import { CABECALHO_CSV, COLUNAS, type RegistroDeCena } from './contrato.ts';

export function escreverCsv(registros: readonly RegistroDeCena[]): string {
  const linhas = registros.map((registro) => COLUNAS.map((coluna) => csvCampo(registro[coluna])).join(','));
  return `${[CABECALHO_CSV, ...linhas].join('\n')}\n`;
}

export function csvCampo(valor: string | number): string {
  const texto = String(valor);
  return /[",\r\n]/.test(texto) ? `"${texto.replaceAll('"', '""')}"` : texto;
}

/** The rows as lists of fields. An empty line is a row of one empty field. */
export function lerCsv(texto: string): string[][] {
  const linhas: string[][] = [];
  let linha: string[] = [];
  let campo = '';
  let entreAspas = false;
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i];
    if (letra === '"') {
      if (entreAspas && texto[i + 1] === '"') campo += texto[++i];
      else entreAspas = !entreAspas;
    } else if (entreAspas) campo += letra;
    else if (letra === ',') {
      linha.push(campo);
      campo = '';
    } else if (letra === '\n') {
      linhas.push([...linha, campo]);
      linha = [];
      campo = '';
    } else if (letra !== '\r') campo += letra;
  }
  if (campo || linha.length) linhas.push([...linha, campo]);
  return linhas;
}
