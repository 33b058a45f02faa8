// Which way a line of text runs. Arabic and Hebrew are read from the right, and numbers and foreign words inside
// them stand where their turn comes, each written from the left.

const DA_DIREITA = String.raw`[\p{sc=Arabic}\p{sc=Hebrew}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Adlam}]`;
/** Invisible. A text that begins with it runs from the right, whatever its first letter. */
const DAQUI_DA_DIREITA = '\u200F';
const LE_DA_DIREITA = new RegExp(String.raw`^\P{L}*(?=\p{L})${DA_DIREITA}|^${DAQUI_DA_DIREITA}`, 'u');

/** By its first letter. */
export function correDaDireita(texto: string): boolean {
  return LE_DA_DIREITA.test(texto);
}

/** A line that is drawn alone, marked to run as its text does also if it begins with a foreign word. */
export function comoCorre(texto: string, linha: string): string {
  return correDaDireita(texto) && !correDaDireita(linha) ? DAQUI_DA_DIREITA + linha : linha;
}

/**
 * How far from the left end of their line its words begin. `linha` has their places in the lists, in the order in which
 * they are read. In a text that runs from the right, a line that begins with a foreign word does so too.
 */
export function lugaresNaLinha(
  linha: readonly number[],
  { textos, larguras }: { textos: readonly string[]; larguras: readonly number[] },
  espaco: number,
): number[] {
  const lidas = linha.map((palavra) => textos[palavra]!);
  const lugares: number[] = [];
  let x = 0;
  const daDireita = [lidas, textos].some((palavras) => correDaDireita(palavras.join(' ')));
  for (const i of daEsquerda(lidas, daDireita)) {
    lugares[i] = x;
    x += larguras[linha[i]!]! + espaco;
  }
  return lugares;
}

/** The places of the words in their list, as they stand from the left to the right. */
function daEsquerda(textos: readonly string[], daDireita: boolean): number[] {
  const grupos: { direita: boolean; palavras: number[] }[] = [];
  for (const [i, texto] of textos.entries()) {
    const atual = grupos.at(-1);
    // A number belongs to the word before it, as in "iPhone 15".
    const semLetra = /\p{N}/u.test(texto) ? atual?.direita : undefined;
    const direita = /\p{L}/u.test(texto)
      ? correDaDireita(texto.replace(DAQUI_DA_DIREITA, ''))
      : (semLetra ?? daDireita);
    if (atual?.direita === direita) atual.palavras.push(i);
    else grupos.push({ direita, palavras: [i] });
  }
  const ordem = grupos.map(({ direita, palavras }) => (direita ? palavras.toReversed() : palavras));
  return (daDireita ? ordem.toReversed() : ordem).flat();
}
