// The preview's mixing desk: each element has a fader and a panner, and all meet in the master. Elements
// by themselves can neither pan nor go above full volume, and the meters read what really leaves.

import { ganhoDoClipe } from '../../comum/ganho.ts';
import { limitar } from '../../comum/numeros.ts';
import type { Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import type { ClipeAchado } from './cena.ts';
import { type Retido, rotuloDeDb } from './niveis.ts';

export type Sonda = { analisador: AnalyserNode; dados: Float32Array<ArrayBuffer> };

type Grafo = { ctx: AudioContext; mestre: GainNode; esquerda: Sonda; direita: Sonda };

type Ligacao = {
  fonte: MediaElementAudioSourceNode;
  ganho: GainNode;
  pan: StereoPannerNode;
  /** Of the track that the element sounds for. */
  medidor: Sonda;
  /** Where gain and pan are headed: scheduling the same value on every frame would pile up events. */
  alvo: { ganho: number; pan: number };
};

type Mix = {
  /** Null before its first use, and where the platform has none. */
  grafo: Grafo | null;
  nos: Map<HTMLMediaElement, Ligacao>;
  /** Linear, 0 to 2. */
  volumeMestre: number;
  /** By track id. */
  medidores: Map<string, Sonda & Retido>;
};

export const MIX: Mix = { grafo: null, nos: new Map(), volumeMestre: 1, medidores: new Map() };

/** An element can be given a source node only once. */
const fontes = new WeakMap<HTMLMediaElement, MediaElementAudioSourceNode>();

/** Time constants in seconds: a level that jumps is heard as a click. */
const SUAVIDADE = { ganho: 0.015, pan: 0.02 };

/** Samples: short enough for the peak of a consonant, long enough for a steady number. */
const JANELA = { mestre: 1024, trilha: 512 };

/** A graph made without a gesture of the person stays silent, without any error, until it is resumed. */
export function acordarMixer(): void {
  const ctx = iniciarMixer()?.ctx;
  // The next gesture tries again.
  if (ctx?.state === 'suspended') ctx.resume().catch(() => {});
}

/** Gives the element the level and the pan that its clip has at timeline second `t`. */
export function mixarClipe(el: HTMLMediaElement, { c, trilha }: ClipeAchado, t: number): void {
  aplicarGanho(el, ganhoDoClipe(c, trilha, APP.projeto.trilhas, t), trilha.pan ?? 0, trilha.id);
}

export function desligarDoMixer(el: HTMLMediaElement): void {
  const ligacao = MIX.nos.get(el);
  if (!ligacao) return;
  for (const no of [ligacao.fonte, ligacao.ganho, ligacao.pan]) no.disconnect();
  MIX.nos.delete(el);
}

export function definirMestre(g: number): void {
  MIX.volumeMestre = limitar(g, 0, 2);
  MIX.grafo?.mestre.gain.setTargetAtTime(MIX.volumeMestre, MIX.grafo.ctx.currentTime, SUAVIDADE.ganho);
  elemento('mestre-db').textContent = `${rotuloDeDb(MIX.volumeMestre)} dB`;
}

function iniciarMixer(): Grafo | null {
  if (MIX.grafo || typeof AudioContext === 'undefined') return MIX.grafo;
  const ctx = new AudioContext();
  const mestre = new GainNode(ctx, { gain: MIX.volumeMestre });
  // One meter a side: a sum would hide a clip that sounds on one side only.
  const lados = new ChannelSplitterNode(ctx, { numberOfOutputs: 2 });
  const [esquerda, direita] = [criarSonda(ctx, JANELA.mestre), criarSonda(ctx, JANELA.mestre)];
  mestre.connect(ctx.destination);
  mestre.connect(lados);
  lados.connect(esquerda.analisador, 0);
  lados.connect(direita.analisador, 1);
  MIX.grafo = { ctx, mestre, esquerda, direita };
  return MIX.grafo;
}

function criarSonda(ctx: AudioContext, amostras: number): Sonda {
  return { analisador: new AnalyserNode(ctx, { fftSize: amostras }), dados: new Float32Array(amostras) };
}

function aplicarGanho(el: HTMLMediaElement, linear: number, panorama: number, trilhaId: Trilha['id']): void {
  const alvo = { ganho: Math.max(0, linear), pan: limitar(panorama, -1, 1) };
  const ligacao = ligarNoMixer(el, trilhaId, alvo);
  if (!ligacao) {
    el.volume = Math.min(1, alvo.ganho);
    return;
  }
  const agora = ligacao.ganho.context.currentTime;
  if (alvo.ganho !== ligacao.alvo.ganho)
    ligacao.ganho.gain.setTargetAtTime(alvo.ganho, agora, SUAVIDADE.ganho);
  if (alvo.pan !== ligacao.alvo.pan) ligacao.pan.pan.setTargetAtTime(alvo.pan, agora, SUAVIDADE.pan);
  ligacao.alvo = alvo;
}

/** A new binding starts at `alvo`: on its way down from 1, a muted clip would be heard. */
function ligarNoMixer(el: HTMLMediaElement, trilhaId: string, alvo: Ligacao['alvo']): Ligacao | null {
  const grafo = iniciarMixer();
  if (!grafo) return null;
  const { ctx, mestre } = grafo;
  const medidor = medidorDaTrilha(ctx, trilhaId);
  const existente = MIX.nos.get(el);
  if (existente) {
    if (existente.medidor !== medidor) {
      existente.pan.disconnect(existente.medidor.analisador);
      existente.pan.connect(medidor.analisador);
      existente.medidor = medidor;
    }
    return existente;
  }

  const fonte = criarFonte(ctx, el);
  if (!fonte) return null;
  const ganho = new GainNode(ctx, { gain: alvo.ganho });
  const pan = new StereoPannerNode(ctx, { pan: alvo.pan });
  fonte.connect(ganho).connect(pan).connect(mestre);
  pan.connect(medidor.analisador);
  el.volume = 1;
  const ligacao = { fonte, ganho, pan, medidor, alvo };
  MIX.nos.set(el, ligacao);
  return ligacao;
}

function medidorDaTrilha(ctx: AudioContext, id: string): Sonda {
  const medidor = MIX.medidores.get(id) ?? { ...criarSonda(ctx, JANELA.trilha), pico: 0, queda: 0 };
  MIX.medidores.set(id, medidor);
  return medidor;
}

function criarFonte(ctx: AudioContext, el: HTMLMediaElement): MediaElementAudioSourceNode | null {
  try {
    const fonte = fontes.get(el) ?? ctx.createMediaElementSource(el);
    fontes.set(el, fonte);
    return fonte;
  } catch {
    // The element plays by its own volume: without pan, meter or a level above 1.
    return null;
  }
}
