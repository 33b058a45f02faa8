// A clip's waveform, one bar a pixel: faint peaks, where a cut lands well, over the strong body of the sound.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { limitar, numero } from '../../../comum/numeros.ts';
import { type Clipe, fimNoArquivo } from '../../../comum/projeto.ts';
import type { Caixa } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { maioresEntre, type Onda } from '../onda.ts';
import { envelopeDe } from '../ondas.ts';
import type { Pincel } from './pincel.ts';

/** Which of a column's three bytes a pass shows above and below the zero line. */
const PASSADAS = [
  { acima: 0, abaixo: 1, opacidade: 0.42 },
  { acima: 2, abaixo: 2, opacidade: 0.95 },
] as const;

/** Three bytes a column of the canvas; kept, so that a paint of a thousand clips makes no thousand of them. */
let colunas = new Uint8Array(0);

/** `caixa` lies on whole pixels. */
export function pintarOnda(p: Pincel, clipe: Clipe, { x, y, w, h }: Caixa, cor: string): void {
  const onda = h < 4 || RE_IMAGEM.test(clipe.caminho) ? null : envelopeDe(clipe.caminho);
  if (!onda) return;
  const primeira = Math.max(0, -x);
  const quantas = Math.min(w, TELA.largura - x) - primeira;
  lerColunas(onda, clipe, w, primeira, quantas);

  const zero = Math.floor(y + h / 2) + 0.5;
  const meia = h / 2 - 1.5;
  const porNivel = (onda.ganho * meia) / 255;
  const doClipe = p.globalAlpha;
  p.fillStyle = cor;
  for (const { acima, abaixo, opacidade } of PASSADAS) {
    // One shape a pass: a fill for each column would be thousands a frame.
    p.beginPath();
    for (let i = 0; i < quantas; i++) {
      const sobe = Math.min(meia, colunas[3 * i + acima]! * porNivel);
      const desce = Math.min(meia, colunas[3 * i + abaixo]! * porNivel);
      p.rect(x + primeira + i, zero - Math.max(0.5, sobe), 1, Math.max(1, sobe + desce));
    }
    p.globalAlpha = doClipe * opacidade;
    p.fill();
  }
  p.globalAlpha = doClipe * 0.32;
  p.fillRect(x, zero - 0.5, w, 1);
  p.globalAlpha = doClipe;
}

/** The clip's cut is spread evenly over its `total` columns, whatever its speed does on the way. */
function lerColunas(onda: Onda, clipe: Clipe, total: number, primeira: number, quantas: number): void {
  if (colunas.length < 3 * quantas) colunas = new Uint8Array(3 * TELA.largura);
  // A clip that was written by an agent has no measure of its file; the waveform brings one.
  const arquivo = numero(clipe._duracaoArquivo) || onda.duracao || fimNoArquivo(clipe);
  const de = limitar(clipe.entrada / arquivo, 0, 1) * onda.n;
  const ate = Math.max(de, limitar(fimNoArquivo(clipe) / arquivo, 0, 1) * onda.n);
  const porColuna = (ate - de) / total;
  for (let i = 0; i < quantas; i++) {
    const coluna = clipe.reverso ? total - 1 - primeira - i : primeira + i;
    const balde = Math.floor(de + coluna * porColuna);
    maioresEntre(onda, balde, Math.max(balde + 1, Math.floor(de + (coluna + 1) * porColuna)), colunas, 3 * i);
  }
}
