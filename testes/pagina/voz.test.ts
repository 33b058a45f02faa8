// Spoken commands, from the key to the edit: the engine's simulated microphone, and a recogniser that is told
// what to hear.

import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP, somDeFala } from '../whisper.ts';
import { montarBancada, nosVideos, pararRelogio, porProjeto } from './bancada.ts';

/**
 * False where the test can run; elsewhere the text is the reason that the runner prints.
 */
const SEM_PLACA = { skip: process.platform === 'win32' && 'the simulated card needs a named pipe' };

/**
 * A plain tone as raw 32-bit floats, between −0.3 and 0.3, with a wave about every 188 samples (30
 * × 2π). No words are needed in it, since the recogniser's answers are given below.
 */
const fala = join(pastaDeTeste(), 'fala.f32');
writeFileSync(
  fala,
  Float32Array.from({ length: 48_000 }, (_, i) => 0.3 * Math.sin(i / 30)),
);
fingirModelo();
/**
 * The answers in the order of the calls: a mishearing first, then the right words. The pill must
 * show the second, and `chamadas()[1]` is the call that carried the editor's commands.
 */
const chamadas = fingirWhisper(
  {
    segmentos: [
      [
        [' Felicidade', 0, 300],
        [' pois.', 300, 500],
      ],
    ],
  },
  {
    segmentos: [
      [
        [' Velocidade', 0, 300],
        [' dois.', 300, 500],
      ],
    ],
  },
);
/**
 * One engine serves all the tests here, and each test opens a page of its own on it.
 */
const { motor, abrir, desmontar } = await montarBancada({
  ...SEM_WHISPER_DO_APP,
  QUOBRIN_AUDIO_SIMULADO: '1',
  QUOBRIN_FALA_SIMULADA: fala,
});
after(desmontar);

async function pagina(t: TestContext, errosEsperados?: RegExp): Promise<Page> {
  const { pagina, erros } = await abrir();
  // The errors are read after the context has closed, so those that come up to then count too.
  // Without a pattern no error is forgiven.
  t.after(async () => {
    await pagina.context().close();
    assert.deepEqual(
      erros.filter((erro) => !errosEsperados?.test(erro)),
      [],
    );
  });
  return pagina;
}

/** Two clips of two seconds, side by side, with the first one selected. */
async function porFilme(p: Page): Promise<void> {
  const caminho = await nosVideos(somDeFala(2, [0, 2]), 'fala.wav');
  const clipes = [0, 2].map((inicio) => ({ caminho, inicio, entrada: 0, saida: 2 }));
  await porProjeto(p, { trilhas: [{ id: 'a', tipo: 'audio', clipes }] });
  await p.evaluate(() => window.selecionar({ tipo: 'clipe', trilha: 'a', indice: 0 }));
}

/** The state of the pill and each of its texts; "parado" while it is hidden. */
const pilula = (p: Page) =>
  p.evaluate(() => {
    // A hidden pill matches nothing here, which leaves the button's state alone. The texts follow
    // in the order of the document.
    const textos = [...document.querySelectorAll('#voz-hud:not([hidden]) :is(b, .voz-fala, button)')];
    const { estado } = document.getElementById('b-voz')!.dataset;
    return [estado, ...textos.map((um) => um.textContent)].filter(Boolean).join(' | ');
  });

/**
 * Goes in behind the microphone and the recogniser, with the text as if it had been heard.
 */
async function dizer(p: Page, texto: string): Promise<string> {
  await p.evaluate((dito) => window.QVOZ_EXECUTAR_TEXTO(dito), texto);
  return pilula(p);
}

/**
 * Asks from the test's side, so it also works while the page's clock stands still.
 */
const noEstado = (p: Page, estado: string) =>
  esperar(
    `the voice to be ${estado}`,
    async () => (await p.evaluate(() => window.QVOZ_ESTADO.estado)) === estado,
  );

const clipes = (p: Page) =>
  p.evaluate(() => window.APP.projeto.trilhas[0]!.clipes.map((c) => [c.inicio, c.velocidade, c.volume]));

/** Lets the page's stopped clock run on, one read of the task at a time, until the command is decided. */
async function decidido(p: Page): Promise<string> {
  // The state is read before each quarter of a second, so the clock stops as soon as the command
  // is decided. Running on would let the pill hide before it is read. `QVOZ_ESTADO` is "parado" by
  // then, while the button still says "feito" or "erro".
  await esperar(
    'the decision',
    async () => {
      if (await p.evaluate(() => window.QVOZ_ESTADO.estado === 'parado')) return true;
      await p.clock.runFor(250);
      return false;
    },
    PRAZO_LONGO,
  );
  return pilula(p);
}

test('a command runs from Alt+Space to its undo, also when the history is full', SEM_PLACA, async (t) => {
  const p = await pagina(t);
  await porFilme(p);
  // One real change gives an entry to copy until the history holds 60. The command must then push
  // an old one out, so the count stays at 60 and its own undo still works.
  await p.evaluate(() => {
    window.mudar('nome', () => Object.assign(window.APP.projeto, { nome: 'aula' }));
    window.APP.desfazer = Array(60).fill(window.APP.desfazer[0]);
  });
  await pararRelogio(p);
  await p.keyboard.down('Alt');
  await p.keyboard.down('Space');
  await noEstado(p, 'ouvindo');
  assert.equal(await pilula(p), 'ouvindo | Ouvindo… solte para enviar');
  const id = await p.evaluate(() => window.QVOZ_ESTADO.id);
  // Asks the engine itself, since the page's clock is stopped. Alt is let go only once there is
  // more than 0.6 s of sound.
  await esperar(
    'sound',
    async () => JSON.parse(await (await motor.pedir(`/api/gravacao/estado?id=${id}`)).text()).gravadoS > 0.6,
  );
  // Letting go of Alt is enough to send. Space alone would start the player, so its repeats must
  // be swallowed until it is up.
  await p.keyboard.up('Alt');
  // Space is still held, and repeats.
  await p.keyboard.down('Space');
  await p.keyboard.up('Space');
  assert.equal(await p.evaluate(() => window.PLAYER.tocando), false);

  assert.equal(await decidido(p), 'feito | Velocidade 2× | “Velocidade dois.” | Desfazer');
  assert.match(chamadas()[1]!.join(' '), /-l pt .*Comandos do editor: corta aqui/);
  // At double speed the first clip lasts 1 s instead of 2, and the second closes up from 2 to 1.
  // Undoing brings back both values.
  assert.deepEqual(await clipes(p), [
    [0, 2, 1],
    [1, 1, 1],
  ]);
  assert.equal(await p.evaluate(() => window.QB_PILHA()), 60);
  await p.click('.voz-acao');
  assert.deepEqual(await clipes(p), [
    [0, 1, 1],
    [2, 1, 1],
  ]);
  assert.equal(await pilula(p), 'parado');
});

test('phrases act, refuse and ask, and a question outlives its pill', async (t) => {
  const p = await pagina(t);
  await pararRelogio(p);
  // A refusal speaks through the notice and leaves the pill hidden, so both are read.
  const recusa = async (frase: string) => [await dizer(p, frase), await p.textContent('#aviso')];
  assert.deepEqual(await recusa('velocidade 2'), ['parado', 'selecione um clipe — ou leve a agulha até um']);
  for (const frase of ['toca', 'legenda em inglês', 'exporta'])
    assert.deepEqual(await recusa(frase), ['parado', 'Sem clipes']);
  assert.deepEqual(await recusa('desfaz'), ['parado', 'Desfazer — nada']);
  assert.equal(await dizer(p, 'apaga'), 'erro | Não consegui fazer isso agora. | “apaga”');

  await p.clock.resume();
  await porFilme(p);
  // The clock can only be paused at a time ahead, so a minute is added to the page's own time.
  await p.clock.pauseAt((await p.evaluate(() => Date.now())) + 60_000);
  // Each phrase builds on those before it. 500 s is cut to the film's 4 s, and 2.5 s back from
  // there is 1.5 s. Volume, speed and format make three steps, so five redos find only three. Two
  // undos then leave the volume alone changed. A bare "dois" answers nothing while no question is
  // open.
  for (const [frase, esperado] of [
    ['vai para 500 segundos', 'feito | Ir para 4 s | …'],
    ['volta 2,5 segundos', 'feito | Ir para 1.5 s | …'],
    ['volume 49,6', 'feito | Volume 50% | … | Desfazer'],
    ['velocidade 1,256', 'feito | Velocidade 1,26× | … | Desfazer'],
    ['deixa quadrado', 'feito | Formato 1:1 | … | Desfazer'],
    ['desfaz 3 vezes', 'feito | Desfazer ×3 | …'],
    ['refaz 5 vezes', 'feito | Refazer ×3 | …'],
    ['desfaz duas vezes', 'feito | Desfazer ×2 | …'],
    ['dois', 'erro | Não há nada esperando resposta agora. | …'],
    ['legenda em inglês', 'feito | Legenda automática · EN | …'],
  ] as const)
    assert.equal(await dizer(p, frase), esperado.replace('…', `“${frase}”`));
  assert.equal(await p.inputValue('#leg-idioma'), 'en');
  await dizer(p, 'cancela');
  assert.equal(await p.isVisible('#leg-idioma'), false);
  assert.deepEqual(await clipes(p), [
    [0, 1, 0.5],
    [2, 1, 1],
  ]);

  // Writes straight into the first clip, without going through `mudar`.
  const noPrimeiro = (campos: object) =>
    p.evaluate((novos) => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, novos), campos);
  // The second row clears the ramp, so that only the still picture can be the reason.
  for (const [campos, motivo] of [
    [{ envelopeVelocidade: '0:1,1:2' }, /^Este clipe tem rampa de velocidade/],
    [{ envelopeVelocidade: '', congelar: 2 }, /^este clipe é uma imagem parada/],
  ] as const) {
    await noPrimeiro(campos);
    const [pilulaDepois, aviso] = await recusa('velocidade 2');
    assert.equal(pilulaDepois, 'parado');
    assert.match(aviso!, motivo);
  }
  await noPrimeiro({ congelar: 0 });

  // An empty measurement makes the command fail after it has started, so its refusal arrives late
  // and must take the pill away.
  await p.route('**/api/audio?*', (rota) => rota.fulfill({ json: {} }));
  await dizer(p, 'nivelar o som');
  await esperar('the late refusal', async () => (await p.textContent('#aviso')) === 'não consegui medir');
  assert.equal(await pilula(p), 'parado');

  await p.evaluate(() => window.QB_EXECUTAR('trancar_trilha'));
  assert.equal(await dizer(p, 'volume 80'), 'parado');
  assert.equal((await clipes(p))[0]![2], 0.5);

  // The second choice is taken by word, by click and by key, and each way must lead to the same
  // command.
  const segunda = /^feito \| Afastar a linha do tempo/;
  assert.match(await dizer(p, 'zoom'), /^duvida \| Qual destas\? .* \| 2 Afastar a linha do tempo \| 3 /);
  assert.match(await dizer(p, 'dois'), segunda);
  await dizer(p, 'zoom');
  await p.click('.voz-opcoes > :nth-child(2)');
  assert.match(await pilula(p), segunda);
  await dizer(p, 'zoom');
  assert.equal(await dizer(p, 'não'), 'feito | Cancelado | “não”');
  await dizer(p, 'zoom');
  // After 15 s the pill is gone but the question still waits. A 2 typed in the search field is
  // only text; on the voice button it is the answer.
  await p.clock.runFor(15_000);
  await p.press('#e-busca', '2');
  assert.equal(await pilula(p), 'parado');
  await p.press('#b-voz', '2');
  assert.match(await pilula(p), segunda);

  // The tags must show as they were said. Read as markup, they would be missing from the text.
  assert.match(
    await dizer(p, '<i>girafa</i>'),
    /^erro \| Não entendi\..* \| “<i>girafa<\/i>” \| Buscar função$/,
  );
  await p.click('.voz-acao');
  assert.equal(await p.isVisible('#paleta input'), true);
});

test('every way of failing has its sentence, and every way of pressing ends the recording', async (t) => {
  // Each request that the route aborts leaves an ERR_FAILED among the page's errors.
  const p = await pagina(t, /ERR_FAILED.*\/api\/(voz\/ouvir|tarefa)/);
  await pararRelogio(p);
  /** The engine's next answers; null is a request that fails. */
  let respostas: (object | null)[] = [];
  // The route answers once this is settled, so a gesture can hold back the engine's reply.
  let liberado: Promise<unknown> = Promise.resolve();
  await p.route(/\/api\/(voz\/ouvir|tarefa)/, async (rota) => {
    await liberado;
    // An emptied list also gives a failed request, as null does.
    const json = respostas.shift();
    await (json ? rota.fulfill({ json }) : rota.abort());
  });
  /** The events are made together, so that a stall can't turn the tap into a hold. */
  const tocar = () =>
    p.evaluate(() => {
      const eventos = ['pointerdown', 'pointerup'].map((tipo) => new PointerEvent(tipo));
      for (const evento of eventos) document.getElementById('b-voz')!.dispatchEvent(evento);
    });
  // A click without pointer events before it.
  const clicar = () => p.dispatchEvent('#b-voz', 'click');
  const segurar = () =>
    p.evaluate(() => {
      // The latest possible time makes the press count as a hold, without any waiting.
      const solta = Object.defineProperty(new PointerEvent('pointerup'), 'timeStamp', {
        value: Number.MAX_VALUE,
      });
      for (const evento of [new PointerEvent('pointerdown'), solta])
        document.getElementById('b-voz')!.dispatchEvent(evento);
    });
  const duasVezes = (gesto: () => Promise<void>) => async () => {
    await gesto();
    // The second gesture can only end a recording that has begun.
    await noEstado(p, 'ouvindo');
    await gesto();
  };
  const soltarAntesDaResposta = async () => {
    // Set before the key goes down, so the first answer comes after the keys are up again.
    liberado = p.keyboard.press('Alt+Space');
    await liberado;
  };
  const sairDaJanela = async () => {
    // The keys never come up; losing the window has to end the recording instead.
    await p.dispatchEvent('body', 'keydown', { code: 'Space', altKey: true });
    await p.evaluate(() => window.dispatchEvent(new Event('blur')));
  };

  const [aceito, rodando] = [{ id: 'x' }, { estado: 'rodando' }];
  const naoEntendi = 'não consegui entender a fala — tente de novo';
  // The first answer is for the start, the second for the end of the recording, and the rest are
  // reads of the task. In the last row no more than two reads fail in a row, yet the failures add
  // up and the page gives up. If it read on, it would reach the "falhou" at the end.
  for (const [gesto, doMotor, frase] of [
    [tocar, [{ erro: 'nenhum microfone encontrado' }], 'nenhum microfone encontrado'],
    [clicar, [null], 'o motor não respondeu'],
    [soltarAntesDaResposta, [aceito, { erro: 'não deu para ouvir' }], 'não deu para ouvir'],
    [duasVezes(tocar), [aceito, aceito, { estado: 'falhou', log: '' }], naoEntendi],
    [duasVezes(clicar), [aceito, aceito, { erro: 'tarefa desconhecida' }], naoEntendi],
    [
      segurar,
      [aceito, aceito, { estado: 'pronto', texto: '' }],
      'não ouvi nenhuma palavra — fale mais perto do microfone',
    ],
    [() => p.press('#b-voz', 'Space'), [aceito, null], 'o motor não respondeu'],
    [
      sairDaJanela,
      [aceito, aceito, null, null, rodando, null, null, rodando, null, { estado: 'falhou' }],
      'o motor não respondeu',
    ],
  ] as const) {
    // A copy, because the route takes the answers out one by one.
    respostas = [...doMotor];
    await gesto();
    assert.equal(await decidido(p), `erro | ${frase}`);
  }
  assert.equal(await p.evaluate(() => window.QB_PILHA()), 0);

  // The engine's log goes to the notice, without its line break, and the pill keeps the general
  // sentence. The × is the notice's own.
  respostas = [aceito, aceito, { estado: 'falhou', log: 'falta o modelo\n' }];
  await segurar();
  assert.equal(await decidido(p), `erro | ${naoEntendi}`);
  assert.equal(await p.textContent('#aviso'), 'falta o modelo×');
});
