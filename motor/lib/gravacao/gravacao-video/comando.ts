// The ffmpeg command that records a source, worked out without running anything.

import type { FonteDeGravacao, FontesDeVideo } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { LADOS_PARES, SOM_DO_TAKE } from '../take-de-video.ts';
import { SO_MAC_E_WINDOWS } from './fontes.ts';
import { FPS_VALIDOS, type ModoDaCamera, nomeNoDshow } from './modos.ts';

export type TipoDeFonte = 'tela' | 'câmera' | 'fonte simulada';

export type PedidoDeComando = {
  fonte: string;
  microfone: string | null;
  fps: number;
  lista: Pick<FontesDeVideo, 'telas' | 'cameras' | 'microfones' | 'avisos'>;
  encoder: string;
  /** Of the camera that `fonte` names. */
  modo?: ModoDaCamera | null;
};

type Escolha = {
  fonte: FonteDeGravacao;
  microfone: FonteDeGravacao | null;
  /** As the source names it. */
  fps: string;
  /** The option that asks a camera for its size. */
  tamanho: string[];
  tela: boolean;
};

/** The H.264 encoders that take a picture of any size. The others refuse a side of more than 4096 pixels. */
const SEM_TETO = ['libx264', 'mpeg4'];
/**
 * Fits a larger picture into 4096×2304, the largest frame that all of them take. The scaler's default algorithm
 * hardly keeps up with a screen of 5K.
 */
const ATE_O_TETO =
  "scale=w='min(iw,if(gt(ih,4096),2304,4096))':h='min(ih,if(gt(iw,4096),2304,4096))'" +
  ':force_original_aspect_ratio=decrease:force_divisible_by=2:flags=bilinear';

/**
 * Silence for the buffers of sound that avfoundation loses: players close such gaps, and all that follows comes
 * early. Below 5 ms, half a buffer, it is the card's clock that runs apart from the picture's, and the sound is
 * stretched.
 */
const SOM_SEM_FUROS = ['-af', 'aresample=async=1000:min_hard_comp=0.005'];

const ENTRADAS: Partial<Record<NodeJS.Platform, (escolha: Escolha) => string[]>> = {
  darwin: ({ fonte, microfone, fps, tamanho, tela }) => [
    ...['-f', 'avfoundation', '-framerate', fps, ...tamanho],
    ...(tela ? ['-capture_cursor', '1', '-capture_mouse_clicks', '1'] : []),
    ...['-i', `${fonte.indice}:${microfone?.indice ?? 'none'}`],
  ],
  win32({ fonte, microfone, fps, tamanho, tela }) {
    const som = microfone && `audio=${nomeNoDshow(microfone)}`;
    const imagem = `video=${nomeNoDshow(fonte)}`;
    if (!tela) {
      // The buffer that DirectShow gets by default holds no whole frame of 1080p.
      const modo = ['-framerate', fps, ...tamanho, '-rtbufsize', '128M'];
      return ['-f', 'dshow', ...modo, '-i', som ? `${imagem}:${som}` : imagem];
    }
    return [
      ...['-f', 'gdigrab', '-framerate', fps, '-draw_mouse', '1', '-i', 'desktop'],
      ...(som ? ['-f', 'dshow', '-i', som] : []),
    ];
  },
};

const entradasSimuladas = ({ microfone, fps }: Escolha): string[] => [
  ...['-re', '-f', 'lavfi', '-i', `testsrc2=size=1280x720:rate=${fps}`],
  ...(microfone ? ['-re', '-f', 'lavfi', '-i', 'sine=frequency=440'] : []),
];

/** The output's path goes after `args`: a request is refused here before any file is made for it. */
export function montarArgs(
  pedido: PedidoDeComando,
  maquina: Maquina = MAQUINA,
): { args: string[]; tipo: TipoDeFonte } {
  const escolha = escolher(pedido);
  const { simulada } = escolha.fonte;
  const entradas = simulada ? entradasSimuladas : ENTRADAS[maquina.sistema];
  if (!entradas) throw new Error(SO_MAC_E_WINDOWS);
  const args = [
    ...['-hide_banner', '-loglevel', 'error', ...entradas(escolha)],
    ...['-vf', simulada || SEM_TETO.includes(pedido.encoder) ? LADOS_PARES : ATE_O_TETO],
    ...(simulada ? ['-c:v', 'mpeg4', '-q:v', '3'] : ['-c:v', pedido.encoder, '-b:v', '10M']),
    ...['-pix_fmt', 'yuv420p', ...(escolha.microfone ? SOM_DO_TAKE : ['-an'])],
    ...(escolha.microfone && maquina.sistema === 'darwin' ? SOM_SEM_FUROS : []),
    // In fragments, so that a file that was never closed plays up to the last of them.
    ...['-movflags', '+frag_keyframe+empty_moov+default_base_moof'],
    ...['-progress', 'pipe:1', '-nostats', '-y'],
  ];
  return { args, tipo: simulada ? 'fonte simulada' : escolha.tela ? 'tela' : 'câmera' };
}

function escolher({ lista, fps, modo, ...pedido }: PedidoDeComando): Escolha {
  const taxas = modo?.taxas ?? new Map(FPS_VALIDOS.map((valido) => [valido, `${valido}`]));
  const taxa = taxas.get(fps);
  if (!taxa) throw new Error(`fps ${fps} não existe — use ${[...taxas.keys()].join(', ')}`);
  const imagens = [...lista.telas, ...lista.cameras];
  const fonte = achar('a fonte', pedido.fonte, imagens, `(nenhuma: ${lista.avisos.join('; ')})`);
  const microfone = pedido.microfone
    ? achar('o microfone', pedido.microfone, lista.microfones, '(nenhum)')
    : null;
  const tamanho = modo ? ['-video_size', modo.tamanho] : [];
  return { fonte, microfone, fps: taxa, tamanho, tela: lista.telas.includes(fonte) };
}

function achar(oQue: string, id: string, opcoes: readonly FonteDeGravacao[], nada: string): FonteDeGravacao {
  const achada = opcoes.find((opcao) => opcao.id === id);
  if (achada) return achada;
  const ids = opcoes.map((opcao) => opcao.id).join(', ');
  throw new Error(`${oQue} "${id}" não existe — as opções são ${ids || nada}`);
}
