// Finds the hesitations of a talk, by the list of the language that was heard: "um" hesitates in English, and counts in
// Portuguese.

import { palavrasDe, semPontuacao } from '../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../comum/projeto.ts';

type Lista = {
  /** They mean nothing, however long they are drawn out. */
  sons: string;
  /** They also say something, and hesitate only between two marks or pauses, as in "custa, tipo, 1.500". */
  ditas: string;
};

const HESITACOES: ReadonlyMap<string, Lista> = new Map([
  [
    'pt',
    {
      sons: 'éé, ah, ahn, ãh, hã, hum, hm, né',
      ditas: 'é, tipo, tipo assim, assim, então, aí, tá, ok, quer dizer',
    },
  ],
  [
    'en',
    {
      sons: 'uh, um, uhm, er, erm, ah, hm, mm',
      ditas: 'like, you know, i mean, so, right, okay, ok, well',
    },
  ],
  [
    'es',
    {
      sons: 'eh, em, ehm, ah, hm, mm',
      ditas: 'este, o sea, bueno, pues, vale, entonces',
    },
  ],
  [
    'fr',
    {
      sons: 'euh, heu, hum, hem, hm, ah',
      ditas: 'ben, bah, hein, quoi, genre, alors, bon, du coup, en fait, tu vois, voilà',
    },
  ],
  [
    'de',
    {
      sons: 'äh, ähm, öh, öhm, ehm, hm, ah',
      ditas: 'also, so, halt, na ja, naja, genau, quasi, sozusagen, weißt du, okay, ok',
    },
  ],
  [
    'it',
    {
      sons: 'ehm, eh, uhm, mh, hm, ah',
      ditas: 'cioè, allora, quindi, insomma, tipo, ecco, diciamo, beh, ok',
    },
  ],
  [
    'ja',
    {
      sons: 'えー, えっと, えーと, ええと, えーっと, あー, あのー, うー, うーん, んー, まー',
      ditas: 'あの, その, まあ, まぁ, なんか, ほら',
    },
  ],
  ['ko', { sons: '음, 으음, 흠', ditas: '어, 아, 그, 저, 뭐, 막, 이제, 저기, 그러니까, 뭐랄까' }],
  ['zh', { sons: '呃, 嗯, 唔', ditas: '额, 啊, 那个, 这个, 就是, 就是说, 然后' }],
  ['id', { sons: 'eh, em, ehm, hm, mm, ee', ditas: 'anu, gitu, kayak, nah, jadi, terus, kan, apa ya, oke' }],
]);

/** Seconds. */
const PAUSA = 0.3;
const MARCA = /[.,!?;:…—–。、！？，；：]["'”’»)」）]*\s*$/u;

/**
 * Word indices; null when there is no list for the language. Of a reading that doesn't tell its language, the list that
 * finds most says it, and the page's own in a tie.
 */
export function hesitacoes(
  palavras: readonly PalavraCronometrada[],
  idiomaOuvido: string | undefined,
  idiomaDaPagina: string,
): number[] | null {
  const doIdioma = (idioma: string): number[] | null => {
    const lista = HESITACOES.get(idioma);
    return lista ? indicesNaLista(palavras, lista) : null;
  };
  if (idiomaOuvido && idiomaOuvido !== 'auto') return doIdioma(idiomaOuvido);
  return [idiomaDaPagina, ...HESITACOES.keys()]
    .map((idioma) => doIdioma(idioma) ?? [])
    .reduce((melhor, outra) => (outra.length > melhor.length ? outra : melhor));
}

function indicesNaLista(palavras: readonly PalavraCronometrada[], { sons, ditas }: Lista): number[] {
  const limpas = palavras.map(({ texto }) => semPontuacao(texto).trim());
  const secos = sons.split(', ').map((som) => ({ som, seco: encurtar(som) }));
  const ehSom = (limpa: string): boolean =>
    secos.some(({ som, seco }) => limpa.length >= som.length && encurtar(limpa) === seco);
  const frases = ditas.split(', ').map((dita) => palavrasDe(dita).map((parte) => parte.trim()));
  /** Whether a mark or a pause parts the word from the one before. */
  const separada = (i: number): boolean => {
    const [anterior, palavra] = [palavras[i - 1], palavras[i]];
    return !anterior || !palavra || MARCA.test(anterior.texto) || palavra.de - anterior.ate > PAUSA;
  };
  return limpas.flatMap((limpa, i) => {
    if (ehSom(limpa)) return i;
    const frase = frases.find(
      (partes) =>
        partes.every((parte, k) => limpas[i + k] === parte) && separada(i) && separada(i + partes.length),
    );
    return frase?.map((_, k) => i + k) ?? [];
  });
}

/** "hummm" sounds like "hum". */
function encurtar(som: string): string {
  return som.replace(/(.)\1+/gu, '$1');
}
