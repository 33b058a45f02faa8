/*
 * Puts `planejar` before an HTTP server on this machine that plays the language model, and
 * compares the resulting plans with what `gerar` makes directly. Each call through `planejarCom`
 * first sets `responder`, which the server uses for its answer, while `recebido` keeps the latest
 * request for the checks. Both are shared, so a call has to be awaited before the next one begins.
 * The last two tests ask for no plan: they check which settings win and which addresses count as
 * local.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { after, before, test } from 'node:test';
import { escrito, type Registro, registro, registros } from '../../../comum/registro.ts';
import { EM_PE, material, SEM_IMAGEM } from '../../../testes/material.ts';
import { mudarConfig } from '../sistema/config.ts';
import { estado } from '../sistema/rede.ts';
import { configurar, ehLoopback, type PedidoDePlano, planejar } from './planejador-local.ts';
import { gerar } from './receitas.ts';

type Resposta = (res: ServerResponse) => void;

let url = '';
let responder: Resposta;
let recebido: Registro = {};

const servidor = createServer(async (req, res) => {
  // A client that has given up takes its request with it.
  recebido = { caminho: req.url, ...registro(await json(req).catch(() => null)) };
  // The body is read before the answer goes out, so `recebido` is filled by the time `planejar`
  // returns.
  responder(res);
});

before(async () => {
  await once(servidor.listen(0, '127.0.0.1'), 'listening');
  url = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
});
// `close` alone waits for connections still in use, which could hold up the end of the run.
after(() => servidor.close().closeAllConnections());

/**
 * A text is sent as it stands, so that a case can answer with something that is no JSON.
 */
const diz =
  (dito: string | object): Resposta =>
  (res) => {
    const content = typeof dito === 'string' ? dito : JSON.stringify(dito);
    res.end(JSON.stringify({ choices: [{ message: { content } }] }));
  };

/**
 * The slash after the address is there to be dropped: the tests expect `url` without it. `pedido`
 * comes last and may replace the material or the model.
 */
function planejarCom(resposta: Resposta, pedido: Partial<PedidoDePlano> = {}) {
  responder = resposta;
  return planejar({ medidas: material(), modelo: `${url}/`, ...pedido });
}

test('the model chooses the recipe and its adjustments, or only those when the caller fixed the recipe', async () => {
  // A null adjustment counts as not given: the expected plan has only `palavras`. The braces in
  // the text around it check that the right object is picked.
  const escolha = '{"receita":"podcast","ajustes":{"palavras":2,"perfil":null},"motivo":"fala rápida"}';
  const livre = await planejarCom(diz(`Penso {assim}:\n\`\`\`JSON\n${escolha}\n\`\`\` e {só}.`), {
    pedido: 'curto',
  });
  const plano = gerar('podcast', material(), { ajustes: { palavras: 2 } });
  plano.decisoes.unshift('modelo local escolheu a receita podcast: fala rápida');
  assert.deepEqual([livre.plano, livre.fonte, livre.modelo.url], [plano, 'modelo-local', url]);
  assert.equal(estado().servicosLocais[0]?.url, url);

  const { messages, ...corpo } = recebido;
  assert.deepEqual(corpo, {
    caminho: '/v1/chat/completions',
    model: 'local',
    temperature: 0,
    max_tokens: 300,
    stream: false,
    response_format: { type: 'json_object' },
  });
  const [sistema, pessoa] = registros(messages).map(({ content }) => escrito(content));
  assert.match(
    sistema!,
    /\n- aula: Vídeo horizontal .*\nestiloLegenda: .*karaoke.* \| maquina\nmodeloAudio: voz/s,
  );
  const { fala, pausas } = material();
  assert.deepEqual(JSON.parse(pessoa!), {
    pedido: 'curto',
    material: {
      duracaoS: 20,
      temVideo: true,
      temAudio: true,
      vertical: false,
      resolucao: '1920x1080',
      lufs: -20,
      fala,
      rostoCobertura: null,
      pausas,
    },
  });

  // The answer names podcast, but the caller's reel stands. Of the 500 letters of the reason 300
  // are kept.
  const fixa = await planejarCom(diz({ receita: 'podcast', motivo: 'a'.repeat(500) }), { receita: 'reel' });
  assert.equal(fixa.plano.receita, 'reel');
  assert.equal(fixa.plano.decisoes[0], `modelo local escolheu os ajustes: ${'a'.repeat(300)}`);
});

test('whatever goes wrong with the model, the recipe decides alone and the report says why', async () => {
  const ajuste = (ajustes: unknown) => diz({ receita: 'reel', ajustes });
  // Each row gives the server's answer, the reason reported and changes to the request. The last
  // answer sends one brace and never ends, so the 300 ms have to cover the body and not just the
  // headers.
  const casos: [Resposta, motivo: RegExp, Partial<PedidoDePlano>?][] = [
    [diz(''), /^nenhum modelo local configurado \(planejadorLocal em/, { modelo: false }],
    [diz(''), /^a URL do modelo \(https:.* nada foi conectado$/, { modelo: url.replace('http', 'https') }],
    [(res) => res.destroy(), /^sem servidor local em http:.* \(\w+\) — a receita decidiu sozinha$/],
    [
      (res) => res.writeHead(307, { location: '/outro' }).end('ali'),
      /^o servidor local respondeu HTTP 307: ali$/,
    ],
    [
      (res) => res.end('{"choices":[]}'),
      /^a resposta não é do contrato .* \(sem choices\[0\].message.content\)$/,
    ],
    [diz({ receita: 'reel', motivo: 'a'.repeat(4000) }), /^a resposta não é do contrato /],
    [diz('} não sei {'), /^o modelo não devolveu JSON: a resposta não contém um objeto JSON$/],
    [
      diz({ receita: 'reel', rede: 'x' }),
      /^resposta fora do esquema: chave\(s\) fora do esquema: rede — só /,
    ],
    [diz({}), /: receita "undefined" não existe — as receitas são reel, aula, podcast$/, { receita: 'aula' }],
    [ajuste([]), /: ajustes precisa ser um objeto$/],
    [ajuste({ cor: 1 }), /: ajuste "cor" fora do esquema — os ajustes são perfil, palavras, /],
    [ajuste({ palavras: '3' }), /: palavras="3" fora da faixa 1–8$/],
    [ajuste({ modeloAudio: 'nenhum' }), /: modeloAudio="nenhum" fora da lista \(voz(, \w+){7}\)$/],
    [ajuste({ estiloLegenda: 'outro' }), /: estiloLegenda="outro" fora da lista \(\w+(, \w+){7}…\)$/],
    [
      ajuste({}),
      /^a receita recusou a escolha do modelo \(a receita reel entrega 9:16.* — a regra decidiu$/,
      { opcoes: { rede: 'youtube' } },
    ],
    [
      (res) => res.write('{'),
      /^o modelo local não respondeu em 300 ms \(teto\)/,
      { modelo: { url, timeoutMs: 300 } },
    ],
  ];
  for (const [resposta, motivo, pedido] of casos) {
    const { plano, fonte, modelo } = await planejarCom(resposta, pedido);
    assert.deepEqual([plano, fonte], [gerar('aula', material()), 'receita']);
    // A model that was used gives an empty text, which matches none of the patterns, so the case
    // fails.
    assert.match(modelo.usado ? '' : modelo.motivo, motivo);
  }
});

test("without a choice the picture decides the recipe, whose refusal of the caller's options fails the call", async () => {
  const semImagem = await planejar({ medidas: material(SEM_IMAGEM), modelo: false });
  assert.equal(semImagem.plano.receita, 'podcast');
  // The picture leads to reel as well, so no other recipe is left to fall back on and the call
  // rejects.
  await assert.rejects(
    planejarCom(diz({ receita: 'reel' }), { medidas: material(EM_PE), opcoes: { rede: 'youtube' } }),
    /: a receita reel entrega 9:16/,
  );
});

test("the caller's server comes before the environment's, and that before the settings'", async (t) => {
  assert.equal(configurar(), null);
  // Both slashes are dropped, and the 500,000 ms are lowered to 120,000.
  await mudarConfig({ planejadorLocal: { url: 'http://localhost:1//', modelo: 'm', timeoutMs: 500_000 } });
  assert.deepEqual(configurar(''), { url: 'http://localhost:1', modelo: 'm', timeoutMs: 120_000 });
  // The environment gives only the address: model and deadline become `local` and 20,000 ms, not
  // the settings' values.
  process.env.QUOBRIN_PLANEJADOR_LOCAL = 'http://localhost:2';
  t.after(() => delete process.env.QUOBRIN_PLANEJADOR_LOCAL);
  assert.deepEqual(configurar(), { url: 'http://localhost:2', modelo: 'local', timeoutMs: 20_000 });
  assert.equal(configurar({ url, timeoutMs: -5 })?.timeoutMs, 20_000);
  assert.equal(configurar({ url, timeoutMs: '30000' })?.timeoutMs, 30_000);
  // False turns the model off though the environment and the settings each name a server.
  assert.equal(configurar(false), null);
});

test('only plain http to this machine is loopback', () => {
  const daqui = ['http://LocalHost', 'http://127.0.0.2:8080', 'http://[::1]:1'];
  // Two of these only look local: the second is a name that begins with 127, and the third has the
  // loopback address as the user part before the host.
  const deFora = [
    'https://localhost',
    'http://127.exemplo.com',
    'http://127.0.0.1@exemplo.com',
    'http://10.0.0.1',
    'localhost:80',
    '',
  ];
  assert.deepEqual([...daqui, ...deFora].filter(ehLoopback), daqui);
});
