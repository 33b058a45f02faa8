// What a person chooses by keyframes is a piece of the picture. The keyframes note the frame for which they were made, and
// whoever reads them for a frame of another shape, or one that is filled in another way, gets those that show the same piece.

import { chaves } from './chaves.ts';
import { ladosDaImagem } from './forma.ts';
import { limitar } from './numeros.ts';
import type { Chave, Clipe } from './projeto/tipos.ts';
import { semFundo } from './recorte.ts';

/** The frame for which a clip's keyframes were made. */
export type QuadroDasChaves = {
  /** Width over height. */
  proporcao: number;
  /** How the picture filled it: one of the project's words, or `PELO_ROSTO`. */
  encaixe?: string | undefined;
  /** They were made when the camera saw only what the frame had left of the picture, and still do so there. */
  presas?: true | undefined;
};

/** A frame, and how a picture fills it. */
export type Moldura = {
  proporcao: number;
  encaixe: string;
  /** The sides of the clip's file; 0 while nobody knows them. `furos` is set where it is see-through in places. */
  imagem: { largura: number; altura: number; furos?: unknown };
};

type Enquadrado = Pick<
  Clipe,
  'chaves' | '_quadroDasChaves' | 'rosto' | 'esticarX' | 'esticarY' | 'girar' | 'recorte' | 'chroma'
>;

type Lados = { x: number; y: number };
const SO_O_QUADRO: Lados = { x: 1, y: 1 };

/** How many times the frame's sides the picture has over which the camera moves. */
export type Alcance = Lados & {
  /** How far past the picture's edge it may go, in fractions of what it sees. */
  alem?: number;
};

/**
 * A subject without its background has no edge to be seen, and neither has a logo. A tenth of the picture stays in the frame, so
 * that it isn't lost.
 */
const ALEM_DA_BORDA = 0.9;

/** The frame is cut out of the picture around the face that it follows, whatever the project's way to fill it. */
const PELO_ROSTO = 'rosto';

/** The clip's keyframes as they show in this frame, complete and in time order. */
export function chavesNoQuadro(clipe: Enquadrado, moldura: Moldura): Chave[] {
  return paraQuadro(clipe, moldura)?.chaves ?? chaves(clipe.chaves);
}

/** Whether the clip's keyframes show in this frame what they did in the one for which they were made. */
export function feitasPara(clipe: Enquadrado, quadro: Pick<Moldura, 'proporcao' | 'encaixe'>): boolean {
  const { _quadroDasChaves: feitas } = clipe;
  return !feitas || mesmoQuadro(feitas, quadroDe(clipe, quadro));
}

/** The note of keyframes that are made for this frame. */
export function quadroDe(
  { rosto }: Pick<Clipe, 'rosto'>,
  { proporcao, encaixe }: Pick<Moldura, 'proporcao' | 'encaixe'>,
): Pick<Moldura, 'proporcao' | 'encaixe'> {
  return { proporcao, encaixe: rosto?.chaves?.length ? PELO_ROSTO : encaixe };
}

/**
 * The fields by which the clip shows in this frame what it showed in the one of its keyframes; null where nothing
 * changes, or the picture's shape isn't known.
 */
export function paraQuadro(
  clipe: Enquadrado,
  moldura: Moldura,
): { chaves: Chave[]; _quadroDasChaves: QuadroDasChaves } | null {
  const { chaves: lista, _quadroDasChaves: feitas } = clipe;
  const quadro = quadroDe(clipe, moldura);
  if (!lista?.length || !feitas || mesmoQuadro(feitas, quadro)) return null;
  const agora = { ...moldura, ...quadro };
  const antes = { ...agora, proporcao: feitas.proporcao, encaixe: feitas.encaixe ?? agora.encaixe };
  const [de, para] = [ladosDe(clipe, antes), ladosDe(clipe, agora)];
  const doRosto = ladosNoQuadro(clipe, { ...moldura, encaixe: 'cortar' });
  if (!de || !para || !doRosto) return null;
  const [cheioAntes, cheio] = [zoomQueEnche(de), zoomQueEnche(para)];
  const lidas = chaves(lista);
  // A zoom that comes nearer to a filled frame than to the whole picture was there to fill it, and all of a movement
  // goes the same way, or it would turn round.
  const maior = Math.max(...lidas.map(({ escala }) => escala));
  const enchia = cheioAntes > 1 + QUASE && maior > Math.sqrt(cheioAntes);
  const alcance = alcanceEm(clipe, antes);
  const [seguia, segue] = [antes, agora].map(({ encaixe }) => encaixe === PELO_ROSTO);
  const convertidas = lidas.map((chave) => {
    const escala = enchia ? Math.max(1, (chave.escala / cheioAntes) * cheio) : chave.escala;
    const aumento = Math.max(1, escala) / Math.max(1, chave.escala);
    // A value past the picture's edge had no effect.
    const lugar = noAlcance(chave, alcance);
    // But for what has no edge: that was put aside, and keeps its place in the frame, as a logo does everywhere.
    const posto = alcance.alem !== undefined && moldura.imagem.furos;
    const olhado = posto ? { x: 0, y: 0 } : noAlcance({ ...chave, ...lugar }, { ...alcance, alem: 0 });
    // Where the frame goes along with a face, that is what was looked for.
    const noLado = (lado: keyof Lados): number =>
      seguia !== segue && doRosto[lado] > 1 + QUASE
        ? 0
        : (olhado[lado] * aumento * para[lado]) / de[lado] + lugar[lado] - olhado[lado];
    return { ...chave, escala, x: noLado('x'), y: noLado('y') };
  });
  return { chaves: convertidas, _quadroDasChaves: quadro };
}

/** Before somebody writes a keyframe: all of them become those of this frame, with what they show. */
export function adotarQuadro(clipe: Clipe, moldura: Moldura): void {
  Object.assign(clipe, paraQuadro(clipe, moldura));
  const quadro = quadroDe(clipe, moldura);
  const feitas = clipe._quadroDasChaves;
  // Their picture hasn't been seen yet: they stay as they are.
  if (clipe.chaves?.length && feitas && !mesmoQuadro(feitas, quadro)) return;
  if (feitas?.presas)
    for (const chave of clipe.chaves ?? []) Object.assign(chave, noAlcance(chave, SO_O_QUADRO));
  clipe._quadroDasChaves = quadro;
}

/**
 * As much as the frame where that is filled by other means than cutting, or is cut out by the face that it follows: the
 * camera then sees no more of the picture.
 */
export function alcanceDaCamera(clipe: Enquadrado, moldura: Moldura): Alcance {
  return alcanceEm(clipe, { ...moldura, ...quadroDe(clipe, moldura) });
}

/** The same for somebody who moves the camera now, whatever the frame was for which its keyframes were made. */
export function alcanceDeQuemMove(clipe: Enquadrado, moldura: Moldura): Alcance {
  return alcanceDaCamera({ ...clipe, _quadroDasChaves: quadroDe(clipe, moldura) }, moldura);
}

function alcanceEm(clipe: Enquadrado, moldura: Moldura): Alcance {
  const feitas = clipe._quadroDasChaves;
  if (!feitas || (feitas.presas && mesmoQuadro(feitas, moldura))) return SO_O_QUADRO;
  const lados = (cobre(moldura) && ladosDe(clipe, moldura)) || SO_O_QUADRO;
  const semBorda = semFundo(clipe) || Boolean(moldura.imagem.furos);
  const solta = semBorda && !feitas.presas && moldura.encaixe !== PELO_ROSTO;
  return solta ? { ...lados, alem: ALEM_DA_BORDA } : lados;
}

/** The place of the camera, or the nearest one within its reach. */
export function noAlcance({ escala, x, y }: Pick<Chave, 'escala' | 'x' | 'y'>, alcance: Alcance): Lados {
  const [aoLado, acima] = [sobraDaCamera(escala, alcance, 'x'), sobraDaCamera(escala, alcance, 'y')];
  return { x: limitar(x, -aoLado, aoLado), y: limitar(y, -acima, acima) };
}

/** How far the camera may stand from the middle, in fractions of what it sees. */
export function sobraDaCamera(escala: number, alcance: Alcance, lado: keyof Lados): number {
  return (Math.max(1, escala) * alcance[lado] - 1) / 2 + (alcance.alem ?? 0);
}

/** Formats of one name differ by a pixel or two from one resolution to another. */
const QUASE = 0.01;

const mesmaForma = (a: number, b: number): boolean => Math.abs(a / b - 1) < QUASE;

/** Whether the picture fills both in the same way. An old note doesn't tell how it did. */
function mesmoQuadro(feitas: QuadroDasChaves, quadro: QuadroDasChaves): boolean {
  const [antes, agora] = [feitas, quadro].map(({ encaixe = '' }) =>
    encaixe === PELO_ROSTO ? encaixe : cobre({ encaixe }),
  );
  return mesmaForma(feitas.proporcao, quadro.proporcao) && (!feitas.encaixe || antes === agora);
}

const cobre = ({ encaixe }: Pick<Moldura, 'encaixe'>): boolean =>
  encaixe === 'cortar' || encaixe === 'seguir';

function ladosDe(clipe: Enquadrado, moldura: Moldura): Lados | null {
  return moldura.encaixe === PELO_ROSTO ? SO_O_QUADRO : ladosNoQuadro(clipe, moldura);
}

/** Sides of the picture over those of the frame, for a view at scale 1. Null while the picture's shape isn't known. */
export function ladosNoQuadro(
  clipe: Pick<Clipe, 'esticarX' | 'esticarY' | 'girar'>,
  moldura: Moldura,
): Lados | null {
  const [largura, altura] = ladosDaImagem(clipe, moldura.imagem);
  if (!(largura > 0 && altura > 0)) return null;
  const maisLarga = largura / altura / moldura.proporcao;
  const limite = cobre(moldura) ? Math.max : Math.min;
  return { x: limite(1, maisLarga), y: limite(1, 1 / maisLarga) };
}

/** A picture that is seen whole at scale 1 fills the frame at this one. */
const zoomQueEnche = ({ x, y }: Lados): number => Math.max(1, 1 / Math.min(x, y));
