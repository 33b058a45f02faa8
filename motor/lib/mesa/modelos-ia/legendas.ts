// The speech models, the only ones that come and go through the program.

import { rm } from 'node:fs/promises';
import { mensagemDe } from '../../../../comum/erros.ts';
import { limitar } from '../../../../comum/numeros.ts';
import {
  destinoDe,
  FalhaDeDownload,
  garantir,
  type IdDeModelo,
  MODELOS,
  parcialDe,
  procurar,
  type SinalDePausa,
} from '../../modelos.ts';
import { tamanhoDe } from '../../sistema/existe.ts';
import { concluir, falhar, novaTarefa, type Tarefa, terminar } from '../../sistema/tarefas.ts';
import { Recusa } from '../http.ts';
import { emMb, livreMb, MB } from './disco.ts';
import { FUNCOES, type Situacao } from './funcoes.ts';

type Download = { tarefa: Tarefa; sinal: SinalDePausa };

/** By the function that each serves. */
const LEGENDAS = {
  'legenda-rapida': 'base',
  'legenda-precisa': 'small',
  'legenda-maxima': 'medium',
} as const satisfies Partial<Record<keyof typeof FUNCOES, IdDeModelo>>;

const downloads = new Map<IdDeModelo, Download>();

export async function situacaoDaLegenda(id: keyof typeof LEGENDAS): Promise<Situacao> {
  const modelo = LEGENDAS[id];
  const arquivo = procurar(modelo);
  // What another program has installed is not ours to delete.
  const removivel = arquivo === destinoDe(modelo);
  if (arquivo) return { mb: emMb(await tamanhoDe(arquivo)), estado: 'pronto', removivel };
  const { mb } = MODELOS[modelo];
  const progresso = await porcentoAqui(modelo);
  const tarefa = downloads.get(modelo)?.tarefa;
  if (tarefa) return { mb, estado: 'baixando', progresso: tarefa.progresso, tarefa: tarefa.id };
  return progresso === null ? { mb, estado: 'baixar' } : { mb, estado: 'pausado', progresso };
}

/** Starts the download, or joins the one that is running. */
export async function baixar(id: unknown): Promise<{ id: string; jaBaixando?: true }> {
  const modelo = modeloDe(id);
  if (!modelo) throw recusaDe(id);
  const [livre, presente] = await Promise.all([livreMb(), porcentoAqui(modelo)]);
  // From here on nothing is awaited, so that of two requests only one can start it.
  const outro = downloads.get(modelo);
  if (outro) return { id: outro.tarefa.id, jaBaixando: true };
  if (procurar(modelo)) throw new Recusa(409, 'esse modelo já está nesta máquina');
  const falta = Math.ceil(MODELOS[modelo].mb * (1 - (presente ?? 0) / 100));
  if (livre !== null && livre < falta)
    throw new Recusa(
      409,
      `faltam ${falta} MB do modelo e o disco só tem ${livre} MB livres — abra espaço e tente de novo`,
    );
  const tarefa = novaTarefa('mod', { tipo: 'modelo-ia', inicio: Date.now() });
  tarefa.campos.id = tarefa.id;
  tarefa.progresso = presente ?? 0;
  const download: Download = { tarefa, sinal: { pausado: false } };
  downloads.set(modelo, download);
  void acompanhar(modelo, download);
  return { id: tarefa.id };
}

/** False when nothing of it is on its way. What has arrived stays for the next time. */
export function pausar(id: unknown): boolean {
  const modelo = modeloDe(id);
  const sinal = modelo && downloads.get(modelo)?.sinal;
  if (!sinal) return false;
  sinal.pausado = true;
  sinal.aoPausar?.();
  return true;
}

/** Deletes only what a download has brought, be it whole or not. */
export async function remover(id: unknown): Promise<{ liberadoMb: number }> {
  const modelo = modeloDe(id);
  if (!modelo) throw recusaDe(id);
  if (downloads.has(modelo)) throw new Error('esse modelo está sendo baixado — pause antes de apagar');
  const arquivos = [destinoDe(modelo), parcialDe(modelo)];
  let bytes = 0;
  for (const arquivo of arquivos) {
    bytes += await tamanhoDe(arquivo);
    await rm(arquivo, { force: true });
  }
  if (!bytes) throw new Error('o Quobrin só apaga os modelos que ele mesmo baixou');
  return { liberadoMb: emMb(bytes) };
}

async function acompanhar(modelo: IdDeModelo, { tarefa, sinal }: Download): Promise<void> {
  const aoProgresso = ({ porcento }: { porcento: number }): void => {
    tarefa.progresso = porcento;
  };
  try {
    await garantir(modelo, { sinal, aoProgresso }).finally(() => downloads.delete(modelo));
    concluir(tarefa, {});
  } catch (erro) {
    if (erro instanceof FalhaDeDownload && erro.pausado) terminar(tarefa, 'cancelado');
    else falhar(tarefa, mensagemDe(erro));
  }
}

function modeloDe(id: unknown): IdDeModelo | null {
  return ehChave(id, LEGENDAS) ? LEGENDAS[id] : null;
}

function recusaDe(id: unknown): Recusa {
  return ehChave(id, FUNCOES)
    ? new Recusa(409, 'o Quobrin só baixa e apaga os modelos de legenda')
    : new Recusa(404, 'essa função não existe');
}

function ehChave<T extends object>(id: unknown, tabela: T): id is keyof T {
  return typeof id === 'string' && Object.hasOwn(tabela, id);
}

/** How much of an unfinished download is here; null when there is none. */
async function porcentoAqui(modelo: IdDeModelo): Promise<number | null> {
  const bytes = await tamanhoDe(parcialDe(modelo));
  return bytes ? limitar(Math.round((100 * bytes) / (MODELOS[modelo].mb * MB)), 0, 99) : null;
}
