import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { PADRAO } from '../../comum/chaves.ts';
import { COR_PADRAO } from '../../comum/cor.ts';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import {
  arquivoCom,
  chamar,
  clipeDe,
  clipesSalvos,
  inicios,
  pastaNova,
  recusa,
} from '../../testes/agente.ts';
import { midia } from '../../testes/midia.ts';
import { MEDIDOR_DE_ROSTO, macCom, porRostos } from '../../testes/nativos.ts';
import type { Resumo } from '../projeto.ts';
import { ajustarClipe } from './clipes.ts';
import { chavesClipe, corClipe, rampaClipe, seguirRosto } from './imagem.ts';
import { estadoProjeto } from './projeto.ts';

/**
 * A fresh project with one clip of 5 seconds, together with the arguments that point at that clip,
 * ready to be spread into a call.
 */
const umClipe = async () => ({ projeto: await arquivoCom([{ clipes: [clipeDe(0, 5)] }]), clipe: 0 });

test('a ramp always moves what follows, and leaves either a ramp or a constant speed', async () => {
  // The second clip starts at 6, where the first ends, and the text starts at 7. After each step
  // the text must still come one second after that clip's start.
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 6), clipeDe(6, 4)] },
    { textos: [{ texto: 'oi', inicio: 7, fim: 9 }] },
  ]);
  // The model stretched over 6 seconds of source. With speed changing evenly between points, each
  // half lasts 3 * ln(3 / 0.5) / 2.5 = 2.15 s, which gives the 4.3 s expected below.
  const onda = '0.00:0.500,3.00:3.000,6.00:0.500';
  // Each row holds the arguments, the `rampa` of the answer, the new start of the second clip, and
  // the saved speed, envelope and envelope switch. The other lengths follow from the 6 seconds: 6
  // / 4 = 1.5 and 6 / 0.5 = 12. The last row also shows that a model's name is ignored beside an
  // envelope.
  const passos: [args: object, rampa: unknown, seguinte: number, campos: unknown[]][] = [
    [{ modelo: 'onda' }, { modelo: 'onda', envelope: onda, duracaoFinal: 4.3 }, 4.3, [1, onda, true]],
    [
      { modelo: 'hyperlapse' },
      { modelo: 'hyperlapse', velocidade: 4, duracaoFinal: 1.5 },
      1.5,
      [4, '', false],
    ],
    [{ desligar: true }, 'desligada', 6, [1, '', false]],
    [
      { modelo: 'nenhum', envelope: '0:0.5, 6:0.5' },
      { modelo: 'próprio', envelope: '0:0.5, 6:0.5', duracaoFinal: 12 },
      12,
      [1, '0:0.5, 6:0.5', true],
    ],
  ];
  // The rows run on the same file, so each one has to undo what the one before it left: a constant
  // speed clears the envelope, and an envelope puts the speed back to 1.
  for (const [args, rampa, seguinte, campos] of passos) {
    const resposta = await chamar(rampaClipe, { projeto, clipe: 0, ...args });
    assert.deepEqual([resposta.rampa, inicios(resposta)], [rampa, [[0, seguinte], [seguinte + 1]]]);
    const { velocidade, envelopeVelocidade, mostrarEnvVel } = (await clipesSalvos(projeto))[0]!;
    assert.deepEqual([velocidade, envelopeVelocidade, mostrarEnvVel], campos);
  }
});

test('a colour goes to the whole track, or to one piece of a take, which then is told of', async () => {
  // Three pieces of one file, with entry points 0, 2 and 4, standing at seconds 0, 1 and 2.
  // Sharing a source is what makes them one take.
  const pedacos = [0, 2, 4].map((entrada, i) => clipeDe(i, entrada + 1, { entrada, _duracaoArquivo: 9 }));
  const projeto = await arquivoCom([{ clipes: pedacos }]);
  const cores = ({ trilhas }: Resumo) => trilhas[0]!.clipes.map(({ aplicado }) => aplicado?.join(', '));
  // No `clipe`, so all three pieces change and there is no other piece left to warn of.
  const todos = await chamar(corClipe, { projeto, temperatura: 0.3 });
  assert.deepEqual([cores(todos), todos.aviso], [Array(3).fill('temperatura 0.3'), undefined]);
  // The temperature from the call before must survive, because only the fields that were sent
  // change. The warning counts the two pieces that did not get the vignette.
  const um = await chamar(corClipe, { projeto, clipe: 1, vinheta: 0.5 });
  assert.equal(cores(um)[1], 'temperatura 0.3, vinheta 0.5');
  assert.match(um.aviso ?? '', /^2 outro\(s\) pedaço\(s\)/);
  const filtrados = await chamar(ajustarClipe, { projeto, filtro: 'quente' });
  assert.ok(cores(filtrados).every((aplicado) => aplicado?.startsWith('filtro quente')));
  // A filter may go to the whole track, but a volume beside it makes the clip's index necessary
  // again.
  assert.match(await recusa(ajustarClipe, { projeto, filtro: 'frio', volume: 0 }), /^faltou `clipe`/);

  // A ready look and a LUT take each other's place.
  const lut = 'lut:Cinema/Prata.cube';
  // Reads the filter and the LUT of each clip as a pair, since the point is that setting one
  // clears the other.
  const looks = async () => (await clipesSalvos(projeto)).map(({ filtro, cor }) => [filtro, cor?.lut]);
  await chamar(corClipe, { projeto, lut });
  assert.deepEqual(await looks(), Array(3).fill(['nenhum', lut]));
  // Only the clip in the middle changes: its LUT is emptied, and its neighbours keep theirs.
  await chamar(ajustarClipe, { projeto, clipe: 1, filtro: 'pb' });
  assert.deepEqual(await looks(), [
    ['nenhum', lut],
    ['pb', ''],
    ['nenhum', lut],
  ]);
  // Gives the LUT back to the middle clip, so that all three have one when the filter goes to the
  // whole track.
  await chamar(corClipe, { projeto, clipe: 1, lut });
  await chamar(ajustarClipe, { projeto, filtro: 'pb' });
  assert.deepEqual(await looks(), Array(3).fill(['pb', '']));
});

test('a refusal names the bad part of a ramp, a colour or a key', async () => {
  const alvo = await umClipe();
  // The expressions are anchored at the start, so a message must open with the bad part. Some rows
  // look alike but differ: "0:1,,2:0.3" has an empty part, so the whole envelope is quoted, and
  // "0:1,2:1" has valid speeds that never vary. In the last row 5.06 is beyond the 5 seconds plus
  // 0.05 of tolerance, and it is called key 0 by its place in the list as sent, not by time.
  const casos = [
    [rampaClipe, {}, /^informe modelo \(impacto, freada, .*\), ou envelope "t:v,…", ou desligar:true\.$/],
    [rampaClipe, { modelo: 'x' }, /^modelo de rampa "x" não existe/],
    [rampaClipe, { envelope: '0:1, 2:0.05', desligar: true }, /^envelope inválido em "2:0.05" — /],
    [rampaClipe, { envelope: '0:1,,2:0.3' }, /^envelope inválido em "0:1,,2:0.3" — /],
    [rampaClipe, { envelope: '0:1,2:1' }, /^envelope sem variação/],
    [corClipe, { curvaR: "0/0 1/1':x" }, /^curvaR "0\/0 1\/1':x" não é curva/],
    [corClipe, { lut: 'sumida' }, /^LUT "sumida" não está instalada/],
    [chavesClipe, { chaves: { t: 0 } }, /^chaves precisa ser uma lista/],
    [chavesClipe, { chaves: [{ t: 0 }, { escala: 2 }] }, /^a chave 1 não tem t /],
    [chavesClipe, { chaves: [{ t: 0, escala: 9 }] }, /^chave 0: escala=9 está fora da faixa \(0.1 a 8\)/],
    [chavesClipe, { chaves: [{ t: 0, zoom: 2 }] }, /^chave 0: não conheço zoom — uma chave tem t, escala, /],
    [chavesClipe, { chaves: [{ t: 0, curva: 'mola' }] }, /^chave 0: curva "mola" não existe/],
    [
      chavesClipe,
      { chaves: [{ t: 5.06 }, { t: 0 }] },
      /^chave 0: t=5.06 fica fora do clipe — o clipe dura 5.00 s/,
    ],
  ] as const;
  // The cases share one project. That works because each call is refused, so the next one finds
  // the clip unchanged.
  for (const [ferramenta, args, frase] of casos)
    assert.match(await recusa(ferramenta, { ...alvo, ...args }), frase);
});

test('what is done to a picture is refused on a sound, which has none', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4)] }, { tipo: 'audio', clipes: [clipeDe(0, 4)] }]);
  // Track 1 is the sound one; track 0 has a picture and is there so that the index matters.
  const noSom = { projeto, trilha: 1, clipe: 0 };
  const SEM_IMAGEM = /^a trilha ".*" é de áudio, e um som não tem imagem/;
  // Sent without a clip, so the refusal must also work when the filter is meant for a whole track.
  assert.match(await recusa(ajustarClipe, { projeto, trilha: 1, filtro: 'pb' }), SEM_IMAGEM);
  assert.match(await recusa(ajustarClipe, { ...noSom, espelhar: true }), SEM_IMAGEM);
  assert.match(await recusa(corClipe, { ...noSom, exposicao: 1 }), SEM_IMAGEM);
  assert.match(await recusa(chavesClipe, { ...noSom, chaves: [{ t: 0, escala: 2 }] }), SEM_IMAGEM);
  // Some agents send every field.
  await chamar(ajustarClipe, {
    ...noSom,
    volume: 0.5,
    espelhar: false,
    movimento: 'nenhum',
    filtro: 'nenhum',
  });
});

test('cor_clipe changes only what came, and the vignette lives on the clip', async () => {
  // The clip begins with a LUT that is only a name. Neither call below asks for it, so whether it
  // is installed plays no part.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 5, { cor: { ...COR_PADRAO, lut: 'antiga' } })] }]);
  // The exposure comes as text on purpose and must be saved as the number 1.
  await chamar(corClipe, {
    projeto,
    clipe: 0,
    exposicao: '1',
    vinheta: 0.4,
    log: 'slog3',
    curvaM: '0/0 .5/.6 1/1',
  });
  // An empty text removes the LUT and the master curve, whereas the fields that are absent here
  // must keep what the first call gave them.
  await chamar(corClipe, { projeto, clipe: 0, lut: '', curvaM: '', gama: 2 });
  const { cor, vinheta, log } = (await clipesSalvos(projeto))[0]!;
  // The vignette is read twice: 0.4 on the clip itself and undefined inside `cor`. The contrast of
  // 1 was never sent and shows that the default stayed.
  assert.deepEqual(
    [vinheta, log, cor?.vinheta, cor?.lut, cor?.curvaM, cor?.exposicao, cor?.gama, cor?.contraste],
    [0.4, 'slog3', undefined, '', '', 1, 2, 1],
  );
  // Chosen, and no longer up to the file's colour tags.
  await chamar(corClipe, { projeto, clipe: 0, log: 'nenhum' });
  assert.equal((await clipesSalvos(projeto))[0]!.log, 'bruto');
});

test('chaves_clipe stores whole keys in time order, and an empty list clears them', async () => {
  const alvo = await umClipe();
  // The later key comes first, its `x` is text, and 5.04 lies past the end of a 5 second clip but
  // within the tolerance of 0.05.
  await chamar(chavesClipe, {
    ...alvo,
    chaves: [
      { t: 5.04, x: '0.2', curva: 'ambos' },
      { t: 0, curva: 'sair' },
    ],
  });
  // The fields that were not sent are filled in, so each saved key is whole. The curve 'ambos'
  // does not appear in the second one because it is the default.
  assert.deepEqual((await clipesSalvos(alvo.projeto))[0]!.chaves, [
    { ...PADRAO, t: 0, curva: 'sair' },
    { ...PADRAO, t: 5.04, x: 0.2 },
  ]);
  // A scale below 1 is accepted and saved, but answered with a warning.
  const pequeno = await chamar(chavesClipe, { ...alvo, chaves: [{ t: 0 }, { t: 1, escala: 0.5 }] });
  assert.match(pequeno.aviso!, /^uma chave não encolhe o clipe/);
  assert.equal((await chamar(chavesClipe, { ...alvo, chaves: [] })).aviso, undefined);
  // An empty list is stored as null and not as an empty array.
  assert.equal((await clipesSalvos(alvo.projeto))[0]!.chaves, null);
});

test('a zoom stays on what was framed, and takes a list that was copied out of the file', async () => {
  // A single key holds the framing that was chosen before. Its position was set for a vertical
  // frame with a cropping fit, which `_quadroDasChaves` records.
  const chaves = [{ ...PADRAO, t: 1, escala: 1.25, x: -0.5, y: 0.1, _momento: 1 }];
  const _quadroDasChaves = { proporcao: 9 / 16, encaixe: 'cortar' };
  // A real wide picture is needed, since how far a key may move depends on the size of the source
  // against the frame.
  const caminho = await midia('larga.mp4', ['-f', 'lavfi', '-i', 'color=gray:s=320x180:r=10:d=4']);
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 4, { caminho, chaves, _quadroDasChaves })] }], {
    encaixe: 'cortar',
  });
  const { trilhas } = await chamar<Resumo>(estadoProjeto, { projeto });
  assert.deepEqual(trilhas[0]!.clipes[0]!.aplicado, ['enquadrado com escala 1.25 x -0.5 y 0.1']);
  // The first two keys give no position and must keep looking at the same spot. The third gives
  // `x`, so it counts as placed: its `y` and scale take the defaults.
  const zoom = [
    { t: 0, escala: 1.25 },
    { t: 3, escala: 2.5 },
    { t: 4, x: 0 },
  ];
  await chamar(chavesClipe, { projeto, clipe: 0, chaves: zoom });
  const [clipe] = await clipesSalvos(projeto);
  // Position is a fraction of what the camera sees. From scale 1.25 to 2.5 the view halves, so the
  // same spot doubles from -0.5 and 0.1 to -1 and 0.2.
  assert.deepEqual(
    clipe!.chaves!.map(({ escala, x, y }) => [escala, x, y]),
    [
      [1.25, -0.5, 0.1],
      [2.5, -1, 0.2],
      [1, 0, 0],
    ],
  );
  // A trim by hand has left the first of them before the clip's start.
  const copiadas = clipe!.chaves!.map((chave) => ({
    ...chave,
    t: chave.t - 1,
    _momento: 'marcado' as const,
  }));
  // The entry point moves by one second and the keys with it, so they now stand at -1, 2 and 3.
  const aparado = await arquivoCom([{ clipes: [{ ...clipe!, entrada: 1, chaves: copiadas }] }], {
    encaixe: 'cortar',
  });
  // The key at -1 is outside of the clip, but it is accepted because the clip already has a key at
  // that very time.
  await chamar(chavesClipe, { projeto: aparado, clipe: 0, chaves: copiadas });
  // The positions must come back untouched. The expected list is built from the keys saved
  // earlier, to which the extra `_momento` of the copy was not added.
  assert.deepEqual(
    (await clipesSalvos(aparado))[0]!.chaves,
    clipe!.chaves!.map((chave) => ({ ...chave, t: chave.t - 1 })),
  );
});

test('seguir_rosto gives its keys to the clip as it is after the measuring', async (t) => {
  const caminho = join(pastaNova(), 'fala.mp4');
  await writeFile(caminho, 'filme');
  const clipe = clipeDe(0, 1, { caminho, id: 'c1' });
  const projeto = await arquivoCom([{ clipes: [clipe] }]);
  // The same clip, recognised by its id, now stands second, behind a new one. An index remembered
  // from before the measuring would hit the wrong clip.
  const editado = await arquivoCom([{ clipes: [clipeDe(0, 3), { ...clipe, inicio: 3 }] }]);
  // The person's edit is saved while the meter runs.
  const { raiz } = macCom({ rosto: `cp '${editado}' '${projeto}'; ${MEDIDOR_DE_ROSTO}` });
  // The descriptors are saved before the first change and put back when the test ends, because
  // `MAQUINA` is shared by whatever else runs in this process.
  const verdadeira = Object.getOwnPropertyDescriptors(MAQUINA);
  t.after(() => Object.defineProperties(MAQUINA, verdadeira));
  Object.defineProperties(MAQUINA, { sistema: { value: 'linux' } });
  assert.match(
    await recusa(seguirRosto, { projeto, clipe: 0 }),
    /^a medição de rosto não existe nesta máquina/,
  );
  Object.defineProperties(MAQUINA, { sistema: { value: 'darwin' }, pacote: { value: raiz } });

  // Two samples 0.2 s apart, the spacing of 5 frames per second, with the face off centre at 0.7.
  const amostras = [0, 0.2].map((tempo) => ({ t: tempo, x: 0.7, y: 0.4, w: 0.1, h: 0.1 }));
  porRostos(caminho, amostras);
  // The call names index 0, which is right when it starts. By the time the keys are saved, that
  // clip is at index 1.
  const resposta = await chamar(seguirRosto, { projeto, clipe: 0 });
  const [outro, seguido] = await clipesSalvos(projeto);
  const { chaves = [], ...resto } = seguido?.rosto ?? {};
  assert.deepEqual(resposta.rosto, { cobertura: 1, chaves: chaves.length, amostras: 2 });
  // The new first clip must have got nothing. The frame size is saved beside the keys, 1080 by
  // 1920 for this vertical project.
  assert.deepEqual([outro?.rosto, chaves[0]?.x, resto], [undefined, 0.7, { cobertura: 1, L: 1080, A: 1920 }]);
  await chamar(seguirRosto, { projeto, clipe: 1, desligar: true });
  assert.equal((await clipesSalvos(projeto))[1]?.rosto, undefined);

  // `refazer` makes the meter run again; otherwise the measurement kept from the first call could
  // answer for the new samples.
  const deNovo = { projeto, clipe: 1, refazer: true };
  // 720 / 1280 and 1080 / 1920 are both 0.5625, so nothing is cropped and the answer says that
  // following has no effect.
  porRostos(caminho, amostras, { largura: 720, altura: 1280, duracao: 1 });
  assert.match(JSON.stringify((await chamar(seguirRosto, deNovo)).rosto), /o clipe já tem a proporção/);
  // A sample with a time but no box stands for a frame in which no face was found.
  porRostos(caminho, [{ t: 0 }]);
  assert.equal(await recusa(seguirRosto, deNovo), 'não achei rosto neste vídeo');
});
