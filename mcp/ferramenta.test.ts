/*
 * Declares one tool with a property of nearly every kind and checks what follows from that
 * declaration: the values a handler gets, the sentences of refusal, and the schema. The tests use
 * only `conferir` and `esquema`, so no handler runs and no path is looked up on disk.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { bool, caminhos, ENUMS, ferramenta, hex, num, OBRIGATORIO, opcao, txt } from './ferramenta.ts';

/**
 * The ranges come from the family by property name, not from `num`: `volume` gets 0 to 2, while
 * `vezes` has no range and need only be a number.
 */
const exemplo = ferramenta({
  nome: 'exemplo',
  descricao: '',
  familia: 'clipe',
  propriedades: {
    texto: txt('o texto', OBRIGATORIO),
    vezes: num('quantas', OBRIGATORIO),
    volume: num('o volume', { padrao: 1 }),
    velocidade: num(''),
    congelar: num(''),
    girar: num(''),
    mudo: bool(''),
    fps: opcao('', ENUMS.fps),
    resolucao: opcao('', ENUMS.resolucao, { palavra: 'resolução', padrao: '1080p' }),
    cor: hex(''),
    arquivos: caminhos('', 'o arquivo'),
  },
  executar: (args) => args,
});
/**
 * The zero matters: it counts as a given value, so a required number may be 0.
 */
const MINIMO = { texto: 'a', vezes: 0 };

test('values sent as text are converted, and absent ones take their default or have no key', () => {
  // `congelar: null` counts as absent and, having no default, leaves no key. The empty `resolucao`
  // falls back to its default instead of being refused.
  const args = { velocidade: ' 2 ', girar: '90', mudo: 'false', fps: '30', cor: '#ff00aa', congelar: null };
  assert.deepEqual(exemplo.conferir({ ...MINIMO, ...args, resolucao: '' }), {
    texto: 'a',
    vezes: 0,
    volume: 1,
    velocidade: 2,
    girar: 90,
    mudo: false,
    fps: 30,
    resolucao: '1080p',
    cor: '#ff00aa',
  });
});

test('a refusal names the value and the way out', () => {
  // The message quotes each value as JSON, which tells the text "1,5" from a bare `true` or `[2]`.
  const naoNumeros = ['1e3', '+1', '.5', '1,5', '', true, [2]].map((velocidade): [object, string] => [
    { velocidade },
    `velocidade=${JSON.stringify(velocidade)} não é um número. Nada foi alterado no projeto.`,
  ]);
  // The order of the checks shows here. A badly typed boolean is refused before missing names are
  // looked for, so the null `texto` beside `mudo: 1` goes unmentioned. Ranges are reported in the
  // family's order, not that of the arguments: `velocidade` comes before `volume`, though it was
  // sent last.
  const casos: [object, string | RegExp][] = [
    ...naoNumeros,
    [{ mudo: 1, texto: null }, '`mudo` precisa ser true ou false (recebi 1). Nada foi alterado.'],
    [
      { texto: '', constructor: 1, b: 2 },
      'faltou `texto`; não conheço `constructor`, `b`. A ferramenta `exemplo` aceita: texto, vezes, volume, velocidade, congelar, girar, mudo, fps, resolucao, cor, arquivos. Obrigatórios: texto, vezes.',
    ],
    [
      { girar: 45, volume: -5, velocidade: '9' },
      'velocidade=9 está fora da faixa (0.25 a 4); volume=-5 está fora da faixa (0 a 2); girar=45 não existe — só 0, 90, 180 ou 270. Nada foi alterado no projeto.',
    ],
    [{ congelar: 600.5 }, /fora da faixa \(0 a 600\)/],
    [{ vezes: 'muitas' }, /^vezes="muitas" não é um número/],
    [{ texto: { a: 1 } }, /^`texto` precisa ser um texto/],
    [{ resolucao: '4K' }, 'resolução "4K" não existe — as opções são 1080p, 2k, 4k, 8k. Nada foi alterado.'],
    [{ fps: 29.97 }, /^fps "29.97" não existe/],
    [{ cor: '#FFF' }, 'cor "#FFF" não é cor em hex — use o formato #RRGGBB, ex. #FFFFFF.'],
    [{ arquivos: ['a', ' '] }, /^arquivos precisa ser uma lista/],
  ];
  // A case's own fields come after `MINIMO` and so can blank out a required one. A string must
  // equal the whole message, whereas a pattern need only match.
  for (const [args, message] of casos)
    assert.throws(() => exemplo.conferir({ ...MINIMO, ...args }), { message });
});

test('the schema tells types, ranges, options and defaults', () => {
  const { properties, required } = exemplo.esquema;
  assert.deepEqual(required, ['texto', 'vezes']);
  assert.deepEqual(properties.volume, { type: 'number', description: 'o volume (0 a 2; padrão 1)' });
  assert.deepEqual(properties.resolucao, {
    type: 'string',
    description: '1080p · 2k · 4k · 8k (padrão 1080p)',
  });
  assert.equal(properties.fps?.type, 'number');
});
