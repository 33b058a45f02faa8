// The colour tab's sections "Escopos" and "Curvas".

import { ESCOPOS, type EscolhaDeCanal, QESC, TIPOS_DE_ESCOPO, type TipoDeEscopo } from '../../escopos.ts';
import { chave, T } from '../../i18n.ts';
import { guardar, lerGuardado } from '../../kit/armazenamento.ts';
import { el } from '../../kit/el.ts';
import { repintar } from '../../kit/repintar.ts';
import { atualizarPainel, ESCOPO, fonteDeMedicao } from '../../previa/efeitos.ts';
import { bloco } from '../bloco.ts';
import { botao, dica, linhaBotoes } from '../linhas.ts';
import type { CorAberta } from './registro.ts';

/**
 * Storage key of the last chosen scope; under another name, choices already stored are no longer
 * found.
 */
const GUARDADO_EM = 'qb-escopo';

/** The tab is built again after every drag, and the next drag must find the same channel open. */
let canalAberto: (EscolhaDeCanal & { clipe: unknown }) | undefined;

export function secaoDeEscopos(): HTMLElement {
  const caixa = el('div', { class: 'escopo' });
  // Only a click is stored. The first `montar` below leaves the storage as it was.
  const escolher = (tipo: TipoDeEscopo): void => {
    guardar(GUARDADO_EM, tipo);
    montar(tipo);
  };
  // Swaps the panel inside `caixa` without rebuilding the tab. `ESCOPO.painel` must be set before
  // the observer fires, because `atualizarPainel` isn't told which panel to paint. A replaced
  // panel is still observed, and `isConnected` keeps it from asking for a paint.
  const montar = (tipo: TipoDeEscopo): void => {
    ESCOPO.tipo = tipo;
    ESCOPO.painel = QESC.painel(tipo);
    const { elemento } = ESCOPO.painel;
    // The first paint, and the one after the section is unfolded or the column resized.
    new ResizeObserver(() => elemento.isConnected && atualizarPainel(true)).observe(elemento);
    const botoes = TIPOS_DE_ESCOPO.map((id) =>
      botao(ESCOPOS[id].nome, () => escolher(id), { ligado: id === tipo }),
    );
    repintar(caixa, linhaBotoes(...botoes), elemento, dica(T(ESCOPOS[tipo].dica)));
  };
  // The type in use comes first, then the stored one. Looking it up in the list turns an unknown
  // stored text into the histogram.
  montar(ESCOPO.tipo ?? TIPOS_DE_ESCOPO.find((id) => id === lerGuardado(GUARDADO_EM)) ?? 'histograma');
  return bloco(
    chave('Escopos'),
    dica(T('Medem o que está no preview, já com o look e as curvas. O que o olho acha, o escopo prova.')),
    caixa,
  );
}

export function secaoDeCurvas({ c, cor, gravar }: CorAberta): HTMLElement {
  // Another clip starts on `curvaM`; the same clip gets the same object back.
  if (!canalAberto || canalAberto.clipe !== c._id) canalAberto = { clipe: c._id, curva: 'curvaM' };
  // `gravar` gets no change function here: the editor works on `cor` itself, so the new points are
  // already in it.
  ESCOPO.curvas = QESC.editorCurvas(cor, () => gravar(chave('curvas')), fonteDeMedicao, canalAberto);
  return bloco(
    chave('Curvas'),
    dica(
      T(
        'Clique na linha para criar um ponto, arraste para mexer, duplo clique remove. Levantar o meio abre a sombra; puxar a ponta esquerda para cima cria o preto lavado de filme.',
      ),
    ),
    ESCOPO.curvas.elemento,
  );
}
