// The Director as the page meets it: a message to the running engine, whose tools are the real ones. Only the language
// model is a stand-in.

import assert from 'node:assert/strict';
import { copyFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { type Registro, registros } from '../../../comum/registro.ts';
import { arquivoCom, clipeDe, clipesSalvos, pastaNova } from '../../../testes/agente.ts';
import {
  type ApiDeMensagens,
  CHAVE_ACEITA,
  type Dito,
  fingirMensagens,
  mensagem,
  negar,
  usar,
} from '../../../testes/mensagens.ts';
import { video } from '../../../testes/midia.ts';
import { type Motor, subirMotor } from '../../../testes/motor.ts';
import { perguntarA } from '../../../testes/perguntar.ts';

let api: ApiDeMensagens;
let motor: Motor;
/**
 * `motor` is not set until `before` has run, so the helper gets a function that reads it later.
 */
const { pedir, acabar } = perguntarA(() => motor);
/**
 * Every task that `dizer` receives is kept, for the search for the key at the end of the last
 * test.
 */
const vistas: Registro[] = [];

before(async () => {
  api = await fingirMensagens();
  // The engine starts after the fake service because it needs that service's environment. The
  // deadline of 5000 ms is the "5 s" of the failure sentence below.
  motor = await subirMotor({ ...api.env, QB_DIRETOR_TIMEOUT_MS: '5000' });
  await pedir('/api/config', { chaveAnthropic: CHAVE_ACEITA });
});
after(async () => {
  api.fechar();
  await motor.parar();
});

/** One turn, in which the model gives these answers. */
async function dizer(corpo: Registro, ditos: readonly Dito[] = ['Pronto.']): Promise<Registro> {
  // The answers are set before the message goes out, since the engine asks the model while the
  // task runs. A `mensagem` in `corpo` replaces the default one.
  api.responder(ditos);
  const tarefa = await acabar('/api/diretor', { mensagem: 'corte', ...corpo });
  vistas.push(tarefa);
  return tarefa;
}

function umProjeto(): Promise<string> {
  return arquivoCom([{ clipes: [clipeDe(0, 2)] }]);
}

test('a message edits the saved project, within the folders that the person opened', async () => {
  const criterios = join(pastaNova(), 'canal.md');
  await writeFile(criterios, '# Meu canal\nNada de música.');
  await pedir('/api/skills/importar', { caminho: criterios });
  const [projeto, alheio] = [await umProjeto(), await umProjeto()];
  const ajustes = [projeto, alheio].map((arquivo) => ({ projeto: arquivo, clipe: 0, volume: 0.5 }));
  // Three calls in one answer: one on the open project, one on a project that was not opened, and
  // one to a tool that does not exist. A failing call must not stop the turn, and the model must
  // hear of all three.
  const chamadas = [...ajustes.map((args) => usar('ajustar_clipe', args)), usar('inventada')];
  const tarefa = await dizer({ projeto, mensagem: 'abaixe o som' }, [
    ['Vou abaixar.', ...chamadas],
    ['Abaixei o som.'],
  ]);

  assert.deepEqual(api.recusas, []);
  // The volume of the open project changed, and the other file still has its 1.
  assert.deepEqual(
    [(await clipesSalvos(projeto))[0]!.volume, (await clipesSalvos(alheio))[0]!.volume],
    [0.5, 1],
  );
  const { passos, fim, uso, skills, aviso } = tarefa;
  assert.deepEqual([fim, uso, skills, aviso], [true, { entrada: 200, saida: 20 }, ['Meu canal'], undefined]);
  const [falou, ajustou, recusou, falhou, terminou] = registros(passos);
  assert.deepEqual(
    [falou!.texto, ajustou!.nome, terminou!.texto],
    ['Vou abaixar.', 'ajustar_clipe', 'Abaixei o som.'],
  );
  // A step shows the page 160 characters of a result. The model gets far more of it, as the next
  // test shows.
  assert.equal(String(ajustou!.resultado).length, 160);
  // The refused folder arrives as the result of its step, the unknown tool as an error. To the
  // model both are marked `is_error`.
  assert.match(String(recusou!.resultado), /está fora das pastas/);
  assert.match(String(falhou!.erro), /ferramenta desconhecida: inventada/);

  // The last request is the one that carries the results of the tools back to the model.
  const { system, messages } = api.pedidos.at(-1)!;
  assert.ok(String(system).includes(`é o arquivo: ${projeto}\n`));
  // The `s` flag lets the dots cross line breaks. "Nada de música" comes from the criteria
  // imported at the start, so the file's text reaches the model, not just its title.
  assert.match(String(system), /MEMÓRIA DE EDIÇÃO.*\n# Critérios.*Nada de música/s);
  const resultados = registros(messages.at(-1)!.content);
  // Results go back in the order of the calls, each under the id of its own call, and only the
  // first is free of error.
  assert.deepEqual(
    resultados.map(({ tool_use_id, is_error }) => [tool_use_id, is_error]),
    chamadas.map(({ id }, i) => [id, i > 0]),
  );
});

test('of a long film, the model reads what a tool has to say, and the first of its clips', async () => {
  // With 150 clips the description of the project is longer than the 8000 characters that an edit
  // may give the model.
  const projeto = await arquivoCom([{ clipes: Array.from({ length: 150 }, (_, i) => clipeDe(2 * i, 2)) }]);
  // A gap is left behind the clip.
  await dizer({ projeto }, [[usar('ajustar_clipe', { projeto, clipe: 0, velocidade: 2 })], ['Pronto.']]);
  // The default runs only when the request holds no result, and spares the lines below a check for
  // undefined.
  const [{ content } = assert.fail()] = registros(api.pedidos.at(-1)!.messages.at(-1)!.content);
  assert.equal(String(content).length, 8000);
  // The notice stands before the tracks, so the cut at the end cannot remove it. Clip 50 still
  // fits, and a mark tells the model that something is missing.
  assert.match(String(content), /"aviso":".*"trilhas":.*"indice":50.*\[cortado: /);

  // Looking at the film gives it all of them, and leaves little of what it has seen before.
  const olhar = [usar('estado_projeto', { projeto })];
  await dizer({ projeto }, [olhar, olhar, ['Pronto.']]);
  const vistos = api.pedidos
    .at(-1)!
    .messages.flatMap(({ content }) =>
      registros(content).flatMap((bloco) => (bloco.type === 'tool_result' ? String(bloco.content) : [])),
    );
  // By the last request the first look has shrunk to 8000 characters, while the newest is whole,
  // down to clip 149 and the closing brace.
  assert.equal(vistos[0]!.length, 8000);
  assert.match(vistos[1]!, /"indice":149.*\}$/);
});

test('of a project in the home folder, the Director touches that file alone', async () => {
  const projetos = ['filme', 'outro'].map((nome) => join(homedir(), `${nome}.qbrn.json`));
  for (const destino of projetos) await copyFile(await umProjeto(), destino);
  await dizer({ projeto: projetos[0] }, [
    projetos.map((projeto) => usar('ajustar_clipe', { projeto, clipe: 0, volume: 0.5 })),
    'Pronto.',
  ]);
  const volumes = await Promise.all(
    projetos.map(async (projeto) => (await clipesSalvos(projeto))[0]!.volume),
  );
  // Both files lie in the same folder, so opening one of them there does not open its neighbour.
  assert.deepEqual(volumes, [0.5, 1]);
});

test('the Director may use the media of the open project, wherever they lie', async () => {
  const pasta = pastaNova();
  const [usado, vizinho] = ['usado.mp4', 'vizinho.mp4'].map((nome) => join(pasta, nome));
  for (const destino of [usado!, vizinho!]) await copyFile(await video(), destino);
  // The project uses only the first of two videos in one folder. The second is there to show that
  // permission goes to the file, not to the folder around it.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 1, { caminho: usado! })] }]);
  const { passos } = await dizer({ projeto }, [
    [usado, vizinho].map((arquivo) => usar('sondar', { arquivo })),
    'Pronto.',
  ]);
  const [mediu, recusou] = registros(passos);
  assert.match(String(mediu!.resultado), /"largura"/);
  assert.match(String(recusou!.resultado), /está fora das pastas/);
});

test('whatever the model says, or leaves unsaid, the conversation goes on', async () => {
  const projeto = await umProjeto();
  // An answer may also be a function that writes the response itself. This one holds a tool call
  // but says that it ran out of tokens.
  const interrompida: Dito = (resposta) =>
    resposta.end(JSON.stringify(mensagem(usar('catalogo'), { stop_reason: 'max_tokens' })));
  // An empty answer and one of a single space get the same notice. The sixteen tool calls in a row
  // reach the limit of steps before the model says anything final.
  const voltas: [ditos: Dito[], aviso: RegExp | undefined][] = [
    [[interrompida], /longa demais/],
    [[[]], /não respondeu nada/],
    [[' '], /não respondeu nada/],
    [Array.from({ length: 16 }, () => usar('esquecer_termo', {})), /parei depois de 16 passos/],
    [['Pronto.'], undefined],
  ];
  let sessao: unknown;
  for (const [ditos, aviso] of voltas) {
    // 3999 letters and one emoji are 4000 characters but 4001 UTF-16 units, so a cut at 4000 units
    // would split the emoji.
    const tarefa = await dizer({ sessao, projeto, mensagem: `${'a'.repeat(3999)}🎬` }, ditos);
    assert.equal(tarefa.estado, 'pronto', String(tarefa.log));
    // A task without a notice becomes the text "undefined", which the fallback pattern expects.
    assert.match(String(tarefa.aviso), aviso ?? /undefined/);
    assert.equal(tarefa.sessao, sessao ?? tarefa.sessao);
    sessao = tarefa.sessao;
  }

  const outro = await umProjeto();
  // The old session is sent along with another project, and the engine must answer with a new
  // session that holds just this message.
  const nova = await dizer({ sessao, projeto: outro });
  assert.notEqual(nova.sessao, sessao);
  assert.equal(api.pedidos.at(-1)!.messages.length, 1);

  const antes = api.pedidos.length;
  // The answer depends on the request: the person's "corte" gets a tool call, and the tool's
  // result gets the final word. Each of the two turns therefore makes two requests.
  api.responder(({ messages }) => (messages.at(-1)!.content === 'corte' ? usar('catalogo') : 'Pronto.'));
  const corpo = { sessao: nova.sessao, projeto: outro, mensagem: 'corte' };
  // The conversation already holds two messages. The first turn sends 3, then 5 with the tool call
  // and its result; the reply makes 6, so the second sends 7 and 9.
  await Promise.all([acabar('/api/diretor', corpo), acabar('/api/diretor', corpo)]);
  // The second waited for the first: mixed, each would have sent some of the other's messages.
  assert.deepEqual(
    api.pedidos.slice(antes).map(({ messages }) => messages.length),
    [3, 5, 7, 9],
  );
  assert.deepEqual(api.recusas, []);
});

test('a failure says what to do, never shows the key, and the next try works', async () => {
  const projeto = await umProjeto();
  // Ten milliseconds, in place of the usual pause of 1.5 s before a request is repeated.
  const logo = { 'retry-after': '0.01' };
  // A 429 or 529 is asked once more, so these cases need two answers; a 400 or 401 fails at once.
  // The function that does nothing leaves the request open until the deadline of 5 s. Where the
  // service quotes the key, the person sees "…" in its place.
  const casos: [Dito[], string][] = [
    [
      [negar(401, `invalid ${CHAVE_ACEITA}`)],
      'a chave da API foi recusada — confira em Configurações › Geral › Diretor',
    ],
    [[() => {}], 'a API não respondeu em 5 s — confira a internet e tente de novo'],
    [
      [(resposta) => resposta.destroy()],
      'não consegui falar com a API da Anthropic — sem internet, ou um proxy/firewall bloqueando api.anthropic.com. Confira a conexão e tente de novo (UND_ERR_SOCKET)',
    ],
    [
      [negar(429, 'x', logo), negar(429, 'x', logo)],
      'a API está limitando o ritmo — espere um instante e tente de novo',
    ],
    [
      [negar(400, 'Your credit balance is too low')],
      'a conta da API está sem saldo — adicione créditos em console.anthropic.com e tente de novo',
    ],
    [[negar(529, 'x', logo), negar(529, `cheio ${CHAVE_ACEITA}`)], 'a API respondeu: cheio …'],
    [
      [(resposta) => resposta.end('<html>')],
      'a API respondeu: HTTP 200 com resposta que não é JSON (proxy ou página de erro no caminho)',
    ],
    [[negar(400, 'prompt is too long')], 'a API respondeu: prompt is too long'],
  ];
  let sessao: unknown;
  for (const [ditos, frase] of casos) {
    const tarefa = await dizer({ sessao, projeto }, ditos);
    assert.deepEqual([tarefa.estado, tarefa.log], ['falhou', frase]);
    // The conversation goes on from where it failed, its first message included.
    sessao ??= tarefa.sessao;
    // The 503 is absorbed by the one repetition, so the turn still succeeds, in the same session
    // as the failed one.
    const seguinte = await dizer({ sessao, projeto }, [negar(503, 'x', logo), 'Pronto.']);
    assert.deepEqual([seguinte.estado, seguinte.sessao], ['pronto', sessao], String(seguinte.log));
  }
  // A conversation that the service takes no more begins anew.
  assert.equal(api.pedidos.at(-1)!.messages.length, 1);

  assert.match(String((await dizer({ projeto: 'a.qbrn.json' })).log), /salve o projeto primeiro/);
  assert.match(String((await dizer({ projeto, mensagem: ' ' })).log), /escreva o que/);
  // Removing the key comes last, because every turn after it would fail for want of one.
  await pedir('/api/config', { chaveAnthropic: '' });
  assert.match(String((await dizer({ projeto })).log), /precisa da sua chave/);
  // The search covers the answers to the page and the engine's own output. The key was in the
  // settings and in two of the service's error messages, so it had several ways to get out.
  assert.equal(`${JSON.stringify(vistas)}${motor.texto()}`.includes(CHAVE_ACEITA), false);
});
