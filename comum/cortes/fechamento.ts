// How far the film closes up when a clip is cut: which tracks do, and where each moment of the timeline goes.

import type { ClipeNaTrilha, CorteEmPedacos } from '../clipes.ts';
import { FRESTA, PARTE_DA_TRANSICAO } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, emComum, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { QUASE } from './folgas.ts';
import { fundosDe } from './lacos.ts';

export type Fechamento = {
  corte: CorteEmPedacos;
  /** The clip's own track; a film that is cut by way of its separated sound closes up, too. */
  fecham: ReadonlySet<Trilha>;
  /** The songs on that track, under the sentences: they don't close up. */
  fundos: ReadonlySet<Clipe>;
  /** Seconds by which what begins at a moment of the timeline moves; below 0 where it comes earlier. */
  passoEm: (t: number) => number;
  /** Each moment behind a cut at which the film goes on. */
  emendas: readonly number[];
};

type CorteNaTrilha = ClipeNaTrilha & { ligados: readonly ClipeNaTrilha[]; emendar: boolean };

/** From `em` on all moves as what began at `como`. */
type NoFilme = { em: number; como: number };

/** Seconds. After a longer silence, whoever speaks on speaks of what is seen then. */
const OUTRO_ASSUNTO = 2;

export function fecharFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  emPedacos: CorteEmPedacos,
  { trilha, clipe, ligados, emendar: fecharVao }: CorteNaTrilha,
): Fechamento {
  const filme =
    trilha.tipo === 'audio' &&
    ligados.find(
      (ligado) =>
        ligado.trilha.tipo === 'video' && emComum(trechoDoClipe(ligado.clipe), trechoDoClipe(clipe)) > QUASE,
    );
  const fecham = new Set([trilha, ...(filme ? [filme.trilha] : [])]);
  const fundos = fundosDe(projeto, trilha);
  const cortados = new Set([clipe, ...ligados.map((ligado) => ligado.clipe)]);
  const seguintes = [...fecham]
    .flatMap(({ clipes }) => clipes)
    .filter((um) => um.inicio > clipe.inicio && !cortados.has(um) && !fundos.has(um))
    .sort(porInicio);
  const passagem = passagemAoFilme(projeto, { clipe, fecham, seguintes });
  // The pictures over which a film's sound goes on are no transition.
  const sobAVoz = filme
    ? filme.trilha.clipes.filter((um) => seguintes.includes(um) && um.inicio < fimDoClipe(clipe) - QUASE)
    : [];
  // One that lies inside of the clip goes on doing so.
  const seguinte = seguintes.find(
    (um) =>
      (!passagem || um.inicio < passagem.em) &&
      fimDoClipe(um) > fimDoClipe(clipe) + QUASE &&
      !sobAVoz.includes(um),
  );
  const outros = projeto.trilhas
    .flatMap((uma) => (fecham.has(uma) ? [] : uma.clipes))
    .filter((um) => !cortados.has(um));
  const adia = sobAVoz.length > 0 && !!seguinte && seguinte.inicio < fimDoClipe(clipe);
  const emendar = fecharVao && !!seguinte && !adia && !algumComecaEntre(outros, clipe, seguinte);

  const corte = seguinte ? comOSeguinte(emPedacos, { clipe, ligados, seguinte, emendar }) : emPedacos;
  // Under a transition the next clip has begun, and what stands there moves with it.
  const ponto = emendar
    ? seguinte.inicio
    : Math.min(fimDoClipe(clipe), seguinte?.inicio ?? Number.POSITIVE_INFINITY);
  const noCorte = passosNoCorte(clipe, corte, ponto);
  const noFilme = passagem && noCorte(passagem.como);
  const passoEm = (t: number): number =>
    passagem && noFilme !== undefined && t > passagem.em - QUASE ? noFilme : noCorte(t);
  return { corte, fecham, fundos, passoEm, emendas: [...corte.lugaresAntigos, ...(seguinte ? [ponto] : [])] };
}

/** Closing the gap between the two would hide such a picture under the next ones, and let two sounds be heard at once. */
function algumComecaEntre(outros: readonly Clipe[], clipe: Clipe, seguinte: Clipe): boolean {
  const fim = fimDoClipe(clipe);
  return outros.some(({ inicio }) => fim - QUASE < inicio && inicio < seguinte.inicio - QUASE);
}

/** From `ponto` on, all moves as one. What stood over something that was cut out begins at the cut. */
function passosNoCorte(
  clipe: Clipe,
  { pedacos, lugaresAntigos, deslocamento }: CorteEmPedacos,
  ponto: number,
): Fechamento['passoEm'] {
  const fim = fimDoClipe(clipe);
  return (t) => {
    if (t > ponto - QUASE) return deslocamento;
    if (t < clipe.inicio) return 0;
    const i = lugaresAntigos.findLastIndex((lugar) => lugar < t + QUASE);
    const pedaco = pedacos[i];
    if (!pedaco) return clipe.inicio - t;
    const dentro = t - lugaresAntigos[i]!;
    const dura = duracaoNaTimeline(pedaco);
    const naEmenda = Math.min(pedaco.inicio + dura + Math.max(0, t - fim), ponto + deslocamento);
    return (dentro <= dura ? pedaco.inicio + dentro : naEmenda) - t;
  };
}

/**
 * A narration, or a clip laid over a film, takes the film along only as far as it reaches. What comes after that keeps to
 * the film below, on its own track too:
 *
 *     narration  | cut | next |          | later |
 *     film       |    a    |   b   |  c  |   d   |
 *                             ^ here
 */
function passagemAoFilme(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { clipe, fecham, seguintes }: Pick<Fechamento, 'fecham'> & { clipe: Clipe; seguintes: readonly Clipe[] },
): NoFilme | undefined {
  const daImagem = trilhas.findIndex((uma) => fecham.has(uma) && uma.tipo === 'video');
  const abaixo = trilhas
    .slice(0, daImagem < 0 ? undefined : daImagem)
    .filter(({ tipo, oculta }) => tipo === 'video' && !oculta);
  const noFilme = (em: number): NoFilme | undefined => {
    for (const { clipes, trancada } of abaixo) {
      // A photo has no moments that could be missed: behind a film, it is its background.
      const filme = clipes.find(
        (um) => um.inicio < em + QUASE && em + FRESTA < fimDoClipe(um) && !tempoParado(um),
      );
      if (filme) return { em, como: trancada ? clipe.inicio : filme.inicio };
    }
    return undefined;
  };
  let fim = fimDoClipe(clipe);
  for (const um of seguintes) {
    const passagem = um.inicio - fim > OUTRO_ASSUNTO && noFilme(fim);
    if (passagem) return passagem;
    fim = Math.max(fim, fimDoClipe(um));
  }
  return noFilme(fim);
}

/** With `emendar`, the cut's shift joins the next clip on. Else that one keeps its distance, as far as it can. */
function comOSeguinte(
  corte: CorteEmPedacos,
  {
    clipe,
    ligados,
    seguinte,
    emendar,
  }: Pick<CorteNaTrilha, 'clipe' | 'ligados' | 'emendar'> & { seguinte: Clipe },
): CorteEmPedacos {
  const ultimo = corte.pedacos.at(-1);
  const sobreposto = fimDoClipe(clipe) - seguinte.inicio;
  const cabe = ultimo
    ? PARTE_DA_TRANSICAO * Math.min(duracaoNaTimeline(ultimo), duracaoNaTimeline(seguinte))
    : 0;
  if (!emendar && sobreposto <= cabe) return corte;
  // A sound that outlasts its film is heard to its end first, as far as it was before.
  const fins = ligados.map((ligado) => fimDoClipe(ligado.clipe));
  const sobra = Math.max(0, Math.min(seguinte.inicio, Math.max(...fins)) - fimDoClipe(clipe));
  const fim = ultimo ? fimDoClipe(ultimo) : clipe.inicio;
  const deslocamento = fim + (emendar ? sobra : -cabe) - seguinte.inicio;
  return { ...corte, deslocamento: arredondar(deslocamento, 3) };
}
