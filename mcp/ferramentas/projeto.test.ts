/*
 * Calls the project tools as an agent would and checks their answers, their refusals and the file
 * they leave on disk. Media are small real files made for the purpose, so probing and reading run
 * for real. Tests build their own projects and do not depend on one another. Inside a test,
 * though, successive calls often work on the same file, so their order matters: a later
 * expectation may rest on where an earlier call put a clip.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { bin } from '../../motor/lib/sistema/plataforma.ts';
import { arquivoCom, chamar, clipeDe, inicios, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { midia, som, video } from '../../testes/midia.ts';
import { deixarOuvido } from '../../testes/whisper.ts';
import type { Ferramenta } from '../ferramenta.ts';
import { ajustarClipe, removerClipe } from './clipes.ts';
import { criarProjeto, estadoProjeto, importar, sondar } from './projeto.ts';
import { adicionarTexto } from './texto.ts';

/**
 * The landscape clip lasts 2 s and the portrait one 1 s; the sums on trims further down rest on
 * these lengths.
 */
const deitado = () => video({ largura: 160, altura: 90, segundos: 2 });
const emPe = () => video({ largura: 90, altura: 160 });

test('sondar answers its eight fields, and refuses what is no media in a short sentence', async () => {
  assert.deepEqual(await chamar(sondar, { arquivo: await deitado() }), {
    largura: 160,
    altura: 90,
    rotacao: 0,
    fps: 30,
    duracao: 2,
    temAudio: true,
    transfer: '',
    primaries: '',
  });
  // The name ends in .mp4 throughout. First no such file exists, then it holds plain text, so the
  // second refusal comes from the content and not from the extension.
  const arquivo = join(pastaNova(), 'notas.mp4');
  assert.equal(await recusa(sondar, { arquivo }), `o arquivo não existe: ${arquivo}`);
  await writeFile(arquivo, 'só texto');
  assert.match(await recusa(sondar, { arquivo }), /^não consegui ler "notas.mp4" como vídeo ou áudio — /);
});

test('criar_projeto writes one empty video track with its own defaults, in a folder that it makes', async () => {
  const caminho = join(pastaNova(), 'nova', 'meu');
  // Neither the folder nor an extension is given: the tool makes the first and adds the second.
  const { trilhas, ...resposta } = await chamar(criarProjeto, { caminho });
  assert.deepEqual(resposta, {
    projeto: `${caminho}.qbrn.json`,
    formato: '9:16',
    resolucao: '1080p',
    codec: 'h264',
    fps: 30,
    duracao: 0,
    destino: 'maxima',
  });
  // The id is not known beforehand, so it is compared with itself and only the other fields are
  // pinned.
  assert.deepEqual(trilhas, [
    { indice: 0, id: trilhas[0]?.id, tipo: 'video', nome: 'Vídeo 1', clipes: [], textos: [] },
  ]);
  assert.equal((await salvo(resposta.projeto)).nome, 'meu');
  // A name that already ends in .json is kept as it is, and that ending stays in the project's
  // name, unlike .qbrn.json above.
  await chamar(criarProjeto, { caminho: `${caminho}.json` });
  assert.equal((await salvo(`${caminho}.json`)).nome, 'meu.json');
});

test('a network sets format and destination; another format drops the network and keeps its destination', async () => {
  const criar = async (args: object) => {
    const { formato, destino, rede } = await chamar(criarProjeto, {
      caminho: join(pastaNova(), 'a'),
      ...args,
    });
    return [formato, destino, rede];
  };
  // Capitals and a trailing space in the network's name are forgiven.
  assert.deepEqual(await criar({ rede: 'YouTube ' }), ['16:9', 'youtube', 'youtube']);
  // 9:16 contradicts the 16:9 that the network brings. The explicit format wins and the network is
  // dropped, but the destination it set remains.
  assert.deepEqual(await criar({ rede: 'youtube', formato: '9:16' }), ['9:16', 'youtube', undefined]);
});

test('a project that exists is replaced only when asked, also when two calls race for the name', async () => {
  // The history entry is there so that its absence after the replacement shows that nothing of the
  // old project was carried over.
  const caminho = await arquivoCom([{ clipes: [clipeDe(0, 3)] }], { historico: [{}] });
  assert.match(await recusa(criarProjeto, { caminho }), /^já existe um projeto em .*sobrescrever:true\.$/);
  assert.equal((await chamar(estadoProjeto, { projeto: caminho })).duracao, 3);
  // The flag arrives as text, which the tool accepts like a true boolean.
  assert.equal((await chamar(criarProjeto, { caminho, sobrescrever: 'true' })).duracao, 0);
  assert.equal((await salvo(caminho)).historico, undefined);

  const disputado = { caminho: join(pastaNova(), 'a') };
  // Either call may win the name, so the outcomes are sorted: one succeeds, the other is refused,
  // and neither silently replaces the other's project.
  const fins = await Promise.allSettled([chamar(criarProjeto, disputado), chamar(criarProjeto, disputado)]);
  assert.deepEqual(fins.map(({ status }) => status).sort(), ['fulfilled', 'rejected']);
});

test('under a folder list criar_projeto replaces no file that is not a project', async () => {
  const pasta = pastaNova();
  // Permission to overwrite does not help here. With a folder list in force the ending .qbrn.json
  // is required, so a plain .json name is refused before anything is written.
  const args = { caminho: join(pasta, 'config.json'), sobrescrever: true };
  assert.match(await recusa(criarProjeto, args, { pastas: [pasta] }), /precisa terminar em \.qbrn\.json/);
  assert.deepEqual(await readdir(pasta), []);
});

test('only the first video of a project without any sets its format', async () => {
  // A sound ahead of the video does not count as the first video. A portrait clip followed by a
  // landscape one leaves 9:16, so the second has no say. The last two cases bring their own
  // project, one whose format was chosen by hand and one that already holds a clip.
  const casos: [arquivos: string[], args: object, formato: string, aviso?: string][] = [
    [
      [await som(), await deitado()],
      {},
      '16:9',
      'formato do projeto ajustado para 16:9, detectado do primeiro vídeo',
    ],
    [[await deitado()], { manterFormato: true }, '9:16'],
    [[await emPe(), await deitado()], {}, '9:16'],
    // Somebody chose it in the editor.
    [[await deitado()], { projeto: await arquivoCom([{}], { _formatoEscolhido: true }) }, '9:16'],
    [[await deitado()], { projeto: await arquivoCom([{ clipes: [clipeDe(0, 1)] }]) }, '9:16'],
  ];
  for (const [arquivos, args, formato, aviso] of casos) {
    // The case's arguments are spread last, so a `projeto` among them replaces the fresh one.
    const resposta = await chamar(importar, { projeto: await arquivoCom([{}]), arquivos, ...args });
    assert.deepEqual([resposta.formato, resposta.aviso], [formato, aviso]);
  }
});

test('files chain on their own tracks, and from `em` across tracks; a repeated one is named once', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(10, 2)] }]);
  const [filme, audio] = [await deitado(), await som()];
  const primeira = await chamar(importar, { projeto, arquivos: [filme, audio, filme, filme] });
  // The clip already there ends at 12 s, so the three copies of the 2 s video start at 12, 14 and
  // 16. The sound starts at 0 on its own track.
  assert.deepEqual(inicios(primeira), [[10, 12, 14, 16], [0]]);
  assert.match(primeira.aviso ?? '', new RegExp(`^${basename(filme)} já estava\\(m\\) no projeto`));

  // With `em` the files follow one another although they lie on different tracks. The sound of 1 s
  // loses 0.25 s, plays from 3 to 3.75, and the video starts there.
  const segunda = await chamar(importar, { projeto, arquivos: [audio, filme], em: '3', entrada: 0.25 });
  assert.deepEqual(inicios(segunda), [
    [3.75, 10, 12, 14, 16],
    [0, 3],
  ]);
  // Clips are kept in order of their start, so the video just placed at 3.75 is now the first.
  const { id, entrada, saida, _duracaoArquivo } = (await salvo(projeto)).trilhas[0]!.clipes[0]!;
  assert.match(id ?? '', /^c[0-9a-z]{8}$/);
  assert.deepEqual([entrada, saida, _duracaoArquivo], [0.25, 2, 2]);
});

test("a voice that is laid to a moment stays off a song's track, which may be turned down", async () => {
  const cancao = clipeDe(0, 60, { caminho: 'canção.mp3' });
  // The song fills its track from 0 to 60 s at low volume; a voice laid there would be turned down
  // with it.
  const projeto = await arquivoCom([{}, { tipo: 'audio', volume: 0.2, clipes: [cancao] }]);
  const frase = await midia('frase.wav', ['-f', 'lavfi', '-i', 'sine=d=2']);
  // The voice gets a third track. The two phrases of 2 s chain on it, at 3 and at 5.
  assert.deepEqual(inicios(await chamar(importar, { projeto, arquivos: [frase, frase], em: 3 })), [
    [],
    [0],
    [3, 5],
  ]);
  // The second phrase plays until 7 s, so one laid at 6.5 overlaps it by half a second and is
  // reported.
  const { aviso } = await chamar(importar, { projeto, arquivos: [frase], em: 6.5 });
  assert.match(aviso ?? '', /frase\.wav toca\(m\) junto com outro som da mesma trilha/);
});

test("a song is told of that lies behind the film's end, or plays together with another", async () => {
  const cancao = clipeDe(0, 60, { caminho: 'canção.mp3', _feito: 'composto' });
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 9)] }, { tipo: 'audio', clipes: [cancao] }]);
  const outra = await midia('outra.mp3', ['-f', 'lavfi', '-i', 'sine=d=60']);
  // The new song is chained after the old one and starts at 60 s, far behind the film's end at 9
  // s.
  const { aviso } = await chamar(importar, { projeto, arquivos: [outra] });
  assert.match(aviso ?? '', /outra\.mp3" \(clipe 1 da trilha .* não se ouve: o filme acaba em 9\.00 s/);
  const naTrilha = { projeto, trilha: 1 };
  // Nobody has heard it yet: it may be a voice.
  assert.equal((await chamar(ajustarClipe, { ...naTrilha, clipe: 1, inicio: 4 })).aviso, undefined);
  // Moves the clip out of the overlap again, so that the next move to 4 s brings a new one to
  // report.
  await chamar(ajustarClipe, { ...naTrilha, clipe: 1, inicio: 60 });
  // Leaves a hearing of the file that found no words. From here on it no longer counts as a
  // possible voice.
  await deixarOuvido(outra, []);
  const juntas = await chamar(ajustarClipe, { ...naTrilha, clipe: 1, inicio: 4 });
  assert.match(juntas.aviso ?? '', /^"canção\.mp3" .* e ".*outra\.mp3" .* tocam ao mesmo tempo/);
  // It is told once, and not where one goes over into the other.
  assert.equal((await chamar(ajustarClipe, { ...naTrilha, clipe: 1, volume: 0.5 })).aviso, undefined);
  // The first song now ends at 2 s, clear of the second one at 4 s. Stretched to 6 s it overlaps
  // by 2 s, which passes as one song fading into the next.
  await chamar(ajustarClipe, { ...naTrilha, clipe: 0, saida: 2 });
  assert.equal((await chamar(ajustarClipe, { ...naTrilha, clipe: 0, saida: 6 })).aviso, undefined);
});

test('what comes to a track that the person has hidden or muted is told of, and what lies there is not', async () => {
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 9)], mudo: true },
    { tipo: 'audio', nome: 'Sons', mudo: true, clipes: [clipeDe(0, 9, { caminho: 'som.mp3' })] },
    { tipo: 'texto', nome: 'Textos', oculta: true, textos: [{ texto: 'Oi', inicio: 0, fim: 2 }] },
  ]);
  // The cases run in order on one project. The last one flips a picture on a track that is only
  // muted, so it changes nothing that the muting hides and brings no notice.
  const casos: [Ferramenta, args: object, RegExp | undefined][] = [
    [adicionarTexto, { texto: 'Promoção', inicio: 3, fim: 6 }, /"Textos" está oculta, .* não aparece/],
    [importar, { arquivos: [await som()], em: 0, trilha: 'Sons' }, /"Sons" está muda, .* não se ouve/],
    [ajustarClipe, { clipe: 0, volume: 0.5 }, /está muda, e nada disso se ouve/],
    [ajustarClipe, { clipe: 0, espelhar: true }, undefined],
  ];
  for (const [ferramenta, args, dito] of casos) {
    const { aviso } = (await chamar<unknown>(ferramenta, { projeto, ...args })) as { aviso?: string };
    if (dito) assert.match(aviso ?? '', dito);
    else assert.equal(aviso, undefined);
  }
});

test('a shot that lands inside the film of its track is named as hidden, and one over black or a layer is not', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4)] }, {}]);
  const arquivos = [await deitado()];
  // The shot lasts 2 s and would play from 2 to 4, wholly inside the first clip, which covers it.
  const { aviso } = await chamar(importar, { projeto, arquivos, em: 2 });
  assert.match(aviso ?? '', /"[^"]*" \(clipe 1\) não aparece de 2.00 a 4.00 s, atrás de "a.mp4" \(clipe 0\)/);
  // Takes the hidden shot away, so that the next two imports are judged on their own.
  await chamar(removerClipe, { projeto, clipe: 1 });
  // On another track the same moment is a layer over the film, so nothing is hidden.
  assert.equal((await chamar(importar, { projeto, arquivos, em: 2, trilha: 't1' })).aviso, undefined);
  // At 9 s the shot has nothing in front of it. The notice is about the 5 s of black between 4 and
  // 9 instead.
  assert.match(
    (await chamar(importar, { projeto, arquivos, em: 9 })).aviso ?? '',
    /BURACO de 5.00 s \(4.00–9.00/,
  );
});

test('a photo in order is refused as one, and not as a broken file', async () => {
  const foto = await midia('logo.png', ['-f', 'lavfi', '-i', 'color=red:s=64x64', '-frames:v', '1']);
  const quebrada = join(pastaNova(), 'quebrada.png');
  await writeFile(quebrada, 'nada');
  // Both files end in .png, so the answer has to come from reading them: the sound one is named as
  // an image, the broken one as unreadable. `sondar` and `importar` must agree.
  for (const [arquivo, frase] of [
    [foto, /logo.png" é uma imagem em ordem, .* marca d'água/],
    [quebrada, /^não consegui ler "quebrada.png"/],
  ] as const) {
    assert.match(await recusa(sondar, { arquivo }), frase);
    assert.match(await recusa(importar, { projeto: await arquivoCom([{}]), arquivos: [arquivo] }), frase);
  }
});

test('footage that tells its camera profile gets the conversion', async () => {
  // arib-std-b67 is the transfer curve of HLG. It is set on the frames and again on the output, so
  // that the finished file carries the tag.
  const fonte = 'testsrc2=s=160x90:d=0.2,setparams=color_trc=arib-std-b67';
  const hlg = await midia('hlg.mp4', ['-f', 'lavfi', '-i', fonte, '-color_trc', 'arib-std-b67']);
  const { trilhas } = await chamar(importar, { projeto: await arquivoCom([{}]), arquivos: [hlg] });
  // The conversion shows up among what is applied to the clip, without an argument that asks for
  // it.
  assert.deepEqual(trilhas[0]?.clipes[0]?.aplicado, ['LOG hlg']);
});

test('importar saves nothing until every file has passed', async () => {
  const projeto = await arquivoCom([{}, { nome: 'Títulos', textos: [] }]);
  // The raw text is kept, not the parsed project, so that even a rewrite with equal content would
  // be noticed.
  const antes = await readFile(projeto, 'utf8');
  const arquivos = [await deitado(), await emPe()];
  // The limits come from the shorter file, of 1 s. In the second case the first file is good, and
  // still nothing of it may be saved.
  const casos: [object, RegExp][] = [
    [{ arquivos: arquivos[0] }, /^arquivos precisa ser uma lista .* arquivos:\["\/pasta\/a.mp4"\]\.$/],
    [{ arquivos: [arquivos[0], '/sumiu.mp4'] }, /^não achei: .*sumiu\.mp4$/],
    [{ entrada: 1, saida: 1.05 }, /^saida=1.05 tem de ser maior que entrada=1 /],
    [{ entrada: 0.95 }, /^entrada=0.95 passa do fim de .*, que dura 1.00 s \(entrada é/],
    [{ saida: 1.06 }, /^saida=1.06 passa do fim de .* Use saida até 1.00 ou omita/],
    [{ trilha: 7 }, /^trilha não encontrada: 7$/],
    [{ trilha: 'Títulos' }, /^a trilha "Títulos" é de texto/],
  ];
  for (const [args, frase] of casos)
    assert.match(await recusa(importar, { projeto, arquivos, ...args }), frase);
  assert.equal(await readFile(projeto, 'utf8'), antes);
  // An end slightly past the file is tolerated: 1.04 s of the first clip plus the whole 1 s of the
  // second make 2.04. At 1.06 the same request was refused above.
  assert.equal((await chamar(importar, { projeto, arquivos, saida: 1.04 })).duracao, 2.04);
});

test('an import succeeds although the editor saves during every probe', async (t) => {
  const [projeto, arquivos, pasta] = [await arquivoCom([{}]), [await video()], pastaNova()];
  const { PATH } = process.env;
  // Stands in for ffprobe: it first adds an empty line to the project, which changes the file but
  // not its meaning, then hands over to the real program. The path of that program is resolved
  // before PATH is changed, so the script does not call itself.
  const script = `#!/bin/sh\necho >> '${projeto}'\nPATH='${PATH}' exec '${bin('ffprobe')}' "$@"\n`;
  await writeFile(join(pasta, 'ffprobe'), script, { mode: 0o755 });
  // Put in front, so that the wrapper is found before the real program. The test clip was made
  // earlier and did not pass through it.
  process.env.PATH = `${pasta}:${PATH}`;
  // The variable belongs to the whole process, so it is put back even if the check below fails.
  t.after(() => Object.assign(process.env, { PATH }));
  // The file changes while it is being imported into, yet the clip must land once, at 0.
  assert.deepEqual(inicios(await chamar(importar, { projeto, arquivos })), [[0]]);
});
