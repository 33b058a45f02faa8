/*
 * Runs `transcreverComando` against a fake whisper that is handed four replies, two for each call,
 * and checks the texts returned and the arguments of the first two runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fingirModelo, fingirWhisper, type Resposta, somDeFala } from '../../testes/whisper.ts';
import { transcreverComando } from './fala.ts';

const dito = (texto: string): Resposta => ({ segmentos: [[[texto, 0, 300]]] });

test('a command is read plainly and then guided, and a guided reading that fails goes unnoticed', async () => {
  fingirModelo();
  const chamadas = fingirWhisper(dito(' corte'), dito(' cortar'), dito(' cole'), {
    status: 3,
    stderr: 'caiu',
  });
  const pedido = { caminho: await somDeFala(1, [0, 1]), idioma: 'pt', prompt: 'cortar, colar' };
  const ouvir = () => transcreverComando(pedido, { log() {}, progresso() {} });
  assert.deepEqual(await ouvir(), { texto: 'corte', textoGuiado: 'cortar', idioma: 'pt' });
  assert.deepEqual(
    chamadas().map((args) => args.includes(' cortar, colar')),
    [false, true],
  );
  // The fourth reply ends with status 3, so the guided reading rejects and leaves an empty
  // `textoGuiado` beside the plain text.
  assert.deepEqual(await ouvir(), { texto: 'cole', textoGuiado: '', idioma: 'pt' });
});
