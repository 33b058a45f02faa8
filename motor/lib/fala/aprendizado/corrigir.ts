// Puts the person's own terms where recognition wrote something that sounds like them.

import { setImmediate } from 'node:timers/promises';
import type { FalaOuvida, PalavraFalada } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { type Som, semelhancaDeSons, somDe } from '../fonetica.ts';
import type { Aprendizado } from './estado.ts';

/** From here on the words are replaced. */
export const APLICAR = 0.84;
/** From here on, and for a tie, the person is asked: words that sound alike may still be different ones. */
export const SUGERIR = 0.72;
const EMPATE = 0.04;
const MAIOR_GRUPO = 3;
/** A term that was only taught stands behind what the person corrected with their own hands. */
const FORCA_DO_TERMO = 0.97 * 0.97;

/** A corrected word lasts as long as the heard ones that it stands for, and is as loud as the loudest. */
export type Corrigida = Pick<FalaOuvida, 'palavras' | 'trocas' | 'sugestoes'>;

type Palavra = Corrigida['palavras'][number];

export async function corrigir(estado: Aprendizado, ouvidas: readonly PalavraFalada[]): Promise<Corrigida> {
  const palavras: Palavra[] = ouvidas.map((palavra) => ({ ...palavra }));
  const parecidos = procurarEntre(alvosDe(estado));
  const trocas: Corrigida['trocas'] = [];
  const sugestoes: Corrigida['sugestoes'] = [];
  for (let em = 0; em < palavras.length; em++) {
    // Others get their turn: an hour of speech and a large vocabulary take a while.
    if (em % 100 === 99) await setImmediate();
    const melhor = melhorAchado(palavras, em, parecidos);
    if (!melhor) continue;
    const { ate, alvo, nota, empate } = melhor;
    const troca = { de: texto(palavras, em, ate), para: alvo.correto, nota: arredondar(nota, 3) };
    if (nota >= APLICAR && !empate) {
      palavras.splice(em, ate - em, corrigida(palavras.slice(em, ate), alvo.correto));
      trocas.push(troca);
    } else {
      const motivo = empate ? 'parecido com mais de um termo seu' : 'semelhança na zona duvidosa';
      sugestoes.push({ em, ...troca, motivo });
    }
  }
  return { palavras, trocas, sugestoes };
}

/** What may stand in the text, and what it should read. */
type Alvo = { ouvido: Som; correto: string; certo: Som; contexto: Som | null; forca: number };

/** The words from where it was looked for up to `ate`. */
type Achado = { ate: number; alvo: Alvo; nota: number; empate: boolean };

function alvosDe({ correcoes, lexico }: Aprendizado): Alvo[] {
  const corrigidos = Array.from(correcoes.values(), ({ ouvido, correto, contexto }) => ({
    ouvido: somDe(ouvido),
    correto,
    certo: somDe(correto),
    contexto: contexto === null ? null : somDe(contexto),
    forca: 1,
  }));
  const termos = Array.from(lexico.keys(), (correto) => {
    const certo = somDe(correto);
    return { ouvido: certo, correto, certo, contexto: null, forca: FORCA_DO_TERMO };
  });
  return [...corrigidos, ...termos];
}

/** All that can win or tie in the place of some words, wherever these stand. */
type Procura = (grupo: Som) => readonly { alvo: Alvo; nota: number }[];

/** Remembers what it has found: speech repeats itself, and a large vocabulary takes its time. */
function procurarEntre(alvos: readonly Alvo[]): Procura {
  const achados = new Map<string, ReturnType<Procura>>();
  return (grupo) => {
    // Without their cedillas, words that sound differently may read alike.
    const chave = `${grupo.chave} ${grupo.normal}`;
    const parecidos = achados.get(chave) ?? acharParecidos(grupo, alvos);
    achados.set(chave, parecidos);
    return parecidos;
  };
}

function acharParecidos(grupo: Som, alvos: readonly Alvo[]): ReturnType<Procura> {
  const parecidos = [];
  for (const alvo of alvos) {
    const semelhanca = semelhancaDeSons(grupo, alvo.ouvido, (SUGERIR - EMPATE) / alvo.forca);
    if (semelhanca > 0) parecidos.push({ alvo, nota: semelhanca * alvo.forca });
  }
  return parecidos;
}

/** Every number of words is tried: the first that is good enough may hold one too many. */
function melhorAchado(palavras: readonly Palavra[], de: number, parecidos: Procura): Achado | null {
  let melhor: Achado | null = null;
  for (let ate = de + 1; ate <= Math.min(de + MAIOR_GRUPO, palavras.length); ate++) {
    const achado = achar(palavras, de, ate, parecidos);
    if (achado && achado.nota > (melhor?.nota ?? 0)) melhor = achado;
  }
  return melhor;
}

function achar(palavras: readonly Palavra[], de: number, ate: number, parecidos: Procura): Achado | null {
  // The name is never the article beside it.
  if (ate - de > 1 && [de, ate - 1].some((i) => FUNCAO.has(somDe(palavras[i]!.texto).normal))) return null;
  const grupo = somDe(texto(palavras, de, ate));
  const emVolta = () =>
    somDe(texto([...palavras.slice(Math.max(0, de - 2), de), ...palavras.slice(ate, ate + 2)]));
  const notas = parecidos(grupo)
    .map(({ alvo, nota }) => ({
      alvo,
      nota: alvo.contexto ? nota * peloContexto(emVolta(), alvo.contexto) : nota,
    }))
    .sort((a, b) => b.nota - a.nota);
  const [melhor] = notas;
  if (!melhor || melhor.nota < SUGERIR) return null;
  const { alvo, nota } = melhor;
  if (jaCerto(palavras, de, ate, alvo) || sobraNaFrente(palavras, de, ate, alvo)) return null;
  // However often the person taught the winner, another term as near as that makes it a question.
  const empate = notas.some(
    (outra) => outra.nota > nota - EMPATE && outra.alvo.certo.normal !== alvo.certo.normal,
  );
  return { ate, alvo, nota, empate };
}

function peloContexto(emVolta: Som, contexto: Som): number {
  return 0.62 + 0.38 * semelhancaDeSons(emVolta, contexto);
}

/** Whether the right form is there already: as these words, among them or around them ("Tesla" Motors). */
function jaCerto(palavras: readonly Palavra[], de: number, ate: number, { certo }: Alvo): boolean {
  const tamanho = certo.normal.split(/\s+/).length;
  for (let inicio = Math.max(0, de - tamanho + 1); inicio < ate; inicio++)
    if (somDe(texto(palavras, inicio, inicio + tamanho)).normal === certo.normal) return true;
  return false;
}

/** Beside a long name a short word changes the sound so little that it would be taken for a part of it. */
function sobraNaFrente(palavras: readonly Palavra[], de: number, ate: number, { ouvido }: Alvo): boolean {
  const semPrimeira = somDe(texto(palavras, de + 1, ate));
  return semelhancaDeSons(semPrimeira, ouvido) > semelhancaDeSons(somDe(texto(palavras, de, ate)), ouvido);
}

function corrigida(grupo: readonly Palavra[], correto: string): Palavra {
  const { texto, ate } = grupo.at(-1)!;
  const pontuacao = FIM_DE_FRASE.test(correto) ? '' : (FIM_DE_FRASE.exec(texto)?.[0] ?? '');
  const nivel = Math.max(...grupo.map((palavra) => palavra.nivel ?? Number.NaN));
  return {
    ...{ texto: correto + pontuacao, de: grupo[0]!.de, ate, corrigido: true },
    ...(Number.isFinite(nivel) && { nivel }),
  };
}

function texto(palavras: readonly Palavra[], de = 0, ate = palavras.length): string {
  return palavras
    .slice(de, ate)
    .map((palavra) => palavra.texto)
    .join(' ');
}

const FIM_DE_FRASE = /[.,;:!?…]+$/;

const FUNCAO = new Set(
  (
    'o a os as um uma de do da dos das no na nos nas em e ou que se por para pra com ' +
    'the of an el la los las'
  ).split(' '),
);
