// The filter chains that measure and draw text, as plain text: what to write follows from the request
// and from what the ffmpeg build can do. Every text comes as a file and is taken as it stands
// ("expansion=none"): otherwise "%{pts}" would show the time and a backslash swallow its neighbour.

import { curto, finito, linha } from '../../programas/grafo.ts';
import { cor, esc } from './escrita.ts';
import type { Habilidades } from './habilidades.ts';

/** What a measured text tells beside its width: its height, or how far it rises above the baseline. */
export type Grandeza = 'text_h' | 'ascent';

type Texto = { fontfile: string; fontsize: number; textfile: string };

/** Prints number, width and height of a text that lies outside the frame, where nothing is drawn. */
export function filtroDeMedida(
  alvo: { fontfile: string; tamanho: number; textfile: string; grandeza: Grandeza },
  indice: number,
): string {
  const imprimir = (valor: string | number): string => `print(${valor}\\,32)`;
  return (
    `drawtext=fontfile=${esc(alvo.fontfile)}:textfile=${esc(alvo.textfile)}:fontsize=${curto(alvo.tamanho)}` +
    `:expansion=none:x=1e6:y=${[indice, 'text_w', alvo.grandeza].map(imprimir).join('+')}`
  );
}

/** Draws a white capital, aligned by its font, and logs the box around it. */
export function cadeiaDaMaiuscula(fontfile: string, fontsize: number, textfile: string): string {
  const tamanho = curto(fontsize);
  return (
    `drawtext=fontfile=${esc(fontfile)}:textfile=${esc(textfile)}:expansion=none:fontsize=${tamanho}` +
    `:fontcolor=white:x=${tamanho}:y=${tamanho}:y_align=font,bbox=min_val=128`
  );
}

export type EstiloDeTexto = 'contorno' | 'sombra' | 'caixa';

export type Bloco = {
  fontfile: string;
  fontsize: number;
  corTexto: string;
  estilo: EstiloDeTexto;
  /** Above the first line. */
  respiro: number;
  /** As `medir` gave it. */
  passoLinha: number;
};

/** The files of the text: the whole block, and each of its lines. */
export type ArquivosDoBloco = { bloco: string; linhas: readonly string[] };

/**
 * Centred lines in one style. `baseDaLinha` is how far below its top a line's letters stand.
 */
export function cadeiaDoBloco(
  bloco: Bloco,
  arquivos: ArquivosDoBloco,
  { centraLinhas, alinhaPelaFonte }: Habilidades,
  baseDaLinha: number,
): string[] {
  const tamanho = finito(bloco.fontsize, 'tamanho');
  const passo = Math.max(Math.round(1.22 * tamanho), bloco.passoLinha);
  const escrever = (textfile: string, lugar: string): string =>
    `${letras({ ...bloco, textfile }, cor(bloco.corTexto))}${lugar}${realce(bloco.estilo, tamanho)}`;
  // Aligned by the font, "casa" and "Casa" stand on one line. Otherwise a block hangs from its highest letter.
  const alinhar = alinhaPelaFonte ? 'text_align=C:y_align=font' : 'text_align=C';
  const textos = centraLinhas
    ? [
        escrever(
          arquivos.bloco,
          `:line_spacing=${passo - bloco.passoLinha}:${alinhar}:x=(w-text_w)/2:y=${bloco.respiro}`,
        ),
      ]
    : arquivos.linhas.map((arquivo, i) =>
        escrever(arquivo, `:x=(w-text_w)/2:y=${Math.round(bloco.respiro + baseDaLinha + i * passo)}-ascent`),
      );
  return bloco.estilo === 'caixa'
    ? [caixa(Math.max(2, Math.round(0.22 * tamanho)), [0, 0, 0, 170]), ...textos]
    : textos;
}

function realce(estilo: EstiloDeTexto, tamanho: number): string {
  if (estilo === 'caixa') return '';
  if (estilo === 'contorno') {
    return `:borderw=${Math.max(2, Math.round(0.09 * tamanho))}:bordercolor=black@0.92`;
  }
  const desvio = Math.max(2, Math.round(0.06 * tamanho));
  return `:shadowx=${desvio}:shadowy=${desvio}:shadowcolor=black@0.75`;
}

export type Fundo = {
  /** Corners in canvas pixels, both inside the box. */
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  /** At most half the box's height. */
  raio: number;
  cor?: string | undefined;
};

export type ItemDePalavra = {
  texto: string;
  /** Left edge of the word, and top of its capitals. */
  x: number;
  y: number;
  fontfile: string;
  fontsize: number;
  cor?: string | undefined;
  /** Width of the outline in pixels; none by default. */
  borderw?: number | undefined;
  bordacor?: string | undefined;
  fundo?: Fundo | null | undefined;
};

export type PalavraPronta = ItemDePalavra & {
  textfile: string;
  /** Null for a blank, and where the build can't tell. */
  maiuscula: { topo: number; altura: number } | null;
};

/** Words that each have their own look. */
export function cadeiaDasPalavras(
  palavras: readonly PalavraPronta[],
  { alinhaPelaFonte }: Habilidades,
): string[] {
  return palavras.map((palavra) => {
    const { maiuscula } = palavra;
    const x = Math.round(finito(palavra.x, 'x'));
    const y = finito(palavra.y, 'y');
    let lugar = `${Math.round(y)}`;
    if (maiuscula && alinhaPelaFonte) lugar = `${Math.round(y - maiuscula.topo)}:y_align=font`;
    // Without that option a text hangs from its highest letter: an accent would push the word down.
    else if (maiuscula) lugar = `${Math.round(y) + maiuscula.altura}-ascent`;
    return `${letras(palavra, cor(palavra.cor))}:x=${x}:y=${lugar}${contorno(palavra)}`;
  });
}

const letras = ({ fontfile, fontsize, textfile }: Texto, fontcolor: string): string =>
  `drawtext=fontfile=${esc(fontfile)}:textfile=${esc(textfile)}:expansion=none` +
  `:fontsize=${curto(fontsize, 'tamanho')}:fontcolor=${fontcolor}`;

const contorno = ({ borderw, bordacor }: ItemDePalavra): string =>
  borderw
    ? `:borderw=${curto(borderw, 'borderw')}:bordercolor=${bordacor ? cor(bordacor) : 'black@0.94'}`
    : '';

export type Tela = { largura: number; altura: number };

/**
 * The graph that draws one image, from nothing to the label `saida`: all backgrounds first, so that none
 * covers letters.
 */
export function grafoDaTela(
  { largura, altura }: Tela,
  fundos: readonly Fundo[],
  cadeia: readonly string[],
  saida: string,
): string {
  const tela = transparente(largura, altura);
  const linhas: string[] = [];
  let atual: string | null = null;
  for (const [i, fundo] of fundos.entries()) {
    const [anterior, caixa, proxima] = [`${saida}t${i}`, `${saida}f${i}`, `${saida}t${i + 1}`];
    if (!atual) linhas.push(linha([], tela, [anterior]));
    // Painted on a canvas of its own size: the expression costs time for every pixel it sees.
    linhas.push(linha([], caixaDeFundo(fundo), [caixa]));
    const lugar = `overlay=${Math.round(fundo.x0)}:${Math.round(fundo.y0)}:format=auto`;
    linhas.push(linha([anterior, caixa], [lugar], [proxima]));
    atual = proxima;
  }
  linhas.push(atual ? linha([atual], cadeia, [saida]) : linha([], [...tela, ...cadeia], [saida]));
  return linhas.join(';');
}

/**
 * The conversion belongs to the source, which has no transparency of its own: without it the image would
 * cover the whole video in black.
 */
const transparente = (largura: number, altura: number): string[] => [
  `color=c=black@0:s=${largura}x${altura}:d=1`,
  'format=rgba',
];

function caixaDeFundo(fundo: Fundo): string[] {
  const [largura, altura] = [fundo.x1 - fundo.x0, fundo.y1 - fundo.y0].map((lado) => Math.round(lado) + 1);
  const hexa = /^0x([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i.exec(cor(fundo.cor));
  if (!hexa) throw new Error(`a cor do fundo "${fundo.cor}" precisa ser "#RRGGBB"`);
  const [r, g, b] = hexa.slice(1).map((par) => Number.parseInt(par, 16));
  return [...transparente(largura!, altura!), caixa(Math.round(fundo.raio), [r!, g!, b!, 255])];
}

/** A box with round corners over its whole canvas. The text filter's own box has square ones. */
function caixa(raio: number, [r, g, b, a]: [r: number, g: number, b: number, a: number]): string {
  const fora = (eixo: 'X' | 'Y', lado: 'W' | 'H'): string =>
    `max(max(${raio}-${eixo},${eixo}-(${lado}-1-${raio})),0)`;
  const [dx, dy] = [fora('X', 'W'), fora('Y', 'H')];
  return `geq=r=${r}:g=${g}:b=${b}:a='if(lte(${dx}*${dx}+${dy}*${dy},${raio * raio}),${a},0)'`;
}
