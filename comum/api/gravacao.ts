// Recording sound: the machine's devices, the armed input's meter, takes, and spoken input.

import type { RespostaOk } from '../api.ts';
import type { TakeDeVideo } from './gravacao-video.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaGravacao = {
  'GET /api/audio/entradas': { resposta: PlacasDeAudio };
  'GET /api/audio/som-do-computador': { resposta: SomDoComputador };
  'POST /api/gravacao/escutar': { corpo: PedidoDeEscuta; resposta: EscutaDeAudio };
  'GET /api/gravacao/escuta': { resposta: NivelDeEscuta | { escutando: false } };
  'POST /api/gravacao/desarmar': { resposta: RespostaOk };
  'POST /api/gravacao/iniciar': { corpo: PedidoDeGravacao; resposta: GravacaoDeAudio };
  /** Of a running take, or of one of the last that have ended. */
  'GET /api/gravacao/estado': { query: { id: string }; resposta: GravacaoDeAudio };
  'POST /api/gravacao/parar': {
    corpo: { id: string };
    resposta: TakeDeAudio & { diagnostico: DiagnosticoDoTake | null };
  };
  'POST /api/gravacao/cancelar': { corpo: { id: string }; resposta: RespostaOk & { id: string } };
  /** Takes of sound, screen, camera or phone that were started in a page and not stopped there. */
  'GET /api/gravacoes-abertas': { resposta: { ids: string[] } };
  /** Stops it, unless that was done because its page had gone. */
  'POST /api/gravacoes-abertas/recolher': { corpo: { id: string }; resposta: TakeDeAudio | TakeDeVideo };
  'POST /api/voz/ouvir/iniciar': { corpo: { entrada?: string }; resposta: GravacaoDeAudio };
  /** With `soltou` the person had let go before the microphone was open: nothing in it was said to the program. */
  'POST /api/voz/ouvir/parar': {
    corpo: { id: string; soltou?: boolean; idioma?: string; prompt?: string };
    resposta: RespostaNovaTarefa<ComandoOuvido>;
  };
  'POST /api/diretor/ouvir/iniciar': { corpo: { entrada?: string }; resposta: GravacaoDeAudio };
  'POST /api/diretor/ouvir/parar': {
    corpo: { id: string; soltou?: boolean; idioma?: string };
    resposta: RespostaNovaTarefa<{ texto: string; idioma: string }>;
  };
};

export type DispositivosDeAudio = { entradas: EntradaDeAudio[]; saidas: SaidaDeAudio[] };
/** `aviso` says why this system will never list an input. */
export type PlacasDeAudio = DispositivosDeAudio & { aviso?: string };

type DispositivoDeAudio = {
  /** Its name, as a rule, and never its place in a list. */
  id: string;
  nome: string;
  fabricante: string;
  /** 0 when the system doesn't tell. */
  canais: number;
  /** Hz; 0 when the system doesn't tell. */
  taxa: number;
  /** How it is connected: "usb", "bluetooth" and so on. */
  transporte: string;
  padrao: boolean;
};

export type EntradaDeAudio = DispositivoDeAudio & {
  somDoComputador: boolean;
  /** To be shown before recording; empty when there is nothing to say. */
  aviso: string;
  /** On Windows: the unique name that tells two equal cards apart. It serves as an id too. */
  alternativo?: string;
  /** On Windows. */
  bits?: number;
  /** The computer's own sound, captured without a virtual device. */
  nativa?: true;
};

/** `aviso` is told on macOS, `ok` on Windows. */
export type SaidaDeAudio = DispositivoDeAudio & { aviso?: string; ok?: boolean };

export type SomDoComputador =
  | { disponivel: true; nativa?: true; entradas: EntradaDeAudio[]; aviso: string }
  | { disponivel: false; entradas: []; porque: string; comoResolver: { texto: string; comando: string } };

export type PedidoDeEscuta = {
  entrada: string;
  /** 2 is stereo, anything else mono. */
  canais?: number;
  /** One channel of the input, counted from 1. */
  canal?: number | null;
};

export type PedidoDeGravacao = PedidoDeEscuta & {
  /** Any text: one take at a time runs under it. */
  trilha: string;
  taxa?: number;
  /** 16, 24 or 32. */
  bits?: number;
  /** The second of the timeline at which it starts. */
  de?: number;
  /** Names the take's folder. */
  projeto?: string;
};

/** LUFS and dBFS, with -99 for silence. `quando` is in milliseconds since 1970, and 0 before any reading. */
export type NivelDeEntrada = { lufs: number; picoE: number; picoD: number; quando: number };

type Captacao = {
  id: string;
  /** The device's name. */
  entrada: string;
  /** From the request to the first sample; null until sound has come. */
  latenciaMs: number | null;
  gravadoS: number;
  /** How many readings of the meter clipped. */
  estourou: number;
  nivel: NivelDeEntrada;
  /** The device's warning, or why the sound ended. */
  aviso: string;
  /** The last complaints of the programs. */
  log: string[];
};

export type EscutaDeAudio = Captacao & { estado: 'escutando' | 'falhou' };

export type NivelDeEscuta = Pick<EscutaDeAudio, 'entrada' | 'estado' | 'nivel' | 'aviso'> & {
  picosEstourados: number;
};

/** How ffmpeg opens a device at this moment. */
export type AberturaDeAudio = { entrada: string; nome: string } & (
  | { formato: 'avfoundation' | 'dshow' | 'sistema' }
  | { formato: 'simulado'; perfil: string; atrasoMs: number; canaisSimulados: number; fifo?: string }
);

export type ParametrosDeGravacao = {
  abrir: AberturaDeAudio;
  taxa: number;
  bits: 16 | 24 | 32;
  /** Written to the file. */
  canais: 1 | 2;
  canal: number | null;
  /** Delivered by the input. */
  canaisDisponiveis: number;
  /** Seconds of sound after which the take stops by itself; 0 for never. */
  ate: number;
};

export type GravacaoDeAudio = Captacao & {
  trilha: string;
  arquivo: string;
  op: ParametrosDeGravacao;
  de: number;
  /** A take that ended by itself is `pronto` or `falhou`, and still has to be stopped or cancelled. */
  estado: 'gravando' | 'parando' | 'pronto' | 'falhou' | 'cancelando';
  /** When it was asked for, in milliseconds since 1970. */
  disparo: number;
  /** Whatever the caller attached. */
  ia: unknown;
  /** ffmpeg ended although nobody asked it to. */
  interrompida: boolean;
  /** The last words of the program that captures the computer's sound. */
  causaFonte?: string;
  /** Of an input that never delivered. Such a take is over, and there is nothing left to stop. */
  erro?: string;
  /** How and when ffmpeg ended. */
  codigo?: number | null;
  fim?: number;
  duracao?: number;
  /** `de` plus the latency: where the clip starts. */
  inicioNaLinha?: number;
};

/** A recording that was stopped. Only one that is `pronto` has a file. */
export type TakeDeAudio = GravacaoDeAudio & { latenciaMs: number; duracao: number; inicioNaLinha: number };

/** Levels are dBFS and LUFS, with -99 for silence. */
export type DiagnosticoDoTake = {
  pico: number;
  rms: number | null;
  lufs: number | null;
  silencios: { de: number; ate: number }[];
  vazio: boolean;
  saturou: boolean;
  veredito: string;
};

/** `textoGuiado` is a second reading, guided by the request's prompt; empty when there was none. */
export type ComandoOuvido = { texto: string; textoGuiado: string; idioma: string };
