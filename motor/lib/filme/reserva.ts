// Keeps two renders of this computer from writing one film: the second to end would replace the first one's.

import { basename } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { type Lixo, parciaisEmUso, parcialComoDe } from '../sistema/lixo.ts';
import { EH_WIN } from '../sistema/plataforma.ts';
import { comTrava } from '../sistema/trava.ts';
import { identidade } from './destino.ts';

/** Windows says that such a file doesn't exist. Its folder does by then. */
const LONGO_DEMAIS = EH_WIN ? 'ENOENT' : 'ENAMETOOLONG';

/**
 * The film is this render's until `lixo` is emptied. Refuses when a render that still runs has it, and a name that is too
 * long for the disk.
 */
export async function reservarSaida(saida: string, lixo: Lixo): Promise<void> {
  // Without the lock, two that start together would both find the name free.
  const reserva = comTrava(saida, async () => {
    if (await alguemGrava(saida))
      throw new Error(
        `outra exportação já está gravando "${saida}". Espere que ela termine ou escolha outro nome. ` +
          'Nada foi gerado.',
      );
    await lixo.parcialDe(saida);
  });
  await reserva.catch((erro: unknown) => {
    if (codigoDoErro(erro) !== LONGO_DEMAIS) throw erro;
    throw new Error(
      `o nome "${basename(saida)}" é longo demais para o disco. Escolha um nome mais curto para o vídeo final. ` +
        'Nada foi gerado.',
    );
  });
}

/** Asks the disk: it knows "Aula.mp4" and "aula.mp4", or two ways to one folder, for the same or not. */
async function alguemGrava(saida: string): Promise<boolean> {
  const iguais = (await parciaisEmUso()).map(async (parcial) => {
    const dele = await identidade(parcial);
    return dele !== null && dele === (await identidade(parcialComoDe(saida, parcial)));
  });
  return (await Promise.all(iguais)).includes(true);
}
