// The stage beside the film where two settings meet by chance: on a clip, on a photo and on pictures over the film, in each way to
// fill the frame. QUOBRIN_FILMES asks for so many new films.

import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { criarAcaso, sementes } from '../acaso.ts';
import { filmar } from '../filme.ts';
import { midia, pastaDeTeste } from '../midia.ts';
import { type Caso, type Desvio, sortearCasos } from './caso-sorteado.ts';
import { LADO, ler } from './lado-a-lado.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { mostrar } from './previa-parada.ts';

/** One for each way to fill the frame. */
const SEMPRE = 3;
const ENCAIXES = ['cortar', 'barras', 'desfoque'];
const FPS = 30;
/** Frames of each case. The second is compared. */
const QUADROS = 4;
const DURA = QUADROS / FPS;
const FILME = { L: 216, A: 384 };
/** Photos of the stage: a layer may be painted a moment after the picture below it. Counted, as a slow machine is slow at both. */
const OLHADAS = 40;

/** Points along a side of the squares whose mean colours are compared, and by how many of them a square may be off. */
const CASA = 10;
const DESVIO = 2;
const PRETO = 8;

test('the stage shows the film, whichever two settings meet', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const arquivos = await criarArquivos();
  // The guide tells how the blurred fill differs.
  await pagina.addStyleTag({ content: '#video-fundo, #fundo-b { visibility: hidden }' });
  const falhas: string[] = [];
  for (const semente of sementes(SEMPRE, process.env.QUOBRIN_FILMES)) {
    const encaixe = ENCAIXES[semente % ENCAIXES.length]!;
    const casos = sortearCasos(criarAcaso(semente), encaixe);
    const projeto = { encaixe, formato: '9:16', fps: FPS, nitidez: 0, denoise: 0 };
    const trilhas = trilhasCom(casos, arquivos);
    const { pontos } = await filmar({ ...projeto, trilhas }, FILME);
    await montarEdicao(pagina, trilhas, projeto);
    const cru = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${FILME.L}x${FILME.A}`, '-i', '-'];
    const filme = await ler(cru, `select='eq(mod(n,${QUADROS}),1)'`, pontos);
    for (const [i, { onde, campos, folga }] of casos.entries()) {
      const exportado = filme.subarray(i * LADO * LADO * 3, (i + 1) * LADO * LADO * 3);
      await mostrar(pagina, i * DURA + 1 / FPS);
      const fora = ({ maior, medio }: Desvio): boolean => maior > folga.maior || medio > folga.medio;
      let desvio: Desvio;
      let faltam = OLHADAS;
      do desvio = comparar(await fotografar(pagina), exportado, encaixe === 'desfoque');
      while (fora(desvio) && --faltam);
      if (!fora(desvio)) continue;
      const niveis = `${desvio.maior} levels away, ${desvio.medio} on average`;
      falhas.push(`seed ${semente}, ${encaixe}, ${onde}: ${niveis}, with ${JSON.stringify(campos)}`);
    }
  }
  assert.deepEqual(falhas, []);
});

type Arquivos = { filme: string; foto: string; logo: string };

function trilhasCom(casos: readonly Caso[], { filme, foto, logo }: Arquivos) {
  const tocado = (i: number) => ({ caminho: filme, inicio: i * DURA, saida: DURA });
  const parado = (caminho: string, i: number) => ({ caminho, inicio: i * DURA, congelar: DURA });
  const porCima = { 'photo over the film': foto, 'logo over the film': logo };
  return [
    {
      id: 'v',
      tipo: 'video',
      clipes: casos.map(({ onde, campos }, i) => {
        if (onde in porCima) return tocado(i);
        return { ...(onde === 'photo' ? parado(foto, i) : tocado(i)), ...campos };
      }),
    },
    {
      id: 'c',
      tipo: 'video',
      clipes: casos.flatMap(({ onde, campos }, i) =>
        onde in porCima ? { ...parado(porCima[onde as keyof typeof porCima], i), ...campos } : [],
      ),
    },
  ];
}

async function fotografar(pagina: Page): Promise<Buffer> {
  const foto = await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! });
  return ler(['-f', 'image2pipe', '-i', '-'], 'null', foto);
}

/** A square may lie a little beside its place. `semPretos` leaves out those that the stage has nothing to show in. */
function comparar(visto: Buffer, exportado: Buffer, semPretos: boolean): Desvio {
  const casas = Array.from({ length: LADO / CASA - 2 }, (_, i) => (i + 1) * CASA);
  const passos = [-DESVIO, 0, DESVIO];
  const desvios = casas
    .flatMap((y) => casas.map((x) => ({ x, y })))
    .filter(({ x, y }) => !(semPretos && temPreto(visto, x, y)))
    .flatMap(({ x, y }) =>
      [0, 1, 2].map((canal) => {
        const nivel = media(visto, x, y, canal);
        const redor = passos.flatMap((dx) => passos.map((dy) => media(exportado, x + dx, y + dy, canal)));
        return Math.max(0, Math.min(...redor) - nivel, nivel - Math.max(...redor));
      }),
    );
  const soma = desvios.reduce((total, um) => total + um, 0);
  return {
    maior: Math.round(Math.max(0, ...desvios)),
    medio: Math.round(soma / Math.max(1, desvios.length)),
  };
}

function media(imagem: Buffer, x0: number, y0: number, canal: number): number {
  let soma = 0;
  for (let y = y0; y < y0 + CASA; y++)
    for (let x = x0; x < x0 + CASA; x++) soma += imagem[(y * LADO + x) * 3 + canal]!;
  return soma / CASA ** 2;
}

function temPreto(imagem: Buffer, x0: number, y0: number): boolean {
  for (let y = y0 - DESVIO; y < y0 + CASA + DESVIO; y++)
    for (let x = x0 - DESVIO; x < x0 + CASA + DESVIO; x++) {
      const ponto = (y * LADO + x) * 3;
      if (Math.max(...imagem.subarray(ponto, ponto + 3)) < PRETO) return true;
    }
  return false;
}

/** Charts of four colours, chequered light and dark, so that no two corners look alike. */
async function criarArquivos(): Promise<Arquivos> {
  const [largo, alto] = await Promise.all([
    desenhar('largo', 6, 4, 'c85a46 46a05a 5064be beb450'),
    desenhar('alto', 4, 5, '5a3c8c dc965a 3c828c a0aab4'),
  ]);
  const filmado = 'scale=640:360:flags=neighbor,format=rgb24,scale=out_color_matrix=bt709,format=yuv420p';
  const foto = 'scale=400:500:flags=neighbor';
  const vazado = `${foto},format=rgba,geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='255*lt(Y,250)*lt(X,300)'`;
  return {
    filme: await nosVideos(
      midia('sorteado.mp4', [
        ...['-loop', '1', '-r', String(FPS), '-t', '1', '-i', largo, '-vf', filmado, '-crf', '4'],
        ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'],
      ]),
      'sorteado.mp4',
    ),
    foto: await nosVideos(midia('sorteada.png', ['-i', alto, '-vf', foto, '-frames:v', '1']), 'sorteada.png'),
    logo: await nosVideos(midia('vazado.png', ['-i', alto, '-vf', vazado, '-frames:v', '1']), 'vazado.png'),
  };
}

async function desenhar(nome: string, colunas: number, linhas: number, cores: string): Promise<string> {
  const casas = Array.from({ length: colunas * linhas }, (_, i) => {
    const [x, y] = [i % colunas, Math.floor(i / colunas)];
    const quarto = Number(x >= colunas / 2) + 2 * Number(y >= linhas / 2);
    return [...Buffer.from(cores.split(' ')[quarto]!, 'hex')].map((nivel) =>
      (x + y) % 2 ? nivel : 0.7 * nivel,
    );
  });
  const arquivo = join(pastaDeTeste(), `${nome}.ppm`);
  await writeFile(arquivo, [Buffer.from(`P6 ${colunas} ${linhas} 255\n`), Buffer.from(casas.flat())]);
  return arquivo;
}
