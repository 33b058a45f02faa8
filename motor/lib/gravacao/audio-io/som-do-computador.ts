// Whether the computer's own sound can be recorded. No system hands it to an ordinary program: it takes a
// virtual device, a card's "stereo mix" input or, on macOS, the capture program shipped beside the app.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { EntradaDeAudio, SomDoComputador } from '../../../../comum/api.ts';
import { bin, MAQUINA, type Maquina } from '../../sistema/plataforma.ts';

export const CAPTURA = 'quobrin-captura';
export const ID_SISTEMA = '__som-do-computador__';

/**
 * `relatarSomDoComputador` filters by `somDoComputador` before it looks for `nativa`, so both
 * flags must stay true for the native notice to appear.
 */
export const ENTRADA_NATIVA: Readonly<EntradaDeAudio> = {
  id: ID_SISTEMA,
  nome: chave('Som do computador'),
  fabricante: 'macOS',
  canais: 2,
  taxa: 48_000,
  transporte: 'nativo',
  padrao: false,
  somDoComputador: true,
  nativa: true,
  aviso: '',
};

/**
 * Tried anywhere in the name and in any case. "mistura est" and "mezcla est" stop before the
 * accented letter, so they match however that accent is encoded.
 */
const VIRTUAIS =
  /blackhole|soundflower|loopback audio|ishowu|existential|vb-?audio|vb-?cable|cable output|virtual-?audio|stereo mix|mistura est|what u hear|mezcla est/i;

const AVISO_DA_NATIVA = chave(
  'O som continua saindo pelos alto-falantes normalmente — esta captura não desvia nada. Na primeira vez o macOS pede a permissão de Gravação de Tela.',
);

/** `aviso` is there because a virtual device silences the speakers, which people take for a fault. */
const NO_MAC = {
  aviso: chave(
    'Para ouvir enquanto grava, crie um Dispositivo de Saída Múltipla no Configuração de Áudio e MIDI juntando o seu alto-falante e o dispositivo virtual — sozinho, ele leva todo o som e você fica sem ouvir nada.',
  ),
  porque: chave(
    'O macOS não deixa nenhum programa ler o som do sistema direto — é preciso um dispositivo de áudio virtual.',
  ),
  comoResolver: {
    texto: chave('Instale o BlackHole (livre e gratuito) e escolha-o como saída do sistema:'),
    comando: 'brew install --cask blackhole-2ch',
  },
};

/**
 * Used for every system that isn't macOS, although its texts speak of Windows.
 */
const NOS_OUTROS = {
  aviso: chave(
    'Para ouvir enquanto grava, mantenha a saída do Windows nos alto-falantes e escolha a entrada virtual só aqui.',
  ),
  porque: chave(
    'O Windows só entrega o som do sistema por um dispositivo virtual ou pela "Mistura estéreo" da sua placa.',
  ),
  comoResolver: {
    texto: chave('Ative a "Mistura estéreo" em Configurações → Som → Gravação, ou instale o VB-Cable:'),
    comando: 'https://vb-audio.com/Cable/',
  },
};

export function ehSomDoComputador(nome = ''): boolean {
  return VIRTUAIS.test(nome);
}

/**
 * False outside macOS, before any path is looked up. If `bin` answers with the bare name there is
 * no path to check, so that counts as absent too.
 */
export function temCapturaNativa(maquina: Maquina = MAQUINA): boolean {
  if (maquina.sistema !== 'darwin') return false;
  const programa = bin(CAPTURA, maquina);
  return programa !== CAPTURA && maquina.existe(programa);
}

/**
 * Needs the complete list of inputs, because it filters them itself. A native input decides the
 * answer before the system is considered.
 */
export function relatarSomDoComputador(todas: readonly EntradaDeAudio[], maquina: Maquina): SomDoComputador {
  const entradas = todas.filter(({ somDoComputador }) => somDoComputador);
  if (entradas.some(({ nativa }) => nativa))
    return { disponivel: true, nativa: true, entradas, aviso: AVISO_DA_NATIVA };
  // `aviso` is split off because it helps only someone who already has a device. What remains,
  // `porque` and `comoResolver`, goes only into the answer that nothing is available.
  const { aviso, ...saida } = maquina.sistema === 'darwin' ? NO_MAC : NOS_OUTROS;
  return entradas.length > 0
    ? { disponivel: true, entradas, aviso }
    : { disponivel: false, entradas: [], ...saida };
}
