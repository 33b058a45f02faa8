// Cut-outs on a machine without the programs of macOS.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { botao, digitar } from './inspetor.ts';
import { SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, bancada } from './pagina.ts';
import { levarAgulha } from './previa-parada.ts';
import { montarTelaVerde, verNoFilme, verNoPalco } from './recortes.ts';

// Set while the module loads, before the first test opens a page on the engine.
Object.assign(process.env, { QUOBRIN_SEM_ROSTO: '1', QUOBRIN_SEM_RECORTE: '1' });

test('what needs a Mac goes away, and a green screen is keyed, adjusted and undone as the export shows it', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarTelaVerde(pagina);
  await botao(pagina, 'Pessoa').click();
  // The button leaves once the refusal has been dealt with. Waiting for that matters, as the
  // notice is then read just once.
  await botao(pagina, 'Objeto').waitFor({ state: 'detached' });
  assert.match(await pagina.locator('#aviso').innerText(), /^o recorte de fundo automático /);
  const { motor } = await bancada();
  const caminho = await pagina.evaluate(() => window.clipeEm(0)?.c.caminho);
  // The engine must refuse by itself too, not merely through a page that hides the buttons.
  assert.equal((await motor.pedir('/api/recorte', { caminho })).status, 409);

  await botao(pagina, 'Cor').click();
  await botao(pagina, 'Tirar reflexo').click();
  // The subject stands beside the clip below, and isn't mirrored with it.
  await verNoPalco(pagina, 'vermelho azul azul preto');
  await verNoFilme(pagina, [
    [0, 'vermelho azul azul preto'],
    [1.4, 'preto azul azul vermelho'],
  ]);
  await pagina.evaluate(() => window.tocar());
  // Waits until the upper video really runs. From 1 s on the subject is at the right, which the
  // stage can only show if the layer plays along.
  await pagina.waitForFunction(() => !document.querySelector<HTMLVideoElement>('#video-cima')!.paused);
  await verNoPalco(pagina, 'preto azul azul vermelho');
  // The second call stops what the first one started.
  await pagina.evaluate(() => window.tocar());
  await levarAgulha(pagina, 0);

  // With so short a reach the pure green is still removed, but the darker green of the cloth
  // stays, at the third point.
  await digitar(pagina, 'Alcance', '0.1');
  await verNoPalco(pagina, 'vermelho azul pano preto');
  // The layer has its own framing and grade, and is keyed by its colours before that grade.
  await pagina.evaluate(() => {
    const clipe = window.APP.projeto.trilhas[1]!.clipes[0]!;
    const chroma = { ...clipe.chroma, similaridade: 0.3 };
    // The mirror moves the subject to the right at 0 s. The curve lifts green to full at both of
    // its ends, which turns red into yellow; the blue clip below must keep its colour.
    const campos = { espelhar: true, cor: { curvaG: '0/1 1/1' }, chroma };
    window.mudar('camada', () => Object.assign(clipe, campos));
  });
  await verNoPalco(pagina, 'preto azul azul amarelo');
  await verNoFilme(pagina, [[0, 'preto azul azul amarelo']]);
  // Without a clip below, the cut-out stands over black.
  await pagina.evaluate(() =>
    window.mudar('ocultar', () => Object.assign(window.APP.projeto.trilhas[0]!, { oculta: true })),
  );
  await verNoPalco(pagina, 'preto preto preto amarelo');

  const passos = await pagina.evaluate(() => window.APP.desfazer.map(({ rotulo }) => rotulo));
  // Five steps for five edits: playing and moving the needle leave none.
  assert.deepEqual(passos, ['chroma', 'recorte', 'recorte', 'camada', 'ocultar']);
  for (const _ of passos) await pagina.evaluate(() => window.desfazer());
  // With everything undone the layer is opaque again and hides the blue clip.
  await verNoPalco(pagina, 'vermelho verde pano verde');

  await pagina.getByRole('tab', { name: 'Clipe' }).click();
  await botao(pagina, 'Seguir o rosto').click();
  // As with the mask, the section goes when the engine has refused, and the notice is read after
  // that.
  await botao(pagina, 'Enquadramento').waitFor({ state: 'detached' });
  assert.match((await pagina.textContent('#aviso')) ?? '', /não existe nesta máquina/);
});
