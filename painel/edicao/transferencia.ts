// The page's own clipboard of clips. It outlives the project that they were copied from.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { selecionados, selecionarNovos } from '../app/selecao.ts';
import { chave, T, Tf } from '../i18n.ts';
import { clipeEm } from '../previa.ts';
import { TL } from '../timeline/estado.ts';
import { ajustarSeSoHa } from '../timeline.ts';
import { noticiaDoEscondido } from '../trilhas/escondido.ts';
import { tirarClipes } from './comandos.ts';
import { colarEm, copiadosDe, recortadosDe } from './copiados.ts';
import { limparSelecao } from './selecao.ts';

export function copiarSelecao(): void {
  const lista = selecionados();
  if (!lista.length) {
    recusarAcao(T('nada selecionado'));
    return;
  }
  APP.areaTransferencia = copiadosDe(lista);
  aviso(Tf('{n} clipe(s) copiado(s)', { n: lista.length }));
}

/**
 * The copy comes first and also reports an empty selection, so the second check only has to stop
 * quietly.
 */
export function recortarSelecao(): void {
  copiarSelecao();
  const lista = selecionados();
  if (!lista.length) return;
  mudar(chave('recortar'), () => {
    // In Simple mode this replaces what the copy has just stored. It has to run before
    // `tirarClipes`, while the cut clips are still in the project.
    if (APP.modo === 'simples') APP.areaTransferencia = recortadosDe(APP.projeto, lista);
    tirarClipes(lista);
  });
  limparSelecao();
}

export function colar(): void {
  const copiados = APP.areaTransferencia;
  if (!copiados?.length) {
    recusarAcao(T('nada para colar'));
    return;
  }
  // Declared outside the callback because the fitting and the notice after the edit need the
  // pasted clips. Both count on `mudar` having run the callback by then.
  let colados: ClipeNaTrilha[] = [];
  mudar(chave('colar'), () => {
    colados = colarEm(APP.projeto, copiados, TL.cursor);
    selecionarNovos(colados, clipeEm(TL.cursor)?.c);
  });
  ajustarSeSoHa(colados.length);
  const chegada = Tf('{n} clipe(s) colado(s) na agulha', { n: colados.length });
  // `filter(Boolean)` drops an empty notice about hidden clips, so the message doesn't end in a
  // dangling separator.
  aviso([chegada, noticiaDoEscondido(colados)].filter(Boolean).join(' · '));
}
