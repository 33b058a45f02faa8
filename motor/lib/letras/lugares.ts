// Tells where cards stand in the frame before they are drawn, by the fonts that will draw them.

import type { Ressalva } from '../../../comum/api.ts';
import { contarSobrepostas, lugaresQueCedem, type Onde } from '../../../comum/cartelas.ts';
import { tamanhoDoQuadro } from '../../../comum/formatos.ts';
import { type Larguras, linhasNoQuadro, type Medidor, textosAcesos } from '../../../comum/legendas.ts';
import type { Cartela, Projeto } from '../../../comum/projeto.ts';
import { medirMaiuscula } from './desenhador.ts';
import { fonteParaTexto } from './fontes.ts';
import { medirPalavras } from './texto.ts';

/** The texts that the film writes over each other. With `novas`, only what concerns these. */
export function textosSobrepostos(projeto: Projeto, novas?: readonly Cartela[]): Promise<Ressalva | null> {
  return sabendoOnde(projeto, (onde) => contarSobrepostas(projeto, onde, novas));
}

/** For a film that is drawn from this copy alone: its titles go where they stand in its format. */
export async function afastarNoFormato(projeto: Projeto): Promise<void> {
  const cedem = await sabendoOnde(projeto, (onde) => lugaresQueCedem(projeto, onde));
  for (const [cartela, lugar] of cedem) Object.assign(cartela, lugar);
}

/**
 * Answers what `calcular` answers. It runs again until each width that it asks for is known, since a size may depend on
 * another one, and so must change nothing.
 */
export async function sabendoOnde<T>(
  { formato: doFilme, resolucao }: Pick<Projeto, 'formato' | 'resolucao'>,
  calcular: (onde: Onde) => T,
): Promise<T> {
  const medidas = new Map<string, Larguras>();
  for (;;) {
    const faltam = new Map<string, () => Promise<Larguras>>();
    const medidorDe =
      (cartela: Cartela): Medidor =>
      (tamanho, textos) => {
        const chave = JSON.stringify([cartela.fonte, tamanho, textos]);
        const medida = medidas.get(chave);
        if (!medida) faltam.set(chave, () => medirEm(cartela, tamanho, textos));
        return medida ?? { larguras: textos.map(() => 1), espaco: 0, maiuscula: 0 };
      };
    const resposta = calcular((cartela, formato = doFilme) => {
      const [L, A] = tamanhoDoQuadro(formato, resolucao);
      return linhasNoQuadro(cartela, { L, A }, medidorDe(cartela));
    });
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
