import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarTexto, PROJETO_PADRAO } from '../../comum/projeto.ts';
import { projetosDosCortes } from './projeto-viral.ts';

const CORTE = {
  ...{ de: 10, ate: 12, dur: 2, pontos: 50, motivos: [], texto: '' },
  palavras: [
    { texto: 'antes', de: 9.5, ate: 10 },
    { texto: 'olá', de: 10.25, ate: 10.75 },
    { texto: 'é', de: 11, ate: 11.1 },
    { texto: 'já', de: 11.15, ate: 11.15 },
  ],
};

test('the projects are named after the open one, else after the file, in plain letters', () => {
  const casos: [projeto: string, arquivo: string, base: string][] = [
    ['Aula: ação/1', 'a.mp4', 'Aula ação1'],
    ['', '/v/live (2) v1.0.mp4', 'live 2 v10'],
    ['日本語', 'a.mp4', 'cortes'],
    ['x'.repeat(50), 'a.mp4', 'x'.repeat(40)],
  ];
  for (const [nome, arquivo, base] of casos) {
    const projetos = projetosDosCortes([CORTE, CORTE], arquivo, 'tiktok', {
      projeto: { ...PROJETO_PADRAO, nome },
    });
    assert.equal(projetos[1]?.nome, `${base}-corte-2`);
  }
});

test('each word inside the cut is a card that leaves before the next, in the chosen model and font', () => {
  const mesa = { projeto: { ...PROJETO_PADRAO, fps: 25 }, estiloLegenda: 'pop', fonteLegenda: 'Anton' };
  const { trilhas, fps, destino } = projetosDosCortes([CORTE], 'a.mp4', 'tiktok', mesa)[0]!;
  const { entrada, saida } = trilhas[0]!.clipes[0]!;
  assert.deepEqual([fps, destino, entrada, saida], [25, 'tiktok', 10, 12]);
  // As they are when the saved project is read again.
  const cartelas = trilhas[1]!.textos.map(normalizarTexto);
  assert.deepEqual(
    cartelas.map((c) => [c.inicio, c.fim, c.palavras, c.animacao, c.fonte]),
    [
      [0.25, 0.75, [{ texto: 'olá', de: 0, ate: 0.5 }], 'pop', 'Anton'],
      [1, 1.15, [{ texto: 'é', de: 0, ate: 0.1 }], 'pop', 'Anton'],
      [1.15, 1.45, [{ texto: 'já', de: 0, ate: 0.01 }], 'pop', 'Anton'],
    ],
  );
});
