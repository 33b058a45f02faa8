// The caption track, and the edits that add, split and remove its cards.

import {
  afastarTitulos,
  apagarCartela,
  cartelasAVista,
  cobertasPor,
  comModelo,
  comSegundo,
  comVisual,
  type Escritas,
  ehLegenda,
  ehTitulo,
  emCapitais,
  encadear,
  ficamSobrepostas,
  lugarDoTitulo,
  modeloDaCartela,
  partirCartela,
  posicaoDasLegendas,
  revezarLegendas,
  type Saem,
  semCobrirASeguinte,
  semTraducao,
  trilhaDasLegendas,
  visualDasLegendas,
} from '../../comum/cartelas.ts';
import { veioDeSrt } from '../../comum/legendas.ts';
import { TEMPO_DE_LER } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Cartela,
  FRESTA,
  fimDaImagem,
  porInicio,
  TEXTO_PADRAO,
  type Trecho,
  type Trilha,
} from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP, type ParaAsLegendas } from '../app/estado.ts';
import { encerrarGesto } from '../app/gesto.ts';
import { mudar } from '../app/historico.ts';
import { selecionar, selecionarNaLista } from '../app/selecao.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, comNumero, T } from '../i18n.ts';
import { ondeFicam, reposicionar } from '../previa.ts';
import { cursor, duracaoTotal } from '../timeline.ts';
import { adicionarTrilha } from '../trilhas/novas.ts';

/** The id of the field that holds the selected card's text, in the card's panel and in the caption list. */
export const CAMPO_DA_CARTELA = 'cartela-texto';

/** The text track that the person works on: the one whose card was chosen last, else the first. */
export function trilhaDeLegendas(): Trilha | undefined {
  const deTexto = APP.projeto.trilhas.filter(({ tipo }) => tipo === 'texto');
  return deTexto.find(({ id }) => id === APP.trilhaDasLegendas) ?? deTexto[0];
}

/** Adds the caption track when there is none. Call it before `mudar`, or that is no undo step of its own. */
export function trilhaDeTexto(): Trilha {
  // The tool bar lies in the area whose presses are watched, and a gesture would fold both steps into one.
  encerrarGesto();
  if (!trilhaDeLegendas()) adicionarTrilha('texto');
  return trilhaDeLegendas()!;
}

export function todasAsCartelas(): Cartela[] {
  return APP.projeto.trilhas.flatMap(({ textos }) => textos);
}

/** Captions unlike which the film has none: in what was chosen for its first ones, else in `modeloPadrao`. */
export function criarPrimeiras(campos: readonly Partial<Cartela>[], modeloPadrao: string): Cartela[] {
  const { modelo = modeloPadrao, fonte } = paraAsPrimeiras();
  return campos.map((um) => comModelo({ ...TEXTO_PADRAO, ...um }, modelo, fonte));
}

/** A film with captions of another kind has chosen the font alone. */
export function paraAsPrimeiras(): Pick<ParaAsLegendas, 'modelo' | 'fonte'> {
  const visual = visualDasLegendas(legendasOuvidas());
  return visual ? { fonte: visual.fonte ?? '' } : (APP.paraAsLegendas ?? {});
}

/** One that somebody types, who may have typed them all. */
export function criarCartela(campos: Partial<Cartela>): Cartela {
  const visual = visualDasLegendas(legendasOuvidas()) ?? visualDasLegendas(legendasDigitadas());
  return visual ? comVisual({ ...TEXTO_PADRAO, ...campos }, visual) : criarPrimeiras([campos], 'karaoke')[0]!;
}

/** What is said, also in the words of a subtitle file where there are no others. */
export function legendasOuvidas(): readonly Cartela[] {
  return semTraducao(todasAsCartelas().filter(ehLegenda));
}

/** Earlier versions marked no title, but gave it a look that no model has. */
function legendasDigitadas(): readonly Cartela[] {
  return APP.projeto.trilhas.flatMap(({ textos }) =>
    textos.filter((cartela) => !ehTitulo(cartela, textos) && modeloDaCartela(cartela)),
  );
}

/**
 * Captions that look like most of the film's, and are in capitals if those beside them are: all but the ones that `saem`. The
 * first ones look like `criarPrimeiras` tells, and stand beside those of a subtitle file, which may translate them.
 */
export function criarLegendas(
  campos: readonly Partial<Cartela>[],
  modeloPadrao: string,
  saem: { has(cartela: Cartela): boolean } = new Set(),
): Cartela[] {
  const legendas = legendasOuvidas();
  const visual = visualDasLegendas(legendas);
  if (!visual) return criarPrimeiras(campos, modeloPadrao);
  const altas = emCapitais(legendas.filter((legenda) => !saem.has(legenda)));
  // Those that follow the speech word by word stand until the next one begins.
  const seguem = legendas.filter(({ palavras }) => palavras).length > legendas.length / 2;
  const novas = campos.map((um) => {
    const nova = comVisual({ ...TEXTO_PADRAO, ...um }, visual);
    const ditas = seguem && !nova.palavras && nova._ditas;
    return {
      ...nova,
      ...(altas && { texto: nova.texto.toUpperCase() }),
      ...(ditas && { palavras: ditas, _ditas: undefined }),
    };
  });
  return legendas.some(veioDeSrt) ? emLugarLivre(novas, saem) : novas;
}

/** Captions that nobody has given a place, where they cover no others that are read with them, as in a second language. */
export function emLugarLivre(
  novas: readonly Cartela[],
  saem: { has(cartela: Cartela): boolean } = new Set(),
): Cartela[] {
  const outras = cartelasAVista(APP.projeto).filter((cartela) => !saem.has(cartela));
  const usual = novas[0]?.posicao ?? TEXTO_PADRAO.posicao;
  const posicao = posicaoDasLegendas(novas, outras, ondeFicam(), usual);
  return novas.map((nova) => ({ ...nova, posicao }));
}

/** Onto the caption track, as one undo step. `escolher` selects the first of them by its place. */
export function porCartelas(
  rotulo: string,
  novas: readonly Cartela[],
  escolher?: (trilha: Trilha, indice: number) => void,
): void {
  const trilha = trilhaDeTexto();
  mudar(rotulo, () => {
    trilha.textos = [...trilha.textos, ...novas].sort(porInicio);
    escolher?.(trilha, trilha.textos.indexOf(novas[0]!));
  });
}

/** Where `porLegendas` puts them. */
export function trilhaPara(legendas: readonly Cartela[], noLugarDe: readonly Cartela[] = []): Trilha {
  const escolhida = trilhaDeTexto();
  return trilhasCom(noLugarDe)[0] ?? trilhaDasLegendas(APP.projeto.trilhas, legendas, escolhida);
}

/** Those on which any of these cards stands. */
export function trilhasCom(cartelas: readonly Cartela[]): Trilha[] {
  const suas = new Set(cartelas);
  return APP.projeto.trilhas.filter(({ textos }) => textos.some((cartela) => suas.has(cartela)));
}

/**
 * The same for captions, which may replace others. `escritas` is the project's list by which they were made. Under a
 * transition, they take turns with those of the neighbouring clip, and a title in their place goes to the top. Answers the cards
 * that they have become.
 */
export function porLegendas(
  rotulo: string,
  novas: readonly Cartela[],
  { noLugarDe = new Map(), escritas }: { noLugarDe?: Saem; escritas?: Escritas } = {},
): readonly Cartela[] {
  const saem = [...noLugarDe.keys()];
  const trilha = trilhaPara(novas, saem);
  // An empty list would look as if there were none.
  if (!trilhaDeLegendas()?.textos.length) APP.trilhaDasLegendas = trilha.id;
  const postas = semCobrirASeguinte(encadear(novas), fimDaImagem(APP.projeto)).map((posta) =>
    comSegundo(APP.projeto, posta),
  );
  mudar(rotulo, () => {
    if (escritas) APP.projeto._escritas = escritas;
    for (const uma of trilhasCom(saem))
      uma.textos = uma.textos.flatMap((cartela) => noLugarDe.get(cartela) ?? cartela);
    trilha.textos = [...trilha.textos, ...postas].sort(porInicio);
    revezarLegendas(APP.projeto);
    for (const { partes, lugar } of afastarTitulos(APP.projeto, postas, ondeFicam()))
      for (const parte of partes) Object.assign(parte, lugar);
  });
  return postas;
}

export function adicionarTitulo(): void {
  if (recusarTrancada(trilhaDeTexto())) return;
  const tempos = temposDaNova(arredondar(cursor(), 2), 3);
  // A hair before its start, the stage would show nothing of what is typed.
  reposicionar(cursor(tempos.inicio));
  const titulo: Cartela = {
    ...TEXTO_PADRAO,
    texto: T('Seu título'),
    origem: 'titulo',
    ...tempos,
    animacao: 'nenhuma',
    tamanho: 1.2,
  };
  const [outras, onde] = [cartelasAVista(APP.projeto), ondeFicam()];
  Object.assign(titulo, lugarDoTitulo([titulo], outras, onde));
  const sobreOutra = outras.some((outra) => ficamSobrepostas(titulo, outra, onde));
  APP.abaDir = 'texto';
  porCartelas(chave('título'), [titulo], ({ id }, indice) =>
    selecionar({ trilha: id, tipo: 'texto', indice }),
  );
  aviso(
    sobreOutra
      ? T('título adicionado por cima de outro texto — arraste-o para um lugar livre')
      : T('título adicionado — escreva para trocar o texto'),
  );
}

/**
 * Makes an edit after which letters may be larger, or captions stand elsewhere. A title that they come to stand over goes out of
 * their way; one that stood over captions before is meant to.
 */
export function afastandoTitulos(editar: () => void): void {
  const onde = ondeFicam();
  const cartelas = cartelasAVista(APP.projeto);
  const legendas = cartelas.filter(ehLegenda);
  const cobriam = new Set(
    cartelas.filter(
      (uma) => !ehLegenda(uma) && cobertasPor(legendas, [uma], (cartela) => onde(cartela, uma._formato)),
    ),
  );
  editar();
  for (const { partes, lugar } of afastarTitulos(APP.projeto, legendas, ondeFicam()))
    if (!partes.some((parte) => cobriam.has(parte))) for (const parte of partes) Object.assign(parte, lugar);
}

/** An empty card at the playhead, or behind those that were typed there; with `escrever`, the caret goes into its row of the caption list. */
export function novaCartela({ escrever = false } = {}): void {
  const { inicio, fim } = temposDaNova(cursor(), DURA_A_NOVA);
  const ultima = ultimaDasEscritas(inicio);
  const acaba = livreAte(inicio);
  const tempos = ultima
    ? temposDepoisDe(ultima)
    : { inicio, fim: acaba - inicio >= TEMPO_DE_LER ? Math.min(fim, acaba) : fim };
  if (tempos.inicio !== cursor()) reposicionar(cursor(tempos.inicio));
  const nova = criarCartela(tempos);
  porCartelas(chave('nova cartela'), [nova], (trilha, indice) => {
    if (ultima) ultima.fim = Math.min(ultima.fim, nova.inicio);
    if (escrever) selecionarNaLista(trilha, indice);
  });
  if (escrever) escreverNoPainel();
}

/** Captions that are typed one after the other are read so, too: the last one of those that stand at `t` and right behind it. */
function ultimaDasEscritas(t: number): Cartela | undefined {
  const textos = trilhaDeLegendas()?.textos ?? [];
  return textos
    .filter((uma) => !ehLegenda(uma) && !ehTitulo(uma, textos))
    .sort(porInicio)
    .reduce<Cartela | undefined>((ultima, uma) => {
      const livre = ultima?.fim ?? t;
      return uma.inicio - FRESTA < livre && livre < uma.fim ? uma : ultima;
    }, undefined);
}

/** Where it ends; without room there, in the second half of its time, as long as both can be read. */
function temposDepoisDe({ inicio, fim }: Cartela): Trecho {
  const acaba = livreAte(inicio);
  const resta = acaba - fim;
  if (resta >= TEMPO_DE_LER) return { inicio: fim, fim: arredondar(Math.min(fim + DURA_A_NOVA, acaba), 3) };
  return resta > -FRESTA && acaba - inicio >= 2 * TEMPO_DE_LER
    ? { inicio: arredondar((inicio + acaba) / 2, 2), fim: acaba }
    : { inicio: fim, fim: arredondar(fim + DURA_A_NOVA, 3) };
}

/** Until the next caption begins that somebody speaks, or the film ends. Before `t` where one is read then. */
function livreAte(t: number): number {
  const seguintes = legendasOuvidas().filter(({ fim }) => fim > t + FRESTA);
  return seguintes.reduce((ate, { inicio }) => Math.min(ate, inicio), fimDaImagem(APP.projeto));
}

/** Seconds. */
const DURA_A_NOVA = 2;
/** Seconds. The needle is at the film's end there, and a card begins so much before that. */
const [NO_FIM, ANTES_DO_FIM] = [1, 3];

/**
 * When a new card is shown for which the needle stands at `t`. It ends with the last picture, unless a hand has put the
 * needle further behind that: there it is wanted over black.
 */
function temposDaNova(t: number, dura: number): Trecho {
  const acaba = fimDaImagem(APP.projeto);
  // Playing stops where the last card or sound ends.
  const parou = Math.abs(t - duracaoTotal()) < FRESTA;
  if (acaba === Number.POSITIVE_INFINITY || (t > acaba && !parou))
    return { inicio: t, fim: arredondar(t + dura, 3) };
  const inicio = t > acaba - NO_FIM ? arredondar(Math.max(0, acaba - ANTES_DO_FIM), 2) : t;
  return { inicio, fim: arredondar(Math.min(inicio + dura, acaba), 3) };
}

export function dividirCartela(trilha: Trilha, i: number): void {
  const cartela = trilha.textos[i];
  const metades = cartela && partirCartela(cartela);
  if (!metades) {
    aviso(T('cartela com uma palavra só'));
    return;
  }
  mudar(chave('dividir cartela'), () => {
    const segunda = comSegundo(APP.projeto, metades[1], cartela);
    Object.assign(cartela, metades[0]);
    trilha.textos.splice(i + 1, 0, segunda);
  });
}

export function removerCartela(trilha: Trilha, i: number): void {
  mudar(chave('remover cartela'), () => apagarCartela(APP.projeto, trilha, trilha.textos[i]!));
  aviso(T('cartela removida — ⌘Z desfaz'));
}

/** "1 cartela", "3 cartelas" */
export function contarCartelas(quantas: number): string {
  return comNumero(quantas, quantas === 1 ? T('cartela') : T('cartelas'));
}

/** Selects the whole text, so that typing replaces it. */
export function escreverNoPainel(): void {
  const campo = document.getElementById(CAMPO_DA_CARTELA);
  if (!(campo instanceof HTMLTextAreaElement)) return;
  campo.focus();
  campo.select();
  campo.scrollIntoView({ block: 'nearest' });
}
