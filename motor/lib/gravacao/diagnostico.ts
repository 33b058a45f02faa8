// What a take holds, in figures and in one sentence: whether it is mute, clipped, too quiet or whole.

import { chave } from '../../../comum/a-traduzir.ts';
import type { DiagnosticoDoTake } from '../../../comum/api.ts';
import { lerNivel, lerSummaryEbur, MEDIDOR, ouvirCom } from '../analise/medidor.ts';
import { exigirAudio } from '../programas/cabecalho.ts';
import { rodar } from '../programas/ff.ts';
import { existe } from '../sistema/existe.ts';

/** The level that stands for digital silence: minus infinity doesn't survive JSON. */
export const SILENCIO = -99;
/** A peak from this many dBFS on is already distorted. */
export const PICO_ESTOURADO = -0.1;
const PICO_DE_MUDO = -50;
const LUFS_DE_BAIXO = -35;

/** The meter's running values, ten lines a second, are kept out of the report: only its summary is read. */
const MEDIDAS = `astats=metadata=1,${MEDIDOR}:framelog=verbose,silencedetect=n=-45dB:d=0.6`;

/** Throws for a file that is missing, has no sound or gives no reading. */
export async function analisar(arquivo: string): Promise<DiagnosticoDoTake> {
  if (!(await existe(arquivo))) throw new Error(`o take não existe: ${arquivo}`);
  await exigirAudio(arquivo, 'não há som para diagnosticar');
  const fim = await rodar(['-hide_banner', '-loglevel', 'info', '-nostats', ...ouvirCom(MEDIDAS, arquivo)], {
    timeout: 5 * 60_000,
    killSignal: 'SIGKILL',
    maxBuffer: 16 * 1024 * 1024,
  });
  const diagnostico = lerDiagnostico(fim.stderr + fim.stdout);
  if (!diagnostico)
    throw new Error(`não consegui medir o take — o arquivo pode estar danificado: ${arquivo}`);
  return diagnostico;
}

/** Null without a peak: nothing was heard then, and the meter's summary is only its starting value. */
export function lerDiagnostico(relato: string): DiagnosticoDoTake | null {
  // The sections before it tell of single channels.
  const geral =
    relato
      .split(/\] Overall\s*$/m)
      .slice(1)
      .at(-1) ?? '';
  const pico = finito(lerNivel(geral, 'Peak level dB'));
  if (pico === null) return null;
  const rms = finito(lerNivel(geral, 'RMS level dB'));
  const lufs = finito(lerSummaryEbur(relato)?.integrado ?? null);
  const medidas = { pico, rms, lufs, vazio: pico < PICO_DE_MUDO, saturou: pico >= PICO_ESTOURADO };
  return { ...medidas, silencios: lerSilencios(relato), veredito: veredito(medidas) };
}

function finito(nivel: number | null): number | null {
  return nivel === Number.NEGATIVE_INFINITY ? SILENCIO : nivel;
}

function lerSilencios(relato: string): DiagnosticoDoTake['silencios'] {
  const silencios: DiagnosticoDoTake['silencios'] = [];
  let de: number | null = null;
  for (const [, borda, tempo] of relato.matchAll(/silence_(start|end): (-?[\d.]+(?:e-?\d+)?)/g)) {
    if (borda === 'end' && de !== null) silencios.push({ de, ate: Number(tempo) });
    de = borda === 'start' ? Number(tempo) : null;
  }
  return silencios;
}

function veredito({ vazio, saturou, lufs }: Pick<DiagnosticoDoTake, 'vazio' | 'saturou' | 'lufs'>): string {
  if (vazio) return chave('Este take está mudo — confira o cabo, a entrada e o canal da placa.');
  if (saturou) return chave('Este take saturou. Baixe o ganho da placa e regrave.');
  if (lufs !== null && lufs < LUFS_DE_BAIXO)
    return chave('Take muito baixo — dá para nivelar, mas o chiado sobe junto.');
  return chave('Take íntegro.');
}
