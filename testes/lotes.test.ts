// Films of many clips, which are drawn in batches: the same film as one graph gives, and no run left behind.

import assert from 'node:assert/strict';
import { link, mkdtemp, open, readdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { doModelo } from '../motor/lib/clipe/audio-cadeia.ts';
import type { LoteDeImagem } from '../motor/lib/filme/montagem.ts';
import { probe } from '../motor/lib/programas/ff.ts';
import { novoLixo } from '../motor/lib/sistema/lixo.ts';
import { EH_WIN } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { codificar } from '../motor/quobrin/renderizar/codificar.ts';
import { renderizar } from '../motor/quobrin.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { type Filme, filmar, preparar } from './filme.ts';
import { foto, midia, pastaDeTeste, som, video } from './midia.ts';

const QUADRO = { L: 96, A: 54 };
const novaPasta = (): Promise<string> => mkdtemp(join(pastaDeTeste(), 'lotes-'));
const vezes = <T>(length: number, fazer: (i: number) => T): T[] => Array.from({ length }, (_, i) => fazer(i));

/** One file under many names. */
async function copias(arquivo: string, quantas: number): Promise<string[]> {
  const pasta = await novaPasta();
  const nomes = vezes(quantas, (i) => join(pasta, `${i}.mp4`));
  await Promise.all(nomes.map((copia) => link(arquivo, copia)));
  return nomes;
}

/**
 * Walks over `a` alone. If `b` is shorter the result is NaN, which fails a `<=` check; if it is
 * longer the rest is ignored, so callers compare the lengths first.
 */
const maiorDiferenca = (a: ArrayLike<number>, b: ArrayLike<number>): number =>
  Array.from(a).reduce((maior, valor, i) => Math.max(maior, Math.abs(valor - b[i]!)), 0);

test('batches give the very film that one graph gives', { concurrency: 2 }, async (t) => {
  const caminho = await video({ largura: 64, altura: 64, segundos: 3 });
  // A transition takes all of its stream by way of 4:4:4, and a batch without one keeps sharper colours.
  const cinza = await midia('cinza.mp4', ['-i', caminho, '-vf', 'hue=s=0', '-c:a', 'copy']);
  const imagem = await foto();
  // A piece of the source from `entrada` on, shown at `inicio` for `dura` seconds: `peca(0.2, 2,
  // 0.4)` shows 2 to 2.4 from 0.2 to 0.6. `campos` comes last and can replace anything, even the
  // file.
  const peca = (inicio: number, entrada: number, dura: number, campos: object = {}) => ({
    caminho: cinza,
    inicio,
    entrada,
    saida: entrada + dura,
    ...campos,
  });
  const fade = { transicao: 'fade', transicaoDuracao: 0.2 };
  // In the talk, piece 13 fades into piece 14 for 0.06 s, so the pieces from 14 on start 0.06 s
  // earlier to overlap: 1.34 instead of 1.4.
  const casos = {
    'shuffled pieces between gaps, with transitions that reach into each other': {
      trilhas: [
        {
          clipes: [
            ...[peca(0.2, 2, 0.4, fade), peca(0.5, 1, 0.4, fade)],
            // Mostly hidden by the piece before: the next transition begins before its own picture does.
            peca(0.6, 0.5, 0.4, { transicao: 'fade', transicaoDuracao: 0.3 }),
            ...[peca(1, 0, 0.5), peca(1.8, 2.5, 0.3), peca(2.4, 1.5, 0.2, fade), peca(2.6, 0.2, 0.3)],
          ],
        },
        { tipo: 'texto', textos: [{ texto: 'fim', inicio: 2, fim: 3.2 }] },
      ],
    },
    'pieces of one input with moves of their own, under a see-through track with gaps': {
      trilhas: [
        {
          clipes: vezes(6, (i) =>
            peca(i * 0.4, i * 0.5, 0.4, { caminho, movimento: 'aproximar', fadeEntrada: 0.1 }),
          ),
        },
        {
          opacidade: 0.5,
          clipes: [
            ...[peca(0.2, 2, 0.2), peca(0.6, 1.5, 0.3, fade), peca(0.8, 1, 0.3, fade), peca(1, 0.5, 0.3)],
            ...[{ caminho: imagem, inicio: 1.5, congelar: 0.2 }, peca(2, 0, 0.2)],
          ],
        },
      ],
    },
    'a talk without its pauses, with a treated voice that fades over between two batches, and music below it':
      {
        audio: { ducking: true, duckingTrilha: 'fala' },
        trilhas: [
          {
            id: 'fala',
            clipes: vezes(24, (i) =>
              peca(i * 0.1 - (i > 13 ? 0.06 : 0), i * 0.12, 0.1, {
                audio: doModelo('voz'),
                fadeEntrada: 0.02,
                ...(i === 13 && { transicao: 'fade', transicaoDuracao: 0.06 }),
              }),
            ),
          },
          { tipo: 'audio', clipes: [{ caminho: await som(), saida: 1 }] },
        ],
      },
    'ten bits on a transparent ground': {
      extras: { pix: 'yuva444p10le', fundoTransparente: true },
      trilhas: [
        { opacidade: 0.5, clipes: vezes(5, (i) => peca(0.1 + i * 0.3, 2 - i * 0.5, 0.2, { caminho })) },
      ],
    },
  };
  await Promise.all(
    Object.entries(casos).map(([nome, caso]) =>
      t.test(nome, async () => {
        // The limits decide between one graph and batches, so the same tracks can be drawn both
        // ways: 99 keeps these films whole, 3 and 6 split them.
        const filmarCom = (grafo: number, lotes: number) =>
          filmar({ trilhas: caso.trilhas, ...('audio' in caso && { audio: caso.audio }) }, QUADRO, {
            ...('extras' in caso && caso.extras),
            limites: { grafo, lotes },
          });
        const [inteiro, emLotes] = [await filmarCom(99, 99), await filmarCom(3, 6)];
        // Without this check and the next the comparison would prove nothing if both runs took the
        // same way.
        assert.deepEqual([inteiro.canos.length, inteiro.lotesDeSom.length], [0, 0]);
        assert.ok(emLotes.canos.flat().length > 2 && emLotes.lotesDeSom.length > 1);
        assert.deepEqual([emLotes.quadros, emLotes.som.length], [inteiro.quadros, inteiro.som.length]);
        const bytes = QUADRO.L * QUADRO.A * 3;
        const quadro = ({ pontos }: Filme, n: number): Buffer => pontos.subarray(n * bytes, (n + 1) * bytes);
        // Collecting the numbers of the frames that differ tells where a batch goes wrong, which
        // one yes or no for the film would not.
        const outros = vezes(inteiro.quadros, (n) => n).filter(
          (n) => !quadro(emLotes, n).equals(quadro(inteiro, n)),
        );
        assert.deepEqual(outros, [], 'frames that differ');
        assert.ok(maiorDiferenca(emLotes.som, inteiro.som) <= 1, 'the sound differs');
      }),
    ),
  );
});

test('sixty pieces of sixty files under captions: every flash and beep is within a frame of its place', async () => {
  // White for 0.19 s and a tone of 1000 Hz for 0.1 s, both from the first moment, mark where a
  // piece begins in picture and sound.
  const claquete = await midia('claquete.mp4', [
    ...['-f', 'lavfi', '-i', "color=black:s=96x54:r=30:d=1,drawbox=t=fill:c=white:enable='lt(t,0.19)'"],
    ...['-f', 'lavfi', '-i', "aevalsrc='0.5*sin(2000*PI*t)*lt(t,0.1)':s=48000:d=1", '-pix_fmt', 'yuv420p'],
  ]);
  // Pieces start 0.47 s apart. Every fourth lasts 0.1 s longer and dissolves over that time into
  // the next, which therefore keeps its place; the last one has nothing to dissolve into. The film
  // is 60 × 0.47 = 28.2 s, or 846 frames.
  const clipes = (await copias(claquete, 60)).map((caminho, i) => ({
    caminho,
    inicio: i * 0.47,
    saida: 0.47,
    ...(i % 4 === 3 && i < 59 && { saida: 0.57, transicao: 'fade', transicaoDuracao: 0.1 }),
  }));
  const textos = vezes(4, (i) => ({ texto: `frase ${i}`, inicio: i * 7, fim: i * 7 + 7 }));
  const filme = await filmar({ trilhas: [{ clipes }, { tipo: 'texto', textos }] }, QUADRO);
  assert.equal(filme.quadros, 846);

  // A start is a true value whose neighbour before is not; at index 0 there is no neighbour, so a
  // signal that is on from the beginning counts too.
  const inicios = (sinais: boolean[], taxa: number): number[] =>
    sinais.flatMap((ha, n) => (ha && !sinais[n - 1] ? [n / taxa] : []));
  const claroes = inicios(
    vezes(846, (n) => filme.pixel(n, 0.02, 0.02)[0]! > 40),
    30,
  );
  // One millisecond is 48 samples and one full wave of the 1000 Hz tone, so a crest falls into
  // each millisecond of a beep and the beep is not counted twice.
  const soa = (ms: number): boolean =>
    filme.som.subarray(ms * 48, ms * 48 + 48).some((valor) => valor > 4000);
  const bipes = inicios(vezes(28_200, soa), 1000);
  // A dissolve's first frame still shows nothing of the new picture.
  const noLugar = claroes.map((t, i) => (i && i % 4 === 0 ? t - 1 / 30 : t));
  const lugares = clipes.map(({ inicio }) => inicio);
  for (const achados of [noLugar, bipes]) {
    assert.equal(achados.length, 60);
    assert.ok(maiorDiferenca(achados, lugares) <= 1 / 30, `${maiorDiferenca(achados, lugares)} s away`);
  }
});

test('an upper track may have over a hundred gaps', async () => {
  const caminho = await video({ imagem: 'color=c=white', largura: 96, altura: 54, segundos: 13, tom: 0 });
  // Each piece lasts 0.1 s and they start 0.2 s apart: three white frames, then three empty ones.
  // The clip on the lower track at 24 s adds the last three and leaves the gaps open at all 120
  // places.
  const clipes = vezes(120, (i) => ({ caminho, inicio: i / 5, entrada: i / 10, saida: (i + 1) / 10 }));
  const trilhas = [{ clipes: [{ caminho, inicio: 24, saida: 0.1 }] }, { clipes }];
  const filme = await filmar({ trilhas }, QUADRO, { limites: { grafo: 16, lotes: 180 } });
  const claros = vezes(filme.quadros, (n) => Number(filme.pixel(n)[0]! > 128));
  assert.equal(claros.join(''), `${'111000'.repeat(120)}111`);
});

test('no run of a film of three hundred clips reads more than a few of them', async () => {
  const caminho = await video({ largura: 64, altura: 64, segundos: 31 });
  const trilha = (quantos: number, campos: (i: number) => object) => ({
    clipes: vezes(quantos, (i) => ({ caminho, inicio: i * 0.1, ...campos(i) })),
  });
  // The source is read from its end to its start, so no piece goes on where the last one stopped;
  // those of `emOrdem` join up without a gap.
  const embaralhada = (i: number) => ({ entrada: (299 - i) / 10, saida: (300 - i) / 10 });
  const emOrdem = (i: number) => ({ entrada: i / 10, saida: (i + 1) / 10 });
  // Drops the last 0.02 s of each tenth and closes up the film, so piece 10 reads 1 to 1.08 and
  // starts at 0.8.
  const semPausas = (i: number) => ({ inicio: i * 0.08, entrada: i / 10, saida: i / 10 + 0.08 });
  const [pequeno, grande] = [QUADRO, { L: 3840, A: 2160 }];
  // Three hundred shuffled pieces in 75 batches are four to a batch on average. Sixteen small ones
  // still fit one graph with 16 inputs, while sixteen at 3840 × 2160 make 16 batches.
  const casos: [nome: string, trilhas: object[], quadro: typeof QUADRO, esperado: number[]][] = [
    // Batches of the picture, batches of the sound, and the most inputs of any run.
    ['shuffled', [trilha(300, embaralhada)], pequeno, [75, 19, 20]],
    ['in order', [trilha(300, emOrdem)], pequeno, [0, 0, 1]],
    [
      'framed alike',
      [trilha(300, (i) => ({ ...emOrdem(i), chaves: [{ t: 0, escala: 2 }] }))],
      pequeno,
      [0, 0, 1],
    ],
    ['without its pauses', [trilha(300, semPausas)], pequeno, [0, 3, 4]],
    ['each with a fade', [trilha(300, (i) => ({ ...emOrdem(i), fadeEntrada: 0.05 }))], pequeno, [75, 0, 2]],
    ['hidden', [trilha(1, emOrdem), { ...trilha(300, embaralhada), oculta: true }], pequeno, [0, 0, 1]],
    ['few', [trilha(16, embaralhada)], pequeno, [0, 0, 16]],
    ['few, but large', [trilha(16, embaralhada)], grande, [16, 0, 17]],
  ];
  for (const [nome, trilhas, quadro, esperado] of casos) {
    const { entradas, canos, lotesDeSom } = await preparar({ trilhas }, quadro);
    const lidas = [{ entradas }, ...canos.flat(), ...lotesDeSom].map(
      (corrida) => corrida.entradas.filter((arg) => arg === '-i').length,
    );
    assert.deepEqual([canos.flat().length, lotesDeSom.length, Math.max(...lidas)], esperado, nome);
  }
});

/** A square film of eighteen pieces that share no input, and these tracks beside them. */
async function deDezoito(...trilhas: object[]): Promise<object> {
  // Eighteen is more than the sixteen that still go into one graph above. All begin at the start
  // of the same file, so no piece goes on from the one before. Together they last 18 × 0.1 = 1.8
  // s, the 54 frames counted below.
  const caminho = await video({ largura: 64, altura: 64, segundos: 3 });
  const clipes = vezes(18, (i) => ({ caminho, inicio: i / 10, saida: 0.1 }));
  return { formato: '1:1', codec: 'h264', encaixe: 'cortar', trilhas: [{ clipes }, ...trilhas] };
}

test('a whole render in batches has all its frames, a measured loudness, and leaves no file', async () => {
  const [saida, linhas] = [join(await novaPasta(), 'filme.mp4'), [] as string[]];
  const projeto = await deDezoito();
  const antes = await readdir(tmpdir());
  await renderizar(projeto, { saida, normalizar: -14, aviso: (linha) => linhas.push(linha) });
  // Packets of the picture are counted in the file itself, so a batch that was cut short would
  // show even if the header gave the right length.
  const pergunta = {
    campos: 'stream=nb_read_packets',
    faixas: 'v',
    contar: 'packets',
    como: 'valores',
  } as const;
  assert.equal(Number.parseInt(await probe(saida, pergunta), 10), 54);
  assert.match(linhas.join('\n'), /conferido no arquivo final: -1[34]\.\d LUFS/);
  assert.deepEqual(await readdir(tmpdir()), antes);
});

test('batches of sound that would not fit on the disk are refused before any is written', async () => {
  const caminho = await som();
  // The second clip begins at a thousand million seconds, which makes the sound to be written far
  // larger than the free space.
  const projeto = await deDezoito({ tipo: 'audio', clipes: [{ caminho }, { caminho, inicio: 1e9 }] });
  await assert.rejects(
    renderizar(projeto, { saida: join(await novaPasta(), 'filme.mp4'), aviso: () => {} }),
    {
      message: /^não há espaço em disco para exportar: .* Libere espaço para os arquivos temporários\./,
    },
  );
});

/** Ten frames of 16×16. */
const lote = (campos: Partial<LoteDeImagem> = {}): LoteDeImagem => ({
  entradas: [],
  partes: ['color=s=16x16,trim=end_frame=10[v]'],
  rotulo: 'v',
  pix: 'yuv420p',
  bytes: 3840,
  ...campos,
});

async function codificarLotes(lotes: LoteDeImagem[], pasta: string, signal?: AbortSignal): Promise<string> {
  const lixo = novoLixo();
  // The main run reads raw frames from `pipe:3`. Raw data carries no header, so size and pixel
  // format have to agree with what `lote` draws.
  const filme = {
    entradas: ['-f', 'rawvideo', '-pixel_format', 'yuv420p', '-video_size', '16x16', '-i', 'pipe:3'],
    canos: [lotes],
    partes: ['[0:v]null[v]'],
    rotuloVideo: 'v',
    rotuloAudio: null,
    audio: [],
    video: ['-c:v', 'mpeg4'],
    duracao: 9,
    saida: join(pasta, 'filme.mp4'),
  };
  return codificar(filme, { lixo, contexto: '', signal }).finally(lixo.esvaziar);
}

test('a batch that fails or comes short fails the film, with its own cause', async () => {
  // The second case draws 9 frames instead of 10: 9 × 384 = 3456 bytes where `bytes` promises
  // 3840. Its FFmpeg run meets no error of its own, so the count has to reveal it.
  const casos: [LoteDeImagem, RegExp][] = [
    [lote({ entradas: ['-i', '/sumiu.mp4'] }), /^ffmpeg falhou \(saída \d+\)\..*No such file/s],
    [lote({ partes: ['color=s=16x16,trim=end_frame=9[v]'] }), /^ffmpeg falhou \(trecho incompleto\)\./],
  ];
  for (const [ruim, message] of casos) {
    const pasta = await novaPasta();
    await assert.rejects(codificarLotes([lote(), ruim, lote()], pasta), { message });
    assert.deepEqual(await readdir(pasta), []);
  }
});

test('a cancel ends the batches with the main run', async (t) => {
  if (EH_WIN) return t.skip('Windows has no mkfifo');
  const [pasta, fila] = [await novaPasta(), join(await novaPasta(), 'fila')];
  await exigirPrograma('mkfifo', [fila]);
  const cancelamento = new AbortController();
  // Nothing is written to the named pipe before the cancel, so the batch that reads it cannot
  // finish on its own.
  const filme = codificarLotes([lote(), lote({ entradas: ['-i', fila] })], pasta, cancelamento.signal);
  // Opening a named pipe for writing waits for a reader, so this returns only once the batch's
  // FFmpeg is running.
  const escrita = await esperar('the batch to open its file', open(fila, 'w'), PRAZO_LONGO);
  cancelamento.abort(new Error('cancelada'));
  await assert.rejects(filme, { message: 'cancelada' });
  // With no reader left, a write ends in EPIPE; that shows the batch's process is gone, not just
  // the main one.
  await assert.rejects(writeFile(escrita, 'x'), { code: 'EPIPE' });
  await escrita.close();
  assert.deepEqual(await readdir(pasta), []);
});
