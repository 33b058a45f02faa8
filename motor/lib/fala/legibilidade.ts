// Whether a caption can be read in the time that it stands on the screen, and what helps when it can't.

export {
  type Ajuste,
  ajustar,
  type Contagens,
  contarLinhas,
  type OpcoesDeAjuste,
  type Restante,
  resumirAjuste,
  somarAjustes,
} from './legibilidade/ajustar.ts';
export { type Legivel, LIMITES, type Limites, linhasPorCaracteres, medir } from './legibilidade/regua.ts';
