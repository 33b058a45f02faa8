/*
 * Takes the two tools that read the speech index through its states: empty, filled without a
 * match, a match with its second, and a match whose second is lost. It is a single test because
 * each state builds on the one before, so the steps can't be reordered.
 */
import assert from 'node:assert/strict';
import { copyFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { indexar } from '../../motor/lib/fala/acervo.ts';
import { pastaDeLeituras } from '../../motor/lib/fala/transcricao.ts';
import { chamar, pastaNova } from '../../testes/agente.ts';
import { fingirModelo, fingirWhisper, somDeFala } from '../../testes/whisper.ts';
import { buscarFala, estadoAcervo } from './busca.ts';

test('an empty archive, a phrase never said, a hit and a hit without its second all read differently', async () => {
  // One text for either outcome: the hint if there is one, otherwise the places found.
  const procurar = async (termo: string) => {
    const { achados, dica } = await chamar(buscarFala, { termo });
    return dica ?? achados.map(({ onde }) => onde).join();
  };
  assert.equal(await procurar('paiz'), 'o acervo está vazio — rode indexar_acervo primeiro.');

  const pasta = pastaNova();
  await copyFile(await somDeFala(4, [0, 4]), join(pasta, 'aula.wav'));
  fingirModelo();
  fingirWhisper({
    segmentos: [
      [
        [' nosso', 0, 500],
        [' país', 500, 1000],
      ],
    ],
  });
  await indexar([pasta]);
  // An argument that the tool doesn't declare doesn't stop the call.
  assert.equal((await chamar(estadoAcervo, { qualquer: 1 })).palavras, 2);
  assert.match(await procurar('girafa'), /^nada em 1 arquivos \(0 h\)\. Tente menos palavras/);
  // The misspelt "paiz" finds "país", and its start at 500 ms is told as 0.5 s.
  assert.equal(await procurar('paiz'), 'aula.wav aos 0.5 s');
  // The index outlives the readings: the file is still found, but the second can no longer be
  // told.
  await rm(pastaDeLeituras(), { recursive: true });
  assert.equal(await procurar('paiz'), 'aula.wav (o segundo não está disponível — reindexe o acervo)');
});
