// Whether a recipe has the version and the sections that the rest of the check reads.

import { ehRegistro, type Registro } from '../../../../comum/registro.ts';
import { VERSAO_ESQUEMA } from '../referencia/contrato.ts';
import type { Erros } from './valores.ts';

/** A text, a list of one shape, or a record with the shapes of the keys that matter. */
type Forma = 'texto' | [Forma] | { [chave: string]: Forma };

const TEXTOS: Forma = ['texto'];
const COBERTURA: Forma = { intervals: [{}], gaps: [{}], limitations: TEXTOS };

const SECOES: Record<string, Forma> = {
  reference: {},
  coverage: { visual: COBERTURA, audio: COBERTURA, transcription: COBERTURA },
  evidence: [{ record_ids: TEXTOS }],
  findings: [{ evidence_ids: TEXTOS, limitations: TEXTOS }],
  reusable_rules: [{ finding_ids: TEXTOS }],
  routing: [{ finding_ids: TEXTOS, rule_ids: TEXTOS }],
  limitations: TEXTOS,
  outputs: {},
};

/** At most one error for each section. */
export function* errosDeForma(receita: Registro): Erros {
  if (receita.schema_version !== VERSAO_ESQUEMA) yield `schema_version deve ser "${VERSAO_ESQUEMA}"`;
  for (const [secao, forma] of Object.entries(SECOES)) {
    const valor = receita[secao] ?? null;
    const [erro] = valor === null ? [`receita sem a chave ${secao}`] : tiposErrados(valor, forma, secao);
    if (erro) yield erro;
  }
}

/** A key that is absent or null passes here: the later steps say what is missing. */
function* tiposErrados(valor: unknown, forma: Forma, onde: string): Erros {
  if (forma === 'texto') {
    if (typeof valor !== 'string') yield `${onde} deve ser um texto`;
  } else if (Array.isArray(forma)) {
    if (!Array.isArray(valor)) yield `${onde} deve ser uma lista`;
    else for (const [i, item] of valor.entries()) yield* tiposErrados(item, forma[0], `${onde}[${i}]`);
  } else if (!ehRegistro(valor)) yield `${onde} deve ser um objeto`;
  else
    for (const [chave, parte] of Object.entries(forma))
      if ((valor[chave] ?? null) !== null) yield* tiposErrados(valor[chave], parte, `${onde}.${chave}`);
}
