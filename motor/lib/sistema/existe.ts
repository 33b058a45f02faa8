import { access, stat } from 'node:fs/promises';

/** Whether there is something at the path that this process may see. */
export const existe = (caminho: string): Promise<boolean> =>
  access(caminho).then(
    () => true,
    () => false,
  );

/** In bytes; 0 for a file that isn't there. */
export async function tamanhoDe(arquivo: string): Promise<number> {
  return (await stat(arquivo).catch(() => null))?.size ?? 0;
}

/** A named pipe, a device or a socket. Opening one may wait for ever, and holds one of Node's four file threads. */
export async function ehEspecial(caminho: string): Promise<boolean> {
  const dados = await stat(caminho).catch(() => null);
  return dados !== null && !dados.isFile() && !dados.isDirectory();
}
