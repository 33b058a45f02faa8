// Dresses the studio for Simple mode: puts the rail, the entrance, the piece bar and the sheet in their places
// and keeps them up to date. Every edit is one of the editor's own operations.

import { APP } from '../app/estado.ts';
import { VISTAS } from '../app/vistas.ts';
import { elemento } from '../elementos.ts';
import { QGAL } from '../galerias.ts';
import { idiomaAtual } from '../i18n.ts';
import { devolverFoco, guardarFoco } from '../kit/foco.ts';
import { depoisDeMedir } from '../kit/quadros.ts';
import { escreverNoPainel } from '../legendas/cartelas.ts';
import { adicionarTitulo } from '../legendas/nova-cartela.ts';
import { SIMPLES } from '../simples.ts';
import { ajustar } from '../timeline.ts';
import { QTRECHO } from '../trecho.ts';
import { correr, temVideo } from './corridas.ts';
import { criarEntrada, pintarEntrada } from './entrada.ts';
import { acompanharCartela, escreverNaBarra } from './escrever.ts';
import { type Automatica, type IdDeFamilia, type IdDeFolha, IM } from './estado.ts';
import type { Comandos } from './familias.ts';
import { criarFolha, mostrarFolha, pintarCorpo } from './folha.ts';
import { previaMudou } from './folhas/previa.ts';
import { criarLateral, pintarLateral, posicionarLateral } from './lateral.ts';
import { pintarPecas } from './pecas.ts';
import { criarStatus } from './status.ts';

type Partes = Record<'lateral' | 'entrada' | 'folha', HTMLElement>;

const COMANDOS: Comandos = { abrirFolha, rodarAuto, repintarFolha, porTitulo };

let partes: Partes | undefined;
let pintado = { chave: '', idioma: '' };
/** The button that opened the sheet. It is rebuilt meanwhile, so its place is kept and not the button. */
let abridor = '';

export function ligar(ativo: boolean): void {
  const estava = IM.ativo;
  IM.ativo = ativo;
  document.body.classList.toggle('imersivo', ativo);
  elemento('im-pecas').hidden = !ativo;
  partes ??= montar();
  if (ativo) {
    pintar(true);
    depoisDeMedir(enquadrar);
  } else if (estava) {
    fecharFolha();
    IM.familia = null;
    QTRECHO.fechar();
    posicionar();
    // Only one gallery is alive at a time, and the sheet of captions may have taken the library's place.
    if (QGAL.ehGaleria(APP.abaEsq)) VISTAS.pintarAbaEsquerda();
  }
}

/**
 * Follows every redraw, the selection and the needle, so the rail is only painted when it changes: a rebuilt button would
 * lose the click.
 */
export function pintar(forcar = false): void {
  if (!IM.ativo || !partes) return;
  acompanharCartela();
  // The sheet changes the clip that it was painted for. What it marks as chosen may have changed too, by the wheel over the
  // picture, an undo or another project. The preview's sheet shows nothing of the project, and a film that plays there would
  // start over.
  if (IM.folha !== 'previa') repintarFolha();
  const comVideo = temVideo();
  const idioma = idiomaAtual();
  const { fazendo, familia, folha } = IM;
  const chave = [comVideo, fazendo, familia, folha, idioma, SIMPLES.recentes?.length ?? 0].join('|');
  if (!forcar && chave === pintado.chave) return;
  const traduzir = idioma !== pintado.idioma;
  pintado = { chave, idioma };
  pintarLateral(partes.lateral, comVideo, {
    tudo: fazerTudo,
    familia: alternarFamilia,
    mais: () => (IM.folha === 'mais' ? fecharFolha() : abrirFolha('mais')),
  });
  pintarPecas(COMANDOS);
  pintarEntrada(partes.entrada, comVideo);
  requestAnimationFrame(() => {
    // After the library has been repainted too, whose gallery would end the sheet's.
    if (traduzir && IM.folha) abrirFolha(IM.folha);
    posicionar();
  });
}

export function abrirFolha(qual: IdDeFolha): void {
  if (!IM.ativo || !partes) return;
  const botao = document.activeElement?.closest<HTMLElement>(':is(#im-lateral, #im-pecas) > button');
  if (botao) abridor = `#${botao.parentElement?.id} > [data-id="${botao.dataset.id}"]`;
  IM.folha = qual;
  mostrarFolha(partes.folha, qual, COMANDOS, fecharFolha);
  pintar();
  requestAnimationFrame(enquadrar);
}

export function fecharFolha(): void {
  if (!IM.folha || !partes) return;
  const foco = partes.folha.contains(document.activeElement) ? guardarFoco() : null;
  IM.folha = null;
  partes.folha.hidden = true;
  partes.folha.replaceChildren();
  if (!IM.ativo) return;
  pintar();
  const alvo = abridor ? document.querySelector<HTMLElement>(abridor) : null;
  if (foco && alvo) devolverFoco({ ...foco, alvo });
  requestAnimationFrame(enquadrar);
}

export function atualizarPrevia(): void {
  if (IM.folha === 'previa' && previaMudou()) repintarFolha();
}

export function rodarAuto(qual: Automatica): Promise<void> {
  return correr(qual, pintar);
}

export function fazerTudo(): Promise<void> {
  return correr('tudo', pintar);
}

export function porTitulo(): void {
  adicionarTitulo();
  escreverNaCartela();
}

/** In Simple mode the field for a card's words is only there while the text family is open. */
export function escreverNaCartela(): void {
  if (!IM.ativo) {
    escreverNoPainel();
    return;
  }
  IM.familia = 'texto';
  pintar();
  escreverNaBarra();
}

function repintarFolha(): void {
  if (IM.folha && partes) pintarCorpo(partes.folha, IM.folha, COMANDOS);
}

function alternarFamilia(qual: IdDeFamilia): void {
  IM.familia = IM.familia === qual ? null : qual;
  QTRECHO.fechar();
  pintar();
}

function montar(): Partes {
  const criadas = { lateral: criarLateral(), entrada: criarEntrada(), folha: criarFolha() };
  elemento('palco').append(criadas.lateral, criadas.entrada, criarStatus());
  elemento('tela-estudio').append(criadas.folha);
  new ResizeObserver(posicionar).observe(elemento('quadro'));
  window.addEventListener('resize', posicionar);
  window.addEventListener('keydown', fecharComEscape, { capture: true });
  return criadas;
}

/** Above the sheet there may be a dialog, the palette or the home screen, and the key is theirs. */
function fecharComEscape(e: KeyboardEvent): void {
  if (e.key !== 'Escape' || !IM.ativo || !IM.folha) return;
  const modais = [...document.querySelectorAll('[aria-modal="true"]')];
  if (modais.some((modal) => modal.checkVisibility())) return;
  e.preventDefault();
  fecharFolha();
}

/** The layout has changed: more or less room for the picture, or another screen. */
function enquadrar(): void {
  if (!IM.ativo) return;
  ajustar();
  posicionar();
}

function posicionar(): void {
  if (partes) posicionarLateral(partes.lateral);
}
