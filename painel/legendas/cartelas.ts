// The caption track, and the edits that add, split and remove its cards.

import {
  acabarComATomada,
  afastarTitulos,
  apagarCartela,
  cartelasAVista,
  comModelo,
  comSegundo,
  comVisual,
  type Escritas,
  ehLegenda,
  ehTitulo,
  emCapitais,
  encadear,
  escritasSobre,
  modeloDaCartela,
  mostraTextos,
  noFormatoDe,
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
import { type Cartela, fimDaImagem, porInicio, TEXTO_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP, type ParaAsLegendas } from '../app/estado.ts';
import { encerrarGesto } from '../app/gesto.ts';
import { mudar } from '../app/historico.ts';
import { anotarOuvidas } from '../app/versoes.ts';
import { chave, comNumero, T } from '../i18n.ts';
import { ondeFicam } from '../previa.ts';
import { adicionarTrilha } from '../trilhas/novas.ts';

/** The id of the field that holds the selected card's text, in the card's panel and in the caption list. */
export const CAMPO_DA_CARTELA = 'cartela-texto';

/** The text track that the person works on: the one whose card was chosen last, else the first. */
export function trilhaDeLegendas(): Trilha | undefined {
  const deTexto = APP.projeto.trilhas.filter(({ tipo }) => tipo === 'texto');
  return deTexto.find(({ id }) => id === APP.trilhaDasLegendas) ?? deTexto[0];
}

/**
 * Where new cards go: never onto a hidden track, where nobody would see them. Adds a track when there is none. Call it before
 * `mudar`, or that is no undo step of its own.
 */
export function trilhaDeTexto(): Trilha {
  // The tool bar lies in the area whose presses are watched, and a gesture would fold both steps into one.
  encerrarGesto();
  const achar = (): Trilha | undefined => {
    const escolhida = trilhaDeLegendas();
    if (escolhida && mostraTextos(escolhida)) return escolhida;
    return APP.projeto.trilhas.findLast((trilha) => mostraTextos(trilha) && !trilha.trancada);
  };
  if (!achar()) adicionarTrilha('texto');
  return achar()!;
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
  if (visual) return { fonte: visual.fonte ?? '' };
  const digitadas = visualDasLegendas(legendasDigitadas());
  return { ...(digitadas && { fonte: digitadas.fonte ?? '' }), ...APP.paraAsLegendas };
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
  const naLista = trilhaDeLegendas();
  if (!naLista?.textos.length || !mostraTextos(naLista)) APP.trilhaDasLegendas = trilha.id;
  const emOrdem = acabarComATomada(APP.projeto, encadear(novas));
  const postas = semCobrirASeguinte(emOrdem, fimDaImagem(APP.projeto)).map((posta) =>
    comSegundo(APP.projeto, posta),
  );
  mudar(rotulo, () => {
    if (escritas) APP.projeto._escritas = escritas;
    anotarOuvidas(novas.flatMap(({ _ouvidaEm }) => _ouvidaEm ?? []));
    for (const uma of trilhasCom(saem))
      uma.textos = uma.textos.flatMap((cartela) => noLugarDe.get(cartela) ?? cartela);
    trilha.textos = [...trilha.textos, ...postas].sort(porInicio);
    revezarLegendas(APP.projeto);
    for (const { partes, lugar } of afastarTitulos(APP.projeto, postas, ondeFicam()))
      for (const parte of partes) Object.assign(parte, lugar);
  });
  return postas;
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
      (uma) => !ehLegenda(uma) && escritasSobre(legendas, [uma], noFormatoDe(uma, APP.projeto, onde)),
    ),
  );
  editar();
  for (const { partes, lugar } of afastarTitulos(APP.projeto, legendas, ondeFicam()))
    if (!partes.some((parte) => cobriam.has(parte))) for (const parte of partes) Object.assign(parte, lugar);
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
