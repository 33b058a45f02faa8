// A clip's waveform, one bar a pixel: faint peaks, where a cut lands well, over the strong body of the sound.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { fimNoArquivo } from '../../../comum/projeto.ts';
import { TELA } from '../medidas.ts';
import { maioresEntre, type Onda } from '../onda.ts';
import { envelopeDe } from '../ondas.ts';
import type { NaTela, Pincel } from './pincel.ts';

/** Which of a column's three bytes a pass shows above and below the zero line. */
const PASSADAS = [
  { acima: 0, abaixo: 1, opacidade: 0.42 },
  { acima: 2, abaixo: 2, opacidade: 0.95 },
] as const;

/** The part of a waveform that is on the canvas; its columns stand in `colunas` from the byte `onde` on. */
type Trecho = { x: number; quantas: number; onde: number; zero: number; meia: number; ganho: number };

/** Three bytes a column; kept, so that a paint makes no thousand of them. */
let colunas = new Uint8Array(0);

export function pintarOndas(p: Pincel, faixas: readonly NaTela[], cor: string): void {
  const trechos = lerTrechos(faixas);
  if (!trechos.length) return;
  const doClipe = p.globalAlpha;
  p.fillStyle = cor;
  for (const passada of PASSADAS) {
    // One shape a pass: a fill for each column would be thousands a frame.
    p.beginPath();
    for (const trecho of trechos) tracarBarras(p, trecho, passada);
    p.globalAlpha = doClipe * passada.opacidade;
    p.fill();
  }
  p.globalAlpha = doClipe * 0.32;
  for (const { x, zero, quantas } of trechos) p.fillRect(x, zero - 0.5, quantas, 1);
  p.globalAlpha = doClipe;
}

function lerTrechos(faixas: readonly NaTela[]): Trecho[] {
  // Neighbours may share a pixel at either end.
  const bytes = 3 * (TELA.largura + 2 * faixas.length);
  if (colunas.length < bytes) colunas = new Uint8Array(2 * bytes);
  const trechos: Trecho[] = [];
  let onde = 0;
  for (const faixa of faixas) {
    const { clipe, caixa } = faixa;
    const onda = caixa.h < 4 || RE_IMAGEM.test(clipe.caminho) ? null : envelopeDe(clipe.caminho);
    const x = Math.max(0, caixa.x);
    const quantas = Math.min(caixa.x + caixa.w, TELA.largura) - x;
    if (!onda || quantas < 1) continue;
    const zero = Math.floor(caixa.y + caixa.h / 2) + 0.5;
    const trecho = { x, quantas, onde, zero, meia: caixa.h / 2 - 1.5, ganho: onda.ganho };
    lerColunas(onda, faixa, trecho);
    trechos.push(trecho);
    onde += 3 * quantas;
  }
  return trechos;
}

/** The clip's cut is spread evenly over its box, whatever its speed does on the way. */
function lerColunas(onda: Onda, { clipe, caixa }: NaTela, { x, quantas, onde }: Trecho): void {
  // The waveform tells its own length: the clip's measure of the file is that of the picture on one track, and
  // that of the sound on another.
  const porSegundo = onda.n / onda.duracao;
  const de = clipe.entrada * porSegundo;
  const ate = Math.max(de, fimNoArquivo(clipe) * porSegundo);
  const porColuna = (ate - de) / caixa.w;
  for (let i = 0; i < quantas; i++) {
    const naCaixa = x - caixa.x + i;
    const coluna = clipe.reverso ? caixa.w - 1 - naCaixa : naCaixa;
    const primeiro = Math.floor(de + coluna * porColuna);
    const depois = Math.max(primeiro + 1, Math.floor(de + (coluna + 1) * porColuna));
    maioresEntre(onda, primeiro, depois, colunas, onde + 3 * i);
  }
}

function tracarBarras(p: Pincel, trecho: Trecho, { acima, abaixo }: (typeof PASSADAS)[number]): void {
  const { x, quantas, onde, zero, meia, ganho } = trecho;
  const porNivel = (ganho * meia) / 255;
  for (let i = 0; i < quantas; i++) {
    const sobe = Math.min(meia, colunas[onde + 3 * i + acima]! * porNivel);
    const desce = Math.min(meia, colunas[onde + 3 * i + abaixo]! * porNivel);
    p.rect(x + i, zero - Math.max(0.5, sobe), 1, Math.max(1, sobe + desce));
  }
}
