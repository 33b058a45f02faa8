/*
 * Checks the reference routes against a running engine: measuring a film, listing and opening
 * packages, and reading the look of one. The tests share the engine and its folder of references,
 * so their order counts. The first expects that folder not to exist yet, and the second compares
 * the whole list, which the packages written by the third would change.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { after, before, test } from 'node:test';
import { escrito, registro, registros } from '../../comum/registro.ts';
import { video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { cortadoEm, pacoteDe } from '../../testes/referencia.ts';
import { pastaReferencias } from '../lib/sistema/pastas.ts';

const PASTA = join(homedir(), 'Downloads');

let motor: Motor;

before(async () => {
  mkdirSync(PASTA, { recursive: true });
  motor = await subirMotor({ QUOBRIN_SEM_ROSTO: '1' });
});
after(() => motor.parar());

const { pedir, acabar } = perguntarA(() => motor);

test('a damaged film gets its sentence and no folder', async () => {
  const caminho = join(PASTA, 'quebrado.mp4');
  // Plain text under a film's name passes the checks for permission and existence, so the failure
  // has to come from the task itself.
  writeFileSync(caminho, 'isto não é um vídeo');
  const { estado, log } = await acabar('/api/referencia', { caminho });
  assert.equal(estado, 'falhou');
  assert.match(
    escrito(log),
    /não consegui abrir o vídeo de referência: o arquivo está incompleto ou danificado/,
  );
  // Not even the parent folder may exist, which holds only while no earlier test has made a
  // package. The listing must then be empty rather than an error.
  assert.throws(() => readdirSync(pastaReferencias()), { code: 'ENOENT' });
  assert.deepEqual(await pedir('/api/referencias'), [200, { referencias: [] }]);
});

test('without a speech model a film still gives a valid package, which is listed and opened', async () => {
  // The dots, the space and the accents are deliberate: the list further down must show this name
  // unchanged.
  const caminho = join(PASTA, 'Ação... já.mp4');
  copyFileSync(await video({ largura: 160, altura: 90 }), caminho);
  const { estado, pasta, receita, validacao } = await acabar('/api/referencia', { caminho });
  // The missing transcription is noted in the recipe's coverage but counts neither as an error nor
  // as a warning.
  assert.deepEqual([estado, validacao], ['pronto', { ok: true, erros: [], avisos: [] }]);
  assert.match(
    JSON.stringify(registro(registro(receita).coverage).transcription),
    /"indisponivel".*"transcrição: O modelo de transcrição .*","transcrição não executada"/,
  );
  // The film lies under the home folder, so a full path anywhere in the recipe would show up here.
  assert.ok(!JSON.stringify(receita).includes(homedir()));

  // Only `antiga` has all three parts and is listed, under its folder's name since its `reference`
  // is empty. The one lacking its lists and the one that isn't JSON must be left out without
  // spoiling the answer.
  const outras = {
    antiga: '{"reference":{},"reusable_rules":[],"findings":[]}',
    incompleta: '{"reference":{}}',
    ilegivel: '{',
  };
  for (const [nome, texto] of Object.entries(outras)) {
    const arquivo = join(pastaReferencias(), nome, 'receita-visual.json');
    mkdirSync(join(pastaReferencias(), nome));
    writeFileSync(arquivo, texto);
    // One second after the epoch makes these older than the package just made, so the expected
    // order, new before old, doesn't hang on how fast the test runs.
    utimesSync(arquivo, 1, 1);
  }
  const id = basename(escrito(pasta));
  const [, { referencias }] = await pedir('/api/referencias');
  assert.deepEqual(
    registros(referencias).map(({ id, nome, regras, achados }) => [id, nome, regras, achados]),
    [
      [id, 'Ação... já.mp4', 2, 12],
      ['antiga', 'antiga', 0, 0],
    ],
  );

  // The long texts are taken out and matched by pattern below; what remains in `aberto` must be
  // exactly the id, folder and recipe, so an extra field fails the test.
  const [status, { relatorio, prompt, frases, ...aberto }] = await pedir(
    `/api/referencia/pacote?id=${encodeURIComponent(id)}`,
  );
  assert.deepEqual([status, aberto], [200, { id, pasta, receita }]);
  assert.ok(Array.isArray(frases) && frases.length > 20);
  assert.match(escrito(relatorio), /^# Referência de edição — ref-[0-9a-f]{8}\n/);
  assert.match(escrito(prompt), /\n\nREGRAS A APLICAR\n- G01 \[pontual\] — quando: /);
});

test('the look of a package is answered, with a flag for each clip when they are told', async () => {
  // One film with cuts at 2, 4 and 6, one without cuts, and an empty recipe that can't be read as
  // a look and so gets 422.
  const receitas = { ação: pacoteDe(cortadoEm(2, 4, 6)).receita, parada: pacoteDe().receita, alheia: {} };
  for (const [id, receita] of Object.entries(receitas)) {
    mkdirSync(join(pastaReferencias(), id), { recursive: true });
    writeFileSync(join(pastaReferencias(), id, 'receita-visual.json'), JSON.stringify(receita));
  }
  // A case without flags expects the field to be absent: the clip count or the duration is
  // missing, the film has no cadence, or the request is refused. The count of 1e9 lies above the
  // route's limit of 100,000.
  const casos: [query: string, status: number, cadencia?: boolean[]][] = [
    ['id=ação&clipes=5&duracao=10', 200, [false, true, true, false, true]],
    ['id=ação&duracao=10', 200],
    ['id=ação&clipes=5', 200],
    ['id=parada&clipes=5&duracao=10', 200],
    ['id=ação&clipes=1e9&duracao=10', 400],
    ['id=a..b', 400],
    ['id=nenhuma', 404],
    ['id=alheia', 422],
  ];
  for (const [query, status, cadencia] of casos) {
    // `encodeURI` escapes the accents but leaves `=` and `&` alone, so the query keeps its parts.
    const [veio, { cadenciaPorClipe }] = await pedir(encodeURI(`/api/cara/parametros?${query}`));
    assert.deepEqual([veio, cadenciaPorClipe], [status, cadencia], query);
  }
});

test('paths and ids that name nothing of ours are refused', async () => {
  // A forbidden path gets 403 and a permitted but missing one 404. `%2F` reaches the route as a
  // slash, which must not pass as part of an id.
  const casos: [caminho: string, corpo: object | undefined, status: number][] = [
    ['/api/referencia', { caminho: '/etc/filme.mp4' }, 403],
    ['/api/referencia', { caminho: join(PASTA, 'falta.mp4') }, 404],
    ['/api/referencia/pacote', undefined, 400],
    ['/api/referencia/pacote?id=..', undefined, 400],
    ['/api/referencia/pacote?id=a%2Fb', undefined, 400],
    ['/api/referencia/pacote?id=nenhuma', undefined, 404],
  ];
  for (const [caminho, corpo, status] of casos)
    assert.equal((await pedir(caminho, corpo))[0], status, caminho);
});
