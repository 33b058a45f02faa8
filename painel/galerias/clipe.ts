// What the galleries that change clips share: which of them a click or a drop means, and how they are named.

import { type Clipe, fimDoClipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import type { AlvoDaSolta } from '../biblioteca/importar.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, comRotulo, T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { type ClipeEmFoco, clipeEmFoco, exigirFoco, type Precisa, quemMuda } from '../previa.ts';
import type { Destino, Galeria } from './galeria.ts';

type Aplicar = (id: string, alvo?: ClipeEmFoco) => void;

/** The fields of a gallery's row that follow from its target being a clip. */
export function emClipe(precisa: Precisa, aplicar: Aplicar) {
  return {
    aplicar,
    contexto: () => contexto(precisa),
    arrasto: (id, ponto) => destinoEm(ponto, (alvo) => aplicar(id, alvo)),
    dicaDoAlvo: chave('Solte sobre um clipe'),
  } satisfies Partial<Galeria>;
}

/** The given clip, else the one in focus. Null, with a toast that says why, when there is none to change. */
export function exigirClipe(precisa: Precisa, alvo = exigirFoco(precisa)): ClipeEmFoco | null {
  return alvo && !recusarTrancada(alvo.trilha) ? alvo : null;
}

export function cobre(clipe: Clipe, t: number): boolean {
  return t >= clipe.inicio && t <= fimDoClipe(clipe);
}

/** What a toast calls the clips that were changed. */
export function nomeDeQuemMudou(precisa: Precisa, foco: ClipeEmFoco): string {
  const n = quantos(precisa, foco);
  return n > 1 ? Tf('{n} clipes', { n }) : nomeDoArquivo(foco.c.caminho);
}

function contexto(precisa: Precisa): string {
  const foco = clipeEmFoco(precisa);
  if (!foco) return T('Selecione um clipe — ou leve a agulha até um');
  const n = quantos(precisa, foco);
  return n > 1 ? Tf('{n} clipes', { n }) : comRotulo(T('Clipe'), nomeDoArquivo(foco.c.caminho));
}

/** In Simple mode the pieces of a file are no clips to the person. */
function quantos(precisa: Precisa, foco: ClipeEmFoco): number {
  const clipes = quemMuda(precisa, foco).map(({ clipe }) => clipe);
  return APP.modo === 'simples' ? new Set(clipes.map(({ caminho }) => caminho)).size : clipes.length;
}

function destinoEm({ tempo, trilha }: AlvoDaSolta, aplicar: (alvo: ClipeEmFoco) => void): Destino | null {
  const c = trilha?.tipo !== 'texto' && trilha?.clipes.find((clipe) => cobre(clipe, tempo));
  if (!trilha || !c) return null;
  return {
    destaque: { tipo: 'clipe', trilha: trilha.id, clipe: c },
    aplicar() {
      if (recusarTrancada(trilha)) return;
      selecionar({ trilha: trilha.id, tipo: 'clipe', indice: trilha.clipes.indexOf(c) });
      redesenhar();
      aplicar({ c, trilha });
    },
  };
}
