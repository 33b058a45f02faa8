import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escrever, filme } from '../../testes/filme-escrito.ts';
import { dividirClipeEm } from '../clipes.ts';
import { mudarDeLugar } from './ordem.ts';
import { removerClipes } from './remover.ts';
import { mudarDuracoes } from './seguintes.ts';

test('a clip goes to the nearest cut, with what lies over it, and the film keeps its length', () => {
  const v = ['a 0-10', 'b 10-14', 'c 14-20'];
  type Caso = [clipe: number, inicio: number, antes: Record<string, string[]>, depois: string[]];
  const casos: Caso[] = [
    [2, 0, { v }, ['c 0-6, a 6-16, b 16-20']],
    [0, 4, { v }, ['b 0-4, a 4-14, c 14-20']],
    [0, 99, { v }, ['b 0-4, c 4-10, a 10-20']],
    [1, 9, { v }, ['a 0-10, b 10-14, c 14-20']],
    // A cut of the film as it is now, also by either edge of a transition, and not one of its own.
    [0, 14, { v }, ['b 0-4, a 4-14, c 14-20']],
    [0, 13, { v: ['a 0-10', 'b 9-14', 'c 13-19'] }, ['b 0-5, a 5-15, c 15-21']],
    [0, 14, { v: ['a 0-10', 'b 9-14', 'c 13-19'] }, ['b 0-5, a 5-15, c 15-21']],
    [0, 10, { v }, ['b 0-4, c 4-10, a 10-20']],
    // Black between two others stays there, and what it has hidden comes into view.
    [2, 0, { v: ['a 0-2', 'b 5-8', 'c 8-9'] }, ['c 0-1, a 1-3, b 6-9']],
    [1, 0, { v: ['a 0-10', 'b 0-4', 'c 10-16'] }, ['b 0-4, a 4-14, c 14-20']],
    [1, 8, { v: ['a 0-10', 'b 8-12', 'c 10-16'] }, ['a 0-10, b 10-14, c 14-20']],
    [
      2,
      0,
      { v, v2: ['mar 1-3', 'sol 15-17'], s: ['canção 0-20', 'sino 11-12'], t: ['gancho 0-3', 'da_a 2-5'] },
      ['c 0-6, a 6-16, b 16-20', 'sol 1-3, mar 7-9', 'canção 0-20, sino 17-18', 'gancho 0-3, da_a 8-11'],
    ],
    [
      2,
      0,
      { v: ['a 0-2', 'b 2-6', 'c 6-8'], t: ['parte1 0-2.3', 'parte2 2.3-4'] },
      ['c 0-2, a 2-4, b 4-8', 'parte1 0-2.3, parte2 2.3-4'],
    ],
    // Each clip has its title.
    [2, 0, { v, t: ['um 0-3', 'três 14.3-17'] }, ['c 0-6, a 6-16, b 16-20', 'três 0.3-3, um 6-9']],
    // One that ends with the film still does, unless another one comes to lie there.
    [2, 0, { v, t: ['fim 17-20'] }, ['c 0-6, a 6-16, b 16-20', 'fim 17-20']],
    [2, 0, { v, t: ['b 11-14', 'fim 17-20'] }, ['c 0-6, a 6-16, b 16-20', 'fim 3-6, b 17-20']],
    [
      2,
      0,
      { v, t: ['um 0-3', 'b 11-14', 'fim 15-20'] },
      ['c 0-6, a 6-16, b 16-20', 'fim 1-6, um 6-9, b 17-20'],
    ],
    [2, 0, { v, t: ['gancho 0-3', 'fim 16-20'] }, ['c 0-6, a 6-16, b 16-20', 'fim 16-20, gancho 0-3']],
    // Music that began with the film still does, and what belongs to the first clip goes along with it.
    [2, 0, { v, s: ['canção 0-14'] }, ['c 0-6, a 6-16, b 16-20', 'canção 0-14']],
    [1, 0, { v: ['a 0-10', 'b 10-14'], s: ['canção 0-10'] }, ['b 0-4, a 4-14', 'canção 0-10']],
    [2, 0, { v, s: ['sino 0-2', 'a 0-10'] }, ['c 0-6, a 6-16, b 16-20', 'sino 6-8, a 6-16']],
    // Each clip has its sentence, and none waits for one that is heard later now.
    [
      2,
      0,
      { v, s: ['um 0-10', 'dois 10-13', 'três 14-20'] },
      ['c 0-6, a 6-16, b 16-20', 'três 0-6, um 6-16, dois 16-19'],
    ],
  ];
  for (const [clipe, inicio, antes, depois] of casos) {
    const projeto = filme(antes);
    const trilha = projeto.trilhas[0]!;
    mudarDeLugar(projeto, { trilha, clipe: trilha.clipes[clipe]! }, inicio);
    assert.deepEqual(escrever(projeto), depois);
  }
});

test('a song as short as a talk stays under it, whichever piece of that comes first', () => {
  const projeto = filme({ v: ['a 0-13'], s: ['canção 0-13'] });
  const trilha = projeto.trilhas[0]!;
  for (const t of [3, 6, 9]) trilha.clipes.push(dividirClipeEm(trilha.clipes.at(-1)!, t));
  mudarDeLugar(projeto, { trilha, clipe: trilha.clipes[0]! }, 13);
  assert.deepEqual(escrever(projeto), ['a 0-3, a 3-6, a 6-10, a 10-13', 'canção 0-13']);
});

test('a title that a trim ended with its shot goes along with that, also where the film ends there now', () => {
  const projeto = filme({ v: ['a 0-10', 'b 10-20', 'c 20-26'], t: ['um 0-3', 'dois 12-18'] });
  const trilha = projeto.trilhas[0]!;
  const [, b, c] = trilha.clipes;
  mudarDuracoes(projeto, { trilha, clipes: [b!] }, (um) => Object.assign(um, { saida: 5 }));
  removerClipes(projeto, [{ trilha, clipe: c! }]);
  assert.deepEqual(escrever(projeto), ['a 0-10, b 10-15', 'um 0-3, dois 12-15']);
  mudarDeLugar(projeto, { trilha, clipe: b! }, 0);
  assert.deepEqual(escrever(projeto), ['b 0-5, a 5-15', 'dois 2-5, um 5-8']);
});
