// Compares two texts word by word.

/** The table of a comparison grows with the square of the texts. No caption has as many words. */
const MAIOR_TABELA = 1_000_000;

/** A kept word is spelled as it was before. */
export type Passo = { tipo: 'igual' | 'tirada' | 'posta'; palavra: string };

export function mantida(palavra: string): Passo {
  return { tipo: 'igual', palavra };
}

/** How one list of words becomes the other, with as many kept as possible: words are the same if their `letrasDe` are. */
export function alinhar(
  antes: readonly string[],
  depois: readonly string[],
  letrasDe: (palavra: string) => string,
): Passo[] {
  if (antes.length * depois.length > MAIOR_TABELA) return [];
  const a = antes.map((palavra) => letrasDe(palavra));
  const b = depois.map((palavra) => letrasDe(palavra));
  const comuns = tabelaDeComuns(a, b);
  const passos: Passo[] = [];
  let i = a.length;
  let j = b.length;
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && a[i - 1] === b[j - 1]) {
      passos.push(mantida(antes[--i]!));
      j--;
    } else if (j === 0 || (i > 0 && comuns[i - 1]![j]! >= comuns[i]![j - 1]!)) {
      passos.push({ tipo: 'tirada', palavra: antes[--i]! });
    } else {
      passos.push({ tipo: 'posta', palavra: depois[--j]! });
    }
  }
  return passos.reverse();
}

/** At [i][j] the most words that the first i and the first j have in common, in the same order. */
function tabelaDeComuns(a: readonly string[], b: readonly string[]): number[][] {
  const tabela = [Array<number>(b.length + 1).fill(0)];
  for (const palavra of a) {
    const acima = tabela.at(-1)!;
    const linha = [0];
    for (const [j, outra] of b.entries())
      linha.push(palavra === outra ? acima[j]! + 1 : Math.max(acima[j + 1]!, linha[j]!));
    tabela.push(linha);
  }
  return tabela;
}

/** The longest stretches without a kept word. */
export function trechosMudados(passos: readonly Passo[]): { de: number; ate: number }[] {
  const trechos: { de: number; ate: number }[] = [];
  for (const [i, { tipo }] of passos.entries()) {
    if (tipo === 'igual') continue;
    const atual = trechos.at(-1);
    if (atual?.ate === i) atual.ate++;
    else trechos.push({ de: i, ate: i + 1 });
  }
  return trechos;
}
