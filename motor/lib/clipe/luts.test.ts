/*
 * Exercises the library of colour tables on real files: listing, finding, importing, removing and
 * checking them, and handing one to the preview as numbers. Small helpers write tables and
 * pictures, and the cases then compare whole results or the sentence of a refusal. The tests share
 * the person's folder and run in order, so the library test empties it before the import test
 * counts on free names.
 */
import assert from 'node:assert/strict';
import { mkdir, readFile, rm, symlink, truncate, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import * as luts from './luts.ts';

/** An identity table of two points a side, with other lines before the data. */
const cube = (cabeca = 'LUT_3D_SIZE 2') =>
  `${cabeca}\n0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n`;

/**
 * Returns the path, so a call can stand inside a list of cases. The default content is a valid
 * table whatever the extension says.
 */
async function gravar(caminho: string, conteudo: string | Uint8Array = cube()): Promise<string> {
  await mkdir(dirname(caminho), { recursive: true });
  await writeFile(caminho, conteudo);
  return caminho;
}

/**
 * One bit a pixel keeps the largest picture, 4913 a side, near 3 MB before compression.
 */
const quadrado = (lado: number) =>
  midia(`${lado}.png`, [
    '-f',
    'lavfi',
    '-i',
    `color=s=${lado}x${lado},format=gray`,
    '-frames:v',
    '1',
    '-pix_fmt',
    'monob',
  ]);

test('every shipped look is a whole table', async () => {
  const enviadas = await luts.listar();
  assert.ok(enviadas.length >= 6);
  for (const { caminho } of enviadas) {
    assert.equal(await luts.validarCube(caminho), null);
    // Stricter than the check above: that one also accepts 1D tables, which the preview refuses.
    await luts.paraTextura(caminho);
  }
});

test('the library lists what can be used, the person’s file before the shipped one', async () => {
  const [enviada] = await luts.listar();
  const pasta = luts.dir();
  // An id is the path below the folder, so this file gets the shipped one's id and replaces it in
  // the list.
  const mesma = await gravar(join(pasta, enviada!.id.slice('lut:'.length)));
  const forte = await gravar(join(pasta, 'Filme', 'Meus', 'teal_orange--forte.CUBE'));
  // 64 is 4³, so this is a Hald CLUT; 100 is no cube, and the picture below is left out of the
  // list.
  const hald = await gravar(join(pasta, 'a-hald.png'), await readFile(await quadrado(64)));
  await gravar(join(pasta, 'foto.png'), await readFile(await quadrado(100)));
  await gravar(join(pasta, 'leia.txt'));
  // A dead link yields no file data and is passed over. The next one leads back to the folder
  // being walked, which would otherwise never end.
  await symlink(join(pasta, 'sumiu.cube'), join(pasta, 'quebrada.cube'));
  await symlink(pasta, join(pasta, 'Filme', 'volta'));

  const minhas = (await luts.listar()).filter(({ caminho }) => caminho.startsWith(pasta));
  assert.deepEqual(minhas, [
    { id: 'lut:a-hald.png', nome: 'a hald', categoria: '', caminho: hald, hald: true },
    { ...enviada, caminho: mesma },
    {
      id: 'lut:Filme/Meus/teal_orange--forte.CUBE',
      nome: 'teal orange forte',
      categoria: 'Filme/Meus',
      caminho: forte,
      hald: false,
    },
  ]);

  const fora = await gravar(join(pastaDeTeste(), 'fora.PNG'));
  const enorme = await gravar(join(pastaDeTeste(), 'enorme.cube'));
  // One megabyte above the limit; the size comes from the file data, before any content is read.
  await truncate(enorme, 129 * 1024 * 1024);
  // A file by absolute path needs only a fitting extension and size. `a-hald.png` is neither an
  // id, which starts with `lut:`, nor a name, which is `a hald`; `foto` matches a name, but its
  // picture fails the probe.
  const procuras: [string, string | undefined][] = [
    ['teal orange forte', forte],
    ['lut:Filme/Meus/teal_orange--forte.CUBE', forte],
    [fora, fora],
    ['a-hald.png', undefined],
    ['foto', undefined],
    [pasta, undefined],
    [await gravar(join(pastaDeTeste(), 'senhas.txt')), undefined],
    [enorme, undefined],
    ['', undefined],
  ];
  for (const [procura, caminho] of procuras)
    assert.equal((await luts.resolver(procura))?.caminho, caminho, procura);
  assert.deepEqual(await luts.resolver(fora), { caminho: fora, hald: true });
  await assert.rejects(luts.importar(enorme), /^Error: a LUT "enorme\.cube" passa de 128 MB — /);
  await rm(pasta, { recursive: true });
});

test('a table is imported beside another one of its name, but never twice, and only imported ones can be removed', async () => {
  const origem = join(pastaDeTeste(), 'origem');
  const recusas: [string, RegExp][] = [
    [join(origem, 'nada.cube'), /^Error: arquivo não existe$/],
    [await gravar(join(origem, 'x.look')), /^Error: use \.cube, \.3dl ou Hald CLUT em \.png$/],
    [await quadrado(100), /\(100×100\) não é uma Hald CLUT/],
    [await gravar(join(origem, 'x.cube'), '0 0 0'), /falta a linha LUT_3D_SIZE/],
  ];
  for (const [arquivo, motivo] of recusas) await assert.rejects(luts.importar(arquivo), motivo);

  // Nothing looks inside a .3dl on import, so plain words will do as content and show which copy
  // is which.
  const arquivo = await gravar(join(origem, 'meu_look.3dl'), 'velha');
  await luts.importar(arquivo);
  await gravar(arquivo, 'nova');
  const caminho = join(luts.dir(), 'meu_look-2.3dl');
  const nova = { id: 'lut:meu_look-2.3dl', nome: 'meu_look-2', caminho };
  // Imports wait for one another, so the second finds the first one's copy with the same bytes and
  // returns it instead of making a `-3`.
  assert.deepEqual(await Promise.all([1, 2].map(() => luts.importar(arquivo))), [nova, nova]);
  const guardadas = [join(luts.dir(), 'meu_look.3dl'), caminho].map((um) => readFile(um, 'utf8'));
  assert.deepEqual(await Promise.all(guardadas), ['velha', 'nova']);
  // A name that Windows keeps for a device.
  assert.equal((await luts.importar(await gravar(join(origem, 'aux.3dl')))).id, 'lut:_aux.3dl');

  await symlink(origem, join(luts.dir(), 'atalho'));
  const vizinha = await gravar(`${luts.dir()}2/x.cube`);
  const enviada = (await luts.listar()).find((lut) => !lut.caminho.startsWith(luts.dir()));
  // `vizinha` lies in a folder whose path merely begins like the person's, so the comparison needs
  // the closing separator. The last path looks as if it were inside, but its folder is a link to
  // `origem`.
  const alheias = [arquivo, vizinha, enviada!.id, 'nada', '', join(luts.dir(), 'atalho', 'meu_look.3dl')];
  for (const alheia of alheias)
    await assert.rejects(luts.remover(alheia), /^Error: só dá para apagar LUT importada por você$/, alheia);
  assert.equal(await readFile(arquivo, 'utf8'), 'nova');

  assert.equal(await luts.remover('lut:meu_look.3dl'), true);
  assert.equal(await luts.resolver('lut:meu_look.3dl'), null);
});

test('a Hald CLUT is a square of N³ pixels a side, N from 2 to 16', async () => {
  // 512 is 8³ and 4096 is 16³, the largest allowed; 4913 is 17³.
  const casos: [number, boolean][] = [
    [8, true],
    [500, false],
    [512, true],
    [4096, true],
    [4913, false],
  ];
  await Promise.all(
    casos.map(async ([lado, serve]) => {
      const problema = await luts.validarHald(await quadrado(lado));
      if (serve) assert.equal(problema, null);
      else
        assert.match(problema!, new RegExp(`\\.png \\(${lado}×${lado}\\) não é uma Hald CLUT: precisa ser`));
    }),
  );
  const lento = await quadrado(499);
  // 499 is no cube, so null here means that the probe ran out of time and the picture was let
  // through. The picture is made before the limit is set.
  process.env.QB_PROBE_TIMEOUT_MS = '1';
  assert.equal(await luts.validarHald(lento), null);
  delete process.env.QB_PROBE_TIMEOUT_MS;
  assert.equal(
    await luts.validarHald('/nada/x.png'),
    'não consegui ler a imagem /nada/x.png — ela é um PNG válido?',
  );
});

test('a .cube file is refused with the sentence that says what is wrong', async () => {
  const muitas = Array.from({ length: 1024 }, () => '0 0 0').join('\n');
  const casos: [string, string | null][] = [
    [cube('TITLE "x"\r\n# nota\r\nDOMAIN_MIN 0 0 0\r\n\r\nlut_3d_size 2\r'), null],
    [`LUT_1D_SIZE 1024\n${muitas}`, null],
    [
      ' \n',
      'a LUT "x.cube" está vazia (0 byte útil) — reexporte o .cube do programa de cor ou escolha outra LUT.',
    ],
    [
      cube('LUT_3D_SIZE'),
      '"x.cube" não é um .cube válido: falta a linha LUT_3D_SIZE — reexporte a LUT do programa de cor ou escolha outra.',
    ],
    [
      cube('LUT_3D_SIZE 1'),
      'a LUT "x.cube" declara LUT_3D_SIZE 1, fora do que o ffmpeg lê (2 a 256) — reexporte-a.',
    ],
    [
      cube('LUT_3D_SIZE 2\n0 0 0 0\n0 0 x'),
      'a LUT "x.cube" tem 2 linha(s) que não são "R G B" — o arquivo está corrompido; reexporte o .cube ou escolha outra LUT.',
    ],
    [
      cube('LUT_3D_SIZE 3'),
      'a LUT "x.cube" está incompleta ou corrompida: declara 27 cores e tem 8 — reexporte o .cube ou escolha outra LUT.',
    ],
  ];
  // Each case overwrites the same file, so they must run one after another.
  const arquivo = join(pastaDeTeste(), 'cubes', 'x.cube');
  for (const [texto, problema] of casos)
    assert.equal(await luts.validarCube(await gravar(arquivo, texto)), problema);
  await rm(arquivo);
  assert.equal(
    await luts.validarCube(arquivo),
    'não consegui abrir a LUT "x.cube" (ENOENT) — confira se o arquivo ainda existe e se você pode lê-lo.',
  );
});

test('the preview gets a 3D table as plain numbers in file order', async () => {
  const arquivo = await gravar(
    join(pastaDeTeste(), 'textura.cube'),
    cube('TITLE "Meu look"\nDOMAIN_MAX 2 2 2\nLUT_3D_SIZE 2').replace('1 0 0', '-0.5 1.25 0 7'),
  );
  const { grade, dados } = await luts.paraTextura(arquivo);
  assert.equal(grade, 2);
  // `DOMAIN_MAX` does not scale the values, those outside 0 to 1 are kept, and the fourth number
  // of a row is dropped.
  assert.deepEqual([...dados.slice(0, 9)], [0, 0, 0, -0.5, 1.25, 0, 0, 1, 0]);
  assert.equal(dados.length, 24);
  assert.deepEqual(await luts.informacoes(arquivo), { grade: 2, titulo: 'Meu look' });
  assert.deepEqual(await luts.informacoes('/nada'), { grade: null, titulo: null });

  // Eight rows would fill a cube of two points a side, but a 1D table has no such grid and is
  // refused.
  await gravar(arquivo, cube('LUT_1D_SIZE 8'));
  await assert.rejects(luts.paraTextura(arquivo), /^Error: LUT inesperada: grade 0, 8 pontos$/);
});
