// The library's list of the four ways to make sound. Each entry only opens the tool that does the work.

import { ehLegenda } from '../../comum/cartelas.ts';
import { veioDeSrt } from '../../comum/legendas.ts';
import { type Cartela, contem } from '../../comum/projeto.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionar } from '../app/selecao.ts';
import { redesenhar, VISTAS } from '../app/vistas.ts';
import { QAUDIO } from '../audio-local.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { repintar } from '../kit/repintar.ts';
import { CAMPO_DA_CARTELA, criarCartela, porCartelas, trilhaDeTexto } from '../legendas/cartelas.ts';
import { cursor } from '../timeline.ts';
import { trilhaParaGravar } from '../trilhas/novas.ts';
import { botaoDaLista } from './listas.ts';
import { trocarModo } from './telas.ts';

/**
 * `rot` and `detalhe` are keys, translated at each painting.
 */
type Entrada = { id: string; ic: NomeDeIcone; rot: string; detalhe: string; acao: () => unknown };

const ENTRADAS: readonly Entrada[] = [
  {
    id: 'ca-trilha',
    ic: 'som',
    rot: chave('Trilha musical'),
    detalhe: chave('instrumental, criada neste Mac no estilo e na duração que você pedir'),
    // Reaches for the tool at the press, not while this module loads.
    acao: () => QAUDIO.dialogoTrilha(),
  },
  {
    id: 'ca-narrar',
    ic: 'legenda',
    rot: chave('Narrar um texto'),
    detalhe: chave('a cartela vira locução: vozes neurais em português e as do sistema'),
    acao: narrarUmTexto,
  },
  {
    id: 'ca-clonar',
    ic: 'perfil',
    rot: chave('Clonar minha voz'),
    detalhe: chave('só com a autorização do dono da voz; o perfil não sai do Mac'),
    acao: () => QAUDIO.dialogoClonar(),
  },
  {
    id: 'ca-gravar',
    ic: 'gravar',
    rot: chave('Gravar com o microfone'),
    detalhe: chave('arma a trilha de áudio; o take cai na agulha'),
    acao: armarParaGravar,
  },
];

/**
 * The length of a new, still empty card: with the needle at 12 s it lasts until 15 s.
 */
const SEGUNDOS_DA_CARTELA = 3;

export function pintarCriarAudio(alvo: HTMLElement): void {
  const botoes = ENTRADAS.map(({ id, ic: icone, rot, detalhe, acao }) =>
    Object.assign(botaoDaLista('acao', { figura: ic(icone, 20), nome: T(rot), detalhe: T(detalhe) }, acao), {
      id,
    }),
  );
  repintar(alvo, ...botoes);
}

/** Opens the selected card in the inspector; else the one under the playhead; else a new one. */
export function narrarUmTexto(): void {
  // Switches first, because the card is shown in the studio's inspector.
  if (APP.modo !== 'estudio') trocarModo('estudio');
  const agora = cursor();
  // The order matters: a card is created only when neither search finds one, so pressing again on
  // a fitting card adds nothing to the project.
  const alvo = cartelaSelecionada() ?? cartelaEm(agora) ?? novaCartelaEm(agora);
  if (!alvo) return;
  // The tab and the selection are both set before the one redraw, which then shows the card's
  // text.
  APP.abaDir = 'texto';
  selecionar({ ...alvo });
  redesenhar();
  const campo = document.getElementById(CAMPO_DA_CARTELA);
  // An empty card has to be written first, so its field gets the focus. With text in it, or
  // without the field, the narration controls are brought into view instead.
  if (campo instanceof HTMLTextAreaElement && !campo.value) campo.focus();
  else document.querySelector('.narrar')?.scrollIntoView({ block: 'nearest' });
}

/**
 * The first match in the order of the tracks wins. Cards that are already heard are passed over,
 * so one beneath a spoken caption can still be found.
 */
function cartelaEm(t: number): Selecao | null {
  for (const { id, textos } of APP.projeto.trilhas) {
    const indice = textos.findIndex((cartela) => contem(cartela, t) && !foiOuvida(cartela));
    if (indice >= 0) return { trilha: id, tipo: 'texto', indice };
  }
  return null;
}

/**
 * Gives back the selection itself, but only while it points at an existing text card. Otherwise
 * the search goes on at the needle.
 */
function cartelaSelecionada(): Selecao | null {
  const achado = itemSelecionado();
  return achado?.tipo === 'texto' && achado.item && !foiOuvida(achado.item) ? APP.selecao : null;
}

/** Somebody says it already. A caption file may bring what nobody says, such as a translation. */
function foiOuvida(cartela: Cartela): boolean {
  return ehLegenda(cartela) && !veioDeSrt(cartela);
}

/** Null when the text track is locked. */
function novaCartelaEm(inicio: number): Selecao | null {
  const trilha = trilhaDeTexto();
  // Asked before anything is created, so a locked track is left as it was and the caller stops.
  if (recusarTrancada(trilha)) return null;
  const nova = criarCartela({ texto: '', inicio, fim: inicio + SEGUNDOS_DA_CARTELA });
  porCartelas(chave('nova cartela'), [nova]);
  // The index is read only after the card is in, and found by identity: it relies on porCartelas
  // having put this very object into the same track.
  return { trilha: trilha.id, tipo: 'texto', indice: trilha.textos.indexOf(nova) };
}

/** A second press disarms. */
function armarParaGravar(): unknown {
  // The track is asked for at each press, and the second press disarms only if it gets the same
  // one.
  return VISTAS.alternarArmar(trilhaParaGravar().id);
}
