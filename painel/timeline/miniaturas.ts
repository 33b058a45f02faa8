// The frames shown on clips. Each is asked for when it comes into view, and kept. Only a few are on their way at
// a time: a browser opens six connections to the engine, and the picture and the edits need theirs.

import { devolverConexao, haConexaoLivre, ocuparConexao } from '../app/conexoes.ts';
import { versaoNoEndereco } from '../app/miniatura.ts';
import { endereco } from '../app/motor.ts';
import { pedirOutraVez } from '../app/outra-vez.ts';
import { agendar } from './tela.ts';

/** A frame of a file, by its time in tenths of a second. */
type Quadro = { caminho: string; decimos: number };

const DE_CADA_VEZ = 3;
/** How many tenths of a second a frame may be off that stands in for another. */
const ALCANCE_DO_VIZINHO = 30;

/** By file, then by time; null while it loads, and for a while after it failed. */
const miniaturas = new Map<string, Map<number, HTMLImageElement | null>>();
/** What the last paint missed. Each paint starts anew, so that what a zoom went past is never asked for. */
let faltas: Quadro[] = [];
let aCaminho = 0;

export function recomecarFaltas(): void {
  faltas = [];
}

/**
 * The frame at `segundos`; one that is missing is noted for `buscarFaltas`. Until it is here a near one stands
 * in, or the strip would go blank at every move of a trim and every step of a zoom.
 */
export function miniaturaEm(caminho: string, segundos: number): HTMLImageElement | null {
  const decimos = Math.round(segundos * 10);
  const imagem = miniaturas.get(caminho)?.get(decimos);
  if (imagem === undefined) faltas.push({ caminho, decimos });
  return imagem ?? vizinha({ caminho, decimos });
}

export function buscarFaltas(): void {
  while (aCaminho < DE_CADA_VEZ && haConexaoLivre(buscarFaltas)) {
    const quadro = faltas.shift();
    if (!quadro) return;
    buscar(quadro);
  }
}

export function esquecerMiniaturas(): void {
  miniaturas.clear();
}

export function esquecerMiniaturasDe(caminho: string): void {
  miniaturas.delete(caminho);
}

function vizinha({ caminho, decimos }: Quadro): HTMLImageElement | null {
  const doArquivo = miniaturas.get(caminho);
  for (let longe = 1; doArquivo && longe <= ALCANCE_DO_VIZINHO; longe++) {
    const imagem = doArquivo.get(decimos - longe) ?? doArquivo.get(decimos + longe);
    if (imagem) return imagem;
  }
  return null;
}

function buscar({ caminho, decimos }: Quadro): void {
  const doArquivo = miniaturas.get(caminho) ?? new Map<number, HTMLImageElement | null>();
  if (doArquivo.has(decimos)) return;
  miniaturas.set(caminho, doArquivo.set(decimos, null));

  const imagem = new Image();
  const seguir = () => {
    aCaminho -= 1;
    devolverConexao();
    buscarFaltas();
  };
  imagem.onerror = () => {
    pedirOutraVez(imagem.src, () => {
      doArquivo.delete(decimos);
      agendar();
    });
    seguir();
  };
  imagem.onload = () => {
    doArquivo.set(decimos, imagem);
    agendar();
    seguir();
  };
  aCaminho += 1;
  ocuparConexao();
  imagem.fetchPriority = 'low';
  const t = (decimos / 10).toFixed(1);
  imagem.src = endereco('/api/thumb-em', { f: caminho, t, ...versaoNoEndereco(caminho) });
}
