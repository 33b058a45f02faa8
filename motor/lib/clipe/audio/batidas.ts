// Finds the beats of a song and their tempo, so that cuts can fall on the beat. Each attack makes the sound rise: of all
// rows of rises at about the song's distance from beat to beat, the strongest one holds the beats. The arithmetic of an
// hour takes one or two seconds, so each long loop stops now and then for other requests.

import { setImmediate } from 'node:timers/promises';
import type { ResultadoDeBatidas } from '../../../../comum/api.ts';
import { arredondar, mediana } from '../../../../comum/numeros.ts';
import { amostrasDe } from '../../programas/som.ts';
import { medirPulso } from './andamento.ts';

export type OpcoesDeBatidas = {
  /**
   * The greater, the fewer marks. An attack must rise above the mean around it times this number less 1, and that of a
   * half beat also above a part of its neighbours that grows with this number.
   */
  sensibilidade?: number | undefined;
  /** Seconds between two marks. */
  minimoEntre?: number;
  signal?: AbortSignal | undefined;
};

/** Songs measure 0.5 and more, nearly all spoken sentences less than 0.3, minutes of speech and noise about 0.1. */
export const PERIODICIDADE_MINIMA = 0.3;

type Exigencia = { periodicidade: number; mudanca: number };

/** The level of mains hum in a quiet room changes by 1 %, that of nearly all songs by 3 and more. */
const DO_SOM: Exigencia = { periodicidade: PERIODICIDADE_MINIMA, mudanca: 0.025 };
/**
 * The bass of a few spoken words measures up to 0.4 by chance. With hum under somebody who talks, its level changes by up to
 * 13 %, with a bass drum by 20 and more.
 */
const DO_GRAVE: Exigencia = { periodicidade: 0.4, mudanca: 0.15 };

/** Samples a second: below 4 kHz there is enough of every attack. */
const TAXA = 8000;
const PASSO = 64;
/** Steps of a frame, which lasts 32 ms. */
const PASSOS = 4;
const QUADROS_POR_SEGUNDO = TAXA / PASSO;
/** Frames that are worked on before other requests get their turn: some 16 s of sound. */
const QUADROS_POR_VEZ = 2048;

export async function batidas(arquivo: string, opcoes: OpcoesDeBatidas = {}): Promise<ResultadoDeBatidas> {
  const amostras = await amostrasDe(arquivo, { taxa: TAXA, signal: opcoes.signal });
  const resultado = await acharBatidas(amostras, DO_SOM, opcoes);
  if (resultado.motivo === undefined) return resultado;
  // Somebody who talks over the music hides its beats, but has little voice where the bass drum lies.
  await deixarOGrave(amostras);
  const doGrave = await acharBatidas(amostras, DO_GRAVE, opcoes);
  return doGrave.motivo === undefined ? doGrave : resultado;
}

async function acharBatidas(
  amostras: Int16Array,
  exigencia: Exigencia,
  opcoes: OpcoesDeBatidas,
): Promise<ResultadoDeBatidas> {
  const { subidas, niveis } = await ouvir(amostras);
  if (subidas.length < 16)
    return { batidas: [], bpm: null, motivo: 'áudio curto demais para medir andamento' };
  const medias = await mediasAoRedor(subidas);
  const pulso = await medirPulso({
    subidas,
    medias,
    niveis,
    taxa: QUADROS_POR_SEGUNDO,
    mudancaMinima: exigencia.mudanca,
  });
  if (pulso === null)
    return { batidas: [], bpm: null, motivo: 'sem grave marcado (áudio silencioso ou contínuo)' };
  const periodicidade = arredondar(pulso.periodicidade, 2);
  if (pulso.periodicidade < exigencia.periodicidade) {
    const motivo =
      `sem pulso regular (periodicidade ${pulso.periodicidade.toFixed(2)} < ${exigencia.periodicidade}): ` +
      'fala, ruído ou ambiente não têm batida — não inventei um andamento';
    return { batidas: [], bpm: null, periodicidade, motivo };
  }
  const fileira = await melhorFileira(subidas, pulso.periodos);
  const temBatidas = (quadro: number): boolean => doTrecho(pulso.comBatidas, quadro, subidas.length);
  return { ...(await marcar(amostras, subidas, medias, fileira, temBatidas, opcoes)), periodicidade };
}

/** What holds for the stretch of a frame: the values are those of stretches of equal length. */
function doTrecho<T>(valores: readonly T[], quadro: number, quadros: number): T {
  return valores[Math.floor((quadro * valores.length) / quadros)]!;
}

/** Of a low-pass filter at 160 Hz, below which lies the bass drum. */
const GRAVE = 1 - Math.exp((-2 * Math.PI * 160) / TAXA);

async function deixarOGrave(amostras: Int16Array): Promise<void> {
  // A sound that is filtered only once or twice keeps too much of the voice.
  const filtradas = new Float64Array(4);
  for (let i = 0; i < amostras.length; i++) {
    if (i % (QUADROS_POR_VEZ * PASSO) === 0) await setImmediate();
    let amostra = amostras[i]!;
    for (let vez = 0; vez < 4; vez++) amostra = filtradas[vez]! += GRAVE * (amostra - filtradas[vez]!);
    amostras[i] = amostra;
  }
}

/**
 * The level of each frame, and by how much it rises. The bass counts apart from the rest: a chord that dies away would
 * hide the drum. The root gives quiet attacks some weight beside loud ones. Silence counts as the frame before the first.
 */
async function ouvir(amostras: Int16Array): Promise<{ subidas: Float64Array; niveis: Float64Array }> {
  const passos = Math.floor(amostras.length / PASSO);
  const subidas = new Float64Array(Math.max(0, passos - PASSOS + 1));
  const niveis = new Float64Array(subidas.length);
  const graves = new Float64Array(PASSOS);
  const agudos = new Float64Array(PASSOS);
  let [filtrada, grave, nivelGrave, nivelAgudo] = [0, 0, 0, 0];
  for (let passo = 0; passo < passos; passo++) {
    if (passo % QUADROS_POR_VEZ === 0) await setImmediate();
    let [somaGrave, somaAguda] = [0, 0];
    for (let i = passo * PASSO; i < (passo + 1) * PASSO; i++) {
      const amostra = amostras[i]!;
      filtrada += GRAVE * (amostra - filtrada);
      grave += GRAVE * (filtrada - grave);
      somaGrave += grave * grave;
      somaAguda += (amostra - grave) * (amostra - grave);
    }
    graves[passo % PASSOS] = somaGrave;
    agudos[passo % PASSOS] = somaAguda;
    if (passo < PASSOS - 1) continue;
    const [antesGrave, antesAgudo] = [nivelGrave, nivelAgudo];
    nivelGrave = nivelDe(graves);
    nivelAgudo = nivelDe(agudos);
    const subida = Math.max(0, nivelGrave - antesGrave) + Math.max(0, nivelAgudo - antesAgudo);
    subidas[passo - PASSOS + 1] = Math.sqrt(subida);
    niveis[passo - PASSOS + 1] = nivelGrave + nivelAgudo;
  }
  return { subidas, niveis };
}

function nivelDe(energias: Float64Array): number {
  return Math.sqrt(energias.reduce((soma, energia) => soma + energia, 0) / (PASSOS * PASSO)) / 32768;
}

/** Frames on each side among which an attack must stand out: about 0.64 s. */
const VIZINHANCA = 80;

async function mediasAoRedor(subidas: Float64Array): Promise<Float64Array> {
  const medias = new Float64Array(subidas.length);
  let [soma, de, ate] = [0, 0, 0];
  for (let k = 0; k < subidas.length; k++) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    while (ate < Math.min(subidas.length, k + VIZINHANCA)) soma += subidas[ate++]!;
    while (de < k - VIZINHANCA) soma -= subidas[de++]!;
    medias[k] = soma / (ate - de);
  }
  return medias;
}

/**
 * How strictly the row keeps to the period. Two beats that lie 2 % nearer or farther cost as much as 0.4 mean rises, 10 %
 * as much as 9: a band may drift, but one strong attack beside the beat doesn't move the row.
 */
const RIGIDEZ = 1000;

/** The frames of the row of beats whose rises are the strongest, at about these distances. */
async function melhorFileira(subidas: Float64Array, periodos: readonly number[]): Promise<number[]> {
  const media = subidas.reduce((soma, subida) => soma + subida, 0) / subidas.length;
  /** For each frame, what the best row that ends there is worth, and its beat before. */
  const somas = new Float64Array(subidas.length);
  const anteriores = new Int32Array(subidas.length).fill(-1);
  let periodo = 0;
  let custos: number[] = [];
  let menor = 0;
  for (let k = 0; k < subidas.length; k++) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    const esperado = doTrecho(periodos, k, subidas.length) * QUADROS_POR_SEGUNDO;
    if (esperado !== periodo) {
      periodo = esperado;
      // A quarter longer or a fifth shorter costs as much as 50 mean rises: hardly any attack is worth that.
      menor = Math.round(periodo / 1.25);
      const quantos = Math.round(periodo * 1.25) - menor + 1;
      custos = Array.from(
        { length: quantos },
        (_, i) => RIGIDEZ * media * Math.log((menor + i) / periodo) ** 2,
      );
    }
    let melhor = 0;
    for (let i = 0; i < custos.length && menor + i <= k; i++) {
      const soma = somas[k - menor - i]! - custos[i]!;
      if (soma <= melhor) continue;
      melhor = soma;
      anteriores[k] = k - menor - i;
    }
    somas[k] = melhor + subidas[k]!;
  }
  const fileira: number[] = [];
  const fim = subidas.length - 1;
  let k = maisForte(somas, fim, Math.round(periodo));
  for (; k >= 0; k = anteriores[k]!) fileira.push(k);
  return fileira.reverse();
}

/** The place of the greatest value among those around `k`. */
function maisForte(valores: Float64Array, k: number, ateOnde: number): number {
  let melhor = k;
  for (let i = Math.max(0, k - ateOnde); i <= Math.min(valores.length - 1, k + ateOnde); i++)
    if (valores[i]! > valores[melhor]!) melhor = i;
  return melhor;
}

/** Frames between a beat of the row and its attack: 24 ms. With more, dense songs have other attacks there. */
const FOLGA = 3;
/** The root of -68 dBFS: the noise after the end of a song has no attacks. */
const INAUDIVEL = 0.02;

const SENSIBILIDADE = 1.35;
/** By default, the attack of a half beat must be half as strong as its neighbours. */
const MEIA_BATIDA = 0.5 / SENSIBILIDADE;

type Ataque = {
  tempo: number;
  subida: number;
  /** Whether it rises out of what surrounds it. */
  marcado: boolean;
};

/** The attacks of the beats, and of the half beats that are at least half as strong as the beats beside them. */
async function marcar(
  amostras: Int16Array,
  subidas: Float64Array,
  medias: Float64Array,
  fileira: readonly number[],
  temBatidas: (quadro: number) => boolean,
  { sensibilidade = SENSIBILIDADE, minimoEntre = 0.22 }: OpcoesDeBatidas,
): Promise<Pick<ResultadoDeBatidas, 'batidas' | 'bpm'>> {
  const ataqueEm = (lugar: number): Ataque => {
    const quadro = maisForte(subidas, lugar, FOLGA);
    const subida = subidas[quadro]!;
    const marcado = subida > Math.max(INAUDIVEL, medias[quadro]! * (sensibilidade - 1));
    return { tempo: arredondar(inicioDoAtaque(amostras, quadro * PASSO) / TAXA, 3), subida, marcado };
  };
  const ataques: Ataque[] = [];
  /** How strong the attacks of the half beats are, as parts of their neighbours'. */
  const meias: number[] = [];
  const tempos: number[] = [];
  const aceitar = ({ tempo, marcado }: Ataque): void => {
    if (marcado && tempo - (tempos.at(-1) ?? Number.NEGATIVE_INFINITY) >= minimoEntre) tempos.push(tempo);
  };
  for (const [i, lugar] of fileira.entries()) {
    if (i % 256 === 0) await setImmediate();
    if (!temBatidas(lugar)) continue;
    const ataque = ataqueEm(lugar);
    const anterior = ataques.at(-1);
    if (anterior) {
      const meio = ataqueEm((lugar + fileira[i - 1]!) >> 1);
      const forca = (2 * meio.subida) / (anterior.subida + ataque.subida);
      if (forca >= MEIA_BATIDA * sensibilidade && ataque.tempo - meio.tempo >= minimoEntre) aceitar(meio);
      meias.push(forca);
    }
    aceitar(ataque);
    ataques.push(ataque);
  }
  // A loop may end with a half beat, behind which no other beat follows.
  const ultimo = fileira.at(-1)!;
  const depois = ultimo + ((ultimo - (fileira.at(-2) ?? ultimo)) >> 1);
  if (depois < subidas.length && temBatidas(ultimo)) {
    const meio = ataqueEm(depois);
    if (meio.subida >= MEIA_BATIDA * sensibilidade * ataques.at(-1)!.subida) aceitar(meio);
  }
  return { batidas: tempos, bpm: tempos.length > 4 ? andamento(ataques, meias) : null };
}

/** By the median time that eight beats take: players are now early, now late. */
function andamento(ataques: readonly Ataque[], meias: readonly number[]): number {
  const quantas = Math.min(8, ataques.length - 1);
  const duracoes = ataques.slice(quantas).map(({ tempo }, i) => tempo - ataques[i]!.tempo);
  const bpm = (60 * quantas) / mediana(duracoes);
  return Math.round(bpm * cliquesPorBatida(bpm, ataques, meias));
}

/** Of a metronome, the row may hold every second click, or a beat between two clicks: no accent tells which it is. */
function cliquesPorBatida(bpm: number, ataques: readonly Ataque[], meias: readonly number[]): number {
  const somas = [0, 0];
  for (const [i, { subida }] of ataques.entries()) somas[i % 2]! += subida;
  if (Math.min(...somas) < Math.max(...somas) / 10) return 0.5;
  // In songs, more than one half beat in ten is weaker. Metronomes end at 208.
  const iguais = meias.filter((forca) => forca >= 0.75).length;
  return iguais >= 0.9 * meias.length && bpm <= 104.5 ? 2 : 1;
}

/** As long as one wave of a bass drum: within it the level goes up and down. */
const ONDA = 128;

/** The sample of a frame at which the level rises most from the 16 ms before to the 16 ms after. */
function inicioDoAtaque(amostras: Int16Array, quadro: number): number {
  const nivel = (i: number): number => Math.abs(amostras[i] ?? 0);
  let salto = 0;
  for (let i = quadro; i < quadro + ONDA; i++) salto += nivel(i) - nivel(i - ONDA);
  let maior = salto;
  let inicio = quadro;
  for (let i = quadro; i < quadro + PASSOS * PASSO; i++) {
    salto += nivel(i + ONDA) - 2 * nivel(i) + nivel(i - ONDA);
    if (salto <= maior) continue;
    maior = salto;
    inicio = i + 1;
  }
  return inicio;
}
