// The library's two tab rows, groups over pills, and which list the open pill shows.

import { APP } from '../app/estado.ts';
import { exigirFuncao } from '../app/funcoes.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { pintarDiretor } from '../diretor.ts';
import { elemento } from '../elementos.ts';
import { ABAS, pintar } from '../galerias.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { quandoSolta } from '../kit/repintar.ts';
import { abasDe, ajustarAbas, marcarAbas } from './abas.ts';
import { pintarCriarAudio } from './criar-audio.ts';
import { atualizarDiretorFlutuante } from './gaveta.ts';
import { pintarFontes, pintarProjetos } from './listas.ts';

const ICONE_DO_GRUPO = new Map<string, NomeDeIcone>([
  ['midia', 'midia'],
  ['biblioteca', 'transicao'],
  ['audio', 'audio'],
  ['texto', 'texto'],
]);

/** In the order of the pills. The Director's group has no button. */
const GRUPO_DA_ABA: ReadonlyMap<string, string> = new Map([
  ['midia', 'midia'],
  ['projetos', 'midia'],
  ['transicoes', 'biblioteca'],
  ['looks', 'biblioteca'],
  ['rampas', 'biblioteca'],
  ['movimentos', 'biblioteca'],
  ['sons', 'audio'],
  ['legendas', 'texto'],
  ['fontes', 'texto'],
  ['diretor', 'diretor'],
]);

/** A pill opens only when it has a list here. */
const LISTAS = new Map<string, () => unknown>([
  ['midia', () => pintarMidia()],
  ['projetos', () => pintarProjetos()],
  ['sons', () => pintarCriarAudio(elemento('lista-esq'))],
  ['fontes', () => pintarFontes()],
  ['diretor', () => pintarDiretor(elemento('lista-esq'))],
  ...ABAS.map((aba) => [aba, () => pintar(elemento('lista-esq'), aba)] as const),
]);

/** The pill last used in each group; one that was never opened starts on its first. */
const ULTIMA_DO_GRUPO = new Map<string, string>();

export function montarAbasEsq(): void {
  for (const botao of abasDe(elemento('abas-esq'))) {
    const grupo = botao.dataset.aba ?? '';
    const icone = ICONE_DO_GRUPO.get(grupo);
    if (icone) botao.prepend(ic(icone, 20));
    exigirFuncao(botao, `aba:esq-${grupo}`);
    botao.addEventListener('click', () => abrirAbaEsq(abaDoGrupo(grupo)));
  }
  for (const pilula of abasDe(elemento('sub-esq'))) {
    const aba = pilula.dataset.aba ?? '';
    exigirFuncao(pilula, `aba:esq-${aba}`);
    pilula.addEventListener('click', () => abrirAbaEsq(aba));
  }
  elemento('sub-fechar-diretor').addEventListener('click', () => abrirAbaEsq(abaDoGrupo('midia')));
  pintarAbaEsquerda();
}

/** Takes a pill, or a group for its last pill. */
export function abrirAbaEsq(aba: string): void {
  APP.abaEsq = aba;
  pintarAbaEsquerda();
}

export function pintarAbaEsquerda(): void {
  const aba = normalizar(APP.abaEsq);
  const grupo = GRUPO_DA_ABA.get(aba)!;
  APP.abaEsq = aba;
  ULTIMA_DO_GRUPO.set(grupo, aba);

  marcarAbas(elemento('abas-esq'), (botao) => botao.dataset.aba === grupo);
  pintarPilulas(grupo, aba);
  elemento('nav-midia').hidden = aba !== 'midia';
  elemento('vista-midia').hidden = aba !== 'midia';
  atualizarDiretorFlutuante();
  quandoSolta(elemento('lista-esq'), () => LISTAS.get(aba)?.());
}

function normalizar(pedida: string): string {
  const aba = pedida === 'luts' ? 'looks' : pedida;
  return LISTAS.has(aba) ? aba : abaDoGrupo(aba);
}

function abaDoGrupo(grupo: string): string {
  const primeira = [...GRUPO_DA_ABA].find(([aba, seu]) => seu === grupo && LISTAS.has(aba))?.[0];
  return ULTIMA_DO_GRUPO.get(grupo) ?? primeira ?? 'midia';
}

function pintarPilulas(grupo: string, aba: string): void {
  const fila = elemento('sub-esq');
  const pilulas = [...fila.querySelectorAll('button')];
  for (const pilula of pilulas) pilula.hidden = pilula.dataset.grupo !== grupo;
  // A single pill would only repeat the group's name.
  fila.hidden = pilulas.filter((pilula) => !pilula.hidden).length < 2;
  marcarAbas(fila, (pilula) => pilula.dataset.aba === aba);
  ajustarAbas();
}
