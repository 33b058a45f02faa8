// Checks that each conclusion of a recipe rests on something: findings on evidence, rules on findings, and
// the routing on both.

import { ehRegistro, escrito, type Registro, registros } from '../../../../comum/registro.ts';
import { CATEGORIAS, KINDS_DE_REGRA } from '../referencia/contrato.ts';
import { type Erros, ESCOPOS, porId, STATUS_DE_ACHADO, textos } from './valores.ts';

type PorId = ReadonlyMap<string, Registro>;

const FRASES_DA_REGRA = ['trigger', 'action', 'hold', 'exit', 'preserve', 'avoid', 'validation'];

/**
 * Evidence, findings and rules are indexed by id before the first check, so a citation resolves
 * wherever the cited item stands in its list.
 */
export function* errosDasConclusoes(receita: Registro): Erros {
  const achados = registros(receita.findings);
  const regras = registros(receita.reusable_rules);
  const evidenciasPorId = porId(registros(receita.evidence));
  const achadosPorId = porId(achados);
  const regrasPorId = porId(regras);

  if (achadosPorId.size < achados.length) yield 'IDs de achado repetidos';
  for (const achado of achados) yield* errosDoAchado(achado, evidenciasPorId);
  // A finding of any status satisfies its category, so a thing looked for and not seen has to be
  // recorded as a finding too.
  for (const categoria of CATEGORIAS)
    if (!achados.some(({ category }) => category === categoria))
      yield `categoria ${categoria} sem nenhum achado (omissão silenciosa): registre presença, ausência observada ou limite`;

  if (regrasPorId.size < regras.length) yield 'IDs de regra repetidos';
  for (const regra of regras) yield* errosDaRegra(regra, achadosPorId);

  // Renaming rule G04 to G01 shows up twice: as a repeated id above, and here, where the routing
  // still cites G04.
  for (const { skill_id, finding_ids, rule_ids } of registros(receita.routing)) {
    yield* inexistentes(`routing ${escrito(skill_id)}: achado`, finding_ids, achadosPorId);
    yield* inexistentes(`routing ${escrito(skill_id)}: regra`, rule_ids, regrasPorId);
  }
}

function* errosDoAchado(achado: Registro, evidencias: PorId): Erros {
  const id = escrito(achado.id);
  const { status } = achado;
  // A package may add categories of its own; one of ours, "alfa_3d", has a digit.
  const categoria = escrito(achado.category);
  // 'ponto_de_vista' passes by the pattern; 'Zoom' fails for its capital letter, and an empty
  // category for having no letter at all.
  if (!CATEGORIAS.some((nossa) => nossa === categoria) && !/^[a-z_]+$/.test(categoria))
    yield `${id}: categoria inválida`;
  if (!STATUS_DE_ACHADO.has(status)) yield `${id}: status inválido`;
  // An inference needs evidence as much as an observation does.
  if ((status === 'observado' || status === 'inferido') && !textos(achado.evidence_ids).length)
    yield `${id}: ${status} exige pelo menos uma evidência`;
  if (status === 'nao_verificavel' && !textos(achado.limitations).length)
    yield `${id}: não verificável exige limitations com o motivo`;
  yield* inexistentes(`${id}: evidência`, achado.evidence_ids, evidencias);
}

function* errosDaRegra(regra: Registro, achados: PorId): Erros {
  const id = escrito(regra.id);
  for (const frase of FRASES_DA_REGRA) if (!escrito(regra[frase])) yield `${id}: regra sem ${frase}`;
  // Only the kind and the presence of a params record are checked here, not the keys inside it.
  if (!KINDS_DE_REGRA.some((kind) => kind === regra.kind) || !ehRegistro(regra.params))
    yield `${id}: regra sem kind/params legíveis por máquina (kind: ${KINDS_DE_REGRA.join('|')})`;
  if (!ESCOPOS.has(regra.scope)) yield `${id}: scope inválido`;
  const citados = textos(regra.finding_ids);
  if (!citados.length) yield `${id}: regra sem achado de origem`;
  yield* inexistentes(`${id}: achado`, citados, achados);
  const apoios = registros(citados.map((citado) => achados.get(citado)));
  // every holds for an empty list, so without the length test a rule that cites no finding would
  // also be told that it rests on inference. One finding of another status is enough to keep
  // 'recorrente'.
  if (regra.scope === 'recorrente' && apoios.length && apoios.every(({ status }) => status === 'inferido'))
    yield `${id}: regra "recorrente" apoiada só em inferência deve ser proposta_condicional`;
  // 'Em 0:05' matches; the part after the colon needs two digits.
  if (/\b\d{1,2}:\d{2}\b/.test(escrito(regra.trigger)))
    yield `${id}: o gatilho usa a fala/função, não um timestamp a copiar`;
}

/**
 * What is no list becomes an empty one in textos, so an absent list gives no message here; where
 * one is required, the caller says so.
 */
function inexistentes(quem: string, citados: unknown, existentes: PorId): string[] {
  return textos(citados)
    .filter((id) => !existentes.has(id))
    .map((id) => `${quem} ${id} não existe`);
}
