// Chooses one face in each sample: that of the person who fills the most of the whole file. The largest face
// of each sample would make the framing jump between two people of like size.

import type { CaixaDeRosto } from '../../../../comum/api.ts';
import { mediana } from '../../../../comum/numeros.ts';

/** `c` is a number of the meter's own, which is only carried along. */
type Face = CaixaDeRosto & { c?: number };

/** Without `x` it holds no face. `rostos` lists all its faces, and `n` counts them. */
export type AmostraDeRosto = Partial<Face> & { t: number; rostos?: Face[]; n?: number };

/** One person, for as long as the meter keeps seeing them. `area` sums that of all their faces. */
type Pessoa = { ultima: Face; t: number; area: number };

type Vista = { face: Face; pessoa: Pessoa };

/** A face continues a person who was last seen nearer than this, and at most this many seconds before. */
const ALCANCE = 0.2;
const MEMORIA = 1;
/** In floating point, 2.2 − 1.2 is more than 1. */
export const FOLGA_DO_TEMPO = 1e-9;

/** Rewrites the samples in place. `disputas` counts those that held more than one face. */
export function escolherPrincipal(amostras: readonly AmostraDeRosto[]): {
  rostosMax: number;
  trocas: number;
  disputas: number;
} {
  const vistas = ligarPessoas(amostras);
  const rostosMax = vistas.reduce((maior, { length }) => Math.max(maior, length), 0);
  const disputas = vistas.filter(({ length }) => length > 1).length;
  let trocas = 0;
  if (!rostosMax) return { rostosMax, trocas, disputas };

  let seguida: Pessoa | undefined;
  for (const [i, amostra] of amostras.entries()) {
    const daAmostra = vistas[i]!;
    const [principal] = daAmostra.toSorted((a, b) => b.pessoa.area - a.pessoa.area);
    deixarSo(amostra, principal?.face, amostra.n ?? daAmostra.length);
    if (!principal) continue;
    if (seguida && seguida !== principal.pessoa) trocas++;
    seguida = principal.pessoa;
  }
  return { rostosMax, trocas, disputas };
}

export function temFace(amostra: AmostraDeRosto): amostra is AmostraDeRosto & Face {
  return typeof amostra.x === 'number';
}

/** A box whose four fields are each computed alike. */
export function porCampo(valor: (campo: keyof CaixaDeRosto) => number): CaixaDeRosto {
  return { x: valor('x'), y: valor('y'), w: valor('w'), h: valor('h') };
}

export function caixaMediana(caixas: readonly CaixaDeRosto[]): CaixaDeRosto {
  return porCampo((campo) => mediana(caixas.map((caixa) => caixa[campo])));
}

/** The faces of each sample, largest first, each with the person whom it continues. */
function ligarPessoas(amostras: readonly AmostraDeRosto[]): Vista[][] {
  let presentes: Pessoa[] = [];
  return amostras.map((amostra) => {
    presentes = presentes.filter(({ t }) => amostra.t - t <= MEMORIA + FOLGA_DO_TEMPO);
    const livres = new Set(presentes);
    return facesDe(amostra).map((face) => {
      const conhecida = maisProxima(livres, face);
      const pessoa = conhecida ?? { ultima: face, t: amostra.t, area: 0 };
      if (conhecida) livres.delete(conhecida);
      else presentes.push(pessoa);
      Object.assign(pessoa, { ultima: face, t: amostra.t, area: pessoa.area + areaDe(face) });
      return { face, pessoa };
    });
  });
}

function facesDe(amostra: AmostraDeRosto): Face[] {
  if (amostra.rostos?.length) return amostra.rostos.toSorted((a, b) => areaDe(b) - areaDe(a));
  return temFace(amostra) ? [{ ...amostra }] : [];
}

/** Of two equally near, the one who appeared first. */
function maisProxima(pessoas: Iterable<Pessoa>, { x, y }: Face): Pessoa | undefined {
  const distancia = ({ ultima }: Pessoa): number => Math.hypot(ultima.x - x, ultima.y - y);
  const proximas = [...pessoas].filter((pessoa) => distancia(pessoa) < ALCANCE);
  return proximas.sort((a, b) => distancia(a) - distancia(b))[0];
}

const areaDe = ({ w, h }: Face): number => w * h;

function deixarSo(amostra: AmostraDeRosto, face: Face | undefined, n: number): void {
  for (const campo of ['rostos', 'x', 'y', 'w', 'h', 'c', 'n'] as const) delete amostra[campo];
  if (face)
    Object.assign(
      amostra,
      porCampo((campo) => face[campo]),
    );
  if (face?.c !== undefined) amostra.c = face.c;
  if (n > 1) amostra.n = n;
}
