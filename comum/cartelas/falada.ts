// Takes a card along whose words have times: each goes where it is said now, and the card with them.

import { segundoDoArquivo } from '../clipes.ts';
import { inteira, repartir } from '../legendas.ts';
import { arredondar, limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { contem, fimDoClipe, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import {
  comDitas,
  comDuracao,
  type DitaNoTempo,
  ditasNoTempo,
  marcasDe,
  queFicam,
  vezesDe,
} from './ditas.ts';
import { bordasDe, type Filme, type Momento, seguidos } from './filme.ts';
import { guardar } from './guardadas.ts';
import { foiRiscado, type Riscado } from './riscadas.ts';
import { mostrarEm, porTempos } from './tempo.ts';
import { textoSoCom } from './texto.ts';

/** A word as it stood on the timeline, and what became of the film at its middle. */
type Dita = DitaNoTempo & { agora: Momento | undefined };

/** An edge of the card, or words that are said in one go, where they stand now. */
type Ponto = Trecho & { agora: Momento; ditas: readonly Dita[] };

/** What a card says in one go, and from when to when of that it is shown. */
type Corrida = { pontos: readonly Ponto[]; visto: Trecho };

/** Seconds from the edge of a word's time at which it is asked whether it is still played. */
const BEIRA = 0.01;

/** Nothing when no word of it is left. Between clips that came apart, the card is divided. */
export function levarFalada(cartela: Cartela, filme: Filme, riscado: Riscado): Cartela[] {
  const ditas = ditasNoTempo(cartela).map((dita) => ({ ...dita, agora: filme.em(meioDe(dita), dita) }));
  const antes = { ...cartela };
  const corridas = corridasDe(cartela, { ditas, filme, riscado });
  guardarEscondidas(cartela, { ditas, corridas, filme });
  return corridas.map(({ pontos, visto }, i) => {
    const parte = i ? { ...antes } : cartela;
    porTempos(parte, visto);
    escrever(parte, ditas, pontos);
    return parte;
  });
}

/** What the card lost to a trim: words, or some of the time for which they stood there. */
function guardarEscondidas(
  cartela: Cartela,
  { ditas, corridas, filme }: { ditas: Dita[]; corridas: Corrida[]; filme: Filme },
): void {
  const ficam = new Set(corridas.flatMap(({ pontos }) => pontos.flatMap((ponto) => ponto.ditas)));
  const toda = { ...cartela };
  mostrarEm(toda, inteira(cartela));
  const em = vezesDe(toda).map((vez, i) => {
    const momentos = [vez.inicio + BEIRA, meioDe(ditas[i]!), vez.fim - BEIRA];
    const tocam = momentos.every((t) => ficaNoFilme(filme.em(t)));
    return tocam && ficam.has(ditas[i]!) ? [] : [...new Set(momentos.flatMap((t) => filme.aparados(t)))];
  });
  if (em.some(({ length }) => length)) guardar(toda, em);
}

/** A pause that was cut takes nothing from the words beside it. */
function ficaNoFilme(agora: Momento | undefined): boolean {
  return Boolean(agora?.toca || agora?.lugar?.cortado);
}

/** Where the film still says the card's words. */
function corridasDe(
  cartela: Cartela,
  { ditas, filme, riscado }: { ditas: Dita[]; filme: Filme; riscado: Riscado },
): Corrida[] {
  const toda = inteira(cartela);
  const riscada = (dita: Dita): boolean => foiRiscado(dita, dita.agora, riscado);
  const ficaram = queFicam(ditas, (dita) => ficaNoFilme(dita.agora) && !riscada(dita), riscada);
  const ficam = ditas.filter((_, i) => ficaram[i]);
  const [noInicio, noFim] = bordasDe(toda, filme).map((agora): Ponto[] =>
    agora ? [{ inicio: agora.t, fim: agora.t, agora, ditas: [] }] : [],
  );
  // Whoever has trimmed the card by hand sees only the words that stand in it.
  const vista = (dita: Dita): boolean => !cartela._aparada || contem(toda, meioDe(dita));
  return emCorridas([...noInicio!, ...emPontos(ficam, filme), ...noFim!]).flatMap((pontos) => {
    if (!pontos.some((ponto) => ponto.ditas.some(vista))) return [];
    const aVista = pontos.filter((ponto) => !ponto.ditas.length || ponto.ditas.some(vista));
    const [ultimo, fimDela] = [aVista.findLast((ponto) => ponto.ditas.length)!, aVista.at(-1)!];
    // Its end may lie over the next clip, and goes away from the words when that plays more before it.
    const espera = Math.max(0, toda.fim - ultimo.ditas.at(-1)!.fim);
    const { pedaco, lugar } = fimDela.agora;
    const foge = pedaco !== ultimo.agora.pedaco && lugar && pedaco!.entrada < lugar.antes.entrada;
    const fim = foge ? Math.min(fimDela.fim, ultimo.fim + espera) : fimDela.fim;
    return { pontos, visto: { inicio: aVista[0]!.inicio, fim } };
  });
}

/** What somebody typed into a pause that is cut shares the time of the word beside it. */
function emPontos(ditas: readonly Dita[], filme: Filme): Ponto[] {
  const emOrdem = ditas.toSorted(porInicio);
  const tocam = emOrdem.filter(({ agora }) => agora?.toca);
  const firmes = tocam.length ? tocam : emOrdem.filter(({ agora }) => agora).slice(0, 1);
  return firmes.map((firme, i) => {
    const [de, ate] = [i && emOrdem.indexOf(firme), emOrdem.indexOf(firmes[i + 1]!)];
    return {
      ...ondeSeDiz(firme, filme),
      agora: firme.agora!,
      ditas: emOrdem.slice(de, ate < 0 ? undefined : ate),
    };
  });
}

function ondeSeDiz(dita: Dita, filme: Filme): Trecho {
  const { toca, t, pedaco } = dita.agora!;
  if (toca || !pedaco) return { inicio: filme.em(dita.inicio, dita)!.t, fim: filme.em(dita.fim, dita)!.t };
  const dura = dita.fim - dita.inicio;
  const inicio = limitar(t, pedaco.inicio, Math.max(pedaco.inicio, fimDoClipe(pedaco) - dura));
  return { inicio, fim: inicio + dura };
}

function emCorridas(pontos: readonly Ponto[]): Ponto[][] {
  const corridas: Ponto[][] = [];
  for (const ponto of pontos) {
    const corrida = corridas.at(-1);
    if (corrida && seguidos(corrida.at(-1)!.agora, ponto.agora)) corrida.push(ponto);
    else corridas.push([ponto]);
  }
  return corridas;
}

/** Gives the card the text, the words and the second of the file that belong to these moments. */
function escrever(cartela: Cartela, ditas: readonly Dita[], pontos: readonly Ponto[]): void {
  const { inicio: comeca } = cartela;
  const tempos = new Map<Dita, PalavraCronometrada>();
  for (const { inicio, fim, ditas: suas } of pontos) {
    const textos = suas.map(({ texto }) => texto);
    for (const [i, { texto, de, ate }] of repartir(textos, inicio - comeca, fim - comeca).entries()) {
      tempos.set(suas[i]!, comDuracao({ texto, de, ate, ...marcasDe(suas[i]!) }));
    }
  }
  const ficam = ditas.map((dita) => tempos.has(dita));
  cartela.texto = textoSoCom(cartela.texto, ditas, ficam);
  const suas = ditas.flatMap((dita) => tempos.get(dita) ?? []);
  Object.assign(cartela, comDitas(cartela, suas));
  const pedaco = pontos.find((ponto) => ponto.ditas.length)?.agora.pedaco;
  if (pedaco && !tempoParado(pedaco)) cartela._ouvidaAos = arredondar(segundoDoArquivo(pedaco, comeca), 2);
}
