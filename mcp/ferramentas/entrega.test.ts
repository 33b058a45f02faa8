/*
 * Runs `renderizar` and `upscale` on generated media of a fraction of a second, and judges them by
 * their answer, by what lies on the disk afterwards and by what `sondar` reads from the result.
 * `chamar` is for calls that should succeed, and `recusa` gives the message of one that should
 * fail. Each test makes its own project or folder, so it can say exactly which files may be there
 * at the end. The third argument of both helpers sets up the call itself: the films it has made, a
 * hook on reading the project, or the folders it may use.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { sondar } from '../../motor/lib/programas/sonda.ts';
import { mudarConfig } from '../../motor/lib/sistema/config.ts';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import { arquivoCom, chamar, clipeDe, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { som, video } from '../../testes/midia.ts';
import { renderizar, upscale } from './entrega.ts';

/**
 * 0.2 s at 25 fps make 5 frames, the `quadros` that the upscale has to report, and 64×36 times 4
 * gives its 256×144.
 */
const CURTO = { segundos: 0.2, largura: 64, altura: 36, fps: 25 };

test('a render takes its overrides without saving them, and answers the file that it wrote', async () => {
  const clipes = [clipeDe(0, 0.2, { caminho: await video(CURTO) })];
  // Apart in the vertical film, one over the other in the square one.
  const textos = [
    { texto: 'No alto', posicao: 'topo' },
    { texto: 'Mais embaixo', deslocaY: -0.3 },
  ].map((cartela) => ({ ...cartela, inicio: 0, fim: 0.2, ritmo: 'rajada' }));
  // These settings differ from the request in format, resolution and codec, so a render that
  // ignored an override would show it in its size or its file name.
  const projeto = await arquivoCom([{ clipes }, { mudo: true, clipes }, { textos }], {
    formato: '9:16',
    resolucao: '4k',
    codec: 'prores_hq',
    fps: 25,
    encaixe: 'barras',
    audio: { ducking: true, duckingTrilha: 't1', normalizar: null },
  });
  // Kept as text, so that even a project saved again with the same values but other spacing would
  // be noticed.
  const antes = await readFile(projeto, 'utf8');
  const saida = join(dirname(projeto), 'nova', 'final.mov');
  const pedido = { projeto, saida, formato: '1:1', resolucao: '1080p', codec: 'h264' };
  // The setting asks for the end card. The first render turns it off for itself, and the second
  // says nothing and gets it: 0.2 s of film and 1 s of card make the 1.2 s.
  await mudarConfig({ cartelaFinal: true });

  const { arquivo, duracao, aviso } = await chamar(renderizar, { ...pedido, cartelaFinal: false });
  assert.match(aviso ?? '', /o filme saiu sem ducking\. no formato 1:1, .*: "No alto" \/ "Mais embaixo"/);
  const { largura, altura } = await sondar(arquivo);
  // The name asked for ends in .mov, but h264 is written as .mp4, and the answer must give the
  // name that is on the disk.
  assert.deepEqual([arquivo, duracao, largura, altura], [saida.replace('.mov', '.mp4'), 0.2, 1080, 1080]);
  const comCartela = await chamar(renderizar, { ...pedido, destino: 'tiktok' });
  // The destination brings its own loudness, although the project sets `normalizar` to null.
  assert.deepEqual([comCartela.duracao, comCartela.alvoLufs], [1.2, -13]);
  assert.equal(await readFile(projeto, 'utf8'), antes);
});

test('where older films are kept, a call takes the next free name and replaces only its own film', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 0.2, { caminho: await video(CURTO) })] }], {
    formato: '1:1',
    resolucao: '1080p',
    codec: 'h264',
    fps: 25,
  });
  const saida = join(dirname(projeto), 'final.mp4');
  await writeFile(saida, 'o de ontem');
  // Another render is writing the first free name.
  await writeFile(join(dirname(projeto), 'final (2).parcial.mp4'), '');
  const pedido = { projeto, saida, cartelaFinal: false };
  // Shared by both calls of the loop, as within one plan. It lets the second render know "final
  // (3).mp4" as its own and write over it, where it would otherwise move on to (4).
  const filmes = new Map<string, string>();
  // A plan that corrects itself renders several times in one call.
  for (const _ of [1, 2]) {
    const { arquivo, aviso } = await chamar(renderizar, pedido, { filmes });
    assert.equal(arquivo, join(dirname(projeto), 'final (3).mp4'));
    assert.match(
      aviso ?? '',
      /^"final\.mp4" já existia e foi mantido: este filme se chama "final \(3\)\.mp4"/,
    );
  }
  assert.equal(await readFile(saida, 'utf8'), 'o de ontem');
  // Has to come last: without `filmes` nothing is kept, and this render replaces yesterday's film,
  // which was read just before.
  assert.equal((await chamar(renderizar, pedido)).arquivo, saida);
});

test('a film tells that its project was changed while it was made, and not that it was measured', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 0.2, { caminho: await video(CURTO) })] }], {
    formato: '1:1',
    resolucao: '1080p',
    fps: 25,
    encaixe: 'barras',
  });
  const antes = await salvo(projeto);
  const pedido = { projeto, saida: join(dirname(projeto), 'final.mp4') };
  // Written synchronously from the hook, so the change is on the disk before the render goes on
  // with what it read. Each change starts from `antes`, so the second one doesn't carry the first
  // along.
  const salvando = (campos: object) => () => writeFileSync(projeto, JSON.stringify({ ...antes, ...campos }));
  const render = (campos: object) => chamar(renderizar, pedido, { aoLerProjeto: salvando(campos) });
  const [trilha] = antes.trilhas;
  // `_canais` is the only difference, and it must not count as an edit. `grao` in the next call
  // must.
  const medido = { ...trilha, clipes: [{ ...trilha!.clipes[0], _canais: 1 }] };
  assert.equal((await render({ trilhas: [medido] })).aviso, undefined);
  assert.match((await render({ grao: 5 })).aviso ?? '', /^o projeto mudou enquanto o filme era feito/);
});

test('a film tells of struck words that it still plays, and of a voice that it cuts off', async () => {
  // The struck words lie wholly within the clip of 0.5 s, from 0.1 to 0.4, which gives the 0.3 s
  // of the warning.
  const riscado = { de: 0.1, ate: 0.4, primeira: 'tipo', ultima: 'assim' };
  const filme = clipeDe(0, 0.5, {
    caminho: await video({ ...CURTO, segundos: 0.5 }),
    textoCortado: [riscado],
  });
  const aberto = { formato: '1:1', resolucao: '1080p', fps: 25 } as const;
  const avisoCom = async (sons: object[]) => {
    const projeto = await arquivoCom([{ clipes: [filme] }, { tipo: 'audio', clipes: sons }], aberto);
    return (await chamar(renderizar, { projeto, saida: join(dirname(projeto), 'final.mp4') })).aviso ?? '';
  };
  const caminho = await som();
  const riscadas = /^as palavras riscadas continuam no filme, por 0\.3 s/;
  // The sound lasts 1 s and the picture 0.5 s, so 0.5 s of voice is left over. The music below has
  // the same length and file and differs only in `_feito`, so the warning must depend on that.
  const comVoz = await avisoCom([clipeDe(0, 1, { caminho, _feito: 'narrado' })]);
  assert.match(comVoz, riscadas);
  assert.match(comVoz, /a voz continua 0\.5 s depois da última imagem e fica de fora/);
  const comMusica = await avisoCom([clipeDe(0, 1, { caminho, _feito: 'composto' })]);
  assert.match(comMusica, riscadas);
  assert.doesNotMatch(comMusica, /a voz continua/);
});

test('a render is refused before anything is written', async () => {
  const pasta = pastaNova();
  const projeto = join(pasta, 'a.qbrn.json');
  // Nine clips are at fault, of which the message names six and counts the rest: the pattern wants
  // six entries and then (+3).
  const rapidos = Array.from({ length: 9 }, (_, i) => clipeDe(i, 1, { velocidade: 99 }));
  const transparente = { destino: 'instagram', fundoTransparente: true };
  const aoLado = join(pasta, 'a.mov');
  const casos: [conteudo: object | string, args: object, frase: RegExp][] = [
    [{}, { resolucao: '720p' }, /^resolução "720p" não existe — as opções são 1080p/],
    [{ trilhas: [{ tipo: 'video', clipes: rapidos }] }, {}, /em silêncio: ([^;]*99[^;]*; ){6}… \(\+3\)\. /],
    [{ audio: { ducking: true } }, {}, /^o projeto liga o ducking/],
    // The refusal shows which codec won, without the cost of a render.
    [transparente, { codec: 'prores_proxy', saida: aoLado }, /o pedido é prores_proxy /],
    ['{', {}, /está corrompido/],
    [{}, { saida: pasta }, /^a pasta da saída .* está fora das pastas/],
  ];
  for (const [conteudo, args, frase] of casos) {
    // A string goes to the disk as it is. Through `JSON.stringify` the lone brace would become
    // valid JSON and no longer test a broken project.
    await writeFile(projeto, typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo));
    // `args` comes last, so that a case can put its own `saida` in place of the usual one.
    const pedido = { projeto, saida: join(pasta, 'nova', 'a.mp4'), ...args };
    assert.match(await recusa(renderizar, pedido, { pastas: [pasta] }), frase);
  }
  // Neither the folder "nova" nor a partial film may be left by any of the cases: the project file
  // alone remains.
  assert.deepEqual(await readdir(pasta), ['a.qbrn.json']);
});

test('an upscale lies beside its source, with the sound that the source had', async (t) => {
  const pacote = pastaNova();
  const programas = join(pacote, 'ferramentas', 'bin');
  await mkdir(programas, { recursive: true });
  await mkdir(join(pacote, 'ferramentas', 'models'));
  await writeFile(join(pacote, 'ferramentas', 'models', 'realesr-animevideov3-x2.param'), '');
  // The script copies the frames from one folder to the other without enlarging them. The test
  // thus needs no graphics card, and the width of 256 that is measured later can't come from this
  // program.
  await writeFile(join(programas, 'realesrgan-ncnn-vulkan'), '#!/bin/sh\ncp "$2"/* "$4"\n', { mode: 0o755 });
  // Mocked through `t`, so the real package folder is back when the test ends.
  t.mock.getter(MAQUINA, 'pacote', () => pacote);
  const pasta = pastaNova();
  // The capital extension has to survive in the name of the result. The second file has no
  // extension and no sound, and its result is expected as .mp4.
  await copyFile(await video(CURTO), join(pasta, 'a.MOV'));
  await copyFile(await video({ ...CURTO, tom: 0 }), join(pasta, 'mudo'));

  const comSom = await chamar(upscale, { arquivo: join(pasta, 'a.MOV'), escala: 4 });
  assert.deepEqual(comSom, {
    arquivo: join(pasta, 'a-4x.MOV'),
    quadros: 5,
    de: '64×36',
    para: '256×144',
    audio: 'preservado (AAC 192 kb/s, do original)',
  });
  const { largura, temAudio } = await sondar(comSom.arquivo);
  assert.deepEqual([largura, temAudio], [256, true]);
  const { aviso } = await chamar(upscale, { arquivo: join(pasta, 'mudo') });
  assert.equal(aviso, 'o vídeo original não tem áudio; o ampliado também não');
  // Sorted, as `readdir` promises no order.
  assert.deepEqual((await readdir(pasta)).sort(), ['a-4x.MOV', 'a.MOV', 'mudo', 'mudo-2x.mp4']);
  // An empty `filmes` is enough to keep older films: the first upscale of "mudo" isn't in it, so
  // the new one takes the name with (2).
  const mantendo = await chamar(upscale, { arquivo: join(pasta, 'mudo') }, { filmes: new Map() });
  assert.equal(mantendo.arquivo, join(pasta, 'mudo-2x (2).mp4'));
  // The working folder must be gone from the temporary directory after all three upscales.
  assert.doesNotMatch(String(await readdir(tmpdir())), /qb-neural/);
});

test('an upscale never writes over its source, and takes only a picture', async () => {
  const [arquivo, pasta] = [await video(CURTO), pastaNova()];
  // Another path to the same file: comparing the paths as text wouldn't notice it, and writing
  // there would destroy the source.
  await symlink(arquivo, join(pasta, 'atalho.mp4'));
  const casos: [args: object, frase: RegExp][] = [
    [{ saida: arquivo }, /^saida é o MESMO arquivo da entrada .* como \S+-2x\.mp4\)/],
    [{ saida: join(pasta, 'atalho.mp4') }, /^saida é o MESMO arquivo/],
    [{ saida: join(pasta, 'a.webm') }, /^saida "a.webm" precisa terminar em/],
    [{ arquivo: await som() }, /é só áudio/],
    [{ arquivo: join(pasta, 'nada.mp4') }, /^o arquivo não existe/],
  ];
  // `args` follows `arquivo`, so the last two cases replace the source itself.
  for (const [args, frase] of casos) assert.match(await recusa(upscale, { arquivo, ...args }), frase);
});

test('a name that is too long for the disk is refused before any work', async () => {
  const arquivo = await video(CURTO);
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 0.2, { caminho: arquivo })] }]);
  // The disk would take the film's own name, but not the longer one that it has until it is whole.
  const saida = join(dirname(projeto), `${'a'.repeat(235)}.mp4`);
  // The name has 239 characters, fewer than the 255 that common file systems take, so the refusal
  // must already reckon with the longer working name. The message has to name the file as it was
  // asked for.
  const frase = /^o nome "a+\.mp4" é longo demais para o disco\. Escolha um nome mais curto/;
  assert.match(await recusa(renderizar, { projeto, saida }), frase);
  assert.match(await recusa(upscale, { arquivo, saida }), frase);
});
