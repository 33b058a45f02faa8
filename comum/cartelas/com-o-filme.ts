// Keeps text cards on their words when the clips under them move, are trimmed or cut, or change their speed.

import { LIMITES } from '../limites.ts';
import { arredondar, limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { segundoDoArquivo } from '../trechos.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import { aindaToca, type Filme, filmeDe, type Lugar, lugaresDe, ondeFica, type Partes } from './lugares.ts';
import { palavrasNoFilme, porTempos, quaseNada, seCobrem } from './no-tempo.ts';
import { clipesSobrepostos, revezar } from './revezar.ts';
import { textoSoCom } from './texto.ts';

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;
/** Seconds. No card can stand over two clips that came further apart, or overlap by more than a transition. */
const SEPARADOS = 0.5;
/** Moments of a card at which it is asked whether there still is film under it. */
const AMOSTRAS = 20;

/**
 * Call it before the clips change, and the function that it returns afterwards. Each card goes along with the film
 * whose words it shows, and captions lose the words that nobody says any more. Cards that followed one another still
 * do where their clips have come to overlap, unless `revezam` is false. `falada` is the track that is being edited.
 */
export function acompanharFilme(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { falada, revezam = true }: { falada?: Trilha; revezam?: boolean } = {},
): (partes?: Partes) => void {
  const donoDe = criarDonoDeCartela({ trilhas }, falada);
  const antigos = new Map(trilhas.map((trilha) => [trilha, lugaresDe(trilha)]));
  const deTexto = trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const donos = new Map(deTexto.flatMap(({ textos }) => textos).map((cartela) => [cartela, donoDe(cartela)]));

  return (partes = new Map()) => {
    const filmes = new Map([...antigos].map(([trilha, lugares]) => [trilha, filmeDe(lugares, partes)]));
    const antes = new Map<Cartela, Trecho>();
    const sobre = new Map<Clipe | undefined, Cartela[]>();
    const acompanhar = (cartela: Cartela): Cartela[] => {
      const dono = donos.get(cartela);
      const trilha = dono && filmes.get(dono.trilha);
      if (!trilha) return [cartela];
      const filme = trilha.sob(dono.clipe);
      const intacta = cartela.fim <= trilha.desde;
      return (intacta ? [cartela] : emSeparado(cartela, filme)).filter((parte) => {
        const clipe = filme(pertoDoInicio(parte))?.clipe;
        sobre.set(clipe, [...(sobre.get(clipe) ?? []), parte]);
        antes.set(parte, { inicio: parte.inicio, fim: parte.fim });
        return intacta || levar(parte, filme);
      });
    };
    for (const uma of deTexto) uma.textos = uma.textos.flatMap(acompanhar);
    if (revezam) {
      const seguidas = (a: Cartela, b: Cartela): boolean => !seCobrem(antes.get(a)!, antes.get(b)!);
      for (const [a, b] of trilhas.flatMap(clipesSobrepostos))
        revezar(sobre.get(a) ?? [], sobre.get(b) ?? [], seguidas);
    }
    for (const { textos } of deTexto) textos.sort(porInicio);
  };
}

/** Between clips that came apart, a card's timed words are shared out. Without any, it stays where it had more. */
function emSeparado(cartela: Cartela, filme: Filme): Cartela[] {
  const { inicio, fim, texto } = cartela;
  const [cedo, tarde] = [pertoDoInicio(cartela), pertoDoFim(cartela)];
  const palavras = palavrasNoFilme(cartela);
  const momentos = palavras.length
    ? palavras.map((palavra) => limitar(meioDe(palavra), cedo, tarde))
    : [cedo, tarde];
  const lugares = momentos.map(filme);
  const emendas = lugares.flatMap((lugar, i) => (separaram(lugares[i - 1], lugar) ? i : []));
  if (!emendas.length) return [cartela];

  if (!palavras.length) {
    const emenda = lugares[1]!.inicio;
    if (emenda - inicio > fim - emenda) porTempos(cartela, inicio, emenda, []);
    else porTempos(cartela, emenda, fim, []);
    return [cartela];
  }
  return [0, ...emendas].map((primeira, i) => {
    const seguinte = emendas[i] ?? palavras.length;
    const parte = i ? { ...cartela } : cartela;
    parte.texto = textoSoCom(
      texto,
      palavras,
      palavras.map((_, j) => primeira <= j && j < seguinte),
    );
    const ate = Math.min(palavras[seguinte]?.de ?? fim, lugares[seguinte - 1]!.fim);
    porTempos(parte, i ? palavras[primeira]!.de : inicio, ate, palavras.slice(primeira, seguinte));
    return parte;
  });
}

function separaram(a: Lugar | undefined, b: Lugar | undefined): boolean {
  if (!a || !b || a.clipe === b.clipe) return false;
  const vao = b.clipe.inicio - fimDoClipe(a.clipe);
  const trocados = b.clipe.inicio < a.clipe.inicio;
  return trocados || vao - (b.inicio - a.fim) > SEPARADOS || -vao > LIMITES.clipe.transicaoDuracao.maior;
}

/**
 * Each word goes along with the film at its middle, and so do the card's edges with the first and last of them.
 * False for a caption when nothing remains of what it stood over.
 */
function levar(cartela: Cartela, filme: Filme): boolean {
  const { inicio, fim } = cartela;
  const antes = palavrasNoFilme(cartela);
  const ficam = antes.map((palavra) => aindaToca(meioDe(palavra), filme));
  const nada = antes.length ? !ficam.includes(true) : quaseTudoSaiu(cartela, filme);
  if (nada && ehLegenda(cartela)) return false;

  const comecos = [ondeFica(inicio, pertoDoInicio(cartela), filme)];
  const fins = [ondeFica(fim, pertoDoFim(cartela), filme)];
  // A trim leaves words outside the card, which must not widen it.
  const vistas = antes.filter((palavra, i) => ficam[i] && meioDe(palavra) > inicio && meioDe(palavra) < fim);
  const [primeira, ultima] = [vistas[0], vistas.at(-1)];
  if (primeira) comecos.push(ondeFica(Math.max(inicio, primeira.de), meioDe(primeira), filme));
  if (ultima) fins.push(ondeFica(Math.min(fim, ultima.ate), meioDe(ultima), filme));
  const de = Math.min(...comecos);
  // Somebody typed it over film that is gone.
  const ate = nada ? de + fim - inicio : Math.max(...fins);

  if (ficam.includes(false)) cartela.texto = textoSoCom(cartela.texto, antes, ficam);
  if (typeof cartela.fimOriginal === 'number')
    cartela.fimOriginal = arredondar(ondeFica(cartela.fimOriginal, pertoDoFim(cartela), filme), 3);
  const movidas = antes
    .filter((_, i) => ficam[i])
    .map((palavra) => {
      const meio = meioDe(palavra);
      return { ...palavra, de: ondeFica(palavra.de, meio, filme), ate: ondeFica(palavra.ate, meio, filme) };
    });
  const clipe = filme(primeira ? meioDe(primeira) : pertoDoInicio(cartela))?.clipe;
  porTempos(cartela, de, ate, movidas);
  if (clipe && !tempoParado(clipe) && ehLegenda(cartela))
    cartela._ouvidaAos = arredondar(segundoDoArquivo(clipe, cartela.inicio), 2);
  return true;
}

/** Whether too little of the film under it is left for a card to be read. */
function quaseTudoSaiu({ inicio, fim }: Cartela, filme: Filme): boolean {
  const duracao = fim - inicio;
  const momentos = Array.from({ length: AMOSTRAS }, (_, i) => inicio + (duracao * (i + 0.5)) / AMOSTRAS);
  const sobra = momentos.filter((t) => aindaToca(t, filme)).length / AMOSTRAS;
  return quaseNada(sobra * duracao, duracao);
}

function meioDe({ de, ate }: PalavraCronometrada): number {
  return (de + ate) / 2;
}

function pertoDoInicio({ inicio, fim }: Cartela): number {
  return Math.min(inicio + BEIRA, (inicio + fim) / 2);
}

function pertoDoFim({ inicio, fim }: Cartela): number {
  return Math.max(fim - BEIRA, (inicio + fim) / 2);
}
