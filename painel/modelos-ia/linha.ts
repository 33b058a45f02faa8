// A function of the list: the model that serves it, and what can be done about it on this machine.

import type { EstadoDeModelo, ModeloDeIa } from '../../comum/api.ts';
import { limitar } from '../../comum/numeros.ts';
import { comDecimais, comFigura, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { el, type Filho } from '../kit/el.ts';
import { botao, dica } from '../kit/formulario.ts';

/** Each is over when its request has been answered; its button is disabled meanwhile. */
export type Acoes = Record<'baixar' | 'pausar' | 'remover', (modelo: ModeloDeIa) => Promise<unknown>>;

/**
 * Keyed by the model's `id`. One that isn't listed here gets the icon "ajustes" in
 * `linhaDoModelo`, so a new model still has a complete row.
 */
const ICONES: Readonly<Record<string, NomeDeIcone>> = {
  recorte: 'camadas',
  'legenda-rapida': 'legendas',
  'legenda-precisa': 'legendas',
  'legenda-maxima': 'legendas',
  ampliar: 'telacheia',
  'vozes-neurais': 'onda',
  'locucao-idiomas': 'audio',
  trilha: 'som',
};

/** What the last column shows in each state. */
const ACAO: Readonly<Record<EstadoDeModelo, (modelo: ModeloDeIa, acoes: Acoes) => Filho[]>> = {
  baixando: andamento,
  baixar: (modelo, { baixar }) => [ocupavel(T('Baixar'), () => baixar(modelo), true)],
  // Resuming is the same action as starting a download. The percentage beside it is fixed text, 0
  // where no progress is known.
  pausado: (modelo, { baixar }) => [
    ocupavel(T('Retomar'), () => baixar(modelo)),
    ` · ${modelo.progresso ?? 0}%`,
  ],
  pronto: (modelo, { remover }) => [
    el('span', { class: 'modelo-pronto' }, `✓ ${T('Pronto')}`),
    modelo.removivel && botaoDeApagar(() => remover(modelo)),
  ],
  sistema: () => [T('já no sistema')],
  embutido: () => [T('vem no aplicativo')],
  ausente: ({ motivo }) => [el('span', { title: motivo && comFigura(motivo) }, T('falta instalar'))],
  indisponivel: ({ motivo }) => [el('span', { title: motivo && comFigura(motivo) }, T('indisponível'))],
};

/**
 * `pintar.ts` finds a row again by its class and `data-id`, to move the progress bar and to give
 * back the focus, so both have to stay on this element.
 */
export function linhaDoModelo(modelo: ModeloDeIa, acoes: Acoes): HTMLElement {
  const { id, licenca, estado } = modelo;
  const detalhes = [T(modelo.modelo), licenca === 'sistema' ? T('do sistema') : licenca];
  const falta = oQueFalta(modelo);
  return el(
    'li',
    { class: 'modelo', 'data-id': id, 'data-estado': estado },
    ic(ICONES[id] ?? 'ajustes', 20),
    el('div', {}, el('b', {}, T(modelo.funcao)), el('small', {}, detalhes.filter(Boolean).join(' · '))),
    el('span', { class: 'modelo-tamanho' }, tamanho(modelo.mb)),
    el('div', { class: 'modelo-acao' }, ...ACAO[estado](modelo, acoes)),
    falta && dica(falta),
  );
}

/** Empty where the size isn't known. A thousand megabytes make a gigabyte, as for those who publish models. */
export function tamanho(mb: number | undefined): string {
  // Only a missing size is empty: 0 gives "0 MB", 999 gives "999 MB", and 1540 becomes 1.5 in GB.
  if (mb === undefined) return '';
  return mb < 1000 ? `${mb} MB` : `${comDecimais((mb / 1000).toFixed(1))} GB`;
}

/** For a line whose model is being downloaded; any other stays as it is. */
export function mostrarProgresso(linha: Element | null, progresso: number): void {
  const barra = linha?.querySelector<HTMLElement>('.progresso');
  if (!barra) return;
  // A value outside the range would break the bar and its label: 104 is shown as 100, -3 as 0.
  const porcento = limitar(progresso, 0, 100);
  barra.ariaValueNow = String(porcento);
  barra.querySelector('i')!.style.width = `${porcento}%`;
  // The text goes into the element right behind the bar, so `andamento` must keep the two next to
  // each other.
  barra.nextElementSibling!.textContent = `${porcento}% · `;
}

/**
 * Instructions for installing are shown in any state, behind the reason if there is one. Without
 * them a reason appears below the row only for "indisponivel"; for "ausente" it stays in the
 * tooltip of the last column.
 */
function oQueFalta({ estado, motivo, instalar }: ModeloDeIa): string {
  if (instalar) return [motivo && comFigura(motivo), T(instalar)].filter(Boolean).join(' — ');
  return estado === 'indisponivel' && motivo ? comFigura(motivo) : '';
}

function andamento(modelo: ModeloDeIa, { pausar }: Acoes): Filho[] {
  const barra = el('div', {
    class: 'progresso',
    role: 'progressbar',
    'aria-label': `${T('baixando')} ${T(modelo.funcao)}`,
    'aria-valuemin': 0,
    'aria-valuemax': 100,
  });
  barra.append(el('i'));
  const parar = ocupavel(T('Pausar'), () => pausar(modelo));
  parar.className = 'modelo-pausar';
  const partes = [barra, el('span', { class: 'mono' }), parar];
  // `mostrarProgresso` searches inside a parent and steps to the bar's sibling, so the parts need
  // a common parent before the row exists. This `div` serves only for that: the parts are returned
  // and move into the row's own cell.
  const acao = el('div', {}, ...partes);
  mostrarProgresso(acao, modelo.progresso ?? 0);
  return partes;
}

function botaoDeApagar(apagar: () => Promise<unknown>): HTMLButtonElement {
  const botao = ocupavel('×', apagar);
  botao.className = 'ib';
  botao.title = T('apagar o modelo e liberar o espaço');
  botao.ariaLabel = botao.title;
  return botao;
}

function ocupavel(rotulo: string, acao: () => Promise<unknown>, acento = false): HTMLButtonElement {
  const novo = botao(
    rotulo,
    async () => {
      novo.disabled = true;
      await acao();
      // Needed where the row isn't painted again, as when the person declines to remove a model:
      // the same button must then work once more.
      novo.disabled = false;
    },
    { acento },
  );
  return novo;
}
