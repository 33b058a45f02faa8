// What keeps the work without being asked: a draft shortly after every change and, for a project that has
// a file, that file a little later. No name is ever invented for one that has none.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { arrastoEmCurso, semArrasto } from '../app/gesto.ts';
import { temMudanca } from '../app/projeto.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { T } from '../i18n.ts';
import { conciliarComArquivo, MUDOU_FORA } from './conciliar.ts';
import { Conflito, escrever, naFila, Recusa } from './disco.ts';
import { marcarSujo } from './marca.ts';
import { apagarOsSeus, apagarRascunho, gravarRascunho } from './rascunhos.ts';
import { editadoJunto, type Retrato, retratar, type Sessao, sessaoAberta, soFoiEsvaziado } from './sessao.ts';

const ESPERA_DO_RASCUNHO = 700;
const ESPERA_DO_AUTOSAVE = 2500;
/** Whoever works on the same file should build on the last edit. */
const ESPERA_A_DOIS = 200;
/** How often `exigirSalvo` tries again, because the person went on editing or another program wrote. */
const TENTATIVAS = 3;

let rascunhoAgendado: number | undefined;
let autosaveAgendado: number | undefined;
let avisouQueNaoCabe = false;

/** Follows every change; each one starts both waits again. */
export function salvarRascunho(): void {
  agendarAutosave();
  window.clearTimeout(rascunhoAgendado);
  rascunhoAgendado = window.setTimeout(escreverRascunho, ESPERA_DO_RASCUNHO);
}

export function agendarAutosave(): void {
  if (!APP.arquivoProjeto || !APP.projeto.nome) return;
  window.clearTimeout(autosaveAgendado);
  const espera = editadoJunto(APP.arquivoProjeto) ? ESPERA_A_DOIS : ESPERA_DO_AUTOSAVE;
  autosaveAgendado = window.setTimeout(() => void escreverArquivo(), espera);
}

/** Writes the draft at once, and the file as soon as may be: also when the project has been left by then. */
export function escreverPendentes(): Promise<void> {
  escreverRascunhoPendente();
  return escreverArquivo(true);
}

/**
 * Before another project takes the place of this one, whose work then lies in its file or its draft. False, after saying
 * so, when it would be lost: no file has it, and the browser's storage is full.
 */
export function podeDeixar(): boolean {
  if (!escreverRascunhoPendente() && temMudanca()) {
    aviso(T('não há espaço para guardar o projeto aberto — salve-o (⌘S) antes de abrir outro'), 'erro');
    return false;
  }
  void escreverArquivo();
  return true;
}

/**
 * Before another program works on the file: until it holds what the page shows. Fails with a sentence for the
 * person, and never writes over somebody else's change.
 */
export async function exigirSalvo(): Promise<void> {
  fecharRajadas();
  const sessao = sessaoAberta();
  for (let tentativa = 1; tentativa <= TENTATIVAS; tentativa++) {
    await semArrasto();
    await naFila(async () => {
      await conferirArquivo(sessao, true);
      // The file was deleted, and with it all that had been saved.
      if (sessao.versao === null && !sessao.deixada) APP.salvoNoDisco = '';
      await autosalvar(sessao);
    }).catch((erro: unknown) => {
      throw erro instanceof Recusa ? erro : new Recusa(T('o projeto não foi salvo: o motor não respondeu'));
    });
    const { texto, salvo } = retratar(sessao);
    if (texto === salvo) return;
    if (sessao.retida) throw new Recusa(T(MUDOU_FORA));
  }
  throw new Recusa(T('não consegui salvar o projeto — salve-o (⌘S) e tente de novo'));
}

/** Only the draft: a request that outlives its page holds 64 KB at most. */
export function guardarAoSair(): void {
  // A browser that quits may be gone before it has stored what comes as late as `pagehide`.
  window.addEventListener('beforeunload', escreverRascunhoPendente);
  window.addEventListener('pagehide', escreverRascunhoPendente);
  // A hidden page may be ended without another word.
  document.addEventListener('visibilitychange', () => document.hidden && escreverRascunhoPendente());
}

/** After a write of the file: the draft goes, unless it holds what may not be found there. */
export function acertarRascunho(sessao: Sessao): void {
  const retrato = retratar(sessao);
  if (precisaDeRascunho(sessao, retrato)) gravarRascunho(sessao, retrato);
  else apagarRascunho(sessao);
  if (sessao.deixada) return;
  desmarcarRascunho();
  if (retrato.texto !== retrato.salvo) agendarAutosave();
}

/** Looks for a change from outside. True when a write now would replace nothing but what the page knows. */
export function conferirArquivo(sessao: Sessao, urgente = false): Promise<boolean> {
  return conciliarComArquivo(
    sessao,
    { aoLiberar: salvarRascunho, aoReter: salvarRascunho, aoIgualar: acertarRascunho },
    urgente,
  );
}

/** A drag or a burst that is still under way has changed the project and scheduled nothing yet. False as below. */
function escreverRascunhoPendente(): boolean {
  const pendente = rascunhoAgendado !== undefined || temMudanca();
  return !pendente || escreverRascunho();
}

/** False when there was something to write, and the storage refused it. */
function escreverRascunho(): boolean {
  desmarcarRascunho();
  const sessao = sessaoAberta();
  const retrato = retratar(sessao);
  const sujo = retrato.texto !== retrato.salvo;
  const precisa = precisaDeRascunho(sessao, retrato);
  const coube = !precisa || gravarRascunho(sessao, retrato);
  if (!precisa) apagarOsSeus(sessao);
  if (!coube && !retrato.arquivo) avisarQueNaoCabe();
  marcarSujo({ sujo });
  return coube;
}

/** What was saved since the file vanished may lie in an empty folder, behind the disk that comes back to its place. */
function precisaDeRascunho({ sumida }: Sessao, { texto, salvo }: Retrato): boolean {
  return texto !== salvo || sumida !== null;
}

function desmarcarRascunho(): void {
  window.clearTimeout(rascunhoAgendado);
  rascunhoAgendado = undefined;
}

function avisarQueNaoCabe(): void {
  if (avisouQueNaoCabe) return;
  avisouQueNaoCabe = true;
  aviso(
    T(
      'o projeto ficou grande demais para o rascunho automático do navegador — salve-o (⌘S) para ligar o salvamento automático no disco',
    ),
    'erro',
  );
}

function escreverArquivo(urgente = false): Promise<void> {
  window.clearTimeout(autosaveAgendado);
  const sessao = sessaoAberta();
  // Nothing is lost by a failure: the draft stays, and the mark goes on saying "não salvo".
  return naFila(async () => {
    if (!soFoiEsvaziado(retratar(sessao))) await autosalvar(sessao, urgente);
  }).catch(() => {});
}

async function autosalvar(sessao: Sessao, urgente = false): Promise<void> {
  if (!temOQueSalvar(sessao)) return;
  const livre = await conferirArquivo(sessao, urgente);
  // Half a drag is no state of the project: it may yet come to nothing. So may the change that waits for the person.
  if (!sessao.deixada && (arrastoEmCurso() || sessao.esperaPor)) return agendarAutosave();
  const retrato = retratar(sessao);
  if (!livre || !temOQueSalvar(sessao, retrato)) return;
  const { texto, arquivo } = retrato;
  try {
    await escrever(sessao, JSON.parse(texto), { arquivo, versao: sessao.versao });
  } catch (erro) {
    if (!(erro instanceof Conflito)) throw erro;
    // Another program wrote after the check above. A second check holds the edits back, if it has to.
    await conferirArquivo(sessao);
    if (!sessao.deixada && temOQueSalvar(sessao)) agendarAutosave();
    return;
  }
  acertarRascunho(sessao);
  if (!sessao.deixada) marcarSujo({ automatico: new Date() });
}

function temOQueSalvar(sessao: Sessao, retrato = retratar(sessao)): boolean {
  const { texto, nome, arquivo, salvo, deOutroFilme, renomeado } = retrato;
  return Boolean(nome && arquivo) && !deOutroFilme && !renomeado && texto !== salvo && !sessao.retida;
}
