// An edit written down as data: calls of the agent's tools, each with its reason. Whoever plans may be wrong, so
// a plan is checked whole before any file is touched. Nothing here reads a file or a clock.

export { hashDoPlano, hashDoProjeto } from './plano/identidade.ts';
export {
  EFEITO_EXTERNO,
  ehExterno,
  MAX_PASSOS,
  type Passo,
  PLANAVEIS,
  type Planavel,
  type Plano,
  passosDe,
} from './plano/passos.ts';
export {
  type FerramentaDeclarada,
  lerPlano,
  planoInvalido,
  validarContraFerramentas,
  validarEsqueleto,
  validarOrdem,
} from './plano/validar.ts';
