// Which parts of a recording the film plays, and where. Cuts have left pieces of it, in whatever order. Over another picture it may
// still be heard, by its separated sound or by a microphone that was recorded beside the camera.

import { arredondar } from '../numeros.ts';
import { clipeSoa, trilhaSoa } from '../ouvidos.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emAmbos, fimNoArquivo, MENOR_TRECHO, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { emAmbasAsListas, type Microfones, unidos } from './gravados-juntos.ts';
import { trechoNoArquivo, trechosNoAparo, vaosEntre } from './momentos.ts';

/** A part of the recording, in seconds of its file, and what plays it. A microphone is told as a clip of that file, too. */
export type Tocado = { clipe: Clipe; trecho: Trecho };

/**
 * Answers what the film plays of a stretch of the file, in the film's order. What it plays twice counts where more of the stretch
 * is played in a row: the sentence that opens the film as a teaser is said again among the others.
 */
export function criarTocados(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  caminho: string,
  microfones: Microfones,
): (trecho: Trecho) => Tocado[] {
  const vistos = unidos(
    trilhas.flatMap(({ tipo, oculta, clipes }) =>
      tipo === 'video' && !oculta ? clipes.map(trechoDoClipe) : [],
    ),
  );
  const tocam = (trilha: Trilha): Tocado[] => {
    const imagem = trilha.tipo === 'video';
    if (imagem ? trilha.oculta : !trilhaSoa(trilha, trilhas)) return [];
    return trilha.clipes
      .filter((clipe) => !clipe.reverso && !tempoParado(clipe) && (imagem || clipeSoa(clipe)))
      .flatMap((clipe) => (clipe.caminho === caminho ? clipe : comoDaCamera(clipe, caminho, microfones)))
      .flatMap((clipe) => {
        // A recorder that ran on after the camera is heard no longer than the film lasts.
        const trechos = imagem
          ? [{ inicio: 0, fim: Number.POSITIVE_INFINITY }]
          : emAmbasAsListas([trechoDoClipe(clipe)], vistos).map((visto) => trechoNoArquivo(clipe, visto));
        return trechosNoAparo(clipe, trechos).map((trecho) => ({ clipe, trecho }));
      });
  };
  const imagensAntes = trilhas.toSorted((a, b) => Number(b.tipo === 'video') - Number(a.tipo === 'video'));
  const passagens = imagensAntes.flatMap((trilha) => emSeguida(tocam(trilha)));
  return (pedido) => {
    const tocados: Tocado[] = [];
    const candidatas = passagens.map((passagem) =>
      passagem.flatMap(({ clipe, trecho }) => {
        const parte = emAmbos(trecho, pedido);
        return parte.fim - parte.inicio < MENOR_TRECHO ? [] : { clipe, trecho: parte };
      }),
    );
    for (const passagem of candidatas.sort((a, b) => arredondar(dura(b) - dura(a), 1))) {
      const ja = unidos(tocados.map((um) => um.trecho));
      for (const um of passagem) {
        const { inicio, fim } = um.trecho;
        const novos = vaosEntre(ja, inicio, fim).map((novo) => ({ clipe: um.clipe, trecho: novo }));
        // Of a copy that wasn't cut, the pauses of the others alone would be new.
        if (dura(novos) >= dura([um]) / 2) tocados.push(...novos);
      }
    }
    return tocados.sort((a, b) => porInicio(a.clipe, b.clipe) || a.trecho.inicio - b.trecho.inicio);
  };
}

function comoDaCamera(clipe: Clipe, caminho: string, microfones: Microfones): Clipe[] {
  const atraso = microfones.get(clipe.caminho)?.atraso;
  if (atraso === undefined) return [];
  const [entrada, saida] = [clipe.entrada, fimNoArquivo(clipe)].map((t) => arredondar(t + atraso, 6));
  return [{ ...clipe, caminho, entrada: entrada!, saida: saida!, _duracaoArquivo: null }];
}

/** What one track plays without going back in the file, whatever was cut out between. */
function emSeguida(tocados: readonly Tocado[]): Tocado[][] {
  const passagens: Tocado[][] = [];
  for (const um of tocados.toSorted((a, b) => porInicio(a.clipe, b.clipe))) {
    const passagem = passagens.at(-1);
    if (passagem && um.trecho.inicio > passagem.at(-1)!.trecho.inicio) passagem.push(um);
    else passagens.push([um]);
  }
  return passagens;
}

function dura(tocados: readonly Tocado[]): number {
  return tocados.reduce((soma, { trecho: { inicio, fim } }) => soma + fim - inicio, 0);
}
