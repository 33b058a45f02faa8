// What the montage makes of a project, judged by the film's frames and its sound.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dividirClipeEm, pedacosDoClipe } from '../comum/clipes.ts';
import { type Clipe, normalizarClipe } from '../comum/projeto.ts';
import { exec } from '../motor/lib/programas/ff.ts';
import { apararClipe } from '../painel/timeline/arrastos/aparo.ts';
import { type Filme, filmar, preparar, tom } from './filme.ts';
import { midia, video } from './midia.ts';

const FPS = 30;
const QUADRO = { L: 160, A: 90 };

/** Black and silent, with a white flash and a beep at every moment `quando`, and green at every one `fora`. */
const claquetes = (quando: string, segundos: number, fora = '0'): Promise<string> =>
  midia('claquetes.mp4', [
    ...['-f', 'lavfi', '-i'],
    `color=black:s=90x160:r=${FPS}:d=${segundos},drawbox=t=fill:c=white:enable='${quando}',` +
      `drawbox=t=fill:c=lime:enable='${fora}'`,
    ...['-f', 'lavfi', '-i', `aevalsrc='0.5*sin(2000*PI*t)*${quando}':s=48000:d=${segundos}`],
    ...['-pix_fmt', 'yuv420p', '-preset', 'ultrafast'],
  ]);

/** Seconds at which something begins that is looked for `taxa` times a second. */
function inicios(vezes: number, taxa: number, ha: (n: number) => boolean): number[] {
  const achados = Array.from({ length: vezes }, (_, n) => ha(n));
  return achados.flatMap((sim, n) => (sim && !achados[n - 1] ? [n / taxa] : []));
}

const claroes = ({ quadros, pixel }: Filme): number[] =>
  inicios(quadros, FPS, (n) => (pixel(n)[0] ?? 0) > 128);
const bipes = ({ som }: Filme): number[] =>
  inicios(som.length / 48, 1000, (ms) => som.subarray(ms * 48, ms * 48 + 48).some((valor) => valor > 4000));

/** Every flash and every beep stand where the timeline has them, within a frame. */
function conferir(filme: Filme, momentos: readonly number[]): void {
  for (const [nome, achados] of Object.entries({ claroes: claroes(filme), bipes: bipes(filme) })) {
    assert.equal(achados.length, momentos.length, nome);
    const longe = Math.max(...achados.map((achado, i) => Math.abs(achado - momentos[i]!)));
    assert.ok(longe <= 1 / FPS, `${nome}: ${(longe * 1000).toFixed(0)} ms away`);
  }
}

test('after sixty cuts of one file, flash and beep still fall together', { concurrency: 2 }, async (t) => {
  const caminho = await claquetes('lt(mod(t+0.001,0.6),0.1)', 37, 'gt(mod(t+0.001,0.6),0.471)');
  const pecas = Array.from({ length: 60 }, (_, i) => {
    const entrada = i * 0.6;
    return { caminho, inicio: i * 0.47, entrada, saida: entrada + 0.47 };
  });
  const casos = [
    { encaixe: 'cortar', campos: {} },
    { encaixe: 'barras', campos: {} },
    { encaixe: 'desfoque', campos: {} },
    // A move runs by the clock of each clip: none shares its filters with another.
    { encaixe: 'desfoque', campos: { movimento: 'aproximar' } },
  ];
  await Promise.all(
    casos.map(({ encaixe, campos }) =>
      t.test(`${encaixe} ${JSON.stringify(campos)}`, async () => {
        const clipes = pecas.map((peca) => ({ ...peca, ...campos }));
        const filme = await filmar({ encaixe, trilhas: [{ clipes }] }, QUADRO);
        assert.equal(filme.quadros, 846);
        const verdes = inicios(filme.quadros, FPS, (n) => {
          const [r = 0, g = 0] = filme.pixel(n);
          return g > r + 100;
        });
        assert.deepEqual(verdes, [], 'frames of what was cut away');
        conferir(
          filme,
          pecas.map(({ inicio }) => inicio),
        );
      }),
    ),
  );
});

test('a transition longer or shorter than the overlap moves nothing', async () => {
  const caminho = await claquetes('gte(t,0.999)*lt(t,1.1)', 2);
  const fade = { caminho, transicao: 'fade', transicaoDuracao: 0.4 };
  const clipes = [
    { ...fade, inicio: 0 },
    // 0.2 s too little, then 0.2 s too much.
    { ...fade, inicio: 1.8 },
    { ...fade, inicio: 3.2 },
  ];
  const filme = await filmar({ encaixe: 'barras', trilhas: [{ clipes }] }, QUADRO);
  assert.equal(filme.quadros, 156);
  conferir(filme, [1, 2.8, 4.2]);
});

test('a cut before two transitions loses no frame', async () => {
  const caminho = await claquetes('gte(t,0.499)*lt(t,0.6)', 1);
  const fade = { caminho, transicao: 'fade', transicaoDuracao: 0.2 };
  const clipes = [{ caminho }, { ...fade, inicio: 1 }, { ...fade, inicio: 1.8 }, { caminho, inicio: 2.6 }];
  const filme = await filmar({ encaixe: 'barras', trilhas: [{ clipes }] }, QUADRO);
  assert.equal(filme.quadros, 108);
  assert.deepEqual(claroes(filme), [0.5, 1.5, 2.3, 3.1]);
});

const cor = (nome: string, tom = 0): Promise<string> =>
  video({ imagem: `color=c=${nome}`, largura: 160, altura: 90, segundos: 2, tom });
const musica = (): Promise<string> => midia('musica.wav', ['-f', 'lavfi', '-i', 'sine=f=300:d=20']);

const CORES = {
  vermelho: [255, 0, 0],
  rosa: [255, 128, 128],
  roxo: [128, 0, 128],
  azul: [0, 0, 255],
  verde: [0, 128, 0],
  amarelo: [255, 255, 0],
  branco: [255, 255, 255],
  cinza: [128, 128, 128],
  preto: [0, 0, 0],
};

function corEm({ pixel }: Filme, t: number, x: number, y: number): string {
  const rgb = pixel(Math.round(t * FPS), x, y);
  const longe = (cor: readonly number[]): number => Math.hypot(...cor.map((canal, i) => canal - rgb[i]!));
  return Object.entries(CORES).sort(([, a], [, b]) => longe(a) - longe(b))[0]![0];
}

test('a zoom shows the same frames whole, divided, without its pauses and trimmed', async () => {
  const caminho = await video({ segundos: 3, largura: 160, altura: 90, tom: 0 });
  const chaves = [
    { t: 0, escala: 1 },
    { t: 3, escala: 1.8, x: 0.1, rotacao: 12, opacidade: 0.4 },
  ];
  const inteiro = () => normalizarClipe({ caminho, saida: 3, chaves });
  const quadros = async (clipes: readonly Clipe[]) =>
    (await filmar({ trilhas: [{ clipes }] }, QUADRO)).pontos;

  const dividido = inteiro();
  const segundo = dividirClipeEm(dividido, 1.3);
  const trechos = [
    { inicio: 0, fim: 1 },
    { inicio: 2, fim: 3 },
  ];
  const semInicio = { ...inteiro(), ...apararClipe(inteiro(), 'esq', 1) };
  const casos: [nome: string, clipes: Clipe[], de: number, ate: number, noInteiro: number][] = [
    ['divided', [dividido, segundo], 0, 90, 0],
    ['without a pause', pedacosDoClipe(inteiro(), trechos), 30, 60, 60],
    ['trimmed', [{ ...semInicio, ...apararClipe(semInicio, 'dir', -0.5) }], 30, 75, 30],
  ];
  const esperados = await quadros([inteiro()]);
  const tamanho = QUADRO.L * QUADRO.A * 3;
  for (const [nome, clipes, de, ate, noInteiro] of casos) {
    const lidos = await quadros(clipes);
    assert.equal(lidos.length, ate * tamanho, nome);
    for (let n = de; n < ate; n++) {
      const [aqui, la] = [n * tamanho, (n - de + noInteiro) * tamanho];
      const iguais = !lidos.compare(esperados, la, la + tamanho, aqui, aqui + tamanho);
      assert.ok(iguais, `${nome}: frame ${n}`);
    }
  }
});

test('tracks, texts, watermark and mix stand where the timeline has them', async () => {
  const palavras = [{ texto: 'MMMM', de: 0.5, ate: 1 }];
  const projeto = {
    trilhas: [
      {
        id: 'fala',
        clipes: [
          { caminho: await cor('red', 1000), inicio: 0, transicao: 'fade' },
          { caminho: await cor('blue', 1000), inicio: 2 },
          { caminho: await cor('green'), inicio: 4.5 },
        ],
      },
      {
        opacidade: 0.5,
        clipes: [
          { caminho: await cor('white'), inicio: 1, saida: 0.3 },
          { caminho: await cor('white'), inicio: 4, saida: 0.3 },
        ],
      },
      // Were this track shown, it would cover the first two seconds.
      { oculta: true, clipes: [{ caminho: await cor('yellow'), inicio: 0 }] },
      { mudo: true, tipo: 'audio', clipes: [{ caminho: await cor('red', 2000), inicio: 0 }] },
      { tipo: 'audio', clipes: [{ caminho: await musica(), inicio: 0 }] },
      {
        tipo: 'texto',
        textos: [
          { texto: 'MMMM', inicio: 5, fim: 6, posicao: 'centro', tamanho: 2.5, animacao: 'nenhuma' },
          // Longer than all pictures.
          { inicio: 6, fim: 7, animacao: 'karaoke', corAtiva: '#FFFF00', tamanho: 2.5, palavras },
        ],
      },
    ],
    audio: { ducking: true, duckingTrilha: 'fala' },
    marca: {
      arquivo: await midia('marca.png', ['-f', 'lavfi', '-i', 'color=yellow:s=64x64', '-frames:v', '1']),
      posicao: 'superior-direita',
      tamanho: 0.1,
      opacidade: 1,
      margem: 0,
    },
  };
  const filme = await filmar(projeto, QUADRO);
  assert.equal(filme.quadros, 210);
  const esperadas = {
    vermelho: [0, 0.97, 1.3],
    // The upper track at half its opacity.
    rosa: [1, 1.27],
    cinza: [4, 4.27],
    roxo: [1.8],
    azul: [2, 3.97],
    preto: [4.3, 4.47, 6.5],
    verde: [4.5, 6.47],
  };
  for (const [nome, momentos] of Object.entries(esperadas)) {
    for (const t of momentos) assert.equal(corEm(filme, t, 0.1, 0.9), nome, `at ${t} s`);
  }
  assert.deepEqual(
    [0, 6.97].map((t) => corEm(filme, t, 0.97, 0.05)),
    ['amarelo', 'amarelo'],
  );
  const noTexto = (t: number, nome: string): boolean =>
    Array.from({ length: 160 }, (_, x) => corEm(filme, t, x / 160, 0.5)).includes(nome);
  assert.deepEqual(
    [4.97, 5, 5.6, 6, 6.47].map((t) => noTexto(t, 'branco')),
    [false, true, true, true, true],
  );
  assert.deepEqual(
    [6.47, 6.5, 6.97].map((t) => noTexto(t, 'amarelo')),
    [false, true, true],
  );

  const ouvido = (hertz: number, t: number): number => Number(tom(filme, hertz, t).toFixed(2));
  assert.deepEqual(
    [1, 3.9, 4.1, 6.9].map((t) => ouvido(1000, t)),
    [0.09, 0.09, 0, 0],
    'the voice',
  );
  assert.deepEqual(
    [1, 3.9, 4.9, 6.9].map((t) => ouvido(300, t)),
    [0.02, 0.02, 0.09, 0.09],
    'the music, which gives way to the voice and goes on after it',
  );
  assert.equal(ouvido(2000, 1), 0, 'a muted track');
});

test('a clip fades into what lies below it, and is as see-through as it says itself', async () => {
  const [baixo, cima, claro] = [await cor('red'), await cor('blue'), await cor('white')];
  // Its holes are black, where anybody could see them.
  const furos = await midia('furos.png', [
    ...['-f', 'lavfi', '-i', 'color=black@0:s=160x90,format=rgba', '-frames:v', '1'],
  ]);
  const clipes = [{ caminho: baixo, fadeEntrada: 0.4 }];
  const sobre = (campos: object, ...outros: object[]) => [
    { clipes },
    { clipes: [{ caminho: cima, ...campos }, ...outros] },
  ];
  const meio = { caminho: cima, saida: 1 };
  const casos: [nome: string, trilhas: object[], cores: Record<number, string>][] = [
    ['the lowest track', [{ clipes }], { 0: 'preto', 0.5: 'vermelho' }],
    ['a whole track', sobre({ inicio: 0, fadeEntrada: 1 }), { 0.5: 'roxo', 1.5: 'azul' }],
    [
      'the end of a short clip',
      sobre({ inicio: 0.5, saida: 1, fadeSaida: 0.5 }),
      { 0.6: 'azul', 1.27: 'roxo' },
    ],
    [
      'a fainter clip before another',
      sobre({ saida: 1, opacidade: 0.5 }, { ...meio, inicio: 1 }),
      { 0.7: 'roxo', 1.5: 'azul' },
    ],
    [
      'a see-through picture that passes into another',
      sobre(
        { caminho: furos, congelar: 1, transicao: 'fade', transicaoDuracao: 0.4 },
        { caminho: claro, inicio: 0.6 },
      ),
      { 0.5: 'vermelho', 0.77: 'rosa', 1.2: 'branco' },
    ],
    [
      'a hidden clip before another',
      [
        {
          clipes: [
            { ...meio, opacidade: 0 },
            { ...meio, inicio: 1 },
          ],
        },
      ],
      { 0.5: 'preto', 1.5: 'azul' },
    ],
  ];
  for (const [nome, trilhas, cores] of casos) {
    const filme = await filmar({ encaixe: 'cortar', trilhas }, QUADRO);
    const vistas = Object.keys(cores).map((t) => [t, corEm(filme, Number(t), 0.5, 0.5)]);
    assert.deepEqual(Object.fromEntries(vistas), cores, nome);
  }
});

test('a title stays while captions come and go below it, and none vanishes between two that touch', async () => {
  const legenda = (inicio: number) => ({
    inicio,
    fim: inicio + 0.5,
    posicao: 'baixo',
    animacao: 'adesivo',
    tamanho: 1.5,
    palavras: [
      { texto: 'MM', de: 0, ate: 0.2 },
      { texto: 'MM', de: 0.2, ate: 0.5 },
    ],
  });
  const titulo = { texto: 'MMMM', inicio: 0.5, fim: 6, posicao: 'topo', animacao: 'nenhuma' };
  // Each fades in by itself. The second begins a frame late.
  const seguidas = [1, 1.53, 2].map((inicio) => ({
    ...titulo,
    inicio,
    fim: inicio + 0.5,
    posicao: 'centro',
  }));
  const textos = [
    titulo,
    ...[1, 1.5, 2, 2.5, 4, 4.5, 5, 5.5].map(legenda),
    ...seguidas.map((cartela) => ({ ...cartela, animacao: 'surgir' })),
  ];
  const partes: number[] = [];
  const filme = await filmar(
    { trilhas: [{ tipo: 'texto', textos }, { clipes: [{ caminho: await cor('blue') }] }] },
    QUADRO,
    { aoDesenhar: async (parte) => void partes.push(parte) },
  );
  // Twelve cards, and three films of them.
  assert.equal(partes.length, 15);
  assert.deepEqual([partes.toSorted((a, b) => a - b), partes.at(-1)], [partes, 1]);
  const haTexto = (quadro: number, y: number): boolean =>
    Array.from({ length: 160 }, (_, x) => filme.pixel(quadro, x / 160, y)).some(
      ([r = 0, g = 0]) => r > 150 && g > 150,
    );
  const aparece = (y: number): number[] => inicios(filme.quadros, FPS, (n) => haTexto(n, y));
  const some = (y: number): number[] => inicios(filme.quadros, FPS, (n) => !haTexto(n, y));
  assert.deepEqual([aparece(0.18), aparece(0.62)], [[0.5], [1, 4]]);
  assert.deepEqual(some(0.62), [0, 3]);
  assert.equal(aparece(0.5).length, 1);
});

test('mute, hide and solo decide which tracks are heard', async () => {
  const clipes = [{ caminho: await cor('red', 1000), inicio: 0 }];
  const trilhas = [
    { id: 'imagem', clipes },
    { id: 'som', tipo: 'audio', clipes },
    { id: 'musica', tipo: 'audio', clipes },
  ];
  const casos: [campos: Record<string, object>, ouvidas: string][] = [
    [{}, 'imagem som musica'],
    [{ imagem: { mudo: true } }, 'som musica'],
    [{ imagem: { oculta: true }, som: { oculta: true } }, 'musica'],
    [{ imagem: { opacidade: 0 }, musica: { volume: 0.5 } }, 'imagem som musica'],
    [{ som: { solo: true }, musica: { solo: true } }, 'som musica'],
    // A hidden track silences the others all the same.
    [{ som: { solo: true, oculta: true } }, ''],
  ];
  for (const [campos, ouvidas] of casos) {
    const pedido = { trilhas: trilhas.map((trilha) => ({ ...trilha, ...campos[trilha.id] })) };
    const { partes, iAudio } = await preparar(pedido, QUADRO);
    const lidas = partes.slice(iAudio).flatMap((parte) => [...parte.matchAll(/\[(\d):a\]/g)]);
    const nomes = lidas.map(([, entrada]) => trilhas[Number(entrada)]?.id).join(' ');
    assert.equal(nomes, ouvidas, JSON.stringify(campos));
  }
  await assert.rejects(
    preparar(
      {
        trilhas: trilhas.map((trilha) => ({ ...trilha, mudo: trilha.id === 'som' })),
        audio: { ducking: true, duckingTrilha: 'som' },
      },
      QUADRO,
    ),
    { message: 'a trilha de ducking "som" não existe neste projeto — trilhas com som: imagem · musica' },
  );
});

test('a film in ten bits keeps them below texts, tracks and a watermark', async () => {
  // Its brightness grows by one step from pixel to pixel.
  const fino = await midia('fino.mkv', [
    ...[
      '-f',
      'lavfi',
      '-i',
      `color=s=160x90:r=${FPS}:d=0.2,format=yuv422p10le,geq=lum='600+X':cb=512:cr=512`,
    ],
    ...['-c:v', 'ffv1'],
  ]);
  const projeto = {
    trilhas: [
      { clipes: [{ caminho: fino }] },
      { opacidade: 0.5, clipes: [{ caminho: fino }] },
      { tipo: 'texto', textos: [{ texto: 'M', fim: 0.3 }] },
    ],
    marca: {
      arquivo: await midia('marca.png', ['-f', 'lavfi', '-i', 'color=yellow:s=64x64', '-frames:v', '1']),
    },
  };
  const { entradas, partes } = await preparar(projeto, QUADRO, { pix: 'yuv422p10le', semAudio: true });
  const grafo = ['-filter_complex', partes.join(';'), '-map', '[saidaV]'];
  const pontos = await exec(['-v', 'error', ...entradas, ...grafo, '-frames:v', '1', '-f', 'rawvideo', '-'], {
    encoding: 'buffer',
  });
  const linha = Array.from({ length: 8 }, (_, x) => pontos.readUInt16LE((80 * QUADRO.L + x) * 2));
  assert.deepEqual(linha, [600, 601, 602, 603, 604, 605, 606, 607]);
});
