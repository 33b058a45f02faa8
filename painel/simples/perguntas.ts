// What a step has to know of the film's files before it can change the film. The person goes on editing while the engine
// hears and measures, so nothing is kept of the clips: what is known of their files fits whatever the film plays by then.

import type { FalaOuvida, PalavraFalada } from '../../comum/api.ts';
import { arquivosOuvidos } from '../../comum/falas.ts';
import type { Colunas } from '../../comum/onda.ts';
import { clipeCalado, trilhaSoa } from '../../comum/ouvidos.ts';
import type { Trecho } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { enquantoOuve } from '../app/transcricoes.ts';
import { adotarOuvida } from '../app/versoes.ts';
import { clipesDoProjeto } from '../cortes/alvo.ts';
import { T, Tf } from '../i18n.ts';
import { IDIOMA_FALA_PADRAO } from '../legendas/dialogo.ts';
import { fontesProntas } from '../previa.ts';
import { colunasDe, esperarEnvelope } from '../timeline.ts';
import { ouvidosCom } from '../trilhas/vozes-e-cancoes.ts';
import { MESA } from './mesa.ts';
import { esperarTarefa, exigir, vigiarFilme } from './motor.ts';

/** By the path of the file. */
export type Sabido = {
  /** Null where nobody has heard the file yet. */
  falas: Map<string, readonly PalavraFalada[] | null>;
  /** The stretches that carry sound. */
  comSom: Map<string, readonly Trecho[]>;
  /** The waveforms that were read; null where a file has none. */
  ondas: Map<string, Colunas | null>;
  /** Files that could not be heard when somebody had to know whether they are songs. */
  emDuvida: Set<string>;
  /** In LUFS, null where nobody could measure it. */
  volumes: Map<string, number | null>;
};

/** `porQueSaiu` tells why the film that is asked about is no longer the one that is open, and `dizer` what is being done. */
type Pergunta = (porQueSaiu: () => string, dizer: (texto: string) => void) => Promise<unknown>;

/** Asks one thing after the other, until `proxima` has nothing left to ask about the film as it is then. */
export async function perguntar(
  proxima: () => Pergunta | undefined,
  dizer: (texto: string) => void = MESA.status,
): Promise<void> {
  const porQueSaiu = vigiarFilme();
  for (;;) {
    await fontesProntas();
    // An edit step would end the drag under the person's hand.
    await semArrasto();
    const motivo = porQueSaiu();
    if (motivo) throw new Error(motivo);
    if (!clipesDoProjeto().length) throw new Error(T('o clipe saiu do projeto — o resultado não entrou'));
    const pergunta = proxima();
    if (!pergunta) return;
    await pergunta(porQueSaiu, dizer);
  }
}

/**
 * Hears the next file that nobody has heard for this run. One whose language was only guessed is asked for once more after the
 * others, which may have told it by then.
 */
export function ouvirProximo(falas: Sabido['falas']): Pergunta | undefined {
  const ouvidos = arquivosOuvidos(APP.projeto);
  const arquivos = ouvidos.length ? ouvidos : semSom();
  const porOuvir = arquivos.filter((um) => !falas.get(um));
  const caminho = porOuvir.find((um) => !falas.has(um)) ?? porOuvir[0];
  if (!caminho) return undefined;
  return async (porQueSaiu, dizer) => {
    const n = arquivos.length;
    const texto =
      n > 1
        ? Tf('transcrevendo {i} de {n} — roda no seu computador…', { i: n - porOuvir.length + 1, n })
        : T('transcrevendo — roda no seu computador…');
    dizer(texto);
    const escuta = ouvir(caminho, texto, porQueSaiu);
    const { palavras, idiomaChutado } = await ouNada(caminho, escuta, { palavras: [] });
    await adotarOuvida(caminho, palavras);
    const deNovo = idiomaChutado && porOuvir.length > 1 && !falas.has(caminho);
    falas.set(caminho, deNovo ? null : palavras);
  };
}

/**
 * Hears the next of these files, of which nobody knows whether it is a song. One that can't be heard, as without a speech model,
 * is left in doubt.
 */
export function ouvirDuvidoso(
  { falas, emDuvida }: Pick<Sabido, 'falas' | 'emDuvida'>,
  arquivos: readonly string[],
): Pergunta | undefined {
  const caminho = arquivos.find((um) => !falas.get(um) && !emDuvida.has(um));
  if (!caminho) return undefined;
  return async (porQueSaiu, dizer) => {
    const texto = T('transcrevendo — roda no seu computador…');
    dizer(texto);
    const escuta = await ouvir(caminho, texto, porQueSaiu).catch(() => null);
    if (escuta) falas.set(caminho, escuta.palavras);
    else emDuvida.add(caminho);
  };
}

/** Reads what was heard of the next file before, if anything: nothing is heard for it. */
export function lembrarProximo(falas: Sabido['falas']): Pergunta | undefined {
  const caminho = arquivosOuvidos(APP.projeto).find((um) => !falas.has(um));
  if (!caminho) return undefined;
  return async () => {
    const lida = await seResponder(pedir('GET /api/transcricao', { caminho, idioma: IDIOMA_FALA_PADRAO }));
    falas.set(caminho, lida && 'palavras' in lida ? lida.palavras : null);
  };
}

/** Measures in the next of these files where it is silent. */
export function medirProximo(comSom: Sabido['comSom'], arquivos: readonly string[]): Pergunta | undefined {
  const caminho = arquivos.find((um) => !comSom.has(um));
  if (!caminho) return undefined;
  return async (_, dizer) => {
    dizer(T('procurando as pausas…'));
    comSom.set(caminho, await ouNada(caminho, medir(caminho), []));
  };
}

/** Reads the waveform of the next of these files. */
export function lerOndaProxima(ondas: Sabido['ondas'], arquivos: readonly string[]): Pergunta | undefined {
  const caminho = arquivos.find((um) => !ondas.has(um));
  if (!caminho) return undefined;
  return async (_, dizer) => {
    dizer(T('procurando as pausas…'));
    const onda = await esperarEnvelope(caminho);
    ondas.set(caminho, onda && colunasDe(onda));
  };
}

/** Measures how loud the next of these files is. */
export function medirVolumeProximo(
  volumes: Sabido['volumes'],
  arquivos: readonly string[],
): Pergunta | undefined {
  const caminho = arquivos.find((um) => !volumes.has(um));
  if (!caminho) return undefined;
  return async (_, dizer) => {
    dizer(T('medindo o volume…'));
    volumes.set(caminho, (await seResponder(pedir('GET /api/audio', { f: caminho })))?.lufs ?? null);
  };
}

/** Of a film without any sound, the engine says so itself, when it is asked to hear this file. */
function semSom(): string[] {
  return clipesDoProjeto('video')
    .filter(({ trilha, clipe }) => trilhaSoa(trilha, APP.projeto.trilhas) && !clipeCalado(clipe))
    .map(({ clipe }) => clipe.caminho)
    .slice(0, 1);
}

/** The person may go on in another screen meanwhile, where the status line says `texto`. */
function ouvir(
  caminho: string,
  texto: string,
  porQueSaiu: () => string,
): Promise<Pick<FalaOuvida, 'palavras' | 'idiomaChutado'>> {
  return enquantoOuve(caminho, texto, async () => {
    const filme = await ouvidosCom(caminho);
    const corpo = { caminho, idioma: IDIOMA_FALA_PADRAO, modelo: 'rapido', filme };
    const { id } = await exigir(pedir('POST /api/transcricao', corpo));
    return esperarTarefa(id, porQueSaiu);
  });
}

async function medir(caminho: string): Promise<readonly Trecho[]> {
  const medida = await exigir(pedir('POST /api/cortes', { caminho, perfil: 'pausas' }));
  return medida.trechos;
}

/** Whoever imports a film notes that it is silent, but not whoever wrote the project. Beside others, that ends no run. */
async function ouNada<T>(caminho: string, resposta: Promise<T>, nada: T): Promise<T> {
  try {
    return await resposta;
  } catch (erro) {
    const outros = arquivosOuvidos(APP.projeto).some((um) => um !== caminho);
    const info = outros && (await seResponder(pedir('GET /api/sondar', { f: caminho })));
    if (info && info.canais === 0) return nada;
    throw erro;
  }
}
