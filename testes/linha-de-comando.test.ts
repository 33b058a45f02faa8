// The program as a person uses it: what a line of flags prints, writes and ends with.

import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFile, mkdtemp, readdir, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { delimiter, join, relative } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { sondar } from '../motor/lib/programas/sonda.ts';
import { mudarConfig } from '../motor/lib/sistema/config.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';
import { principal, projetoDeFlags, separarClipes } from '../motor/quobrin/linha-de-comando.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { pastaDeTeste, video } from './midia.ts';

/**
 * Calls the program's entry in this process and gathers what it prints, so a case costs no new
 * process. Tests that need another environment, a signal or a closed pipe start a real one
 * instead.
 */
async function rodar(...args: string[]): Promise<{ codigo: number; texto: string }> {
  const linhas: string[] = [];
  const codigo = await principal(args, (linha) => linhas.push(linha));
  return { codigo, texto: linhas.join('\n') };
}

/** A folder of its own with the clips "a.mp4" (2 s) and "Entrevista, parte 1.mp4" (1 s). */
async function pastaComClipes(): Promise<string> {
  const pasta = await mkdtemp(join(pastaDeTeste(), 'pedido-'));
  const clipe = (segundos: number): Promise<string> => video({ segundos, largura: 64, altura: 48 });
  await copyFile(await clipe(2), join(pasta, 'a.mp4'));
  await copyFile(await clipe(1), join(pasta, 'Entrevista, parte 1.mp4'));
  return pasta;
}

test('an FFmpeg that does not open is named as such, where the codec would take the blame', async () => {
  const pasta = await pastaComClipes();
  // A script that opens and ends at once with 127, the code shells use for a command that was not
  // found.
  await writeFile(join(pasta, 'ffmpeg'), '#!/bin/sh\nexit 127', { mode: 0o755 });
  const programa = fileURLToPath(new URL('../motor/quobrin.js', import.meta.url));
  // The folder goes in front of the PATH, so this script is found before a real FFmpeg.
  const env = { ...process.env, PATH: pasta + delimiter + process.env.PATH };
  const fim = await rodarPrograma(process.execPath, [programa, `--clipes=${pasta}/a.mp4`], { env });
  assert.match(fim.stdout, /^❌ o FFmpeg não abre neste computador/m);
});

test('a refused line names every problem with the way out, ends with 1 and writes nothing', async () => {
  const pasta = await pastaComClipes();
  // A string is written as it is, which is how `torto.json` can hold broken JSON; everything else
  // is serialised.
  const projeto = (nome: string, conteudo: unknown): Promise<void> =>
    writeFile(join(pasta, nome), typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo));
  await projeto('torto.json', '{"trilhas": [');
  await projeto('lista.json', []);
  await projeto('vazio.json', { trilhas: [{ tipo: 'texto', textos: [{ texto: 'oi' }] }] });
  await projeto('manual.json', { trilhas: [{ clipes: [{ velocidade: -1, girar: 45 }] }] });
  await projeto('antigo.json', { clipes: [{ caminho: 'a.mp4' }] });
  await projeto('rapido.json', { fps: 29.97, codec: 'mpeg2', trilhas: [{ clipes: [{ caminho: 'a.mp4' }] }] });
  // Taken after the project files are written, so that a difference at the end points to the
  // refused runs.
  const antes = await readdir(pasta);

  const clipe = `--clipes=${pasta}/a.mp4`;
  const formatos = '9:16, 16:9, 1:1, 4:5, 2:3, 21:9, 2.39:1';
  const perfis =
    'h264, h265, prores_proxy, prores_lt, prores_422, prores_hq, prores_4444, prores_xq, dnxhr_hq, vp9, av1, gif, ' +
    'prores, prores422, prores4444, hevc, h.265, avc, h.264, dnxhr';
  // The lines are the whole output, not a selection. Some cases hold a rule of their own: `--luts`
  // does not get past an unknown flag; a bad `--fps` is refused although a good one follows;
  // `1.99` gives just a start and leaves 0.01 s of a clip of 2 s.
  const casos: [args: string[], linhas: string[]][] = [
    [
      ['--bogus', '--luts', '--=1'],
      [
        'opção desconhecida: --bogus, --',
        'opções válidas: --projeto --clipes --cortes --formato --resolucao --codec --fps --encaixe --neural --nitidez ' +
          '--denoise --grao --brilho --contraste --saturacao --filtro --log --movimento --lut --lutforca --marca ' +
          '--transicao --gancho --musica --volume --normalizar --saida --destino --formatos-lote --estimar --formatos ' +
          '--resolucoes --modelos --filtros --luts --help --cartela-final --sem-cartela-final',
      ],
    ],
    [[clipe, '--saida', 'v.mp4'], ['--saida está sem valor — escreva --saida=valor, com "=" e sem espaço']],
    [['--projeto=nada.json'], ['o projeto não existe: nada.json']],
    [['--projeto=lista.json'], ['projeto inválido: "lista.json" não guarda um projeto do Quobrin']],
    [['--projeto=vazio.json'], ['o projeto não tem clipes']],
    [
      ['--projeto=manual.json'],
      [
        'projeto inválido (manual.json) — corrija e rode de novo; nada foi gravado:',
        '· trilhas[0].clipes[0].velocidade=-1 fora da faixa — use 0.25 a 4 (0,25× a 4×)',
        '· trilhas[0].clipes[0].girar=45 não existe — opções: 0, 90, 180, 270 (graus; para ângulo livre use chaves[].rotacao)',
      ],
    ],
    [
      ['--projeto=antigo.json'],
      [
        'projeto inválido: clipe "a.mp4" sem `saida` e sem como medir a duração — passe --cortes=entrada:saida ou grave `saida` no projeto',
      ],
    ],
    [
      ['--projeto=rapido.json', '--formato=3:4', '--destino=orkut', '--formatos-lote=9:16,3:4'],
      [
        '--destino=orkut não existe — opções: maxima, instagram, tiktok, shorts, youtube, facebook, threads, linkedin, pinterest, x, whatsapp, kwai, snapchat',
        `projeto.codec=mpeg2 não existe — opções: ${perfis}`,
        'projeto.fps=29.97 não existe — opções: 24, 25, 30, 50, 60',
        `projeto.formato=3:4 não existe — opções: ${formatos}`,
      ],
    ],
    [
      ['--clipes=nada.mp4,a, b.mp4'],
      [
        'o clipe não existe: nada.mp4',
        'o clipe não existe: a',
        'o clipe não existe: b.mp4',
        'confira o caminho completo (se o nome tem vírgula, escreva-o inteiro: o Quobrin o reconhece quando o arquivo existe)',
      ],
    ],
    [
      [clipe, '--brilho=0,5', '--grao=', '--normalizar=alto', '--contraste=1.2x'],
      [
        '--grao= não é um número',
        '--brilho=0,5 não é um número',
        '--normalizar=alto não é um número (LUFS, ex.: -14)',
      ],
    ],
    [[clipe, '--cortes=0:5s'], ['--cortes: "0:5s" não é entrada:saida em segundos (ex.: 0:5.5)']],
    [[clipe, '--transicao=2.5'], ['--transicao=2.5 fora da faixa — use de 0 a 2 segundos (0 = corte seco)']],
    [
      [clipe, '--volume=0.5'],
      ['--volume="0.5" não é um envelope — escreva "tempo:valor,tempo:valor", ex. "0:0,1.5:1,6:1,8:0"'],
    ],
    [
      [clipe, '--cortes=0:5,0:5'],
      ['--cortes tem 2 intervalo(s) para 1 clipe(s) — um intervalo por clipe, na mesma ordem'],
    ],
    [
      [clipe, '--cortes= 5:2 '],
      [
        '--cortes=5:2: a saída (2) tem de ser MAIOR que a entrada (5) — escreva entrada:saida em segundos, ex.: 0:5.5',
      ],
    ],
    ...['50:60', '0:2.1', '1.99'].map((corte): [string[], string[]] => [
      [clipe, `--cortes=${corte}`],
      [`--cortes=${corte}: o clipe "a.mp4" tem só 2.00 s — use valores entre 0 e 2.00 (ex.: 0:2.0)`],
    ]),
    [
      [clipe, '--formato=3:4', '--fps=29.97', '--resolucao=4K', '--fps=30'],
      [
        `--formato=3:4 não existe — opções: ${formatos}`,
        '--fps=29.97 não existe — opções: 24, 25, 30, 50, 60',
      ],
    ],
  ];
  for (const [args, linhas] of casos) {
    // Project names stand bare in the table and get their folder here; it is taken out of the
    // output again before comparing, so the expected lines do not depend on its random name.
    const daPasta = args.map((arg) => arg.replace(/^--projeto=/, `--projeto=${pasta}/`));
    const { codigo, texto } = await rodar(...daPasta);
    // An error is an empty line, the mark with the first problem, then the others indented by
    // three spaces, and a final line break.
    assert.equal(texto.replaceAll(`${pasta}/`, ''), `\n❌ ${linhas.join('\n   ')}\n`);
    assert.equal(codigo, 1);
  }
  const { codigo, texto } = await rodar(`--projeto=${pasta}/torto.json`);
  // The second line is the parser's own.
  assert.match(texto, /^\n❌ o projeto não é um JSON válido: .*torto\.json\n {3}\S.*\n$/);
  assert.equal(codigo, 1);
  assert.deepEqual(await readdir(pasta), antes);
});

test('listings end with 0, three of them even beside a flag that does not exist', async () => {
  // Unlike the refusals above, these are samples of the listings: printed lines that are not named
  // here are ignored.
  const casos: [args: string[], linhas: string[]][] = [
    [
      ['--bogus', '--modelos', '--filtros'],
      [
        'Modelos neurais:',
        '  foto    realesrgan-x4plus',
        '  video   realesr-animevideov3-x2',
        '  anime   realesrgan-x4plus-anime',
        '  medido no M5: 0,47s por quadro em 720p → 4K',
      ],
    ],
    [
      ['--filtros'],
      [
        '  pb           Preto e branco',
        'Transições:',
        '  circuloAbre  Círculo que abre',
        'Movimento de câmera:',
        '  panBaixo     Desce',
      ],
    ],
    [
      ['--resolucoes'],
      [
        '  2.39:1 Cinemascope',
        '         1080p 2048×858 · 2k 2560×1072 · 4k 4096×1716 · 8k 8192×3432',
        '  youtube-shorts       YouTube · Shorts  →  9:16 · shorts',
        '  cortar    corta o excesso e preenche a tela',
        '  gif           gif                  GIF animado — para prévia e mensagem; sem áudio',
        '  H.264 vai até 4096 px por lado; acima disso o Quobrin entrega H.265 e avisa.',
      ],
    ],
    [['--luts'], ['  lut:Cinema/Prata.cube                 · Cinema']],
  ];
  for (const [args, linhas] of casos) {
    const { codigo, texto } = await rodar(...args);
    const impressas = texto.split('\n');
    // Filtering the printed lines by the expected ones checks three things at once: each is there,
    // none is printed twice, and they come in this order.
    assert.deepEqual(
      linhas,
      impressas.filter((linha) => linhas.includes(linha)),
      args.join(' '),
    );
    assert.equal(codigo, 0);
  }
});

test('flags alone make a film: clips in a row, their cuts and looks, a hook and music', async () => {
  const pasta = await pastaComClipes();
  const [a, entrevista] = [join(pasta, 'a.mp4'), join(pasta, 'Entrevista, parte 1.mp4')];
  // The shell leaves a "~" after "=" and "," to the program.
  const daCasa = (nome: string): string => join(homedir(), nome);
  // The comma inside an existing file's name does not split it, blanks around a path go, and the
  // empty piece between two commas is dropped.
  assert.deepEqual(separarClipes(` ${entrevista} ,${a},, ~/nada.mp4`), [entrevista, a, daCasa('nada.mp4')]);

  // Of two hooks the first counts, so `outro` does not appear. Only the first `=` parts name from
  // value, and `~` stays as typed in the hook because that is text, while `--saida` turns it into
  // the home folder. A cut may be empty for the whole clip, or a bare start that runs to its end.
  const projeto = await projetoDeFlags([
    ...[`--clipes=${entrevista},${a},${a}`, '--cortes=,0.5,1:1.5', '--transicao=0.25', '--resolucao=4K'],
    ...['--gancho=~/a=b', '--gancho=outro', `--musica=${a}`, '--volume=0:0,1:1', '--normalizar=-16 LUFS'],
    ...['--brilho=0.1', '--lut=lut:x.cube', '--lutforca=0.5', '--neural=', 'ignorado', '--saida=~/v.mp4'],
  ]);
  const { resolucao, codec, fps, encaixe, neural, nitidez, saida, audio, marca, trilhas } = projeto;
  assert.deepEqual(
    { resolucao, codec, fps, encaixe, neural, nitidez, saida },
    {
      resolucao: '4k',
      codec: '',
      fps: 30,
      encaixe: 'desfoque',
      neural: null,
      nitidez: 0.7,
      saida: daCasa('v.mp4'),
    },
  );
  assert.equal(audio.normalizar, -16);
  assert.equal(marca.arquivo, '');
  const [video, texto, musica] = trilhas;
  // Each start is the end of the clip before less the transition of 0.25 s: the first lasts 1 s,
  // so the second starts at 0.75; that one lasts 1.5 s, to 2.25, so the third starts at 2.
  assert.deepEqual(
    video?.clipes.map(({ caminho, inicio, entrada, saida }) => [caminho, inicio, entrada, saida]),
    [
      [entrevista, 0, 0, 1],
      [a, 0.75, 0.5, 2],
      [a, 2, 1, 1.5],
    ],
  );
  // The look flags reach every clip alike, and contrast, which no flag set, keeps its neutral 1.
  for (const { transicao, transicaoDuracao, cor } of video?.clipes ?? []) {
    assert.deepEqual([transicao, transicaoDuracao], ['fade', 0.25]);
    assert.deepEqual([cor?.brilho, cor?.contraste, cor?.lut, cor?.lutForca], [0.1, 1, 'lut:x.cube', 0.5]);
  }
  // The hook ends at 2.5, which is also where the last clip ends: it starts at 2 and lasts 0.5 s.
  assert.deepEqual(
    texto?.textos.map(({ texto, inicio, fim }) => [texto, inicio, fim]),
    [['~/a=b', 0, 2.5]],
  );
  assert.deepEqual([musica?.clipes[0]?.caminho, musica?.volume, musica?.envelope], [a, 0.7, '0:0,1:1']);
});

test('a batch goes on after a film that fails, and the settings decide about the end card', async () => {
  const pasta = await pastaComClipes();
  // A batch adds the format to the name, so `v.mp4` in 9:16 becomes `v-9x16.mp4`: exactly the
  // input, which makes the first film fail while the second goes on.
  await copyFile(join(pasta, 'a.mp4'), join(pasta, 'v-9x16.mp4'));
  // Turned on for the run without a card flag; the last run shows that `--sem-cartela-final`
  // outweighs both this and `--cartela-final`.
  await mudarConfig({ cartelaFinal: true });
  const lote = [
    `--clipes=${pasta}/v-9x16.mp4`,
    '--cortes=0:0.2',
    '--encaixe=cortar',
    `--saida=${pasta}/v.mp4`,
  ];
  const { codigo, texto } = await rodar(...lote, '--formatos-lote= 9:16 ,,1:1');
  // One failed film is enough for code 1, although the square one is made.
  assert.equal(codigo, 1);
  const linhas = texto.replaceAll(`${pasta}/`, '').split('\n');
  assert.deepEqual(
    linhas.filter((linha) => /^[⚠❌✅]/u.test(linha)),
    [
      '⚠️  v-9x16.mp4 já existe e será SUBSTITUÍDO (para guardar o anterior, mude --saida)',
      '❌ a saída "v-9x16.mp4" é o mesmo arquivo do clipe de entrada "v-9x16.mp4". Escolha outro nome para o vídeo final. Nada foi gerado.',
      '✅ v-1x1.mp4',
    ],
  );
  // The clip is cut to 0.2 s, so the end card accounts for the other second.
  assert.match(texto, /\n {3}\d+\.\d MB · 1\.2s · render em \d+(\.\d)?s · nada saiu do seu disco\n$/);
  const { largura, altura } = await sondar(join(pasta, 'v-1x1.mp4'));
  assert.deepEqual([largura, altura], [1080, 1080]);

  // Its `--saida` stands before the one in `lote` and so wins. The `.2` of `aula 1.2` is part of
  // the name, not an extension, and `.gif` is added after it.
  const semCartela = await rodar(
    ...[`--saida=${pasta}/aula 1.2`, ...lote, '--formato=1:1', '--codec=gif'],
    ...['--cartela-final', '--sem-cartela-final'],
  );
  assert.equal(semCartela.codigo, 0);
  assert.match(semCartela.texto, /✅ .*\/aula 1\.2\.gif\n.* MB · 0\.2s · /);
});

const QUOBRIN = fileURLToPath(new URL('../motor/quobrin.js', import.meta.url));

test('started without a word it shows how to start it', async () => {
  const programa = spawn(process.execPath, [QUOBRIN]);
  // Output is read while the program runs and both promises are set up together, so neither the
  // text nor the `close` event can slip by.
  const [texto, [codigo]] = await esperar(
    'the command to end',
    Promise.all([programa.stdout.toArray(), once(programa, 'close')]),
  );
  // The usage text names the program relative to the working folder, which the child inherits from
  // this process.
  const comando = `node ${relative('', QUOBRIN)}`;
  assert.deepEqual(Buffer.concat(texto).toString().split('\n'), [
    '',
    `Uso: ${comando} --projeto=meu.qbrn.json`,
    `     ${comando} --clipes="/a.mp4,/b.mp4" --gancho="texto" --saida="/o.mp4"`,
    `     ${comando} --formatos | --filtros | --modelos | --luts`,
    '',
    '',
  ]);
  assert.equal(codigo, 0);
});

test('a film is finished although nobody reads the lines any more', async () => {
  const pasta = await pastaComClipes();
  const programa = spawn(process.execPath, [
    ...[
      QUOBRIN,
      `--clipes=${pasta}/a.mp4`,
      '--cortes=0:0.2',
      `--saida=${pasta}/v.mp4`,
      '--sem-cartela-final',
    ],
  ]);
  // Closing the reading end after the first output makes later writes meet a broken pipe, which
  // must not end the export.
  programa.stdout.once('data', () => programa.stdout.destroy());
  const [codigo] = await esperar('the command to end', once(programa, 'close'), PRAZO_LONGO);
  assert.equal(codigo, 0);
  assert.ok((await readdir(pasta)).includes('v.mp4'));
});

test('a signal ends the film that is being made and all that would follow, and leaves nothing behind', async () => {
  const pasta = await pastaComClipes();
  // A picture frozen for 600 s keeps the export busy long enough for the signal to arrive in the
  // middle of it.
  const clipe = { caminho: join(pasta, 'a.mp4'), congelar: 600 };
  await writeFile(join(pasta, 'longo.json'), JSON.stringify({ trilhas: [{ clipes: [clipe] }] }));
  await writeFile(join(pasta, 'v-9x16.mp4'), 'o anterior');
  const antes = [await readdir(pasta), await readdir(tmpdir())];
  const programa = spawn(process.execPath, [
    ...[QUOBRIN, `--projeto=${pasta}/longo.json`, `--saida=${pasta}/v.mp4`, '--formatos-lote=9:16,1:1'],
  ]);
  const texto = programa.stdout.toArray();
  // Listening starts before the signal is sent, as `once` cannot see a `close` that has already
  // happened.
  const fim = once(programa, 'close');
  // The partial file shows that rendering is under way. The check of `exitCode` stops the wait if
  // the program ends early, and the asserts below then report it.
  await esperar(
    'the partial file',
    async () =>
      programa.exitCode !== null || (await readdir(pasta)).some((nome) => nome.includes('.parcial.')),
    PRAZO_LONGO,
  );
  programa.kill('SIGTERM');
  const [codigo] = await esperar('the command to end', fim);
  // 143 is 128 + 15, the number of SIGTERM. The program has to end by itself with it: a process
  // killed by the signal gives a null code here.
  assert.equal(codigo, 143);
  const linhas = Buffer.concat(await texto)
    .toString()
    .split('\n');
  assert.deepEqual(linhas.slice(-4), ['', '❌ exportação cancelada', '', '']);
  // A second heading would mean that 1:1 was started after 9:16 was cancelled.
  assert.equal(linhas.filter((linha) => linha.includes('QUOBRIN ·')).length, 1);
  // Names alone are compared: the partial file and temporary entries are gone, and the earlier
  // `v-9x16.mp4` is still listed.
  assert.deepEqual([await readdir(pasta), await readdir(tmpdir())], antes);
});
