// A phone on the local network as a camera. The desk drives a session through these routes; the phone
// speaks to a server of its own, which is open only while a session exists.

import type { DestinoDoTake, TakeDeVideo } from './gravacao-video.ts';

export type RotasDoCelular = {
  'POST /api/celular/iniciar': { corpo: DestinoDoTake; resposta: SessaoDoCelular };
  /** 404 once the session is over. */
  'GET /api/celular/estado': { query: { id: string }; resposta: SessaoDoCelular };
  'POST /api/celular/gravar': { corpo: { id: string }; resposta: SessaoDoCelular };
  /** Waits for the phone's last slice and for the conversion to MP4, which may take minutes. */
  'POST /api/celular/parar': { corpo: { id: string }; resposta: TakeDeVideo };
  /** `ok` is false when there is no such session. */
  'POST /api/celular/cancelar': { corpo: { id: string }; resposta: { ok: boolean } };
  'GET /api/celular/diagnostico': { resposta: DiagnosticoDoCelular & { aberto: ServidorDoCelular | null } };
};

export type SessaoDoCelular = {
  id: string;
  estado: 'aguardando' | 'conectado' | 'gravando' | 'pronto' | 'falhou';
  /** The phone has opened the link at least once. */
  conectado: boolean;
  /** How the phone's browser names itself. */
  dispositivo: string | null;
  mime: string | null;
  /** Slices and bytes received so far. */
  pedacos: number;
  bytes: number;
  tempoS: number;
  /** The link to open on the phone, once for each address of this computer, the likeliest first. */
  urls: string[];
  token: string;
  porta: number | null;
  /** ISO time. */
  expiraEm: string;
  /** Why the slices can't be written on this computer. */
  aviso: string | null;
};

export type DiagnosticoDoCelular = {
  /** Secure connections accepted since the engine started. */
  conexoes: number;
  /** The latest handshakes that failed: a phone that refuses the certificate shows here. */
  errosTls: { quando: string; msg: string; ip: string | null }[];
};

export type ServidorDoCelular = { porta: number; sessoes: number };

/** What the phone's page learns at each poll. */
export type OrdemAoCelular = { comando: 'esperar' | 'gravar' | 'parar'; pedacos: number };
