// Where the clips lie after two edits. What is joined are the gaps between neighbours, never their places: where one
// side has removed a clip and the other has divided the next, all that follows still touches.

import { arredondar } from '../../../comum/numeros.ts';
import { type Clipe, fimDoClipe, porInicio, type Trilha } from '../../../comum/projeto.ts';
import { iguais, SemOrdem, type Versoes } from './campos.ts';
import { type Peca, QUASE } from './clipes.ts';

/** `folga` counts from the end of the clip before, which is `anterior`, or from 0. A negative one is an overlap. */
type Lugar = { novo: boolean; inicio: number; fim: number; folga: number; anterior: string | undefined };
type Lugares = ReadonlyMap<string | undefined, Lugar>;
type ComOFilme = (som: Peca) => number | undefined;

/** Changes the `inicio` of the joined clips. */
export function situar(juntas: readonly Peca[], versoes: Versoes<Peca[]>, trilhas: readonly Trilha[]): void {
  const comOFilme = criarComOFilme(juntas, versoes);
  // A separated sound is placed by its film.
  const filmesAntes = [...trilhas].sort((a, b) => Number(b.tipo === 'video') - Number(a.tipo === 'video'));
  for (const { id } of filmesAntes) {
    const daqui = juntas.filter(({ trilha }) => trilha === id);
    const base = lugaresDe(versoes.base, id);
    const minha = lugaresDe(versoes.minha, id);
    const alheia = lugaresDe(versoes.alheia, id);
    const so = iguais(temposDe(minha), temposDe(base), QUASE)
      ? alheia
      : iguais(temposDe(alheia), temposDe(base), QUASE) && minha;
    if (so) for (const { clipe } of daqui) clipe.inicio = so.get(clipe._id)!.inicio;
    else encadear(daqui, { base, minha, alheia }, comOFilme);
  }
}

function lugaresDe(pecas: readonly Peca[], trilha: string): Lugares {
  let [fim, anterior] = [0, undefined as string | undefined];
  return new Map(
    pecas
      .filter((peca) => peca.trilha === trilha)
      .sort((a, b) => porInicio(a.clipe, b.clipe))
      .map(({ clipe, origem }) => {
        const { inicio } = clipe;
        const lugar = { novo: !origem, inicio, fim: fimDoClipe(clipe), folga: inicio - fim, anterior };
        [fim, anterior] = [lugar.fim, origem ?? clipe._id];
        return [clipe._id, lugar];
      }),
  );
}

function temposDe(lugares: Lugares): unknown[] {
  return [...lugares].map(([id, { inicio, fim }]) => [id, inicio, fim]);
}

function encadear(daqui: readonly Peca[], versoes: Versoes<Lugares>, comOFilme: ComOFilme): void {
  const porId = new Map(daqui.map((peca) => [peca.clipe._id, peca]));
  recusarSemVizinho(porId, versoes);
  let [fim, anterior] = [0, undefined as string | undefined];
  for (const id of juntarOrdem(versoes)) {
    const peca = porId.get(id);
    if (!peca) continue;
    const { clipe, origem } = peca;
    clipe.inicio = comOFilme(peca) ?? Math.max(0, arredondar(fim + folgaDe(id, anterior, versoes), 3));
    [fim, anterior] = [fimDoClipe(clipe), origem ?? id];
  }
}

/** One side has removed a clip before which the other has opened a gap: nothing tells whether that stays. */
function recusarSemVizinho(
  juntas: ReadonlyMap<unknown, Peca>,
  { base, minha, alheia }: Versoes<Lugares>,
): void {
  for (const [id, antes] of base) {
    const resta = juntas.has(id) ? undefined : (minha.get(id) ?? alheia.get(id));
    if (resta && !quase(resta.folga, antes.folga) && !quase(resta.folga, 0)) throw new SemOrdem();
  }
}

/** The order of the side that has changed it. What only the other has comes after the same clip as there, or last. */
function juntarOrdem({ base, minha, alheia }: Versoes<Lugares>): (string | undefined)[] {
  const comuns = (lugares: Lugares): unknown[] =>
    [...lugares.keys()].filter((id) => base.has(id) && minha.has(id) && alheia.has(id));
  const mudou = (lugares: Lugares): boolean => !iguais(comuns(lugares), comuns(base));
  if (mudou(minha) && mudou(alheia)) throw new SemOrdem();
  const [ordem, outra] = mudou(alheia) ? [[...alheia.keys()], minha] : [[...minha.keys()], alheia];
  const ultima = [...outra.keys()].findLastIndex((id) => base.has(id));
  let depoisDe = -1;
  for (const [i, [id, { novo }]] of [...outra].entries()) {
    const lugar = ordem.indexOf(id);
    if (lugar >= 0) depoisDe = lugar;
    else ordem.splice(novo && i > ultima ? ordem.length : ++depoisDe, 0, id);
  }
  return ordem;
}

function folgaDe(id: string | undefined, anterior: string | undefined, versoes: Versoes<Lugares>): number {
  const [antes, minha, alheia] = [versoes.base.get(id), versoes.minha.get(id), versoes.alheia.get(id)];
  const mudou = (lugar: Lugar | undefined): boolean => !antes || !lugar || !quase(lugar.folga, antes.folga);
  if (minha && alheia && mudou(minha) && mudou(alheia) && !quase(minha.folga, alheia.folga))
    throw new SemOrdem();
  const lugar = (minha && mudou(minha)) || !alheia ? minha! : alheia;
  // A gap or an overlap that somebody made belongs to the two clips between which it was made.
  if (mudou(lugar) && lugar.anterior !== anterior && !quase(lugar.folga, 0)) throw new SemOrdem();
  return lugar.folga;
}

/** Answers where a separated sound begins, at the distance that it had to its film; undefined for any other clip. */
function criarComOFilme(juntas: readonly Peca[], versoes: Versoes<Peca[]>): ComOFilme {
  const filmes = new Map(
    juntas.flatMap(({ tipo, clipe }) => (tipo === 'video' ? [[clipe.grupo, clipe]] : [])),
  );
  const [antes, minha, alheia] = [versoes.base, versoes.minha, versoes.alheia].map((pecas) => {
    const inicios = new Map(pecas.map(({ clipe }) => [clipe._id, clipe.inicio]));
    return (som: Clipe, filme: Clipe): number => inicios.get(som._id)! - inicios.get(filme._id)!;
  });
  return ({ tipo, clipe }) => {
    const filme = tipo === 'audio' && clipe.grupo ? filmes.get(clipe.grupo) : undefined;
    if (!filme) return undefined;
    const distancias = [minha!, alheia!].map((de) => de(clipe, filme)).filter(Number.isFinite);
    const mudadas = distancias.filter((uma) => !quase(uma, antes!(clipe, filme)));
    if (mudadas.length > 1 && !quase(mudadas[0]!, mudadas[1]!)) throw new SemOrdem();
    const distancia = mudadas[0] ?? distancias[0];
    return distancia === undefined ? undefined : Math.max(0, arredondar(filme.inicio + distancia, 3));
  };
}

function quase(a: number, b: number): boolean {
  return Math.abs(a - b) < QUASE;
}
