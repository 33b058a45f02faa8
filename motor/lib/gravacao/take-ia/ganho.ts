// Levelling a take to a loudness: one gain for all of it, which leaves its dynamics alone, and a limiter where
// its peaks would clip.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { TakeNivelado } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import {
  aproximar,
  type Correcao,
  comCorrecao,
  corrigir,
  type MedidaDeSaida,
  medirVolume,
  PICO_MAXIMO,
  primeiraCorrecao,
} from '../../analise/nivelar.ts';
import { finito } from '../../programas/grafo.ts';
import { analisar } from '../diagnostico.ts';
import { formatoDe, gravarTratado } from './tratado.ts';

/** The targets that a request may name, in LUFS. */
const ALVO = { min: -70, max: -5 };
/** LU by which a levelled take may miss its target without a word. */
const TOLERANCIA = 0.5;
const TENTATIVAS = 8;
/** LU that a further decibel must bring: where the limiter takes back more, it only distorts. */
const MENOR_PROVEITO = 0.25;
/** dBFS. Levelling a take below this would only multiply its noise. */
const MUDO = -70;
const MAIOR_GANHO_DB = 40;

const NA_TAXA = 'aresample=48000';
/** The meter hears nothing in a sound of less than 0.4 s, so a shorter one is played to it four times. */
const REPETIDO = 'aloop=loop=3:size=19200';

/** Writes "<take>-nivelado" at 48 kHz, with no peak above -1 dBTP. */
export async function ajustarGanho(
  take: string,
  { lufs: pedido = -18 }: { lufs?: number } = {},
): Promise<TakeNivelado> {
  const lufs = exigirAlvo(pedido);
  const formato = await formatoDe(take, 'não há volume para nivelar');
  const nivelar = async (correcao: Correcao) => ({
    arquivo: await gravarTratado(take, '-nivelado', formato, comCorrecao(NA_TAXA, correcao), '-ar', '48000'),
    cru: take,
    alvoLufs: lufs,
  });
  const achada = await acharCorrecao(take, lufs);
  if (achada) {
    const { antes, depois, correcao } = achada;
    const aquem = depois < lufs - TOLERANCIA;
    return { ...(await nivelar(correcao)), antes: arredondar(antes, 2), ...(aquem && { aviso: AQUEM }) };
  }

  // The loudness gate discards all below about -70 LUFS, and a take can be audible all the same.
  const { rms } = await analisar(take);
  if (rms === null || rms <= MUDO)
    throw new Error(
      'este take está mudo — não há volume para nivelar. Confira o cabo, a entrada e o canal da placa.',
    );
  const ganho = Math.min(MAIOR_GANHO_DB, arredondar(lufs - rms, 1));
  return {
    ...(await nivelar({ ganho, teto: PICO_MAXIMO })),
    antes: rms,
    porGanhoSimples: true,
    aviso: `take muito baixo para o nivelador por loudness — subi ${ganho} dB por ganho simples`,
  };
}

const AQUEM = chave('o som ficou abaixo do volume pedido: os picos dele não deixam subir mais sem distorcer');

/** A request's loudness target as a number. */
export function exigirAlvo(pedido: unknown): number {
  const lufs = finito(pedido, 'nivelar');
  if (lufs >= ALVO.min && lufs <= ALVO.max) return lufs;
  throw new Error(`nivelar=${lufs} está fora da faixa (${ALVO.min} a ${ALVO.max} LUFS)`);
}

/** Is the sound quieter than `lufs` though its peaks have room? Then it was levelled wrongly. */
export async function ficouBaixo(arquivo: string, lufs: number): Promise<boolean> {
  const medida = await medir(arquivo, NA_TAXA);
  return !medida || (medida.I < lufs - 2 * TOLERANCIA && medida.TP < PICO_MAXIMO - 1);
}

type Nivelada = MedidaDeSaida & { correcao: Correcao };

/** What brings the take nearest to its target, and its loudness before and after; null below the gate. */
async function acharCorrecao(
  take: string,
  alvo: number,
): Promise<{ correcao: Correcao; antes: number; depois: number } | null> {
  const cru = await medir(take, NA_TAXA);
  if (!cru) return null;
  const tentadas: Nivelada[] = [];
  const tentar = async (correcao: Correcao): Promise<MedidaDeSaida | null> => {
    const medida = await medir(take, comCorrecao(NA_TAXA, correcao));
    if (!medida) return null;
    const nova = { correcao, ...medida };
    const anterior = tentadas.at(-1);
    // The limiter alone can leave lone clicks quieter than they were: that much they get back in any case.
    if (anterior && anterior.I >= Math.min(cru.I, alvo) && !valeu(anterior, nova)) return null;
    tentadas.push(nova);
    return medida;
  };
  await aproximar(alvo, TENTATIVAS, tentar, primeiraCorrecao(cru, alvo));
  const ultima = tentadas.at(-1);
  if (!ultima) return null;
  const limitada = await baixarPicos(take, ultima);
  // Of the shortest clicks, a limiter takes more than it makes room for.
  const ganho = Math.min(alvo - cru.I, PICO_MAXIMO - cru.TP);
  const semLimitador = { correcao: { ganho, teto: null }, I: cru.I + ganho };
  const { correcao, I } = semLimitador.I > limitada.I ? semLimitador : limitada;
  return { correcao, antes: cru.I, depois: I };
}

/** The search may end with a gain whose peaks are still too high: it stays, and the limiter's ceiling sinks. */
async function baixarPicos(take: string, nivelada: Nivelada): Promise<Nivelada> {
  let ultima = nivelada;
  for (let tentativa = 1; tentativa <= TENTATIVAS; tentativa++) {
    const correcao = corrigir(ultima.correcao, ultima, ultima.I);
    const medida = correcao && (await medir(take, comCorrecao(NA_TAXA, correcao)));
    if (!medida) break;
    ultima = { correcao, ...medida };
  }
  return ultima;
}

/** Was the further gain heard? */
function valeu(antes: Nivelada, depois: Nivelada): boolean {
  const subiu = depois.correcao.ganho - antes.correcao.ganho;
  return subiu <= 0 || depois.I - antes.I >= subiu * MENOR_PROVEITO;
}

async function medir(take: string, cadeia: string): Promise<MedidaDeSaida | null> {
  return (await medirVolume(take, cadeia)) ?? medirVolume(take, `${cadeia},${REPETIDO}`);
}
