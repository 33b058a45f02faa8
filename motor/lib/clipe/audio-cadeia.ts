// A clip's voice treatment as FFmpeg filters, in the order of a studio voice processor, where every
// step relies on the one before.

import { chave } from '../../../comum/a-traduzir.ts';
import { limitar } from '../../../comum/numeros.ts';
import { decimais, finito } from '../programas/grafo.ts';

/** Nothing switched on. Cuts and the middle band's centre in Hz, gains in dB, the rest from 0 to 1. */
export const PADRAO = {
  corteGrave: 0,
  corteAgudo: 0,
  ruido: 0,
  porta: 0,
  eqGrave: 0,
  eqMedio: 0,
  eqAgudo: 0,
  eqMedioFreq: 1000,
  deEsser: 0,
  compressor: 0,
  ganho: 0,
  /** The true peak that the finished file may reach, in dBTP. */
  limite: 0,
  presenca: 0,
  /** Stereo width: 0 is mono, 1 as recorded, 2 widened. */
  largura: 1,
};

export type Tratamento = typeof PADRAO;

/** From 0 to 1. A project written by hand may ask for more, on which ffmpeg would fail. */
const FORCAS: ReadonlySet<string> = new Set(['ruido', 'porta', 'deEsser', 'compressor', 'presenca']);

export type ModeloDeAudio = { nome: string; dica?: string; valores: Partial<Tratamento> };

const SITUACOES = {
  nenhum: { nome: chave('Sem tratamento'), valores: {} },
  voz: {
    nome: chave('Voz limpa'),
    dica: chave('o tratamento de sempre: tira grave sujo, controla e dá presença'),
    valores: {
      corteGrave: 85,
      ruido: 0.3,
      eqGrave: -1.5,
      eqMedio: 1.5,
      eqAgudo: 2.5,
      deEsser: 0.4,
      compressor: 0.55,
      ganho: 3,
      limite: -1,
    },
  },
  vozGrave: {
    nome: chave('Voz encorpada'),
    dica: chave('para voz fina; engorda sem embolar'),
    valores: {
      corteGrave: 70,
      ruido: 0.25,
      eqGrave: 3,
      eqMedio: -1.5,
      eqMedioFreq: 450,
      eqAgudo: 2,
      deEsser: 0.35,
      compressor: 0.5,
      ganho: 3,
      limite: -1,
    },
  },
  podcast: {
    nome: chave('Podcast'),
    dica: chave('muito controlada e sempre no mesmo nível, para ouvir em qualquer lugar'),
    valores: {
      corteGrave: 90,
      ruido: 0.4,
      porta: 0.35,
      eqMedio: 2,
      eqAgudo: 3,
      deEsser: 0.5,
      compressor: 0.75,
      ganho: 5,
      limite: -1,
    },
  },
  celular: {
    nome: chave('Gravado no celular'),
    dica: chave('conserta o som chiado e fino de microfone de telefone'),
    valores: {
      corteGrave: 100,
      ruido: 0.5,
      eqGrave: 2,
      eqMedio: -2,
      eqMedioFreq: 2500,
      eqAgudo: 3,
      presenca: 0.3,
      deEsser: 0.45,
      compressor: 0.6,
      ganho: 4,
      limite: -1,
    },
  },
  rua: {
    nome: chave('Gravado na rua'),
    dica: chave('ataca vento e trânsito com porta fechando entre as frases'),
    valores: {
      corteGrave: 130,
      ruido: 0.65,
      porta: 0.5,
      eqMedio: 2.5,
      eqAgudo: 2,
      deEsser: 0.4,
      compressor: 0.6,
      ganho: 4,
      limite: -1,
    },
  },
  musica: {
    nome: chave('Música'),
    dica: chave('leve, só cola e protege o pico — música não quer compressor de voz'),
    valores: { compressor: 0.2, limite: -1, largura: 1.15 },
  },
  telefone: {
    nome: chave('Telefone'),
    dica: chave('efeito: a voz sai de dentro de um aparelho'),
    valores: { corteGrave: 400, corteAgudo: 3200, compressor: 0.7, ganho: 4 },
  },
  radio: {
    nome: chave('Rádio'),
    dica: chave('efeito: locutor de AM, bem apertado'),
    valores: {
      corteGrave: 200,
      corteAgudo: 7000,
      eqMedio: 4,
      eqMedioFreq: 2000,
      compressor: 0.85,
      ganho: 6,
      limite: -1,
    },
  },
} satisfies Record<string, ModeloDeAudio>;

export type IdDeModeloDeAudio = keyof typeof SITUACOES;

/** Starting points, named by situation rather than by parameter. */
export const MODELOS: Readonly<Record<IdDeModeloDeAudio, ModeloDeAudio>> = SITUACOES;

/** What the AAC encoding of the finished file adds to the true peak, in dB. */
export const MARGEM_CODEC = 0.25;

/** A preset's full record. It starts from the neutral one, not from the clip's present settings. */
export function doModelo(id: string): Tratamento & { modelo: string } {
  if (!ehModelo(id)) throw new Error(`modelo de áudio desconhecido: ${id}`);
  return { ...PADRAO, ...MODELOS[id].valores, modelo: id };
}

function ehModelo(id: string): id is IdDeModeloDeAudio {
  return Object.hasOwn(MODELOS, id);
}

/** A clip's record, as it stands in the project. */
export type TratamentoBruto = { readonly [campo: string]: unknown } | null | undefined;

export function ativa(bruto: TratamentoBruto): boolean {
  return cadeia(bruto).length > 0;
}

/** What was measured of a recording, which the film's chain goes by. */
export type MedidaDaVoz = {
  /** The peak of its quietest moments in dBFS; null for digital silence. */
  piso: number | null;
  /** dB by which the treatment leaves it quieter. A compressor takes much of a loud voice, and little of a quiet one. */
  reposicao: number;
};

/** Samples at 48 kHz by which a filter that looks ahead delivers its sound late, in every FFmpeg that was measured. */
const ATRASOS = { afftdn: 1200, alimiter: 240 };

/**
 * The treatment as a film plays it: in step with the picture, to the sample, and never beyond full scale, whatever the
 * chain has made louder.
 */
export function tratar(bruto: TratamentoBruto, medida?: MedidaDaVoz): string[] {
  const escolhidos = cadeia(bruto, medida);
  if (!escolhidos.length) return [];
  const filtros = ligado(completar(bruto).limite) ? escolhidos : [...escolhidos, ...limitador(0)];
  const atraso = Object.entries(ATRASOS)
    .filter(([nome]) => filtros.some((filtro) => filtro.startsWith(`${nome}=`)))
    .reduce((soma, [, amostras]) => soma + amostras, 0);
  return [`apad=pad_len=${atraso}`, ...filtros, `atrim=start_sample=${atraso}`, 'asetpts=N/SR/TB'];
}

/** The filters in chain order; none when nothing is switched on. Without a measurement they suit a common recording. */
export function cadeia(bruto: TratamentoBruto, medida?: MedidaDaVoz): string[] {
  const t = completar(bruto);
  const filtros: string[] = [];
  // Rumble that no phone plays would still drive the compressor.
  const grave = Math.round(t.corteGrave);
  if (grave > 20) filtros.push(...corte('highpass', grave, grave >= 180));
  const agudo = Math.round(t.corteAgudo);
  if (agudo > 1000) filtros.push(...corte('lowpass', agudo, agudo <= 8000));
  if (ligado(t.ruido)) {
    const piso = medida ? pisoEspectral(medida.piso) : 'nf=-28:tn=1';
    filtros.push(`afftdn=nr=${decimais(6 + 24 * t.ruido, 1)}:${piso}`);
  }
  if (ligado(t.porta)) {
    // Opens fast to keep the start of words, closes slowly to stay open through a breath.
    const limiar = decimais(amplitude(-52 + 14 * t.porta), 5);
    filtros.push(
      `agate=threshold=${limiar}:ratio=${decimais(1.5 + 4 * t.porta, 1)}:attack=5:release=250:knee=4`,
    );
  }
  if (ligado(t.eqGrave)) filtros.push(banda(120, 0.9, t.eqGrave));
  if (ligado(t.eqMedio))
    filtros.push(banda(Math.round(limitar(t.eqMedioFreq || 1000, 200, 6000)), 1.1, t.eqMedio));
  if (ligado(t.eqAgudo)) filtros.push(banda(8000, 0.8, t.eqAgudo));
  // After the equaliser, whose treble creates the sibilance. Taking all of it makes the speaker lisp.
  if (ligado(t.deEsser)) filtros.push(`deesser=i=${decimais(Math.min(t.deEsser, 0.9), 2)}:m=0.5:f=0.5:s=o`);
  if (ligado(t.compressor)) filtros.push(compressor(t.compressor));
  if (ligado(t.presenca)) {
    const quanto = decimais(3 * t.presenca, 2);
    filtros.push(`aexciter=level_in=1:level_out=1:amount=${quanto}:drive=6:blend=0:freq=7500:ceil=16000`);
  }
  if (ligado(t.largura - 1)) {
    // The filter refuses a side level of 0; at 0.02, which is -34 dB, the sound is mono to any ear.
    const lados = decimais(limitar(t.largura, 0.02, 2.5), 2);
    filtros.push(`stereotools=mlev=1:slev=${lados}`);
  }
  const ganho = filtros.length ? t.ganho + (medida?.reposicao ?? 0) : t.ganho;
  if (ligado(ganho)) filtros.push(`volume=${decimais(ganho, 2)}dB`);
  if (ligado(t.limite)) filtros.push(...limitador(t.limite));
  return filtros;
}

/** For `afftdn`, which removes only what lies below the floor that it is told, in dBFS. */
export function pisoEspectral(piso: number | null): string {
  return `nf=${piso === null ? -50 : limitar(Math.round(piso - 3), -80, -20)}:rf=-80`;
}

function completar(bruto: TratamentoBruto): Tratamento {
  const completo = { ...PADRAO };
  for (const campo of Object.keys(PADRAO) as (keyof Tratamento)[]) {
    const valor = bruto?.[campo];
    if (valor == null || valor === '') continue;
    const lido = finito(valor, `audio.${campo}`);
    completo[campo] = FORCAS.has(campo) ? limitar(lido, 0, 1) : lido;
  }
  return completo;
}

function ligado(valor: number): boolean {
  return Math.abs(valor) > 0.001;
}

/** Cleaning needs one filter. A cut that shapes the sound takes two: one lets 8 kHz through a telephone. */
function corte(filtro: string, hertz: number, dobrado: boolean): string[] {
  const texto = `${filtro}=f=${hertz}:poles=2`;
  return dobrado ? [texto, texto] : [texto];
}

function banda(hertz: number, largura: number, ganho: number): string {
  return `equalizer=f=${hertz}:t=q:w=${largura}:g=${decimais(ganho, 2)}`;
}

function compressor(forca: number): string {
  const limiar = -12 - 14 * forca;
  const razao = 1.8 + 5.2 * forca;
  // Gives back what a voice peaking at -6 dBFS loses, or every treated voice would come out quieter.
  const reposicao = Math.max(0, (-6 - limiar) * (1 - 1 / razao));
  return (
    `acompressor=threshold=${decimais(amplitude(limiar), 5)}:ratio=${decimais(razao, 2)}:attack=12:release=180:` +
    `knee=6:makeup=${decimais(amplitude(reposicao), 4)}:detection=rms`
  );
}

/**
 * Platforms measure the true peak, between the samples; at 192 kHz it becomes a sample that the limiter
 * sees. The limiter's own levelling would undo the ceiling.
 */
function limitador(limite: number): string[] {
  const teto = decimais(amplitude(limitar(limite, -20, -0.1) - MARGEM_CODEC), 5);
  return ['aresample=192000', `alimiter=limit=${teto}:attack=5:release=50:level=disabled`, 'aresample=48000'];
}

function amplitude(decibeis: number): number {
  return 10 ** (decibeis / 20);
}
