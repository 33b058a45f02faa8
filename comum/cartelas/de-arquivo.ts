// What the captions of a file are to the film that they are brought to: its own, which somebody has mended in the file, or
// others, which may overlap, or count from another hour.

import type { LegendaLida } from '../api.ts';
import { noMesmoLugar } from '../legendas.ts';
import { palavrasDe, semPontuacao } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { comDitas, emOutroInicio, palavrasNasCartelas } from './ditas.ts';
import { ehLegenda } from './dono.ts';
import { anotarEscrita, apagarCartela } from './escritas.ts';
import { LEGIVEL, mostrarEm } from './tempo.ts';
import { corrigirPalavras } from './texto.ts';

export type CorrecoesDoArquivo = {
  /** The cards whose text reads otherwise in the file, and that text. */
  textos: Map<Cartela, string>;
  /** The cards that go: each with the one above that now reads its words, or with none if somebody has deleted it. */
  saem: Map<Cartela, Cartela | undefined>;
  /** What begins with no card. */
  soltas: LegendaLida[];
};

/** Seconds. Other programs put each cue where a frame begins. */
const MESMO_INICIO = 0.05;

/** A file that lacks this share of its captions may be meant as a part of them. */
const UMA_PARTE = 1 / 4;

const HORA = 3600;

/**
 * By how many seconds captions that would begin behind the film's end come earlier if they belong to its start. Television
 * counts from a full hour. 0 where they begin while the film plays, or there is none.
 */
export function recuoAteOFilme(legendas: readonly Trecho[], filme: number): number {
  const primeira = legendas.reduce((menor, { inicio }) => Math.min(menor, inicio), Number.POSITIVE_INFINITY);
  if (!filme || primeira < filme) return 0;
  const horas = Math.floor(primeira / HORA) * HORA;
  return horas && primeira - horas < filme ? horas : primeira;
}

/**
 * A file of which most cues have the start and the words of a card was written from these cards. Null for any other, such as
 * a translation. Changes nothing yet. With `tinhaTodas`, all of these cards were written there: somebody has deleted the captions
 * that it lacks.
 */
export function correcoesDoArquivo(
  cartelas: readonly Cartela[],
  lidas: readonly LegendaLida[],
  { tinhaTodas = false } = {},
): CorrecoesDoArquivo | null {
  const escritas = cartelas.filter(({ texto }) => texto.trim());
  const pares = cartelasDeCada(lidas, escritas);
  if (!pares) return null;
  const { inteiras, soltas } = comOsRestos(pares, lidas);
  const mudadas = inteiras.filter(([lida, cartela]) => emPalavras(lida.texto) !== emPalavras(cartela.texto));
  const textos = mudadas.map(([lida, cartela]): [Cartela, string] => {
    const { texto, linhas = [texto] } = lida;
    return [cartela, ehLegenda(cartela) ? texto : linhas.join('\n')];
  });

  const comPar = new Set(pares.values());
  const legendas = escritas.filter(ehLegenda);
  const saem = new Map<Cartela, Cartela | undefined>();
  const faltam: Cartela[] = [];
  const mudouDeHora = ({ texto, ...tempos }: Cartela): boolean =>
    soltas.some((lida) => emComum(lida, tempos) > 0 || quaseIguais(lida.texto, texto));
  for (const legenda of legendas.filter((uma) => !comPar.has(uma))) {
    const [, junta] = mudadas.find(([lida, cartela]) => juntou(lida, cartela, legenda)) ?? [];
    if (junta) saem.set(legenda, junta);
    else if (!mudouDeHora(legenda)) faltam.push(legenda);
  }
  if (tinhaTodas && faltam.length < legendas.length * UMA_PARTE)
    for (const legenda of faltam) saem.set(legenda, undefined);
  return { textos: new Map(textos), saem, soltas };
}

/** The card that each cue was written from; null for a file that was not written from these cards. */
function cartelasDeCada(
  lidas: readonly LegendaLida[],
  cartelas: readonly Cartela[],
): Map<LegendaLida, Cartela> | null {
  const em = porSegundo(cartelas);
  const pares = new Map<LegendaLida, Cartela>();
  const tomadas = new Set<Cartela>();
  const parear = (serve: (cartela: Cartela, lida: LegendaLida) => boolean): void => {
    for (const lida of lidas.filter((uma) => !pares.has(uma))) {
      const par = em(lida.inicio, lida.inicio + MESMO_INICIO).find(
        (cartela) =>
          Math.abs(cartela.inicio - lida.inicio) <= MESMO_INICIO &&
          !tomadas.has(cartela) &&
          serve(cartela, lida),
      );
      if (!par) continue;
      pares.set(lida, par);
      tomadas.add(par);
    }
  };
  parear(({ texto }, lida) => quaseIguais(texto, lida.texto));
  if (pares.size <= lidas.length / 2) return null;
  // A title may begin together with a caption.
  parear(({ fim }, lida) => Math.abs(fim - lida.fim) <= MESMO_INICIO);
  parear(() => true);
  return pares;
}

/** A card still reads all its words where somebody has put the rest of them into cues of their own. */
function comOsRestos(
  pares: ReadonlyMap<LegendaLida, Cartela>,
  lidas: readonly LegendaLida[],
): { inteiras: [LegendaLida, Cartela][]; soltas: LegendaLida[] } {
  const semPar = lidas.filter((lida) => !pares.has(lida));
  const divididas = new Set<LegendaLida>();
  const inteiras = [...pares].map(([lida, cartela]): [LegendaLida, Cartela] => {
    const restos = semPar.filter((resto) => dividiu(lida, cartela, resto));
    if (!restos.length) return [lida, cartela];
    for (const resto of restos) divididas.add(resto);
    const { inicio, fim } = cartela;
    return [{ inicio, fim, texto: [lida, ...restos].map(({ texto }) => texto).join(' ') }, cartela];
  });
  return { inteiras, soltas: semPar.filter((lida) => !divididas.has(lida)) };
}

function dividiu(lida: LegendaLida, cartela: Cartela, resto: LegendaLida): boolean {
  return (
    resto.inicio > lida.inicio &&
    resto.fim < cartela.fim + MESMO_INICIO &&
    temQuaseTodas(cartela.texto, resto.texto) &&
    !temQuaseTodas(lida.texto, resto.texto)
  );
}

/** Whether this cue, which begins with a card, also reads another caption that stood behind that. */
function juntou(lida: LegendaLida, cartela: Cartela, outra: Cartela): boolean {
  return (
    outra.inicio > lida.inicio &&
    outra.fim < lida.fim + MESMO_INICIO &&
    noMesmoLugar(cartela, outra) &&
    temQuaseTodas(lida.texto, outra.texto)
  );
}

/** What is heard in the film is remembered there, for captions that are made anew. */
export function corrigirCartelas(
  { textos, saem }: CorrecoesDoArquivo,
  filme: Pick<Projeto, 'trilhas' | '_escritas'>,
): void {
  for (const cartela of saem.keys()) {
    const trilha = filme.trilhas.find((uma) => uma.textos.includes(cartela));
    if (trilha) apagarCartela(filme, trilha, cartela);
  }
  for (const [cartela, texto] of textos) {
    const antes = { ...cartela };
    const juntas = [...saem].flatMap(([outra, nela]) => (nela === cartela ? outra : [])).sort(porInicio);
    if (juntas.length) mostrarEm(cartela, { fim: juntas.at(-1)!.fim });
    const palavras = emOutroInicio(palavrasNasCartelas([cartela, ...juntas]), cartela.inicio);
    const ditas = corrigirPalavras({ ...cartela, palavras }, texto);
    Object.assign(cartela, { texto, ...(ditas && comDitas(cartela, ditas)) });
    anotarEscrita(filme, antes, cartela);
  }
}

/**
 * Each ends at the latest where the next begins: sites write captions that overlap, which would be drawn over each other.
 * Two that begin together, or nearly so, are the lines of one.
 */
export function emSeguida(lidas: readonly LegendaLida[]): LegendaLida[] {
  const juntas = new Map<LegendaLida, LegendaLida>();
  let anterior: LegendaLida | undefined;
  for (const lida of lidas.toSorted(porInicio)) {
    if (anterior && lida.inicio < Math.min(anterior.fim, anterior.inicio + LEGIVEL)) {
      anterior.texto += ` ${lida.texto}`;
      anterior.fim = Math.max(anterior.fim, lida.fim);
      continue;
    }
    if (anterior) anterior.fim = Math.min(anterior.fim, lida.inicio);
    const { texto, inicio, fim } = lida;
    anterior = { texto, inicio, fim };
    juntas.set(lida, anterior);
  }
  return lidas.flatMap((lida) => juntas.get(lida) ?? []);
}

const emPalavras = (texto: string): string => palavrasDe(texto).join(' ');

function quaseIguais(texto: string, outro: string): boolean {
  return temQuaseTodas(texto, outro) && temQuaseTodas(outro, texto);
}

/** Whether the text has the words of the other one, but for some, which somebody may have mended. */
function temQuaseTodas(texto: string, outro: string): boolean {
  const [palavras, outras] = [texto, outro].map((um) => palavrasDe(um).map(semPontuacao));
  return outras!.filter((palavra) => palavras!.includes(palavra)).length > outras!.length / 2;
}
