// A phone as a camera, through its browser alone. The person opens a session's link on the phone; the page
// behind it records when the computer says so and uploads slices, which a stop turns into a take.

import { rm } from 'node:fs/promises';
import { setTimeout as dormir } from 'node:timers/promises';
import type { DestinoDoTake, ServidorDoCelular, SessaoDoCelular, TakeDeVideo } from '../../../comum/api.ts';
import { criarFila } from '../../../comum/fila.ts';
import { numero } from '../../../comum/numeros.ts';
import { escrito } from '../../../comum/registro.ts';
import { tamanhoDe } from '../sistema/existe.ts';
import { anotada, riscar, semResgate } from './anotadas.ts';
import { atender } from './celular/atender.ts';
import { type Recebida, takeDaSessao } from './celular/converter.ts';
import { ipsLocais } from './celular/enderecos.ts';
import { abrirServidor, fecharServidor, portaAberta } from './celular/servidor.ts';
import {
  ACORDE,
  ATRASO_DO_FECHO_MS,
  abrirSessao,
  calado,
  fecharSessao,
  marcarInicio,
  type Sessao,
  sessaoDe,
  sessoesAbertas,
  vistaDe,
} from './celular/sessoes.ts';
import { carimbo, nomeSeguro } from './take-de-video.ts';

export { paginaDoCelular } from './celular/atender.ts';
export { aoMudar, diagnostico } from './celular/servidor.ts';
export { ALFABETO, novoToken } from './celular/sessoes.ts';

export const SEM_SESSAO = 'esta sessão do celular não existe (já acabou?)';

const PORTA = 4399;
const ESPERA_DO_FIM_MS = 30_000;
/** Sessions that are asked for together must find one server. */
const naFila = criarFila();

/** The takes of sessions that ended before anybody stopped them, by session. */
const porRecolher = new Map<string, Promise<TakeDeVideo>>();

export async function iniciarSessao(
  pedido: DestinoDoTake & { porta?: number } = {},
): Promise<SessaoDoCelular> {
  const ips = ipsLocais().map(({ ip }) => ip);
  if (ips.length === 0)
    throw new Error(
      'não achei a rede Wi-Fi/local deste computador — conecte-o à mesma rede do celular e tente de novo',
    );
  const base = `${nomeSeguro(pedido.nome, 50) || 'celular'}-celular-${carimbo()}`;
  return naFila(async () => {
    const porta = portaAberta() ?? (await abrirServidor(ips, pedido.porta ?? PORTA, atender));
    const origens = ips.map((ip) => `https://${ip}:${porta}`);
    return vistaDe(abrirSessao(base, pedido.de ?? 0, origens, encerrarVencida));
  });
}

export function estado(id: string): SessaoDoCelular | null {
  const sessao = sessaoDe(id);
  return sessao ? vistaDe(sessao) : null;
}

/** The phone starts at its next poll. */
export function gravar(id: string): SessaoDoCelular {
  const sessao = exigirSessao(id);
  if (!sessao.conectado)
    throw new Error('o celular ainda não abriu o link — abra no navegador dele e permita a câmera');
  if (sessao.estado === 'conectado' && calado(sessao)) throw new Error(ACORDE);
  if (sessao.estado === 'conectado' && !sessao.parada) {
    sessao.comando = 'gravar';
    marcarInicio(sessao);
  }
  return vistaDe(sessao);
}

/** `aguardarMs` is how long a phone may be silent before the take is made of what has arrived. */
export async function parar(id: string, { aguardarMs = ESPERA_DO_FIM_MS } = {}): Promise<TakeDeVideo> {
  const sessao = sessaoDe(id);
  if (sessao) sessao.parada ??= concluir(sessao, aguardarMs);
  return sessao?.parada ?? porRecolher.get(id) ?? resgatar(id);
}

/** Deletes what has arrived, unless a stop came first: that was the wish to keep it. */
export async function cancelar(id: string): Promise<boolean> {
  const sessao = sessaoDe(id);
  if (!sessao) return false;
  fecharSessao(sessao);
  await sessao.naFila(async () => {
    if (!sessao.arquivoBruto || sessao.parada) return;
    await rm(sessao.arquivoBruto, { force: true });
    await riscar(id);
  });
  return true;
}

export function aberto(): ServidorDoCelular | null {
  const porta = portaAberta();
  return porta === null ? null : { porta, sessoes: sessoesAbertas().length };
}

/** Closes every session, and with them the server. Raw files stay on disk. */
export function encerrarTudo(): void {
  for (const sessao of sessoesAbertas()) fecharSessao(sessao);
  fecharServidor();
}

function exigirSessao(id: string): Sessao {
  const sessao = sessaoDe(id);
  if (!sessao) throw new Error(SEM_SESSAO);
  return sessao;
}

/** What has arrived becomes the take, for whoever stops the recording later. */
function encerrarVencida(sessao: Sessao): void {
  if (sessao.parada) return;
  if (sessao.esperado === 0) {
    fecharSessao(sessao);
    return;
  }
  sessao.parada = concluir(sessao, 0);
  porRecolher.set(sessao.id, sessao.parada);
  // A failure is for whoever asks for the take.
  sessao.parada.catch(() => {});
}

async function concluir(sessao: Sessao, aguardarMs: number): Promise<TakeDeVideo> {
  sessao.comando = 'parar';
  await esperarOFim(sessao, aguardarMs);
  sessao.recebendo = false;
  const take = await sessao.naFila(() => guardarTake(sessao)).finally(sessao.desocupar ?? undefined);
  sessao.estado = take.estado;
  setTimeout(fecharSessao, ATRASO_DO_FECHO_MS, sessao).unref();
  return take;
}

/** The take of an engine that has ended in the middle of the recording. */
async function resgatar(id: string): Promise<TakeDeVideo> {
  const { base, de, dispositivo, arquivoBruto } = await anotada(id);
  const bruto = escrito(arquivoBruto);
  const bytes = await tamanhoDe(bruto);
  if (!bytes) return semResgate(id, SEM_SESSAO);
  return guardarTake({
    id,
    base: escrito(base),
    de: numero(de),
    dispositivo: escrito(dispositivo) || null,
    arquivoBruto: bruto,
    bytes,
    esperado: 0,
    totalDeclarado: null,
    falha: null,
  });
}

async function guardarTake(recebida: Recebida): Promise<TakeDeVideo> {
  const take = await takeDaSessao(recebida);
  await riscar(recebida.id);
  return take;
}

/** Each slice renews the wait: on a slow network the phone may be minutes behind, and all of it is the take. */
async function esperarOFim(sessao: Sessao, aguardarMs: number): Promise<void> {
  // Its own pauses are counted: a clock would run on while the computer sleeps.
  for (let calado = 0; sessao.recebendo && sessao.totalDeclarado === null && calado < aguardarMs; ) {
    const antes = sessao.esperado;
    await dormir(100);
    calado = sessao.esperado > antes ? 0 : calado + 100;
  }
}
