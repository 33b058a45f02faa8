// The transform handles under a real pointer.

import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { midia, video } from '../midia.ts';
import { meioDe, pegar, puxar, selecionarClipe } from './alcas.ts';
import { LADO, ler } from './lado-a-lado.ts';
import { assentar, comTecla, soltar } from './mao.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos, passos, quadros } from './pagina.ts';
import { mostrar } from './previa-parada.ts';

/**
 * Four seconds at 320 by 180. At scale 1 this picture fills the frame exactly, so tests can
 * compare the box of the handles with the box of the frame.
 */
const caminho = await nosVideos(video({ segundos: 4, largura: 320, altura: 180 }), 'alcas.mp4');

/** Clips of four seconds in a row; the first is selected, with the needle 1.5 s into it. */
async function comClipes(t: TestContext, ...campos: object[]): Promise<Page> {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // Clip 0 runs from 0 to 4 and clip 1 from 4 to 8. The test's own fields are spread last, so they
  // win over these defaults.
  const clipes = campos.map((resto, i) => ({ caminho, inicio: i * 4, saida: 4, ...resto }));
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }]);
  // The needle decides where a drag writes its key: clip 0 starts at 0, so at 1.5 the key gets `t:
  // 1.5`.
  await mostrar(pagina, 1.5);
  await selecionarClipe(pagina, 0);
  return pagina;
}

const lerClipe = (pagina: Page, indice = 0) =>
  pagina.evaluate((i) => window.APP.projeto.trilhas[0]!.clipes[i]!, indice);
const lerAviso = (pagina: Page) => pagina.locator('#aviso').textContent();
const caixaDe = async (pagina: Page, seletor: string) => (await pagina.locator(seletor).boundingBox())!;

function perto(visto: object, esperado: object): void {
  // Values are paired by position, not by name, so both objects must list their fields in the same
  // order. One pixel of difference is let through for rounding, and a missing expected value gives
  // NaN, which fails.
  const alvos = Object.values(esperado);
  const igual = Object.values(visto).every((px, i) => Math.abs(px - alvos[i]) <= 1);
  assert.ok(igual, `${JSON.stringify(visto)}, not ${JSON.stringify(esperado)}`);
}

test('the handles lie on the selected clip while it is on show, through view zoom and resizing', async (t) => {
  const pagina = await comClipes(t, {}, { chaves: [{ t: 0, escala: 3 }] });
  const sobreOQuadro = async () => perto(await caixaDe(pagina, '#gizmo'), await caixaDe(pagina, '#quadro'));
  const visiveis = () => pagina.locator('#gizmo:visible, #giro:visible').count();
  await sobreOQuadro();
  // A wheel turn with Ctrl zooms the view and not the clip, so handles and frame must move
  // together.
  await pagina.locator('#gizmo').dispatchEvent('wheel', { deltaY: 1, ctrlKey: true });
  await sobreOQuadro();
  await pagina.setViewportSize({ width: 1300, height: 760 });
  await quadros(pagina, 3);
  await sobreOQuadro();

  // Clip 1 is now selected while the needle still stands in clip 0, so neither handle may show. At
  // 5 the needle is one second into clip 1, and both appear.
  await selecionarClipe(pagina, 1);
  assert.equal(await visiveis(), 0);
  await mostrar(pagina, 5);
  assert.equal(await visiveis(), 2);
  const palco = await caixaDe(pagina, '#palco');
  // At scale 3 the picture's lower edge lies far below the frame. The rotation handle is then held
  // 18 pixels above the bottom of the stage, where a hand can still reach it.
  perto(await meioDe(pagina, '#giro'), { x: palco.x + palco.width / 2, y: palco.y + palco.height - 18 });
});

test('each handle writes its own value as one undo step, and the double clicks take it back', async (t) => {
  const pagina = await comClipes(t, { girar: 90, chaves: [{ t: 2, escala: 0.5 }] });
  // Two pixels are too little to count as a drag: a click that trembles must leave no step.
  await puxar(pagina, '#gizmo', 2, 0);
  assert.deepEqual(await passos(pagina), []);

  const centro = await meioDe(pagina, '#quadro');
  const canto = await meioDe(pagina, '[data-canto="se"]');
  // The corner ends at one and a half times its distance from the centre, so the scale goes from
  // 0.5 to 0.75.
  await puxar(pagina, '[data-canto="se"]', (canto.x - centro.x) / 2, (canto.y - centro.y) / 2);
  const lado = await meioDe(pagina, '[data-canto="lado-esq"]');
  // The side handle goes halfway to the centre, which leaves half of the width.
  await puxar(pagina, '[data-canto="lado-esq"]', (centro.x - lado.x) / 2, 0);
  assert.equal(await lerAviso(pagina), 'largura 50%');
  const raio = (await meioDe(pagina, '#giro')).y - centro.y;
  // The handle hangs below the centre, so a pull to the right turns the clip anticlockwise. The
  // angle is atan(0.55), about 28.8°, which Shift brings to 30°. The notice counts that as 330°
  // and the key stores -30.
  await comTecla(pagina, 'Shift', () => puxar(pagina, '#giro', raio * 0.55, 0));
  assert.equal(await lerAviso(pagina), '330°');
  // After a quarter turn, the width on screen is the file's height.
  const enquadramento = async () => {
    const { chaves, esticarX, esticarY } = await lerClipe(pagina);
    return [chaves?.map(({ t, escala, rotacao }) => [t, escala, rotacao]), esticarX, esticarY];
  };
  // The clip had a single key, at 2. The drags leave a single one at the needle instead of adding
  // a second, which would have made an animation.
  assert.deepEqual(await enquadramento(), [[[1.5, 0.75, -30]], 1, 0.5]);

  // A double click on the rotation handle resets the angle alone. On the box it removes the keys
  // and both stretches.
  await pagina.locator('#giro').dblclick();
  assert.deepEqual(await enquadramento(), [[[1.5, 0.75, 0]], 1, 0.5]);
  await pagina.locator('#gizmo').dblclick();
  await assentar(pagina);
  assert.deepEqual(await enquadramento(), [undefined, 1, 1]);
  const puxoes = ['escalar clipe', 'esticar clipe', 'girar clipe'];
  // The order is that of the gestures. Each pull sends several pointer moves but adds one name,
  // and the two-pixel pull adds none.
  assert.deepEqual(await passos(pagina), [...puxoes, 'endireitar', 'enquadramento original']);
});

test('a corner drawn inwards stops at the frame, says so and leaves no step', async (t) => {
  const pagina = await comClipes(t, {});
  await puxar(pagina, '[data-canto="se"]', -60, -40);
  assert.equal(await lerAviso(pagina), 'um clipe não fica menor que o quadro');
  assert.deepEqual(await passos(pagina), []);
  perto(await caixaDe(pagina, '#gizmo'), await caixaDe(pagina, '#quadro'));
});

test('an enlarged, turned picture stays under the pointer, and an animation gets one key at the needle', async (t) => {
  // The rotation goes from 0° at 0 to 60° at 3, so halfway, at the needle, the clip is turned by
  // 30°.
  const chaves = [0, 3].map((instante) => ({ t: instante, escala: 2, rotacao: instante * 20 }));
  const pagina = await comClipes(t, { chaves });
  const { x, y } = await meioDe(pagina, '#video');
  await puxar(pagina, '#quadro', 60, -25);
  // The movement must match the pointer pixel for pixel, though the picture is doubled and turned:
  // neither the scale nor the angle may leak into the shift.
  for (const parte of ['#video', '#gizmo']) perto(await meioDe(pagina, parte), { x: x + 60, y: y - 25 });
  // The new key takes the interpolated 30° along, and the keys on both sides keep their values.
  const escritas = (await lerClipe(pagina)).chaves?.map((uma) => `${uma.t}: ${uma.rotacao}°`);
  assert.deepEqual(escritas, ['0: 0°', '1.5: 30°', '3: 60°']);
});

test('an undo in the middle of a drag ends it, and a locked track refuses the handles', async (t) => {
  const pagina = await comClipes(t, {});
  // The button stays down here, so the undo arrives with the drag still open. The pointer move
  // after it must write nothing more.
  await pegar(pagina, '#gizmo', 30, 0);
  await pagina.evaluate(() => window.desfazer());
  await pagina.mouse.move(700, 200);
  await soltar(pagina);
  assert.equal((await lerClipe(pagina)).chaves, null);

  await pagina.evaluate(() =>
    window.mudar('trancar', () => {
      window.APP.projeto.trilhas[0]!.trancada = true;
      // The stretch gives the double click something to reset. Without it, a reset that got past
      // the lock would change nothing and go unnoticed.
      window.APP.projeto.trilhas[0]!.clipes[0]!.esticarX = 0.5;
    }),
  );
  await puxar(pagina, '#gizmo', 30, 0);
  await pagina.locator('#gizmo').dblclick();
  await assentar(pagina);
  assert.equal(await lerAviso(pagina), 'trilha trancada — clique no cadeado para destrancar');
  // The drag that was undone is missing too, so it left no step behind.
  assert.deepEqual(await passos(pagina), ['trancar']);
});

test('who stands at the side of landscape footage is brought into every format by one drag', async (t) => {
  // The red bar covers columns 16 to 64 of 320. A 9:16 crop from the middle shows about columns
  // 109 to 211, so the bar starts out of sight.
  const imagem = 'color=gray:s=320x180:r=30:d=1,drawbox=x=16:w=48:h=180:c=red:t=fill';
  const cena = midia('ao-lado.mp4', ['-f', 'lavfi', '-i', imagem, '-pix_fmt', 'yuv420p']);
  const aoLado = await nosVideos(cena, 'ao-lado.mp4');
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const clipes = [{ caminho: aoLado, inicio: 1, saida: 1 }];
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }], { formato: '9:16', encaixe: 'cortar' });
  await selecionarClipe(pagina, 0);
  // The fields reach as far as the drag once the picture is seen.
  await mostrar(pagina, 1.5);
  // The limit is counted in frame widths: (320 - 101.25) / 2 / 101.25 is 1.08. Before the
  // picture's shape is known the field can't have this limit.
  await pagina.locator('[aria-label="Posição X"][aria-valuemax^="1.0"]').waitFor({ state: 'attached' });
  // The pull is far longer than the way to the picture's edge, so it ends at the limit. A pull to
  // the right writes a negative `x`.
  await puxar(pagina, '#gizmo', 700, 0);
  const escrita = (await lerClipe(pagina)).chaves;
  // The stage's light copy is a pixel wider or narrower in shape.
  assert.deepEqual(
    escrita?.map(({ t, escala, x, y }) => [t, escala, x.toFixed(2), y]),
    [[0.5, 1, '-1.08', 0]],
  );

  // Red runs over 48 of the picture's columns, and as far into the frame as the frame is wide.
  const vermelho = async (): Promise<number> => {
    // Without this, the handles of the selected clip would be in the screenshot.
    await pagina.evaluate(() => window.selecionar(null));
    const foto = await pagina.screenshot({ clip: await caixaDe(pagina, '#quadro') });
    const pontos = await ler(['-f', 'image2pipe', '-i', '-'], 'null', foto);
    // Half of the rows, at three bytes a pixel, lead to the start of the middle row.
    const linha = pontos.subarray((LADO * LADO * 3) / 2, (LADO * LADO * 3) / 2 + LADO * 3);
    return Array.from({ length: LADO }, (_, x) =>
      Number(linha[x * 3]! > 180 && linha[x * 3 + 1]! < 90),
    ).reduce((a, b) => a + b);
  };
  // Columns of the picture that each format shows at full height: 180 × 4/5 is 144, and 180 × 9/16
  // is 101.25. The last entry goes back to the format of the drag.
  const formatos: [formato: string, colunas: number][] = [
    ['4:5', 144],
    ['1:1', 180],
    ['16:9', 320],
    ['9:16', 101.25],
  ];
  for (const [formato, colunas] of formatos) {
    await pagina.locator('#topo-formato').click();
    await pagina.locator(`[data-escolha="${formato}"]`).click();
    await mostrar(pagina, 1.5);
    await selecionarClipe(pagina, 0);
    // Where all of the picture is seen, a drag has nothing to move.
    if (formato === '16:9') await puxar(pagina, '#gizmo', 60, 0);
    // In 1:1, for instance, red should fill 48/180 of the row, a little over a quarter.
    const [visto, esperado] = [await vermelho(), (48 / colunas) * LADO];
    assert.ok(Math.abs(visto - esperado) <= 4, `${formato}: ${visto} columns are red, not ${esperado}`);
  }
  // The formats bound the shift only for display. The stored key stays as the drag wrote it, also
  // after the pull in 16:9.
  assert.deepEqual((await lerClipe(pagina)).chaves, escrita);
});

test('a logo over the film goes where it is dragged, and stays there when all clips are framed', async (t) => {
  // Only the square from 30 to 60 is opaque; the rest of the image is transparent.
  const furado = "color=red:s=90x90,format=rgba,geq=r=255:g=0:b=0:a='255*between(X,30,60)*between(Y,30,60)'";
  const desenho = midia('logo.png', ['-f', 'lavfi', '-i', furado, '-frames:v', '1']);
  const logo = await nosVideos(desenho, 'logo.png');
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [
    { id: 'filme', tipo: 'video', clipes: [{ caminho, saida: 2 }] },
    { id: 'v', tipo: 'video', clipes: [{ caminho: logo, congelar: 2 }] },
  ]);
  await mostrar(pagina, 1);
  await selecionarClipe(pagina, 0);
  const { width, height } = await caixaDe(pagina, '#quadro');
  await puxar(pagina, '#gizmo', width / 4, -height / 4);
  const lerChaves = () =>
    pagina.evaluate(() => window.APP.projeto.trilhas.map(({ clipes }) => clipes[0]?.chaves?.[0]));
  const [, posta] = await lerChaves();
  // Shifts are shares of the frame with the sign opposite to the pointer's: a quarter to the right
  // gives -0.25, a quarter upwards gives 0.25.
  assert.deepEqual([posta?.escala, posta?.x.toFixed(2), posta?.y.toFixed(2)], [1, '-0.25', '0.25']);

  await pagina.keyboard.press('Control+a');
  // With both clips selected, the corner enlarges the film, while the logo must keep the key of
  // its own drag.
  await puxar(pagina, '[data-canto="ne"]', 40, -40);
  const [doFilme, doLogo] = await lerChaves();
  assert.ok(Number(doFilme?.escala) > 1);
  assert.deepEqual(doLogo, posta);
});
