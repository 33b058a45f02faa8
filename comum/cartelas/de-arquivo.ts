// What the captions of a file are to the film that they are brought to: its own, which somebody has mended in the file, or
// others, which may overlap, or count from another hour.

import type { LegendaLida } from '../api.ts';
import { palavrasDe, semPontuacao } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { comDitas } from './ditas.ts';
import { ehLegenda } from './dono.ts';
import { anotarEscrita } from './escritas.ts';
import { LEGIVEL } from './tempo.ts';
import { corrigirPalavras } from './texto.ts';

export type CorrecoesDoArquivo = {
  /** The cards whose text reads otherwise in the file, and that text. */
  textos: Map<Cartela, string>;
  /** What begins with no card. */
  soltas: LegendaLida[];
};

/** Seconds. Other programs put each cue where a frame begins. */
const MESMO_INICIO = 0.05;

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
 * a translation. Changes nothing yet.
 */
export function correcoesDoArquivo(
  cartelas: readonly Cartela[],
  lidas: readonly LegendaLida[],
): CorrecoesDoArquivo | null {
  const em = porSegundo(cartelas.filter(({ texto }) => texto.trim()));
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
  const textos = [...pares].map(([lida, cartela]): [Cartela, string] => {
    const { texto, linhas = [texto] } = lida;
    return [cartela, ehLegenda(cartela) ? texto : linhas.join('\n')];
  });
  return {
    textos: new Map(textos.filter(([cartela, texto]) => emPalavras(texto) !== emPalavras(cartela.texto))),
    soltas: lidas.filter((lida) => !pares.has(lida)),
  };
}

/** Those of a film are remembered there, for captions that are made anew. */
export function corrigirCartelas(
  { textos }: CorrecoesDoArquivo,
  filme?: Pick<Projeto, 'trilhas' | '_escritas'>,
): void {
  for (const [cartela, texto] of textos) {
    const ditas = corrigirPalavras(cartela, texto);
    const antes = { ...cartela };
    Object.assign(cartela, { texto, ...(ditas && comDitas(cartela, ditas)) });
    if (filme) anotarEscrita(filme, antes, cartela);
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

/** But for some words, which somebody may have mended. */
function quaseIguais(texto: string, outro: string): boolean {
  const [palavras, outras] = [texto, outro].map((um) => palavrasDe(um).map(semPontuacao));
  const comuns = palavras!.filter((palavra) => outras!.includes(palavra));
  return comuns.length > Math.max(palavras!.length, outras!.length) / 2;
}
