// Noise reduction: by a recurrent network (RNNoise) where its file is installed, else by spectrum.

import { join } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { PerfilDeRuido, TakeLimpo } from '../../../../comum/api.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { lerNivel, ouvirCom } from '../../analise/medidor.ts';
import { ffTexto } from '../../analise/oraculos/medir.ts';
import { pisoEspectral } from '../../clipe/audio-cadeia.ts';
import { decimais, finito } from '../../programas/grafo.ts';
import { PREENCHER_SOM } from '../../programas/som.ts';
import { existe } from '../../sistema/existe.ts';
import { caminhoParaFiltro, MAQUINA, type Maquina, recursosDe } from '../../sistema/plataforma.ts';
import { formatoDe, gravarTratado } from './tratado.ts';

/** Named for what is being recorded. The figures are shown to the person; nothing computes with them. */
export const RUIDO = {
  instrumento: {
    modelo: 'cb.rnnn',
    nome: chave('Instrumento / sintetizador'),
    dica: chave('sinal de linha com chiado de placa ou de sala'),
    limpezaDb: 25.2,
    danoDb: 0.09,
  },
  voz: {
    modelo: 'bd.rnnn',
    nome: chave('Voz com respiração e riso'),
    dica: chave('canto, reação, conversa — preserva o que não é fala'),
    limpezaDb: 24.7,
    danoDb: 0.2,
  },
  narracao: {
    modelo: 'sh.rnnn',
    nome: chave('Narração / locução'),
    dica: chave('fala limpa em sala tratada'),
    limpezaDb: 18.9,
    danoDb: 0.15,
  },
  ambiente: {
    modelo: 'mp.rnnn',
    nome: chave('Gravação de ambiente'),
    dica: chave('quando o ruído é constante e de banda larga'),
    limpezaDb: 24.3,
    danoDb: 0.19,
  },
  espectral: {
    modelo: null,
    nome: chave('Espectral (sem rede)'),
    dica: chave('reserva — limpa menos e nunca depende de modelo'),
    limpezaDb: 17.3,
    danoDb: 0.05,
  },
} as const satisfies Record<string, PerfilDeRuido & { modelo: string | null }>;

const TAXA_DA_REDE = 48_000;

export function pastaModelos(maquina: Maquina = MAQUINA): string {
  return recursosDe(maquina, 'rnnoise');
}

/** Writes "<take>-limpo". A profile whose network is not installed runs as `espectral`, and says so. */
export async function reduzirRuido(
  take: string,
  { perfil = 'instrumento', forca: pedida = 1 }: { perfil?: string; forca?: number } = {},
  maquina: Maquina = MAQUINA,
): Promise<TakeLimpo> {
  if (!ehPerfil(perfil))
    throw new Error(
      `perfil de ruído desconhecido: "${perfil}" — os perfis são ${Object.keys(RUIDO).join(' · ')}`,
    );
  const forca = limitar(finito(pedida, 'forca'), 0, 1);
  const { modelo } = RUIDO[perfil];
  const rede = modelo && join(pastaModelos(maquina), modelo);
  if (rede && !(await existe(rede))) return reduzirRuido(take, { perfil: 'espectral', forca }, maquina);

  const [formato, lido] = await Promise.all([
    formatoDe(take, 'a redução de ruído trabalha sobre o som'),
    rede ? contarAmostras(take) : pisoDeRuido(take),
  ]);
  const cadeia = rede ? cadeiaDaRede(rede, forca, lido, formato.taxa) : cadeiaEspectral(lido);
  const arquivo = await gravarTratado(take, '-limpo', formato, cadeia);
  return { arquivo, cru: take, perfil, forca, ...RUIDO[perfil] };
}

function ehPerfil(id: string): id is keyof typeof RUIDO {
  return Object.hasOwn(RUIDO, id);
}

/** The take has `amostras` at the rate `taxa`. */
export function cadeiaDaRede(rede: string, forca: number, amostras: number | null, taxa: number): string {
  return [
    // The network reads blocks of 480 samples at its own rate, and garbage beyond a short last block.
    `aresample=${TAXA_DA_REDE}`,
    'asetnsamples=n=480:p=1',
    // Mixing in a dry branch instead would cancel frequencies, because the network delays its side.
    `arnndn=m=${caminhoParaFiltro(rede)}:mix=${decimais(forca, 3)}`,
    ...(amostras && taxa ? [`atrim=end_sample=${Math.round((amostras * TAXA_DA_REDE) / taxa)}`] : []),
  ].join(',');
}

/** As `gravarTratado` reads them. Counted by decoding: the WAV of an interrupted recording declares one length and holds another. */
async function contarAmostras(take: string): Promise<number | null> {
  const filtro = `${PREENCHER_SOM},astats=measure_perchannel=none:measure_overall=Number_of_samples`;
  return lerNivel(await ffTexto(ouvirCom(filtro, take), { timeout: 120_000 }), 'Number of samples');
}

export function cadeiaEspectral(piso: number | null): string {
  return `afftdn=nr=20:${pisoEspectral(piso)}`;
}

/**
 * The peak of the quietest 50 ms or so, in dBFS; null for digital silence. `astats` has a figure of that
 * name, but FFmpeg 7 reads it up to 40 dB too low on some takes, and nothing would then be removed.
 */
export async function pisoDeRuido(take: string): Promise<number | null> {
  const filtro = [
    'asetnsamples=n=2400:p=0',
    'astats=metadata=1:reset=1:measure_perchannel=none:measure_overall=Peak_level',
    'ametadata=print:file=-',
  ];
  const relato = await ffTexto(ouvirCom(filtro.join(','), take));
  // The last block is short, and may hold nothing but an encoder's padding.
  const piso = [...relato.matchAll(/Overall\.Peak_level=(\S+)/g)]
    .slice(0, -1)
    .reduce((menor, [, pico]) => Math.min(menor, Number(pico)), Number.POSITIVE_INFINITY);
  return Number.isFinite(piso) ? piso : null;
}
