// What a piece of a clip keeps of the whole: its stretch of the speed ramp, its keyframes, its fades.
// Splitting and trimming, by hand or by an agent, cut by these rules.

import { CAMPOS, chaves as lerChaves, PADRAO, valorEm } from './chaves.ts';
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
import { copiar, ehRegistro } from './registro.ts';
import { ativa, escreverPontos, pontos, tempoDeFonte, tempoDeSaida, velocidadeEm } from './velocidade.ts';

/** Answers the id of the new group that stands for an old one: the same one each time it is asked. */
export type Grupos = (antigo: unknown) => string;

/** The fields that tie a clip to its file; a trim keeps them as they were at the press. */
export type Janela = Pick<
  Clipe,
  'entrada' | 'saida' | 'velocidade' | 'envelopeVelocidade' | 'reverso' | '_duracaoArquivo'
>;

const QUASE_NADA = 1e-6;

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
  const [antes, depois] = tempoParado(clipe) ? metadesParadas(clipe, rel) : metadesDoArquivo(clipe, rel);

  Object.assign(segundo, depois, { inicio: t, fadeEntrada: 0, fadeAudioEntrada: 0 });
  if (grupos && clipe.grupo) segundo.grupo = grupos(clipe.grupo);
  else delete segundo.grupo;

  Object.assign(clipe, antes, { fadeSaida: 0, fadeAudioSaida: 0, transicao: 'corte' });
  delete clipe._crossfadeAuto;

  if (Array.isArray(clipe.chaves) && clipe.chaves.length) {
    // Keyframes past the clip's end stay with the second half: a trim can bring them back.
    segundo.chaves = chavesEntre(clipe.chaves, rel, Number.POSITIVE_INFINITY);
    clipe.chaves = chavesEntre(clipe.chaves, 0, rel);
  }
  return segundo;
}

/**
 * The clips that replace this one when only these stretches of its cut stay, end to end from its start. The
 * stretches come in the order of the file; a reversed clip plays the last one first. Each piece keeps the `id`.
 */
export function pedacosDoClipe(clipe: Clipe, trechos: readonly Trecho[]): Clipe[] {
  const emCena = clipe.reverso ? trechos.toReversed() : trechos;
  let cursor = clipe.inicio;
  return emCena.map((trecho, i) => {
    const { desde, campos } = trechoNoClipe(clipe, trecho);
    const pedaco: Clipe = { ...copiaDoClipe(clipe), ...campos, inicio: cursor, transicao: 'corte' };
    const duracao = duracaoNaTimeline(pedaco);
    cursor = arredondar(cursor + duracao, 3);
    pedaco.chaves = chavesEntre(clipe.chaves, desde, duracao);
    delete pedaco._crossfadeAuto;
    if (i > 0) {
      Object.assign(pedaco, { fadeEntrada: 0, fadeAudioEntrada: 0 });
      delete pedaco.grupo;
    }
    if (i < emCena.length - 1) Object.assign(pedaco, { fadeSaida: 0, fadeAudioSaida: 0 });
    return pedaco;
  });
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

/**
 * The speed fields of the piece from `entrada` to `saida` of the clip's file. A reversed clip is turned around
 * before its ramp applies, so its ramp counts back from the out point.
 */
export function rampaDoPedaco(
  clipe: Janela,
  entrada: number,
  saida: number | null,
): Pick<Clipe, 'velocidade' | 'envelopeVelocidade'> {
  const { envelopeVelocidade: rampa, velocidade } = clipe;
  const fim = fimNoArquivo(clipe);
  const envelopeVelocidade = clipe.reverso
    ? envelopeDoPedaco(rampa, 0, fim - (saida ?? fim), fim - entrada)
    : envelopeDoPedaco(rampa, clipe.entrada, entrada, saida);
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
  const texto = escreverPontos(pedaco);
  return ativa(texto) ? texto : '';
}

/**
 * Copies of the keyframes of a piece that begins `desde` timeline seconds into the clip and lasts `duracao`,
 * counted from its own start; null for none. Where keyframes fall before it, one at 0 holds the value there.
 */
export function chavesDoPedaco(
  chaves: readonly Chave[] | null,
  desde: number,
  duracao = Number.POSITIVE_INFINITY,
): Chave[] | null {
  const movidas = emOrdem(chaves).map((chave) => ({ ...chave, t: arredondar(chave.t - desde, 3) }));
  const anterior = movidas.findLast(({ t }) => t < 0);
  const dentro = movidas
    .filter(({ t }) => t >= 0 && t <= duracao + QUASE_NADA)
    .map((chave) => ({ ...chave, t: Math.abs(chave.t) }));
  const [primeira] = dentro;
  if (anterior && primeira?.t !== 0) dentro.unshift(chaveNoZero(anterior, primeira));
  return ouNenhuma(dentro);
}

/**
 * As `chavesDoPedaco`, for a piece that must go on moving as the clip did: where one of its edges falls between
 * two keyframes, a new one holds the view that the clip showed there.
 */
function chavesEntre(chaves: readonly Chave[] | null, desde: number, duracao: number): Chave[] | null {
  const lista = lerChaves(chaves);
  const [de, ate] = [arredondar(desde, 3), arredondar(desde + duracao, 3)];
  const dentro = lista.filter(({ t }) => t >= de && t <= ate);
  // A part of an eased segment runs straight: eased again, the movement would halt at every cut.
  const naBorda = (t: number): Chave => {
    const chave: Chave = { ...PADRAO, t, curva: 'linear' };
    for (const campo of CAMPOS) chave[campo] = arredondar(valorEm(lista, campo, t), 4);
    return chave;
  };
  if (lista.some(({ t }) => t < de) && dentro[0]?.t !== de) dentro.unshift(naBorda(de));
  const ultima = dentro.at(-1);
  if (lista.some(({ t }) => t > ate) && ultima?.t !== ate) {
    // The view at the edge is read first, while the segment still has its own easing.
    dentro.push(naBorda(ate));
    if (ultima) ultima.curva = 'linear';
  }
  return ouNenhuma(dentro.map((chave) => ({ ...chave, t: arredondar(chave.t - de, 3) })));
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
  const pedaco = (entrada: number, saida: number | null) => ({
    entrada,
    saida,
    ...rampaDoPedaco(clipe, entrada, saida),
  });
  const { entrada, saida, reverso } = clipe;
  const corte = tempoNoArquivoComReverso(clipe, rel);
  const [cedo, tarde] = [pedaco(entrada, corte), pedaco(corte, saida)];
  return reverso ? [tarde, cedo] : [cedo, tarde];
}

function grupoLivre(usados: ReadonlySet<unknown>): string {
  const sorteio = Math.floor(Math.random() * 36 ** 4);
  const id = `g${Date.now().toString(36)}${sorteio.toString(36).padStart(4, '0')}`;
  return usados.has(id) ? grupoLivre(usados) : id;
}

/** The normaliser leaves keyframes as they were written, so a list may hold anything. */
function emOrdem(chaves: readonly Chave[] | null): Chave[] {
  const lista: readonly Chave[] = Array.isArray(chaves) ? chaves : [];
  return lista
    .filter(ehRegistro)
    .map((chave) => ({ ...chave, t: numero(chave.t) }))
    .sort((a, b) => a.t - b.t);
}

function chaveNoZero(antes: Chave, depois: Chave | undefined): Chave {
  const chave = { ...antes, t: 0 };
  if (!depois) return chave;
  const fracao = -antes.t / (depois.t - antes.t);
  for (const campo of CAMPOS) {
    const de = numero(antes[campo], PADRAO[campo]);
    chave[campo] = de + (numero(depois[campo], PADRAO[campo]) - de) * fracao;
  }
  return chave;
}

function ouNenhuma(chaves: Chave[]): Chave[] | null {
  return chaves.length ? chaves : null;
}
