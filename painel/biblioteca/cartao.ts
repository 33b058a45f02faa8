// A file's card in the studio's library, and the marks that reach it later: its length, its light preview,
// and why it has no picture. None of them holds the card up, and a failed request only leaves its mark out.

import { medirMidia } from '../app/midias.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { usarMidia } from '../trilhas/adicionar.ts';
import { miniatura, type Peca } from './grade.ts';

export type Selo = { texto: string; classe?: string };

export type Ficha = {
  caminho: string;
  nome: string;
  /** 0 when it isn't known. */
  duracao: number;
  detalhe?: string;
  selo?: Selo;
};

export function cartaoDeMidia(ficha: Ficha): Peca {
  return { id: ficha.caminho, mostra: ficha, fazer: () => fazerCartao(ficha) };
}

export function completarDuracoes(cartoes: readonly HTMLElement[]): void {
  for (const cartao of cartoes.filter((um) => !um.querySelector('.tempo')))
    void medirMidia(caminhoDe(cartao)).then(({ duracao = 0 }) => marcarDuracao(cartao, duracao));
}

export function marcarProxiesProntos(cartoes: readonly HTMLElement[]): void {
  for (const cartao of cartoes.filter((um) => !um.querySelector('.selo.leve'))) void marcarProxy(cartao);
}

/** A picture proves nothing: the engine keeps a thumbnail longer than the disk may keep its file. */
export function marcarSumidos(cartoes: readonly HTMLElement[]): void {
  for (const cartao of cartoes.filter((um) => !um.classList.contains('falta'))) void conferirSeExiste(cartao);
}

function fazerCartao({ caminho, nome, duracao, detalhe, selo }: Ficha): HTMLElement {
  const cartao = el(
    'button',
    {
      type: 'button',
      class: 'item mid',
      draggable: 'true',
      'data-caminho': caminho,
      title: `${nome} — ${T('arraste para a linha do tempo')}`,
      'aria-label': nome,
      // Whoever opens files by a double click wants this one once.
      onclick: (e) => e.detail < 2 && void usarMidia(caminho),
    },
    miniatura(caminho, () => void explicarFalta(cartao)),
    el('span', { class: 'nome' }, nome),
    el('span', { class: 'det' }, selo && fazerSelo(selo), detalhe),
  );
  marcarDuracao(cartao, duracao);
  return cartao;
}

function marcarDuracao(cartao: HTMLElement, duracao: number): void {
  if (duracao <= 0 || cartao.querySelector('.tempo')) return;
  cartao.querySelector('.mini')?.append(el('span', { class: 'tempo' }, mmss(duracao)));
  cartao.ariaLabel = `${cartao.ariaLabel} · ${mmss(duracao)}`;
}

async function marcarProxy(cartao: HTMLElement): Promise<void> {
  const proxy = await seResponder(pedir('GET /api/proxy-estado', { f: caminhoDe(cartao) }));
  if (proxy?.pronto && !cartao.querySelector('.selo.leve'))
    porSelo(cartao, { texto: T('prévia leve pronta'), classe: 'leve' });
}

async function explicarFalta(cartao: HTMLElement): Promise<void> {
  if (await conferirSeExiste(cartao)) {
    porSelo(cartao, { texto: T('sem miniatura') });
    cartao.title = T('o motor não conseguiu gerar a miniatura — o arquivo pode estar corrompido');
  }
}

/** Marks the card of a file that is gone. */
async function conferirSeExiste(cartao: HTMLElement): Promise<boolean> {
  const existe = (await seResponder(pedir('GET /api/existe', { f: caminhoDe(cartao) })))?.existe ?? true;
  if (!existe && !cartao.classList.contains('falta')) {
    porSelo(cartao, { texto: `⚠ ${T('arquivo não encontrado')}`, classe: 'alerta' });
    cartao.title = T('o arquivo não está mais neste caminho');
    cartao.classList.add('falta');
  }
  return existe;
}

function porSelo(cartao: HTMLElement, selo: Selo): void {
  cartao.querySelector('.det')?.prepend(fazerSelo(selo));
}

function fazerSelo({ texto, classe }: Selo): HTMLElement {
  return el('span', { class: classes('selo', classe) }, texto);
}

function caminhoDe(cartao: HTMLElement): string {
  return cartao.dataset.caminho ?? '';
}
