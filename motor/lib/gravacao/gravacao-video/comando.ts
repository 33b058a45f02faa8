// The ffmpeg command that records a source, worked out without running anything.

import type { FonteDeGravacao, FontesDeVideo } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { LADOS_PARES, SOM_DO_TAKE } from '../take-de-video.ts';
import { SO_MAC_E_WINDOWS } from './fontes.ts';

export type TipoDeFonte = 'tela' | 'câmera' | 'fonte simulada';

export type PedidoDeComando = {
  fonte: string;
  microfone: string | null;
  fps: number;
  lista: Pick<FontesDeVideo, 'telas' | 'cameras' | 'microfones' | 'avisos'>;
  encoder: string;
};

type Escolha = { fonte: FonteDeGravacao; microfone: FonteDeGravacao | null; fps: string; tela: boolean };

export const FPS_VALIDOS: readonly number[] = [24, 25, 30, 50, 60];

const ENTRADAS: Partial<Record<NodeJS.Platform, (escolha: Escolha) => string[]>> = {
  darwin: ({ fonte, microfone, fps, tela }) => [
    ...['-f', 'avfoundation', '-framerate', fps],
    ...(tela ? ['-capture_cursor', '1', '-capture_mouse_clicks', '1'] : []),
    ...['-i', `${fonte.indice}:${microfone?.indice ?? 'none'}`],
  ],
  win32({ fonte, microfone, fps, tela }) {
    const som = microfone && `audio=${microfone.alternativo ?? microfone.nome}`;
    const imagem = `video=${fonte.alternativo ?? fonte.nome}`;
    if (!tela) return ['-f', 'dshow', '-framerate', fps, '-i', som ? `${imagem}:${som}` : imagem];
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
    ...['-hide_banner', '-loglevel', 'error', ...entradas(escolha), '-vf', LADOS_PARES],
    ...(simulada ? ['-c:v', 'mpeg4', '-q:v', '3'] : ['-c:v', pedido.encoder, '-b:v', '10M']),
    ...['-pix_fmt', 'yuv420p', ...(escolha.microfone ? SOM_DO_TAKE : ['-an'])],
    // In fragments, so that a file that was never closed plays up to the last of them.
    ...['-movflags', '+frag_keyframe+empty_moov+default_base_moof'],
    ...['-progress', 'pipe:1', '-nostats', '-y'],
  ];
  return { args, tipo: simulada ? 'fonte simulada' : escolha.tela ? 'tela' : 'câmera' };
}

function escolher({ lista, fps, ...pedido }: PedidoDeComando): Escolha {
  if (!FPS_VALIDOS.includes(fps)) throw new Error(`fps ${fps} não existe — use ${FPS_VALIDOS.join(', ')}`);
  const imagens = [...lista.telas, ...lista.cameras];
  const fonte = achar('a fonte', pedido.fonte, imagens, `(nenhuma: ${lista.avisos.join('; ')})`);
  const microfone = pedido.microfone
    ? achar('o microfone', pedido.microfone, lista.microfones, '(nenhum)')
    : null;
  return { fonte, microfone, fps: String(fps), tela: lista.telas.includes(fonte) };
}

function achar(oQue: string, id: string, opcoes: readonly FonteDeGravacao[], nada: string): FonteDeGravacao {
  const achada = opcoes.find((opcao) => opcao.id === id);
  if (achada) return achada;
  const ids = opcoes.map((opcao) => opcao.id).join(', ');
  throw new Error(`${oQue} "${id}" não existe — as opções são ${ids || nada}`);
}
