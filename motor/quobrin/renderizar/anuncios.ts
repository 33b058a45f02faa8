// What a render tells the person before the long part begins.

import { writeFile } from 'node:fs/promises';
import { ENQUADRA } from '../../../comum/formatos.ts';
import type { Projeto } from '../../../comum/projeto/tipos.ts';
import type { Montagem } from '../../lib/filme/montagem.ts';
import { SAIDA } from '../../lib/programas/codecs.ts';
import { curto, decimais } from '../../lib/programas/grafo.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { cercaDe, type Fonte } from '../entradas.ts';
import type { Encomenda } from './encomenda.ts';

export type Aviso = (linha: string) => void;

/** What every step of a render is given. */
export type Andamento = { lixo: Lixo; aviso: Aviso; signal?: AbortSignal | undefined };

export function apresentar({ projeto, L, A, perfil }: Encomenda, aviso: Aviso): void {
  const { trilhas, formato, resolucao, encaixe } = projeto;
  const clipes = trilhas.reduce((total, trilha) => total + trilha.clipes.length, 0);
  const cheias = (tipo: string): number =>
    trilhas.filter((trilha) => trilha.tipo === tipo && trilha.clipes.length).length;
  const deAudio = cheias('audio') ? ` + ${cheias('audio')} de áudio` : '';
  aviso(
    `\n🎞  QUOBRIN · ${clipes} clipe(s) em ${cheias('video')} trilha(s) de vídeo${deAudio} → ` +
      `${formato} ${resolucao} (${L}×${A}) · ${SAIDA[perfil].nome}`,
  );
  aviso(`   enquadramento: ${ENQUADRA[encaixe] ?? ENQUADRA.desfoque}\n`);
}

export function contar({ trilhas, audio }: Projeto, aviso: Aviso): void {
  const textos = trilhas.reduce((total, trilha) => total + trilha.textos.length, 0);
  if (textos) aviso(`  📝 ${textos} texto(s) na tela`);
  if (audio.normalizar !== null)
    aviso(`  📊 normalizando para ${curto(audio.normalizar)} LUFS (pico −1 dBTP)`);
}

/** Of the work before the main run, in a film that has both. The texts come first. */
const PARTE_DOS_TEXTOS = 0.8;

export function anotarTextos(parte: number): Promise<void> {
  return anotarPreparo(parte * PARTE_DOS_TEXTOS);
}

export function anotarSons(parte: number, { trilhas }: Projeto): Promise<void> {
  const antes = trilhas.some(({ textos }) => textos.length) ? PARTE_DOS_TEXTOS : 0;
  return anotarPreparo(antes + parte * (1 - antes));
}

/** Tells whoever follows the progress file what part of the work before the main run is done. */
async function anotarPreparo(parte: number): Promise<void> {
  const arquivo = process.env.QB_PROGRESSO;
  // A failed write costs one step of the progress bar.
  if (arquivo) await writeFile(arquivo, `preparo=${decimais(parte, 3)}\n`).catch(() => {});
}

/** Measured for each million pixels of a frame that ffmpeg draws between two others. */
const SEGUNDOS_POR_QUADRO = 0.3;

/** Nothing else in a render takes as long, so nobody should learn of it by waiting. */
export function avisarInterpolacao(
  { partes, canos, duracaoTotal }: Montagem,
  { L, A, projeto }: Encomenda,
  fontes: readonly Fonte[],
  aviso: Aviso,
): void {
  const todas = [...partes, ...canos.flat().flatMap((lote) => lote.partes)];
  if (!todas.some((parte) => parte.includes('minterpolate='))) return;
  // The whole film when its sources are slower than it, and every clip that asks for a smooth slow motion.
  const filme = partes.some((parte) => parte.endsWith('[fpsx]')) ? L * A * duracaoTotal : 0;
  const lentos = fontes
    .filter(({ clipe, trilha, de, ate, duracao }) => clipe.suave && !trilha.oculta && duracao > ate - de)
    .map(({ info, duracao }) => info.largura * info.altura * duracao);
  const pixels = lentos.reduce((total, clipe) => total + clipe, filme) * projeto.fps;
  aviso(
    `  ⏳ desenhar os quadros que faltam para ${projeto.fps} por segundo leva ${cercaDe((pixels / 1e6) * SEGUNDOS_POR_QUADRO)}`,
  );
}
