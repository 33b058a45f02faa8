// Tells the edits that keep texts apart where the lines of each card stand in the film, and the stage which titles give way in
// its format.

import { escolherLugar, type LugarNoQuadro, lugaresQueCedem, type Onde } from '../../../comum/cartelas.ts';
import { type LinhasNoQuadro, linhasNoQuadro } from '../../../comum/legendas.ts';
import type { Cartela, Trecho } from '../../../comum/projeto.ts';
import { APP } from '../../app/estado.ts';
import { elemento } from '../../elementos.ts';
import { dimensoesDaSaida } from '../quadro.ts';
import { familiasDaCartela, fontesChegadas } from './fontes.ts';
import { medidorDe } from './pincel.ts';

/** What tells where a card stands. */
const LIDOS = [
  ...(['texto', 'palavras', 'maiusculas', 'fonte', 'estilo', 'animacao'] as const),
  ...(['posicao', 'tamanho', 'deslocaX', 'deslocaY'] as const),
];

type Medida = { lidos: readonly unknown[]; onde: LinhasNoQuadro | null };

/** By format. A title may stand over all captions of a talk, and each frame of playback asks where these are. */
const medidas = new Map<string, WeakMap<Cartela, Medida>>();

export function ondeFicam(): Onde {
  const { formato: doFilme } = APP.projeto;
  // Only measured on: the painter sets a size before it draws.
  const ctx = elemento('camada-texto').getContext('2d');
  return (cartela, formato = doFilme) => {
    const sabidas = medidas.get(formato) ?? new WeakMap<Cartela, Medida>();
    medidas.set(formato, sabidas);
    const lidos = [fontesChegadas(), ...LIDOS.map((campo) => cartela[campo])];
    const sabida = sabidas.get(cartela);
    if (sabida?.lidos.every((valor, i) => valor === lidos[i])) return sabida.onde;
    const [L, A] = dimensoesDaSaida(formato);
    const familias = familiasDaCartela(cartela.fonte);
    const onde = ctx && linhasNoQuadro(cartela, { L, A }, medidorDe({ ctx, familias }));
    sabidas.set(cartela, { lidos, onde });
    return onde;
  };
}

/** Where the titles are drawn that don't stand in their own place. With `em`, only those that are seen then. */
export function lugaresCedidos(em?: Trecho): Map<Cartela, LugarNoQuadro> {
  return lugaresQueCedem(APP.projeto, ondeFicam(), em);
}

/** Before a hand changes their place: it starts from what it sees, and chooses for this format. */
export function assumirLugar(cartelas: readonly Cartela[]): void {
  const cedidos = lugaresCedidos();
  for (const cartela of cartelas) escolherLugar(cartela, APP.projeto.formato, cedidos.get(cartela));
}
