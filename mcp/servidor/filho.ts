// The child's side of a long tool: one request, one answer, and the process ends.

import { escrito, registro } from '../../comum/registro.ts';
import { quandoOrfao } from '../../motor/lib/sistema/orfao.ts';
import { entregarExternas } from '../../motor/lib/sistema/rede.ts';
import { filmesDaChamada, lerPastas, naChamada } from '../chamada.ts';
import { comoVeio, type Ferramenta } from '../ferramenta.ts';
import type { PlanoMostrado } from '../ferramentas/cortes/aprovar.ts';
import type { Contado, Relato } from '../projeto/contado.ts';
import { fraseDe, type RecadoDoFilho } from './mensagens.ts';

/** Milliseconds that an aborted tool may take to clean up, when no parent is left to kill it. */
const PRAZO_PARA_PARAR = 5000;

export function servirUmaFerramenta(ferramentas: readonly Ferramenta[]): void {
  const controle = new AbortController();
  const abortar = (): void => {
    controle.abort(new Error('a ferramenta foi interrompida antes de terminar'));
    process.once('exit', matarOGrupo);
    setTimeout(() => process.exit(0), PRAZO_PARA_PARAR);
  };
  process.once('message', async (pedido) => {
    process.on('SIGTERM', abortar);
    quandoOrfao(abortar);
    const ultimo = await atender(ferramentas, pedido, controle.signal);
    const rede = entregarExternas();
    if (rede.length > 0) await enviar({ rede });
    await enviar(ultimo);
    process.exit(0);
  });
}

async function atender(
  ferramentas: readonly Ferramenta[],
  pedido: unknown,
  signal: AbortSignal,
): Promise<RecadoDoFilho> {
  const { nome, args, pastas, manterFilmes, agente, contado, mostrados } = registro(pedido);
  try {
    const ferramenta = ferramentas.find((candidata) => candidata.nome === nome);
    if (!ferramenta) throw new Error(`ferramenta desconhecida: ${comoVeio(nome)}`);
    const campos = {
      pastas: lerPastas(pastas),
      filmes: filmesDaChamada(manterFilmes),
      signal,
      agente: escrito(agente),
      // As the server, whose program this is, has made it.
      contado: contado as Contado | undefined,
      aoLerProjeto: () => void enviar({ leuProjeto: true }),
      mostrados: mostrados as PlanoMostrado[] | undefined,
      aoMostrar: (mostrou: PlanoMostrado) => void enviar({ mostrou }),
      aoContar: (contou: Relato) => void enviar({ contou }),
    };
    const valor = await naChamada(campos, () => ferramenta.executar(args ?? {}));
    // What a killed program measured may be half of it.
    signal.throwIfAborted();
    return { fim: true, resultado: JSON.parse(JSON.stringify(valor ?? null)) };
  } catch (erro) {
    return { erro: fraseDe(signal.aborted ? signal.reason : erro) };
  }
}

/** Resolved once the message is on its way, or can't be. */
function enviar(recado: RecadoDoFilho): Promise<unknown> {
  return new Promise((enviado) => process.send?.(recado, undefined, undefined, enviado));
}

/** A program that was given no signal would go on working for nobody. */
function matarOGrupo(): void {
  try {
    process.kill(-process.pid, 'SIGKILL');
  } catch {
    // This process leads no group, as on Windows, where the parent ends the tree.
  }
}
