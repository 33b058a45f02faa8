/*
 * Checks how a take lands in a project: what is refused leaves the project as it was, and accepted
 * takes share one sorted audio track.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizar } from '../../filme/projeto.ts';
import { inserirNoProjeto } from './clipe.ts';

test('takes go to an audio track, in the order of their starts and with the latency counted once', () => {
  const projeto = normalizar({ trilhas: [{ id: 'v', tipo: 'video', nome: 'Filme' }] });
  const antes = JSON.stringify(projeto);
  assert.throws(
    () => inserirNoProjeto(projeto, { arquivo: '/a.wav' }, 'v'),
    /a trilha "Filme" não é de áudio/,
  );
  assert.throws(() => inserirNoProjeto(projeto, { de: 1 }), /take sem arquivo/);
  assert.equal(JSON.stringify(projeto), antes);

  // The start is 5.3 and not 5, since `inicioNaLinha` wins over `de` and nothing is added to it.
  assert.equal(
    inserirNoProjeto(projeto, { arquivo: '/a.wav', de: 5, inicioNaLinha: 5.3 }).nomeTrilha,
    'Áudio 1',
  );
  // An unknown track id is no error.
  inserirNoProjeto(projeto, { arquivo: '/b.wav', de: 2 }, 'apagada');
  const sons = projeto.trilhas.filter(({ tipo }) => tipo === 'audio');
  assert.deepEqual(
    sons.map(({ clipes }) => clipes.map(({ caminho, inicio }) => `${caminho} ${inicio}`)),
    [['/b.wav 2', '/a.wav 5.3']],
  );
});
