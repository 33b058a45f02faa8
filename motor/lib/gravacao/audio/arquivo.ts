// A take's file: where it lies, and how long it is.

import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { registro, registros } from '../../../../comum/registro.ts';
import { probe } from '../../programas/ff.ts';
import { encurtar, nomeDeEntrada } from '../../sistema/nomes.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { reservarNome } from '../nomes.ts';

const BYTES_POR_AMOSTRA: Readonly<Record<string, number>> = {
  pcm_s16le: 2,
  pcm_s24le: 3,
  pcm_f32le: 4,
  pcm_s32le: 4,
};
const CABECALHO = 44;
/** A WAV of this many bytes or fewer holds no sound. */
const PISO = 1024;

export const pastaDosTakes = (): string => join(pastaDados(), 'gravacoes');

let contador = 0;

/** An empty file in the project's folder, named by the new take's id. */
export async function novoTake(projeto: string): Promise<{ id: string; arquivo: string }> {
  const nome = nomeDeEntrada(projeto.split(/[/\\]/).findLast(Boolean) ?? '') ?? 'sem-projeto';
  const pasta = join(pastaDosTakes(), encurtar(nome));
  const id = await reservarNome(pasta, `rec${++contador}_${Date.now().toString(36)}`, '.wav');
  return { id, arquivo: join(pasta, `${id}.wav`) };
}

export function temSom(arquivo: string): Promise<boolean> {
  return stat(arquivo).then(
    ({ size }) => size > PISO,
    () => false,
  );
}

/** Seconds, counted from the bytes: the header of a WAV that was not closed lies. 0 when it can't be read. */
export async function medirDuracao(arquivo: string): Promise<number> {
  try {
    const campos = 'stream=codec_name,sample_rate,channels:format=duration';
    const resposta = await probe(arquivo, { campos, faixas: 'a:0', como: 'json' }, { timeout: 10_000 });
    const { streams, format } = registro(JSON.parse(resposta));
    const { codec_name: codec, sample_rate: taxa, channels: canais } = registros(streams)[0] ?? {};
    const porSegundo = numero(BYTES_POR_AMOSTRA[String(codec)]) * numero(taxa) * numero(canais);
    if (porSegundo <= 0) return arredondar(numero(registro(format).duration), 3);
    return arredondar(Math.max(0, (await stat(arquivo)).size - CABECALHO) / porSegundo, 3);
  } catch {
    return 0;
  }
}
