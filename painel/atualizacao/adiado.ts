// "Mais tarde" silences the notice of one version for a day. A newer version shows at once.

import { numero } from '../../comum/numeros.ts';
import { registro } from '../../comum/registro.ts';
import { guardar, lerJsonGuardado } from '../kit/armazenamento.ts';

const CHAVE = 'qb-atu-adiado';
const UM_DIA = 86_400_000;

export const adiadoAtualizacao = {
  ler(versao: string): boolean {
    const adiado = registro(lerJsonGuardado(CHAVE));
    return adiado.versao === versao && Date.now() - numero(adiado.t) < UM_DIA;
  },
  gravar(versao: string): void {
    guardar(CHAVE, JSON.stringify({ versao, t: Date.now() }));
  },
};
