// Runs the face meter over a file, and keeps its answer for as long as the file stays the same.

import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { CaixaDeRosto } from '../../../../comum/api.ts';
import { arredondar, limitar, numero } from '../../../../comum/numeros.ts';
import { type Registro, registro } from '../../../../comum/registro.ts';
import { motivoDaFalta, type Nativo, nativoDisponivel } from '../../programas/nativos.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { bin, MAQUINA, pastaDados } from '../../sistema/plataforma.ts';
import { rodarPrograma } from '../../sistema/processo.ts';
import { type AmostraDeRosto, caixaMediana, escolherPrincipal, temFace } from './principal.ts';

export type OpcoesDeMedida = {
  /** Samples a second, from 1 to 15; 5 by default. */
  fps?: number;
  /** Seconds. With either, only that stretch is measured, and the cache is neither read nor written. */
  inicio?: number;
  fim?: number;
  /** Measures again what the cache holds already. */
  refazer?: boolean;
  signal?: AbortSignal | undefined;
};

export type MedidaDeRosto = {
  rostosMax: number;
  trocasDePessoa: number;
  fps: number;
  /** Pixels of the picture as it is shown. */
  largura: number;
  altura: number;
  duracao: number;
  /** Each with the main face at most. */
  amostras: AmostraDeRosto[];
  /** The share of the samples that hold a face. */
  cobertura: number;
  mediana: CaixaDeRosto | null;
};

/** With `saida`, another way to fill the frame. */
const medidorCom = (saida: string): Nativo => ({
  programa: 'rosto',
  desligadoPor: 'QUOBRIN_SEM_ROSTO',
  funcao: 'a medição de rosto',
  foraDoMac:
    'a medição de rosto não existe nesta máquina: ela usa o Vision do macOS e o medidor do Windows ' +
    '(Windows.Media.FaceAnalysis) ainda não foi construído. O que fazer: rode seguir_rosto num Mac e leve o ' +
    '.qbrn.json — as chaves ficam gravadas no clipe e o Windows renderiza o mesmo recorte; ou ' +
    saida,
});
const MEDIDOR = medidorCom('use encaixe "cortar".');

/** Part of every name in the cache: change it when the same file would be measured differently. */
const VERSAO = 'v2-principal';
const TETO = { timeout: 20 * 60_000, killSignal: 'SIGKILL' } as const;

export const disponivel = (maquina = MAQUINA): boolean => nativoDisponivel(MEDIDOR, maquina);

const motivoIndisponivel = (maquina = MAQUINA): string => motivoDaFalta(MEDIDOR, maquina);

/** For an agent, who can't change the framing of a project that exists. */
export const motivoParaAgente = (maquina = MAQUINA): string =>
  motivoDaFalta(
    medidorCom(
      'encha o quadro com chaves_clipe, com a mesma escala maior em cada pedaço (16:9 em 9:16: [{t:0,escala:3.17}]; ' +
        'x move o enquadramento).',
    ),
    maquina,
  );

export const pastaDeRostos = (): string => join(pastaDados(), 'rostos');

/** A file without a face is no failure here: its `cobertura` is 0. */
export async function medir(
  arquivo: string,
  { fps: pedido, inicio = 0, fim = 0, refazer = false, signal }: OpcoesDeMedida = {},
  maquina = MAQUINA,
): Promise<MedidaDeRosto> {
  const fps = limitar(numero(pedido) || 5, 1, 15);
  const ficha = await stat(arquivo).catch(() => null);
  if (!ficha) throw new Error(`arquivo não encontrado: ${arquivo}`);
  if (!disponivel(maquina)) throw new Error(motivoIndisponivel(maquina));

  const trecho = [...(inicio > 0 ? ['--inicio', `${inicio}`] : []), ...(fim > 0 ? ['--fim', `${fim}`] : [])];
  const chave = [arquivo, ficha.size, Math.round(ficha.mtimeMs), fps, VERSAO].join('|');
  const noCache = join(
    pastaDeRostos(),
    `${createHash('sha1').update(chave).digest('hex').slice(0, 16)}.json`,
  );
  const guardada = refazer || trecho.length ? null : await lerGuardada(noCache);
  if (guardada) return guardada;

  // The path is made absolute, so that no name is taken for an option.
  const args = [resolve(arquivo), '--fps', `${fps}`, ...trecho];
  const { status, error, stdout, stderr } = await rodarPrograma(bin(MEDIDOR.programa, maquina), args, {
    ...TETO,
    ...(signal && { signal }),
  });
  signal?.throwIfAborted();
  if (error || status !== 0) {
    const causa = stderr.trim().split('\n').at(-1)?.trim() || error?.message || '';
    throw new Error(`o medidor de rosto falhou: ${causa}`);
  }
  const medida = lerMedida(stdout, fps);
  // A cache that can't be written costs another measuring, and nothing else.
  if (!trecho.length) await gravarAtomico(noCache, JSON.stringify(medida)).catch(() => {});
  return medida;
}

async function lerGuardada(arquivo: string): Promise<MedidaDeRosto | null> {
  const lida = await readFile(arquivo, 'utf8').then(lerJson, () => null);
  // Only `medir` writes these files.
  return Array.isArray(lida?.amostras) ? (lida as MedidaDeRosto) : null;
}

function lerMedida(saida: string, fps: number): MedidaDeRosto {
  const linhas = saida.split('\n').map(lerJson);
  const resumo = linhas.findLast(({ fim }) => fim);
  if (!resumo) throw new Error('o medidor de rosto terminou sem o resumo final');
  const amostras = linhas.filter(ehAmostra);
  const { rostosMax, trocas } = escolherPrincipal(amostras);
  const vistas = amostras.filter(temFace);
  return {
    rostosMax,
    trocasDePessoa: trocas,
    fps,
    largura: numero(resumo.largura),
    altura: numero(resumo.altura),
    duracao: numero(resumo.duracao),
    amostras,
    cobertura: vistas.length && arredondar(vistas.length / amostras.length, 3),
    mediana: vistas.length ? caixaMediana(vistas) : null,
  };
}

/** An empty record for a text that holds none, such as a warning between the meter's lines. */
function lerJson(texto: string): Registro {
  try {
    return registro(JSON.parse(texto));
  } catch {
    return {};
  }
}

function ehAmostra(linha: Registro): linha is Registro & AmostraDeRosto {
  return !linha.fim && typeof linha.t === 'number';
}
