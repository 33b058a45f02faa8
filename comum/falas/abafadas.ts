// Who is heard where several sounds speak at once: a microphone also hears who speaks into another one, and a song has words, too.

import type { PalavraFalada } from '../api.ts';
import type { ClipeNaTrilha } from '../clipes.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, meioDe, porInicio, type Trecho, type Trilha } from '../projeto.ts';
import { acertosDosGravadores } from './gravadores.ts';
import { quemRepete } from './repetidas.ts';

/** A word where the film says it, as loud as it is there. */
export type Dita = Trecho & ClipeNaTrilha & { palavra: PalavraFalada; nivel: number };

/** Words of one track that follow one another. */
type Frase = Trecho & { lugar: number; nivel: number; ditas: Dita[] };

/** Seconds. A longer pause ends a phrase. */
const PAUSA_DE_FRASE = 0.6;
/** dB between two words that are said into the same microphone by different people. */
const OUTRA_VOZ = 8;
/** dB. A background is quieter than a voice by more than this, and doesn't silence words that the voice drops. */
const QUEDA = 10;
/** dB. Two microphones in one room hear each phrase about equally loud: then the first track's are taken throughout. */
const PREFERENCIA = 3;
/** Words on either side that tell how loud a voice is: single ones may be much quieter. */
const AO_REDOR = 2;
/** Seconds for which a background may be heard alone while a louder voice pauses, and before it begins or after it. */
const SO_O_FUNDO = { entre: 5, naPonta: 1.5 };

/**
 * Of what is said at the same time on two tracks, the louder: a song under a voice says nothing, and two microphones in
 * one room say each line once.
 */
export function semAbafadas(ditas: readonly Dita[]): Dita[] {
  const trilhas = [...new Set(ditas.map(({ trilha }) => trilha))];
  if (trilhas.length < 2) return [...ditas];
  const acertos = acertosDosGravadores(ditas);
  const acertadas = new Map(
    ditas.map((dita) => [{ ...dita, nivel: dita.nivel + (acertos.get(dita.trilha) ?? 0) }, dita]),
  );
  return maisFortes([...acertadas.keys()], trilhas).map((dita) => acertadas.get(dita)!);
}

function maisFortes(ditas: readonly Dita[], trilhas: readonly Trilha[]): Dita[] {
  const faladas = trilhas.map((trilha) => ditas.filter((dita) => dita.trilha === trilha).sort(porInicio));
  const forca = ({ nivel, lugar }: Frase): number => nivel + (lugar === 0 ? PREFERENCIA : 0);
  const em = porSegundo(ditas);
  const nasOutras = (dita: Dita): Dita[] =>
    em(dita.inicio, dita.fim).filter(
      (outra) => outra.trilha !== dita.trilha && (contem(dita, meioDe(outra)) || contem(outra, meioDe(dita))),
    );
  const vantagem = (dita: Dita): number => {
    const niveis = nasOutras(dita).map(({ nivel }) => nivel);
    return niveis.length ? dita.nivel - Math.max(...niveis) : 0;
  };
  const frases = faladas.flatMap((suas, lugar) => {
    const todas = emFrases(suas, lugar, suas.map(vantagem));
    return ouveOsOutros(suas, ditas) ? todas : todas.map(comQuedas);
  });
  const ouvidas: Frase[] = [];
  for (const frase of frases.sort((a, b) => forca(b) - forca(a))) {
    const outras = ouvidas.filter((outra) => outra.lugar !== frase.lugar && emComum(outra, frase) >= 0);
    const livres = frase.ditas.filter((dita) => !outras.some((outra) => contem(outra, meioDe(dita))));
    if (livres.length > frase.ditas.length / 2) ouvidas.push({ ...frase, ditas: livres });
  }
  const restam = new Set(ouvidas.flatMap((frase) => frase.ditas));
  const vence = (dita: Dita): boolean => nasOutras(dita).some((outra) => !restam.has(outra));
  return faladas.flatMap((suas) => semFundo(suas, restam, vence));
}

/** `lugar` is that of their track, and `vantagens` tells by how many dB each word is louder than what another one says then. */
export function emFrases(ditas: readonly Dita[], lugar = 0, vantagens: readonly number[] = []): Frase[] {
  const frases: Frase[] = [];
  for (const [i, dita] of ditas.entries()) {
    const { inicio, fim } = dita;
    const frase = frases.at(-1);
    const seguem = frase && inicio - frase.fim <= PAUSA_DE_FRASE && !pausaNoArquivo(ditas[i - 1]!, dita);
    if (seguem && !mudaAVoz(ditas, i) && !mudaOMicrofone(vantagens.slice(i - 1, i + 1))) {
      frase.ditas.push(dita);
      frase.fim = Math.max(frase.fim, fim);
    } else frases.push({ inicio, fim, lugar, nivel: 0, ditas: [dita] });
  }
  return frases.map((frase) => ({ ...frase, nivel: nivelMediano(frase.ditas) }));
}

/** In a microphone that hears other people, too, what is quiet beside a loud question is the echo of their answer. */
function ouveOsOutros(suas: readonly Dita[], ditas: readonly Dita[]): boolean {
  const deOutros = ditas.filter(({ trilha }) => trilha !== suas[0]?.trilha);
  return quemRepete(deOutros)(suas.map(({ palavra, inicio }) => ({ texto: palavra.texto, inicio })));
}

/** What touches a louder phrase may be the same voice, which has dropped: only what is about as loud as that one silences it. */
function comQuedas(frase: Frase, i: number, todas: readonly Frase[]): Frase {
  const juntas = [todas[i - 1], todas[i + 1]].flatMap((outra) =>
    outra && emComum(outra, frase) >= -PAUSA_DE_FRASE ? outra.nivel - QUEDA : [],
  );
  return { ...frase, nivel: Math.max(frase.nivel, ...juntas) };
}

/** An answer may be a single word, and any voice drops a few of its own: the louder of the next words tells that it goes on. */
function mudaAVoz(ditas: readonly Dita[], i: number): boolean {
  const maior = (de: number, ate: number): number =>
    Math.max(...ditas.slice(Math.max(0, de), ate).map(({ nivel }) => nivel));
  return [1, AO_REDOR].every(
    (quantas) => Math.abs(maior(i - quantas, i) - maior(i, i + quantas)) >= OUTRA_VOZ,
  );
}

/** The end of a sentence may be as quiet as the echo of the next one: then the microphone that is louder tells who speaks. */
function mudaOMicrofone(vantagens: readonly number[]): boolean {
  return Math.min(...vantagens) < -PREFERENCIA && Math.max(...vantagens) > PREFERENCIA;
}

/** Where a pause was cut, the question before it and the answer behind it touch. */
function pausaNoArquivo(antes: Dita, depois: Dita): boolean {
  const doMesmo = antes.clipe.caminho === depois.clipe.caminho;
  return doMesmo && Math.abs(depois.palavra.de - antes.palavra.ate) > PAUSA_DE_FRASE;
}

function nivelMediano(ditas: readonly Dita[]): number {
  const niveis = ditas.map(({ nivel }) => nivel).sort((a, b) => a - b);
  return niveis[niveis.length >> 1]!;
}

/**
 * What a track says between words that nobody hears is background too, unless it is louder: a voice pauses over it. Where most
 * of it silences another track, no voice pauses: two microphones have recorded the line, and the film would lose it.
 */
function semFundo(
  ditas: readonly Dita[],
  ouvidas: ReadonlySet<Dita>,
  vence: (dita: Dita) => boolean,
): Dita[] {
  const emCorridas: Dita[][] = [];
  for (const [i, dita] of ditas.entries())
    if (i && ouvidas.has(dita) === ouvidas.has(ditas[i - 1]!)) emCorridas.at(-1)!.push(dita);
    else emCorridas.push([dita]);
  return emCorridas.flatMap((corrida, i) => {
    if (!ouvidas.has(corrida[0]!)) return [];
    const [antes, depois] = [emCorridas[i - 1], emCorridas[i + 1]];
    const abafadas = [...(antes?.slice(-AO_REDOR) ?? []), ...(depois?.slice(0, AO_REDOR) ?? [])];
    const dura = (depois?.[0] ?? corrida.at(-1)!).inicio - (antes?.at(-1)?.fim ?? corrida[0]!.inicio);
    const cabe = dura <= (antes && depois ? SO_O_FUNDO.entre : SO_O_FUNDO.naPonta);
    const fundo = abafadas.length && cabe && nivelMediano(corrida) < nivelMediano(abafadas) + OUTRA_VOZ;
    return fundo && corrida.filter(vence).length <= corrida.length / 2 ? [] : corrida;
  });
}

const contem = ({ inicio, fim }: Trecho, t: number): boolean => inicio < t && t < fim;
