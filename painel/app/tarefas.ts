// Long work of the engine: starting it, and following it to its end.

import type {
  CaminhoDe,
  CorpoDe,
  IdDeTarefa,
  RespostaDe,
  RespostaErro,
  RespostaNovaTarefa,
  RespostaTarefa,
  RotaQueResponde,
} from '../../comum/api.ts';
import { escrito, registro } from '../../comum/registro.ts';
import { ultimasLinhas } from '../../comum/texto.ts';
import { chave, T } from '../i18n.ts';
import { aviso, estado } from './aviso.ts';
import { enviar, pedir } from './motor.ts';

export type Regra<Resultado extends object> = {
  /** Milliseconds before each read. */
  intervalo: number;
  /** The failed reads in a row at which the engine counts as lost. */
  falhas?: number;
  /** Counts the failed reads over the whole wait: a good read doesn't forgive them. */
  somarFalhas?: boolean;
  /** Reads in all, after which nobody waits any longer. */
  leituras?: number;
  /** Asked before each read: once it says no, nobody waits any longer either. */
  enquanto?: () => boolean;
  aoAndar?: (tarefa: RespostaTarefa<Resultado>) => void;
};

export type Desfecho<Resultado extends object> =
  | { fim: 'pronto'; tarefa: RespostaTarefa<Resultado> & Resultado }
  | { fim: 'falhou' | 'cancelado'; tarefa: RespostaTarefa<Resultado> }
  /** The engine is gone, or was restarted and doesn't know the task. */
  | { fim: 'perdida'; motorRespondeu: boolean }
  | { fim: 'demorou' };

type RotaDeTarefa = RotaQueResponde<RespostaNovaTarefa>;
type RotaEm<Caminho extends string> = Extract<RotaDeTarefa, `POST ${Caminho}`>;

/** `iniciarTarefa('/api/conferir', { arquivo })`: the new task's id, or null after the refusal has been shown. */
export function iniciarTarefa<Caminho extends CaminhoDe<RotaDeTarefa>>(
  caminho: Caminho,
  corpo: CorpoDe<RotaEm<Caminho>>,
): Promise<RespostaDe<RotaEm<Caminho>>['id'] | null>;
export async function iniciarTarefa(caminho: string, corpo: unknown): Promise<string | null> {
  const resposta = await enviar(caminho, corpo)
    .then((envio) => envio.json())
    .then(registro, () => null);
  if (resposta?.id) return escrito(resposta.id);
  const motivo = resposta
    ? escrito(resposta.erro) || escrito(resposta.aviso) || T('o motor recusou o pedido')
    : T('o motor não respondeu');
  estado(motivo, 'erro');
  aviso(motivo, 'erro');
  return null;
}

/** Whatever the engine says of the task; null when it said nothing readable. Never fails. */
function lerTarefa<Resultado extends object>(
  id: IdDeTarefa<Resultado>,
): Promise<RespostaTarefa<Resultado> | RespostaErro | null> {
  // This one route tells of every kind of task, so only the id's type knows what the answer brings.
  const leitura = pedir('GET /api/tarefa', { id }) as Promise<RespostaTarefa<Resultado> | RespostaErro>;
  return leitura.catch(() => null);
}

/** Never fails and shows nothing: what each end means to the person is the caller's to say. */
export async function seguirTarefa<Resultado extends object>(
  id: IdDeTarefa<Resultado>,
  {
    intervalo,
    falhas = 5,
    somarFalhas,
    leituras = Number.POSITIVE_INFINITY,
    enquanto,
    aoAndar,
  }: Regra<Resultado>,
): Promise<Desfecho<Resultado>> {
  let falhadas = 0;
  for (let lidas = 0; lidas < leituras; lidas++) {
    await new Promise((seguir) => setTimeout(seguir, intervalo));
    if (enquanto && !enquanto()) break;
    const tarefa = await lerTarefa(id);
    if (!tarefa && ++falhadas < falhas) continue;
    if (!somarFalhas) falhadas = 0;
    if (!tarefa || !('estado' in tarefa)) return { fim: 'perdida', motorRespondeu: tarefa !== null };
    if (tarefa.estado === 'pronto') return { fim: 'pronto', tarefa };
    if (tarefa.estado === 'rodando') aoAndar?.(tarefa);
    else return { fim: tarefa.estado === 'cancelado' ? 'cancelado' : 'falhou', tarefa };
  }
  return { fim: 'demorou' };
}

/** Why a task brought no result, in the engine's words where it left any. */
export function motivoDoDesfecho<Resultado extends object>(desfecho: Desfecho<Resultado>): string {
  if (!('tarefa' in desfecho)) return T('o motor não respondeu');
  return porQueNaoOuviu(desfecho.tarefa.log.trim()) || T('não deu certo');
}

/** The engine's advice on speech models speaks of commands, which nobody types here. */
const CONSELHOS: readonly (readonly [motivo: RegExp, conselho: string])[] = [
  [
    /Nenhum outro modelo está instalado/,
    chave('Para legendar, baixe a "Legenda rápida" em Configurações ▸ Modelos de IA.'),
  ],
  [
    /o arquivo do modelo .* existe mas não carrega/,
    chave('O modelo de fala não carrega. Em Configurações ▸ Modelos de IA, apague-o e baixe-o de novo.'),
  ],
];

function porQueNaoOuviu(motivo: string): string {
  const conselho = CONSELHOS.find(([sinal]) => sinal.test(motivo))?.[1];
  return conselho ? T(conselho) : motivo;
}

/** For a task that runs without a dialog. The toast has room for all of the engine's advice, the status line for its end. */
export function avisarDaFalha<Resultado extends object>(desfecho: Desfecho<Resultado>): void {
  const motivo = motivoDoDesfecho(desfecho);
  estado(ultimasLinhas(motivo, 0), 'erro');
  aviso(motivo, 'erro');
}
