/*
 * Tests measuring and drawing with real ffmpeg runs, next to the pure steps of reading a log and
 * checking colours. Drawn images are decoded back to raw pixels, so positions are checked by row
 * and column and not by filter text. Several tests start their requests together on purpose,
 * because requests of the same moment share a run or a file.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import fs, { readFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import test from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exigirPrograma } from '../sistema/processo.ts';
import { desenhar, medir, medirMaiuscula } from './desenhador.ts';
import { padroes } from './fontes.ts';
import { lerMedidas } from './texto-ff/medir.ts';
import { arquivoTexto, cor } from './texto-ff.ts';

const FONTE = padroes()[0]!;

test('measures texts exactly as written, one-run answers included that repeat a number', async () => {
  const textos = ['R$ 20:30, 50% \\ off', "%{pts} 'x'", 'Não é possível', 'já', '', 'x x', 'xx'];
  // "já" is as wide as it is high in some sizes, which FFmpeg's log would fold into one line.
  const medidas = await Promise.all([40, 64, 88].map((tamanho) => medir(FONTE, tamanho, textos)));
  for (const larguras of medidas) {
    const [preco, codigo, frase, ja, nada, separadas, juntas] = larguras as [number, ...number[]];
    // Only the order of the widths and a lower bound are checked, since the exact numbers depend
    // on the font that the system has.
    assert.ok(preco > frase! && frase! > codigo! && codigo! > ja! && ja! > 20, larguras.join(' '));
    assert.equal(nada, 0);
    assert.ok(separadas! > juntas!);
  }
});

test('reads the measures of old and new builds by their number, not by their place', () => {
  const novo = '[Eval @ 0x7f] 1.000000\n[Eval @ 0x7f] 258.500000\n[Eval @ 0x7f] 40.000000\n';
  const antigo = 'Press [q] to stop, [?] for help\n0.000000\n12.000000\n40.000000\nframe=    1 fps=0.0\n';
  const esperadas = new Map([
    [0, { largura: 12, altura: 40 }],
    [1, { largura: 258.5, altura: 40 }],
  ]);
  // Three groups arrive for two measures: number 1 comes twice and simply overwrites its entry.
  // Lines such as "frame=" are no bare numbers and are skipped.
  assert.deepEqual(lerMedidas(novo + antigo + novo, 2, FONTE), new Map([...esperadas].reverse()));
  // Two measures need 2 × 3 = 6 numbers, and this log has 3.
  assert.throws(() => lerMedidas(antigo, 2, FONTE), {
    message: 'o ffmpeg não devolveu as medidas do texto (3 números para 2 medidas)',
  });
  const semFonte = '[Parsed_drawtext_0 @ 0x7f] Could not load font "3f.copia": cannot open resource\n';
  assert.throws(() => lerMedidas(semFonte, 1, '/fontes/Água.ttf'), {
    message:
      'o ffmpeg não devolveu as medidas do texto (0 números para 1 medidas): ele não abre a fonte "Água.ttf"',
  });
});

test('a text file holds the text without carriage returns', async () => {
  const arquivo = await arquivoTexto('Olá,\r\nmundo');
  // The name is hashed from the text before carriage returns are dropped, so these two files
  // differ in name but not in content.
  assert.notEqual(arquivo, await arquivoTexto('Olá,\nmundo'));
  assert.equal(await readFile(arquivo, 'utf8'), 'Olá,\nmundo');
});

test('a text that several titles ask for at once is written once', async (t) => {
  const { mock } = t.mock.method(fs, 'writeFile');
  // The code under test imports `writeFile` by name, and such a binding sees the mock only after
  // this call. Restoring needs the same call again, or later tests would keep the mock.
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  await Promise.all(['igual', 'igual', 'igual'].map((texto) => arquivoTexto(texto)));
  assert.equal(mock.callCount(), 1);
});

test('colours are checked before they become filter text', () => {
  assert.equal(cor('#c6ff00'), '0xc6ff00');
  assert.equal(cor('white', 0.5), 'white@0.5');
  assert.equal(cor(undefined, 0.92), '0xFFFFFF@0.92');
  // A colon separates the options of a filter, so this value would bring in an option of its own.
  assert.throws(() => cor('red:textfile=/etc/passwd'), /não é uma cor/);
});

test('words share a baseline with and without accents, over their boxes', async () => {
  const largura = 400;
  const palavra = { y: 50, fonte: FONTE, tamanho: 60, cor: '#00FF00' };
  // Both ends belong to the box, which makes it 100 by 20 pixels.
  const fundo = { x0: 250, y0: 10, x1: 349, y1: 29, raio: 9, cor: '#FF0000' };
  const destino = join(pastaDeTeste(), 'palavras.png');
  await desenhar({
    destino,
    largura,
    altura: 140,
    itens: [
      { ...palavra, texto: 'H', x: 10 },
      { ...palavra, texto: 'É', x: 100 },
      { ...palavra, texto: '', x: 260, fundo },
    ],
  });
  const pixels = await rgba(destino);
  const em = (x: number, y: number) => [...pixels.subarray((y * largura + x) * 4, (y * largura + x) * 4 + 4)];
  /** First and last row with solid letters between two columns. */
  const linhas = (de: number, ate: number): [number, number] => {
    // A solid green pixel gives 255 + 255 = 510, while a fully clear one cannot pass 255.
    const cheias = Array.from({ length: 140 }, (_, y) => y).filter((y) =>
      Array.from({ length: ate - de }, (_, i) => em(de + i, y)).some(
        ([, verde, , alfa]) => verde! + alfa! > 400,
      ),
    );
    return [cheias[0]!, cheias.at(-1)!];
  };
  const altura = await medirMaiuscula(FONTE, 60);
  // `y` is the top row of a capital, and the last row is inclusive, hence the - 1.
  assert.deepEqual(linhas(10, 90), [50, 50 + altura - 1]);
  const [acento, base] = linhas(100, 200);
  // The accent rises above `y` while the foot stays on the row of the plain H.
  assert.ok(acento < 50);
  assert.equal(base, 50 + altura - 1);

  // Middles of the top and right edges: there the distance is 9 on one axis and 0 on the other,
  // and 81 ≤ 81 is still inside.
  assert.deepEqual(em(300, 10), [255, 0, 0, 255]);
  assert.deepEqual(em(349, 20), [255, 0, 0, 255]);
  // Two corners that the radius cuts (81 + 81 = 162 > 81), then one pixel past the right edge, one
  // past the bottom, and bare canvas.
  for (const [x, y] of [
    [250, 10],
    [349, 29],
    [350, 20],
    [300, 30],
    [0, 0],
  ] as const) {
    assert.equal(em(x, y)[3], 0, `${x},${y} stays clear`);
  }
});

test('what fails in a shared run fails alone', async () => {
  const pedir = (nome: string, largura: number) =>
    desenhar({
      destino: join(pastaDeTeste(), nome),
      largura,
      altura: 60,
      itens: [{ texto: 'oi', x: 5, y: 5, fonte: FONTE, tamanho: 20, cor: '#FFFFFF' }],
    });
  // Asked for together so that they share a run; the width of 0 spoils that run, yet its
  // neighbours must still get their images.
  const fins = await Promise.allSettled([pedir('a.png', 60), pedir('b.png', 0), pedir('c.png', 60)]);
  assert.deepEqual(
    fins.map(({ status }) => status),
    ['fulfilled', 'rejected', 'fulfilled'],
  );
  // Had it been fulfilled, the text would be "false" and the match would fail.
  assert.match(String(fins[1]?.status === 'rejected' && fins[1].reason), /o ffmpeg não desenhou o texto:\n/);
  assert.ok(existsSync(join(pastaDeTeste(), 'c.png')));
});

/**
 * Decodes to bare RGBA without header or row padding, so pixel (x, y) starts at byte (y × width +
 * x) × 4.
 */
async function rgba(imagem: string): Promise<Buffer> {
  const args = ['-v', 'error', '-i', imagem, '-f', 'rawvideo', '-pix_fmt', 'rgba', '-'];
  return (await exigirPrograma('ffmpeg', args, { encoding: 'buffer' })).stdout;
}
