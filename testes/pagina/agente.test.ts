import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { copyFile, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { conectar } from '../agente/programa.ts';
import { pastaNova, salvo } from '../agente.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { video } from '../midia.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP } from '../whisper.ts';
import { abrirPerfil, pronta } from './bancada.ts';
import { mover, naPagina } from './projetos.ts';

/** A browser that notes its address in "aberto", and a whisper-cli that makes "ouvindo" and waits for "siga". */
async function programasDeMentira(): Promise<string> {
  const pasta = pastaNova();
  const criar = (nome: string, linhas: string) =>
    writeFile(join(pasta, nome), `#!/bin/sh\n${linhas}\n`, { mode: 0o755 });
  // Linux opens an address with `xdg-open`, a Mac with `open`.
  for (const nome of ['xdg-open', 'open']) await criar(nome, `printf %s "$1" > '${pasta}/aberto'`);
  // A call for `--help` passes straight through, so a mere probe does not count as a
  // transcription. The loop ends also when the folder is gone, so no script outlives the test.
  // PATH goes back to the test's own, or `exec` would find this same script again.
  await criar(
    'whisper-cli',
    `if [ "$1" != --help ]; then
      touch '${pasta}/ouvindo'
      while [ -d '${pasta}' ] && [ ! -e '${pasta}/siga' ]; do sleep 0.1; done
    fi
    PATH='${process.env.PATH}' NODE_OPTIONS= exec whisper-cli "$@"`,
  );
  return pasta;
}

test('an agent opens its project in the editor, and both go on working on it', async (t) => {
  fingirModelo();
  fingirWhisper({ segmentos: [[[' olá', 0, 1500]]] });
  const programas = await programasDeMentira();
  // Holding a port makes the engine take a free one after it.
  const outro = createServer((_, resposta) => resposta.writeHead(404).end()).listen(0, '127.0.0.1');
  t.after(() => outro.close().closeAllConnections());
  // Before this event the server has no address, and so no port to hand on.
  await once(outro, 'listening');
  const agente = await conectar({
    ...SEM_WHISPER_DO_APP,
    PATH: `${programas}${delimiter}${process.env.PATH}`,
    QUOBRIN_PORTA: String(Object(outro.address()).port),
  });
  t.after(() => agente.fechar());

  // The space, the accents and the "&" are there because an address has to escape them.
  const projeto = join(pastaNova(), 'edição & cia', 'meu filme.qbrn.json');
  const filme = join(pastaNova(), 'fala.mp4');
  await copyFile(await video({ segundos: 2, largura: 90, altura: 160 }), filme);
  await agente.chamar('criar_projeto', { caminho: projeto });
  await agente.chamar('importar', { projeto, arquivos: [filme] });
  const { url, pid } = await agente.chamar<{ url: string; pid: number }>('abrir_painel', { projeto });
  const navegador = abrirPerfil(pastaNova());
  // The engine outlives the agent, so it is ended by its pid, even when closing the browser fails.
  t.after(() => navegador.then((aberto) => aberto.close()).finally(() => process.kill(pid)));
  await esperar(
    'the address to be opened',
    async () => (await readFile(join(programas, 'aberto'), 'utf8').catch(() => '')) === url,
  );

  const pagina = await (await navegador).newPage();
  // The wait begins before the page is opened, or an early thumbnail would be missed.
  const miniatura = pagina.waitForResponse(
    (resposta) => /\/api\/thumb.*fala\.mp4/.test(resposta.url()) && resposta.ok(),
    { timeout: PRAZO_LONGO },
  );
  await Promise.all([miniatura, pagina.goto(url).then(() => pronta(pagina))]);
  assert.equal((await naPagina(pagina)).inicio, 0);

  // Not awaited here: it cannot end before "siga" exists, and the move has to be saved in between.
  const legendado = agente.chamar('legendar', { projeto });
  await esperar('the transcription to begin', () => existsSync(join(programas, 'ouvindo')), PRAZO_LONGO);
  await mover(pagina, 3);
  await esperar(
    'the move to be saved',
    async () => (await salvo(projeto)).trilhas[0]?.clipes[0]?.inicio === 3,
  );
  await writeFile(join(programas, 'siga'), '');
  await legendado;
  await agente.fechar();

  const cartela = await esperar('the caption to reach the page', () =>
    pagina.evaluate(() => window.APP.projeto.trilhas.flatMap(({ textos }) => textos)[0]),
  );
  // The film lasts 2 seconds, so after the move it runs from 3 to 5 and a caption at 4 lies on it.
  // From the old place, 0 to 2, it would not.
  assert.deepEqual([(await naPagina(pagina)).inicio, cartela.texto, cartela.inicio], [3, 'OLÁ', 4]);
  assert.ok((await fetch(url)).ok, 'the engine outlives the agent');
});
