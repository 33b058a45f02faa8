/*
 * Drives the video recording routes of a running engine over HTTP, with a simulated camera in
 * place of a real one. Each call of comCamera starts an engine that is stopped when its test ends,
 * and gives the helpers that post to it and read its JSON. A take goes from start through state
 * polls to a stop or a cancel; the second test kills the engine midway and has a new one finish
 * the take by its id. The folder of takes is emptied after each test, because the first one
 * compares its whole listing.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { afterEach, type TestContext, test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { subirMotor } from '../../testes/motor.ts';
import { vivosCom } from '../../testes/nativos.ts';
import { pastaDosTakes } from '../lib/gravacao/take-de-video.ts';
import { EH_WIN } from '../lib/sistema/plataforma.ts';

const CAMERA = { fonte: 'simulada:teste', microfone: 'simulado:tom', nome: 'aula', de: 12.5 };
const SO_POSIX = { skip: EH_WIN && 'needs signals and ps' };

mkdirSync(join(homedir(), 'Movies'), { recursive: true });
afterEach(() => rmSync(pastaDosTakes(), { recursive: true, force: true }));

async function comCamera(t: TestContext) {
  const motor = await subirMotor({ QUOBRIN_VIDEO_SIMULADO: '1', QB_PRIMEIRO_QUADRO_MS: '60000' });
  t.after(motor.parar);
  // The body is spread last, so a field named status in it would replace the HTTP status.
  const ler = async (caminho: string, corpo?: object) => {
    const resposta = await motor.pedir(`/api/${caminho}`, corpo);
    return { status: resposta.status, ...JSON.parse(await resposta.text()) };
  };
  return { motor, ler, pedir: (rota: string, corpo?: object) => ler(`gravacao-video/${rota}`, corpo) };
}

test('a camera take is kept by a stop and deleted by a cancel', async (t) => {
  const { ler, pedir } = await comCamera(t);
  // Both starts run at once and ask for the same name, so the two takes must still get different
  // files.
  const [fica, sai] = await Promise.all([
    pedir('iniciar', CAMERA),
    pedir('iniciar', { ...CAMERA, microfone: null }),
  ]);
  assert.deepEqual([fica.estado, fica.fps, fica.quadros > 0], ['gravando', 30, true], fica.erro);
  assert.notEqual(fica.arquivo, sai.arquivo);
  assert.equal((await ler('ocupado')).rodando, 2);
  // The awaits run from left to right: the second cancel meets an id that is already gone, and
  // gets ok false instead of an error.
  assert.deepEqual([(await pedir('cancelar', sai)).ok, (await pedir('cancelar', sai)).ok], [true, false]);
  assert.deepEqual(
    [(await pedir(`estado?id=${sai.id}`)).status, (await pedir('parar', sai)).status],
    [404, 400],
  );

  await esperar(
    'some of the take to be written',
    async () => (await pedir(`estado?id=${fica.id}`)).tempoS > 0.3,
  );
  const [take, repetido] = await Promise.all([pedir('parar', fica), pedir('parar', fica)]);
  const { estado, arquivo, largura, altura, fps, temAudio, inicioNaLinha, interrompida } = take;
  assert.deepEqual(
    [estado, arquivo, largura, altura, fps, temAudio, inicioNaLinha, interrompida, take.duracao > 0.3],
    ['pronto', fica.arquivo, 1280, 720, 30, true, 12.5, false, true],
  );
  // A late stop and a state poll must repeat the first answer whole, with its HTTP status, which
  // ler puts in each object.
  assert.deepEqual(
    [repetido, await pedir('parar', fica), await pedir(`estado?id=${fica.id}`)],
    [take, take, take],
  );
  assert.deepEqual([readdirSync(pastaDosTakes()), (await ler('ocupado')).rodando], [[take.nome], 0]);
  assert.equal((await ler(`existe?f=${encodeURIComponent(arquivo)}`)).existe, true);
});

for (const sinal of ['SIGTERM', 'SIGKILL'] as const)
  test(
    `an engine that gets ${sinal} leaves no camera open, and the next one has its take`,
    SO_POSIX,
    async (t) => {
      const { motor, pedir } = await comCamera(t);
      const { id, arquivo } = await pedir('iniciar', CAMERA);
      await esperar('a second of the take', async () => (await pedir(`estado?id=${id}`)).quadros > 30);
      motor.processo.kill(sinal);
      const rodando = () => vivosCom(pastaDosTakes());
      // Both conditions are needed, since an empty process list alone would not show that the take
      // reached its file.
      await esperar(
        'ffmpeg and its watcher to end',
        async () => existsSync(arquivo) && !(await rodando()).length,
      );
      // This engine never started the take and is sent only its id, so the 12.5 it answers must
      // have outlived the first engine's memory.
      const take = await (await comCamera(t)).pedir('parar', { id });
      assert.deepEqual(
        [take.estado, take.arquivo, take.inicioNaLinha, take.temAudio],
        ['pronto', arquivo, 12.5, true],
      );
      assert.match(take.aviso, /^a gravação PAROU SOZINHA aos \d+\.\d s\. /);
    },
  );
