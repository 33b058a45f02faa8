/*
 * Writes packages of four files into fresh folders and compares what validarPacote answers with
 * the exact lists expected. One good package is built once and shared; conferir applies the
 * changes of a case to a copy of its recipe, swaps or leaves out files, and runs the check on the
 * result. Since whole lists are compared, a case also shows that its change sets off no other
 * message, and in which order the messages come.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Registro } from '../../../comum/registro.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { cortadoEm, faladoEm, INVENTARIO, pacoteDe } from '../../../testes/referencia.ts';
import { csvCampo, escreverCsv } from './referencia/csv.ts';
import { escreverPrompt } from './referencia/prompt.ts';
import { escreverRelatorio } from './referencia/relatorio.ts';
import { lerCsv, validarPacote } from './referencia-validar.ts';

/**
 * The cut at 5 s gives the scene map two rows, R001 and R002, and the film lasts 10 s. The cases
 * below rely on both: they look for ',5,10,' in the CSV and measure coverage against 10.
 */
const PACOTE = pacoteDe({
  ...cortadoEm(5),
  ...faladoEm([1, 2], [3, 4]),
  loudness: { integrado: -16, lra: 4, erro: -2 },
});
const CSV = escreverCsv(PACOTE.registros);
const PROMPT = escreverPrompt(PACOTE.receita);

/** Values for dotted paths of the recipe; undefined removes the key. */
type Mudancas = Record<string, unknown>;
/** Null leaves the file out. */
type Arquivos = Partial<Record<'relatorio' | 'csv' | 'json' | 'prompt', string | null>>;

/**
 * Each key of mudancas is a path into the recipe, where a number is an index into a list:
 * 'evidence.0.end_s' sets end_s on the first evidence. The steps before the last must exist
 * already, but the last may be new, so 'findings.12' adds a thirteenth finding to the twelve. An
 * undefined value goes away because JSON.stringify skips such keys.
 */
function conferir(mudancas: Mudancas, arquivos: Arquivos = {}) {
  // Without the copy, a change would stay in PACOTE and leak into the later cases.
  const receita: Registro = structuredClone(PACOTE.receita);
  for (const [caminho, valor] of Object.entries(mudancas)) {
    const chaves = caminho.split('.');
    const ultima = chaves.pop()!;
    Reflect.set(
      chaves.reduce<object>((parte, chave) => Reflect.get(parte, chave), receita),
      ultima,
      valor,
    );
  }
  // Defaults fill in only for undefined, so null gets through and is skipped when the files are
  // written. The report and the prompt come from the unchanged package: new limitations in the
  // recipe therefore no longer match the prompt, which one case counts on.
  const {
    relatorio = escreverRelatorio(PACOTE, INVENTARIO, 'modelo.mp4'),
    csv = CSV,
    json = JSON.stringify(receita),
    prompt = PROMPT,
  } = arquivos;
  const pasta = mkdtempSync(join(pastaDeTeste(), 'pacote-'));
  const textos = {
    'referencia-de-edicao.md': relatorio,
    'mapa-de-cenas.csv': csv,
    'receita-visual.json': json,
    'prompt-de-recriacao.txt': prompt,
  };
  for (const [nome, texto] of Object.entries(textos))
    if (texto !== null) writeFileSync(join(pasta, nome), texto);
  return validarPacote(pasta);
}

/**
 * The method is filled in each time, so that only the times of a pair can be at fault.
 */
const intervalos = (...pares: number[][]) => ({
  'coverage.audio.intervals': pares.map(([start_s, end_s]) => ({ start_s, end_s, method: 'ouvido' })),
});

test('every field reads back as it was written, with either line ending', () => {
  // A comma, quotes and a line break inside a field have to survive; the blank line reads as one
  // empty field, and the last row ends with its comma, without a line ending.
  const campos = ['a, "b"', 'um\r\ndois', '', 'c'];
  assert.deepEqual(lerCsv(`${campos.map(csvCampo).join(',')}\r\n\nx,`), [campos, [''], ['x', '']]);
});

test('a fresh package passes, and what is merely thin is a warning', async () => {
  assert.deepEqual(await conferir({}), {
    ok: true,
    erros: [],
    avisos: [],
    resumo: { registros: 2, evidencias: 5, achados: 12, regras: 4 },
  });
  const { ok, avisos } = await conferir({ 'coverage.audio.limitations': [] }, { relatorio: 'R001' });
  assert.deepEqual(
    [ok, ...avisos],
    [
      true,
      'coverage.audio completa sem nenhum limite declarado',
      'o relatório não menciona todos os registros do CSV',
    ],
  );
});

test('missing files and a recipe of another shape end the check early', async () => {
  // The expected result has no resumo, and strict deepEqual would reject even one set to
  // undefined. In [null, 3] both entries are wrong, but a section yields one error at most.
  const casos: [Mudancas, Arquivos, ...string[]][] = [
    [
      {},
      { csv: null, prompt: null },
      'falta o arquivo mapa-de-cenas.csv',
      'falta o arquivo prompt-de-recriacao.txt',
    ],
    [
      { schema_version: '1.1', routing: undefined },
      {},
      'schema_version deve ser "1.0"',
      'receita sem a chave routing',
    ],
    [{ reference: 'x', evidence: {} }, {}, 'reference deve ser um objeto', 'evidence deve ser uma lista'],
    [{ 'coverage.audio.intervals': [null, 3] }, {}, 'coverage.audio.intervals[0] deve ser um objeto'],
    [{ limitations: [{}] }, {}, 'limitations[0] deve ser um texto'],
  ];
  for (const [mudancas, arquivos, ...erros] of casos)
    assert.deepEqual(await conferir(mudancas, arquivos), { ok: false, erros, avisos: [] });
  // The end of this message comes from the JavaScript engine, so the pattern asks only that there
  // is some.
  assert.match(
    (await conferir({}, { json: '{' })).erros.join(),
    /^receita-visual\.json não é JSON válido: ./,
  );
  assert.equal((await conferir({}, { json: 'null' })).ok, false);
});

test('each fault of a recipe gets its own sentence', async () => {
  // In the pair that expects no message, the intervals are out of order and 0.0000005 s apart,
  // which is below the tolerance. [0, 11] runs past 10 s yet leaves nothing uncovered, so it
  // brings no complaint of a gap. process.execPath is a file that exists, but outside the package,
  // and so counts as not there.
  const casos: [Mudancas, ...string[]][] = [
    [
      { 'reference.fps': undefined, 'reference.width_px': null },
      'reference sem o campo fps (use null quando desconhecido)',
    ],
    [
      { 'reference.source_type': 'fita', 'reference.sha256': 'AB' },
      'reference.source_type inválido',
      'reference.sha256 inválido',
    ],
    [{ 'reference.duration_s': '10' }, 'reference.duration_s deve ser > 0'],
    [
      { 'reference.media_path': 'C:\\Users\\ana\\a.mp4' },
      'reference.media_path deve ser relativo (nenhum caminho pode apontar à instalação pessoal do autor)',
      'há caminho absoluto de usuário dentro do pacote',
    ],
    [{ 'coverage.visual': undefined }, 'coverage.visual ausente'],
    [intervalos([4.0000005, 10.0000005], [0, 4])],
    [
      intervalos([0, 4], [4.1, 10]),
      'coverage.audio é "completa" mas os intervalos não cobrem a duração inteira sem lacunas',
    ],
    [
      intervalos([0, 11], [3, 3]),
      'coverage.audio: intervalo fora da duração',
      'coverage.audio: intervalo com fim ≤ início',
    ],
    [
      { 'coverage.audio': { status: 'indisponivel' } },
      'coverage.audio indisponível exige o motivo em limitations',
    ],
    [
      { 'coverage.audio.status': 'nao_aplicavel' },
      'coverage.audio "nao_aplicavel" só vale para arquivo SEM áudio (ferramenta ausente é "indisponivel")',
    ],
    [
      { 'reference.audio_present': false },
      'audio_present=false exige cobertura de áudio e transcrição "nao_aplicavel"',
    ],
    [
      { 'evidence.0.record_ids': ['R009'], 'evidence.0.end_s': -1 },
      'evidência E001: registro R009 não existe no CSV',
      'evidência E001: fim < início',
    ],
    [
      { 'evidence.0.artifact_path': 'mapa-de-cenas.csv', 'evidence.1.artifact_path': process.execPath },
      'evidência E002: artifact_path não existe',
    ],
    [
      {
        'findings.12': { id: 'F013', category: 'ponto_de_vista', status: 'inferido', evidence_ids: ['E001'] },
      },
    ],
    [
      { 'findings.1.category': 'Zoom' },
      'F002: categoria inválida',
      'categoria crop_zoom_tracking sem nenhum achado (omissão silenciosa): registre presença, ausência observada ou limite',
    ],
    [
      { 'findings.1.status': 'observado', 'findings.2.limitations': [] },
      'F002: observado exige pelo menos uma evidência',
      'F003: não verificável exige limitations com o motivo',
    ],
    [
      { 'reusable_rules.0.hold': '', 'reusable_rules.0.finding_ids': ['F099'] },
      'G01: regra sem hold',
      'G01: achado F099 não existe',
    ],
    [
      {
        'findings.9.status': 'inferido',
        'reusable_rules.0.scope': 'recorrente',
        'reusable_rules.0.trigger': 'Em 0:05',
      },
      'G01: regra "recorrente" apoiada só em inferência deve ser proposta_condicional',
      'G01: o gatilho usa a fala/função, não um timestamp a copiar',
    ],
    [
      { 'reusable_rules.3.id': 'G01' },
      'IDs de regra repetidos',
      'routing qb-estilo-por-referencia: regra G04 não existe',
    ],
    [{ 'outputs.report': 'outro.md' }, 'outputs diferente do contrato'],
    [
      { limitations: ['um limite novo', 'outro limite novo'] },
      'os limites da receita não reaparecem no prompt',
    ],
  ];
  for (const [mudancas, ...erros] of casos) assert.deepEqual((await conferir(mudancas)).erros, erros);
});

test('each fault of the scene map and of the prompt gets its own sentence', async () => {
  const segunda = CSV.split('\n')[2]!;
  const casos: [Arquivos, ...string[]][] = [
    [{ csv: CSV.replace('notes', 'notas') }, 'cabeçalho do mapa-de-cenas.csv diferente do contrato'],
    [{ csv: `${CSV}\n${segunda},x\n` }, 'CSV linha 5: 21 colunas (esperado 20)'],
    [{ csv: CSV.replace(',5,10,', ',4.9,10,') }, 'sobreposição entre R001 e R002'],
    [{ csv: CSV.replace(',5,10,', ',4.9,10,') + segunda }, 'record_id repetido: R002'],
    [{ csv: CSV.replace(',5,10,', ',,11,') }, 'R002: segmento exige fim > início'],
    [{ csv: CSV.replace('segmento,5,10,', 'frame_pontual,,,') }],
    [
      { csv: CSV.replace(',5,10,', ',5,11,').replace('E002', 'E002|E099') },
      'R002: intervalo fora da duração',
      'R002: evidência E099 não existe na receita',
    ],
    [
      { csv: CSV.replace('segmento', 'lacuna') },
      'R001: lacuna não recebe evidência de observação',
      ...['E001', 'E003', 'E004', 'E005'].map((id) => `evidência ${id} aponta para uma lacuna (R001)`),
    ],
    [
      { prompt: PROMPT.replace('[FORMATO]', 'INSIRA AQUI').replace('G02', '') },
      'o prompt perdeu o placeholder [FORMATO]',
      'o prompt ainda tem a instrução de preenchimento do modelo',
      'o prompt não cita a regra G02',
    ],
  ];
  for (const [arquivos, ...erros] of casos) assert.deepEqual((await conferir({}, arquivos)).erros, erros);
});
