// Opens the files of a project's clips: what they are, whether their cuts can be read at all, and which
// camera profile their colours call for.

import { basename, resolve } from 'node:path';
import { continua, grupoDe, semDivisoes } from '../../../comum/clipes.ts';
import { sumirComOFilme } from '../../../comum/cortes.ts';
import { limitar, numero } from '../../../comum/numeros.ts';
import { detectarPerfil, perfilEscolhido } from '../../../comum/perfil-de-camera.ts';
import { duracaoClipe, duracaoDoArquivo, semDuracao, tempoParado } from '../../../comum/projeto/duracao.ts';
import { duracaoBruta } from '../../../comum/projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../../../comum/projeto/tipos.ts';
import { rampaExata } from '../../../comum/velocidade.ts';
import type { MedidaDaVoz } from '../../lib/clipe/audio-cadeia.ts';
import { PERFIS } from '../../lib/clipe/log.ts';
import { curto, decimais } from '../../lib/programas/grafo.ts';
import { DESENCONTRO, type InfoDeMidia } from '../../lib/programas/sonda.ts';
import type { Grade } from './grade.ts';
import type { Parado } from './parado.ts';
import { limiteReverso } from './reverso.ts';

/** One clip, from its file to what the main run reads. */
export type Fonte = {
  clipe: Clipe;
  trilha: Trilha;
  /** Its place among all clips of the project: temporary files are named by it. */
  numero: number;
  /** Its piece of the file, in seconds. */
  de: number;
  ate: number;
  /** Seconds on the timeline. */
  duracao: number;
  /** Of what `leitura` says to read. */
  info: InfoDeMidia;
  leitura: Leitura;
  /** Null where a seek to `de` reads the piece. */
  busca: Busca | null;
  /** The timestamp of the file's start, where ffmpeg needs its seeks told as timestamps. */
  origem?: number | undefined;
  /** The time of the frame that a freeze shows, where the file's packets were looked at. */
  quadroParado?: number;
  mascara: Leitura | null;
  /** Of a clip whose sound is treated. */
  voz?: MedidaDaVoz;
  /** The clip of the same track that ends where this one plays on. */
  continua?: Clipe | undefined;
  /** Set while picture and mask are read from files whose frames don't lie at the same times. */
  grade?: Grade | undefined;
};

/** Where a piece has to be read from, in seconds of its file. */
export type Busca = {
  /** Before the keyframe that its first picture needs. */
  desde: number;
  /** The frame that is on the screen at its start. */
  quadro: number;
  /** Its picture stands still at times, without any frames. */
  esparsa: boolean;
  /** The seconds of such a piece at which its frames follow the first one. */
  trocas?: readonly number[];
};

export type Leitura =
  /** The person's file, or another that is read where the clip reads its own: it is cut at reading. */
  | { tipo: 'arquivo'; caminho: string }
  /** Holds exactly the clip's piece. Where `novos` is set, all frames but those of these numbers are repeats. */
  | { tipo: 'pronta'; caminho: string; novos?: readonly number[] | undefined }
  | { tipo: 'parada'; quadro: Parado };

type Medir = (arquivo: string) => Promise<InfoDeMidia>;

/** Opens every file once, however many clips are cut from it. */
export async function abrirFontes(
  projeto: Projeto,
  medir: Medir,
  aviso: (linha: string) => void,
): Promise<Fonte[]> {
  await desfazerDivisoes(projeto, medir);
  const clipes = projeto.trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  const fontes = await Promise.all(
    clipes.map(async (lugar, numero) => abrir({ ...lugar, numero }, await medir(lugar.clipe.caminho))),
  );
  for (const fonte of fontes) {
    recusar(fonte);
    // Told before a reversed clip is turned around, after which it looks like any other.
    fonte.continua = fonte.trilha.clipes.findLast((anterior) => continua(anterior, fonte.clipe));
  }
  reconhecerPerfis(fontes, aviso);
  return fontes;
}

/** In the project's copy, sounds fade out before the film's end. That goes by the files as they are now. */
export async function sumirNoFim(projeto: Projeto, medir: Medir): Promise<void> {
  await desfazerDivisoes(projeto, medir);
  for (const trilha of projeto.trilhas)
    for (const clipe of trilha.clipes) {
      const { duracao } = comDuracao({ trilha, clipe }, await medir(clipe.caminho));
      if (duracao) clipe._duracaoArquivo = duracaoDoArquivo(clipe, duracao);
    }
  sumirComOFilme(projeto);
}

/**
 * The project's copy gets whole what was only divided: no filter then begins anew in the middle of it. A reversed clip
 * that somebody has cut to fit into memory stays cut.
 */
async function desfazerDivisoes({ trilhas, fps }: Projeto, medir: Medir): Promise<void> {
  const infos = new Map<string, InfoDeMidia>();
  for (const { caminho } of trilhas.flatMap(({ clipes }) => clipes)) infos.set(caminho, await medir(caminho));
  const cabe = (clipe: Clipe): boolean => {
    const info = infos.get(clipe.caminho);
    if (!clipe.reverso || !info?.largura) return true;
    const taxa = Math.max(fps, info.fps);
    return !limiteReverso(info.largura, info.altura, taxa, duracaoBruta(clipe), MAIOR_PIXEL);
  };
  const grupos = new Map<string, string>();
  for (const trilha of trilhas) trilha.clipes = semDivisoes(trilha, grupos, cabe);
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes))
    Object.assign(clipe, { grupo: grupoDe(clipe, grupos), envelopeVelocidade: rampaExata(clipe) });
}

/** Bytes, in the largest of the formats in which films are made. */
const MAIOR_PIXEL = 8;

function abrir(lugar: Pick<Fonte, 'clipe' | 'trilha' | 'numero'>, medida: InfoDeMidia): Fonte {
  const { clipe } = lugar;
  const info = comDuracao(lugar, medida);
  const duracao = duracaoDoArquivo(clipe, info.duracao);
  const acaba = Math.min(clipe.saida ?? Number.POSITIVE_INFINITY, duracao || Number.POSITIVE_INFINITY);
  const ate = Number.isFinite(acaba) ? Math.max(acaba, clipe.entrada + 0.05) : clipe.entrada + 0.1;
  // Frozen, a reversed clip shows the frame with which it would begin. Rounded times must not reach the one behind it.
  const quadroFinal = ate - 1.5 / (info.fps || 30);
  return {
    ...lugar,
    de: clipe.reverso && tempoParado(clipe) ? Math.max(clipe.entrada, quadroFinal) : clipe.entrada,
    ate,
    duracao: duracaoClipe(clipe, duracao),
    info,
    leitura: { tipo: 'arquivo', caminho: resolve(clipe.caminho) },
    busca: null,
    mascara: null,
  };
}

/** Seconds that the last frame of a file is taken to stand: the average rate of a screen recording is no guide. */
const ULTIMO_QUADRO = { menor: 0.02, maior: 0.05 };

/** A video lasts as long as its picture, unless the clip is there for the sound that goes on. */
function comDuracao({ clipe, trilha }: Pick<Fonte, 'clipe' | 'trilha'>, medida: InfoDeMidia): InfoDeMidia {
  const { duracao, duracaoDoSom: som = 0 } = medida;
  // Recordings of a browser don't tell their length; the page has measured it.
  if (!duracao) return { ...medida, duracao: numero(clipe._duracaoArquivo) };
  if (trilha.tipo === 'audio') return { ...medida, duracao: Math.max(duracao, som) };
  // The page rounds an out point at the picture's end.
  const alem =
    Math.max(clipe.entrada + ULTIMO_QUADRO.maior, (clipe.saida ?? 0) - ULTIMO_QUADRO.menor) > duracao;
  return alem && som > duracao + DESENCONTRO ? { ...medida, duracao: som } : medida;
}

/** What ffmpeg would find no frame of, and fail without a word about the clip. */
function recusar({ clipe, trilha, info }: Fonte): void {
  const base = basename(clipe.caminho);
  if (trilha.tipo === 'video' && !trilha.oculta && !info.largura)
    throw new Error(`"${base}" não tem imagem — ponha-o numa trilha de áudio. Nada foi gravado.`);
  const { duracao, fps } = info;
  if (tempoParado(clipe)) return;
  if (!duracao && clipe.saida === null) throw semDuracao(clipe);
  // After the start of its last frame a file has nothing more to show.
  const resto = limitar(fps && 1 / fps, ULTIMO_QUADRO.menor, ULTIMO_QUADRO.maior);
  if (!duracao || clipe.entrada < duracao - resto) return;
  const ultimo = decimais(Math.max(0, duracao - 0.1), 2);
  throw new Error(
    `o corte de "${base}" começa em ${curto(clipe.entrada)} s, mas o arquivo só tem ${decimais(duracao, 2)} s — ` +
      `use uma entrada entre 0 e ${ultimo} s. Nada foi gravado.`,
  );
}

/** The project's copy gets what the person didn't choose. */
function reconhecerPerfis(fontes: readonly Fonte[], aviso: (linha: string) => void): void {
  const linhas = new Set<string>();
  for (const { clipe, trilha, info } of fontes) {
    if (trilha.tipo !== 'video' || perfilEscolhido(clipe.log)) continue;
    const perfil = detectarPerfil(info);
    if (!perfil) continue;
    clipe.log = perfil;
    linhas.add(
      `  🎨 ${basename(clipe.caminho)}: fonte ${PERFIS[perfil]?.nome} detectada — convertendo para Rec.709 ` +
        '(para manter o material cru, grave log: "bruto" no clipe)',
    );
  }
  for (const linha of linhas) aviso(linha);
}
