// Turns a project into the filter graph of its render: the picture from the lowest track up to the
// watermark, then the sound. Of a film with many clips, it leaves the clips to batches with graphs of their own.

import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { duracaoDoFilme } from '../../../comum/projeto.ts';
import { curto, decimais, EM_REC709, linha } from '../programas/grafo.ts';
import { comAlfa, semAlfa } from '../programas/pix.ts';
import { comporImagem, planejarImagem } from './montagem/imagem.ts';
import { LIMITES } from './montagem/lotes.ts';
import { porMarca } from './montagem/marca.ts';
import { paraFormato } from './montagem/sem-perda.ts';
import { comporSom, planejarSom } from './montagem/som.ts';
import { desenharTextos, porTextos } from './montagem/textos.ts';
import type { ContextoDeMontagem, Montagem } from './montagem/tipos.ts';

export { LOTES_JUNTOS } from './montagem/lotes.ts';
export { correntes } from './montagem/plano.ts';
export { overlaysSemPerda } from './montagem/sem-perda.ts';
export { vozSoa } from './montagem/som.ts';
export type * from './montagem/tipos.ts';

export async function montar(projeto: Projeto, filme: ContextoDeMontagem): Promise<Montagem> {
  const duracaoTotal = Math.max(
    1 / filme.fps,
    duracaoDoFilme(projeto, (clipe) => filme.fonteDe(clipe).duracao),
  );
  const daImagem = planejarImagem(projeto, filme, duracaoTotal);
  const doSom = await planejarSom(projeto, filme);
  const poucos = projeto.trilhas.flatMap(({ clipes }) => clipes).length <= LIMITES.grafo;
  const ctx = poucos ? filme : { ...filme, ...filme.apenas(new Set([...daImagem.clipes, ...doSom.clipes])) };

  // The sound gets its inputs first: runs that only listen can't open the picture's pipes.
  const som: string[] = [];
  const rotuloAudio = comporSom(som, doSom, projeto, ctx, duracaoTotal);
  const entradasDoSom = ctx.args();

  const partes = [EM_REC709];
  const { rotulo: imagem, canos } = await comporImagem(partes, daImagem, projeto, ctx);
  const comTextos = porTextos(partes, imagem, await desenharTextos(projeto, ctx), ctx);
  const marcada = await porMarca(partes, comTextos, projeto.marca, ctx);
  partes.push(linha([marcada], acabamento(projeto, ctx, duracaoTotal), ['saidaV']));
  return {
    entradas: ctx.args(),
    partes: [...paraFormato(partes, ctx.pix), ...som],
    duracaoTotal,
    rotuloVideo: 'saidaV',
    canos,
    rotuloAudio,
    iAudio: partes.length,
    entradasDoSom,
    lotesDeSom: doSom.lotes,
  };
}

/** What happens to the finished composition: the film's own fades, and the format that is encoded. */
function acabamento(
  { abreEmPreto, fechaEmPreto }: Projeto,
  { pix, fundoTransparente, tags709 }: ContextoDeMontagem,
  duracao: number,
): string[] {
  const fecha = decimais(Math.max(0, duracao - fechaEmPreto), 3);
  return [
    ...(abreEmPreto > 0 ? [`fade=t=in:st=0:d=${curto(abreEmPreto, 'abreEmPreto')}`] : []),
    ...(fechaEmPreto > 0 ? [`fade=t=out:st=${fecha}:d=${curto(fechaEmPreto, 'fechaEmPreto')}`] : []),
    `format=${fundoTransparente ? comAlfa(pix) : semAlfa(pix)}`,
    // On the frames, since encoder options would not survive every muxer.
    ...(tags709 ? ['setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv'] : []),
  ];
}
