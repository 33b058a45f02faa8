// What leaves as picture: the output profiles, the encoder that each one gets on this machine, and
// FFmpeg's arguments for it.

import { chave } from '../../../../comum/a-traduzir.ts';
import { encoderUtil } from '../capacidades.ts';

export type Perfil = {
  nome: string;
  /** What the file is for, in one line. */
  nota: string;
  /** Encoders in order of preference: they differ from machine to machine. */
  encs: readonly string[];
  ext: 'mp4' | 'mov' | 'webm' | 'gif';
  tag?: string;
  /** The numbering of VideoToolbox, which `prores_ks` shares. */
  perfil?: number;
  pix?: string;
  /** The chroma that the profile promises, when it is more than 4:2:0. */
  croma?: '422' | '444';
  alfa?: true;
  extra?: readonly string[];
  bitratePor?: Readonly<Record<'1080p' | '2k' | '4k' | '8k', string>>;
};

const PRORES_422 = {
  encs: ['prores_videotoolbox', 'prores_ks', 'prores'],
  ext: 'mov',
  pix: 'yuv422p10le',
  croma: '422',
} satisfies Partial<Perfil>;

const PRORES_444 = {
  // VideoToolbox alters colour on sharp edges: a red column of one pixel comes out 255,24,0.
  encs: ['prores_ks', 'prores_videotoolbox', 'prores'],
  ext: 'mov',
  pix: 'yuva444p10le',
  croma: '444',
  alfa: true,
} satisfies Partial<Perfil>;

const PERFIS = {
  h264: {
    nome: chave('H.264 · toca em tudo'),
    nota: 'o padrão universal — redes sociais, WhatsApp, qualquer aparelho',
    // The last one is GPL: the FFmpeg shipped with the app lacks it, those of Linux systems have nothing else.
    encs: ['h264_videotoolbox', 'h264_nvenc', 'h264_qsv', 'h264_amf', 'libopenh264', 'libx264'],
    ext: 'mp4',
    tag: 'avc1',
    bitratePor: { '1080p': '12M', '2k': '22M', '4k': '45M', '8k': '120M' },
  },
  h265: {
    nome: chave('H.265 · metade do tamanho'),
    nota: 'mesma qualidade com metade do arquivo; melhor de 4K para cima',
    encs: ['hevc_videotoolbox', 'hevc_nvenc', 'hevc_qsv', 'hevc_amf', 'libx265'],
    ext: 'mp4',
    tag: 'hvc1',
    bitratePor: { '1080p': '8M', '2k': '15M', '4k': '32M', '8k': '85M' },
  },
  prores_proxy: {
    nome: 'ProRes 422 Proxy',
    nota: 'edição offline, arquivo leve',
    ...PRORES_422,
    perfil: 0,
  },
  prores_lt: {
    nome: 'ProRes 422 LT',
    nota: 'entrega leve com qualidade de edição',
    ...PRORES_422,
    perfil: 1,
  },
  prores_422: {
    nome: 'ProRes 422',
    nota: 'o padrão de broadcast',
    ...PRORES_422,
    perfil: 2,
  },
  prores_hq: {
    nome: 'ProRes 422 HQ',
    nota: 'masterização — o que se entrega para outro editor',
    ...PRORES_422,
    perfil: 3,
  },
  prores_4444: {
    nome: 'ProRes 4444',
    nota: 'com canal alfa e cor sem compressão de croma',
    ...PRORES_444,
    perfil: 4,
  },
  prores_xq: {
    nome: 'ProRes 4444 XQ',
    nota: 'HDR e cinema; arquivo enorme',
    ...PRORES_444,
    perfil: 5,
  },
  dnxhr_hq: {
    nome: 'DNxHR HQ',
    nota: 'o equivalente do ProRes no mundo Avid/Windows',
    encs: ['dnxhd'],
    ext: 'mov',
    pix: 'yuv422p',
    croma: '422',
    extra: ['-profile:v', 'dnxhr_hq'],
  },
  vp9: {
    nome: chave('VP9 · web aberta'),
    nota: 'YouTube e navegador, sem licença de patente',
    encs: ['libvpx-vp9'],
    ext: 'webm',
    pix: 'yuv420p',
    extra: ['-crf', '30', '-b:v', '0', '-row-mt', '1'],
  },
  av1: {
    nome: chave('AV1 · o mais novo'),
    nota: 'melhor compressão que existe; codifica devagar',
    encs: ['libsvtav1', 'libaom-av1'],
    ext: 'mp4',
    extra: ['-crf', '32', '-preset', '6'],
  },
  gif: {
    nome: chave('GIF animado'),
    nota: 'para prévia e mensagem; sem áudio',
    encs: ['gif'],
    ext: 'gif',
  },
} satisfies Record<string, Perfil>;

export type IdDeSaida = keyof typeof PERFIS;
export const SAIDA: Readonly<Record<IdDeSaida, Perfil>> = PERFIS;

/** Names that people and older command lines use. */
export const ALIAS: Readonly<Record<string, IdDeSaida>> = {
  prores: 'prores_hq',
  prores422: 'prores_422',
  prores4444: 'prores_4444',
  hevc: 'h265',
  'h.265': 'h265',
  avc: 'h264',
  'h.264': 'h264',
  dnxhr: 'dnxhr_hq',
};

/** Pixels of the longest side: hardware H.264 encoders refuse more, H.265 goes to 8192. */
export const LADO_MAXIMO: Readonly<Partial<Record<IdDeSaida, number>>> = { h264: 4096 };

/** The profile that is meant; '' leaves the choice to the program, null names none: never H.264 in silence. */
export function resolverId(nome: unknown): IdDeSaida | '' | null {
  const texto = String(nome ?? '')
    .trim()
    .toLowerCase();
  if (!texto) return '';
  if (ehPerfil(texto)) return texto;
  return Object.hasOwn(ALIAS, texto) ? ALIAS[texto]! : null;
}

export function idsAceitos(): string[] {
  return [...Object.keys(SAIDA), ...Object.keys(ALIAS)];
}

/** The encoder that this machine uses for the profile. */
export async function encoderDe(id: string): Promise<string | null> {
  return ehPerfil(id) ? encoderUtil(...SAIDA[id].encs) : null;
}

/** What an interface offers: the profiles that this machine can deliver. */
export async function saidasDisponiveis(): Promise<Partial<Record<IdDeSaida, Perfil & { enc: string }>>> {
  const disponiveis: Partial<Record<IdDeSaida, Perfil & { enc: string }>> = {};
  for (const id of Object.keys(SAIDA).filter(ehPerfil)) {
    const enc = await encoderDe(id);
    if (enc) disponiveis[id] = { ...SAIDA[id], enc };
  }
  return disponiveis;
}

/** H.265 in place of H.264 for a picture that is too large for it, when this machine has H.265. */
export async function ajustarPerfil<Id extends string>(
  id: Id,
  largura: number,
  altura: number,
): Promise<{ id: Id | 'h265'; aviso: string | null }> {
  const limite = ehPerfil(id) ? LADO_MAXIMO[id] : undefined;
  if (!limite || Math.max(largura, altura) <= limite || !(await encoderDe('h265')))
    return { id, aviso: null };
  const aviso =
    `H.264 não codifica ${largura}×${altura} (o limite é ${limite} px por lado) — ` +
    'entregando em H.265, que vai até 8192 px';
  return { id: 'h265', aviso };
}

/** The pixel format of the whole graph: one step in 4:2:0 would lose the chroma that the profile promises. */
export function pixGrafo(id: string, opcoes: { alfa?: boolean } = {}): string {
  const perfil: Partial<Perfil> = ehPerfil(id) ? SAIDA[id] : {};
  if (perfil.croma === '444') return opcoes.alfa && perfil.alfa ? 'yuva444p10le' : 'yuv444p10le';
  if (perfil.croma === '422') return perfil.pix ?? 'yuv422p10le';
  return 'yuv420p';
}

export type OpcoesDeVideo = { bitrate?: string | null | undefined; pix?: string | null | undefined };

export type ArgumentosDeVideo = {
  args: string[];
  ext: Perfil['ext'];
  semAudio: boolean;
  /** The frames must reach the encoder labelled as Rec.709. */
  tags709: boolean;
  pix: string;
};

export async function argumentosVideo(
  id: string,
  resolucao: string,
  opcoes: OpcoesDeVideo = {},
): Promise<ArgumentosDeVideo> {
  if (!ehPerfil(id))
    throw new Error(`perfil de saída "${id}" não existe — opções: ${Object.keys(SAIDA).join(', ')}`);
  const enc = await encoderDe(id);
  if (!enc) {
    const { nome, encs } = SAIDA[id];
    throw new Error(
      `o perfil "${id}" (${nome}) não está disponível nesta máquina: nenhum dos encoders ` +
        `[${encs.join(', ')}] existe e funciona aqui — escolha outro com --formatos`,
    );
  }
  return argumentosDoEncoder(id, enc, resolucao, opcoes);
}

// Faster presets cost visible quality at the same bitrate. x265 ignores FFmpeg's log level.
const AJUSTE_DE_ENTREGA: Readonly<Record<string, readonly string[]>> = {
  libx264: ['-preset', 'veryfast'],
  libx265: ['-preset', 'superfast', '-x265-params', 'log-level=error'],
};

// The colour is described inside the stream, where no container writer overwrites it. The encoders'
// own colour options shift luma by two levels with VideoToolbox.
const DESCREVER_709: Readonly<Partial<Record<IdDeSaida, string>>> = {
  h264: 'h264_metadata=colour_primaries=1:transfer_characteristics=1:matrix_coefficients=1',
  h265: 'hevc_metadata=colour_primaries=1:transfer_characteristics=1:matrix_coefficients=1',
};

export function argumentosDoEncoder(
  id: IdDeSaida,
  enc: string,
  resolucao: string,
  opcoes: OpcoesDeVideo = {},
): ArgumentosDeVideo {
  const { ext, tag, perfil, pix: pixDoPerfil = 'yuv420p', extra = [], bitratePor } = SAIDA[id];
  const pix = opcoes.pix || pixDoPerfil;
  const args = ['-c:v', enc, ...(AJUSTE_DE_ENTREGA[enc] ?? [])];
  // The plain `prores` does not accept every number.
  if (perfil !== undefined && enc !== 'prores') args.push('-profile:v', String(perfil));
  args.push(...extra);
  if (bitratePor) args.push('-b:v', opcoes.bitrate || taxaPara(resolucao, bitratePor));
  if (tag) args.push('-tag:v', tag);
  args.push('-pix_fmt', pix);
  if (DESCREVER_709[id]) args.push('-bsf:v', DESCREVER_709[id]);
  // The container's colour atom is taken from the frames.
  if (ext === 'mov') args.push('-movflags', '+write_colr+faststart');
  return { args, ext, semAudio: ext === 'gif', tags709: ext !== 'gif', pix };
}

function taxaPara(resolucao: string, taxas: NonNullable<Perfil['bitratePor']>): string {
  const taxa = Object.entries(taxas).find(([id]) => id === resolucao);
  return taxa?.[1] ?? taxas['1080p'];
}

// Temporary files take the first that works, at a rate that loses nothing visible.
const TAG_TEMPORARIA: Readonly<Record<string, string>> = {
  hevc_videotoolbox: 'hvc1',
  hevc_nvenc: 'hvc1',
  hevc_qsv: 'hvc1',
  hevc_amf: 'hvc1',
  libx264: 'avc1',
  libsvtav1: 'av01',
};

/** How temporary files are encoded: in the graph's own pixel format, so that they keep its chroma. */
export async function intermediario(pix = 'yuv420p'): Promise<{ args: string[]; ext: 'mov' | 'mp4' }> {
  const croma = (['444', '422'] as const).find((nome) => pix.includes(nome));
  const prores = croma && (await encoderUtil(...PRORES_444.encs));
  if (prores) {
    const perfil = croma === '444' ? '4' : '3';
    return { args: ['-c:v', prores, '-profile:v', perfil, '-pix_fmt', `yuv${croma}p10le`], ext: 'mov' };
  }
  const enc = await encoderUtil(...Object.keys(TAG_TEMPORARIA));
  if (!enc) throw new Error('nenhum encoder de vídeo para arquivos temporários nesta máquina');
  return { args: argumentosTemporarios(enc), ext: 'mp4' };
}

export function argumentosTemporarios(enc: string): string[] {
  const preset = enc === 'libx264' ? ['-preset', 'ultrafast'] : [];
  return ['-c:v', enc, ...preset, '-b:v', '90M', '-tag:v', TAG_TEMPORARIA[enc]!, '-pix_fmt', 'yuv420p'];
}

function ehPerfil(id: string): id is IdDeSaida {
  return Object.hasOwn(SAIDA, id);
}
