/*
 * Checks the catalogue against things installed while the program runs, and the way a local engine
 * is found, started or reported as failed. The engine tests use real ports and a real process: one
 * port is held by a foreign server, one by a started engine, and one number is impossible. What a
 * test starts it also has to stop, since the engine is detached and would live on.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { registro } from '../../comum/registro.ts';
import * as luts from '../../motor/lib/clipe/luts.ts';
import { pastaDeModelos } from '../../motor/lib/modelos.ts';
import { chamar, recusa } from '../../testes/agente.ts';
import { PRAZO_LONGO } from '../../testes/esperar.ts';
import { fingirModelo } from '../../testes/whisper.ts';
import { garantirMotor, liberarProjeto } from './catalogo/motor.ts';
import { abrirPainel, catalogo } from './catalogo.ts';

test('the catalogue shows what was installed since the last call', async () => {
  // A tool without properties accepts an argument it does not know.
  const antes = await chamar(catalogo, { qualquer: 1 });
  // The measured figures are split off so that the remaining fields can be compared exactly.
  const { medido, ...pausas } = antes.perfisCorte[0]!;
  assert.equal(registro(medido).materiais, 6, 'the measured figures ship with the engine');
  assert.deepEqual(pausas, {
    id: 'pausas',
    nome: 'Pausas entre frases',
    limiarDbAbaixoDoPico: 32,
    pausaMinimaS: 0.35,
    margemS: 0.08,
  });
  assert.deepEqual([antes.estilosLegenda.length, antes.formatosCapa[0]?.tamanho], [34, '1280×720']);
  assert.match(String(antes.modelosLegenda[2]?.comoBaixar), /baixar medium --sim$/);

  // A model file and an empty .cube file are put where the engine looks, and the second call has
  // to see both. A list kept from the first call would fail here.
  fingirModelo(join(pastaDeModelos(), 'ggml-medium.bin'));
  await mkdir(luts.dir(), { recursive: true });
  await writeFile(join(luts.dir(), 'minha.cube'), '');
  const depois = await chamar(catalogo);
  assert.ok(depois.luts.some(({ id }) => id === 'lut:minha.cube'));
  const { instalado, comoBaixar } = depois.modelosLegenda[2]!;
  assert.deepEqual([instalado, comoBaixar], [true, undefined]);
});

test('another program on the port is not taken for the engine, and a running engine is used', async (t) => {
  // Status 200 and valid JSON are not enough: pastas is a text here, and garantirMotor wants an
  // array. Port 0 lets the system pick a free one.
  const outro = createServer((_, resposta) => resposta.end('{"pastas":"nenhuma"}')).listen(0, '127.0.0.1');
  t.after(() => outro.close().closeAllConnections());
  await once(outro, 'listening');
  const ocupada = Number(Object(outro.address()).port);
  const { porta, pid } = await garantirMotor(ocupada);
  // The pid is there because this call started the engine. Without the kill the detached process
  // would outlast the test.
  t.after(() => process.kill(pid!));
  assert.ok(porta > ocupada);
  // The exact comparison shows that no pid comes back when an engine was already running.
  assert.deepEqual(await garantirMotor(porta, PRAZO_LONGO), { porta });

  // The file exists and is valid JSON, so the refusal is about where it lies, and the engine's own
  // words reach the caller.
  const solto = join(homedir(), 'solto.qbrn.json');
  await writeFile(solto, '{"trilhas":[]}');
  await assert.rejects(liberarProjeto(porta, solto), /só abro projetos/);
});

test('a missing project is refused before the engine starts, and an engine that fails says so', async () => {
  // Ports end at 65535, so the probe fails and the engine that is then started cannot listen. The
  // first refusal below comes before this value is used.
  process.env.QUOBRIN_PORTA = '99999';
  assert.equal(
    await recusa(abrirPainel, { projeto: '/nada.qbrn.json' }),
    'projeto não existe: /nada.qbrn.json',
  );
  assert.equal(await recusa(abrirPainel, {}), 'o motor do Quobrin saiu com código 1 antes de subir');
});
