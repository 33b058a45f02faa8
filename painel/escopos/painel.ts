// The table of scopes, and the canvas that shows one of them.

import type { Imagem } from '../gl/texturas.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { amostrar } from './amostra.ts';
import { formaOnda, histograma, vetorscopio } from './desenhos.ts';
import { prepararTela } from './pincel.ts';

export const TIPOS_DE_ESCOPO = ['histograma', 'onda', 'parade', 'vetor'] as const;
export type TipoDeEscopo = (typeof TIPOS_DE_ESCOPO)[number];

export const ESCOPOS: Record<TipoDeEscopo, { nome: string; dica: string; desenhar: typeof histograma }> = {
  histograma: {
    nome: chave('Histograma'),
    dica: chave('quanto de cada nível existe na imagem'),
    desenhar: histograma,
  },
  onda: {
    nome: chave('Forma de onda'),
    dica: chave('exposição coluna a coluna — o instrumento do branco estourado'),
    desenhar: (...onde) => formaOnda(...onde, 'luma'),
  },
  parade: {
    nome: chave('Parade RGB'),
    dica: chave('os três canais lado a lado — desequilíbrio de cor salta aos olhos'),
    desenhar: (...onde) => formaOnda(...onde, 'parade'),
  },
  vetor: {
    nome: chave('Vetorscópio'),
    dica: chave('matiz e saturação; a linha pontilhada é o tom de pele'),
    desenhar: vetorscopio,
  },
};

/** Milliseconds between two updates. The eye reads a scope no faster, and playback needs the time. */
export const INTERVALO_DO_ESCOPO = 83;

export type PainelDeEscopo = {
  elemento: HTMLCanvasElement;
  /** False when it came too soon after the last update, and was dropped. A hidden panel measures nothing. */
  atualizar: (fonte: Imagem | null, agora?: number, forcar?: boolean, espelhada?: boolean) => boolean;
};

export function painel(tipo: TipoDeEscopo): PainelDeEscopo {
  const { nome, desenhar } = ESCOPOS[tipo];
  const elemento = el('canvas', { role: 'img', 'aria-label': T(nome) });
  let ultima = 0;
  return {
    elemento,
    atualizar(fonte, agora, forcar = false, espelhada = false) {
      if (!elemento.checkVisibility()) return true;
      const instante = agora || performance.now();
      if (!forcar && instante - ultima < INTERVALO_DO_ESCOPO) return false;
      ultima = instante;
      const superficie = prepararTela(elemento, 80, 60);
      const amostra = amostrar(fonte, espelhada);
      if (superficie && amostra) desenhar(amostra, superficie.tinta, superficie.L, superficie.A);
      return true;
    },
  };
}
