// A change of a clip's length in Simple mode, where nobody thinks of tracks: separated sound and captions keep step
// with the picture. In the studio such a change moves the clip's own track only.

import { acompanharFilme } from '../../comum/cartelas.ts';
import { arredondar } from '../../comum/numeros.ts';
import { duracaoNaTimeline, porInicio, type Trilha } from '../../comum/projeto.ts';
import { vinculadosA } from '../../comum/vinculos.ts';
import { APP } from '../app/estado.ts';
import { comRipple } from './ripple.ts';

/** Runs inside the caller's undo step. */
export function comTomadaInteira(trilha: Trilha, edicao: () => void): void {
  const levarCartelas = acompanharFilme(APP.projeto);
  const antes = trilha.clipes.map((clipe) => ({
    clipe,
    inicio: clipe.inicio,
    duracao: duracaoNaTimeline(clipe),
    velocidade: clipe.velocidade,
    vinculados: vinculadosA(APP.projeto, [clipe]).filter((vinculado) => vinculado.trilha !== trilha),
  }));
  comRipple(trilha, edicao);
  for (const { clipe, inicio, duracao, velocidade, vinculados } of antes)
    for (const { clipe: vinculado, trilha: dele } of vinculados) {
      if (clipe.velocidade !== velocidade) vinculado.velocidade = clipe.velocidade;
      const desdeOInicio = ((vinculado.inicio - inicio) * duracaoNaTimeline(clipe)) / duracao;
      vinculado.inicio = arredondar(Math.max(0, clipe.inicio + desdeOInicio), 3);
      dele.clipes.sort(porInicio);
    }
  levarCartelas();
}
