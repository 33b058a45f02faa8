/*
 * Checks covers from the reading of options to the finished PNG, with real ffmpeg runs on small
 * synthetic pictures and videos. The tests of `validar`, `dispor` and `motivoDoDescarte` compare
 * plain values, while others draw covers or take frames and read the pixels back through `pontos`.
 * Many expected numbers follow from the fractions in `dispor` and `candidatos` and from the limits
 * in `motivoDoDescarte`, so a change to those constants must be carried over here.
 */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { sondar } from '../programas/capacidades.ts';
import { exec } from '../programas/ff.ts';
import { dispor } from './capa/cadeia.ts';
import { candidatos, motivoDoDescarte } from './capa/candidatos.ts';
import { criar, montar, type OpcoesDeCapa, validar } from './capa.ts';

/**
 * At 13 characters a line it breaks into "um título", "comprido", "demais para", "uma capa" and
 * "vertical": five lines, where three hold about 39 characters.
 */
const LONGO = 'um título comprido demais para uma capa vertical';

const preto = () => midia('preto.png', ['-f', 'lavfi', '-i', 'color=black:s=32x32', '-frames:v', '1']);

/**
 * ffmpeg writes bare pixels to stdout, 3 bytes each in `rgb24` and 1 in `gray`, row after row
 * without a header. Without the `buffer` encoding they would be decoded as text and damaged.
 */
function pontos(imagem: string, filtros: string, formato = 'rgb24'): Promise<Buffer> {
  const args = ['-v', 'error', '-i', imagem, '-vf', filtros, '-pix_fmt', formato, '-f', 'rawvideo', '-'];
  return exec(args, { encoding: 'buffer' });
}

test('wrong options are refused by name', () => {
  // `constructor` is a name that every plain object inherits, so a careless table lookup would
  // find it. The highlight colour starts with a valid hex, which shows that the whole text has to
  // match.
  const casos: [OpcoesDeCapa, RegExp][] = [
    [
      { formato: 'tiktok' },
      /formato de capa "tiktok" não existe — as opções são youtube, short, quadrado, feed, podcast\. Nada/,
    ],
    [{ estilo: 'constructor' }, /estilo de capa "constructor" não existe/],
    [{ posicao: 'meio' }, /posição do título "meio" não existe/],
    [{ cor: '#fff' }, /cor "#fff" não é cor em hex/],
    [{ corDestaque: '#c6ff00,movie=x' }, /corDestaque ".*" não é cor em hex/],
    [{ fonte: 'Nenhuma' }, /a fonte "Nenhuma" não está instalada/],
    [{ quantas: 0 }, /quantas="0" inválido/],
    [{ quantas: 7 }, /quantas="7" inválido/],
    [{ quantas: 2.5 }, /quantas="2.5" inválido/],
    [{ titulo: 5 }, /o título precisa ser texto\.$/],
    [
      { titulo: LONGO, formato: 'short' },
      /tem 5 linhas neste formato \(13 caracteres por linha\).* cerca de 39 /,
    ],
  ];
  for (const [opcoes, mensagem] of casos) assert.throws(() => validar(opcoes, { quantas: true }), mensagem);
  validar({ formato: '', cor: '#c6ff00', quantas: '3' }, { quantas: true });
  // Without the `quantas` flag the count is not looked at, so 7 passes here though it is refused
  // above. The `limpo` style also takes the title that was too long.
  validar({ titulo: LONGO, formato: 'short', estilo: 'limpo', quantas: 7 });
  // The contrast is written into an ffmpeg filter string, where a comma starts another filter;
  // text that is no number gives way to 1.06.
  assert.equal(validar({ contraste: '1,movie=x' }).contraste, 1.06);
});

test('emoji leave the title before its lines are counted', () => {
  // The cedilla and the tilde are separate combining characters and must stay with their letters,
  // while the joiner and the variation selector leave with the emoji.
  const { linhas, emojis } = validar({
    titulo: 'ac\u0327a\u0303o ❤️ de verdade 👩‍💻 inconstitucionalmente já',
  });
  assert.deepEqual(linhas, ['AÇÃO DE VERDADE', 'INCONSTITUCIONALMENTE', 'JÁ']);
  assert.deepEqual(emojis, ['❤️', '👩‍💻']);
});

test('a title without blanks has lines too, and larger letters as long as three lines hold it', () => {
  // The first title's 13 characters split into 7 and 6. The second has 27, which would need four
  // lines of 7, so its lines grow longer and it splits into 16 and 11.
  const linhas = (titulo: string) => validar({ titulo }).linhas;
  assert.deepEqual(linhas('三个技巧让你的视频更受欢迎'), ['三个技巧让你的', '视频更受欢迎']);
  assert.deepEqual(linhas('初心者でもすぐにできる動画編集の三つのコツを紹介します'), [
    '初心者でもすぐにできる動画編集の',
    '三つのコツを紹介します',
  ]);
});

test('the letters fill the width up to a ceiling, and never shrink below 28 pixels', () => {
  // With 720 pixels of height, one line is capped at 0.22 × 720 = 158 and three lines at 0.17 ×
  // 720 = 122. A width of 1000 gives 86 × 1280 / 1000 = 110. In the first case the step is 183, so
  // the top is 720 − 183 − 43 = 494.
  const casos: [opcoes: OpcoesDeCapa, maisLarga: number, tamanho: number, topo: number][] = [
    [{ titulo: 'oi' }, 100, 158, 494],
    [{ titulo: 'a b c', porLinha: 1, posicao: 'topo' }, 100, 122, 43],
    [{ titulo: 'oi', posicao: 'centro' }, 1000, 110, 296],
    [{ titulo: 'oi' }, 9000, 28, 645],
  ];
  for (const [opcoes, maisLarga, ...esperado] of casos) {
    const { tamanho, topo } = dispor(validar(opcoes), maisLarga);
    assert.deepEqual([tamanho, topo], esperado);
  }
});

test('a line with an accent keeps the step of the others, and a percent sign is drawn', async () => {
  const { arquivo } = await montar({
    quadro: await preto(),
    titulo: 'HE HÉ H%',
    porLinha: 2,
    posicao: 'topo',
  });
  // The left half shows the H that begins each centred line. The gap under the accent, further
  // right, would count as one more bottom.
  const tela = await pontos(arquivo, 'crop=640:720:0:0', 'gray');
  const acesa = (y: number): boolean => tela.subarray(y * 640, (y + 1) * 640).some((nivel) => nivel > 200);
  // A bottom is a lit row above a dark one. Past the last row the slice is empty and counts as
  // dark. Letters of 122 pixels step by 142.
  const bases = Array.from({ length: 720 }, (_, y) => y).filter((y) => acesa(y) && !acesa(y + 1));
  assert.deepEqual(
    bases.map((y) => y - bases[0]!),
    [0, 142, 284],
  );
});

test('a failed drawing keeps the earlier cover, and a missing text filter is named', async (t) => {
  const destino = join(pastaDeTeste(), '100%d', 'capa.png');
  const { avisos } = await montar({ quadro: await preto(), destino, titulo: 'oi 🔥', estilo: 'limpo' });
  assert.match(avisos?.[0] ?? '', /^o título tinha emoji \(🔥\)/);
  const antes = readFileSync(destino);
  await assert.rejects(montar({ quadro: 'falta.png', destino }));
  assert.ok(antes.equals(readFileSync(destino)));

  // The mock sits on the object that `sondar` hands out, so it works only while later calls return
  // that same object.
  t.mock.method((await sondar()).filtros, 'has', (nome: string) => nome !== 'drawtext');
  const pasta = join(pastaDeTeste(), 'nunca');
  await assert.rejects(criar(await video(), { titulo: 'oi', pasta }), /filtro drawtext.*estilo "limpo"/);
  // `criar` prepares the title before it makes the output folder, so this failure leaves no folder
  // behind.
  assert.ok(!existsSync(pasta));
});

test('frames are discarded by their light first, and never for what could not be measured', () => {
  const motivo = ([brilho = null, borrao = null]: (number | null)[]) =>
    motivoDoDescarte({ brilho, borrao, contraste: 0 });
  // The first frame is both dark and blurred, and darkness wins. The limits themselves, 28, 232
  // and 9, still pass, and the empty pair stands for two missing measures.
  assert.deepEqual([[27, 10], [233], [28, 9.1], [232, 9], []].map(motivo), [
    'escuro demais',
    'estourado',
    'fora de foco',
    null,
    null,
  ]);
});

test('covers come from the good frames alone, and from dark ones only where there are no others', async () => {
  const quaseEscuro = await midia('quase escuro.mp4', [
    ...['-f', 'lavfi', '-i', "testsrc2=s=160x90:r=25:d=20,drawbox=c=black:t=fill:enable='gt(t,6)'"],
    ...['-preset', 'ultrafast'],
  ]);
  const pasta = join(pastaDeTeste(), 'capas');
  const feitas = await criar(quaseEscuro, { pasta, nome: 'ação/já', formato: 'short', estilo: 'limpo' });
  // Each run of characters outside the plain set becomes one hyphen: "ação/já" turns into
  // "a-o-j-". The exact listing also proves that no partial file stays behind.
  assert.deepEqual(readdirSync(pasta), ['a-o-j--capa-1.png', 'a-o-j--capa-2.png']);
  // Six samples start at 6% of the 20 seconds and step by 0.88 / 6, so only 1.2 and 4.13 fall
  // before the picture goes black at 6. They are sorted because covers come by rank, not by time.
  assert.deepEqual(feitas.capas.map(({ segundo }) => segundo).sort(), [1.2, 4.13]);
  assert.ok(feitas.capas[0]!.nota! >= feitas.capas[1]!.nota!);
  assert.deepEqual(
    feitas.descartados.map(({ segundo }) => segundo),
    [7.07, 10, 12.93, 15.87],
  );
  assert.equal((await pontos(feitas.capas[0]!.arquivo, 'null', 'gray')).length, 1080 * 1920);

  // The name has 275 characters and is cut to 200 before its suffix. A flat black frame has no
  // measurable blur, and a discarded frame carries no rank value.
  const { capas, semCandidatoBom } = await criar(await video({ imagem: 'color=c=black' }), {
    quantas: 1,
    nome: 'maior que o disco aceita '.repeat(11),
  });
  assert.deepEqual(
    [semCandidatoBom, capas.length, capas[0]?.borrao, capas[0]?.nota],
    [true, 1, null, undefined],
  );
});

test('a frame has the colours and the shape in which its video is shown', async () => {
  const verde = (nome: string, tamanho: string, filtros: string, ...rotulos: string[]) =>
    midia(nome, [
      '-f',
      'lavfi',
      '-i',
      `color=0x20c040:s=${tamanho}:r=5:d=1,format=rgb24`,
      '-vf',
      filtros,
      '-preset',
      'ultrafast',
      ...rotulos,
    ]);
  const em709 = 'scale=out_color_matrix=bt709';
  // The first film names no matrix and has pixels twice as wide as high, so 64 columns are shown
  // as 128. The second is full range and says so in its labels.
  const casos: [Promise<string>, largura: number][] = [
    [verde('sem-rotulo.mp4', '64x720', `${em709},format=yuv420p,setparams=colorspace=unknown,setsar=2`), 128],
    [
      verde(
        'cheia.mp4',
        '64x64',
        `${em709}:out_range=pc,format=yuv420p`,
        '-color_range',
        'pc',
        '-colorspace',
        'bt709',
      ),
      64,
    ],
  ];
  for (const [filme, largura] of casos) {
    const { arquivo } = (await candidatos(await filme, { quantos: 1 })).candidatos[0]!;
    const linha = await pontos(arquivo, 'crop=iw:1');
    assert.equal(linha.length, 3 * largura);
    // Three levels of tolerance leave room for rounding and lossy compression.
    assert.ok(
      [0x20, 0xc0, 0x40].every((nivel, i) => Math.abs(linha[i]! - nivel) <= 3),
      `${await filme}: ${[...linha.subarray(0, 3)]}`,
    );
  }
});

test('what is no video, and a folder that can not be made, get their sentences', async () => {
  // One path goes through three states in turn: missing, empty, then filled with junk.
  const arquivo = join(pastaDeTeste(), 'ruim.mp4');
  await assert.rejects(criar(arquivo), /não achei o vídeo/);
  writeFileSync(arquivo, '');
  await assert.rejects(criar(arquivo), /"ruim\.mp4" está vazio \(0 byte\)/);
  writeFileSync(arquivo, 'lixo');
  await assert.rejects(criar(arquivo), /não consegui ler o vídeo "ruim\.mp4".* Nada foi gerado\.$/);
  // The video is still junk, yet the folder's error comes first, because the folder is made before
  // any frame is taken.
  await assert.rejects(criar(arquivo, { pasta: join(arquivo, 'x') }), /pasta de saída ".*" \(ENOTDIR\)/);
});
