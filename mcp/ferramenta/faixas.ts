// How far the numbers of a call may go. The project model would clamp them, which is right for an old file
// and wrong for an agent: it would take a value for saved that never was.

import { LIMITES, type Limite } from '../../comum/limites.ts';
import { FAIXA_LUFS } from '../../motor/lib/agente/metas.ts';

export type Faixa = readonly [menor: number, maior: number];
export type Familia = keyof typeof FAIXAS;

/** No second of a timeline or a file is later than a day. */
const DIA_S = 86_400;
const TEMPO: Faixa = [0, DIA_S];
const FRACAO: Faixa = [0, 1];
const DECIBEIS: Faixa = [-24, 24];
const TAMANHO = doModelo(LIMITES.cartela.tamanho);

/** By family of tools. A refusal names the bad fields in this order. */
export const FAIXAS = {
  clipe: {
    inicio: TEMPO,
    entrada: TEMPO,
    saida: [0.1, DIA_S],
    velocidade: doModelo(LIMITES.clipe.velocidade),
    volume: doModelo(LIMITES.clipe.volume),
    esticarX: doModelo(LIMITES.clipe.esticarX),
    esticarY: doModelo(LIMITES.clipe.esticarY),
    limparIA: FRACAO,
    // The render refuses a longer freeze.
    congelar: LIMITES.clipe.congelar.estrito,
    fadeEntrada: [0, 30],
    fadeSaida: [0, 30],
    transicaoDuracao: doModelo(LIMITES.clipe.transicaoDuracao),
    opacidade: FRACAO,
    em: TEMPO,
  },
  cor: {
    lutForca: doModelo(LIMITES.cor.lutForca),
    exposicao: doModelo(LIMITES.cor.exposicao),
    contraste: doModelo(LIMITES.cor.contraste),
    gama: doModelo(LIMITES.cor.gama),
    brilho: doModelo(LIMITES.cor.brilho),
    temperatura: doModelo(LIMITES.cor.temperatura),
    tint: doModelo(LIMITES.cor.tint),
    saturacao: doModelo(LIMITES.cor.saturacao),
    vibrance: doModelo(LIMITES.cor.vibrance),
    vinheta: doModelo(LIMITES.clipe.vinheta),
  },
  audio: {
    corteGrave: [0, 20_000],
    corteAgudo: [0, 20_000],
    ruido: FRACAO,
    porta: FRACAO,
    eqGrave: DECIBEIS,
    eqMedio: DECIBEIS,
    eqAgudo: DECIBEIS,
    eqMedioFreq: [200, 6000],
    deEsser: FRACAO,
    compressor: FRACAO,
    ganho: DECIBEIS,
    limite: [-20, 0],
    presenca: FRACAO,
    largura: [0, 2],
  },
  chave: {
    escala: doModelo(LIMITES.chave.escala),
    // The widest picture in the tallest frame, seen from close by, reaches no further.
    x: [-20, 20],
    y: [-20, 20],
    rotacao: [-360, 360],
    opacidade: FRACAO,
  },
  texto: { inicio: TEMPO, fim: TEMPO, tamanho: TAMANHO },
  legenda: { palavras: [1, 8], tamanho: TAMANHO },
  busca: { limite: [1, 500], limiar: FRACAO },
  virais: { minDur: [1, 600], maxDur: [1, 600], quantos: [1, 50], duracao: [1, 600] },
  capa: { quantas: [1, 6] },
  take: { forcaRuido: FRACAO, nivelar: [-40, 0] },
  render: { normalizar: FAIXA_LUFS },
  gravacao: { segundos: [0.1, 36_000], de: TEMPO, canais: [1, 2], canal: [1, 64] },
  narrar: { velocidade: [0.8, 1.3], tempo: TEMPO, cartoon: [0.7, 1.6] },
  criar_trilha: { duracao: [10, 600], bpm: [30, 300], tempo: TEMPO },
  // Some files count from the tenth hour.
  srt: { deslocar: [-DIA_S, 3600], tamanho: TAMANHO },
  batidas: { sensibilidade: [0.5, 4], limite: [1, 2000] },
} as const satisfies Record<string, Record<string, Faixa>>;

/** The ranges of a family by field; none for a tool without a family. */
export function faixasDe(familia: Familia | undefined): ReadonlyMap<string, Faixa> {
  return new Map<string, Faixa>(familia ? Object.entries(FAIXAS[familia]) : []);
}

function doModelo({ menor, maior, agente = [menor, maior] }: Limite): Faixa {
  return agente;
}
