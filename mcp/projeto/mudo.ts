// Tells an agent that what it has done to a clip's sound isn't heard there.

import { type ClipeNaTrilha, vinculadosA } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { clipeSoa } from '../../comum/ouvidos.ts';
import { type Clipe, duracaoDoFilme, fimDoClipe, type Projeto, tempoNoArquivo } from '../../comum/projeto.ts';
import { exigirDestrancada } from './achar.ts';
import { avisos } from './cartelas.ts';

/** Seconds of a fade that nobody misses. */
const IMPERCEPTIVEL = 0.05;

/**
 * Mutes a film whose sound was separated, or lets it be heard, through that sound: it is muted itself, and both would be heard.
 * Answers what to tell, and undefined where the clip is heard by itself.
 */
export function silenciarSeparado(
  { trilhas }: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  mudo: boolean,
): string | undefined {
  const { grupo, caminho } = clipe;
  if (trilha.tipo !== 'video' || !clipe.mudo || !grupo) return undefined;
  const eSeu = (um: Clipe): boolean => um.grupo === grupo && um.caminho === caminho;
  const comSom = trilhas.filter((uma) => uma.tipo === 'audio' && uma.clipes.some(eSeu));
  if (!comSom.length) return undefined;
  for (const uma of comSom) {
    exigirDestrancada(uma);
    for (const som of uma.clipes.filter(eSeu)) som.mudo = mudo;
  }
  const onde = comSom.map(({ nome }) => `"${nome}"`).join(' e ');
  return `o som deste clipe está separado, na trilha ${onde}, e ${mudo ? 'foi calado ali' : 'é ali que se ouve'}`;
}

/** For a clip that was just muted: a microphone that was recorded with it may still be heard. */
export function avisoDeQuemAindaSoa(projeto: Projeto, { clipe }: ClipeNaTrilha): string | undefined {
  const som = somQueSeOuve(projeto, clipe);
  return (
    som &&
    `${citar(som)} é vinculado a este clipe e continua a ser ouvido — para calá-lo também, chame de novo com trilha e clipe dele`
  );
}

export function avisoDoMudo(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): string | undefined {
  if (!clipe.mudo && trilha.mudo)
    return `a trilha "${trilha.nome}" está muda, e nada disso se ouve — a pessoa pode ligá-la no editor`;
  if (!clipe.mudo) return undefined;
  const som = somQueSeOuve(projeto, clipe);
  return som
    ? `este clipe está mudo: o som dele é ${citar(som)} — chame de novo com trilha e clipe dele`
    : 'este clipe está mudo, e nada disso se ouve — ajustar_clipe com mudo:false devolve o som';
}

/** A song that outlasts the film fades out with it, long before its own end. */
export function avisoDoFadeDepoisDoFim(
  projeto: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
): string | undefined {
  const fim = duracaoDoFilme(projeto);
  if (fimDoClipe(clipe) < fim + IMPERCEPTIVEL || clipe.inicio >= fim) return undefined;
  const saida = arredondar(tempoNoArquivo(clipe, fim - clipe.inicio), 2);
  const qual = `clipe ${trilha.clipes.indexOf(clipe)} da trilha "${trilha.nome}"`;
  return `o filme acaba em ${fim.toFixed(2)} s, antes do ${qual}, e o fade do fim passa para ali — para o som também acabar ali na timeline, em ajustar_clipe, passe também saida:${saida}`;
}

/** The same of all sounds that fade out, for an edit that ends the film earlier. None is shortened: it may be a narration. */
export function avisoDosFadesDepoisDoFim(projeto: Projeto): string | undefined {
  const somem = projeto.trilhas
    .filter(({ tipo }) => tipo === 'audio')
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.fadeAudioSaida > 0);
  return avisos(...somem.map((som) => avisoDoFadeDepoisDoFim(projeto, som)));
}

function somQueSeOuve(projeto: Projeto, clipe: Clipe): ClipeNaTrilha | undefined {
  return vinculadosA(projeto, [clipe]).find((um) => clipeSoa(um.clipe));
}

function citar({ trilha, clipe }: ClipeNaTrilha): string {
  return `o clipe ${trilha.clipes.indexOf(clipe)} da trilha "${trilha.nome}"`;
}
