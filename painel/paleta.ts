// The command palette: a person types what they want done, and runs the row of the function table that does it.

export { abrirPaleta, fecharPaleta } from './paleta/janela.ts';
export { ligarTeclasDaPaleta } from './paleta/teclas.ts';
