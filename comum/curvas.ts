// The curve strings of a colour record: points "x/y" (input and output level, 0 to 1) separated by
// blanks, in the notation of FFmpeg's `curves` filter. The empty string is the identity.

import { arredondar, limitar } from './numeros.ts';

export type Ponto = { x: number; y: number };

/** The points as FFmpeg takes them. Throws, naming `campo`, on a text that holds anything but points. */
export function lerCurva(texto: unknown, campo = 'curva'): Ponto[] {
  const pontos = pecasDaCurva(texto).map((partes) => {
    const ponto = lerPonto(partes);
    if (ponto && partes.length === 2) return ponto;
    throw new Error(
      `${campo}=${JSON.stringify(texto)} não é uma curva — use pontos "x/y" de 0 a 1, ex. "0/0 0.5/0.6 1/1"`,
    );
  });
  return paraOFfmpeg(pontos);
}

/** Whatever points a text holds, from left to right and as they are written: for showing, never refusing. */
export function pontosDaCurva(texto: unknown): Ponto[] {
  return pecasDaCurva(texto)
    .flatMap((partes) => lerPonto(partes) ?? [])
    .sort((a, b) => a.x - b.x);
}

/** Within 0 to 1, rising, and never two in one of FFmpeg's 256 levels, where it gives up. */
export function paraOFfmpeg(pontos: readonly Ponto[]): Ponto[] {
  return pontos
    .map(({ x, y }) => ({ x: limitar(x, 0, 1), y: limitar(y, 0, 1) }))
    .sort((a, b) => a.x - b.x)
    .filter((ponto, i, todos) => i === 0 || nivel(ponto) > nivel(todos[i - 1]!));
}

/** The shortest text of the curve; the identity, or fewer than two points, is no curve at all. */
export function escreverCurva(pontos: readonly Ponto[]): string {
  if (pontos.length < 2 || identidade(pontos)) return '';
  const curto = (valor: number): number => arredondar(limitar(valor, 0, 1), 3);
  return pontos.map(({ x, y }) => `${curto(x)}/${curto(y)}`).join(' ');
}

export function identidade(pontos: readonly Ponto[]): boolean {
  const diagonal = pontos.every(({ x, y }, i) => Math.abs(x - i) <= 0.0001 && Math.abs(y - i) <= 0.0001);
  return pontos.length === 2 && diagonal;
}

/** The input level, of 0 to 255, at which FFmpeg sets a point. */
export function nivel(ponto: Ponto): number {
  return Math.trunc(ponto.x * 255);
}

function pecasDaCurva(texto: unknown): string[][] {
  return String(texto ?? '')
    .split(/\s+/)
    .filter(Boolean)
    .map((peca) => peca.split('/'));
}

function lerPonto(partes: readonly string[]): Ponto | null {
  const [x, y] = [Number(partes[0]), Number(partes[1])];
  return Number.isFinite(x) && Number.isFinite(y) ? { x, y } : null;
}
