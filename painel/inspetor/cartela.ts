// The panel of one text card, a title or a caption: its text, its times and its look.

import type { Opcao } from '../../comum/api.ts';
import { comAnimacao, comTempo, lugarDeNome, notarLugar } from '../../comum/cartelas.ts';
import { ANIMACOES_INTEIRAS } from '../../comum/legendas.ts';
import { type Cartela, TEXTO_PADRAO, type Trecho, type Trilha } from '../../comum/projeto.ts';
import { APP, catalogo } from '../app/estado.ts';
import { dialogoImportar } from '../cromo/importar.ts';
import { chave, T } from '../i18n.ts';
import { comNegrito } from '../kit/el.ts';
import { CAMPO_DA_CARTELA } from '../legendas/cartelas.ts';
import { assumirLugar, lugaresCedidos } from '../previa.ts';
import { abrirListaDeLegendas } from './abas.ts';
import { bloco } from './bloco.ts';
import { aoVivo } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import {
  barras,
  botao,
  campo,
  dica,
  type LinhaDeBarra,
  type LinhaDeNumero,
  linhaBotoes,
  linhaDeNumero,
  selecao,
  seletorDeCor,
} from './linhas.ts';
import { blocoNarrar } from './narrar.ts';
import { textoDaCartela } from './texto-da-cartela.ts';

/** Gives the function that writes one field of the card. */
type Muda = (nome: string) => (valor: string | number) => boolean;

/**
 * Shared by both time fields, so they step and round alike.
 */
const SEGUNDOS = { passo: 0.05, casas: 2, sufixo: 's' };
const DESLOCAMENTO = { min: -0.5, max: 0.5, padrao: 0, casas: 3, bipolar: true };

/**
 * The minimums hold for each field alone and don't compare start with end. That relation is left
 * to `comTempo`, which gets both times.
 */
export const TEMPOS: readonly LinhaDeNumero<'inicio' | 'fim'>[] = [
  { campo: 'inicio', rotulo: chave('Início‖no tempo'), min: 0, ...SEGUNDOS },
  { campo: 'fim', rotulo: chave('Fim'), min: 0.1, ...SEGUNDOS },
];

/**
 * `DO_LUGAR` takes its names from these rows: a row added here also counts as part of the card's
 * place, and changing it calls `assumirLugar`.
 */
const MEDIDAS: readonly LinhaDeBarra<'tamanho' | 'deslocaX' | 'deslocaY'>[] = [
  { campo: 'tamanho', rotulo: chave('Tamanho'), min: 0.4, max: 2.5, padrao: 1, casas: 2 },
  { campo: 'deslocaX', rotulo: chave('X'), ...DESLOCAMENTO },
  { campo: 'deslocaY', rotulo: chave('Y'), ...DESLOCAMENTO },
];

/**
 * Through `comoOpcoes` each word is both the label's key and the value written into the card, so
 * rewording one changes what is stored.
 */
const ESTILOS = [chave('contorno'), chave('caixa'), chave('sombra')];
const POSICOES = [chave('topo'), chave('centro'), chave('baixo')];

/** What says where a card stands in the frame. */
const DO_LUGAR: ReadonlySet<string> = new Set(['posicao', ...MEDIDAS.map(({ campo }) => campo)]);

/**
 * Used for every field but the colour, the times included, so their changes carry the same undo
 * label.
 */
const DO_TEXTO = { rotulo: chave('texto'), espera: 300 };
const DA_COR = { rotulo: chave('cor do texto'), espera: 400 };

/**
 * `muda` takes the field's name first and the value later, so that `muda('fonte')` can be handed
 * straight to a control as its change handler.
 */
export function inspetorTexto(trilha: Trilha, cartela: Cartela): HTMLElement[] {
  const muda: Muda = (nome) => (valor) =>
    aoVivo(trilha, nome === 'cor' ? DA_COR : DO_TEXTO, () => {
      // Comes before the write, so the value just chosen is the one that stays in the card.
      if (DO_LUGAR.has(nome)) assumirLugar([cartela]);
      // Only a size set by hand drops this mark. The offsets and the position leave it alone.
      if (nome === 'tamanho') delete cartela._menorEm;
      // An animation or a position isn't stored as the bare name: the helper returns an object
      // that is merged into the card, so one choice may change several fields.
      if (nome === 'animacao') Object.assign(cartela, comAnimacao(cartela, String(valor)));
      else if (nome === 'posicao') Object.assign(cartela, lugarDeNome(String(valor)));
      else cartela[nome] = valor;
    });
  // Made once for the whole panel, since both time rows must share its memory to notice a switch
  // from one field to the other.
  const mudarTempo = aoMudarTempo(cartela);
  const texto = textoDaCartela(cartela, {
    trilha,
    rajada: { ...DO_TEXTO, espera: 400 },
  });
  texto.id = CAMPO_DA_CARTELA;
  // The style section reads a copy of the card, overlaid with the place from `lugaresCedidos` if
  // there is one. It must not write to that copy: changes go through `muda`, which holds the real
  // card.
  return [
    bloco('', botao(chave('modelos de legenda'), abrirListaDeLegendas, { sinal: '⟨', classe: 'cheio' })),
    bloco(
      chave('Texto'),
      campo(chave('Texto'), texto),
      ...TEMPOS.map((linha) =>
        linhaDeNumero(linha, {
          atuais: cartela,
          mudar: (qual, t) => aoVivo(trilha, DO_TEXTO, (primeira) => mudarTempo(qual, t, primeira)),
        }),
      ),
    ),
    estiloDeTexto({ ...cartela, ...lugaresCedidos(cartela).get(cartela) }, muda),
    blocoNarrar(cartela),
  ];
}

/**
 * Writes what is set in the fields of its times. A run of changes counts from where the card stood before it: one that is dragged
 * past the other end would lose its length on the way.
 */
export function aoMudarTempo(
  cartela: Cartela,
): (qual: 'inicio' | 'fim', t: number, primeira: boolean) => void {
  let antes: (Trecho & { qual: string }) | undefined;
  return (qual, t, primeira) => {
    // A new run begins with a new burst or when the other field is touched. If the start goes from
    // 2 to 3 and then the end is edited, the end counts from the card as it stands by then, not
    // from the start of 2.
    if (primeira || antes?.qual !== qual) antes = { qual, inicio: cartela.inicio, fim: cartela.fim };
    // Read before the merge, which overwrites it; afterwards the difference would come out as 0.
    const { inicio } = cartela;
    Object.assign(cartela, comTempo(antes, qual, t));
    // The shift is counted from the previous change, not from `antes`: a start that goes 2, 2.5, 3
    // reports 0.5 twice, which adds up to the whole move. A change that leaves the start in place
    // reports nothing.
    if (cartela.inicio !== inicio) notarLugar(APP.projeto, cartela, cartela.inicio - inicio);
  };
}

function estiloDeTexto(cartela: Cartela, muda: Muda): HTMLElement {
  const { animacoesLegenda, sfxLegenda } = catalogo();
  // True only for an animation from the catalogue's list. Those in `ANIMACOES_INTEIRAS` move the
  // card as a whole, and for them the sound choice is disabled and the hint says what is needed.
  const porPalavra = animacoesLegenda.some(({ id }) => id === cartela.animacao);
  const sfx = cartela.sfx ?? TEXTO_PADRAO.sfx;
  const efeito = selecao(sfxLegenda, sfx, muda('sfx'));
  // Disabling doesn't clear the card's `sfx`, so the choice is there again when a word animation
  // returns.
  efeito.disabled = !porPalavra;
  const dicaDoEfeito =
    sfxLegenda.find(({ id }) => id === sfx)?.dica ||
    chave('movimento da cartela inteira, em cima do destaque da palavra');
  const animacoes = [...comoOpcoes(ANIMACOES_INTEIRAS), ...animacoesLegenda];

  return bloco(
    chave('Estilo'),
    linhaDeFonte(cartela.fonte, muda('fonte')),
    linhaBotoes(botaoImportarFonte()),
    campo(chave('Estilo'), selecao(comoOpcoes(ESTILOS), cartela.estilo, muda('estilo'))),
    campo(chave('Posição'), selecao(comoOpcoes(POSICOES), cartela.posicao, muda('posicao'))),
    campo(chave('Animação'), selecao(animacoes, cartela.animacao, muda('animacao'))),
    campo(chave('Movimento SFX'), efeito),
    porPalavra ? dica(T(dicaDoEfeito)) : dicaSemEfeito(),
    campo(chave('Cor'), segurarPainel(seletorDeCor(cartela.cor, muda('cor')), DA_COR.rotulo)),
    ...barras(MEDIDAS, { atuais: cartela, mudar: (nome, valor) => muda(nome)(valor) }),
  );
}

/**
 * The catalogue's names are marked `literal`, while the system default carries a translation key.
 */
export function linhaDeFonte(fonte: string, aoMudar: (id: string) => boolean): HTMLElement {
  const fontes = catalogo().fontes.map(({ id, nome }) => ({ id, nome, literal: true as const }));
  const opcoes = [{ id: '', nome: chave('Padrão do sistema') }, ...fontes];
  return campo(chave('Fonte'), selecao(opcoes, fonte, aoMudar));
}

export function botaoImportarFonte(): HTMLElement {
  return botao(chave('Importar fonte'), () => dialogoImportar('fonte'), { sinal: '+' });
}

/**
 * The id doubles as the name, so this suits only lists whose stored values are also translation
 * keys.
 */
function comoOpcoes(ids: readonly string[]): Opcao[] {
  return ids.map((id) => ({ id, nome: id }));
}

function dicaSemEfeito(): HTMLElement {
  // The words for the placeholder are translated on their own and then set in bold, so each
  // translation must keep `{porpalavra}` as it is.
  const frase = T(
    'Disponível com legenda {porpalavra} — gere a legenda automática ou escolha uma animação de karaokê.',
  );
  return dica(...comNegrito(frase, { porpalavra: T('por palavra') }));
}
