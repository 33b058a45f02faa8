// Connects the text screen to the person: its buttons, the pointer on the words, and the search field.

import { ondeToca } from '../../comum/clipes.ts';
import { acharPalavras } from '../../comum/palavras.ts';
import { APP } from '../app/estado.ts';
import { acaoDe } from '../app/funcoes.ts';
import { elemento } from '../elementos.ts';
import { alvoEm } from '../kit/el.ts';
import { reposicionar } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { falaEscolhida, TX } from './estado.ts';
import { marcarPalavras, mostrarPalavra } from './palavras.ts';
import { alternarPalavras, restaurarTudo, riscarPorRegra } from './riscar.ts';
import { pintarAchados } from './tela.ts';
import { transcreverClipe } from './transcrever.ts';

const ESPERA_DA_BUSCA_MS = 220;

/** Once, at start-up. */
export function ligarTelaTexto(): void {
  elemento('tx-transcrever').addEventListener('click', transcreverClipe);
  elemento('tx-silencios').addEventListener('click', () => riscarPorRegra('silencio'));
  elemento('tx-hesitacoes').addEventListener('click', () => riscarPorRegra('hesitacao'));
  elemento('tx-restaurar').addEventListener('click', restaurarTudo);
  elemento('tx-vocabulario').addEventListener('click', () => acaoDe('vocabulario')?.());
  ligarPalavras(elemento('tx-fala'));
  ligarBusca(elemento('tx-busca'));
}

/** Delete and Enter then belong to the words, and not to what is selected on the hidden timeline. */
export function temPalavrasSelecionadas(): boolean {
  return APP.modo === 'texto' && TX.selecao !== null;
}

export function selecionarTodasAsPalavras(): void {
  if (TX.palavras.length) selecionarPalavras(0, TX.palavras.length - 1);
}

function ligarPalavras(fala: HTMLElement): void {
  let apertada: number | null = null;
  fala.addEventListener('mousedown', (e) => {
    const i = palavraEm(e);
    if (i === null || e.button !== 0) return;
    // This keeps the browser from selecting text, but also from moving the focus: left in the search field,
    // the focus would take the Delete that is meant for the words.
    e.preventDefault();
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    apertada = i;
    selecionarPalavras(i, i);
    irParaPalavra(i);
  });
  fala.addEventListener('mouseover', (e) => {
    const i = palavraEm(e);
    if (i !== null && apertada !== null && e.buttons) selecionarPalavras(apertada, i);
  });
  window.addEventListener('mouseup', () => {
    apertada = null;
  });
  fala.addEventListener('dblclick', (e) => {
    const i = palavraEm(e);
    if (i !== null) alternarPalavras(i, i);
  });
}

function palavraEm(e: Event): number | null {
  const palavra = alvoEm(e, '.palavra');
  return palavra && Number(palavra.dataset.i);
}

function selecionarPalavras(uma: number, outra: number): void {
  TX.selecao = { de: Math.min(uma, outra), ate: Math.max(uma, outra) };
  marcarPalavras();
}

function irParaPalavra(i: number): void {
  const fala = falaEscolhida();
  const palavra = fala?.palavras[i];
  const t = palavra && ondeToca(fala.clipes, { inicio: palavra.de, fim: palavra.ate });
  if (t !== undefined) reposicionar(cursor(t));
}

function ligarBusca(campo: HTMLInputElement): void {
  let espera: number | undefined;
  const buscar = (): void => {
    window.clearTimeout(espera);
    espera = undefined;
    buscarNaFala(campo.value);
  };
  campo.addEventListener('input', () => {
    window.clearTimeout(espera);
    espera = window.setTimeout(buscar, ESPERA_DA_BUSCA_MS);
  });
  campo.addEventListener('keydown', (e) => {
    if (e.key !== 'Enter' || e.isComposing) return;
    // Hits that are missing, or belong to an earlier text of the field, are nothing to step through.
    if (espera !== undefined || !TX.achados) buscar();
    else irAoAchado(TX.achadoAtual + 1);
    const achado = TX.achados?.[TX.achadoAtual];
    if (achado) mostrarPalavra(achado.inicio);
  });
}

function buscarNaFala(termo: string): void {
  TX.achados = termo.trim() ? acharPalavras(TX.palavras, termo) : null;
  marcarPalavras();
  pintarAchados();
  irAoAchado(0);
}

function irAoAchado(qual: number): void {
  if (!TX.achados?.length) return;
  TX.achadoAtual = qual % TX.achados.length;
  irParaPalavra(TX.achados[TX.achadoAtual]!.inicio);
}
