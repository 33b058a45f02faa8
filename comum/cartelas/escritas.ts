// What somebody has written over the heard words, or deleted: the project keeps it by the file and its seconds, apart from the
// captions. So these can be made anew at any time, of what is heard, what is written over it and what the film plays.

import { arredondar } from '../numeros.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Escrita, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { comDitas, ditasNoTempo, emOutroInicio } from './ditas.ts';
import { criarLeitura, emMaiusculas, type Lida } from './lidas.ts';
import { corrigirPalavras } from './texto.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;
export type Escritas = NonNullable<Projeto['_escritas']>;

type Palavra = PalavraCronometrada;
/** By their file, in seconds of it; null where nobody has heard it. */
type Ouvidas = ReadonlyMap<string, readonly Palavra[] | null>;
type Cronometrada = Pick<Cartela, 'texto' | 'inicio' | 'fim'> & Partial<Pick<Cartela, 'palavras' | '_ditas'>>;

/** Heard words, and what is written over them. */
type Grupo<P, E> = { palavras: P[]; escritas: E[] };

/** Seconds at either edge of an entry in which another reading of the file may place the word beside it. */
const BEIRA = 0.03;
/** Seconds. The marks of earlier versions don't tell how much was deleted beside a word. */
const MAIOR_APAGADO = 3;
/** Seconds of a file. A caption that begins further away says something else. */
const LONGE = 30;

/**
 * Call it once the card reads otherwise, or is gone: what it read is corrected or deleted. A word that another caption still
 * reads was not deleted, nor one that is said elsewhere than the card stood.
 */
export function anotarEscrita(filme: Filme, antes: Cartela, agora?: Cartela): void {
  const { _ouvidaEm: arquivo, inicio, fim } = antes;
  if (!arquivo) return;
  const ler = criarLeitura(filme, arquivo);
  const [eram, sao] = [ler(antes), agora ? ler(agora) : []];
  const sairam = eram.filter((uma) => !sao.some((outra) => mesma(uma, outra)));
  const novas = sao.filter((uma) => !eram.some((outra) => mesma(uma, outra)));
  if (!sairam.length && !novas.length) return;
  const lista = filme._escritas?.[arquivo] ?? [];
  const velhas = lista.filter((velha) => [...sairam, ...novas].some((uma) => cobre(velha, uma)));
  const outras = filme.trilhas
    .flatMap(({ textos }) => textos)
    .filter((uma) => uma._ouvidaEm === arquivo && !(agora && uma.inicio === inicio && uma.fim === fim))
    .filter(({ _ouvidaAos }) =>
      sairam.some((uma) => Math.abs(uma.inicio - (_ouvidaAos ?? uma.inicio)) < LONGE),
    )
    .flatMap(ler);
  const escritas = novas.filter(
    (uma) => uma.deAlguem || velhas.some((velha) => velha.texto && cobre(velha, uma)),
  );
  const apagadas = sairam.filter(
    (uma) => uma.noLugar && ![...novas, ...outras].some((outra) => cobre(outra, uma)),
  );
  const ficam = lista.filter((uma) => !velhas.includes(uma));
  filme._escritas = {
    ...filme._escritas,
    [arquivo]: [...ficam, ...escritas.map(comoEscrita), ...apagadas.map(semTexto)].sort(porInicio),
  };
}

/** The project's list, for captions that are about to be made of what was heard in these files. */
export function escritasPara(filme: Filme, ouvidas: Ouvidas, deFora: readonly Cartela[] = []): Escritas {
  return comAsDasLegendas({ ...filme, _escritas: lembradas(filme) }, ouvidas, deFora);
}

/** Who has deleted all captions wants new ones. Ask it before any are taken out. */
export function lembradas({ trilhas, _escritas = {} }: Filme): Escritas {
  if (trilhas.some(({ textos }) => textos.some(({ _ouvidaEm }) => _ouvidaEm))) return _escritas;
  const escritas = Object.entries(_escritas).map(([arquivo, lista]) => [
    arquivo,
    lista.filter(({ texto }) => texto),
  ]);
  return Object.fromEntries(escritas);
}

/** With what captions hold and the list doesn't, as in older films. `deFora` are those of an SRT that go, as they were heard. */
export function comAsDasLegendas(filme: Filme, ouvidas: Ouvidas, deFora: readonly Cartela[] = []): Escritas {
  const legendas = [...filme.trilhas.flatMap(({ textos }) => textos), ...deFora];
  const escritas = { ...filme._escritas };
  for (const [arquivo, palavras] of ouvidas) {
    if (!palavras) continue;
    const suas = legendas.filter(({ _ouvidaEm }) => _ouvidaEm === arquivo);
    const lista = escritas[arquivo] ?? [];
    const novas = soNasLegendas({ filme, arquivo, palavras, legendas: suas, lista });
    if (novas.length) escritas[arquivo] = [...lista, ...novas].sort(porInicio);
  }
  return escritas;
}

function soNasLegendas({
  filme,
  arquivo,
  palavras,
  legendas,
  lista,
}: {
  filme: Filme;
  arquivo: string;
  palavras: readonly Palavra[];
  legendas: readonly Cartela[];
  lista: readonly Escrita[];
}): Escrita[] {
  const faladas = porSegundo(palavras.map(noTempo));
  const ouvidaEm = (trecho: Trecho): string =>
    textoDe(faladas(trecho.inicio, trecho.fim).filter((dita) => cobre(trecho, dita)));
  const lidas = legendas.flatMap(criarLeitura(filme, arquivo, ouvidaEm)).sort(porInicio);
  const sabidas = porSegundo(lista);
  const nova = (uma: Trecho): boolean => !sabidas(uma.inicio, uma.fim).some((velha) => cobre(velha, uma));
  const apagadas = lidas.flatMap(({ calou, inicio, fim }, i) => {
    if (!calou) return [];
    const antes = Math.max(lidas[i - 1]?.fim ?? 0, inicio - MAIOR_APAGADO);
    const depois = Math.min(lidas[i + 1]?.inicio ?? Number.POSITIVE_INFINITY, fim + MAIOR_APAGADO);
    return [
      { inicio: antes, fim: inicio },
      { inicio: fim, fim: depois },
    ].filter((vao) => vao.fim - vao.inicio > BEIRA && nova(vao));
  });
  const livres: Lida[] = [];
  for (const lida of lidas)
    if (lida.deAlguem && nova(lida) && !(livres.length && cobre(livres.at(-1)!, lida))) livres.push(lida);
  const supostas = agrupar(
    palavras,
    livres.filter(({ sabeOuvida }) => !sabeOuvida),
  ).flatMap((grupo) => (juntarPalavras(textos(grupo)) === textoDe(grupo.palavras) ? [] : grupo.escritas));
  return [...livres.filter(({ sabeOuvida }) => sabeOuvida), ...supostas].map(comoEscrita).concat(apagadas);
}

/** Heard words as they are to be written, and without those that were deleted. All in seconds of their file. */
export function comEscritas<P extends Palavra>(
  palavras: readonly P[],
  escritas: readonly Escrita[] = [],
): P[] {
  const trocadas = new Map<P, P[]>();
  for (const grupo of agrupar(palavras, escritas)) {
    for (const palavra of grupo.palavras) trocadas.set(palavra, []);
    trocadas.set(grupo.palavras[0]!, escrever(grupo));
  }
  return palavras.flatMap((palavra) => trocadas.get(palavra) ?? palavra);
}

/** The same for words that stand on cards. */
export function cartelasComEscritas<C extends Cronometrada>(
  cartelas: readonly C[],
  escritas: readonly Escrita[] = [],
): C[] {
  if (!escritas.length) return [...cartelas];
  const eram = cartelas.map((cartela) =>
    ditasNoTempo(cartela).map(({ inicio: de, fim: ate, ...dita }) => ({ ...dita, de, ate, cartela })),
  );
  const agora = new Map(cartelas.map((cartela): [C, (Palavra & { cartela: C })[]] => [cartela, []]));
  for (const dita of comEscritas(eram.flat(), escritas)) agora.get(dita.cartela)!.push(dita);
  return cartelas.flatMap((cartela, i) => {
    const [antes, suas] = [eram[i]!, agora.get(cartela)!];
    if (suas.length === antes.length && suas.every((dita, j) => dita === antes[j])) return cartela;
    if (!suas.length) return [];
    const sobra = suas.at(-1)!.ate - antes.at(-1)!.ate;
    const inicio = suas[0]!.de > antes[0]!.de ? arredondar(suas[0]!.de, 2) : cartela.inicio;
    const texto = textoDe(suas);
    const ditas = suas.map(({ cartela: _, ...dita }) => ({ ...dita, texto: dita.texto.trimEnd() }));
    return {
      ...{ ...cartela, inicio, fim: arredondar(cartela.fim + sobra, 2) },
      texto: emMaiusculas(cartela.texto) ? texto.toUpperCase() : texto,
      ...comDitas(cartela, emOutroInicio(ditas, inicio)),
    };
  });
}

/** What is written is aligned with what is heard by now: words that both have keep their times. */
function escrever<P extends Palavra>(grupo: Grupo<P, Escrita>): P[] {
  const texto = juntarPalavras(textos(grupo));
  const inicio = grupo.palavras[0]!.de;
  const ouvidas = grupo.palavras.map((palavra) => {
    const dita = palavra.texto.trimEnd();
    return { ...palavra, texto: dita, ouvida: palavra.ouvida ?? dita };
  });
  const naHora = emOutroInicio(ouvidas, inicio);
  const cartela = { inicio: 0, fim: naHora.at(-1)!.ate, palavras: naHora };
  const escritas = palavrasDe(texto);
  return emOutroInicio(corrigirPalavras(cartela, texto) ?? [], -inicio).map((dita, i) => {
    const origem = grupo.palavras.findLast(({ de }) => de <= dita.de + BEIRA) ?? grupo.palavras[0]!;
    return { ...origem, ...dita, texto: escritas[i]! };
  });
}

/** Another reading may hear one word where there were two. */
function agrupar<P extends Palavra, E extends Escrita>(
  palavras: readonly P[],
  escritas: readonly E[],
): Grupo<P, E>[] {
  const em = porSegundo(palavras.map((palavra) => ({ ...noTempo(palavra), palavra })));
  const grupos: Grupo<P, E>[] = [];
  const grupoDe = new Map<P, Grupo<P, E>>();
  for (const escrita of escritas.toSorted(porInicio)) {
    const suas = em(escrita.inicio, escrita.fim)
      .filter((dita) => cobre(escrita, dita))
      .map(({ palavra }) => palavra);
    if (!suas.length) continue;
    let grupo = suas.map((palavra) => grupoDe.get(palavra)).find(Boolean);
    if (!grupo) {
      grupo = { palavras: [], escritas: [] };
      grupos.push(grupo);
    }
    grupo.escritas.push(escrita);
    for (const palavra of suas) {
      if (grupoDe.has(palavra)) continue;
      grupoDe.set(palavra, grupo);
      grupo.palavras.push(palavra);
    }
  }
  for (const grupo of grupos) grupo.palavras.sort((a, b) => a.de - b.de);
  return grupos;
}

function textos({ escritas }: Grupo<unknown, Escrita>): string[] {
  return escritas.flatMap(({ texto }) => texto || []);
}

/** Whether this was written for that word, or for a part of it. Only a whole one is deleted. */
function cobre({ inicio, fim, ...escrita }: Trecho & { texto?: string }, palavra: Trecho): boolean {
  const beira = Math.min(BEIRA, (fim - inicio) / 8);
  const dentro = { inicio: inicio + beira, fim: fim - beira };
  const [sua, dela] = [dentro.fim - dentro.inicio, palavra.fim - palavra.inicio];
  return emComum(dentro, palavra) > (escrita.texto ? Math.min(sua, dela) : dela) / 3;
}

function mesma(a: Lida, b: Lida): boolean {
  return a.texto === b.texto && cobre(a, b);
}

function noTempo<P extends Palavra>({ de, ate, ...palavra }: P) {
  return { ...palavra, inicio: de, fim: ate };
}

function comoEscrita({ inicio, fim, texto }: Escrita): Escrita {
  return { inicio, fim, ...(texto && { texto }) };
}

function semTexto({ inicio, fim }: Trecho): Escrita {
  return { inicio, fim };
}
