import assert from 'node:assert/strict';
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import test from 'node:test';
import type { Cartela } from '../../../comum/projeto/tipos.ts';
import { TEXTO_PADRAO } from '../../../comum/projeto.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { recarregar } from '../programas/capacidades.ts';
import { exec } from '../programas/ff.ts';
import { pythonComPillow } from '../sistema/plataforma/programas.ts';
import { exigirPrograma } from '../sistema/processo.ts';
import { type CartelaPreparada, montarCartela, prepararCartela } from './legenda-animada.ts';

const QUADRO = { L: 320, A: 180, fps: 30 };

const cartela = (outros: Partial<Cartela>): Cartela => ({
  ...TEXTO_PADRAO,
  texto: 'Casa casa',
  inicio: 0.21,
  fim: 1.1,
  palavras: [
    { texto: 'Casa', de: 0, ate: 0.4 },
    { texto: 'casa', de: 0.5, ate: 0.8 },
  ],
  ...outros,
});

/** Films of 1.2 s, each with a card on it, and what `mostrar` makes of them all, as bytes. */
async function filmar(
  preparadas: readonly CartelaPreparada[],
  mostrar: (rotulos: string[], novaEntrada: (args: string[]) => number) => string[],
): Promise<Buffer> {
  const entradas: string[] = [];
  let quantas = 0;
  const novaEntrada = (args: string[]): number => {
    entradas.push(...args);
    return quantas++;
  };
  const montagens = preparadas.map((preparada, contador) => {
    const filme = novaEntrada(tela('0x4a6070', QUADRO.L, QUADRO.A));
    return montarCartela(preparada, { novaEntrada, entradaAtual: `${filme}:v`, contador });
  });
  const grafo = [
    ...montagens.flatMap(({ partes }) => partes),
    ...mostrar(
      montagens.map(({ rotulo }) => rotulo),
      novaEntrada,
    ),
  ].map(semPerda);
  const saida = ['-map', '[saida]', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  return exec(['-v', 'error', ...entradas, '-filter_complex', grafo.join(';'), ...saida], {
    encoding: 'buffer',
    maxBuffer: 2 ** 30,
  });
}

const tela = (cor: string, largura: number, altura: number): string[] => [
  ...['-f', 'lavfi', '-t', '1.2', '-i'],
  `color=c=${cor}:s=${largura}x${altura}:r=${QUADRO.fps},format=rgba`,
];

/** Without it, overlays work with a quarter of the colours. */
const semPerda = (linha: string): string => linha.replace(/(overlay=[^[]*)/, '$1:format=auto');

/** Is the pixel in the colour of the spoken word? */
const aceso = (bytes: Buffer, i: number): boolean =>
  [198, 255, 0].every((valor, c) => Math.abs(valor - bytes[i + c]!) < 40);

const preparar = async (outros: Partial<Cartela>): Promise<CartelaPreparada> => {
  const preparada = await prepararCartela(cartela(outros), QUADRO);
  assert.ok(preparada);
  return preparada;
};

test('each word is lit from its first frame to that of the next, and never two at once', async () => {
  const estilos = ['karaoke', 'destaque', 'vultren', 'neon', 'onda', 'pulsar', 'brilho'];
  const preparadas = await Promise.all(estilos.map((animacao) => preparar({ animacao })));
  const faixa = 60;
  const bytes = await filmar(preparadas, (rotulos) => [
    ...rotulos.map((rotulo, i) => `[${rotulo}]crop=${QUADRO.L}:${faixa}[f${i}]`),
    `${rotulos.map((_, i) => `[f${i}]`).join('')}vstack=${rotulos.length}[saida]`,
  ]);
  const tamanho = QUADRO.L * faixa * 3;
  const acesa = (quadro: number, estilo: number): string => {
    const lados = [0, 0];
    const inicio = (quadro * estilos.length + estilo) * tamanho;
    for (let i = 0; i < tamanho; i += 3) {
      if (aceso(bytes, inicio + i)) lados[(i / 3) % QUADRO.L < QUADRO.L / 2 ? 0 : 1]! += 1;
    }
    const [esquerda, direita] = lados as [number, number];
    if (esquerda + direita < 20) return '-';
    return esquerda > 9 * direita ? 'E' : direita > 9 * esquerda ? 'D' : '?';
  };
  for (const [i, estilo] of estilos.entries()) {
    const filme = Array.from({ length: 36 }, (_, quadro) => acesa(quadro, i)).join('');
    // Card from 0.21 s, second word at 0.71 s, end at 1.1 s.
    assert.equal(filme, `${'-'.repeat(7)}${'E'.repeat(15)}${'D'.repeat(11)}---`, estilo);
  }
});

test('a card composed on a canvas of its own shows what it shows on the film, with nothing cut off', async () => {
  const casos: Partial<Cartela>[] = [
    ...['varrer', 'girar', 'gigante', 'tarja', 'bolha', 'eco'].map((animacao) => ({ animacao })),
    ...['queda', 'chicote', 'soco', 'pendulo'].map((sfx) => ({ animacao: 'karaoke', sfx })),
  ];
  const preparadas = await Promise.all(casos.map(preparar));
  const bytes = await filmar(preparadas, (rotulos, novaEntrada) => {
    const diferencas = preparadas.flatMap((preparada, i) => {
      const { caixa } = preparada;
      const [filme, vazia] = [
        novaEntrada(tela('0x4a6070', QUADRO.L, QUADRO.A)),
        novaEntrada(tela('black@0', caixa.L, caixa.A)),
      ];
      const palco = { novaEntrada, entradaAtual: `${vazia}:v`, contador: 100 + i, origem: caixa };
      const { partes, rotulo } = montarCartela(preparada, palco);
      return [
        ...partes,
        `[${filme}:v][${rotulo}]overlay=${caixa.x}:${caixa.y}[c${i}]`,
        `[c${i}]format=gbrp[d${i}]`,
        `[${rotulos[i]}]format=gbrp[e${i}]`,
        `[d${i}][e${i}]blend=all_mode=difference,scale=160:90:flags=area[f${i}]`,
      ];
    });
    return [...diferencas, `${casos.map((_, i) => `[f${i}]`).join('')}vstack=${casos.length}[saida]`];
  });
  const porCaso = 160 * 90 * 3;
  for (const [i, caso] of casos.entries()) {
    let maior = 0;
    for (let quadro = i; quadro * porCaso < bytes.length; quadro += casos.length) {
      for (const valor of bytes.subarray(quadro * porCaso, (quadro + 1) * porCaso)) {
        if (valor > maior) maior = valor;
      }
    }
    assert.ok(maior < 6, `${JSON.stringify(caso)} differs by ${maior}`);
  }
});

test('a word that is painted over in its own colour does not move by a pixel', async () => {
  const preparada = await preparar({ animacao: 'preencher', corAtiva: '#FFFFFF', inicio: 0.217 });
  const bytes = await filmar([preparada], ([rotulo]) => [`[${rotulo}]copy[saida]`]);
  const quadro = (n: number) =>
    bytes.subarray(n * QUADRO.L * QUADRO.A * 3, (n + 1) * QUADRO.L * QUADRO.A * 3);
  for (let n = 8; n < 33; n++) {
    const diferenca = quadro(n).reduce(
      (maior, valor, i) => Math.max(maior, Math.abs(valor - quadro(7)[i]!)),
      0,
    );
    // Twice the same soft edge is a little harder than once.
    assert.ok(diferenca < 40, `frame ${n} differs by ${diferenca}`);
  }
});

test('draws nothing twice, and an accented letter as one', async () => {
  const letras = { animacao: 'letras', palavras: [{ texto: 'e\u0301e', de: 0, ate: 0.5 }] };
  const primeira = await preparar(letras);
  const desenhadas = await readdir(join(tmpdir(), 'quobrin-legendas'));
  assert.deepEqual(await preparar(letras), primeira);
  assert.deepEqual(await readdir(join(tmpdir(), 'quobrin-legendas')), desenhadas);
  // The resting word and its two letters.
  assert.equal(primeira.camadas.length, 3);
});

test('a card without visible words, or shorter than a frame, shows nothing', async () => {
  const vazia = [{ texto: ' ', de: 0, ate: 0.5 }];
  for (const outros of [{ palavras: null }, { palavras: vazia }, { inicio: 0.21, fim: 0.22 }]) {
    assert.equal(await prepararCartela(cartela(outros), QUADRO), null);
  }
});

test('words that start too late or together neither outlast their card nor miss their entrance', async () => {
  const palavras = [{ texto: 'tarde', de: 1, ate: 1.3 }];
  const tarde = await preparar({ palavras, animacao: 'karaoke' });
  assert.deepEqual(
    tarde.camadas.map(({ de, ate }) => [de, ate]),
    [[0.21, 1.1]],
  );
  const juntas = [
    { texto: 'R$', de: 0.3, ate: 0.5 },
    { texto: '20', de: 0.3, ate: 0.6 },
  ];
  const { camadas } = await preparar({ palavras: juntas, animacao: 'cascata' });
  const entradas = camadas.filter(({ ate }) => ate === 0.51).map(({ de }) => de);
  assert.deepEqual(entradas, [0.21, 0.28]);
});

test('a word wider than its line makes the whole card smaller', async () => {
  const palavras = [
    { texto: 'sua', de: 0, ate: 0.4 },
    { texto: 'responsabilidade', de: 0.5, ate: 0.8 },
  ];
  for (const animacao of ['impacto', 'vultren', 'destaque', 'salto', 'tarja']) {
    const [grande, maior] = await Promise.all(
      [1.6, 2.5].map(async (tamanho) =>
        (await preparar({ palavras, animacao, tamanho })).camadas.map(({ largura }) => largura),
      ),
    );
    assert.ok(Math.max(...grande!) < QUADRO.L, `${animacao}: ${grande}`);
    assert.deepEqual(maior, grande, animacao);
  }
});

test('without the text filter, Pillow draws the card in its nearest style', async (t) => {
  if (!(await pythonComPillow())) return t.skip('there is no Python with Pillow');
  const comFiltro = await preparar({ animacao: 'vultren' });
  const pasta = join(pastaDeTeste(), 'sem-texto');
  const caminho = process.env.PATH;
  const verdadeiro = (await exigirPrograma('sh', ['-c', 'command -v ffmpeg'])).stdout.trim();
  const script = `#!/bin/sh
    case "$*" in *-filters) '${verdadeiro}' "$@" | grep -v drawtext ;; *) exec '${verdadeiro}' "$@" ;; esac`;
  await mkdir(pasta);
  await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
  process.env.PATH = pasta + delimiter + caminho;
  t.after(async () => {
    process.env.PATH = caminho;
    await recarregar();
  });
  await recarregar();
  const semFiltro = await preparar({ animacao: 'carimbar' });

  const bytes = await filmar([comFiltro, semFiltro], (rotulos) => [
    ...rotulos.map((rotulo, i) => `[${rotulo}]trim=start_frame=12:end_frame=13,setpts=0[f${i}]`),
    '[f0][f1]vstack[saida]',
  ]);
  const [ffmpeg, pillow] = [bytes.subarray(0, bytes.length / 2), bytes.subarray(bytes.length / 2)].map(
    limites,
  ) as [number[], number[]];
  assert.ok(
    ffmpeg.every((valor, i) => Math.abs(valor - pillow[i]!) <= 4),
    `the lit word lies at ${ffmpeg} and at ${pillow}`,
  );
});

/** First and last column and row of the frame that hold pixels in the colour of the lit word. */
function limites(quadro: Buffer): number[] {
  const colunas: number[] = [];
  const linhas: number[] = [];
  for (let i = 0; i < quadro.length; i += 3) {
    if (!aceso(quadro, i)) continue;
    colunas.push((i / 3) % QUADRO.L);
    linhas.push(Math.floor(i / 3 / QUADRO.L));
  }
  return [Math.min(...colunas), Math.max(...colunas), Math.min(...linhas), Math.max(...linhas)];
}
