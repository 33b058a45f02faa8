// The drawer for FFmpeg builds without the text filter: Python with the Pillow library.

import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { emConjunto } from '../sistema/conjunto.ts';
import { python } from '../sistema/plataforma.ts';
import { exigirPrograma } from '../sistema/processo.ts';
import type { Desenhador, Pintura } from './desenhador/tipos.ts';
import { semSinaisAusentes } from './fontes.ts';

export const PILLOW: Desenhador = {
  nome: 'pillow',
  // Measures the text after the same replacement that pintar makes, or widths would not match what
  // is painted.
  larguraDe: async (fonte, tamanho, texto) =>
    medir({ fonte, tamanho, texto: await semSinaisAusentes(texto, fonte) }),
  maiuscula: async (fonte, tamanho) => medirMaiuscula({ fonte, tamanho }),
  async pintar(pintura) {
    // Pillow's save creates no folders.
    await mkdir(dirname(pintura.destino), { recursive: true });
    const escritas = await Promise.all(
      pintura.escritas.map(async (escrita) => ({
        ...escrita,
        texto: await semSinaisAusentes(escrita.texto, escrita.fonte),
      })),
    );
    await pintar({ ...pintura, escritas });
  },
};

/**
 * A drawer made of a Python function `fazer(p)`, which gets a request as a dictionary. Requests reach it as data on
 * standard input, never as code. `abrir` opens a font there: Pillow's own without a file.
 */
function comPillow<P extends object, R>(funcao: string): (pedido: P) => Promise<R> {
  // The function's text lands at the top level of the script, so it must start at the left margin
  // and define `fazer`. It must not print: standard output is parsed as one JSON list. An older
  // Pillow takes no size for its own font, which then comes in a fixed one.
  const programa = `
import json, sys
from PIL import Image, ImageColor, ImageDraw, ImageFont

def abrir(p):
    if p['fonte']:
        return ImageFont.truetype(p['fonte'], p['tamanho'])
    try:
        return ImageFont.load_default(p['tamanho'])
    except TypeError:
        return ImageFont.load_default()
${funcao}
print(json.dumps([fazer(p) for p in json.load(sys.stdin.buffer)]))
`;
  return emConjunto<P, R>({
    tamanho: () => 0,
    maximo: 100,
    // One Python process serves the whole batch, and answers match requests by position. If one
    // `fazer` raises, nothing is printed and the rest of the batch has no answer either.
    executar: async (pedidos) => {
      const opcoes = { input: JSON.stringify(pedidos), timeout: 60_000 };
      const { stdout } = await exigirPrograma(await python(), ['-c', programa], opcoes);
      return JSON.parse(stdout);
    },
  });
}

type Fonte = { fonte: string; tamanho: number };

/**
 * The advance width, which may be a fraction, and not the bounds of the ink.
 */
const medir = comPillow<Fonte & { texto: string }, number>(`
def fazer(p):
    return abrir(p).getlength(p['texto'])
`);

/**
 * Bottom less top of an H: from 12 to 47 gives 35, wherever the font puts its line.
 */
const medirMaiuscula = comPillow<Fonte, number>(`
def fazer(p):
    _, topo, _, base = abrir(p).getbbox('H')
    return base - topo
`);

/**
 * Boxes come first, so that all texts lie over them. The anchor 'ls' puts x at the left and y on
 * the baseline. The shadow is drawn before the outline joins `letras`, so it has the bare letters'
 * shape. Without a return value, the answer is null.
 */
const pintar = comPillow<Pintura, null>(`
def fazer(p):
    imagem = Image.new('RGBA', (p['largura'], p['altura']), (0, 0, 0, 0))
    desenho = ImageDraw.Draw(imagem)
    for f in p['fundos']:
        desenho.rounded_rectangle((f['x0'], f['y0'], f['x1'], f['y1']), f['raio'], f['cor'])
    for e in p['escritas']:
        texto, x, y = e['texto'], e['x'], e['base']
        letras = {'font': abrir(e), 'anchor': 'ls'}
        sombra, borda = e.get('sombra'), e.get('borda')
        if sombra:
            desenho.text((x + sombra['x'], y + sombra['y']), texto, fill=sombra['cor'], **letras)
        if borda:
            letras |= {'stroke_width': borda['largura'], 'stroke_fill': borda['cor']}
        desenho.text((x, y), texto, fill=e['cor'], **letras)
    imagem.save(p['destino'])
`);
