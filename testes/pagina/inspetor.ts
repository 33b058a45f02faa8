// A clip open in the inspector with every section unfolded, and a hand on its controls.

import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import type { TestContext } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import type { Clipe } from '../../comum/projeto.ts';
import { video } from '../midia.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';

export type Caso = [acao: () => Promise<unknown>, passo: string, esperado: object];

/** The first of two clips, 4 s long and 1 s apart, with every section unfolded. */
export async function abrirClipe(t: TestContext, aba: string, campos = {}, daTrilha = {}): Promise<Page> {
  const pagina = await abrirPagina(t, {
    altura: 1400,
    antes: (nova) => nova.addInitScript(() => localStorage.setItem('qb-acordeao', '[]')),
  });
  const caminho = await nosVideos(video({ segundos: 4 }), 'inspecionado.mp4');
  const clipes = [
    { caminho, saida: 4, ...campos },
    { caminho, inicio: 5, saida: 4 },
  ];
  await porProjeto(pagina, { trilhas: [{ id: 'v', tipo: 'video', clipes, ...daTrilha }] });
  await abrirAba(pagina, aba);
  return pagina;
}

/** On a clip of the first track. */
export async function abrirAba(pagina: Page, aba: string, indice = 0): Promise<void> {
  await pagina.evaluate(
    (indice) => window.selecionar({ trilha: window.APP.projeto.trilhas[0]!.id, tipo: 'clipe', indice }),
    indice,
  );
  await pagina.locator('#abas-dir').getByRole('tab', { name: aba, exact: true }).click();
}

/** Each action changes these fields of the first clip in the saved project, and one undo step of this name takes it back. */
export async function conferir(pagina: Page, casos: Caso[]): Promise<void> {
  const projeto = () => pagina.evaluate(() => JSON.stringify(window.APP.projeto));
  // The first save gives the project its name.
  await clipeSalvo(pagina);
  const antes = await projeto();
  for (const [acao, passo, esperado] of casos) {
    await acao();
    const editado = await clipeSalvo(pagina);
    assert.deepEqual(editado, { ...editado, ...esperado });
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await pagina.locator('#aviso').textContent(), `desfeito: ${passo}`);
    assert.equal(await projeto(), antes, passo);
  }
}

export async function digitar(pagina: Page, rotulo: string, valor: string): Promise<void> {
  await campo(pagina, rotulo).press('Enter');
  await pagina.keyboard.insertText(valor);
  await pagina.keyboard.press('Enter');
}

/** Takes the pointer to an input and an output level of the curves editor, each from 0 to 1. */
export async function apontarNaCurva(pagina: Page, x: number, y: number): Promise<void> {
  const { left, bottom, width, height } = await pagina.evaluate((): DOMRect => {
    const tela = document.querySelector('.curvas > canvas')!;
    tela.scrollIntoView({ block: 'nearest' });
    return tela.getBoundingClientRect().toJSON();
  });
  await pagina.mouse.move(left + x * width, bottom - y * height);
}

export function clipe(pagina: Page): Promise<Clipe> {
  return pagina.evaluate(() => JSON.parse(JSON.stringify(window.APP.projeto.trilhas[0]?.clipes[0])));
}

async function clipeSalvo(pagina: Page): Promise<Clipe> {
  const arquivo = await pagina.evaluate(() => window.salvarProjeto().then(() => window.APP.arquivoProjeto));
  return JSON.parse(await readFile(arquivo, 'utf8')).trilhas[0].clipes[0];
}

export function campo(pagina: Page, name: string): Locator {
  return pagina.locator('#inspetor').getByRole('spinbutton', { name, exact: true });
}

export function botao(pagina: Page, name: string): Locator {
  return pagina.locator('#inspetor').getByRole('button', { name, exact: true });
}
