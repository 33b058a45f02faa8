/*
 * Checks how learned terms and corrections are put into recognised speech, and which terms and
 * spellings recognition is told of beforehand. Each test builds its state in memory, from terms
 * alone or from corrections alone, because the two are scored differently. Plain sentences become
 * timed words through `falar`, and `corrigir` gives back the new words, the replacements made and
 * the suggestions left open. The expected scores hang on the thresholds and weights in
 * `corrigir.ts` and move with them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Corrigida, corrigir } from './corrigir.ts';
import { ensinarCorrecao, ensinarTermo } from './ensinar.ts';
import { type Aprendizado, interpretar } from './estado.ts';
import { comGrafias, promptDoWhisper, termosPlausiveis } from './termos.ts';

/** One word a second, each lasting half of it. */
const falar = (frase: string) => frase.split(' ').map((texto, i) => ({ texto, de: i, ate: i + 0.5 }));

/** All taught at one moment: of two terms taught as often, the later one counts more. */
const comTermos = (...termos: string[]): Aprendizado => {
  const estado = interpretar({});
  const agora = Date.now();
  for (const termo of termos) ensinarTermo(estado, termo, '', agora);
  return estado;
};

/** Without the terms that each correction also teaches. */
const comCorrecoes = (...correcoes: [de: string, para: string, contexto?: string][]): Aprendizado => {
  const estado = interpretar({});
  for (const correcao of correcoes) ensinarCorrecao(estado, ...correcao);
  estado.lexico.clear();
  return estado;
};

/**
 * For cases where only the resulting text matters, not times or scores.
 */
const lida = async (estado: Aprendizado, frase: string) =>
  (await corrigir(estado, falar(frase), 'pt')).palavras.map(({ texto }) => texto).join(' ');

test('a misheard term is put right, lasts as long as what was heard and keeps its punctuation', async () => {
  const ouvidas = falar('mostrar o van telo, hoje');
  // The sounds are the same, so the score is the bare weight of a taught term, 0.97 * 0.97 =
  // 0.941. The new word runs from the start of "van" at 2 to the end of "telo" at 3.5. The comma
  // belongs to what was heard and not to the term, so only `de` shows it.
  assert.deepEqual(await corrigir(comTermos('Vantelo'), ouvidas, 'pt'), {
    palavras: [
      { texto: 'mostrar', de: 0, ate: 0.5 },
      { texto: 'o', de: 1, ate: 1.5 },
      { texto: 'Vantelo,', de: 2, ate: 3.5, corrigido: true },
      { texto: 'hoje', de: 4, ate: 4.5 },
    ],
    trocas: [{ de: 'van telo,', para: 'Vantelo', nota: 0.941 }],
    sugestoes: [],
  });
  const comNivel = ouvidas.map((palavra, i) => ({ ...palavra, nivel: -20 - i }));
  // The two words have -22 and -23; the louder one counts.
  assert.equal((await corrigir(comTermos('Vantelo'), comNivel, 'pt')).palavras[2]?.nivel, -22);
  // The replacement is made in a copy: the caller still has five words.
  assert.equal(ouvidas.length, 5);
  assert.deepEqual(await corrigir(interpretar({}), ouvidas, 'pt'), {
    palavras: ouvidas,
    trocas: [],
    sugestoes: [],
  });
});

test('what may be another word is only suggested', async () => {
  const duvida = 'semelhança na zona duvidosa';
  const empate = 'parecido com mais de um termo seu';
  const comprei = comCorrecoes(['van telo', 'Vantelo', 'mostrar o']);
  // The scores lie between 0.72, where suggestions begin, and 0.84, where words are replaced, or
  // else two terms tie. In the third case the other context leaves 0.62 plus 0.38 times the
  // likeness of "comprei" and "mostrar o", which gives 0.759.
  const casos: [Aprendizado, frase: string, Corrigida['sugestoes'][number]][] = [
    [
      comTermos('bairro'),
      'no barro novo',
      { em: 1, de: 'barro', para: 'bairro', nota: 0.834, motivo: duvida },
    ],
    [comTermos('pasta', 'pasto'), 'past', { em: 0, de: 'past', para: 'pasta', nota: 0.828, motivo: empate }],
    [comprei, 'comprei van telo', { em: 1, de: 'van telo', para: 'Vantelo', nota: 0.759, motivo: duvida }],
    // The first term holds the two best places, and yet the other one is as near.
    [
      comCorrecoes(
        ['vantela', 'Vantelo', 'comprei ontem isso agora'],
        ['vantela', 'Vantelo', 'compra ontem isso agora'],
        ['vantela', 'Vantelli', 'comprou ontem isso agora'],
      ),
      'comprei ontem vantela isso agora',
      { em: 2, de: 'vantela', para: 'Vantelo', nota: 1, motivo: empate },
    ],
  ];
  for (const [estado, frase, sugestao] of casos) {
    const palavras = falar(frase);
    // The words must come out as they went in: a suggestion changes no text.
    assert.deepEqual(
      await corrigir(estado, palavras, 'pt'),
      { palavras, trocas: [], sugestoes: [sugestao] },
      frase,
    );
  }
});

test('a correction with a context holds where the words around it are the same', async () => {
  const estado = comCorrecoes(['van telo', 'Vantelo', 'mostrar o']);
  const troca = { de: 'van telo', para: 'Vantelo', nota: 1 };
  assert.deepEqual((await corrigir(estado, falar('mostrar o van telo'), 'pt')).trocas, [troca]);
  // Taught by hand, it also taught the term, which holds anywhere.
  ensinarTermo(estado, 'Vantelo');
  // Away from its context the correction reaches only 0.759, so the term with its 0.941 wins.
  assert.deepEqual((await corrigir(estado, falar('comprei van telo'), 'pt')).trocas, [
    { ...troca, nota: 0.941 },
  ]);
});

test('the text around a term survives', async () => {
  // Each half alone leads to the full name. Where both halves stand there already, neither may be
  // replaced, or the name would be doubled.
  const tesla = comCorrecoes(['tesla', 'Tesla Motors'], ['motors', 'Tesla Motors']);
  // The term ends in a sign of its own, so the comma that was heard is dropped instead of
  // following it.
  const yahoo = interpretar({ correcoes: { x: { ouvido: 'iarru', correto: 'Yahoo!' } } });
  // Neighbours such as "só" must not be swallowed by a long name that sounds nearly the same with
  // them. Quotes, brackets and closing signs stay around the new word, while "@" is compared as a
  // part of it.
  const casos: [Aprendizado, frase: string, esperada: string][] = [
    [comTermos('Constantinopla'), 'eu constantino pla só', 'eu Constantinopla só'],
    [comTermos('Constantinopla'), 'Constantinopla só caiu', 'Constantinopla só caiu'],
    [tesla, 'a tesla motors subiu', 'a tesla motors subiu'],
    [tesla, 'a tesla subiu', 'a Tesla Motors subiu'],
    [yahoo, 'no iarru, hoje', 'no Yahoo! hoje'],
    [comCorrecoes(['tal', 'Talles']), 'isso… tal?! fim', 'isso… Talles?! fim'],
    [comCorrecoes(['construtor', 'constructor']), 'o construtor', 'o constructor'],
    [comTermos('Vantelo'), 'disse “vantelu”, (vantelu) e só', 'disse “Vantelo”, (Vantelo) e só'],
    [comCorrecoes(['@vantelu', '@vantelo']), 'siga @vantelu hoje', 'siga @vantelo hoje'],
    // Somebody who heard 60 once hears it rightly the next time.
    [comCorrecoes(['60 reais', '70 reais']), 'custa 60 reais hoje', 'custa 60 reais hoje'],
  ];
  for (const [estado, frase, esperada] of casos) assert.equal(await lida(estado, frase), esperada);
});

test('recognition is told of the terms that seem to be there, and of their usual companions', () => {
  // Eleven terms; the next line brings "termoi" to three teachings and "Zebra" to two, and the
  // others stay at one.
  const estado = comTermos('Zebra', 'Vantelo', ...'abcdefghi'.split('').map((letra) => `termo${letra}`));
  for (const termo of ['termoi', 'Zebra', 'termoi']) ensinarTermo(estado, termo);
  const companheiros = ['termoi', 'Zebra', 'termoa', 'termob', 'termoc', 'termod', 'termoe', 'termof'];
  // The term that was heard comes first, then eight companions by how often they were taught.
  // "termog" and "termoh" no longer fit.
  assert.deepEqual(termosPlausiveis(estado, falar('comprei o van telo')), ['Vantelo', ...companheiros]);
  // Companions come only along with a term that seems to be there.
  assert.deepEqual(termosPlausiveis(estado, falar('bom dia')), []);
  assert.deepEqual(termosPlausiveis(interpretar({}), falar('bom dia')), []);
  assert.equal(promptDoWhisper(estado, 3), 'termoi, Zebra, Vantelo.');
  // Ninety days back, in milliseconds. Age outweighs the count: three old teachings now stand
  // behind a single fresh one.
  estado.lexico.get('termoi')!.quando -= 90 * 86_400_000;
  assert.equal(promptDoWhisper(estado, 2), 'Zebra, Vantelo.');
  assert.equal(promptDoWhisper(interpretar({})), '');
});

test('recognition is told of a name in the letters of ordinary words, too', async () => {
  const vantelo = interpretar({});
  for (const ouvido of ['Vamtelo', 'vantelu', 'Bandeira']) ensinarTermo(vantelo, 'Vantelo', ouvido);
  // Of the three forms heard for this name, only one is passed on, with the capital of the name.
  assert.deepEqual(comGrafias(vantelo, ['Vantelo']), ['Vantelo', 'Vantelu']);

  // Each name with the spelling expected for it. The two terms added below have none and come back
  // alone.
  const nomes = { Quobrin: 'Cobrin', Nubank: 'Nubanque', Trello: 'Trelo', Kelly: 'Queli' };
  const termos = [...Object.keys(nomes), 'Quadro Novo', 'IBM'];
  const estado = comTermos(...termos);
  assert.deepEqual(comGrafias(estado, termos), [...termos, ...Object.values(nomes)]);
  // The way back: a spelling that recognition was given must turn into the real name again when it
  // writes it.
  assert.equal(await lida(estado, 'o cartão do Nubanque, hoje'), 'o cartão do Nubank, hoje');
});
