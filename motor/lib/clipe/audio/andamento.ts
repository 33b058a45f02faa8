// Where a file has beats, and how far apart they lie: the distance at which the rises of its sound resemble themselves.

import { setImmediate } from 'node:timers/promises';
import { limitar } from '../../../../comum/numeros.ts';

export type Pulso = {
  /** Seconds from beat to beat, for stretches of equal length that follow each other. */
  periodos: number[];
  /** Whether each of these stretches has beats: somebody may talk before the song, or applaud after it. */
  comBatidas: boolean[];
  /**
   * How much the rises resemble themselves some beats later, from 0 to 1: in the most regular stretch with beats, as a song
   * is quiet or talked over in others. Where none has beats, the mean of all.
   */
  periodicidade: number;
};

/** Seconds from beat to beat that are tried, from 220 to 40 beats a minute. Each is 1 % longer than the one before. */
const PERIODOS = Array.from({ length: 172 }, (_, i) => (60 / 220) * 1.01 ** i);
/** Likeness is measured up to four beats later. */
const ALCANCE = 4 * PERIODOS.at(-1)!;
/** Seconds that have one tempo. Bands speed up and slow down, and a file may hold several songs. */
const TRECHO = 12;
/** Between two stretches, half the tempo costs 0.35 of a likeness of 1: few songs change to it. */
const CUSTO_DE_MUDAR = 0.5;

/** Songs mostly have 0.3 and more in a stretch, speech, applause and noise below 0.2. */
const SEMELHANCA_DE_CANCAO = 0.2;
/** A quiet stretch of a song may resemble nothing, but not two or three that follow each other. */
const CUSTO_DE_PARAR = 0.15;

type Som = {
  /** By how much each frame rises. */
  subidas: Float64Array;
  /** Of the rises around each. */
  medias: Float64Array;
  niveis: Float64Array;
  /** Frames a second. */
  taxa: number;
  /** By which part the level of a song changes from one fifth of a second to the next. That of mains hum is steadier. */
  mudancaMinima: number;
};

/** Null where nothing rises. */
export async function medirPulso({
  subidas,
  medias,
  niveis,
  taxa,
  mudancaMinima,
}: Som): Promise<Pulso | null> {
  // In pairs, a player may be some 10 ms early or late, and there is a quarter of the work.
  const pares = new Float64Array(subidas.length >> 1);
  const quantos = Math.max(1, Math.round((2 * pares.length) / taxa / TRECHO));
  const trechos: Semelhancas[] = [];
  for (let i = 0, de = 0; i < quantos; i++) {
    await setImmediate();
    const ate = Math.floor(((i + 1) * pares.length) / quantos);
    for (let k = de; k < ate; k++)
      pares[k] = subidas[2 * k]! - medias[2 * k]! + subidas[2 * k + 1]! - medias[2 * k + 1]!;
    const { em, total } = semelhancas(pares, de, ate, taxa / 2);
    const mudanca = mudancaDeNivel(niveis.subarray(2 * de, 2 * ate), Math.round(taxa / 5));
    trechos.push({ em: mudanca > mudancaMinima ? em : () => 0, total });
    de = ate;
  }
  const total = trechos.reduce((soma, trecho) => soma + trecho.total, 0);
  if (!(total > 1e-9)) return null;
  const periodos = await melhoresPeriodos(trechos);
  const iguais = trechos.map((trecho, i) => {
    // The first seconds of a stretch are compared with the one before, which may be far louder.
    const inteira = Math.max(trecho.total, (trechos[i - 1]?.total ?? 0) / 4);
    return regularidade(trecho, periodos[i]!) / (inteira + 1e-6);
  });
  const comBatidas = trechosComBatidas(iguais);
  const media = iguais.reduce((soma, igual) => soma + igual, 0) / iguais.length;
  const periodicidade = Math.max(media, ...iguais.filter((_, i) => comBatidas[i]));
  return { periodos, comBatidas, periodicidade: limitar(periodicidade, 0, 1) };
}

/**
 * How much the level changes from so many frames to the next, as a part of it. Single frames of a steady hum seem to rise
 * at regular intervals, as they hold no whole number of its waves.
 */
function mudancaDeNivel(niveis: Float64Array, quadros: number): number {
  let [soma, mudancas, anterior] = [0, 0, 0];
  for (let k = 0; k + quadros <= niveis.length; k += quadros) {
    const nivel = niveis.subarray(k, k + quadros).reduce((total, um) => total + um, 0);
    if (k > 0) mudancas += Math.abs(nivel - anterior);
    soma += nivel;
    anterior = nivel;
  }
  return mudancas / soma;
}

type Semelhancas = {
  /** How much the stretch resembles the sound that lies so many seconds earlier. */
  em: (segundos: number) => number;
  /** What an exact repetition would give. */
  total: number;
};

function semelhancas(serie: Float64Array, de: number, ate: number, taxa: number): Semelhancas {
  const valores = new Float64Array(Math.ceil(ALCANCE * taxa) + 2);
  for (let distancia = 0; distancia < valores.length; distancia++) {
    let soma = 0;
    for (let k = Math.max(de, distancia); k < ate; k++) soma += serie[k]! * serie[k - distancia]!;
    valores[distancia] = soma;
  }
  const em = (segundos: number): number => {
    const antes = Math.floor(segundos * taxa);
    return valores[antes]! + (segundos * taxa - antes) * (valores[antes + 1]! - valores[antes]!);
  };
  // Most periods are no whole number of frames, so that even an exact repetition lies between two.
  return { em, total: em(0.5 / taxa) };
}

/** Syncopated songs repeat themselves after two and four beats rather than after one: the two best of these count. */
function regularidade({ em }: Semelhancas, periodo: number): number {
  const [melhor, segunda] = [em(periodo), em(2 * periodo), em(4 * periodo)].sort((a, b) => b - a);
  return (melhor! + segunda!) / 2;
}

/** The stretches that are more regular than speech, taken together, less what each change between the two kinds costs. */
function trechosComBatidas(regularidades: readonly number[]): boolean[] {
  type Escolha = { valor: number; trechos: boolean[] };
  const melhor = (fica: Escolha, muda: Escolha): Escolha =>
    fica.valor >= muda.valor - CUSTO_DE_PARAR ? fica : { ...muda, valor: muda.valor - CUSTO_DE_PARAR };
  /** The best choices up to here whose last stretch has no beats, and has beats. */
  let sem: Escolha = { valor: 0, trechos: [] };
  let com = sem;
  for (const igual of regularidades) {
    const [antesDeSem, antesDeCom] = [melhor(sem, com), melhor(com, sem)];
    sem = { valor: antesDeSem.valor, trechos: [...antesDeSem.trechos, false] };
    com = { valor: antesDeCom.valor + igual - SEMELHANCA_DE_CANCAO, trechos: [...antesDeCom.trechos, true] };
  }
  return (com.valor > sem.valor ? com : sem).trechos;
}

/**
 * How well a period fits a stretch. A song may also resemble itself three half beats later, but seldom half, twice and
 * four times as late. Of a tempo, its half and its double, people tap the one near 120.
 */
function nota({ em, total }: Semelhancas, periodo: number): number {
  const semelhanca = (em(periodo / 2) + em(periodo) + em(2 * periodo) + em(4 * periodo)) / 4;
  const oitavas = Math.log2(60 / periodo / 120);
  return (semelhanca / (total + 1e-6)) * Math.exp(-(oitavas ** 2) / 2);
}

/** One period for each stretch: those that fit best together, less what the changes between them cost. */
async function melhoresPeriodos(trechos: readonly Semelhancas[]): Promise<number[]> {
  const passo = CUSTO_DE_MUDAR * Math.log(1.01);
  const anteriores: number[][] = [];
  let somas = PERIODOS.map(() => 0);
  for (const trecho of trechos) {
    await setImmediate();
    const deOnde = PERIODOS.map((_, i) => {
      let melhor = i;
      for (let j = 0; j < somas.length; j++)
        if (somas[j]! - passo * Math.abs(i - j) > somas[melhor]! - passo * Math.abs(i - melhor)) melhor = j;
      return melhor;
    });
    somas = PERIODOS.map(
      (periodo, i) => nota(trecho, periodo) + somas[deOnde[i]!]! - passo * Math.abs(i - deOnde[i]!),
    );
    anteriores.push(deOnde);
  }
  let escolhido = somas.indexOf(Math.max(...somas));
  const periodos: number[] = [];
  for (const deOnde of anteriores.reverse()) {
    periodos.push(PERIODOS[escolhido]!);
    escolhido = deOnde[escolhido]!;
  }
  return periodos.reverse();
}
