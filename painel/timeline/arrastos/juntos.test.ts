/*
 * Plays a group drag without a pointer: each case builds a small project, selects clips, takes
 * hold of one through pegarJuntos, moves it with levar and ends with assentar. The starts of all
 * items are then compared as one line of text. The project and the selection go into the shared TL
 * before pegarJuntos is called, since it receives only the held item.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../../../comum/projeto.ts';
import { TL } from '../estado.ts';
import { pegarJuntos } from './juntos.ts';

type Caso = [nome: string, escolhidos: string, segurado: string, levado: number, lugares: string];

/**
 * In the second case the earliest selected clip starts at 1, so the held one can go from 7 only to
 * 6, and the rest also move by -1.
 */
const CASOS: Caso[] = [
  ['all go as far, with the titles', 'v0 v1 a0 a1', 'v1', 10, 'v 5 10, a 4 9, t 0 10'],
  ['at the start, all stop with the first one', 'v0 v1 a0 a1', 'v1', 0, 'v 1 6, a 0 5, t 0 6'],
  ['titles stay while a shot does', 'v1 a0 a1', 'v1', 10, 'v 2 10, a 4 9, t 0 7'],
  ['the whole film is its shots', 'v0 v1', 'v0', 0, 'v 0 5, a 1 6, t 0 5'],
];

test('clips that are moved together keep their distances, and the whole film keeps its titles', () => {
  for (const [nome, escolhidos, segurado, levado, lugares] of CASOS) {
    const clipe = (inicio: number) => ({ caminho: `/${inicio}.mp4`, inicio, saida: 4 });
    const projeto = criarNormalizador((prefixo) => prefixo).normalizar({
      trilhas: [
        { id: 'v', clipes: [clipe(2), clipe(7)] },
        { id: 'a', tipo: 'audio', clipes: [clipe(1), clipe(6)] },
        // The first one is over before the film begins.
        { id: 't', tipo: 'texto', textos: [0, 7].map((inicio) => ({ texto: 'A', inicio, fim: inicio + 1 })) },
      ],
    });
    // Each name is split by character, so a track id is one letter and an index one digit.
    const selecaoMultipla = escolhidos
      .split(' ')
      .map(([trilha = '', indice]) => ({ trilha, tipo: 'clipe' as const, indice: Number(indice) }));
    Object.assign(TL, { projeto, selecaoMultipla });
    const [trilha, indice] = [projeto.trilhas[0]!, Number(segurado[1])];
    const juntos = pegarJuntos({
      tipo: 'clipe',
      trilha,
      iTrilha: 0,
      indice,
      item: trilha.clipes[indice]!,
      x0: 0,
      x1: 0,
    });
    // The hand went elsewhere first.
    juntos.levar(0);
    // Distances count from the places at the press, so the detour to 0 must leave no trace.
    juntos.levar(levado);
    juntos.assentar();
    const agora = projeto.trilhas.map(({ id, clipes, textos }) =>
      [id, ...[...clipes, ...textos].map(({ inicio }) => inicio)].join(' '),
    );
    assert.equal(agora.join(', '), lugares, nome);
  }
});
