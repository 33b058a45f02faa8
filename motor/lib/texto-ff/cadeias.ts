// The filter chains that measure and draw text, as plain text: what to write follows from the request
// and from what the ffmpeg build can do. Every text comes as a file and is taken as it stands
// ("expansion=none"): otherwise "%{pts}" would show the time and a backslash swallow its neighbour.

import { curto, finito } from '../grafo.ts';
import { cor, esc } from './escrita.ts';
import type { Habilidades } from './habilidades.ts';

/** What a measured text tells beside its width: its height, or how far it rises above the baseline. */
export type Grandeza = 'text_h' | 'ascent';

type Texto = { fontfile: string; fontsize: number; textfile: string };

/** Prints number, width and height of a text that lies outside the frame, where nothing is drawn. */
export function filtroDeMedida(
  alvo: { fonte: string; tamanho: number; textfile: string; grandeza: Grandeza },
  indice: number,
): string {
  const imprimir = (valor: string | number): string => `print(${valor}\\,32)`;
  return (
    `drawtext=fontfile=${esc(alvo.fonte)}:textfile=${esc(alvo.textfile)}:fontsize=${curto(alvo.tamanho)}` +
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
  { centraLinhas }: Habilidades,
  baseDaLinha: number,
): string[] {
  const tamanho = finito(bloco.fontsize, 'tamanho');
  const passo = Math.max(Math.round(1.22 * tamanho), bloco.passoLinha);
  const escrever = (textfile: string, lugar: string): string =>
    `${letras({ ...bloco, textfile }, cor(bloco.corTexto))}${lugar}${realce(bloco.estilo, tamanho)}`;
  const textos = centraLinhas
    ? [
        escrever(
          arquivos.bloco,
          `:line_spacing=${passo - bloco.passoLinha}:text_align=C:x=(w-text_w)/2:y=${bloco.respiro}`,
        ),
      ]
    : arquivos.linhas.map((arquivo, i) =>
        escrever(arquivo, `:x=(w-text_w)/2:y=${Math.round(bloco.respiro + baseDaLinha + i * passo)}-ascent`),
      );
  return bloco.estilo === 'caixa'
    ? [caixaInteira(Math.max(2, Math.round(0.22 * tamanho))), ...textos]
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

/** A box over the whole canvas. The text filter's own box has square corners. */
function caixaInteira(raio: number): string {
  const dentro = cantos(raio, `${raio}-X`, `X-(W-1-${raio})`, `${raio}-Y`, `Y-(H-1-${raio})`);
  return `geq=r=0:g=0:b=0:a='if(${dentro},170,0)'`;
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

/** Words that each have their own look, over all their backgrounds, so that none covers letters. */
export function cadeiaDasPalavras(
  palavras: readonly PalavraPronta[],
  { alinhaPelaFonte }: Habilidades,
): string[] {
  const fundos = palavras.flatMap(({ fundo }) => (fundo ? [caixaDeFundo(fundo)] : []));
  const textos = palavras.map((palavra) => {
    const { maiuscula } = palavra;
    const x = Math.round(finito(palavra.x, 'x'));
    const y = finito(palavra.y, 'y');
    let lugar = `${Math.round(y)}`;
    if (maiuscula && alinhaPelaFonte) lugar = `${Math.round(y - maiuscula.topo)}:y_align=font`;
    // Without that option a text hangs from its highest letter: an accent would push the word down.
    else if (maiuscula) lugar = `${Math.round(y) + maiuscula.altura}-ascent`;
    return `${letras(palavra, cor(palavra.cor))}:x=${x}:y=${lugar}${contorno(palavra)}`;
  });
  return [...fundos, ...textos];
}

const letras = ({ fontfile, fontsize, textfile }: Texto, fontcolor: string): string =>
  `drawtext=fontfile=${esc(fontfile)}:textfile=${esc(textfile)}:expansion=none` +
  `:fontsize=${curto(fontsize, 'tamanho')}:fontcolor=${fontcolor}`;

const contorno = ({ borderw, bordacor }: ItemDePalavra): string =>
  borderw
    ? `:borderw=${curto(borderw, 'borderw')}:bordercolor=${bordacor ? cor(bordacor) : 'black@0.94'}`
    : '';

/** Paints its own region and gives every other pixel back, so that several can lie on one canvas. */
function caixaDeFundo(fundo: Fundo): string {
  const [x0, y0, x1, y1, r] = [fundo.x0, fundo.y0, fundo.x1, fundo.y1, fundo.raio].map((valor) =>
    finito(valor, 'fundo'),
  ) as [number, number, number, number, number];
  const canto = cantos(r, `${x0 + r}-X`, `X-${x1 - r}`, `${y0 + r}-Y`, `Y-${y1 - r}`);
  const dentro = `between(X,${x0},${x1})*between(Y,${y0},${y1})*${canto}`;
  const [vermelho, verde, azul] = componentes(cor(fundo.cor));
  return (
    `geq=r='if(${dentro},${vermelho},r(X,Y))':g='if(${dentro},${verde},g(X,Y))'` +
    `:b='if(${dentro},${azul},b(X,Y))':a='if(${dentro},255,alpha(X,Y))'`
  );
}

/** True inside a rectangle with round corners, given how far a pixel lies beyond the inner one on each side. */
function cantos(raio: number, esquerda: string, direita: string, cima: string, baixo: string): string {
  const dx = `max(max(${esquerda},${direita}),0)`;
  const dy = `max(max(${cima},${baixo}),0)`;
  return `lte(${dx}*${dx}+${dy}*${dy},${raio * raio})`;
}

function componentes(corFF: string): number[] {
  const hexa = /^0x([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i.exec(corFF);
  if (!hexa) throw new Error(`fundo: a cor "${corFF}" precisa ser "#RRGGBB"`);
  return hexa.slice(1).map((par) => Number.parseInt(par, 16));
}
