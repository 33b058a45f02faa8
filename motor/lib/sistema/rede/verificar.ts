// Asks the operating system which internet sockets the engine holds, so that nobody has to take the
// receipt's word for it.

import type { SocketAberto, VerificacaoDeRede } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../plataforma.ts';
import { FalhaDePrograma, rodarPrograma } from '../processo.ts';

type Listagem = { sockets: SocketAberto[]; externos: SocketAberto[] };

const PRAZO = { timeout: 8000, killSignal: 'SIGKILL' } as const;

/** Covers the engine and its direct children at this moment. Never fails: it may be unavailable. */
export async function verificar(maquina: Maquina = MAQUINA): Promise<VerificacaoDeRede> {
  const noWindows = maquina.sistema === 'win32';
  const pids = [process.pid, ...(await filhosDiretos(noWindows))];
  return noWindows ? perguntarAoNetstat(pids) : perguntarAoLsof(pids);
}

async function filhosDiretos(noWindows: boolean): Promise<number[]> {
  const consulta = `(Get-CimInstance Win32_Process -Filter 'ParentProcessId=${process.pid}').ProcessId`;
  const { status, stdout } = noWindows
    ? await rodarPrograma('powershell', ['-NoProfile', '-NonInteractive', '-Command', consulta], PRAZO)
    : await rodarPrograma('pgrep', ['-P', String(process.pid)], PRAZO);
  return status === 0 ? analisarPidsFilhos(stdout) : [];
}

/** One id a line. */
export function analisarPidsFilhos(saida: string): number[] {
  return saida
    .split('\n')
    .map((linha) => Number.parseInt(linha, 10))
    .filter(Boolean);
}

async function perguntarAoNetstat(pids: number[]): Promise<VerificacaoDeRede> {
  const comando = `netstat -ano | findstr ${pids.map((pid) => `" ${pid}"`).join(' ')}`;
  const fim = await rodarPrograma('netstat', ['-ano'], PRAZO);
  if (fim.status !== 0) return indisponivel(comando, pids, new FalhaDePrograma('netstat', fim));
  return { metodo: 'netstat', comando, pids, ...analisarNetstat(fim.stdout, pids), momento: agora() };
}

async function perguntarAoLsof(pids: number[]): Promise<VerificacaoDeRede> {
  // Without looking up names: a name service that hangs would take the check with it.
  const args = ['-nP', '-a', '-i', '-p', pids.join(',')];
  const comando = `lsof ${args.join(' ')}`;
  const fim = await rodarPrograma('lsof', args, PRAZO);
  // Status 1 without a complaint: no socket at all, or a child that ended meanwhile.
  const respondeu = fim.status === 0 || (fim.status === 1 && !fim.stderr);
  if (!respondeu) return indisponivel(comando, pids, new FalhaDePrograma('lsof', fim));
  return { metodo: 'lsof', comando, pids, ...analisarLsof(fim.stdout), momento: agora() };
}

function indisponivel(comando: string, pids: number[], falha: Error): VerificacaoDeRede {
  return { metodo: 'indisponivel', comando, pids, erro: falha.message.slice(0, 120) };
}

function analisarLsof(saida: string): Listagem {
  const linhas = saida.split('\n').slice(1).filter(Boolean);
  const sockets = linhas.map((linha) => {
    const colunas = linha.split(/\s+/);
    return { processo: colunas[0] ?? '', nome: colunas.slice(8).join(' ') };
  });
  const daqui = /127\.0\.0\.1|\[::1\]|localhost|\*:\d+ \(LISTEN\)/;
  return { sockets, externos: sockets.filter(({ nome }) => !daqui.test(nome)) };
}

/** What `netstat -ano` prints, for the given processes. Listening on every interface is talking to nobody. */
export function analisarNetstat(saida: string, pids: readonly number[]): Listagem {
  const sockets = saida.split('\n').flatMap((linha) => lerLinha(linha.trim().split(/\s+/), pids));
  const daqui = /^(?:127\.|\[::1\]|::1|0\.0\.0\.0|\[::\]|\*|localhost)/;
  const externos = sockets.filter(
    ({ remoto, estado }) => remoto && !daqui.test(remoto) && estado !== 'LISTENING',
  );
  return { sockets, externos };
}

/** UDP has no state: its process stands one column earlier. */
function lerLinha(colunas: readonly string[], pids: readonly number[]) {
  const [proto, local = '', remoto = ''] = colunas;
  if (proto !== 'TCP' && proto !== 'UDP') return [];
  const [estado = '', pid] = proto === 'TCP' ? colunas.slice(3) : ['', colunas[3]];
  if (!pids.some((nosso) => String(nosso) === pid)) return [];
  const nome = proto === 'TCP' ? `${local}->${remoto} (${estado})` : `${local} (UDP)`;
  return [{ processo: `pid ${pid}`, proto, local, remoto, estado, nome }];
}

function agora(): string {
  return new Date().toISOString();
}
