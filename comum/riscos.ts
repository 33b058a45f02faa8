// The words that the person has struck on the text screen, and not cut out yet. A clip keeps them by their time in its
// file: anybody may have the file transcribed anew meanwhile, and its words are then others, or a little elsewhere.

import type { Fala } from './cartelas/riscadas.ts';
import { semPontuacao } from './palavras.ts';
import { ultimoAte } from './por-segundo.ts';
import { emComum, fimNoArquivo } from './projeto/tempo.ts';
import type { Clipe, PalavraCronometrada, Risco } from './projeto/tipos.ts';

type Palavras = readonly PalavraCronometrada[];
type Riscos = NonNullable<Clipe['textoCortado']>;

/** Seconds by which two readings may disagree about a word. */
const DESVIO = 1.5;

/** For each word of a file 1, or 0 where one of the clips that play it has the word struck. */
export function marcasDe(clipes: readonly Pick<Clipe, 'textoCortado'>[], palavras: Palavras): number[] {
  const marcas = palavras.map(() => 1);
  for (const { textoCortado = [] } of clipes) {
    // Flags of another length were set on another reading, which nobody has any more.
    if (saoMarcas(textoCortado)) {
      if (textoCortado.length === palavras.length)
        for (const [i, marca] of textoCortado.entries()) if (!marca) marcas[i] = 0;
    } else for (const risco of textoCortado) marcas.fill(0, ...ondeEsta(risco, palavras));
  }
  return marcas;
}

/** Struck words that follow one another are one stretch. */
export function riscosDe({ palavras, mantidas }: Fala): Risco[] {
  const riscos: Risco[] = [];
  for (const [i, { texto, de, ate }] of palavras.entries()) {
    if (mantidas[i]) continue;
    const anterior = riscos.at(-1);
    if (anterior && !mantidas[i - 1]) Object.assign(anterior, { ate, ultima: texto });
    else riscos.push({ de, ate, primeira: texto, ultima: texto });
  }
  return riscos;
}

/**
 * Gives each clip those of which it plays something: a talk in hundreds of pieces would be huge if all had all of them. The
 * first clip takes those, too, that none of them plays: a trim may bring the words back.
 */
export function repartirRiscos(riscos: Riscos, clipes: readonly Clipe[]): void {
  const tocados = clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe) }));
  const partes = clipes.map((): Risco[] => []);
  // Which words the flags mean isn't known here. Those of one clip hold for all that play its file.
  for (const risco of saoMarcas(riscos) ? [] : riscos) {
    const trecho = { inicio: risco.de, fim: risco.ate };
    const quem = partes.filter((_, i) => emComum(trecho, tocados[i]!) > 0);
    for (const parte of quem.length ? quem : partes.slice(0, 1)) parte.push(risco);
  }
  for (const [i, clipe] of clipes.entries()) {
    const seus = i === 0 && saoMarcas(riscos) ? riscos : partes[i]!;
    if (seus.length) clipe.textoCortado = seus;
    else delete clipe.textoCortado;
  }
}

/** For pieces of one clip that may all hold the same ones. */
export function repartirDeNovo(pedacos: readonly Clipe[]): void {
  const riscos = new Map<number, Risco>();
  for (const { textoCortado = [] } of pedacos)
    for (const risco of saoMarcas(textoCortado) ? [] : textoCortado) riscos.set(risco.de, risco);
  if (riscos.size) repartirRiscos([...riscos.values()], pedacos);
}

/** How earlier versions kept them: a flag for each word of the file, 1 kept and 0 struck. */
export function saoMarcas(riscos: Riscos): riscos is number[] {
  return typeof riscos[0] === 'number';
}

/** The indices of its first word, and of the word after its last one. */
function ondeEsta({ de, ate, primeira, ultima }: Risco, palavras: Palavras): [de: number, ate: number] {
  const meio = (palavra: PalavraCronometrada): number => (palavra.de + palavra.ate) / 2;
  const comeca = maisPerto(palavras, 0, primeira, ({ de: comeco }) => comeco - de);
  const desde = comeca ?? ultimoAte(palavras, de, meio) + 1;
  const acaba = maisPerto(palavras, desde, ultima, ({ ate: fim }) => fim - ate);
  return [desde, (acaba ?? ultimoAte(palavras, ate, meio)) + 1];
}

/** A short word's time may lie over its neighbour in another reading: its text tells the two apart. */
function maisPerto(
  palavras: Palavras,
  desde: number,
  texto: string,
  desvioDe: (palavra: PalavraCronometrada) => number,
): number | undefined {
  const procurado = semPontuacao(texto);
  let achada: number | undefined;
  let menor = DESVIO;
  for (let i = Math.max(desde, ultimoAte(palavras, -DESVIO, desvioDe) + 1); i < palavras.length; i++) {
    const desvio = desvioDe(palavras[i]!);
    if (desvio > menor) break;
    if (Math.abs(desvio) >= menor || semPontuacao(palavras[i]!.texto) !== procurado) continue;
    [achada, menor] = [i, Math.abs(desvio)];
  }
  return achada;
}
