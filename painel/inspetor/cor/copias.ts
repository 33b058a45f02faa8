// The colour tab's section "Copiar e salvar cor": one clip's colours for all the others, and the presets.

import { colarCores, copiarCores } from '../../../comum/clipes.ts';
import { papelNoFilme } from '../../../comum/cortes.ts';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import type { Clipe, Projeto } from '../../../comum/projeto.ts';
import { aviso } from '../../app/aviso.ts';
import { APP } from '../../app/estado.ts';
import { mudar } from '../../app/historico.ts';
import { recusarTrancada } from '../../edicao/comandos.ts';
import { chave, T } from '../../i18n.ts';
import { temTransparencia } from '../../previa.ts';
import { bloco } from '../bloco.ts';
import type { ClipeAberto } from '../edicao.ts';
import { botao, linhaBotoes } from '../linhas.ts';
import { linhaDePredefinicoes } from './predefinicoes.ts';

export function secaoDeCopias(aberto: ClipeAberto): HTMLElement {
  return bloco(
    chave('Copiar e salvar cor'),
    linhaBotoes(
      botao(chave('Copiar cor'), () => copiarCor(aberto)),
      botao(chave('Colar em todos'), () => colarEmTodos(aberto)),
    ),
    linhaDePredefinicoes(aberto),
  );
}

/**
 * Writes to the app's state and not to the project: it makes no undo step, works on a locked
 * track, and the copy is still there when another clip is opened.
 */
function copiarCor({ c }: ClipeAberto): void {
  APP.corCopiada = copiarCores(c);
  aviso(T('cor copiada'));
}

/**
 * Reaches over the whole film. The open clip gives only its track, for the refusal below.
 */
function colarEmTodos({ trilha }: ClipeAberto): void {
  const { corCopiada, projeto } = APP;
  if (!corCopiada) {
    aviso(T('copie uma cor primeiro'));
    return;
  }
  const filmados = clipesFilmados(projeto);
  // Locked clips are dropped here but still counted in `filmados`, and the message at the end
  // compares the two.
  const clipes = filmados.flatMap(({ trancada, clipe }) => (trancada ? [] : clipe));
  // With nothing left to paste into and the open clip's track locked, it stops before an undo step
  // is made.
  if (!clipes.length && recusarTrancada(trilha)) return;
  // One `mudar` around the loop, so a single undo takes the colours back from all the clips.
  mudar(chave('colar cor'), () => {
    for (const c of clipes) colarCores(c, corCopiada);
  });
  // With 5 clips found and 2 of them on locked tracks, 3 < 5 picks the message that names the
  // exception.
  aviso(
    clipes.length < filmados.length
      ? T('cor aplicada em todos os clipes, menos nos de trilhas trancadas')
      : T('cor aplicada em todos os clipes'),
  );
}

/** All that has a picture, but for logos and photos over the film or behind it: they have colours of their own. */
function clipesFilmados(projeto: Projeto): { clipe: Clipe; trancada: boolean }[] {
  // A photo that plays the role of the film stays in. Outside that role, an ordinary video stays,
  // while an image file or a video with transparency goes.
  return projeto.trilhas
    .filter(({ tipo }) => tipo === 'video')
    .flatMap((trilha) =>
      trilha.clipes
        .filter(
          (clipe) =>
            papelNoFilme(projeto, { trilha, clipe }) === 'filme' ||
            !(RE_IMAGEM.test(clipe.caminho) || temTransparencia(clipe.caminho)),
        )
        .map((clipe) => ({ clipe, trancada: trilha.trancada })),
    );
}
