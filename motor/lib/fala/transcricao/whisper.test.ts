/*
 * Checks the reading of whisper's output at two depths. The first test feeds `lerSaida` a
 * hand-made buffer and needs no program. The second sends sound through `transcrever` with the
 * real whisper-cli, a model file prepared on the spot and a term saved beforehand.
 */
import assert from 'node:assert/strict';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { somDeFala } from '../../../../testes/whisper.ts';
import { pastaDeModelos } from '../../modelos.ts';
import { funciona, raiz } from '../../sistema/plataforma.ts';
import { exigirPrograma } from '../../sistema/processo.ts';
import { ensinarTermo, salvar } from '../aprendizado.ts';
import { transcrever } from '../transcricao.ts';
import { lerSaida } from './whisper.ts';

test('a letter that is cut between two tokens is whole again', () => {
  // Each character stands for one byte: é is c3 a9, and 今 is e4 bb 8a.
  const tokens = [
    [' caf\xc3', 100, 10],
    ['\xa9', 200, 20],
    // One letter in three tokens; later a byte that belongs to none.
    ['\xe4', 300, -1],
    ['\xbb', 300, -1],
    ['\x8a', 400, 40],
    [' a\xff\nb', 500, 50],
  ].map(([text, to, t_dtw]) => ({ text, offsets: { from: 0, to }, t_dtw, p: 0.5 }));
  const json = JSON.stringify({ result: { language: 'pt' }, transcription: [{ tokens }] });
  // `JSON.stringify` escapes the line break, so it is put back raw, and latin1 writes each
  // character as its single byte. The start of 10.85 s adds 10850 to the offsets and 1085 to
  // `t_dtw`, which counts hundredths.
  const {
    idioma,
    segmentos,
    tokens: todos,
  } = lerSaida(Buffer.from(json.replace('\\n', '\n'), 'latin1'), 10.85);
  assert.equal(idioma, 'pt');
  // A joined token keeps the first `from` but takes `to` and `t_dtw` from its last piece, so the
  // -1 of the middle pieces is gone: 40 + 1085 = 1125.
  assert.deepEqual(
    segmentos[0]?.tokens.map(({ text, offsets, t_dtw }) => [text, offsets.from, offsets.to, t_dtw]),
    [
      [' café', 10850, 11050, 1105],
      ['今', 10850, 11250, 1125],
      [' a b', 10850, 11350, 1135],
    ],
  );
  // The certainties are listed before the joining, one for each token written.
  assert.equal(todos.length, 6);
});

test('the real program hears a sentence, and what the person has taught corrects it', async (t) => {
  if (!(await funciona('whisper-cli', '--help'))) return t.skip('no whisper-cli on this machine');
  mkdirSync(pastaDeModelos(), { recursive: true });
  const modelo = join(pastaDeModelos(), 'ggml-base.bin');
  const falante = join(raiz(), 'testes', 'modelo-falante.mjs');
  await exigirPrograma(process.execPath, [falante, modelo, '3', 'Hoje eu mostro o van telo.']);
  // Taught before the transcription, so that "van telo" can come back as one word.
  await salvar((estado) => ensinarTermo(estado, 'Vantelo'));

  const som = await somDeFala(3, [0, 3]);
  const ouvida = await transcrever(som, { guiado: false });
  assert.equal(ouvida.texto, 'Hoje eu mostro o Vantelo.');
  assert.deepEqual([ouvida.idioma, ouvida.doCache], ['pt', false]);
  const inicios = ouvida.palavras.map(({ de }) => de);
  // The model's attention passes over the three seconds word by word.
  assert.deepEqual(
    inicios,
    inicios.toSorted((a, b) => a - b),
  );
  assert.ok(ouvida.palavras.at(-1)!.ate > 2, `${ouvida.palavras.at(-1)!.ate}`);
});
