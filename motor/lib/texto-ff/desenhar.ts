// Draws texts onto transparent images cut to their size.

import { access, mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { lerFonte } from '../fontes/leitor.ts';
import { linha } from '../grafo.ts';
import { type Bloco, cadeiaDasPalavras, cadeiaDoBloco, type ItemDePalavra } from './cadeias.ts';
import { arquivoTexto } from './escrita.ts';
import { habilidades } from './habilidades.ts';
import { medirMaiuscula } from './medir.ts';
import { emConjunto, rodarFFmpeg } from './rodar.ts';

type Tela = { destino: string; largura: number; altura: number };

export type PedidoDeBloco = Tela & Bloco & { linhas: readonly string[] };
export type PedidoDePalavras = Tela & { itens: readonly ItemDePalavra[] };

/** A block of centred lines in one style. */
export async function desenhar(pedido: PedidoDeBloco): Promise<string> {
  const { linhas, fontfile, fontsize } = pedido;
  const [bloco, ...porLinha] = await Promise.all(
    [linhas.join('\n'), ...linhas].map((texto) => arquivoTexto(texto, fontfile)),
  );
  const arquivos = { bloco: bloco!, linhas: porLinha };
  const base = await baseDaLinha(fontfile, fontsize);
  return pintar({
    ...pedido,
    oque: 'o texto',
    cadeia: cadeiaDoBloco(pedido, arquivos, await habilidades(), base),
  });
}

/** Several words, each in its own look, on one canvas. */
export async function desenharPalavras(pedido: PedidoDePalavras): Promise<string> {
  const palavras = await Promise.all(
    pedido.itens.map(async (item) => ({
      ...item,
      textfile: await arquivoTexto(item.texto, item.fontfile),
      maiuscula: item.texto.trim() ? await medirMaiuscula(item.fontfile, item.fontsize) : null,
    })),
  );
  const cadeia = cadeiaDasPalavras(palavras, await habilidades());
  return pintar({ ...pedido, oque: 'a cartela', cadeia });
}

/** Where letters stand in a line 1.22 times as high as its font's size; what a taller font has over hangs out evenly. */
async function baseDaLinha(fontfile: string, fontsize: number): Promise<number> {
  const { ascendente, descendente } = (await lerFonte(fontfile)) ?? { ascendente: 0.93, descendente: 0.24 };
  return fontsize * (ascendente + Math.min(0, (1.22 - ascendente - descendente) / 2));
}

type Pintura = Tela & { cadeia: readonly string[]; oque: string };

const pintar = emConjunto<Pintura, string>({
  tamanho: (pintura) => ramo(pintura, 0).length + pintura.destino.length + 60,
  maximo: 25,
  executar: async (pinturas) => {
    for (const pasta of new Set(pinturas.map(({ destino }) => dirname(destino)))) {
      await mkdir(pasta, { recursive: true });
    }
    const { status, log } = await rodarFFmpeg([
      ...['-y', '-hide_banner', '-loglevel', 'error'],
      ...['-filter_complex', pinturas.map(ramo).join(';')],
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

/**
 * The canvas becomes RGBA before anything is drawn: the source has no transparency of its own, and the
 * image would cover the whole video in black.
 */
const ramo = ({ largura, altura, cadeia }: Pintura, i: number): string =>
  linha([], [`color=c=black@0:s=${largura}x${altura}:d=1`, 'format=rgba', ...cadeia], [`i${i}`]);

const existe = (arquivo: string): Promise<boolean> =>
  access(arquivo).then(
    () => true,
    () => false,
  );
