// The project record: the one document that page, engine, command line and agents edit.
// It stores decisions, never pixels. Times are seconds, positions and sizes fractions of the frame.

import type { ParteDoMovimento } from '../camera.ts';
import type { CampoDeFade, FadeCortado } from '../clipes.ts';
import type { BordaNaPausa } from '../cortes.ts';
import type { QuadroDasChaves } from '../quadro-das-chaves.ts';
import type { Trecho } from './tempo.ts';

/** A voice by the microphone, a text that was read out, or a song. */
export type ModoDeFazer = 'gravado' | 'narrado' | 'composto';
export type TipoDeTrilha = 'video' | 'audio' | 'texto';
export type NomeDeCurva = 'linear' | 'entrar' | 'sair' | 'ambos';

/** Keys that a record's own table doesn't name are carried through untouched, whoever wrote them. */
type Estranhas = { [chave: string]: unknown };

export type Projeto = {
  versao: number;
  nome: string;
  formato: string;
  resolucao: string;
  codec: string;
  codecAudio: string;
  bitrate: string;
  fps: number;
  encaixe: string;
  neural: string | null;
  destino: string | null;
  rede: string | null;
  fundoTransparente: boolean;
  nitidez: number;
  denoise: number;
  grao: number;
  abreEmPreto: number;
  fechaEmPreto: number;
  trilhas: Trilha[];
  audio: AudioDoProjeto;
  marca: Marca;
  saida: string;
  /** Runs of plans and of the correction loop, append-only. */
  historico?: unknown[];
  /** True marks a template file. */
  modelo?: boolean;
  /** Somebody chose `formato`: the first picture leaves it as it is. */
  _formatoEscolhido?: boolean;
  /** The file that holds the film before, of a project that was started over. No save writes there. */
  _arquivoAnterior?: string;
  /**
   * Another one after each edit of an agent, which the editor joins with what it hasn't saved yet. A later one is greater:
   * an undo brings an earlier one back.
   */
  _edicaoDeAgente?: string;
  /** What somebody has written over the words that are heard in each file. Captions are made of both. */
  _escritas?: { [arquivo: string]: Escrita[] };
  /**
   * Which version of each file was heard for the captions, or cut by the quick screen, as the engine tells it by the content: people
   * record a take again over the same file. None is known of films of earlier versions.
   */
  _versoes?: { [arquivo: string]: string };
  /** Of a film that was made on the quick screen: what that screen's fields asked for. */
  _rapido?: PedidoRapido;
} & Estranhas;

/** The files in the order of choosing, and the ids and texts of the other fields. */
export type PedidoRapido = {
  caminhos: string[];
  receita: string;
  gancho: string;
  legenda: string;
  corte: string;
};

type AudioDoProjeto = {
  ducking: boolean;
  duckingTrilha: string;
  /** Of ducking that "Música" has laid: its song alone gives way, and to all else. */
  soAMusica?: boolean;
  normalizar: number | null;
} & Estranhas;

export type Marca = {
  arquivo: string;
  posicao: string;
  tamanho: number;
  opacidade: number;
  margem: number;
} & Estranhas;

export type Trilha = {
  id: string;
  tipo: TipoDeTrilha;
  nome: string;
  cor: string;
  mudo: boolean;
  solo: boolean;
  trancada: boolean;
  oculta: boolean;
  volume: number;
  opacidade: number;
  altura: number;
  clipes: Clipe[];
  textos: Cartela[];
  /** Volume over timeline seconds, values 0 to 2. */
  envelope?: string;
  mostrarEnvelope?: boolean;
  pan?: number;
  /** Its height before it was folded by a double click. */
  _alturaAntes?: number;
} & Estranhas;

export type Clipe = {
  caminho: string;
  inicio: number;
  entrada: number;
  saida: number | null;
  velocidade: number;
  envelopeVelocidade: string;
  mostrarEnvVel: boolean;
  suave: boolean;
  reverso: boolean;
  congelar: number;
  espelhar: boolean;
  girar: number;
  volume: number;
  esticarX: number;
  esticarY: number;
  mudo: boolean;
  fadeEntrada: number;
  fadeSaida: number;
  fadeAudioEntrada: number;
  fadeAudioSaida: number;
  /** Voice treatment: a partial record over its neutral values. */
  audio: { [campo: string]: unknown } | null;
  limparIA: number;
  movimento: string;
  movimentoForca: number;
  chaves: Chave[] | null;
  mostrarChaves: boolean;
  log: string;
  logExposicao: number;
  filtro: string;
  cor: Cor | null;
  vinheta: number;
  opacidade: number;
  recorte: Recorte | null;
  chroma: Chroma | null;
  transicao: string;
  transicaoDuracao: number;
  id?: string;
  /** Face-follow keys, in seconds of the source file. */
  rosto?: Rosto | null;
  /** The measured length of the file; null or absent while nobody knows it. */
  _duracaoArquivo?: number | null;
  /** The sound channels of the file: 0 for a silent one, absent while nobody knows. */
  _canais?: number;
  /** How they are arranged, such as "stereo" or "5.1"; empty when the file doesn't tell. */
  _arranjo?: string;
  /** Tells it from every other clip, through undo and saving; a copy never has the same. */
  _id?: string;
  /** Clips that share it move and trim together. */
  grupo?: string;
  /** The clip's transition was set when it was moved over its neighbour, and goes when they part. */
  _crossfadeAuto?: boolean | undefined;
  /** The seconds by which it and the next clip overlapped when somebody chose its transition, or a plain cut. */
  _escolhidaEm?: number | undefined;
  /** The edges that a transition has moved into the pause beside them. */
  _naPausa?: { entrada?: BordaNaPausa; saida?: BordaNaPausa } | undefined;
  /**
   * Seconds of its file, or of a still, by which it lasts longer for its transition; 0 while no clip follows that it could pass
   * into.
   */
  _duraMais?: number;
  /** Of fades that a cut went through. */
  _fadesCortados?: { [campo in CampoDeFade]?: FadeCortado } | undefined;
  /** Of a ready move that a cut went through. */
  _parteDoMovimento?: ParteDoMovimento | undefined;
  _quadroDasChaves?: QuadroDasChaves | undefined;
  /** What a cut left of a ramp, as `envelopeVelocidade` has it in rounded numbers, and in exact ones. */
  _rampaCortada?: { escrita: string; exata: string } | undefined;
  /** The name of a shot, which its pieces share. */
  _plano?: string;
  /** The second of its file at which its take begins, where the person divided it in a pause that was cut out before. */
  _tomadaDesde?: number | undefined;
  /** To which shot it belongs, if it lies over the film or is heard under it. */
  _laco?: Laco | undefined;
  /** Its end in its file, or a still's length, since it gave way to the next clip of its track, and what that was before. */
  _cedeu?: { agora: number; antes: number } | undefined;
  /** Its start in its file since there is no room for all of it at the film's start, and what that was before. */
  _comecava?: { agora: number; antes: number } | undefined;
  /** An agent took `encurtou` seconds off it, which left its end at `fim` and the next clip at `seguinte`. */
  _porFechar?: { encurtou: number; fim: number; seguinte: number } | undefined;
  /** How the program made its sound, which tells what that is; absent for a file that came from elsewhere. */
  _feito?: ModoDeFazer | undefined;
  /** The text that was read out in it. */
  _narra?: string | undefined;
  /** Music that was laid under a whole film: it ends with it, and no cut of the film divides it. */
  _simplesMusica?: boolean;
  /** The volume and the ducking voice that were set for such music, and the volume of other sounds that give way to a voice. */
  _posta?: { volume: number; voz: string };
  /** Somebody speaks in it, as on the track with this id: music gives way to both. */
  _falaCom?: string | undefined;
  /**
   * What is struck on the text screen, and not cut out yet. Earlier versions kept a flag for each word of its file's
   * transcript: 1 kept, 0 struck.
   */
  textoCortado?: Risco[] | number[];
  /** The pauses that were found in its file, and the stretches between them, until they are cut or hidden. */
  _silencios?: Trecho[];
  _trechosComSom?: Trecho[];
  /** Captions that a trim hides, timed in seconds of the clip's file. A trim that plays them again puts them back. */
  _legendasGuardadas?: Cartela[];
  /** Known to the open page only, and never saved: its file doesn't play. */
  _erroMidia?: string;
} & Estranhas;

export type Cartela = {
  texto: string;
  inicio: number;
  fim: number;
  posicao: string;
  deslocaX: number;
  deslocaY: number;
  tamanho: number;
  cor: string;
  fonte: string;
  estilo: string;
  animacao: string;
  /** Times relative to the card's start. */
  palavras: PalavraCronometrada[] | null;
  corAtiva: string;
  maiusculas: boolean;
  sfx: string;
  /** 'rajada' for one or two words at a time, which may stand for less than other cards. */
  ritmo?: string;
  /** Its caption model shows the words one by one. */
  porPalavra?: boolean | undefined;
  /** 'legenda' for a caption that an agent had made from speech, 'srt' for one of a file, 'titulo' for a title. */
  origem?: string;
  /** The `id` of the clip that an agent's caption was made from. */
  clipe?: string;
  /** The name of the file that it came from. */
  fonteSrt?: string;
  /** The agent's call that wrote it: the same call again finds it. */
  pedido?: string;
  /** What a caption says that is drawn as a whole, timed as `palavras` are. No drawing reads it. */
  _ditas?: PalavraCronometrada[] | undefined;
  /** Its end before it gave way to another card or to the video's end. Other programs read it. */
  fimOriginal?: number;
  /** It would stand from `de` to `ate`, and was left from `inicio` to `fim`. An edge that was moved since is its own. */
  _cedeu?: { inicio: number; fim: number; de: number; ate: number } | undefined;
  /** The media file in which a caption's words were heard. */
  _ouvidaEm?: string;
  /** The second of that file at which the card begins, or began before it gave way. */
  _ouvidaAos?: number;
  /**
   * What a line of a subtitle file translates, in seconds of the media file. The second `aos` is said `em` seconds behind the line's
   * start, as long as that lasts for `dura`.
   */
  _traduz?: (Trecho & { arquivo: string; aos: number; em: number; dura: number }) | undefined;
  /** Seconds behind its words at which somebody has put it. */
  _afastada?: number | undefined;
  /** The `_id` of the clip in which the program reads it out, until a hand moves the card on. */
  _narrada?: string | undefined;
  /** As in a clip, for a card that somebody typed. */
  _laco?: Laco | undefined;
  /** The format that its place was chosen for, where the film has another one by now. */
  _formato?: string | undefined;
  /** Its size in one format, where it had to be smaller than `inteiro`. One that was chosen since holds for all of them. */
  _menorEm?: { formato: string; tamanho: number; inteiro: number } | undefined;
  /** An edge was dragged: timed words may lie outside of the card, where a drag back finds them. */
  _aparada?: boolean | undefined;
} & Estranhas;

export type PalavraCronometrada = {
  texto: string;
  de: number;
  ate: number;
  /** Nobody says it: it was typed beside the words that are said, and goes with them. */
  posta?: true;
  /** Earlier versions noted so that somebody has deleted what was said right after it, or before it. */
  calou?: true;
  /**
   * What the program heard in it, and wrote. Of several words that somebody wrote for one, the first has all of that. Not known of
   * captions that came from a file, or from an earlier version.
   */
  ouvida?: string;
  /** From when to when its file says it. Captions of earlier versions know only when their first word begins. */
  aos?: readonly [de: number, ate: number];
  /** It begins a line of a text that is drawn word by word, though nobody says it. Never saved. */
  abreLinha?: true;
};

/** In seconds of the media file. Without a text, somebody has deleted what is said there. */
export type Escrita = Trecho & { texto?: string };

/** Words in a row that are struck, with the text of the first and of the last one. In seconds of the media file. */
export type Risco = { de: number; ate: number; primeira: string; ultima: string };

/** To which shot a thing belongs. See cortes/lacos.ts. */
export type Laco = {
  /** The shot's `_plano`. */
  plano: string;
  /** The second of the shot's file over which it begins, or of a photo's time. 0 is its beginning, whatever it plays. */
  segundo: number;
  /** Seconds by which it begins later than that, or earlier. */
  atraso: number;
  /** How far from there it stood when this was written. Elsewhere, this is no longer true. */
  longe: number;
  /** It lies over this shot alone, and leaves with it. */
  seu?: boolean;
  /** How long a title is that ends with its shot until that is as long again. */
  dura?: number;
};

/**
 * A transform keyframe; `t` counts from the clip's start on the timeline. A trim or a cut leaves keys before 0 and
 * after the clip's end: the movement at its edges runs from and to them.
 */
export type Chave = {
  t: number;
  escala: number;
  x: number;
  y: number;
  rotacao: number;
  opacidade: number;
  /** Easing of the segment that starts here; absent is `ambos`. */
  curva?: NomeDeCurva;
  /**
   * Why the `t` of a clip's only key counts, though the clip stands still: the film's second at which the needle stood when a
   * value was set, or `marcado` where somebody made a key. A value at another moment then begins a motion from there. Without
   * this note it goes into the key.
   */
  _momento?: number | 'marcado' | undefined;
};

/** A colour wheel; a missing component stands at 0. */
export type Roda = { r?: number; g?: number; b?: number };

export type Cor = {
  lut: string;
  lutForca: number;
  temperatura: number;
  tint: number;
  exposicao: number;
  brilho: number;
  contraste: number;
  gama: number;
  pretos: number;
  brancos: number;
  sombras: Roda;
  medios: Roda;
  altas: Roda;
  matiz: number;
  saturacao: number;
  vibrance: number;
  curvaM: string;
  curvaR: string;
  curvaG: string;
  curvaB: string;
} & Estranhas;

export type Recorte = {
  modo: string;
  mascara: string;
  inverter: boolean;
  suavizar: number;
  expandir: number;
} & Estranhas;

export type Chroma = { cor: string; similaridade: number; suavidade: number; despill: boolean } & Estranhas;

export type ChaveDeRosto = { t: number; x: number; y: number };
export type Rosto = {
  chaves: ChaveDeRosto[];
  /** The share of the samples that held a face. */
  cobertura?: number;
  /** The frame that the keys were made for, in pixels. */
  L?: number;
  A?: number;
} & Estranhas;
