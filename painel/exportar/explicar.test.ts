/*
 * Pins down which sentence `explicarFalhaExportacao` picks for a log, above all where several
 * causes could match or none does, and when the engine's own refusal is used instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { explicarFalhaExportacao } from './explicar.ts';

test('the first cause that the log shows gives the sentence', () => {
  // Some rows guard the order of the causes: "Permission denied" stands first in its log, yet the
  // full disk wins. ENOENT alone doesn't tell a folder from a clip, so it falls through to a later
  // cause or the general sentence.
  const casos: [log: string, frase: RegExp][] = [
    ['a saída "a.mp4" é o mesmo arquivo do clipe de entrada "a.mp4"', /^O nome do vídeo final/],
    ['Permission denied\nno space left on device', /^Não há espaço/],
    ['ffmpeg falhou (saída 243)', /^Não consigo gravar/],
    ['não consigo gravar na pasta "/Volumes/cartão" (EROFS)', /^Não consigo gravar/],
    ["ENOENT: no such file or directory, mkdir '/x'", /^A pasta ou o disco/],
    ['não consigo gravar na pasta "/x" (ENOTDIR) — escolha outra pasta de saída', /^A pasta ou o disco/],
    ['ENOENT\nmoov atom not found', /^Um dos arquivos/],
    ['ENOENT', /^Não consegui terminar/],
    [
      '❌ o perfil "h265" (H.265) não está disponível nesta máquina: nenhum dos encoders',
      /^O codec escolhido/,
    ],
    ['', /^Não consegui terminar/],
  ];
  for (const [log, frase] of casos) assert.match(explicarFalhaExportacao(log), frase, log);
  // The engine's own sentence comes after a cause that is known in the person's language.
  assert.equal(explicarFalhaExportacao('❌ LUT x', 'a LUT x não existe'), 'A LUT x não existe');
  assert.match(explicarFalhaExportacao('no space left on device', 'a LUT'), /^Não há espaço/);
});
