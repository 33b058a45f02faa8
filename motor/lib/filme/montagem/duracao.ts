import { arredondar } from '../../../../comum/numeros.ts';
import type { Projeto, Trilha } from '../../../../comum/projeto/tipos.ts';
import type { ContextoDeMontagem } from './tipos.ts';

/**
 * Seconds of the film. Pictures and cards decide, those of hidden tracks too; sound counts only where
 * no clip has a picture.
 */
export function medirFilme(
  { trilhas }: Projeto,
  { fps, fonteDe }: Pick<ContextoDeMontagem, 'fps' | 'fonteDe'>,
): number {
  const comImagem = trilhas.filter(({ tipo }) => tipo !== 'audio');
  const contam = comImagem.some(({ clipes }) => clipes.length) ? comImagem : trilhas;
  const fins = (trilha: Trilha): number[] => [
    ...trilha.clipes.map((clipe) => clipe.inicio + fonteDe(clipe).duracao),
    ...(trilha.tipo === 'audio' ? [] : trilha.textos.map(({ fim }) => fim)),
  ];
  return Math.max(1 / fps, arredondar(Math.max(0, ...contam.flatMap(fins)), 3));
}
