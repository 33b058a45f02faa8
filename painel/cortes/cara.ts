// Gives the person's clip the look of a reference: its breathing, its cadence of shots and its loudness, each
// as an undo step of its own.

import type { CaraDaReferencia, ComFrases } from '../../comum/api.ts';
import { comMovimento } from '../../comum/camera.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { valeCortar } from '../../comum/pausas.ts';
import { type Clipe, duracaoNaTimeline, porInicio } from '../../comum/projeto.ts';
import { estado, estadoPassageiro } from '../app/aviso.ts';
import { abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { medirAoLado } from '../edicao/sons-ao-lado.ts';
import { aplicarTrechosAoClipe } from '../edicao/trechos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { grupo, literal } from '../kit/formulario.ts';
import { type Alvo, alvoDoCorte, paraEditar } from './alvo.ts';
import { dizerFrases } from './frases.ts';
import { medirPausasNoFilme } from './pausas.ts';

/** Answers what it did, if anything. Null ends the look, after the person has been told why. */
type Etapa = (alvo: Alvo, aplicar: CaraDaReferencia['aplicar'], id: string) => Promise<string[] | null>;

/**
 * The order matters: the cuts come first, because the alternation of shots works on the pieces
 * that they leave. The steps run one after another, each waiting for the one before.
 */
const ETAPAS: readonly Etapa[] = [cortarPausas, alternarPlanos, igualarSom];

/**
 * Written to every piece in the alternation, also to those that get no movement.
 */
const FORCA_DA_APROXIMACAO = 1.12;

/** `id` is the package's. */
export async function aplicarCaraAoClipe(id: string): Promise<void> {
  // 'video' narrows only the fallback. A selected clip that has a file is taken whatever its
  // track.
  const alvo = alvoDoCorte(T('Coloque um vídeo na linha do tempo para exportar.'), 'video');
  const cara = alvo && (await ouAvisar(pedir('GET /api/cara/parametros', { id })));
  if (!cara) return;
  fecharDialogo();
  const calar = estadoPassageiro(T('aplicando a cara…'));
  const feito: string[] = [];
  for (const etapa of ETAPAS) {
    const notas = await etapa(alvo, cara.aplicar, id);
    // Null stops the remaining steps and the report, but what earlier steps changed stays in the
    // project, each under its own undo. An empty list only means that there was nothing to note,
    // and the look goes on.
    if (!notas) return calar();
    feito.push(...notas);
  }
  estado(T('pronto'), 'ok');
  void abrirNaVez(T('Cara aplicada'), relato(feito, cara));
}

async function cortarPausas(alvo: Alvo, { perfilDePausa }: CaraDaReferencia['aplicar']): ReturnType<Etapa> {
  if (!perfilDePausa) return [];
  const medida = await medirPausasNoFilme(alvo, perfilDePausa);
  // Measuring takes time, so the clip is looked up again before the edit and not reused from the
  // start.
  const lugar = medida && (await paraEditar(alvo));
  if (!lugar) return null;
  const comSom = await medirAoLado([lugar]);
  // Two ways to end without a cut, a gain too small to bother with and an edit that gives nothing
  // back, share the same note.
  const corte = valeCortar(medida) && aplicarTrechosAoClipe(lugar.clipe, medida.trechos, comSom);
  if (!corte) return [T('nenhuma pausa a tirar neste clipe')];
  return [Tf('{n} trechos · {s}s de pausa fora', { n: corte.pedacos.length, s: medida.removido })];
}

async function alternarPlanos(
  alvo: Alvo,
  { cadencia }: CaraDaReferencia['aplicar'],
  id: string,
): ReturnType<Etapa> {
  if (!cadencia) return [];
  const antes = await paraEditar(alvo);
  if (!antes) return null;
  // Once the pauses are cut, the clip is several clips of one file on its track. A single piece
  // has no neighbour to alternate with.
  const medidos = doMesmoArquivo(antes);
  if (medidos.length < 2) return [T('um só trecho: sem mudança de plano artificial')];

  const segundos = medidos.reduce((soma, clipe) => soma + duracaoNaTimeline(clipe), 0);
  // Query values travel as text: the number of pieces and their total length on the timeline, in
  // seconds.
  const pedido = { id, clipes: String(medidos.length), duracao: String(arredondar(segundos, 2)) };
  // A failed request becomes an empty list, so this step adds no note and the loudness step still
  // runs.
  const aproxima = (await ouAvisar(pedir('GET /api/cara/parametros', pedido)))?.cadenciaPorClipe ?? [];
  if (!aproxima.includes(true)) return [];
  const lugar = await paraEditar(alvo);
  if (!lugar) return null;
  mudar(chave('cara: cadência de planos'), () => {
    // The list is read afresh after the wait. Answers pair with clips by position in order of
    // start, and a clip beyond the end of the answers gets no movement.
    for (const [i, clipe] of doMesmoArquivo(lugar).entries()) {
      Object.assign(clipe, comMovimento(aproxima[i] ? 'aproximar' : 'nenhum'));
      clipe.movimentoForca = FORCA_DA_APROXIMACAO;
    }
  });
  // Counts the changes between neighbours, not the close shots: false, true, true, false gives 2,
  // at the second and the fourth.
  const n = aproxima.filter((uma, i) => i > 0 && uma !== aproxima[i - 1]).length;
  return [Tf('{n} mudanças de plano (aproximar alternado)', { n })];
}

/**
 * The filter makes a new array, so sorting it leaves the track's own order alone.
 */
function doMesmoArquivo({ trilha, clipe }: ClipeNaTrilha): Clipe[] {
  return trilha.clipes.filter(({ caminho }) => caminho === clipe.caminho).sort(porInicio);
}

async function igualarSom(alvo: Alvo, { alvoLufs }: CaraDaReferencia['aplicar']): ReturnType<Etapa> {
  // The clip itself is not used: the call checks that the project is still open, the clip still
  // there and its track unlocked. The loudness belongs to the whole project.
  if (!(await paraEditar(alvo))) return null;
  // Leaving early when the value already matches avoids an undo step that changes nothing.
  if (alvoLufs === undefined || alvoLufs === APP.projeto.audio.normalizar) return [];
  mudar(chave('cara: som'), () => {
    APP.projeto.audio.normalizar = alvoLufs;
  });
  return [Tf('som no padrão das redes ({n} LUFS)', { n: alvoLufs })];
}

function relato(
  feito: readonly string[],
  { decisoes, naoAplicado, frases }: ComFrases<CaraDaReferencia>,
): HTMLElement {
  const dizer = dizerFrases(frases);
  // The inner `frases` hides the outer one, which `dizer` has already taken in.
  const lista = (titulo: string, frases: readonly string[]): HTMLElement =>
    grupo(titulo, el('ul', {}, ...frases.map((frase) => literal(frase, 'li'))));
  return el(
    'div',
    { class: 'ref-relato' },
    lista(T('O que foi feito'), feito.length ? feito : [T('nada precisou mudar neste clipe')]),
    lista(T('Por que cada decisão'), decisoes.map(dizer)),
    naoAplicado.length > 0 && lista(T('O que não foi copiado, e por quê'), naoAplicado.map(dizer)),
  );
}
