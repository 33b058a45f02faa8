// Whether a file is as loud as it should be, and whether its peaks stay under the ceiling.

import type { MedidaDeLoudness, MedidaDePico } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { QUASE_MUDO, VOLUME_DA_REDE } from '../../../../comum/volume-da-rede.ts';
import { exigirAudio } from '../../programas/cabecalho.ts';
import { type Pergunta, probeSpawn } from '../../programas/ff.ts';
import { lerNivel, lerSummaryEbur, MEDIDOR, ouvirCom, type ResumoEbur } from '../medidor.ts';
import { acimaDoTeto } from '../nivelar.ts';
import { exigirArquivo, exigirNumero, ffTexto } from './medir.ts';
import { comVirgula, indeterminado, type Resultado, resultado, semRuido } from './resultado.ts';

/**
 * Passed on to the ffmpeg readings. The probe for the sample rate does not take it and relies on
 * its own time limit.
 */
type Escuta = { signal?: AbortSignal | undefined };

/** Silence reads -70.0 LUFS, the floor of the meter's gate. */
const MUDO = -69.9;

/** `alvo` in LUFS, `tolerancia` in LU. */
export async function loudness(
  arquivo: string,
  { alvo = VOLUME_DA_REDE, tolerancia = 0.5, signal }: Escuta & { alvo?: number; tolerancia?: number } = {},
): Promise<Resultado<MedidaDeLoudness>> {
  await exigirArquivo('loudness', arquivo);
  // Bad numbers are refused here, before the file is decoded.
  exigirNumero('alvo', alvo);
  exigirNumero('tolerancia', tolerancia);
  await exigirAudio(arquivo, 'o loudness mede o SOM');
  return julgarLoudness(await medirEbur(arquivo, signal), alvo, tolerancia);
}

/** `teto` in dBTP. Never the plain sample peak: what lies between samples comes back in the converter. */
export async function picoReal(
  arquivo: string,
  { teto = -1, signal }: Escuta & { teto?: number } = {},
): Promise<Resultado<MedidaDePico>> {
  await exigirArquivo('picoReal', arquivo);
  exigirNumero('teto', teto);
  await exigirAudio(arquivo, 'o pico real mede o SOM');
  // Two separate decodes run side by side, and a failure of either rejects the whole call. A
  // missing summary is no failure: it becomes null, and julgarPico goes by the other reading.
  const [resumo, oversampling4x] = await Promise.all([
    medirEbur(arquivo, signal),
    picoSobreamostrado(arquivo, signal),
  ]);
  return julgarPico({ ebur128: resumo?.picoReal ?? null, oversampling4x }, teto);
}

export function julgarLoudness(
  resumo: Pick<ResumoEbur, 'integrado' | 'lra'> | null,
  alvo: number,
  tolerancia: number,
): Resultado<MedidaDeLoudness> {
  const criterio = { oraculo: 'loudness', alvo, tolerancia } as const;
  // A missing summary and a summary without an integrated value both end up as null, and leave by
  // the same exit below.
  const { integrado = null, lra = null } = resumo ?? {};
  if (integrado === null || integrado <= MUDO)
    return indeterminado(
      criterio,
      'o arquivo está mudo ou abaixo do portão de −70 LUFS: não há loudness a medir — confira o cabo/entrada e regrave',
    );
  // The verdict uses this value; the one rounded to two places is for the report. Negative means
  // too quiet: −18 against a target of −14 gives −4.
  const erro = semRuido(integrado - alvo);
  const medida = { integrado, lra, erro: arredondar(erro, 2) };
  const lido = `${comVirgula(integrado, 1)} LUFS`;
  // Comes before the check for near silence, so that a file meant to be very quiet can still pass.
  // A distance equal to the tolerance passes.
  if (Math.abs(erro) <= tolerancia)
    return resultado(criterio, true, medida, `${lido}, a ${comVirgula(Math.abs(erro), 2)} LU do alvo`);
  if (integrado < QUASE_MUDO)
    return resultado(criterio, false, medida, `${lido}: quase não há som — ponha uma música`);
  const distancia = comVirgula(Math.abs(erro), 1);
  // The gain runs against the error, and 1 dB moves loudness by 1 LU: an error of −4 reads as
  // below the target and asks for +4 dB.
  const [lado, sinal] = erro < 0 ? ['abaixo', '+'] : ['acima', '-'];
  const conselho = `aplique ${sinal}${distancia} dB de ganho (ou normalize a rede para ${alvo} LUFS e meça de novo)`;
  return resultado(criterio, false, medida, `${lido}, ${distancia} LU ${lado} do alvo ${alvo}: ${conselho}`);
}

export function julgarPico(leituras: Omit<MedidaDePico, 'dBTP'>, teto: number): Resultado<MedidaDePico> {
  const criterio = { oraculo: 'picoReal', alvo: teto, tolerancia: 0 } as const;
  // Drops just the null readings. An infinite one stays, so that silence can be told from a peak
  // that could not be read.
  const lidas = Object.values(leituras).filter((leitura) => leitura !== null);
  if (!lidas.length)
    return indeterminado(criterio, 'não consegui ler o pico do arquivo (sem áudio decodificável)');
  // The higher reading counts, so the file passes when neither meter finds it over the ceiling.
  // With −1.2 and −0.8 the peak is −0.8.
  const pico = Math.max(...lidas);
  // Silence has a peak of minus infinity. It gets this far when no reading is finite, since
  // Math.max prefers a finite one.
  if (!Number.isFinite(pico)) return indeterminado(criterio, 'o arquivo está mudo: não há pico a medir');
  const medida = { dBTP: arredondar(pico, 2), ...leituras };
  const excesso = acimaDoTeto(pico, teto);
  // Rebuilt from the ceiling and the excess, so that the printed level and the printed margin add
  // up. With a ceiling of −1 and an excess of 0.6 it reads −0.4, and the advice is to lower by
  // 0.7, which lands 0.1 under the ceiling.
  const lido = `${comVirgula(teto + excesso, 2)} dBTP`;
  const mensagem =
    excesso <= 0
      ? `${lido}, ${comVirgula(-excesso, 2)} dB de folga sob o teto de ${teto}`
      : `${lido} passa do teto ${teto} em ${comVirgula(excesso, 2)} dB: baixe o ganho em ` +
        `${comVirgula(excesso + 0.1, 2)} dB ou ponha um limitador de pico real (alimiter com oversampling) ` +
        'antes de exportar';
  return resultado(criterio, excesso <= 0, medida, mensagem);
}

async function medirEbur(arquivo: string, signal?: AbortSignal): Promise<ResumoEbur | null> {
  return lerSummaryEbur(await ffTexto(ouvirCom(MEDIDOR, arquivo), { signal }));
}

/** A second opinion that shares no code with the meter's. */
async function picoSobreamostrado(arquivo: string, signal?: AbortSignal): Promise<number | null> {
  // Resampling to four times the rate, 48000 to 192000 for instance, lets astats see peaks that
  // lie between the original samples. With reset=0 the statistics cover the whole file.
  const filtro = `aresample=${4 * (await taxaDe(arquivo))},astats=metadata=0:reset=0`;
  const texto = await ffTexto(ouvirCom(filtro, arquivo), { signal });
  // Each channel has a line of that name too.
  return lerNivel(texto.slice(Math.max(0, texto.lastIndexOf('Overall'))), 'Peak level dB');
}

async function taxaDe(arquivo: string): Promise<number> {
  const pergunta: Pergunta = { campos: 'stream=sample_rate', faixas: 'a:0', como: 'valores' };
  const { stdout } = await probeSpawn(arquivo, pergunta, { timeout: 20_000 });
  // Output that is no number, or zero, counts as 48000, and a rate under 8000 is raised to it, so
  // the filter gets a usable rate.
  return Math.max(8000, Number.parseInt(stdout, 10) || 48_000);
}
