// What the record-video dialog shows after the choice: the countdown, the running take, and the finished one.

import type { TakeDeVideoPronto } from '../../../comum/api.ts';
import { fecharDialogo } from '../../app/dialogo.ts';
import { acaoDe } from '../../app/funcoes.ts';
import { chave, T, Tf } from '../../i18n.ts';
import { classes, el } from '../../kit/el.ts';
import { mb } from '../../kit/formatar.ts';
import { dica } from '../../kit/formulario.ts';
import { formatarTempo } from './regras.ts';

/** Rows of the function table. The first is the main one. */
const PROXIMOS = [
  { funcao: 'decupar', rotulo: chave('Decupar pela fala') },
  { funcao: 'legendar', rotulo: chave('Legendar') },
  { funcao: 'criar_capa', rotulo: chave('Criar capa') },
] as const;

/**
 * Comes back empty. As an assertive live region, it has a screen reader speak at once the text
 * that is put in later.
 */
export function areaDaContagem(): HTMLElement {
  return el('div', { id: 'grav-contagem', 'aria-live': 'assertive' });
}

/**
 * Time and size stay blank until the first `pintar`. `recebendo` is handed out beside the root
 * because nothing in here shows or hides it.
 */
export function areaDaGravacao() {
  const tempo = el('span', { id: 'grav-tempo', role: 'timer' });
  const tamanho = el('span', { id: 'grav-tamanho' });
  const recebendo = el('p', { class: 'dlg-estado' }, T('Recebendo o vídeo do celular e montando o arquivo…'));
  const raiz = el(
    'div',
    { id: 'grav-gravando' },
    el('div', { class: 'grav-relogio' }, el('i', { class: 'grav-ponto' }), tempo),
    tamanho,
    recebendo,
    dica(T('Parar coloca a gravação na timeline. Fechar esta janela também para e guarda — nada se perde.')),
  );
  function pintar(segundos: number, bytes: number): void {
    tempo.textContent = formatarTempo(segundos);
    tamanho.textContent = mb(bytes);
  }
  return { raiz, recebendo, pintar };
}

export function areaDoFeito() {
  const resumo = el('p', { id: 'grav-resumo', role: 'status' });
  const raiz = el(
    'div',
    { id: 'grav-feito' },
    resumo,
    el('h3', {}, T('Edição inteligente')),
    el('div', { class: 'grav-proximos' }, ...PROXIMOS.map(botaoDoProximo)),
  );
  // The frame rate is rounded, so 29.97 reads as 30. Without sound `{a}` becomes empty, and the
  // line ends after the fps.
  function pintar({ duracao, largura, altura, fps, temAudio }: TakeDeVideoPronto): void {
    resumo.textContent = Tf('Gravação de {t} na timeline · {w}×{h} · {f} fps{a}', {
      t: formatarTempo(duracao),
      w: largura,
      h: altura,
      f: Math.round(fps),
      a: temAudio ? ` · ${T('com áudio')}` : '',
    });
  }
  return { raiz, pintar };
}

/**
 * `ordem` is the index that `map` passes along, so only the first row gets the accent.
 */
function botaoDoProximo({ funcao, rotulo }: (typeof PROXIMOS)[number], ordem: number): HTMLButtonElement {
  // Looked up once, as the button is built: a function without an action at that moment leaves its
  // button disabled.
  const acao = acaoDe(funcao);
  // The dialog closes before the action runs; in the other order, the closing could hit a dialog
  // that the action had just opened.
  function onclick(): void {
    fecharDialogo();
    acao?.();
  }
  return el(
    'button',
    { class: classes('botao', ordem === 0 && 'acento'), disabled: !acao, onclick },
    T(rotulo),
  );
}
