/*
 * Checks row, handle, pause and cut-point positions against numbers worked out by hand. The
 * functions read the shared `TL`, so tests that depend on the view first set it through `mostrar`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  normalizarClipe,
  normalizarTexto,
  PROJETO_PADRAO,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { alcasDeFade, linhas, vaosDoClipe, yDasChaves } from './geometria.ts';
import { bordas, duracaoTotal } from './tempos.ts';

/**
 * Puts scale, zoom and vertical scroll back on each call, then applies `vista` over them; other
 * `TL` fields carry over between tests.
 */
function mostrar(trilhas: Partial<Trilha>[], vista: Partial<typeof TL> = {}): void {
  const projeto = { ...PROJETO_PADRAO, trilhas: trilhas.map((trilha) => ({ ...TRILHA_PADRAO, ...trilha })) };
  Object.assign(TL, { projeto, escala: 50, zoomV: 1, deslocamentoY: 0 }, vista);
}

test('rows follow one another under the ruler, whatever heights the project stores', () => {
  const trilhas: Partial<Trilha>[] = [{ altura: 900 }, { altura: 10 }, { altura: 0, tipo: 'audio' }];
  const lidas = () => linhas().map(({ topo, altura }) => `${topo}+${altura}`);
  mostrar(trilhas);
  assert.deepEqual(lidas(), ['24+700', '724+30', '754+84']);
  mostrar(trilhas, { zoomV: 0.4, deslocamentoY: 30 });
  // 30 × 0.4 gives 12, raised to the 22 minimum; 84 × 0.4 rounds to 34. The first top is 24 − 30.
  assert.deepEqual(lidas(), ['-6+280', '274+22', '296+34']);
  assert.equal(TL.projeto?.trilhas[0]?.altura, 900);
});

test('fade handles stay on the clip, and a low clip has no keyframe row', () => {
  mostrar([]);
  const caixa = { x: 100, y: 10, w: 200, h: 36 };
  const clipe = normalizarClipe({ saida: 4, fadeEntrada: 1, fadeSaida: 5 });
  // At 50 pixels a second the 5 s fade would take 250, so it stops at the box's 200.
  assert.deepEqual(alcasDeFade(clipe, caixa), { entrada: 150, saida: 100 });
  assert.deepEqual([yDasChaves(caixa), yDasChaves({ ...caixa, h: 35 })], [14, null]);
});

test('pauses are cut to the clip, left out when too small, and mirrored on a reversed one', () => {
  const _silencios = [{ inicio: 1, fim: 3 }, { inicio: 4, fim: 4.01 }, { inicio: 5.5, fim: 9 }, null];
  const clipe = normalizarClipe({ entrada: 2, saida: 6, _silencios });
  // 100 pixels a second here; the 0.01 s pause is dropped.
  assert.deepEqual(vaosDoClipe(clipe, 100, 400), [
    { x0: 100, x1: 200, inicio: 2, fim: 3, duracao: 1 },
    { x0: 450, x1: 500, inicio: 5.5, fim: 6, duracao: 0.5 },
  ]);
  // At 3 pixels a second the half-second pause is 1.5 wide, under the minimum of 2.
  assert.deepEqual(vaosDoClipe({ ...clipe, reverso: true }, 100, 12), [
    { x0: 109, x1: 112, inicio: 2, fim: 3, duracao: 1 },
  ]);
});

test('cut points come once each, from 0 to the end of a hidden track', () => {
  const clipes = [
    normalizarClipe({ inicio: 0.1, saida: 0.2 }),
    normalizarClipe({ inicio: 0.3, saida: 4, velocidade: 2 }),
  ];
  mostrar([{ clipes }, { oculta: true, textos: [normalizarTexto({ inicio: 1, fim: 10 })] }]);
  // 0.1 + 0.2 isn't exactly 0.3 in floating point, yet both edges must count as one.
  assert.deepEqual(bordas(), [0, 0.1, 0.3, 1, 2.3, 10]);
  assert.equal(duracaoTotal(), 10);
});
