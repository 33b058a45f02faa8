// The colour tab's section "Copiar e salvar cor": one clip's grade for all the others, and the presets.

import { completarCor } from '../../../comum/cor.ts';
import { aviso } from '../../app/aviso.ts';
import { APP } from '../../app/estado.ts';
import { mudar } from '../../app/historico.ts';
import { recusarTrancada } from '../../edicao/comandos.ts';
import { chave, T } from '../../i18n.ts';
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

function copiarCor({ c }: ClipeAberto): void {
  APP.corCopiada = completarCor(c.cor);
  aviso(T('cor copiada'));
}

function colarEmTodos({ trilha }: ClipeAberto): void {
  const { corCopiada, projeto } = APP;
  if (!corCopiada) {
    aviso(T('copie uma cor primeiro'));
    return;
  }
  const clipes = projeto.trilhas.flatMap(({ trancada, clipes }) => (trancada ? [] : clipes));
  if (!clipes.length && recusarTrancada(trilha)) return;
  mudar(chave('colar cor'), () => {
    for (const c of clipes) c.cor = completarCor(corCopiada);
  });
  const pulouAlgum = projeto.trilhas.some(({ trancada, clipes }) => trancada && clipes.length > 0);
  aviso(
    pulouAlgum
      ? T('cor aplicada em todos os clipes, menos nos de trilhas trancadas')
      : T('cor aplicada em todos os clipes'),
  );
}
