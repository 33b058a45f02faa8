/*
 * Checks the two ways around a code page: a path that such a program can open, tried on real
 * files, and a text whose letters stand for its UTF-8 bytes. The system and the page are passed
 * in, so neither is asked of the machine.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { caminhoSimples, comoNaPagina } from './pagina-de-codigo.ts';

test('a program that knows no accents finds the files of somebody who has one in the name', async () => {
  const casa = join(pastaDeTeste(), 'João');
  const pasta = join(casa, 'Temp');
  for (const nome of [pasta, join(casa, 'Quobrin')]) mkdirSync(nome, { recursive: true });
  const gravar = (nome: string): string => {
    writeFileSync(join(casa, 'Quobrin', nome), nome);
    return join(casa, 'Quobrin', nome);
  };
  const [simples, acentuado] = [gravar("d'agua.ttf"), gravar('Água.ttf')];

  // The accent stands in the folder that both share, so the relative path is enough and no second
  // name is made.
  assert.equal(await caminhoSimples(simples, pasta, true), join('..', 'Quobrin', "d'agua.ttf"));
  const segundo = await caminhoSimples(acentuado, pasta, true);
  assert.match(segundo, /^[\w.]+$/);
  assert.equal(readFileSync(resolve(pasta, segundo), 'utf8'), 'Água.ttf');
  // Path, size and modification time are unchanged, so the hash in the name is too.
  assert.equal(await caminhoSimples(acentuado, pasta, true), segundo);
  // Elsewhere every program reads every letter.
  assert.equal(await caminhoSimples(acentuado, pasta, false), acentuado);
});

test('a text reaches such a program in UTF-8, by the letters of its code page', () => {
  // The letter ã is the bytes C3 A3 in UTF-8, which page 1252 shows as Ã and £.
  const casos = [
    ['São João, Água.', '1252', 'SÃ£o JoÃ£o, Ã\x81gua.'],
    ['“Íris”', '1252', 'â€œÃ\x8drisâ€\x9d'],
    ['Привет', '1251', 'РџСЂРёРІРµС‚'],
    ['Łódź', '1250', 'Ĺ\x81ĂłdĹş'],
    ['東京', '932', '譚ｱ莠ｬ'],
    ['São', '65001', 'São'],
    // The Korean page has no letters for the bytes of the first word.
    ['서울, 김치.', '949', '源\x80移\x98.'],
  ] as const;
  for (const [texto, pagina, esperado] of casos) assert.equal(comoNaPagina(texto, pagina), esperado);
});
