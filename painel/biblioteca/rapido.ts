// The quick screen's grid, where the videos to export are picked in order.

import type { ItemMidia } from '../../comum/api.ts';
import { apararSegundoClique } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { soMidias } from '../app/midias.ts';
import { elemento } from '../elementos.ts';
import { comNumero, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { miniatura, type Peca, pastaSemVideos, pecaDePasta, pintarGrade } from './grade.ts';

/**
 * The folder's cards and those of chosen files from elsewhere are handed to the grid together, and
 * the order numbers, the count and the export button then follow from `APP.escolhidos`.
 */
export function pintarMidiaRapida(): void {
  const grade = elemento('r-grade');
  const daPasta = APP.itens.map((item) =>
    item.tipo === 'pasta' ? pecaDePasta(item, 'cartao') : cartao(item),
  );
  // An empty folder still gets its notice when chosen files from other folders stand before it.
  const pecas = [...deOutrasPastas(), ...(daPasta.length > 0 ? daPasta : [pastaSemVideos()])];
  pintarGrade(grade, pecas, elemento('r-subir'));
  // A number depends on the whole selection: taking out the first of three turns 2 and 3 into 1
  // and 2 on cards that nobody clicked.
  for (const feito of grade.querySelectorAll<HTMLElement>('[data-id]')) marcarOrdem(feito);
  elemento('r-conta').textContent = contagem(APP.escolhidos.length, soMidias(APP.itens).length);
  atualizarBotaoExportar();
}

export function atualizarBotaoExportar(): void {
  const n = APP.escolhidos.length;
  elemento('r-exportar').textContent = n > 1 ? `${T('Exportar')} ${n}` : T('Exportar');
  // The flag may be unset, which counts as not preparing.
  elemento('r-exportar').disabled = n === 0 || APP.preparandoRapido === true;
  elemento('r-motivo').textContent = n === 0 ? T('escolha pelo menos um vídeo ao lado') : '';
}

/** A file that was brought to this screen is meant for its film. */
export function escolherImportada(caminho: string): void {
  // A path that is already chosen keeps its place in the order.
  if (!APP.escolhidos.includes(caminho)) APP.escolhidos = [...APP.escolhidos, caminho];
}

export function semImagem(nome: string): string {
  return Tf('"{nome}" não tem imagem — escolha só vídeos e fotos', { nome });
}

/** They go into the film, too, and can only be taken out where they are seen. */
function deOutrasPastas(): Peca[] {
  // Compared by path, so a chosen file that the open folder lists gets one card, not two.
  const listados = new Set(APP.itens.map(({ caminho }) => caminho));
  return APP.escolhidos
    .filter((caminho) => !listados.has(caminho))
    .map((caminho) => cartao({ caminho, nome: nomeDoArquivo(caminho) }));
}

function cartao(item: Pick<ItemMidia, 'nome' | 'caminho'>): Peca {
  const { nome, caminho } = item;
  const fazer = (): HTMLElement => {
    const feito = el(
      'button',
      { type: 'button', class: 'cartao', title: nome, 'data-id': caminho },
      miniatura(caminho),
      el('span', { class: 'nome' }, nome),
    );
    feito.addEventListener('click', (clique) => {
      alternar(caminho);
      // The next card has taken the place of one that is gone.
      if (!feito.isConnected) apararSegundoClique(clique);
    });
    return feito;
  };
  // An item built from a path alone has no `sondando`, so cards from other folders give false
  // here.
  return { id: caminho, mostra: 'sondando' in item, fazer };
}

function alternar(caminho: string): void {
  // With a and b chosen, a click on a finds a shorter list and leaves b. A second click finds the
  // same length and appends, giving b, a: a file chosen again goes last.
  const outros = APP.escolhidos.filter((escolhido) => escolhido !== caminho);
  APP.escolhidos = outros.length < APP.escolhidos.length ? outros : [...outros, caminho];
  pintarMidiaRapida();
}

function marcarOrdem(feito: HTMLElement): void {
  // `indexOf` gives -1 for a file that isn't chosen, so 0 means unmarked and the first choice is
  // 1.
  const ordem = APP.escolhidos.indexOf(feito.dataset.id ?? '') + 1;
  feito.classList.toggle('sel', ordem > 0);
  feito.setAttribute('aria-pressed', String(ordem > 0));
  // The old number goes first, since the same card can be marked again after a later click.
  feito.querySelector('.ordem')?.remove();
  if (ordem > 0) feito.querySelector('.mini')?.append(el('b', { class: 'ordem' }, ordem));
}

function contagem(escolhidos: number, naPasta: number): string {
  if (escolhidos > 0)
    return comNumero(escolhidos, escolhidos === 1 ? T('vídeo escolhido') : T('vídeos escolhidos'));
  return naPasta > 0 ? comNumero(naPasta, T('nesta pasta')) : '';
}
