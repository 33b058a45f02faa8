// The curve strings of a colour record: points "x/y" (input and output level, 0 to 1) separated by
// blanks, in the notation of FFmpeg's `curves` filter. The empty string is the identity.

import { arredondar, limitar } from './numeros.ts';

export type Ponto = { x: number; y: number };

/**
 * The points as FFmpeg takes them: within 0 to 1, rising, and never two in one of its 256 levels,
 * where it gives up. Throws, naming `campo`, on a text that holds anything but points.
 */
export function lerCurva(texto: unknown, campo = 'curva'): Ponto[] {
  return String(texto ?? '')
    .split(/\s+/)
    .filter(Boolean)
    .map((peca) => {
      const ponto = lerPonto(peca);
      if (ponto) return { x: limitar(ponto.x, 0, 1), y: limitar(ponto.y, 0, 1) };
      throw new Error(
        `${campo}=${JSON.stringify(texto)} não é uma curva — use pontos "x/y" de 0 a 1, ex. "0/0 0.5/0.6 1/1"`,
      );
    })
    .sort((a, b) => a.x - b.x)
    .filter((ponto, i, pontos) => i === 0 || nivel(ponto) > nivel(pontos[i - 1]!));
}

/** The shortest text of the curve; the identity, or fewer than two points, is no curve at all. */
export function escreverCurva(pontos: readonly Ponto[]): string {
  if (pontos.length < 2 || identidade(pontos)) return '';
  const curto = (valor: number): number => arredondar(limitar(valor, 0, 1), 3);
  return pontos.map(({ x, y }) => `${curto(x)}/${curto(y)}`).join(' ');
}

function lerPonto(peca: string): Ponto | null {
  const [x, y, ...resto] = peca.split('/').map(Number);
  const inteiro = Number.isFinite(x) && Number.isFinite(y) && resto.length === 0;
  return inteiro ? { x: x!, y: y! } : null;
}

function nivel(ponto: Ponto): number {
  return Math.trunc(ponto.x * 255);
}

function identidade(pontos: readonly Ponto[]): boolean {
  const diagonal = pontos.every(({ x, y }, i) => Math.abs(x - i) <= 0.0001 && Math.abs(y - i) <= 0.0001);
  return pontos.length === 2 && diagonal;
}
