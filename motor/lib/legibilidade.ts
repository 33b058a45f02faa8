// Whether a caption can be read in the time that it stands on the screen, and what helps when it can't.

export { ajustar, type OpcoesDeAjuste, resumirAjuste } from './legibilidade/ajustar.ts';
export {
  type Legivel,
  LIMITES,
  type Limites,
  linhasPorCaracteres,
  type Medida,
  medir,
} from './legibilidade/regua.ts';
