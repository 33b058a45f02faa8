/*
 * Runs tables of cases through `validarMetas` and `alvoDoPlano`, comparing the refusals word for
 * word and the targets as numbers or null.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Registro } from '../../../comum/registro.ts';
import { alvoDoPlano, validarMetas } from './metas.ts';

test('goals are read as numbers, and the first that cannot be met is refused', () => {
  assert.deepEqual(validarMetas(null), {});
  // A null goal is left out of the result, and -0.1 is the upper end of its range, which still
  // counts.
  assert.deepEqual(validarMetas({ lufs: '-14', tolerancia: null, picoTeto: -0.1 }), {
    lufs: -14,
    picoTeto: -0.1,
  });
  // Some rows break two rules to fix which one is reported: an unknown name before any value, then
  // lufs before picoTeto, in the order of `FAIXAS` and not of the caller's object.
  const casos: [unknown, string][] = [
    [[], 'metas precisa ser um objeto {lufs?, tolerancia?, picoTeto?}'],
    [{ lufs: -2, alvo: 1 }, 'meta "alvo" não existe — as metas são lufs, tolerancia, picoTeto'],
    [{ picoTeto: 0, lufs: 'alto' }, 'meta lufs="alto" não é número'],
    [
      { lufs: -2 },
      'meta de -2 LUFS é fisicamente impossível de entregar com pico real ≤ −1 dBTP (um seno a 0 dBFS mede −3 LUFS; fala comprimida chega a uns −6): a faixa é -30 a -6 LUFS. Nada foi executado.',
    ],
    [{ tolerancia: true }, 'meta tolerancia=true fora de 0,1 a 3 LU. Nada foi executado.'],
    [{ picoTeto: 0 }, 'meta picoTeto=0 fora de -20 a -0.1 dBTP. Nada foi executado.'],
  ];
  for (const [metas, message] of casos) assert.throws(() => validarMetas(metas), { message });
});

test("a plan's loudness is the render's own, else its destination's, else its network's", () => {
  // A null `normalizar` counts as not given, so youtube's -14 applies. `maxima` yields null and
  // does not fall back to tiktok's -13.
  const casos: [criar: Registro, render: Registro, alvo: number | null][] = [
    [{ rede: 'tiktok' }, { normalizar: -20, destino: 'youtube' }, -20],
    [{ rede: 'tiktok' }, { normalizar: null, destino: 'youtube' }, -14],
    [{ rede: ' TikTok ' }, {}, -13],
    [{ rede: 'tiktok' }, { destino: 'maxima' }, null],
    [{}, {}, null],
  ];
  for (const [criar, render, alvo] of casos) {
    const passos = [
      { ferramenta: 'criar_projeto', args: criar, razao: 'a' } as const,
      { ferramenta: 'renderizar', args: render, razao: 'b' } as const,
    ];
    assert.equal(alvoDoPlano({ objetivo: 'c', passos }), alvo);
  }
});
