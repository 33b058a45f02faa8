/*
 * Checks that struck words, kept as stretches of time with their first and last word, are found
 * again in another transcription and survive a cut. Small readings are written as text, `riscosDe`
 * turns flags into stretches, and `marcasDe` turns what the clips hold back into flags.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme } from './cortes.ts';
import { criarNormalizador, type PalavraCronometrada } from './projeto.ts';
import { marcasDe, riscosDe } from './riscos.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/** "custa 1-2 tipo, 2-2.4": what is said, and when. */
function leitura(ditas: string): PalavraCronometrada[] {
  return [...ditas.matchAll(/(\S+) ([\d.]+)-([\d.]+)/g)].map(([, texto = '', de, ate]) => ({
    texto,
    de: Number(de),
    ate: Number(ate),
  }));
}

function riscadas(clipes: Parameters<typeof marcasDe>[0], palavras: PalavraCronometrada[]): string {
  const marcas = marcasDe(clipes, palavras);
  return palavras.flatMap(({ texto }, i) => (marcas[i] ? [] : texto)).join(' ');
}

test('strikes find their words again in another reading of the file', () => {
  const antes = leitura('custa, 1-1.9 tipo, 1.9-2 mil 2-2.1 reais. 2.1-3 Hum 5-5.3 não 6-6.3 não! 6.3-6.6');
  // Text decides first: 'tipo' is found 0.4 s early, and of two 'não' the one nearer to 6.3 wins.
  // A stretch takes in what lies between its ends, so 'uns' is struck too. Without a matching text
  // the words' midpoints count: 'Um', at 5.1, falls between 5 and 5.3, while 'reais' and 'Não'
  // fall outside and nothing is struck.
  const casos: [riscadas: number[], depois: string, ainda: string][] = [
    [[1], 'Custa 0.9-1.5 tipo 1.5-2 mil 2-2.4 reais 2.4-3', 'tipo'],
    [[0, 1, 2], 'Custa 1.2-2 tipo 2-2.4 uns 2.4-2.5 mil 2.5-2.8 reais 2.8-3.2', 'Custa tipo uns mil'],
    [[6], 'não 6.1-6.4 não! 6.4-6.8', 'não!'],
    [[4], 'Um 4.9-5.3 dia 5.4-6', 'Um'],
    [[4], 'reais 2.1-3 Não 6-6.3', ''],
  ];
  for (const [quais, depois, ainda] of casos) {
    const textoCortado = riscosDe({
      palavras: antes,
      mantidas: antes.map((_, i) => (quais.includes(i) ? 0 : 1)),
    });
    assert.equal(riscadas([{ textoCortado }], leitura(depois)), ainda);
    assert.equal(riscadas([{ textoCortado }], antes), quais.map((i) => antes[i]!.texto).join(' '));
  }
});

test('words that are struck, but not cut out yet, stay struck through another cut, each kept once', () => {
  const palavras = leitura('um 1-2 dois 4-5 três 7-8');
  const marcas = [0, 0, 1];
  // The kept 'dois' separates the two strikes, so they make two stretches, 1-2 and 7-8.
  const riscos = riscosDe({ palavras, mantidas: [0, 1, 0] });
  // Old flags don't tell which times they mean, so they stay whole on the first piece; stretches
  // go to the piece that plays them.
  for (const [textoCortado, partes, aindaRiscadas] of [
    [marcas, [marcas, undefined], 'um dois'],
    [riscos, [[riscos[0]], [riscos[1]]], 'um três'],
  ] as const) {
    const { trilhas } = normalizar({
      trilhas: [{ clipes: [{ caminho: 'fala.mp4', saida: 9, textoCortado }] }],
    });
    const trilha = trilhas[0]!;
    const trechos = [
      { inicio: 0, fim: 3 },
      { inicio: 6, fim: 9 },
    ];
    cortarNoFilme({ trilhas }, { trilha, clipe: trilha.clipes[0]!, trechos });
    assert.deepEqual(
      trilha.clipes.map((clipe) => clipe.textoCortado),
      partes,
    );
    // The flag for 'dois' still counts, though neither piece plays 4-5.
    assert.equal(riscadas(trilha.clipes, palavras), aindaRiscadas);
  }
});
