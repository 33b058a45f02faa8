// The library's choosers, buttons and search field, on both screens.

import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { alvoEm } from '../kit/el.ts';
import { buscarMidiaNaFala } from './fala.ts';
import { importarPeloBotao } from './importar.ts';
import { abrirPasta, ESCOLHAS_DE_PASTA, seguirListagens, subirPasta } from './pastas.ts';
import { pintarMidia } from './pintar.ts';

/**
 * Call it once, when the page's elements exist: each call adds its listeners again, and a doubled
 * one would act twice on a click.
 */
export function ligarBiblioteca(): void {
  seguirListagens(pintarMidia);
  for (const escolha of ESCOLHAS_DE_PASTA.map((id) => elemento(id)))
    escolha.addEventListener('change', () => void abrirPasta(escolha.value));
  for (const id of ['r-subir', 'e-subir'] as const) elemento(id).addEventListener('click', subirPasta);
  for (const id of ['r-importar', 'e-importar'] as const)
    elemento(id).addEventListener('click', importarPeloBotao);

  elemento('seg-midia').addEventListener('click', (e) => {
    const vista = alvoEm(e, '[data-v]')?.dataset.v;
    // A click between the buttons finds no `data-v` and changes nothing.
    if (vista !== 'pastas' && vista !== 'projeto') return;
    APP.midiaVista = vista;
    // Without this list, painting the project's view asks for the imported files again, so each
    // click on that view refreshes them.
    if (vista === 'projeto') delete APP.entradaItens;
    pintarMidia();
  });

  const busca = elemento('e-busca');
  busca.addEventListener('input', () => {
    APP.midiaBusca = busca.value;
    // Hits belong to the text they were searched for. Dropping them also stops a search still
    // counting unheard files from showing its results again.
    delete APP.achadosFala;
    pintarMidia();
  });
  busca.addEventListener('keydown', (e) => {
    // While a word is being composed, Enter only confirms it.
    if (e.key === 'Enter' && !e.isComposing) void buscarMidiaNaFala(busca.value);
  });
}
