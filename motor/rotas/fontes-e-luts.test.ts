/*
 * Imports fonts and LUTs through the routes of one running engine, reads them back as the page
 * would and removes them again. The files to import are written into `ORIGEM`, which is also first
 * in the engine's `PATH`, so that opening a folder runs a harmless script from there. Each test
 * imports what it needs and compares the folders and the answers before and after.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { after, before, test } from 'node:test';
import { pastaDeTeste } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import * as luts from '../lib/clipe/luts.ts';
import * as fontes from '../lib/letras/fontes.ts';

const ORIGEM = join(pastaDeTeste(), 'origem');

let motor: Motor;
before(async () => {
  mkdirSync(ORIGEM);
  // In the place of the system's file browser.
  for (const nome of ['xdg-open', 'open'])
    writeFileSync(join(ORIGEM, nome), '#!/bin/sh\nexit 0\n', { mode: 0o755 });
  // `ORIGEM` must come first, or the real `open` or `xdg-open` would be found before the scripts.
  motor = await subirMotor({ PATH: `${ORIGEM}${delimiter}${process.env.PATH}` });
});
after(() => motor.parar());

/**
 * Writes over a file of the same name, which the LUT test uses to change a table under an
 * unchanged path.
 */
function criar(nome: string, conteudo: string | Buffer): string {
  writeFileSync(join(ORIGEM, nome), conteudo);
  return join(ORIGEM, nome);
}

async function pedir(caminho: string, corpo?: unknown) {
  const resposta = await motor.pedir(caminho, corpo);
  return { status: resposta.status, ...JSON.parse(await resposta.text()) };
}

/** An identity table of two points a side. */
const cube = (cabeca = 'LUT_3D_SIZE 2') =>
  `${cabeca}\n0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n`;

test('an imported font is listed, served to the page and removed again; those of the system stay', async () => {
  // Kept as the measure for the end of the test: after the import and the removal the list must be
  // this one again.
  const { fontes: antes, pasta } = await pedir('/api/fontes');
  assert.equal(pasta, fontes.dir());
  const fonte = { id: 'usuario:Minha.TTC', nome: 'Minha', caminho: join(pasta, 'Minha.TTC') };
  // The bytes of a real font, so that the import has a valid file to work on.
  const letras = readFileSync(fontes.padroes()[0]!);
  const importada = await pedir('/api/fontes', { caminho: criar('Minha.TTC', letras) });
  const depois = [{ ...fonte, origem: 'usuario' }, ...antes];
  assert.deepEqual(importada, { status: 200, ok: true, fonte, fontes: depois });

  const baixar = (id: string) =>
    fetch(`http://127.0.0.1:${motor.porta}/api/fonte-arquivo?id=${encodeURIComponent(id)}`);
  // The page may ask by id or by the font's name.
  for (const id of [fonte.id, fonte.nome]) {
    const { status, headers, ...resposta } = await lida(await baixar(id));
    assert.deepEqual([status, resposta.texto], [200, letras.toString()]);
    assert.deepEqual(
      [headers.get('content-type'), headers.get('cache-control')],
      ['font/ttf', 'max-age=3600'],
    );
  }
  // With the file gone, its id leads nowhere. The copy in `ORIGEM` still exists, but a path is not
  // accepted in place of an id.
  rmSync(fonte.caminho);
  for (const id of [fonte.id, join(ORIGEM, 'Minha.TTC'), fonte.caminho, '']) {
    const { status, headers, texto } = await lida(await baixar(id));
    assert.deepEqual([status, texto], [404, '{"erro":"fonte não encontrada"}'], id);
    // Only a font that was found may be cached; a cached 404 would outlast a later import.
    assert.equal(headers.get('cache-control'), null);
  }

  // An empty or null `remover` still counts as a request to remove and is refused as such, not
  // taken for an import.
  const recusas: [pedido: object, erro: string][] = [
    [{ caminho: join(ORIGEM, 'nada.ttf') }, 'arquivo não existe'],
    [{}, 'arquivo não existe'],
    [
      { caminho: criar('legenda.woff2', '') },
      'formato não suportado — use .ttf, .otf ou .ttc (.woff e .woff2 são de web e não funcionam aqui)',
    ],
    ...['sistema:DejaVu Sans Bold', join(ORIGEM, 'Minha.TTC'), '', null].map((remover): [object, string] => [
      { remover },
      'só dá para apagar fonte importada por você',
    ]),
  ];
  for (const [pedido, erro] of recusas)
    assert.deepEqual(await pedir('/api/fontes', pedido), { status: 400, erro }, JSON.stringify(pedido));

  await pedir('/api/fontes', { caminho: join(ORIGEM, 'Minha.TTC') });
  assert.deepEqual(await pedir('/api/fontes', { remover: fonte.id }), {
    status: 200,
    ok: true,
    fontes: antes,
  });
  assert.equal(existsSync(fonte.caminho), false);
});

async function lida(resposta: Response) {
  const { status, headers } = resposta;
  return { status, headers, texto: await resposta.text() };
}

test('the preview gets every table that it can show as floats, by id, name or path', async () => {
  const textura = async (caminho: string) => {
    const resposta = await motor.pedir(caminho);
    const corpo = await resposta.arrayBuffer();
    if (resposta.status !== 200) return [resposta.status, JSON.parse(Buffer.from(corpo).toString()).erro];
    assert.equal(resposta.headers.get('content-type'), 'application/octet-stream');
    assert.equal(resposta.headers.get('cache-control'), 'no-store');
    // The first 24 bytes are six floats, that is two points of three colours each.
    return [resposta.headers.get('x-grade'), corpo.byteLength, ...new Float32Array(corpo.slice(0, 24))];
  };
  const lut = (id: string) => textura(`/api/lut?id=${encodeURIComponent(id)}`);

  for (const [rota, pasta] of [
    ['luts', luts.dir()],
    ['fontes', fontes.dir()],
  ] as const) {
    // No LUT has been imported at this point, yet its folder must be there once it has been
    // opened.
    assert.deepEqual(await pedir(`/api/${rota}/abrir`), { status: 200, ok: true });
    assert.equal(existsSync(pasta), true);
  }

  const simples = criar('meu_look.cube', cube());
  // Two points a side make 8 points of 3 floats of 4 bytes, which is 96 bytes. The points (0, 0,
  // 0) and (1, 0, 0) follow.
  const inicio = ['2', 96, 0, 0, 0, 1, 0, 0];
  const nova = await pedir('/api/luts', { caminho: simples });
  const entrada = { id: 'lut:meu_look.cube', nome: 'meu_look', caminho: join(luts.dir(), 'meu_look.cube') };
  assert.deepEqual([nova.status, nova.ok, nova.lut], [200, true, entrada]);
  assert.deepEqual(await pedir('/api/luts'), { status: 200, luts: nova.luts, pasta: luts.dir() });
  // The name is found with a space in place of the underscore too.
  for (const id of ['lut:meu_look.cube', 'meu look', simples]) assert.deepEqual(await lut(id), inicio, id);

  // The same file name with other content: the second import must become `meu_look-2` and leave
  // the first copy as it was. The replaced point, -1 2 0.5, must arrive neither clamped nor scaled
  // by the domain.
  criar(
    'meu_look.cube',
    cube('TITLE "x"\n# nota\nDOMAIN_MIN 0 0 0\nDOMAIN_MAX 2 2 2\nLUT_3D_SIZE 2').replace('1 0 0', '-1 2 0.5'),
  );
  await pedir('/api/luts', { caminho: simples });
  assert.deepEqual(await lut('lut:meu_look.cube'), inicio);
  assert.deepEqual(await lut('lut:meu_look-2.cube'), ['2', 96, 0, 0, 0, -1, 2, 0.5]);

  // A grid of 17 needs 17 × 17 × 17 = 4913 points; this one is a single point short.
  const curta = criar('curta.cube', `LUT_3D_SIZE 17\n${'0 0 0\n'.repeat(4912)}`);
  // `senhas.txt` holds a complete table, but a path with that ending is treated as if there were
  // no LUT. What is found but can't be shown gets 400 instead.
  const casos: [id: string, status: number, erro: string][] = [
    ['', 404, 'LUT não encontrada'],
    ['lut:nada.cube', 404, 'LUT não encontrada'],
    [join(ORIGEM, 'nada.cube'), 404, 'LUT não encontrada'],
    [criar('senhas.txt', cube()), 404, 'LUT não encontrada'],
    [curta, 400, 'LUT inesperada: grade 17, 4912 pontos'],
    [criar('x.3dl', '0 512 1023\n0 0 0'), 400, 'LUT inesperada: grade 0, 2 pontos'],
  ];
  for (const [id, ...erro] of casos) assert.deepEqual(await lut(id), erro, id);

  const recusada = await pedir('/api/luts', { caminho: curta });
  assert.deepEqual([recusada.status, /está incompleta/.test(recusada.erro)], [400, true]);
  // A refused import must leave no copy behind.
  assert.equal(existsSync(join(luts.dir(), 'curta.cube')), false);
  // A LUT whose path lies outside the user's folder was not imported and can't be removed.
  const { id: enviada } = nova.luts.find(
    ({ caminho }: { caminho: string }) => !caminho.startsWith(luts.dir()),
  );
  const alheia = { status: 400, erro: 'só dá para apagar LUT importada por você' };
  assert.deepEqual(await pedir('/api/luts', { remover: enviada }), alheia);
  assert.equal((await pedir('/api/luts', { remover: 'meu look' })).ok, true);
  assert.deepEqual(await lut('meu look'), [404, 'LUT não encontrada']);

  const log = (consulta: string) => textura(`/api/log-lut?perfil=${consulta}`);
  // 33 × 33 × 33 points of 12 bytes each are 431,244 bytes.
  assert.deepEqual((await log('slog3')).slice(0, 2), ['33', 431_244]);
  assert.deepEqual(await log('nenhum'), [404, 'perfil desconhecido: nenhum']);
  // Every plain object inherits a `constructor`, which must not pass for a profile.
  assert.deepEqual(await log('constructor'), [404, 'perfil desconhecido: constructor']);
  const bytes = async (exposicao: string) =>
    Buffer.from(await (await motor.pedir(`/api/log-lut?perfil=slog3${exposicao}`)).arrayBuffer());
  const neutra = await bytes('');
  // An exposure that is no number gives the same table as none at all, while 1 changes it.
  assert.ok(neutra.equals(await bytes('&exposicao=abc')));
  assert.ok(!neutra.equals(await bytes('&exposicao=1')));
});
