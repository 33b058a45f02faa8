/*
 * Checks how a recipe turns chosen files into clips on a track, and where its transitions end up.
 * A table of cases compares start, in point and out point as one string, so that a wrong trim also
 * shows in the start of the next clip. Two longer tests follow: one for stills and HDR footage,
 * one that cuts the pauses out first and then places the transitions.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme } from '../../comum/cortes.ts';
import { TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import type { Info } from '../trilhas/chegada.ts';
import { clipesDaReceita, porTransicoes } from './clipes-da-receita.ts';
import type { Receita } from './receitas.ts';

/**
 * Neither trims nor has a transition, so each case spreads over it just what it is about.
 */
const CRUA: Receita = { id: 'r', nome: '', desc: '', transicao: 'corte', filtro: 'nenhum' };
const filme = (duracao: number, info: Info = {}) => ({ caminho: '/a.mp4', info: { duracao, ...info } });
const falado = (inicio: number, fim: number) => ({ ...filme(10), comSom: [{ inicio, fim }] });
const FOTO = { caminho: '/a.png', info: { duracao: 0.04 } };

// Each clip as its start, in point and out point.
const CASOS = [
  ['trims both ends', { aparar: true }, [filme(10), filme(10)], '0 0.4 9.65, 9.25 0.4 9.65'],
  [
    'trims a short file within its length',
    { aparar: true },
    [filme(0.5), filme(2)],
    '0 0.03 0.5, 0.47 0.12 1.9',
  ],
  [
    'trims no word that is said there',
    { aparar: true },
    [falado(0, 10), falado(0.22, 9.9), falado(1, 8)],
    '0 0 10, 10 0.2 9.92, 19.72 0.4 9.65',
  ],
  [
    'leaves its transition until the pauses are out',
    { transicao: 'fade' },
    [filme(10), filme(10)],
    '0 0 10, 10 0 10',
  ],
  [
    'keeps the order of a clip shorter than that',
    { transicao: 'fade' },
    [filme(0.2), filme(1)],
    '0 0 0.2, 0.2 0 1',
  ],
  ['takes 4 s of a file without a length', {}, [filme(0), filme(1)], '0 0 4, 4 0 1'],
] as const;

// In the short file, 6% of 0.5 s gives the in point 0.03. The out point would be raised to 0.6 but
// is held at the file's 0.5, so the next clip starts at 0.47.
for (const [nome, receita, arquivos, esperado] of CASOS)
  test(`a recipe ${nome}`, () => {
    const clipes = clipesDaReceita({ ...CRUA, ...receita }, arquivos);
    assert.equal(
      clipes.map(({ inicio, entrada, saida }) => `${inicio} ${entrada} ${saida}`).join(', '),
      esperado,
    );
  });

test('a photo stays an untrimmed still, and HDR footage is converted', () => {
  const receita: Receita = {
    ...CRUA,
    aparar: true,
    filtro: 'vivido',
    movimento: 'aproximar',
    limparIA: 0.55,
  };
  const [foto, hdr] = clipesDaReceita(receita, [FOTO, filme(10, { transfer: 'arib-std-b67' })]);
  // The recipe trims, yet the photo keeps its 4 s and has no out point. The film after it
  // therefore starts at 4.
  assert.deepEqual([foto?.congelar, foto?.entrada, foto?.saida], [4, 0, null]);
  // Spreading the result into the expectation limits the comparison to the fields named below.
  assert.deepEqual(hdr, {
    ...hdr,
    inicio: 4,
    log: 'hlg',
    filtro: 'vivido',
    movimento: 'aproximar',
    limparIA: 0.55,
  });
});

test('a transition lies in the pauses between two takes, and never between the words of one', () => {
  const receita: Receita = { ...CRUA, transicao: 'fade' };
  const takes = ['/a.mp4', '/b.mp4'].map((caminho) => ({ caminho, info: { duracao: 10, canais: 2 } }));
  const clipes = clipesDaReceita(receita, [...takes, FOTO]);
  const trilha: Trilha = { ...TRILHA_PADRAO, id: 'v', tipo: 'video', textos: [], clipes: [...clipes] };
  const ditas = [
    { inicio: 1, fim: 4 },
    { inicio: 6, fim: 9 },
  ];
  // Walks the copy, since the cuts change the track's own list. Each 10 s take becomes two clips
  // of 3 s.
  for (const clipe of clipes.slice(0, 2))
    cortarNoFilme({ trilhas: [trilha] }, { trilha, clipe, trechos: ditas });
  const quieto = [
    { inicio: 0, fim: 1 },
    { inicio: 4, fim: 6 },
    { inicio: 9, fim: 10 },
  ];
  // Between the files, each side lends 0.2 s of its pause: the out point goes from 9 to 9.2, the
  // in point from 1 to 0.8, and the second take starts at 5.8.
  porTransicoes(trilha, receita, () => ({ quieto, ditas }));
  // The words meet at 6 s. A photo is shown while the last one is still heard.
  assert.equal(
    trilha.clipes.map(({ inicio, entrada, saida }) => `${inicio} ${entrada} ${saida}`).join(', '),
    '0 1 4, 3 6 9.2, 5.8 0.8 4, 9 6 9, 11.6 0 null',
  );
  // The joins inside a take stay plain cuts, and the photo at the end carries the transition too.
  assert.equal(trilha.clipes.map(({ transicao }) => transicao).join(' '), 'corte fade corte fade fade');
});
