/*
 * Checks which clip or second a tool call means once the film differs from what the agent last
 * read. A test writes a small project, sends calls through line clients, and changes the film by
 * rewriting the file or through a second client. The start of the answer tells an accepted call
 * from a refused one, and the saved file shows which clip was really hit. Steps within a test
 * build on the film and the answers left by those before, so their order matters.
 */
import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import type { Clipe } from '../../comum/projeto.ts';
import { abrirLinhas } from '../../testes/agente/programa.ts';
import { arquivoCom, clipeDe, salvo } from '../../testes/agente.ts';

/**
 * Other refusals also begin with "Erro:", as for a clip already gone or a change by the agent's
 * own call, so the match goes on to the cause.
 */
const MUDOU = /^Erro: a pessoa mudou o filme/;

test("an agent meets the person's changes by a refusal, and its own by none", async (t) => {
  const { chamar, fechar } = abrirLinhas();
  t.after(fechar);
  const clipes = [0, 1, 2, 3, 4, 5].map((i) => clipeDe(i, 1, { caminho: `/midia/${i}.mp4` }));
  const projeto = await arquivoCom([{ clipes }]);
  const tirar = (clipe = 0) => chamar('remover_clipe', { projeto, clipe });
  /** A long tool, which runs in a child. */
  const soltar = (clipe = 0) => chamar('seguir_rosto', { projeto, clipe, desligar: true });
  // Writes the file without the server, whose memory of the film stays as it was: the next call
  // has to notice the difference.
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
  // Reversed, the list begins with the answer to the last call. Clips 0 and 1 are gone by then,
  // yet index 0 still means 0.mp4, not 2.mp4, which now stands first.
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
  // The answer just before has told the swap, but this call shares its message 'b' and is judged
  // by what was known when that message began.
  assert.match(await chamar('remover_clipe', { projeto, clipe: 0 }, { mensagem: 'b' }), MUDOU);
  await trocarNaPagina();
  await chamar('estado_projeto', { projeto }, { mensagem: 'c' });

  // A call without a message goes by the latest answer, here the one to 'c'.
  assert.doesNotMatch(await soltar(), /^Erro/);
  const depois = await readFile(projeto);
  // These bytes are the agent's own earlier work, and still count as the person's change, since
  // the last answer told a later film.
  await writeFile(projeto, antes);
  assert.match(await tirar(), MUDOU, 'after an undo');
  await chamar('estado_projeto', { projeto });
  await writeFile(projeto, depois);
  assert.match(await soltar(), MUDOU, 'after a redo');

  const passos = [{ ferramenta: 'remover_clipe', args: { clipe: 0 }, razao: 'sobra' }];
  const plano = { objetivo: 'encurtar', passos };
  assert.match(await chamar('executar_plano', { projeto, plano }), /"aplicado": true/);
  // The plan's answer clears what the agent knew of this film, so index 0 is taken as the file has
  // it: the plan took 3.mp4, this call takes 4.mp4.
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

  // In the film that `um` knows, of clips 1, 2 and 3, second 2 is where 3.mp4 begins. Without
  // 1.mp4 that moment is at 1 s. Both calls left before either refusal could be read.
  for (const resposta of await Promise.all([por('a'), por('b')]))
    assert.match(resposta, /^Erro: a pessoa mudou o filme .* em 2 s está agora em 1 s \(1 s antes\)/);
  // The refusals told the new positions, so 2 s now means the film as it stands.
  assert.doesNotMatch(await por('a'), /^Erro/);
  const antes = await Promise.all([um.chamar('remover_clipe', { projeto, clipe: 0 }), por('c')]);
  assert.match(antes[1], /^Erro: outra chamada sua mudou o filme/);
});

const cortar = (clipe: number, em: number) => ['cortar_clipe', { clipe, em }] as const;
const remover = (clipe: number) => ['remover_clipe', { clipe }] as const;

/** Of a film of the clips a, from 0 to 4 s, and b, from 4 to 8 s. A refused call is a `-`. */
const JUNTAS: [nome: string, chamadas: (readonly [string, object])[], feitas: string, filme: string][] = [
  ['three cuts', [cortar(0, 1), cortar(0, 2), cortar(0, 3)], '+++', 'a0 a1 a2 a3 b0'],
  ['three cuts, counted on', [cortar(0, 1), cortar(1, 2), cortar(3, 6)], '+++', 'a0 a1 a2 b0 b2'],
  ['the first part out', [cortar(0, 3), remover(0)], '++', 'a3 b0'],
  ['the second part, or the clip behind', [cortar(0, 3), remover(1)], '+-', 'a0 a3 b0'],
  ['a part of what has moved', [remover(0), cortar(1, 6), remover(1)], '++-', 'b0 b2'],
  [
    'two parts, the later one first',
    [cortar(1, 5), cortar(1, 6), cortar(1, 7), remover(4), remover(2)],
    '+++++',
    'a0 b0 b2',
  ],
  [
    'two parts, the earlier one first',
    [cortar(1, 5), cortar(1, 6), cortar(1, 7), remover(2), remover(3)],
    '++++-',
    'a0 b0 b2 b3',
  ],
];

test('of calls that are sent together, none changes another clip than it may mean', async (t) => {
  const { chamar, fechar } = abrirLinhas();
  t.after(fechar);
  const doZero = () =>
    arquivoCom([
      { clipes: ['a', 'b'].map((nome, i) => clipeDe(i * 4, 4, { caminho: `/midia/${nome}.mp4` })) },
    ]);
  // Index 7 of '/midia/b.mp4' is the letter, so `b2` is a piece of b that starts 2 s into its
  // source.
  const filme = async (projeto: string): Promise<string> =>
    (await salvo(projeto)).trilhas[0]!.clipes.map(({ caminho, entrada }) => caminho[7]! + entrada).join(' ');
  // An index may follow the last answer or count on from the calls before it. After a cut of a at
  // 3 s, index 1 is b by the first reading and a3 by the second, so `remover(1)` is refused. A cut
  // of index 1 at 2 s can only mean a part of a, as b starts at 4 s.
  for (const [nome, chamadas, feitas, esperado] of JUNTAS) {
    const projeto = await doZero();
    await chamar('estado_projeto', { projeto });
    const respostas = await Promise.all(chamadas.map(([qual, args]) => chamar(qual, { projeto, ...args })));
    const foram = respostas.map((resposta) => (resposta.startsWith('Erro') ? '-' : '+')).join('');
    assert.deepEqual([foram, await filme(projeto)], [feitas, esperado], nome);
  }

  const projeto = await doZero();
  await chamar('estado_projeto', { projeto });
  const aparado = await salvo(projeto);
  const [a, b] = aparado.trilhas[0]!.clipes;
  // Moves b from 4 s to 3 s. The agent's second 6 still means 2 s into b, now at 5 s; cutting at
  // the new second 6 would leave b3, not b2.
  [a!.entrada, b!.inicio] = [1, 3];
  await writeFile(projeto, JSON.stringify(aparado));
  await Promise.all([cortar(1, 6), remover(1)].map(([qual, args]) => chamar(qual, { projeto, ...args })));
  assert.equal(await filme(projeto), 'a1 b2', 'the person has trimmed the clip before');
});
