// From a request to what is to be rendered: the project's own copy, checked and complete, and the form in
// which the film leaves.

import { type Tamanho, tamanhoDoQuadro } from '../../../comum/formatos.ts';
import { copiar, type Registro, registro } from '../../../comum/registro.ts';
import { normalizar, type Projeto } from '../../lib/filme/projeto.ts';
import {
  type ArgumentosDeVideo,
  ajustarPerfil,
  argumentosVideo,
  DESTINOS,
  type IdDeSaida,
  pixGrafo,
  presetDe,
  resolverId,
  SAIDA,
} from '../../lib/programas/codecs.ts';
import { finito } from '../../lib/programas/grafo.ts';
import { exigirFfmpeg } from '../../lib/programas/requisitos.ts';
import { validarProjeto } from '../pedido.ts';

export type PedidoDeSaida = {
  /** A destination preset; "maxima" keeps the project's own settings, whatever destination it names. */
  destino?: string | undefined;
  /** LUFS, for this film only. */
  normalizar?: number | undefined;
  /** Of the picture, as ffmpeg writes it: "12M". */
  bitrate?: string | undefined;
};

export type Encomenda = {
  /** A copy: the render changes it as it goes. */
  projeto: Projeto;
  L: number;
  A: number;
  perfil: IdDeSaida;
  video: ArgumentosDeVideo;
  /** Pixel format of the whole graph. */
  pix: string;
};

/** A GIF times its frames in hundredths of a second, and players slow down a frame that lasts only one. */
const MAIOR_FPS_DO_GIF = 50;

/** Refuses everything that is wrong at once, before any work. */
export async function lerPedido(
  pedido: unknown,
  opcoes: PedidoDeSaida,
  aviso: (linha: string) => void,
): Promise<Encomenda> {
  const bruto = registro(pedido);
  const projeto = normalizar(comDestino(copiar(bruto), opcoes), { manterEspecies: true });
  const problemas = await validarProjeto(projeto, bruto);
  if (problemas.length)
    throw new Error(['o pedido tem erro e nada foi gravado:', ...problemas].join('\n  · '));

  const alvo: unknown = projeto.audio.normalizar;
  projeto.audio.normalizar = alvo == null || alvo === '' ? null : finito(alvo, 'audio.normalizar');
  const [L, A] = tamanhoDoQuadro(projeto.formato, projeto.resolucao);
  await exigirFfmpeg();
  const perfil = await escolherPerfil(projeto.codec, [L, A], aviso);
  if (perfil === 'gif' && projeto.fps > MAIOR_FPS_DO_GIF) {
    aviso(`  ⚠️  um GIF não toca a ${projeto.fps} quadros por segundo — este sai com ${MAIOR_FPS_DO_GIF}`);
    projeto.fps = MAIOR_FPS_DO_GIF;
  }
  const { fundoTransparente: alfa } = projeto;
  if (alfa && !SAIDA[perfil].alfa)
    throw new Error(
      'fundo transparente exige um perfil com canal alfa (prores_4444 ou prores_xq), e o pedido é ' +
        `${perfil} — troque o codec ou desligue o fundo transparente`,
    );
  const pix = pixGrafo(perfil, { alfa });
  const bitrate = opcoes.bitrate || projeto.bitrate;
  return {
    projeto,
    L,
    A,
    perfil,
    pix,
    video: await argumentosVideo(perfil, projeto.resolucao, { bitrate, pix }),
  };
}

/** The request with what its destination and this one render ask for laid over it. */
function comDestino(pedido: Registro, { destino, normalizar: alvo }: PedidoDeSaida): Registro {
  if (destino && !presetDe(destino))
    throw new Error(`destino "${destino}" não existe — opções: ${Object.keys(DESTINOS).join(', ')}`);
  const preset = presetDe(destino || pedido.destino);
  const audio = registro(pedido.audio);
  const ajustado: Registro = {
    ...pedido,
    // What names no size is small.
    resolucao: pedido.resolucao ?? '1080p',
    ...(preset?.codec && {
      codec: preset.codec,
      codecAudio: preset.audio ?? pedido.codecAudio,
      bitrate: preset.bitrate ?? pedido.bitrate,
      audio: { ...audio, normalizar: preset.normalizar },
    }),
  };
  if (alvo === undefined) return ajustado;
  if (!(alvo >= -30 && alvo <= -6))
    throw new Error(`normalizar=${alvo} fora da faixa física (−30 a −6 LUFS). Nada foi gerado.`);
  return { ...ajustado, audio: { ...registro(ajustado.audio), normalizar: alvo } };
}

/** Without a choice of the person's: from 4K on half the size counts more than that everything plays it. */
async function escolherPerfil(
  codec: string,
  [L, A]: Tamanho,
  aviso: (linha: string) => void,
): Promise<IdDeSaida> {
  const pedido = resolverId(codec) || (L >= 2160 ? 'h265' : 'h264');
  const ajustado = await ajustarPerfil(pedido, L, A);
  if (ajustado.aviso) aviso(`  ⚠️  ${ajustado.aviso}`);
  return ajustado.id;
}
