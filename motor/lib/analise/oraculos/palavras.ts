// Whether an edit cut a word in half: exactly, from the words' times, or by hearing the file before and after.

import { distancia } from '../../../../comum/fonetica.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { transcrever } from '../../fala/transcricao.ts';
import { exigirArquivo } from './medir.ts';
import { emMs, indeterminado, type Resultado, resultado, semRuido } from './resultado.ts';

type Mantido = { inicio: number; fim: number };

type MedidaPorTrechos = {
  palavras: number;
  cortadas: (PalavraCronometrada & { perdidoMs: number })[];
  /** Taken out whole, which is what an edit is for. */
  removidas: string[];
};

type MedidaPorEscuta = { antes: number; depois: number; perdidas: string[] };

type OpcoesDeEscuta = {
  idioma?: string;
  /** So many words may be lost: the model never hears two files quite alike. */
  tolerancia?: number;
  transcritor?: (arquivo: string) => string | Promise<string>;
  /** What the edit took out by choice. */
  removidas?: readonly string[];
  /** Whether one letter in four may differ in longer words. */
  aproximado?: boolean;
};

const MINIMO_DE_PALAVRAS = 5;

/** Words and kept ranges in seconds of the uncut recording. A sliver of `margem` counts for nothing. */
export function palavraCortadaPorTrechos(
  palavras: readonly PalavraCronometrada[] | null,
  trechos: readonly Mantido[] | null,
  { margem = 0.04 } = {},
): Resultado<MedidaPorTrechos> {
  const criterio = { oraculo: 'palavraCortada', alvo: 0, tolerancia: margem } as const;
  if (!palavras?.length)
    return indeterminado(
      criterio,
      'sem palavras com tempo: transcreva o ORIGINAL antes (Transcricao.transcrever → palavras)',
    );
  if (!trechos?.length)
    throw new Error('palavraCortadaPorTrechos: passe os trechos mantidos [{inicio, fim}]');

  const medida: MedidaPorTrechos = { palavras: palavras.length, cortadas: [], removidas: [] };
  const { cortadas, removidas } = medida;
  for (const { texto, de, ate } of palavras.filter((palavra) => palavra.ate > palavra.de)) {
    const mantido = trechos.reduce(
      (soma, { inicio, fim }) => soma + Math.max(0, Math.min(ate, fim) - Math.max(de, inicio)),
      0,
    );
    const perdido = semRuido(ate - de - mantido);
    if (semRuido(mantido) <= margem) removidas.push(texto);
    else if (perdido > margem) cortadas.push({ texto, de, ate, perdidoMs: emMs(perdido) });
  }
  const lista = cortadas.slice(0, 4).map(({ texto, perdidoMs }) => `"${texto}" −${perdidoMs} ms`);
  const mensagem = cortadas.length
    ? `${cortadas.length} palavra(s) cortada(s) ao meio (${lista.join(', ')}): mova o ponto de corte para o silêncio entre palavras (margem ≥ 0,08 s)`
    : `nenhuma das ${palavras.length} palavras é cortada ao meio (${removidas.length} removidas inteiras)`;
  return resultado(criterio, !cortadas.length, medida, mensagem);
}

/** Costs two transcriptions and is only as good as they are: where the ranges are known, use the exact form. */
export async function palavraCortada(
  original: string,
  cortado: string,
  opcoes: OpcoesDeEscuta = {},
): Promise<Resultado<MedidaPorEscuta>> {
  const { idioma = 'pt', tolerancia = 0, removidas = [], aproximado = true } = opcoes;
  const { transcritor = transcritorPadrao(idioma) } = opcoes;
  await exigirArquivo('palavraCortada', original);
  await exigirArquivo('palavraCortada', cortado);
  const antes = normalizar(await transcritor(original));
  const depois = normalizar(await transcritor(cortado));
  const criterio = { oraculo: 'palavraCortada', alvo: 0, tolerancia } as const;
  if (antes.length < MINIMO_DE_PALAVRAS)
    return indeterminado(
      criterio,
      `o original só tem ${antes.length} palavra(s) ouvida(s): sem fala suficiente para comparar`,
    );

  const tiradas = new Set(removidas.flatMap(normalizar));
  const perdidas = ausentes(antes, depois, aproximado).filter((palavra) => !tiradas.has(palavra));
  const ok = perdidas.length <= tolerancia;
  const lista = perdidas.slice(0, 6).join(' ') + (perdidas.length > 6 ? '…' : '');
  const mensagem = ok
    ? `${depois.length} palavras ouvidas depois, ${perdidas.length} fora do lugar (de ${antes.length}; piso de ruído ${tolerancia})`
    : `${perdidas.length} palavra(s) sumiram do corte (${lista}): o corte caiu dentro da fala — afaste o ponto de corte para o meio do silêncio (margem ≥ 0,08 s)`;
  return resultado(criterio, ok, { antes: antes.length, depois: depois.length, perdidas }, mensagem);
}

/** Heard anew and uncorrected: the learned vocabulary would mend the very word that was cut. */
function transcritorPadrao(idioma: string): (arquivo: string) => Promise<string> {
  return async (arquivo) =>
    (await transcrever(arquivo, { idioma, semAprendizado: true, refazer: true })).texto;
}

/** Accents stay: "e" and "é" are two words. */
function normalizar(texto: string): string[] {
  const limpo = texto.toLowerCase().normalize('NFC');
  return limpo.replace(/[^\p{L}\p{N}\s]/gu, '').match(/\S+/g) ?? [];
}

/** Occurrence by occurrence: a word said twice must be heard twice. */
function ausentes(antes: readonly string[], depois: readonly string[], aproximado: boolean): string[] {
  const restantes = [...depois];
  return antes.filter((palavra) => {
    const trocas = Math.floor(palavra.length / 4);
    let lugar = restantes.indexOf(palavra);
    if (lugar < 0 && aproximado && palavra.length >= 5)
      lugar = restantes.findIndex((outra) => distancia(palavra, outra, trocas) <= trocas);
    if (lugar >= 0) restantes.splice(lugar, 1);
    return lugar < 0;
  });
}
