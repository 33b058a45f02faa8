// The progress bar and the error line of a dialog that waits for a task of the engine.

import type { IdDeTarefa } from '../../comum/api.ts';
import { aVista } from '../app/dialogo.ts';
import { motivoDoDesfecho, seguirTarefa } from '../app/tarefas.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { linhaDeEstado } from '../kit/formulario.ts';

export type Andamento = {
  area: HTMLElement;
  /** Shows the bar at this percentage, and clears the error. */
  mostrar(etapa: string, porCento: number): void;
  /** Writes the error line, which is hidden while it is empty. */
  errar(erro: string): void;
  /** Hides the bar; the error line shows `erro`, or goes too. */
  parar(erro?: string): void;
  /** The task's result. Null after a failure has been shown, and when the dialog is gone. */
  seguir<Resultado extends object>(id: IdDeTarefa<Resultado>, etapa: string): Promise<Resultado | null>;
};

/** These tasks tell their stage but no percentage, so the bar advances with every read and stops short of its end. */
export const BARRA = { comeco: 8, passo: 4, teto: 92 };

export function criarAndamento(): Andamento {
  const barra = el('i');
  const situacao = linhaDeEstado('dlg-estado');
  const progresso = el('div', { hidden: true }, el('div', { class: 'progresso' }, barra), situacao);
  const falha = el('p', { class: 'dlg-erro', role: 'alert', hidden: true });
  const area = el('div', { class: 'andamento' }, progresso, falha);

  const errar = (erro: string): void => {
    falha.hidden = !erro;
    falha.textContent = erro;
  };
  const parar = (erro = ''): void => {
    progresso.hidden = true;
    errar(erro);
  };
  const mostrar = (etapa: string, porCento: number): void => {
    errar('');
    progresso.hidden = false;
    barra.style.width = `${porCento}%`;
    situacao.dizer(etapa);
  };
  return {
    area,
    mostrar,
    errar,
    parar,
    async seguir(id, etapa) {
      let porCento = BARRA.comeco;
      const desfecho = await seguirTarefa(id, {
        intervalo: 700,
        enquanto: () => aVista(area),
        aoAndar({ log }) {
          porCento = Math.min(BARRA.teto, porCento + BARRA.passo);
          mostrar(T(log.trim().split('\n').at(-1) ?? '') || etapa, porCento);
        },
      });
      if (!aVista(area)) return null;
      parar(desfecho.fim === 'pronto' ? '' : motivoDoDesfecho(desfecho));
      return desfecho.fim === 'pronto' ? desfecho.tarefa : null;
    },
  };
}
