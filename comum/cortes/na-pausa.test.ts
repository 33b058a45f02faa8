import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ClipeNaTrilha } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import {
  type Clipe,
  fimDoClipe,
  normalizarClipe,
  type Projeto,
  TRILHA_PADRAO,
  type Trecho,
  type Trilha,
} from '../projeto.ts';
import { copiar } from '../registro.ts';
import type { Silencio } from '../silencio.ts';
import { assentarTransicoes, devolverBordas, separarAntesDoCorte, sobreporNaPausa } from './na-pausa.ts';
import { cortarNoFilme, tirarDoFilme } from './no-filme.ts';
import { removerClipes } from './remover.ts';

const trecho = (inicio: number, fim: number): Trecho => ({ inicio, fim });

/** Two pieces of a talk from which the third second was cut out, over their separated sound. */
function fala(campos: Partial<Clipe> = {}) {
  const clipes = [
    normalizarClipe({ caminho: 'a.mp4', saida: 2, grupo: 'g', ...campos }),
    normalizarClipe({ caminho: 'a.mp4', entrada: 3, saida: 5, grupo: 'h', ...campos }),
  ];
  clipes[1]!.inicio = arredondar(fimDoClipe(clipes[0]!), 3);
  const trilha = (tipo: Trilha['tipo']): Trilha => ({
    ...TRILHA_PADRAO,
    id: tipo,
    tipo,
    textos: [],
    clipes: clipes.map((clipe) => copiar(clipe)),
  });
  const projeto: Pick<Projeto, 'trilhas'> = { trilhas: [trilha('video'), trilha('audio')] };
  const [a, b] = projeto.trilhas[0]!.clipes as [Clipe, Clipe];
  return { projeto, a, b };
}

test('a transition plays on into the pause as far as the file is quiet, and pulls for the rest', () => {
  const perto = [trecho(1.4, 1.9), trecho(3.1, 3.6)];
  const casos: [nome: string, silencio: Silencio, saida: number, entrada: number, puxou: number][] = [
    ['a long pause', { quieto: [trecho(1.8, 3.2)], ditas: null }, 2.2, 2.8, 0],
    ['a breath', { quieto: [trecho(1.8, 2.05), trecho(2.4, 3.2)], ditas: null }, 2.05, 2.8, 0.15],
    ['a word that was too soft', { quieto: [trecho(1.8, 3.2)], ditas: [trecho(2.1, 2.9)] }, 2.1, 2.9, 0.2],
    ['words that follow closely', { quieto: [trecho(1.9, 2.05)], ditas: perto }, 2.05, 3, 0.12],
    ['a sound without words', { quieto: [], ditas: null }, 2, 3, 0.4],
    ['a cut within a word', { quieto: [], ditas: [trecho(1.5, 2.5), trecho(2.6, 3.5)] }, 2, 3, 0],
  ];
  for (const [nome, silencio, saida, entrada, puxou] of casos) {
    const { projeto, a, b } = fala();
    const puxados: number[] = [];
    sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => silencio }, (segundos) =>
      puxados.push(segundos),
    );
    assert.deepEqual(puxados, [puxou], nome);
    for (const { clipes } of projeto.trilhas)
      assert.deepEqual([clipes[0]!.saida, clipes[1]!.entrada], [saida, entrada], nome);
    // What was said there is still said there.
    assert.deepEqual([a.inicio, b.inicio], [0, arredondar(entrada - 1, 3)], nome);
  }
});

test('a film keeps its length where a microphone beside it runs on, and not for a song', () => {
  const silencio = { quieto: [trecho(1.9, 2.05)], ditas: null };
  const comSom = (doOutro: Trecho) =>
    new Map([
      ['a.mp4', [trecho(0, 1.9), trecho(3.1, 6)]],
      ['outro.wav', [doOutro, trecho(3.1, 6)]],
    ]);
  const casos: [nome: string, doOutro: Trecho, puxou: number][] = [
    ['a microphone', trecho(0, 1.9), 0],
    ['a song', trecho(0, 3.1), 0.35],
  ];
  for (const [nome, doOutro, puxou] of casos) {
    const { projeto, a, b } = fala({ _duracaoArquivo: 6 });
    for (const clipe of projeto.trilhas[1]!.clipes)
      Object.assign(clipe, { caminho: 'outro.wav', grupo: undefined });
    const sabido = { ...silencio, comSom: comSom(doOutro) };
    const puxados: number[] = [];
    sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => sabido }, (s) => puxados.push(s));
    assert.deepEqual(puxados, [puxou], nome);
  }
});

test('a cut gets back exactly the edges that it had, but for those that somebody has trimmed since', () => {
  const silencio = { quieto: [trecho(1, 4)], ditas: null };
  const chave = { t: 0.5, escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };
  const chaves = [chave, { ...chave, t: 1, escala: 2 }];
  for (const campos of [{}, { velocidade: 1.3 }, { chaves }]) {
    const { projeto, a, b } = fala(campos);
    const antes = copiar(projeto);
    sobreporNaPausa(projeto, { a, b }, { segundos: 0.35, silencioDe: () => silencio }, () => {});
    assert.notDeepEqual(projeto, antes);
    assert.equal(devolverBordas(projeto, { a, b }), true);
    assert.deepEqual(projeto, antes, JSON.stringify(campos));
    assert.equal(devolverBordas(projeto, { a, b }), false);
  }
  const { projeto, a, b } = fala();
  sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => silencio }, () => {});
  // Nothing would be left of a piece that was split off within the pause.
  const dividido = { ...b, saida: 2.9 };
  assert.equal(devolverBordas({ trilhas: [] }, { a: { ...a }, b: dividido }), true);
  assert.deepEqual([dividido.entrada, dividido.saida], [2.8, 2.9]);
  a.saida = 2.1;
  devolverBordas(projeto, { a, b });
  assert.deepEqual([a.saida, b.entrada, b.inicio], [2.1, 3, 2]);
});

test('a cut at an edge that lies in the pause leaves no word under another', () => {
  const { projeto, a, b } = fala();
  sobreporNaPausa(
    projeto,
    { a, b },
    { segundos: 0.4, silencioDe: () => ({ quieto: [trecho(1, 4)], ditas: null }) },
    () => {},
  );
  cortarNoFilme(projeto, { trilha: projeto.trilhas[0]!, clipe: b, trechos: [trecho(3.5, 5)] });
  for (const { clipes } of projeto.trilhas)
    assert.deepEqual(
      clipes.map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
      [
        [0, 0, 2],
        [2, 3.5, 5],
      ],
    );
});

test('a piece that leaves whole from between two others leaves no word of theirs under another', () => {
  const tirar = [
    (projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha) => tirarDoFilme(projeto, lugar),
    (projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha) => removerClipes(projeto, [lugar]),
  ];
  const silencio = { quieto: [trecho(1, 9)], ditas: null };
  for (const saindo of tirar)
    for (const vao of [0, 1]) {
      const { projeto, a, b } = fala();
      for (const { clipes } of projeto.trilhas)
        clipes.push({ ...copiar(clipes[1]!), entrada: 6, saida: 8, inicio: 4 + vao, grupo: 'i' });
      const [video] = projeto.trilhas as [Trilha, Trilha];
      const c = video.clipes[2]!;
      sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => silencio }, () => {});
      if (!vao)
        sobreporNaPausa(projeto, { a: b, b: c }, { segundos: 0.4, silencioDe: () => silencio }, () => {});
      saindo(projeto, { trilha: video, clipe: b });
      for (const { clipes } of projeto.trilhas)
        assert.deepEqual(
          clipes.map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
          [
            [0, 0, 2],
            [2 + vao, 6, 8],
          ],
        );
    }
});

test('clips of two recordings, or of one that goes back in it, are left as they are', () => {
  for (const campos of [{ caminho: 'b.mp4' }, { entrada: 1 }, { reverso: true }, { congelar: 2 }]) {
    const { projeto, a, b } = fala();
    Object.assign(b, campos);
    const antes = copiar(projeto);
    const silencio = { quieto: [trecho(0, 9)], ditas: null };
    assert.equal(
      sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => silencio }, () => assert.fail()),
      false,
    );
    assert.deepEqual(projeto, antes);
  }
});

/** Two takes of 6 seconds, in each of which a sentence is said from 1 to 2 and another one from 4 to 5. */
function tomadas(campos: [Partial<Clipe>, Partial<Clipe>]) {
  const { projeto, a, b } = fala();
  for (const { clipes } of projeto.trilhas)
    for (const [i, clipe] of clipes.entries())
      Object.assign(clipe, { caminho: `${i}.mp4`, _duracaoArquivo: 6, entrada: 0, saida: 6 }, campos[i]);
  for (const { clipes } of projeto.trilhas) clipes[1]!.inicio = arredondar(fimDoClipe(clipes[0]!), 3);
  return { projeto, a, b };
}
const ENTRE_FRASES: Silencio = { quieto: [trecho(0, 1), trecho(2, 4), trecho(5, 6)], ditas: null };

test('two takes play on into their own files, but only where a word would lie under the transition', () => {
  const [rente, depois] = [{ saida: 5.1 }, { entrada: 0.9 }];
  const casos: [nome: string, Partial<Clipe>, Partial<Clipe>, bordas: [number, number] | null][] = [
    ['both were cut', rente, depois, [5.3, 0.7]],
    ['the first ends with its file', { _duracaoArquivo: 5.1, saida: 5.1 }, depois, [5.1, 0.5]],
    ['the second begins in a sentence', rente, { entrada: 1.5 }, [5.5, 1.5]],
    ['the second goes back in the same file', rente, { ...depois, caminho: '0.mp4' }, [5.3, 0.7]],
    ['the pauses are still there', { saida: 5.6 }, { entrada: 0.5 }, null],
    ['whole files', {}, {}, null],
    ['cut within sentences', { saida: 4.5 }, { entrada: 1.5 }, null],
    ['a silent shot', { ...rente, mudo: true }, depois, null],
  ];
  for (const [nome, umas, outras, bordas] of casos) {
    const { projeto, a, b } = tomadas([umas, outras]);
    const antes = copiar(projeto);
    const puxados: number[] = [];
    const pedido = { segundos: 0.4, silencioDe: () => ENTRE_FRASES };
    const feito = sobreporNaPausa(projeto, { a, b }, pedido, (segundos) => puxados.push(segundos));
    assert.deepEqual([feito, puxados], bordas ? [true, [0]] : [false, []], nome);
    for (const { clipes } of projeto.trilhas)
      if (bordas) assert.deepEqual([clipes[0]!.saida, clipes[1]!.entrada], bordas, nome);
    devolverBordas(projeto, { a, b });
    assert.deepEqual(projeto, antes, nome);
  }
});

test('a transition between whole takes lies in their pauses once these are cut out', () => {
  const { projeto, a, b } = tomadas([{ transicao: 'fade', transicaoDuracao: 0.4 }, {}]);
  for (const { clipes } of projeto.trilhas) clipes[1]!.inicio = 5.6;
  const [trilha] = projeto.trilhas as [Trilha, Trilha];
  const silencioDe = () => ENTRE_FRASES;
  for (const clipe of [a, b]) {
    const trechos = [trecho(0.9, 5.1)];
    separarAntesDoCorte(projeto, { trilha, clipe }, { trechos, silencioDe });
    cortarNoFilme(projeto, { trilha, clipe, trechos });
    assentarTransicoes(projeto, trilha, silencioDe);
  }
  for (const { clipes } of projeto.trilhas)
    assert.deepEqual(
      clipes.map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
      [
        [0, 0.9, 5.3],
        [4, 0.7, 5.1],
      ],
    );
});
