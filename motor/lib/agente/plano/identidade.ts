// The identities by which a repeated run knows that it has nothing to do. They are stored in projects' histories,
// so the text that they are taken over must never change.

import { createHash } from 'node:crypto';
import { ehRegistro } from '../../../../comum/registro.ts';
import type { Plano } from './passos.ts';

/** Two plans that differ only in their reasons or in the planner's notes are the same plan. */
export function hashDoPlano({ objetivo, passos }: Plano): string {
  return identidade({ objetivo, passos: passos.map(({ ferramenta, args }) => ({ ferramenta, args })) });
}

/** Pass the project normalised, so that saving it again doesn't change its identity. The history is no state. */
export function hashDoProjeto(projeto: object): string {
  return identidade({ ...projeto, historico: undefined });
}

function identidade(valor: object): string {
  const canonico = JSON.stringify(valor, (_chave, parte: unknown) =>
    ehRegistro(parte) ? Object.fromEntries(Object.entries(parte).sort(porChave)) : parte,
  );
  return createHash('sha1').update(canonico).digest('hex').slice(0, 16);
}

/** By code units, never by the machine's language. An object then lists its whole-number keys first by itself. */
function porChave([a]: [string, unknown], [b]: [string, unknown]): number {
  return a < b ? -1 : 1;
}
