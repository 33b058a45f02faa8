// The pause cut. What counts as silence is measured from the file itself: no fixed level suits both a
// studio and a street.

import type { ParteUsada, PausasDoArquivo, PausasDoClipe } from '../../../../comum/api.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { dentroDe, segundosFora } from '../../../../comum/pausas.ts';
import type { Trecho } from '../../../../comum/projeto.ts';
import { limiarDoSilencio } from '../../../../comum/silencio.ts';
import { exigirAudio } from '../../programas/cabecalho.ts';
import { culparSeIlegivel } from '../../programas/sonda.ts';
import { protegerCaudas } from './caudas.ts';
import { JANELAS_POR_SEGUNDO, type Niveis, niveisDe, silenciosDe } from './medir.ts';
import { type Perfil, perfilDe } from './perfis.ts';
import { entreSilencios } from './trechos.ts';

export type OpcoesDePausas = {
  perfil?: string | undefined;
  /** In place of the profile's. */
  minimo?: number | undefined;
  margem?: number | undefined;
  /** dBFS, used as given in place of the measured threshold. */
  limiar?: number | undefined;
  /** False lets the quiet ends of words go with the pauses. */
  caudas?: boolean | undefined;
  signal?: AbortSignal | undefined;
};

/** Seconds by which the two measurements may disagree about where the sound ends. */
const FOLGA_DO_FIM = 0.05;
/**
 * A voice's own peaks stand no more dB above what this share of the recording surpasses. With more, breaths would stay. In a
 * long recording so many seconds are enough: who asks a few questions in an hour speaks for less than that share.
 */
const PICO_DA_VOZ = { acima: 15, parte: 0.01, segundos: 1 };

const PARA_QUE = 'o corte automático mede o SOM para achar as pausas';

/** The clips that would replace this one, which uses its file from `de` to `ate`. */
export async function cortarPausas<Clipe extends { caminho: string }>(
  clipe: Clipe,
  opcoes: OpcoesDePausas & ParteUsada = {},
): Promise<PausasDoClipe<Clipe>> {
  const inteiro = await trechosComSom(clipe.caminho, opcoes);
  const de = Math.max(0, numero(opcoes.de));
  const ate = Math.min(numero(opcoes.ate, inteiro.duracao), inteiro.duracao);
  const trechos = dentroDe(inteiro.trechos, de, ate);
  return {
    ...inteiro,
    trechos,
    removido: segundosFora(trechos, ate - de),
    clipes: trechos.map(({ inicio, fim }) => ({ ...clipe, entrada: inicio, saida: fim, congelar: 0 })),
  };
}

export async function trechosComSom(arquivo: string, opcoes: OpcoesDePausas = {}): Promise<PausasDoArquivo> {
  const perfil = perfilDe(opcoes.perfil);
  await exigirAudio(arquivo, PARA_QUE).catch(culparSeIlegivel(arquivo));
  const niveis = await niveisDe(arquivo, opcoes.signal);
  // The options may come straight from a request, and a text in a filter could add filters that write files.
  const fixo = numero(opcoes.limiar, Number.NaN);
  const limiar = Number.isNaN(fixo)
    ? limiarPara({ pico: picoDaVoz(niveis), piso: niveis.piso }, perfil)
    : fixo;
  const minimo = Math.max(0, numero(opcoes.minimo, perfil.minimo));
  const margem = Math.max(0, numero(opcoes.margem, perfil.margem));

  const { silencios, duracao } = await silenciosDe(arquivo, { limiar, minimo }, opcoes.signal);
  const pausas = opcoes.caudas === false ? silencios : protegerCaudas(silencios, niveis, limiar);
  const fimDoSom = niveis.envelope.length / JANELAS_POR_SEGUNDO;
  const trechos = entreSilencios(ateOFimDaImagem(pausas, fimDoSom, duracao), duracao, margem);
  return { trechos, duracao, removido: segundosFora(trechos, duracao), perfil: perfil.nome, limiar };
}

/**
 * Without what sounds but for a moment: people clap to put their microphones in step. Measured from a clap, whoever speaks
 * some metres away would be silent.
 */
function picoDaVoz({ pico, envelope }: Niveis): number | null {
  const emOrdem = Float64Array.from(envelope).sort();
  const { acima, parte, segundos } = PICO_DA_VOZ;
  const acimaDele = Math.min(emOrdem.length * parte, segundos * JANELAS_POR_SEGUNDO);
  const alto = emOrdem[Math.floor(emOrdem.length - acimaDele)];
  return pico === null || alto === undefined ? pico : Math.min(pico, alto + acima);
}

/**
 * In many recordings the picture outlasts the sound. A silence in which the sound ends then goes on to the end of
 * the file, or the rest of the picture would stay as a clip without a word in it.
 */
function ateOFimDaImagem(pausas: readonly Trecho[], fimDoSom: number, duracao: number): readonly Trecho[] {
  const ultima = pausas.at(-1);
  if (!ultima || !fimDoSom || ultima.fim < fimDoSom - FOLGA_DO_FIM) return pausas;
  return [...pausas.slice(0, -1), { inicio: ultima.inicio, fim: duracao }];
}

/** In dBFS. */
export function limiarPara({ pico, piso }: Pick<Niveis, 'pico' | 'piso'>, perfil: Perfil): number {
  if (pico === null) throw new Error(`o clipe não tem faixa de áudio — ${PARA_QUE}`);
  return arredondar(limiarDoSilencio({ pico, piso, sobOPico: perfil.limiar }), 1);
}
