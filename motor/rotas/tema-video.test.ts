/*
 * Runs the whole path from a text to finished projects against a real engine, with fakes for the
 * video bank, the audio engine and the speech recognition. The engine is started once and shared
 * by both tests, with the bank's key already stored in its settings. `acabar` sends a request and
 * gives back the task once it has ended, so success and failure are read from the same fields. The
 * second test also works from outside the engine: it finds a running process and kills it.
 */
import assert from 'node:assert/strict';
import { copyFile, readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import type { VideoDoTema } from '../../comum/api.ts';
import type { Registro } from '../../comum/registro.ts';
import { salvo } from '../../testes/agente.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { som } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { type BancoFingido, CHAVE_DO_BANCO, fingirPexels } from '../../testes/pexels.ts';
import { fingirMotorDeAudio } from '../../testes/vozes.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP } from '../../testes/whisper.ts';
import { exigirPrograma } from '../lib/sistema/processo.ts';

const ROTA = '/api/tema-video';
const TEXTO =
  'Regar demais mata a planta, mesmo a que parece pedir água todos os dias. Espere a terra secar.';

const audio = fingirMotorDeAudio();
let banco: BancoFingido;
let motor: Motor;
const { pedir, acabar } = perguntarA(() => motor);

// The fakes come first, because the engine is told the bank's address in its environment at the
// start. The key goes in through the settings route, as it would from the page.
before(async () => {
  fingirModelo();
  fingirWhisper({ segmentos: [[[' olá', 0, 900]]] });
  banco = await fingirPexels();
  // In this form the receipt takes the address for another machine.
  const QB_PEXELS_BASE = banco.env.QB_PEXELS_BASE.replace('127.0.0.1', '[::ffff:127.0.0.1]');
  motor = await subirMotor({ ...SEM_WHISPER_DO_APP, QB_PEXELS_BASE });
  await pedir('/api/config', { chavePexels: CHAVE_DO_BANCO });
});
after(async () => {
  await motor.parar();
  banco.fechar();
});

test('a text becomes a project for each format, and no answer holds the key', async () => {
  // The music lies right in the home folder, which no call may have as a folder, so the path of
  // the file itself has to be what is opened. The empty `pasta` opens nothing, since it is no
  // absolute path.
  const musica = join(homedir(), 'música.wav');
  await copyFile(await som(), musica);
  const pedido = { roteiro: TEXTO, formatos: ['9:16', '16:9'], pasta: '', musica, creditoMusica: 'Ana' };
  const tarefa = await acabar(ROTA, pedido);
  assert.equal(tarefa.estado, 'pronto', String(tarefa.erro));
  const { projetos, cenas, creditos, textoCreditos, avisos, bancoUsado } = tarefa.resultado as VideoDoTema;
  assert.deepEqual([cenas.length, bancoUsado, avisos], [2, 4, undefined]);
  const lidos = await Promise.all(projetos.map(({ projeto }) => salvo(projeto)));
  assert.deepEqual(
    lidos.map(({ formato }) => formato),
    ['9:16', '16:9'],
  );
  // Track 1 holds the narration. Equal paths in both projects show that the formats share one set
  // of audio files.
  const [narracao, outra] = lidos.map(({ trilhas }) => trilhas[1]!.clipes.map(({ caminho }) => caminho));
  assert.deepEqual(narracao, outra);
  // Clips and texts are added up so that one list of counts covers tracks of either kind.
  for (const { trilhas } of lidos)
    assert.deepEqual(
      trilhas.map(({ clipes, textos }) => clipes.length + textos.length),
      [2, 2, 2, 1],
    );
  assert.equal(await readFile(creditos, 'utf8'), textoCreditos);

  const [, recibo] = await pedir('/api/rede');
  // The set folds repeated searches into one label. Any other outside connection would add a
  // second label, and no connection at all would leave the list empty; both fail.
  const rotulos = (recibo.externas as Registro[]).map(({ rotulo }) => rotulo);
  assert.deepEqual(
    [...new Set(rotulos)],
    ['Do tema ao vídeo — busca no banco de vídeos Pexels (pedido seu)'],
  );
  assert.ok(!`${JSON.stringify([tarefa, recibo])}${motor.texto()}`.includes(CHAVE_DO_BANCO));
});

test('a refusal, and an assembly that breaks off, end the task with their sentence', async () => {
  // The request itself is accepted and gets a task; the refusal of the folder shows only in how
  // that task ends.
  const { estado, erro } = await acabar(ROTA, { roteiro: TEXTO, pasta: homedir() });
  assert.equal(estado, 'falhou');
  assert.match(String(erro), /^a pasta de material ".+" está fora das pastas que o Quobrin abriu/);

  // The fake hangs on this call, which keeps the tool alive long enough to be killed. `acabar` is
  // not awaited yet, since the task can't end before that.
  audio.encenar({ presa: true });
  const fim = acabar(ROTA, { roteiro: 'Outro texto.' });
  const { pid } = await esperar('the narration', () => audio.chamadas()[0], PRAZO_LONGO);
  // The test knows only the pid of the audio program, and its parent is the process to kill.
  // `ppid=` prints the number without a heading. SIGKILL leaves that process no chance to report,
  // so the sentence checked below has to come from the engine.
  const { stdout } = await exigirPrograma('ps', ['-o', 'ppid=', '-p', `${pid}`]);
  process.kill(Number(stdout), 'SIGKILL');
  assert.equal((await fim).erro, 'a montagem parou no meio — tente de novo');
});
