// The sheet of the 12 s preview: asks for it, waits for it, plays it.

import { endereco } from '../../app/motor.ts';
import { T } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { botao, dica } from '../../kit/formulario.ts';
import { parar } from '../../previa.ts';
import { SIMPLES } from '../../simples.ts';
import type { Comandos } from '../familias.ts';
import { pe, principal } from './pecas-da-folha.ts';

let mostrada: typeof SIMPLES.previa | undefined;

/** Whether the recipe has come further than the sheet shows. A film that plays is not rebuilt for less. */
export function previaMudou(): boolean {
  return SIMPLES.previa !== mostrada;
}

export function folhaPrevia({ repintarFolha }: Comandos): HTMLElement[] {
  const { previa } = SIMPLES;
  mostrada = previa;
  if (!previa)
    return [
      dica(
        T(
          'Renderiza só o começo, com legenda, cor e volume — para conferir antes de salvar o vídeo inteiro.',
        ),
      ),
      principal(T('Ver os primeiros 12 s'), SIMPLES.gerarPrevia),
    ];
  if (previa.s === 'gerando') return [estado(`${T('montando os primeiros 12 segundos')}…`)];
  const deNovo = botao(T('Gerar de novo'), () => {
    SIMPLES.previa = null;
    repintarFolha();
  });
  if (previa.s === 'erro') return [estado(`${T('deu erro')} · ${previa.t}`), pe(deNovo)];
  // Each preview replaces the file of the one before, and the browser would show that one again.
  const src = endereco('/api/video', { f: previa.arquivo, v: String(Date.now()) });
  return [
    el('video', { controls: true, playsinline: true, src, onplay: parar }),
    dica(T('Estes são os primeiros 12 segundos. Gostou? Salve o vídeo inteiro.')),
    pe(deNovo),
  ];
}

function estado(texto: string): HTMLElement {
  return el('p', { class: 'im-estado', role: 'status' }, texto);
}
