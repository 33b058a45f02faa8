// Which clips have recorded the same moments: a camera and the microphones beside it. Nobody tells the program, so it goes
// by where their files sound. A cut by sound or speech takes all of them, or voice and picture would come apart.

import { arredondar, limitar } from '../numeros.ts';
import { clipeSoa, trilhaSoa } from '../ouvidos.ts';
import { porSegundo } from '../por-segundo.ts';
import { tempoParado } from '../projeto/duracao.ts';
import {
  emAmbos,
  emComum,
  fimNoArquivo,
  MENOR_TRECHO,
  type Trecho,
  trechoDoClipe,
} from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { novosGrupos } from './dividir.ts';
import {
  segundoDoArquivo,
  trechoNaTimeline,
  trechoNoArquivo,
  trechosNoAparo,
  vaosEntre,
} from './momentos.ts';
import type { ClipeNaTrilha } from './vinculados.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** How pauses are measured to compare recordings, whatever they are cut by. */
export const PERFIL_DA_COMPARACAO = 'pausas';

/** The stretches of each measured file that carry sound, by its path. */
export type ComSom = ReadonlyMap<string, readonly Trecho[]>;

/** The share of a microphone's sound that the picture's file has, too, and how much of that file's pauses it may fill. */
const MESMO_SOM = { dentro: 0.8, nasPausas: 0.3 };
/** Seconds of pause, and of sound, by which two files can be compared: by less, any short effect would fit. */
const PROVA = 1;
/** Seconds by which two recordings may drift apart while both play. */
const DERIVA = 0.1;
/** Seconds. Others have spoken in what is longer; less is the end of a word, which each microphone hears for another while. */
const MENOR_FALA = 0.5;

/**
 * Answers for the film as it stands now. A microphone was recorded with a picture if the picture's file sounds where the
 * microphone does, and the microphone is silent where that file is. A narration speaks over the silence of its shots, and
 * a song has none. What was never measured was recorded with nothing.
 */
export function criarGravadosJuntos(filme: Filme, comSom: ComSom): (lugar: ClipeNaTrilha) => ClipeNaTrilha[] {
  const respostas = new Map<string, boolean>();
  const juntos = (imagem: ClipeNaTrilha, som: ClipeNaTrilha): boolean => {
    const atraso = atrasoEntre(imagem.clipe, som.clipe);
    if (atraso === undefined) return false;
    const pergunta = JSON.stringify([imagem.clipe.caminho, som.clipe.caminho, atraso.toFixed(2)]);
    const resposta = respostas.get(pergunta) ?? mesmoSom(imagem.clipe, som.clipe, { atraso, comSom });
    respostas.set(pergunta, resposta);
    return resposta;
  };
  const [aoLado, ehSom] = [criarAoLado(filme), criarEhSom(filme)];
  return (lugar) => {
    const outros = comSom.size > 1 ? aoLado(lugar) : [];
    const imagens = ehImagem(lugar) ? [lugar] : outros.filter((um) => ehImagem(um) && juntos(um, lugar));
    const sons = outros.filter((um) => ehSom(um) && imagens.some((imagem) => juntos(imagem, um)));
    // A second camera is known by the same microphones.
    const microfones = [lugar, ...sons].filter((um) => !ehImagem(um));
    const cameras = outros.filter((um) => ehImagem(um) && microfones.some((som) => juntos(um, som)));
    return outros.filter((um) => sons.includes(um) || cameras.includes(um));
  };
}

/**
 * The files that have to be measured next before the above can tell about these clips; none when it can. Pictures are
 * asked only where a sound pauses over them.
 */
export function porMedirAoLado(filme: Filme, lugares: readonly ClipeNaTrilha[], comSom: ComSom): string[] {
  const [aoLado, ehSom] = [criarAoLado(filme), criarEhSom(filme)];
  const arquivos = lugares.flatMap((lugar) => {
    const ali = [lugar, ...aoLado(lugar)];
    const imagens = ali.filter(ehImagem);
    const sons = ali.filter(
      (som) => ehSom(som) && imagens.some(({ clipe }) => !mesmoArquivo(clipe, som.clipe)),
    );
    const novos = sons.filter(({ clipe }) => !comSom.has(clipe.caminho));
    const pausam = sons.some(({ clipe }) => temPausas(comSom.get(clipe.caminho)));
    return novos.length || !pausam ? novos : imagens.filter(({ clipe }) => !comSom.has(clipe.caminho));
  });
  return [...new Set(arquivos.map(({ clipe }) => clipe.caminho))];
}

/** Where these are heard while the clip plays, in seconds of the clip's file. */
export function somDosOutros(clipe: Clipe, outros: readonly ClipeNaTrilha[], comSom: ComSom): Trecho[] {
  const [daqui, dura] = [trechoDoClipe(clipe), fimNoArquivo(clipe)];
  const trechos = outros
    .flatMap(({ clipe: um }) =>
      trechosNoAparo(um, comSom.get(um.caminho) ?? []).map((trecho) => trechoNaTimeline(um, trecho)),
    )
    .filter((trecho) => emComum(trecho, daqui) > 0)
    .map((trecho) => trechoNoArquivo(clipe, trecho))
    .map(({ inicio, fim }) => ({ inicio, fim: Math.min(fim, dura) }));
  return unidos(trechos);
}

/** What of their sound is none of these words, which this file has, too. */
export function falaDosOutros(
  som: readonly Trecho[],
  palavras: readonly { de: number; ate: number }[],
): Trecho[] {
  if (!som.length) return [];
  const ditas = palavras.map(({ de, ate }) => ({ inicio: de, fim: ate }));
  return emAmbasAsListas(som, vaosEntre(ditas, 0, Number.POSITIVE_INFINITY)).filter(
    ({ inicio, fim }) => fim - inicio >= MENOR_FALA,
  );
}

/** How a short that plays `de` to `ate` of a film's file sounds as the film does there. */
export type SomDoCorte = {
  /** Whether the film has other microphones in the place of the file's own sound. */
  mudo: boolean;
  /** The same moments, by each microphone that was recorded with the file. */
  microfones: Pick<Clipe, 'caminho' | 'inicio' | 'entrada' | 'saida' | 'volume' | 'audio'>[];
};

export function criarSomDoCorte(
  filme: Filme,
  caminho: string,
  comSom: ComSom,
): (corte: { de: number; ate: number }) => SomDoCorte {
  const microfones = microfonesDe(filme, caminho, comSom);
  const doArquivo = lugaresDe(filme, caminho);
  const soa = criarSoa(filme);
  return ({ de, ate }) => ({
    mudo: microfones.size > 0 && !doArquivo.some(soa),
    microfones: [...microfones.values()].flatMap(({ clipe, atraso }) => {
      const entrada = Math.max(0, de - atraso);
      const saida = Math.min(ate - atraso, fimDoArquivo(clipe, comSom));
      const { volume, audio } = clipe;
      const [inicio, ...corte] = [entrada + atraso - de, entrada, saida].map((t) => arredondar(t, 3));
      return saida - entrada < MENOR_TRECHO
        ? []
        : { caminho: clipe.caminho, inicio: inicio!, entrada: corte[0]!, saida: corte[1]!, volume, audio };
    }),
  });
}

/**
 * The microphones by which the film is heard where it shows this file, by their own files: a clip of each, and by how many seconds
 * the picture's file is ahead of it.
 */
export type Microfones = ReadonlyMap<string, { clipe: Clipe; atraso: number }>;

export function microfonesDe(filme: Filme, caminho: string, comSom: ComSom): Microfones {
  const gravadosCom = criarGravadosJuntos(filme, comSom);
  const soa = criarSoa(filme);
  // A cut talk is many clips, beside as many of each microphone.
  const microfones = new Map<string, { clipe: Clipe; atraso: number }>();
  for (const lugar of lugaresDe(filme, caminho).filter(ehImagem))
    for (const { clipe } of gravadosCom(lugar).filter((um) => um.trilha.tipo === 'audio' && soa(um)))
      microfones.set(clipe.caminho, { clipe, atraso: atrasoEntre(lugar.clipe, clipe)! });
  return microfones;
}

/** As one list in order, in which none overlaps another. */
export function unidos(trechos: readonly Trecho[]): Trecho[] {
  const juntos: Trecho[] = [];
  for (const { inicio, fim } of trechos.toSorted((a, b) => a.inicio - b.inicio)) {
    const ultimo = juntos.at(-1);
    if (ultimo && inicio - ultimo.fim < MENOR_TRECHO) ultimo.fim = Math.max(ultimo.fim, fim);
    else juntos.push({ inicio, fim });
  }
  return juntos;
}

/**
 * What is linked to a clip is cut at the same moments, and goes where it goes. What runs on under several of these clips
 * belongs to none of them.
 */
export function ligarGravadosJuntos(filme: Filme, lugares: readonly ClipeNaTrilha[], comSom: ComSom): void {
  const juntos = lugares.map(criarGravadosJuntos(filme, comSom));
  const vezes = new Map<Clipe, number>();
  for (const { clipe } of juntos.flat()) vezes.set(clipe, (vezes.get(clipe) ?? 0) + 1);
  const grupos = novosGrupos(filme);
  for (const [i, { clipe }] of lugares.entries())
    for (const um of juntos[i]!) {
      if (vezes.get(um.clipe) !== 1) continue;
      clipe.grupo ||= grupos(clipe);
      um.clipe.grupo = clipe.grupo;
    }
}

const ehImagem = ({ trilha }: ClipeNaTrilha): boolean => trilha.tipo === 'video';
const mesmoArquivo = (um: Clipe, outro: Clipe): boolean => um.caminho === outro.caminho;

function lugaresDe({ trilhas }: Filme, caminho: string): ClipeNaTrilha[] {
  return trilhas.flatMap((trilha) =>
    trilha.clipes.filter((clipe) => clipe.caminho === caminho).map((clipe) => ({ trilha, clipe })),
  );
}

function criarSoa({ trilhas }: Filme): (lugar: ClipeNaTrilha) => boolean {
  return ({ trilha, clipe }) => clipeSoa(clipe) && trilhaSoa(trilha, trilhas);
}

/** A film is a microphone, too, as long as it is heard. */
function criarEhSom({ trilhas }: Filme): (lugar: ClipeNaTrilha) => boolean {
  return ({ trilha, clipe }) => trilha.tipo === 'audio' || (clipeSoa(clipe) && trilhaSoa(trilha, trilhas));
}

/** Finds what other files play meanwhile, on tracks that may be cut. */
function criarAoLado({ trilhas }: Filme): (lugar: ClipeNaTrilha) => ClipeNaTrilha[] {
  const entre = porSegundo(
    trilhas
      .filter(({ tipo, trancada }) => tipo !== 'texto' && !trancada)
      .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe, ...trechoDoClipe(clipe) })))
      .filter(({ clipe }) => clipe._canais !== 0 && !clipe._simplesMusica && !tempoParado(clipe)),
  );
  return ({ trilha, clipe }) => {
    const daqui = trechoDoClipe(clipe);
    return entre(daqui.inicio, daqui.fim).filter(
      (um) => um.trilha !== trilha && !mesmoArquivo(um.clipe, clipe) && emComum(um, daqui) > MENOR_TRECHO,
    );
  };
}

/** Seconds by which the first file is ahead of the second. Undefined where they don't run side by side. */
function atrasoEntre(um: Clipe, outro: Clipe): number | undefined {
  const [a, b] = [trechoDoClipe(um), trechoDoClipe(outro)];
  const atraso = (t: number): number => segundoDoArquivo(um, t) - segundoDoArquivo(outro, t);
  const [noComeco, noFim] = [atraso(Math.max(a.inicio, b.inicio)), atraso(Math.min(a.fim, b.fim))];
  return Math.abs(noFim - noComeco) < DERIVA ? noComeco : undefined;
}

/** Compares all that both files hold: a cut piece says too little. */
function mesmoSom(
  imagem: Clipe,
  som: Clipe,
  { atraso, comSom }: { atraso: number; comSom: ComSom },
): boolean {
  const [daImagem, doSom] = [comSom.get(imagem.caminho), comSom.get(som.caminho)];
  if (!daImagem || !doSom) return false;
  const de = Math.max(0, atraso);
  const ate = Math.min(fimDoArquivo(imagem, comSom), fimDoArquivo(som, comSom) + atraso);
  const pausas = vaosEntre(daImagem, de, ate);
  const soa = doSom
    .map(({ inicio, fim }) => ({
      inicio: limitar(inicio + atraso, de, ate),
      fim: limitar(fim + atraso, de, ate),
    }))
    .filter(({ inicio, fim }) => fim > inicio);
  const [total, silencio, fora] = [segundos(soa), segundos(pausas), segundos(emAmbasAsListas(soa, pausas))];
  return (
    Math.min(total, silencio) >= PROVA &&
    fora < MESMO_SOM.nasPausas * silencio &&
    total - fora > MESMO_SOM.dentro * total
  );
}

/** Of a file that nobody has measured, as far as it is known to sound. */
function fimDoArquivo(clipe: Clipe, comSom: ComSom): number {
  return clipe._duracaoArquivo || Math.max(fimNoArquivo(clipe), comSom.get(clipe.caminho)?.at(-1)?.fim ?? 0);
}

function temPausas(trechos: readonly Trecho[] | undefined): boolean {
  const [primeiro, ultimo] = [trechos?.[0], trechos?.at(-1)];
  return Boolean(trechos && primeiro && ultimo && ultimo.fim - primeiro.inicio - segundos(trechos) >= PROVA);
}

function segundos(trechos: readonly Trecho[]): number {
  return trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
}

/** Both are in order: an hour's talk has thousands. */
export function emAmbasAsListas(uns: readonly Trecho[], outros: readonly Trecho[]): Trecho[] {
  const comuns: Trecho[] = [];
  for (let i = 0, j = 0; i < uns.length && j < outros.length; ) {
    const [um, outro] = [uns[i]!, outros[j]!];
    if (emComum(um, outro) > 0) comuns.push(emAmbos(um, outro));
    if (um.fim < outro.fim) i++;
    else j++;
  }
  return comuns;
}
