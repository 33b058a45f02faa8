// Keeps two renders from writing one film. They would share its unfinished file, and the first to end would
// put a mixture of both in the place of the older film.

import { caminhoParcial, type Lixo, parciaisEmUso } from '../sistema/lixo.ts';
import { comTrava } from '../sistema/trava.ts';
import { algumIgual } from './exportar/arquivos.ts';

/** The film is this render's until `lixo` is emptied. Refuses when a render that still runs has it. */
export function reservarSaida(saida: string, lixo: Lixo): Promise<void> {
  const parcial = caminhoParcial(saida);
  // Without the lock, two that start together would both find the name free.
  return comTrava(saida, async () => {
    if (await algumIgual([parcial], await parciaisEmUso()))
      throw new Error(
        `outra exportação já está gravando "${saida}". Espere que ela termine ou escolha outro nome. ` +
          'Nada foi gerado.',
      );
    await lixo.registrar(parcial);
  });
}
