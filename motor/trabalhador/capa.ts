// Finding frames and titles for a cover, as work for a process of its own.

import type { EscolhaDeQuadros, GanchoDeCapa, TitulosDeCapa } from '../../comum/api.ts';
import { escolherQuadros, type OpcoesDeEscolha, sugerirTitulos } from '../lib/analise/capa-ia.ts';
import { analisar } from '../lib/analise/cortes-virais.ts';
import { transcrever } from '../lib/fala/transcricao.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

type Escuta = { idioma: string; modelo: string };

export function capaQuadros(
  { caminho, ...opcoes }: { caminho: string } & Omit<OpcoesDeEscolha, 'dir'>,
  avisos: Avisos,
): Promise<EscolhaDeQuadros> {
  avisos.log('Escolhendo os melhores quadros…');
  return escolherQuadros(caminho, opcoes);
}

export async function capaTitulos(
  { caminho, ...escuta }: { caminho: string } & Escuta,
  avisos: Avisos,
): Promise<TitulosDeCapa> {
  avisos.log('Ouvindo a fala…');
  const { palavras, idioma } = await transcrever(caminho, { ...escuta, aoAndar: avisos.log });
  if (!palavras.length) {
    const aviso = 'não achei fala neste vídeo — escreva o título à mão';
    return { titulos: [], gancho: null, aviso, palavras: 0, idioma };
  }
  avisos.log('Procurando o trecho mais forte…');
  const gancho = await acharGancho(caminho, escuta);
  const titulos = sugerirTitulos(palavras, { gancho });
  return { titulos, gancho, aviso: null, palavras: palavras.length, idioma };
}

/** With the same language and model, the search finds the reading that was just kept and hears nothing again. */
async function acharGancho(caminho: string, escuta: Escuta): Promise<GanchoDeCapa | null> {
  // A search that fails costs only the hook: the titles are then ranked without one.
  const analise = await analisar(caminho, { ...escuta, minDur: 4, maxDur: 40, quantos: 1 }).catch(() => null);
  const melhor = analise?.cortes[0];
  return melhor ? { de: melhor.de, ate: melhor.ate } : null;
}
