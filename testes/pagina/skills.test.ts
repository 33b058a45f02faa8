// The settings' section of the person's skills, against the real engine.

import assert from 'node:assert/strict';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../midia.ts';
import { textos } from './cromo.ts';
import { abrirPagina, pararRelogio } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

test('a folder is imported with its report, and each skill can be switched off and removed', async (t) => {
  const pasta = join(pastaDeTeste(), 'do canal');
  await mkdir(pasta);
  // Of these 18 files four are taken in: two skills, a model and a look, whose size 2 needs 2×2×2
  // = 8 rows. The other 14 are ignored: the broken JSON and 13 videos. The long skill alone passes
  // 16000 characters, which brings up the warning about the ceiling.
  const arquivos = {
    'a.md': '# <i>Canal</i>',
    'b.md': `# Longa\n${'a'.repeat(16_000)}`,
    'c.qbrn.json': '{"trilhas":[]}',
    'd.cube': `LUT_3D_SIZE 2\n${'0 0 0\n'.repeat(8)}`,
    'z.qbrn.json': '{',
    ...Object.fromEntries(Array.from({ length: 13 }, (_, i) => [`f${i}.mp4`, ''])),
  };
  for (const [nome, texto] of Object.entries(arquivos)) await writeFile(join(pasta, nome), texto);

  const pagina = await abrirPagina(t, { errosEsperados: /400.*\/api\/skills\/importar/ });
  const dito = (texto: string) => esperarTexto(pagina, '#aviso', texto);
  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
  await pagina.getByText('Nenhuma skill importada').waitFor();
  await pagina.click('#cfg-skills-importar');
  await pagina.click('.dlg-pe .acento');
  await dito('cole o caminho');
  await pagina.fill('#imp-skills-caminho', '/');
  await pagina.keyboard.press('Enter');
  await dito('escolha uma pasta específica');
  await pagina.fill('#imp-skills-caminho', ` ${pasta} `);
  await pagina.keyboard.press('Enter');
  await dito('Entraram: 2 skills, 1 modelos, 1 looks, 0 fontes');

  const resumo = pagina.locator('#cfg-skills-resumo');
  await resumo
    .getByText(/^Ligadas: 2 de 2 · 15\.\d KB · As skills ligadas somam \d+ .* o teto do Diretor é 16000/)
    .waitFor();
  // The tags must appear as plain text: had the heading been parsed as markup, its text would read
  // only "Canal".
  assert.deepEqual(await textos(pagina, '#cfg-skills-lista b'), ['<i>Canal</i>', 'Longa']);
  const relato = await textos(pagina, '#cfg-skills-relato :is(p, li)');
  // The first entry is the count, so 12 entries remain for 14 ignored files: the list is cut
  // short, with the reason for the broken JSON at its head.
  assert.deepEqual(
    [relato[0], relato[1], relato.length],
    ['ignorados: 14', 'z.qbrn.json — "z.qbrn.json" não é JSON válido', 13],
  );
  assert.ok(await pagina.evaluate(() => window.APP.catalogo!.luts.some(({ id }) => id === 'lut:d.cube')));

  const longa = pagina.locator('.skill', { hasText: 'Longa' });
  await longa.getByRole('button', { name: 'Ligada', pressed: true }).click();
  await longa.getByRole('button', { name: 'Desligada', pressed: false }).waitFor();
  // Only the 14 bytes of the first skill are left on, which round to 0.0 KB. The closing anchor
  // proves that the warning has gone too.
  assert.match((await resumo.textContent())!, /^Ligadas: 1 de 2 · 0\.\d KB$/);
  // On a slow machine the button would forget the first click.
  await pararRelogio(pagina);
  // The second half of a double click must not count as the confirmation, or the button awaited
  // next would be gone with its skill.
  await longa.getByRole('button', { name: 'Remover' }).dblclick();
  await longa.getByRole('button', { name: 'Clique de novo para remover' }).click();
  await longa.waitFor({ state: 'detached' });
});
