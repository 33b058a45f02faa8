// Keeps text cards over their film: each edge and each word of a card stands at a second of a file, and goes where that
// second is played after an edit.

import { noMesmoLugar, repartir } from '../legendas.ts';
import { A_OLHO, TEMPO_DE_LER, TEMPO_POR_PALAVRA } from '../limites.ts';
import { ENCOSTADO } from '../numeros.ts';
import { palavrasDe } from '../palavras.ts';
import { emComum, fimDaImagem, fimDoClipe, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { copiar } from '../registro.ts';
import { comDitas, ditasDe, ditasNoTempo, soEscrita } from './ditas.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import { levarFalada } from './falada.ts';
import { bordasDe, type Filme, fotografar, type Momento, type Partes, seguidos } from './filme.ts';
import { devolverGuardadas, guardar } from './guardadas.ts';
import { revezarLegendas } from './revezar.ts';
import { foiRiscado, type Riscado } from './riscadas.ts';
import { MENOR_PARTE } from './sem-trecho.ts';
import { caberNoFilme, mostrarEm, naHoraDela, porEm } from './tempo.ts';

/** Moments of a caption at which it is asked whether there still is film under it: no piece of half a second lies between. */
const AMOSTRAS = 20;

type Opcoes = {
  falada?: Trilha;
  quais?: (cartela: Cartela) => boolean;
  levaTitulos?: (voz: Clipe) => boolean;
};

/**
 * Call it before the clips change, and the function that it returns afterwards, with what became of the clips that were
 * cut. Words that are played no more are gone. With `riscado`, a cut takes those alone that were struck.
 *
 *     film      | um  dois  três | quatro |          | dois  três | quatro |
 *     captions  [ UM DOIS ][TRÊS ][QUATRO ]    ->    [ DOIS ][TRÊS ][QUATRO ]
 *
 * `falada` is the track that is being edited, and `quais` are the cards that go along. A title over silent pictures does so
 * with them, but for a voice that `levaTitulos`. `foiPosta` puts a card in its place itself, or answers false. Counts those
 * that are gone.
 */
export function acompanharFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  { falada, quais = () => true, levaTitulos }: Opcoes = {},
): (partes?: Partes, riscado?: Riscado, foiPosta?: (cartela: Cartela) => boolean) => number {
  // Finding out where each clip stands takes long in a film of many pieces.
  const temLegendas = ({ textos, clipes, trancada }: Trilha): boolean =>
    (textos.length > 0 && !trancada) || clipes.some(({ _legendasGuardadas }) => _legendasGuardadas);
  if (!projeto.trilhas.some(temLegendas)) return () => 0;
  const donoDe = criarDonoDeCartela(projeto, falada, levaTitulos);
  const deTexto = projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const cartelas = deTexto.flatMap(({ textos }) => textos.filter(quais));
  const antes = new Map(
    cartelas.map((cartela) => {
      const { inicio, fim } = cartela;
      return [cartela, { inicio, fim, dono: donoDe(cartela) }];
    }),
  );
  // A title of whose film nothing is left stays where it is, as does one over another track. Titles that come to lie over it
  // must not lose their time to it. If only one of its edges has lost its film, it still gives way to them, not to captions.
  const bordasSemFilme = new Map<Cartela, number>();
  const seguiam = (a: Cartela, b: Cartela): boolean => {
    const [uma, outra] = [antes.get(a), antes.get(b)];
    if (!uma?.dono?.clipe || !outra?.dono?.clipe) return false;
    const faltam = Math.max(bordasSemFilme.get(a) ?? 0, bordasSemFilme.get(b) ?? 0);
    if (faltam > (ehLegenda(a) === ehLegenda(b) ? 1 : 0)) return false;
    return uma.dono.trilha === outra.dono.trilha && emComum(uma, outra) < A_OLHO;
  };
  const filmesAgora = fotografar(projeto);
  const acabava = fimDaImagem(projeto);
  const devolver = devolverGuardadas(projeto);

  return (partes = new Map(), riscado, foiPosta = () => false) => {
    const filmeSob = filmesAgora(partes, Boolean(riscado));
    const acaba = fimDaImagem(projeto);
    const coube = (um: Cartela): boolean => (antes.get(um)?.fim ?? acabava + 1) <= acabava + ENCOSTADO;
    let sairam = 0;
    const acompanhar = (cartela: Cartela): Cartela[] => {
      const dono = antes.get(cartela)?.dono;
      if (!dono) return [cartela];
      const filme = filmeSob(dono, meioDe(cartela) - (dono.atraso ?? 0));
      if (!ehLegenda(cartela))
        bordasSemFilme.set(cartela, bordasDe(cartela, filme).filter((borda) => !borda).length);
      if (foiPosta(cartela)) return [cartela];
      const ficaram = naHoraDela(cartela, dono, (uma) => levar(uma, filme, riscado));
      if (!ficaram.length) sairam++;
      for (const parte of ficaram) antes.set(parte, antes.get(cartela)!);
      return ficaram;
    };
    for (const uma of deTexto) uma.textos = uma.textos.flatMap(acompanhar);
    devolver(partes);
    for (const trilha of deTexto) {
      // A caption whose words are gone would have the film go on in black for it.
      const sobra = (um: Cartela): boolean =>
        !ehEscrita(um) && um.inicio >= acaba && coube(um) && !antes.get(um)?.dono;
      trilha.textos = trilha.textos.filter((um) => !sobra(um));
      const { textos } = trilha;
      caberNoFilme(textos.filter(coube), (um) => antes.get(um)?.dono?.atraso, acaba);
      const passam = textos.filter((um) => um.fim > acaba && coube(um));
      for (const titulo of passam.filter(ehEscrita)) {
        const antesDele = textos.slice(0, textos.indexOf(titulo)).filter((um) => um.inicio < acaba);
        const anterior = antesDele.findLast((um) => ehEscrita(um) && noMesmoLugar(um, titulo));
        // The two share what is left of the film.
        acabarCom(titulo, acaba, anterior && (anterior.inicio + acaba) / 2);
      }
      // A voice may go on over black, but no caption that only stood until the next one.
      const [ultima, ...outras] = passam.filter((um) => !ehEscrita(um));
      const dita = ultima && ditasNoTempo(ultima).at(-1);
      if (dita && !outras.length && dita.fim <= acaba) mostrarEm(ultima, { fim: acaba });
      for (const um of textos.filter(soEscrita))
        if (duracaoDe(um) < duracaoDe(antes.get(um) ?? um) - ENCOSTADO) repartirDitas(um);
    }
    revezarLegendas(projeto, seguiam);
    return sairam;
  };
}

/** The captions that these clips would keep if they were all that is left of the film. The project stays as it is. */
export function legendasSoDe(
  projeto: Pick<Projeto, 'trilhas'>,
  clipes: readonly Clipe[],
): { trilha: Trilha; cartela: Cartela }[] {
  const trilhas = projeto.trilhas.map((trilha) => ({ ...trilha, textos: copiar(trilha.textos) }));
  const levarCartelas = acompanharFilme({ trilhas });
  for (const trilha of trilhas) trilha.clipes = trilha.clipes.filter((um) => clipes.includes(um));
  levarCartelas();
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.textos.filter(ehLegenda).map((cartela) => ({ trilha, cartela })));
}

/** Answers the parts that are left of it. */
export function levar(cartela: Cartela, filme: Filme, riscado: Riscado = () => false): Cartela[] {
  const [noInicio, noFim] = bordasDe(cartela, filme);
  // Most clips of a long film have only moved.
  if (noInicio && noFim && noInicio.lugar === noFim.lugar && soMoveu(noInicio)) {
    const passo = noInicio.t - cartela.inicio;
    if (passo) porEm(cartela, noInicio.t, cartela.fim + passo);
    return [cartela];
  }
  if (ditasDe(cartela).length && !soEscrita(cartela)) return levarFalada(cartela, filme, riscado);
  if (!ehEscrita(cartela)) return levarSemTempos(cartela, filme, riscado);
  levarEscrita(cartela, filme);
  return [cartela];
}

/** A title, or a copied caption: somebody wrote it, and the film says none of it. */
function ehEscrita(cartela: Cartela): boolean {
  return soEscrita(cartela) || !ehLegenda(cartela);
}

/** A caption that came without times keeps its text, and is gone once too little of its film is left. */
function levarSemTempos(cartela: Cartela, filme: Filme, riscado: Riscado): Cartela[] {
  const passo = (cartela.fim - cartela.inicio) / AMOSTRAS;
  const trechos = Array.from({ length: AMOSTRAS }, (_, i): Trecho => {
    const inicio = cartela.inicio + passo * i;
    return { inicio, fim: inicio + passo };
  });
  const momentos = trechos.map((trecho) => filme.em(trecho.inicio + passo / 2));
  const cortouFala = trechos.some((trecho, i) => foiRiscado(trecho, momentos[i], riscado));
  const restam = momentos.flatMap((agora) =>
    agora?.toca || (agora?.lugar?.cortado && !cortouFala) ? agora : [],
  );
  // Between clips that came apart, it stays where it had more.
  const centro = restam[restam.length >> 1];
  const sai = !centro || restam.length < AMOSTRAS * MENOR_PARTE;
  const aparados = new Set(trechos.flatMap((trecho) => filme.aparados(meioDe(trecho), !cartela._ouvidaEm)));
  if (aparados.size) guardar(sai ? cartela : { ...cartela, texto: '' }, [[...aparados]]);
  if (sai) return [];
  const [noInicio, noFim] = bordasDe(cartela, filme);
  const pontos = [noInicio ?? [], restam, noFim ?? []].flat();
  let de = pontos.indexOf(centro);
  let ate = de;
  while (de > 0 && seguidos(pontos[de - 1]!, pontos[de]!)) de--;
  while (ate < pontos.length - 1 && seguidos(pontos[ate]!, pontos[ate + 1]!)) ate++;
  const [primeiro, ultimo] = [pontos[de]!, pontos[ate]!];
  // Between two samples lies an edge of a clip that came apart from the next. Of one that only begins there, most was beside the card.
  porEm(
    cartela,
    primeiro === noInicio ? noInicio.t : Math.max(primeiro.pedaco!.inicio, primeiro.t - passo),
    ultimo === noFim ? noFim.t : Math.min(fimDoClipe(ultimo.pedaco!), ultimo.t + passo),
  );
  return [cartela];
}

/** Somebody typed it, and it shows none of the film's words: it keeps its length unless film inside it was cut out. */
function levarEscrita(cartela: Cartela, filme: Filme): void {
  const [noInicio, noFim] = bordasDe(cartela, filme);
  const dura = cartela.fim - cartela.inicio;
  const bordas = [noInicio, noFim];
  const moveu = bordas.every((borda) => borda && soMoveu(borda));
  const cortouDentro =
    !moveu && bordas.every((borda) => borda?.toca || borda?.lugar?.cortado) && seguidos(noInicio!, noFim!);
  const cortouComeco = !noInicio && noFim !== undefined;
  const perdido = moveu && noFim!.t - noInicio!.t > dura - ENCOSTADO ? 0 : filme.perdido(cartela);
  // A faster film is over sooner, and takes nobody less time to read.
  const inteiro = cortouDentro || cortouComeco ? dura - perdido : dura;
  const resta = inteiro < tempoDeLer(cartela) ? dura : inteiro;
  const comeca = noInicio?.t ?? (noFim ? noFim.t - inteiro : cartela.inicio);
  const fim = comeca + resta;
  // Over the next shot, it would tell something wrong.
  const ate = perdido && (noInicio || noFim) ? filme.ateOutro(cartela, { inicio: comeca, fim }) : fim;
  porEm(cartela, comeca, Math.min(fim, Math.max(ate, comeca + TEMPO_DE_LER)));
}

/** In less time, the last of the words that nobody says would never be lit. */
function repartirDitas(cartela: Cartela): void {
  const ditas = ditasDe(cartela);
  const textos = ditas.map(({ texto }) => texto);
  const tempos = repartir(textos, 0, duracaoDe(cartela));
  const suas = ditas.map((dita, i) => ({ ...dita, ...tempos[i]! }));
  Object.assign(cartela, comDitas(cartela, suas));
}

function duracaoDe({ inicio, fim }: Trecho): number {
  return fim - inicio;
}

/** Seconds that somebody needs for a typed text, as far as it had them. */
function tempoDeLer({ texto, inicio, fim }: Cartela): number {
  const palavras = palavrasDe(texto).length;
  return Math.max(TEMPO_DE_LER, Math.min(fim - inicio, palavras * TEMPO_POR_PALAVRA));
}

/** It would go on over black. One that would only flash up begins earlier, though not before `desde`. */
export function acabarCom(cartela: Cartela, acaba: number, desde = 0): void {
  const { inicio, fim } = cartela;
  if (inicio > acaba - TEMPO_DE_LER) {
    const comeca = Math.max(desde, acaba - (fim - inicio));
    porEm(cartela, comeca, comeca + fim - inicio);
  }
  mostrarEm(cartela, { fim: Math.min(cartela.fim, acaba) });
}

function soMoveu({ lugar }: Momento): boolean {
  return !lugar || lugar.passo !== undefined;
}
