// The command palette in the real page: its keys and its focus, and every function run from it.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Modo } from '../../painel/app/estado.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { focoEm, porEdicao, teclar, textos } from './cromo.ts';
import { abrirPagina, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

const MODOS = ['simples', 'rapido', 'texto', 'estudio'] as const;

test('the palette lists what is typed, runs the chosen row, and gives the focus back', async (t) => {
  const pagina = await abrirPagina(t);
  const ativa = () => pagina.getAttribute('#paleta-campo', 'aria-activedescendant');

  await pagina.click('#b-paleta');
  assert.deepEqual(await textos(pagina, '#paleta h4, #pal-desfazer > *'), [
    'Sugestões',
    'Desfazer',
    'Edição',
    'Ctrl+Z',
  ]);
  await pagina.fill('#paleta-campo', 'girafa');
  await teclar(pagina, 'ArrowDown', 'Enter');
  assert.deepEqual(await textos(pagina, '#paleta-lista'), [
    'Nenhuma função com esse nome — tente outra palavra',
  ]);
  assert.equal(await ativa(), null);

  await pagina.fill('#paleta-campo', 'exportar');
  await teclar(pagina, 'ArrowUp');
  assert.equal(await ativa(), 'pal-modo_rapido');
  await teclar(pagina, 'ArrowDown');
  await pagina.dispatchEvent('#paleta-campo', 'keydown', { key: 'Enter', isComposing: true });
  assert.deepEqual(await textos(pagina, '#paleta .sel[aria-selected=true] b'), ['Exportar o vídeo']);

  // The button had been clicked, so Space is still the transport's, which has nothing to play.
  await teclar(pagina, 'Escape');
  await focoEm(pagina, '#b-paleta');
  await teclar(pagina, 'Space');
  await esperarTexto(pagina, '#aviso', 'Sem clipes');
  // The same holds after a dialog and after a menu.
  for (const botao of ['#selo-rede', '#m-config']) {
    await pagina.click(botao);
    await focoEm(pagina, '#dialogo *, .menu button');
    await teclar(pagina, 'Escape');
    await focoEm(pagina, botao);
    await pagina.evaluate(() => document.getElementById('aviso')!.replaceChildren());
    await teclar(pagina, 'Space');
    await esperarTexto(pagina, '#aviso', 'Sem clipes');
  }

  // From a field, through a dialog that the row opens and the palette closes, and back to the field.
  await pagina.focus('#e-busca');
  await teclar(pagina, 'Control+k');
  await pagina.fill('#paleta-campo', 'teclas');
  await teclar(pagina, 'Enter');
  await focoEm(pagina, '#dialogo button');
  await teclar(pagina, 'Control+k');
  assert.deepEqual(
    [await pagina.isVisible('#dialogo'), await pagina.inputValue('#paleta-campo')],
    [false, ''],
  );
  await pagina.mouse.click(5, 500);
  await focoEm(pagina, '#e-busca');

  await pagina.evaluate(() => {
    window.QI18N.DIC.en = { Desfazer: 'Undo', 'Buscar função': 'Find a function' };
    window.QI18N.definirIdioma('en');
    window.FUNCOES.find(({ id }) => id === 'desfazer')!.executar = () => {
      throw new Error('it broke');
    };
  });
  await teclar(pagina, 'Control+k');
  await pagina.getByRole('combobox', { name: 'Find a function' }).fill('undo');
  await pagina.getByRole('option', { name: /^Undo/ }).click();
  await esperarTexto(pagina, '#aviso', 'it broke');
  assert.equal(await pagina.isVisible('#paleta'), false);
});

test('no key of the editor acts behind the palette, yet Ctrl+S in its field saves', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.evaluate(() => {
    window.APP.projeto.nome = 'paleta';
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
    window.QTRECHO.abrir();
  });

  await teclar(pagina, 'Control+k', 's', 'Space');
  assert.equal(await pagina.inputValue('#paleta-campo'), 's ');
  await Promise.all([pagina.waitForResponse('**/api/projeto'), teclar(pagina, 'Control+s')]);
  await pagina.focus('#t-tocar');
  await teclar(pagina, 'Delete');
  await focoEm(pagina, '#paleta-campo');
  await teclar(pagina, 'Shift+Tab', 'Delete');
  await focoEm(pagina, '#paleta button');
  // The range tool is waiting for an Enter or an Escape of its own.
  await teclar(pagina, 'Enter', 'Control+k', 'Escape', 'Control+k', 'Control+k');

  assert.equal(await pagina.isVisible('#paleta'), false);
  const visto = await pagina.evaluate(() => [
    window.APP.desfazer.length,
    window.PLAYER.tocando,
    window.QTRECHO.aberto(),
  ]);
  assert.deepEqual(visto, [0, false, true]);
});

test('a title added from any screen is there to be written', async (t) => {
  const pagina = await abrirPagina(t);
  for (const modo of MODOS) {
    await porEdicao(pagina);
    await pagina.evaluate((qual) => window.trocarModo(qual), modo);
    await pagina.keyboard.press('Control+k');
    await pagina.keyboard.type('Nova cartela de texto');
    await pagina.keyboard.press('Enter');
    await pagina.waitForFunction(() => JSON.stringify(window.APP.projeto).includes('Seu título'));
    await pagina.keyboard.type(`No ${modo}`);
    assert.match(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)), RegExp(`"No ${modo}"`));
  }
});

test('every function runs from the palette, on an empty project and on a film, from each screen', async (t) => {
  const pagina = await abrirPagina(t, { largura: 1000, altura: 600 });
  // With a listener, the file picker of "Importar" doesn't open.
  pagina.on('filechooser', () => {});
  // The galleries' previews would keep ffmpeg busy for nothing.
  await pagina.route('**/api/previa?*', (rota) => rota.fulfill({ status: 204 }));
  await pagina.route('**/api/previas/aquecer?*', (rota) => rota.fulfill({ json: { enfileiradas: 0 } }));

  for (const preparar of [() => porProjeto(pagina, {}), () => porEdicao(pagina)])
    for (const modo of MODOS) {
      await preparar();
      const falhas = await esperar(
        `every function to run in ${modo}`,
        pagina.evaluate(executarTodas, modo),
        PRAZO_LONGO,
      );
      assert.deepEqual(falhas, [], modo);
    }
});

/** Runs in the page. Each row starts from this screen and the same project; answers those that failed. */
async function executarTodas(modo: Modo): Promise<string[]> {
  const projeto = JSON.stringify(window.APP.projeto);
  const falhas: string[] = [];
  const apertar = (key: string, ctrlKey = false) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true }));

  for (const funcao of window.FUNCOES) {
    if (JSON.stringify(window.APP.projeto) !== projeto)
      window.trocarProjeto(JSON.parse(projeto), { motivo: 'novo' });
    if (window.APP.modo !== modo) window.trocarModo(modo);
    apertar('k', true);
    const campo = document.querySelector<HTMLInputElement>('#paleta-campo')!;
    campo.value = funcao.nome;
    campo.dispatchEvent(new Event('input'));
    const opcao = document.getElementById(`pal-${funcao.id}`);
    if (!opcao) throw new Error(`${funcao.id} is not found by its name`);

    // The palette would turn an exception into a toast, so the row is wrapped to see how it ends. The palette's
    // timer is skipped: a frame painted between any two rows would double the cost of the test.
    const { executar } = funcao;
    const { setTimeout } = window;
    await new Promise((fim) => {
      funcao.executar = () => fim((async () => executar())());
      Object.assign(window, { setTimeout: queueMicrotask.bind(window) });
      opcao.click();
      Object.assign(window, { setTimeout });
    }).catch((erro: unknown) => falhas.push(`${funcao.id}: ${erro}`));
    funcao.executar = executar;

    apertar('Escape');
    window.QTRECHO.fechar();
    if (window.PLAYER.tocando) window.tocar();
  }
  return falhas;
}
