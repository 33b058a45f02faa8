// What engine and page exchange: requests and answers, types only.

export type * from './api/acervo.ts';
export type * from './api/cache.ts';
export type * from './api/casca.ts';
export type * from './api/catalogo.ts';
export type * from './api/conferencia.ts';
export type * from './api/fala.ts';
export type * from './api/medidor.ts';
export type * from './api/midias.ts';
export type * from './api/previas.ts';
export type * from './api/projetos.ts';
export type * from './api/proxies.ts';
export type * from './api/render.ts';

/** Of every request that the engine refuses or can't serve. */
export type RespostaErro = { erro: string };

export type RespostaOk = { ok: true };

/** `/api/pastas` */
export type RespostaPastas = { pastas: readonly string[] };

/** Sent once by the engine to the process that started it. */
export type MotorPronto = { pronto: true; porta: number };

/** The person's settings, as the page sends them to `/api/config`: only what changes. */
export type Config = {
  /** Language of the interface. */
  idioma?: string;
  /** Where exports go instead of the videos folder. */
  pastaSaida?: string;
  /** Of a new project. */
  formatoPadrao?: string;
  resolucaoPadrao?: string;
  /** The recording input; empty for the system's own choice. */
  recEntrada?: string;
  recTaxa?: number;
  recBits?: number;
  recCanais?: number;
  recRuido?: string;
  verificarAtualizacao?: boolean;
  /** Ceiling and place of the edit proxies. */
  limiteCacheMB?: number;
  pastaCache?: string;
  /** Decoding in hardware when proxies are made; absent is on. */
  aceleracaoHardware?: boolean;
  /** Further folders whose media may be used. */
  pastasMidia?: string[];
  /** Whether exports end with the card of the house; absent is off. */
  cartelaFinal?: boolean;
  /** Keys for outside services. An empty text removes one; answers only say `true`. */
  chaveAnthropic?: string;
  chaveGemini?: string;
  chavePexels?: string;
  /** Generated video: US$ a day at most, and the chosen model. */
  veo?: { teto?: number; modelo?: string };
  modeloDiretor?: string;
  /** Address of a language model on this machine. */
  planejadorLocal?: string | { url: string; modelo?: string; timeoutMs?: number };
  predefinicoesCor?: unknown[];
};

/** The settings as they were found: the file may have been edited by hand. */
export type ConfigLida = { readonly [K in keyof Config]?: unknown };

/** One attempt to reach another machine, whatever became of it. */
export type ConexaoExterna = {
  destino: string;
  porta: number | string | null;
  /** The feature that made it, and who asked for it. */
  rotulo: string;
  /** ISO time, like every other moment here. */
  quando: string;
};

/** A port that is open to the local network for a while. */
export type RedeLocal = { porta: number; motivo: string; desde: string };

/** A program on this machine that the engine consults. */
export type ServicoLocal = { url: string; motivo: string; desde: string; usos: number };

/** The receipt of what left the machine. */
export type ReciboDeRede = {
  desde: string;
  escuta: string;
  redeLocal: RedeLocal | null;
  servicosLocais: ServicoLocal[];
  /** The latest ones, oldest first. */
  externas: ConexaoExterna[];
  total: number;
};

export type SocketAberto = {
  processo: string;
  nome: string;
  /** Only Windows tells these apart. */
  proto?: string;
  local?: string;
  remoto?: string;
  estado?: string;
};

/** What the operating system says about the engine's sockets, and the command that asks it the same. */
export type VerificacaoDeRede = { comando: string; pids: number[] } & (
  | { metodo: 'lsof' | 'netstat'; sockets: SocketAberto[]; externos: SocketAberto[]; momento: string }
  | { metodo: 'indisponivel'; erro: string }
);

export type FimDeTarefa = 'pronto' | 'falhou' | 'cancelado' | 'erro';

/** Of every route that starts long work: `/api/tarefa` tells how it goes. */
export type RespostaNovaTarefa = { id: string };

/** What any kind of task may tell from its start on. */
export type CamposDeTarefa = {
  tipo?: string;
  /** Milliseconds since 1970. */
  inicio?: number;
  /** The one file that it writes. */
  saida?: string;
};

/** `/api/tarefa`, of a kind of task that brings `Resultado`. */
export type RespostaTarefa<Resultado extends object = object> = CamposDeTarefa & {
  /** Percent; of the speech archive's indexing a fraction of 1. */
  progresso: number;
  /** The end of what it has said so far; of a failed one, the reason comes last. */
  log: string;
  terminouEm?: number;
} & (
    | ({ estado: 'pronto' } & Resultado)
    | ({ estado: 'rodando' | Exclude<FimDeTarefa, 'pronto'> } & Partial<Resultado>)
  );

/** `/api/ocupado` */
export type RespostaOcupado = {
  rodando: number;
  tarefas: { id: string; tipo: string; saida: string | null }[];
};
