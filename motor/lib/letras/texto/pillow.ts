// The drawer for FFmpeg builds without the text filter: Python with the Pillow library.

import type { MedidasDoTitulo } from '../../../../comum/legendas.ts';
import { temBranco } from '../../../../comum/palavras.ts';
import { emConjunto } from '../../sistema/conjunto.ts';
import { python } from '../../sistema/plataforma.ts';
import { exigirPrograma } from '../../sistema/processo.ts';
import { semSinaisAusentes } from '../fontes/escolha.ts';
import type { PedidoDeTexto } from './gerar.ts';
import { medidasDoBloco } from './medidas.ts';

type Desenhada = { largura: number; altura: number; linhas: number };

/**
 * Works in two passes over the same words: the first measures them through `medirComPillow` to
 * settle the size, the second draws with the result. What `medidasDoBloco` gives back is spread
 * after `pedido`, so its values win wherever both have a field of the same name.
 */
export async function desenharComPillow(pedido: PedidoDeTexto, destino: string): Promise<Desenhada> {
  // Each with the blank that stands before it.
  const palavras = await Promise.all(
    pedido.palavras.map(async (palavra, i, todas) => {
      // The trailing blank is cut here and stands before the next word instead. So the Python loop
      // can join words by plain concatenation, and drops the blank with `lstrip` when a word opens
      // a new line.
      const escrita = await semSinaisAusentes(palavra.trimEnd(), pedido.fonte);
      return i > 0 && temBranco(todas[i - 1]!, palavra) ? ` ${escrita}` : escrita;
    }),
  );
  const { fonte } = pedido;
  // Measured without the leading blank, as a word is drawn when it begins a line.
  const textos = palavras.map((palavra) => palavra.trimStart());
  const medidas = await medidasDoBloco(pedido, (tamanho) => medirComPillow({ fonte, tamanho, textos }));
  return desenharBloco({ ...pedido, ...medidas, palavras, destino });
}

/**
 * A drawer made of a Python function `desenhar(p)`, which gets a request as a dictionary, saves its image
 * and returns its record. Requests reach it as data on standard input, never as code. `abrir` opens a font
 * there: Pillow's own without a file.
 */
export function comPillow<P extends object, R extends object>(funcao: string): (pedido: P) => Promise<R> {
  // `funcao` is pasted in as source, so it has to define `desenhar` at the left margin and print
  // nothing: standard output must hold one JSON list and no more. A Pillow whose `load_default`
  // takes no size raises TypeError, and its fixed-size font serves then.
  const programa = `
import json, sys
from PIL import Image, ImageColor, ImageDraw, ImageFont

def abrir(arquivo, tamanho):
    if arquivo:
        return ImageFont.truetype(arquivo, tamanho)
    try:
        return ImageFont.load_default(tamanho)
    except TypeError:
        return ImageFont.load_default()
${funcao}
print(json.dumps([desenhar(p) for p in json.load(sys.stdin.buffer)]))
`;
  return emConjunto<P, R>({
    tamanho: () => 0,
    maximo: 25,
    // One Python process draws the whole list and prints after the last request. An exception in
    // one therefore leaves the others without a record too, and the 60 seconds are for all of them
    // together.
    executar: async (pedidos) => {
      const opcoes = { input: JSON.stringify(pedidos), timeout: 60_000 };
      const { stdout } = await exigirPrograma(await python(), ['-c', programa], opcoes);
      return JSON.parse(stdout);
    },
  });
}

/** The texts' widths in a font of this size. */
export const medirComPillow = comPillow<
  { fonte: string | null; tamanho: number; textos: readonly string[] },
  number[]
>(`
def desenhar(p):
    fonte = abrir(p['fonte'], p['tamanho'])
    return [fonte.getlength(texto) for texto in p['textos']]
`);

/**
 * Breaks lines greedily: a word joins the line while the whole, measured anew, still fits, and one
 * that is too wide stands alone. It needs at least one word, since `max` fails on an empty list.
 * Both sides are rounded up to even numbers: a widest line of 301.4 with a `respiro` of 20 gives
 * 301 + 40 = 341, then 342. The shadow is drawn before the letters, so that they lie on top of it.
 */
const desenharBloco = comPillow<PedidoDeTexto & MedidasDoTitulo & { destino: string }, Desenhada>(`
def desenhar(p):
    tamanho, respiro, passo, estilo = p['tamanho'], p['respiro'], p['alturaLinha'], p['estilo']
    fonte = abrir(p['fonte'], tamanho)

    linhas = []
    for palavra in p['palavras']:
        candidata = linhas[-1] + palavra if linhas else palavra
        if linhas and fonte.getlength(candidata) <= p['larguraMaxima']:
            linhas[-1] = candidata
        else:
            linhas.append(palavra.lstrip())

    larguras = [fonte.getlength(linha) for linha in linhas]
    largura = int(max(larguras)) + 2 * respiro
    altura = passo * len(linhas) + 2 * respiro
    largura, altura = largura + largura % 2, altura + altura % 2

    imagem = Image.new('RGBA', (largura, altura), (0, 0, 0, 0))
    desenho = ImageDraw.Draw(imagem)
    if estilo == 'caixa':
        desenho.rounded_rectangle((0, 0, largura - 1, altura - 1), int(tamanho * 0.22), (0, 0, 0, 170))
    cor = ImageColor.getrgb(p['cor'])
    for i, linha in enumerate(linhas):
        x, y = (largura - larguras[i]) / 2, respiro + i * passo
        if estilo == 'sombra':
            desvio = max(2, int(tamanho * 0.06))
            desenho.text((x + desvio, y + desvio), linha, font=fonte, fill=(0, 0, 0, 190))
        if estilo == 'contorno':
            desenho.text((x, y), linha, font=fonte, fill=cor, stroke_width=p['contorno'], stroke_fill=(0, 0, 0, 235))
        else:
            desenho.text((x, y), linha, font=fonte, fill=cor)
    imagem.save(p['destino'])
    return {'largura': largura, 'altura': altura, 'linhas': len(linhas)}
`);
