/*
 * Checks what becomes of a project record between file and page: its fingerprint, its completion
 * after reading, a free name, the start from a template and the pruning of empty tracks. Where a
 * whole record is needed, a sparse literal goes through the normalizer first, and the function
 * under test then changes that record in place. Neither a file nor the engine is touched.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../../comum/projeto.ts';
import { completarLido, digital, nomeLivre, partirDoModelo, podarTrilhasVazias } from './conteudo.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('what the engine makes of a project is the same project, and any edit is another', () => {
  const com = (nome: string, clipe: object) => digital({ trilhas: [{ clipes: [clipe], id: 'v1' }], nome });
  const daPagina = com('Minha viagem', { _id: 'c1', caminho: 'a.mp4', transicaoDuracao: 3, a: 1, b: 2 });
  assert.equal(com('Minha-viagem', { b: 2, a: 1, transicaoDuracao: 2, caminho: 'a.mp4' }), daPagina);
  // Swapping the values of `a` and `b` keeps the length of the text, so only the two sums can tell
  // these apart.
  assert.notEqual(com('Minha-viagem', { b: 1, a: 2, transicaoDuracao: 2, caminho: 'a.mp4' }), daPagina);
});

test('a taken name gets the first free number, in any letter case and at any length', () => {
  const longo = 'a'.repeat(120);
  // In the last case the name is cut to 120 letters and so meets the taken one. Two letters then
  // give way to the number: 118 + 2 = 120.
  const casos: [nome: string, ocupados: string[], livre: string][] = [
    ['Minha viagem', ['outra'], 'Minha viagem'],
    ['Minha viagem', ['minha-VIAGEM', 'Minha-viagem-2'], 'Minha-viagem-3'],
    ['!!!', ['sem-nome'], 'sem-nome-2'],
    [`${longo}b`, [longo], `${'a'.repeat(118)}-2`],
  ];
  for (const [nome, ocupados, livre] of casos) assert.equal(nomeLivre(nome, ocupados), livre);
});

test('opening names a project after its file, and shows the volume line without changing the sound', () => {
  const som = { tipo: 'audio', volume: 0.5 };
  const projeto = normalizar({
    trilhas: [som, { ...som, envelope: '0:2' }, { ...som, mostrarEnvelope: false }],
  });
  completarLido(projeto, 'praia.QBRN.json');
  assert.equal(projeto.nome, 'praia');
  // The filled-in line stands at 1, which leaves the sound at 0.5 × 1; a line at 0.5 would make it
  // 0.25.
  assert.deepEqual(
    projeto.trilhas.map(({ mostrarEnvelope, envelope }) => [mostrarEnvelope, envelope]),
    [
      [true, '0.00:1.000'],
      [true, '0:2'],
      [false, undefined],
    ],
  );
});

test('a film that is opened keeps its shape, but for one that has had no pictures', () => {
  const clipes = [{ caminho: 'a.mp4' }];
  // Clips on an audio track are no pictures, so the last film stays without the flag.
  for (const [bruto, mantem] of [
    [{ trilhas: [{ clipes }] }, true],
    [{ modelo: true, trilhas: [{}] }, true],
    [{ rede: 'tiktok', trilhas: [{ tipo: 'texto', textos: [{}] }] }, true],
    [{ trilhas: [{}, { tipo: 'audio', clipes }, { tipo: 'texto', textos: [{}] }] }, undefined],
  ] as const) {
    const projeto = normalizar(bruto);
    completarLido(projeto, 'praia.qbrn.json');
    assert.equal(projeto._formatoEscolhido, mantem);
  }
});

test('a template loses its mark and gets the moment', () => {
  const projeto = normalizar({ modelo: true, nome: 'Vlog (Modelo) 0a1B2c' });
  // The moment is written in UTC, so the expected name holds in every time zone.
  partirDoModelo(projeto, new Date('2026-03-04T05:06:07Z'));
  assert.deepEqual([projeto.nome, 'modelo' in projeto], ['Vlog 2026-03-04 05:06', false]);
});

test('more than eight empty tracks all go, but never the last track', () => {
  // Empty tracks, used tracks, and how many go. With none in use, the first of the nine stays.
  for (const [vazias, usadas, podadas] of [
    [8, 1, 0],
    [9, 1, 9],
    [9, 0, 8],
  ] as const) {
    const projeto = normalizar({
      trilhas: [...Array(vazias).fill({}), ...Array(usadas).fill({ textos: [{}] })],
    });
    assert.equal(podarTrilhasVazias(projeto), podadas);
    assert.equal(projeto.trilhas.length, vazias + usadas - podadas);
  }
});

test('the ducking ends with the track that leads it', () => {
  // Nine is one more than is tolerated, so the pruning does take `a3` away.
  const vazias = Array.from({ length: 9 }, (_, i) => ({ id: `a${i}`, tipo: 'audio' }));
  for (const [duckingTrilha, ducking] of [
    ['a3', false],
    ['voz', true],
  ] as const) {
    const trilhas = [...vazias, { id: 'voz', clipes: [{}] }];
    const projeto = normalizar({ trilhas, audio: { ducking: true, duckingTrilha } });
    podarTrilhasVazias(projeto);
    assert.equal(projeto.audio.ducking, ducking);
  }
});
