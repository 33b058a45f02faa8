// A word list as a graph in which words share their beginnings and their endings: a million forms take half a megabyte, and
// are looked up in it as it lies in the file. `motor/lib/fala/dicionario.ts` reads it.

/** Letters a state leads on by, in order: whether a word ends with the letter, and the state behind it. */
type Estado = { letra: number; acaba: boolean; depois: Estado }[];

/** Sorted words of the letters a to z, each once. */
export function emGrafo(palavras: readonly string[]): Buffer {
  const iguais = new Map<string, Estado>();
  const numeros = new Map<Estado, number>();
  /** Of states that lead on in the same way only the first is kept. */
  const unico = (estado: Estado): Estado => {
    const chave = estado.map(({ letra, acaba, depois }) => `${letra}${acaba}${numeros.get(depois)}`).join();
    const igual = iguais.get(chave) ?? estado;
    if (igual === estado) {
      iguais.set(chave, estado);
      numeros.set(estado, numeros.size);
    }
    return igual;
  };
  /** The states along the last word: nothing can be added any more behind the others. */
  const abertos: Estado[] = [[]];
  const fechar = (ate: number): void => {
    while (abertos.length > ate + 1) {
      const estado = unico(abertos.pop()!);
      abertos.at(-1)!.at(-1)!.depois = estado;
    }
  };
  let anterior = '';
  for (const palavra of palavras) {
    let comuns = 0;
    while (comuns < anterior.length && anterior[comuns] === palavra[comuns]) comuns++;
    fechar(comuns);
    for (let i = comuns; i < palavra.length; i++) {
      const depois: Estado = [];
      abertos.at(-1)!.push({ letra: palavra.charCodeAt(i) - 97, acaba: i === palavra.length - 1, depois });
      abertos.push(depois);
    }
    anterior = palavra;
  }
  fechar(0);
  return gravar(abertos[0]!, [...iguais.values()]);
}

/**
 * One number for each letter of a state: 5 bits for the letter, one each for the end of a word and for the state's last letter,
 * and then where the next state begins. The first state lies in front, and 0 leads nowhere.
 */
function gravar(primeiro: Estado, estados: readonly Estado[]): Buffer {
  const lugares = new Map<Estado, number>();
  let fim = 0;
  for (const estado of [primeiro, ...estados]) {
    if (estado.length) lugares.set(estado, fim);
    fim += estado.length;
  }
  const saida = Buffer.alloc(4 * fim);
  for (const [estado, lugar] of lugares)
    for (const [i, { letra, acaba, depois }] of estado.entries()) {
      const marcas = (acaba ? 32 : 0) + (i === estado.length - 1 ? 64 : 0);
      saida.writeUInt32LE((lugares.get(depois) ?? 0) * 128 + marcas + letra, 4 * (lugar + i));
    }
  return saida;
}
