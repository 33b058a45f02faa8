// The two things that the page does to a project's file: look whether it is still as the page knows it,
// and write it. Neither shows anything.

import type { RespostaErro, RespostaVersaoDoProjeto } from '../../comum/api.ts';
import { criarFila } from '../../comum/fila.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { medirClipes } from '../app/midias.ts';
import { endereco, pedir, recusou } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { digital } from './conteudo.ts';
import { anotarSalvo, type Sessao } from './sessao.ts';

export type Lido = { projeto: Projeto; digital: string; mtime: number | null };

export type Olhada =
  | { estado: 'intocado' }
  | { estado: 'sumiu' }
  /** Half written, from a newer version, or out of the engine's reach: nobody knows what a write would replace. */
  | { estado: 'ilegivel' }
  | ({ estado: 'lido' } & Lido);

/** The engine said no, in a sentence for the person. */
export class Recusa extends Error {}

const PACIENCIA = 3000;

/** Saves never overtake each other. */
export const naFila = criarFila();

/** A disk that doesn't answer must not keep the person from a project; the work goes on behind it. */
export function esperarUmPouco(trabalho: Promise<void>): Promise<void> {
  return Promise.race([trabalho, new Promise<void>((seguir) => setTimeout(seguir, PACIENCIA))]);
}

/** Reads the file when its time is another than `visto`. Fails only when the engine doesn't answer. */
export async function olhar(arquivo: string, visto: number | null): Promise<Olhada> {
  const mtime = await horaDe(arquivo);
  if (typeof mtime === 'string') return { estado: mtime };
  if (mtime === visto) return { estado: 'intocado' };
  const resposta = await pedir('GET /api/projeto', { arquivo });
  if (recusou(resposta)) return { estado: 'ilegivel' };
  return { estado: 'lido', ...(await comoLido(resposta.projeto, mtime)) };
}

/** The time comes first: a change between the two questions is then found by the next look. */
export async function ler(arquivo: string): Promise<Lido> {
  const hora = await horaDe(arquivo);
  const { projeto } = await exigir(pedir('GET /api/projeto', { arquivo }));
  return comoLido(projeto, typeof hora === 'number' ? hora : null);
}

/** Writes the session's project: to `arquivo`, or without one into the projects folder under its name. */
export async function escrever(sessao: Sessao, projeto: Projeto, arquivo?: string): Promise<void> {
  sessao.escritas++;
  try {
    const salvo = await enviar(projeto, arquivo);
    anotarSalvo(sessao, salvo, JSON.stringify(projeto), digital(projeto));
    sessao.mtime = null;
  } finally {
    sessao.escritas++;
  }
}

/** Gives the file that was written. */
export async function enviar(projeto: Projeto, arquivo?: string): Promise<string> {
  const resposta = await exigir(pedir('POST /api/projeto', { nome: projeto.nome, arquivo, projeto }));
  if (!resposta.arquivo) throw new Recusa(T('o motor recusou o pedido'));
  return resposta.arquivo;
}

/** The engine's answer; its refusal is thrown. */
export async function exigir<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta> {
  const resposta = await pedido;
  if (recusou(resposta)) throw new Recusa(resposta.erro);
  return resposta;
}

/**
 * A clip without an out point, as scripts and agents write them, is as long as its file. Unmeasured, the page
 * would show it with another length than the export gives it.
 */
async function comoLido(projeto: Projeto, mtime: number | null): Promise<Lido> {
  const lido = { projeto, digital: digital(projeto), mtime };
  await medirClipes(projeto.trilhas.flatMap(({ clipes }) => clipes).filter(({ saida }) => saida === null));
  return lido;
}

async function horaDe(arquivo: string): Promise<number | 'sumiu' | 'ilegivel'> {
  const resposta = await fetch(endereco('/api/projeto/versao', { arquivo }));
  const { mtime }: Partial<RespostaVersaoDoProjeto> = await resposta.json();
  return mtime ?? (resposta.status === 404 ? 'sumiu' : 'ilegivel');
}
