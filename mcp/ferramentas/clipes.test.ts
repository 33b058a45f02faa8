/*
 * Drives the editing tools over small saved projects and compares where clips, sounds and captions
 * end up, along with the warning in the answer. A typical test writes a project, calls tools on it
 * in turn, then reads either the summary in the answer or the file itself. State lives in that
 * file, so later calls see what earlier ones left. Warnings matter as much as positions: an empty
 * pattern asserts that nothing was said. Tracks are addressed by ids such as t0 and t1, counted
 * from the first, and clips by their place on the track.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { andado } from '../../comum/camera.ts';
import { PADRAO } from '../../comum/chaves.ts';
import { arquivoCom, chamar, clipeDe, clipesSalvos, inicios, recusa, salvo } from '../../testes/agente.ts';
import { midia, video } from '../../testes/midia.ts';
import type { Ferramenta } from '../ferramenta.ts';
import type { Resumo } from '../projeto.ts';
import { audioClipe } from './cadeia.ts';
import { ajustarClipe, cortarClipe, novaTrilha, removerClipe } from './clipes.ts';
import { cortarPausas } from './cortes.ts';
import { chavesClipe, rampaClipe } from './imagem.ts';
import { estadoProjeto, importar } from './projeto.ts';
import { adicionarTexto } from './texto.ts';

/**
 * Three clips end to end, at 0 to 4, 4 to 5 and 5 to 9 s, and a caption at 6 s, one second into
 * the last clip. Each caller gets a fresh project.
 */
const tresClipes = () =>
  arquivoCom([
    { clipes: [clipeDe(0, 4), clipeDe(4, 1), clipeDe(5, 4)] },
    { textos: [{ texto: 'oi', inicio: 6, fim: 8 }] },
  ]);

/**
 * A row holds the arguments, the clip starts, the caption start and the warning. Doubling the
 * speed of the 4 s clip with fechar pulls the rest up by 2 s, to 2, 3 and 4; without it they stay
 * and a 2.00 s hole is reported. A dissolve overlaps by 0.4 s by default, hence 3.6, 4.6 and 5.6,
 * and a requested 1.5 s comes out as 0.5. Starts are listed in time order, so a clip sent to 100
 * appears last.
 */
const AJUSTES: [args: object, clipes: number[], cartela: number, aviso?: RegExp][] = [
  [{ volume: 0.5 }, [0, 4, 5], 6],
  [{ velocidade: '2', fechar: true }, [0, 2, 3], 4],
  [{ congelar: 5, fechar: true }, [0, 5, 6], 7],
  [
    { velocidade: 2 },
    [0, 4, 5],
    6,
    /^o clipe encurtou 2.00s e ficou um buraco .* puxar os clipes seguintes$/,
  ],
  [{ velocidade: 0.5 }, [0, 4, 5], 6, /^o clipe alongou 4.00s e ficou POR BAIXO/],
  [{ clipe: 2, saida: 2 }, [0, 4, 5], 6, /^1 cartela\(s\) passavam do fim do vídeo \(7.00 s\)/],
  [{ transicao: 'dissolver' }, [0, 3.6, 4.6], 5.6],
  [{ transicao: 'dissolver', transicaoDuracao: 1.5 }, [0, 3.5, 4.5], 5.5, /^a transição dura 0.5 s/],
  [{ clipe: 2, transicao: 'fade' }, [0, 4, 5], 6, /^a transição não aparece/],
  [{ inicio: 100 }, [4, 5, 100], 6, /BURACO de 91.00 s \(9.00–100.00 s\) .* use inicio menor ou mova/],
  [
    { inicio: 1 },
    [1, 4, 5],
    6,
    /BURACO de 1.00 s .* use inicio:0 se.*"a.mp4" \(clipe 1\) não aparece de 4.00/,
  ],
  [
    { inicio: 0.4, entrada: 1, fechar: true },
    [0, 3, 4],
    5,
    /^o clipe ficou em 0.00 s, no corte mais próximo/,
  ],
  [{ clipe: 2, inicio: 0, fechar: true }, [0, 4, 8], 1],
  // The cuts are those that the agent has seen, not those that its trim leaves.
  [{ inicio: 5, fechar: true }, [0, 1, 5], 6],
  [{ inicio: 5, saida: 2, fechar: true }, [0, 1, 3], 4],
];

// A row without a pattern gets one that matches only the empty text, so an unexpected warning
// fails the test too.
for (const [args, clipes, cartela, aviso = /^$/] of AJUSTES)
  test(`ajustar_clipe ${JSON.stringify(args)} leaves clips at ${clipes}`, async () => {
    // The row is spread last, so that its own clipe replaces the 0.
    const resposta = await chamar(ajustarClipe, { projeto: await tresClipes(), clipe: 0, ...args });
    assert.deepEqual(inicios(resposta), [clipes, [cartela]]);
    assert.match(resposta.aviso ?? '', aviso);
  });

// Without fechar the followers stay where they are, and a later call has to make up for the whole
// change since then, but not twice.
test('repeating with fechar, as the warning advises, moves what follows once and by what the clip changed', async () => {
  // In the first case the third call finds the gap closed already and moves nothing. In the
  // fourth, 0.5 and then 0.8 leave a 5 s clip, so the rest moves by 1 s in all. In the last, a
  // person has set the second clip to 3.5 meanwhile, and it stays there.
  const casos: [chamadas: object[], clipes: number[], cartela: number][] = [
    [[{ velocidade: 2 }, { velocidade: 2, fechar: true }, { velocidade: 2, fechar: true }], [0, 2, 3], 4],
    [[{ velocidade: 0.5 }, { velocidade: 0.5, fechar: true }], [0, 8, 9], 10],
    [[{ velocidade: 0.5 }, { velocidade: 1, fechar: true }], [0, 4, 5], 6],
    [[{ velocidade: 0.5 }, { velocidade: 0.8 }, { velocidade: 0.8, fechar: true }], [0, 5, 6], 7],
    [[{ saida: 3 }, { clipe: 1, inicio: 3.5 }, { saida: 3, fechar: true }], [0, 3.5, 5], 6],
  ];
  for (const [chamadas, clipes, cartela] of casos) {
    const projeto = await tresClipes();
    const respostas = [];
    for (const args of chamadas) respostas.push(await chamar(ajustarClipe, { projeto, clipe: 0, ...args }));
    assert.deepEqual(inicios(respostas.at(-1)!), [clipes, [cartela]]);
  }
});

// Film and sound share a grupo, so a change addressed to the sound on t1 must also reach the
// picture and what follows on the other tracks.
test('a film whose separated sound changes its length leaves neither a hole nor an overlap', async () => {
  const fala = clipeDe(0, 4, { grupo: 'g1' });
  // A case gives the calls, the place of the next shot and the warning. The ramp closes up without
  // being asked: the 4 s shot shrinks to 1 s and the next one starts there.
  const casos: [chamadas: [Ferramenta, object][], seguinte: number, aviso: RegExp][] = [
    [[[ajustarClipe, { velocidade: 2, fechar: true }]], 2, /^$/],
    [[[ajustarClipe, { velocidade: 0.5 }]], 4, /ficou POR BAIXO do próximo/],
    [
      [
        [ajustarClipe, { velocidade: 0.5 }],
        [ajustarClipe, { velocidade: 0.5, fechar: true }],
      ],
      8,
      /^$/,
    ],
    [[[rampaClipe, { modelo: 'hyperlapse' }]], 1, /^$/],
  ];
  for (const [chamadas, seguinte, aviso] of casos) {
    // The second shot has its sound on a third track, and the second track also holds a sound at 7
    // s that belongs to no group. These show that followers move on tracks other than the edited
    // one.
    const projeto = await arquivoCom([
      { clipes: [{ ...fala, mudo: true }, clipeDe(4, 2, { mudo: true, grupo: 'g2' }), clipeDe(6, 2)] },
      { tipo: 'audio', clipes: [fala, clipeDe(7, 1)] },
      { tipo: 'audio', clipes: [clipeDe(4, 2, { grupo: 'g2' })] },
    ]);
    let resposta: unknown;
    for (const [ferramenta, args] of chamadas)
      resposta = await chamar(ferramenta, { projeto, trilha: 't1', clipe: 0, ...args });
    const { aviso: dito = '', ...resumo } = resposta as Resumo & { aviso?: string };
    // The spacing after the changed shot must hold. With the next shot at 2, the third stands at
    // 4, the loose sound at 5 and the grouped sound at 2.
    assert.deepEqual(inicios(resumo), [[0, seguinte, seguinte + 2], [0, seguinte + 3], [seguinte]]);
    assert.match(dito, aviso);
  }
});

test('locked captions go along with their film, and the answer names a locked track whose sound stayed', async () => {
  // The caption starts at 5 s. Removing the 4 s shot puts it at 1, double speed at 3, and the
  // ramp, which leaves 1 s of the shot, at 2.
  const casos: [Ferramenta, args: object, cartela: number][] = [
    [removerClipe, {}, 1],
    [ajustarClipe, { velocidade: 2, fechar: true }, 3],
    [rampaClipe, { modelo: 'hyperlapse' }, 2],
  ];
  for (const [ferramenta, args, cartela] of casos) {
    const clipes = [clipeDe(0, 4, { grupo: 'g1' }), clipeDe(4, 4, { grupo: 'g2' })];
    const projeto = await arquivoCom([
      { clipes: clipes.map((clipe) => ({ ...clipe, mudo: true })) },
      { tipo: 'audio', nome: 'Voz', clipes, trancada: true },
      { textos: [{ texto: 'oi', inicio: 5, fim: 6 }], trancada: true },
    ]);
    const { aviso } = (await chamar<unknown>(ferramenta, { projeto, clipe: 0, ...args })) as {
      aviso?: string;
    };
    const { trilhas } = await salvo(projeto);
    // The locked voice stays at 4 although its picture has moved, while the caption goes along and
    // its track remains locked.
    assert.deepEqual(
      [trilhas[1]?.clipes[1]?.inicio, trilhas[2]?.textos[0]?.inicio, trilhas[2]?.trancada],
      [4, cartela, true],
    );
    assert.match(aviso ?? '', /a trilha "Voz" está trancada/);
  }
});

test('what a person has locked takes no edit, and all else goes on beside it', async () => {
  // The origem and pedido fields mark a title that a tool wrote. Asking for the same text and
  // times again would change that title, so the lock must stop this as well, even when no track is
  // named.
  const titulo = { texto: 'Promoção', inicio: 0, fim: 3, origem: 'titulo', pedido: 'Promoção|0|3' };
  const projeto = await arquivoCom([
    { nome: 'Pronto', trancada: true, clipes: [clipeDe(0, 4)] },
    { clipes: [clipeDe(4, 4)] },
    { nome: 'Títulos', trancada: true, textos: [titulo] },
    { tipo: 'audio', nome: 'Voz', trancada: true, clipes: [clipeDe(0, 4, { caminho: '/midia/voz.wav' })] },
  ]);
  const antes = (await salvo(projeto)).trilhas;
  const arquivos = [await video()];
  const novo = { texto: 'Só hoje', inicio: 4, fim: 6 };
  // The first five tools share one set of arguments. The other rows reach locked tracks by name,
  // by leaving the clip out, or by repeating the title.
  const casos: [Ferramenta, args: object, trilha: string][] = [
    ...[ajustarClipe, rampaClipe, chavesClipe, cortarClipe, removerClipe].map(
      (ferramenta): (typeof casos)[number] => [
        ferramenta,
        { clipe: 0, volume: 1, modelo: 'impacto', chaves: [], em: 2 },
        'Pronto',
      ],
    ),
    [ajustarClipe, { filtro: 'cinema' }, 'Pronto'],
    [cortarPausas, { aplicar: true }, 'Pronto'],
    [audioClipe, { trilha: 'Voz', clipe: 0, modelo: 'voz' }, 'Voz'],
    [removerClipe, { trilha: 'Títulos', clipe: 0 }, 'Títulos'],
    [adicionarTexto, { trilha: 'Títulos', ...novo }, 'Títulos'],
    [adicionarTexto, { texto: 'Promoção', inicio: 0, fim: 3, cor: '#FFCC00' }, 'Títulos'],
    [importar, { trilha: 'Pronto', arquivos }, 'Pronto'],
  ];
  for (const [ferramenta, args, trilha] of casos) {
    // Each tool is sent only the arguments it declares, so the refusal must come from the lock.
    const aceitos = Object.entries(args).filter(([nome]) => nome in ferramenta.propriedades);
    assert.match(
      await recusa(ferramenta, { projeto, ...Object.fromEntries(aceitos) }),
      new RegExp(`^a trilha "${trilha}" está trancada`),
    );
  }
  // After the whole run of refusals the saved tracks must be the same as before, so a tool may not
  // write first and refuse later.
  assert.deepEqual((await salvo(projeto)).trilhas, antes);

  const { trilhas } = await chamar(estadoProjeto, { projeto });
  assert.deepEqual(
    trilhas.map(({ trancada }) => trancada),
    [true, undefined, true, true],
  );
  await chamar(adicionarTexto, { projeto, ...novo });
  // With no track named, an import finds another place and says where. The film ends at 8 s, so
  // the new shot starts there.
  const { aviso } = await chamar(importar, { projeto, arquivos });
  assert.match(aviso ?? '', /"Pronto" está trancada: o que chegou entrou na trilha "Vídeo 2", em 8.00 s/);
  // Nor does it lose a title whose shot goes.
  await chamar(removerClipe, { projeto, trilha: 't1', clipe: 0, fechar: false });
  // Tracks 0, 2 and 3 are the locked ones, and they keep their places even though tracks were
  // added.
  const depois = (await salvo(projeto)).trilhas;
  for (const i of [0, 2, 3]) assert.deepEqual(depois[i], antes[i]);

  // On a track of its own, a shot still comes behind the film.
  const pronto = await arquivoCom([{ trancada: true, clipes: [clipeDe(0, 4)] }]);
  // The new shot begins at 4, where the locked film ends, not at 0 where it would lie over it.
  await chamar(importar, { projeto: pronto, arquivos });
  assert.deepEqual(
    (await salvo(pronto)).trilhas.map(({ clipes }) => clipes.map(({ inicio }) => inicio)),
    [[0], [4]],
  );
});

test('a film is muted through its separated sound, a photo ends as it is told, and a ramp comes first', async () => {
  const fala = clipeDe(0, 4, { grupo: 'g' });
  // Same group but another file: a microphone linked to the shot, not the shot's own sound. That
  // is why muting the film silences "Voz", while "Ana" is only named in the warning.
  const microfone = { ...fala, caminho: '/midia/ana.wav' };
  const foto = { caminho: '/midia/mar.jpg', inicio: 4, congelar: 4 };
  const projeto = await arquivoCom([
    { clipes: [{ ...fala, mudo: true }, foto, clipeDe(8, 4, { envelopeVelocidade: '0:1,4:2' })] },
    { tipo: 'audio', nome: 'Voz', clipes: [fala] },
    { tipo: 'audio', nome: 'Ana', clipes: [microfone] },
  ]);
  const mudos = async () => (await salvo(projeto)).trilhas.map(({ clipes }) => clipes[0]!.mudo);
  const { aviso = '' } = await chamar(ajustarClipe, { projeto, clipe: 0, mudo: true });
  assert.match(aviso, /separado, na trilha "Voz", e foi calado ali.*trilha "Ana" é vinculado/);
  assert.deepEqual(await mudos(), [true, true, false]);
  // Unmuting also acts on the separated sound. The film clip itself stays muted, or the same sound
  // would be heard twice.
  await chamar(ajustarClipe, { projeto, clipe: 0, mudo: false });
  assert.deepEqual(await mudos(), [true, false, false]);

  // A photo has no place in a file to stop at, so saida sets its length: 4 s becomes 2.5, and the
  // next clip moves from 8 to 6.5.
  const { trilhas } = await chamar(ajustarClipe, { projeto, clipe: 1, saida: 2.5, fechar: true });
  assert.deepEqual(
    trilhas[0]!.clipes.map(({ inicio }) => inicio),
    [0, 4, 6.5],
  );
  // The third clip carries a speed envelope, so a plain speed is refused and the answer names the
  // tool that removes the ramp.
  assert.match(
    await recusa(ajustarClipe, { projeto, clipe: 2, velocidade: 2 }),
    /rampa_clipe e desligar:true/,
  );
});

test('ajustar_clipe stores only the fields that came, and tests a cut against the rest of it', async () => {
  // The clip runs from second 1 to second 4 of its file.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4, { entrada: 1 })] }]);
  const [antes] = await clipesSalvos(projeto);
  // A single new edge is tested against the stored other one: 1.05 leaves only 0.05 s after
  // entrada 1, and entrada 4 leaves nothing before saida 4.
  assert.match(await recusa(ajustarClipe, { projeto, clipe: 0, saida: 1.05 }), /^saida=1.05 .* entrada=1 /);
  assert.match(await recusa(ajustarClipe, { projeto, clipe: 0, entrada: 4 }), /^saida=4 .* entrada=4 /);
  assert.match(
    await recusa(ajustarClipe, { projeto, clipe: 0, entrada: 5, saida: 6 }),
    /^entrada=5 passa do fim/,
  );
  assert.match(await recusa(ajustarClipe, { projeto, clipe: 0, saida: 9 }), /^saida=9 passa do fim/);
  assert.match(await recusa(ajustarClipe, { projeto, clipe: 0, congelar: 601 }), /\(0 a 600\)/);
  // Numbers and booleans may come as text and are stored in their own type. The empty filtro and
  // the fechar switch leave no trace in the clip.
  await chamar(ajustarClipe, {
    projeto,
    trilha: 't0',
    clipe: 0,
    girar: '90',
    mudo: 'true',
    filtro: '',
    fechar: true,
  });
  assert.deepEqual(await clipesSalvos(projeto), [{ ...antes, girar: 90, mudo: true }]);
  // Another program has exported this one again, and it lasts 2 s by now.
  const regravado = clipeDe(0, 1, { caminho: await video({ segundos: 2 }), _duracaoArquivo: 1 });
  const outro = await arquivoCom([{ clipes: [regravado] }]);
  // The stored length of 1 s is out of date. Accepting second 2 shows that the file itself is
  // measured again.
  await chamar(ajustarClipe, { projeto: outro, clipe: 0, saida: 2 });
  assert.equal((await clipesSalvos(outro))[0]?.saida, 2);
});

test('a song fades in its sound, and the answer tells when the film ends before that', async () => {
  // The song enters at second 2 of its file and starts 1 s into a 4 s film, so 3 s of it are
  // heard. It would have to stop at 2 + 3 = 5 for the fade to be heard, which is the saida the
  // warning advises.
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 4)] },
    { tipo: 'audio', clipes: [clipeDe(1, 9, { entrada: 2 })] },
  ]);
  const fade = { projeto, trilha: 't1', clipe: 0, fadeSaida: 1 };
  const { aviso } = await chamar(ajustarClipe, fade);
  assert.match(aviso ?? '', /o filme acaba em 4.00 s, .* passe também saida:5$/);
  assert.equal((await chamar(ajustarClipe, { ...fade, saida: 5 })).aviso, undefined);
  // On an audio track, fadeSaida is stored as the fade of the sound.
  assert.equal((await salvo(projeto)).trilhas[1]!.clipes[0]!.fadeAudioSaida, 1);
});

test('a clip that ajustar_clipe trims is still slowed and enlarged at the same moments of its file', async () => {
  const chaves = [
    { ...PADRAO, t: 1 },
    { ...PADRAO, t: 3, escala: 2 },
  ];
  // Keyframe times count from the start of the clip as played. In the first case, at speed 2, they
  // sit at seconds 2 and 6 of the file; with entrada 1 and speed 1 that gives 1 and 5. A reversed
  // clip starts at its saida, so a new entrada moves nothing, while saida 8 to 7 takes 1 s off
  // each. In the envelope the speed at second 3, between 1 at 0 and 0.5 at 4, is 0.625 and becomes
  // the first point. A frozen picture keeps its times.
  const casos: [clipe: object, args: object, envelope: string, chaves: number[]][] = [
    [{ chaves, velocidade: 2 }, { entrada: 1, velocidade: 1 }, '', [1, 5]],
    [{ chaves, entrada: 2, reverso: true }, { entrada: 3 }, '', [1, 3]],
    [{ chaves, reverso: true }, { saida: 7 }, '', [0, 2]],
    [
      { envelopeVelocidade: '0:1,4:0.5,5:1' },
      { entrada: 3 },
      '0.00:0.625,1.00:0.500,2.00:1.000,5.00:1.000',
      [],
    ],
    [{ chaves, congelar: 4 }, { entrada: 1 }, '', [1, 3]],
  ];
  for (const [clipe, args, envelope, tempos] of casos) {
    const projeto = await arquivoCom([{ clipes: [clipeDe(0, 8, clipe)] }]);
    await chamar(ajustarClipe, { projeto, clipe: 0, ...args });
    const [aparado] = await clipesSalvos(projeto);
    assert.deepEqual(
      [aparado?.envelopeVelocidade, aparado?.chaves?.map(({ t }) => t) ?? []],
      [envelope, tempos],
    );
  }
});

test('a ready move goes on over a cut, until another one or the same is chosen for a piece', async () => {
  // The move spans the original 8 s. Cut at 2 and 4 s, the later pieces begin a quarter and half
  // of the way through it.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 8, { movimento: 'aproximar' })] }]);
  await chamar(cortarClipe, { projeto, clipe: 0, em: 2 });
  await chamar(cortarClipe, { projeto, clipe: 1, em: 4 });
  const comecos = async (): Promise<number[]> =>
    (await clipesSalvos(projeto)).map((clipe) => andado(clipe, 0));
  assert.deepEqual(await comecos(), [0, 0.25, 0.5]);
  // Choosing the same move again is not an empty change: it starts the move afresh for this piece
  // only, and the third one goes on from 0.5.
  await chamar(ajustarClipe, { projeto, clipe: 1, movimento: 'aproximar' });
  assert.deepEqual(await comecos(), [0, 0, 0.5]);
});

test('ajustar_clipe mirrors a picture with its keyframes, and says where they overrule a ready move', async () => {
  // A single keyframe holds the picture in one place and brings no warning. Mirroring has to turn
  // its x from 0.3 to -0.3, or the picture would shift to the wrong side.
  const chaves = [{ ...PADRAO, t: 0, x: 0.3 }];
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4, { chaves })] }]);
  const ajustar = { projeto, clipe: 0, espelhar: true, movimento: 'aproximar' };
  assert.equal((await chamar(ajustarClipe, ajustar)).aviso, undefined);
  assert.deepEqual((await clipesSalvos(projeto))[0]!.chaves, [{ ...PADRAO, t: 0, x: -0.3 }]);
  // Now two keyframes change the size over time, so they overrule the ready move, and both tools
  // must say so in the same words.
  const mexem = await chamar(chavesClipe, { projeto, clipe: 0, chaves: [{ t: 0 }, { t: 2, escala: 2 }] });
  assert.match(mexem.aviso ?? '', /elas mandam no lugar do movimento pronto \(aproximar\)$/);
  assert.equal((await chamar(ajustarClipe, ajustar)).aviso, mexem.aviso);
});

test('cortar_clipe splits at the moment of the file, and the pieces go on moving as the clip did', async () => {
  const chaves = [
    { ...PADRAO, t: 0 },
    { ...PADRAO, t: 4, escala: 2 },
  ];
  // At double speed, seconds 1 to 9 of the file take 4 s, so the clip lies from 10 to 14 s of the
  // film.
  const clipe = clipeDe(10, 9, { id: 'c1', entrada: 1, velocidade: 2, chaves });
  const projeto = await arquivoCom([{ clipes: [clipe] }]);
  // The first two are inside the clip but only 0.02 s from an edge, and they are refused just like
  // 3, which is far outside.
  for (const em of [10.02, 13.98, 3])
    assert.equal(
      await recusa(cortarClipe, { projeto, clipe: 0, em }),
      `o corte em ${em}s cai fora do clipe, que vai de 10.00s a 14.00s`,
    );
  // Two seconds into the clip is four seconds of file at this speed, so the cut falls at 1 + 4 =
  // 5.
  await chamar(cortarClipe, { projeto, clipe: 0, em: 12 });
  const pedacos = await clipesSalvos(projeto);
  // Both pieces keep both keyframes, and the second has them moved back by 2 s, to -2 and 2. The
  // negative one is needed: without it the zoom would not be half done when the piece begins.
  assert.deepEqual(
    pedacos.map(({ inicio, entrada, saida, chaves }) => [
      inicio,
      entrada,
      saida,
      chaves?.map(({ t, escala }) => [t, escala]),
    ]),
    [
      [
        10,
        1,
        5,
        [
          [0, 1],
          [4, 2],
        ],
      ],
      [
        12,
        5,
        9,
        [
          [-2, 1],
          [2, 2],
        ],
      ],
    ],
  );
  // The first piece keeps its id, so whatever refers to it still finds it, and the second gets a
  // new one.
  assert.match(pedacos.map(({ id }) => id).join(), /^c1,c[0-9a-z]{8}$/);
  // At 10.03 the cut is accepted, but the left piece is too short to stand and grows to 0.1 s. The
  // starts still show the cut where it was asked for.
  const rente = await chamar(cortarClipe, { projeto, clipe: 0, em: 10.03 });
  assert.deepEqual(inicios(rente), [[10, 10.03, 12]]);
  assert.match(String(rente.aviso), /^um pedaço ficou com 0.03s e foi esticado para 0.1s/);
});

test('after a split each piece takes along only the captions that start on it', async () => {
  const textos = [1, 3].map((inicio) => ({
    texto: 'fala',
    inicio,
    fim: inicio + 1,
    origem: 'legenda',
    clipe: 'a',
  }));
  // Both captions named the clip 'a' before the split at 2. Removing the first piece takes the
  // caption at 1 and pulls the other from 3 to 1; removing the second takes the one at 3 and
  // leaves the first. Both ways end with one caption at 1.
  for (const clipe of [0, 1]) {
    const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4, { id: 'a' })] }, { textos }]);
    assert.equal((await chamar(cortarClipe, { projeto, clipe: 0, em: 2 })).aviso, undefined);
    assert.deepEqual(inicios(await chamar(removerClipe, { projeto, clipe })), [[0], [1]]);
  }
});

test('a transition in a talk lies in the pause, also into the clip that moves up, and a cut gives it back', async () => {
  // The filter silences seconds 1 to 2 and 3 to 4, so the tone stands for speech at 0 to 1, 2 to 3
  // and 4 to 5.
  const tons = "sine=r=48000:d=5,volume=0:enable='between(t,1,2)+between(t,3,4)'";
  const caminho = await midia('fala.wav', ['-f', 'lavfi', '-i', tons]);
  const pedaco = (inicio: number, entrada: number, saida: number) => ({ caminho, inicio, entrada, saida });
  // The pieces keep 0.1 s of pause around each stretch of tone, which leaves spare silence in the
  // file for a transition to use.
  const clipes = [pedaco(0, 0, 1.1), pedaco(1.1, 1.9, 3.1), pedaco(2.3, 3.9, 5)];
  const projeto = await arquivoCom([{ clipes }]);
  // The steps build on one project. The 0.4 s fade takes 0.2 s of pause from each side: the first
  // piece ends at 1.3 instead of 1.1, and the second starts at 0.9 from second 1.7, so the tone
  // stays in place. A saida given later means the edge without the transition, so 1.05 is stored
  // as 1.15 under a 0.2 s fade. When the middle piece goes, the third takes over its role at 3.8,
  // and the cut restores 1.1 and 3.9.
  const passos: [Ferramenta, object, number[][]][] = [
    [
      ajustarClipe,
      { clipe: 0, transicao: 'fade' },
      [
        [0, 0, 1.3],
        [0.9, 1.7, 3.1],
        [2.3, 3.9, 5],
      ],
    ],
    [
      ajustarClipe,
      { clipe: 0, transicaoDuracao: 0.2 },
      [
        [0, 0, 1.2],
        [1, 1.8, 3.1],
        [2.3, 3.9, 5],
      ],
    ],
    [
      ajustarClipe,
      { clipe: 0, saida: 1.05, fechar: true },
      [
        [0, 0, 1.15],
        [0.95, 1.8, 3.1],
        [2.25, 3.9, 5],
      ],
    ],
    [
      ajustarClipe,
      { clipe: 0, saida: 1.1, fechar: true },
      [
        [0, 0, 1.2],
        [1, 1.8, 3.1],
        [2.3, 3.9, 5],
      ],
    ],
    [
      removerClipe,
      { clipe: 1 },
      [
        [0, 0, 1.2],
        [1, 3.8, 5],
      ],
    ],
    [
      ajustarClipe,
      { clipe: 0, transicao: 'corte' },
      [
        [0, 0, 1.1],
        [1.1, 3.9, 5],
      ],
    ],
  ];
  for (const [ferramenta, args, esperados] of passos) {
    await chamar(ferramenta, { projeto, ...args });
    const [trilha] = (await salvo(projeto)).trilhas;
    assert.deepEqual(
      trilha!.clipes.map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
      esperados,
    );
  }
});

test('between two takes whose pauses were cut, a transition moves no word, and a cut gives the edges back', async () => {
  // Only the second from 1 to 2 sounds, with silence on both sides of it.
  const tom = "sine=r=48000:d=3,volume=0:enable='lt(t,1)+gt(t,2)'";
  const clipes = await Promise.all(
    ['tomada-1.wav', 'tomada-2.wav'].map(async (nome, i) => ({
      caminho: await midia(nome, ['-f', 'lavfi', '-i', tom]),
      inicio: 1.2 * i,
      entrada: 0.9,
      saida: 2.1,
    })),
  );
  const projeto = await arquivoCom([{ clipes }]);
  // Each row lists inicio, entrada and saida of both takes. With the fade the second starts at 1
  // instead of 1.2 but enters its file at 0.7 instead of 0.9, so its tone is still heard at 1.3 s.
  const casos = [
    { transicao: 'fade', cortes: [0, 0.9, 2.3, 1, 0.7, 2.1] },
    { transicao: 'corte', cortes: [0, 0.9, 2.1, 1.2, 0.9, 2.1] },
  ];
  for (const { transicao, cortes } of casos) {
    await chamar(ajustarClipe, { projeto, clipe: 0, transicao });
    const salvos = await clipesSalvos(projeto);
    assert.deepEqual(
      salvos.flatMap(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
      cortes,
      transicao,
    );
  }
});

test('photos keep their lengths and sentences through dissolves, six other orders and cuts', async () => {
  // The lengths add up to the starts below, 5, 9 and 15, and each photo has a sentence that begins
  // with it.
  const duram = [5, 4, 6, 3];
  const comecam = [0, 5, 9, 15];
  const projeto = await arquivoCom([
    { clipes: duram.map((congelar, i) => ({ caminho: `/foto${i}.jpg`, inicio: comecam[i]!, congelar })) },
    {
      tipo: 'audio',
      clipes: duram.map((dura, i) => clipeDe(comecam[i]!, dura, { caminho: `/voz${i}.m4a` })),
    },
  ]);
  /** Each photo: which one, where it begins, and its length; then where the sentences begin, in their order. */
  const filme = async () => {
    // The index picks the digit out of the path: the sixth character of "/foto0.jpg" and the fifth
    // of "/voz0.m4a". That number follows a photo through the reorderings.
    const [fotos, vozes] = (await salvo(projeto)).trilhas.map(({ clipes }) => clipes);
    return [
      fotos!.map(({ caminho, inicio, congelar }) => `${caminho[5]}: ${inicio} + ${congelar}`).join(', '),
      vozes!.map(({ caminho, inicio }) => `${caminho[4]}: ${inicio}`).join(', '),
    ];
  };
  // Runs one change over the photos by position, first to last, one call after the other. The last
  // photo has no follower.
  const passar = async (campos: object) => {
    for (const clipe of duram.keys()) await chamar(ajustarClipe, { projeto, clipe, ...campos });
  };
  // Each photo with a follower lasts 0.4 s longer, underneath the next one, so the starts and the
  // sentences do not move. Photos have no file to take the extra time from; their length itself
  // grows.
  await passar({ transicao: 'dissolver' });
  const comDissolvencias = ['0: 0 + 5.4, 1: 5 + 4.4, 2: 9 + 6.4, 3: 15 + 3', '0: 0, 1: 5, 2: 9, 3: 15'];
  assert.deepEqual(await filme(), comDissolvencias);
  // The length is that of the photo without its transition.
  await chamar(ajustarClipe, { projeto, clipe: 1, congelar: 4, transicao: 'dissolver', fechar: true });
  assert.deepEqual(await filme(), comDissolvencias);
  await passar({ transicaoDuracao: 1 });
  assert.deepEqual(await filme(), ['0: 0 + 6, 1: 5 + 5, 2: 9 + 7, 3: 15 + 3', '0: 0, 1: 5, 2: 9, 3: 15']);
  await passar({ transicaoDuracao: 0.4 });

  // The clip numbers count in the order of that moment, so the second 3 is another photo than the
  // first. An inicio of 99 with fechar means the end of the film. The order goes from 0123 through
  // 3012, 2301, 2013, 0132 and 3012 to 3120.
  for (const [clipe, inicio] of [
    [3, 0],
    [3, 0],
    [1, 99],
    [0, 99],
    [2, 0],
    [1, 99],
  ])
    await chamar(ajustarClipe, { projeto, clipe, inicio, fechar: true });
  // The photo that is last now has given up its extra 0.4 s, and the former last one has gained
  // it.
  assert.deepEqual(await filme(), [
    '3: 0 + 3.4, 1: 3 + 4.4, 2: 7 + 6.4, 0: 13 + 5',
    '3: 0, 1: 3, 2: 7, 0: 13',
  ]);
  await passar({ transicao: 'corte' });
  assert.deepEqual(await filme(), ['3: 0 + 3, 1: 3 + 4, 2: 7 + 6, 0: 13 + 5', '3: 0, 1: 3, 2: 7, 0: 13']);

  // Also where no photo follows any more.
  await chamar(ajustarClipe, { projeto, clipe: 2, transicao: 'dissolver' });
  await chamar(removerClipe, { projeto, clipe: 3, fechar: false });
  await chamar(ajustarClipe, { projeto, clipe: 2, transicao: 'corte' });
  assert.equal((await filme())[0], '3: 0 + 3, 1: 3 + 4, 2: 7 + 6');
});

test('remover_clipe takes its captions along, and closes the gap under the transition before it', async () => {
  const fade = { transicao: 'fade', transicaoDuracao: 0.5 };
  // With fades of 0.5 s the clips lie at 0 to 5, 4.5 to 9.5 and 9 to 14, each overlapping the
  // next.
  const clipes = [clipeDe(0, 5, fade), clipeDe(4.5, 5, { ...fade, id: 'b' }), clipeDe(9, 5)];
  const textos = [
    { texto: 'fala', inicio: 5, fim: 6, origem: 'legenda', clipe: 'b' },
    { texto: 'título', inicio: 10, fim: 11 },
  ];
  const junto = /^1 cartela\(s\) de legenda do clipe removido saíram junto$/;
  // Without the middle clip the last one moves to 4.5, not 5, because the first still fades into
  // what follows. The title moves by the same 4.5 s, from 10 to 5.5, which makes two things moved.
  // Removing the first clip moves four: two clips, the caption and the title. Removing the last
  // moves nothing, but the title lay only over that clip and leaves with it.
  const casos: [args: object, inicios: number[][], moveu: number | undefined, aviso: RegExp][] = [
    [{ clipe: 1 }, [[0, 4.5], [5.5]], 2, junto],
    [{ clipe: 1, fechar: false }, [[0, 9], [10]], undefined, junto],
    [
      { clipe: 0 },
      [
        [0, 4.5],
        [0.5, 5.5],
      ],
      4,
      /^$/,
    ],
    [
      { clipe: 2 },
      [[0, 4.5], [5]],
      undefined,
      /^1 título\(s\) que só ficavam por cima do clipe removido saíram junto$/,
    ],
  ];
  for (const [args, esperados, moveu, aviso] of casos) {
    const resposta = await chamar(removerClipe, {
      projeto: await arquivoCom([{ clipes }, { textos }]),
      ...args,
    });
    assert.deepEqual([inicios(resposta), resposta.moveu], [esperados, moveu]);
    assert.match(resposta.aviso ?? '', aviso);
  }
});

test('a title behind the removed clip moves up whole, into the place of the one that leaves with it', async () => {
  // The removed clip lies at 4 to 8. The first title is wholly inside it and goes; the second
  // starts after it.
  const textos = [
    { texto: 'do que saiu', inicio: 5, fim: 7 },
    { texto: 'seguinte', inicio: 8.5, fim: 12 },
  ];
  const clipes = [clipeDe(0, 4), clipeDe(4, 4), clipeDe(8, 4)];
  // Other pictures over the removed clip, which stay where they are.
  const porCima = { clipes: [clipeDe(4, 4)] };
  // Run with and without a second picture track over the same seconds, as that layer must not
  // change what happens to the titles.
  for (const trilhas of [[{ clipes }], [{ clipes }, porCima]]) {
    const projeto = await arquivoCom([...trilhas, { textos }]);
    await chamar(removerClipe, { projeto, clipe: 1 });
    const titulos = (await salvo(projeto)).trilhas.at(-1)!.textos;
    // The title keeps its 3.5 s and moves by the 4 s that went: 8.5 to 12 becomes 4.5 to 8.
    assert.deepEqual(
      titulos.map(({ texto, inicio, fim }) => [texto, inicio, fim]),
      [['seguinte', 4.5, 8]],
    );
  }
});

test('a sentence that goes first takes along what lies over it, and passes into what follows it now', async () => {
  const fade = { transicao: 'fade', transicaoDuracao: 0.5 };
  // Clip b lies at 4 to 8 and fades into the third. The picture above it starts 1 s into it, and
  // the song runs under the whole film.
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 4), clipeDe(4, 4, { ...fade, id: 'b' }), clipeDe(7.5, 4)] },
    { clipes: [clipeDe(5, 2, { caminho: '/midia/mar.mp4' })] },
    { tipo: 'audio', clipes: [clipeDe(0, 11.5, { caminho: '/midia/canção.mp3' })] },
    { textos: [{ texto: 'fala', inicio: 4, fim: 6, origem: 'legenda', clipe: 'b' }] },
  ]);
  const { aviso, ...resumo } = await chamar(ajustarClipe, { projeto, clipe: 1, inicio: 0, fechar: true });
  // Clip b now fades into the former first clip at 3.5, which ends at 7.5, exactly where the third
  // already stands. The picture keeps its 1 s distance from b, the caption starts with it, and the
  // song does not move.
  assert.deepEqual([inicios(resumo), aviso], [[[0, 3.5, 7.5], [1], [0], [0]], undefined]);
});

test('pictures on a locked track are told of when the film under them moves, and only then', async () => {
  const trilhas = [
    { clipes: [clipeDe(0, 4), clipeDe(4, 4, { caminho: '/b.mp4' }), clipeDe(8, 4, { caminho: '/c.mp4' })] },
    { nome: 'B-roll', trancada: true, clipes: [clipeDe(5, 2)] },
  ];
  // The locked picture lies at 5 to 7, over the second clip. Changing the first clip slides the
  // film beneath it, while changing the third touches only what comes after.
  const casos: [Ferramenta, args: object, aviso: RegExp][] = [
    [removerClipe, { clipe: 0 }, /^a trilha "B-roll" está trancada: o que ela põe por cima/],
    [removerClipe, { clipe: 2 }, /^$/],
    [ajustarClipe, { clipe: 0, velocidade: 2, fechar: true }, /^a trilha "B-roll" está trancada/],
    [ajustarClipe, { clipe: 2, velocidade: 2, fechar: true }, /^$/],
  ];
  for (const [ferramenta, args, aviso] of casos) {
    const resposta = await chamar<unknown>(ferramenta, { projeto: await arquivoCom(trilhas), ...args });
    assert.match((resposta as { aviso?: string }).aviso ?? '', aviso);
  }
});

test('only what nobody sees is black, and what is hidden is named with its way out', async () => {
  const filme = { clipes: [clipeDe(0, 10)] };
  const imagens = { clipes: [clipeDe(2, 2), clipeDe(4, 2)] };
  // Moving a picture to 6 leaves a gap on its own track, but the film below fills it, so nothing
  // is said. At 2.5 the second picture collides with the first, which ends at 4, and is hidden
  // until then. At 12 the film has been over since 10, and those 2 s really are black.
  const casos: [args: object, aviso: RegExp][] = [
    [{ trilha: 't1', clipe: 0, inicio: 6 }, /^$/],
    [{ trilha: 't1', clipe: 0, inicio: 6, fechar: true }, /^$/],
    [
      { trilha: 't1', clipe: 1, inicio: 2.5 },
      /^uma trilha .* \(clipe 1\) não aparece de 2.50 a 4.00 s, atrás de/,
    ],
    [{ trilha: 't1', clipe: 1, inicio: 12 }, /^o clipe agora começa em 12.00 s e ficou um BURACO de 2.00 s/],
  ];
  for (const [args, aviso] of casos)
    assert.match(
      (await chamar(ajustarClipe, { projeto: await arquivoCom([filme, imagens]), ...args })).aviso ?? '',
      aviso,
    );
});

test('nova_trilha goes after the last of its type, and never makes a name twice', async () => {
  const projeto = await arquivoCom([{ nome: 'Base' }, { tipo: 'audio', nome: 'Música' }]);
  // Without a name the track is called "Vídeo 2", as the repeated request below shows.
  const camada = await chamar(novaTrilha, { projeto, tipo: 'video' });
  assert.equal(camada.jaExistia, undefined);
  await chamar(novaTrilha, { projeto, tipo: 'texto', nome: ' Gancho ' });
  // Asking for an existing name returns that track and says so, which makes a repeated call
  // harmless. The same name with another type is refused, since the track could not serve.
  const repetida = await chamar(novaTrilha, { projeto, tipo: 'video', nome: 'Vídeo 2' });
  assert.deepEqual([repetida.trilha, repetida.jaExistia], [camada.trilha, true]);
  assert.match(
    await recusa(novaTrilha, { projeto, tipo: 'audio', nome: 'Base' }),
    /é de video, não de audio/,
  );
  assert.match(
    await recusa(novaTrilha, { projeto, tipo: 'foto' }),
    /^tipo "foto" não existe — opções: video, /,
  );
  // The new picture track stands before the music, the first text track goes to the end, and the
  // spaces around its name are gone.
  assert.deepEqual(
    (await salvo(projeto)).trilhas.map(({ nome }) => nome),
    ['Base', 'Vídeo 2', 'Música', 'Gancho'],
  );
});
