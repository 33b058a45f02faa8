// Keeps text cards on their words when the clips under them move, are trimmed or cut, or change their speed.

import { arredondar, limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { segundoDoArquivo } from '../trechos.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import {
  aindaToca,
  type Filme,
  lugaresDe,
  type Mudanca,
  mudancaDe,
  ondeFica,
  type Partes,
  semAparos,
} from './lugares.ts';
import { palavrasNoFilme, porTempos, quaseNada, seCobrem } from './no-tempo.ts';
import { clipesSobrepostos, revezar } from './revezar.ts';
import { textoSoCom } from './texto.ts';

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;
/** Moments of a card at which it is asked whether there still is film under it. */
const AMOSTRAS = 10;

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
  const deTexto = trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const donos = new Map(deTexto.flatMap(({ textos }) => textos).map((cartela) => [cartela, donoDe(cartela)]));
  const comCartelas = new Set([...donos.values()].flatMap((dono) => dono?.trilha ?? []));
  const antigos = new Map([...comCartelas].map((trilha) => [trilha, lugaresDe(trilha)]));

  return (partes = new Map()) => {
    const mudancas = new Map([...antigos].map(([trilha, lugares]) => [trilha, mudancaDe(lugares, partes)]));
    const antes = new Map<Cartela, Trecho>();
    const sobrepostos = revezam ? trilhas.flatMap(clipesSobrepostos) : [];
    const sobre = new Map<Clipe | undefined, Cartela[]>(sobrepostos.flat().map((clipe) => [clipe, []]));
    const acompanhar = (cartela: Cartela): Cartela[] => {
      const dono = donos.get(cartela);
      const mudanca = dono && mudancas.get(dono.trilha);
      if (!mudanca) return [cartela];
      const doDono = mudanca.sob(dono.clipe);
      const intacta = cartela.fim <= mudanca.desde;
      return (intacta ? [cartela] : emSeparado(cartela, mudanca, doDono)).filter((parte) => {
        const filme = mudanca.sob(doDono((parte.inicio + parte.fim) / 2)?.clipe);
        if (sobrepostos.length) {
          for (const clipe of new Set([pertoDoInicio, pertoDoFim].map((perto) => filme(perto(parte))?.clipe)))
            sobre.get(clipe)?.push(parte);
          antes.set(parte, { inicio: parte.inicio, fim: parte.fim });
        }
        return intacta || levar(parte, filme);
      });
    };
    for (const uma of deTexto) uma.textos = uma.textos.flatMap(acompanhar);
    const seguidas = (a: Cartela, b: Cartela): boolean => !seCobrem(antes.get(a)!, antes.get(b)!);
    for (const [a, b] of sobrepostos) revezar(sobre.get(a)!, sobre.get(b)!, seguidas);
    for (const { textos } of deTexto) textos.sort(porInicio);
  };
}

/** Between clips that came apart, a card's timed words are shared out. Without any, it stays where it had more. */
function emSeparado(cartela: Cartela, { emendasDesfeitas }: Mudanca, filme: Filme): Cartela[] {
  const { inicio, fim, texto } = cartela;
  const [cedo, tarde] = [pertoDoInicio(cartela), pertoDoFim(cartela)];
  const emendas = emendasDesfeitas.filter((t) => cedo < t && t < tarde);
  if (!emendas.length) return [cartela];

  const trechos = [inicio, ...emendas].map((de, i) => ({ de, ate: emendas[i] ?? fim }));
  const palavras = palavrasNoFilme(cartela);
  if (!palavras.length) {
    const maior = trechos.reduce((a, b) => (b.ate - b.de > a.ate - a.de ? b : a));
    porTempos(cartela, maior.de, maior.ate, []);
    return [cartela];
  }
  const lados = palavras.map((palavra) => {
    const desde = filme(limitar(meioDe(palavra), cedo, tarde))?.inicio ?? 0;
    return emendas.filter((emenda) => emenda <= desde).length;
  });
  const [primeira, ...outras] = trechos.flatMap(({ de, ate }, i) => {
    const suas = palavras.filter((_, j) => lados[j] === i);
    if (!suas.length) return [];
    const ficam = lados.map((lado) => lado === i);
    const parte = { ...cartela, texto: textoSoCom(texto, palavras, ficam) };
    // Under a transition, its last word may be heard after the next clip has begun.
    const ultima = suas.at(-1)!;
    const acaba = Math.min(Math.max(ate, ultima.ate), filme(meioDe(ultima))?.fim ?? ate);
    porTempos(parte, i ? Math.max(de, suas[0]!.de) : de, emendas[i] ? acaba : ate, suas);
    return [parte];
  });
  return [Object.assign(cartela, primeira), ...outras];
}

/**
 * Each word goes along with the film at its middle, and so do the card's edges with the first and last of them.
 * False for a caption when nothing remains of what it stood over.
 */
function levar(cartela: Cartela, sob: Filme): boolean {
  const { inicio, fim, _ouvidaAos: ouvidaAos } = cartela;
  const [noInicio, noFim] = [sob(pertoDoInicio(cartela)), sob(pertoDoFim(cartela))];
  if (noInicio?.passo !== undefined && noInicio === noFim) {
    deslocar(cartela, noInicio.passo);
    situar(cartela, noInicio.clipe);
    return true;
  }
  const filme = ehLegenda(cartela) ? sob : semAparos(sob);
  const antes = palavrasNoFilme(cartela);
  const ficam = antes.map((palavra) => aindaToca(meioDe(palavra), filme));
  const nada = antes.length ? !ficam.includes(true) : quaseTudoSaiu(cartela, filme);
  if (nada && ehLegenda(cartela)) return false;

  // A trim leaves words outside the card, which must not widen it.
  const vistas = antes.filter((palavra, i) => ficam[i] && meioDe(palavra) > inicio && meioDe(palavra) < fim);
  const lugar = bordasDe(cartela, vistas, filme);
  // Somebody typed it over film that is gone.
  if (nada) lugar.fim = lugar.inicio + fim - inicio;

  if (ficam.includes(false)) cartela.texto = textoSoCom(cartela.texto, antes, ficam);
  if (typeof cartela.fimOriginal === 'number')
    cartela.fimOriginal = arredondar(ondeFica(cartela.fimOriginal, pertoDoFim(cartela), filme), 3);
  const movidas = antes
    .filter((_, i) => ficam[i])
    .map((palavra) => {
      const meio = meioDe(palavra);
      return { ...palavra, de: ondeFica(palavra.de, meio, filme), ate: ondeFica(palavra.ate, meio, filme) };
    });
  const clipe = filme(vistas[0] ? meioDe(vistas[0]) : pertoDoInicio(cartela))?.clipe;
  porTempos(cartela, lugar.inicio, lugar.fim, movidas);
  if (ouvidaAos !== undefined) cartela._ouvidaAos = ouvidaAos;
  if (clipe) situar(cartela, clipe);
  return true;
}

/** Over a clip that only moved, as most do in a long film. */
function deslocar(cartela: Cartela, passo: number): void {
  cartela.inicio = arredondar(Math.max(0, cartela.inicio + passo), 3);
  cartela.fim = arredondar(cartela.fim + passo, 3);
  if (typeof cartela.fimOriginal === 'number')
    cartela.fimOriginal = arredondar(cartela.fimOriginal + passo, 3);
}

/** Notes in a caption which second of its file is heard when it begins. */
function situar(cartela: Cartela, clipe: Clipe): void {
  if (ehLegenda(cartela) && !tempoParado(clipe))
    cartela._ouvidaAos = arredondar(segundoDoArquivo(clipe, cartela.inicio), 2);
}

/** Where a card with these words stands now. */
function bordasDe(cartela: Cartela, palavras: readonly PalavraCronometrada[], filme: Filme): Trecho {
  const { inicio, fim } = cartela;
  const [cedo, tarde] = [pertoDoInicio(cartela), pertoDoFim(cartela)];
  const comecos = [ondeFica(inicio, cedo, filme)];
  const fins = [ondeFica(fim, tarde, filme)];
  const [primeira, ultima] = [palavras[0], palavras.at(-1)];
  if (primeira) comecos.push(ondeFica(Math.max(inicio, primeira.de), meioDe(primeira), filme));
  if (ultima) fins.push(ondeFica(Math.min(fim, ultima.ate), meioDe(ultima), filme));
  // Of a title over two clips, a trim may have taken what it began or ended over.
  const [noInicio, noFim] = [filme(cedo), filme(tarde)];
  if (noFim && noInicio?.clipe !== noFim.clipe) {
    if (noInicio && cedo < noInicio.fim) comecos.push(fimDoClipe(noInicio.clipe));
    fins.push(noFim.clipe.inicio);
  }
  return { inicio: Math.min(...comecos), fim: Math.max(...fins) };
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
