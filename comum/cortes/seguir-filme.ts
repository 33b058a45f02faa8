// Where each moment of the film is played after an edit of its clips, for what begins over it.

import { segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar, limitar } from '../numeros.ts';
import { ultimoAte } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  emComum,
  fimDoClipe,
  fimNoArquivo,
  MENOR_CORTE,
  type Trecho,
  trechoDoClipe,
} from '../projeto/tempo.ts';
import type { Clipe, MomentoDeArquivo } from '../projeto/tipos.ts';
import { PONTA, QUASE } from './folgas.ts';

/** The fields that say which moment of its file a clip plays, from its start on. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/** The clips of a project, and each as it was. */
export type Antes = ReadonlyMap<Clipe, Readonly<Clipe>>;

/** What begins over the film, and may remember a moment of it that was trimmed away, or came under a transition. */
export type SobreOFilme = Pick<Clipe, '_sobre'>;

/** How far such a thing goes, its moment of the film, and the one that it is to remember: one that nothing else would tell. */
type Seguido = { passo: number; momento?: MomentoDeArquivo; sobre?: MomentoDeArquivo };

/**
 * What begins over a moment that is trimmed away begins at the edge. What stood over black keeps its distance to the next
 * clip, as far as there is room, or else to the last one.
 */
export function seguirFilme(
  filme: readonly Clipe[],
  antes: Antes,
): (t: number, quem: SobreOFilme, ate?: number) => Seguido {
  const eram = filme
    .map((clipe) => ({ clipe, era: antes.get(clipe)!, ...trechoDoClipe(antes.get(clipe)!) }))
    .sort(porInicio);
  return (t, { _sobre }, ate = t) => {
    const beiras = _sobre ? eram.filter(({ era }) => lembraDe(era, _sobre, t, ate)) : [];
    // Pieces of one file touch where it was trimmed: the one that has it back now tells.
    const volta = _sobre && (beiras.find(({ clipe }) => mostra(clipe, _sobre.segundo)) ?? beiras.at(-1));
    const i = ultimoAte(eram, t + QUASE, ({ inicio }) => inicio);
    const toca = volta ?? eram.slice(0, i + 1).findLast(({ fim }) => t < fim - QUASE);
    if (toca) {
      const { clipe, era } = toca;
      const segundo = volta ? _sobre.segundo : segundoDoArquivo(era, t);
      const tocado = limitar(segundo, clipe.entrada, fimNoArquivo(clipe));
      // What had to wait is later than its moment.
      const esperou = volta && ate < t;
      const passo =
        tocaIgual(clipe, era) && !esperou ? clipe.inicio - era.inicio : tempoNaTimeline(clipe, tocado) - t;
      const agora = t + passo;
      const sobOSeguinte = filme.some(
        (um) => um.inicio > clipe.inicio && um.inicio < agora + QUASE && agora < fimDoClipe(clipe) - QUASE,
      );
      const noFim = agora > fimDoClipe(clipe) - QUASE;
      const saiu = sobOSeguinte || noFim || Math.abs(tocado - segundo) > QUASE;
      const momento = { caminho: era.caminho, segundo: arredondar(segundo, 3) };
      return { passo, momento, ...(saiu && { sobre: momento }) };
    }
    const [ultimo, seguinte] = [eram[i], eram[i + 1]];
    if (!ultimo) return { passo: 0 };
    const fim = fimDoClipe(ultimo.clipe);
    if (!seguinte) return { passo: fim - ultimo.fim };
    const { inicio } = seguinte.clipe;
    return { passo: Math.max(inicio - seguinte.inicio, Math.min(0, fim - t, inicio - t)) };
  };
}

/**
 * Whether the films under a clip have changed places. Nothing that lies over all of them can go along with each, and a song
 * stays where it is. So does music that began with the film, unless it belongs to the first clip alone:
 *
 *     film    | a   | b   | new |          | new | a   | b   |
 *     music   |           |          ->    |           |
 */
export function trocaramDeLugar(
  filme: readonly Clipe[],
  antes: Antes,
): (clipe: Clipe, ehSom: boolean) => boolean {
  const eram = filme.map((clipe) => ({ clipe, ...trechoDoClipe(antes.get(clipe)!) })).sort(porInicio);
  const voltou = ({ clipe }: (typeof eram)[number], i: number, todos: typeof eram): boolean =>
    i > 0 && clipe.inicio < todos[i - 1]!.clipe.inicio - QUASE;
  if (!eram.some(voltou)) return () => false;
  const primeiro = eram[0]!;
  const novos = eram.filter(({ clipe }) => clipe.inicio < primeiro.clipe.inicio - QUASE);
  const abria = ({ inicio, fim }: Trecho): boolean =>
    novos.length > 0 &&
    inicio < primeiro.inicio + FRESTA &&
    (fim > primeiro.fim + PONTA || eram.every((era) => novos.includes(era) || era.fim < fim + PONTA));
  return (clipe, ehSom) => {
    const sobre = trechoDoClipe(clipe);
    // What a film says without its picture goes along with the film.
    const ehMusica = ehSom && !filme.some(({ caminho }) => caminho === clipe.caminho);
    return (ehMusica && abria(sobre)) || eram.filter((era) => emComum(era, sobre) > PONTA).some(voltou);
  };
}

/**
 * Whether this clip plays that second here, or has its edge here since it was trimmed off. A title that ends with the film has
 * it at its own end.
 */
export function lembraDe(
  clipe: Clipe,
  { caminho, segundo }: MomentoDeArquivo,
  t: number,
  ate: number = t,
): boolean {
  if (clipe.caminho !== caminho) return false;
  const la = limitar(tempoNaTimeline(clipe, segundo), clipe.inicio, fimDoClipe(clipe));
  // The next clip may begin where a title ends.
  const outra = ate > t && la <= clipe.inicio ? t : ate;
  return Math.abs(la - limitar(la, Math.min(t, outra), Math.max(t, outra))) < MENOR_CORTE;
}

function mostra(clipe: Clipe, segundo: number): boolean {
  return clipe.entrada <= segundo && segundo < fimNoArquivo(clipe);
}

/** Whether it plays the same, wherever it stands. */
export function tocaIgual(clipe: Clipe, era: Readonly<Clipe>): boolean {
  return TOCAM.every((campo) => clipe[campo] === era[campo]);
}
