/*
 * Dresses one spoken card in the caption models and checks which fields change, which stay, and
 * that the model can be found again from the fields alone. The tests share that card, which works
 * because `comModelo` returns a copy and leaves its argument as it was.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ANIMACOES_INTEIRAS, ESTILOS, SFX } from '../legendas.ts';
import { normalizarTexto } from '../projeto.ts';
import { camposDoModelo, comModelo, ESTILOS_LEGENDA, modeloDaCartela } from './modelos.ts';

const FALADA = normalizarTexto({
  texto: 'OI',
  fonte: 'sistema:Arial',
  deslocaX: 0.2,
  palavras: [{ texto: 'OI', de: 0, ate: 1 }],
});

test('each of the 45 models can be drawn, and is recognised on a card before and after reopening', () => {
  assert.equal(Object.keys(ESTILOS_LEGENDA).length, 45);
  for (const [id, { animacao, porPalavra, sfx = 'nenhum' }] of Object.entries(ESTILOS_LEGENDA)) {
    const desenhaveis: readonly string[] = porPalavra ? Object.keys(ESTILOS) : ANIMACOES_INTEIRAS;
    assert.ok(desenhaveis.includes(animacao) && sfx in SFX, id);
    const vestida = comModelo(FALADA, id);
    // Normalising may fill in fields that the model leaves out, so this holds only while absent
    // fields compare as their defaults.
    assert.deepEqual([modeloDaCartela(vestida), modeloDaCartela(normalizarTexto(vestida))], [id, id]);
  }
  // `pop` has size 1 and no model has 1.3, so a single differing field leaves the card without a
  // model.
  assert.equal(modeloDaCartela({ ...comModelo(FALADA, 'pop'), tamanho: 1.3 }), null);
});

test('a model clears the fields that it lacks, takes a dragged card to its place, and leaves the rest alone', () => {
  const estatica = comModelo(comModelo(FALADA, 'tremor'), 'caixa');
  // `tremor` set all three; `caixa` clears them because its missing fields are assigned as
  // undefined.
  assert.deepEqual([estatica.sfx, estatica.corAtiva, estatica.porPalavra], [undefined, undefined, undefined]);
  assert.deepEqual([estatica.fonte, estatica.deslocaX], ['sistema:Arial', 0]);
  assert.deepEqual(estatica.palavras, [{ texto: 'OI', de: 0, ate: 1 }]);
  assert.equal(comModelo(FALADA, 'pop', 'usuario:a.ttf').fonte, 'usuario:a.ttf');
  // Every object inherits `constructor`, so a plain index lookup would find a function instead of
  // falling back to `karaoke`.
  assert.equal(camposDoModelo('constructor').animacao, 'karaoke');
});

test('a spoken card that is drawn as a whole gets its words with a model that lights them up', () => {
  const { palavras, ...resto } = FALADA;
  const inteira = { ...resto, palavras: null, _ditas: palavras ?? undefined };
  const vestidas = ['caixa', 'karaoke'].map((id) => comModelo(inteira, id));
  assert.deepEqual(
    vestidas.map((cartela) => [cartela.palavras, cartela._ditas]),
    [
      [null, palavras],
      [palavras, undefined],
    ],
  );
});
