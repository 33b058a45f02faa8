/*
 * Starts an engine with a preview folder of its own and drives it over HTTP through the life of a
 * preview. A first request makes the film, a second one finds it in the cache, and ranges and
 * refusals are checked after that. The last part queues a whole type and waits until the making is
 * over, because the engine and its folder may go away only then.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { RespostaEstadoDasPrevias } from '../../comum/api.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { pastaDeTeste } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';

test('a card fetches its preview whole or in ranges, and learns why there is none', async () => {
  const motor = await subirMotor({ QB_PREVIAS_DIR: pastaDeTeste() });
  try {
    // As a video element does: without the page's mark.
    const buscar = (pedido: string, cabecalhos = {}): Promise<Response> =>
      fetch(`http://127.0.0.1:${motor.porta}/api/previa?${pedido}`, { headers: cabecalhos });
    // The first request for this preview has to make it, hence the cache header of 0. The next one
    // finds it made and reads 1.
    const primeira = await buscar('tipo=transicao&id=fade');
    const tamanho = (await primeira.arrayBuffer()).byteLength;
    assert.equal(primeira.headers.get('content-type'), 'video/mp4');
    assert.equal(primeira.headers.get('x-previa-cache'), '0');

    const aberto = await buscar('tipo=transicao&id=fade', { Range: 'bytes=0-' });
    assert.deepEqual([aberto.status, aberto.headers.get('x-previa-cache')], [206, '1']);
    // Byte positions count from zero: a film of 1000 bytes would give `bytes 0-999/1000`.
    assert.equal(aberto.headers.get('content-range'), `bytes 0-${tamanho - 1}/${tamanho}`);
    await aberto.arrayBuffer();
    assert.equal((await buscar('tipo=transicao&id=fade', { Range: 'bytes=9999999-' })).status, 416);

    // `constructor` is a name that plain objects inherit, so a bare lookup in a table of ramps
    // would find something there.
    const recusas: [pedido: string, status: number, erro: RegExp][] = [
      [
        'tipo=rampa&id=constructor',
        404,
        /^rampa "constructor" não existe — opções: impacto, .*, hyperlapse$/,
      ],
      ['tipo=legenda&id=pop&cor=red', 404, /^cor precisa ser #RRGGBB$/],
      ['tipo=look&id=pb&f=/etc/x.mp4', 403, /^este arquivo não está numa pasta que o Quobrin abriu$/],
    ];
    for (const [pedido, status, erro] of recusas) {
      const resposta = await buscar(pedido);
      assert.equal(resposta.status, status);
      assert.match(((await resposta.json()) as { erro: string }).erro, erro);
    }

    // An unknown type is refused before anything is queued.
    assert.equal((await motor.pedir('/api/previas/aquecer?tipo=tudo', {})).status, 404);
    const resposta = await motor.pedir('/api/previas/aquecer?tipo=rampa', {});
    assert.deepEqual(await resposta.json(), { enfileiradas: 8 });
    const estado = async (): Promise<RespostaEstadoDasPrevias> =>
      JSON.parse(await (await motor.pedir('/api/previas/estado')).text());
    // The total is the same 8 that were queued, one for each ramp.
    assert.equal((await estado()).tipos.rampa?.total, 8);
    // The programs that make them outlive the engine, and would write into the folder while it is removed.
    await esperar('the previews to be made', async () => !(await estado()).gerando, PRAZO_LONGO);
  } finally {
    await motor.parar();
  }
});
