/*
 * Drives a running engine over HTTP through the face and mask routes, with shell scripts in place
 * of the Mac's own programs. One engine and one clip in Downloads are set up before the tests and
 * shared by all of them. `pedir` gives the status and body of a single request, while `acabar`
 * starts a task and gives its final state.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { comoMac, MEDIDOR_DE_ROSTO, macCom, porRostos, recortador, vivosCom } from '../../testes/nativos.ts';
import { perguntarA } from '../../testes/perguntar.ts';

const PASTA = join(homedir(), 'Downloads');
const [CLIPE, FALTA] = [join(PASTA, 'clipe.mp4'), join(PASTA, 'falta.mp4')];
const EXISTENTE = `/api/recorte/existente?caminho=${encodeURIComponent(CLIPE)}`;
/** In the mode "objeto" it answers two frames and then hangs. */
const RECORTADOR = `[ $1 = objeto ] && head -c 115200 /dev/zero && exec sleep 600; ${recortador()}`;

let motor: Motor;
/**
 * Takes a function because `motor` is still unassigned here; `before` sets it later.
 */
const { pedir, acabar } = perguntarA(() => motor);

before(async () => {
  mkdirSync(PASTA, { recursive: true });
  // The size matters to `RECORTADOR`: at one byte per pixel 320 × 180 is 57,600 bytes, so its
  // 115,200 bytes make two frames.
  copyFileSync(await video({ largura: 320, altura: 180, tom: 0 }), CLIPE);
  motor = await subirMotor(comoMac(macCom({ rosto: MEDIDOR_DE_ROSTO, recorte: RECORTADOR })));
});

after(() => motor.parar());

test('a request is refused before any work', async () => {
  // Without a path the mask lookup answers 403 but the face route 400, since only the latter
  // checks for an absent path first. The mode `toString` makes sure that names every object
  // inherits don't pass as modes.
  const casos: [rota: string, corpo: object | undefined, status: number, erro: RegExp][] = [
    ['/api/rosto', { caminho: '/etc/a.mp4' }, 403, /não está numa pasta/],
    ['/api/rosto', {}, 400, /^caminho inválido$/],
    ['/api/recorte', { caminho: FALTA }, 400, /^caminho inválido$/],
    [
      '/api/recorte',
      { caminho: CLIPE, modo: 'cor' },
      400,
      /^modo desconhecido: "cor" — opções: pessoa, objeto, rapido$/,
    ],
    ['/api/recorte/existente', undefined, 403, /não está numa pasta/],
    [`${EXISTENTE}&modo=toString`, undefined, 400, /^modo desconhecido — opções/],
  ];
  for (const [rota, corpo, esperado, motivo] of casos) {
    const [status, { erro }] = await pedir(rota, corpo);
    assert.equal(status, esperado, rota);
    assert.match(`${erro}`, motivo);
  }
});

test('a video without a face fails its task and says so; with one it gives keys for a 9:16 film', async () => {
  porRostos(CLIPE, [{ t: 0 }]);
  const sem = await acabar('/api/rosto', { caminho: CLIPE });
  assert.deepEqual([sem.estado, sem.semRosto], ['falhou', true]);
  assert.match(`${sem.log}`, /^não achei rosto neste vídeo — /);

  porRostos(CLIPE, [{ t: 0, x: 0.95, y: 0.4, w: 0.1, h: 0.2 }, { t: 0.2 }]);
  const com = await acabar('/api/rosto', { caminho: CLIPE, refazer: true });
  // A 9:16 window over a 16:9 clip is 0.3164 of its width, so its centre can't pass 1 − 0.1582 =
  // 0.8418, though the face lies further right. The full height is visible, hence y 0.5.
  const chaves = [{ t: 0, x: 0.8418, y: 0.5 }];
  // Spreading `com` into the expected value limits the comparison to the fields named after it.
  // One of the two samples has a face, so the coverage is 0.5.
  assert.deepEqual(com, { ...com, estado: 'pronto', chaves, cobertura: 0.5, amostras: 2, duracao: 1 });
});

test('a mask that was made is found again; a cancelled one leaves no mask and no program', async () => {
  const { estado, tipo, mascara } = await acabar('/api/recorte', { caminho: CLIPE });
  assert.deepEqual([estado, tipo, await pedir(EXISTENTE)], ['pronto', 'recorte', [200, { mascara }]]);

  const [, { id }] = await pedir('/api/recorte', { caminho: CLIPE, modo: 'objeto' });
  // Two of thirty frames are 6.67 percent, reported as 6. Waiting for it ensures that the cancel
  // hits a task in the middle of its work.
  await esperar(
    'two frames of thirty',
    async () => (await pedir(`/api/tarefa?id=${id}`))[1].progresso === 6,
    PRAZO_LONGO,
  );
  // Counted before the cancel, so that the zero awaited below proves that the cancel ended them.
  assert.equal((await vivosCom(homedir())).length, 2);
  await pedir('/api/cancelar', { id });
  await esperar('both ffmpegs to end', async () => !(await vivosCom(homedir())).length);
  // Asked with its own mode, because the finished mask of the first task still exists under the
  // default one.
  assert.deepEqual(await pedir(`${EXISTENTE}&modo=objeto`), [200, { mascara: null }]);
});
