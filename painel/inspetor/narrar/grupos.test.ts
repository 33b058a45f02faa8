/*
 * Checks the order, the titles and the labels that `agruparVozes` gives one fixed set of voices,
 * once for an interface language that has a neural voice and once for one that has none.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { agruparVozes, type Vozes } from './grupos.ts';

const VOZES: Vozes = {
  vozes: [{ id: 'l', nome: 'Luciana (Português (Brasil))', locale: 'pt_BR', tipo: 'padrao' }],
  outras: [{ id: 'e', nome: 'Eddy (English (UK))', locale: 'en_GB', tipo: 'personagem' }],
  neurais: [
    { id: 'neural:eu', nome: 'Eu', idioma: 'pt', clone: true },
    { id: 'neural:fr', nome: 'Français', idioma: 'fr', clone: false, locucao: true },
  ],
};

const mostradas = (idioma: string) =>
  agruparVozes(VOZES, idioma).map(({ titulo, vozes }) => [titulo, ...vozes.map(({ nome }) => nome)]);

test("neural voices of the interface's language come first; without any, the system's stand plain", () => {
  assert.deepEqual(mostradas('pt'), [
    ['Vozes neurais', 'Eu · sua voz'],
    ['Vozes do sistema', 'Luciana'],
    ['Vozes neurais em outros idiomas', 'Français · locução'],
    ['todas as vozes', 'Eddy · en-GB · personagem'],
  ]);
  // No neural voice is in 'es', so the first group is empty and dropped, and the system's group
  // loses its title. Luciana stays, because `vozes` arrives already chosen by language.
  assert.deepEqual(mostradas('es'), [
    ['', 'Luciana'],
    ['Vozes neurais em outros idiomas', 'Eu · sua voz', 'Français · locução'],
    ['todas as vozes', 'Eddy · en-GB · personagem'],
  ]);
});
