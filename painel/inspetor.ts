// The studio's right-hand column. It keeps nothing between two paints: each builds it again from the
// project and the selection.

import { type AbaDir, APP } from './app/estado.ts';
import { itemSelecionado } from './app/projeto.ts';
import { pintarFerramentas } from './cromo/ferramentas.ts';
import { elemento } from './elementos.ts';
import { atualizar } from './galerias.ts';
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

let quadroPedido = 0;

export function pintarInspetor(): void {
  pintarFerramentas();
  pintarAbasDir();
  atualizar();
  pintarPainel();
}

/** The rows of a clip with keys show its values at the needle. They follow the needle at most once a frame. */
export function acompanharAgulha(): void {
  cancelAnimationFrame(quadroPedido);
  quadroPedido = requestAnimationFrame(() => {
    const achado = itemSelecionado();
    const temChaves = achado?.tipo === 'clipe' && achado.item?.chaves?.length;
    if (temChaves && (APP.abaDir === 'clipe' || APP.abaDir === 'chaves')) pintarPainel();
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
  if (APP.abaDir === 'saida') return inspetorSaida();
  const achado = itemSelecionado();
  const cartelaAberta = achado?.tipo === 'texto' && achado.item && !APP.escolhidaNaLista;
  if (APP.abaDir === 'texto' && !cartelaAberta) return inspetorLegendas();
  if (!achado?.item) return [guia()];
  if (achado.tipo === 'texto') return inspetorTexto(achado.trilha, achado.item);
  const secoes = PAINEIS_DO_CLIPE[APP.abaDir]?.({ trilha: achado.trilha, c: achado.item }) ?? [];
  return [cabecalho(nomeDoArquivo(achado.item.caminho)), ...secoes];
}

function cabecalho(nome: string): HTMLElement {
  return el('h2', { class: 'insp-nome', title: nome }, nome);
}
