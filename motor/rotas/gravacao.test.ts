/*
 * Drives sound recording over an engine's HTTP routes with simulated inputs: metering, takes,
 * spoken commands, refusals, and what is left when an engine dies. One engine is shared by the
 * whole file, so a take left running in one test would show in another's counts. Tests about a
 * dying engine start a second one and kill it; the shared one can then be asked for what was left
 * behind. gravando starts a take and waits until it holds sound, and caida uses it to leave such
 * an unfinished take.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { after, before, test } from 'node:test';
import { numero } from '../../comum/numeros.ts';
import { registro } from '../../comum/registro.ts';
import { esperar } from '../../testes/esperar.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { medirDuracao } from '../lib/gravacao/audio.ts';
import { exigirPrograma, rodarPrograma } from '../lib/sistema/processo.ts';

const SIMULADO = { QUOBRIN_AUDIO_SIMULADO: '1' };
const TOM = { trilha: 'a1', entrada: 'simulado:tom' };

let motor: Motor;
before(async () => {
  motor = await subirMotor(SIMULADO);
});
after(() => motor.parar());

/**
 * Given as a function because motor has no value until the before hook has run.
 */
const { pedir, acabar } = perguntarA(() => motor);

/** A take that holds more than half a second. */
async function gravando(rota: string, corpo: object, de = motor): Promise<{ id: unknown; arquivo: string }> {
  // Hides the outer pedir on purpose: the polls must go to the engine that records, which may not
  // be the shared one.
  const { pedir } = perguntarA(() => de);
  const [, { id, arquivo }] = await pedir(rota, corpo);
  await esperar(
    'sound',
    async () => numero((await pedir(`/api/gravacao/estado?id=${id}`))[1].gravadoS) > 0.5,
  );
  return { id, arquivo: String(arquivo) };
}

test('an input is armed, recorded and stopped, and the engine is busy meanwhile', async () => {
  await pedir('/api/gravacao/escutar', { entrada: 'simulado:esquerdo', canais: 2 });
  // esperar hands back the first truthy value, so the callback returns the reading itself and not
  // just true.
  const nivel = await esperar('the meter', async () => {
    const lido = registro((await pedir('/api/gravacao/escuta'))[1].nivel);
    return numero(lido.quando) > 0 && lido;
  });
  // This input sounds on the left only: its peak rounds to -6, while the silent right side reads
  // exactly -99.
  assert.deepEqual([Math.round(numero(nivel.picoE)), nivel.picoD], [-6, -99]);

  const { id, arquivo } = await gravando('/api/gravacao/iniciar', TOM);
  // Starting the take has ended the listening, without a call to desarmar.
  assert.deepEqual(await pedir('/api/gravacao/escuta'), [200, { escutando: false }]);
  assert.deepEqual((await pedir('/api/ocupado'))[1], {
    rodando: 1,
    tarefas: [{ id, tipo: 'gravacao', saida: arquivo }],
  });
  // The routes for speech delete what they stop.
  assert.deepEqual(await pedir('/api/voz/ouvir/parar', { id }), [
    400,
    { erro: 'esta gravação não existe (já parou?)' },
  ]);

  const [, take] = await pedir('/api/gravacao/parar', { id });
  assert.deepEqual([take.estado, registro(take.diagnostico).veredito], ['pronto', 'Take íntegro.']);
  // The state route still knows the take after its stop, and answers with the finished one.
  assert.equal((await pedir(`/api/gravacao/estado?id=${id}`))[1].duracao, take.duracao);
  assert.equal((await pedir('/api/ocupado'))[1].rodando, 0);
});

test('what was recorded until the power went is offered by the next engine', async () => {
  const { id, arquivo } = await caida();
  const [, take] = await pedir('/api/gravacoes-abertas/recolher', { id });
  assert.deepEqual([take.estado, take.arquivo, take.interrompida], ['pronto', arquivo, true]);
  assert.match(String(take.aviso), /^a gravação PAROU SOZINHA aos \d/);
  assert.deepEqual((await pedir('/api/gravacoes-abertas'))[1].ids, []);
});

test('a take of which nothing is left is offered only once', async () => {
  const { id, arquivo } = await caida();
  // With the file gone the collection fails with 400, yet it must still drop the id, or every
  // later page would be offered a take that can't be had.
  await rm(arquivo);
  assert.equal((await pedir('/api/gravacoes-abertas/recolher', { id }))[0], 400);
  assert.deepEqual((await pedir('/api/gravacoes-abertas'))[1].ids, []);
});

/** A take whose engine was killed in the middle of it. */
async function caida(): ReturnType<typeof gravando> {
  const caido = await subirMotor(SIMULADO);
  const gravada = await gravando('/api/gravacao/iniciar', TOM, caido);
  // While the second engine lives, its take is not offered by the shared one; the same question
  // after the kill gives the id.
  assert.deepEqual((await pedir('/api/gravacoes-abertas'))[1].ids, []);
  // Subscribed before the kill, so that the close event can't pass unheard.
  const fim = once(caido.processo, 'close');
  caido.processo.kill('SIGKILL');
  await esperar('the engine to be gone', fim);
  assert.deepEqual((await pedir('/api/gravacoes-abertas'))[1].ids, [gravada.id]);
  return gravada;
}

test('what can not be recorded is refused, and a cancelled take leaves nothing', async () => {
  // Each body breaks one rule: no track, an input that isn't there, and channel 9 of an input that
  // has 8.
  for (const [corpo, erro] of [
    [{ entrada: 'simulado:tom' }, 'gravação precisa saber em qual trilha entra'],
    [{ ...TOM, entrada: 'Mesa' }, 'não achei a entrada "Mesa" — a placa foi desconectada?'],
    [{ ...TOM, entrada: 'simulado:oito', canal: 9 }, '"simulado:oito" tem 8 canal(is); o canal 9 não existe'],
  ] as const)
    assert.deepEqual(await pedir('/api/gravacao/iniciar', corpo), [400, { erro }]);
  const [, { id, arquivo }] = await pedir('/api/gravacao/iniciar', TOM);
  assert.deepEqual(await pedir('/api/gravacao/cancelar', { id }), [200, { ok: true, id }]);
  assert.deepEqual(await pedir(`/api/gravacao/estado?id=${id}`), [404, { erro: 'esta gravação não existe' }]);
  assert.equal(existsSync(String(arquivo)), false);
});

test('what was spoken is deleted, also when it is too short or can not be transcribed', async () => {
  const comando = await gravando('/api/voz/ouvir/iniciar', {});
  const { tipo, estado, log } = await acabar('/api/voz/ouvir/parar', { id: comando.id, idioma: 'xx' });
  // No model is installed here. A language that does not exist would have been refused before that.
  assert.deepEqual([tipo, estado, /idioma/.test(String(log))], ['comando-voz', 'falhou', false]);

  // Stopped right after its start, without the wait for sound that gravando does, so there is too
  // little to hear.
  const [, curto] = await pedir('/api/diretor/ouvir/iniciar', { entrada: 'simulado:travado' });
  assert.deepEqual(await pedir('/api/diretor/ouvir/parar', { id: curto.id }), [
    400,
    { erro: 'não deu para ouvir — segure o botão enquanto fala' },
  ]);
  await esperar(
    'the sounds to go',
    () => ![comando, curto].some(({ arquivo }) => existsSync(String(arquivo))),
  );
});

// A process can handle SIGTERM and tidy up, but SIGKILL gives it no chance to run anything, so
// what happens then can't depend on the engine's own exit code path.
for (const sinal of ['SIGTERM', 'SIGKILL'] as const)
  test(`after the engine's ${sinal} nothing records on, the take plays and speech is gone`, async (t) => {
    const mortal = await subirMotor(SIMULADO);
    t.after(() => mortal.parar());
    const [take, fala] = await Promise.all([
      gravando('/api/gravacao/iniciar', TOM, mortal),
      gravando('/api/voz/ouvir/iniciar', {}, mortal),
    ]);
    await mortal.pedir('/api/gravacao/escutar', { entrada: 'simulado:travado' });
    // The children are listed before the kill: once their parent is dead they get another one, and
    // pgrep -P would no longer find them.
    const { stdout } = await exigirPrograma('pgrep', ['-P', String(mortal.processo.pid)]);
    // pgrep prints one pid a line and ps takes them joined by commas: 41 and 42 on two lines
    // become "41,42".
    const filhos = stdout.trim().replaceAll('\n', ',');

    mortal.processo.kill(sinal);
    await esperar('recorders, cards and watchers to end', async () => {
      // The = after stat leaves out the header, so once all of the pids are gone the output is
      // empty and counts as ended. A line such as "S+" keeps the wait going, and "Z+" does not.
      const { stdout: estados } = await rodarPrograma('ps', ['-o', 'stat=', '-p', filhos]);
      // A zombie has ended, and only waits to be collected.
      return !/^\s*[^Z\s]/m.test(estados);
    });
    // Less is asked for than the 0.5 s that gravando waited for, as the last moments may not have
    // reached the disk.
    assert.ok((await medirDuracao(take.arquivo)) > 0.3);
    assert.equal(existsSync(fala.arquivo), false);
  });
