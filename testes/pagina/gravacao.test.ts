// Recording sound on a track, with the engine's simulated sound card.

import assert from 'node:assert/strict';
import { once } from 'node:events';
import { after, afterEach, test } from 'node:test';
import { esperar } from '../esperar.ts';
import { subirMotor } from '../motor.ts';
import { montarBancada, porProjeto, pronta } from './bancada.ts';

/**
 * On other platforms the expression is false, which node:test takes as do not skip; on Windows it
 * is the reason that gets reported.
 */
const SEM_PLACA = { skip: process.platform === 'win32' && 'the simulated card needs a named pipe' };

const { motor, abrir, desmontar } = await montarBancada({ QUOBRIN_AUDIO_SIMULADO: '1' });
after(desmontar);

/**
 * Asks the engine directly, past the page, so a check can tell what the engine holds from what the
 * page shows.
 */
const ler = async (rota: string) => JSON.parse(await (await motor.pedir(`/api/${rota}`)).text());
/** Also of a toast that has left by now. */
const diz = (onde: string, hasText: string | RegExp) =>
  pagina.locator(onde, { hasText }).waitFor({ state: 'attached' });
const clipes = () => pagina.evaluate(() => window.APP.projeto.trilhas.map((trilha) => trilha.clipes.length));

// One page serves all tests, and each begins with a new project and no track armed.
const { pagina, erros } = await abrir({
  largura: 1024,
  altura: 700,
  antes: (nova) => nova.emulateMedia({ reducedMotion: 'reduce' }),
});
// The list belongs to the shared page. Emptying it with splice while checking keeps one test's
// errors from failing the next one as well.
afterEach(() => assert.deepEqual(erros.splice(0), []));

async function armar(): Promise<void> {
  // An armed track outlives the test that armed it, so it is disarmed first. Pressing r must then
  // be refused, which proves the clean start, before track b is armed, the second of the two.
  if (await pagina.isVisible('#rec-barra')) await pagina.click('#rec-desarmar');
  await pagina.locator('#rec-barra').waitFor({ state: 'hidden' });
  await porProjeto(pagina, { trilhas: ['a', 'b'].map((id) => ({ id, tipo: 'audio', nome: `Voz ${id}` })) });
  await pagina.keyboard.press('r');
  await diz('#aviso', 'arme uma trilha de áudio primeiro');
  await pagina.hover('.cabeca[data-trilha=b]');
  await pagina.click('.cabeca[data-trilha=b] .armar');
  await pagina.locator('#rec-trilha', { hasText: 'Voz b' }).waitFor();
}

const escolher = (perfil: string) => pagina.selectOption('#rec-fonte', `simulado:${perfil}`);

/** Without the selector, which would first start three programs to listen to that card. */
async function trocarDePlaca(perfil: string): Promise<void> {
  // The void makes the evaluate return nothing, so the REC object is not sent back to the test.
  await pagina.evaluate((fonte) => void Object.assign(window.REC, { fonte }), `simulado:${perfil}`);
}

/** Starts a take, and waits until it holds half a second of sound. */
async function gravar(): Promise<void> {
  await pagina.keyboard.press('r');
  // The pattern refuses 00:00,0 to 00:00,4 and so first matches at 00:00,5.
  await diz('#rec-tempo', /^(?!00:00,[0-4])/);
}

test(
  'a take lands at the playhead plus its latency, on the track that it started on',
  SEM_PLACA,
  async () => {
    await armar();
    // Channel 8 is chosen on one card and the card is then changed. The choice must go with it,
    // which the null channel of the finished take confirms further down.
    await escolher('oito');
    await pagina.selectOption('#rec-canal', '8');
    await escolher('tom');
    await pagina.locator('#rec-canal').waitFor({ state: 'hidden' });
    await diz('#rec-pico', /pico -1\d\.\d dBFS/);
    await pagina.selectOption('#rec-fonte', '__ajuda__');
    await diz('#dialogo', 'Gravar o som do computador');
    await pagina.keyboard.press('Escape');
    assert.notEqual(await pagina.inputValue('#rec-fonte'), '__ajuda__');

    await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
    await pagina.click('[data-pane=gravacao]');
    await pagina.selectOption('#cfg-canais', '2');
    await diz('#rec-canais .on', 'Estéreo');
    await pagina.keyboard.press('Escape');

    await pagina.evaluate(() => window.QTL.cursor(10));
    await gravar();
    // Track a is armed while the take is running. The bar shows the new track at once, but the
    // clip is looked for on trilhas[1], which is b, where the take began.
    await pagina.hover('.cabeca[data-trilha=a]');
    await pagina.click('.cabeca[data-trilha=a] .armar');
    await diz('#rec-trilha', 'Voz a');
    await pagina.keyboard.press('r');
    await diz('#rec-estado', 'Take íntegro.');
    const { take, clipe, passos } = await pagina.evaluate(() => ({
      take: window.REC.ultimoTake!,
      clipe: window.APP.projeto.trilhas[1]!.clipes[0]!,
      passos: window.APP.desfazer.map(({ rotulo }) => rotulo),
    }));
    assert.ok(take.latenciaMs > 0);
    // With the playhead at 10 s and a latency of 20 ms, for example, the clip starts at 10.02 s.
    // The comparison is made in whole milliseconds to stay clear of float noise, and the take may
    // add one undo step, no more.
    assert.deepEqual(
      [clipe.caminho, Math.round(clipe.inicio * 1000), clipe.saida, take.op.canal, passos],
      [take.arquivo, 10_000 + take.latenciaMs, take.duracao, null, ['gravação']],
    );

    // With its track gone the take goes to another, and disarming waits for it.
    await gravar();
    await pagina.evaluate(() => window.mudar('remover', () => window.APP.projeto.trilhas.shift()));
    await pagina.click('#rec-desarmar');
    await pagina.locator('#rec-barra').waitFor({ state: 'hidden' });
    assert.deepEqual(await clipes(), [2]);
    assert.deepEqual(await ler('gravacao/escuta'), { escutando: false });
  },
);

test('what is said while the film plays lies under the picture to which it was said', SEM_PLACA, async () => {
  await armar();
  // A card of 60 s gives the film a length to play through while nothing else is on it. The new
  // project again has a track b, the one that was armed.
  const cartela = { texto: 'Oi', inicio: 0, fim: 60 };
  await porProjeto(pagina, {
    trilhas: [
      { tipo: 'texto', textos: [cartela] },
      { id: 'b', tipo: 'audio' },
    ],
  });
  const tocar = async (): Promise<void> => {
    await pagina.keyboard.press('Space');
    await pagina.waitForFunction(() => window.QTL.cursor() > 0.4);
  };
  for (const gestos of [
    [tocar, gravar],
    [gravar, tocar],
  ]) {
    // A card that never delivers is slow to let go of its listen.
    await escolher('travado');
    // The engine has to be listening to the stuck card before the source is changed, or the take
    // would start without the slow release that this round is about.
    await esperar('the listen', async () => (await ler('gravacao/escuta')).entrada === 'simulado:travado');
    await trocarDePlaca('tom');
    for (const gesto of gestos) await gesto();
    // The needle itself only moves with the frames.
    const zero = await pagina.evaluate(() => {
      const { relogioBase, cursorBase } = window.PLAYER;
      return Date.now() - (performance.now() - relogioBase) - cursorBase * 1000;
    });
    await pagina.keyboard.press('r');
    await diz('#rec-estado', 'Take íntegro.');
    await pagina.keyboard.press('Space');
    await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(0)));
    const { take, clipe } = await pagina.evaluate(() => {
      const take = window.REC.ultimoTake!;
      return { take, clipe: window.APP.projeto.trilhas[1]!.clipes.find((c) => c.caminho === take.arquivo)! };
    });
    // Start minus entry is where the first sample of the file would lie, even when the clip's head
    // is cut off. A trigger 600 ms after second 0 with 20 ms of latency should give 0.62; with the
    // recording started first, the value can be below zero.
    const [lugar, certo] = [clipe.inicio - clipe.entrada, (take.disparo + take.latenciaMs - zero) / 1000];
    // A busy machine adds to the 20 ms of a quiet one.
    assert.ok(Math.abs(lugar - certo) < 0.1, `${gestos[0]?.name} first: ${lugar}, not ${certo}`);
  }
});

test('a silent, a clipping, a dying and a stuck card each get their sentence', SEM_PLACA, async () => {
  await armar();
  for (const [perfil, frase] of [
    ['mudo', 'Este take está mudo'],
    ['estouro', 'Este take saturou'],
  ] as const) {
    await trocarDePlaca(perfil);
    await gravar();
    await pagina.keyboard.press('r');
    await diz('#aviso', frase);
  }
  // These two end without a stop.
  for (const [perfil, frase] of [
    ['morre', 'PAROU SOZINHA'],
    ['travado', 'não entregou nenhum áudio em 8 s'],
  ] as const) {
    await trocarDePlaca(perfil);
    await pagina.keyboard.press('r');
    await diz('#aviso', frase);
  }
  await diz('#rec-estado', 'não gravou');
  // The silent, the clipping and the dying card each leave a clip on track b. The stuck one
  // delivered nothing, so it adds none.
  assert.deepEqual(await clipes(), [0, 3]);
  await esperar('the input to be listened to again', async () => (await ler('gravacao/escuta')).entrada);
});

test(
  'a take stays out of another project, and one that its page left is told of by the next',
  SEM_PLACA,
  async () => {
    await armar();
    await trocarDePlaca('tom');
    await gravar();
    await porProjeto(pagina, { trilhas: [{ id: 'b', tipo: 'audio' }] });
    await pagina.keyboard.press('r');
    await diz('#aviso', /outro projeto.*\.wav/);
    assert.deepEqual(await clipes(), [0]);

    await gravar();
    // Read before the page is left, because window.REC goes with it. The engine has to close the
    // take by itself, and its duration shows that it did, before the page comes back and tells of
    // it.
    const id = await pagina.evaluate(() => window.REC.id);
    await pagina.goto('about:blank');
    await esperar('the take to be closed', async () => (await ler(`gravacao/estado?id=${id}`)).duracao > 0);
    await pagina.goBack();
    await diz('#aviso', /está na biblioteca; o arquivo é .*\.wav/);
  },
);

test('a take whose browser was killed is offered to the next page, which keeps it', SEM_PLACA, async () => {
  const corpo = { trilha: 'b', entrada: 'simulado:tom' };
  // Started through the engine's interface, the take has no page that looks after it, just as if
  // its browser had been killed.
  const { id, arquivo } = await (await motor.pedir('/api/gravacao/iniciar', corpo)).json();
  await esperar('sound', async () => (await ler(`gravacao/estado?id=${id}`)).gravadoS > 0.5);
  const seguinte = await abrir();
  await seguinte.pagina.click('#dialogo >> text=Parar e guardar');
  await seguinte.pagina.locator('#aviso', { hasText: 'está na biblioteca' }).waitFor({ state: 'attached' });
  const naBiblioteca = await seguinte.pagina.evaluate(() => window.APP.itens.map(({ caminho }) => caminho));
  assert.ok(naBiblioteca.includes(arquivo));
  assert.deepEqual([(await ler('gravacoes-abertas')).ids, (await ler('ocupado')).rodando], [[], 0]);
});

test('a take whose engine was killed is put on its track by the next one', SEM_PLACA, async (t) => {
  const simulada = { QUOBRIN_AUDIO_SIMULADO: '1' };
  let outro = await subirMotor(simulada);
  // The arrow reads the variable when the test ends, so it stops the second engine once that has
  // taken the place of the first.
  t.after(() => outro.parar());
  const { porta, processo } = outro;
  const mesa = await pagina.context().newPage();
  await mesa.goto(`http://127.0.0.1:${porta}/#modo=estudio`);
  await pronta(mesa);
  await porProjeto(mesa, { trilhas: [{ id: 'b', tipo: 'audio' }] });
  await mesa.hover('.cabeca[data-trilha=b]');
  await mesa.click('.cabeca[data-trilha=b] .armar');
  await mesa.locator('#rec-trilha').waitFor();
  await mesa.keyboard.press('r');
  await mesa.locator('#rec-tempo', { hasText: /^(?!00:00,[0-4])/ }).waitFor();
  // The wait for the end is set up before the kill, so the event cannot be missed. SIGKILL cannot
  // be caught, which leaves the engine no chance to close the take.
  const fim = once(processo, 'close');
  processo.kill('SIGKILL');
  await esperar('the engine to be gone', fim);
  // The same port lets the page that is still open reach the new engine without being loaded
  // again.
  outro = await subirMotor(simulada, [`--porta=${porta}`]);
  await mesa.locator('#aviso', { hasText: /^a gravação PAROU SOZINHA aos \d/ }).waitFor();
  assert.equal(await mesa.evaluate(() => window.APP.projeto.trilhas[0]?.clipes.length), 1);
});
