// Finds the clips that are one to the person: the pieces that cuts have left of a recording, and all that a clip has become
// while slow work was done for it.

import {
  emComum,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  TOLERANCIA,
  type Trecho,
} from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { tratadosIgual } from './juntar-divididos.ts';
import type { ClipeNaTrilha } from './vinculados.ts';

type Corte = Pick<Clipe, 'caminho' | 'entrada' | 'saida' | '_duracaoArquivo'>;

/** Seconds of the file between two clips that were divided by hand: rounding leaves no more. */
const SEM_VAO = 0.005;

/**
 * The pieces of the clip's take, in the order of the file. Between them something was cut out. Where the file goes on
 * without a gap, the person has divided it, and there a take ends, as where `dividirTomadaEm` was asked for it:
 *
 *     file    |  A  |   |  A  |  B  |   | B |
 */
export function pedacosDaTomada({ clipes }: Pick<Trilha, 'clipes'>, clipe: Clipe): Clipe[] {
  const passagem = emPassagens(clipes).find((uma) => uma.includes(clipe)) ?? [];
  return emTomadas(passagem).find((tomada) => tomada.includes(clipe)) ?? [clipe];
}

/** All takes of the track, each as `pedacosDaTomada` tells it: to ask for each clip of a long talk would take seconds. */
export function tomadasDe({ clipes }: Pick<Trilha, 'clipes'>): Clipe[][] {
  return emPassagens(clipes).flatMap(emTomadas);
}

function emTomadas(passagem: readonly Clipe[]): [Clipe, ...Clipe[]][] {
  const tomadas: [Clipe, ...Clipe[]][] = [];
  for (const um of passagem.toSorted((a, b) => a.entrada - b.entrada)) {
    const anterior = tomadas.at(-1)?.at(-1);
    if (anterior && um.entrada - fimNoArquivo(anterior) > SEM_VAO && !comecaTomada(um, anterior))
      tomadas.at(-1)!.push(um);
    else tomadas.push([um]);
  }
  return tomadas;
}

/** Either side may have been trimmed since the take was divided. */
function comecaTomada({ _tomadaDesde }: Clipe, anterior: Clipe): boolean {
  return _tomadaDesde !== undefined && _tomadaDesde !== anterior._tomadaDesde;
}

/**
 * Ends a take where two of its pieces meet at this second of the timeline, so that the next change reaches one side alone.
 * All pieces behind keep that moment of the file: any of them can be removed then, and what lies at the seam cut out. False
 * where it has ended before, or no two pieces meet.
 */
export function dividirTomadaEm(trilha: Pick<Trilha, 'clipes'>, em: number): boolean {
  const perto = (t: number): boolean => Math.abs(t - em) <= MENOR_TRECHO + TOLERANCIA;
  const antes = trilha.clipes.find((clipe) => perto(fimDoClipe(clipe)));
  const depois = trilha.clipes.find((clipe) => clipe !== antes && perto(clipe.inicio));
  if (!antes || !depois) return false;
  const [cedo, tarde] = antes.entrada < depois.entrada ? [antes, depois] : [depois, antes];
  const tomada = pedacosDaTomada(trilha, tarde);
  const seguidos = cedo.caminho === tarde.caminho && Math.abs(tarde.entrada - fimNoArquivo(cedo)) <= SEM_VAO;
  if (!tomada.includes(cedo) && (!seguidos || comecaTomada(tarde, cedo))) return false;
  for (const um of tomada) if (um.entrada >= tarde.entrada) um._tomadaDesde = tarde.entrada;
  return true;
}

/**
 * Call it before these clips leave. Who divides a take twice to take out what lies between means no two takes, unless the rest
 * was changed on one side alone:
 *
 *     | A | mistake | A |   ->   | A | A |
 */
export function juntarTomadas({ clipes }: Pick<Trilha, 'clipes'>, saem: ReadonlySet<Clipe>): void {
  for (const passagem of emPassagens(clipes)) {
    let antes: Clipe | undefined;
    let saiu = false;
    for (const tomada of emTomadas(passagem)) {
      const ficam = tomada.filter((um) => !saem.has(um));
      const [primeiro] = ficam;
      const iguais =
        antes && primeiro && antes.velocidade === primeiro.velocidade && tratadosIgual(antes, primeiro);
      if (saiu && iguais)
        for (const um of ficam) {
          if (antes?._tomadaDesde === undefined) delete um._tomadaDesde;
          else um._tomadaDesde = antes._tomadaDesde;
        }
      saiu = !primeiro;
      antes = ficam.at(-1) ?? antes;
    }
  }
}

/** Treatments that are heard as an effect: one sentence comes out of a telephone, and not the whole talk. */
const EFEITOS: ReadonlySet<unknown> = new Set(['telefone', 'radio']);

/**
 * The clips whose sound is treated as one with this clip's: all that play its file and were treated alike, divided by hand
 * or not. Otherwise a voice would change in the middle of a sentence. `modelo` is the treatment that the clip gets.
 */
export function pedacosDaVoz(
  trilha: Pick<Trilha, 'clipes'>,
  clipe: Clipe,
  modelo: unknown = clipe.audio?.modelo,
): Clipe[] {
  if (EFEITOS.has(modelo) || EFEITOS.has(clipe.audio?.modelo)) return pedacosDaTomada(trilha, clipe);
  const tratado = ({ caminho, audio }: Clipe): string => JSON.stringify([caminho, audio ?? null]);
  const assim = tratado(clipe);
  return trilha.clipes.filter((um) => tratado(um) === assim);
}

export function clipesDoArquivo({ trilhas }: Pick<Projeto, 'trilhas'>, arquivo: string | undefined): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminho === arquivo));
}

/** Shares the clips out so that none repeats what another one plays of their file: a copy begins a list of its own. */
export function emPassagens<C extends Corte>(clipes: readonly C[]): C[][] {
  const passagens: { caminho: string; partes: Trecho[]; clipes: C[] }[] = [];
  for (const clipe of clipes) {
    const { caminho, entrada } = clipe;
    const parte = { inicio: entrada, fim: fimNoArquivo(clipe) };
    const passagem = passagens.find(
      (uma) => uma.caminho === caminho && uma.partes.every((outra) => emComum(outra, parte) < MENOR_TRECHO),
    );
    if (passagem) {
      passagem.partes.push(parte);
      passagem.clipes.push(clipe);
    } else passagens.push({ caminho, partes: [parte], clipes: [clipe] });
  }
  return passagens.map((passagem) => passagem.clipes);
}

/**
 *     before   | A        | B |
 *     now      | A | A |A | B |
 *
 * `clipe` is the one that still counts as A, which was as in `era`. The others are new, and play other parts of what A
 * played: no copy of it, and none of the clips that were there before.
 */
export function pedacosDe(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  { era, antes }: { era: Corte; antes: readonly Corte[] },
): ClipeNaTrilha[] {
  const pedacos = [{ trilha, clipe }];
  const ali = trilhas
    .filter(({ tipo }) => tipo === trilha.tipo)
    .flatMap((uma) => uma.clipes.map((um) => ({ trilha: uma, clipe: um })))
    .filter((lugar) => dentro(lugar.clipe, era) && !antes.some((outro) => igual(lugar.clipe, outro)));
  for (const lugar of ali)
    if (!pedacos.some((pedaco) => tocamJuntos(pedaco.clipe, lugar.clipe))) pedacos.push(lugar);
  return pedacos;
}

function dentro(clipe: Corte, era: Corte): boolean {
  return (
    clipe.caminho === era.caminho &&
    clipe.entrada >= era.entrada - TOLERANCIA &&
    fimNoArquivo(clipe) <= fimNoArquivo(era) + TOLERANCIA
  );
}

function igual(um: Corte, outro: Corte): boolean {
  return um.caminho === outro.caminho && um.entrada === outro.entrada && um.saida === outro.saida;
}

function tocamJuntos(um: Corte, outro: Corte): boolean {
  const [de, ate] = [Math.max(um.entrada, outro.entrada), Math.min(fimNoArquivo(um), fimNoArquivo(outro))];
  return ate - de > TOLERANCIA;
}
