// What is known of every long work. The page follows it by its id until it has ended; half an hour later
// it is forgotten.

import type { ChildProcess } from 'node:child_process';
import { rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { CamposDeTarefa, FimDeTarefa } from '../../../../comum/api.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { parciaisDoMorto, varrerRestos } from '../lixo.ts';
import { matarArvore } from './filho.ts';

export type Tarefa = {
  readonly id: string;
  /** Changed only by `terminar` and its kin: what has ended stays as it ended. */
  situacao: Situacao;
  /** Percent, as a rule. */
  progresso: number;
  /** Texts as they came; a line brings its own break. */
  readonly log: string[];
  /** What the page is told beside: some of it from the start, the results at the end. */
  readonly campos: CamposDeTarefa & { [campo: string]: unknown };
  /** Files that the work writes under a passing name until they are whole: cancelling removes them. */
  readonly parciais: readonly string[];
};

type Situacao = EmCurso | { estado: FimDeTarefa; terminouEm?: number };

/** Without a child process there is nothing that could be cancelled. */
type EmCurso = {
  estado: 'rodando';
  processo?: ChildProcess;
  /** While its process is being ended, nothing is heard of it. */
  cancelando?: boolean;
};

const TETO_DO_LOG = 80;

/** In the order in which they were started. */
export const tarefas = new Map<string, Tarefa>();

/** `prefixo` names the kind of work. Whatever may refuse the request comes before. */
export function novaTarefa(
  prefixo: string,
  campos: Tarefa['campos'] = {},
  parciais: readonly string[] = [],
): Tarefa {
  vigiar();
  const id = novoId(prefixo);
  const tarefa: Tarefa = { id, situacao: { estado: 'rodando' }, progresso: 0, log: [], campos, parciais };
  tarefas.set(id, tarefa);
  return tarefa;
}

function novoId(prefixo: string): string {
  const id = prefixo + Date.now().toString(36);
  let livre = id;
  for (let n = 2; tarefas.has(livre); n++) livre = `${id}-${n}`;
  return livre;
}

export function emCurso(): Tarefa[] {
  return [...tarefas.values()].filter(({ situacao }) => situacao.estado === 'rodando');
}

/** Neither ended nor about to be cancelled. */
export function segue({ situacao }: Tarefa): boolean {
  return situacao.estado === 'rodando' && !situacao.cancelando;
}

export function anotar(tarefa: Tarefa, texto: string): void {
  if (!segue(tarefa)) return;
  tarefa.log.push(texto);
  if (tarefa.log.length > TETO_DO_LOG) tarefa.log.shift();
}

/** Whatever ended a task first holds: of a cancelled one nothing else is heard. */
export function terminar(tarefa: Tarefa, estado: FimDeTarefa, campos: object = {}): void {
  if (!segue(tarefa)) return;
  tarefa.situacao = { estado };
  Object.assign(tarefa.campos, campos);
}

export function concluir(tarefa: Tarefa, resultado: object): void {
  if (segue(tarefa)) tarefa.progresso = 100;
  terminar(tarefa, 'pronto', resultado);
}

export function falhar(tarefa: Tarefa, motivo: string): void {
  anotar(tarefa, motivo);
  terminar(tarefa, 'falhou');
}

/** Waits until nothing is left of the work. What can't be ended runs on, and isn't called cancelled. */
export async function cancelarTarefa(id: string): Promise<'cancelada' | 'inexistente' | 'resiste'> {
  const tarefa = tarefas.get(id);
  if (tarefa?.situacao.estado !== 'rodando' || !tarefa.situacao.processo) return 'inexistente';
  const { situacao } = tarefa;
  situacao.cancelando = true;
  if (!(await matarArvore(situacao.processo))) {
    situacao.cancelando = false;
    return 'resiste';
  }
  tarefa.situacao = { estado: 'cancelado' };
  await Promise.allSettled(tarefa.parciais.map((arquivo) => rm(arquivo, { force: true })));
  // Ended by force, it has left its unfinished films.
  await varrerRestos();
  return 'cancelada';
}

/** Forgets what ended long ago; gives how many. */
export function podarTarefas(agora = Date.now()): number {
  const antes = tarefas.size;
  for (const { id, situacao } of tarefas.values()) {
    if (situacao.estado === 'rodando') continue;
    situacao.terminouEm ??= agora;
    if (agora - situacao.terminouEm > vidaDeTarefa()) tarefas.delete(id);
  }
  return antes - tarefas.size;
}

function vidaDeTarefa(): number {
  return Number(process.env.QB_TAREFA_TTL_MS) || 30 * 60_000;
}

let poda: NodeJS.Timeout | undefined;

function vigiar(): void {
  if (poda) return;
  poda = setInterval(podarTarefas, limitar(vidaDeTarefa() / 2, 250, 60_000)).unref();
  process.once('exit', apagarParciais);
}

/** The engine stops, and its children are dead already: half a film would stay beside the finished ones. */
function apagarParciais(): void {
  const deTodos = emCurso().flatMap(({ parciais, situacao }) => [
    ...parciais,
    ...(situacao.estado === 'rodando' && situacao.processo?.pid
      ? parciaisDoMorto(situacao.processo.pid)
      : []),
  ]);
  for (const arquivo of deTodos) {
    try {
      rmSync(arquivo, { force: true });
    } catch {
      // Windows keeps what a dying program still holds open.
    }
  }
}
