// Recording sound on a track, with the engine's simulated sound card.

import assert from 'node:assert/strict';
import { after, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { montarBancada, porProjeto } from './bancada.ts';

const SEM_PLACA = { skip: process.platform === 'win32' && 'the simulated card needs a named pipe' };

const { motor, abrir, desmontar } = await montarBancada({ QUOBRIN_AUDIO_SIMULADO: '1' });
after(desmontar);

const ler = async (rota: string) => JSON.parse(await (await motor.pedir(`/api/${rota}`)).text());
/** Also of a toast that has left by now. */
const diz = (pagina: Page, onde: string, hasText: string | RegExp) =>
  pagina.locator(onde, { hasText }).waitFor({ state: 'attached' });
const clipes = (pagina: Page) =>
  pagina.evaluate(() => window.APP.projeto.trilhas.map((trilha) => trilha.clipes.length));

async function armada(t: TestContext): Promise<Page> {
  const { pagina, erros } = await abrir({
    largura: 1024,
    altura: 700,
    antes: (nova) => nova.emulateMedia({ reducedMotion: 'reduce' }),
  });
  t.after(async () => {
    await pagina.context().close();
    assert.deepEqual(erros, []);
  });
  await porProjeto(pagina, { trilhas: ['a', 'b'].map((id) => ({ id, tipo: 'audio', nome: `Voz ${id}` })) });
  await pagina.keyboard.press('r');
  await diz(pagina, '#aviso', 'arme uma trilha de áudio primeiro');
  await pagina.hover('.cabeca[data-trilha=b]');
  await pagina.click('.cabeca[data-trilha=b] .armar');
  await diz(pagina, '#rec-trilha', 'Voz b');
  return pagina;
}

async function escolher(pagina: Page, perfil: string): Promise<void> {
  const nome = await pagina.evaluate(
    (id) => window.REC.entradas.find((entrada) => entrada.id === id)!.nome,
    `simulado:${perfil}`,
  );
  await pagina.selectOption('#rec-fonte', nome);
}

/** Starts a take, and waits until it holds half a second of sound. */
async function gravar(pagina: Page): Promise<void> {
  await pagina.keyboard.press('r');
  await diz(pagina, '#rec-tempo', /^(?!00:00,[0-4])/);
}

test(
  'a take lands at the playhead plus its latency, on the track that it started on',
  SEM_PLACA,
  async (t) => {
    const pagina = await armada(t);
    await escolher(pagina, 'oito');
    await pagina.selectOption('#rec-canal', '8');
    await escolher(pagina, 'tom');
    await pagina.locator('#rec-canal').waitFor({ state: 'hidden' });
    await diz(pagina, '#rec-pico', /pico -1\d\.\d dBFS/);
    await pagina.selectOption('#rec-fonte', '__ajuda__');
    await diz(pagina, '#dialogo', 'Gravar o som do computador');
    await pagina.keyboard.press('Escape');
    assert.notEqual(await pagina.inputValue('#rec-fonte'), '__ajuda__');

    await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
    await pagina.click('[data-pane=gravacao]');
    await pagina.selectOption('#cfg-canais', '2');
    await diz(pagina, '#rec-canais .on', 'Estéreo');
    await pagina.keyboard.press('Escape');

    await pagina.evaluate(() => window.QTL.cursor(10));
    await gravar(pagina);
    await pagina.hover('.cabeca[data-trilha=a]');
    await pagina.click('.cabeca[data-trilha=a] .armar');
    await diz(pagina, '#rec-trilha', 'Voz a');
    await pagina.keyboard.press('r');
    await diz(pagina, '#rec-estado', 'Take íntegro.');
    const { take, clipe, passos } = await pagina.evaluate(() => ({
      take: window.REC.ultimoTake!,
      clipe: window.APP.projeto.trilhas[1]!.clipes[0]!,
      passos: window.APP.desfazer.map(({ rotulo }) => rotulo),
    }));
    assert.ok(take.latenciaMs > 0);
    assert.deepEqual(
      [clipe.caminho, Math.round(clipe.inicio * 1000), clipe.saida, take.op.canal, passos],
      [take.arquivo, 10_000 + take.latenciaMs, take.duracao, null, ['gravação']],
    );

    // With its track gone the take goes to another, and disarming waits for it.
    await gravar(pagina);
    await pagina.evaluate(() => window.mudar('remover', () => window.APP.projeto.trilhas.shift()));
    await pagina.click('#rec-desarmar');
    await pagina.locator('#rec-barra').waitFor({ state: 'hidden' });
    assert.deepEqual(await clipes(pagina), [2]);
    assert.deepEqual(await ler('gravacao/escuta'), { escutando: false });
  },
);

test('a silent, a clipping, a dying and a stuck card each get their sentence', SEM_PLACA, async (t) => {
  const pagina = await armada(t);
  for (const [perfil, frase] of [
    ['mudo', 'Este take está mudo'],
    ['estouro', 'Este take saturou'],
  ] as const) {
    await escolher(pagina, perfil);
    await gravar(pagina);
    await pagina.keyboard.press('r');
    await diz(pagina, '#aviso', frase);
  }
  // These two end without a stop.
  for (const [perfil, frase] of [
    ['morre', 'PAROU SOZINHA'],
    ['travado', 'não entregou nenhum áudio em 8 s'],
  ] as const) {
    await escolher(pagina, perfil);
    await pagina.keyboard.press('r');
    await diz(pagina, '#aviso', frase);
  }
  await diz(pagina, '#rec-estado', 'não gravou');
  assert.deepEqual(await clipes(pagina), [0, 3]);
  await esperar('the input to be listened to again', async () => (await ler('gravacao/escuta')).entrada);
});

test('a take stays out of another project, and a page that leaves stops its take', SEM_PLACA, async (t) => {
  const pagina = await armada(t);
  await gravar(pagina);
  await porProjeto(pagina, { trilhas: [{ id: 'b', tipo: 'audio' }] });
  await pagina.keyboard.press('r');
  await diz(pagina, '#aviso', /outro projeto.*\.wav/);
  assert.deepEqual(await clipes(pagina), [0]);

  await gravar(pagina);
  const id = await pagina.evaluate(() => window.REC.id);
  await pagina.goto('about:blank');
  await esperar('the take to be closed', async () => (await ler(`gravacao/estado?id=${id}`)).duracao > 0);
});
