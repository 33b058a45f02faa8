/*
 * Runs the engine against a made-up update site and talks to it over HTTP, as the page does.
 * `subir` starts both and gives the requests that the tests share. The tests change what the site
 * serves between two requests, which is how a remembered answer is told from a fresh one, so the
 * order of the steps matters. The last test also plays the shell, since it receives the engine's
 * request to quit.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { type Registro, registro } from '../../comum/registro.ts';
import { SITE } from '../../comum/site.ts';
import { esperar } from '../../testes/esperar.ts';
import { subirMotor } from '../../testes/motor.ts';
import { fingirMac } from '../../testes/programas-do-mac.ts';
import { INSTALADOR, publicar } from '../../testes/publicacao.ts';

async function subir(t: TestContext, env: NodeJS.ProcessEnv = {}) {
  const site = await publicar();
  t.after(() => site.fechar());
  const motor = await subirMotor({ ...site.env, ...env });
  t.after(() => motor.parar());
  const pedir = async (caminho: string, corpo?: object): Promise<Registro> =>
    registro(await (await motor.pedir(caminho, corpo)).json());
  const instalar = () => pedir('/api/atualizacao/instalar', {});
  // Gives `false` while the task runs, which makes `esperar` ask again, and the whole task once it
  // has ended.
  const fimDe = (id: unknown) =>
    esperar('the installation to end', async () => {
      const tarefa = await pedir(`/api/tarefa?id=${id}`);
      return tarefa.estado !== 'rodando' && tarefa;
    });
  return { site, motor, pedir, instalar, fimDe };
}

/** Makes the engine take itself for the macOS app in a made-up bundle, under a main process that has ended. */
function comoMac(): NodeJS.ProcessEnv {
  const execPath = join(mkdtempSync(join(tmpdir(), 'apps-')), 'Quobrin.app/Contents/MacOS/Quobrin');
  const valores = { platform: { value: 'darwin' }, execPath: { value: execPath }, ppid: { value: 0 } };
  // This code is loaded ahead of the engine's own through `--import`, so the engine finds the
  // changed values from its start. Encoding it removes the spaces, at which Node would split
  // `NODE_OPTIONS`.
  const codigo = `delete process.ppid; Object.defineProperties(process, ${JSON.stringify(valores)})`;
  return { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(codigo)}` };
}

// In a build that has a site, this test would ask it.
test('the test variables count for nothing outside test mode', { skip: SITE !== '' }, async (t) => {
  // The empty value overrides the one from `site.env`. Only `1` turns test mode on, so the site's
  // address and key are not handed to the check.
  const { site, pedir } = await subir(t, { QB_ATUALIZACAO_TESTE: '' });
  const { versao } = await pedir('/api/versao');
  assert.deepEqual(await pedir('/api/atualizacao?forcar=1'), {
    ativado: true,
    atual: versao,
    nova: null,
    erro: 'esta cópia do Quobrin não tem o endereço do site de atualizações',
  });
  // Even a forced check asked nobody: the made-up site saw no request, and the engine's own count
  // is zero.
  assert.deepEqual([site.pedidos.length, (await pedir('/api/rede')).total], [0, 0]);
});

test('a check is remembered, also a failed one, and only a forced one ignores memory and setting', async (t) => {
  const { site, pedir, instalar } = await subir(t);
  site.servido['/feed'] = 'quebrado';
  assert.equal((await pedir('/api/atualizacao')).erro, 'feed ilegível');
  site.servido['/feed'] = site.feed({
    notas: { pt: 'um', en: 'one' },
    plataformas: {},
    paginaDownload: 'lá',
  });
  // The feed can be read by now, so the old error can only come from memory. The installation
  // looks at the same memory, finds no version there and refuses.
  assert.equal((await pedir('/api/atualizacao')).erro, 'feed ilegível');
  assert.match(`${(await instalar()).erro}`, /não há atualização pendente/);

  await pedir('/api/config', { verificarAtualizacao: false });
  assert.deepEqual(Object.keys(await pedir('/api/atualizacao')), ['ativado', 'atual']);
  // Of the four requests about updates so far, only the first reached the site: the second was
  // answered from memory, the installation never asks, and the third stopped at the setting.
  assert.equal(site.pedidos.length, 1);
  const nova = { versao: '2.0.0', data: null, rotulo: null, notas: ['one'], paginaDownload: 'lá' };
  assert.deepEqual(await pedir('/api/atualizacao?forcar=1&idioma=en'), {
    ativado: false,
    atual: '1.0.0',
    nova: { ...nova, instalavel: false, tamanhoMB: null },
    erro: null,
  });
  // The feed lists no platform, so the version is known but has no installer; the refusal carries
  // the download page instead.
  assert.equal((await instalar()).paginaDownload, 'lá');
});

test('one installation runs at a time, and ends by asking the shell to quit', {
  skip: process.platform === 'win32',
}, async (t) => {
  const { chamadas } = fingirMac({ hdiutil: 'exit 1' });
  const { site, motor, pedir, instalar, fimDe } = await subir(t, comoMac());
  site.servido['/feed'] = site.feed({ plataformas: { [`darwin-${process.arch}`]: site.arquivo } });
  // Resolves with the response to the download, which stays open until the test ends it. Meanwhile
  // the first installation can't finish, so the second request is sure to meet it and must get the
  // same id.
  const download = new Promise<ServerResponse>((chegou) => {
    site.servido['/Quobrin.dmg'] = chegou;
  });
  await pedir('/api/atualizacao?forcar=1');
  const { id } = await instalar();
  assert.deepEqual(await instalar(), { id });

  // Listens before the download is let go, or the message might pass unheard.
  const mensagem = once(motor.processo, 'message');
  (await esperar('the request for the installer', download)).end(INSTALADOR);
  const { estado, etapa, progresso, semAplicativo } = await fimDe(id);
  // `semAplicativo` is missing because the engine found itself connected to a parent process,
  // which it can ask to quit.
  assert.deepEqual([estado, etapa, progresso, semAplicativo], ['pronto', 'instalando', 100, undefined]);
  assert.deepEqual((await esperar('the request to quit', mensagem))[0], { sair: true });
  await esperar('the script to run', () => chamadas().length);
});
