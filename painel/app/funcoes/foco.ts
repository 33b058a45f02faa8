// What a function acts on when it is asked for by name, and where it shows its panel.

import { abrirAbaDir } from '../../cromo/abas-direita.ts';
import { abrirAbaEsq } from '../../cromo/abas-esquerda.ts';
import { trocarModo } from '../../cromo/telas.ts';
import { type AbaDir, APP } from '../estado.ts';

export function irParaAba(aba: string): () => void {
  return () => {
    APP.abaEsq = aba;
    irAoEstudio();
    abrirAbaEsq(aba);
  };
}

export function irParaInspetor(aba: AbaDir): () => void {
  return () => {
    irAoEstudio();
    abrirAbaDir(aba);
  };
}

function irAoEstudio(): void {
  if (APP.modo !== 'estudio') trocarModo('estudio');
}
