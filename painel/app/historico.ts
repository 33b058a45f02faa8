// Undo and redo. A step holds the whole project as text, never a difference: whatever an edit did, reading
// that text back takes it away.

import { comRotulo, T } from '../i18n.ts';
import { aviso, recusarAcao } from './aviso.ts';
import { APP, type Passo } from './estado.ts';
import { encerrarGesto } from './gesto.ts';
import {
  depoisDeEditar,
  fotografar,
  nomeDoPasso,
  pintarDesfazer,
  registrarPasso,
  tirarPasso,
} from './passos.ts';
import { darIds, instantaneo, itemSelecionado } from './projeto.ts';
import { fecharRajadas } from './rajadas.ts';
import { mantendoSelecao, marcar } from './selecao.ts';
import { trocarProjeto } from './trocar-projeto.ts';
import { redesenhar, VISTAS } from './vistas.ts';

let mudando = false;

/**
 * The edit step: `mudanca` changes the project in place, and that becomes one undo step, or nothing at all
 * if it throws. Without a change it only lets the views catch up with a gesture.
 */
export function mudar(rotulo: string, mudanca?: () => void): void {
  // An edit that is made of other edits is still one step.
  if (mudando) {
    mudanca?.();
    return;
  }
  fecharRajadas();
  if (!mudanca) {
    mantendoSelecao(() => {});
    redesenhar();
    return;
  }
  const antes = instantaneo();
  const selecao = marcar(APP.selecao);
  const varias = APP.selecaoMultipla.map(marcar);
  const havia = new Set<unknown>(APP.projeto.trilhas.flatMap(({ clipes, textos }) => [...clipes, ...textos]));
  aplicarOuDesistir(mudanca, antes);
  if (instantaneo() === antes) return;
  // End any drag in progress: it would overwrite this edit with the values it read when it began.
  VISTAS.abandonarArrasto();
  const foto = fotografar(rotulo, antes);
  // What the edit has made and selected is gone after an undo.
  const ficou = havia.has(itemSelecionado()?.item);
  registrarPasso(ficou || !APP.selecao ? foto : { ...foto, selecao, varias });
  redesenhar();
  depoisDeEditar();
}

/** For an edit that completes the one of this step by itself, later: a single undo takes back both, if nothing came between. */
export function completarPasso(passo: Passo | undefined, editar: () => void): void {
  fecharRajadas();
  const { desfazer } = APP;
  editar();
  if (!passo || desfazer.at(-1) !== passo) return;
  APP.desfazer = desfazer;
  pintarDesfazer();
}

/** For what is kept with the project and is no decision of the person, such as a measurement: no undo step. */
export function foraDoHistorico(mudanca: () => void): void {
  // An open burst would take the change into its undo step.
  fecharRajadas();
  mudanca();
  redesenhar();
  VISTAS.aoEditar();
}

export function desfazer(): void {
  const passo = voltarUmPasso('desfazer', 'refazer');
  if (passo) aviso(comRotulo(T('desfeito'), nomeDoPasso(passo)));
  else recusarAcao(`${T('Desfazer')} — ${T('nada')}`);
}

export function refazer(): void {
  const passo = voltarUmPasso('refazer', 'desfazer');
  if (passo) aviso(comRotulo(T('refeito'), nomeDoPasso(passo)));
  else recusarAcao();
}

function aplicarOuDesistir(mudanca: () => void, antes: string): void {
  const selecao = marcar(APP.selecao);
  mudando = true;
  try {
    mantendoSelecao(() => {
      mudanca();
      VISTAS.acabarComOFilme(antes);
      darIds(APP.projeto);
    });
  } catch (erro) {
    trocarProjeto(JSON.parse(antes), { motivo: 'falha', selecao });
    aviso(T('a ação não foi concluída — o projeto voltou ao estado anterior'), 'erro');
    throw erro;
  } finally {
    mudando = false;
  }
}

function voltarUmPasso(de: 'desfazer' | 'refazer', para: 'desfazer' | 'refazer'): Passo | undefined {
  fecharRajadas();
  encerrarGesto();
  const passo = tirarPasso(de, para);
  if (!passo) return undefined;
  VISTAS.porAgulha(passo.cursor);
  trocarProjeto(JSON.parse(passo.estado), {
    motivo: 'passo',
    selecao: passo.selecao,
    varias: passo.varias,
  });
  depoisDeEditar();
  return passo;
}
