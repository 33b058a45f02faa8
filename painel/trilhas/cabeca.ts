// One track's header: its rows, and which controls each kind of track has.

import { numero } from '../../comum/numeros.ts';
import type { TipoDeTrilha, Trilha } from '../../comum/projeto.ts';
import { rajada } from '../app/rajadas.ts';
import { REC } from '../app/rec.ts';
import { T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { alturaDe, desenhar, mostrarTrilha } from '../timeline.ts';
import { alcaDeAltura, ligarArrastos } from './arrastos.ts';
import {
  botaoRemover,
  type Controle,
  escolhaDeCor,
  interruptor,
  type MudarAoVivo,
  type TrilhaAtual,
} from './botoes.ts';
import { campoDoNome } from './nome.ts';
import { botaoDePan, fader, foraDoCentro } from './som.ts';

export type Cabeca = { raiz: HTMLElement; pintar: (trilha: Trilha, numero: number) => void };

/** `alturaDaSegunda` is the lowest header in which the second row fits. */
const TIPOS: Readonly<Record<TipoDeTrilha, { letra: string; icone: NomeDeIcone; alturaDaSegunda: number }>> =
  {
    video: { letra: 'V', icone: 'midia', alturaDaSegunda: 74 },
    audio: { letra: 'A', icone: 'audio', alturaDaSegunda: 74 },
    texto: { letra: 'T', icone: 'texto', alturaDaSegunda: 50 },
  };

/** Milliseconds of quiet after which the changes of a live control are one undo step. */
const ESPERA = 400;

/** `pintarColuna` brings all headers up to date, for the changes that come without a redraw. */
export function novaCabeca(primeira: Trilha, pintarColuna: () => void): Cabeca {
  const { id } = primeira;
  const tipo = tipoDe(primeira);
  const { letra, icone, alturaDaSegunda } = TIPOS[tipo];
  // Undo puts another record in the track's place.
  let trilha = primeira;
  const atual: TrilhaAtual = () => trilha;

  const deCima = controlesDeCima(tipo, atual, mudarAoVivo);
  const deBaixo = tipo === 'texto' ? [legendaDoTipo()] : controlesDeSom(atual, mudarAoVivo);
  const num = el('span', { class: 'num' });
  const marcaDoTipo = el('span', { class: 'tipo' }, ic(icone, 14));
  const fixas = [
    el('i', { class: 'tira-cor' }),
    el('div', {}, num, marcaDoTipo, ...deCima.map(({ raiz }) => raiz)),
  ];
  const segunda = el('div', { class: 'som' }, ...deBaixo.map(({ raiz }) => raiz));
  const alca = alcaDeAltura(atual, pintarLinhas);
  const raiz = el('div', { class: 'cabeca', role: 'group', 'data-trilha': id, onfocusin: trazerAVista });
  ligarArrastos(raiz, atual, pintarLinhas);

  function pintar(nova: Trilha, ordem: number): void {
    trilha = nova;
    const altura = alturaDe(trilha);
    num.textContent = `${letra}${ordem}`;
    raiz.ariaLabel = num.textContent;
    raiz.style.height = `${altura}px`;
    raiz.style.setProperty('--cor', trilha.cor);
    raiz.classList.toggle('com-estado', temEstado(trilha));
    dispor(raiz, altura < alturaDaSegunda ? [...fixas, alca] : [...fixas, segunda, alca]);
    for (const controle of [...deCima, ...deBaixo]) controle.pintar();
  }

  function mudarAoVivo(rotulo: string, campos: Partial<Trilha>): void {
    rajada({ rotulo, grupo: `${rotulo} ${id}`, espera: ESPERA }, () => Object.assign(trilha, campos));
    pintarColuna();
  }

  function pintarLinhas(): void {
    pintarColuna();
    desenhar();
  }

  /** The Tab key also reaches headers that are scrolled out of sight. */
  function trazerAVista(e: FocusEvent): void {
    const peloTeclado = e.target instanceof Element && e.target.matches(':focus-visible:not(:active)');
    if (peloTeclado && mostrarTrilha(id)) pintarColuna();
  }

  return { raiz, pintar };
}

/** A kind that this program doesn't know is shown like pictures. */
export function tipoDe({ tipo }: Trilha): TipoDeTrilha {
  return Object.hasOwn(TIPOS, tipo) ? tipo : 'video';
}

function controlesDeCima(tipo: TipoDeTrilha, atual: TrilhaAtual, mudarAoVivo: MudarAoVivo): Controle[] {
  const trancar = interruptor('trancar', atual);
  return [
    campoDoNome(atual),
    ...(tipo === 'audio' ? [interruptor('armar', atual), trancar] : [trancar, interruptor('olho', atual)]),
    escolhaDeCor(atual, mudarAoVivo),
    botaoRemover(atual),
  ];
}

function controlesDeSom(atual: TrilhaAtual, mudarAoVivo: MudarAoVivo): Controle[] {
  const botoes = (['mudo', 'solo', 'linha-vol'] as const).map((nome) => interruptor(nome, atual));
  return [...botoes, fader(atual, mudarAoVivo), botaoDePan(atual, mudarAoVivo)];
}

function legendaDoTipo(): Controle {
  const raiz = el('span');
  return { raiz, pintar: () => raiz.replaceChildren(T('legendas e títulos')) };
}

/** What the person should see without pointing at the header. */
function temEstado(trilha: Trilha): boolean {
  const { mudo, solo, mostrarEnvelope, trancada, oculta } = trilha;
  const mexido = Math.abs(numero(trilha.volume, 1) - 1) > 0.01 || foraDoCentro(trilha);
  return Boolean(mudo || solo || mostrarEnvelope || trancada || oculta || mexido || REC.trilha === trilha.id);
}
