/*
 * Feeds made-up timed words, and sometimes a loudness curve, to the choice of cuts, so no speech
 * is transcribed and no sound is decoded. Most options pass through `lerProcura`, as a real
 * request's would, and the cuts that come back are compared by time, score, reason and text.
 * Unless told otherwise, `dizer` gives a word half a second with no gap, so eight words last 4 s;
 * most of the expected numbers follow from that.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PalavraFalada, TrechoTocado } from '../../../comum/api.ts';
import type { PalavraCronometrada } from '../../../comum/projeto/tipos.ts';
import { dizer } from '../../../testes/palavras.ts';
import { lerProcura } from './cortes-virais/analisar.ts';
import type { Curva } from './cortes-virais/energia.ts';
import { escolherCortes } from './cortes-virais/escolher.ts';
import { type OpcoesVirais, sentencasDe } from './cortes-virais.ts';
import { relogioDoFilme } from './tocados.ts';

const bla = (quantas: number): string => Array(quantas).fill('bla').join(' ');

function escolher(palavras: PalavraCronometrada[], opcoes: OpcoesVirais, curva: Curva = []) {
  return escolherCortes(palavras, curva, lerProcura(opcoes));
}

test('a sentence ends at its punctuation, at a long pause, or after 12 s', () => {
  // The ellipsis closes the first sentence. The pause of 0.7 s before "três" doesn't close the
  // second, but the 0.8 s behind it does. The 27 words that follow have no punctuation and are
  // split after 12.5 s.
  const palavras = [...dizer('um… dois', 0), ...dizer('três', 1.7), ...dizer(bla(27), 3)];
  assert.deepEqual(
    sentencasDe(palavras).map(({ de, ate }) => `${de}-${ate}`),
    ['0-0.5', '0.5-2.2', '3-15.5', '15.5-16.5'],
  );
  // Where a long sentence has a comma, it is split there, at 10 s, and the first part is marked as
  // going on.
  const comVirgula = sentencasDe(dizer(`${bla(20)}, ${bla(10)}.`, 0));
  assert.deepEqual(
    comVirgula.map(({ ate, continua }) => [ate, continua]),
    [
      [10, true],
      [15, false],
    ],
  );
});

test('each part of the score has its weight and its reason', () => {
  // The rest of the talk sets what is usual: two words a second at −30 LUFS. It is too short for a cut.
  const resto = [20, 30, 40].flatMap((de) => dizer(`${bla(3)}.`, de));
  // A point every 0.1 s; those up to 4 s, where the cut under test lies, take the level `m`.
  const curva = (m: number) => Array.from({ length: 420 }, (_, i) => ({ t: i / 10, m: i <= 40 ? m : -30 }));
  // Plain speech earns 30 points. Density adds 20, a loud voice 30 and a strong opening 20, while
  // the 2 s of silence in the last case take 20 away. Hooks count just at the opening: "nunca 10"
  // at the end earns nothing, nor does the question in the last case's second sentence.
  const casos: [PalavraCronometrada[], lufs: number, pontos: number, motivo: string][] = [
    [dizer(bla(8), 0), -30, 30, 'trecho de fala contínua'],
    [dizer(bla(16), 0, 0.25), -30, 50, 'fala densa (4.0 palavras/s)'],
    [dizer(bla(8), 0), -15, 60, 'energia de voz alta'],
    [dizer(`${bla(8)}?`, 0), -30, 50, 'abre com pergunta'],
    [dizer(`FAMÍLIA nunca ${bla(6)}`, 0), -30, 50, 'abre com número'],
    [dizer(`Você sabia ${bla(6)}`, 0), -30, 50, 'abre com palavra-gatilho'],
    [dizer(`${bla(6)} nunca 10`, 0), -30, 30, 'trecho de fala contínua'],
    [[...dizer('bla.', 0), ...dizer('bla bla? bla', 2.5)], -30, 10, 'ar morto de 2.0 s desconta'],
  ];
  for (const [palavras, lufs, pontos, motivo] of casos) {
    const { cortes } = escolher([...palavras, ...resto], { minDur: 4, maxDur: 4, quantos: 1 }, curva(lufs));
    assert.deepEqual([cortes[0]?.pontos, cortes[0]?.motivos], [pontos, [motivo]]);
  }
});

test('of equals the shorter wins; cuts may touch but not overlap, and come in time order', () => {
  const palavras = dizer(`${bla(8)}. ${bla(8)}. ${bla(8)}?`, 0);
  // Stretches of two sentences, 8 s long, would fit too, but at equal points the single sentences
  // win. The question scores highest and still comes last, by its time.
  const { cortes, ...resto } = escolher(palavras, { minDur: 4, maxDur: 8, quantos: 3 });
  assert.deepEqual(
    cortes.map(({ de, ate, pontos }) => `${de}-${ate}: ${pontos}`),
    ['0-4: 30', '4-8: 30', '8-12: 50'],
  );
  assert.deepEqual(resto, { duracao: 12, sentencas: 3 });
});

test('a cut keeps some of the pauses beside it: no more than half, than the sound has, or than it may last', () => {
  // The sentences last from 1 to 5, 5.2 to 9.2 and 9.4 to 13.4 s. The gaps of 0.2 s are shared,
  // 0.1 s to each side; the first cut takes 0.12 s, the most allowed before a word.
  const palavras = [`${bla(8)}.`, `${bla(8)}.`, `${bla(8)}.`].flatMap((frase, i) =>
    dizer(frase, 1 + i * 4.2),
  );
  // The curve's last point marks the end of the sound, so the last cut can gain just 0.1 s.
  const curva = [{ t: 13.5, m: -30 }];
  const cortes = (maxDur: number) => escolher(palavras, { minDur: 3.9, maxDur, quantos: 3 }, curva).cortes;
  assert.deepEqual(
    cortes(5).map(({ de, ate }) => `${de}-${ate}`),
    ['0.88-5.1', '5.1-9.3', '9.3-13.5'],
  );
  // With their pauses the cuts would last 4.22, 4.2 and 4.2 s; what exceeds 4.15 is taken off the
  // end.
  assert.deepEqual(
    cortes(4.15).map(({ dur }) => dur),
    [4.15, 4.15, 4.15],
  );
});

test('where no sentence fits, cuts are made between words and lose 8 points for each loose end', () => {
  // The single sentence lasts 9 s, too long for 3.2. The first cut has one loose end, 30 - 8 = 22,
  // and the middle one has two, 30 - 16 = 14. The last ends 0.12 s after the final word.
  const { cortes, porPalavra } = escolher(dizer(`${bla(18)}.`, 0), { minDur: 3, maxDur: 3.2 });
  assert.deepEqual(
    cortes.map(({ de, ate, pontos }) => `${de}-${ate}: ${pontos}`),
    ['0-3: 22', '3-6: 14', '6-9.12: 21'],
  );
  assert.equal(porPalavra, true);
  assert.deepEqual(cortes[1]?.motivos, ['corte por palavra (não coincide com o fim de uma frase)']);
});

test('a cut made of words opens with a question only where its first sentence is one', () => {
  // The eight words are the one stretch that fits 4 s within the tolerance, so both texts are
  // judged from their first word.
  const motivos = (texto: string) =>
    escolher(dizer(texto, 0), { duracao: 4, quantos: 1 }).cortes.flatMap((corte) => corte.motivos);
  assert.ok(motivos('tudo bem? bla bla bla bla bla bla').includes('abre com pergunta'));
  assert.ok(!motivos('bla bla. tudo bem? bla bla bla bla').includes('abre com pergunta'));
});

test('cuts are chosen by what was heard, and written as it was taught', () => {
  const ouvidas: PalavraFalada[] = dizer(`${bla(6)} kuo brim. ${bla(30)}.`, 0);
  const [kuo, brim] = ouvidas.slice(6, 8);
  // Two heard words become one written word, so the lists no longer share indexes; the times kept
  // from `kuo` and `brim` tie them together.
  const escritas = ouvidas.toSpliced(6, 2, {
    texto: 'Quobrin.',
    de: kuo!.de,
    ate: brim!.ate,
    corrigido: true,
  });
  const procura = lerProcura({ minDur: 4, maxDur: 4, quantos: 1 });
  const [corte] = escolherCortes(ouvidas, [], procura, escritas).cortes;
  assert.deepEqual([corte?.de, corte?.ate, corte?.texto], [0, 4, `${bla(6)} Quobrin.`]);
  assert.equal(corte?.palavras.at(-1)?.ouvida, 'kuo brim.');
});

test('an exact length ends in the gap after a word, never in the next word', () => {
  const palavras = dizer(bla(150), 0, 0.25, 0.1);
  // `minDur` and `maxDur` are ignored once an exact length is given.
  const corte = (duracao: number) => escolher(palavras, { duracao, minDur: 1, maxDur: 2 }).cortes[0]!;
  for (const duracao of [30, 30.05, 30.1, 30.15, 30.2]) {
    const { de, ate, dur } = corte(duracao);
    assert.ok(Math.abs(dur - duracao) < 0.301, `${dur} s for ${duracao}`);
    // Touching a word's edge is fine; lying strictly inside it is not.
    assert.ok(!palavras.some((dita) => [de, ate].some((t) => t > dita.de && t < dita.ate)), `${de}-${ate}`);
  }
  const [exato] = escolher(dizer(bla(120), 0, 0.25, 0.2).concat(dizer('fim', 40)), { duracao: 30.26 }).cortes;
  assert.ok(exato);
  // The 120 words make 479 characters. The text is shortened to 400, but the list of words stays
  // whole.
  assert.deepEqual([exato.dur, exato.texto.length, exato.palavras.length], [30.26, 400, 120]);
});

test('the options have defaults, a bad length is refused, and an empty search says why', () => {
  assert.deepEqual(lerProcura({ minDur: null }), { minDur: 12, maxDur: 45, duracao: null, quantos: 5 });
  for (const duracao of [0.5, 'x'])
    assert.throws(() => lerProcura({ duracao }), {
      message: `duracao=${duracao} inválida — use segundos, 1 ou mais.`,
    });
  // Twelve words last 6 s, short of the 7.8 s that 8.1 less the tolerance requires. The result is
  // a notice, not an error.
  assert.deepEqual(escolher(dizer(bla(12), 0), { duracao: 8.1 }), {
    duracao: 6,
    cortes: [],
    aviso: 'nenhum trecho de fala contínua entre 7.8 e 8.4 s — diminua a duração mínima ou aumente a máxima',
  });
});

test('a cut is as long as was asked for once it is played: pauses that the film leaves out make it no longer', () => {
  const palavras = [0, 4, 8, 12, 16, 20].flatMap((de) => dizer(`${bla(3)}.`, de));
  const frases = [0, 4, 8, 12, 16, 20].map((inicio) => ({ inicio, fim: inicio + 2 }));
  // A cut must play for 5 to 6 s. In the file, two sentences span 5.5 s. With the silences left
  // out, three play for 2 + 2 + 1.5 = 5.5 s. At double speed, all six play for 5 + 0.75 = 5.75 s.
  const casos: [trechos: TrechoTocado[] | undefined, frasesDoCorte: number][] = [
    [undefined, 2],
    [frases, 3],
    [frases.map((frase) => ({ ...frase, dura: 1 })), 6],
  ];
  for (const [trechos, quantas] of casos) {
    const procura = { ...lerProcura({ minDur: 5, maxDur: 6, quantos: 1 }), relogio: relogioDoFilme(trechos) };
    const [corte] = escolherCortes(palavras, [], procura).cortes;
    assert.equal(corte?.palavras.length, 3 * quantas);
  }
});
