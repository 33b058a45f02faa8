/*
 * Takes clip generation through a real engine that talks to a fake service. Both tests share that
 * engine, its settings and its record of spending, so their order matters: the first begins
 * without a key, stores one and spends, and the second then damages the record. The key is
 * searched for in the collected answers and in the engine's own output.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { CHAVE_VEO, fingirVeo, type ServicoVeo } from '../../testes/veo.ts';
import { pastaDados } from '../lib/sistema/plataforma.ts';

const LITE = 'veo-3.1-lite-generate-preview';

let servico: ServicoVeo;
let motor: Motor;
before(async () => {
  servico = await fingirVeo(await video());
  motor = await subirMotor(servico.env);
});
after(async () => {
  servico.fechar();
  await motor.parar();
});

/**
 * The engine is passed as a function because `motor` has no value until `before` has run.
 */
const { pedir, acabar } = perguntarA(() => motor);

test('a clip is made with the stored key, which no answer, task or log ever shows', async () => {
  const semChave = { temChave: false, teto: 5, gastoHoje: 0, duracoes: [4, 6, 8], config: { teto: 5 } };
  assert.deepEqual(await pedir('/api/veo/estado?modelos=1'), [200, semChave]);
  const { estado, codigo, log, erro } = await acabar('/api/veo/gerar', { prompt: 'uma xícara' });
  assert.deepEqual([estado, codigo, log], ['falhou', 'sem_chave', erro]);
  // Without a key the request has to fail before the service hears of it.
  assert.deepEqual(servico.pedidos, []);

  const ditos = [await pedir('/api/config', { chaveGemini: CHAVE_VEO, veo: { teto: 0.3 } })];
  const conectado = await pedir('/api/veo/estado?modelos=1');
  const { modelos, ...fatos } = conectado[1];
  const config = { teto: 0.3 };
  assert.deepEqual(fatos, { ...semChave, temChave: true, teto: 0.3, config, padrao: LITE });
  assert.equal((modelos as unknown[]).length, 3);

  // '../x' is no model id and no preferred model is stored, so the choice falls to the cheapest
  // one. Its 4 seconds cost 0.20 of the 0.30 allowed for the day.
  const pronta = await acabar('/api/veo/gerar', { prompt: 'uma xícara', modelo: '../x', segundos: 4 });
  const { id, saida, terminouEm, ...resto } = pronta;
  const feito = { tipo: 'veo', fase: 'pronto', usd: 0.2, modelo: LITE, segundos: 4 };
  assert.deepEqual(resto, { ...feito, estado: 'pronto', progresso: 100, log: '' });
  assert.match(String(saida), /[\\/]Quobrin[\\/]IA[\\/]veo-\d{8}-\d{6}-[\da-z-]{3}\.mp4$/);
  assert.deepEqual(readFileSync(String(saida)), readFileSync(await video()));

  // Only 0.10 is left for today, so a second clip would pass the limit.
  const passou = await acabar('/api/veo/gerar', { prompt: 'outra xícara' });
  assert.match(String(passou.erro), /^passaria do teto de US\$ 0,30 por dia \(hoje já foram US\$ 0,20;/);
  servico.responder('lista', [400, 'API key not valid']);
  const recusada = await pedir('/api/veo/estado?modelos=1');
  // The service refuses the key, yet the state still answers 200: the reason comes as `codigo`,
  // beside the spending, which is read from disk.
  assert.deepEqual([recusada[0], recusada[1].codigo, recusada[1].gastoHoje], [200, 'chave', 0.2]);

  ditos.push(conectado, recusada, await pedir('/api/rede'));
  assert.ok(!JSON.stringify([ditos, pronta, passou]).includes(CHAVE_VEO));
  assert.ok(!motor.texto().includes(CHAVE_VEO));
});

test('a damaged record of what was spent is no day without spending', async () => {
  // Cut-off JSON stands for a damaged file. The spending then has to be null, not 0, and
  // generating has to stop with the same sentence, or the daily limit would no longer hold.
  writeFileSync(join(pastaDados(), 'veo-gastos.json'), '[{');
  const [, { gastoHoje, codigo, erro }] = await pedir('/api/veo/estado');
  assert.deepEqual([gastoHoje, codigo], [null, 'gastos']);
  assert.equal((await acabar('/api/veo/gerar', { prompt: 'uma xícara' })).erro, erro);
});
