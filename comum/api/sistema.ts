// What the machine has for the engine, and what has left it.

export type RotasDoSistema = {
  'GET /api/ambiente': { resposta: Ambiente };
  'GET /api/rede': { query: { verificar?: 1 }; resposta: ReciboDeRede & { verificacao?: VerificacaoDeRede } };
};

export type EstadoDeRequisito = {
  id: string;
  nome: string;
  para: string;
  essencial: boolean;
  presente: boolean;
  /** How to get it; a sentence while it is being installed. */
  como: string;
  instalando: boolean;
};

/** The outside programs that the engine needs, and which of them are missing. */
export type Ambiente = { ok: boolean; faltando: EstadoDeRequisito[]; tudo: EstadoDeRequisito[] };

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
