// What somebody has written over the heard words, or deleted: the project keeps it by the file and its seconds, apart from the
// captions. So these can be made anew at any time, of what is heard, what is written over it and what the film plays.

import { clipesDoArquivo } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, emVolta, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Escrita, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { comDitas, emOutroInicio, palavrasNasCartelas } from './ditas.ts';
import { criarLeitura, type Lida } from './lidas.ts';
import { traducoesDe } from './lingua.ts';
import { corrigirPalavras } from './texto.ts';
import { emCapitais } from './visual.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;
export type Escritas = NonNullable<Projeto['_escritas']>;

type Palavra = PalavraCronometrada;
type Cronometrada = Pick<Cartela, 'texto' | 'inicio' | 'fim'> & Partial<Pick<Cartela, 'palavras' | '_ditas'>>;

/** Heard words, and what is written over them. */
type Grupo<P, E> = { palavras: P[]; escritas: E[] };

/** Seconds at either edge of an entry in which another reading of the file may place the word beside it. */
const BEIRA = 0.03;
/** Seconds. The marks of earlier versions don't tell how much was deleted beside a word. */
const MAIOR_APAGADO = 3;
/** Seconds of a file. A caption that begins further away says something else. */
const LONGE = 15;

/**
 * Call it once the card reads otherwise, or is gone: what it read is corrected or deleted. A word that another caption still
 * reads was not deleted, nor one that is said elsewhere than the card stood. A translation tells nothing of what is said.
 */
export function anotarEscrita(filme: Filme, antes: Cartela, agora?: Cartela): void {
  const arquivo = antes._ouvidaEm;
  if (!arquivo) return;
  const traducoes = traducoesDe(filme.trilhas, arquivo);
  const ehEla = (uma: Cartela): boolean =>
    uma._ouvidaEm === arquivo && uma.inicio === antes.inicio && uma.fim === antes.fim;
  const sua = agora && filme.trilhas.find(({ textos }) => textos.some(ehEla));
  if (sua && traducoes.has(sua)) return;
  const ler = criarLeitura(clipesDoArquivo(filme, arquivo));
  const [eram, sao] = [ler(antes), agora ? ler(agora) : []];
  const sairam = eram.filter((uma) => !sao.some((outra) => mesma(uma, outra)));
  // A word that was typed between others takes some of their time.
  const entraram = sao
    .filter((uma) => !eram.some((outra) => mesma(uma, outra)))
    .map((uma) => {
      const noLugarDe = sairam.filter((outra) => juntas(uma, outra));
      return { ...uma, ...(noLugarDe.length && emVolta(noLugarDe)) };
    });
  if (!sairam.length && !entraram.length) return;

  const lista = filme._escritas?.[arquivo] ?? [];
  const velhas = lista.filter((velha) => [...sairam, ...entraram].some((uma) => escritaPara(velha, uma)));
  const escritas = entraram.filter(
    (uma) => uma.deAlguem || velhas.some((velha) => velha.texto && juntas(velha, uma)),
  );
  const outras = filme.trilhas
    .flatMap((trilha) => (traducoes.has(trilha) ? [] : trilha.textos))
    .filter((uma) => uma._ouvidaEm === arquivo && !(agora && ehEla(uma)))
    // Reading all captions of a long talk takes too long for a key press.
    .filter(({ _ouvidaAos }) =>
      sairam.some((uma) => Math.abs(uma.inicio - (_ouvidaAos ?? uma.inicio)) < LONGE),
    );
  const lidas = [...entraram, ...outras.flatMap(ler)];
  const apagadas = sairam.filter((uma) => uma.noLugar && !lidas.some((outra) => juntas(outra, uma)));
  filme._escritas = {
    ...filme._escritas,
    [arquivo]: [
      ...lista.filter((uma) => !velhas.includes(uma)),
      ...escritas.map(comoEscrita),
      ...apagadas.map(({ inicio, fim }) => ({ inicio, fim })),
    ].sort(porInicio),
  };
}

export function apagarCartela(filme: Filme, trilha: Trilha, cartela: Cartela): void {
  const { _ouvidaEm: arquivo } = cartela;
  const traduz = arquivo !== undefined && traducoesDe(filme.trilhas, arquivo).has(trilha);
  trilha.textos = trilha.textos.filter((uma) => uma !== cartela);
  if (!traduz) anotarEscrita(filme, cartela);
}

/** The project's list, for captions that are about to be made. Who has deleted all that there were wants new ones. */
export function lembradas({ trilhas, _escritas = {} }: Filme): Escritas {
  if (trilhas.some(({ textos }) => textos.some(({ _ouvidaEm }) => _ouvidaEm))) return _escritas;
  const escritas = Object.entries(_escritas).map(([arquivo, lista]) => [
    arquivo,
    lista.filter(({ texto }) => texto),
  ]);
  return Object.fromEntries(escritas);
}

/** With what captions of the file read that are about to go, and the list doesn't hold: they may be of an older film, or an SRT's. */
export function comLidas(
  escritas: Escritas,
  { arquivo, palavras, lidas }: { arquivo: string; palavras: readonly Palavra[]; lidas: readonly Lida[] },
): Escritas {
  const lista = escritas[arquivo] ?? [];
  const sabidas = porSegundo(lista);
  const nova = (lida: Lida): boolean =>
    !sabidas(lida.toda.inicio, lida.toda.fim).some((velha) => escritaPara(velha, lida));
  const livre = (vao: Trecho): boolean => !sabidas(vao.inicio, vao.fim).some((velha) => juntas(velha, vao));
  const emOrdem = lidas.toSorted(porInicio);
  const livres: Lida[] = [];
  for (const lida of emOrdem)
    if (lida.deAlguem && nova(lida) && !(livres.length && juntas(livres.at(-1)!, lida))) livres.push(lida);
  // Earlier versions didn't note what was heard.
  const escritasAli = emGrupos(palavras, livres).flatMap((grupo) =>
    textoDas(grupo.escritas) === textoDe(grupo.palavras) ? [] : grupo.escritas,
  );
  const novas = [...escritasAli.map(comoEscrita), ...caladas(emOrdem).filter(livre)];
  return novas.length ? { ...escritas, [arquivo]: [...lista, ...novas].sort(porInicio) } : escritas;
}

/** Where earlier versions noted that something was deleted. */
function caladas(lidas: readonly Lida[]): Escrita[] {
  return lidas.flatMap(({ calou, inicio, fim }, i) => {
    const antes = Math.max(lidas[i - 1]?.fim ?? 0, inicio - MAIOR_APAGADO);
    const depois = Math.min(lidas[i + 1]?.inicio ?? Number.POSITIVE_INFINITY, fim + MAIOR_APAGADO);
    const vaos = [
      { inicio: antes, fim: inicio },
      { inicio: fim, fim: depois },
    ];
    return calou ? vaos.filter((vao) => vao.fim - vao.inicio > BEIRA) : [];
  });
}

/** What is read in the place of each heard word over which somebody has written: nothing, if it was deleted. In seconds of their file. */
export function trocasPor<P extends Palavra>(
  escritas: readonly Escrita[],
  palavras: readonly P[],
): ReadonlyMap<P, readonly P[]> {
  const trocadas = new Map<P, P[]>();
  for (const grupo of emGrupos(palavras, escritas)) {
    for (const palavra of grupo.palavras) trocadas.set(palavra, []);
    for (const nova of escrever(grupo))
      trocadas
        .get(grupo.palavras.findLast(({ de }) => de <= nova.de + BEIRA) ?? grupo.palavras[0]!)!
        .push(nova);
  }
  return trocadas;
}

/** Captions of a file, in its seconds, as they are to be written. Those of which all was deleted are gone. */
export function cartelasComEscritas<C extends Cronometrada>(
  cartelas: readonly C[],
  escritas: readonly Escrita[] = [],
): C[] {
  const eram = cartelas.map((cartela) => palavrasNasCartelas([cartela]));
  const trocadas = trocasPor(escritas, eram.flat());
  const altas = emCapitais(cartelas);
  return cartelas.flatMap((cartela, i) => {
    const antes = eram[i]!;
    if (!antes.some((dita) => trocadas.has(dita))) return cartela;
    const suas = antes.flatMap((dita) => trocadas.get(dita) ?? dita);
    if (!suas.length) return [];
    const sobra = suas.at(-1)!.ate - antes.at(-1)!.ate;
    const inicio = suas[0]!.de > antes[0]!.de ? arredondar(suas[0]!.de, 2) : cartela.inicio;
    const texto = textoDe(suas);
    const ditas = suas.map((dita) => ({ ...dita, texto: dita.texto.trimEnd() }));
    return {
      ...cartela,
      inicio,
      fim: arredondar(cartela.fim + sobra, 2),
      texto: altas ? texto.toUpperCase() : texto,
      ...comDitas(cartela, emOutroInicio(ditas, inicio)),
    };
  });
}

/**
 * What is written is aligned with what is heard by now: words that both have keep their times. What was typed before the first of
 * them stays with it, on whatever card they come to stand: read with the word before, it would be written twice.
 */
function escrever<P extends Palavra>({ palavras, escritas }: Grupo<P, Escrita>): P[] {
  const texto = textoDas(escritas);
  const inicio = palavras[0]!.de;
  const ouvidas = palavras.map((palavra) => {
    const dita = palavra.texto.trimEnd();
    return { ...palavra, texto: dita, ouvida: palavra.ouvida ?? dita };
  });
  const naHora = emOutroInicio(ouvidas, inicio);
  const cartela = { inicio: 0, fim: naHora.at(-1)!.ate, palavras: naHora };
  const partes = palavrasDe(texto);
  // Beside a script without blanks, somebody may have typed one.
  if (texto.endsWith(' ')) partes.push(`${partes.pop()} `);
  const novas = emOutroInicio(corrigirPalavras(cartela, texto) ?? [], -inicio);
  const dita = novas.findIndex(({ posta }) => !posta);
  return novas.map(({ posta, ...nova }, i) => ({
    ...palavras[0]!,
    ...nova,
    texto: partes[i]!,
    ...(i > dita ? posta && { posta } : { ouvida: i ? '' : novas[dita]!.ouvida }),
  }));
}

/** Another reading may hear one word where there were two. */
function emGrupos<P extends Palavra, E extends Escrita>(
  palavras: readonly P[],
  escritas: readonly E[],
): Grupo<P, E>[] {
  const em = porSegundo(palavras.map((palavra) => ({ inicio: palavra.de, fim: palavra.ate, palavra })));
  const grupoDe = new Map<P, Grupo<P, E>>();
  for (const escrita of escritas.toSorted(porInicio)) {
    const suas = cobertas(escrita, em(escrita.inicio, escrita.fim)).map(({ palavra }) => palavra);
    const grupo = suas.map((palavra) => grupoDe.get(palavra)).find(Boolean) ?? { palavras: [], escritas: [] };
    grupo.escritas.push(escrita);
    for (const palavra of suas.filter((uma) => !grupoDe.has(uma))) {
      grupoDe.set(palavra, grupo);
      grupo.palavras.push(palavra);
    }
  }
  const grupos = [...new Set(grupoDe.values())];
  for (const grupo of grupos) grupo.palavras.sort((a, b) => a.de - b.de);
  return grupos;
}

/** What somebody has written needs a place even where another reading parts the words elsewhere. */
function cobertas<D extends Trecho>(escrita: Escrita, ali: readonly D[]): D[] {
  const suas = ali.filter((dita) => cobre(escrita, dita));
  if (suas.length || !escrita.texto) return suas;
  const comum = (dita: D): number => emComum(semBeira(escrita), dita);
  return ali
    .filter((dita) => comum(dita) > 0)
    .sort((a, b) => comum(b) - comum(a))
    .slice(0, 1);
}

function textoDas(escritas: readonly Escrita[]): string {
  return juntarPalavras(escritas.flatMap(({ texto }) => texto || []));
}

/** Whether this was written for that word. */
function cobre(escrita: Trecho, palavra: Trecho): boolean {
  return emComum(semBeira(escrita), palavra) > (palavra.fim - palavra.inicio) / 3;
}

/** Another reading may place the word beside it a little into its time. */
function semBeira({ inicio, fim }: Trecho): Trecho {
  const beira = Math.min(BEIRA, (fim - inicio) / 8);
  return { inicio: inicio + beira, fim: fim - beira };
}

/** Whether one was written for the other, or for a part of it. */
function juntas(a: Trecho, b: Trecho): boolean {
  return emComum(a, b) > Math.min(a.fim - a.inicio, b.fim - b.inicio) / 3;
}

/** What was typed may have been written for the word behind it. It may also stand where something was deleted. */
function escritaPara(escrita: Escrita, lida: Lida): boolean {
  return juntas(escrita, escrita.texto ? lida.toda : lida);
}

function mesma(a: Lida, b: Lida): boolean {
  return a.texto === b.texto && juntas(a, b);
}

function comoEscrita({ inicio, fim, texto }: Escrita): Escrita {
  return { inicio, fim, ...(texto && { texto }) };
}
