// Levelling a take to a loudness. It takes two passes: a single one guesses at what it has not heard yet,
// and errs by whole decibels on the first note.

import type { TakeNivelado } from '../../../../comum/api.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { type Registro, registro } from '../../../../comum/registro.ts';
import { ouvirCom } from '../../analise/medidor.ts';
import { ffTexto } from '../../analise/oraculos/medir.ts';
import { curto, decimais, finito } from '../../programas/grafo.ts';
import { analisar } from '../diagnostico.ts';
import { formatoDe, gravarTratado } from './tratado.ts';

/** The targets that ffmpeg's `loudnorm` takes, in LUFS. */
const ALVO = { min: -70, max: -5 };
/** dBFS. Levelling a take below this would only multiply its noise. */
const MUDO = -70;
const MAIOR_GANHO_DB = 40;

/** Writes "<take>-nivelado" at 48 kHz; `teto` is the true-peak ceiling in dBTP. */
export async function ajustarGanho(
  take: string,
  { lufs = -18, teto = -1 }: { lufs?: number; teto?: number } = {},
): Promise<TakeNivelado> {
  const nivelador = `loudnorm=I=${exigirAlvo(lufs)}:TP=${curto(teto, 'teto')}:LRA=11`;
  const [formato, medida] = await Promise.all([
    formatoDe(take, 'não há volume para nivelar'),
    medir(take, nivelador),
  ]);
  const nivelar = async (cadeia: string) => ({
    arquivo: await gravarTratado(take, '-nivelado', formato, ['-af', cadeia, '-ar', '48000']),
    cru: take,
    alvoLufs: lufs,
  });
  if (!medida) return { ...(await nivelar(nivelador)), antes: null };
  const antes = numero(medida.input_i, Number.NaN);
  if (!Number.isNaN(antes)) return { ...(await nivelar(`${nivelador}:${comoMedido(medida)}`)), antes };

  // The loudness gate discards all below about -70 LUFS, and a take can be audible all the same.
  const { rms } = await analisar(take);
  if (rms === null || rms <= MUDO)
    throw new Error(
      'este take está mudo — não há volume para nivelar. Confira o cabo, a entrada e o canal da placa.',
    );
  const ganho = Math.min(MAIOR_GANHO_DB, arredondar(lufs - rms, 1));
  return {
    ...(await nivelar(`volume=${ganho}dB,alimiter=limit=${decimais(10 ** (teto / 20), 4)}:level=false`)),
    antes: rms,
    porGanhoSimples: true,
    aviso: `take muito baixo para o nivelador por loudness — subi ${ganho} dB por ganho simples`,
  };
}

/** A request's loudness target as a number. */
export function exigirAlvo(pedido: unknown): number {
  const lufs = finito(pedido, 'nivelar');
  if (lufs >= ALVO.min && lufs <= ALVO.max) return lufs;
  throw new Error(`nivelar=${lufs} está fora da faixa (${ALVO.min} a ${ALVO.max} LUFS)`);
}

async function medir(take: string, nivelador: string): Promise<Registro | null> {
  const texto = await ffTexto(ouvirCom(`${nivelador}:print_format=json`, take));
  try {
    return registro(JSON.parse(texto.slice(texto.lastIndexOf('{'), texto.lastIndexOf('}') + 1)));
  } catch {
    // The take is then levelled in one pass, whose failure says what is wrong with the file.
    return null;
  }
}

function comoMedido({ input_i, input_tp, input_lra, input_thresh }: Registro): string {
  const lidos = Object.entries({ I: input_i, TP: input_tp, LRA: input_lra, thresh: input_thresh });
  return [...lidos.map(([nome, valor]) => `measured_${nome}=${curto(valor, nome)}`), 'linear=true'].join(':');
}
