// The graph lines of every take, from its file to a picture of the film's size and exactly its frames.

import { ladosDaImagem } from '../../../../comum/forma.ts';
import type { Clipe, Projeto } from '../../../../comum/projeto/tipos.ts';
import { cadeiaVideo } from '../../clipe/filtros.ts';
import { linha } from '../../programas/grafo.ts';
import { adiarEntradas } from './entradas.ts';
import { type Fita, lerCortes } from './fitas.ts';
import { repartir } from './leitura.ts';
import type { Camada } from './pistas.ts';
import { acertar } from './quadros.ts';
import type { ContextoDeMontagem, FonteDeClipe } from './tipos.ts';

/** The chains are made side by side, since a colour table may have to be read or made for them. */
export async function desenharFitas(
  camadas: readonly Camada[],
  projeto: Projeto,
  ctx: ContextoDeMontagem,
): Promise<string[]> {
  const todas = camadas.flatMap(({ correntes, alfa }) =>
    correntes.flatMap(({ fitas }) => fitas.map((fita) => ({ fita, alfa }))),
  );
  const { partes, origens } = repartir(
    todas.map(({ fita }) => fita.fonte.entrada),
    'v',
  );
  const desenhadas = await Promise.all(
    todas.map(({ fita, alfa }, i) => desenhar(fita, origens[i]!, alfa, projeto, ctx)),
  );
  return [...partes, ...desenhadas.flatMap((numerar) => numerar(ctx.novaEntrada))];
}

type Numerar = (novaEntrada: (args: string[]) => number) => string[];

async function desenhar(
  fita: Fita,
  origem: string,
  alfa: boolean,
  { encaixe, neural, nitidez }: Projeto,
  ctx: ContextoDeMontagem,
): Promise<Numerar> {
  const { clipe, fonte, indice, quadros, cortes } = fita;
  const { L, A, fps, pix } = ctx;
  const { info, mascara, grade, duracao } = fonte;
  const leitura = grade?.imagem ?? lerCortes(fita, fps);
  const adiadas = adiarEntradas();
  const emSerie = cortes.length > 1;
  // Pieces that are read as one stream get their speed there.
  const { partes, rotulo } = await cadeiaVideo(emSerie ? { ...clipe, velocidade: 1 } : clipe, {
    L,
    A,
    fps,
    pix,
    indice,
    alfa,
    info,
    novaEntrada: adiadas.novaEntrada,
    transparente: fonte.transparente,
    // A fill that the picture hides would treble the time of a render.
    encaixe: preencheQuadro(clipe, fonte, ctx) ? 'cortar' : encaixe,
    // The upscaler has already made the detail.
    nitidez: neural || info.largura >= L ? 0 : nitidez,
    duracaoFinal: emSerie ? quadros / fps : duracao,
    rotuloFonte: leitura.length ? `f${indice}` : origem,
    entradaMascara: mascara,
    rotuloMascara: grade && `fm${indice}`,
    mascaraArredondadaDesde: fonte.mascaraArredondadaDesde,
  });
  const todas = [
    ...(leitura.length ? [linha([origem], leitura, [`f${indice}`])] : []),
    ...(grade ? [linha([`${mascara}:v`], grade.mascara, [`fm${indice}`])] : []),
    ...partes,
    linha([rotulo], acertar(fita, fps), [`p${indice}`]),
  ];
  return (novaEntrada) => adiadas.numerar(todas, novaEntrada);
}

/** Whether the source, turned and stretched, leaves less than two pixels of the frame uncovered. */
function preencheQuadro(
  clipe: Clipe,
  { info, transparente }: FonteDeClipe,
  { L, A }: ContextoDeMontagem,
): boolean {
  const [l, a] = ladosDaImagem(clipe, info);
  const escala = Math.min(L / l, A / a);
  return !transparente && L - l * escala < 2 && A - a * escala < 2;
}
