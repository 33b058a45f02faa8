/*
 * Captions are built from one timed sentence, dressed in each model and then classified, so the
 * way they were made has to be recovered from their text and look alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CartelaDeFala } from '../api.ts';
import { normalizarTexto } from '../projeto.ts';
import { emBloco, porPalavra } from './da-fala.ts';
import { comModelo, ESTILOS_LEGENDA } from './modelos.ts';
import { formatoDasLegendas, servemDeExemplo } from './visual.ts';

test('phrases and single words are told apart in each of the models, as they were made and as somebody writes them', () => {
  const falada = 'Bom dia. Hoje vamos fazer pão com pouca farinha e muita paciência, sim!';
  // A word starts every 0.4 s and lasts 0.3 s, so 0.1 s of silence follows it.
  const palavras = falada.split(' ').map((texto, i) => ({ texto, de: i * 0.4, ate: i * 0.4 + 0.3 }));
  const casos: [feitas: CartelaDeFala[], modo: string][] = [
    [emBloco(palavras, {}), 'bloco'],
    [porPalavra(palavras, {}, 60), 'dinamica'],
    [porPalavra(palavras, { palavras: 3 }, 60), 'dinamica'],
    [porPalavra(palavras, { palavras: 3 }, 60).map(emMinusculas), 'dinamica'],
  ];
  for (const modelo of Object.keys(ESTILOS_LEGENDA))
    for (const [i, [feitas, modo]] of casos.entries()) {
      const legendas = feitas.map((uma) => comModelo(normalizarTexto(uma), modelo));
      const acendem = legendas[0]!.porPalavra;
      // In small letters, only words that light up still tell groups of three from phrases:
      // without them `emCapitais` answers false and the mode becomes `bloco`.
      if (i === 3 && !acendem) continue;
      assert.equal(formatoDasLegendas(legendas)?.modo, modo, `${i} in ${modelo}`);
      // Phrases whose words light up also serve as an example for `dinamica`.
      const palavras = modo === 'dinamica' || acendem === true;
      assert.equal(servemDeExemplo(legendas, 'dinamica'), palavras, `words beside ${i} in ${modelo}`);
    }
});

/** As the screen "Texto" writes them. */
function emMinusculas(cartela: CartelaDeFala): CartelaDeFala {
  return { ...cartela, texto: cartela.texto.toLowerCase() };
}
