// How a person gets the optional programs, which differs between a clone and an installed package.

import { chave } from '../../../../comum/a-traduzir.ts';
import { MAQUINA, type Maquina } from './maquina.ts';

export const INSTALADOR = './ferramentas/instalar-neural.sh';

/** The way to the upscaler. The installer script is not part of an installed package. */
export function comoTerNeural(maquina: Maquina = MAQUINA): string {
  return maquina.pacote
    ? chave(
        'o binário do upscale (Real-ESRGAN) vem dentro do aplicativo e não foi encontrado: reinstale o QUOBRIN pelo instalador oficial.',
      )
    : maquina.sistema === 'win32'
      ? chave('em desenvolvimento, rode: bash ferramentas/instalar-neural.sh')
      : chave('em desenvolvimento, rode: ./ferramentas/instalar-neural.sh');
}
