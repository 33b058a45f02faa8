/*
 * Asks a running motor what folders hold and what is known about single files, and compares whole
 * answers. One folder is filled before the motor starts and then only read, so the expected lists
 * stay the same throughout. pedir() keeps the status for answers that may be refusals, while
 * listar() gives just the parsed list. The first test needs a motor that has probed nothing in the
 * folder yet, so it has to stay ahead of the others that list or probe there.
 */
import assert from 'node:assert/strict';
import { copyFile, mkdir, symlink, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, parse } from 'node:path';
import { after, before, test } from 'node:test';
import type { RespostaListar } from '../../comum/api.ts';
import { type Registro, registro } from '../../comum/registro.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { midia, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { NEGADO } from '../lib/mesa/permitidos.ts';

const PASTA = join(homedir(), 'gravações');
const FORA = join(homedir(), '..');
let motor: Motor;

before(async () => {
  // Making the subfolders with `recursive` also makes PASTA itself, which the copies below need.
  for (const nome of ['zeta', '.oculta']) await mkdir(join(PASTA, nome), { recursive: true });
  await copyFile(await video(), join(PASTA, 'zebra.MP4'));
  await copyFile(
    await midia('foto.png', ['-f', 'lavfi', '-i', 'color=s=32x16:d=0.04']),
    join(PASTA, 'Banda.png'),
  );
  await copyFile(await midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=0.5']), join(PASTA, 'água.wav'));
  // One link leads to a folder and is expected among the folders. The next leads nowhere, so its
  // stat fails and it appears in no list, in spite of its ".mp4".
  await symlink(join(PASTA, 'zeta'), join(PASTA, 'atalho'));
  await symlink(join(PASTA, 'nada'), join(PASTA, 'perdido.mp4'));
  // The first has a media name and no media in it, so it is listed until its probe fails. The
  // second is passed over by its name alone.
  for (const nome of ['estragado.mp4', 'notas.txt']) await writeFile(join(PASTA, nome), 'no media');
  motor = await subirMotor();
});
after(() => motor.parar());

async function pedir(caminho: string): Promise<{ status: number; corpo: Registro }> {
  const resposta = await motor.pedir(caminho);
  return { status: resposta.status, corpo: registro(await resposta.json()) };
}

/**
 * `parcial` is put at the end of the address as it is, so it has to bring its own "&".
 */
async function listar(dir: string, parcial = ''): Promise<RespostaListar> {
  const resposta = await motor.pedir(`/api/listar?dir=${encodeURIComponent(dir)}${parcial}`);
  return JSON.parse(await resposta.text());
}

test('a folder is listed at once, and completed as its files become known', async () => {
  const primeira = await listar(PASTA, '&parcial=1');
  const nomes = ({ itens }: RespostaListar): string[] => itens.map(({ nome }) => nome);
  const pastas = ['.oculta', 'atalho', 'zeta'];
  // Folders come first, then media, each group in Portuguese order: "água" stands before "Banda",
  // where a comparison by character codes would put it last.
  assert.deepEqual(nomes(primeira), [...pastas, 'água.wav', 'Banda.png', 'estragado.mp4', 'zebra.MP4']);
  assert.equal(primeira.pendentes, 4);
  assert.deepEqual(primeira.itens.at(-1), {
    tipo: 'video',
    nome: 'zebra.MP4',
    caminho: join(PASTA, 'zebra.MP4'),
    sondando: true,
  });

  // Each round asks for the partial list again. It yields false while `pendentes` is above 0, and
  // the list itself once it is 0.
  const ultima = await esperar(
    'every file to be probed',
    async () => {
      const lista = await listar(PASTA, '&parcial=1');
      return !lista.pendentes && lista;
    },
    PRAZO_LONGO,
  );
  // "estragado.mp4" is gone now: its probe ended without a result, and itemDe() drops such a file.
  assert.deepEqual(nomes(ultima), [...pastas, 'água.wav', 'Banda.png', 'zebra.MP4']);
  // Only a partial list carries `pendentes`, so it is taken off before the comparison with a whole
  // one.
  const { pendentes, ...inteira } = ultima;
  assert.deepEqual(await listar(PASTA), inteira);
  assert.deepEqual([inteira.dir, inteira.pai, inteira.liberada], [PASTA, homedir(), true]);
  const zebra = inteira.itens.at(-1);
  assert.ok(zebra && 'duracao' in zebra);
  assert.deepEqual([zebra.duracao, zebra.largura], [1, 270]);
});

test('a file whose disk is too slow for its probe stays in its folder, without its length', async () => {
  // A motor of its own, since the limit of 1 ms must make every probe late without touching the
  // other tests.
  const lento = await subirMotor({ QB_PROBE_TIMEOUT_MS: '1' });
  try {
    for (const parcial of ['&parcial=1', '']) {
      // A whole list has no `pendentes`, so its first answer ends the wait. The partial one is
      // asked for until the count is 0.
      const itens = await esperar('every probe to have been late', async () => {
        const resposta = await lento.pedir(`/api/listar?dir=${encodeURIComponent(PASTA)}${parcial}`);
        const lista: RespostaListar = JSON.parse(await resposta.text());
        return !lista.pendentes && lista.itens;
      });
      // Even "estragado.mp4" stays: a late probe leaves the file unknown, not unreadable, and
      // unknown files are listed with `sondando`.
      assert.deepEqual(
        itens.filter((item) => 'sondando' in item).map(({ nome }) => nome),
        ['água.wav', 'Banda.png', 'estragado.mp4', 'zebra.MP4'],
      );
    }
  } finally {
    await lento.parar();
  }
});

test('a folder too wide to be opened is listed all the same, with the reason', async () => {
  const { liberada, aviso, itens } = await listar(homedir());
  assert.equal(liberada, false);
  assert.equal(
    aviso,
    'esta pasta só pode ser navegada (pasta pessoal inteira (escolha uma subpasta)); abra uma subpasta para usar os arquivos',
  );
  assert.ok(itens.some(({ nome }) => nome === 'gravações'));

  // What lies loose at a disk's root may be used as it was listed, and nothing else there.
  const raiz = await listar(parse(homedir()).root);
  assert.deepEqual([raiz.liberada, raiz.aviso], [true, undefined]);
  // No such file was there when the root was listed, so it was not among those let in, and asking
  // about it is refused.
  const solto = join(raiz.dir, 'solto.mp4');
  assert.equal((await pedir(`/api/existe?f=${encodeURIComponent(solto)}`)).status, 403);
});

test('what is asked about a folder or a file that is not there, or not open, is answered as such', async () => {
  const f = (pasta: string, nome: string): string => encodeURIComponent(join(pasta, nome));
  // A file that exists but can't be read is answered with 200 and an `erro`, whereas a missing one
  // gets 404. /api/existe without `f` is no refusal either, just false.
  const casos: [string, number, Registro][] = [
    ['/api/listar?dir=fotos', 400, { erro: 'caminho de pasta inválido' }],
    ['/api/listar?dir=/a%00b', 400, { erro: 'caminho de pasta inválido' }],
    [`/api/listar?dir=${f(PASTA, 'nada')}`, 404, { erro: 'pasta não existe' }],
    [`/api/sondar?f=${f(PASTA, 'nada.mp4')}`, 404, { erro: 'não existe' }],
    [`/api/sondar?f=${f(PASTA, 'estragado.mp4')}`, 200, { erro: 'não consegui ler' }],
    ['/api/existe', 200, { existe: false }],
    [`/api/existe?f=${f(PASTA, 'nada.mp4')}`, 200, { existe: false }],
    [`/api/existe?f=${f(PASTA, 'zebra.MP4')}`, 200, { existe: true }],
    [`/api/existe?f=${f(FORA, 'filme.mp4')}`, 403, { erro: NEGADO, existe: false }],
  ];
  for (const [caminho, status, corpo] of casos)
    assert.deepEqual(await pedir(caminho), { status, corpo }, caminho);
  // A file given as a folder passes the check for existence and fails in readdir. That is no lack
  // of permission, so it isn't turned into a refusal of its own.
  assert.equal((await pedir(`/api/listar?dir=${f(PASTA, 'zebra.MP4')}`)).status, 500);
  assert.equal((await pedir(`/api/sondar?f=${f(PASTA, 'água.wav')}`)).corpo.duracao, 0.5);
  assert.equal((await pedir(`/api/sondar?f=${f(FORA, 'filme.mp4')}`)).status, 403);
});
