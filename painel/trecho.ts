// The range removal: two handles over the timeline mark a span, and one undo step takes it out of every
// unlocked track.

import { limitar } from '../comum/numeros.ts';
import { MENOR_TRECHO } from '../comum/projeto.ts';
import { emCampoDeTexto } from './app/alvo-da-tecla.ts';
import { aviso, recusarAcao } from './app/aviso.ts';
import { editorCoberto } from './app/cobertura.ts';
import { dialogoAberto } from './app/dialogo.ts';
import { APP } from './app/estado.ts';
import { mudar } from './app/historico.ts';
import { elemento } from './elementos.ts';
import { aoTraduzir, chave, T, Tf } from './i18n.ts';
import { alvoEm } from './kit/el.ts';
import { acompanharCom, emTelaCheia } from './previa.ts';
import { cursor, duracaoTotal, mostrarTrecho } from './timeline.ts';
import { type Alcas, type Camada, criarCamada, emDecimos } from './trecho/camada.ts';
import { ateOsCortes, removerTrecho, type Tocados } from './trecho/remocao.ts';

const MENOR_PROJETO = 0.3;
const DURACAO_INICIAL = 2;

/** `quadro` is the pending frame of the loop that follows the timeline's scroll and zoom. */
const TR = { aberto: false, a: 0, b: 0, quadro: 0 };
let camada: Camada | undefined;

export const QTRECHO = { abrir, fechar, tirar, aberto: () => TR.aberto, alcas, tirarDoProjeto };

/** From the playhead on. */
function abrir(): void {
  const total = duracaoTotal();
  if (total < MENOR_PROJETO) {
    recusarAcao(T('Coloque um vídeo na linha do tempo primeiro'));
    return;
  }
  TR.a = limitar(cursor(), 0, total - MENOR_PROJETO);
  TR.b = Math.min(TR.a + DURACAO_INICIAL, total);
  TR.aberto = true;
  mostrarTrecho(TR.a, TR.b);
  camada ??= montar();
  camada.mostrar();
  document.body.classList.add('tirando-trecho');
  window.addEventListener('keydown', atenderTecla, { capture: true });
  cancelAnimationFrame(TR.quadro);
  acompanhar();
  aviso(T('arraste as alças vermelhas — podem passar de um clipe para outro'));
}

function montar(): Camada {
  const nova = criarCamada(TR, { cancelar: fechar, tirar });
  aoTraduzir(nova.nomear);
  return nova;
}

function fechar(): void {
  TR.aberto = false;
  camada?.esconder();
  document.body.classList.remove('tirando-trecho');
  window.removeEventListener('keydown', atenderTecla, { capture: true });
  cancelAnimationFrame(TR.quadro);
}

/** Answers nothing when the tool is closed or the span is empty. */
function tirar(): Tocados | undefined {
  if (!TR.aberto) return undefined;
  const { a, b } = TR;
  if (b - a < MENOR_TRECHO) {
    aviso(T('o trecho está vazio — afaste as alças'));
    return undefined;
  }
  const { inicio } = ateOsCortes(APP.projeto, { inicio: a, fim: b });
  let tocados: Tocados = { clipes: 0, cartelas: 0 };
  mudar(chave('tirar trecho'), () => {
    tocados = tirarDoProjeto(a, b);
  });
  fechar();
  // Only locked tracks hold anything from there on.
  if (tocados.clipes + tocados.cartelas === 0) {
    recusarAcao(T('trilha trancada — clique no cadeado para destrancar'));
    return tocados;
  }
  acompanharCom(inicio);
  aviso(Tf('trecho de {s} s fora', { s: emDecimos(b - a) }));
  return tocados;
}

/** The span; with values, sets it as given, without the handles' limits. */
function alcas(a?: number | null, b = TR.b): Alcas {
  if (typeof a === 'number') {
    Object.assign(TR, { a, b });
    camada?.posicionar();
  }
  return { a: TR.a, b: TR.b };
}

/** The edit alone, for a caller's own undo step. */
function tirarDoProjeto(a: number, b: number): Tocados {
  return removerTrecho(APP.projeto, { inicio: a, fim: b });
}

function acompanhar(): void {
  camada?.posicionar();
  TR.quadro = requestAnimationFrame(acompanhar);
}

function atenderTecla(e: KeyboardEvent): void {
  if (encoberta(e)) return;
  if (e.key !== 'Escape' && (e.key !== 'Enter' || enterTemOutroDono(e))) return;
  e.preventDefault();
  e.stopImmediatePropagation();
  if (e.key === 'Escape') fechar();
  else tirar();
}

/** What lies over the tool takes the keys: the person means what they see. */
function encoberta(e: KeyboardEvent): boolean {
  return editorCoberto() || dialogoAberto() || emTelaCheia() || alvoEm(e, '[role="menu"]') !== null;
}

/** Enter never removes a span on another screen, or one that the person is about to cancel. */
function enterTemOutroDono(e: KeyboardEvent): boolean {
  return Boolean(elemento('tl').hidden) || emCampoDeTexto(e) || alvoEm(e, 'select, #tt-cancelar') !== null;
}
