/*
 * Builds small films as tables of tracks and checks the role that `papelNoFilme` gives to each
 * clip. Each table is normalised into a project first, and the roles are then read off track by
 * track and compared as one string.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, criarNormalizador } from '../projeto.ts';
import { papelNoFilme } from './papel.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

const clipe = (caminho: string, inicio: number, dura: number, campos: Partial<Clipe> = {}) => ({
  caminho,
  inicio,
  entrada: 0,
  saida: dura,
  ...campos,
});
/**
 * The cases lay photos end to end by `congelar`, not by the one second of file: `foto(0, 5)` is
 * followed by one at 5.
 */
const foto = (inicio: number, congelar: number) => clipe('foto.png', inicio, 1, { congelar });

test('what lies over the film is told from the film, its sound and its background', () => {
  // The group ties the first piece to the sound in the second case, which is 'filme' through its
  // picture.
  const fala = [clipe('fala.mp4', 0, 10, { grupo: 'g' }), clipe('fala.mp4', 10, 4)];
  // Tracks stand lowest first, as the search for a film underneath looks only at earlier ones. In
  // the second case `mar.mp4` has its middle at 3.5, over the talk, so it is 'imagem'; `sol.mp4`
  // starts at 14, where the talk ends, and is 'filme'.
  const casos: [trilhas: ['video' | 'audio', object[]][], papeis: string][] = [
    [[['video', fala]], 'filme filme'],
    [
      [
        ['video', fala],
        ['video', [clipe('mar.mp4', 2, 3), clipe('sol.mp4', 14, 3)]],
        ['audio', [clipe('fala.mp4', 0, 10, { grupo: 'g' }), clipe('voz.wav', 3, 20)]],
      ],
      'filme filme imagem filme filme som',
    ],
    // A talk over a photo is the film; a sticker over a film of photos isn't.
    [
      [
        ['video', [foto(0, 14)]],
        ['video', fala],
      ],
      'imagem filme filme',
    ],
    [
      [
        ['video', [foto(0, 5), foto(5, 5)]],
        ['video', [foto(6, 1)]],
      ],
      'filme filme imagem',
    ],
    // A frame over photos is laid over a film, too.
    [
      [
        ['video', [foto(0, 4), clipe('flor.png', 4, 1, { congelar: 4 })]],
        ['video', [clipe('moldura.png', 0, 1, { congelar: 8 })]],
      ],
      'filme filme imagem',
    ],
    // The shot under its middle is drawn elsewhere.
    [
      [
        ['video', [clipe('fala.mp4', 0, 4), clipe('fala.mp4', 7, 4)]],
        ['video', [clipe('moldura.png', 0, 1, { congelar: 11 })]],
      ],
      'filme filme imagem',
    ],
    [
      [
        ['video', [clipe('fala.mp4', 0, 4), foto(4, 2), clipe('fala.mp4', 6, 4)]],
        ['video', [clipe('mar.mp4', 3, 4)]],
      ],
      'filme filme filme imagem',
    ],
  ];
  for (const [pistas, papeis] of casos) {
    const projeto = normalizar({ trilhas: pistas.map(([tipo, clipes]) => ({ tipo, clipes })) });
    const ditos = projeto.trilhas.flatMap((trilha) =>
      trilha.clipes.map((um) => papelNoFilme(projeto, { trilha, clipe: um })),
    );
    assert.equal(ditos.join(' '), papeis);
  }
});
