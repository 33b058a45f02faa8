/*
 * Sends requests to the vocabulary tools and checks their answers together with what stays stored.
 * One test sends only requests that must be refused and then expects an empty list. The other
 * teaches terms, lists them and forgets some again, and its counts start from an empty vocabulary,
 * so a refusal that stored something would show in both.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chamar, recusa } from '../../testes/agente.ts';
import { ensinarTermo, esquecerTermo, listarVocabulario } from './vocabulario.ts';

test('what the vocabulary would pass over is refused, and nothing is kept of it', async () => {
  // "x" with its quotes has three characters but is judged as one, and 61 is the first length past
  // the limit. The amounts 15.000 and 1.500 are refused even with a context, because their digits
  // differ.
  const casos = [
    [{ termo: '"x"' }, /^o termo ""x"" é curto demais/],
    [{ termo: 'a'.repeat(61) }, /^o termo passa de 60 caracteres/],
    [{ termo: 'Vantelo', ouvido: 'a'.repeat(61) }, /^o "ouvido" passa de 60/],
    [{ termo: 'Ação.', ouvido: 'acao' }, /^"acao" e "Ação" são a mesma palavra .* Nada foi gravado\.$/],
    [{ termo: '東京', ouvido: '投球' }, /^não sei como "投球" soa/],
    // Said in every film, and mostly heard rightly.
    [{ termo: 'sal', ouvido: 'sao' }, /^"sao" também se diz.* Nada foi gravado\.$/],
    [{ termo: 'sal', ouvido: 'sao', contexto: 'o na' }, /^"sao" também se diz.* as duas depois/],
    [{ termo: 'sal', ouvido: 'sao', contexto: 'depois ponha o na água fervendo' }, /^"sao" também se diz/],
    [{ termo: '1.500', ouvido: '15.000', contexto: 'paguei R$ por isso' }, /^"15.000" não vira "1.500"/],
  ] as const;
  for (const [args, frase] of casos) assert.match(await recusa(ensinarTermo, args), frase);
  assert.deepEqual(await chamar(listarVocabulario), {
    termos: [],
    correcoes: [],
    total: 0,
    aviso: 'o vocabulário está vazio — use ensinar_termo para começar',
  });
});

test('a term is taught, listed and forgotten with its corrections', async () => {
  assert.deepEqual(await chamar(ensinarTermo, { termo: '“Vantelo”.', ouvido: 'van telo' }), {
    termo: 'Vantelo',
    ouvido: 'van telo',
    novo: true,
    termosNoVocabulario: 1,
    correcoesNoVocabulario: 1,
  });
  assert.equal(
    (await chamar(ensinarTermo, { termo: 'Vantelo', ouvido: 'bom pelo', contexto: 'a marca é ótima' })).novo,
    false,
  );
  // Of a whole sentence, the words beside it tell the place. Another spelling of the same name needs none.
  const frase = { termo: 'Sal', ouvido: 'são', contexto: 'Depois ponha o são na água fervendo.' };
  await chamar(ensinarTermo, frase);
  assert.equal((await chamar(listarVocabulario, { busca: 'sal' })).correcoes[0]?.contexto, 'ponha o na água');
  await chamar(ensinarTermo, { termo: 'Matheus', ouvido: 'Mateus' });
  for (const termo of ['Sal', 'Matheus']) await chamar(esquecerTermo, { termo });
  // Both calls run at once, and neither may overwrite the term that the other saves.
  await Promise.all(['Zeta', 'Ágil'].map((termo) => chamar(ensinarTermo, { termo })));
  const { termos } = await chamar(listarVocabulario);
  // Vantelo was taught twice and comes first. The other two tie at one and fall back to Portuguese
  // order, where Á sorts with A and not after Z.
  assert.deepEqual(
    termos.map(({ termo }) => termo),
    ['Vantelo', 'Ágil', 'Zeta'],
  );
  assert.deepEqual(await chamar(listarVocabulario, { busca: 'TELO' }), {
    termos: [{ termo: 'Vantelo', vistoVezes: 2, grafiasErradas: ['van telo', 'bom pelo'] }],
    correcoes: [
      { ouvido: 'van telo', correto: 'Vantelo', vezes: 1 },
      { ouvido: 'bom pelo', correto: 'Vantelo', contexto: 'a marca é ótima', vezes: 1 },
    ],
    total: 1,
  });
  assert.deepEqual(await chamar(esquecerTermo, { termo: 'Vantelo' }), {
    removido: 'Vantelo',
    correcoesRemovidas: 2,
    termosNoVocabulario: 2,
  });
  assert.match(await recusa(esquecerTermo, { termo: 'Vantelo' }), /não está no vocabulário/);
});
