// What the captions of a minute of speech cost before the render can start.

import type { Cartela } from '../../comum/projeto/tipos.ts';
import { TEXTO_PADRAO } from '../../comum/projeto.ts';
import { prepararCartela } from '../../motor/lib/letras/legenda-animada.ts';
import { pastaDeTeste } from '../midia.ts';
import type { Medida } from './medida.ts';

/** 150 words. */
const FALA = `
  Quando eu comecei a gravar vídeos em casa ninguém me contou o que realmente importa. Eu comprei câmera,
  lente, luz e até um fundo novo, mas as pessoas continuavam saindo nos primeiros segundos. Um dia resolvi
  olhar os números com calma e descobri uma coisa simples: quase todo mundo assiste sem som. Foi aí que as
  legendas entraram na minha rotina. No começo eu escrevia cada frase à mão e perdia a tarde inteira. Depois
  aprendi a deixar o computador ouvir a gravação, corrigir só os nomes próprios e escolher um estilo que
  combina com o assunto. Hoje levo cinco minutos para terminar o que antes levava três horas, e o resultado
  ficou muito melhor. A palavra acende na hora certa, o olho acompanha e a mensagem chega. Se você também
  quer prender a atenção de quem passa correndo pela tela, comece pelo texto. O resto é detalhe e
  paciência.
`
  .trim()
  .split(/\s+/);

/**
 * At this pace the 150 words last 60 seconds, the minute that the measure's name promises.
 */
const SEGUNDOS_POR_PALAVRA = 0.4;
/**
 * 150 words in threes make 50 captions of 1.2 seconds each.
 */
const PALAVRAS_POR_CARTELA = 3;

export const LEGENDAS: readonly Medida[] = ['pop', 'adesivo'].map((animacao) => ({
  nome: `desenhar um minuto de legendas (${animacao})`,
  unidade: 's',
  meta: 5,
  // The folder and the captions are ready before `desenhar` starts its clock, so only the drawing
  // is timed.
  medir: () => naPastaVazia(() => desenhar(cartelas(animacao))),
}));

async function desenhar(lista: readonly Cartela[]): Promise<number> {
  const inicio = performance.now();
  // All captions are asked for at once, so the figure is the time until the last one is done, not
  // the sum of their separate times.
  await Promise.all(lista.map((cartela) => prepararCartela(cartela, { L: 1080, A: 1920, fps: 30 })));
  return (performance.now() - inicio) / 1000;
}

/** Nothing is drawn twice: only without the images of earlier runs is there something to measure. */
async function naPastaVazia<T>(trabalho: () => Promise<T>): Promise<T> {
  const { TMPDIR, TEMP } = process.env;
  const vazia = pastaDeTeste();
  // Node's `os.tmpdir()` reads these variables at each call, so the change takes effect in the
  // running process. It holds for the whole process, which is why the old values come back in
  // `finally`, even when the work fails.
  Object.assign(process.env, { TMPDIR: vazia, TEMP: vazia });
  try {
    return await trabalho();
  } finally {
    for (const [nome, valor] of Object.entries({ TMPDIR, TEMP })) {
      // Assigning `undefined` to an entry of `process.env` would store the text "undefined", so a
      // variable that wasn't set before has to be deleted.
      if (valor === undefined) delete process.env[nome];
      else process.env[nome] = valor;
    }
  }
}

function cartelas(animacao: string): Cartela[] {
  // Rounding up keeps a shorter last group when the words don't divide by three: 151 words would
  // give 51 groups, the last with one word.
  const grupos = Array.from({ length: Math.ceil(FALA.length / PALAVRAS_POR_CARTELA) }, (_, i) =>
    FALA.slice(i * PALAVRAS_POR_CARTELA, (i + 1) * PALAVRAS_POR_CARTELA),
  );
  const dura = PALAVRAS_POR_CARTELA * SEGUNDOS_POR_PALAVRA;
  return grupos.map((grupo, i) => ({
    ...TEXTO_PADRAO,
    texto: grupo.join(' '),
    animacao,
    inicio: i * dura,
    fim: (i + 1) * dura,
    palavras: grupo.map((texto, j) => {
      // Word times count from the start of their own caption, not of the film. The second caption
      // begins at 1.2 s, yet its words begin at 0, 0.4 and 0.8.
      const de = j * SEGUNDOS_POR_PALAVRA;
      return { texto, de, ate: de + SEGUNDOS_POR_PALAVRA };
    }),
  }));
}
