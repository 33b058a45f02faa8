// Keeps the panel from being rebuilt under a field that is in use. A rebuild at the end of a burst would break
// a Japanese or Korean syllable that is being composed, empty the field's own undo, and close a colour picker.

import { APP } from '../app/estado.ts';
import { gestoEmCurso } from '../app/gesto.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { fecharRajadas } from '../app/rajadas.ts';

/** By field: whether the panel around it still shows what the project holds. */
const emDia = new WeakMap<Element, () => boolean>();

/**
 * While the field has the focus, the panel is only rebuilt for a change that the field didn't make. `rotulo`
 * is the label of the field's own undo steps.
 */
export function segurarPainel<Campo extends HTMLElement>(campo: Campo, rotulo: string): Campo {
  campo.addEventListener('focus', () => {
    // An open burst of another control would be recorded later, and count as a change from elsewhere.
    fecharRajadas();
    const { projeto, abaDir } = APP;
    const item = itemSelecionado()?.item;
    const ultimo = APP.desfazer.at(-1)?.numero ?? 0;
    emDia.set(
      campo,
      () =>
        APP.projeto === projeto &&
        APP.abaDir === abaDir &&
        itemSelecionado()?.item === item &&
        APP.desfazer.every((passo) => passo.numero <= ultimo || passo.rotulo === rotulo),
    );
  });
  return campo;
}

export function painelEmUso(): boolean {
  const foco = document.activeElement;
  return foco !== null && !gestoEmCurso() && emDia.get(foco)?.() === true;
}
