// The select of the folder that exports go to. The choice lasts as long as the page, and is no edit.

import type { PastaDeSaida } from '../../comum/api.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';

/** The engine's last answer, shown at once by every paint: the select would otherwise flicker at each edit. */
let pastas: readonly PastaDeSaida[] = [{ nome: chave('Entregas do Quobrin'), caminho: '' }];
let pergunta: Promise<void> | null = null;

/** Asks for the list again, since a disk may have been plugged in. */
export function escolhaDaPasta(): HTMLSelectElement {
  const lista = el('select', { class: 'escolha' }, ...opcoes());
  lista.addEventListener('change', () => {
    APP.pastaSaida = lista.value;
  });
  const mostradas = JSON.stringify(pastas);
  pergunta ??= perguntar();
  void pergunta.then(() => {
    // New options would close a list that the person has just opened.
    if (JSON.stringify(pastas) !== mostradas) lista.replaceChildren(...opcoes());
  });
  return lista;
}

async function perguntar(): Promise<void> {
  pastas = (await seResponder(pedir('GET /api/pastas-saida')))?.pastas ?? pastas;
  pergunta = null;
}

function opcoes(): HTMLOptionElement[] {
  const escolhida = APP.pastaSaida;
  // A disk that was unplugged is still where the next export goes, and the select must not name another place.
  const sumida = escolhida && pastas.every(({ caminho }) => caminho !== escolhida);
  return [...pastas, ...(sumida ? [{ nome: escolhida, caminho: escolhida }] : [])].map(({ nome, caminho }) =>
    el('option', { value: caminho, title: caminho, selected: caminho === escolhida }, T(nome)),
  );
}
