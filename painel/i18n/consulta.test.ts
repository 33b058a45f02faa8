// Sentences of the engine that name a folder, a file type or a figure, as they read in English.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comFigura, definirIdioma } from './consulta.ts';
import { carregarIdioma } from './tabelas.ts';

test('a sentence of the engine is found by its placeholder, whatever it names', async () => {
  await carregarIdioma('en');
  // The page marks its language on the document.
  Object.assign(globalThis, { document: { documentElement: {} } });
  definirIdioma('en');
  const frases = {
    'não sei ler .docx': "can't read .docx files",
    'não sei ler este arquivo': "can't read this file",
    'o motor de áudio local não está instalado em /mnt/a b':
      "the local audio engine isn't installed in /mnt/a b",
    'ar morto de 2.5 s desconta': '2.5 s of dead air counts against it',
    'a conexão caiu durante o download (6 de 9 bytes: aborted) — rode de novo para retomar de onde parou':
      'the connection dropped during the download (6 de 9 bytes: aborted) — download it again to continue where it stopped',
  };
  for (const [frase, inglesa] of Object.entries(frases)) assert.equal(comFigura(frase), inglesa);
});
