// Project records on their way between file and page: whether two say the same, and what one needs before
// it is shown.

import { manterTrilhas } from '../../comum/ducking.ts';
import { temImagens } from '../../comum/formatos.ts';
import { ARQUIVO_DE_PROJETO, nomeDeProjeto } from '../../comum/nomes.ts';
import { criarNormalizador, type Projeto, type Trilha } from '../../comum/projeto.ts';
import { ehRegistro, escrito } from '../../comum/registro.ts';
import { escreverPontos } from '../../comum/velocidade.ts';
import { chave } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';

/** Translated where it becomes a film's name. */
export const SEM_NOME = chave('sem-nome');

const FINAL_DO_MODELO = /\s*\(modelo\)(?:\s*[0-9a-f]{6})?$/i;
/** The person may keep so many empty tracks on purpose, for recording for instance. */
const VAZIAS_TOLERADAS = 8;

/**
 * Equal for two projects that the engine would write as the same file, whatever the order of their keys.
 * The clips' `_id`s don't count: whoever reads a file gives them out anew. An agent's edit may change nothing.
 */
export function digital(bruto: unknown): string {
  const projeto = criarNormalizador((prefixo) => prefixo).normalizar(bruto);
  projeto.nome = nomeDeProjeto(escrito(projeto.nome));
  delete projeto._edicaoDeAgente;
  for (const clipe of projeto.trilhas.flatMap(({ clipes }) => clipes)) delete clipe._id;
  return resumir(JSON.stringify(projeto, emOrdemAlfabetica));
}

/** Completes a project as read from this file. One that was begun for a network, or has had pictures, has its shape. */
export function completarLido(projeto: Projeto, arquivo: string): void {
  projeto.nome = escrito(projeto.nome) || semFinal(arquivo);
  if (projeto.modelo || projeto.rede || temImagens(projeto)) projeto._formatoEscolhido = true;
  for (const trilha of projeto.trilhas) {
    if (trilha.tipo !== 'audio' || trilha.mostrarEnvelope !== undefined) continue;
    trilha.mostrarEnvelope = true;
    // At 1, not at the track's volume: the two are multiplied.
    trilha.envelope ||= escreverPontos([{ t: 0, v: 1 }]);
  }
}

/** The name of a project's file, without the folder and the ending. */
export function semFinal(arquivo: string): string {
  return nomeDoArquivo(arquivo).replace(ARQUIVO_DE_PROJETO, '');
}

/** Makes a template a new project, named after it and the moment. */
export function partirDoModelo(projeto: Projeto, agora: Date): void {
  delete projeto.modelo;
  const data = agora.toISOString().slice(0, 16).replace('T', ' ');
  projeto.nome = `${projeto.nome.replace(FINAL_DO_MODELO, '')} ${data}`;
}

/** Removes all empty tracks when they are too many, and tells how many went. One track always stays. */
export function podarTrilhasVazias(projeto: Projeto, limite = VAZIAS_TOLERADAS): number {
  const { trilhas } = projeto;
  const usadas = trilhas.filter(temItens);
  if (trilhas.length - usadas.length <= limite) return 0;
  manterTrilhas(projeto, usadas.length ? usadas : trilhas.slice(0, 1));
  return trilhas.length - projeto.trilhas.length;
}

/** The name itself, or its file's name with the first number that is free. Some disks ignore letter case. */
export function nomeLivre(nome: string, ocupados: readonly string[]): string {
  const chaves = new Set(ocupados.map(semCaixa));
  let livre = nome;
  for (let n = 2; chaves.has(nomeNoDisco(livre)); n++) livre = numerado(nome, n);
  return livre;
}

/** Equal for two names that would lead to the same file. */
export function nomeNoDisco(nome: string): string {
  return semCaixa(nomeDeProjeto(nome));
}

function semCaixa(nome: string): string {
  return nome.normalize('NFC').toLowerCase();
}

function emOrdemAlfabetica(_: string, valor: unknown): unknown {
  if (!ehRegistro(valor)) return valor;
  return Object.fromEntries(Object.entries(valor).sort(([a], [b]) => (a < b ? -1 : 1)));
}

/** Short enough to stand in a draft: the text's length and two independent sums of 32 bits. */
function resumir(texto: string): string {
  let a = 0x811c9dc5;
  let b = 0;
  for (let i = 0; i < texto.length; i++) {
    const letra = texto.charCodeAt(i);
    a = Math.imul(a ^ letra, 0x01000193);
    b = Math.imul((b << 5) | (b >>> 27), 0x9e3779b1) ^ letra;
  }
  return [texto.length, a >>> 0, b >>> 0].map((parte) => parte.toString(36)).join('.');
}

function temItens({ clipes, textos }: Trilha): boolean {
  return clipes.length + textos.length > 0;
}

/** A name at the limit of its length gives way to the number, which the engine would cut off. */
function numerado(nome: string, n: number): string {
  const letras = [...nomeDeProjeto(nome)];
  const candidato = (): string => `${letras.join('')}-${n}`;
  while (letras.length > 1 && !nomeDeProjeto(candidato()).endsWith(`-${n}`)) letras.pop();
  return candidato();
}
