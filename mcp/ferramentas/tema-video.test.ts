/*
 * Checks the topic-to-video tool from its arguments to the saved projects, with the audio engine,
 * speech recognition, script API and stock-footage service replaced by fakes. Timing sums come
 * first, then refusals, then whole runs whose tracks and warnings are compared value by value.
 * Fakes and saved config outlive a test, so order matters: the refusal test expects empty call
 * lists, and the last test compares the whole list of searches, to which no test before it may
 * add.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { copyFile, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import type { Registro } from '../../comum/registro.ts';
import { mudarConfig } from '../../motor/lib/sistema/config.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { chamar, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { type ApiDeMensagens, CHAVE_ACEITA, fingirMensagens } from '../../testes/mensagens.ts';
import { som, video } from '../../testes/midia.ts';
import { type BancoFingido, CHAVE_DO_BANCO, fingirPexels } from '../../testes/pexels.ts';
import { fingirMotorDeAudio } from '../../testes/vozes.ts';
import { fingirWhisper } from '../../testes/whisper.ts';
import { criarBase } from './tema-video/lugar.ts';
import { planosDoVideo, temposDasCenas, trechoDoArquivo } from './tema-video/tempos.ts';
import { temaVideo } from './tema-video.ts';

const audio = fingirMotorDeAudio();
let banco: BancoFingido;
let api: ApiDeMensagens;

before(async () => {
  [banco, api] = await Promise.all([fingirPexels(), fingirMensagens()]);
  // The values come from the running fakes, so both must have started before the tool is called.
  Object.assign(process.env, banco.env, api.env);
});
after(() => {
  banco.fechar();
  api.fechar();
});

const FRASE = 'Espere a terra do vaso secar por inteiro antes de pôr mais água na planta.';

test('scenes follow their narrations, and each is cut to the rhythm', () => {
  // A pause of 0.25 s follows a narration, and 0.6 s the last one: 3 + 0.25 = 3.25, then 3.25 + 4
  // + 0.25 = 7.5, and the end is 7.5 + 2.5 + 0.6 = 10.6.
  assert.deepEqual(temposDasCenas([3, 4, 2.5]), { inicios: [0, 3.25, 7.5], total: 10.6 });
  assert.deepEqual(temposDasCenas([2, 3.1, 1.5]), { inicios: [0, 2.25, 5.6], total: 7.7 });
  // Duration, rhythm, expected shots: 5 / 1.8 is 2.8 and gives 3; 12 / 1.8 is 6.7 but stops at 4;
  // 0.5 / 3 still gives 1.
  const casos: [number, number, number][] = [
    [5, 2.4, 2],
    [5, 1.8, 3],
    [12, 1.8, 4],
    [0.5, 3, 1],
  ];
  for (const [duracao, ritmo, planos] of casos)
    assert.equal(planosDoVideo([0], duracao, ritmo).length, planos);

  const plano = { cena: 2, ordem: 1, inicio: 1, fim: 3.5 };
  // The shot lasts 2.5 s. A file of 1.2 s is used whole, at 1.2 / 2.5 = 0.48 of its speed; the
  // long one below keeps full speed, and its 2.5 s end at 102, inside the 102.7 there are.
  assert.deepEqual(trechoDoArquivo(plano, 1.2, 5), { entrada: 0, saida: 1.2, velocidade: 0.48 });
  assert.deepEqual(trechoDoArquivo(plano, 102.7, 978), { entrada: 99.5, saida: 102, velocidade: 1 });
});

test('what can be refused at once is refused before anything is asked or made', async () => {
  // Stays saved for the tests below: the last one has its script written with this key and doesn't
  // set it again.
  await mudarConfig({ chaveAnthropic: CHAVE_ACEITA });
  const casos: [Registro, RegExp][] = [
    [{ roteiro: '' }, /^passe `tema` \(a IA escreve o roteiro\) ou `roteiro`/],
    [{ segundos: 5 }, /^segundos vai de 15 a 90\. Nada foi criado\.$/],
    [{ idioma: 'nl' }, /^idioma: pt · en · es · fr · de · it · id · ja · ko · zh\. Nada foi criado\.$/],
    [{ formatos: ['9:16', '9:16'] }, /^formatos repetidos/],
    [{ formatos: ['9:16', '16:9', '1:1', '4:5', '2:3'] }, /^no máximo 4 formatos por lote/],
    [{ legenda: 'brilhante' }, /^legenda "brilhante" não existe/],
    [{ semente: -1 }, /^semente precisa ser um número inteiro a partir de 0 \(recebi -1\)/],
    [{ semente: 1.5 }, /^semente precisa/],
    [{ musica: '/não/há.mp3' }, /^não achei a música: \/não\/há\.mp3\. Nada foi criado\.$/],
    [{ banco: false }, /^sem banco e sem vídeos na `pasta`/],
    [{}, /^falta a chave do Pexels \(grátis em .*ou passe `pasta` com os seus vídeos\. Nada foi criado\.$/],
  ];
  // The case with an empty `roteiro` gets an empty topic too, so that the tool has neither; the
  // others get a valid topic and fail for their own reason.
  for (const [args, frase] of casos)
    assert.match(await recusa(temaVideo, { tema: args.roteiro ?? 'plantas', ...args }), frase);

  // Structure and voice are looked at after the material, so without this key both calls below
  // would end at the missing-key refusal.
  await mudarConfig({ chavePexels: CHAVE_DO_BANCO });
  assert.match(await recusa(temaVideo, { tema: 'plantas', estrutura: 'x' }), /^estrutura "x" não existe/);
  assert.match(
    await recusa(temaVideo, { tema: 'plantas', voz: 'neural:zé' }),
    /^a voz neural "zé" não existe/,
  );
  assert.deepEqual([audio.chamadas(), api.pedidos, banco.buscas], [[], [], []]);
  // Up to here the place is only checked; its folder is made once the script is there.
  assert.ok(!existsSync(join(pastaRenders(), 'Do tema ao vídeo')));
});

test('without a stock key the own videos fill all shots, slowed and repeated', async () => {
  await mudarConfig({ chavePexels: '' });
  const pasta = pastaNova();
  for (const nome of ['1.mp4', '2.mp4']) await copyFile(await video({ tom: 0 }), join(pasta, nome));
  const soDanificados = pastaNova();
  // Beside good clips the damaged file is left out with a warning; alone in a folder it leaves no
  // material, and the call is refused.
  for (const lugar of [pasta, soDanificados]) await writeFile(join(lugar, '0.mp4'), 'damaged');
  assert.match(await recusa(temaVideo, { tema: 'x', pasta: soDanificados }), /^nenhum dos vídeos de .* abre/);
  // The second scene says the same, and takes the file that is there.
  audio.encenar({ segundos: 3 });
  const musica = await som();
  const pedido = { roteiro: `${FRASE} ${FRASE}`, pasta, musica, legenda: 'Nenhuma', semente: 7 };
  const feito = await chamar(temaVideo, { ...pedido, caminho: join(pasta, 'filme.qbrn.json') });
  const { projetos, avisos, duracao } = feito;

  // The project ending of `caminho` is replaced by the format and put back. Two narrations of 3 s
  // make 3 + 0.25 + 3 + 0.6 = 6.85.
  assert.deepEqual(
    [projetos, duracao],
    [[{ formato: '9:16', projeto: join(pasta, 'filme-9x16.qbrn.json') }], 6.85],
  );
  // Warnings keep the order of the steps: music licence, damaged file, missing key, and last the
  // shots for which the folder had run out.
  assert.deepEqual(
    avisos!.map((aviso) => aviso.slice(0, 24)),
    [
      ...['não achei a licença nas ', 'da sua pasta, ficou de f', 'sem a chave do Pexels: s'],
      'os seus vídeos acabaram ',
    ],
  );
  const { trilhas, audio: mistura } = await salvo(projetos[0]!.projeto);
  // The first scene is one shot up to 3.25; the second lasts 3.6 s and is cut into two of 1.8,
  // hence 5.05.
  assert.deepEqual(
    trilhas.map(({ nome, clipes }) => [nome, ...clipes.map(({ inicio }) => inicio)]),
    [
      ['Vídeo 1', 0, 3.25, 5.05],
      ['Áudio 1', 0, 3.25],
      ['Música', 0],
    ],
  );
  // Three shots and two files, so the third starts over with `1.mp4`. Each file gives 1 s,
  // stretched over its shot: 1 / 3.25 = 0.308 and 1 / 1.8 = 0.556.
  assert.deepEqual(
    trilhas[0]!.clipes.map((clipe) => [basename(clipe.caminho), clipe.saida, clipe.velocidade, clipe.volume]),
    [
      ['1.mp4', 1, 0.308, 0.35],
      ['2.mp4', 1, 0.556, 0.35],
      ['1.mp4', 1, 0.556, 0.35],
    ],
  );
  const { saida, volume, fadeAudioSaida } = trilhas[2]!.clipes[0]!;
  assert.deepEqual([saida, volume, fadeAudioSaida], [1, 0.35, 0.25]);
  assert.deepEqual([mistura.ducking, mistura.duckingTrilha], [true, trilhas[1]!.id]);
});

test('all scenes are said on one track, also after one that is as long as a song', async () => {
  await mudarConfig({ chavePexels: '' });
  const pasta = pastaNova();
  await copyFile(await video({ tom: 0 }), join(pasta, '1.mp4'));
  audio.encenar({ segundos: 21 }, { segundos: 3 });
  // One word differs, so that the second scene needs a narration of its own and can't take the
  // first one's file.
  const roteiro = `${FRASE} ${FRASE.replace('água', 'adubo')}`;
  const pedido = { roteiro, pasta, musica: 'nenhuma', legenda: 'nenhuma', semente: 7 };
  const { projetos } = await chamar(temaVideo, pedido);
  const { trilhas } = await salvo(projetos[0]!.projeto);
  assert.deepEqual(
    trilhas.slice(1).map(({ clipes }) => clipes.map(({ inicio }) => inicio)),
    [[0, 21.25]],
  );
});

test("a written script is searched for in English, and a scene without footage keeps a neighbour's picture", async () => {
  await mudarConfig({ chavePexels: CHAVE_DO_BANCO });
  const cenas = [
    { fala: 'Oi.', busca: 'nothing' },
    { fala: 'Regue menos.', busca: 'dry soil' },
    { fala: 'Siga para mais.', busca: 'broken' },
  ];
  api.responder([`Claro! ${JSON.stringify({ titulo: 'Vasos', cenas, chamada: 'Siga' })} Pronto.`]);
  // Video 1 lasts 1 s, too short for its shot, so the longer video 2 is tried before it.
  banco.achar((busca) =>
    busca === 'nothing'
      ? []
      : busca === 'broken'
        ? [{ id: 4 }, { id: 5 }]
        : [{ id: 1, duracao: 1 }, { id: 2, duracao: 9 }, { id: 3 }],
  );
  // Video 2 fails once and comes with the second attempt. Videos 4 and 5 fail more often than the
  // tool tries, which leaves scene 3 without a file.
  for (const [id, vezes] of [
    [2, 1],
    [4, 9],
    [5, 9],
  ] as const)
    banco.derrubar(id, vezes);
  // Without a speech model the captions fail, which must say where to get one.
  fingirWhisper({ segmentos: [] });
  const pedido = { tema: 'Vasos', segundos: 20, musica: 'nenhuma', semente: 2 };
  const feito = await chamar(temaVideo, pedido);

  const { titulo, fonteRoteiro, avisos, textoCreditos, projetos } = feito;
  assert.deepEqual([titulo, fonteRoteiro, api.recusas], ['Vasos', 'ia', []]);
  assert.match(String(api.pedidos[0]!.messages[0]!.content), /"Vasos"[\s\S]*em 4 cenas/);
  // The locale is English although the speech is Portuguese by default, and the search that found
  // nothing isn't repeated.
  assert.deepEqual(
    banco.buscas.map(({ query, locale }) => [query, locale]),
    [
      // Before the script is paid for.
      ['nature', 'en-US'],
      ['nothing', 'en-US'],
      ['dry soil', 'en-US'],
      ['broken', 'en-US'],
    ],
  );
  const semVideo = (cena: number, busca: string) =>
    `a cena ${cena} ("${busca}") não achou vídeo no banco — ficou com o plano anterior; troque o material na linha do tempo`;
  // Videos 4 and 5 fail with the same text, which the set of warnings keeps once; that is why the
  // caption warning comes fourth.
  assert.deepEqual(avisos!.slice(0, 3), [
    semVideo(1, 'nothing'),
    semVideo(3, 'broken'),
    'o download do vídeo do Pexels respondeu 502',
  ]);
  assert.match(
    avisos![3]!,
    /^legenda da cena 1: O modelo [\s\S]*em Configurações ▸ Modelos de IA, toque em Baixar\./,
  );
  // Only the placed video is credited: 4 and 5 were found but never downloaded.
  assert.match(
    textoCreditos,
    /^Vasos\nSiga\n\nVídeos: Pexels \(pexels\.com\)\n· Autora 2 — \S+\nEditado no Quobrin\.\n$/,
  );
  const { trilhas } = await salvo(projetos[0]!.projeto);
  // Scenes 1 and 3 show the file of scene 2. The first has to borrow from the shot after it, since
  // none comes before.
  assert.deepEqual(
    trilhas[0]!.clipes.map(({ caminho }) => basename(caminho)),
    Array(3).fill('pexels-2-1920.mp4'),
  );

  // A second video in the same minute.
  assert.notEqual(dirname(await criarBase(undefined, 'Vasos')), dirname(await criarBase(undefined, 'Vasos')));
});
