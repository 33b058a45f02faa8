// The one road by which another project record takes the place of the open one.

import type { Projeto } from '../../comum/projeto.ts';
import { escreverPendentes } from '../arquivo/automatico.ts';
import { marcarSujo } from '../arquivo/marca.ts';
import { fecharSessao } from '../arquivo/sessao.ts';
import { acompanharEdicao, parar, reposicionar } from '../previa.ts';
import { ajustar, cursor, definirProjeto } from '../timeline.ts';
import { APP, type SelecaoMarcada } from './estado.ts';
import { encerrarGesto } from './gesto.ts';
import { darIds } from './projeto.ts';
import { fecharRajadas } from './rajadas.ts';
import { redesenhar } from './redesenhar.ts';
import { mantendoSelecao, reencontrar, selecionar } from './selecao.ts';

export type Troca =
  /** Another project: it starts unsaved, with an empty history, nothing selected and the needle at 0. */
  | { motivo: 'abrir' | 'novo' | 'rascunho'; arquivo?: string }
  /** The same one as it was before: undo, redo, an edit that failed. */
  | { motivo: 'passo' | 'falha'; selecao: SelecaoMarcada | null }
  /** The same one as somebody else wrote it. */
  | { motivo: 'fora' };

export function trocarProjeto(projeto: Projeto, troca: Troca): void {
  fecharRajadas();
  // What a failed edit left half done is nothing to record.
  if (troca.motivo !== 'falha') encerrarGesto();
  preparar(projeto);

  if (troca.motivo === 'fora') {
    mantendoSelecao(() => {
      APP.projeto = projeto;
    });
  } else if ('selecao' in troca) {
    APP.projeto = projeto;
    selecionar(reencontrar(troca.selecao));
  } else {
    comecarOutro(projeto, troca.arquivo ?? '');
  }

  definirProjeto(projeto);
  redesenhar();
  // The needle may stand elsewhere now, and playback goes on from there.
  if (troca.motivo === 'fora' || troca.motivo === 'falha') acompanharEdicao();
  else reposicionar(cursor());
  // An undo leaves the view alone; any other content may have any length.
  if (!('selecao' in troca)) requestAnimationFrame(ajustar);
}

function preparar(projeto: Projeto): void {
  darIds(projeto);
  // A file may bring what was true on another day's screen.
  for (const clipe of projeto.trilhas.flatMap(({ clipes }) => clipes)) {
    delete clipe._erroMidia;
    delete clipe._recortando;
  }
}

function comecarOutro(projeto: Projeto, arquivo: string): void {
  parar();
  void escreverPendentes();
  fecharSessao();
  APP.projeto = projeto;
  APP.abertura++;
  APP.arquivoProjeto = arquivo;
  APP.salvoNoDisco = '';
  APP.desfazer = [];
  APP.refazer = [];
  selecionar(null);
  cursor(0);
  marcarSujo();
}
