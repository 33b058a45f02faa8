/*
 * Checks the application menu by starting the shell on a host from `ensaiar`, clicking the
 * installed items and reading back what the host was asked to do. Commands are followed on through
 * the real bridge script to the page's handler, keys are compared between Windows and macOS, and
 * the help items are judged by the boxes they show. Each test makes its own `cena` and awaits
 * `subir` before it looks at the menus.
 */
import assert from 'node:assert/strict';
import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { test } from 'node:test';
import { runInNewContext } from 'node:vm';
import type { Ponte } from '../comum/api.ts';
import type { ItemDeMenu } from './hospedeiro.ts';
import { type Ensaio, ensaiar } from './hospedeiro-de-teste.ts';

/**
 * Items come in the order of the menu bar, not of `titulos`, and from one level down only.
 */
function itens({ menus }: Ensaio, ...titulos: string[]): ItemDeMenu[] {
  return menus.filter(({ label = '' }) => titulos.includes(label)).flatMap(({ submenu = [] }) => submenu);
}

test("the menu's ten commands pass the bridge, and nothing else does", async () => {
  // On macOS the environment check isn't in Arquivo, so the clicks below reach nothing but page
  // commands.
  const cena = ensaiar({ sistema: 'darwin' });
  await cena.subir();
  for (const item of itens(cena, 'Arquivo', 'Editar')) item.click?.();

  const ipcRenderer = new EventEmitter();
  const pagina: Record<string, Ponte> = {};
  const contextBridge = {
    exposeInMainWorld: (nome: string, ponte: Ponte) => Object.assign(pagina, { [nome]: ponte }),
  };
  // As in the sandbox, where no other module can be had.
  const require = (nome: string) =>
    nome === 'electron' ? { contextBridge, ipcRenderer } : assert.fail(nome);
  // The script gets `require` and `exports` and no other global of Node's, so a use of `process`
  // would throw here.
  runInNewContext(await readFile(new URL('ponte.cjs', import.meta.url), 'utf8'), { require, exports: {} });
  const recebidos: unknown[] = [];
  pagina.QBAPP?.aoComando((...args) => recebidos.push(...args));
  // The first three must be dropped: a wrong capital, an unknown name, and an array that would
  // pass for "novo" if the bridge turned it into text.
  for (const comando of ['Salvar', 'sair', ['novo'], ...cena.feitos.map((feito) => feito.split(' ')[1])])
    ipcRenderer.emit('qb-comando', {}, comando);
  assert.equal(
    recebidos.join(' '),
    'novo abrir salvar importar exportar desfazer refazer cortar duplicar excluir',
  );
});

test('the menu takes no key from the page that it can leave to it, and never a plain one', async () => {
  // S and Delete stand in neither macOS column, because `teclaDaPagina` leaves them off the item
  // there.
  const casos: [NodeJS.Platform, tomadas: string, mostradas: string, conferirEm: string][] = [
    ['win32', '⌘N ⌘O ⌘I ⌘E', '⌘S ⌘Z ⌘Shift+Z S ⌘D Delete', 'Arquivo Ajuda'],
    ['darwin', '⌘N ⌘O ⌘S ⌘I ⌘E ⌘Z ⌘Shift+Z ⌘D', '', 'QUOBRIN Ajuda'],
  ];
  for (const [sistema, ...esperado] of casos) {
    const cena = ensaiar({ sistema });
    await cena.subir();
    const teclas = (tomada: boolean): string =>
      itens(cena, 'Arquivo', 'Editar')
        .filter(
          ({ accelerator, registerAccelerator = true }) => accelerator && registerAccelerator === tomada,
        )
        .map(({ accelerator }) => accelerator?.replace('CmdOrCtrl+', '⌘'))
        .join(' ');
    const onde = cena.menus.filter(({ submenu }) =>
      submenu?.some(({ label }) => label === 'Conferir o ambiente…'),
    );
    assert.deepEqual([teclas(true), teclas(false), onde.map(({ label }) => label).join(' ')], esperado);
  }
});

test('the help menu tells what was found', async () => {
  const cena = ensaiar();
  await cena.subir();
  // Waits for the click's promise, then empties `feitos`, so that the next choice reports its own
  // actions only.
  const escolher = async (rotulo: string): Promise<string[]> => {
    await itens(cena, 'Ajuda')
      .find(({ label }) => label === rotulo)
      ?.click?.();
    return cena.feitos.splice(0);
  };
  // `ok` weighs more than `faltam`: with one thing missing, it alone decides between a mild
  // message and a serious one.
  for (const [ok, faltam, mensagem] of [
    [true, 0, 'Tudo pronto'],
    [true, 1, 'Funciona, com recursos de fora'],
    [false, 1, 'Falta algo essencial'],
  ] as const) {
    Object.assign(cena.respostas.ambiente, { ok, faltam });
    assert.deepEqual(await escolher('Conferir o ambiente…'), [`caixa ${mensagem}`]);
  }
  assert.deepEqual(await escolher('Salvar relatório do ambiente…'), [
    'revelar /mesa/r.json',
    'caixa 9/11 provas passaram',
  ]);
  assert.match(cena.caixas.at(-1)!.detalhe, /^Falharam:\n· a\n· b\n\nO arquivo está .*\n\n\/mesa\/r\.json$/);
  cena.botao = 'Abrir a pasta de licenças';
  assert.equal((await escolher('Licenças de terceiros…')).at(-1), 'pasta /recursos/x');
  assert.match(
    cena.caixas.at(-1)!.detalhe,
    /FFmpeg 7\.1 sob licença LGPL 2\.1, compilado sem componentes GPL\./,
  );
  Object.assign(cena.respostas.ffmpeg, { licenca: 'gpl' });
  await escolher('Licenças de terceiros…');
  assert.match(cena.caixas.at(-1)!.detalhe, /FFmpeg 7\.1 sob licença GPL, compilado com componentes GPL\./);
});
