// Draws texts onto transparent images cut to their size.

import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { emConjunto } from '../../sistema/conjunto.ts';
import { existe } from '../../sistema/existe.ts';
import { lerFonte } from '../fontes/leitor.ts';
import {
  type Bloco,
  cadeiaDasPalavras,
  cadeiaDoBloco,
  type Fundo,
  grafoDaTela,
  type ItemDePalavra,
  type Tela,
} from './cadeias.ts';
import { arquivoFonte, arquivoTexto } from './escrita.ts';
import { habilidades } from './habilidades.ts';
import { medirMaiuscula } from './medir.ts';
import { rodarFFmpeg } from './rodar.ts';

type Imagem = Tela & { destino: string };

export type PedidoDeBloco = Imagem & Bloco & { linhas: readonly string[] };
export type PedidoDePalavras = Imagem & { itens: readonly ItemDePalavra[] };

/** A block of centred lines in one style. */
export async function desenhar(pedido: PedidoDeBloco): Promise<string> {
  const { linhas, fontfile, fontsize } = pedido;
  const [inteiro, ...porLinha] = await Promise.all(
    [linhas.join('\n'), ...linhas].map((texto) => arquivoTexto(texto, fontfile)),
  );
  const arquivos = { bloco: inteiro!, linhas: porLinha };
  const base = await baseDaLinha(fontfile, fontsize);
  const bloco = { ...pedido, fontfile: await arquivoFonte(fontfile) };
  const cadeia = cadeiaDoBloco(bloco, arquivos, await habilidades(), base);
  return pintar({ ...pedido, oque: 'o texto', fundos: [], cadeia });
}

/** Several words, each in its own look, on one canvas. */
export async function desenharPalavras(pedido: PedidoDePalavras): Promise<string> {
  const palavras = await Promise.all(
    pedido.itens.map(async (item) => ({
      ...item,
      fontfile: await arquivoFonte(item.fontfile),
      textfile: await arquivoTexto(item.texto, item.fontfile),
      maiuscula: item.texto.trim() ? await medirMaiuscula(item.fontfile, item.fontsize) : null,
    })),
  );
  const cadeia = cadeiaDasPalavras(palavras, await habilidades());
  const fundos = pedido.itens.flatMap(({ fundo }) => fundo ?? []);
  return pintar({ ...pedido, oque: 'a cartela', fundos, cadeia });
}

/**
 * How far below the top of its line a text stands, as other programs place it. What a font needs beyond
 * a line's 1.22 times its size hangs out above and below in equal parts.
 */
async function baseDaLinha(fontfile: string, fontsize: number): Promise<number> {
  const fonte = await lerFonte(fontfile);
  // Without the file the drawing fails, with FFmpeg's own words.
  if (!fonte) return fontsize;
  return fontsize * (fonte.ascendente + Math.min(0, (1.22 - fonte.ascendente - fonte.descendente) / 2));
}

type Pintura = Imagem & { oque: string; fundos: readonly Fundo[]; cadeia: readonly string[] };

const pintar = emConjunto<Pintura, string>({
  tamanho: (pintura) => ramo(pintura, 0).length + pintura.destino.length + 60,
  maximo: 25,
  executar: async (pinturas) => {
    for (const pasta of new Set(pinturas.map(({ destino }) => dirname(destino)))) {
      await mkdir(pasta, { recursive: true });
    }
    const { status, log } = await rodarFFmpeg([
      ...['-y', '-hide_banner', '-loglevel', 'error'],
      // Small images: threads would take longer to start than to help.
      ...['-filter_complex_threads', '1', '-filter_complex', pinturas.map(ramo).join(';')],
      ...pinturas.flatMap(({ destino }, i) => [
        ...['-map', `[i${i}]`, '-frames:v', '1', '-update', '1', '-threads', '1', destino],
      ]),
    ]);
    const destinos = pinturas.map(({ destino }) => destino);
    const prontas = await Promise.all(destinos.map(existe));
    if (status === 0 && prontas.every(Boolean)) return destinos;
    const fim = log.trimEnd().split('\n').slice(-6).join('\n');
    throw new Error(`o ffmpeg não desenhou ${pinturas[0]!.oque}:\n${fim}`);
  },
});

const ramo = (pintura: Pintura, i: number): string =>
  grafoDaTela(pintura, pintura.fundos, pintura.cadeia, `i${i}`);
