import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CartelaDeFala } from '../../../comum/api.ts';
import type { PalavraCronometrada } from '../../../comum/projeto/tipos.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import { emBloco, porPalavra } from './legenda/cartelas.ts';
import { transcrever } from './legenda.ts';

const VISUAL = { cor: '#FFFFFF', estilo: 'contorno', animacao: 'nenhuma' };

/** Captions of a file in which these words are said, each from its first to its last moment. */
async function legendar(palavras: [string, number, number][], opcoes = {}) {
  fingirModelo();
  const ditos = palavras.map(([texto, de, ate]): Dito => [` ${texto}`, de * 1000, ate * 1000]);
  fingirWhisper({ segmentos: [ditos] });
  const som = await somDeFala(5, ...palavras.map(([, de, ate]): [number, number] => [de, ate]));
  return transcrever(som, { refazer: true, ...opcoes });
}

test('one word at a time stays until the next one, and leaves with the speech before a pause', async () => {
  const { cartelas, ...resto } = await legendar(
    [
      ['olá', 0, 0.4],
      ['mundo', 0.5, 0.9],
      ['tudo', 3, 3.4],
    ],
    { modo: 'dinamica' },
  );
  const comum = { posicao: 'centro', tamanho: 1.05, ritmo: 'rajada', ...VISUAL };
  const palavra = (texto: string) => [{ texto, de: 0, ate: 0.4 }];
  assert.deepEqual(cartelas, [
    { texto: 'OLÁ', inicio: 0, fim: 0.5, palavras: palavra('olá'), ...comum },
    { texto: 'MUNDO', inicio: 0.5, fim: 1.15, palavras: palavra('mundo'), ...comum },
    { texto: 'TUDO', inicio: 3, fim: 3.65, palavras: palavra('tudo'), ...comum },
  ]);
  assert.deepEqual(resto, {
    legibilidade: { divididas: 0, estendidas: 0, unidas: 0, restantes: [] },
    ...{ idioma: 'pt', modelo: 'base', doCache: false, ajustes: { aparadasNoSom: 0, descartadasSemFala: 0 } },
  });
});

test('lines end with the sentence, and short ones stay until they can be read', async () => {
  const { cartelas } = await legendar([
    ['Hoje vamos', 0, 0.8],
    ['falar de legendas.', 0.8, 1.6],
    ['Elas ajudam', 2.5, 3.2],
  ]);
  const comum = { posicao: 'baixo', tamanho: 0.62, ...VISUAL };
  assert.deepEqual(cartelas, [
    {
      ...{ texto: 'Hoje vamos falar de legendas.', inicio: 0, fim: 1.6, ...comum },
      _ditas: [
        { texto: 'Hoje vamos', de: 0, ate: 0.8 },
        { texto: 'falar de legendas.', de: 0.8, ate: 1.6 },
      ],
    },
    {
      ...{ texto: 'Elas ajudam', inicio: 2.5, fim: 3.5, ...comum },
      _ditas: [{ texto: 'Elas ajudam', de: 0, ate: 0.7 }],
    },
  ]);
  assert.deepEqual((await legendar([])).cartelas, []);
});

test('words are gathered as far as card, pause and sentence allow', () => {
  // Each word takes 0.4 s; a number is a pause of so many tenths before the next one.
  const ditas = (texto: string): PalavraCronometrada[] => {
    let agora = 0;
    return texto.split(' ').flatMap((parte) => {
      if (Number(parte)) agora += Number(parte) / 10;
      if (Number(parte)) return [];
      agora += 0.4;
      return [{ texto: parte, de: agora - 0.4, ate: agora }];
    });
  };
  const linhas = (cartelas: CartelaDeFala[]) => cartelas.map(({ texto }) => texto);
  const emLinhas: [string, string[]][] = [
    ['a 6 b 7 c', ['a b', 'c']],
    ['Oi. Tudo bem? Sim', ['Oi. Tudo bem?', 'Sim']],
    ['doze letras, e mais dezessete letras', ['doze letras, e mais dezessete', 'letras']],
    [`a ${'b'.repeat(31)} c`, ['a', 'b'.repeat(31), 'c']],
  ];
  for (const [texto, esperadas] of emLinhas) assert.deepEqual(linhas(emBloco(ditas(texto), {})), esperadas);
  const aosPares = porPalavra(ditas('a b c 15 d 16 e f'), { palavras: 2 }, 5.6);
  assert.deepEqual(linhas(aosPares), ['A B', 'C D', 'E F']);
  // The file ends sooner than the last words would leave.
  assert.deepEqual([aosPares[1]?.fim, aosPares[2]?.fim], [3.35, 5.6]);
  const juntas = ditas('a b c').map((dita) => ({ ...dita, de: Math.max(0.4, dita.de) }));
  assert.deepEqual(linhas(porPalavra(juntas, {}, 6)), ['A B', 'C']);
  assert.equal(porPalavra(ditas('a'), { palavras: 3 }, 6)[0]?.ritmo, undefined);
});
