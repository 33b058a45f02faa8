// The open phone sessions, and how long each lives. The server closes with the last of them.

import { randomBytes, timingSafeEqual } from 'node:crypto';
import { join } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { OrdemAoCelular, SessaoDoCelular, TakeDeVideo } from '../../../../comum/api.ts';
import { criarFila, type Fila } from '../../../../comum/fila.ts';
import { numero } from '../../../../comum/numeros.ts';
import { ocupar } from '../ocupado.ts';
import { pastaDosTakes } from '../take-de-video.ts';
import { fecharServidor, portaAberta } from './servidor.ts';

export type Sessao = Pick<
  SessaoDoCelular,
  'id' | 'token' | 'estado' | 'dispositivo' | 'mime' | 'bytes' | 'urls'
> & {
  comando: OrdemAoCelular['comando'];
  conectado: boolean;
  /** The pages that were opened for it, of which the one with the number `camera` films. */
  paginas: number;
  camera: number;
  /** Set when that page says that it has begun. */
  filmando: boolean;
  /** Slices whose bytes are still arriving. */
  chegando: number;
  /** The number of the next slice, which is also how many have been accepted. */
  esperado: number;
  de: number;
  /** The name of its files, without their endings. */
  base: string;
  /** Where the slices are written; chosen at the first of them. */
  arquivoBruto: string | null;
  /** Whatever touches the raw file takes its turn here. */
  naFila: Fila;
  /** False from the moment at which the raw file is taken for the conversion, or the session is closed. */
  recebendo: boolean;
  /** The slices that the phone says it made; null until its end notice. */
  totalDeclarado: number | null;
  /** Why the last slice could not be kept; null again once one is. */
  falha: string | null;
  /** Set by the first stop, and shared by later ones. */
  parada: Promise<TakeDeVideo> | null;
  /** Takes it out of the work that the app asks about before it closes; null until it records. */
  desocupar: (() => void) | null;
  /** Milliseconds since the epoch, like the five below. */
  criada: number;
  expira: number;
  iniciouEm: number | null;
  /** When the phone last asked what to do, which it does all the time while its screen is on. */
  perguntouEm: number;
  /** When the last slice arrived. */
  recebeuEm: number | null;
  fimEm: number | null;
  /** Runs when its time is over. */
  aoVencer: (sessao: Sessao) => void;
};

/** Without I, O, 0 and 1, because a link may be typed by hand. */
export const ALFABETO = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

const MINUTO = 60_000;
const ESPERA_CELULAR_MS = 10 * MINUTO;
const PRORROGACAO_MS = 30 * MINUTO;
const VIDA_MAXIMA_MS = 120 * MINUTO;
const VARREDURA_MS = 5000;
/** A phone that records sends a slice every second. */
const SILENCIO_MS = 5000;

/** Long enough for the phone's page to ask once more, and to hear that its session is over. */
export const ATRASO_DO_FECHO_MS = 1500;

export const ACORDE = chave('acorde a tela do celular');
const PAROU_DE_GRAVAR = chave('o celular parou de gravar');
const PAROU_DE_CHEGAR = chave(
  'o vídeo do celular parou de chegar. Se foi o Wi-Fi, o celular continua gravando e envia o resto quando a rede voltar.',
);

const abertas = new Map<string, Sessao>();
let varredura: NodeJS.Timeout | undefined;

export const sessoesAbertas = (): Sessao[] => [...abertas.values()];
export const sessaoDe = (id: string): Sessao | undefined => abertas.get(id);

/** Compared in constant time, so that the time of a refusal tells nothing about a token. */
export function sessaoDoToken(token: string): Sessao | undefined {
  const dado = Buffer.from(token.toUpperCase());
  return sessoesAbertas().find(
    ({ token }) => dado.length === token.length && timingSafeEqual(dado, Buffer.from(token)),
  );
}

export function novoToken(): string {
  return Array.from(randomBytes(10), (byte) => ALFABETO[byte % ALFABETO.length]).join('');
}

/** `origens` are the addresses of the open server, with scheme and port. */
export function abrirSessao(
  base: string,
  de: number,
  origens: readonly string[],
  aoVencer: Sessao['aoVencer'],
): Sessao {
  const token = novoToken();
  const criada = Date.now();
  const sessao: Sessao = {
    id: `cl${randomBytes(4).toString('hex')}`,
    token,
    urls: origens.map((origem) => `${origem}/c/${token}`),
    estado: 'aguardando',
    comando: 'esperar',
    conectado: false,
    paginas: 0,
    camera: 0,
    filmando: false,
    chegando: 0,
    dispositivo: null,
    mime: null,
    esperado: 0,
    bytes: 0,
    de,
    base,
    arquivoBruto: null,
    naFila: criarFila(),
    recebendo: true,
    totalDeclarado: null,
    falha: null,
    parada: null,
    desocupar: null,
    criada,
    expira: criada + (numero(process.env.QB_CELULAR_ESPERA_MS) || ESPERA_CELULAR_MS),
    iniciouEm: null,
    perguntouEm: 0,
    recebeuEm: null,
    fimEm: null,
    aoVencer,
  };
  abertas.set(sessao.id, sessao);
  varredura ??= setInterval(varrer, VARREDURA_MS).unref();
  return sessao;
}

export function marcarInicio(sessao: Sessao): void {
  sessao.estado = 'gravando';
  sessao.iniciouEm = Date.now();
  prolongar(sessao);
  sessao.desocupar ??= ocupar(sessao.id, arquivoDe(sessao, '.mp4'));
}

export const arquivoDe = (sessao: Pick<Sessao, 'base'>, terminacao: string): string =>
  join(pastaDosTakes(), sessao.base + terminacao);

export function prolongar(sessao: Sessao): void {
  sessao.expira = Math.max(sessao.expira, Date.now() + PRORROGACAO_MS);
}

/** What has arrived stays on disk. Closing twice does nothing. A phone that still films hears of it before the port closes. */
export function fecharSessao(sessao: Sessao): void {
  sessao.recebendo = false;
  // A conversion that is under way goes on without its session.
  if (!sessao.parada) sessao.desocupar?.();
  if (!abertas.delete(sessao.id) || abertas.size > 0) return;
  clearInterval(varredura);
  varredura = undefined;
  if (!sessao.filmando || sessao.parada || calado(sessao)) fecharServidor();
  else
    setTimeout(() => {
      if (!abertas.size) fecharServidor();
    }, ATRASO_DO_FECHO_MS).unref();
}

/** Whether the phone has stopped asking: its screen is off, or its network gone. */
export function calado({ perguntouEm }: Sessao): boolean {
  return Date.now() - perguntouEm > SILENCIO_MS;
}

export function vistaDe(sessao: Sessao): SessaoDoCelular {
  const { id, estado, conectado, dispositivo, mime, bytes, urls, token, iniciouEm, fimEm } = sessao;
  return {
    id,
    estado,
    conectado,
    dispositivo,
    mime,
    bytes,
    urls,
    token,
    pedacos: sessao.esperado,
    tempoS: iniciouEm === null ? 0 : ((fimEm ?? Date.now()) - iniciouEm) / 1000,
    porta: portaAberta(),
    expiraEm: new Date(sessao.expira).toISOString(),
    aviso: sessao.falha ?? (nadaChega(sessao) ? porQueNadaChega(sessao) : null),
  };
}

function nadaChega({ estado, iniciouEm, recebeuEm, fimEm, chegando }: Sessao): boolean {
  const silencio = Date.now() - Math.max(iniciouEm ?? 0, recebeuEm ?? 0);
  return estado === 'gravando' && !fimEm && !chegando && silencio > SILENCIO_MS;
}

function porQueNadaChega(sessao: Sessao): string {
  if (!calado(sessao)) return PAROU_DE_GRAVAR;
  return sessao.esperado ? PAROU_DE_CHEGAR : ACORDE;
}

function varrer(): void {
  const agora = Date.now();
  for (const sessao of sessoesAbertas()) {
    // A link that nobody records by is not kept open by opening it again and again.
    const ociosa = sessao.iniciouEm === null && sessao.esperado === 0;
    if (agora > sessao.expira || (ociosa && agora > sessao.criada + VIDA_MAXIMA_MS)) sessao.aoVencer(sessao);
  }
}
