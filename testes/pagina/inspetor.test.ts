// The inspector's frame: what it shows for a selection, and the sections that remember being folded.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Selecao } from '../../painel/app/estado.ts';
import { video } from '../midia.ts';
import { arrastar, comTecla } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto, pronta, quadros } from './pagina.ts';

// Each case replaces the project, sets the selection and paints straight away, so the title that
// is read belongs to that case. An index past the end, such as 1 on a track with one clip, counts
// as nothing selected.
test('it names what is selected, and otherwise says what to do next', async (t) => {
  const pagina = await abrirPagina(t);
  // The ampersand and the tag show that a name is put in as text: read as markup, `<b>` would drop
  // out of textContent and the titles would differ.
  const clipes = [{ caminho: await nosVideos(video(), 'praia & <b>.mp4'), saida: 1 }];
  const texto = { id: 't', tipo: 'texto', textos: [{ texto: 'Bom dia', inicio: 0, fim: 1 }] };
  const casos: [clipes: object[], selecao: Selecao | null, titulo: string][] = [
    [[], null, 'Comece pondo um vídeo aqui'],
    [clipes, null, 'Clique num clipe na linha do tempo'],
    [clipes, { trilha: 'v', tipo: 'clipe', indice: 0 }, 'praia & <b>.mp4'],
    [clipes, { trilha: 'v', tipo: 'clipe', indice: 1 }, 'Clique num clipe na linha do tempo'],
    [clipes, { trilha: 't', tipo: 'texto', indice: 0 }, 'Bom dia'],
  ];
  for (const [clipes, selecao, titulo] of casos) {
    await porProjeto(pagina, { trilhas: [{ id: 'v', tipo: 'video', clipes }, texto] });
    await pagina.evaluate((selecao) => {
      window.selecionar(selecao);
      window.pintarInspetor();
    }, selecao);
    // Evaluating a locator fails on more than one match, so this also asserts that the inspector
    // has a single title.
    const nome = pagina.locator('#inspetor :is(h2, h3, textarea)');
    // The text's name is in a textarea, which has a value; a heading has none, so its textContent
    // is taken.
    assert.equal(await nome.evaluate((um: HTMLTextAreaElement) => um.value ?? um.textContent), titulo);
  }
});

test('clips that were selected by a frame around them open together', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video(), 'praia.mp4');
  await porProjeto(pagina, {
    trilhas: [{ id: 'v', clipes: [0, 1, 2].map((inicio) => ({ caminho, inicio, saida: 1 })) }],
  });
  await pagina.evaluate(() => window.QTL.escala(100));
  // The frame starts at 3.5 s, past the last clip's end at 3 s, and reaches back to 1.5 s. It
  // touches the clips that begin at 1 s and 2 s, but not the one at 0 s.
  await arrastar(pagina, [3.5, 60], [1.5, 40]);
  await pagina.locator('#inspetor h2', { hasText: 'praia.mp4 · 2 clipes' }).waitFor();
  // With a single place the drag is a click, and Control adds the first clip to the two.
  await comTecla(pagina, 'Control', () => arrastar(pagina, [0.5, 60]));
  await pagina.locator('#inspetor h2', { hasText: '3 clipes' }).waitFor();
  await pagina.locator('#f-excluir').click();
  assert.equal(await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes.length), 0);
});

test('advanced sections start folded in any language, until the person has folded their own', async (t) => {
  const pagina = await abrirPagina(t);
  // The order matters: null writes nothing, so it has to run before a value is in storage. Broken
  // JSON counts as nothing stored, while an empty list is the person's own state, with no section
  // folded.
  const casos: [guardado: string | null, abertas: string[]][] = [
    [null, ['Tempo', '']],
    ['{quebrado', ['Tempo', '']],
    ['[]', ['Tempo', 'Curvas', 'Shadows', '']],
  ];
  for (const [guardado, abertas] of casos) {
    await pagina.evaluate((texto) => texto && localStorage.setItem('qb-acordeao', texto), guardado);
    assert.deepEqual(await abertasAoRecarregar(pagina), abertas, String(guardado));
  }

  // The question mark sits in the head of "Tempo", and a click on it must not fold that section:
  // below, "Curvas" is the single folded one.
  await pagina.locator('.duvida').click();
  await pagina.getByRole('button', { name: 'Curvas' }).click();
  assert.equal(await pagina.locator('.bloco-topo[aria-expanded=false]').textContent(), '▸Curvas');
  assert.deepEqual(await abertasAoRecarregar(pagina), ['Tempo', 'Shadows', '']);
});

test('a gallery button names what is applied, and leads to the studio from any screen', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  await pagina.evaluate(() =>
    document.getElementById('topo')?.append(window.botaoGaleria('rampas', 'Rampa', 'sem rampa')),
  );
  await pagina.getByRole('button', { name: 'Rampa sem rampa galeria ›' }).click();
  assert.equal(await pagina.locator('#modos > .on').textContent(), 'Estúdio');
});

test('a repaint leaves whoever is typing where they were', async (t) => {
  const pagina = await abrirPagina(t);
  const pintar = () =>
    pagina.evaluate(() => {
      const painel = document.createElement('div');
      // The tall paragraph puts the inputs far down, so the panel has to be scrolled to reach
      // them, and a scroll position lost in the repaint would change the field's y.
      painel.innerHTML = '<p style="height: 2000px"></p><input value="um"><input value="praia">';
      window.repintar(document.getElementById('inspetor')!, painel);
    });
  await pintar();
  const campo = pagina.locator('#inspetor input').last();
  await campo.press('End');
  // Selects the final "a". The typed "nha" takes its place only if focus and selection outlive the
  // repaint: "prai" + "nha".
  await campo.press('Shift+ArrowLeft');
  const { y } = (await campo.boundingBox())!;
  await pintar();
  assert.equal((await campo.boundingBox())?.y, y);
  await pagina.keyboard.type('nha');
  assert.equal(await campo.inputValue(), 'prainha');
});

test('a repaint waits until a held button has had its click and an open list is closed', async (t) => {
  const pagina = await abrirPagina(t);
  const pintar = (vez: number) =>
    pagina.evaluate((vez) => {
      const painel = document.createElement('div');
      painel.innerHTML = `<p>${vez}</p><button>clicar</button><select><option>a</option><option>b</option></select>`;
      painel.querySelector('button')!.onclick = () => {
        document.title = `clicado no ${vez}`;
      };
      window.repintar(document.getElementById('inspetor')!, painel);
    }, vez);
  const pintado = (vez: number) => pagina.locator('#inspetor p', { hasText: `${vez}` }).waitFor();
  await pintar(1);
  await pagina.locator('#inspetor button').hover();
  await pagina.mouse.down();
  // Both repaints come while the button is held. Replacing it now would part the press from its
  // release, and painting 1 would get no click. After the release the latest content, 3, has to
  // appear.
  await pintar(2);
  await pintar(3);
  await quadros(pagina);
  await pagina.mouse.up();
  assert.equal(await pagina.title(), 'clicado no 1');
  await pintado(3);

  await pagina.locator('#inspetor select').click();
  await pintar(4);
  await quadros(pagina);
  await pagina.keyboard.press('ArrowDown');
  assert.ok(await pagina.locator('#inspetor select').evaluate((lista) => lista.matches(':open')));
  await pagina.keyboard.press('Enter');
  await pintado(4);
});

async function abertasAoRecarregar(pagina: Page): Promise<(string | undefined)[]> {
  await pagina.reload();
  await pronta(pagina);
  return pagina.evaluate(() => {
    // Through this entry "Shadows" leads back to "Sombras", so the section's default folding is
    // found although its title is translated.
    window.QI18N.DIC.en = { Sombras: 'Shadows' };
    const titulos = ['Tempo', 'Curvas', 'Shadows', ''];
    const blocos = titulos.map((titulo) => window.bloco(titulo, 'linha'));
    blocos[0]?.firstElementChild?.insertAdjacentHTML('beforeend', '<span class="duvida">?</span>');
    // An element outside the document does not count as visible, so the sections go in before they
    // are asked.
    document.getElementById('inspetor')?.replaceChildren(...blocos);
    return titulos.filter((_, i) => blocos[i]?.lastElementChild?.checkVisibility());
  });
}
