/*
 * Checks what the app asks before its window closes and how the engine is ended afterwards.
 * `aberta` brings up an app whose page and engine give scripted answers about unsaved edits and
 * running tasks. The tests then close the window or quit, choose a button through `botao`, and
 * compare the order of what the host was asked.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { type Ensaio, ensaiar } from './hospedeiro-de-teste.ts';

type Situacao = {
  /**
   * `falha` makes the question to the page reject, while `trava` leaves it without an answer for
   * good.
   */
  mudou?: boolean | 'falha' | 'trava';
  rodando?: number | 'falha';
  sistema?: NodeJS.Platform;
};

/**
 * The window goes first and the engine is stopped after it, so a cancelled close leaves the engine
 * running.
 */
const FIM = ['fechada', 'motor SIGTERM', 'fim'];
const TRABALHOS = 'Há 2 trabalho(s) em andamento (exportação, transcrição ou gravação).';
const INTERROMPE = 'Sair agora interrompe o que está rodando; o arquivo final não é gravado.';
const SE_PERDE = 'Se sair agora, o que mudou desde o último salvamento se perde.';

async function aberta(
  t: TestContext,
  { mudou = false, rodando = 0, sistema = 'linux' }: Situacao,
): Promise<Ensaio> {
  // Stands for the engine's answer about its tasks; the `<` is no JSON, so reading it throws and
  // counts as no tasks.
  t.mock.method(
    globalThis,
    'fetch',
    async () => new Response(rodando === 'falha' ? '<' : `{"rodando":${rodando}}`),
  );
  const cena = ensaiar({ sistema });
  cena.avaliar = () =>
    new Promise((responder, falhar) => {
      if (mudou === 'falha') falhar(new Error('no page'));
      else if (mudou !== 'trava') responder(mudou);
    });
  // This empties the record of the start, so the lists below begin with the closing.
  await cena.subir();
  return cena;
}

test('with nothing to lose, or nobody to say so, the window closes without a question', async (t) => {
  for (const situacao of [{}, { mudou: 'falha', rodando: 'falha' }] as const) {
    const cena = await aberta(t, situacao);
    cena.fechar();
    assert.deepEqual(await cena.ate(/fim/), FIM);
  }
});

test('edits and exports are asked about once; "Cancelar" keeps all, and the next quit asks again', async (t) => {
  const casos: [Situacao, mensagem: string, detalhe: string, botao: string][] = [
    [{ mudou: true }, 'Há uma edição não salva.', SE_PERDE, 'Sair sem salvar'],
    [{ rodando: 2 }, TRABALHOS, INTERROMPE, 'Sair e cancelar'],
    [
      { mudou: true, rodando: 2 },
      TRABALHOS,
      `${INTERROMPE} Há também uma edição não salva.`,
      'Sair e cancelar',
    ],
  ];
  for (const [situacao, mensagem, detalhe, botao] of casos) {
    const cena = await aberta(t, situacao);
    cena.fechar();
    // The second request comes while the first is still being decided, and must not bring up a
    // second box.
    cena.fechar();
    assert.deepEqual(await cena.ate(/caixa/), [`caixa ${mensagem}`]);
    assert.deepEqual(cena.caixas, [
      { tipo: 'warning', mensagem, detalhe, botoes: [botao, 'Cancelar'], padrao: 1 },
    ]);
    cena.botao = botao;
    // The engine can ask for the quit too. The earlier "Cancelar" must not be remembered, so the
    // question comes again, and this time the first button is pressed.
    cena.motor.emit('message', { sair: true });
    assert.deepEqual(await cena.ate(/fim/), [`caixa ${mensagem}`, ...FIM]);
  }
});

test('a page that hangs is taken to hold unsaved work', async (t) => {
  const cena = await aberta(t, { mudou: 'trava' });
  // Replaced only after the start, which runs on the real clock. The page's deadline must be set
  // within `fechar` itself, since the clock moves on right after it.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  cena.fechar();
  t.mock.timers.tick(3000);
  assert.deepEqual(await cena.ate(/caixa/), ['caixa Há uma edição não salva.']);
});

for (const [caso, obedece, resto] of [
  ['and leaves its recorders to close their files', true, ['fim']],
  ['and kills the whole tree of one that does not', false, ['matar árvore 77', 'fim']],
] as const)
  test(`Windows asks the engine to end, ${caso}`, async (t) => {
    const cena = await aberta(t, { sistema: 'win32' });
    t.mock.timers.enable({ apis: ['setTimeout'] });
    cena.sair();
    // Here the engine gets a message, not the signal that ends it on Linux, so that it can finish
    // by itself.
    assert.deepEqual(await cena.ate(/encerrar/), ['fechada', 'motor {"encerrar":true}']);
    if (obedece) cena.motor.emit('exit', 0);
    else t.mock.timers.tick(2000);
    assert.deepEqual(await cena.ate(/fim/), resto);
  });

test('macOS keeps the engine without a window, also after a quit that was cancelled', async (t) => {
  const cena = await aberta(t, { mudou: true, sistema: 'darwin' });
  cena.sair();
  await cena.ate(/caixa/);
  cena.botao = 'Sair sem salvar';
  // If the cancelled quit were still in force, this would end the app; instead only the window
  // closes, with no signal to the engine.
  cena.fechar();
  assert.deepEqual(await cena.ate(/fechada/), ['caixa Há uma edição não salva.', 'fechada']);
  // With no window, the project is kept until `ativado` creates one. The second `ativado` finds
  // that window and does nothing, so there is one load.
  cena.app().segundaCopia(['--projeto=aula'], '/');
  cena.app().ativado();
  cena.app().ativado();
  assert.deepEqual(cena.feitos.splice(0), ['carregar http://127.0.0.1:4318/#modo=estudio&projeto=aula']);
  cena.sair();
  // The first entry left out is the question, asked again because the edits are still unsaved.
  assert.deepEqual((await cena.ate(/fim/)).slice(1), FIM);
});
