import assert from 'node:assert/strict';
import test from 'node:test';
import { correDaDireita, lugaresNaLinha } from './direcao.ts';

test('the words of a line stand where readers of its script look for them', () => {
  const casos: [lidas: string, daEsquerda: string][] = [
    ['isto é 50 reais', 'isto é 50 reais'],
    ['שלום עולם יפה', 'יפה עולם שלום'],
    ['מרחבا بالعالم', 'بالعالم מרחבا'],
    ['«שלום» 2024 vlog עולם', 'עולם vlog 2024 «שלום»'],
    ['ראיתי iPhone 15 Pro אתמול', 'אתמול iPhone 15 Pro ראיתי'],
    ['קניתי iPhone – היום', 'היום – iPhone קניתי'],
    ['\u200FAdobe Premiere היום', 'היום \u200FAdobe Premiere'],
    ['disse שלום עולם ontem', 'disse עולם שלום ontem'],
  ];
  for (const [lidas, esperada] of casos) {
    const palavras = lidas.split(' ');
    const larguras = palavras.map(() => 10);
    const lugares = lugaresNaLinha([...palavras.keys()], { textos: palavras, larguras }, 2);
    const ordem = palavras.toSorted((a, b) => lugares[palavras.indexOf(a)]! - lugares[palavras.indexOf(b)]!);
    assert.equal(ordem.join(' '), esperada);
    assert.deepEqual(
      lugares.toSorted((a, b) => a - b),
      palavras.map((_, i) => 12 * i),
    );
  }
  const textos = ['رأيت', 'Premiere', 'Pro', 'اليوم'];
  const segundaLinha = lugaresNaLinha([1, 2, 3], { textos, larguras: [10, 10, 10, 10] }, 2);
  assert.deepEqual(segundaLinha, [12, 24, 0]);
  assert.deepEqual(['"مرحبا', '2024', 'a שלום'].map(correDaDireita), [true, false, false]);
});
