// What the engine is asked to export: the copy of the project, where it goes, and whether its media are there.

import type { RespostaSaidaPrevista } from '../../comum/api.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { copiar, escrito } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, salvarConfig, seResponder } from '../app/motor.ts';
import { listar, reabrirPastas } from '../app/pastas.ts';
import { pastaDe } from '../kit/formatar.ts';
import { nomeDoVideo } from './nome.ts';

export function temClipes(): boolean {
  return APP.projeto.trilhas.some(({ clipes }) => clipes.length > 0);
}

/** A bare name goes among the deliveries. The engine changes the ending to suit the codec. */
export function saidaDoProjeto(): string {
  const arquivo = `${nomeDoVideo(escrito(APP.projeto.nome), Date.now())}.mp4`;
  return APP.pastaSaida ? `${APP.pastaSaida}/${arquivo}` : arquivo;
}

/** Only the engine knows the deliveries folder and the ending. Without its answer, no file will be replaced. */
export async function preverSaida(saida: string): Promise<RespostaSaidaPrevista> {
  const pedido = { projeto: { ...APP.projeto, trilhas: [], saida }, destino: destinoAtual() };
  return (await seResponder(pedir('POST /api/saida-prevista', pedido))) ?? { arquivo: saida, existe: false };
}

export function projetoParaRender(saida = saidaDoProjeto()): Projeto {
  return { ...copiar(APP.projeto), saida };
}

export function destinoAtual(): string {
  return APP.projeto.destino || 'maxima';
}

export function cartelaFinalAtual(): boolean {
  return APP.config.cartelaFinal === true;
}

/** Stored in the engine's settings, which the command line and the agents read too. */
export function guardarCartelaFinal(ligada: boolean): void {
  if (APP.config.cartelaFinal === ligada) return;
  APP.config.cartelaFinal = ligada;
  // A failure costs nothing until the page is opened again: until then, every request carries the choice.
  salvarConfig({ cartelaFinal: ligada }).catch(() => {});
}

/** The paths of the clips whose files are gone; null when the engine doesn't answer. */
export async function conferirMidia(projeto: Projeto): Promise<string[] | null> {
  const caminhos = new Set(projeto.trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)));
  const suspeitos = await ausentes([...caminhos]);
  if (!suspeitos?.length) return suspeitos;
  // After a restart or some idle hours the engine denies files that are where they always were.
  await reabrirPastas(projeto);
  const negados = await ausentes(suspeitos);
  return negados && foraDasListas(negados);
}

/** False also for what lies outside the folders that the engine may read. */
async function existe(caminho: string): Promise<boolean> {
  const resposta = await pedir('GET /api/existe', { f: caminho });
  return 'existe' in resposta && resposta.existe;
}

async function ausentes(caminhos: readonly string[]): Promise<string[] | null> {
  const presentes = await Promise.all(caminhos.map(existe)).catch(() => null);
  return presentes && caminhos.filter((_, i) => !presentes[i]);
}

/**
 * The paths that their folders' listings don't show either. The engine gives out no file of the home folder itself or
 * of a disk's root, but it lists them, and the render reads them.
 */
async function foraDasListas(caminhos: readonly string[]): Promise<string[]> {
  const listas = await Promise.all([...new Set(caminhos.map(pastaDe))].map(listar));
  const itens = listas.flatMap((lista) => (lista && !recusou(lista) ? lista.itens : []));
  const listados = new Set(itens.map(({ caminho }) => caminho));
  return caminhos.filter((caminho) => !listados.has(caminho));
}
