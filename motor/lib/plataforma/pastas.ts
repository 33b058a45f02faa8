// Where the person's data, the exported videos and the shipped resources live on each system.

import { caminhosDe, MAQUINA, type Maquina } from './maquina.ts';

/** Only computed: whoever writes there creates it. */
export function pastaDados(maquina: Maquina = MAQUINA): string {
  const { join } = caminhosDe(maquina);
  const { sistema, env, casa } = maquina;
  if (sistema === 'win32') return join(env.APPDATA || casa, 'Quobrin');
  if (sistema === 'darwin') return join(casa, 'Library', 'Application Support', 'Quobrin');
  return join(env.XDG_CONFIG_HOME || join(casa, '.config'), 'quobrin');
}

/** A shipped resource as a real file on disk, which outside programs can read. */
export function recursos(...partes: string[]): string {
  return recursosDe(MAQUINA, ...partes);
}

export function recursosDe(maquina: Maquina, ...partes: string[]): string {
  const { join } = caminhosDe(maquina);
  if (maquina.pacote) {
    const noPacote = join(maquina.pacote, 'recursos', ...partes);
    if (maquina.existe(noPacote)) return noPacote;
  }
  return join(maquina.raiz, 'recursos', ...partes);
}
