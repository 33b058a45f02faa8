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
  const tirar = (clipe = 0) => chamar('remover_clipe', { projeto, clipe });
  /** A long tool, which runs in a child. */
  const soltar = (clipe = 0) => chamar('seguir_rosto', { projeto, clipe, desligar: true });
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
  // Sent together, they all mean the places that the last answer has told.
  const [repetida, ...juntas] = (await Promise.all([tirar(0), soltar(2), tirar(1), tirar(0)])).reverse();
  assert.match(repetida!, /^Erro: o que tinha o índice 0 .* já saiu/);
  for (const resposta of juntas) assert.doesNotMatch(resposta, /^Erro/);
  assert.equal(await primeiro(), '/midia/2.mp4');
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

test('a second of an earlier film is refused once, and one agent meets the changes of another', async (t) => {
  const [um, outro] = [abrirLinhas(), abrirLinhas()];
  t.after(() => Promise.all([um.fechar(), outro.fechar()]));
  const clipes = [0, 1, 2, 3].map((i) => clipeDe(i, 1, { caminho: `/midia/${i}.mp4` }));
  const projeto = await arquivoCom([{ clipes }]);
  const por = (texto: string) => um.chamar('adicionar_texto', { projeto, texto, inicio: 2, fim: 2.5 });

  assert.doesNotMatch(await por('antes'), /^Erro/);
  await outro.chamar('estado_projeto', { projeto });
  assert.doesNotMatch(await um.chamar('remover_clipe', { projeto, clipe: 0 }), /^Erro/);
  assert.match(await outro.chamar('remover_clipe', { projeto, clipe: 0 }), MUDOU);
  await outro.chamar('estado_projeto', { projeto });
  await outro.chamar('remover_clipe', { projeto, clipe: 0 });

  for (const resposta of await Promise.all([por('a'), por('b')]))
    assert.match(resposta, /^Erro: a pessoa mudou o filme .* em 2 s está agora em 1 s \(1 s antes\)/);
  assert.doesNotMatch(await por('a'), /^Erro/);
  const antes = await Promise.all([um.chamar('remover_clipe', { projeto, clipe: 0 }), por('c')]);
  assert.match(antes[1], /^Erro: outra chamada sua mudou o filme/);
});

test('calls that are sent together divide one clip at all of their seconds', async (t) => {
  const { chamar, fechar } = abrirLinhas();
  t.after(fechar);
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4)] }]);
  await chamar('estado_projeto', { projeto });
  await Promise.all([1, 2, 3].map((em) => chamar('cortar_clipe', { projeto, clipe: 0, em })));
  assert.deepEqual(
    (await salvo(projeto)).trilhas[0]!.clipes.map(({ inicio }) => inicio),
    [0, 1, 2, 3],
  );
});
