// Finds the outside programs: the copy shipped with the app first, the search path second.

import { caminhosDe, MAQUINA, type Maquina } from './maquina.ts';

const achados = new WeakMap<Maquina, Map<string, string>>();

/** The folders searched for shipped programs, in order. */
export function pastasDeBinario(maquina: Maquina = MAQUINA): string[] {
  const { join } = caminhosDe(maquina);
  const bases = maquina.pacote ? [maquina.pacote, maquina.raiz] : [maquina.raiz];
  return bases
    .map((base) => join(base, 'ferramentas', 'bin'))
    .flatMap((pasta) => [join(pasta, `${maquina.sistema}-${maquina.arco}`), pasta]);
}

/**
 * The full path of the shipped copy, else the bare name for the search path. Only finds are
 * remembered: a program installed while the engine runs is found by the next call.
 */
export function bin(nome: string, maquina: Maquina = MAQUINA): string {
  const lembrados = achados.get(maquina) ?? new Map<string, string>();
  achados.set(maquina, lembrados);
  const lembrado = lembrados.get(nome);
  if (lembrado) return lembrado;

  const arquivo = maquina.sistema === 'win32' ? `${nome}.exe` : nome;
  const { join } = caminhosDe(maquina);
  const achado = pastasDeBinario(maquina)
    .map((pasta) => join(pasta, arquivo))
    .find((caminho) => maquina.existe(caminho));
  if (achado) {
    lembrados.set(nome, achado);
    return achado;
  }
  // On Windows python3.exe is a shortcut that opens the store instead of running.
  return maquina.sistema === 'win32' && nome === 'python3' ? 'python.exe' : arquivo;
}
