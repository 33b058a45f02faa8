// The elements that modules find by id, each with its tag.

type Tabela = Record<string, keyof HTMLElementTagNameMap>;

/**
 * `as const` keeps each tag as a literal type, which the typed lookup below depends on, while
 * `satisfies` rejects a tag that HTML doesn't have. An entry here must be in the page at start-up,
 * because `conferirElementos` looks up each of them.
 */
const DA_MARCACAO = {
  // Top bar
  topo: 'header',
  'topo-logo': 'button',
  'b-biblioteca': 'button',
  salvo: 'span',
  modos: 'nav',
  'topo-nome': 'button',
  'topo-formatos': 'div',
  'b-paleta': 'button',
  't-desfazer': 'button',
  't-refazer': 'button',
  'm-editar': 'button',
  'm-projeto': 'button',
  'm-layout': 'button',
  'm-config': 'button',
  'topo-exportar': 'button',
  'topo-maquina': 'span',
  corpo: 'main',

  // Quick screen
  'tela-rapido': 'section',
  'r-midia': 'div',
  'r-conta': 'span',
  'r-pastas': 'select',
  'r-subir': 'button',
  'r-importar': 'button',
  'r-grade': 'div',
  'r-receita': 'div',
  'r-receitas': 'div',
  'r-gancho': 'input',
  'r-legenda': 'select',
  'r-corte': 'select',
  'r-formato': 'select',
  'r-resolucao': 'select',
  'r-nome': 'input',
  'r-exportar': 'button',
  'r-motivo': 'p',

  // Text screen
  'tela-texto': 'section',
  'tx-col-clipes': 'div',
  'tx-clipes': 'div',
  'tx-col-fala': 'div',
  'tx-nome': 'h2',
  'tx-busca': 'input',
  'tx-achados': 'span',
  'tx-fala': 'div',
  'tx-transcrever': 'button',
  'tx-silencios': 'button',
  'tx-hesitacoes': 'button',
  'tx-restaurar': 'button',
  'tx-vocabulario': 'button',
  'tx-resumo': 'span',
  'tx-col-aplicar': 'div',
  'tx-lado': 'div',

  // Library
  'tela-estudio': 'section',
  'col-esq': 'aside',
  'abas-esq': 'nav',
  'sub-esq': 'nav',
  'sub-fechar-diretor': 'button',
  'nav-midia': 'div',
  'e-importar': 'button',
  'e-pastas': 'select',
  'e-subir': 'button',
  'vista-midia': 'div',
  'seg-midia': 'div',
  'e-busca': 'input',
  'lista-esq': 'div',

  // Preview
  'col-centro': 'section',
  palco: 'div',
  quadro: 'div',
  'video-fundo': 'video',
  'fundo-b': 'canvas',
  video: 'video',
  'video-b': 'video',
  'video-cima': 'video',
  'video-mascara': 'video',
  'tela-cor': 'canvas',
  'tela-cima': 'canvas',
  'camada-texto': 'canvas',
  'palco-vazio': 'p',
  gizmo: 'div',
  giro: 'i',
  transporte: 'div',
  'tp-esq': 'div',
  'tp-dir': 'div',
  'e-qualidade': 'select',
  'e-proxy': 'button',
  'e-zoom': 'button',
  't-tela-cheia': 'button',

  // Inspector
  'col-dir': 'aside',
  'abas-dir': 'nav',
  inspetor: 'div',

  // Timeline region
  tl: 'section',
  'im-pecas': 'div',
  'tl-ferramentas': 'div',
  'tl-total': 'output',
  'rec-barra': 'div',
  'rec-disparar': 'button',
  'rec-trilha': 'span',
  'rec-tempo': 'span',
  'rec-estado': 'span',
  'rec-fonte': 'select',
  'rec-canais': 'div',
  'rec-canal': 'select',
  'rec-vu-e': 'i',
  'rec-vu-d': 'i',
  'rec-pico': 'span',
  'rec-aviso': 'span',
  'rec-desarmar': 'button',
  'tl-corpo': 'div',
  'tl-cabecas': 'div',
  'tl-tela': 'div',
  'tl-canvas': 'canvas',
  'tl-mestre': 'div',
  'mestre-vu-e': 'i',
  'mestre-vu-d': 'i',
  'mestre-fader': 'input',
  'mestre-db': 'output',

  // Footer
  pe: 'footer',
  estado: 'span',
  'chip-proxies': 'span',
  'pe-exportacao': 'span',
  'pe-barra': 'div',
  'selo-rede': 'button',
  'b-diretor': 'button',

  // What floats
  veu: 'div',
  dialogo: 'div',
  aviso: 'div',
} as const satisfies Tabela;

/** These exist once the chrome has been built. */
const DO_CROMO = {
  'topo-formato': 'button',
  'menu-formatos': 'div',
  't-inicio': 'button',
  't-tocar': 'button',
  't-fim': 'button',
  't-tempo': 'span',
  't-total': 'span',
  'fer-contexto': 'div',
  'fer-fixas': 'div',
  't-lamina': 'button',
  't-mao': 'button',
  't-ripple': 'button',
  't-imas': 'button',
  't-menos': 'button',
  't-zoom': 'input',
  't-mais': 'button',
  't-ajustar': 'button',
} as const satisfies Tabela;

/**
 * Lookups go by both tables together. If an id stood in both, the tag from `DO_CROMO` would win,
 * being spread last.
 */
const elementos = { ...DA_MARCACAO, ...DO_CROMO };

export type IdDeElemento = keyof typeof elementos;
/**
 * Goes from id to tag to DOM class: 'tl-canvas' gives 'canvas', which gives HTMLCanvasElement.
 * Callers so get the exact element type without a cast, and changing a tag in the table changes
 * the type wherever that id is looked up.
 */
type ElementoDe<Id extends IdDeElemento> = HTMLElementTagNameMap[(typeof elementos)[Id]];

/** Looked up at every call: some are rebuilt, and the video is exchanged at a cut. */
export function elemento<Id extends IdDeElemento>(id: Id): ElementoDe<Id> {
  const achado = document.getElementById(id);
  // A missing element and one with another tag end in the same error, so callers never have to
  // handle null. For 't-zoom' the message names input#t-zoom.
  if (!ehOEsperado(achado, id)) throw new Error(`A página não tem o elemento ${elementos[id]}#${id}.`);
  return achado;
}

/** So that a missing one fails at start-up, not at the click that needs it. */
export function conferirElementos(): void {
  // Only the markup's ids are checked: those of `DO_CROMO` would throw if this ran before the
  // chrome is built, and they are checked whenever they are looked up. The first failure throws
  // and ends the loop. The cast is needed because `Object.keys` answers plain strings.
  for (const id of Object.keys(DA_MARCACAO) as IdDeElemento[]) elemento(id);
}

/**
 * The compiler takes this predicate on trust, so the tag comparison is all that backs the type
 * that `elemento` promises. `localName` is lower case for HTML elements, as the table's tags are,
 * whereas `tagName` would be upper case and never match. For null the optional chain gives
 * undefined, which equals no tag, so a missing element fails too.
 */
function ehOEsperado<Id extends IdDeElemento>(achado: HTMLElement | null, id: Id): achado is ElementoDe<Id> {
  return achado?.localName === elementos[id];
}
