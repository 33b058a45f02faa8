// Paints the pane and follows the downloads that are running, for as long as the pane is in the document.

import type { ModeloDeIa, ModelosDeIa } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { ouAvisar, pedir, recusou, seResponder } from '../app/motor.ts';
import { motivoDoDesfecho, seguirTarefa } from '../app/tarefas.ts';
import { comFigura, T, Tf } from '../i18n.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';
import { dica } from '../kit/formulario.ts';
import { repintar } from '../kit/repintar.ts';
import { QTEMA } from '../tema-video.ts';
import { QVEO } from '../veo.ts';
import { type Acoes, linhaDoModelo, mostrarProgresso, tamanho } from './linha.ts';

type Estado = {
  /** The pane. */
  alvo: HTMLElement | null;
  /** The tasks of the downloads that are being followed, by the id of the row. */
  tarefas: Map<string, string>;
};

const INTERVALO = 700;

export const ESTADO: Estado = { alvo: null, tarefas: new Map() };

const ACOES: Acoes = { baixar, pausar, remover };

/** The outside services whose settings stand below the list. */
const SERVICOS = [QVEO, QTEMA];

/**
 * Paints the whole pane. Without an element only the list of the last one is painted again: what the person
 * is typing into the sections below it stays.
 */
export async function pintar(alvo?: HTMLElement): Promise<void> {
  ESTADO.alvo = alvo ?? ESTADO.alvo;
  const painel = ESTADO.alvo;
  if (!painel?.isConnected) return;
  const modelos = await seResponder(pedir('GET /api/modelos-ia'));
  if (!painel.isConnected) return;
  if (!modelos) {
    painel.replaceChildren(dica(T('o motor do Quobrin não respondeu — feche e abra o aplicativo')));
    return;
  }
  const antiga = painel.querySelector<HTMLElement>('.modelos');
  if (!alvo && antiga) repintar(antiga, ...partesDaLista(modelos));
  else {
    painel.replaceChildren(el('section', { class: 'grupo modelos' }, ...partesDaLista(modelos)));
    for (const { pintarConfig } of SERVICOS) {
      const secao = el('div', { class: 'grupo' });
      painel.append(secao);
      void pintarConfig(secao);
    }
  }
  for (const { id, tarefa } of modelos.itens) if (tarefa) void seguir(id, tarefa);
}

function partesDaLista({ itens, usadosMb, livreMb }: ModelosDeIa): HTMLElement[] {
  const livre = livreMb === null ? '' : ` ${Tf('{livre} livres neste disco.', { livre: tamanho(livreMb) })}`;
  const rodape = dica(
    T(
      'Os modelos de legenda são conferidos pelo SHA-256 antes de serem usados. Nada é baixado sem você tocar.',
    ),
  );
  rodape.prepend(ic('cadeado', 14));
  return [
    el(
      'header',
      {},
      el('h3', {}, T('Modelos de IA')),
      usadosMb > 0 && el('span', { class: 'selo' }, Tf('usando {n}', { n: tamanho(usadosMb) })),
    ),
    el('p', {}, `${T('Baixados uma vez, usados sem internet.')}${livre}`),
    el('ul', {}, ...itens.map((modelo) => linhaDoModelo(comDownload(modelo), ACOES))),
    rodape,
  ];
}

/** A download that failed at once is over for the engine, but the person has yet to hear of it. */
function comDownload(modelo: ModeloDeIa): ModeloDeIa {
  const seguido = ESTADO.tarefas.has(modelo.id) && modelo.estado !== 'pronto';
  return seguido ? { ...modelo, estado: 'baixando' } : modelo;
}

async function baixar({ id }: ModeloDeIa): Promise<void> {
  const resposta = await pedir('POST /api/modelos-ia/baixar', { id }).catch(() => null);
  if (!resposta || recusou(resposta)) return aviso(resposta?.erro || T('o download não começou'), 'erro');
  void seguir(id, resposta.id);
  await pintar();
  focar(id);
}

/** The row changes when its task is seen to have ended. */
function pausar({ id }: ModeloDeIa): Promise<unknown> {
  return seResponder(pedir('POST /api/modelos-ia/pausar', { id }));
}

async function remover({ id, modelo, mb }: ModeloDeIa): Promise<void> {
  const pergunta = Tf('Apagar o modelo {nome} ({mb})? A função volta a pedir o download.', {
    nome: modelo,
    mb: tamanho(mb),
  });
  if (!window.confirm(pergunta)) return;
  const resposta = await ouAvisar(pedir('POST /api/modelos-ia/remover', { id }));
  if (resposta) estado(Tf('{mb} liberados', { mb: tamanho(resposta.liberadoMb) }), 'ok');
  await pintar();
  focar(id);
}

async function seguir(id: string, tarefa: string): Promise<void> {
  if (ESTADO.tarefas.has(id)) return;
  ESTADO.tarefas.set(id, tarefa);
  const desfecho = await seguirTarefa(tarefa, {
    intervalo: INTERVALO,
    falhas: Number.POSITIVE_INFINITY,
    enquanto: () => Boolean(ESTADO.alvo?.isConnected),
    aoAndar: ({ progresso }) => mostrarProgresso(linhaDe(id), progresso),
  });
  ESTADO.tarefas.delete(id);
  if (desfecho.fim === 'demorou') return;
  if (desfecho.fim === 'falhou') aviso(comFigura(motivoDoDesfecho(desfecho)), 'erro');
  if (desfecho.fim === 'pronto') estado(T('modelo baixado e conferido'), 'ok');
  const tinhaFoco = linhaDe(id)?.contains(document.activeElement);
  await pintar();
  if (tinhaFoco) focar(id);
}

/** The button that had the focus has made way for another. */
function focar(id: string): void {
  linhaDe(id)?.querySelector('button')?.focus({ preventScroll: true });
}

function linhaDe(id: string): HTMLElement | null {
  return ESTADO.alvo?.querySelector<HTMLElement>(`.modelo[data-id="${id}"]`) ?? null;
}
