/*
 * Passes clock times in by hand, so that no test waits, and checks when a conversation is reused,
 * emptied or dropped and where its history is cut.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirSessao, type Mensagem, ultimasMensagens } from './sessoes.ts';

const HORA = 3_600_000;

test('a conversation lasts while it is used, is about one project, and is one of fifty', () => {
  const primeira = abrirSessao(undefined, '/a.qbrn.json', 0);
  primeira.mensagens.push({ role: 'user', content: 'oi' });
  assert.equal(abrirSessao(primeira.id, '/a.qbrn.json', 2 * HORA), primeira);
  assert.notEqual(abrirSessao(primeira.id, '/b.qbrn.json', 2 * HORA).id, primeira.id);

  // Idle for two hours and 1 ms, just over the limit: the id stays, because it is picked before
  // the pruning, but the messages are gone.
  const depois = abrirSessao(primeira.id, '/a.qbrn.json', 4 * HORA + 1);
  assert.deepEqual([depois.id, depois.mensagens], [primeira.id, []]);

  // Created in the same instant, and none is used again but the oldest.
  const outras = Array.from({ length: 49 }, () => abrirSessao(undefined, '/c.qbrn.json', 5 * HORA));
  assert.equal(new Set(outras.map(({ id }) => id)).size, 49);
  assert.equal(abrirSessao(depois.id, '/a.qbrn.json', 5 * HORA), depois);
  // The fifty-first drops `depois`, whose reuse did not move it from its first place in the map.
  abrirSessao(undefined, '/d.qbrn.json', 5 * HORA);
  // Has to come before the last check, which opens a new conversation and so drops `outras[0]`.
  assert.equal(abrirSessao(outras[0]!.id, '/c.qbrn.json', 5 * HORA), outras[0]);
  assert.notEqual(abrirSessao(depois.id, '/a.qbrn.json', 5 * HORA), depois);
});

test('a long conversation is cut to where the person speaks', () => {
  const volta: Mensagem[] = [
    { role: 'user', content: 'faça' },
    { role: 'assistant', content: [{ type: 'tool_use' }] },
    { role: 'user', content: [{ type: 'tool_result' }] },
  ];
  const conversa = Array.from({ length: 14 }, () => volta).flat();
  // Of 42 messages the last 40 begin at index 2, a tool result, so the cut moves on to index 3.
  assert.deepEqual(ultimasMensagens(conversa), conversa.slice(3));
  assert.deepEqual(ultimasMensagens(conversa.slice(0, 40)), conversa.slice(0, 40));
});
