// The tab "Clipe": a clip's time, framing, camera move, transition and fades.

import type { Opcao } from '../../comum/api.ts';
import { movem } from '../../comum/chaves.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { catalogo } from '../app/estado.ts';
import { alternarRampa } from '../edicao/rampa.ts';
import { TIPOS } from '../galerias.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { CHAVES_MANDAM, virar } from '../previa/efeitos.ts';
import { bloco, comDuvida } from './bloco.ts';
import { ligaDoClipe, type NumeroDoClipe, numerosDoClipe, RAMPA_MANDA } from './campos-do-clipe.ts';
import { type ClipeAberto, emCadaClipe } from './edicao.ts';
import { botaoGaleria } from './galeria.ts';
import {
  barras,
  botao,
  botaoLiga,
  dica,
  type LinhaDeBarra,
  type LinhaDeNumero,
  linhaBotoes,
  linhaDeNumero,
} from './linhas.ts';
import { inspetorEnquadramento } from './rosto.ts';
import { inspetorTransformar } from './transformar.ts';

// biome-ignore format: one line a row
const NUMEROS = {
  inicio: { campo: 'inicio', rotulo: chave('Início‖no tempo'), min: 0, max: 36_000, passo: 0.05, sufixo: 's' },
  transicao: { campo: 'transicaoDuracao', rotulo: chave('Duração'), min: 0.1, max: 2, passo: 0.05, sufixo: 's' },
} satisfies Record<string, LinhaDeNumero<NumeroDoClipe>>;

// biome-ignore format: one line a row
const BARRAS = {
  velocidade: [
    { campo: 'velocidade', rotulo: chave('Velocidade'), min: 0.25, max: 4, padrao: 1, sufixo: '×' },
  ],
  congelar: [
    { campo: 'congelar', rotulo: chave('Congelar'), min: 0, max: 10, padrao: 0, casas: 1, sufixo: 's' },
  ],
  movimento: [
    { campo: 'movimentoForca', rotulo: chave('Tamanho'), min: 1.02, max: 2, padrao: 1.12, sufixo: '×' },
  ],
  fade: [
    { campo: 'fadeEntrada', rotulo: chave('VÍD IN'), min: 0, max: 3, padrao: 0, sufixo: 's' },
    { campo: 'fadeSaida', rotulo: chave('VÍD OUT'), min: 0, max: 3, padrao: 0, sufixo: 's' },
    { campo: 'opacidade', rotulo: chave('OPACID'), min: 0, max: 1, padrao: 1 },
  ],
} satisfies Record<string, LinhaDeBarra<NumeroDoClipe>[]>;

/** A sound has no framing, no camera and nothing to fade in. */
export function inspetorClipe(aberto: ClipeAberto): HTMLElement[] {
  // The order of these lists is the order of the sections on the tab. Each entry is a function of
  // the open clip, so a section that is left out here is never built at all.
  const secoes =
    aberto.trilha.tipo === 'audio'
      ? [tempo, transicao]
      : [tempo, inspetorEnquadramento, inspetorTransformar, movimento, transicao, fade];
  // `flatMap` takes a section that returns one block, as those of this module do, and one that
  // returns a list of blocks.
  return secoes.flatMap((secao) => secao(aberto));
}

/**
 * The start row and the bars read and write through the same `numeros`; the toggles and the turn
 * button change the clips directly, one undo step a press.
 */
function tempo(aberto: ClipeAberto): HTMLElement {
  const { trilha, c } = aberto;
  const numeros = numerosDoClipe(aberto);
  const girar = () => {
    // Worked out once, from the clip on show, and then set in all that change with it: they end at
    // the same angle instead of each turning from its own. From 270 the next press gives 360 % 360
    // = 0.
    const graus = (c.girar + 90) % 360;
    emCadaClipe(aberto, 'imagem', chave('girar'), (clipe) => {
      virar(clipe, { girar: graus });
    });
  };
  // For a sound the freeze bar is spread from an empty list, and the picture toggles reach
  // `linhaBotoes` as `false`. Speed and reverse remain.
  const deImagem = trilha.tipo !== 'audio';
  return bloco(
    chave('Tempo'),
    linhaDeNumero(NUMEROS.inicio, numeros),
    ...rampa(aberto),
    ...barras(BARRAS.velocidade, numeros),
    ...(deImagem ? barras(BARRAS.congelar, numeros) : []),
    linhaBotoes(
      ligaDoClipe(aberto, chave('reverso'), chave('Reverso')),
      deImagem && ligaDoClipe(aberto, chave('suave'), chave('Suave')),
      deImagem && ligaDoClipe(aberto, chave('espelhar'), chave('Espelhar')),
      deImagem && botao(`↻ ${c.girar}°`, girar),
    ),
  );
}

/**
 * Returns one to three elements, which `tempo` spreads into its block: the toggle, the gallery
 * button if the catalogue has ramps, and the warning if the clip has a speed envelope.
 */
function rampa(aberto: ClipeAberto): HTMLElement[] {
  const { c } = aberto;
  // `mostrarEnvVel` decides the label and the lit state only. The warning below goes by
  // `envelopeVelocidade`, so hiding the ramp doesn't hide the warning.
  const rotulo = c.mostrarEnvVel ? chave('Esconder rampa de velocidade') : chave('Rampa de velocidade');
  const linhas = [linhaBotoes(botaoLiga(rotulo, c.mostrarEnvVel, () => alternarRampa(aberto)))];
  if (catalogo().rampas.length) linhas.push(botaoGaleria('rampas', chave('Rampa'), nomeDaRampa(c)));
  if (!c.envelopeVelocidade) return linhas;
  return [...linhas, el('p', { class: 'dica alerta' }, T(RAMPA_MANDA))];
}

/**
 * Tries the catalogue first. An applied id that the catalogue doesn't list falls through to the
 * envelope: with one the ramp counts as custom, without one as none.
 */
function nomeDaRampa(c: Clipe): string {
  const id = TIPOS.rampas.aplicado(c);
  const modelo = id && nomeEm(catalogo().rampas, id);
  if (modelo) return modelo;
  return c.envelopeVelocidade ? chave('personalizada') : chave('sem rampa');
}

function movimento(aberto: ClipeAberto): HTMLElement {
  const { c } = aberto;
  // A clip without a movement is looked up as 'nenhum', so the catalogue's own name for it is
  // used. The fallback covers an id that isn't in the list.
  const nome = nomeEm(TIPOS.movimentos.itens(), c.movimento || 'nenhum') ?? chave('Parado');
  // Keyframes that move the clip change only the hint. The gallery button and the size bar stay,
  // whichever of the two is in charge.
  return bloco(
    chave('Movimento'),
    dica(
      movem(c.chaves)
        ? T(CHAVES_MANDAM)
        : T('Movimento lento de câmera dá vida a um clipe parado. Aproximar é o mais usado.'),
    ),
    botaoGaleria('movimentos', chave('Movimento'), nome),
    ...barras(BARRAS.movimento, numerosDoClipe(aberto)),
  );
}

function transicao(aberto: ClipeAberto): HTMLElement {
  // An empty transition is looked up as 'corte'; the fixed name appears only if the catalogue has
  // no such entry. The duration row is shown for a cut as well.
  const nome = nomeEm(catalogo().transicoes, aberto.c.transicao || 'corte') ?? chave('Corte seco');
  return bloco(
    chave('Transição'),
    dica(
      T(
        'Vale para a passagem deste clipe para o próximo. Arrastar um clipe por cima do outro também cria a transição sozinho.',
      ),
    ),
    botaoGaleria('transicoes', chave('Transição'), nome),
    linhaDeNumero(NUMEROS.transicao, numerosDoClipe(aberto)),
  );
}

/**
 * Opacity shares this block with the two fades. It rests at 1, they rest at 0, so a clip at its
 * defaults is fully visible from its first frame to its last.
 */
function fade(aberto: ClipeAberto): HTMLElement {
  return comDuvida(
    bloco(chave('Fade'), ...barras(BARRAS.fade, numerosDoClipe(aberto))),
    chave('Também dá para puxar o canto de cima do clipe na linha do tempo.'),
  );
}

/**
 * Gives undefined for an unknown id or an empty list, so callers must bring their own fallback. If
 * an id occurs twice, the first entry wins.
 */
function nomeEm(opcoes: readonly Opcao[], id: string): string | undefined {
  return opcoes.find((opcao) => opcao.id === id)?.nome;
}
