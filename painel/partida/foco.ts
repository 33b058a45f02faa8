// What a function acts on when it is asked for by name, and where it shows its panel.

import type { Trilha } from '../../comum/projeto.ts';
import { recusarAcao } from '../app/aviso.ts';
import { type AbaDir, APP } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { abrirAbaEsq } from '../cromo/abas-esquerda.ts';
import { exportarRapido } from '../cromo/exportar-rapido.ts';
import { mostrarBiblioteca } from '../cromo/gaveta.ts';
import { naMesa, trocarModo } from '../cromo/telas.ts';
import { alternarNoClipe } from '../edicao/comandos.ts';
import { alternarRampa } from '../edicao/rampa.ts';
import { separarAudio } from '../edicao/som.ts';
import { elemento } from '../elementos.ts';
import { dialogoExportar } from '../exportar/confirmar.ts';
import { T } from '../i18n.ts';
import { abrirAbaDir } from '../inspetor/abas.ts';
import { seguirRosto } from '../inspetor/rosto.ts';
import { clipeEmFoco, exigirFoco, precisaDe } from '../previa.ts';
import { alternarNaTrilha, type CampoAlternavel } from '../trilhas/botoes.ts';

function focoTrilha(): Trilha | undefined {
  return (
    itemSelecionado()?.trilha ??
    clipeEmFoco('tempo')?.trilha ??
    APP.projeto.trilhas.find(({ tipo }) => tipo !== 'texto')
  );
}

export function alternarNoClipeEmFoco(campo: 'mudo' | 'reverso'): void {
  const foco = exigirFoco(precisaDe(campo));
  if (foco) alternarNoClipe(foco, campo);
}

export function alternarRampaEmFoco(): void {
  const foco = exigirFoco('andamento');
  if (foco) alternarRampa(foco);
}

export async function seguirRostoEmFoco(): Promise<void> {
  const foco = exigirFoco('imagem');
  if (foco) await seguirRosto(foco);
}

export async function separarAudioEmFoco(): Promise<void> {
  const comSom = exigirFoco('som');
  // Of a picture whose sound is separated already, that sound is in focus, which can't be separated.
  const foco = comSom?.trilha.tipo === 'audio' ? clipeEmFoco('tempo') : comSom;
  if (foco?.trilha.tipo === 'video') await separarAudio(foco);
  else if (foco) recusarAcao(T('só vídeo tem áudio para separar'));
}

/** A text track has no sound to act on. */
export function noSomEmFoco(acao: (trilha: Trilha) => unknown): unknown {
  const trilha = focoTrilha();
  return trilha && trilha.tipo !== 'texto' ? acao(trilha) : recusarAcao();
}

export function alternarNaTrilhaEmFoco(campo: CampoAlternavel): void {
  const trilha = focoTrilha();
  // Sound has nothing to hide.
  if (trilha && !(campo === 'oculta' && trilha.tipo === 'audio')) alternarNaTrilha(trilha, campo);
  else recusarAcao();
}

/** The quick screen makes a film of its own, and the project that lies open behind it isn't seen there. */
export function exportarOFilmeAVista(): Promise<void> {
  return APP.modo === 'rapido' ? exportarRapido() : dialogoExportar();
}

export function irParaAba(aba: string): void {
  irAoEstudio();
  mostrarBiblioteca();
  abrirAbaEsq(aba);
}

/** Whoever asks for it has something to say. */
export function irParaDiretor(): void {
  irParaAba('diretor');
  elemento('lista-esq').querySelector<HTMLElement>('#dir-texto, #dir-chave')?.focus();
}

export function irParaInspetor(aba: AbaDir): void {
  irAoEstudio();
  abrirAbaDir(aba);
}

export function irParaBusca(): void {
  irParaAba('midia');
  elemento('e-busca').focus();
}

/** For what appears on the timeline or beside it: the quick and text screens would hide the result. */
export function comMesaAVista(acao: () => unknown): unknown {
  if (!naMesa()) irAoEstudio();
  return acao();
}

function irAoEstudio(): void {
  if (APP.modo !== 'estudio') trocarModo('estudio');
}
