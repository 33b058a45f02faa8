/*
 * Takes two skills through import, switching and removal on an engine of its own, over HTTP. It is
 * one test because each step starts from the state the last one left, down to the refusals, which
 * reuse the id of the removed skill.
 */
import assert from 'node:assert/strict';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';

test('skills are imported, switched and removed, and each refusal has its status and sentence', async () => {
  const pasta = join(pastaDeTeste(), 'critérios');
  await mkdir(pasta);
  // Long enough to push the total past the director's limit, so that `cortado` has to be true.
  await writeFile(join(pasta, 'a.md'), `# Canal\n${'a'.repeat(16_000)}`);
  await writeFile(join(pasta, 'b.md'), '# Entrega');
  const motor = await subirMotor();
  try {
    // Puts the status beside the fields of the JSON body, so one object serves both checks.
    const pedir = async (caminho: string, corpo?: unknown) => {
      const resposta = await motor.pedir(`/api/skills${caminho}`, corpo);
      return { status: resposta.status, ...JSON.parse(await resposta.text()) };
    };
    const { relatorio, skills } = await pedir('/importar', { caminho: pasta });
    assert.deepEqual(relatorio.skills, skills);
    const [canal, entrega] = skills;
    assert.deepEqual([canal.nome, entrega.nome], ['Canal', 'Entrega']);
    const { diretor, teto } = await pedir('');
    // The exact total is replaced by whether it passes the limit; the other fields must match
    // exactly.
    assert.deepEqual(
      { ...diretor, total: diretor.total > teto },
      { total: true, cortado: true, teto, ligadas: 2 },
    );

    assert.equal((await pedir('/ativar', { id: canal.id, ativa: false })).skill.ativa, false);
    assert.deepEqual((await pedir('/remover', { id: entrega.id })).skills, [{ ...canal, ativa: false }]);
    // One skill is removed and the other switched off, so nothing counts any more, though `canal`
    // is still listed.
    assert.deepEqual((await pedir('')).diretor, { total: 0, cortado: false, teto, ligadas: 0 });
    // Without `ativa` the route switches the skill on.
    assert.equal((await pedir('/ativar', { id: canal.id })).skill.ativa, true);

    for (const [caminho, corpo, status, erro] of [
      ['/importar', { caminho: 'a.md' }, 400, /^informe o caminho completo/],
      ['/ativar', { id: 5 }, 400, /^informe o id da skill$/],
      ['/remover', {}, 400, /^informe o id da skill$/],
      ['/ativar', { id: entrega.id }, 404, /^a skill ".*" não existe — veja a lista/],
      ['/remover', { id: entrega.id }, 404, /^a skill ".*" não existe$/],
    ] as const) {
      const recusa = await pedir(caminho, corpo);
      assert.equal(recusa.status, status);
      assert.match(recusa.erro, erro);
    }
  } finally {
    // Runs after a failed assertion too, so the engine never outlives the test.
    await motor.parar();
  }
});
