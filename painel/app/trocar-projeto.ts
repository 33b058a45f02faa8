// The one road by which another project record takes the place of the open one.

import type { Projeto } from '../../comum/projeto.ts';
import { APP, type Passo, type Selecao } from './estado.ts';
import { encerrarGesto } from './gesto.ts';
import { darIds } from './projeto.ts';
import { fecharRajadas } from './rajadas.ts';
import { mantendoSelecao, marcar, reporMarcadas, selecionar } from './selecao.ts';
import { VISTAS } from './vistas.ts';

export type Troca =
  /** Another project: it starts unsaved, with an empty history, nothing selected and the needle at 0. */
  | { motivo: 'abrir' | 'novo' | 'rascunho'; arquivo?: string }
  /** The same one as it was before: undo, redo, an edit that failed. */
  | ({ motivo: 'passo' | 'falha' } & Pick<Passo, 'selecao' | 'varias'>)
  /** The same one as somebody else wrote it. What is selected stays so, unless something else is named. */
  | { motivo: 'fora'; selecao?: Selecao | undefined };

/** False, after the person was told, when the open project has to stay: its work would be lost. */
export function trocarProjeto(projeto: Projeto, troca: Troca): boolean {
  fecharRajadas();
  // What a failed edit left half done is nothing to record.
  if (troca.motivo !== 'falha') encerrarGesto();
  preparar(projeto);

  if (troca.motivo === 'fora') {
    mantendoSelecao(() => {
      APP.projeto = projeto;
      APP.selecao = troca.selecao ?? APP.selecao;
    });
  } else if ('selecao' in troca) {
    const varias = troca.varias ?? APP.selecaoMultipla.map(marcar);
    APP.projeto = projeto;
    reporMarcadas(troca.selecao, varias);
  } else {
    if (!VISTAS.aoDeixarProjeto()) return false;
    comecarOutro(projeto, troca.arquivo ?? '');
  }

  VISTAS.aoTrocarProjeto(troca.motivo);
  return true;
}

function preparar(projeto: Projeto): void {
  darIds(projeto);
  // A project file may say of a clip that its media can't be played. That held when it was saved, and is found
  // out anew.
  for (const clipe of projeto.trilhas.flatMap(({ clipes }) => clipes)) delete clipe._erroMidia;
}

function comecarOutro(projeto: Projeto, arquivo: string): void {
  APP.projeto = projeto;
  APP.abertura++;
  APP.arquivoProjeto = arquivo;
  APP.salvoNoDisco = '';
  APP.desfazer = [];
  APP.refazer = [];
  // What the page keeps beside a film goes with it: the next one is perhaps for somebody else.
  delete APP.batidas;
  delete APP.trilhaDasLegendas;
  delete APP.paraAsLegendas;
  // The quick screen begins the film that it makes. Its fields ask for that one, and the person may go on choosing.
  if (!APP.preparandoRapido) delete APP.vistoNoRapido;
  selecionar(null);
  VISTAS.aoComecarProjeto();
}
