// A talk becomes a measured delivery: through the official client, and through the engine's route.

import assert from 'node:assert/strict';
import { copyFile, mkdir, readdir, readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { PlanoVerificado, RespostaTarefa } from '../comum/api.ts';
import { planoDe } from './agente/planos.ts';
import { conectar } from './agente/programa.ts';
import { pastaNova } from './agente.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { type Motor, subirMotor } from './motor.ts';
import { type Dito, fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP, somDeFala } from './whisper.ts';

/** A plan hears, encodes and measures, and each of them may take as long as elsewhere. */
const PRAZO_DO_PLANO = 3 * PRAZO_LONGO;

type Verificado = Pick<PlanoVerificado, 'verificacao' | 'jaAplicado'>;

/** A word of one second at each of these moments. Keep it short: its film is full size. */
async function umaFala(pasta: string, ...momentos: number[]): Promise<string> {
  // Give at least one moment, in ascending order, because the last one sets the length of the
  // sound: 0 and 2.5 make 3.5 s.
  const falas = momentos.map((de): [number, number] => [de, de + 1]);
  fingirModelo();
  // Milliseconds here, seconds above. The speech at 2.5 s has its words at 2500, 2750 and 3000,
  // and ends at 3500.
  const ditos = (de: number): Dito[] => [
    [' Bom', de, de + 250],
    [' dia,', de + 250, de + 500],
    [' pessoal', de + 500, de + 1000],
  ];
  fingirWhisper({ segmentos: falas.map(([de]) => ditos(de * 1000)) });
  const arquivo = join(pasta, 'fala.wav');
  await mkdir(pasta, { recursive: true });
  await copyFile(await somDeFala(falas.at(-1)![1], ...falas), arquivo);
  return arquivo;
}

/**
 * The names are compared as an exact, ordered list, so a failed check, an absent one and an
 * unexpected extra all break it. The whole verification is printed as the message.
 */
function exigirAprovado({ verificacao }: Verificado, ...alemDoFilme: string[]): void {
  const aprovados = verificacao.oraculos.filter(({ ok }) => ok).map(({ oraculo }) => oraculo);
  assert.deepEqual(
    [verificacao.ok, aprovados],
    [true, ['loudness', 'picoReal', 'duracao', ...alemDoFilme]],
    JSON.stringify(verificacao),
  );
}

async function verificar(
  motor: Motor,
  corpo: object,
): Promise<RespostaTarefa<{ resultado: PlanoVerificado }>> {
  const { id } = await (await motor.pedir('/api/plano/verificar', corpo)).json();
  // False keeps the wait going while the task runs. A task that failed is returned like any other,
  // and it is for the caller to look at `estado` or `log`.
  const terminada = async () => {
    const tarefa = await (await motor.pedir(`/api/tarefa?id=${id}`)).json();
    return tarefa.estado !== 'rodando' && tarefa;
  };
  return esperar('the plan to end', terminada, PRAZO_DO_PLANO);
}

test('an agent plans and verifies a talk; the same call, sent meanwhile, waits and repeats nothing', async (t) => {
  const arquivo = await umaFala(pastaNova(), 0, 2.5);
  const { chamar, cliente, fechar } = await conectar(SEM_WHISPER_DO_APP);
  t.after(fechar);
  const pedido = { receita: 'podcast', arquivo, rapido: true };
  const { plano, hash } = await chamar<Pick<PlanoVerificado, 'plano' | 'hash'>>('planejar', pedido);
  const executar = () =>
    chamar<Verificado>(
      'executar_plano',
      { projeto: plano.projeto, plano, verificar: true },
      { timeout: PRAZO_DO_PLANO },
    );
  // Both calls leave before either has an answer, so the second meets the first still at work. The
  // ping shares their connection and has to be answered as well.
  const [primeira, segunda] = await Promise.all([executar(), executar(), cliente.ping()]);
  exigirAprovado(primeira, 'legibilidade', 'palavraCortada');
  assert.equal(primeira.verificacao.planoOriginal, hash);
  // An equal `levouMs` shows that the second call received the first one's measurements; a run of
  // its own would have been timed anew.
  assert.deepEqual([segunda.jaAplicado, segunda.verificacao.levouMs], [true, primeira.verificacao.levouMs]);
});

test('the route does the same, inside the folders that the person opened', async (t) => {
  const arquivo = await umaFala(join(homedir(), 'Downloads'), 0);
  const motor = await subirMotor(SEM_WHISPER_DO_APP);
  t.after(motor.parar);
  // These are turned away before any task exists: nothing to plan from, a plan that is not whole,
  // and a file outside the opened folders.
  const recusados: [corpo: object, status: number][] = [
    [{}, 400],
    [{ plano: { passos: [] } }, 400],
    [{ receita: 'reel', arquivo: '/etc/fala.wav' }, 403],
  ];
  for (const [corpo, status] of recusados)
    assert.equal((await motor.pedir('/api/plano/verificar', corpo)).status, status);

  const fora = pastaNova();
  const projeto = join(fora, 'a.qbrn.json');
  // Here the forbidden path sits inside a step of the plan, so the request is accepted and the
  // task fails. The folder must stay empty, which shows that nothing was written first.
  const deFora = await verificar(motor, { projeto, plano: planoDe(['criar_projeto', { caminho: projeto }]) });
  assert.deepEqual([deFora.estado, await readdir(fora)], ['falhou', []]);
  assert.match(deFora.log, /está fora das pastas/);

  const { resultado, log } = await verificar(motor, { receita: 'podcast', arquivo });
  // Without a result the assertion prints the task's log, which tells more than a missing value.
  assert.ok(resultado, log);
  exigirAprovado(resultado, 'legibilidade');
  assert.deepEqual([resultado.fonte, resultado.jaAplicado], ['receita', false]);
  // Read before the repeated request and compared after it: the second run must report the work as
  // done and leave the delivered project as it was.
  const entregue = await readFile(resultado.projeto, 'utf8');
  assert.equal((await verificar(motor, { receita: 'podcast', arquivo })).resultado?.jaAplicado, true);
  assert.equal(await readFile(resultado.projeto, 'utf8'), entregue);
});
