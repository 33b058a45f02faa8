// Keeps text cards on their words when the clips under them move or change their length.

import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { criarDonoDeCartela } from './dono.ts';
import { palavrasNoFilme, porTempos, seCobrem } from './no-tempo.ts';
import { clipesSobrepostos, revezar } from './revezar.ts';

/** Where a clip stood before the change. */
type Lugar = Trecho & { clipe: Clipe };

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;

/**
 * Call it before the clips change, and the function that it returns afterwards. Each card goes along with the film
 * whose words it shows. Cards that followed one another still do where their clips have come to overlap.
 */
export function acompanharFilme({ trilhas }: Pick<Projeto, 'trilhas'>): () => void {
  const donoDe = criarDonoDeCartela({ trilhas });
  const lugares = new Map(trilhas.map((trilha) => [trilha, lugaresDe(trilha)]));
  const deTexto = trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const postas = deTexto
    .flatMap(({ textos }) => textos)
    .map((cartela) => {
      const dono = donoDe(cartela);
      const filme = (dono && lugares.get(dono)) ?? [];
      const { inicio, fim } = cartela;
      return { cartela, filme, antes: { inicio, fim }, clipe: lugarEm(filme, pertoDoInicio(cartela))?.clipe };
    });

  return () => {
    const desde = new Map([...lugares.values()].map((filme) => [filme, filme.find(mudou)?.inicio]));
    for (const { cartela, filme } of postas)
      if (cartela.fim > (desde.get(filme) ?? Number.POSITIVE_INFINITY)) levar(cartela, filme);
    const antes = new Map(postas.map((posta) => [posta.cartela, posta.antes]));
    const sobre = (clipe: Clipe): Cartela[] =>
      postas.flatMap((posta) => (posta.clipe === clipe ? posta.cartela : []));
    const seguidas = (a: Cartela, b: Cartela): boolean => !seCobrem(antes.get(a)!, antes.get(b)!);
    for (const [a, b] of trilhas.flatMap(clipesSobrepostos)) revezar(sobre(a), sobre(b), seguidas);
    for (const { textos } of deTexto) textos.sort(porInicio);
  };
}

function lugaresDe({ clipes }: Trilha): Lugar[] {
  return clipes.toSorted(porInicio).map((clipe) => ({ clipe, inicio: clipe.inicio, fim: fimDoClipe(clipe) }));
}

function mudou({ clipe, inicio, fim }: Lugar): boolean {
  return clipe.inicio !== inicio || fimDoClipe(clipe) !== fim;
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

/** Each word goes along with the film at its middle, and so do the card's edges with the first and last of them. */
function levar(cartela: Cartela, filme: readonly Lugar[]): void {
  const { inicio, fim } = cartela;
  const antes = palavrasNoFilme(cartela);
  const palavras = antes.map((palavra) => {
    const meio = meioDe(palavra);
    return {
      ...palavra,
      de: ondeFica(palavra.de, meio, filme),
      ate: ondeFica(palavra.ate, meio, filme),
    };
  });
  const comecos = [ondeFica(inicio, pertoDoInicio(cartela), filme)];
  const fins = [ondeFica(fim, pertoDoFim(cartela), filme)];
  // A trim leaves words outside the card, which must not widen it.
  const vistas = antes.filter((palavra) => meioDe(palavra) > inicio && meioDe(palavra) < fim);
  const [primeira, ultima] = [vistas[0], vistas.at(-1)];
  if (primeira) comecos.push(ondeFica(Math.max(inicio, primeira.de), meioDe(primeira), filme));
  if (ultima) fins.push(ondeFica(Math.min(fim, ultima.ate), meioDe(ultima), filme));
  porTempos(cartela, Math.min(...comecos), Math.max(...fins), palavras);
}

function meioDe({ de, ate }: PalavraCronometrada): number {
  return (de + ate) / 2;
}

/** Where second `t` of the timeline stands now. At a cut it goes along with the film at `junto`, a moment beside it. */
function ondeFica(t: number, junto: number, filme: readonly Lugar[]): number {
  const lugar = lugarEm(filme, junto);
  if (!lugar) return t;
  const { clipe, inicio, fim } = lugar;
  const fimAgora = fimDoClipe(clipe);
  // A gap behind the clip keeps its length.
  if (junto >= fim) return fimAgora + t - fim;
  return clipe.inicio + ((t - inicio) * (fimAgora - clipe.inicio)) / (fim - inicio);
}

function pertoDoInicio({ inicio, fim }: Cartela): number {
  return Math.min(inicio + BEIRA, (inicio + fim) / 2);
}

function pertoDoFim({ inicio, fim }: Cartela): number {
  return Math.max(fim - BEIRA, (inicio + fim) / 2);
}
