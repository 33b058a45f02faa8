// Drags and double clicks on the transform handles. A drag changes the clip at every move, and the gesture
// watcher makes it one undo step.

import { mesmosValores, movem } from '../../../comum/chaves.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { aviso } from '../../app/aviso.ts';
import { nomearGesto } from '../../app/gesto.ts';
import { mudar } from '../../app/historico.ts';
import { elemento } from '../../elementos.ts';
import { chave, T, Tf } from '../../i18n.ts';
import { arrastar } from '../../kit/arrastar.ts';
import { alvoEm } from '../../kit/el.ts';
import type { Ponto } from '../../kit/medidas.ts';
import { recusar } from '../../timeline/ponteiro.ts';
import { desenhar } from '../../timeline.ts';
import type { ClipeAchado } from '../cena.ts';
import { alcanceAoEscrever, avisarSeMandam, chaveParaEscrever, transformaAgora } from '../efeitos/chaves.ts';
import { comecarAEnquadrar } from '../enquadrar-juntos.ts';
import { mostrarDeNovo } from '../mostrar.ts';
import { quadroNaTela } from '../quadro.ts';
import { parar } from '../transporte.ts';
import { clipeDoGizmo } from './alcas.ts';
import {
  type Aperto,
  campoDoLado,
  escalaArrastada,
  esticadoArrastado,
  esticadoEm,
  giroArrastado,
  type Lado,
  posicaoArrastada,
} from './geometria.ts';

/** Called at the press; answers what each move of the pointer does. */
type Comeco = (clipe: Clipe, aperto: Aperto) => (ponteiro: Ponto, shift: boolean) => void;

/** `passo` names its undo step. */
type Gesto = { passo: string; comecar: Comeco };

const MOVER: Gesto = { passo: chave('mover clipe'), comecar: mover };
const ESCALAR: Gesto = { passo: chave('escalar clipe'), comecar: escalar };
const ALARGAR: Gesto = { passo: chave('esticar clipe'), comecar: esticar('largura') };
const ALTEAR: Gesto = { ...ALARGAR, comecar: esticar('altura') };
const GIRAR: Gesto = { passo: chave('girar clipe'), comecar: girar };

/** By the handle's `data-canto`. The body has none, and moves the picture. */
const GESTOS: Readonly<Record<string, Gesto>> = {
  no: ESCALAR,
  ne: ESCALAR,
  se: ESCALAR,
  so: ESCALAR,
  'lado-esq': ALARGAR,
  'lado-dir': ALARGAR,
  'lado-topo': ALTEAR,
  'lado-baixo': ALTEAR,
  giro: GIRAR,
};

let largar: (() => void) | undefined;

export function ligarGizmo(): void {
  for (const parte of [elemento('gizmo'), elemento('giro')]) {
    parte.addEventListener('pointerdown', apertar);
    parte.addEventListener('dblclick', cliqueDuplo);
  }
}

/** Ends the drag of a handle, if there is one, and neither changes nor reports anything. */
export function abandonarGizmo(): void {
  largar?.();
}

function apertar(e: PointerEvent): void {
  const alvo = e.button === 0 && e.isPrimary ? alvoEditavel() : null;
  if (!alvo) return;
  const clipe = alvo.c;
  e.preventDefault();
  // With the playhead running, every move would leave another key in a clip that moves, or is about to.
  if (clipe.chaves?.some(({ _momento }, i) => i > 0 || _momento === 'marcado')) parar();
  const { left, top, width, height } = elemento('quadro').getBoundingClientRect();
  const doCentro = ({ clientX, clientY }: PointerEvent): Ponto => ({
    x: clientX - left - width / 2,
    y: clientY - top - height / 2,
  });
  const alca = alvoEm(e, '[data-canto]');
  const { passo, comecar } = GESTOS[alca?.dataset.canto ?? ''] ?? MOVER;
  const seguir = comecar(clipe, {
    ponto: doCentro(e),
    quadro: quadroNaTela(),
    inicial: transformaAgora(clipe),
    alcance: alcanceAoEscrever(clipe),
  });
  const movia = movem(clipe.chaves);
  const levarJuntos = comecarAEnquadrar(alvo);
  largar = arrastar(alca ?? elemento('gizmo'), e, {
    aoMover(movimento) {
      seguir(doCentro(movimento), movimento.shiftKey);
      levarJuntos();
      mostrarDeNovo();
      desenhar();
    },
    aoTerminar(_, moveu) {
      if (!moveu) return;
      nomearGesto(passo);
      mudar(passo);
      if (!movia) avisarSeMandam(clipe);
    },
  });
}

function cliqueDuplo(e: MouseEvent): void {
  const alvo = alvoEditavel();
  if (!alvo) return;
  const clipe = alvo.c;
  const levarJuntos = comecarAEnquadrar(alvo);
  if (alvoEm(e, '[data-canto="giro"]')) {
    mudar(chave('endireitar'), () => {
      for (const uma of clipe.chaves ?? []) uma.rotacao &&= 0;
      levarJuntos();
    });
    aviso('0°');
  } else {
    mudar(chave('enquadramento original'), () => {
      Object.assign(clipe, { chaves: null, esticarX: 1, esticarY: 1 });
      levarJuntos();
    });
    aviso(T('enquadramento original'));
  }
}

/** Null on a locked track too, and then the person is told. */
function alvoEditavel(): ClipeAchado | null {
  const alvo = clipeDoGizmo();
  return alvo && !recusar(alvo.trilha) ? alvo : null;
}

function mover(clipe: Clipe, aperto: Aperto): ReturnType<Comeco> {
  const { inicial } = aperto;
  let moveu = false;
  return (ponteiro) => {
    const lugar = posicaoArrastada(aperto, ponteiro);
    // Where the frame shows all of the picture, nothing moves: a key would replace what was chosen for another format.
    moveu ||= !mesmosValores({ ...inicial, ...lugar }, inicial);
    if (moveu) Object.assign(chaveParaEscrever(clipe), lugar);
  };
}

function escalar(clipe: Clipe, aperto: Aperto): ReturnType<Comeco> {
  return (ponteiro) => {
    const escala = escalaArrastada(aperto, ponteiro);
    // A key that changes nothing would be an undo step.
    if (escala !== transformaAgora(clipe).escala) chaveParaEscrever(clipe).escala = escala;
    if (escala <= 1) aviso(T('um clipe não fica menor que o quadro'));
  };
}

function esticar(lado: Lado): Comeco {
  return (clipe, aperto) => {
    const inicial = esticadoEm(clipe, lado);
    return (ponteiro) => {
      const fator = esticadoArrastado(aperto, ponteiro, lado, inicial);
      clipe[campoDoLado(clipe, lado)] = fator;
      const p = Math.round(fator * 100);
      aviso(lado === 'largura' ? Tf('largura {p}%', { p }) : Tf('altura {p}%', { p }));
    };
  };
}

function girar(clipe: Clipe, aperto: Aperto): ReturnType<Comeco> {
  let angulo = aperto.inicial.rotacao;
  return (ponteiro, shift) => {
    angulo = giroArrastado(aperto, ponteiro, { anterior: angulo, shift });
    chaveParaEscrever(clipe).rotacao = angulo;
    aviso(`${((Math.round(angulo) % 360) + 360) % 360}°`);
  };
}
