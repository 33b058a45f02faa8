// Measures texts with the engine that will draw them, kerning included. Answers are remembered for as
// long as the process lives.

import { basename } from 'node:path';
import { emConjunto } from '../../sistema/conjunto.ts';
import { lerFonte } from '../fontes/leitor.ts';
import { cadeiaDaMaiuscula, filtroDeMedida, type Grandeza } from './cadeias.ts';
import { arquivoFonte, arquivoTexto } from './escrita.ts';
import { habilidades } from './habilidades.ts';
import { rodarFFmpeg } from './rodar.ts';

export type Medida = {
  /** One for each text, in pixels. */
  larguras: number[];
  alturaLinha: number;
  /** From one line to the next when no spacing is added. */
  passoLinha: number;
};

export type Maiuscula = {
  /** How far the top of a capital lies below the y of a text that is aligned by its font. */
  topo: number;
  altura: number;
};

export async function medir(fonte: string, tamanho: number, textos: readonly string[]): Promise<Medida> {
  const alvo = { fonte, tamanho, grandeza: 'text_h' } as const;
  const [linha, duas, ...medidas] = await Promise.all(
    ['Hg', 'Hg\nHg', ...textos].map((texto) => medirTexto({ ...alvo, texto })),
  );
  const usual = Math.round(tamanho * 1.2);
  return {
    larguras: medidas.map((medida) => medida?.largura ?? 0),
    alturaLinha: linha?.altura ?? usual,
    passoLinha: linha && duas ? duas.altura - linha.altura : usual,
  };
}

/** Where the capitals of a face stand, so that words of other sizes and with accents share a baseline. */
export async function medirMaiuscula(fonte: string, tamanho: number): Promise<Maiuscula | null> {
  if ((await habilidades()).alinhaPelaFonte) {
    return maiusculas(fonte, `${tamanho}`, () => medirDesenhada(fonte, tamanho));
  }
  const medida = await medirTexto({ fonte, tamanho, grandeza: 'ascent', texto: 'H' });
  return medida && { topo: 0, altura: medida.altura };
}

type Alvo = { fonte: string; tamanho: number; texto: string; grandeza: Grandeza };
/** Null for a text whose number never appeared in the log. */
type Tamanho = { largura: number; altura: number } | null;

const textos = memoria<Tamanho>();
const maiusculas = memoria<Maiuscula | null>();

const medirTexto = (alvo: Alvo): Promise<Tamanho> =>
  textos(alvo.fonte, `${alvo.grandeza}|${alvo.tamanho}|${alvo.texto}`, async () =>
    medirJuntos({
      ...alvo,
      fontfile: await arquivoFonte(alvo.fonte),
      textfile: await arquivoTexto(alvo.texto, alvo.fonte),
    }),
  );

const medirJuntos = emConjunto<Alvo & { fontfile: string; textfile: string }, Tamanho>({
  tamanho: (alvo) => filtroDeMedida(alvo, 0).length,
  maximo: 150,
  executar: async (alvos) => {
    const { log } = await rodarFFmpeg([
      // Without "repeat" a text as wide as it is high would lose a number: equal lines are left out.
      ...['-hide_banner', '-loglevel', 'repeat+info', '-nostats'],
      ...['-f', 'lavfi', '-i', 'color=c=black:s=16x16:d=1', '-frames:v', '1'],
      ...['-vf', alvos.map(filtroDeMedida).join(','), '-f', 'null', '-'],
    ]);
    // A run that fails is repeated for each text alone, so that no other font can be the one to blame.
    const medidas = lerMedidas(log, alvos.length, alvos[0]!.fonte);
    return alvos.map((_, i) => medidas.get(i) ?? null);
  },
});

/**
 * Each text prints its number, width and height, more than once and in no fixed order; old builds print
 * the bare values, newer ones a tag before them.
 */
export function lerMedidas(
  log: string,
  quantas: number,
  fonte: string,
): Map<number, { largura: number; altura: number }> {
  const numeros = [...log.matchAll(/^(?:.*\[Eval[^\]]*\]\s*)?(-?\d+(?:\.\d+)?)\s*$/gm)].map((achado) =>
    Number(achado[1]),
  );
  if (numeros.length < quantas * 3) {
    const motivo = log.includes('Could not load font') ? `: ele não abre a fonte "${basename(fonte)}"` : '';
    throw new Error(
      `o ffmpeg não devolveu as medidas do texto (${numeros.length} números para ${quantas} medidas)${motivo}`,
    );
  }
  const medidas = new Map<number, { largura: number; altura: number }>();
  for (let i = 0; i + 2 < numeros.length; i += 3) {
    medidas.set(Math.round(numeros[i]!), { largura: numeros[i + 1]!, altura: numeros[i + 2]! });
  }
  return medidas;
}

/** Draws a capital by the font's line and looks where it came to lie. */
async function medirDesenhada(fonte: string, tamanho: number): Promise<Maiuscula | null> {
  const lado = Math.max(32, Math.ceil(tamanho * 3));
  const fontfile = await arquivoFonte(fonte);
  const { status, log } = await rodarFFmpeg([
    ...['-hide_banner', '-nostats', '-loglevel', 'info'],
    ...['-f', 'lavfi', '-i', `color=c=black:s=${lado}x${lado}:d=1`, '-frames:v', '1'],
    ...['-vf', cadeiaDaMaiuscula(fontfile, tamanho, await arquivoTexto('H', fonte)), '-f', 'null', '-'],
  ]);
  const caixa = /y1:(\d+) y2:(\d+)/.exec(log);
  if (status !== 0 || !caixa) return null;
  const [topo, base] = [Number(caixa[1]), Number(caixa[2])];
  return { topo: topo - tamanho, altura: base - topo + 1 };
}

/** Remembers answers by font file, so that a replaced font is measured anew; failures are forgotten. */
function memoria<R>(): (fonte: string, chave: string, perguntar: () => Promise<R>) => Promise<R> {
  const respostas = new Map<string, Promise<R>>();
  return async (fonte, chave, perguntar) => {
    const completa = `${(await lerFonte(fonte))?.identidade ?? fonte}|${chave}`;
    const conhecida = respostas.get(completa);
    if (conhecida) return conhecida;
    const resposta = perguntar();
    respostas.set(completa, resposta);
    resposta.catch(() => respostas.delete(completa));
    return resposta;
  };
}
