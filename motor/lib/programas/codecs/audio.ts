// What leaves as sound: the audio outputs, and what each container can hold of them.

import { chave } from '../../../../comum/a-traduzir.ts';
import { respostasDeProgramas } from '../../sistema/lembrar.ts';
import { ficouMudo } from '../../sistema/processo.ts';
import { sondar, temEncoder } from '../capacidades.ts';
import { rodar } from '../ff.ts';

/**
 * FFmpeg's own encoder, which every build has. Its noise substitution makes clicky sound crackle, up to 7 dB above
 * the sound's peak.
 */
export const AAC = ['-c:a', 'aac', '-aac_pns', '0'] as const;

export type SaidaDeAudio = { nome: string; enc: string; extra?: readonly string[]; nota: string };

const AUDIOS = {
  aac: { nome: 'AAC 192k', enc: 'aac', extra: ['-b:a', '192k'], nota: 'padrão de vídeo' },
  aac320: {
    nome: 'AAC 320k',
    enc: 'aac',
    extra: ['-b:a', '320k'],
    nota: 'teto de 320k; o encoder gasta só o que o som pede (≈ 200 kbps em música densa)',
  },
  alac: { nome: chave('ALAC sem perda'), enc: 'alac', nota: 'sem perda, para reeditar' },
  flac: { nome: chave('FLAC sem perda'), enc: 'flac', nota: 'sem perda, universal' },
  pcm: { nome: chave('PCM 24 bits'), enc: 'pcm_s24le', nota: 'cru, para pós-produção de som' },
  opus: { nome: 'Opus', enc: 'libopus', extra: ['-b:a', '160k'], nota: 'o melhor por kbit; web' },
  mp3: { nome: 'MP3 320k', enc: 'libmp3lame', extra: ['-b:a', '320k'], nota: 'compatibilidade antiga' },
} satisfies Record<string, SaidaDeAudio>;

export type IdDeAudio = keyof typeof AUDIOS;
export const AUDIO_SAIDA: Readonly<Record<IdDeAudio, SaidaDeAudio>> = AUDIOS;

type Trocas = Readonly<Partial<Record<IdDeAudio, IdDeAudio>>>;

/** What a container can't hold, and what takes its place: lossless for lossless. */
export const AUDIO_POR_CONTAINER: Readonly<Record<string, Trocas>> = {
  // Only Opus: with anything else no file comes out at all.
  webm: { aac: 'opus', aac320: 'opus', alac: 'opus', flac: 'opus', pcm: 'opus', mp3: 'opus' },
  mov: { flac: 'alac', opus: 'aac' },
  mp4: { flac: 'alac', pcm: 'alac' },
};

/** Containers whose refusals depend on the FFmpeg version. */
const PERGUNTAR = new Set(['mp4']);

/** The audio outputs whose encoder this build has. */
export async function audiosDisponiveis(): Promise<Partial<Record<IdDeAudio, SaidaDeAudio>>> {
  await sondar();
  return Object.fromEntries(Object.entries(AUDIO_SAIDA).filter(([, { enc }]) => temEncoder(enc)));
}

/** The audio output that a file with this extension gets, and what to tell when it isn't the one asked for. */
export async function audioQueCabe(
  pedido: string | null | undefined,
  ext: string,
): Promise<{ id: IdDeAudio; aviso: string | null }> {
  const id = pedido && ehAudio(pedido) ? pedido : 'aac';
  const container = ext.replace('.', '').toLowerCase();
  const troca = Object.hasOwn(AUDIO_POR_CONTAINER, container) && AUDIO_POR_CONTAINER[container]![id];
  if (!troca || (PERGUNTAR.has(container) && (await aceita(container, AUDIO_SAIDA[id].enc))))
    return { id, aviso: null };
  const nome = container.toUpperCase();
  const aviso = `${nome} não aceita som em ${AUDIO_SAIDA[id].nome} — entregando em ${AUDIO_SAIDA[troca].nome}`;
  return { id: troca, aviso };
}

export async function argumentosAudio(id: string | null | undefined, ext: string): Promise<string[]> {
  const cabe = await audioQueCabe(id, ext);
  await sondar();
  const { enc, extra = [] } = AUDIO_SAIDA[cabe.id];
  if (!temEncoder(enc)) return [...AAC, '-b:a', '192k'];
  return [...(enc === 'aac' ? AAC : ['-c:a', enc]), ...extra];
}

const perguntar = respostasDeProgramas(false);

/** Whether this FFmpeg writes such sound into such a container: asked once, with a moment of silence. */
function aceita(container: string, enc: string): Promise<boolean> {
  return perguntar(`${container} ${enc}`, async () => {
    const silencio = ['-v', 'error', '-f', 'lavfi', '-i', 'anullsrc', '-t', '0.05'];
    // Without a moov atom to go back to, the file can be written to a pipe.
    const destino = ['-f', container, '-movflags', 'empty_moov', '-'];
    const args = [...silencio, '-c:a', enc, ...destino];
    const fim = await rodar(args, { timeout: 20_000, encoding: 'buffer' });
    return ficouMudo(fim) ? undefined : fim.status === 0;
  });
}

function ehAudio(id: string): id is IdDeAudio {
  return Object.hasOwn(AUDIO_SAIDA, id);
}
