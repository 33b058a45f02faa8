// Hears a file, measures its loudness and has its best stretches chosen.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { AnaliseViral, TrechoTocado } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import { carregar, corrigir } from '../../fala/aprendizado.ts';
import { transcrever } from '../../fala/transcricao.ts';
import { culparSeIlegivel } from '../../programas/sonda.ts';
import { relogioDoFilme, toca } from '../tocados.ts';
import { TOLERANCIA_DURACAO } from './candidatos.ts';
import { curvaDeEnergia } from './energia.ts';
import { escolherCortes, type Procura, semCortes } from './escolher.ts';
import { sentencasDe } from './sentencas.ts';

/** The numbers are taken as a request sent them; `PedidoVirais` says what they mean. */
export type OpcoesVirais = { [Numero in keyof Procura]?: unknown } & {
  idioma?: string | null | undefined;
  modelo?: string | null | undefined;
  /** What counts as said; all of the file without them. */
  trechos?: readonly TrechoTocado[] | undefined;
  aoAndar?: ((texto: string) => void) | undefined;
  signal?: AbortSignal | undefined;
};

const MENOS_PALAVRAS = 12;

/** Too little speech is no failure: the result then has an `aviso` and no cuts. */
export async function analisar(arquivo: string, opcoes: OpcoesVirais = {}): Promise<AnaliseViral> {
  const procura = lerProcura(opcoes);
  const { aoAndar, signal } = opcoes;
  aoAndar?.(chave('transcrevendo — isso roda no seu computador…'));
  const { palavras: ouvidas, idioma } = await transcrever(arquivo, {
    idioma: opcoes.idioma ?? 'auto',
    modelo: opcoes.modelo ?? 'rapido',
    semAprendizado: true,
    aoAndar,
    signal,
  }).catch(culparSeIlegivel(arquivo));
  const palavras = ouvidas.filter(({ de, ate }) => toca(opcoes.trechos, (de + ate) / 2));

  // The file tells whether it is a talk, however little of it the film plays. Between the words of a sentence somebody speaks too.
  const falados = sentencasDe(palavras).reduce((soma, { de, ate }) => soma + ate - de, 0);
  if (ouvidas.length < MENOS_PALAVRAS || falados < 0.8 * procura.minDur)
    return semCortes(
      palavras,
      `pouca fala neste vídeo (${palavras.length} palavras, ${falados.toFixed(1)} s falados) — ` +
        'cortes virais são de vídeo FALADO',
    );
  aoAndar?.(chave('medindo a energia do áudio…'));
  const curva = await curvaDeEnergia(arquivo, signal);
  const { palavras: escritas } = await corrigir(carregar(), palavras, idioma);
  // An exact length is measured in the file.
  const relogio = relogioDoFilme(procura.duracao === null ? opcoes.trechos : undefined);
  return escolherCortes(palavras, curva, { ...procura, relogio }, escritas);
}

export function lerProcura(opcoes: OpcoesVirais): Procura {
  const quantos = Math.max(1, Math.floor(numero(opcoes.quantos, 5)));
  const pedida = opcoes.duracao ?? null;
  if (pedida === null)
    return { minDur: numero(opcoes.minDur, 12), maxDur: numero(opcoes.maxDur, 45), duracao: null, quantos };
  const duracao = numero(pedida);
  if (duracao < 1)
    throw new Error(
      `duracao=${escrito(pedida) || JSON.stringify(pedida)} inválida — use segundos, 1 ou mais.`,
    );
  return { minDur: duracao - TOLERANCIA_DURACAO, maxDur: duracao + TOLERANCIA_DURACAO, duracao, quantos };
}
