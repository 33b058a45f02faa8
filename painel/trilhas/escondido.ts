// Tells of clips that the film doesn't show where they were put, or that keep others of their track from being seen.

import { type ClipeNaTrilha, encobertosNaTrilha } from '../../comum/clipes.ts';
import { fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { T } from '../i18n.ts';
import { type Cena, cenasEntre } from '../previa/cena.ts';

export function avisarSeEscondeu(postos: readonly ClipeNaTrilha[]): void {
  const noticia = noticiaDoEscondido(postos);
  if (noticia) aviso(noticia);
}

/** Empty where all is seen. What clips cover on other tracks is left unsaid: that is what those are for. */
export function noticiaDoEscondido(postos: readonly ClipeNaTrilha[]): string {
  const { trilhas } = APP.projeto;
  const aVista = postos.filter(({ trilha }) => trilha.tipo === 'video' && !trilha.oculta);
  const desfechos = aVista.map(({ clipe, trilha }) => {
    const encobertos = encobertosNaTrilha(trilha);
    const fim = fimDoClipe(clipe);
    const { ate = 0 } = encobertos.find((um) => um.clipe === clipe) ?? {};
    if (ate >= fim || cobertoPorOutra(trilhas, trilha, cenasEntre(trilhas, clipe.inicio, fim)))
      return 'escondido';
    if (encobertos.some(({ por }) => por.includes(clipe))) return 'esconde';
    return ate ? 'escondido' : null;
  });
  if (desfechos.includes('escondido')) return T('outro clipe o esconde — numa trilha abaixo ele aparece');
  return desfechos.includes('esconde') ? T('esconde outro clipe desta trilha — ⌘Z desfaz') : '';
}

/** Of two tracks, the later one lies over the other. */
function cobertoPorOutra(trilhas: readonly Trilha[], trilha: Trilha, cenas: readonly Cena[]): boolean {
  const lugar = trilhas.indexOf(trilha);
  return cenas.every(({ visto }) => visto && trilhas.indexOf(visto.trilha) > lugar);
}
