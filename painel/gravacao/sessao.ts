// Recording sound on a track, in two stages: arming opens the input and lights the meter, and only the record
// button writes a file.

import type { GravacaoDeAudio, PedidoDeEscuta } from '../../comum/api.ts';
import { criarFila } from '../../comum/fila.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { lembrarEspera } from '../app/esperas.ts';
import { APP } from '../app/estado.ts';
import { pedir, pedirAoSair, recusou, seResponder } from '../app/motor.ts';
import { trilhaPorId } from '../app/projeto.ts';
import { REC } from '../app/rec.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { agulhaTocando } from '../previa.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { trilhaParaGravar } from '../trilhas/novas.ts';
import { entradaEscolhida, garantirEntrada, monoOuEstereo } from './entradas.ts';
import { lerMarco } from './lugar.ts';
import { pintarAviso, pintarBarraRec, pintarEstado, pintarNivel, pintarTempo } from './pintar.ts';
import { type Destino, receberTake } from './take.ts';

const INTERVALO_DO_NIVEL = 140;

/**
 * Gestures run one after the other. A disarm that overtook a start would leave the microphone open behind a
 * hidden bar, and a second press during a start would start a second take.
 */
const naVez = criarFila();

/** Of the running take. */
let destino: Destino = { abertura: 0, marco: null };
/** What the engine last told of the running take. */
let leitura: GravacaoDeAudio | null = null;
let lendoNivel = false;

export function alternarArmar(idTrilha: string): Promise<void> {
  return naVez(() => (REC.trilha === idTrilha ? desarmar() : armarRec(idTrilha)));
}

export async function armarPrimeiraTrilha(): Promise<void> {
  if (APP.projeto.trilhas.some(({ tipo }) => tipo === 'audio')) await alternarArmar(trilhaParaGravar().id);
  else recusarAcao(T('crie uma trilha de áudio primeiro'));
}

/** Collects a running take first. Never fails, even with the engine gone. */
export function desarmarRec(): Promise<void> {
  return naVez(desarmar);
}

/** Starts a take, or stops the running one. */
export function dispararRec(): Promise<void> {
  return naVez(async () => {
    if (!REC.id) await iniciarTake();
    else if (await pararRec()) await escutarEntrada({ calada: true });
  });
}

/** Another input, channel or channel count, which an armed track listens to at once. */
export function escolherCaptura(
  escolha: Partial<Pick<typeof REC, 'fonte' | 'canais' | 'canal'>>,
): Promise<void> {
  return naVez(async () => {
    if (escolha.fonte && escolha.fonte !== REC.fonte) REC.canal = null;
    Object.assign(REC, escolha);
    if (!REC.trilha || !(await garantirEntrada())) return;
    pintarBarraRec();
    await escutarEntrada();
  });
}

/** After the recording settings were saved. "The system's input" leaves the bar's choice as it is. */
export function seguirAjustesDeGravacao(): Promise<void> {
  const fonte = escrito(APP.config.recEntrada);
  return escolherCaptura({ canais: monoOuEstereo(APP.config.recCanais), ...(fonte && { fonte }) });
}

/** The engine outlives a page that is closed or reloaded, and would record on. The take's file stays. */
export function largarEntrada(): void {
  if (REC.id) {
    pedirAoSair('POST /api/gravacao/parar', { id: REC.id });
    lembrarTake(REC.id);
  }
  if (REC.trilha) pedirAoSair('POST /api/gravacao/desarmar', {});
}

async function armarRec(idTrilha: string): Promise<void> {
  if (trilhaPorId(idTrilha)?.tipo !== 'audio') return aviso(T('só trilha de áudio grava'));
  if (!(await garantirEntrada({ reler: true }))) return;
  REC.trilha = idTrilha;
  pintarBarraRec();
  pintarCabecasTrilha();
  await escutarEntrada();
}

async function desarmar(): Promise<void> {
  try {
    await pararRec();
  } finally {
    pararRelogioRec();
    await seResponder(pedir('POST /api/gravacao/desarmar', {}));
    REC.trilha = null;
    pintarBarraRec();
    pintarCabecasTrilha();
  }
}

/** `calada` puts a refusal in the warning line, so that it doesn't replace the toast about the last take. */
async function escutarEntrada({ calada = false } = {}): Promise<void> {
  // A running take holds the input, and its own readings feed the meter.
  if (REC.id) return;
  pararRelogioRec();
  pintarNivel();
  const escuta = await pedir('POST /api/gravacao/escutar', captura()).catch(() => null);
  if (escuta && !recusou(escuta)) return ligarRelogioRec();
  const motivo = escuta?.erro ?? T('não consegui abrir a entrada');
  if (calada) pintarAviso(motivo);
  else aviso(motivo, 'erro');
}

async function iniciarTake(): Promise<void> {
  const trilha = trilhaPorId(REC.trilha ?? '');
  if (trilha?.tipo !== 'audio')
    return aviso(T('arme uma trilha de áudio primeiro (o ● na cabeça da trilha)'));
  if (recusarTrancada(trilha)) return;
  destino = { abertura: APP.abertura, marco: null };
  const gravacao = await pedir('POST /api/gravacao/iniciar', {
    ...captura(),
    trilha: trilha.id,
    de: VISTAS.agulha(),
    projeto: APP.projeto.nome || 'sessao',
    taxa: numero(APP.config.recTaxa) || 48_000,
    bits: numero(APP.config.recBits) || 24,
  }).catch(() => null);
  if (!gravacao || recusou(gravacao))
    return aviso(gravacao?.erro ?? T('não consegui começar a gravar'), 'erro');
  leitura = gravacao;
  REC.id = gravacao.id;
  REC.t0 = Date.now();
  pintarBarraRec();
  // The poll isn't running when the listen before this take was refused.
  ligarRelogioRec();
}

/** Stops the running take and puts it on its track. False when the engine didn't answer. */
async function pararRec(): Promise<boolean> {
  const { id } = REC;
  if (!id) return true;
  REC.id = null;
  pintarEstado(T('gravando…'));
  const contado = lembrarTake(id);
  const take = await pedir('POST /api/gravacao/parar', { id }).catch(() => null);
  contado();
  if (!take) {
    semTake(T('a gravação terminou mas não consegui recolher o take'));
    return false;
  }
  if (recusou(take)) {
    await resgatar(take.erro);
    return true;
  }
  REC.ultimoTake = take;
  if (take.estado === 'falhou' || !(take.duracao > 0))
    semTake(take.aviso || T('a gravação não produziu áudio — confira a entrada escolhida'));
  else await receberTake(take, destino);
  return true;
}

function lembrarTake(id: string): () => void {
  return lembrarEspera('take', { id, familia: 'gravacao', arquivo: leitura?.arquivo ?? '' });
}

/** The engine knows of no such take. One that was started after a crash doesn't, though the file is there. */
async function resgatar(motivo: string): Promise<void> {
  const info = leitura && (await seResponder(pedir('GET /api/sondar', { f: leitura.arquivo })));
  if (!leitura || !info?.duracao) return semTake(motivo);
  const { duracao } = info;
  const latenciaMs = leitura.latenciaMs ?? 0;
  const alerta = chave(
    'a gravação PAROU SOZINHA aos {n} s. O take tem só o que foi gravado até ali.',
  ).replace('{n}', duracao.toFixed(1));
  const medidas = { duracao, latenciaMs, inicioNaLinha: leitura.de + latenciaMs / 1000 };
  await receberTake(
    { ...leitura, ...medidas, estado: 'pronto', interrompida: true, aviso: alerta, diagnostico: null },
    destino,
  );
}

function semTake(motivo: string): void {
  pintarEstado(T('não gravou'));
  aviso(motivo, 'erro');
}

function captura(): PedidoDeEscuta {
  const multicanal = (entradaEscolhida()?.canais ?? 0) > 2;
  return { entrada: REC.fonte, canais: REC.canais, canal: multicanal ? REC.canal : null };
}

function ligarRelogioRec(): void {
  REC.relogio ??= window.setInterval(pulsarRec, INTERVALO_DO_NIVEL);
}

function pararRelogioRec(): void {
  window.clearInterval(REC.relogio ?? undefined);
  REC.relogio = null;
}

/** One reading at a time, so that a busy engine doesn't collect a backlog. A lost one is made up by the next. */
async function pulsarRec(): Promise<void> {
  if (REC.id) destino.marco = lerMarco(destino.marco, agulhaTocando());
  if (lendoNivel) return;
  lendoNivel = true;
  await (REC.id ? lerTake(REC.id) : lerEscuta()).finally(() => {
    lendoNivel = false;
  });
}

async function lerEscuta(): Promise<void> {
  const { relogio } = REC;
  const escuta = await seResponder(pedir('GET /api/gravacao/escuta'));
  if (!escuta || REC.id || REC.relogio !== relogio) return;
  if (!('nivel' in escuta)) return pintarNivel();
  pintarNivel(escuta.nivel, escuta.picosEstourados);
  if (escuta.aviso) pintarAviso(escuta.aviso);
}

async function lerTake(id: string): Promise<void> {
  const gravacao = await pedir('GET /api/gravacao/estado', { id }).catch(() => null);
  if (!gravacao || REC.id !== id) return;
  if (recusou(gravacao)) {
    // A take that the engine knows, whose input never delivered, has no file.
    if ('estado' in gravacao) leitura = null;
    return encerrarSozinho(id, gravacao.erro);
  }
  leitura = gravacao;
  mostrarLeitura(gravacao);
  if (gravacao.estado === 'pronto' || gravacao.estado === 'falhou') await encerrarSozinho(id);
}

function mostrarLeitura({ nivel, estourou, gravadoS, aviso: alerta }: GravacaoDeAudio): void {
  pintarNivel(nivel, estourou);
  pintarTempo(gravadoS);
  if (alerta) pintarAviso(alerta);
}

/** A take that ended without a stop. With an `erro` the engine has dropped it, and nothing is left to collect. */
function encerrarSozinho(id: string, erro?: string): Promise<void> {
  return naVez(async () => {
    if (REC.id !== id) return;
    if (erro) {
      REC.id = null;
      await resgatar(erro);
    }
    if (await pararRec()) await escutarEntrada({ calada: true });
  });
}
