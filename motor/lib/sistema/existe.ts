import { access } from 'node:fs/promises';

/** Whether there is something at the path that this process may see. */
export const existe = (caminho: string): Promise<boolean> =>
  access(caminho).then(
    () => true,
    () => false,
  );
