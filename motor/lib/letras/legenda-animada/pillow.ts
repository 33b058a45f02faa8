// The card drawn by Python with Pillow, for FFmpeg builds without the text filter. It knows fewer looks:
// only `destaque` has its box, every other style lights its word by colour.

import {
  ESTILOS,
  LARGURA_DA_LINHA,
  type MedidasDaLegenda,
  medidasDaLegenda,
} from '../../../../comum/legendas.ts';
import { semSinaisAusentes } from '../fontes.ts';
import { comPillow } from '../texto.ts';
import type { PedidoDeCartela } from './imagem.ts';
import type { Tamanho } from './pecas.ts';

/**
 * Works out the sizes here and leaves line breaking and drawing to the Python function, whose
 * answer is the real size of the saved image. The width follows the lit word, so it can differ
 * between two images of one card. Without a font file there is nothing to check the signs against,
 * and the texts go as they are.
 */
export async function desenharComPillow(
  pedido: PedidoDeCartela,
  fonte: string | null,
  destino: string,
): Promise<Tamanho> {
  const { textos, ativa, estilo, L, tamanho, reducao, cor, corAtiva } = pedido;
  const corpo = estilo.corpo ? { corpo: estilo.corpo } : {};
  return desenhar({
    ...medidasDaLegenda(L, tamanho, corpo, textos, reducao),
    ...{ ativa, cor, corAtiva, fonte, destino },
    textos: await Promise.all(textos.map((texto) => (fonte ? semSinaisAusentes(texto, fonte) : texto))),
    escala: estilo.escala,
    caixa: estilo === ESTILOS.destaque,
    limite: LARGURA_DA_LINHA * L,
  });
}

/**
 * Python reads these fields by name as p['base'], p['limite'] and so on, which no type check
 * covers: a field renamed here must be renamed in the function below too.
 */
type Dados = MedidasDaLegenda &
  Pick<PedidoDeCartela, 'textos' | 'ativa' | 'cor' | 'corAtiva'> & {
    fonte: string | null;
    destino: string;
    /**
     * Factor for the lit word alone. With base 50 and escala 1.2 it is set in size 60 and raised
     * by int(10 * 0.42) = 4 pixels, so that it grows both up and down.
     */
    escala: number;
    /**
     * Set by identity with ESTILOS.destaque, so a copy of that style would get no box.
     */
    caixa: boolean;
    /**
     * In pixels, spaces included. With limite 300, espaco 10 and three words of 140, two make 290
     * and the third starts a new line. A single word wider than the limit still gets a line of its
     * own, since an empty line is never broken.
     */
    limite: number;
  };

/**
 * Breaks go by the larger widths but centring by the actual ones, so the neighbours of a lit word
 * shift within their line.
 */
const desenhar = comPillow<Dados, Tamanho>(`
def desenhar(p):
    base, espaco, passo, respiro = p['base'], p['espaco'], p['passo'], p['respiro']
    normal, maior = abrir(p['fonte'], base), abrir(p['fonte'], int(base * p['escala']))
    fontes = [maior if i == p['ativa'] else normal for i in range(len(p['textos']))]
    larguras = [fonte.getlength(texto) for fonte, texto in zip(fontes, p['textos'])]

    # By each word's larger size, so that no line breaks elsewhere when another word lights up.
    linhas, ocupado = [[]], 0
    for i, texto in enumerate(p['textos']):
        regua = max(normal.getlength(texto), maior.getlength(texto))
        if linhas[-1] and ocupado + espaco + regua > p['limite']:
            linhas.append([])
            ocupado = 0
        ocupado += regua + (espaco if linhas[-1] else 0)
        linhas[-1].append(i)

    medidas = [sum(larguras[i] for i in linha) + espaco * (len(linha) - 1) for linha in linhas]
    largura, altura = int(max(medidas)) + 2 * respiro, passo * len(linhas) + 2 * respiro
    imagem = Image.new('RGBA', (largura, altura), (0, 0, 0, 0))
    desenho = ImageDraw.Draw(imagem)
    cor, viva = ImageColor.getrgb(p['cor']), ImageColor.getrgb(p['corAtiva'])
    for n, linha in enumerate(linhas):
        x = (largura - medidas[n]) / 2
        for i in linha:
            # y is the top of the capitals, which lies below that of the font's line.
            ativa, y = i == p['ativa'], respiro + n * passo - fontes[i].getbbox('H')[1]
            if ativa:
                y -= int((base * p['escala'] - base) * 0.42)
            if ativa and p['caixa']:
                folga = int(base * 0.22)
                x0, y0, x1, y1 = desenho.textbbox((x, y), p['textos'][i], font=fontes[i])
                area = (x0 - folga, y0 - folga * 0.7, x1 + folga, y1 + folga * 0.7)
                desenho.rounded_rectangle(area, int(base * 0.18), viva)
                desenho.text((x, y), p['textos'][i], font=fontes[i], fill='#101010')
            else:
                desenho.text(
                    (x, y), p['textos'][i], font=fontes[i], fill=viva if ativa else cor,
                    stroke_width=p['contorno'], stroke_fill=(0, 0, 0, 240),
                )
            x += larguras[i] + espaco
    imagem.save(p['destino'])
    return {'largura': largura, 'altura': altura}
`);
