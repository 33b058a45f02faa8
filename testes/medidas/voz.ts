// How long the page thinks about a spoken command.

import { PALAVRAS } from '../../painel/app/funcoes/palavras.ts';
import { decidir, funcoesFaladas, QVOZ } from '../../painel/voz/interprete.ts';
import { type Medida, tempo } from './medida.ts';

/** No known command takes them, so both are held against every function. */
const LEITURAS = [
  'Quero deixar o som dessa trilha mais nivelado.',
  'この動画の音をもっと均一にしてください。',
];

export const VOZ: readonly Medida[] = [
  {
    nome: 'decidir entre duas leituras de voz, no idioma mais lento',
    unidade: 'ms',
    meta: 20,
    medir: decisao,
  },
];

async function decisao(): Promise<number> {
  const tempos: number[] = [];
  for (const idioma of QVOZ.IDIOMAS)
    tempos.push(
      await tempo('', async () => decidir(LEITURAS, idioma, funcoesFaladas(PALAVRAS, String))).medir(),
    );
  return Math.max(...tempos);
}
