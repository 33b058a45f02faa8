// The music under the narration: the person's own file, or a track that the local audio engine makes.

import { limitar } from '../../../comum/numeros.ts';
import {
  type CreditoDaMusica,
  creditoDaMusica,
  type Variacao,
} from '../../../motor/lib/agente/tema-video.ts';
import * as audioLocal from '../../../motor/lib/gravacao/audio-local.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { exigirDentroDasPastas } from '../../caminhos.ts';
import { medir } from '../../projeto.ts';
import { criarTrilha } from '../som.ts';

export type Musica = {
  arquivo: string;
  duracao: number;
  /** Null for music that was made here. */
  credito: CreditoDaMusica | null;
};

type Pedido = { total: number; variacao: Variacao; pasta: string; descricao?: string | undefined };

export const NENHUMA = 'nenhuma';

/** The music model reads English. */
const DESCRICOES = {
  rapido: 'upbeat modern pop instrumental, punchy drums, bright synths',
  medio: 'warm lo-fi hip hop, soft keys, steady beat',
  calmo: 'calm ambient piano, gentle pads, relaxed',
};
const SEMENTES = 100_000;

/** What the argument means; null for a video without music. Refuses a file that can't be played. */
export async function escolherMusica(
  { musica: pedida = 'ia', creditoMusica }: { musica?: string; creditoMusica?: string },
  avisos: Set<string>,
): Promise<Musica | 'ia' | null> {
  const palavra = pedida.trim().toLowerCase();
  if (!palavra || palavra === 'ia') return 'ia';
  if (palavra === NENHUMA) return null;
  const arquivo = await exigirDentroDasPastas(pedida, 'a música');
  if (!(await existe(arquivo))) throw new Error(`não achei a música: ${arquivo}. Nada foi criado.`);
  const { duracao } = await medir(arquivo);
  const credito = await creditoDaMusica(arquivo, creditoMusica);
  if (credito.aviso) avisos.add(credito.aviso);
  return { arquivo, duracao, credito };
}

/** A little longer than the video. Null, with a warning, when the audio engine can't make music. */
export async function criarMusica(
  { total, variacao, pasta, descricao }: Pedido,
  avisos: Set<string>,
): Promise<Musica | null> {
  if (!(await audioLocal.estado()).musica) {
    avisos.add(
      'sem música: o motor de áudio local não está ligado (a trilha de IA precisa dele) — passe `musica` com um arquivo seu ou ligue o SSD do motor',
    );
    return null;
  }
  const { arquivo, duracao } = await criarTrilha.executar({
    descricao: descricao || DESCRICOES[variacao.ritmo.id],
    duracao: limitar(Math.ceil(total) + 1, audioLocal.TRILHA.min, audioLocal.TRILHA.max),
    seed: variacao.semente % SEMENTES,
    pasta,
  });
  return { arquivo, duracao, credito: null };
}
