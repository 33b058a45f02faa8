// Writes the swap script for this system and starts it, so that it outlives the app.

import { once } from 'node:events';
import { access, constants, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { existe } from '../../sistema/existe.ts';
import { soltar } from '../../sistema/plataforma.ts';
import { roteiroMac, roteiroWin } from './roteiros.ts';

export type OpcoesDeInstalacao = {
  /** The script is written, and not started. */
  simulado?: boolean;
  reabrir?: boolean;
  pidPrincipal?: number;
  /** "darwin" or "win32"; the running system unless given. */
  plataforma?: string;
  bundle?: string;
  exe?: string;
};

/** The script that an earlier installation of this run has left waiting for the app to quit. */
let aEspera: string | undefined;

export async function instalar(
  instalador: string,
  opcoes: OpcoesDeInstalacao = {},
): Promise<{ ok: true; roteiro: string; arquivoRoteiro: string }> {
  if (!(await existe(instalador)))
    throw new Error('o instalador baixado não está mais no disco — clique em Instalar agora de novo');
  const { plataforma = process.platform, pidPrincipal = process.ppid, reabrir = true } = opcoes;
  const mac = plataforma === 'darwin';
  if (!mac && plataforma !== 'win32')
    throw new Error(
      'a atualização automática ainda não existe para este sistema — baixe a versão nova na página de download',
    );

  const troca = { instalador, pidPrincipal, reabrir };
  const montagem = join(tmpdir(), `qb-atualizar-${process.pid}`);
  const roteiro = mac
    ? roteiroMac({ ...troca, montagem, bundle: await bundleATrocar(opcoes) })
    : roteiroWin({ ...troca, exe: opcoes.exe ?? process.execPath });
  const arquivoRoteiro = join(tmpdir(), `qb-atualizar-${Date.now()}.${mac ? 'sh' : 'cmd'}`);
  await writeFile(arquivoRoteiro, roteiro, { mode: 0o700 });
  if (!opcoes.simulado) await armar(arquivoRoteiro, mac);
  return { ok: true, roteiro, arquivoRoteiro };
}

/** The app bundle that holds the executable. A helper's bundle lies inside the app's, so the first one counts. */
export function bundleAtual(executavel = process.execPath): string | null {
  return /^.*?\.app(?=\/|$)/.exec(executavel)?.[0] ?? null;
}

async function bundleATrocar({ bundle, simulado, plataforma }: OpcoesDeInstalacao): Promise<string> {
  const ensaio = simulado && process.env.QB_ATUALIZAR_SIMULADO === '1';
  const deEnsaio = ensaio && !plataforma ? join(tmpdir(), 'QUOBRIN-simulado.app') : null;
  const alvo = bundle ?? bundleAtual() ?? deEnsaio;
  if (!alvo)
    throw new Error(
      'a instalação automática só funciona no aplicativo instalado (em desenvolvimento, abra o instalador à mão)',
    );
  if (ensaio) return alvo;
  await access(dirname(alvo), constants.W_OK).catch(() => {
    throw new Error(
      `não tenho permissão para atualizar em ${dirname(alvo)} — abra o instalador baixado e arraste o Quobrin para Aplicativos`,
    );
  });
  return alvo;
}

async function armar(arquivo: string, mac: boolean): Promise<void> {
  // Two scripts would swap the app at the same moment. A script whose file is gone does nothing.
  if (aEspera && aEspera !== arquivo) await rm(aEspera, { force: true });
  aEspera = arquivo;
  // On Windows the shell ends the engine with all its descendants: `start` takes the script out of that tree.
  const comando = mac
    ? { programa: '/bin/bash', args: [arquivo] }
    : { programa: 'cmd.exe', args: ['/c', 'start', '/b', 'cmd.exe', '/c', `.\\${basename(arquivo)}`] };
  await once(soltar(comando, { cwd: dirname(arquivo), windowsHide: true }), 'spawn');
}
