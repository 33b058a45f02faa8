// The two things that the page does to a project's file: look whether it is still as the page knows it,
// and write it. Neither shows anything.

import type {
  PedidoSalvarProjeto,
  RespostaErro,
  RespostaProjeto,
  RespostaProjetoSalvo,
  RespostaVersaoDoProjeto,
} from '../../comum/api.ts';
import { criarFila } from '../../comum/fila.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { medirClipes } from '../app/midias.ts';
import { endereco, enviar, pedir, recusou } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { digital } from './conteudo.ts';
import { anotarSalvo, type Sessao } from './sessao.ts';

export type Lido = RespostaProjeto & { digital: string; mtime: number | null };

/**
 * Without `arquivo`, the projects folder under the project's name. A null `versao` asks for a new file, and `veioDe` is the one
 * that held the film until then.
 */
export type Alvo = { arquivo?: string | undefined; versao: string | null; veioDe?: string | undefined };

export type Olhada =
  | { estado: 'intocado' }
  | { estado: 'sumiu' }
  /** Half written, from a newer version, or out of the engine's reach: nobody knows what a write would replace. */
  | { estado: 'ilegivel' }
  | ({ estado: 'lido' } & Lido);

/** The engine said no, in a sentence for the person. */
export class Recusa extends Error {}

/** Nothing was written, because the file had changed since the page last looked. */
export class Conflito extends Recusa {}

const CONFLITO = 409;
const PACIENCIA = 3000;

/** Saves never overtake each other. */
export const naFila = criarFila();

/**
 * A disk that doesn't answer must not keep the person from a project; the work goes on behind it. Answers whether it has ended
 * in time.
 */
export function esperarUmPouco(trabalho: Promise<void>): Promise<boolean> {
  return Promise.race([
    trabalho.then(() => true),
    new Promise<false>((seguir) => setTimeout(() => seguir(false), PACIENCIA)),
  ]);
}

/**
 * Reads the file when its time is another than `visto`. Fails only when the engine doesn't answer. `conhecida` is a
 * version with the fingerprint of its project, which takes a long one some time to work out.
 */
export async function olhar(
  arquivo: string,
  visto: number | null,
  conhecida?: Pick<Sessao, 'versao' | 'base'>,
): Promise<Olhada> {
  const hora = await horaDe(arquivo);
  if (typeof hora === 'string') return { estado: hora };
  if (hora === visto) return { estado: 'intocado' };
  const mtime = horaFirme(hora);
  const resposta = await pedir('GET /api/projeto', { arquivo });
  if (recusou(resposta)) return { estado: 'ilegivel' };
  if (conhecida?.base && resposta.versao === conhecida.versao)
    return { estado: 'lido', ...resposta, digital: conhecida.base, mtime };
  return { estado: 'lido', ...(await comoLido(resposta, mtime)) };
}

/** The time comes first: a change between the two questions is then found by the next look. */
export async function ler(arquivo: string): Promise<Lido> {
  const hora = await horaDe(arquivo);
  const mtime = typeof hora === 'number' ? horaFirme(hora) : null;
  return comoLido(await exigir(pedir('GET /api/projeto', { arquivo })), mtime);
}

/** Writes the session's project. */
export async function escrever(sessao: Sessao, projeto: Projeto, alvo: Alvo): Promise<void> {
  sessao.escritas++;
  try {
    const { arquivo, versao = null } = await enviarProjeto(projeto, alvo);
    anotarSalvo(sessao, arquivo, JSON.stringify(projeto), digital(projeto));
    sessao.versao = versao;
  } finally {
    // The file is read again after a refusal too: the other write may have left its time as it was.
    sessao.mtime = null;
    sessao.escritas++;
  }
}

export async function enviarProjeto(projeto: Projeto, alvo: Alvo): Promise<RespostaProjetoSalvo> {
  const pedido: PedidoSalvarProjeto = { nome: projeto.nome, ...alvo, projeto };
  const envio = await enviar('/api/projeto', pedido);
  const resposta: RespostaProjetoSalvo | RespostaErro = await envio.json();
  if (recusou(resposta)) throw new (envio.status === CONFLITO ? Conflito : Recusa)(T(resposta.erro));
  if (!resposta.arquivo) throw new Recusa(T('o motor recusou o pedido'));
  return resposta;
}

/** The engine's answer; its refusal is thrown. */
export async function exigir<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta> {
  const resposta = await pedido;
  if (recusou(resposta)) throw new Recusa(T(resposta.erro));
  return resposta;
}

/**
 * A clip without an out point, as scripts and agents write them, is as long as its file. Unmeasured, the page
 * would show it with another length than the export gives it.
 */
async function comoLido(resposta: RespostaProjeto, mtime: number | null): Promise<Lido> {
  const { projeto } = resposta;
  const lido = { ...resposta, digital: digital(projeto), mtime };
  const lugares = projeto.trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  await medirClipes(lugares.filter(({ clipe }) => clipe.saida === null));
  return lido;
}

async function horaDe(arquivo: string): Promise<number | 'sumiu' | 'ilegivel'> {
  const resposta = await fetch(endereco('/api/projeto/versao', { arquivo }));
  const { mtime }: Partial<RespostaVersaoDoProjeto> = await resposta.json();
  return mtime ?? (resposta.status === 404 ? 'sumiu' : 'ilegivel');
}

/**
 * Null while the file may change again under the same time, so that the next look reads it anew: some disks
 * keep whole seconds only, and memory cards every other one.
 */
function horaFirme(hora: number): number | null {
  return hora % 1000 === 0 && Date.now() - hora < 2000 ? null : hora;
}
