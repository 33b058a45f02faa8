// The studio's media tab in its two views: a folder of the disk, or the files of the project.

import type { ItemMidia } from '../../comum/api.ts';
import { APP } from '../app/estado.ts';
import { infoDe } from '../app/midias.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import {
  cartaoDeMidia,
  completarDuracoes,
  type Ficha,
  marcarProxiesProntos,
  marcarSumidos,
  type Selo,
} from './cartao.ts';
import { pecasDaFala } from './fala.ts';
import { type Peca, pastaSemVideos, pecaDePasta, pecaVazia, pintarGrade } from './grade.ts';
import { carregarEntrada } from './pastas.ts';
import { type ArquivoDoProjeto, juntarPiscina } from './piscina.ts';

/**
 * The value of `usosNoProjeto` at the last paint of the project's view, against which
 * `acompanharUsos` compares.
 */
let usosPintados = '';

export function pintarMidiaEstudio(): void {
  const doProjeto = APP.midiaVista === 'projeto';
  const lista = elemento('lista-esq');
  elemento('e-pastas').hidden = doProjeto;
  elemento('e-subir').hidden = doProjeto;
  for (const botao of elemento('seg-midia').querySelectorAll('button'))
    botao.classList.toggle('on', botao.dataset.v === APP.midiaVista);
  const pecas = doProjeto ? pecasDoProjeto() : pecasDaPasta();
  pintarGrade(lista, [...pecas, ...pecasDaFala(APP.midiaBusca)], elemento('e-subir'));

  // A folder's listing brings the lengths by itself.
  if (!doProjeto) return;
  // Read after the paint, since the grid keeps some old cards and makes others. Folders and the
  // speech block carry no `data-caminho` and stay out.
  const cartoes = [...lista.querySelectorAll<HTMLElement>('[data-caminho]')];
  // Stored before the marks are asked for, so that edits which leave the uses alone don't cause
  // those requests again.
  usosPintados = usosNoProjeto();
  marcarSumidos(cartoes);
  marcarProxiesProntos(cartoes);
  completarDuracoes(cartoes);
}

/** After every edit, of which few change the files in use; a paint asks the engine about each card. */
export function acompanharUsos(): void {
  if (APP.abaEsq === 'midia' && APP.midiaVista === 'projeto' && usosNoProjeto() !== usosPintados)
    pintarMidiaEstudio();
}

/** Null until the imported files have been listed, which this sets going. */
function piscinaDoProjeto(): ArquivoDoProjeto[] | null {
  if (!APP.entradaItens) void carregarEntrada();
  return APP.entradaItens ? juntarPiscina(APP.projeto.trilhas, APP.entradaItens, infoDe) : null;
}

function usosNoProjeto(): string {
  // Sorted, so that moving clips about gives the same text. Repeats stay, because the badge shows
  // the count: two clips of a and one of b give a, a, b, and removing one a calls for a new paint.
  const caminhos = APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho));
  return caminhos.sort().join('\n');
}

function pecasDaPasta(): Peca[] {
  const pecas = APP.itens
    .filter(atendeABusca)
    .map((item) => (item.tipo === 'pasta' ? pecaDePasta(item, 'item mid') : cartaoDeMidia(fichaDe(item))));
  return pecas.length > 0 ? pecas : [pastaSemVideos()];
}

function pecasDoProjeto(): Peca[] {
  const piscina = piscinaDoProjeto();
  // Null means that the list is still on its way, which differs from a list that came back empty.
  if (!piscina) return [pecaVazia('lendo', T('lendo o que foi importado…'))];
  if (piscina.length === 0) {
    const dica = el('p', {}, T('Importe um arquivo ou arraste da vista Pastas.'));
    return [pecaVazia('sem-arquivos', el('h3', {}, T('Nada no projeto ainda.')), dica)];
  }
  // The count of uses reaches the card only as its badge. The badge is part of what the grid
  // compares, so a changed count makes the card anew.
  return piscina
    .filter(atendeABusca)
    .map(({ usos, ...arquivo }) => cartaoDeMidia({ ...arquivo, selo: seloDeUso(usos) }));
}

function atendeABusca({ nome }: { nome: string }): boolean {
  // A Mac's disk keeps accents apart from their letters; the keyboard doesn't.
  const comparavel = (texto: string): string => texto.normalize().toLowerCase();
  // An empty search lets everything through, because every text includes the empty one.
  return comparavel(nome).includes(comparavel(APP.midiaBusca.trim()));
}

function fichaDe(item: ItemMidia): Ficha {
  const { caminho, nome } = item;
  // This item has no measurements yet. A duration of 0 keeps the length mark off the card, and
  // once the measures arrive the changed details make a new card.
  if ('sondando' in item) return { caminho, nome, duracao: 0 };
  const imagem = ehSoAudio(caminho, item) ? T('áudio') : `${item.largura}×${item.altura}`;
  const som = item.canais > 1 ? T('estéreo') : T('mono');
  // With 0 channels the sound is left out, so "mono" isn't shown for a silent file: 1920 by 1080
  // with two channels gives "1920×1080 · estéreo", and without sound just "1920×1080".
  return { caminho, nome, duracao: item.duracao, detalhe: item.canais ? `${imagem} · ${som}` : imagem };
}

function seloDeUso(usos: number): Selo {
  if (usos === 0) return { texto: T('importado') };
  // The count appears from the second use on: one clip gives "na timeline", three give "na
  // timeline ×3".
  return { texto: usos > 1 ? `${T('na timeline')} ×${usos}` : T('na timeline'), classe: 'uso' };
}
