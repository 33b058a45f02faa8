// Cleans footage made by generative tools: compression blocks, banding, colour noise and a plastic
// surface, all by one strength from 0 to 1.

import { chave } from '../../../comum/a-traduzir.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import { curto } from '../programas/grafo.ts';

/** Starting points by kind of material. Higher strengths trade a visible defect for a washed-out picture. */
export const MODELOS = {
  leve: { forca: 0.35, nome: chave('Leve'), dica: chave('material já bom, só tirar a faixa do céu') },
  padrao: { forca: 0.55, nome: chave('Padrão'), dica: chave('o caso comum de Veo, Sora e Kling') },
  forte: { forca: 0.8, nome: chave('Forte'), dica: chave('download muito comprimido, artefato à vista') },
};

export type OpcoesDeLimpeza = { nitidez?: boolean; grao?: boolean };

export function ativa(forca: unknown): forca is number {
  return typeof forca === 'number' && forca > 0.001;
}

/** The filters in the one order that works; they come before anything that moves or resizes pixels. */
export function cadeia(forca: unknown, opcoes: OpcoesDeLimpeza = {}): string[] {
  if (!ativa(forca)) return [];
  const f = limitar(forca, 0, 1);
  // Below the first value no effect is visible, above the second the picture begins to melt.
  const entre = (menor: number, maior: number): number => arredondar(menor + (maior - menor) * f, 4);
  const fracao = (menor: number, maior: number): string => curto(entre(menor, maior));
  const inteiro = (menor: number, maior: number): number => Math.round(entre(menor, maior));

  const faixa = fracao(0.012, 0.048);
  const filtros = [
    // Block edges would pass for real steps in the debanding, and their colour would be smeared. The
    // strong kind erases fine detail in lightly compressed material.
    `deblock=filter=${f > 0.5 ? 'strong' : 'weak'}:block=8:` +
      `alpha=${fracao(0.04, 0.14)}:beta=${fracao(0.03, 0.1)}:gamma=${fracao(0.03, 0.09)}:delta=${fracao(0.03, 0.09)}`,
    // Coupled planes would shift the colour of the whole picture.
    `deband=1thr=${faixa}:2thr=${faixa}:3thr=${faixa}:4thr=${faixa}:range=${inteiro(10, 24)}:blur=1:coupling=0`,
    `chromanr=thres=${inteiro(12, 45)}:sizew=5:sizeh=5`,
  ];
  // Gives back the detail that the three took, without the halos of an unsharp mask.
  if (opcoes.nitidez !== false) filtros.push(`cas=strength=${fracao(0.08, 0.32)}`);
  // Last, or it would be smoothed away. The seed makes two renders of a project the same.
  if (opcoes.grao !== false) filtros.push(`noise=alls=${inteiro(2, 7)}:allf=t:all_seed=20260821`);
  return filtros;
}

export function filtro(forca: unknown, opcoes?: OpcoesDeLimpeza): string {
  return cadeia(forca, opcoes).join(',');
}
