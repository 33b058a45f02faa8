// What the galleries that change one clip share: which clip a click or a drop means.

import { type Clipe, fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import { selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import type { AlvoDaSolta } from '../biblioteca/importar.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { clipeAlvoDeLut, exigirFoco } from '../previa.ts';
import type { Destino, Galeria } from './galeria.ts';

export type AlvoDeClipe = { c: Clipe; trilha: Trilha };

type Aplicar = (id: string, alvo?: AlvoDeClipe) => void;

/** The fields of a gallery's row that follow from its target being a clip. */
export function emClipe(aplicar: Aplicar) {
  return {
    aplicar,
    contexto,
    arrasto: (id, ponto) => destinoEm(ponto, (alvo) => aplicar(id, alvo)),
    dicaDoAlvo: chave('Solte sobre um clipe'),
  } satisfies Partial<Galeria>;
}

/** The given clip, else the one in focus. Null, with a toast that says why, when there is none to change. */
export function exigirClipe(alvo = exigirFoco()): AlvoDeClipe | null {
  return alvo && !recusarTrancada(alvo.trilha) ? alvo : null;
}

export function cobre(clipe: Clipe, t: number): boolean {
  return t >= clipe.inicio && t <= fimDoClipe(clipe);
}

function contexto(): string {
  const foco = clipeAlvoDeLut();
  if (!foco) return T('Selecione um clipe — ou leve a agulha até um');
  return comRotulo(T('Clipe'), nomeDoArquivo(foco.c.caminho));
}

function destinoEm({ tempo, trilha }: AlvoDaSolta, aplicar: (alvo: AlvoDeClipe) => void): Destino | null {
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
