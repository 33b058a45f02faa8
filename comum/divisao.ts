// What a piece of a clip keeps of the whole: its stretch of the speed ramp, its keyframes, its fades, its ready move.
// Splitting and trimming, by hand or by an agent, cut by these rules.

import { andado } from './camera.ts';
import { ativa as animadas, chavesVistas, chaves as lerChaves, mesmosValores, valoresEm } from './chaves.ts';
import { fadesEntre } from './fades.ts';
import { arredondar, numero } from './numeros.ts';
import { tempoParado } from './projeto/duracao.ts';
import {
  duracaoBruta,
  duracaoNaTimeline,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  type Trecho,
  tempoNoArquivoComReverso,
} from './projeto/tempo.ts';
import type { Chave, Clipe, Projeto } from './projeto/tipos.ts';
import { copiar } from './registro.ts';
import {
  ativa,
  escreverExatos,
  escreverPontos,
  pontos,
  rampaExata,
  tempoDeFonte,
  tempoDeSaida,
  velocidadeEm,
} from './velocidade.ts';

/** Answers the id of the new group that stands for an old one: the same one each time it is asked. */
export type Grupos = (antigo: unknown) => string;

/** The fields that tie a clip to its file; a trim keeps them as they were at the press. */
export type Janela = Pick<
  Clipe,
  'entrada' | 'saida' | 'velocidade' | 'envelopeVelocidade' | 'reverso' | '_duracaoArquivo' | '_rampaCortada'
>;

/** The fields that say how fast a clip runs. */
type Velocidade = Pick<Clipe, 'velocidade' | 'envelopeVelocidade' | 'mostrarEnvVel'>;

/** The fields that move the picture of a clip. */
export type Movimento = Pick<Clipe, 'chaves' | 'movimento' | '_parteDoMovimento'>;

const QUASE_NADA = 1e-9;
/** Seconds that no clip lasts. */
const SEM_FIM = 1e6;

/** Whether a cut at timeline second `t` leaves enough on both sides. */
export function podeDividir(clipe: Clipe, t: number): boolean {
  return t > clipe.inicio + MENOR_TRECHO && t < fimDoClipe(clipe) - MENOR_TRECHO;
}

/**
 * Divides the clip at timeline second `t`: it becomes the first half, and the second is returned for the
 * caller to insert. Without `grupos` the second half is linked to nothing.
 */
export function dividirClipeEm(clipe: Clipe, t: number, grupos?: Grupos): Clipe {
  const rel = t - clipe.inicio;
  const segundo = copiaDoClipe(clipe);
  // By rounded speeds, each cut after the first would put the halves some milliseconds apart.
  const exato = { ...clipe, envelopeVelocidade: rampaExata(clipe) };
  const [antes, depois] = tempoParado(clipe) ? metadesParadas(clipe, rel) : metadesDoArquivo(exato, rel);
  const [fadesAntes, fadesDepois] = fadesDasMetades(exato, rel);

  gravar(segundo, { ...depois, ...fadesDepois, inicio: t });
  if (grupos && clipe.grupo) segundo.grupo = grupos(clipe.grupo);
  else delete segundo.grupo;

  gravar(clipe, { ...antes, ...fadesAntes, transicao: 'corte', _crossfadeAuto: undefined });

  // Keyframes outside of the clip stay with the nearer half: a trim can bring them back.
  gravar(segundo, movimentoEntre(exato, rel, Number.POSITIVE_INFINITY));
  gravar(clipe, movimentoEntre(exato, Number.NEGATIVE_INFINITY, rel));
  return segundo;
}

/**
 * The clips that replace this one when only these stretches of its cut stay, end to end from its start. The
 * stretches come in the order of the file; a reversed clip plays the last one first. Each piece keeps the `id`.
 */
export function pedacosDoClipe(clipe: Clipe, trechos: readonly Trecho[]): Clipe[] {
  const emCena = clipe.reverso ? trechos.toReversed() : trechos;
  let cursor = clipe.inicio;
  const pedacos = emCena.map((trecho, i) => {
    const { desde, campos } = trechoNoClipe(clipe, trecho);
    const pedaco: Clipe = { ...copiaDoClipe(clipe), ...campos, inicio: cursor, transicao: 'corte' };
    const duracao = duracaoNaTimeline(pedaco);
    cursor = arredondar(cursor + duracao, 3);
    gravar(pedaco, movimentoEntre(clipe, desde, desde + duracao));
    delete pedaco._crossfadeAuto;
    if (i > 0) delete pedaco.grupo;
    return pedaco;
  });
  // The fades stay at the outer edges, over as many pieces as they are long.
  const duracao = cursor - clipe.inicio;
  return pedacos.map((pedaco) => {
    const inicio = pedaco.inicio - clipe.inicio;
    const fades = fadesEntre(clipe, duracao, { inicio, fim: inicio + duracaoNaTimeline(pedaco) });
    return gravar(pedaco, fades);
  });
}

/** Changes the clip; what is undefined is removed from it. */
function gravar(clipe: Clipe, campos: Partial<Clipe>): Clipe {
  Object.assign(clipe, campos);
  for (const campo in campos) if (campos[campo] === undefined) delete clipe[campo];
  return clipe;
}

/** A copy that shares no nested record with the clip, and not the key by which the page finds it. */
export function copiaDoClipe<T extends { [campo: string]: unknown }>(clipe: T): T {
  const copia = copiar(clipe);
  delete copia._id;
  return copia;
}

/** For one operation: the copies of one old group share one new id, which nothing in the project has. */
export function novosGrupos({ trilhas }: Pick<Projeto, 'trilhas'>): Grupos {
  const usados = new Set(trilhas.flatMap(({ clipes }) => clipes.map(({ grupo }) => grupo)));
  const novos = new Map<unknown, string>();
  return (antigo) => {
    const id = novos.get(antigo) ?? grupoLivre(usados);
    novos.set(antigo, id);
    usados.add(id);
    return id;
  };
}

/**
 * Seconds of the file that the clip has played `rel` timeline seconds after its start. Before its start and
 * past its end, where a trim reaches, the ramp's first and last speed go on.
 */
export function percorrido(clipe: Janela, rel: number): number {
  if (!ativa(clipe.envelopeVelocidade)) return rel * (numero(clipe.velocidade) || 1);
  const lista = pontos(clipe.envelopeVelocidade);
  if (rel <= 0) return rel * lista[0]!.v;
  const ultimo = lista.at(-1)!;
  const alem = rel - tempoDeSaida(lista, ultimo.t);
  return alem > 0 ? ultimo.t + alem * ultimo.v : tempoDeFonte(lista, rel);
}

/** The inverse of `percorrido`: the timeline seconds in which the clip plays `fonte` seconds of its file. */
export function tempoDePercorrer(clipe: Janela, fonte: number): number {
  if (!ativa(clipe.envelopeVelocidade)) return fonte / (numero(clipe.velocidade) || 1);
  const lista = pontos(clipe.envelopeVelocidade, fonte);
  return fonte <= 0 ? fonte / lista[0]!.v : tempoDeSaida(lista, fonte);
}

/** Gives the clip another speed, and leaves each keyframe on the moment of the file on which it stood. */
export function mudarVelocidade(clipe: Clipe, campos: Partial<Velocidade>): void {
  const antes = { ...clipe };
  Object.assign(clipe, campos);
  if (tempoParado(clipe)) return;
  // A bar that is dragged comes here often: with the usual three decimals the keyframes would wander.
  for (const chave of clipe.chaves ?? [])
    chave.t = arredondar(tempoDePercorrer(clipe, percorrido(antes, chave.t)), 6);
}

/**
 * The speed fields of the piece from `entrada` to `saida` of the clip's file. A reversed clip is turned around
 * before its ramp applies, so its ramp counts back from the out point.
 */
export function rampaDoPedaco(
  clipe: Janela,
  entrada: number,
  saida: number | null,
  escrever = escreverPontos,
): Pick<Clipe, 'velocidade' | 'envelopeVelocidade'> {
  const { velocidade } = clipe;
  const rampa = rampaExata(clipe);
  const fim = fimNoArquivo(clipe);
  const envelopeVelocidade = clipe.reverso
    ? envelopeDoPedaco(rampa, 0, fim - (saida ?? fim), fim - entrada, escrever)
    : envelopeDoPedaco(rampa, clipe.entrada, entrada, saida, escrever);
  // A stretch at 1× is no ramp, and the constant speed that the ramp overruled would come back.
  return { envelopeVelocidade, velocidade: ativa(rampa) && !ativa(envelopeVelocidade) ? 1 : velocidade };
}

/**
 * The ramp between two moments of the file, counted from the first; without `novaSaida` it runs to the end.
 * A flat stretch stays a ramp, which holds its speed; only one at 1× is the empty text.
 */
export function envelopeDoPedaco(
  envelope: unknown,
  entradaAntiga: number,
  novaEntrada: number,
  novaSaida?: number | null,
  escrever = escreverPontos,
): string {
  if (!ativa(envelope)) return '';
  const lista = pontos(envelope);
  const de = numero(novaEntrada) - numero(entradaAntiga);
  const ate = (novaSaida ?? Number.POSITIVE_INFINITY) - numero(entradaAntiga);
  const pedaco = [
    { t: de, v: velocidadeEm(lista, de + QUASE_NADA) },
    ...lista.filter(({ t }) => t > de + QUASE_NADA && t < ate - QUASE_NADA),
    ...(Number.isFinite(ate) ? [{ t: ate, v: velocidadeEm(lista, ate - QUASE_NADA) }] : []),
  ].map(({ t, v }) => ({ t: t - de, v }));
  // One point alone would not count as a ramp.
  if (pedaco.length === 1) pedaco.push({ t: 1, v: pedaco[0]!.v });
  const texto = escrever(pedaco);
  return ativa(texto) ? texto : '';
}

/**
 * The keyframes counted from `desde` timeline seconds into the clip; those before that moment stay. One is written at the
 * new start, too, where that leaves the movement as it is: where the view rests, or moves evenly.
 */
export function chavesDesde(chaves: readonly Chave[] | null, desde: number): Chave[] | null {
  const lidas = lerChaves(chaves);
  const [unica, outra] = lidas;
  // The view of a clip that never moves has its keyframe at the start, wherever that is.
  if (unica && !outra && (unica.t === 0 || unica.t < desde)) return [{ ...unica, t: 0 }];
  // The one of an earlier trim goes, or each trim would leave one more.
  const suas = lidas.filter(
    (chave, i) => chave.t !== 0 || !mesmaChave(noComeco(lidas.toSpliced(i, 1)), chave),
  );
  const movidas = suas.map((chave) => ({ ...chave, t: arredondar(chave.t - desde, 3) }));
  const nova = noComeco(movidas);
  if (nova && movidas.every(({ t }) => t !== 0))
    movidas.splice(movidas.findLastIndex(({ t }) => t < 0) + 1, 0, nova);
  return movidas.length ? movidas : null;
}

/** The keyframe that changes nothing at the start of a clip whose movement began before it. */
function noComeco(lista: readonly Chave[]): Chave | undefined {
  const fora = lista.findLastIndex(({ t }) => t < 0);
  const [ultima, seguinte] = [lista[fora], lista[fora + 1]];
  if (!ultima) return undefined;
  const igual = !seguinte || mesmosValores(ultima, seguinte) || ultima.curva === 'linear';
  return igual ? { ...ultima, ...valoresEm(lista, 0), t: 0 } : undefined;
}

const mesmaChave = (a: Chave | undefined, b: Chave): boolean =>
  a !== undefined && a.curva === b.curva && mesmosValores(a, b);

/**
 * Speed and keyframes of the clip once its cut begins at another second of the file: what was slowed down or enlarged is
 * still the same moment of it.
 */
export function movimentoAparado(
  clipe: Clipe,
  { entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>,
): Partial<Clipe> {
  const perdido = clipe.reverso
    ? fimNoArquivo(clipe) - fimNoArquivo({ ...clipe, saida })
    : entrada - clipe.entrada;
  if (!perdido || tempoParado(clipe)) return {};
  const chaves = chavesDesde(clipe.chaves, tempoDePercorrer(clipe, perdido));
  return { ...rampaDoPedaco(clipe, entrada, saida), chaves };
}

/** What moves the piece between two moments of the clip as it moved there. `de` is below 0 for all before `ate`. */
export function movimentoEntre(clipe: Clipe, de: number, ate: number): Movimento {
  const vistas = chavesVistas(lerChaves(clipe.chaves), arredondar(de, 3), arredondar(ate, 3));
  // Where the keyframes rest at the plain view, the ready move that they overruled would come back.
  const soltaria = animadas(clipe.chaves) && !animadas(vistas);
  const movimento = soltaria ? 'nenhum' : clipe.movimento;
  const chaves = chavesDesde(vistas, Math.max(0, de));
  const parte = (t: number): number => andado(clipe, t / duracaoPorDividir(clipe));
  return {
    chaves: chaves && chavesVistas(chaves, 0, Number.POSITIVE_INFINITY),
    movimento,
    _parteDoMovimento: movimento === 'nenhum' ? undefined : { movimento, de: parte(de), ate: parte(ate) },
  };
}

/** How many timeline seconds into the clip a stretch of its file begins, and the fields that play only it. */
function trechoNoClipe(clipe: Clipe, { inicio, fim }: Trecho): { desde: number; campos: Partial<Clipe> } {
  const antes = clipe.reverso ? fimNoArquivo(clipe) - fim : inicio - clipe.entrada;
  // A still keeps its frame, and each stretch stands for its share of the time.
  const escala = tempoParado(clipe) / duracaoBruta(clipe);
  if (escala) return { desde: antes * escala, campos: { congelar: arredondar((fim - inicio) * escala, 3) } };
  return {
    desde: tempoDePercorrer(clipe, antes),
    campos: { entrada: inicio, saida: fim, ...rampaDoPedaco(clipe, inicio, fim) },
  };
}

type Metades = [antes: Partial<Clipe>, depois: Partial<Clipe>];

function metadesParadas(clipe: Clipe, rel: number): Metades {
  return [{ congelar: rel }, { congelar: tempoParado(clipe) - rel }];
}

function metadesDoArquivo(clipe: Clipe, rel: number): Metades {
  const pedaco = (entrada: number, saida: number | null) => {
    const rampa = rampaDoPedaco(clipe, entrada, saida);
    const { envelopeVelocidade: exata } = rampaDoPedaco(clipe, entrada, saida, escreverExatos);
    const _rampaCortada = exata ? { escrita: rampa.envelopeVelocidade, exata } : undefined;
    return { entrada, saida, ...rampa, _rampaCortada };
  };
  const { entrada, saida, reverso } = clipe;
  const corte = tempoNoArquivoComReverso(clipe, rel);
  const [cedo, tarde] = [pedaco(entrada, corte), pedaco(corte, saida)];
  return reverso ? [tarde, cedo] : [cedo, tarde];
}

/** Of a file that nobody has measured, the end is unknown: fades and a ready move go on with the second half. */
function duracaoPorDividir(clipe: Clipe): number {
  const temFim = clipe.saida !== null || numero(clipe._duracaoArquivo) > 0 || tempoParado(clipe) > 0;
  return temFim ? duracaoNaTimeline(clipe) : SEM_FIM;
}

function fadesDasMetades(clipe: Clipe, rel: number): Metades {
  const duracao = duracaoPorDividir(clipe);
  return [
    fadesEntre(clipe, duracao, { inicio: 0, fim: rel }),
    fadesEntre(clipe, duracao, { inicio: rel, fim: duracao }),
  ];
}

function grupoLivre(usados: ReadonlySet<unknown>): string {
  const sorteio = Math.floor(Math.random() * 36 ** 4);
  const id = `g${Date.now().toString(36)}${sorteio.toString(36).padStart(4, '0')}`;
  return usados.has(id) ? grupoLivre(usados) : id;
}
