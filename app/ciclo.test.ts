/*
 * Plays the app's life against a recording host, from the lock to the engine's end. `ensaiar`
 * starts a fresh app, `subir` brings it to an open window, and the tests then raise the host's
 * events. What the app asks of the host lands in `feitos`, in order; `ate` waits for an entry and
 * empties the list, so a later comparison sees only what came after.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ensaiar } from './hospedeiro-de-teste.ts';
import { projetoDoArgv } from './pedido.ts';

const MESA = 'carregar http://127.0.0.1:4318/#modo=estudio';

test('the first start brings the engine up, and opens the last project asked for at its real port', async () => {
  const cena = ensaiar({ argv: ['quobrin', '--projeto=antigo'] });
  // Arrives before the host is ready, so it replaces the project from the command line as the one
  // that waits for a window. Its `#` and `&` must be escaped, or they would cut the address short
  // or split its parameters.
  cena.app().abrirArquivo('/v/a #1 & ç.qbrn.json');
  assert.deepEqual(await cena.subir(4319), [
    'iniciar motor 1 4318',
    'stdout QUOBRIN · motor na porta 4319\n',
    'motor {"abrir":"/v/a #1 & ç.qbrn.json"}',
    'carregar http://127.0.0.1:4319/#modo=estudio&projeto=%2Fv%2Fa%20%231%20%26%20%C3%A7.qbrn.json',
  ]);
  // One write of two lines gets one prefix, and the text is otherwise passed on as it came.
  cena.motor.stderr.write('uma\noutra\n');
  assert.deepEqual(await cena.ate(/^stderr/), ['stderr [motor] uma\noutra\n']);
});

test('a command line names its project by the option, else by a file', () => {
  // The option wins even after a file, the first of two options counts, and only the first `=`
  // separates, so the value is `x=y`.
  assert.equal(projetoDoArgv(['a.qbrn.json', '--projeto=x=y', '--projeto=z']), 'x=y');
  assert.equal(projetoDoArgv(['--projeto=', 'a.qbrn.json']), '');
  assert.equal(projetoDoArgv(['a.json', 'B.QBRN.JSON']), 'B.QBRN.JSON');
});

test('a second start ends at once, and the first shows what it was asked for', async () => {
  const segunda = ensaiar({ pedirTrava: () => false });
  // Without the lock the app never listens to the host, which is why `app()` is undefined.
  assert.deepEqual([await segunda.ate(/fim/), segunda.app()], [['fim'], undefined]);

  const cena = ensaiar();
  await cena.subir();
  const arquivo = 'motor {"abrir":"/outra/a.qbrn.json"}';
  // The cases build on one another. The relative file is resolved against the second copy's
  // folder, `/outra`. The last case asks for the address already loaded, so the page is told by an
  // event instead of being loaded again.
  const casos: [argv: string[], feitos: string[]][] = [
    [[], []],
    [['--projeto=aula'], [`${MESA}&projeto=aula`]],
    [['a.qbrn.json'], [arquivo, `${MESA}&projeto=%2Foutra%2Fa.qbrn.json`]],
    [['a.qbrn.json'], [arquivo, "avaliar dispatchEvent(new Event('hashchange'))"]],
  ];
  for (const [argv, feitos] of casos) {
    cena.app().segundaCopia(argv, '/outra');
    assert.deepEqual(cena.feitos.splice(0), ['restaurar', 'focar', ...feitos]);
  }
});

test('without something essential the engine starts only when the person insists', async () => {
  // Without a button the person dismisses the box, which here gives index 0, "Sair".
  for (const [botao, depois] of [
    ['', 'fim'],
    ['Abrir mesmo assim', 'iniciar motor 1 4318'],
  ] as const) {
    const cena = Object.assign(ensaiar(), { botao });
    cena.respostas.ambiente.ok = false;
    void cena.app().pronto();
    assert.deepEqual(await cena.ate(/fim|iniciar/), ['caixa Falta algo essencial', depois]);
    // The engine has not said its port, so its end settles a start that would otherwise still be
    // waiting.
    cena.motor.emit('exit', 0);
  }
});

test('an engine that never answers, or ends first, is told of and ends the app', async (t) => {
  // The clock is replaced before the engines start, so that the deadline for an answer is set on
  // it.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const erro = 'erro O motor do QUOBRIN não subiu:';
  const [mudo, morto] = [ensaiar(), ensaiar()];
  for (const cena of [mudo, morto]) {
    void cena.app().pronto();
    await cena.ate(/iniciar/);
  }
  morto.motor.emit('exit', null);
  // This engine has already ended, so it gets no signal; the silent one below is still running and
  // does.
  assert.deepEqual(await morto.ate(/fim/), [`${erro} o motor saiu com código null`, 'fim']);
  t.mock.timers.tick(25_000);
  assert.deepEqual(await mudo.ate(/fim/), [`${erro} o motor não respondeu em 25 s`, 'motor SIGTERM', 'fim']);
});

test('a page that falls is loaded again, and an engine that falls is told of', async () => {
  const cena = ensaiar();
  await cena.subir();
  cena.janela().paginaCaiu('oom');
  cena.motor.emit('exit', 1);
  // The list is read without waiting, so the reload can't depend on the box being answered. Nor
  // does the engine's fall quit the app: there is no `fim`.
  assert.deepEqual(cena.feitos, [
    'stderr [app] a janela caiu: oom\n',
    'caixa A janela do QUOBRIN precisou recarregar.',
    'recarregar',
    'caixa O motor do QUOBRIN parou.',
  ]);
});

test('the window stays on the engine, and only approved sites reach the browser', async () => {
  const cena = ensaiar();
  await cena.subir();
  // The refused addresses differ from the engine's in port, scheme or host name, or only resemble
  // the approved site: as the end of a longer name, as its beginning, or as the user name before
  // `@`. Credentials refuse even the approved site, as do schemes other than http and https.
  const casos: [destino: string, vai: 'janela' | 'navegador' | 'nenhum'][] = [
    ['http://127.0.0.1:4318/a?b#c', 'janela'],
    ['https://exemplo.test/a', 'navegador'],
    ['http://WWW.Exemplo.test/a', 'navegador'],
    ...[
      ...['http://127.0.0.1:4319/', 'https://127.0.0.1:4318/', 'http://localhost:4318/'],
      ...['https://outroexemplo.test/', 'https://exemplo.test.mau.test/', 'https://exemplo.test@mau.test/'],
      ...['https://eu@exemplo.test/', 'https://:senha@exemplo.test/', 'smb://exemplo.test/a'],
      ...['file:///tmp/a.mp4', 'javascript:alert(1)', 'data:text/html,oi', '/a', ''],
    ].map((destino): [string, 'nenhum'] => [destino, 'nenhum']),
  ];
  for (const [destino, vai] of casos) {
    const aberto = vai === 'navegador' ? [`navegador ${destino.toLowerCase()}`] : [];
    assert.equal(cena.janela().podeRedirecionar(destino), vai === 'janela', destino);
    assert.equal(cena.janela().podeNavegar(destino), vai === 'janela', destino);
    // Both questions together open the browser once, and a refused address leaves no note here.
    assert.deepEqual(cena.feitos.splice(0), aberto);
    cena.janela().novaJanela(destino);
    const bloqueado = `stderr [app] link externo bloqueado (fora da lista aprovada): ${destino}\n`;
    // A new window is never granted: even the engine's own address, which may navigate, is noted
    // as blocked.
    assert.deepEqual(cena.feitos.splice(0), [aberto[0] ?? bloqueado]);
  }
});
