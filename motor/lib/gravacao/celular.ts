// A phone as a camera, through its browser alone. The person opens a session's link on the phone; the page
// behind it records when the computer says so and uploads slices, which a stop turns into a take.

import { rm } from 'node:fs/promises';
import { setTimeout as dormir } from 'node:timers/promises';
import type { DestinoDoTake, ServidorDoCelular, SessaoDoCelular, TakeDeVideo } from '../../../comum/api.ts';
import { criarFila } from '../../../comum/fila.ts';
import { atender } from './celular/atender.ts';
import { takeDaSessao } from './celular/converter.ts';
import { ipsLocais } from './celular/enderecos.ts';
import { abrirServidor, portaAberta } from './celular/servidor.ts';
import {
  abrirSessao,
  fecharSessao,
  marcarInicio,
  type Sessao,
  sessaoDe,
  sessoesAbertas,
  vistaDe,
} from './celular/sessoes.ts';
import { carimbo, nomeSeguro } from './take-de-video.ts';

export { aoMudar, diagnostico } from './celular/servidor.ts';

export const SEM_SESSAO = 'esta sessão do celular não existe (já acabou?)';

const PORTA = 4399;
const ESPERA_DO_FIM_MS = 30_000;
/** The phone still has to hear the answer to its end notice. */
const ATRASO_DO_FECHO_MS = 1500;

/** Sessions that are asked for together must find one server. */
const naFila = criarFila();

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
    return vistaDe(abrirSessao(base, pedido.de ?? 0, origens));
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
  if (sessao.estado === 'conectado' && !sessao.parada) {
    sessao.comando = 'gravar';
    marcarInicio(sessao);
  }
  return vistaDe(sessao);
}

/** `aguardarMs` is how long a phone may be silent before the take is made of what has arrived. */
export async function parar(id: string, { aguardarMs = ESPERA_DO_FIM_MS } = {}): Promise<TakeDeVideo> {
  const sessao = exigirSessao(id);
  sessao.parada ??= concluir(sessao, aguardarMs);
  return sessao.parada;
}

/** Deletes what has arrived, unless a stop came first: that was the wish to keep it. */
export async function cancelar(id: string): Promise<boolean> {
  const sessao = sessaoDe(id);
  if (!sessao) return false;
  fecharSessao(sessao);
  await sessao.naFila(async () => {
    if (sessao.arquivoBruto && !sessao.parada) await rm(sessao.arquivoBruto, { force: true });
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
}

function exigirSessao(id: string): Sessao {
  const sessao = sessaoDe(id);
  if (!sessao) throw new Error(SEM_SESSAO);
  return sessao;
}

async function concluir(sessao: Sessao, aguardarMs: number): Promise<TakeDeVideo> {
  sessao.comando = 'parar';
  await esperarOFim(sessao, aguardarMs);
  sessao.recebendo = false;
  const take = await sessao.naFila(() => takeDaSessao(sessao)).finally(sessao.desocupar ?? undefined);
  sessao.estado = take.estado;
  setTimeout(fecharSessao, ATRASO_DO_FECHO_MS, sessao).unref();
  return take;
}

/** Each slice renews the wait: on a slow network the phone may be minutes behind, and all of it is the take. */
async function esperarOFim(sessao: Sessao, aguardarMs: number): Promise<void> {
  let prazo = performance.now() + aguardarMs;
  while (sessao.recebendo && sessao.totalDeclarado === null && performance.now() < prazo) {
    const antes = sessao.esperado;
    await dormir(100);
    if (sessao.esperado > antes) prazo = performance.now() + aguardarMs;
  }
}
