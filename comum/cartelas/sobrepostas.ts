// Tells of the texts that a film writes over each other.

import { chave } from '../a-traduzir.ts';
import type { Ressalva } from '../api.ts';
import { porInicio } from '../projeto/normalizar.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { comecoDe } from '../texto.ts';
import { cartelasAVista, ficamSobrepostas, lugaresQueCedem, type Onde } from './lugar.ts';

/** For the person or an agent: only the film's own format is seen while it is edited. */
const SOBREPOSTOS = chave(
  'no formato {formato}, estes textos ficam um sobre o outro: {textos}. Mude o lugar ou o tamanho deles.',
);
const CITADOS = 3;
const LETRAS_CITADAS = 30;

/** Null where there are none. With `novas`, only what concerns these. */
export function contarSobrepostas(
  projeto: Pick<Projeto, 'trilhas' | 'formato'>,
  onde: Onde,
  novas?: readonly Cartela[],
): Ressalva | null {
  const { formato } = projeto;
  const cartelas = cartelasAVista(projeto).toSorted(porInicio);
  const quais = new Set(novas ?? cartelas);
  const cedidos = lugaresQueCedem(projeto, onde);
  const noFilme: Onde = (cartela) => onde({ ...cartela, ...cedidos.get(cartela) });
  const pares = cartelas.flatMap((cartela, i) => {
    const outra = cartelas
      .slice(i + 1)
      .find((uma) => (quais.has(cartela) || quais.has(uma)) && ficamSobrepostas(cartela, uma, noFilme));
    return outra ? `${citar(cartela)} / ${citar(outra)}` : [];
  });
  if (!pares.length) return null;
  const outros = pares.length - CITADOS;
  const textos = `${pares.slice(0, CITADOS).join('; ')}${outros > 0 ? ` (+${outros})` : ''}`;
  return { frase: SOBREPOSTOS, valores: { formato, textos } };
}

export function citar({ texto }: Cartela): string {
  const comeco = comecoDe(texto, LETRAS_CITADAS).replace(/\s+/g, ' ');
  return comeco.length < texto.length ? `"${comeco}…"` : `"${comeco}"`;
}
