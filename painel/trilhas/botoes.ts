// The switches of a track header, its colour chooser and the button that removes it.

import { manterTrilhas } from '../../comum/ducking.ts';
import type { Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { REC } from '../app/rec.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T, Tf } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { desenhar } from '../timeline.ts';
import { alternarLinhaDeVolume } from './linha-de-volume.ts';

export type TrilhaAtual = () => Trilha;

/** One change of a control that moves: a burst of them, or the drag that makes them, is one undo step. */
export type MudarAoVivo = (rotulo: string, campos: Partial<Trilha>) => void;

/** `pintar` makes it show the track as it is now, in the page's language. */
export type Controle = { raiz: HTMLElement; pintar: () => void };

/** Pairs are off, then on. `alterna` is the field that it shows and flips; being armed is no field of a track. */
type Interruptor = {
  face: string | readonly [NomeDeIcone, NomeDeIcone];
  dicas: readonly [string, string?];
  alterna: CampoAlternavel | 'mostrarEnvelope' | 'armada';
};

export type CampoAlternavel = keyof typeof PASSO_DO_CAMPO;

/** The undo step of each switch. */
const PASSO_DO_CAMPO = {
  trancada: chave('trancar trilha'),
  oculta: chave('ocultar trilha'),
  mudo: chave('mudo'),
  solo: chave('solo'),
};

const interruptores = () =>
  ({
    armar: {
      face: '●',
      dicas: [
        chave('armar para gravar (mostra o nível da entrada)'),
        chave('armada para gravar — clique para desarmar'),
      ],
      alterna: 'armada',
    },
    trancar: {
      face: ['cadeado', 'cadeado'],
      dicas: [
        chave('trancar a trilha (nada nela pode ser editado)'),
        chave('trilha trancada — clique para destrancar'),
      ],
      alterna: 'trancada',
    },
    olho: {
      face: ['olho', 'olho'],
      dicas: [
        chave('ocultar a trilha (sai do preview e da exportação)'),
        chave('trilha oculta — clique para mostrar'),
      ],
      alterna: 'oculta',
    },
    mudo: {
      face: ['som', 'mudo'],
      dicas: [chave('silenciar a trilha'), chave('trilha muda — clique para ouvir')],
      alterna: 'mudo',
    },
    solo: { face: 'S', dicas: [chave('solo')], alterna: 'solo' },
    'linha-vol': {
      face: '∿',
      dicas: [chave('linha de volume — clique duas vezes nela para criar um nó')],
      alterna: 'mostrarEnvelope',
    },
  }) satisfies Record<string, Interruptor>;

export function interruptor(nome: keyof ReturnType<typeof interruptores>, atual: TrilhaAtual): Controle {
  const { face, dicas, alterna }: Interruptor = interruptores()[nome];
  const icones = typeof face === 'string' ? null : ([ic(face[0], 14), ic(face[1], 14)] as const);
  const raiz = el(
    'button',
    { type: 'button', class: `ib ${nome}`, onclick },
    typeof face === 'string' && face,
  );

  function onclick(): void {
    if (alterna === 'armada') VISTAS.alternarArmar(atual().id);
    else if (alterna === 'mostrarEnvelope') alternarLinhaComDica(atual());
    else alternarNaTrilha(atual(), alterna);
  }

  function pintar(): void {
    const ligado = alterna === 'armada' ? REC.trilha === atual().id : Boolean(atual()[alterna]);
    raiz.classList.toggle('on', ligado);
    raiz.ariaPressed = String(ligado);
    nomear(raiz, T((ligado && dicas[1]) || dicas[0]));
    if (icones) dispor(raiz, [icones[ligado ? 1 : 0]]);
  }
  return { raiz, pintar };
}

export function alternarNaTrilha(trilha: Trilha, campo: CampoAlternavel): void {
  mudar(PASSO_DO_CAMPO[campo], () => {
    trilha[campo] = !trilha[campo];
  });
}

function alternarLinhaComDica(trilha: Trilha): void {
  alternarLinhaDeVolume(trilha, chave('linha de volume'));
  aviso(
    trilha.mostrarEnvelope
      ? T('puxe a linha para cima ou para baixo, ou clique duas vezes nela, para criar um nó')
      : T('linha de volume escondida'),
  );
}

export function escolhaDeCor(atual: TrilhaAtual, mudarAoVivo: MudarAoVivo): Controle {
  const raiz = el('input', { type: 'color', class: 'cor-trilha' });
  raiz.addEventListener('input', () => {
    mudarAoVivo(chave('cor da trilha'), { cor: raiz.value });
    desenhar();
  });
  function pintar(): void {
    if (raiz.value !== atual().cor) raiz.value = atual().cor;
    nomear(raiz, T('cor da trilha'));
  }
  return { raiz, pintar };
}

export function botaoRemover(atual: TrilhaAtual): Controle {
  // The next header's button slides under the pointer: a double click must not take two tracks.
  const onclick = (e: MouseEvent) => e.detail < 2 && removerTrilha(atual());
  const raiz = el('button', { type: 'button', class: 'ib remover', onclick }, ic('fechar', 14));
  return { raiz, pintar: () => nomear(raiz, T('remover trilha')) };
}

function removerTrilha(trilha: Trilha): void {
  const { projeto } = APP;
  if (projeto.trilhas.length <= 1) {
    aviso(T('a última trilha não sai'));
    return;
  }
  mudar(chave('remover trilha'), () => {
    manterTrilhas(
      projeto,
      projeto.trilhas.filter((outra) => outra !== trilha),
    );
  });
  const n = trilha.clipes.length + trilha.textos.length;
  if (n > 0) aviso(Tf('trilha removida com {n} item(ns) — ⌘Z desfaz', { n }));
}

/** The tooltip, and the part of it that is read aloud. */
export function nomear(controle: HTMLElement, dica: string): void {
  controle.title = dica;
  controle.ariaLabel = dica.split(/ [—–] /)[0] ?? dica;
}
