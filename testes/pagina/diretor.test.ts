// Conversations with the Director, from the page to the project's file: the real engine and its tools, and a
// stand-in for the language model.

import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { after, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { CHAVE_ACEITA, fingirMensagens, mensagem, negar, usar } from '../mensagens.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP } from '../whisper.ts';
import { montarBancada, nosVideos, passos, semTardios } from './bancada.ts';
import { teclar } from './cromo.ts';
import { arquivoDe, esperarTexto, gravarDeFora, mover, naPagina, noDisco, semAutosave } from './projetos.ts';

const SEM_PLACA = { skip: process.platform === 'win32' && 'the simulated card needs a named pipe' };

const fala = join(pastaDeTeste(), 'fala.f32');
await writeFile(
  fala,
  Float32Array.from({ length: 48_000 }, (_, i) => 0.3 * Math.sin(i / 30)),
);
fingirModelo();
fingirWhisper({ segmentos: [[[' Tira o título.', 0, 900]]] });
const api = await fingirMensagens();
const { motor, abrir, desmontar } = await montarBancada({
  ...SEM_WHISPER_DO_APP,
  ...api.env,
  QUOBRIN_AUDIO_SIMULADO: '1',
  QUOBRIN_FALA_SIMULADA: fala,
});
after(() => {
  api.fechar();
  return desmontar();
});

async function noDiretor(t: TestContext, nome: string, chaveAnthropic = CHAVE_ACEITA): Promise<Page> {
  await gravarDeFora(nome);
  await motor.pedir('/api/config', { chaveAnthropic });
  const { pagina, erros } = await abrir({ endereco: `projeto=${nome}`, antes: comVozes });
  t.after(async () => {
    await pagina.context().close();
    const inesperados = semTardios(erros, /404.*api\/projeto\?/).filter(
      (erro) => !/400.*ouvir\/parar|404.*versao/.test(erro),
    );
    assert.deepEqual([inesperados, api.recusas], [[], []]);
  });
  await pagina.click('#b-diretor');
  return pagina;
}

/** The browser has no voices here: what it would say is kept in `ditas`. */
function comVozes(pagina: Page): Promise<unknown> {
  return pagina.addInitScript(() => {
    const vozes = [
      { name: 'Rocko', lang: 'pt-BR' },
      { name: 'Luciana', lang: 'pt-BR' },
    ];
    const ditas: string[] = [];
    const speechSynthesis = {
      getVoices: () => vozes,
      cancel: () => {},
      speak: ({ text, voice }: SpeechSynthesisUtterance) => ditas.push(`${voice?.name}: ${text}`),
    };
    const SpeechSynthesisUtterance = function (this: object, text: string) {
      Object.assign(this, { text });
    };
    for (const [nome, value] of Object.entries({ ditas, speechSynthesis, SpeechSynthesisUtterance }))
      Object.defineProperty(window, nome, { value });
  });
}

const ditas = (pagina: Page): Promise<string[]> => pagina.evaluate(() => Reflect.get(window, 'ditas'));

async function enviar(pagina: Page, texto: string): Promise<void> {
  await pagina.fill('#dir-texto', texto);
  await pagina.keyboard.press('Enter');
}

/** The transcript, once the Director has given this answer. */
async function conversa(pagina: Page, resposta: string): Promise<string[]> {
  // Before it the Director has run its tools, and the first turn has started them.
  const dita = pagina.locator('#dir-transcricao > p', { hasText: resposta }).last();
  await dita.waitFor({ timeout: PRAZO_LONGO });
  await pagina.locator('#dir-enviar', { hasText: 'Enviar' }).waitFor();
  return pagina.locator('#dir-transcricao > p').allTextContents();
}

const titulos = (pagina: Page) =>
  pagina.evaluate(() => window.APP.projeto.trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto)));

const porTitulo = (nome: string, texto: string) =>
  usar('adicionar_texto', { projeto: arquivoDe(nome), texto, inicio: 0, fim: 1 });

/** Until enough of the spoken message is on the disk. */
async function somGravado(): Promise<void> {
  const pedir = async (caminho: string) => JSON.parse(await (await motor.pedir(caminho)).text());
  const soou = async (): Promise<boolean> => {
    const [gravacao] = (await pedir('/api/ocupado')).tarefas;
    return gravacao && (await pedir(`/api/gravacao/estado?id=${gravacao.id}`)).gravadoS > 0.6;
  };
  await esperar('sound', soou, PRAZO_LONGO);
}

test(
  'typed and spoken messages edit the open project, and follow the imported skill',
  SEM_PLACA,
  async (t) => {
    const skill = join(pastaDeTeste(), 'canal.md');
    await writeFile(skill, '# Canal\nTítulos sempre em vermelho.');
    await motor.pedir('/api/skills/importar', { caminho: skill });
    const pagina = await noDiretor(t, 'aula', '');
    await pagina.fill('#dir-chave', 'AIza-outra');
    await pagina.click('#dir-ativar');
    await esperarTexto(pagina, '#aviso', 'a chave começa com sk-ant-');
    await pagina.fill('#dir-chave', ` ${CHAVE_ACEITA} `);
    await pagina.click('#dir-ativar');
    await pagina.locator('#dir-texto').waitFor();

    api.responder([
      ['<b>Um</b> momento.', porTitulo('aula', 'Oi')],
      'Título posto.',
      porTitulo('aula', 'Tchau'),
      'Mais um.',
    ]);
    await mover(pagina, 0.5);
    await enviar(pagina, 'põe um título');
    assert.deepEqual(await conversa(pagina, 'Título posto.'), [
      'põe um título',
      '<b>Um</b> momento.',
      'adicionar_texto',
      'Título posto.',
    ]);
    assert.match(String(api.pedidos[0]!.system), /Títulos sempre em vermelho/);
    await esperarTexto(pagina, '#estado', 'Diretor: 0.2k tokens');
    // The message took the page's own edit along, and both can be undone.
    assert.deepEqual([await titulos(pagina), (await naPagina(pagina)).inicio], [['Oi'], 0.5]);
    assert.deepEqual(await passos(pagina), ['mover', 'mudança de fora']);

    // A click lets go before the microphone is open, which hears others until it is closed.
    await pagina.route(
      '**/ouvir/iniciar',
      async (rota) => {
        const response = await rota.fetch();
        await somGravado();
        await rota.fulfill({ response });
      },
      { times: 1 },
    );
    // The first sound needs the recorder's programs to start.
    const aberto = pagina.waitForResponse('**/ouvir/iniciar', { timeout: 2 * PRAZO_LONGO });
    await pagina.click('#dir-voz');
    await aberto;
    await esperarTexto(pagina, '#aviso.erro', 'segure o botão enquanto fala');
    const falar = async (): Promise<void> => {
      await pagina.hover('#dir-voz');
      await pagina.mouse.down();
      await pagina.locator('#dir-voz.gravando').waitFor();
      await somGravado();
      await pagina.mouse.up();
    };
    await falar();
    assert.deepEqual((await conversa(pagina, 'Mais um.')).slice(4), [
      'Tira o título.',
      'adicionar_texto',
      'Mais um.',
    ]);
    assert.deepEqual(await titulos(pagina), ['Oi', 'Tchau']);
    assert.deepEqual(await ditas(pagina), ['Luciana: Título posto.', 'Luciana: Mais um.']);

    // What was said of this film is not done to the one that is open once it is understood.
    const vizinha = await gravarDeFora('vizinha');
    await pagina.route(
      '**/diretor/ouvir/parar',
      async (rota) => {
        await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), vizinha);
        await rota.continue();
      },
      { times: 1 },
    );
    await falar();
    await esperar(
      'the words in the field',
      async () => (await pagina.inputValue('#dir-texto')) === 'Tira o título.',
    );
  },
);

test('a film of the Director takes a free name beside an older one', async (t) => {
  const pagina = await noDiretor(t, 'estreia');
  const saida = await nosVideos(video(), 'estreia.mp4');
  const antes = await readFile(saida);
  const pedido = { projeto: arquivoDe('estreia'), saida, resolucao: '1080p', codec: 'h264' };
  api.responder([usar('renderizar', pedido), 'Exportado.']);
  await enviar(pagina, 'exporta');
  await conversa(pagina, 'Exportado.');
  assert.deepEqual(await readFile(saida), antes);
  assert.ok(existsSync(saida.replace('.mp4', ' (2).mp4')));
});

test('a message waits for edits that cannot be saved; a failed turn says why, and the next one works', async (t) => {
  const pagina = await noDiretor(t, 'disputada');
  const antes = api.pedidos.length;
  await semAutosave(pagina);
  await mover(pagina, 3);
  await enviar(pagina, 'põe um título');
  await esperarTexto(pagina, '#aviso.erro', 'agora não');
  await gravarDeFora('disputada', { grao: 1 });
  await pagina.click('#dir-enviar');
  await esperarTexto(pagina, '#aviso.erro', 'o projeto mudou fora do editor');
  await pagina.getByText('Me diga o que fazer neste projeto').waitFor();
  assert.deepEqual([await pagina.inputValue('#dir-texto'), api.pedidos.length], ['põe um título', antes]);

  await pagina.unrouteAll();
  await pagina.evaluate(() => window.salvarProjeto());
  api.responder([negar(400, 'x'.repeat(201)), 'Feito.', 'Salvo de novo.']);
  await pagina.click('#dir-enviar');
  await conversa(pagina, 'xxx');
  assert.deepEqual(await ditas(pagina), ['Luciana: não consegui fazer isso — o motivo está no chat']);
  await pagina.uncheck('#dir-falar');
  await enviar(pagina, 'de novo');
  assert.deepEqual(await conversa(pagina, 'Feito.'), [
    'põe um título',
    `a API respondeu: ${'x'.repeat(200)}…`,
    'de novo',
    'Feito.',
  ]);
  assert.equal((await ditas(pagina)).length, 1);

  await rm(arquivoDe('disputada'));
  await enviar(pagina, 'apaguei o arquivo');
  await conversa(pagina, 'Salvo de novo.');
  assert.equal((await noDisco('disputada')).inicio, 3);
});

test('edits made during a turn survive it, and another project has a conversation of its own', async (t) => {
  const pagina = await noDiretor(t, 'dupla');
  /** The first answer comes when the returned function is called. */
  const responderDepois = async (primeira: ReturnType<typeof usar> | string, ...outras: string[]) => {
    const { length } = api.pedidos;
    let responder = () => {};
    const chamado = new Promise<void>((seguir) => {
      responder = seguir;
    });
    api.responder([
      (resposta) => chamado.then(() => resposta.end(JSON.stringify(mensagem(primeira)))),
      ...outras,
    ]);
    await enviar(pagina, 'faz');
    await esperar('the request', () => api.pedidos.length > length);
    return responder;
  };
  const responder = await responderDepois(porTitulo('dupla', 'Oi'), 'Pronto.');
  // Typed on after the message, these would cut and delete the selected clip.
  await teclar(pagina, 's', 'Backspace');
  // The tool changes a file that lacks this edit.
  await semAutosave(pagina);
  await mover(pagina, 3);
  responder();
  await conversa(pagina, 'Pronto.');
  assert.deepEqual([await naPagina(pagina), await titulos(pagina)], [{ inicio: 3, grao: 0 }, ['Oi']]);
  assert.deepEqual(await passos(pagina), ['mover', 'mudança de fora']);
  await pagina.unrouteAll();

  const responderTarde = await responderDepois('Tarde demais.');
  const outro = await gravarDeFora('outro', { grao: 1 });
  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), outro);
  responderTarde();
  await conversa(pagina, 'Tarde demais.');
  assert.equal((await naPagina(pagina)).grao, 1);
  api.responder(['Outro.']);
  await enviar(pagina, 'e aqui?');
  await conversa(pagina, 'Outro.');
  assert.deepEqual(api.pedidos.at(-1)!.messages, [{ role: 'user', content: 'e aqui?' }]);

  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
  await pagina.click('#cfg-diretor-tirar');
  await pagina.locator('#dir-chave').waitFor();
});
