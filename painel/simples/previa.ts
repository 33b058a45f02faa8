// The first seconds of the film, rendered small and fast, to be looked at before the whole is exported.

import type { IdDeTarefa, ResultadoDoRender } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { criarFila } from '../../comum/fila.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir } from '../app/motor.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { projetoParaRender } from '../exportar/pedido.ts';
import { T } from '../i18n.ts';
import { duracaoTotal } from '../timeline.ts';
import { soOComeco } from './comeco.ts';
import { ESTADO, type Previa } from './estado.ts';
import { MESA, pintar } from './mesa.ts';
import { esperarTarefa, exigir } from './motor.ts';

export const PREVIA_SEGUNDOS = 12;

/** Every preview has this name, so that each replaces the one before it. */
const ARQUIVO = 'previa-modo-simples.mp4';

/** One after the other: a preview that is being cancelled still holds that file. */
const naVez = criarFila();

/** Aborted when the film that is shown is changed, or another one takes its place. */
let filme = new AbortController();

/** What the preview shows, or will show; null before the first one. */
let retratado: string | null = null;

/** What makes the file small, quick to render and playable on the page, whatever the film itself leaves as. */
const FORMA = {
  resolucao: '1080p',
  codec: 'h264',
  codecAudio: 'aac',
  bitrate: '3M',
  destino: 'maxima',
  neural: null,
  fundoTransparente: false,
};

export function projetoDaPrevia(): Projeto {
  return { ...soOComeco(projetoParaRender(ARQUIVO), PREVIA_SEGUNDOS), ...FORMA };
}

/** Resolved when `previa` has settled. */
export async function gerarPrevia(): Promise<void> {
  if (!APP.projeto.trilhas.some(({ tipo, clipes }) => tipo === 'video' && clipes.length))
    return aviso(T('Escolha um vídeo primeiro'));
  fecharRajadas();
  const { signal } = filme;
  retratado = retrato();
  mostrar({ s: 'gerando' });
  const previa = await naVez(() => renderizar(signal)).catch(
    (erro): Previa => ({ s: 'erro', t: mensagemDe(erro) }),
  );
  if (!signal.aborted) mostrar(previa);
}

/** For another film. A preview that is still rendering would keep the next one from being made. */
export function largarPrevia(): void {
  filme.abort();
  filme = new AbortController();
  ESTADO.previa = null;
  retratado = null;
  MESA.atualizarPrevia();
}

/** After each change of the project: the preview would show the film from before it. */
export function largarPreviaVelha(): void {
  if (retratado !== null && retratado !== retrato()) largarPrevia();
}

/** What the page only notes, as a clip's measured pauses, and the film's name change nothing of the picture. */
function retrato(): string {
  return JSON.stringify({ ...projetoDaPrevia(), nome: '' }, (campo, valor) =>
    campo.startsWith('_') ? undefined : valor,
  );
}

async function renderizar(signal: AbortSignal): Promise<Previa> {
  signal.throwIfAborted();
  const { id } = await exigir(
    pedir('POST /api/render', {
      projeto: projetoDaPrevia(),
      destino: 'maxima',
      duracaoAlvo: Math.min(PREVIA_SEGUNDOS, duracaoTotal()),
      cartelaFinal: false,
    }),
  );
  const arquivo = await acompanhar(id, signal);
  return { s: 'pronto', arquivo: arquivo || ARQUIVO };
}

/** The file that was really written. */
async function acompanhar(id: IdDeTarefa<ResultadoDoRender>, signal: AbortSignal): Promise<string> {
  // A render that ends before it hears of this has only replaced the old preview.
  const cancelar = (): void => void pedir('POST /api/cancelar', { id }).catch(() => {});
  if (signal.aborted) cancelar();
  signal.addEventListener('abort', cancelar);
  try {
    return (await esperarTarefa(id)).saida;
  } finally {
    signal.removeEventListener('abort', cancelar);
  }
}

function mostrar(previa: Previa): void {
  ESTADO.previa = previa;
  pintar();
}
