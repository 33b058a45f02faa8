// Hears a file and measures its pauses, for the plan of what could leave the parts of it that a film plays.

import { chave } from '../../../comum/a-traduzir.ts';
import type { Decupagem, PedidoDecupar } from '../../../comum/api.ts';
import type { Trecho } from '../../../comum/projeto.ts';
import { type OpcoesDeTranscricao, transcrever } from '../fala/transcricao.ts';
import { cortarPausas, perfilDe } from './cortes.ts';
import { planoDeCortes } from './decupagem.ts';

export type OpcoesDeDecupagem = Pick<Decupagem, 'de' | 'ate'> &
  Pick<PedidoDecupar, 'partes'> &
  Pick<OpcoesDeTranscricao, 'idioma' | 'modelo' | 'filme' | 'signal'> & {
    perfil: string;
    /** Where others are heard whom other microphones have recorded meanwhile, in seconds of this file. */
    outros?: readonly Trecho[];
    /** Gets a short text as each of the two stages begins. */
    aoAndar?: (texto: string) => void;
  };

export async function decupar(caminho: string, opcoes: OpcoesDeDecupagem): Promise<Decupagem> {
  const { idioma, modelo, filme, perfil, outros, de, ate, partes, signal, aoAndar } = opcoes;
  // An unknown profile is refused now, not after minutes of hearing.
  perfilDe(perfil);
  aoAndar?.(chave('Ouvindo a fala…'));
  const { palavras, idioma: ouvido } = await transcrever(caminho, { idioma, modelo, filme, signal });
  aoAndar?.(chave('Medindo as pausas…'));
  const { trechos, duracao } = await cortarPausas({ caminho }, { perfil, de, ate, signal });
  const plano = planoDeCortes({ palavras, idioma: ouvido, trechos, outros, duracao, de, ate, partes });
  return { plano, duracao, de, ate, palavras: palavras.length };
}
