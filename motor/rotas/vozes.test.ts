/*
 * Checks narration and the local audio engine through the routes of a real engine, first with
 * neither of them present and then with fakes for both. In the first test each route has to refuse
 * with its own status and reason. In the second, three jobs are sent to the fake audio engine,
 * whose staged outcomes are used up in the order of the calls. That order decides which job hangs,
 * which fails and which succeeds.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { fingirMotorDeAudio, fingirVozesDoSistema } from '../../testes/vozes.ts';
import { PASTA_VOZ } from '../lib/gravacao/som-gerado.ts';
import { vive } from '../lib/sistema/dono.ts';

const amostra = join(homedir(), 'Downloads', 'amostra.wav');
mkdirSync(dirname(amostra), { recursive: true });
// An empty file is enough for a sample, because the audio engine that gets it is a fake.
writeFileSync(amostra, '');
const CLONE = { dono: 'Zé da Silva', amostra, autorizacao: true };

async function pedir(motor: Motor, rota: string, corpo?: object) {
  const resposta = await motor.pedir(`/api/${rota}`, corpo);
  // The body is spread after the status, so a field named `status` in an answer would replace the
  // HTTP one.
  return { status: resposta.status, ...JSON.parse(await resposta.text()) };
}

// The expected refusals say that system voices exist on macOS and Windows, so only Linux can show
// them.
test('without voices and audio engine, every route says why', {
  skip: process.platform !== 'linux',
}, async (t) => {
  const motor = await subirMotor({ QUOBRIN_MOTOR_AUDIO: '' });
  t.after(motor.parar);
  const semMotor = /^o motor de áudio local não está instalado em .*quobrin-audio$/;
  // Two cases fix the order of the checks. An unknown language gives 400 even where no voices
  // exist, and a sample outside the allowed folders gives 403 before the missing audio engine is
  // noticed.
  const casos: [rota: string, corpo: object | undefined, status: number, erro: RegExp][] = [
    ['vozes', undefined, 501, /existe no macOS e no Windows/],
    ['vozes?idioma=xx', undefined, 400, /idioma "xx" não existe/],
    ['narrar', { texto: 'Olá' }, 501, /existe no macOS e no Windows/],
    ['audio-local/falar', { texto: 'Olá' }, 503, semMotor],
    ['audio-local/trilha', { descricao: 'pop' }, 503, semMotor],
    ['audio-local/clonar', CLONE, 503, semMotor],
    ['audio-local/clonar', { ...CLONE, amostra: '/etc/voz.wav' }, 403, /não está numa pasta/],
  ];
  for (const [rota, corpo, status, erro] of casos) {
    const resposta = await pedir(motor, rota, corpo);
    assert.equal(resposta.status, status, rota);
    assert.match(resposta.erro, erro);
  }
  const { pronto, vozes } = await pedir(motor, 'audio-local');
  // None of the refused requests may have left a task running.
  assert.deepEqual([pronto, vozes, (await pedir(motor, 'ocupado')).rodando], [false, [], 0]);
});

test('with them a text is narrated, and the audio engine works in tasks that can fail or be cancelled', async (t) => {
  const { encenar, chamadas } = fingirMotorDeAudio();
  const motor = await subirMotor(fingirVozesDoSistema().env);
  t.after(motor.parar);
  const fimDe = ({ id }: { id: string }) =>
    esperar('the task to end', async () => {
      const tarefa = await pedir(motor, `tarefa?id=${id}`);
      return tarefa.estado !== 'rodando' && tarefa;
    });

  // The request names a `pasta`, but the file has to land in the engine's own voice folder: the
  // route doesn't pass that field on.
  const narrada = await pedir(motor, 'narrar', { texto: 'Olá', voz: 'Luciana', pasta: dirname(amostra) });
  assert.deepEqual([narrada.voz, dirname(narrada.arquivo)], ['Luciana (Português (Brasil))', PASTA_VOZ()]);
  const errada = await pedir(motor, 'narrar', { texto: 'Hi', voz: 'Zé', idioma: 'en' });
  assert.deepEqual([errada.status, errada.vozes], [400, ['Samantha', 'Eddy (English (US))', 'Albert']]);
  // Consent has to be the value true; the text 'true' doesn't count.
  assert.equal((await pedir(motor, 'audio-local/clonar', { ...CLONE, autorizacao: 'true' })).status, 400);

  // The first call, the music, hangs; the second, the speech, fails with this output; the clone
  // has nothing staged and succeeds.
  encenar({ presa: true }, { status: 1, stdout: 'carregando\n🔴 sem memória' });
  const { id } = await pedir(motor, 'audio-local/trilha', { descricao: 'pop' });
  const falha = await pedir(motor, 'audio-local/falar', { texto: 'Olá', voz: 'neural:bruno' });
  const clone = await pedir(motor, 'audio-local/clonar', CLONE);
  // The music is cancelled only once its program has started, because a task without a process
  // can't be cancelled.
  const { pid } = await esperar('the music to start', () => chamadas()[0]);
  assert.equal((await pedir(motor, 'cancelar', { id })).status, 200);
  await esperar('its program to be gone', async () => !(await vive({ pid, inicio: null })));
  assert.equal((await fimDe({ id })).estado, 'cancelado');
  const { estado, log } = await fimDe(falha);
  // The program's output has no line break at its end, so this also checks that the engine's
  // sentence starts on a line of its own.
  assert.deepEqual(
    [estado, log],
    ['falhou', 'carregando\n🔴 sem memória\no motor de áudio recusou (sem memória)'],
  );
  const { tipo, progresso, resultado } = await fimDe(clone);
  assert.deepEqual([tipo, progresso, resultado.voz], ['clone-de-voz', 100, 'neural:ze-da-silva']);
  assert.equal((await pedir(motor, 'audio-local')).vozes[0].id, 'neural:ze-da-silva');
});
