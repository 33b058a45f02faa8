// The notice of a new version and its dialog, against the real engine and a signed feed on this machine.

import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { pastaAtualizacoes } from '../../motor/lib/mesa/atualizacao.ts';
import { esperar } from '../esperar.ts';
import { INSTALADOR, publicar } from '../publicacao.ts';
import { montarBancada, pararRelogio } from './bancada.ts';

/**
 * The feed must be up first, because the engine gets its settings from it. Both tests share this
 * site and this engine, so each announces its own feed before it opens a page.
 */
const site = await publicar();
const bancada = await montarBancada(site.env);
after(() => {
  site.fechar();
  // Returned so that the runner waits until the engine is down.
  return bancada.desmontar();
});

/**
 * Matches only while the veil is shown, so counting it or asking whether it is visible tells if
 * the dialog is open.
 */
const DIALOGO = '#veu:not([hidden]) [aria-label="Atualização de versão"]';

async function anunciar(feed: string): Promise<void> {
  site.servido['/feed'] = feed;
  // Makes the engine check at once, so its answer fits the new feed before a page asks.
  await bancada.motor.pedir('/api/atualizacao?forcar=1');
}

/** Resolves when the check has ended, with its dialog or its toast. */
async function verificarAgora(pagina: Page): Promise<void> {
  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'verificar_atualizacao')!.executar());
}

async function esperarTexto(pagina: Page, seletor: string, texto: RegExp): Promise<void> {
  await pagina.locator(`${seletor}:visible`, { hasText: texto }).waitFor();
}

test('the notice opens by itself, and its dialog follows an installation through every failure', async () => {
  // The tags must appear as plain text, as the pattern below expects, and the 300 repeats make the
  // notes longer than the dialog can show.
  const notas = { pt: ['<b>mais</b> rápido', 'uma nota comprida '.repeat(300)] };
  await anunciar(site.feed({ rotulo: 'beta', notas }));
  const { pagina } = await bancada.abrir();
  await esperarTexto(
    pagina,
    DIALOGO,
    /QUOBRINVersão atual 1\.0\.0Nova versão: 2\.0\.0 beta<b>mais<\/b> rápido/,
  );

  // Resolves with the open response, so the test decides when each piece of the installer is sent.
  const download = new Promise<ServerResponse>((chegou) => {
    site.servido['/Quobrin.dmg'] = chegou;
  });
  await pagina.keyboard.press('Enter');
  const resposta = await esperar('the request for the installer', download);
  // Six of fifteen bytes, which the dialog must show as 40%.
  resposta.write('o prog');
  await esperarTexto(pagina, '#atu-etapa', /^Baixando… 40%$/);
  assert.equal(await pagina.locator(`${DIALOGO} button:enabled`).count(), 0);
  // The length is now right, but a zero stands inside the last word, so only the checksum can
  // tell.
  resposta.end('rama n0vo');
  await esperarTexto(pagina, '#atu-erro', /SHA-256/);
  const [erro, pe] = await Promise.all(
    ['#atu-erro', '.dlg-pe'].map((um) => pagina.locator(um).boundingBox()),
  );
  assert.ok(erro!.y + erro!.height <= pe!.y + 1, 'the error is in sight below long notes');
  // The rejected download must not stay on the disk.
  assert.deepEqual(readdirSync(pastaAtualizacoes()), []);
  // The focus is on the retry button, which is why Enter alone starts each of the next attempts.
  assert.equal(await pagina.textContent('#atu-instalar:focus'), 'Tentar de novo');

  // On the other systems this would install for real.
  if (process.platform === 'linux') {
    site.servido['/Quobrin.dmg'] = INSTALADOR;
    await pagina.keyboard.press('Enter');
    await esperarTexto(pagina, '#atu-erro', /ainda não existe para este sistema/);
  }

  // The engine knows no task with this id, so asking for its progress fails and the dialog falls
  // back on its general message.
  await pagina.route('**/api/atualizacao/instalar', (rota) => rota.fulfill({ json: { id: 'esquecida' } }));
  await pagina.keyboard.press('Enter');
  await esperarTexto(pagina, '#atu-erro', /^A atualização falhou$/);

  const pronta = { estado: 'pronto', progresso: 100, semAplicativo: true };
  // Now the task is answered too: the installer is ready, but there is no application to replace,
  // so the person has to finish by hand.
  await pagina.route('**/api/tarefa?id=esquecida', (rota) => rota.fulfill({ json: pronta }));
  await pagina.keyboard.press('Enter');
  await esperarTexto(pagina, '#atu-etapa', /^Instalador pronto\. Feche o Quobrin/);
  await pagina.getByRole('button', { name: 'Mais tarde' }).click();

  // The version is changed after signing, so the signature no longer fits and the feed is refused.
  site.servido['/feed'] = site.feed().replace('2.0.0', '3.0.0');
  await verificarAgora(pagina);
  await esperarTexto(pagina, '#aviso', /Não consegui consultar agora/);
  site.servido['/feed'] = site.feed({ versao: '1.0.0' });
  await verificarAgora(pagina);
  await esperarTexto(pagina, '#aviso', /Você está na versão mais recente/);
  assert.equal(await pagina.locator(DIALOGO).count(), 0);

  // The settings find the version that "Mais tarde" has just postponed.
  site.servido['/feed'] = site.feed();
  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
  await pagina.press('#cfg-verificar', 'Enter');
  await esperarTexto(pagina, DIALOGO, /Nova versão: 2\.0\.0/);
});

test('the notice shows once a load, waits for an open dialog, and spares a postponed version for a day', async () => {
  await anunciar(site.feed().replace('2.0.0', '3.0.0'));
  let consultas = 0;
  const { pagina, erros } = await bancada.abrir({
    async antes(nova) {
      // Attached before the page loads, or the check at start-up could go uncounted.
      nova.on('response', (resposta) => resposta.url().includes('/api/atualizacao') && consultas++);
    },
  });
  await esperar('the check that follows start-up', () => consultas);
  // Only after that check: from here on time moves when the test says so, and ages can be compared
  // exactly.
  await pararRelogio(pagina);
  const avisa = async (): Promise<boolean> => {
    await pagina.evaluate(() => window.avisarVersaoNova());
    return pagina.isVisible(DIALOGO);
  };
  // Writes the record of a postponement, dated back by the page's own clock. The limit of a day
  // lies between the 23 and 25 hours used below.
  const adiarHa = (horas: number) =>
    pagina.evaluate((ms) => {
      localStorage.setItem('qb-atu-adiado', JSON.stringify({ versao: '2.0.0', t: Date.now() - ms }));
    }, horas * 3_600_000);
  assert.equal(await avisa(), false, 'a feed with one changed character');

  // With no installer for any platform, the dialog can only offer the download page.
  await anunciar(site.feed({ plataformas: {}, paginaDownload: `${site.origem}/baixar` }));
  await adiarHa(23);
  assert.equal(await avisa(), false, 'postponed 23 hours ago');
  await adiarHa(25);
  await pagina.evaluate(() => void window.abrirDialogo('Outro', ''));
  assert.equal(await avisa(), false, 'under another dialog');
  await pagina.keyboard.press('Escape');
  // The notice gave way to the other dialog but tries again by itself, with no new call.
  await pagina.clock.fastForward(15_000);
  await esperar('the notice at its next try', () => pagina.isVisible(DIALOGO));

  await pagina.keyboard.press('Escape');
  const adiado = await pagina.evaluate(() => {
    const { versao, t } = JSON.parse(localStorage.getItem('qb-atu-adiado')!);
    return [versao, Date.now() - t];
  });
  // Escape counts as postponing. The age is exactly 0 because the clock stands still.
  assert.deepEqual(adiado, ['2.0.0', 0]);
  // A check that the person asks for shows the version even though it has just been postponed.
  await verificarAgora(pagina);
  assert.equal(await pagina.textContent(`${DIALOGO} #atu-instalar:focus`), 'Abrir página de download');
  site.servido['/baixar'] = 'baixe aqui';
  await pagina.keyboard.press('Enter');
  await esperar('the download page', () => site.pedidos.some(({ url }) => url === '/baixar'));
  // Closing reports whether there was a dialog to close.
  assert.equal(await pagina.evaluate(() => window.fecharDialogo()), true, 'the dialog stays open');

  // The postponement has run out, so only the rule of one notice a load can still hold it back.
  await adiarHa(25);
  assert.equal(await avisa(), false, 'shown before');
  assert.deepEqual(erros, []);
});
