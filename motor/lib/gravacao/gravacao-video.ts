// Records the screen or a camera. ffmpeg writes a take once, under a partial name; a stop renames the file and
// measures it, so it can go on the timeline at once. Several takes may run together.

import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { chave } from '../../../comum/a-traduzir.ts';
import type { FontesDeVideo, GravacaoDeVideo, PedidoGravarVideo, TakeDeVideo } from '../../../comum/api.ts';
import { arredondar, numero } from '../../../comum/numeros.ts';
import { escrito } from '../../../comum/registro.ts';
import { existe, tamanhoDe } from '../sistema/existe.ts';
import { noPrazo } from '../sistema/prazo.ts';
import { renomear } from '../sistema/renomear.ts';
import { anotada, anotar, PAROU_SOZINHA, riscar, semResgate } from './anotadas.ts';
import { montarArgs, type TipoDeFonte } from './gravacao-video/comando.ts';
import { discoCheio, explicarFalha, explicarInterrupcao } from './gravacao-video/falhas.ts';
import { fontes } from './gravacao-video/fontes.ts';
import { type ModoDaCamera, modoDaCamera } from './gravacao-video/modos.ts';
import { abrirGravador, type Gravador } from './gravador.ts';
import { NEGADO } from './negado.ts';
import { reservarNome } from './nomes.ts';
import { ocupar } from './ocupado.ts';
import {
  carimbo,
  encoderDosTakes,
  nomeSeguro,
  pastaDosTakes,
  takeFalho,
  takeMedido,
} from './take-de-video.ts';

export { FPS_VALIDOS } from './gravacao-video/modos.ts';
export { fontes };

/** What ffmpeg has told so far. */
type Relato = { tempoS: number; quadros: number; erros: string; terminou: boolean };

type Gravacao = Pick<GravacaoDeVideo, 'id' | 'fonte' | 'microfone' | 'fps' | 'de' | 'arquivo'> & {
  parcial: string;
  gravador: Gravador;
  relato: Relato;
  desocupar: () => void;
  /** Set by the first stop, and shared by later ones. */
  parada?: Promise<TakeDeVideo>;
};

/** `QB_PRIMEIRO_QUADRO_MS` overrides it, for a machine that is too busy to start ffmpeg in this time. */
const PRIMEIRO_QUADRO_MS = 6000;
const FECHO_MS = 15_000;
const FECHO_DO_VIGIA_MS = 5000;
const LETRAS_DE_ERRO = 4000;
/** A file of this size holds headers and no picture. */
const PISO = 4096;

const emCurso = new Map<string, Gravacao>();
const concluidos = new Map<string, TakeDeVideo>();

/** Returns once the first frame has arrived; otherwise throws a sentence for the person, and leaves no file. */
export async function iniciar(pedido: PedidoGravarVideo): Promise<GravacaoDeVideo> {
  const escolha = { fonte: pedido.fonte, microfone: pedido.microfone || null, fps: pedido.fps ?? 30 };
  const [lista, encoder] = await Promise.all([fontes(), encoderDosTakes()]);
  const modo = await modoDe(escolha.fonte, lista);
  const { args, tipo } = montarArgs({ ...escolha, lista, encoder, modo });
  const nome = `${nomeSeguro(pedido.nome, 60) || 'gravacao'}-${carimbo()}`;
  const base = join(pastaDosTakes(), await reservarNome(pastaDosTakes(), nome, '.parcial.mp4', '.mp4'));
  const [parcial, arquivo] = [`${base}.parcial.mp4`, `${base}.mp4`];
  const id = `gv${randomBytes(4).toString('hex')}`;
  const desocupar = ocupar(id, arquivo);
  try {
    const captura = await capturar([...args, parcial], { de: parcial, para: arquivo }, tipo);
    const gravacao = { id, ...escolha, de: pedido.de ?? 0, arquivo, parcial, desocupar, ...captura };
    emCurso.set(id, gravacao);
    await anotar(id, { arquivo, parcial, de: gravacao.de });
    return await vistaDe(gravacao);
  } catch (erro) {
    desocupar();
    await rm(parcial, { force: true });
    throw erro;
  }
}

/** The frame rates in which the source can be recorded; none when it doesn't tell. */
export async function quadrosDe(fonte: string): Promise<number[]> {
  const modo = await modoDe(fonte, await fontes());
  return [...(modo?.taxas.keys() ?? [])];
}

/** Null for a take that is not running. One whose source vanished counts as running until it is stopped. */
export async function estado(id: string): Promise<GravacaoDeVideo | null> {
  const gravacao = emCurso.get(id);
  return gravacao ? vistaDe(gravacao) : null;
}

export function take(id: string): TakeDeVideo | null {
  return concluidos.get(id) ?? null;
}

/** Gives the same take however often it is called. */
export async function parar(id: string): Promise<TakeDeVideo> {
  const gravacao = emCurso.get(id);
  if (gravacao) gravacao.parada ??= concluir(gravacao);
  return gravacao?.parada ?? take(id) ?? resgatar(id);
}

/** Deletes a running take. False for any other, also for one that a stop is already keeping. */
export async function cancelar(id: string): Promise<boolean> {
  const gravacao = emCurso.get(id);
  if (!gravacao || gravacao.parada) return false;
  emCurso.delete(id);
  await gravacao.gravador.matar();
  gravacao.desocupar();
  await riscar(id);
  await rm(gravacao.parcial, { force: true });
  return true;
}

/** Null for a screen. */
async function modoDe(fonte: string, { cameras }: FontesDeVideo): Promise<ModoDaCamera | null> {
  const camera = cameras.find(({ id }) => id === fonte);
  return camera ? modoDaCamera(camera) : null;
}

async function capturar(
  args: readonly string[],
  renomear: { de: string; para: string },
  tipo: TipoDeFonte,
): Promise<{ gravador: Gravador; relato: Relato }> {
  const relato: Relato = { tempoS: 0, quadros: 0, erros: '', terminou: false };
  const gravador = await abrirGravador(args, {
    renomear,
    aoProgresso: (linha) => lerProgresso(linha, relato),
    aoRelatar(linha) {
      relato.erros = `${relato.erros}${linha}\n`.slice(-LETRAS_DE_ERRO);
    },
  });
  void gravador.fim.then(() => {
    relato.terminou = true;
  });
  // Without a microphone that the system refuses, a Mac's ffmpeg would wait for its sound for ever.
  const esperando = () => !relato.quadros && !relato.terminou && !NEGADO.test(relato.erros);
  await noPrazo(numero(process.env.QB_PRIMEIRO_QUADRO_MS) || PRIMEIRO_QUADRO_MS, async (prazo) => {
    while (esperando() && !prazo.aborted) await dormir(40);
  });
  if (relato.quadros) return { gravador, relato };
  // A sleeping screen delivers nothing, and ffmpeg waits for it in silence.
  const motivo = relato.erros.trim() || (relato.terminou ? '' : 'Input/output error');
  await gravador.matar();
  throw new Error(explicarFalha(motivo, tipo));
}

/** `out_time_ms` holds microseconds too, in spite of its name. */
function lerProgresso(linha: string, relato: Relato): void {
  const [, campo, valor] = /^(frame|out_time_[um]s)=(\d+)$/.exec(linha.trim()) ?? [];
  if (campo === 'frame') relato.quadros = Number(valor);
  else if (campo) relato.tempoS = Number(valor) / 1e6;
}

async function vistaDe(gravacao: Gravacao): Promise<GravacaoDeVideo> {
  const { id, fonte, microfone, fps, de, arquivo, parcial, relato } = gravacao;
  const interrompida = relato.terminou && !gravacao.parada;
  return {
    id,
    fonte,
    microfone,
    fps,
    de,
    arquivo,
    interrompida,
    estado: 'gravando',
    tempoS: arredondar(relato.tempoS, 2),
    quadros: relato.quadros,
    aviso: interrompida ? explicarInterrupcao(relato.erros, relato.tempoS) : null,
    tamanho: (await tamanhoDe(parcial)) || (await tamanhoDe(arquivo)),
  };
}

async function concluir(gravacao: Gravacao): Promise<TakeDeVideo> {
  try {
    const feito = await fecharArquivo(gravacao);
    concluidos.set(gravacao.id, feito);
    await riscar(gravacao.id);
    return feito;
  } finally {
    emCurso.delete(gravacao.id);
    gravacao.desocupar();
  }
}

/** The take of an engine that has ended. */
async function resgatar(id: string): Promise<TakeDeVideo> {
  const nota = await anotada(id);
  const arquivos = { parcial: escrito(nota.parcial), arquivo: escrito(nota.arquivo) };
  // The watcher of its recorder may still be closing the file.
  await noPrazo(FECHO_DO_VIGIA_MS, async (prazo) => {
    while ((await existe(arquivos.parcial)) && !prazo.aborted) await dormir(40);
  });
  const arquivo = (await existe(arquivos.arquivo)) ? arquivos.arquivo : await darNome(arquivos);
  if ((await tamanhoDe(arquivo)) <= PISO) return semResgate(id, 'esta gravação não existe (já parou?)');
  const take = await takeMedido({
    id,
    arquivo,
    inicioNaLinha: numero(nota.de),
    interrompida: true,
    aviso: null,
  });
  take.aviso ??= PAROU_SOZINHA.replace('{n}', take.duracao.toFixed(1));
  concluidos.set(id, take);
  await riscar(id);
  return take;
}

async function fecharArquivo({ id, de, arquivo, parcial, gravador, relato }: Gravacao): Promise<TakeDeVideo> {
  const parouSozinha = relato.terminou;
  await gravador.fechar({ matar: FECHO_MS });
  // FFmpeg 5 exits with 0 when the disk fills during its last writes.
  const interrompida = parouSozinha || discoCheio(relato.erros);
  const aviso = interrompida ? explicarInterrupcao(relato.erros, relato.tempoS) : null;
  if ((await tamanhoDe(parcial)) <= PISO) {
    await rm(parcial, { force: true });
    return takeFalho(
      id,
      aviso ?? chave('a gravação não produziu vídeo — confira a fonte escolhida e as permissões'),
    );
  }
  const guardado = await darNome({ parcial, arquivo });
  return takeMedido({ id, arquivo: guardado, inicioNaLinha: de, interrompida, aviso });
}

/** Windows renames no file that a scanner holds open. The take is as good under its partial name. */
function darNome({ parcial, arquivo }: Pick<Gravacao, 'parcial' | 'arquivo'>): Promise<string> {
  return renomear(parcial, arquivo).then(
    () => arquivo,
    () => parcial,
  );
}
