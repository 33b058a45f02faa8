// The words and signs written on clips and cards.

import { numero } from '../../../comum/numeros.ts';
import { lerPerfil } from '../../../comum/perfil-de-camera.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { chavesAVista } from '../geometria.ts';
import { TELA } from '../medidas.ts';

export const SELO_DE_AVISO = '⚠';
export const SELO_DE_MUDO = '🔇';

/** In the order in which they stand on a clip. */
const SELOS: readonly ((clipe: Clipe) => string | false)[] = [
  ({ _erroMidia }) => Boolean(_erroMidia) && SELO_DE_AVISO,
  ({ velocidade }) => (numero(velocidade) || 1) !== 1 && `${Number(numero(velocidade).toFixed(2))}×`,
  ({ reverso }) => reverso && '◀',
  ({ congelar }) => congelar > 0 && '❄',
  ({ mudo }) => mudo && SELO_DE_MUDO,
  ({ espelhar }) => espelhar && '⇄',
  ({ movimento }) => escolhido(movimento) && '⤢',
  (clipe) => chavesAVista(clipe).length > 0 && `◇${chavesAVista(clipe).length}`,
  ({ cor }) => Boolean(cor?.lut || cor?.exposicao) && '◐',
  ({ log }) => escolhido(lerPerfil(log)) && 'LOG',
];

export function selosDe(clipe: Clipe): string[] {
  return SELOS.flatMap((selo) => selo(clipe) || []);
}

export const escolhido = (opcao: string): boolean => Boolean(opcao) && opcao !== 'nenhum';

/** MM:SS.d, the tenths cut off. */
export function rotuloDeDuracao(segundos: number): string {
  // 9.3 − 2 is a hair under 7.3.
  const decimos = Math.floor(segundos * 10 + 1e-6);
  const minutos = String(Math.floor(decimos / 600)).padStart(2, '0');
  return `${minutos}:${((decimos % 600) / 10).toFixed(1).padStart(4, '0')}`;
}

/** The text, or as much of it as fits before "…" in the canvas's current font; a lone letter is left out. */
export function elidirTexto(texto: string, largura: number): string {
  const { pincel } = TELA;
  if (!pincel || largura <= 0) return '';
  const cabe = (trecho: string) => pincel.measureText(trecho).width <= largura;
  if (cabe(texto)) return texto;

  const letras = [...texto];
  const cortado = (quantas: number) => `${letras.slice(0, quantas).join('')}…`;
  let [cabem, demais] = [0, letras.length];
  while (demais - cabem > 1) {
    const meio = (cabem + demais) >> 1;
    if (cabe(cortado(meio))) cabem = meio;
    else demais = meio;
  }
  return cabem < 2 ? '' : cortado(cabem);
}
