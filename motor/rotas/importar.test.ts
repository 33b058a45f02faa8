/*
 * Checks what becomes of files sent to the engine's input folder: the name they get, what is
 * refused, and that nothing half-received stays. Most uploads go over HTTP to one running engine;
 * where a size or a time limit has to be forced, receberArquivo is called in the test's own
 * process, on the same folder. Files stay there from one test to the next, so the order of the
 * tests matters. som and outroSom differ in their bytes, which tells a repeated upload from
 * another file of the same name.
 */
import assert from 'node:assert/strict';
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { type Registro, registro } from '../../comum/registro.ts';
import { esperar } from '../../testes/esperar.ts';
import { midia } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { receberArquivo } from '../lib/mesa/entrada.ts';
import { pastaEntrada } from '../lib/sistema/pastas.ts';

let motor: Motor;
let som: Buffer;
let outroSom: Buffer;

before(async () => {
  // Of an engine that was killed in the middle of an upload.
  await mkdir(join(pastaEntrada(), '.recebendo-999999999-1-abcdef'), { recursive: true });
  await writeFile(join(pastaEntrada(), '.recebendo-999999999-1-abcdef', 'metade.mp4'), 'half');
  const tom = async (f: number): Promise<Buffer> =>
    readFile(await midia('som.wav', ['-f', 'lavfi', '-i', `sine=f=${f}:d=0.2`]));
  som = await tom(300);
  outroSom = await tom(500);
  // Started last, so the leftover folder is already there when the engine comes up; the first
  // test's listing then shows it gone.
  motor = await subirMotor();
});
after(() => motor.parar());

async function enviar(nome: string, corpo: Uint8Array): Promise<{ status: number; corpo: Registro }> {
  const resposta = await fetch(
    `http://127.0.0.1:${motor.porta}/api/importar?nome=${encodeURIComponent(nome)}`,
    { method: 'POST', headers: { 'X-Quobrin': '1' }, body: corpo },
  );
  return { status: resposta.status, corpo: registro(await resposta.json()) };
}

test('an uploaded file is kept once, and never in the place of another', async () => {
  const entrada = pastaEntrada();
  // The slash becomes an underscore, so "../x.wav" is stored inside the input folder as ".._x.wav"
  // and not one level above it.
  const { status, corpo } = await enviar('../x.wav', som);
  assert.equal(status, 200);
  const { ok, caminho, nome, duracao, soAudio, jaExistia } = corpo;
  assert.deepEqual(
    { ok, caminho, nome, duracao, soAudio, jaExistia },
    {
      ok: true,
      caminho: join(entrada, '.._x.wav'),
      nome: '.._x.wav',
      duracao: 0.2,
      soAudio: true,
      jaExistia: undefined,
    },
  );
  // The same bytes under the same name give the same answer, with jaExistia added, and no second
  // file.
  assert.deepEqual((await enviar('../x.wav', som)).corpo, { ...corpo, jaExistia: true });

  const nomes = async (dados: Uint8Array): Promise<unknown> => (await enviar('clipe.wav', dados)).corpo.nome;
  // At the same moment, as when a file is dropped twice.
  assert.deepEqual(await Promise.all([nomes(som), nomes(som)]), ['clipe.wav', 'clipe.wav']);
  // Only the file with the plain name is compared.
  const outros = [await nomes(outroSom), await nomes(outroSom)];
  // Neither send of outroSom equals clipe.wav, which holds som, so each is stored under a suffix
  // of its own, although the two are alike.
  for (const outro of outros) assert.match(String(outro), /^clipe-[0-9a-z]+\.wav$/);
  // Compares the whole folder, so this test has to run before the others add files. Had both
  // suffixed files got one name, the listing would be an entry short.
  assert.deepEqual((await readdir(entrada)).sort(), ['.._x.wav', ...outros, 'clipe.wav'].sort());
  assert.deepEqual(await readFile(join(entrada, 'clipe.wav')), som);
});

test('what is no whole media file is refused and leaves nothing behind', async () => {
  const antes = await readdir(pastaEntrada());
  const nomeInvalido = 'nome de arquivo inválido: use um nome sem caracteres de controle, com até 200 letras';
  // The cases with 400 fail on the name and those with 422 on the content. 197 letters and ".mp4"
  // make 201, one over the limit of 200.
  const casos: [string, string, number, Registro][] = [
    ['..', 'x', 400, { erro: nomeInvalido }],
    ['a\0b.mp4', 'x', 400, { erro: nomeInvalido }],
    [`${'a'.repeat(197)}.mp4`, 'x', 400, { erro: nomeInvalido }],
    ['notas.txt', 'x', 400, { erro: 'não sei ler .txt' }],
    ['', 'x', 400, { erro: 'não sei ler este arquivo' }],
    [
      'vazio.mp4',
      '',
      422,
      { erro: 'o arquivo "vazio.mp4" está vazio (0 bytes)', codigo: 'arquivo-vazio', nome: 'vazio.mp4' },
    ],
    [
      ...(['texto.mp4', 'only text', 422] as const),
      {
        erro: 'não consegui abrir "texto.mp4": o arquivo está incompleto ou danificado',
        codigo: 'arquivo-ilegivel',
        nome: 'texto.mp4',
      },
    ],
  ];
  for (const [nome, dados, status, corpo] of casos)
    assert.deepEqual(await enviar(nome, Buffer.from(dados)), { status, corpo }, nome);
  assert.deepEqual(await readdir(pastaEntrada()), antes);
});

test('a film is not called damaged because its probe was late', async () => {
  const enviarLento = async () => {
    async function* corpo(): AsyncGenerator<Uint8Array> {
      yield outroSom;
    }
    // Changes this process only: the running engine has its own environment, so the upload over
    // HTTP below is probed with its usual limit.
    process.env.QB_PROBE_TIMEOUT_MS = '1';
    await assert.rejects(receberArquivo({ nome: 'lento.wav', tamanho: 0, corpo: corpo() }), {
      status: 503,
      message: /^a leitura de "lento\.wav" passou do tempo limite/,
    });
    delete process.env.QB_PROBE_TIMEOUT_MS;
  };
  await enviarLento();
  // The timeout must leave nothing that spoils a later try: the same bytes under the same name are
  // now received, with their duration.
  assert.equal((await enviar('lento.wav', outroSom)).corpo.duracao, 0.2);
  // The same, of a copy that is here.
  await enviarLento();
});

test('a photo with what looks like a place for numbers in its name is received too', async () => {
  const foto = await readFile(await midia('foto.png', ['-f', 'lavfi', '-i', 'color=s=32x32:d=0.04']));
  // In this name "%20d" reads as a numbered-image pattern and "%20p" does not, so only the first
  // percent sign is replaced. enviar encodes the name, so the percent signs arrive as they are and
  // not as spaces.
  const { status, corpo } = await enviar('foto%20de%20perfil.png', foto);
  assert.deepEqual([status, corpo.nome, corpo.largura], [200, 'foto_20de%20perfil.png', 32]);
});

test('a name of more bytes than the disk takes is shortened, with room for a second file of that name', async () => {
  const longo = `${'語'.repeat(100)}.wav`;
  // Each of these characters takes 3 bytes in UTF-8: 100 of them and ".wav" make 304, over the
  // usual limit of 255 for a name. 80 make 244, which leaves 11 bytes for a suffix. With 104
  // letters the name is not refused for its length.
  assert.equal((await enviar(longo, som)).corpo.nome, `${'語'.repeat(80)}.wav`);
  assert.match(String((await enviar(longo, outroSom)).corpo.nome), /^語{80}-[0-9a-z]+\.wav$/);
});

test('a file that does not fit is refused after the whole of it was read', async () => {
  let lidos = 0;
  async function* corpo(): AsyncGenerator<Uint8Array> {
    // lidos grows only when the reader comes back for more, so 3 means that the last piece was
    // taken too.
    for (; lidos < 3; lidos++) yield Buffer.alloc(10);
  }
  // The refusal goes by the declared size, not by the 30 bytes that come: 5e18 bytes are
  // 5000000000.0 GB.
  await assert.rejects(receberArquivo({ nome: 'grande.mp4', tamanho: 5e18, corpo: corpo() }), {
    status: 507,
    message:
      /^não há espaço em disco para importar "grande\.mp4": o arquivo tem 5000000000\.0 GB e a pasta de entrada tem \d+\.\d GB livres\. Libere espaço e tente de novo\.$/,
  });
  assert.equal(lidos, 3);
});

test('a page that closes in the middle of an upload leaves nothing behind', async () => {
  const restos = async (): Promise<boolean> =>
    (await readdir(pastaEntrada())).some((nome) => nome.startsWith('.recebendo'));
  // Promises 1,000,000 bytes and sends one, so the engine is left waiting for the rest. The empty
  // error handler is needed because destroying the request emits an error, which would otherwise
  // be thrown.
  const pedido = request({
    host: '127.0.0.1',
    port: motor.porta,
    method: 'POST',
    path: '/api/importar?nome=metade.mp4',
    headers: { 'X-Quobrin': '1', 'Content-Length': 1_000_000 },
  }).on('error', () => {});
  pedido.write('x');
  // Without this wait the last check could pass before the upload had created anything.
  await esperar('the upload to begin', restos);
  pedido.destroy();
  await esperar('the half file to be removed', async () => !(await restos()));
});
