// Tells where cards stand in the frame before they are drawn, by the fonts that will draw them.

import { chave } from '../../../comum/a-traduzir.ts';
import type { Ressalva } from '../../../comum/api.ts';
import { cartelasAVista, ficamSobrepostas, type Onde } from '../../../comum/cartelas.ts';
import { tamanhoDoQuadro } from '../../../comum/formatos.ts';
import { type Larguras, linhasNoQuadro, textosAcesos } from '../../../comum/legendas.ts';
import { type Cartela, type Projeto, porInicio } from '../../../comum/projeto.ts';
import { comecoDe } from '../../../comum/texto.ts';
import { medirMaiuscula } from './desenhador.ts';
import { fonteParaTexto } from './fontes.ts';
import { medirPalavras } from './texto.ts';

/** For the person or an agent: only the film's own format is seen while it is edited. */
const SOBREPOSTOS = chave(
  'no formato {formato}, estes textos ficam um sobre o outro: {textos}. Mude o lugar ou o tamanho deles.',
);
const CITADOS = 3;
const LETRAS_CITADAS = 30;

/** The texts that the film writes over each other. With `novas`, only what concerns these. */
export async function textosSobrepostos(
  projeto: Projeto,
  novas?: readonly Cartela[],
): Promise<Ressalva | null> {
  const { formato, resolucao } = projeto;
  const cartelas = cartelasAVista(projeto).toSorted(porInicio);
  const quais = new Set(novas ?? cartelas);
  const pares = await sabendoOnde(tamanhoDoQuadro(formato, resolucao), (onde) =>
    cartelas.flatMap((cartela, i) => {
      const outra = cartelas
        .slice(i + 1)
        .find((uma) => (quais.has(cartela) || quais.has(uma)) && ficamSobrepostas(cartela, uma, onde));
      return outra ? `${citar(cartela)} / ${citar(outra)}` : [];
    }),
  );
  if (!pares.length) return null;
  const outros = pares.length - CITADOS;
  const textos = `${pares.slice(0, CITADOS).join('; ')}${outros > 0 ? ` (+${outros})` : ''}`;
  return { frase: SOBREPOSTOS, valores: { formato, textos } };
}

export function citar({ texto }: Cartela): string {
  const comeco = comecoDe(texto, LETRAS_CITADAS).replace(/\s+/g, ' ');
  return comeco.length < texto.length ? `"${comeco}…"` : `"${comeco}"`;
}

/**
 * Answers what `calcular` answers. It runs again until each width that it asks for is known, since a size may depend on
 * another one, and so must change nothing.
 */
export async function sabendoOnde<T>(
  [L, A]: readonly [L: number, A: number],
  calcular: (onde: Onde) => T,
): Promise<T> {
  const medidas = new Map<string, Larguras>();
  for (;;) {
    const faltam = new Map<string, () => Promise<Larguras>>();
    const onde: Onde = (cartela) =>
      linhasNoQuadro(cartela, { L, A }, (tamanho, textos) => {
        const chave = JSON.stringify([cartela.fonte, tamanho, textos]);
        const medida = medidas.get(chave);
        if (!medida) faltam.set(chave, () => medirEm(cartela, tamanho, textos));
        return medida ?? { larguras: textos.map(() => 1), espaco: 0, maiuscula: 0 };
      });
    const resposta = calcular(onde);
    if (!faltam.size) return resposta;
    // All at once: measures that are asked for together share their runs.
    await Promise.all([...faltam].map(async ([chave, medir]) => medidas.set(chave, await medir())));
  }
}

async function medirEm(cartela: Cartela, tamanho: number, textos: readonly string[]): Promise<Larguras> {
  const escrito = textosAcesos(cartela)?.join(' ') ?? cartela.texto;
  const fonte = (await fonteParaTexto(escrito, cartela.fonte))?.arquivo ?? '';
  const [palavras, maiuscula] = await Promise.all([
    medirPalavras(fonte, tamanho, textos),
    medirMaiuscula(fonte, tamanho),
  ]);
  return { ...palavras, maiuscula };
}
