// Mirrors a clip's picture, turns it or plays it backwards, and its keyframes with it: the camera goes on looking at what it
// looked at. A picture without an edge, such as a logo, was put somewhere over the film, and stays there.

import { deitado } from '../forma.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { duracaoNaTimeline } from '../projeto/tempo.ts';
import type { Chave, Clipe, NomeDeCurva } from '../projeto/tipos.ts';
import { semFundo } from '../recorte.ts';
import { percorrido, tempoDePercorrer } from './rampa.ts';

/** Sets fields of a clip, of which some may do so. `semBorda` tells that its picture has no edge in the film. */
export function virarClipe(clipe: Clipe, campos: Partial<Clipe>, semBorda = semFundo(clipe)): void {
  const { espelhar = clipe.espelhar, girar = clipe.girar, reverso = clipe.reverso } = campos;
  if (espelhar !== clipe.espelhar) (semBorda ? inclinarAoContrario : espelharChaves)(clipe);
  if (girar !== clipe.girar && !semBorda) girarChaves(clipe, girar - clipe.girar);
  if (reverso !== clipe.reverso) clipe.chaves = aoContrario(clipe);
  Object.assign(clipe, campos);
}

/** The file's sides are swapped before it is turned: after a quarter turn, top and bottom are. */
function espelharChaves(clipe: Clipe): void {
  const lado = deitado(clipe) ? 'y' : 'x';
  for (const chave of clipe.chaves ?? [])
    Object.assign(chave, { [lado]: oposto(chave[lado]), rotacao: oposto(chave.rotacao) });
}

/** A mirrored picture leans to the other side. It leans about the middle of the frame, where it need not stand. */
function inclinarAoContrario(clipe: Clipe): void {
  const proporcao = clipe._quadroDasChaves?.proporcao ?? 1;
  for (const chave of clipe.chaves ?? []) {
    const { x, y, rotacao } = chave;
    const angulo = (2 * rotacao * Math.PI) / 180;
    const [seno, cosseno] = [Math.sin(angulo), Math.cos(angulo)];
    Object.assign(chave, {
      x: x * cosseno - (y * seno) / proporcao,
      y: x * seno * proporcao + y * cosseno,
      rotacao: oposto(rotacao),
    });
  }
}

/**
 * The keyframes turn together with the frame for which they were made, so that whoever reads them for the real one finds the
 * same piece of the picture there.
 */
function girarChaves(clipe: Clipe, graus: number): void {
  const feitas = clipe._quadroDasChaves;
  const quartos = (((graus / 90) % 4) + 4) % 4;
  for (let i = 1; i <= quartos; i++)
    for (const chave of clipe.chaves ?? []) Object.assign(chave, { x: oposto(chave.y), y: chave.x });
  if (feitas && quartos % 2) clipe._quadroDasChaves = { ...feitas, proporcao: 1 / feitas.proporcao };
}

const AO_CONTRARIO: Partial<Record<NomeDeCurva, NomeDeCurva>> = { entrar: 'sair', sair: 'entrar' };

/** Each keyframe stays on its moment of the file, and each stretch between two has its curve the other way round. */
function aoContrario(clipe: Clipe): Chave[] | null {
  const { chaves } = clipe;
  const [unica, outra] = chaves ?? [];
  // One that stands alone is where the clip stands, from its start on, unless a motion may begin with it.
  if (!chaves || (!outra && unica?._momento === undefined)) return chaves;
  const relogio = tempoParado(clipe) ? { ...clipe, envelopeVelocidade: '' } : clipe;
  const inteiro = percorrido(relogio, duracaoNaTimeline(clipe));
  const emOrdem = chaves.toSorted((a, b) => b.t - a.t);
  return emOrdem.map(({ curva: _, ...chave }, i) => {
    const curva = emOrdem[i + 1]?.curva;
    const t = arredondar(tempoDePercorrer(relogio, inteiro - percorrido(relogio, chave.t)), 6);
    return { ...chave, t, ...(curva && { curva: AO_CONTRARIO[curva] ?? curva }) };
  });
}

/** Not `-0`, which a project's file would not keep. */
const oposto = (valor: number): number => 0 - valor;
