// What the engine adds to the three programs that make a mask.

import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  argumentosDoCodificador,
  argumentosDoDecodificador,
} from '../../motor/lib/analise/recorte/cadeia.ts';
import { gerar, pastaDeRecortes } from '../../motor/lib/analise/recorte.ts';
import { bin } from '../../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../../motor/lib/sistema/processo.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { macCom } from '../nativos.ts';
import { type Medida, mediana } from './medida.ts';

export const RECORTE: readonly Medida[] = [
  {
    nome: 'recorte: máscara de 10 s de 1080p, sobre os mesmos programas em canos do shell',
    unidade: '×',
    meta: 1.5,
    medir: sobreOShell,
  },
];

async function sobreOShell(): Promise<number> {
  const [mac, arquivo] = [macCom(), await video({ segundos: 10, largura: 1920, altura: 1080, tom: 0 })];
  const pedido = {
    programa: bin('recorte', mac),
    arquivo,
    modo: 'pessoa',
    foto: false,
    l: 1280,
    a: 720,
    fps: 30,
  };
  // Decoder, mask program and encoder, in the order of the pipe. The two ffmpeg ends take their
  // arguments from the engine's own builders. The mode and the size in the middle command repeat
  // those in pedido, and must change with them or the frames no longer fit.
  const comandos = [
    [bin('ffmpeg'), ...argumentosDoDecodificador(pedido)],
    [pedido.programa, 'pessoa', '1280', '720'],
    [bin('ffmpeg'), ...argumentosDoCodificador(pedido, join(pastaDeTeste(), 'do-shell.mkv'))],
  ];
  // Each argument is wrapped in single quotes for the shell, so none may contain one. What a
  // program writes to descriptor 3 is dropped.
  const linha = comandos.map((partes) => `'${partes.join("' '")}' 3>/dev/null`).join(' | ');
  // The two take turns, so that a change in the machine's load falls on both.
  return mediana(async () => {
    // With the masks' folder gone, gerar has no earlier result to find and must do the work again
    // in each round.
    await rm(pastaDeRecortes(), { recursive: true, force: true });
    const { ms } = await gerar(arquivo, {}, mac);
    const inicio = performance.now();
    await exigirPrograma('sh', ['-c', linha]);
    // The ratio is taken within a round and the median over the ratios, so one slow round does not
    // decide the figure.
    return ms / (performance.now() - inicio);
  });
}
