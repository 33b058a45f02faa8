// Listens to a video for its cover: the hook, and the titles that its words give.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { GanchoDeCapa, TitulosDeCapa } from '../../../../comum/api.ts';
import type { Trecho } from '../../../../comum/projeto/tempo.ts';
import { transcrever } from '../../fala/transcricao.ts';
import { analisar } from '../cortes-virais.ts';
import { toca } from '../tocados.ts';
import { sugerirTitulos } from './titulos.ts';

export type Escuta = {
  idioma: string;
  modelo: string;
  /** What the film plays of the video: nothing else counts as said. All of it without them. */
  trechos?: readonly Trecho[] | undefined;
  signal?: AbortSignal;
};

/** `palavras` counts the words that were heard. Fails when the transcription does. */
export async function titulosDaFala(
  video: string,
  escuta: Escuta,
  aoAndar: (frase: string) => void = () => {},
): Promise<Omit<TitulosDeCapa, 'aviso'>> {
  aoAndar(chave('Ouvindo a fala…'));
  // A talk that was heard isn't heard again for a title: after each taught word, that took minutes.
  const { palavras: ouvidas, idioma } = await transcrever(video, { ...escuta, guiado: false, aoAndar });
  const palavras = ouvidas.filter(({ de, ate }) => toca(escuta.trechos, (de + ate) / 2));
  if (!palavras.length) return { titulos: [], gancho: null, palavras: 0, idioma };
  aoAndar(chave('Procurando o trecho mais forte…'));
  const gancho = await acharGancho(video, escuta);
  return { titulos: sugerirTitulos(palavras, { gancho }), gancho, palavras: palavras.length, idioma };
}

/** With the same language and model, the search finds the reading that was just kept and hears nothing again. */
async function acharGancho(video: string, escuta: Escuta): Promise<GanchoDeCapa | null> {
  // A search that fails costs only the hook: the titles are then ranked without one.
  const analise = await analisar(video, { ...escuta, minDur: 4, maxDur: 40, quantos: 1 }).catch(() => null);
  const melhor = analise?.cortes[0];
  return melhor ? { de: melhor.de, ate: melhor.ate } : null;
}
