// The page's own clipboard of clips. It outlives the project that they were copied from.

import { type ClipeNaTrilha, copiaDoClipe, novosGrupos } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { porInicio, type Trilha } from '../../comum/projeto.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP, type Copiado } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave, T, Tf } from '../i18n.ts';
import { TL } from '../timeline/estado.ts';
import { noticiaDoEscondido } from '../trilhas/escondido.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { removerClipes } from './comandos.ts';
import { ajustarCrossfades, tirarCrossfade } from './crossfades.ts';
import { selecionados } from './selecao.ts';

export function copiarSelecao(): void {
  const lista = selecionados();
  if (!lista.length) {
    recusarAcao(T('nada selecionado'));
    return;
  }
  const base = Math.min(...lista.map(({ item }) => item.inicio));
  APP.areaTransferencia = lista.map(({ trilha, item }) => ({
    tipo: trilha.tipo,
    trilha: trilha.id,
    deslocamento: item.inicio - base,
    clipe: copiaDoClipe(item),
  }));
  aviso(Tf('{n} clipe(s) copiado(s)', { n: lista.length }));
}

export function recortarSelecao(): void {
  copiarSelecao();
  const lista = selecionados();
  if (lista.length) removerClipes(chave('recortar'), lista);
}

/** At the needle, over whatever stands there. Clips that were linked are linked among themselves only. */
export function colar(): void {
  const copiados = APP.areaTransferencia;
  if (!copiados?.length) {
    recusarAcao(T('nada para colar'));
    return;
  }
  const grupos = novosGrupos(APP.projeto);
  const colados: ClipeNaTrilha[] = [];
  mudar(chave('colar'), () => {
    for (const copiado of copiados) {
      const clipe = copiaDoClipe(copiado.clipe);
      tirarCrossfade(clipe);
      if (clipe.grupo) clipe.grupo = grupos(clipe.grupo);
      clipe.inicio = arredondar(TL.cursor + copiado.deslocamento, 3);
      const destino = destinoDe(copiado);
      destino.clipes.push(clipe);
      colados.push({ clipe, trilha: destino });
    }
    for (const trilha of new Set(colados.map(({ trilha }) => trilha))) {
      trilha.clipes.sort(porInicio);
      ajustarCrossfades(trilha);
    }
  });
  const chegada = Tf('{n} clipe(s) colado(s) na agulha', { n: copiados.length });
  aviso([chegada, noticiaDoEscondido(colados)].filter(Boolean).join(' · '));
}

function destinoDe({ tipo, trilha: origem }: Copiado): Trilha {
  const abertas = APP.projeto.trilhas.filter((trilha) => trilha.tipo === tipo && !trilha.trancada);
  return abertas.find(({ id }) => id === origem) ?? abertas[0] ?? adicionarTrilhaSilenciosa(tipo);
}
