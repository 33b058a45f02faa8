/*
 * Runs a table of errors through `recusaDe` and compares each result with the sentence expected
 * for the person, or with null where the words belong to the system, the language or a program.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LeituraInterrompida } from '../../programas/leitura.ts';
import { erroDeFilho } from '../../sistema/plataforma.ts';
import { FalhaDePrograma } from '../../sistema/processo.ts';
import { recusaDe } from './recados.ts';

/**
 * A program that ran and ended by itself with status 1, so only its stderr tells one failure from
 * another.
 */
const falhaDe = (stderr: string): Error =>
  new FalhaDePrograma('ffmpeg', { status: 1, signal: null, stdout: '', stderr, error: null });

test('the person is told what the engine refuses, whatever its first letter, and no words of a program', () => {
  // In the third case the heading ends in a colon and is skipped, the next line loses its "· ",
  // and "e mais" is dropped.
  const casos: [erro: unknown, recusa: string | null][] = [
    [new Error('Log "x" não existe — escolha outro'), 'Log "x" não existe — escolha outro'],
    [
      new Error('projeto.neural: o upscale neural não está instalado — rode: x'),
      'o upscale neural não está instalado — rode: x',
    ],
    [
      new Error('projeto inválido (/x.json) — corrija:\n· clipes[0].log="x" não existe\n· e mais'),
      'clipes[0].log="x" não existe',
    ],
    [
      new LeituraInterrompida('a leitura de "a.mp4" foi interrompida'),
      'a leitura de "a.mp4" foi interrompida',
    ],
    [falhaDe('Invalid argument'), null],
    [erroDeFilho(falhaDe('Invalid argument'), 'ffmpeg'), null],
    [Object.assign(new Error("ENOENT: no such file or directory, mkdir '/x'"), { code: 'ENOENT' }), null],
    [new TypeError("Cannot read properties of undefined (reading 'x')"), null],
  ];
  // Strict equality keeps null apart from an empty string or undefined; the first mismatch throws
  // and ends the loop.
  for (const [erro, recusa] of casos) assert.equal(recusaDe(erro), recusa);
});
