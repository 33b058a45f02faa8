// The network receipt says what the engine recorded, and what the system found.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { SITE } from '../../comum/site.ts';
import { teclar, textos } from './cromo.ts';
import { abrirPagina } from './pagina.ts';

// The engine starts as it does for a person, unless it would then ask a real feed.
if (!SITE) delete process.env.QB_ATUALIZACAO_TESTE;

/**
 * The first receipt is read before a route is set on this address, so it comes from the engine
 * itself; the later ones are made up by the test.
 */
const COM_VERIFICACAO = '**/api/rede?verificar=1';

/** The lines of the receipt, without the times of day. */
async function lerRecibo(pagina: Page): Promise<string[]> {
  await pagina.click('#selo-rede');
  await pagina.locator('.recibo').waitFor();
  // `code` holds the command and comes last in the document, which is why the expected lists below
  // end with `comando`.
  const linhas = await textos(pagina, '.recibo .grupo :is(p, li > span, code)');
  await teclar(pagina, 'Escape');
  return linhas;
}

test('the receipt is clean after an update check without a feed, and shows each finding as plain text', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.click('#m-config');
  await pagina.click('#mp-config');
  await pagina.locator('#cfg-versao', { hasText: /^\d+\.\d+/ }).waitFor();
  await pagina.click('#cfg-verificar');
  // This notice marks the end of the check. Without the wait, the receipt could be read before the
  // engine had tried anything.
  if (!SITE) await pagina.getByText('Não consegui consultar agora — tente mais tarde').waitFor();
  await teclar(pagina, 'Escape');
  const limpo = '✓ nenhuma conexão de saída — nem uma tentativa';
  assert.equal((await lerRecibo(pagina))[0], limpo);

  const quando = new Date().toISOString();
  // The markup here and in a label below must come back letter for letter. Had the page taken it
  // for HTML, the tags would be missing from the text that is read.
  const comando = 'lsof -i <b>';
  const externas = [
    { quando, rotulo: '<i>modelo</i>', destino: 'a.example', porta: 443 },
    { quando, rotulo: 'Espaço', destino: 'b.example', porta: null },
  ];
  // A case gives just the fields that differ from an empty receipt. In the last one a null port
  // leaves out the colon as well, and two empty objects are enough for "2 sockets", as only their
  // number is shown.
  const casos: [recibo: object, linhas: string[]][] = [
    [
      { verificacao: { metodo: 'netstat', externos: [], comando } },
      [limpo, '✓ nenhum socket de internet aberto no motor nem nos processos dele'],
    ],
    [
      { verificacao: { metodo: 'indisponivel', comando } },
      [limpo, 'verificação do sistema indisponível nesta máquina'],
    ],
    [
      {
        total: 2,
        externas,
        redeLocal: { porta: 8443, motivo: 'câmera do celular' },
        verificacao: { metodo: 'lsof', externos: [{}, {}], comando },
      },
      [
        '⚠ A porta 8443 está aberta na sua rede Wi-Fi para a câmera do celular. Fecha sozinha quando a sessão acaba.',
        '<i>modelo</i> → a.example:443',
        'Espaço → b.example',
        '⚠ 2 sockets externos abertos — veja a lista acima',
      ],
    ],
  ];
  for (const [recibo, linhas] of casos) {
    // The case is spread last so that it wins over the defaults: the first two keep `total: 0` and
    // still show the clean line, the third replaces it.
    const json = { desde: quando, total: 0, externas: [], redeLocal: null, ...recibo };
    // Playwright tries the route added last first, so each answer takes over from the one before.
    await pagina.route(COM_VERIFICACAO, (rota) => rota.fulfill({ json }));
    assert.deepEqual(await lerRecibo(pagina), [...linhas, comando]);
  }

  await pagina.route(COM_VERIFICACAO, (rota) => rota.fulfill({ body: 'no JSON' }));
  await pagina.click('#selo-rede');
  await pagina.locator('#aviso', { hasText: 'o motor não respondeu' }).waitFor({ state: 'attached' });
  // This is asked only after the notice has come; earlier, the dialog could be missing just
  // because the answer was still on its way.
  assert.equal(await pagina.isVisible('#dialogo'), false);
});
