// Checks the rows of the scene map, and the evidence that speaks about them.

import { stat } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro } from '../../../../comum/registro.ts';
import { CABECALHO_CSV, COLUNAS, type Coluna } from '../referencia/contrato.ts';
import { lerCsv } from '../referencia/csv.ts';
import { type Erros, foraDaDuracao, PRECISAO, porId, TIPOS, TOLERANCIA, tempo, textos } from './valores.ts';

/** A time that is missing is NaN. */
type Cena = { id: string; tipo: string; precisao: string; inicio: number; fim: number; evidencias: string[] };

/** The rows by their ids; of two with one id, the later. */
type Cenas = Map<string, Cena>;

/**
 * The scenes are returned along with the errors because errosDasEvidencias looks up records in
 * them. A row with the wrong number of columns never becomes a scene, so evidence that cites it is
 * reported as well.
 */
export function conferirMapa(
  csv: string,
  evidencias: readonly Registro[],
  duracao: number,
): { cenas: Cenas; erros: string[] } {
  const [cabecalho = [], ...linhas] = lerCsv(csv);
  const conhecidas = porId(evidencias);
  const cenas: Cenas = new Map();
  const erros: string[] = [];
  // The rows are still checked after this, since lerCena finds cells by position and not by the
  // file's header.
  if (cabecalho.join(',') !== CABECALHO_CSV)
    erros.push('cabeçalho do mapa-de-cenas.csv diferente do contrato');
  if (conhecidas.size < evidencias.length) erros.push('IDs de evidência repetidos');
  for (const [i, campos] of linhas.entries()) {
    // A blank line reads as one empty field. It is skipped, but i still counts it, so the line
    // numbers of later messages include it.
    if (campos.length === 1 && !campos[0]) continue;
    if (campos.length !== COLUNAS.length) {
      erros.push(`CSV linha ${i + 2}: ${campos.length} colunas (esperado ${COLUNAS.length})`);
      continue;
    }
    const cena = lerCena(campos);
    if (cenas.delete(cena.id)) erros.push(`record_id repetido: ${cena.id}`);
    cenas.set(cena.id, cena);
    erros.push(...errosDaCena(cena, conhecidas, duracao));
  }
  return { cenas, erros: [...erros, ...sobreposicoes(cenas)] };
}

export async function errosDasEvidencias(
  evidencias: readonly Registro[],
  cenas: Cenas,
  pasta: string,
): Promise<string[]> {
  const erros: string[] = [];
  for (const evidencia of evidencias) {
    const nome = `evidência ${escrito(evidencia.id)}`;
    erros.push(...errosDaEvidencia(nome, evidencia, cenas));
    if (evidencia.artifact_path && !(await estaNoPacote(escrito(evidencia.artifact_path), pasta)))
      erros.push(`${nome}: artifact_path não existe`);
  }
  return erros;
}

function lerCena(campos: readonly string[]): Cena {
  const celula = (coluna: Coluna) => campos[COLUNAS.indexOf(coluna)] ?? '';
  // An empty evidence_ids cell needs its own case: ''.split('|') gives [''], one evidence without
  // an id, and not an empty list.
  return {
    id: celula('record_id'),
    tipo: celula('record_type'),
    precisao: celula('time_precision'),
    inicio: numero(celula('start_s'), Number.NaN),
    fim: numero(celula('end_s'), Number.NaN),
    evidencias: celula('evidence_ids') ? celula('evidence_ids').split('|') : [],
  };
}

function* errosDaCena(
  { id, tipo, precisao, inicio, fim, evidencias }: Cena,
  conhecidas: ReadonlyMap<string, Registro>,
  duracao: number,
): Erros {
  if (!TIPOS.has(tipo)) yield `${id}: record_type inválido`;
  if (!PRECISAO.has(precisao)) yield `${id}: time_precision inválido`;
  // A point frame may lack its times; for the other types a missing time is NaN and fails this
  // negated comparison.
  if (tipo !== 'frame_pontual' && !(fim > inicio)) yield `${id}: ${tipo} exige fim > início`;
  if (!Number.isNaN(inicio) && foraDaDuracao(inicio, fim, duracao)) yield `${id}: intervalo fora da duração`;
  for (const evidencia of evidencias)
    if (!conhecidas.has(evidencia)) yield `${id}: evidência ${evidencia} não existe na receita`;
  if (tipo === 'lacuna' && evidencias.length) yield `${id}: lacuna não recebe evidência de observação`;
}

function* sobreposicoes(cenas: Cenas): Erros {
  // Rows without a start are left out because NaN would give the sort no usable order.
  const emOrdem = [...cenas.values()]
    .filter(({ tipo, inicio }) => tipo !== 'frame_pontual' && !Number.isNaN(inicio))
    .sort((a, b) => a.inicio - b.inicio);
  // Each row is compared with the one before it by start time: R001 at 0–5 and R002 at 4.9–10
  // clash, while two rows that meet at 5 do not.
  for (const [i, cena] of emOrdem.entries()) {
    const anterior = emOrdem[i - 1];
    if (anterior && cena.inicio < anterior.fim - TOLERANCIA)
      yield `sobreposição entre ${anterior.id} e ${cena.id}`;
  }
}

function* errosDaEvidencia(nome: string, evidencia: Registro, cenas: Cenas): Erros {
  const citados = textos(evidencia.record_ids);
  if (!citados.length) yield `${nome} sem registro`;
  for (const id of citados) {
    if (!cenas.has(id)) yield `${nome}: registro ${id} não existe no CSV`;
    // The counterpart of the rule in errosDaCena: a gap may neither list evidence nor be cited by
    // it.
    if (cenas.get(id)?.tipo === 'lacuna') yield `${nome} aponta para uma lacuna (${id})`;
  }
  // Equal times pass, as for a single moment, and so do missing ones, being NaN.
  if (tempo(evidencia.end_s) < tempo(evidencia.start_s)) yield `${nome}: fim < início`;
  if (!PRECISAO.has(evidencia.time_precision)) yield `${nome}: time_precision inválido`;
  if (!escrito(evidencia.method) || !escrito(evidencia.description)) yield `${nome} sem método ou descrição`;
}

async function estaNoPacote(caminho: string, pasta: string): Promise<boolean> {
  const arquivo = resolve(pasta, caminho);
  // resolve has already worked out any '..' and let an absolute path replace the folder. The
  // trailing separator keeps a neighbour such as pacote-2 from passing as part of pacote.
  if (!arquivo.startsWith(resolve(pasta) + sep)) return false;
  // A path that can't be read and one that leads to a folder both count as absent.
  return (await stat(arquivo).catch(() => null))?.isFile() ?? false;
}
