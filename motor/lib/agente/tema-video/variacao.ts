// Each video draws a structure and a cutting rhythm, and avoids what the last ones on its topic had: many videos
// of one mould look mass-produced, and the networks treat them so.

import { randomInt } from 'node:crypto';
import { join } from 'node:path';
import { semAcento } from '../../../../comum/acentos.ts';
import { lerGuardado, mudarGuardado } from '../../sistema/guardado.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { FalhaTema } from './falha.ts';

/** The draw indexes the table, so its order holds. `gancho` is what the language model is told. */
export const ESTRUTURAS = [
  {
    id: 'pergunta',
    nome: 'Pergunta',
    gancho: 'abra com a pergunta que quem assiste já se fez sobre o tema e responda a ela ao longo do vídeo',
  },
  {
    id: 'erro-comum',
    nome: 'Erro comum',
    gancho: 'abra apontando o erro mais comum sobre o tema e mostre o jeito certo',
  },
  {
    id: 'lista',
    nome: 'Lista',
    gancho: 'prometa uma lista curta (3 a 5 itens) já na primeira frase e entregue um item por cena',
  },
  {
    id: 'antes-depois',
    nome: 'Antes e depois',
    gancho: 'mostre como as coisas são sem a dica e como ficam com ela',
  },
  {
    id: 'mito-verdade',
    nome: 'Mito ou verdade',
    gancho: 'abra com uma crença comum e diga se é mito ou verdade, explicando por quê',
  },
  {
    id: 'historia',
    nome: 'Mini história',
    gancho: 'conte uma situação do dia a dia em três atos: problema, virada e resultado',
  },
  {
    id: 'passo-a-passo',
    nome: 'Passo a passo',
    gancho: 'ensine em passos numerados, um por cena, do primeiro ao último',
  },
] as const;

/** `s` is the seconds of a shot. */
export const RITMOS = [
  { id: 'rapido', s: 1.8 },
  { id: 'medio', s: 2.4 },
  { id: 'calmo', s: 3 },
] as const;

type Estrutura = (typeof ESTRUTURAS)[number];
export type Ritmo = (typeof RITMOS)[number];
export type Variacao = { semente: number; estrutura: Estrutura; ritmo: Ritmo };

/** The structures of a topic's videos by its key, the latest last. */
export type Historico = ReadonlyMap<string, readonly string[]>;

type Escolha = {
  tema?: string | undefined;
  /** A whole number from 0 that makes the same choice again, whatever was made since. */
  semente?: number | undefined;
  estrutura?: string | undefined;
  historico?: Historico;
  /** Stands in for the random number. */
  sorteio?: number;
};

const SORTEIO = 1_000_000_000;
const EVITADAS = 3;
const LEMBRADAS = 10;
const TEMAS = 500;
const LETRAS_DA_CHAVE = 120;

/** By which videos on one topic find each other. Empty for a topic without a Latin letter or a digit. */
export function chaveTema(tema: string): string {
  return semAcento(tema).replace(/\W+/g, ' ').trim().slice(0, LETRAS_DA_CHAVE);
}

export function escolherVariacao({
  tema = '',
  semente,
  estrutura,
  historico = lerHistorico(),
  sorteio = randomInt(SORTEIO),
}: Escolha): Variacao {
  const numero = semente ?? sorteio;
  const ultimas = semente === undefined ? (historico.get(chaveTema(tema))?.slice(-EVITADAS) ?? []) : [];
  const outras = ESTRUTURAS.filter(({ id }) => !ultimas.includes(id));
  const possiveis = outras.length > 0 ? outras : ESTRUTURAS;
  return {
    semente: numero,
    estrutura: estrutura ? exigirEstrutura(estrutura) : possiveis[numero % possiveis.length]!,
    ritmo: RITMOS[Math.floor(numero / ESTRUTURAS.length) % RITMOS.length]!,
  };
}

/** Once the video is there. Never fails: without the note the next video may only resemble this one. */
export async function registrarVariacao(tema: string, estrutura: string): Promise<void> {
  const chave = chaveTema(tema);
  if (!chave) return;
  await mudarGuardado(arquivoDoHistorico(), () => {
    const historico = new Map(lerArquivo());
    historico.set(chave, [...(historico.get(chave) ?? []), estrutura].slice(-LEMBRADAS));
    const [primeiro] = historico.keys();
    if (historico.size > TEMAS) historico.delete(primeiro!);
    return { texto: JSON.stringify(Object.fromEntries(historico)), resultado: null };
  }).catch(() => {});
}

function exigirEstrutura(pedida: string): Estrutura {
  const estrutura = ESTRUTURAS.find(({ id }) => id === pedida);
  if (estrutura) return estrutura;
  const ids = ESTRUTURAS.map(({ id }) => id).join(', ');
  throw new FalhaTema('estrutura', `estrutura "${pedida}" não existe — as possíveis são ${ids}`);
}

function arquivoDoHistorico(): string {
  return join(pastaDados(), 'tema-video.json');
}

function lerHistorico(): Historico {
  try {
    return lerArquivo();
  } catch {
    return new Map();
  }
}

/** Throws for a file that is there but can't be read, so that nothing replaces it. */
function lerArquivo(): Historico {
  const temas = Object.entries(lerGuardado(arquivoDoHistorico()) ?? {});
  return new Map(temas.map(([chave, usadas]) => [chave, Array.isArray(usadas) ? usadas.map(String) : []]));
}
