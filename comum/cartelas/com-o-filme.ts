// Keeps text cards on their words when the clips under them move, are trimmed or change their speed.

import { percorrido, tempoDePercorrer } from '../divisao.ts';
import { arredondar, limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, TOLERANCIA, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { trechoNaTimeline } from '../trechos.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import { palavrasNoFilme, porTempos, seCobrem } from './no-tempo.ts';
import { clipesSobrepostos, revezar } from './revezar.ts';
import { legendaSemFala } from './sem-fala.ts';
import { textoSoCom } from './texto.ts';

/** What each clip that was cut became, with the moments at which the pieces were played before. */
export type Partes = ReadonlyMap<Clipe, ReadonlyMap<Clipe, number>>;

/** A clip as it was in `antes`. A piece also has the span beside it that was cut out. */
type Lugar = Trecho & { clipe: Clipe; antes: Clipe };

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;
/** A word or card of which less than this share remains was cut out: no clip plays so much faster. */
const QUASE_NADA = 0.02;

/**
 * Call it before the clips change, and the function that it returns afterwards. Each card goes along with the film
 * whose words it shows, and captions lose the words that nobody says any more. Cards that followed one another still
 * do where their clips have come to overlap, unless `revezam` is false. `falada` is a sound track that is being edited.
 */
export function acompanharFilme(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { falada, revezam = true }: { falada?: Trilha; revezam?: boolean } = {},
): (partes?: Partes) => void {
  const donoDe = criarDonoDeCartela({ trilhas }, falada);
  const antigos = new Map(trilhas.map((trilha) => [trilha, lugaresDe(trilha)]));
  const deTexto = trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const postas = deTexto
    .flatMap(({ textos }) => textos)
    .map((cartela) => ({ cartela, dono: donoDe(cartela)?.trilha, inicio: cartela.inicio, fim: cartela.fim }));

  return (partes = new Map()) => {
    const filmes = new Map(
      [...antigos].map(([trilha, lugares]) => {
        const filme = lugares.flatMap((lugar) => emPartes(lugar, partes.get(lugar.clipe)));
        const desde = filme.find(mudou)?.inicio ?? Number.POSITIVE_INFINITY;
        return [trilha, { filme, desde, calados: aparados(filme) }];
      }),
    );
    const sairam = new Set<Cartela>();
    const sobre = new Map<Clipe | undefined, Cartela[]>();
    for (const { cartela, dono } of postas) {
      const lugares = dono && filmes.get(dono);
      if (!lugares) continue;
      const clipe = lugarEm(lugares.filme, pertoDoInicio(cartela))?.clipe;
      const suas = sobre.get(clipe) ?? [];
      sobre.set(clipe, suas);
      suas.push(cartela);
      if (cartela.fim <= lugares.desde) continue;
      const fica = (calado: Trecho): boolean => legendaSemFala(cartela, calado) !== null;
      const dita = !ehLegenda(cartela) || lugares.calados.every(fica);
      if (!dita || !levar(cartela, lugares.filme)) sairam.add(cartela);
    }
    for (const uma of deTexto) uma.textos = uma.textos.filter((cartela) => !sairam.has(cartela));
    if (revezam) {
      const antes = new Map(postas.map((posta) => [posta.cartela, posta]));
      const seguidas = (a: Cartela, b: Cartela): boolean => !seCobrem(antes.get(a)!, antes.get(b)!);
      for (const [a, b] of trilhas.flatMap(clipesSobrepostos))
        revezar(sobre.get(a) ?? [], sobre.get(b) ?? [], seguidas);
    }
    for (const { textos } of deTexto) textos.sort(porInicio);
  };
}

function lugaresDe({ clipes }: Trilha): Lugar[] {
  return clipes
    .toSorted(porInicio)
    .map((clipe) => ({ clipe, antes: { ...clipe }, inicio: clipe.inicio, fim: fimDoClipe(clipe) }));
}

function emPartes(lugar: Lugar, partes: ReadonlyMap<Clipe, number> | undefined): Lugar[] {
  if (!partes) return [lugar];
  const comecos = [...partes.values()];
  return [...partes].map(([clipe, inicio], i) => ({
    clipe,
    antes: { ...clipe, inicio },
    inicio: i ? inicio : lugar.inicio,
    fim: comecos[i + 1] ?? lugar.fim,
  }));
}

function mudou({ clipe, antes, inicio, fim }: Lugar): boolean {
  return clipe.inicio !== inicio || clipe.entrada !== antes.entrada || fimDoClipe(clipe) !== fim;
}

/** Where the clips played, before the change, what their trims now leave out. */
function aparados(filme: readonly Lugar[]): Trecho[] {
  return filme.flatMap(({ clipe, antes, inicio, fim }) => {
    if (clipe.entrada === antes.entrada && clipe.saida === antes.saida) return [];
    const fica = trechoNaTimeline(antes, { inicio: clipe.entrada, fim: fimNoArquivo(clipe) });
    return [
      { inicio, fim: fica.inicio },
      { inicio: fica.fim, fim },
    ].filter((trecho) => trecho.fim - trecho.inicio > TOLERANCIA);
  });
}

/** The last clip that has begun by then. Halving the list finds it: a long film has thousands of clips and words. */
function lugarEm(filme: readonly Lugar[], t: number): Lugar | undefined {
  let [de, ate] = [0, filme.length];
  while (de < ate) {
    const meio = (de + ate) >> 1;
    if (filme[meio]!.inicio <= t) de = meio + 1;
    else ate = meio;
  }
  return filme[de - 1];
}

/**
 * Each word goes along with the film at its middle, and so do the card's edges with the first and last of them.
 * False for a caption when nothing remains of what it stood over.
 */
function levar(cartela: Cartela, filme: readonly Lugar[]): boolean {
  const { inicio, fim } = cartela;
  const antes = palavrasNoFilme(cartela);
  const movidas = antes.map((palavra) => {
    const meio = meioDe(palavra);
    return { ...palavra, de: ondeFica(palavra.de, meio, filme), ate: ondeFica(palavra.ate, meio, filme) };
  });
  const ficam = movidas.map(({ de, ate }, i) => ate - de > (antes[i]!.ate - antes[i]!.de) * QUASE_NADA);
  if (antes.length && !ficam.includes(true)) return false;

  const comecos = [ondeFica(inicio, pertoDoInicio(cartela), filme)];
  const fins = [ondeFica(fim, pertoDoFim(cartela), filme)];
  // A trim leaves words outside the card, which must not widen it.
  const vistas = antes.filter((palavra, i) => ficam[i] && meioDe(palavra) > inicio && meioDe(palavra) < fim);
  const [primeira, ultima] = [vistas[0], vistas.at(-1)];
  if (primeira) comecos.push(ondeFica(Math.max(inicio, primeira.de), meioDe(primeira), filme));
  if (ultima) fins.push(ondeFica(Math.min(fim, ultima.ate), meioDe(ultima), filme));
  // Of a title over two clips, a trim may have taken what it began or ended over.
  const [noInicio, noFim] = [lugarEm(filme, pertoDoInicio(cartela)), lugarEm(filme, pertoDoFim(cartela))];
  if (noInicio !== noFim && noFim) {
    if (noInicio && pertoDoInicio(cartela) < noInicio.fim) comecos.push(fimDoClipe(noInicio.clipe));
    fins.push(noFim.clipe.inicio);
  }
  const de = Math.min(...comecos);
  let ate = Math.max(...fins);
  if (ate - de <= (fim - inicio) * QUASE_NADA) {
    if (ehLegenda(cartela)) return false;
    // Somebody typed it over a pause that is gone.
    ate = de + fim - inicio;
  }

  if (ficam.includes(false)) cartela.texto = textoSoCom(cartela.texto, antes, ficam);
  if (typeof cartela.fimOriginal === 'number')
    cartela.fimOriginal = arredondar(ondeFica(cartela.fimOriginal, pertoDoFim(cartela), filme), 3);
  porTempos(
    cartela,
    de,
    ate,
    movidas.filter((_, i) => ficam[i]),
  );
  return true;
}

function meioDe({ de, ate }: PalavraCronometrada): number {
  return (de + ate) / 2;
}

/** Where second `t` of the timeline stands now. At a cut it goes along with the film at `junto`, a moment beside it. */
function ondeFica(t: number, junto: number, filme: readonly Lugar[]): number {
  const lugar = lugarEm(filme, junto);
  if (!lugar) return t;
  const { antes, inicio, fim } = lugar;
  const fora = t - limitar(t, inicio, fim);
  // What was cut out beside a piece falls on the piece's edge.
  const tocado = limitar(t - fora, antes.inicio, fimDoClipe(antes));
  // Over black, a card keeps its distance to the clip before it.
  return junto < fim ? ondeToca(lugar, tocado + fora) : ondeToca(lugar, tocado) + fora;
}

/** A moment that was trimmed away falls before the clip's start or after its end. */
function ondeToca({ clipe, antes }: Lugar, t: number): number {
  const rel = t - antes.inicio;
  if (tempoParado(clipe) || tempoParado(antes))
    return clipe.inicio + (rel * duracaoNaTimeline(clipe)) / duracaoNaTimeline(antes);
  const aparado = clipe.reverso ? fimNoArquivo(clipe) - fimNoArquivo(antes) : antes.entrada - clipe.entrada;
  return clipe.inicio + tempoDePercorrer(clipe, percorrido(antes, rel) + aparado);
}

function pertoDoInicio({ inicio, fim }: Cartela): number {
  return Math.min(inicio + BEIRA, (inicio + fim) / 2);
}

function pertoDoFim({ inicio, fim }: Cartela): number {
  return Math.max(fim - BEIRA, (inicio + fim) / 2);
}
