// When each word is said. Whisper has two clocks, and both go wrong: its plain times carry words over a pause, and the
// moments of its attention pile up, or lie at the second one of two words that are the same. So neither is believed for
// good. Of all ways to lay the words out one after another, the one is taken that strays least from both clocks, from the
// time that the text takes to say, and from the sound: a word holds no silence, no voice lies between two words, and
// behind a comma or a full stop there is a pause.

import { arredondar } from '../../../../comum/numeros.ts';
import { acabaFrase, escritaSemBrancos } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { PASSO, RELEVO_DA_FALA } from './fala.ts';
import type { PalavraOuvida } from './palavras.ts';

/** What each step (`PASSO`) costs by which a word strays. */
const CUSTO = { relogio: 1, atencao: 5, atencaoRepetida: 2, silencio: 8, vozSolta: 4 };
/** Steps that count at most: a clock that is further off is wrong, however far. */
const TETO = { relogio: 50, atencao: 25 };
/** What all voice between two words costs at most: where it is long, it says something else, or is none. */
const TETO_DA_VOZ = 80;
/** What a word costs that lasts e times as long as its text takes, or as short. */
const CUSTO_DA_DURACAO = 80;
/** What a word costs that follows a comma or a full stop without a pause, and the steps of silence that make a pause. */
const SEM_PAUSA = { custo: 70, passos: 5 };
/** Seconds by which a word goes on when whisper's attention has left it. */
const ATRASO = 0.07;
/** Steps: within a sentence, whisper's attention seldom jumps as far. */
const VAO = 1.5 / PASSO;
/** How far around its clocks a word is looked for, in steps. */
const ALCANCE = 75;
/** "12.05.2024" and "1.250,00" have as many figures as a phone number, and are said without a pause. */
const DATA_OU_CENTAVOS = /^\P{N}*(?:\d\d?\.\d\d?\.\d{4}|\d+(?:[.,]\d{3})*[.,]\d\d)\P{N}*$/u;

/** What is known of a word, in steps from the file's beginning. */
type Pistas = {
  de: number;
  ate: number;
  atencao: number | null;
  custoDaAtencao: number;
  duracao: number;
  /** Does the word before end with a comma, a full stop or another mark? */
  aposSinal: boolean;
  /** See `ditoEmGrupos`. */
  emGrupos: boolean;
  /** Where it is looked for. */
  cedo: number;
  tarde: number;
};

/** The cheapest ways to lay out all words up to one, by the step at which this one ends. Their lists begin at `cedo`. */
type Caminhos = {
  cedo: number;
  custo: Float64Array;
  /** Where it begins then. */
  comeco: Int32Array;
  /** By the step at which it begins: where the word before it ends. */
  anterior: Int32Array;
};

export function situar(palavras: readonly PalavraOuvida[], voz: Uint8Array): PalavraCronometrada[] {
  const nenhuma = new Int32Array(1);
  const caminhos: Caminhos[] = [{ cedo: 0, custo: new Float64Array(1), comeco: nenhuma, anterior: nenhuma }];
  for (const pistas of pistasDe(palavras, voz)) caminhos.push(seguir(caminhos.at(-1)!, pistas, voz));
  const { cedo, custo } = caminhos.at(-1)!;
  let ate = cedo + custo.indexOf(custo.reduce((a, b) => Math.min(a, b)));
  const situadas: PalavraCronometrada[] = [];
  for (let i = palavras.length; i > 0; i--) {
    const { cedo, comeco, anterior } = caminhos[i]!;
    const de = comeco[ate - cedo]!;
    const { texto } = palavras[i - 1]!;
    situadas.push({ texto, de: arredondar(de * PASSO, 2), ate: arredondar(ate * PASSO, 2) });
    ate = anterior[de - cedo]!;
  }
  return situadas.reverse();
}

function pistasDe(palavras: readonly PalavraOuvida[], voz: Uint8Array): Pistas[] {
  const duracoes = palavras.map(({ texto }) => duracaoDe(texto) / PASSO);
  const instantes = palavras.map(({ atencao }) => {
    if (atencao === null) return Number.NaN;
    const fim = (atencao + ATRASO) / PASSO;
    // The attention stays on a word through the pause behind it.
    return Math.min(fim, voz.subarray(0, fim + 1).findLastIndex(Boolean) + 1 || fim);
  });
  const comSeguinte = instantes.map(
    (instante, i) => Math.abs((instantes[i + 1] ?? Number.NaN) - instante) < 2,
  );
  const atencoes = [...instantes];
  const temFala = (i: number): boolean => {
    const ate = Math.max(0, atencoes[i]!);
    return voz.subarray(Math.max(0, ate - duracoes[i]!), ate).some((relevo) => relevo >= RELEVO_DA_FALA);
  };
  // Whisper shares out all of the sound among the words. What sounds before a talk (a street, music, taps) falls to the first
  // ones, and their attention ends in it, seconds before they are said.
  const ficouAntes = (i: number): boolean =>
    atencoes[i + 1]! - atencoes[i]! >= VAO &&
    !acabaFrase(palavras[i]!.texto) &&
    !temFala(i) &&
    temFala(i + 1);
  // Such a word ends where the next one begins. So do all but the last one of words that share one moment.
  for (let i = palavras.length - 2; i >= 0; i--)
    if (comSeguinte[i] || ficouAntes(i)) atencoes[i] = atencoes[i + 1]! - duracoes[i + 1]!;
  let cedo = -1;
  return palavras.map((palavra, i) => {
    const aposSinal = /\p{Po}$/u.test(palavras[i - 1]?.texto ?? '');
    const [de, ate] = [palavra.de / PASSO, palavra.ate / PASSO];
    const atencao = Number.isNaN(atencoes[i]) ? null : atencoes[i]!;
    // Each has a step at least, also where a clock puts dozens on one moment.
    cedo = Math.max(cedo + 1, Math.floor(Math.min(de, atencao ?? de)) - ALCANCE);
    return {
      de,
      ate,
      atencao,
      cedo,
      aposSinal,
      duracao: duracoes[i]!,
      emGrupos: ditoEmGrupos(palavra.texto),
      custoDaAtencao: comSeguinte[i] || comSeguinte[i - 1] ? CUSTO.atencaoRepetida : CUSTO.atencao,
      tarde: Math.max(cedo + 1, Math.ceil(Math.max(ate, atencao ?? ate)) + ALCANCE),
    };
  });
}

/**
 * A phone number is one word with a pause behind each group of its figures. Whisper also writes it as a large number,
 * "345,670", which may hold pauses itself.
 */
function ditoEmGrupos(texto: string): boolean {
  if (/\p{N}\p{Pd}\p{N}/u.test(texto)) return true;
  const algarismos = texto.match(/\p{N}/gu) ?? [];
  return algarismos.length >= 6 && /\p{N}[.,]\p{N}/u.test(texto) && !DATA_OU_CENTAVOS.test(texto);
}

/** Seconds that it takes to say the text. */
function duracaoDe(texto: string): number {
  let segundos = 0.05;
  for (const letra of texto) {
    if (/[\p{N}%\p{Sc}]/u.test(letra)) segundos += 0.25;
    else if (escritaSemBrancos(letra)) segundos += 0.2;
    else if (/\p{L}/u.test(letra)) segundos += 0.065;
  }
  return segundos;
}

/** Lays out one word more. */
function seguir(antes: Caminhos, pistas: Pistas, voz: Uint8Array): Caminhos {
  const { cedo, tarde, duracao, atencao, aposSinal, emGrupos } = pistas;
  const custo = new Float64Array(tarde - cedo + 1).fill(Number.POSITIVE_INFINITY);
  const comeco = new Int32Array(custo.length);
  const anterior = new Int32Array(custo.length);
  const porDuracao = Float64Array.from(
    { length: Math.ceil(duracao * 4) },
    (_, passos) => CUSTO_DA_DURACAO * Math.log(passos / duracao) ** 2,
  );
  // Where nothing stands out, the sound tells nothing.
  const porSilencio = !emGrupos && voz.subarray(cedo, tarde).some(Boolean) ? CUSTO.silencio : 0;

  // Where the word before ends, and what all words up to it and the voice since then cost.
  let [fim, custoAqui] = [0, Number.POSITIVE_INFINITY];
  let [barato, menor] = [0, Number.POSITIVE_INFINITY];
  for (let de = antes.cedo; de < tarde; de++) {
    const custoAntes = antes.custo[de - antes.cedo] ?? Number.POSITIVE_INFINITY;
    if (voz[de - 1]) custoAqui += CUSTO.vozSolta;
    if (custoAntes <= custoAqui) [fim, custoAqui] = [de, custoAntes];
    if (custoAntes < menor) [barato, menor] = [de, custoAntes];
    if (menor + TETO_DA_VOZ < custoAqui) [fim, custoAqui] = [barato, menor + TETO_DA_VOZ];
    if (de < cedo) continue;
    anterior[de - cedo] = fim;
    const semPausa = aposSinal && voz.subarray(Math.max(0, de - SEM_PAUSA.passos), de).some(Boolean);
    let ateAqui = custoAqui + (semPausa ? SEM_PAUSA.custo : 0);
    const foraDoComeco = Math.abs(de - pistas.de);
    const ultimo = Math.min(tarde, de + porDuracao.length - 1);
    for (let ate = de + 1; ate <= ultimo; ate++) {
      if (!voz[ate - 1]) ateAqui += porSilencio;
      const fora = Math.min(foraDoComeco + Math.abs(ate - pistas.ate), TETO.relogio);
      const total = ateAqui + porDuracao[ate - de]! + CUSTO.relogio * fora;
      if (total < custo[ate - cedo]!) {
        custo[ate - cedo] = total;
        comeco[ate - cedo] = de;
      }
    }
  }
  for (let i = 0; atencao !== null && i < custo.length; i++)
    custo[i]! += pistas.custoDaAtencao * Math.min(Math.abs(cedo + i - atencao), TETO.atencao);
  return { cedo, custo, comeco, anterior };
}
