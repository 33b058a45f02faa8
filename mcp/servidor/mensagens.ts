// What passes between a long tool's child and its parent, which is the server or the engine.

import type { ReciboDeRede } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import type { PlanoMostrado } from '../ferramentas/cortes/aprovar.ts';
import type { Relato } from '../projeto/contado.ts';

const LETRAS_DA_FALHA = 900;

/**
 * That a project was read; the project that the answer tells; the plan that it shows; the outside connections, when there
 * were any; and last a result or a failure.
 */
export type RecadoDoFilho =
  | { leuProjeto: true }
  | { contou: Relato }
  | { mostrou: PlanoMostrado }
  | { rede: ReciboDeRede['externas'] }
  | { fim: true; resultado: unknown }
  | { erro: string };

/** As much of a failure as is worth a model's reading. */
export function fraseDe(erro: unknown): string {
  return mensagemDe(erro).slice(0, LETRAS_DA_FALHA);
}
