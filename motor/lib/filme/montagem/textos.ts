// Titles and captions. A track of them is drawn beforehand, a few cards at a time, as a see-through film
// no larger than its cards need, which is laid over the picture once. In the graph of the film itself, some
// minutes of captions are thousands of images: each is held from the first frame to the last, and the
// picture is copied for each of them.

import { writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { limitar } from '../../../../comum/numeros.ts';
import type { Cartela, Projeto } from '../../../../comum/projeto/tipos.ts';
import { mudancas } from '../../letras/legenda-animada/camadas.ts';
import { type Caixa, type CartelaPreparada, montarCartela } from '../../letras/legenda-animada.ts';
import { linha, tempo } from '../../programas/grafo.ts';
import { argumentosDoGrafo } from '../../programas/passar-grafo.ts';
import { comAlfa } from '../../programas/pix.ts';
import { aosPoucos } from '../../sistema/aos-poucos.ts';
import { prepararTexto } from './cartelas.ts';
import { dividir, type Janela, reunir, type Tempo } from './janelas.ts';
import { overlaysSemPerda } from './sem-perda.ts';
import type { ContextoDeMontagem } from './tipos.ts';

type Carta = CartelaPreparada & Tempo;

/** A track of texts as one input of the main run, which begins at the frame `de`. */
type Pelicula = { caixa: Caixa; de: number; args: string[] };

/** Of the time that the texts take; the rest goes into their films. */
const PARTE_DAS_IMAGENS = 0.5;

/** The see-through films of the visible text tracks, from the bottom up. */
export async function desenharTextos({ trilhas }: Projeto, ctx: ContextoDeMontagem): Promise<Pelicula[]> {
  const visiveis = trilhas.filter(({ tipo, oculta, opacidade }) => tipo === 'texto' && !oculta && opacidade);
  const todas = visiveis.flatMap(({ textos }) => textos);
  let feitas = 0;
  const avisos = new Set<string>();
  const anotar = { ...ctx, aviso: (linha: string) => void avisos.add(linha) };
  const preparar = async (cartela: Cartela): Promise<CartelaPreparada | null> => {
    const pronta = await prepararTexto(cartela, todas, anotar);
    await ctx.aoDesenhar?.((++feitas / todas.length) * PARTE_DAS_IMAGENS);
    return pronta;
  };
  // All cards at once: they share the runs that draw them.
  const cartas = await Promise.all(
    visiveis.map(async ({ textos }) => {
      const prontas = await Promise.all(textos.map(preparar));
      return prontas.flatMap((pronta) =>
        pronta ? [{ ...pronta, ...tempoDe(pronta.camadas, ctx.fps) }] : [],
      );
    }),
  );
  for (const aviso of avisos) ctx.aviso(`  ⚠️  ${aviso}`);
  const cheias = cartas.filter((daTrilha) => daTrilha.length);
  const peliculas: Pelicula[] = [];
  for (const [i, daTrilha] of cheias.entries()) {
    const aoFilmar = async (parte: number): Promise<void> =>
      ctx.aoDesenhar?.(PARTE_DAS_IMAGENS + ((i + parte) / cheias.length) * (1 - PARTE_DAS_IMAGENS));
    peliculas.push(await filmar(daTrilha, ctx, aoFilmar));
  }
  return peliculas;
}

/** Writes the lines that lay the films over the picture, and gives the label of the result. */
export function porTextos(
  partes: string[],
  palco: string,
  peliculas: readonly Pelicula[],
  { fps, pix, novaEntrada }: ContextoDeMontagem,
): string {
  return peliculas.reduce((abaixo, { caixa, de, args }, i) => {
    const lugar = [`settb=1/${fps}`, `setpts=PTS-STARTPTS+${de}`, `format=${comAlfa(pix)}`];
    partes.push(
      linha([`${novaEntrada(args)}:v`], lugar, [`txt${i}`]),
      linha([abaixo, `txt${i}`], [`overlay=${caixa.x}:${caixa.y}:eof_action=pass:repeatlast=0`], [`ct${i}`]),
    );
    return `ct${i}`;
  }, palco);
}

function tempoDe(camadas: CartelaPreparada['camadas'], fps: number): Tempo {
  return {
    de: Math.floor(Math.min(...camadas.map(({ de }) => de)) * fps),
    // A little later than the frame is rounding.
    ate: Math.ceil(Math.max(...camadas.map(({ ate }) => ate)) * fps - 0.01),
  };
}

/** Of the frames of all windows that are drawn side by side: each takes memory by its size. */
const PIXELS_JUNTOS = 32e6;

async function filmar(
  cartas: readonly Carta[],
  ctx: ContextoDeMontagem,
  aoFilmar: (parte: number) => Promise<void>,
): Promise<Pelicula> {
  const caixa = reunir(cartas.map((carta) => carta.caixa));
  const janelas = dividir(cartas);
  const juntas = limitar(Math.floor(PIXELS_JUNTOS / (ctx.L * ctx.A)), 1, availableParallelism());
  let feitas = 0;
  const arquivos = await aosPoucos(janelas, juntas, async (janela) => {
    const arquivo = await filmarJanela(janela, caixa, ctx);
    await aoFilmar(++feitas / janelas.length);
    return arquivo;
  });
  const itens = janelas.map(({ de }, i) => {
    const proxima = janelas[i + 1];
    const dura = proxima ? `\nduration ${tempo((proxima.de - de) / ctx.fps)}` : '';
    return `file '${arquivos[i]!.replaceAll("'", "'\\''")}'${dura}`;
  });
  const lista = await ctx.temporario('qb-textos', '.txt');
  await writeFile(lista, ['ffconcat version 1.0', ...itens, ''].join('\n'), { mode: 0o600 });
  return { caixa, de: janelas[0]!.de, args: ['-threads', '1', '-f', 'concat', '-safe', '0', '-i', lista] };
}

/** One window as a film of its own, in a format that costs next to nothing where nothing changes. */
async function filmarJanela(
  { de, ate, cartas }: Janela<Carta>,
  caixa: Caixa,
  { fps, temporario, executar }: ContextoDeMontagem,
): Promise<string> {
  const entradas: string[][] = [];
  const novaEntrada = (args: string[]): number => entradas.push(args) - 1;
  const partes: string[] = [];
  const quadros = new Set([de]);
  let entradaAtual = 'fundo';
  for (const [contador, carta] of cartas.entries()) {
    // A layer that has ended before this window would flash up on its first frame.
    const camadas = carta.camadas.filter((camada) => {
      const tempo = tempoDe([camada], fps);
      return tempo.de < ate && tempo.ate > de;
    });
    const palco = { novaEntrada, entradaAtual, contador, origem: caixa };
    const cartela = montarCartela({ ...carta, camadas }, palco);
    partes.push(...cartela.partes);
    entradaAtual = cartela.rotulo;
    for (const quadro of mudancas(camadas, fps)) if (quadro > de && quadro < ate) quadros.add(quadro);
  }
  const fundo = [
    `color=c=black@0.0:s=${caixa.L}x${caixa.A}:r=${fps}`,
    `trim=end_frame=${ate - de}`,
    // Only frames unlike the one before, which stands until then: each costs an overlay for every image.
    `select='${escolher(quadros, de)}'`,
    'format=rgba',
    // The cards move by the clock of the whole film.
    ...[`settb=1/${fps}`, `setpts=PTS+${de}`],
  ];
  partes.unshift(linha([], fundo, ['fundo']));
  // Cut again, since an overlay goes on for as long as any card does.
  const fim = [`trim=end_frame=${quadros.size}`, 'setpts=PTS-STARTPTS', 'format=argb'];
  partes.push(linha([entradaAtual], fim, ['saida']));

  const arquivo = await temporario('qb-textos', '.mov');
  const grafo = await argumentosDoGrafo(
    overlaysSemPerda(partes),
    await temporario('qb-textos-grafo', '.txt'),
  );
  const codec = [
    ...['-c:v', 'qtrle', '-g', `${fps}`, '-fps_mode', 'vfr', '-enc_time_base', `1/${fps}`],
    // FFmpeg 7 gives the last frame no length, and its edit list would cut that frame off.
    ...['-use_editlist', '0'],
  ];
  const args = ['-v', 'error', '-filter_complex_threads', '1', ...entradas.flat(), ...grafo];
  await executar([...args, '-map', '[saida]', ...codec, arquivo], (ate - de) / fps);
  return arquivo;
}

/** The condition that lets these frames through, counted from `de`. */
function escolher(quadros: ReadonlySet<number>, de: number): string {
  const trechos: [number, number][] = [];
  for (const quadro of [...quadros].map((n) => n - de).sort((a, b) => a - b)) {
    const ultimo = trechos.at(-1);
    if (ultimo && ultimo[1] === quadro - 1) ultimo[1] = quadro;
    else trechos.push([quadro, quadro]);
  }
  return trechos.map(([a, b]) => `between(n,${a},${b})`).join('+');
}
