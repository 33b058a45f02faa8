/*
 * Checks which tracks `outrasFaladas` names beside the one being captioned. A single test runs
 * through a table of small films, built from tracks that are named after the file they play, so
 * that the expected names can be read as files. What was heard in each file and where the unheard
 * ones sound are plain maps made by hand, and no audio is read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Clipe } from '../../../comum/projeto.ts';
import { clipeDe, type Esboco, projetoCom } from '../../../testes/agente.ts';
import { outrasFaladas } from './outras-vozes.ts';

test('the tracks are named on which somebody else speaks, and not what only sounds along', () => {
  // One word a second.
  const dizendo = (de: number, ate: number) =>
    Array.from({ length: ate - de }, (_, i) => ({ texto: `p${de + i}`, de: de + i, ate: de + i + 0.9 }));
  // Ana speaks from 0 to 30 and Rui from 30 to 60, so they take turns, while the other microphone
  // repeats the very words and times of the talk. The noise was heard and holds no word, which
  // differs from not being in this map.
  const falas = new Map([
    ['conversa', dizendo(0, 30)],
    ['ruido', []],
    ['ana', dizendo(0, 30)],
    ['rui', dizendo(30, 60)],
    ['outro microfone', dizendo(0, 30)],
  ]);
  // Nobody has heard what is said in these.
  const comSom = new Map([
    ['musica', [{ inicio: 0, fim: 30 }]],
    ['recado', [{ inicio: 0, fim: 8 }]],
    ['perguntas', [{ inicio: 30, fim: 32 }]],
    ['eva', [{ inicio: 0, fim: 30 }]],
  ]);
  const clipe = (caminho: string, dura: number, campos: Partial<Clipe> = {}): Esboco => ({
    ...(caminho !== 'conversa' && caminho !== 'ruido' && { tipo: 'audio' }),
    nome: caminho,
    clipes: [clipeDe(0, dura, { caminho, ...campos })],
  });
  // Takes only files that are in `falas`; any other would throw here.
  const legendas = (...arquivos: string[]): Esboco => ({
    textos: arquivos.flatMap((_ouvidaEm) =>
      falas.get(_ouvidaEm)!.map(({ texto, de, ate }) => ({ texto, inicio: de, fim: ate, _ouvidaEm })),
    ),
  });
  const dupla = [clipe('ana', 60, { grupo: 'g' }), clipe('rui', 60, { grupo: 'g' })];
  // With `doFilme` the captions there are don't count as done: the same two captioned microphones
  // give no name without it, and Rui with it.
  const casos: [qual: string, trilhas: Esboco[], doFilme: boolean, outras: string[]][] = [
    [
      'a talk with music and a voice-over after it',
      [clipe('conversa', 30), clipe('musica', 30), clipe('recado', 8, { inicio: 30 }), legendas('conversa')],
      true,
      ['recado'],
    ],
    ['a sentence over noise', [clipe('ruido', 60), clipe('recado', 8)], true, ['recado']],
    ['an interview', [...dupla, legendas('ana')], false, ['rui']],
    [
      'one whose second microphone nobody has heard',
      [clipe('ana', 30, { grupo: 'g' }), clipe('eva', 30, { grupo: 'g' }), legendas('ana')],
      true,
      ['eva'],
    ],
    [
      'one with short questions',
      [clipe('ana', 33), clipe('perguntas', 33), legendas('ana')],
      false,
      ['perguntas'],
    ],
    ['one that is captioned', [...dupla, legendas('ana', 'rui')], false, []],
    ['one that is captioned anew', [...dupla, legendas('ana', 'rui')], true, ['rui']],
    [
      'two microphones that hear the same',
      [clipe('conversa', 30), clipe('outro microfone', 30), legendas('conversa')],
      true,
      [],
    ],
  ];
  for (const [qual, trilhas, doFilme, outras] of casos) {
    const projeto = projetoCom(trilhas);
    // The target is the first track, so each case must list it first.
    const faladas = outrasFaladas(projeto, { falas, comSom }, { alvo: projeto.trilhas[0]!, doFilme });
    assert.deepEqual(
      faladas.map(({ nome }) => nome),
      outras,
      qual,
    );
  }
});
