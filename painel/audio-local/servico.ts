// What the local audio engine can do at present, and asking it for a sound and waiting for that.

import type { CorpoDe, RespostaAudioLocal, RespostaDe, TarefaDeAudio } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { escrito, registro } from '../../comum/registro.ts';
import { enviar, pedir, seResponder } from '../app/motor.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { comFigura, T } from '../i18n.ts';

export type EstadoDoAudio = Omit<RespostaAudioLocal, 'raiz' | 'dados'>;

export type ControleDaEspera = {
  /** Called once, when the engine has accepted the request. */
  aoId?: (id: string) => void;
  /** Asked before each poll. True ends the wait, and the engine's task goes on. */
  cancelado?: () => boolean;
};

type Geracao = `/api/audio-local/${'falar' | 'trilha' | 'clonar'}`;
type Gerado<Url extends Geracao> = RespostaDe<`POST ${Url}`> extends TarefaDeAudio<infer R> ? R : never;

const VALIDADE_DO_ESTADO = 60_000;
const INTERVALO = 500;
/** Making music can keep the machine too busy to answer for several seconds. */
const FALHAS_SEGUIDAS = 21;

let cache: { quando: number; valor: EstadoDoAudio } | null = null;

/** Never fails. A missing answer is not remembered, so the next call asks again. */
export async function estado(refazer = false): Promise<EstadoDoAudio> {
  if (!refazer && cache && Date.now() - cache.quando < VALIDADE_DO_ESTADO) return cache.valor;
  const valor = await seResponder(pedir('GET /api/audio-local'));
  if (valor) cache = { quando: Date.now(), valor };
  const motivo = T('o motor não respondeu');
  return valor ?? { pronto: false, voz: false, musica: false, locucao: [], vozes: [], motivo };
}

export function limparCache(): void {
  cache = null;
}

/** Posts the request and gives its task's result. `motivoDaFalha` tells what to show of a failure. */
export function gerar<Url extends Geracao>(
  url: Url,
  corpo: CorpoDe<`POST ${Url}`>,
  aoAndar?: (segundos: number) => void,
  ctl?: ControleDaEspera,
): Promise<Gerado<Url>>;
export async function gerar(
  url: Geracao,
  corpo: unknown,
  aoAndar?: (segundos: number) => void,
  { aoId, cancelado }: ControleDaEspera = {},
): Promise<unknown> {
  const id = await pedirTarefa(url, corpo);
  aoId?.(id);
  const inicio = Date.now();
  const desfecho = await seguirTarefa<{ resultado: unknown }>(id, {
    intervalo: INTERVALO,
    falhas: FALHAS_SEGUIDAS,
    enquanto: () => !cancelado?.(),
    aoAndar: () => aoAndar?.((Date.now() - inicio) / 1000),
  });
  if (desfecho.fim === 'pronto') return desfecho.tarefa.resultado;
  if (desfecho.fim === 'perdida') throw new Error(T('o motor não respondeu'));
  if (desfecho.fim === 'falhou')
    throw new Error(desfecho.tarefa.log.trim().split('\n').at(-1)?.trim() || T('não deu certo'));
  throw Object.assign(new Error('cancelado'), { cancelado: true });
}

/** Empty for a wait that was cancelled, which the person needn't be told of. */
export function motivoDaFalha(erro: unknown): string {
  return erro instanceof Error && 'cancelado' in erro ? '' : comFigura(mensagemDe(erro));
}

async function pedirTarefa(url: Geracao, corpo: unknown): Promise<string> {
  const resposta = await enviar(url, corpo)
    .then((envio) => envio.json())
    .then(registro, () => null);
  if (!resposta) throw new Error(T('o motor não respondeu'));
  if (!resposta.id) throw new Error(escrito(resposta.erro) || T('o motor recusou o pedido'));
  return escrito(resposta.id);
}
