// Where CapCut looks for drafts, and a folder name that stays there.

import { StringDecoder } from 'node:string_decoder';
import { escrito } from '../../comum/registro.ts';
import { nomeNoWindows } from '../lib/sistema/nomes.ts';
import { caminhosDe, MAQUINA, type Maquina } from '../lib/sistema/plataforma.ts';

export function raizCapcut(maquina: Maquina = MAQUINA): string {
  const { join } = caminhosDe(maquina);
  const { sistema, env, casa } = maquina;
  const dados =
    sistema === 'win32'
      ? join(env.LOCALAPPDATA || join(casa, 'AppData', 'Local'), 'CapCut')
      : join(casa, 'Movies', 'CapCut');
  return join(dados, 'User Data', 'Projects', 'com.lveditor.draft');
}

/** Systems take 255 bytes; while it is being written, the folder has a longer name. */
const TETO = 230;

export function nomeSeguro(nome: unknown, maquina: Maquina = MAQUINA): string {
  const ultimo = escrito(nome).split(/[\\/]/).filter(Boolean).at(-1) ?? '';
  const semControles = [...ultimo].filter((letra) => letra >= ' ').join('');
  // The decoder leaves out a letter of which the cut took a part.
  const curto = new StringDecoder('utf8').write(Buffer.from(semControles).subarray(0, TETO));
  const aceito = maquina.sistema === 'win32' ? nomeNoWindows(curto) : curto;
  return /^[\s.]*$/.test(aceito) ? 'quobrin' : aceito;
}
