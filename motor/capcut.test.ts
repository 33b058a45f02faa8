/*
 * Runs the export to CapCut on small generated media and compares drafts, folder contents and
 * printed lines with exact expected values. Some tests call `gerar` and inspect the draft in
 * memory, usually with `validar` as a second judge; others go through `exportar` or the command
 * line and read back what lies on disk. Projects give times in seconds while drafts hold whole
 * microseconds, hence the factor `s` in the expectations. Disk state is kept apart by giving
 * exporting tests a fresh drafts folder, since an existing draft of the same name makes an export
 * fail.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, relative } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { esperar } from '../testes/esperar.ts';
import { midia, pastaDeTeste, video } from '../testes/midia.ts';
import { criarUid } from './capcut/ids.ts';
import { principal } from './capcut/linha-de-comando.ts';
import { exportar, gerar, nomeSeguro, raizCapcut, validar } from './capcut.ts';
import { MAQUINA } from './lib/sistema/plataforma.ts';

/** 4 s and 3 s. */
const longo = (): Promise<string> => video({ segundos: 4, largura: 64, altura: 48, fps: 5 });
/**
 * One second shorter than `longo`, so that two clips in a row can be told apart by their lengths.
 */
const curto = (): Promise<string> => video({ segundos: 3, largura: 64, altura: 48, fps: 5 });
/**
 * `mkdtemp` adds a random ending, so a draft called "x" in one test can't block a draft of that
 * name in another.
 */
const novaRaiz = (): Promise<string> => mkdtemp(join(pastaDeTeste(), 'rascunhos-'));

/**
 * The smallest project that can be exported. The track has no `tipo` and counts as video, and
 * there is no `nome`, which the tests of naming rely on. Being a function, it hands out a new
 * object at each call.
 */
const UM_CLIPE = async () => ({ trilhas: [{ id: 'v1', clipes: [{ caminho: await longo() }] }] });

/**
 * The clips of the first track are deliberately out of order, and some run into the next one.
 * Limits are overstepped on purpose too: `saida: 99` and `entrada: 9` in a file of 4 s. Changing a
 * value here moves the numbers, the list of simplifications and the count of ids expected further
 * down.
 */
async function projetoCheio() {
  const a = await longo();
  // A single frame with a size unlike that of the videos, so that its material can be recognised
  // by 32×16.
  const foto = await midia('foto.png', ['-f', 'lavfi', '-i', 'color=s=32x16', '-frames:v', '1']);
  return {
    nome: 'Férias',
    formato: '16:9',
    resolucao: '2k',
    fps: 25,
    audio: { ducking: true, normalizar: -14 },
    marca: { arquivo: 'm.png' },
    neural: 'video',
    trilhas: [
      {
        id: 'v1',
        nome: 'Base',
        clipes: [
          { caminho: a, inicio: 10, saida: 2 },
          {
            caminho: a,
            inicio: 0,
            entrada: 1,
            saida: 99,
            transicao: 'fade',
            transicaoDuracao: 0.5,
            chaves: [],
          },
          { caminho: a, inicio: 2.5, envelopeVelocidade: '0:1,4:2', velocidade: 3, brilho: 0.1, volume: 0.5 },
          { caminho: a, inicio: 6, congelar: 1, fadeSaida: 1, audio: { grave: 2 }, vinheta: 0.2 },
          { caminho: a, inicio: 8, velocidade: 2, congelar: 9, reverso: true, girar: 90, espelhar: true },
          { caminho: foto, inicio: 12, velocidade: 2 },
        ],
      },
      { id: 'v2', clipes: [] },
      { id: 'v3', oculta: true, opacidade: 0.5, clipes: [{ caminho: a, entrada: 9, rosto: { chaves: [] } }] },
      {
        id: 'a1',
        tipo: 'audio',
        mudo: true,
        solo: true,
        clipes: [{ caminho: a }, { caminho: a, inicio: 5 }],
      },
      {
        id: 't1',
        tipo: 'texto',
        oculta: true,
        textos: [
          { texto: 'olá 👋', posicao: 'baixo', deslocaX: 0.2, deslocaY: 0.1, cor: '#FF0033', fim: 2 },
          { texto: ' \n', inicio: 1 },
          { texto: 'fim', inicio: 2, fim: 3, posicao: 'constructor', animacao: 'subir' },
        ],
      },
      { id: 't2', tipo: 'texto', textos: [{ texto: '' }] },
    ],
  };
}

test('a project with everything becomes a draft with every piece in its place', async () => {
  const projeto = await projetoCheio();
  // The time ends in 999 ms to show that seconds are rounded down, not to the nearest.
  const { draft, meta, simplificado } = await gerar(projeto, {
    raiz: '/rascunhos',
    agora: 1_700_000_000_999,
  });
  assert.deepEqual(validar(draft, meta, projeto), []);

  // Each track becomes its heading followed by rows of source start, source length, place on the
  // timeline, length there, speed and volume. Cards have no source, hence the optional access and
  // the `undefined` in their rows.
  const pecas = draft.tracks.map(({ type, attribute, name, segments }) => [
    [type, attribute, name],
    ...segments.map((s) => {
      const [de, em] = [s.source_timerange, s.target_timerange];
      return [de?.start, de?.duration, em.start, em.duration, Number(s.speed.toFixed(2)), s.volume];
    }),
  ]);
  const s = 1_000_000;
  // Clips come out sorted by start. The first takes 3 s of source but gets 2.5 s, because the next
  // begins at 2.5. The ramp from 1 to 2 over 4 s lasts 4 × ln 2 = 2.772589 s, an average speed of
  // 1.44, and overrides `velocidade: 3`. The photo ignores its speed and keeps 4 s. An `entrada`
  // past the end leaves the last 0.05 s. Empty tracks and blank texts vanish, yet still count in
  // the default names: the third track is "Vídeo 3" although the second is gone.
  assert.deepEqual(pecas, [
    [
      ['video', 0, 'Base'],
      [1 * s, 3 * s, 0, 2.5 * s, 1, 1],
      [0, 4 * s, 2.5 * s, 2_772_589, 1.44, 0.5],
      [0, 4 * s, 6 * s, 1 * s, 1, 1],
      [0, 4 * s, 8 * s, 2 * s, 2, 1],
      [0, 2 * s, 10 * s, 2 * s, 1, 1],
      [0, 4 * s, 12 * s, 4 * s, 1, 1],
    ],
    [
      ['video', 1, 'Vídeo 3'],
      [3.95 * s, 0.05 * s, 0, 0.05 * s, 1, 1],
    ],
    [
      ['audio', 0, 'Áudio 4'],
      [0, 4 * s, 0, 4 * s, 1, 0],
      [0, 4 * s, 5 * s, 4 * s, 1, 0],
    ],
    [
      ['text', 0, 'Texto 5'],
      [undefined, undefined, 0, 2 * s, 1, 1],
      [undefined, undefined, 2 * s, 1 * s, 1, 1],
    ],
  ]);
  const { width, height } = draft.canvas_config;
  assert.deepEqual([draft.duration, draft.fps, width, height], [16 * s, 25, 2560, 1440]);
  // The same instant in two units: the draft holds whole seconds, the card of the project list
  // holds microseconds.
  assert.deepEqual([draft.create_time, meta.tm_draft_create], [1_700_000_000, 1_700_000_000_999_000]);

  const [base, oculta, , texto] = draft.tracks;
  assert.deepEqual([oculta?.segments[0]?.visible, oculta?.segments[0]?.clip.alpha], [false, 0.5]);
  // Index 3 is the clip that starts at 8 s, counted after sorting; in the project it stands fifth.
  const virado = base?.segments[3];
  assert.deepEqual([virado?.reverse, virado?.clip.rotation, virado?.clip.flip.horizontal], [true, 90, true]);
  // 'constructor' is no position, but plain objects inherit a property of that name. A careless
  // table lookup would find a function there, so the expected result is the centre, 0 and 0.
  const lugares = texto?.segments.map(({ clip }) => clip.transform);
  assert.deepEqual(lugares, [
    { x: 0.2, y: -0.52 },
    { x: 0, y: 0 },
  ]);
  // The channels are scaled to 0–1: FF gives 1, 00 gives 0, and 33 is 51 ÷ 255 = 0.2. The range
  // counts UTF-16 units, as `length` does: three letters, a space and two units for the emoji make
  // 6.
  const [estilo] = JSON.parse(draft.materials.texts[0]?.content ?? '').styles;
  assert.deepEqual(
    [estilo.fill.content.solid.color, estilo.range],
    [
      [1, 0, 0.2],
      [0, 6],
    ],
  );

  // Materials follow the sorted clips, one for each clip even when the file is the same, so the
  // sixth belongs to the photo at 12 s.
  const foto = draft.materials.videos[5];
  assert.deepEqual([foto?.duration, foto?.width, foto?.height, foto?.has_audio], [4 * s, 32, 16, false]);
  // Seven picture clips and two sound clips; the cards have no file and don't appear in the media
  // list.
  const arquivos = meta.draft_materials.map(({ type, value }) => [type, value.length]);
  assert.deepEqual(arquivos, [
    [0, 7],
    [1, 2],
    [2, 0],
    [3, 0],
    [6, 0],
    [7, 0],
    [8, 0],
  ]);

  // A simplification is told once however many clips cause it: two clips are frozen here, but the
  // frozen frame has a single line. The comparison fixes the order and the wording as well.
  assert.deepEqual(simplificado, [
    'transições → corte seco',
    'movimento e chaves → não exportados',
    'sobreposição na trilha → o clipe anterior é encurtado até o seguinte',
    'rampa de velocidade → velocidade média constante',
    'cor, LUT e filtros → não exportados',
    'quadro congelado → o clipe entra normal (use "Congelar" no CapCut)',
    'fades de imagem e de áudio → não exportados',
    'tratamento de áudio do clipe (EQ, compressor…) → não exportado',
    'vinheta, limpeza de IA, câmera lenta suave e esticar → não exportados',
    'seguir rosto → não exportado',
    'trilha oculta → exportada com os clipes invisíveis (reative o olho no CapCut se quiser)',
    'clipe/trilha silenciada → exportado com volume 0 (reative o som no CapCut se quiser)',
    'animação de legenda → não exportada',
    'normalização de volume (LUFS) → não exportada',
    'ducking da música → não exportado',
    'solo de trilha → não exportado',
    "marca d'água → não exportada",
    'upscale neural → não exportado',
  ]);
});

test('the same project gives the same bytes, another name other ids', async () => {
  const projeto = await projetoCheio();
  const raiz = await novaRaiz();
  const { pasta, draft } = await exportar(projeto, { raiz, agora: 5 });
  assert.equal(pasta, join(raiz, 'Férias'));
  assert.deepEqual((await readdir(pasta)).sort(), ['draft_info.json', 'draft_meta_info.json']);
  // `gerar` may run again although the folder now exists, because only `exportar` refuses a taken
  // name. Equal bytes need the same `agora`, as the time is written into both files.
  const denovo = await gerar(projeto, { raiz, agora: 5 });
  assert.equal(await readFile(join(pasta, 'draft_info.json'), 'utf8'), JSON.stringify(denovo.draft));
  assert.equal(await readFile(join(pasta, 'draft_meta_info.json'), 'utf8'), JSON.stringify(denovo.meta));

  const ids = (texto: string): string[] => texto.match(/[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}/g) ?? [];
  const primeiros = new Set(ids(JSON.stringify(draft)));
  // Only the name differs from the first run, so it must be part of what the ids are derived from.
  // Otherwise two drafts of one project would share ids.
  const outros = ids(JSON.stringify((await gerar(projeto, { raiz, agora: 5, nome: 'outro' })).draft));
  // 9 clips and 2 cards with a material each, 2 pieces of music, 4 tracks, the draft.
  assert.equal(primeiros.size, 29);
  assert.deepEqual(
    outros.filter((id) => primeiros.has(id)),
    [],
  );
  // Pins the first id made from a fixed seed. A change in how ids are derived shows here even if
  // the ids stay unique and repeatable.
  assert.equal(criarUid('abc')(), '11329CE2-F9A9-4F0D-9E81-B4A598E29BC2');
});

test('a draft never replaces another, and what is refused leaves nothing behind', async () => {
  const raiz = await novaRaiz();
  const projeto = await UM_CLIPE();
  // Both exports may find the name free before either has written. Then the second fails at making
  // the working folder, whose name is the same within one process; if the first is already done,
  // the check for an existing folder refuses it. Either way exactly one succeeds.
  const juntos = await Promise.allSettled(
    [1, 2].map((agora) => exportar(projeto, { raiz, nome: 'x', agora })),
  );
  assert.deepEqual(juntos.map(({ status }) => status).sort(), ['fulfilled', 'rejected']);
  const caminho = await longo();
  // The name 'a/../x' used with these cases is reduced to "x", which is taken by now. The last
  // three are still refused with their own messages, because `gerar` runs before `exportar` looks
  // for the folder.
  const casos: [projeto: unknown, mensagem: RegExp][] = [
    [projeto, new RegExp(`^já existe um projeto chamado "x" em ${raiz} — escolha outro nome$`)],
    [
      { trilhas: [{ tipo: 'texto', textos: [{ texto: 'oi' }] }] },
      /^o projeto não tem clipes — nada para exportar ao CapCut\. Importe ao menos um vídeo\.$/,
    ],
    [{ trilhas: [{ clipes: [{ caminho: '/nada.mp4' }] }] }, /^não achei o arquivo do clipe: \/nada\.mp4$/],
    [
      { trilhas: [{ clipes: [{ caminho }, { caminho }] }] },
      /^"[^"]+" \(0s\) e "[^"]+" \(0s\) começam juntos na trilha "Vídeo 1", .* em uma trilha só dele$/,
    ],
  ];
  for (const [projeto, message] of casos)
    await assert.rejects(exportar(projeto, { raiz, nome: 'a/../x' }), { message });
  // A leftover working folder would be listed next to "x".
  assert.deepEqual(await readdir(raiz), ['x']);
  assert.equal((await readdir(join(raiz, 'x'))).length, 2);
});

test('clips and cards in a row stay in a row when their times are no whole microseconds', async () => {
  const caminho = await longo();
  // Starts and ends are rounded, and the length is their difference: 0.666… s becomes 666,667 and
  // 1.333… s becomes 1,333,333, so the middle piece lasts 666,666. Rounding each length by itself
  // would end the middle piece at 1,333,334, one microsecond into the next.
  const partes = [0, 1, 2].map((i) => ({ inicio: (i * 2) / 3, fim: ((i + 1) * 2) / 3 }));
  const projeto = {
    trilhas: [
      { clipes: partes.map(({ inicio }) => ({ caminho, inicio, saida: 2, velocidade: 3 })) },
      { tipo: 'texto', textos: partes.map((parte) => ({ ...parte, texto: 'oi' })) },
    ],
  };
  const { draft, meta } = await gerar(projeto);
  assert.deepEqual(validar(draft, meta, projeto), []);
  for (const { segments } of draft.tracks)
    assert.deepEqual(
      segments.map(({ target_timerange: { start, duration } }) => [start, duration]),
      [
        [0, 666_667],
        [666_667, 666_666],
        [1_333_333, 666_667],
      ],
    );
});

test('a title that stands over captions gets a track of its own, and the captions stay together', async () => {
  // Word times count from the start of the caption, so the single word runs from 0 to the
  // caption's whole length.
  const legenda = (texto: string, inicio: number, fim: number) => ({
    texto,
    inicio,
    fim,
    palavras: [{ texto, de: 0, ate: fim - inicio }],
  });
  // "Título" covers 0 to 3 s and so overlaps "bom" and "dia". "Fim" starts at 3.9, just when
  // "gente" ends, and touching is no overlap: it can join the captions although it carries no word
  // times.
  const textos = [
    { texto: 'Título', inicio: 0, fim: 3 },
    ...[legenda('bom', 0.5, 1), legenda('dia', 1, 1.5), legenda('gente', 3.2, 3.9)],
    { texto: 'Fim', inicio: 3.9, fim: 5 },
  ];
  const projeto = { trilhas: [{ clipes: [{ caminho: await longo() }] }, { tipo: 'texto', textos }] };
  const { draft, meta } = await gerar(projeto);
  assert.deepEqual(validar(draft, meta, projeto), []);
  // Segments refer to their text only by material id, so the words are looked up through this map.
  const ditos = new Map(draft.materials.texts.map(({ id, content }) => [id, JSON.parse(content).text]));
  assert.deepEqual(
    draft.tracks.slice(1).map(({ segments }) => segments.map(({ material_id }) => ditos.get(material_id))),
    [['bom', 'dia', 'gente', 'Fim'], ['Título']],
  );
});

test('the check finds what would break a draft', async () => {
  const projeto = await UM_CLIPE();
  const { draft, meta } = await gerar(projeto);
  const [trilha] = draft.tracks;
  const [segmento] = trilha?.segments ?? [];
  const [material] = draft.materials.videos;
  assert.ok(trilha && segmento && material);
  // Copies the good draft with some fields of its only segment replaced. Id and duration of the
  // draft stay, so the untouched `meta` still fits and only the intended break is reported.
  const com = (campos: object): object => ({
    ...draft,
    tracks: [{ ...trilha, segments: [{ ...segmento, ...campos }] }],
  });
  const materiais = (campos: object): object => ({ ...draft, materials: { ...draft.materials, ...campos } });
  const nome = `segmento ${segmento.id}`;
  const s = 1_000_000;
  // Each list is complete, so a break must not set off unrelated complaints. A clip may be shorter
  // than cut ÷ speed but not longer: at speed 0.5 the 4 s cut could fill 8 s and 4 s pass, while
  // at speed 2 it fills just 2 s and 4 s are refused. The segment of length 0 starts at 4 s so
  // that the draft's end still agrees.
  const casos: [draft: unknown, problemas: string[]][] = [
    [[], ['draft_info não é um objeto']],
    [
      {},
      [
        'sem trilhas',
        'sem materiais',
        'duration do rascunho (undefined) ≠ fim do último segmento (0)',
        'canvas_config inválido',
        'meta.tm_duration ≠ draft.duration',
        'meta.draft_id ≠ draft.id',
        'o projeto tem 1 clipe(s), o rascunho 0',
      ],
    ],
    [materiais({ hsl: {} }), ['materials.hsl não é lista']],
    [materiais({ videos: [] }), [`${nome}: material ${material.id} não existe`]],
    [materiais({ videos: [{ ...material, path: '/nada.mp4' }] }), ['caminho não existe: /nada.mp4']],
    [{ ...draft, tracks: [{ ...trilha, type: 'filter' }] }, ['trilha com tipo inválido "filter"']],
    [
      com({ target_timerange: { start: 0.5, duration: 4 * s } }),
      [
        `${nome}: tempos não são inteiros em microssegundos`,
        'duration do rascunho (4000000) ≠ fim do último segmento (4000000.5)',
      ],
    ],
    [
      com({ target_timerange: { start: 4 * s, duration: 0 } }),
      [`${nome}: duração 0 / início 4000000 inválidos`],
    ],
    [
      com({ source_timerange: { start: 0, duration: 4 * s + 1001 } }),
      [`${nome}: corte fora do arquivo (0+4001001 > 4000000)`],
    ],
    [com({ source_timerange: null }), [`${nome}: corte fora do arquivo (null+null > 4000000)`]],
    [com({ speed: 0.5 }), []],
    [com({ speed: 2 }), [`${nome}: duração 4000000 não bate com corte ÷ velocidade (2000000)`]],
    [
      { ...draft, tracks: [trilha, trilha] },
      [`id de segmento repetido ${segmento.id}`, 'o projeto tem 1 clipe(s), o rascunho 2'],
    ],
  ];
  for (const [quebrado, problemas] of casos) assert.deepEqual(validar(quebrado, meta, projeto), problemas);
});

test('whatever a draft is called, its folder lies in the drafts folder and can be made', async () => {
  // Both machines are made up from the real one, so the names and paths of either system can be
  // checked on whichever runs the test.
  const linux = { ...MAQUINA, sistema: 'linux', casa: '/home/ana' } as const;
  const windows = { ...linux, sistema: 'win32', casa: 'C:\\Users\\Ana', env: {} } as const;
  // Without a third entry both systems give the same name. Windows also loses forbidden characters
  // and trailing dots and spaces, and device names get an underscore, even before an extension;
  // "contos" merely begins like one. Long names are cut at 230 bytes of UTF-8 without splitting a
  // letter: 115 × 2 = 230, and with a leading "a" 1 + 114 × 2 = 229. Where names may have 255
  // bytes, this leaves room for the ending `exportar` adds to its working folder.
  const nomes: [nome: unknown, linux: string, windows?: string][] = [
    ['../x', 'x'],
    ['a\\b/x//', 'x'],
    ['..', 'quobrin'],
    ['a/.\u0001.', 'quobrin'],
    ['', 'quobrin'],
    [undefined, 'quobrin'],
    [' \u00a0 ', 'quobrin'],
    ['Corte 9:16?', 'Corte 9:16?', 'Corte 9_16_'],
    ['fim... ', 'fim... ', 'fim'],
    ['con', 'con', '_con'],
    ['LPT1.final', 'LPT1.final', '_LPT1.final'],
    ['contos', 'contos'],
    ['é'.repeat(300), 'é'.repeat(115)],
    [`a${'é'.repeat(300)}`, `a${'é'.repeat(114)}`],
  ];
  for (const [nome, noLinux, noWindows = noLinux] of nomes)
    assert.deepEqual([nomeSeguro(nome, linux), nomeSeguro(nome, windows)], [noLinux, noWindows]);

  const fim = ['CapCut', 'User Data', 'Projects', 'com.lveditor.draft'];
  assert.equal(raizCapcut(linux), ['/home/ana/Movies', ...fim].join('/'));
  assert.equal(raizCapcut(windows), ['C:\\Users\\Ana\\AppData\\Local', ...fim].join('\\'));
  // The variable wins over the folder derived from `casa`, which served above because `env` was
  // empty.
  const local = { ...windows, env: { LOCALAPPDATA: 'D:\\Local' } };
  assert.equal(raizCapcut(local), ['D:\\Local', ...fim].join('\\'));
});

/**
 * Runs the command line inside this process: `principal` returns the exit code and hands its lines
 * to the callback, so neither the real output nor the process's own exit code is involved.
 */
async function rodar(...args: string[]): Promise<{ codigo: number; texto: string }> {
  const linhas: string[] = [];
  const codigo = await principal(args, (linha) => linhas.push(linha));
  return { codigo, texto: linhas.join('\n') };
}

test('a line of clips, a hook and music becomes a draft, with files that CapCut finds from anywhere', async () => {
  const raiz = await novaRaiz();
  const musica = await midia('musica.wav', ['-f', 'lavfi', '-i', 'sine=d=10']);
  // The second path is relative to the current folder, to show further down that the draft stores
  // it in full.
  const clipes = [await curto(), relative('', await longo())];
  // Spaces around paths and empty entries between commas are dropped, a value may itself contain
  // "=", and of two `--nome` the first counts.
  const { codigo, texto } = await rodar(
    ...[`--clipes= ${clipes.join(' ,, ')}`, '--gancho=a=b', `--musica=${musica}`],
    ...['--nome=Meu corte', '--nome=outro', `--destino=${raiz}`],
  );
  const pasta = join(raiz, 'Meu corte');
  assert.deepEqual(texto.split('\n'), [
    '',
    '✅ projeto criado · 7.0s · 2160×3840',
    `   ${pasta}`,
    '',
    '👉 abra o CapCut — "Meu corte" está na lista de projetos. Nada foi enviado para servidor nenhum.',
    '',
  ]);
  assert.equal(codigo, 0);
  const { tracks, materials } = JSON.parse(await readFile(join(pasta, 'draft_info.json'), 'utf8'));
  const tempos = tracks.map(({ segments }: { segments: { target_timerange: object }[] }) =>
    segments.flatMap(({ target_timerange }) => Object.values(target_timerange)),
  );
  const s = 1_000_000;
  // The clips of 3 s and 4 s follow each other. The music of 10 s is cut where they end, at 7 s,
  // and the hook stays for 2.5 s.
  assert.deepEqual(tempos, [
    [0, 3 * s, 3 * s, 4 * s],
    [0, 7 * s],
    [0, 2.5 * s],
  ]);
  assert.equal(materials.videos[1].path, await longo());
  assert.equal(JSON.parse(materials.texts[0].content).text, 'a=b');
});

test('the program names its draft, ends with 1 after a refusal and shows its use when asked for nothing', async () => {
  const raiz = await novaRaiz();
  const arquivo = join(raiz, 'p.json');
  await writeFile(arquivo, JSON.stringify({ ...(await UM_CLIPE()), nome: 'Do projeto', neural: 'video' }));
  const semNome = await rodar(`--projeto=${arquivo}`);
  assert.match(semNome.texto, /\n {3}simplificado no CapCut: upscale neural → não exportado\n/);
  // Without `--nome` the draft gets a generated name, not the "Do projeto" of the file, and
  // without `--destino` it goes below the home folder. Only the first entry is looked at, so that
  // folder must hold no other draft.
  const [pasta] = await readdir(join(homedir(), 'Movies/CapCut/User Data/Projects/com.lveditor.draft'));
  assert.match(pasta ?? '', /^quobrin-[0-9a-z]{8}$/);
  // An empty `--nome=` differs from a missing one: here the project's own name is used.
  const nomeVazio = await rodar(`--projeto=${arquivo}`, '--nome=', `--destino=${raiz}`);
  assert.match(nomeVazio.texto, /abra o CapCut — "Do projeto" está/);

  // Folder and file are swapped on purpose: reading a folder as a project gives EISDIR, and using
  // a file as the destination gives EEXIST.
  const recusas = [
    [[`--projeto=${raiz}/nada.json`], `o projeto não existe: ${raiz}/nada.json`],
    [[`--projeto=${raiz}`], `não consegui ler o projeto: ${raiz} (EISDIR)`],
    [['--clipes=/nada.mp4'], 'não achei: /nada.mp4'],
    [
      [`--projeto=${arquivo}`, `--destino=${arquivo}`],
      `não consigo gravar na pasta "${arquivo}" (EEXIST) — escolha outra pasta de saída. Nada foi gerado.`,
    ],
    [[`--clipes=${await longo()}`, '--musica=/nada.mp3'], 'não achei: /nada.mp3'],
  ] as const;
  for (const [args, mensagem] of recusas)
    assert.deepEqual(await rodar(...args), { codigo: 1, texto: `\n❌ ${mensagem}\n` });

  const capcut = fileURLToPath(new URL('capcut.js', import.meta.url));
  // An empty `--projeto=` counts as not given, and a hook without clips is nothing to export, so
  // the program explains itself and ends with 0.
  const programa = spawn(process.execPath, [capcut, '--projeto=', '--gancho=oi']);
  // Output and end are awaited together. If the listener for 'close' were added only after the
  // output had been read, the event could already have passed.
  const [saida, [codigo]] = await esperar(
    'the command to end',
    Promise.all([programa.stdout.toArray(), once(programa, 'close')]),
  );
  const comando = `node ${relative('', capcut)}`;
  assert.deepEqual(Buffer.concat(saida).toString().split('\n'), [
    '',
    `Uso: ${comando} --projeto=meu.qbrn.json [--nome=x] [--destino=pasta]`,
    `     ${comando} --nome="teste" --clipes="/a.mp4,/b.mp4" --gancho="texto" [--musica=/m.mp3]`,
    '',
    '',
  ]);
  assert.equal(codigo, 0);
});
