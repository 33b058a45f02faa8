// The searches for cuts that have to hear the speech first, as work for a process of its own.

import type { AnaliseViral, Decupagem } from '../../comum/api.ts';
import { cortarPausas, perfilDe } from '../lib/analise/cortes.ts';
import { analisar, type OpcoesVirais } from '../lib/analise/cortes-virais.ts';
import { planoDeCortes } from '../lib/analise/decupagem.ts';
import { transcrever } from '../lib/fala/transcricao.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

type OpcoesDeDecupagem = Pick<Decupagem, 'de' | 'ate'> & { idioma: string; modelo: string; perfil: string };

export async function decupar(
  { caminho, opcoes }: { caminho: string; opcoes: OpcoesDeDecupagem },
  avisos: Avisos,
): Promise<Decupagem> {
  const { idioma, modelo, perfil, de, ate } = opcoes;
  // An unknown profile is refused now, not after minutes of hearing.
  perfilDe(perfil);
  avisos.log('Ouvindo a fala…');
  const { palavras } = await transcrever(caminho, { idioma, modelo });
  avisos.log('Medindo as pausas…');
  const { trechos, duracao } = await cortarPausas({ caminho }, { perfil, de, ate });
  const plano = planoDeCortes({ palavras, trechos, duracao, de, ate });
  return { plano, duracao, de, ate, palavras: palavras.length };
}

export function virais(
  { caminho, opcoes }: { caminho: string; opcoes: OpcoesVirais },
  avisos: Avisos,
): Promise<AnaliseViral> {
  return analisar(caminho, { ...opcoes, aoAndar: avisos.log });
}
