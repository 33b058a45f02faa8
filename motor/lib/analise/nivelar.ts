// Brings sound to a loudness without letting its peaks clip: by a gain and a limiter, which are found by measuring
// what comes out. Where the peaks are high, any chain that is only reckoned misses by whole decibels.

import { arredondar, limitar } from '../../../comum/numeros.ts';
import { rodar } from '../programas/ff.ts';
import { decimais } from '../programas/grafo.ts';
import { ouvirCom } from './medidor.ts';

/** Of the finished sound: integrated loudness in LUFS and true peak in dBTP. */
export type MedidaDeSaida = { I: number; TP: number };

/** A gain in dB, and the ceiling of a limiter in dB, null without one. */
export type Correcao = { ganho: number; teto: number | null };

/** dBTP. */
export const PICO_MAXIMO = -1;
const TOLERANCIA = 0.05;

/** What to try first on a sound that was measured as it is. */
export function primeiraCorrecao({ I, TP }: MedidaDeSaida, alvo: number): Correcao {
  const ganho = alvo - I;
  return { ganho, teto: tetoPara(TP + ganho) };
}

/** Corrects from `inicial` on until a measurement is right, or is null, or there were so many. */
export async function aproximar(
  alvo: number,
  tentativas: number,
  medir: (tentativa: Correcao) => Promise<MedidaDeSaida | null>,
  inicial: Correcao = { ganho: 0, teto: null },
): Promise<{ correcao: Correcao; ultima: MedidaDeSaida | null }> {
  let correcao = inicial;
  let ultima: MedidaDeSaida | null = null;
  let efeito = 1;
  for (let tentativa = 1; tentativa <= tentativas; tentativa++) {
    const medida = await medir(correcao);
    if (!medida) break;
    const proxima = corrigir(correcao, medida, alvo);
    const anterior = ultima;
    ultima = medida;
    if (!proxima) break;
    if (anterior) efeito = efeitoDe(alvo - anterior.I, alvo - medida.I, efeito);
    const passo = proxima.ganho - correcao.ganho;
    correcao = { ...proxima, ganho: correcao.ganho + passo / efeito };
  }
  return { correcao, ultima };
}

/** How much louder the sound gets by a dB of gain: less than 1 where a limiter takes some of it away again. */
function efeitoDe(erroAntes: number, erro: number, efeito: number): number {
  // The gain was right before, and only the limiter has changed.
  if (Math.abs(erroAntes) <= TOLERANCIA) return efeito;
  return limitar((1 - erro / erroAntes) * efeito, 0.3, 1);
}

/** What to try after a measurement; null when the sound is where it should be. */
export function corrigir({ ganho, teto }: Correcao, { I, TP }: MedidaDeSaida, alvo: number): Correcao | null {
  const erro = alvo - I;
  const excesso = acimaDoTeto(TP, PICO_MAXIMO);
  const noAlvo = Math.abs(erro) <= TOLERANCIA;
  if (noAlvo && excesso <= 0) return null;
  const baixado = excesso > 0 ? Math.min(teto ?? PICO_MAXIMO, PICO_MAXIMO) - excesso - 0.25 : teto;
  if (noAlvo) return { ganho, teto: baixado };
  // The gain lifts the peaks as well.
  return { ganho: ganho + erro, teto: baixado ?? tetoPara(TP + erro) };
}

/** By how many dB a peak is above the ceiling. It is judged as it is told, with one decimal: -0.96 is -1. */
export function acimaDoTeto(pico: number, teto: number): number {
  return arredondar(pico, 1) === teto ? 0 : pico - teto;
}

const tetoPara = (pico: number): number | null => (pico > PICO_MAXIMO ? -1.3 : null);

export function comCorrecao(antes: string, { ganho, teto }: Correcao): string {
  const filtros = [antes];
  if (temGanho(ganho)) filtros.push(`volume=${decimais(ganho, 3)}dB`);
  if (teto !== null) {
    // The filter takes no lower ceiling.
    const amplitude = Math.max(0.0625, 10 ** (teto / 20));
    filtros.push(`alimiter=limit=${decimais(amplitude, 4)}:level=disabled:attack=5:release=60`);
  }
  return filtros.join(',');
}

export const temGanho = (ganho: number): boolean => Math.abs(ganho) > 0.004;

/** Writes on the standard output what `lerSaida` reads. */
export const MEDIDOR_DE_SAIDA = 'ebur128=metadata=1:peak=true,ametadata=mode=print:file=-';

/** The file as it sounds through `filtro`; null when nothing in it is loud enough to count. */
export async function medirVolume(
  arquivo: string,
  filtro: string,
  signal?: AbortSignal,
): Promise<MedidaDeSaida | null> {
  const args = ['-hide_banner', '-nostats', ...ouvirCom(`${filtro},${MEDIDOR_DE_SAIDA}`, arquivo)];
  const { stdout } = await rodar(args, {
    timeout: 300_000,
    killSignal: 'SIGKILL',
    maxBuffer: 256 * 1024 * 1024,
    ...(signal && { signal }),
  });
  signal?.throwIfAborted();
  return lerSaida(stdout);
}

/** The meter writes its state at every tenth of a second; loudness stands there with three decimals. */
export function lerSaida(texto: string): MedidaDeSaida | null {
  let I = Number.NaN;
  let pico = 0;
  for (const [, campo, valor] of texto.matchAll(/^lavfi\.r128\.(I|true_peak)=(-?[\d.]+)\s*$/gm)) {
    if (campo === 'I') I = Number(valor);
    else pico = Math.max(pico, Number(valor));
  }
  // -70 is where the meter begins.
  return I > -70 && pico > 0 ? { I, TP: 20 * Math.log10(pico) } : null;
}
