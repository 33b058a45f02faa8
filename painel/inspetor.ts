// The studio's right-hand column. It keeps nothing between two paints: each builds it again from the
// project and the selection.

import type { Clipe } from '../comum/projeto.ts';
import { type AbaDir, APP } from './app/estado.ts';
import { itemSelecionado } from './app/projeto.ts';
import { selecionados } from './app/selecao.ts';
import { pintarFerramentas } from './cromo/ferramentas.ts';
import { elemento } from './elementos.ts';
import { atualizar } from './galerias.ts';
import { Tf } from './i18n.ts';
import { pintarAbasDir } from './inspetor/abas.ts';
import { inspetorAudioDoClipe } from './inspetor/audio.ts';
import { inspetorTexto } from './inspetor/cartela.ts';
import { inspetorChaves } from './inspetor/chaves.ts';
import { inspetorClipe } from './inspetor/clipe.ts';
import { inspetorCor } from './inspetor/cor.ts';
import type { ClipeAberto } from './inspetor/edicao.ts';
import { painelEmUso } from './inspetor/em-uso.ts';
import { guia } from './inspetor/guia.ts';
import { inspetorLegendas } from './inspetor/legendas.ts';
import { inspetorRecorte } from './inspetor/recorte.ts';
import { inspetorSaida } from './inspetor/saida.ts';
import { conferirVisita } from './inspetor/texto-da-cartela.ts';
import { el } from './kit/el.ts';
import { nomeDoArquivo } from './kit/formatar.ts';
import { quandoSolta, repintar } from './kit/repintar.ts';
import { clipeEmFoco, type Precisa, quemMuda } from './previa.ts';

export { bloco } from './inspetor/bloco.ts';
export { botaoGaleria } from './inspetor/galeria.ts';
export { campoDaCartela } from './inspetor/texto-da-cartela.ts';

/** What each tab shows of a clip, under the name of its file. */
const PAINEIS_DO_CLIPE: Partial<Record<AbaDir, (aberto: ClipeAberto) => HTMLElement[]>> = {
  clipe: inspetorClipe,
  cor: inspetorCor,
  audio: inspetorAudioDoClipe,
  recorte: inspetorRecorte,
  chaves: inspetorChaves,
};

/** What the tab's controls need of a clip, where that isn't a picture. */
const PRECISA: Partial<Record<AbaDir, Precisa>> = { clipe: 'tempo', audio: 'som' };

let quadroPedido = 0;
/** The clip whose panel was painted last, and how many were selected then. */
let mostrado: { c: Clipe | undefined; n: number } | undefined;

export function pintarInspetor(): void {
  pintarFerramentas();
  pintarAbasDir();
  atualizar();
  pintarPainel();
}

/**
 * The clip that a panel shows may be the one that is seen, and the rows of one with keys show its values at the needle. They
 * follow the needle, and a selection that is being drawn, at most once a frame.
 */
export function acompanharAgulha(): void {
  cancelAnimationFrame(quadroPedido);
  quadroPedido = requestAnimationFrame(() => {
    const c = clipeAberto()?.c;
    const comChaves = c?.chaves?.length && (APP.abaDir === 'clipe' || APP.abaDir === 'chaves');
    if (c !== mostrado?.c || selecionados().length !== mostrado?.n) pintarInspetor();
    else if (comChaves) pintarPainel();
  });
}

function pintarPainel(): void {
  const inspetor = elemento('inspetor');
  quandoSolta(inspetor, () => {
    if (painelEmUso()) return;
    repintar(inspetor, ...painel());
    conferirVisita();
  });
}

function painel(): HTMLElement[] {
  const aberto = clipeAberto();
  mostrado = { c: aberto?.c, n: selecionados().length };
  if (APP.abaDir === 'saida') return inspetorSaida();
  const achado = itemSelecionado();
  const cartela = achado?.tipo === 'texto' && achado.item;
  if (APP.abaDir === 'texto' && (!cartela || APP.escolhidaNaLista)) return inspetorLegendas();
  if (cartela) return inspetorTexto(achado.trilha, cartela);
  if (!aberto) return [guia()];
  const secoes = PAINEIS_DO_CLIPE[APP.abaDir]?.(aberto) ?? [];
  return [cabecalho(aberto), ...secoes];
}

/** Null while no clip is selected, and where none has what the tab's controls change. */
function clipeAberto(): ClipeAberto | null {
  const deClipe = PAINEIS_DO_CLIPE[APP.abaDir] && selecionados().length > 0;
  return deClipe ? clipeEmFoco(precisaDaAba()) : null;
}

function precisaDaAba(): Precisa {
  return PRECISA[APP.abaDir] ?? 'imagem';
}

/** The clip whose values are shown, and how many change with it. */
function cabecalho(aberto: ClipeAberto): HTMLElement {
  const n = quemMuda(precisaDaAba(), aberto).length;
  const nome = nomeDoArquivo(aberto.c.caminho);
  const texto = n > 1 ? `${nome} · ${Tf('{n} clipes', { n })}` : nome;
  return el('h2', { class: 'insp-nome', title: texto }, texto);
}
