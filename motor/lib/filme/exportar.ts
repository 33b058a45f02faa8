// An export: the render's command line in a process of its own, followed as a task until its film is there.

import type { ChildProcess } from 'node:child_process';
import { readFile, stat } from 'node:fs/promises';
import { setTimeout as esperar } from 'node:timers/promises';
import type { Ressalva } from '../../../comum/api.ts';
import { criarFila } from '../../../comum/fila.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { novoLixo, varrerRestos } from '../sistema/lixo.ts';
import {
  anotar,
  concluir,
  iniciarScript,
  novaTarefa,
  segue,
  type Tarefa,
  terminar,
} from '../sistema/tarefas.ts';
import { algumIgual, algumOcupado, arquivoDoFormato, comNumero } from './exportar/arquivos.ts';
import { ambienteDeSubstituir, ouvirRender } from './exportar/recados.ts';
import type { Projeto } from './projeto.ts';

export type Exportacao = {
  /** Its `saida` is absolute. */
  projeto: Projeto;
  /** One film for each. */
  formatos: string[];
  /** A destination preset, or empty. */
  destino: string;
  cartelaFinal: boolean;
  /** Seconds of all films together, without the end card; 0 when nobody told. */
  duracaoAlvo: number;
  /** The only files that it may replace; null for any. */
  substituir: readonly string[] | null;
  /** Hears of the finished films before the task tells anyone of them. */
  aoGravar: (arquivos: readonly string[]) => void;
};

type Aceite = { tarefa: Tarefa; nova: boolean; saida: string };

const PROGRAMA = new URL('../../quobrin.js', import.meta.url);

/** Exports whose process is still there, also when they were cancelled. */
const vivas = new Map<Tarefa, { arquivos: readonly string[]; fim: Promise<void> }>();

const naFila = criarFila();

/** The new export's task; or, not `nova`, that of another one which is writing the file asked for as `saida`. */
export async function exportar(pedido: Exportacao): Promise<Aceite> {
  // One after another, or two requests of the same moment would not see each other.
  return naFila(() => aceitar(pedido));
}

/** One for each format, with the ending that is really written. */
export function arquivosDe(pedido: Exportacao): string[] {
  const planejada = { ...pedido, saida: pedido.projeto.saida };
  return pedido.formatos.map((formato) => arquivoDoFormato(planejada, formato));
}

async function aceitar(original: Exportacao): Promise<Aceite> {
  for (let numero = 1; ; numero++) {
    const saida = comNumero(original.projeto.saida, numero);
    const pedido = { ...original, projeto: { ...original.projeto, saida } };
    const arquivos = arquivosDe(pedido);
    // Asked before the disk is: an export that ends between the two questions has left its film there.
    const outra = await quemGrava(arquivos);
    if (outra) return { tarefa: outra, nova: false, saida };
    if (pedido.substituir && (await algumOcupado(arquivos, pedido.substituir))) continue;
    return { tarefa: await iniciar(pedido, arquivos), nova: true, saida };
  }
}

async function quemGrava(arquivos: readonly string[]): Promise<Tarefa | null> {
  for (const [tarefa, viva] of vivas) {
    if (!(await algumIgual(arquivos, viva.arquivos))) continue;
    if (segue(tarefa)) return tarefa;
    // A cancelled export removes its half film before it is gone, which by then would be the new one's.
    await viva.fim;
  }
  return null;
}

async function iniciar(pedido: Exportacao, arquivos: readonly string[]): Promise<Tarefa> {
  const { projeto, formatos, cartelaFinal } = pedido;
  const lixo = novoLixo();
  try {
    const copia = await lixo.temporario('quobrin-render', '.json');
    const andamento = await lixo.temporario('quobrin-progresso', '.txt');
    // Readable by the person alone: the project names their files, and other accounts may see this folder.
    await gravarAtomico(copia, JSON.stringify(projeto, null, 2), { mode: 0o600 });
    const processo = iniciarScript(PROGRAMA, argumentos(copia, pedido), {
      QB_PROGRESSO: andamento,
      ...ambienteDeSubstituir(pedido.substituir),
    });

    const duracaoAlvo = pedido.duracaoAlvo && pedido.duracaoAlvo + Number(cartelaFinal);
    const campos = { saida: projeto.saida, inicio: Date.now(), duracaoAlvo, formatos, cartelaFinal };
    const tarefa = novaTarefa('', campos, [copia, andamento]);
    tarefa.situacao = { estado: 'rodando', processo };
    if (duracaoAlvo) void medir(tarefa, andamento, medidor(duracaoAlvo, formatos.length));
    const fim = acompanhar(tarefa, processo, pedido.aoGravar).finally(async () => {
      await lixo.esvaziar();
      vivas.delete(tarefa);
    });
    vivas.set(tarefa, { arquivos, fim });
    return tarefa;
  } catch (erro) {
    await lixo.esvaziar();
    throw erro;
  }
}

function argumentos(copia: string, { formatos, destino, cartelaFinal }: Exportacao): string[] {
  return [
    `--projeto=${copia}`,
    `--formatos-lote=${formatos.join(',')}`,
    ...(destino ? [`--destino=${destino}`] : []),
    cartelaFinal ? '--cartela-final' : '--sem-cartela-final',
  ];
}

const INTERVALO = 400;

/** Moves the progress as long as the task runs, never back and never to its end. */
async function medir(tarefa: Tarefa, andamento: string, ler: (texto: string) => number): Promise<void> {
  for (;;) {
    await esperar(INTERVALO);
    // Missing until the work begins.
    const texto = await readFile(andamento, 'latin1').catch(() => '');
    if (tarefa.situacao.estado !== 'rodando') return;
    tarefa.progresso = Math.max(tarefa.progresso, Math.min(99, ler(texto)));
  }
}

/** Of the progress of a film that has batches to prepare before it is encoded. */
const PARTE_DO_PREPARO = 0.1;

/** Reads the progress file, time after time, as the percentage done of all films; 0 where it tells nothing. */
export function medidor(duracaoAlvo: number, filmes: number): (texto: string) => number {
  const somar = contador();
  const duracao = duracaoAlvo / filmes;
  let preparado = 0;
  return (texto) => {
    const [, preparo] = /^preparo=([\d.]+)\s/.exec(texto) ?? [];
    const [, micros] = /^out_time_us=(\d+)\s/.exec(texto.slice(texto.lastIndexOf('out_time_us='))) ?? [];
    if (!preparo && !micros) return 0;
    if (preparo) preparado = Number(preparo) * PARTE_DO_PREPARO;
    const segundos = Number(micros ?? 0) / 1e6;
    return Math.round(((somar(segundos) + preparado * (duracao - segundos)) / duracaoAlvo) * 100);
  };
}

/** Adds up the seconds written of several films in a row, each of which counts from 0. */
export function contador(): (segundos: number) => number {
  let anteriores = 0;
  let ultimo = 0;
  return (segundos) => {
    if (segundos < ultimo - 0.5) anteriores += ultimo;
    ultimo = segundos;
    return anteriores + segundos;
  };
}

/** Films of several formats are cut from the same files, and lack the same. */
function semIguais(ressalvas: readonly Ressalva[]): Ressalva[] {
  return [...new Map(ressalvas.map((ressalva) => [JSON.stringify(ressalva), ressalva])).values()];
}

/** Resolved once the process is gone and the task has ended. */
async function acompanhar(
  tarefa: Tarefa,
  processo: ChildProcess,
  aoGravar: Exportacao['aoGravar'],
): Promise<void> {
  const inicio = performance.now();
  // Not the planned names: a film takes another when it finds its own taken at the end.
  const { filmes, recusas } = ouvirRender(processo);
  // Held back until the end: after a film that failed others may follow, and the page is shown the last lines.
  const queixas: string[] = [];
  for (const fluxo of [processo.stdout, processo.stderr])
    fluxo?.setEncoding('utf8').on('data', (texto: string) => {
      if (texto.includes('❌')) queixas.push(texto);
      else anotar(tarefa, texto);
    });
  processo.on('error', (erro) => queixas.push(`não consegui iniciar a exportação: ${erro.message}`));
  const [codigo, sinal] = await new Promise<[number | null, string | null]>((resolver) =>
    processo.on('close', (...fim) => resolver(fim)),
  );

  const segundos = ((performance.now() - inicio) / 1000).toFixed(1);
  const saida = filmes.at(-1)?.filme ?? '';
  const feito = codigo === 0 ? await stat(saida).catch(() => null) : null;
  if (feito) {
    aoGravar(filmes.map(({ filme }) => filme));
    const ressalvas = semIguais(filmes.flatMap((filme) => filme.ressalvas));
    concluir(tarefa, { saida, tamanho: feito.size, segundos, ...(ressalvas.length && { ressalvas }) });
  } else {
    const parou = `a exportação parou de repente (${sinal ?? `código ${codigo}`})`;
    anotar(tarefa, queixas.join('') || (codigo === 0 ? `o vídeo pronto não está em "${saida}"` : parou));
    terminar(tarefa, 'falhou', { segundos, ...(recusas.length && { recusa: recusas[0] }) });
  }
  // Killed, it could not clean up after itself.
  if (codigo !== 0) await varrerRestos();
}
