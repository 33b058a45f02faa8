// Finds the clips that a split alone has made, and takes it back: whole, a clip is read, treated and drawn without a
// seam.
//
// A seam in the sound is kept from clicking in three places, one after the other:
//
//   | A | B |   only divided              ->  | A   B |    one clip again, here
//   | A | B |   B plays on, but changed   ->  | A . B |    one sound of both, in `montagem/vozes.ts`
//   | A | C |   another sound             ->  | A \ / C |  a short fade each, in `clipe/filtros/som.ts`; crossed under
//                                                          a transition

import { andado } from '../camera.ts';
import { chaves as lerChaves, mesmosValores } from '../chaves.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { CLIPE_PADRAO } from '../projeto/padroes.ts';
import { duracaoBruta, fimDoClipe, MENOR_CORTE, MENOR_TRECHO, TOLERANCIA } from '../projeto/tempo.ts';
import type { Chave, Clipe, Trilha } from '../projeto/tipos.ts';
import {
  ativa,
  escreverExatos,
  type Ponto,
  pontos,
  rampaExata,
  tempoDeSaida,
  velocidadeEm,
} from '../velocidade.ts';
import { fadesJuntos, fadesSeguem, JUNTOS, type Medido } from './fades.ts';
import { type Movimento, movimentoEntre } from './movimento.ts';

type Velocidade = Pick<Clipe, 'velocidade' | 'envelopeVelocidade'>;

/** Whether `b` plays on where `a` ends: the same file at the same moment, in the same direction and speed. */
export function continua(a: Clipe, b: Clipe): boolean {
  if (a.caminho !== b.caminho || a.reverso !== b.reverso) return false;
  const [parado, outro] = [tempoParado(a), tempoParado(b)];
  if (parado || outro)
    return parado > 0 && outro > 0 && mesmoQuadro(a, b) && perto(a.inicio + parado, b.inicio);
  const [fim, inicio] = a.reverso ? [b.saida, a.entrada] : [a.saida, b.entrada];
  const comRampa = ativa(a.envelopeVelocidade) || ativa(b.envelopeVelocidade);
  return (
    fim !== null &&
    perto(fim, inicio) &&
    perto(a.inicio + duracaoExata(a), b.inicio) &&
    (comRampa || a.velocidade === b.velocidade)
  );
}

/** For two frozen clips of one file and direction. */
function mesmoQuadro(a: Clipe, b: Clipe): boolean {
  return a.reverso ? a.saida === b.saida : a.entrada === b.entrada;
}

/** The speed fields of one clip that plays all of these, each of which continues the one before. */
export function velocidadeJunta(clipes: readonly Clipe[]): Velocidade {
  const [primeiro, ...outros] = clipes;
  const { velocidade, envelopeVelocidade } = primeiro!;
  if (!outros.length || !clipes.some((clipe) => ativa(clipe.envelopeVelocidade)))
    return { velocidade, envelopeVelocidade };
  let junta = rampaDe(primeiro!);
  for (const clipe of outros) {
    const emenda = junta.at(-1)!.t;
    junta = semEmenda(
      junta,
      rampaDe(clipe).map(({ t, v }) => ({ t: t + emenda, v })),
    );
  }
  return { velocidade: 1, envelopeVelocidade: escreverExatos(junta) };
}

/**
 * The track's clips without the splits that changed nothing since, where `serve` takes the whole. The halves of one clip
 * keep the group of the first, and `grupos` learns what became of the other, so that all stays linked.
 */
export function semDivisoes(
  { clipes }: Pick<Trilha, 'clipes'>,
  grupos: Map<string, string>,
  serve: (inteiro: Clipe) => boolean = () => true,
): Clipe[] {
  const inteiros: Clipe[] = [];
  for (const clipe of comFinsExatos(clipes)) {
    const i = inteiros.findLastIndex((anterior) => soDividido(anterior, clipe));
    const anterior = inteiros[i];
    const inteiro = anterior && juntar(anterior, clipe);
    if (!anterior || !inteiro || !serve(inteiro)) {
      inteiros.push(clipe);
      continue;
    }
    inteiros[i] = inteiro;
    const [grupo, outro] = [grupoDe(anterior, grupos), grupoDe(clipe, grupos)];
    if (grupo && outro && grupo !== outro) grupos.set(outro, grupo);
  }
  return inteiros;
}

/** The clips in order of start, with those in one list that splits alone have made of one. */
export function pedacosJuntos({ clipes }: Pick<Trilha, 'clipes'>): [Clipe, ...Clipe[]][] {
  const juntos: { pedacos: [Clipe, ...Clipe[]]; fim: number }[] = [];
  for (const clipe of clipes.toSorted(porInicio)) {
    // The ends are compared first: a talk may lie in thousands of pieces.
    const seus = juntos.findLast(
      ({ pedacos, fim }) => Math.abs(fim - clipe.inicio) < MENOR_TRECHO && soDividido(pedacos.at(-1)!, clipe),
    );
    const fim = fimDoClipe(clipe);
    if (seus) {
      seus.pedacos.push(clipe);
      seus.fim = fim;
    } else {
      juntos.push({ pedacos: [clipe], fim });
    }
  }
  return juntos.map(({ pedacos }) => pedacos);
}

/** The second at which the clip of whose pieces this is one begins, where only splits have made them. */
export function comecoDoInteiro({ clipes }: Pick<Trilha, 'clipes'>, clipe: Clipe): number {
  const anterior = clipes.find((outro) => soDividido(outro, clipe));
  return anterior ? comecoDoInteiro({ clipes }, anterior) : clipe.inicio;
}

/**
 * Slow motion that was cut on the beat may leave a piece less of its file than a clip plays at least. It would then play
 * on beside the piece that follows:
 *
 *   |  A  |B|  C  |  ->  read as |  A  |B  |  and |  C  | under B's end
 */
function comFinsExatos(clipes: readonly Clipe[]): Clipe[] {
  const exatos = [...clipes];
  for (const [i, clipe] of exatos.entries()) {
    const { entrada, saida, reverso } = clipe;
    if (saida === null || saida - entrada > MENOR_CORTE + TOLERANCIA) continue;
    // The piece behind it in the file begins at its end, whichever of the two is played first.
    for (const vizinho of exatos) {
      const curto = { ...clipe, saida: vizinho.entrada };
      const dentro = vizinho.entrada > entrada && vizinho.entrada < saida;
      if (dentro && (reverso ? continua(vizinho, curto) : continua(curto, vizinho))) exatos[i] = curto;
    }
  }
  return exatos;
}

/** The group that stands for the clip's own one since halves were joined. */
export function grupoDe(
  { grupo }: Pick<Clipe, 'grupo'>,
  grupos: ReadonlyMap<string, string>,
): string | undefined {
  const outro = grupo && grupos.get(grupo);
  return outro ? grupoDe({ grupo: outro }, grupos) : grupo;
}

/** What each half has of its own; what else there is must be the same in both. */
const DE_CADA_METADE: ReadonlySet<string> = new Set([
  ...['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar', 'chaves'],
  ...['transicao', 'transicaoDuracao'],
  ...['fadeEntrada', 'fadeSaida', 'fadeAudioEntrada', 'fadeAudioSaida', 'mostrarEnvVel', 'mostrarChaves'],
]);
const IGUAIS = [...Object.keys(CLIPE_PADRAO).filter((campo) => !DE_CADA_METADE.has(campo)), 'rosto'];

/** Whether two pieces of a clip still look and sound alike, whatever they play of it and however fast. */
export function tratadosIgual(a: Clipe, b: Clipe): boolean {
  return IGUAIS.every(
    (campo) => a[campo] === b[campo] || JSON.stringify(a[campo]) === JSON.stringify(b[campo]),
  );
}

function soDividido(a: Clipe, b: Clipe): boolean {
  return (
    a.transicao === 'corte' &&
    continua(a, b) &&
    tratadosIgual(a, b) &&
    fadesSeguem(medir(a), medir(b)) &&
    movimentoSegue(a, b)
  );
}

/** Whether each half moves as a split would have left it. */
function movimentoSegue(a: Clipe, b: Clipe): boolean {
  const inteiro = juntar(a, b);
  const emenda = duracaoExata(a);
  return (
    moveIgual(a, movimentoEntre(inteiro, Number.NEGATIVE_INFINITY, emenda)) &&
    moveIgual(b, movimentoEntre(inteiro, emenda, Number.POSITIVE_INFINITY))
  );
}

function moveIgual(a: Movimento, b: Movimento): boolean {
  const [umas, outras] = [lerChaves(a.chaves), lerChaves(b.chaves)];
  return (
    [0, 1].every((parte) => Math.abs(andado(a, parte) - andado(b, parte)) < 1e-4) &&
    umas.length === outras.length &&
    umas.every((chave, i) => {
      const outra = outras[i]!;
      // Where a clip stands still, no matter since when.
      const naHora = umas.length === 1 || perto(chave.t, outra.t);
      return naHora && chave.curva === outra.curva && mesmosValores(chave, outra);
    })
  );
}

function juntar(a: Clipe, b: Clipe): Clipe {
  const corte = a.reverso ? { entrada: b.entrada } : { saida: b.saida };
  const { transicao, transicaoDuracao } = b;
  const grupo = a.grupo || b.grupo;
  const { movimento } = a;
  return {
    ...a,
    ...(tempoParado(a)
      ? { congelar: tempoParado(a) + tempoParado(b) }
      : { ...corte, ...velocidadeJunta([a, b]) }),
    ...fadesJuntos(medir(a), medir(b)),
    chaves: chavesJuntas(a, b),
    _parteDoMovimento: { movimento, de: andado(a, 0), ate: andado(b, 1) },
    transicao,
    transicaoDuracao,
    ...(grupo && { grupo }),
  };
}

/** Each half also has the keyframe beyond the cut. */
function chavesJuntas(a: Clipe, b: Clipe): Chave[] | null {
  const emenda = duracaoExata(a);
  const [[uma, ...outras], [outra, ...mais]] = [lerChaves(a.chaves), lerChaves(b.chaves)];
  if (uma && outra && !outras.length && !mais.length && mesmosValores(uma, outra)) return [uma];
  const juntas = [
    ...lerChaves(a.chaves).filter(({ t }) => t <= emenda + JUNTOS),
    ...lerChaves(b.chaves)
      .filter(({ t }) => t > JUNTOS)
      .map((chave) => ({ ...chave, t: arredondar(chave.t + emenda, 3) })),
  ];
  return juntas.length ? juntas : null;
}

const perto = (a: number, b: number): boolean => Math.abs(a - b) <= JUNTOS;

const medir = (clipe: Clipe): Medido => ({ clipe, duracao: duracaoExata(clipe) });

/** Seconds on the timeline, before a cut wrote the clip's ramp in rounded numbers. */
function duracaoExata(clipe: Clipe): number {
  return tempoParado(clipe) || tempoDeSaida(rampaDe(clipe), duracaoBruta(clipe));
}

/** The clip's speeds over its stretch of the file; a constant one is a flat ramp. */
function rampaDe(clipe: Clipe): Ponto[] {
  const dura = duracaoBruta(clipe);
  if (!ativa(clipe.envelopeVelocidade)) {
    const v = clipe.velocidade || 1;
    return [
      { t: 0, v },
      { t: dura, v },
    ];
  }
  const lista = pontos(rampaExata(clipe), dura);
  return [...lista.filter(({ t }) => t < dura), { t: dura, v: velocidadeEm(lista, dura - 1e-9) }];
}

/** Both ramps as one. The points at the seam go where the speed runs on in a straight line. */
function semEmenda(antes: readonly Ponto[], depois: readonly Ponto[]): Ponto[] {
  const [a, fim, inicio, b] = [antes.at(-2), antes.at(-1), depois[0], depois[1]];
  if (!a || !fim || !inicio || !b) return [...antes, ...depois];
  const reta = a.v + ((b.v - a.v) * (fim.t - a.t)) / Math.max(1e-9, b.t - a.t);
  const some = [fim.v, inicio.v].every((v) => Math.abs(v - reta) < 1e-4);
  return some ? [...antes.slice(0, -1), ...depois.slice(1)] : [...antes, ...depois];
}
