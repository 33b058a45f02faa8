// Sound that is made instead of recorded: narration in the system's voices, and the neural voices, music
// and clones of the local audio engine.

import type { RespostaErro, RespostaNovaTarefa } from '../api.ts';

/** Refusals: 501 on a system without voices, 503 without the local audio engine, else 400. */
export type RotasDasVozes = {
  'GET /api/vozes': { query: { idioma?: string }; resposta: RespostaVozes };
  'POST /api/narrar': { corpo: PedidoDeNarracao; resposta: NarracaoDoSistema };
  'GET /api/audio-local': { resposta: RespostaAudioLocal };
  'POST /api/audio-local/falar': { corpo: PedidoDeFalaNeural; resposta: TarefaDeAudio<NarracaoNeural> };
  'POST /api/audio-local/trilha': { corpo: PedidoDeMusica; resposta: TarefaDeAudio<MusicaCriada> };
  'POST /api/audio-local/clonar': { corpo: PedidoDeClone; resposta: TarefaDeAudio<VozClonada> };
};

/** Of a failed one, the last line of the log is the whole reason. */
export type TarefaDeAudio<Resultado> = RespostaNovaTarefa<{ resultado: Resultado }>;

/** The refusal of a voice names the ids to choose from. */
export type RespostaErroDeVoz = RespostaErro & { vozes?: string[] };

/** A finished WAV, as measured on the file. */
export type SomEntregue = {
  arquivo: string;
  /** Seconds. */
  duracao: number;
  lufs: number | null;
  /** Within 1 LU of its target. */
  loudnessOk: boolean;
  /** An equal request had made the file before. */
  doCache?: true;
  aviso?: string;
};

export type Narracao = SomEntregue & {
  /** The voice's id. */
  voz: string;
  previa: boolean;
  /** What was really spoken. */
  texto: string;
  /** The preview left some of the text out. */
  cortado: boolean;
  caracteres: number;
};

export type VozDoSistema = {
  /** The full name, as the system lists it. */
  id: string;
  nome: string;
  /** "pt" */
  idioma: string;
  /** "pt_BR" */
  locale: string;
  exemplo: string;
  tipo: 'padrao' | 'personagem' | 'efeito';
  genero?: string;
};

export type RespostaVozes = {
  idioma: string | null;
  plataforma: 'macos' | 'windows';
  total: number;
  /** Of the language that was asked for, best first; all voices when none was. */
  vozes: VozDoSistema[];
  outras: VozDoSistema[];
  /** On Windows, where narration has not been proven on a real machine. */
  semProvaEmPC?: true;
  aviso?: string;
};

export type PedidoDeNarracao = {
  texto: string;
  /** The language's first voice without it. */
  voz?: string;
  idioma?: string;
  /** 0.8 to 1.3. */
  velocidade?: number;
  previa?: boolean;
  /** A label for the file's name. */
  nome?: string;
};

export type NarracaoDoSistema = Narracao & {
  idioma: string;
  locale: string;
  velocidade: number;
  /** Words a minute. */
  wpm: number;
};

export type EstadoDoAudioLocal = {
  /** The programs and their data are there. */
  pronto: boolean;
  /** The library of Brazilian voices is there. */
  voz: boolean;
  musica: boolean;
  /** The other languages that have a voice. */
  locucao: string[];
  /** What is missing. */
  motivo: string | null;
  raiz: string;
  dados: string;
};

export type RespostaAudioLocal = EstadoDoAudioLocal & { vozes: VozNeural[] };

export type VozNeural = {
  /** "neural:" and the profile. */
  id: string;
  perfil: string;
  nome: string;
  categoria: string;
  descricao: string;
  tipo: 'neural';
  clone: boolean;
  dono: string | null;
  idioma: string;
  locale: string;
  /** The one voice of another language, which takes neither tone nor style. */
  locucao?: true;
};

export type PedidoDeFalaNeural = {
  texto: string;
  voz: string;
  estilo?: string;
  /** The tone, 0.7 to 1.6; 1 is the natural voice. */
  cartoon?: number;
  previa?: boolean;
  nome?: string;
};

export type NarracaoNeural = Narracao & { nome: string; motor: 'neural' };

export type PedidoDeMusica = {
  descricao: string;
  /** 10 to 600 seconds. */
  duracao?: number;
  bpm?: number | null;
  /** The same seed makes the same music; without one every request makes another. */
  seed?: number | null;
  nome?: string;
};

export type MusicaCriada = SomEntregue & {
  descricao: string;
  seed: number;
  bpm: number | null;
  /** The musical key; empty when the engine names none. */
  tom: string;
};

export type PedidoDeClone = {
  /** The owner's name without it. */
  nome?: string;
  dono: string;
  /** A file of the person speaking. */
  amostra: string;
  /** The declaration that the voice is the person's own, or that its owner agreed in writing. */
  autorizacao: boolean;
};

export type VozClonada = { voz: string; nome: string; perfil: string; transcricao: string };
