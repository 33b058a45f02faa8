// The life of a take, from its start to the stop that collects it. One runs on each track at a time. A take
// that ends by itself stays on its track until it is stopped or cancelled, so that its owner learns why.

import { rm } from 'node:fs/promises';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { GravacaoDeAudio, RespostaOk, TakeDeAudio } from '../../../../comum/api.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import { marcarPrazo } from '../../sistema/prazo.ts';
import { anotada, anotar, PAROU_SOZINHA, riscar, semResgate } from '../anotadas.ts';
import { INVENTARIO, type Inventario } from '../audio-io.ts';
import type { Gravador } from '../gravador.ts';
import { ocupar } from '../ocupado.ts';
import { argumentosDoTake } from './argumentos.ts';
import { medirDuracao, novoTake, temSom } from './arquivo.ts';
import { abrirCaptura } from './captura.ts';
import { pararEscuta } from './escuta.ts';
import { leitorDeProgresso, semLeituras } from './leituras.ts';
import { type PedidoDeEntrada, resolverEntrada } from './pedido.ts';

export type PedidoDeTake = PedidoDeEntrada &
  Partial<Record<'trilha' | 'de' | 'projeto' | 'ia', unknown>> & {
    /** Worth nothing unless someone stops it: deleted at its set length, and when this process ends. */
    descartavel?: boolean;
  };

type EmCurso = { gravacao: GravacaoDeAudio; gravador: Gravador; parada?: Promise<TakeDeAudio> };

export const JA_PAROU = 'esta gravação não existe (já parou?)';

const LEMBRAR = 40;
const ESPERA_PELO_SOM = 8000;
const PRAZOS = { interromper: 3000, matar: 6000 };

/** By track. */
const emCurso = new Map<string, EmCurso>();
/** The tracks whose start still waits for the device list or for ffmpeg. */
const abrindo = new Set<string>();
/** By id, for whoever comes back after a take has stopped at its set length. */
const concluidos = new Map<string, GravacaoDeAudio>();

/** Answers as soon as ffmpeg runs; `estado` tells whether sound comes. */
export async function iniciar(
  pedido: PedidoDeTake,
  inventario: Inventario = INVENTARIO,
): Promise<GravacaoDeAudio> {
  const trilha = escrito(pedido.trilha);
  if (!trilha) throw new Error('gravação precisa saber em qual trilha entra');
  if (emCurso.has(trilha) || abrindo.has(trilha)) throw new Error('esta trilha já está gravando');
  abrindo.add(trilha);
  try {
    const gravacao = await preparar(trilha, pedido, inventario);
    const gravador = await gravar(gravacao, pedido, inventario).catch(async (erro) => {
      await apagar(gravacao);
      throw erro;
    });
    const take = { gravacao, gravador };
    emCurso.set(trilha, take);
    acompanhar(take);
    if (!pedido.descartavel) await anotar(gravacao.id, gravacao);
    return publico(gravacao);
  } finally {
    abrindo.delete(trilha);
  }
}

/** Of a take that has not been collected yet, in whatever state. */
export function estado(id: string): GravacaoDeAudio | null {
  const take = porId(id);
  return take ? publico(take.gravacao) : null;
}

export function daTrilha(trilha: string): GravacaoDeAudio | null {
  const take = emCurso.get(trilha);
  return take ? publico(take.gravacao) : null;
}

/** A finished take; null when it is unknown or too long ago. */
export function take(id: string): GravacaoDeAudio | null {
  return concluidos.get(id) ?? null;
}

/** Completes when the file is closed and measured. A second stop meanwhile gets the same take. */
export async function parar(id: string): Promise<TakeDeAudio> {
  const take = porId(id);
  if (!take) return resgatar(id);
  take.parada ??= colher(take);
  return take.parada;
}

/** For a process that is about to end: every take is closed and kept. Never fails. */
export function pararTodas(): Promise<unknown> {
  return Promise.allSettled([...emCurso.values()].map(({ gravacao }) => parar(gravacao.id)));
}

/** Leaves neither a file nor a record. */
export async function cancelar(id: string): Promise<RespostaOk & { id: string }> {
  const take = porId(id);
  if (!take) throw new Error('esta gravação não existe');
  take.gravacao.estado = 'cancelando';
  emCurso.delete(take.gravacao.trilha);
  await take.gravador.matar();
  await apagar(take.gravacao);
  return { ok: true, id };
}

async function preparar(
  trilha: string,
  pedido: PedidoDeTake,
  inventario: Inventario,
): Promise<GravacaoDeAudio> {
  // Read before any wait: a film that plays meanwhile runs on, and the take belongs where it was asked for.
  const disparo = Date.now();
  const { op, aviso, canaisDaPlaca } = await resolverEntrada(pedido, inventario);
  if (canaisDaPlaca > 0 && (op.canal ?? 0) > canaisDaPlaca)
    throw new Error(`"${op.abrir.nome}" tem ${canaisDaPlaca} canal(is); o canal ${op.canal} não existe`);
  // One card doesn't reliably serve two processes.
  await pararEscuta();
  return {
    ...(await novoTake(escrito(pedido.projeto))),
    trilha,
    op,
    entrada: op.abrir.nome,
    de: Math.max(0, numero(pedido.de)),
    estado: 'gravando',
    disparo,
    ...semLeituras(aviso),
    ia: pedido.ia ?? null,
    interrompida: false,
  };
}

function gravar(
  gravacao: GravacaoDeAudio,
  { descartavel }: PedidoDeTake,
  { maquina }: Inventario,
): Promise<Gravador> {
  const { id, op, arquivo } = gravacao;
  const lerProgresso = leitorDeProgresso(gravacao);
  return abrirCaptura(
    {
      op,
      argumentos: (op) => argumentosDoTake(op, arquivo),
      leituras: gravacao,
      apagar: descartavel ? [arquivo] : [],
      aoProgresso(linha) {
        lerProgresso(linha);
        // The set length counts sound, so that the time which the card takes to open is not cut from it.
        if (gravacao.estado !== 'gravando' || !op.ate || gravacao.gravadoS < op.ate) return;
        // Either fails only for a take that somebody else has ended meanwhile.
        (descartavel ? cancelar(id) : parar(id)).catch(() => {});
      },
      aoFalhar() {
        if (gravacao.estado === 'gravando') gravacao.estado = 'falhou';
      },
    },
    maquina,
  );
}

function acompanhar(take: EmCurso): void {
  const { gravacao, gravador } = take;
  const desocupar = ocupar(gravacao.id, gravacao.arquivo);
  const semSom = marcarPrazo(ESPERA_PELO_SOM, () => void desistirSeMuda(take));
  void gravador.fim.then((codigo) => {
    semSom.soltar();
    desocupar();
    Object.assign(gravacao, { codigo, fim: Date.now() });
    if (gravacao.estado !== 'gravando') return;
    gravacao.interrompida = true;
    gravacao.aviso = parouSozinha(gravacao);
    gravacao.estado = codigo === 0 && gravacao.gravadoS > 0 ? 'pronto' : 'falhou';
  });
}

function parouSozinha({ gravadoS, causaFonte, log }: GravacaoDeAudio): string {
  const aos = gravadoS.toFixed(1);
  if (log.some((linha) => linha.includes('No space left')))
    return chave(
      'a gravação PAROU SOZINHA aos {n} s, sem ninguém mandar parar: o disco encheu. O take tem só o que coube — libere espaço e grave de novo.',
    ).replace('{n}', aos);
  if (causaFonte)
    return `a gravação PAROU SOZINHA aos ${aos} s, sem ninguém mandar parar: a fonte de captura disse "${causaFonte}". O take tem só o que foi captado até ali — reconecte a entrada e grave de novo.`;
  return chave(
    'a gravação PAROU SOZINHA aos {n} s, sem ninguém mandar parar: a entrada sumiu (cabo puxado? Bluetooth caiu? placa desconectada?). O take tem só o que foi captado até ali — reconecte a entrada e grave de novo.',
  ).replace('{n}', aos);
}

async function desistirSeMuda(take: EmCurso): Promise<void> {
  const { gravacao, gravador } = take;
  // The file is asked too: after a long stall of this process, the timer runs before the waiting progress is read.
  if ((await temSom(gravacao.arquivo)) || gravacao.estado !== 'gravando' || gravacao.latenciaMs !== null)
    return;
  gravacao.estado = 'falhou';
  gravacao.erro =
    `a placa "${gravacao.entrada}" não entregou nenhum áudio em 8 s — ` +
    'fone Bluetooth conectado costuma travar a captura no macOS: desconecte-o e tente de novo, ou escolha outra entrada';
  await gravador.matar();
  await apagar(gravacao);
  if (!take.parada && porId(gravacao.id)) concluir(publico(gravacao));
}

async function colher({ gravacao, gravador }: EmCurso): Promise<TakeDeAudio> {
  if (gravacao.estado === 'gravando') gravacao.estado = 'parando';
  await gravador.fechar(PRAZOS);
  const gravou = await temSom(gravacao.arquivo);
  // A file of nothing but a header would show among the media as a sound of 0 s.
  if (!gravou) await apagar(gravacao);
  // What was recorded is the better answer than 0 when ffprobe fails: the page drops a take without a length.
  const duracao = gravou ? (await medirDuracao(gravacao.arquivo)) || arredondar(gravacao.gravadoS, 3) : 0;
  await riscar(gravacao.id);
  if (!porId(gravacao.id)) throw new Error(JA_PAROU);
  const latenciaMs = gravacao.latenciaMs ?? 0;
  const pronto: TakeDeAudio = {
    ...publico(gravacao),
    estado: gravou ? 'pronto' : 'falhou',
    aviso:
      gravacao.aviso || (gravou ? '' : chave('a gravação não produziu áudio — confira a entrada escolhida')),
    duracao,
    latenciaMs,
    inicioNaLinha: arredondar(gravacao.de + latenciaMs / 1000, 3),
  };
  concluir(pronto);
  return pronto;
}

/** Moves the take to the finished ones in one step, so that whoever polls always finds it in one of the lists. */
function concluir(pronto: GravacaoDeAudio): void {
  if (porId(pronto.id)) emCurso.delete(pronto.trilha);
  concluidos.set(pronto.id, pronto);
  for (const id of [...concluidos.keys()].slice(0, -LEMBRAR)) concluidos.delete(id);
}

/** The take of an engine that has ended. */
async function resgatar(id: string): Promise<TakeDeAudio> {
  const { dono: _dono, ...nota } = await anotada(id);
  const arquivo = escrito(nota.arquivo);
  if (!(await temSom(arquivo))) return semResgate(id, JA_PAROU);
  const duracao = await medirDuracao(arquivo);
  const [de, latenciaMs] = [numero(nota.de), numero(nota.latenciaMs)];
  const pronto: TakeDeAudio = {
    // `iniciar` wrote this record.
    ...(nota as GravacaoDeAudio),
    estado: 'pronto',
    interrompida: true,
    duracao,
    latenciaMs,
    aviso: PAROU_SOZINHA.replace('{n}', duracao.toFixed(1)),
    inicioNaLinha: arredondar(de + latenciaMs / 1000, 3),
  };
  await riscar(id);
  concluir(pronto);
  return pronto;
}

function porId(id: string): EmCurso | undefined {
  return [...emCurso.values()].find(({ gravacao }) => gravacao.id === id);
}

/** `nivel` and `log` are replaced and never changed, so a shallow copy stays as it is. */
function publico(gravacao: GravacaoDeAudio): GravacaoDeAudio {
  return { ...gravacao };
}

/** A file that can't be deleted stays behind: that must not keep its track from recording again. */
async function apagar({ id, arquivo }: GravacaoDeAudio): Promise<void> {
  await riscar(id);
  await rm(arquivo, { force: true }).catch(() => {});
}
