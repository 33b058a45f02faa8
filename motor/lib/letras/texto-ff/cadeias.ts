// The filter chains that measure and draw text, as plain text. Every text comes as a file and is taken as it
// stands ("expansion=none"): otherwise "%{pts}" would show the time and a backslash swallow its neighbour.

import { curto, linha } from '../../programas/grafo.ts';
import type { Escrita, Fundo, Tela } from '../desenhador/tipos.ts';
import { arquivoFonte, arquivoTexto, cor, esc } from './escrita.ts';

/** What a measured text tells beside its width: its height, or how far it rises above the baseline. */
export type Grandeza = 'text_h' | 'ascent';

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

/** Filters that write on any picture. They must run in `pastaDosTextos`. */
export function filtrosDe(escritas: readonly Escrita[]): Promise<string[]> {
  return Promise.all(
    escritas.map(async ({ texto, fonte, tamanho, x, base, borda, sombra, ...tinta }) => {
      const [fontfile, textfile] = await Promise.all([arquivoFonte(fonte), arquivoTexto(texto, fonte)]);
      return [
        `drawtext=fontfile=${esc(fontfile)}:textfile=${esc(textfile)}:expansion=none`,
        `fontsize=${curto(tamanho, 'tamanho')}:fontcolor=${cor(tinta.cor)}`,
        // A text hangs from its highest letter: an accent would push the others down.
        `x=${curto(x, 'x')}:y=${curto(base, 'y')}-ascent`,
        ...(borda ? [`borderw=${curto(borda.largura, 'borda')}:bordercolor=${cor(borda.cor)}`] : []),
        ...(sombra ? [`shadowx=${sombra.x}:shadowy=${sombra.y}:shadowcolor=${cor(sombra.cor)}`] : []),
      ].join(':');
    }),
  );
}

/**
 * The graph that draws one image, from nothing to the label `saida`: all boxes first, so that none covers letters.
 */
export function grafoDaTela(
  { largura, altura }: Tela,
  fundos: readonly Fundo[],
  filtros: readonly string[],
  saida: string,
): string {
  const tela = transparente(largura, altura);
  const linhas: string[] = [];
  let atual: string | null = null;
  for (const [i, fundo] of fundos.entries()) {
    const [anterior, caixa, proxima] = [`${saida}t${i}`, `${saida}f${i}`, `${saida}t${i + 1}`];
    if (!atual) linhas.push(linha([], tela, [anterior]));
    // Painted on a canvas of its own size: the expression costs time for every pixel it sees.
    linhas.push(linha([], caixaDe(fundo), [caixa]));
    const lugar = `overlay=${Math.round(fundo.x0)}:${Math.round(fundo.y0)}:format=auto`;
    linhas.push(linha([anterior, caixa], [lugar], [proxima]));
    atual = proxima;
  }
  linhas.push(
    atual ? linha([atual], ['null', ...filtros], [saida]) : linha([], [...tela, ...filtros], [saida]),
  );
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

/** The text filter's own box has square corners. */
function caixaDe(fundo: Fundo): string[] {
  const [largura, altura] = [fundo.x1 - fundo.x0, fundo.y1 - fundo.y0].map((lado) => Math.round(lado) + 1);
  const hexa = /^0x([0-9a-f]{6})([0-9a-f]{2})?$/i.exec(cor(fundo.cor));
  if (!hexa) throw new Error(`a cor do fundo "${fundo.cor}" precisa ser "#RRGGBB"`);
  const [r, g, b, a] = Buffer.from(`${hexa[1]}${hexa[2] ?? 'ff'}`, 'hex');
  const raio = Math.round(fundo.raio);
  const fora = (eixo: 'X' | 'Y', lado: 'W' | 'H'): string =>
    `max(max(${raio}-${eixo},${eixo}-(${lado}-1-${raio})),0)`;
  const [dx, dy] = [fora('X', 'W'), fora('Y', 'H')];
  const dentro = `lte(${dx}*${dx}+${dy}*${dy},${raio * raio})`;
  return [...transparente(largura!, altura!), `geq=r=${r}:g=${g}:b=${b}:a='if(${dentro},${a},0)'`];
}
