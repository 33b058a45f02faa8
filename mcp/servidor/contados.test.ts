import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import type { Clipe } from '../../comum/projeto.ts';
import { abrirLinhas } from '../../testes/agente/programa.ts';
import { arquivoCom, clipeDe, salvo } from '../../testes/agente.ts';

const MUDOU = /^Erro: a pessoa mudou o filme/;

test("an agent meets the person's changes by a refusal, and its own by none", async (t) => {
  const { chamar, fechar } = abrirLinhas();
  t.after(fechar);
  const clipes = [0, 1, 2, 3, 4, 5].map((i) => clipeDe(i, 1, { caminho: `/midia/${i}.mp4` }));
  const projeto = await arquivoCom([{ clipes }]);
  const tirar = () => chamar('remover_clipe', { projeto, clipe: 0 });
  /** A long tool, which runs in a child. */
  const soltar = () => chamar('seguir_rosto', { projeto, clipe: 0, desligar: true });
  const naPagina = async (mudar: (clipes: Clipe[]) => void) => {
    const aberto = await salvo(projeto);
    mudar(aberto.trilhas[0]!.clipes);
    await writeFile(projeto, JSON.stringify(aberto));
  };
  const tirarNaPagina = () => naPagina((clipes) => clipes.shift());
  /** Twice, it changes nothing. */
  const trocarNaPagina = () =>
    naPagina(([a, b]) => {
      [a!.caminho, b!.caminho] = [b!.caminho, a!.caminho];
    });
  const primeiro = async () => (await salvo(projeto)).trilhas[0]!.clipes[0]!.caminho;

  await chamar('estado_projeto', { projeto });
  for (const resposta of await Promise.all([tirar(), soltar(), tirar()]))
    assert.doesNotMatch(resposta, /^Erro/);
  const antes = await readFile(projeto);
  await tirarNaPagina();
  // The first answer tells of the change, but the others were sent before anybody could read it.
  const [nova, ...atrasadas] = await Promise.all([
    chamar('nova_trilha', { projeto, tipo: 'audio' }),
    tirar(),
    soltar(),
  ]);
  assert.doesNotMatch(nova, /^Erro/);
  for (const resposta of atrasadas) assert.match(resposta, MUDOU);
  assert.equal(await primeiro(), '/midia/3.mp4');
  // The Director's calls come one by one, also those that the language model has chosen together.
  await chamar('estado_projeto', { projeto }, { mensagem: 'a' });
  await trocarNaPagina();
  await chamar('nova_trilha', { projeto, tipo: 'texto' }, { mensagem: 'b' });
  assert.match(await chamar('remover_clipe', { projeto, clipe: 0 }, { mensagem: 'b' }), MUDOU);
  await trocarNaPagina();
  await chamar('estado_projeto', { projeto }, { mensagem: 'c' });

  assert.doesNotMatch(await soltar(), /^Erro/);
  const depois = await readFile(projeto);
  await writeFile(projeto, antes);
  assert.match(await tirar(), MUDOU, 'after an undo');
  await chamar('estado_projeto', { projeto });
  await writeFile(projeto, depois);
  assert.match(await soltar(), MUDOU, 'after a redo');

  const passos = [{ ferramenta: 'remover_clipe', args: { clipe: 0 }, razao: 'sobra' }];
  const plano = { objetivo: 'encurtar', passos };
  assert.match(await chamar('executar_plano', { projeto, plano }), /"aplicado": true/);
  assert.doesNotMatch(await tirar(), /^Erro/, 'after a plan, which tells no tracks');
  assert.equal(await primeiro(), '/midia/5.mp4');
});
