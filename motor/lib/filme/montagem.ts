// Turns a project into the one filter graph of its render: the picture from the lowest track up to the
// watermark, then the sound.

import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { curto, decimais, EM_REC709, linha } from '../programas/grafo.ts';
import { comAlfa, semAlfa } from '../programas/pix.ts';
import { medirFilme } from './montagem/duracao.ts';
import { comporImagem } from './montagem/imagem.ts';
import { porMarca } from './montagem/marca.ts';
import { overlaysSemPerda } from './montagem/sem-perda.ts';
import { comporSom } from './montagem/som.ts';
import { desenharTextos, porTextos } from './montagem/textos.ts';
import type { ContextoDeMontagem, Montagem } from './montagem/tipos.ts';

export { correntes } from './montagem/plano.ts';
export { overlaysSemPerda } from './montagem/sem-perda.ts';
export type * from './montagem/tipos.ts';

export async function montar(projeto: Projeto, ctx: ContextoDeMontagem): Promise<Montagem> {
  const duracaoTotal = medirFilme(projeto, ctx);
  const partes = [EM_REC709];
  const imagem = await comporImagem(partes, projeto, ctx, duracaoTotal);
  const comTextos = porTextos(partes, imagem, await desenharTextos(projeto, ctx), ctx);
  const marcada = await porMarca(partes, comTextos, projeto.marca, ctx);
  partes.push(linha([marcada], acabamento(projeto, ctx, duracaoTotal), ['saidaV']));
  const iAudio = partes.length;
  const rotuloAudio = comporSom(partes, projeto, ctx, duracaoTotal);
  const em420 = /^yuva?420p$/.test(ctx.pix);
  return {
    partes: em420 ? partes : overlaysSemPerda(partes),
    ...{ rotuloVideo: 'saidaV', rotuloAudio, duracaoTotal, iAudio },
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
