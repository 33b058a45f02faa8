// Reconciles the page with the open file, which agents write too. Their change comes in as one undo step;
// where it meets unsaved edits, neither side is written over until the person decides, unless they asked for both.

import type { Projeto } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { arrastoEmCurso } from '../app/gesto.ts';
import { fotografar, registrarPasso } from '../app/passos.ts';
import { darIds, instantaneo } from '../app/projeto.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { cartelaFicaEm } from '../app/selecao.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T } from '../i18n.ts';
import { completarLido, digital } from './conteudo.ts';
import { cursorEm, porCursor } from './cursor.ts';
import { type Lido, olhar } from './disco.ts';
import { juntarProjetos, reconhecerClipes } from './juntar.ts';
import { marcarSujo } from './marca.ts';
import { anotarSalvo, arquivoDa, editadoJunto, retratar, type Sessao } from './sessao.ts';

export const MUDOU_FORA = chave('o projeto mudou fora do editor — salve ou reabra para ver a mudança');

/** What the draft and the autosave must do about the outcome of a check. */
export type Reacoes = {
  /** The file is again as the page knew it, so edits that were held back may be written. */
  aoLiberar: () => void;
  /** The file has changed under unsaved edits, which are now held back. */
  aoReter: () => void;
  /** The page shows all that the file holds. */
  aoIgualar: (sessao: Sessao) => void;
};

/**
 * One check. True when a write now would replace nothing but what the page knows. A change that would take away the caption in
 * which the person is writing waits, unless it is `urgente`.
 */
export async function conciliarComArquivo(
  sessao: Sessao,
  reacoes: Reacoes,
  urgente: boolean,
): Promise<boolean> {
  const { escritas, versao, base, esperaPor } = sessao;
  if (escritas % 2) return false;
  // Reading and joining a long project at every check would hold up the typing.
  if (esperaPor && esperaPor === campoEmUso() && !urgente) return false;
  sessao.esperaPor = null;
  const arquivo = arquivoDa(sessao);
  // Once the person has taken their edits back, the change that these held back can come in.
  if (sessao.retida && !temEdicoes(sessao)) sessao.mtime = null;
  const olhada = await olhar(arquivo, sessao.mtime, { versao, base });
  // Across a write of its own, the page can't tell of which moment the answer speaks.
  if (sessao.escritas !== escritas || olhada.estado === 'ilegivel') return false;
  if (olhada.estado === 'sumiu') {
    sessao.versao = sessao.mtime = null;
    sessao.sumida ??= { quando: Date.now(), digital: sessao.base };
  }
  return (olhada.estado !== 'lido' || receber(sessao, olhada, reacoes, urgente)) && !sessao.retida;
}

function temEdicoes(sessao: Sessao): boolean {
  const { texto, salvo } = retratar(sessao);
  return texto !== salvo;
}

/** False when the change has to wait, or can no longer be shown. */
function receber(sessao: Sessao, lido: Lido, reacoes: Reacoes, urgente: boolean): boolean {
  sessao.base ??= lido.digital;
  if (lido.digital === sessao.base) {
    if (sessao.retida && !sessao.deixada) reacoes.aoLiberar();
    sessao.retida = false;
  } else if (sessao.deixada || arrastoEmCurso()) {
    return false;
  } else if (voltou(sessao, lido)) {
    // The edits made since went to a file in the empty folder that stood in the disk's place.
    anotarSalvo(sessao, APP.arquivoProjeto, '', lido.digital);
    sessao.sumida = null;
    reacoes.aoLiberar();
  } else if (!conciliar(sessao, lido, reacoes, urgente)) {
    return false;
  }
  if (!sessao.retida) sessao.versao = lido.versao;
  sessao.mtime = lido.mtime;
  return true;
}

/** Whether a disk that was away has brought back the file from which the page's work has grown. */
function voltou({ sumida }: Sessao, { digital, mtime }: Lido): boolean {
  // Written since, the same state is somebody's decision to return to it.
  return sumida !== null && digital === sumida.digital && mtime !== null && mtime < sumida.quando;
}

/** False when the change has to wait. */
function conciliar(sessao: Sessao, lido: Lido, reacoes: Reacoes, urgente: boolean): boolean {
  fecharRajadas();
  const { texto, salvo, arquivo, deOutroFilme } = retratar(sessao);
  const igual = lido.digital === digital(APP.projeto);
  const podeJuntar = salvo !== '' && !deOutroFilme && (editadoJunto(arquivo) || deAgente(lido, salvo));
  const chegada = igual ? null : juntarEdicoes(lido, { salvo, comEdicoes: texto !== salvo, podeJuntar });
  if (!igual && !chegada) {
    reter(sessao, reacoes);
    return true;
  }
  if (chegada && !urgente && !cartelaFicaEm(chegada.projeto)) sessao.esperaPor = campoEmUso();
  if (sessao.esperaPor) return false;
  if (chegada) acolher(chegada.projeto);
  anotarSalvo(sessao, arquivo, chegada?.semEdicoes ?? instantaneo(), lido.digital);
  reacoes.aoIgualar(sessao);
  marcarSujo();
  return true;
}

/** Whoever has an agent edit the open film wants its changes and their own. */
function deAgente({ projeto }: Lido, salvo: string): boolean {
  const { _edicaoDeAgente }: Projeto = JSON.parse(salvo);
  return projeto._edicaoDeAgente !== undefined && projeto._edicaoDeAgente !== _edicaoDeAgente;
}

function reter(sessao: Sessao, reacoes: Reacoes): void {
  // The draft is all that these edits have now, and the window that wrote the file may have moved it.
  reacoes.aoReter();
  if (!sessao.retida) aviso(T(MUDOU_FORA), 'erro');
  sessao.retida = true;
}

/** `semEdicoes` is the text of the file's project, where the page has edits that it lacks. */
type Chegada = { projeto: Projeto; semEdicoes?: string };

/** Null when the two can't be joined. */
function juntarEdicoes(
  { projeto: alheia }: Lido,
  { salvo, comEdicoes, podeJuntar }: { salvo: string; comEdicoes: boolean; podeJuntar: boolean },
): Chegada | null {
  if (comEdicoes && !podeJuntar) return null;
  const base: Projeto = JSON.parse(salvo);
  completarLido(alheia, APP.arquivoProjeto);
  reconhecerClipes(alheia, base);
  darIds(alheia);
  if (!comEdicoes) return { projeto: alheia };
  const semEdicoes = JSON.stringify(alheia);
  const projeto = juntarProjetos({ base, minha: APP.projeto, alheia });
  return projeto && { projeto, semEdicoes };
}

/** Whoever looks at another window, perhaps the agent's, wants to see the change. */
function campoEmUso(): Element | null {
  return document.hasFocus() ? VISTAS.campoDaCartela() : null;
}

function acolher(projeto: Projeto): void {
  registrarPasso(fotografar(chave('mudança de fora')));
  const campo = cartelaFicaEm(projeto) ? null : VISTAS.campoDaCartela();
  const cursor = campo && cursorEm(projeto, campo);
  trocarProjeto(projeto, { motivo: 'fora', selecao: cursor?.selecao });
  if (cursor) porCursor(cursor);
  aviso(T('atualizado ao vivo'));
}
