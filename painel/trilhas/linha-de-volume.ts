// What the menu and the header's switch do to a track's volume line. Each is one undo step.

import { arredondar } from '../../comum/numeros.ts';
import type { Trilha } from '../../comum/projeto.ts';
import { mudar } from '../app/historico.ts';
import { chave } from '../i18n.ts';
import { guardarEnvelope, pontosEnvelope } from '../timeline.ts';

/** Neither showing nor hiding changes the sound: a new line is flat, and a hidden one stays in force. */
export function alternarLinhaDeVolume(trilha: Trilha, rotulo: string = chave('envelope')): void {
  mudar(rotulo, () => {
    trilha.mostrarEnvelope = !trilha.mostrarEnvelope;
    if (trilha.mostrarEnvelope && !trilha.envelope) guardarEnvelope(trilha, []);
  });
}

/** The new point takes the value of the point before it, not the line's at that moment. */
export function adicionarPontoDeVolume(trilha: Trilha, tempo: number): void {
  const pontos = pontosEnvelope(trilha);
  const { v } = pontos.findLast(({ t }) => t <= tempo) ?? pontos[0]!;
  mudar(chave('ponto de volume'), () => guardarEnvelope(trilha, [...pontos, { t: arredondar(tempo, 2), v }]));
}

export function removerPontoDeVolume(trilha: Trilha, k: number): void {
  mudar(chave('remover ponto'), () => guardarEnvelope(trilha, pontosEnvelope(trilha).toSpliced(k, 1)));
}

export function aplainarLinhaDeVolume(trilha: Trilha): void {
  mudar(chave('aplainar'), () => guardarEnvelope(trilha, []));
}

export function removerLinhaDeVolume(trilha: Trilha): void {
  mudar(chave('remover envelope'), () => {
    trilha.envelope = '';
    trilha.mostrarEnvelope = false;
  });
}
