// Masks and face follow through the page, against an engine that takes itself for a Mac with stand-ins.

import assert from 'node:assert/strict';
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { PRAZO_LONGO } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { comoMac, MEDIDOR_DE_ROSTO, macCom, porRostos, recortador } from '../nativos.ts';
import { abrirAba, botao } from './inspetor.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, bancada } from './pagina.ts';
import { levarAgulha } from './previa-parada.ts';
import { filmeDe, montarTelaVerde, verNoFilme, verNoPalco } from './recortes.ts';

/** While this file is there, the stand-ins wait. */
const TRAVA = join(pastaDeTeste(), 'trava');
/**
 * Looks for the file ten times a second and goes on at once if there is none, so a task that is
 * started without the lock isn't held up.
 */
const ESPERAR = `while [ -e '${TRAVA}' ]; do sleep 0.1; done`;
/**
 * Takes in up to 200000 bytes before it gives up, so that the failure comes after input has been
 * read. What it writes to the error output is quoted in the notice that the first test awaits.
 */
const MORRER = 'head -c 200000 >/dev/null; echo "sem memória" >&2; exit 1';

/**
 * `objeto` is tested ahead of the wait: that mask fails whether the lock is there or not, while
 * the other kinds wait and then get a real result.
 */
const mac = macCom({
  rosto: `${ESPERAR}; ${MEDIDOR_DE_ROSTO}`,
  recorte: `if [ $1 = objeto ]; then ${MORRER}; fi; ${ESPERAR}; ${recortador()}`,
});
// Done while the module loads, before a test first asks for the engine through `bancada`.
Object.assign(process.env, comoMac(mac));

async function abrirNoMac(...[t]: Parameters<typeof abrirPagina>): Promise<Page> {
  // Only a real Mac's ffmpeg has its hardware decoder.
  await (await bancada()).motor.pedir('/api/config', { aceleracaoHardware: false });
  return abrirPagina(t, SEM_MINIATURAS);
}

/** Starts a task with this button, and runs `enquanto` in the page before the task can end. */
async function durante(pagina: Page, nome: string, enquanto: () => void): Promise<void> {
  // The order matters. The lock is there before the click, so that the task can't slip through,
  // and the request is listened for before the click, so that it can't be missed. The lock goes
  // only after `enquanto` has run. That function is sent to the page as source text and can use
  // nothing but what the page itself has.
  writeFileSync(TRAVA, '');
  const pedido = pagina.waitForRequest((um) => um.url().includes('/api/tarefa'));
  await botao(pagina, nome).click();
  await pedido;
  await pagina.evaluate(enquanto);
  rmSync(TRAVA);
}

/**
 * An edit and its undo leave the project's content as it was, but the history has moved when the
 * mask arrives, and the mask must still find its clip.
 */
function editarEDesfazer(): void {
  window.mudar('nome', () => Object.assign(window.APP.projeto, { nome: 'outro' }));
  window.desfazer();
}

const aviso = (pagina: Page, hasText: string): Promise<void> =>
  pagina.locator('#aviso', { hasText }).waitFor({ state: 'attached', timeout: PRAZO_LONGO });

test('a mask that fails changes nothing; one that is made outlasts an undo, and shows in preview and export', async (t) => {
  const pagina = await abrirNoMac(t);
  await montarTelaVerde(pagina, 2);
  await botao(pagina, 'Objeto').click();
  await aviso(pagina, 'o recorte de "verde.mp4" falhou: sem memória');
  assert.equal(await pagina.evaluate(() => window.APP.desfazer.length), 0);

  await durante(pagina, 'Pessoa', editarEDesfazer);
  await aviso(pagina, 'fundo recortado');
  // The red subject covers the left point in the first second. The middle two show the blue clip
  // through the removed green, and the right one has nothing beneath it, hence black. At 1.4 s the
  // subject has changed sides.
  await verNoPalco(pagina, 'vermelho azul azul preto');
  await levarAgulha(pagina, 1.4);
  await verNoPalco(pagina, 'preto azul azul vermelho');
  await verNoFilme(pagina, [
    [0, 'vermelho azul azul preto'],
    [1.4, 'preto azul azul vermelho'],
  ]);
  // The needle is still at 1.4 s, so inverting brings back the greens and cuts the subject out at
  // the right.
  await botao(pagina, 'Inverter').click();
  await verNoPalco(pagina, 'verde verde pano preto');
  await botao(pagina, 'Tirar recorte').click();
  await verNoPalco(pagina, 'verde verde pano vermelho');
});

test('a moving face is followed in preview and export, and the result finds its clip or says that it is gone', async (t) => {
  const pagina = await abrirNoMac(t);
  const caminho = await filmeDe('andando.mp4', 'color=blue:s=160x90;drawbox=w=80:c=red:t=fill', 3);
  // Fifteen samples, a fifth of a second apart: `x` goes from 0.15 at 0 s to 0.85 at 2.8 s, so the
  // face crosses from the red half to the blue one.
  const amostras = Array.from({ length: 15 }, (_, i) => ({
    t: i / 5,
    x: 0.15 + i * 0.05,
    y: 0.4,
    w: 0.1,
    h: 0.2,
  }));
  porRostos(caminho, amostras, { largura: 160, altura: 90, duracao: 3 });
  // An upright frame takes about 51 of the film's 160 columns, less than a third. Following the
  // face it lies wholly in one colour at either end; unfollowed it stands in the middle and shows
  // half of each.
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes: [{ caminho, saida: 3 }] }], {
    formato: '9:16',
  });
  await abrirAba(pagina, 'Clipe');
  await durante(pagina, 'Seguir o rosto', () =>
    window.mudar('tirar', () => window.APP.projeto.trilhas[0]!.clipes.pop()),
  );
  await aviso(pagina, 'o clipe saiu do projeto');
  // Brings the clip back, so that the same face can be measured again, this time with a clip to
  // receive it.
  await pagina.evaluate(() => window.desfazer());

  await abrirAba(pagina, 'Clipe');
  await botao(pagina, 'Seguir o rosto').click();
  await pagina.getByText('rosto seguido · 100 %').waitFor({ timeout: PRAZO_LONGO });
  const vistas: [number, string][] = [
    [0, 'vermelho vermelho vermelho vermelho'],
    [2.7, 'azul azul azul azul'],
  ];
  for (const [segundo, cores] of vistas) {
    await levarAgulha(pagina, segundo);
    await verNoPalco(pagina, cores);
  }
  await verNoFilme(pagina, vistas, { L: 90, A: 160 });
  await botao(pagina, 'Parar de seguir o rosto').click();
  await verNoPalco(pagina, 'vermelho vermelho azul azul');

  // The pieces of a talk are selected together, and measured once.
  for (const tecla of ['s', 'Control+a']) await pagina.keyboard.press(tecla);
  // `s` has cut the clip at the needle, which the last view left at 2.7 s, and `Control+a` has
  // selected both pieces.
  await botao(pagina, 'Seguir o rosto').click();
  await pagina.getByText('rosto seguido · 100 %').waitFor({ timeout: PRAZO_LONGO });
  const seguidos = await pagina.evaluate(() =>
    window.APP.projeto.trilhas[0]!.clipes.map(({ rosto }) => rosto?.cobertura),
  );
  // Two entries prove the cut, and a piece that was left out would show as undefined.
  assert.deepEqual(seguidos, [1, 1]);
});
