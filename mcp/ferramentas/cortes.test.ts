/*
 * Checks the tools that cut pauses, cut by an approved plan and look for short stretches, on small
 * projects written to disk. Nearly all of them share one synthetic 12 s recording whose sounding
 * spans are fixed, together with a fake speech model and a fake whisper that answers with matching
 * words. A tool is called as an agent would call it, and the saved project is then read back and
 * compared. The fakes and the transcripts outlast a single test, so the order of some calls
 * matters, and a test that replaces a fake has to put it back.
 */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { arredondar } from '../../comum/numeros.ts';
import { fimDoClipe } from '../../comum/projeto.ts';
import { transcrever } from '../../motor/lib/fala/transcricao.ts';
import { bin } from '../../motor/lib/sistema/plataforma.ts';
import {
  arquivoCom,
  chamar,
  clipeDe,
  clipesSalvos,
  type Esboco,
  inicios,
  pastaNova,
  recusa,
  salvo,
} from '../../testes/agente.ts';
import { video } from '../../testes/midia.ts';
import { dizer } from '../../testes/palavras.ts';
import {
  type Dito,
  deixarOuvido,
  fingirModelo,
  fingirWhisper,
  inicioDaEscuta,
  somDeFala,
} from '../../testes/whisper.ts';
import type { Ferramenta } from '../ferramenta.ts';
import { ajustarClipe } from './clipes.ts';
import type { PlanoMostrado } from './cortes/aprovar.ts';
import { cortarPausas, cortesVirais, decupar } from './cortes.ts';

/**
 * These times must agree with the sounding spans of `FALA` below: the words say what is spoken,
 * the sound says where. "eu vou" comes twice, which makes the first one a false start.
 */
const PALAVRAS = [
  ...dizer('eu vou', 0.5),
  ...dizer('eu vou explicar tudo.', 2.5),
  ...dizer('hum', 5.5),
  ...dizer('Qual é o jeito de ganhar tempo aqui?', 7),
];
/**
 * Sound at 0.5-1.5, 2.5-4.5, 5.5-6 and 7-11. The cuts expected below leave 0.08 s on either side
 * of each span, hence 0.42-1.58, 2.42-4.58, 5.42-6.08 and 6.92-11.08.
 */
const FALA = await somDeFala(12, [0.5, 1.5], [2.5, 4.5], [5.5, 6], [7, 11]);
fingirModelo();
const INICIO = await inicioDaEscuta(FALA);
/**
 * The fake answers in milliseconds counted from where the listening starts, so `INICIO` is
 * subtracted. If it were 0.5, a word at 2.5 s would be given as 2000.
 */
const OUVIDA = {
  segmentos: [
    PALAVRAS.map(({ texto, de, ate }): Dito => [` ${texto}`, (de - INICIO) * 1e3, (ate - INICIO) * 1e3]),
  ],
};
fingirWhisper(OUVIDA);

/**
 * The whole recording on the timeline from 0; fields that are passed replace these, the id
 * included.
 */
const falado = (campos: object = {}) => clipeDe(0, 12, { caminho: FALA, id: 'c1', ...campos });
const cortes = async (projeto: string) =>
  (await clipesSalvos(projeto)).map(({ entrada, saida }) => [entrada, saida]);

// The clip shows 3-6.5 of the file, 3.5 s. What remains is 1.58 + 0.66 = 2.24 s, so 1.26 s go.
test('cortar_pausas reports on the cut alone, and applied closes the track behind the pieces', async () => {
  const projeto = await arquivoCom([
    { clipes: [falado({ entrada: 3, saida: 6.5, transicao: 'fade' }), clipeDe(3.1, 2)] },
    {
      trancada: true,
      textos: [
        { texto: 'fala', inicio: 0, fim: 1, origem: 'legenda', clipe: 'c1' },
        { texto: 'título', inicio: 1, fim: 2 },
        { texto: 'depois', inicio: 4.1, fim: 5 },
      ],
    },
  ]);
  const antes = await readFile(projeto, 'utf8');
  assert.deepEqual(await chamar(cortarPausas, { projeto }), {
    perfil: 'Pausas entre frases',
    trechos: 2,
    removeria: 1.26,
    detalhe: [
      { inicio: 3, fim: 4.58 },
      { inicio: 5.42, fim: 6.08 },
    ],
  });
  // Without `aplicar` the project must stay the same, byte for byte.
  assert.equal(await readFile(projeto, 'utf8'), antes);

  const resposta = await chamar(cortarPausas, { projeto, aplicar: true });
  assert.ok('pedacos' in resposta);
  // The next clip overlapped by 0.4 s for the fade. It now starts right behind the pieces, at 2.24
  // instead of 3.1, so the text at 4.1 moves by the same 0.86 to 3.24. The locked track does not
  // hold it back.
  assert.deepEqual(
    [resposta.pedacos, resposta.encurtou, inicios(resposta)],
    [
      2,
      1.26,
      [
        [0, 1.58, 2.24],
        [0, 1, 3.24],
      ],
    ],
  );
  const [a, b] = await clipesSalvos(projeto);
  // Both pieces get new ids, so the caption that pointed at 'c1' has to be tied to the piece in
  // which its words are now.
  assert.equal(new Set(['c1', a?.id, b?.id]).size, 3);
  assert.equal((await salvo(projeto)).trilhas[1]!.textos[0]!.clipe, a?.id);

  // Starts after the last sound, which ends at 11, so the whole clip is a pause.
  const mudo = await arquivoCom([{ clipes: [falado({ entrada: 11.2 })] }]);
  assert.equal(
    await recusa(cortarPausas, { projeto: mudo, clipe: 0, aplicar: true }),
    'não sobrou nenhum trecho com som',
  );

  const avisoDe = async (arquivo: string) =>
    (await chamar(cortarPausas, { projeto: arquivo, clipe: 0 })).aviso;
  // The order counts: the warning that nobody speaks may appear only once a transcript exists.
  // Before that, silence in the sound proves nothing about speech.
  assert.equal(await avisoDe(mudo), undefined, 'nobody has heard the file');
  await transcrever(FALA);
  assert.match((await avisoDe(mudo)) ?? '', /^ninguém fala neste clipe/);
  assert.equal(await avisoDe(projeto), undefined);
});

test('without a clip, all that speak are cut: photos, muted shots and landscapes stay, and captions of what is not cut', async () => {
  // Six seconds without any sounding span: the landscape, which has to keep its full length.
  const rua = await somDeFala(6);
  const trilhas = [
    {
      clipes: [
        falado({ saida: 4.6 }),
        clipeDe(4.6, 6, { caminho: rua }),
        falado({ id: 'c2', inicio: 10.6, entrada: 7, saida: 11 }),
        falado({ id: 'c3', inicio: 14.6, entrada: 0, mudo: true }),
      ],
    },
    { textos: [{ texto: 'qual é', inicio: 10.7, fim: 12, origem: 'legenda', clipe: 'c2' }] },
  ];
  const projeto = await arquivoCom(trilhas);
  const plano = await chamar(decupar, { projeto });
  assert.ok(plano.etapa === 'plano');
  assert.deepEqual(
    plano.itens.map(({ id, tipo }) => `${id} ${tipo}`),
    ['p1 pausa', 'p2 falso-comeco', 'p3 pausa'],
  );
  // The first clip keeps 1.16 + 2.16 = 3.32 s of its 4.6, so all that follows comes 1.28 s
  // earlier, and the caption goes from 10.7 to 9.42. The landscape keeps 6 s and 'c2' its 4 s.
  const feito = await chamar(cortarPausas, { projeto, aplicar: true });
  assert.ok('pedacos' in feito);
  assert.deepEqual([feito.pedacos, inicios(feito)], [2, [[0, 1.16, 3.32, 9.32, 13.32], [9.42]]]);
  // A second run finds nothing left to cut and must not move anything.
  const outra = await chamar(cortarPausas, { projeto, aplicar: true });
  assert.ok('pedacos' in outra);
  assert.deepEqual([outra.aviso, inicios(outra)], ['não há pausa a cortar: nada mudou', inicios(feito)]);
  // The false start is a piece of its own by now, and what it says comes again in the next one.
  await chamar(decupar, { projeto, aprovados: ['todos'] });
  // Second 1 of the file lies inside the false start, so no audible piece may still contain it.
  // The muted clip is left out, because it keeps the whole recording.
  const ditos = (await clipesSalvos(projeto)).filter(({ caminho, mudo }) => caminho === FALA && !mudo);
  assert.ok(!ditos.some(({ entrada, saida }) => entrada < 1 && saida! > 1));
});

test('what is said in a shot counts only as far as the film lets it be heard', async () => {
  const rua = await somDeFala(6, [1, 2], [4, 5]);
  const narracao = await somDeFala(6, [0.5, 5.5]);
  await deixarOuvido(rua, [...dizer('bom dia', 1), ...dizer('até logo', 4)]);
  await deixarOuvido(narracao, dizer('esta é a rua em que eu cresci e moro', 0.5));
  const doFilme = { clipes: [falado({ saida: 4.6 }), clipeDe(4.6, 6, { caminho: rua, volume: 0.2 })] };
  const porCima = { tipo: 'audio' as const, clipes: [clipeDe(4.6, 6, { caminho: narracao })] };
  // The spoken clip gives two pieces in both cases. The street, turned down to 0.2, gives two more
  // when it is heard alone. With the narration over it, its own words no longer count and it stays
  // whole.
  const casos: [Esboco[], number][] = [
    [[doFilme], 4],
    [[doFilme, porCima], 2],
  ];
  for (const [trilhas, pedacos] of casos) {
    const projeto = await arquivoCom(trilhas);
    const feito = await chamar(cortarPausas, { projeto, aplicar: true });
    assert.ok('pedacos' in feito);
    assert.equal(feito.pedacos, pedacos);
  }
});

test('without a speech model the sound tells who speaks, and a whisper that crashes is told', async () => {
  // This file has not been transcribed, so with the model gone only its sound can tell where the
  // speech is.
  const outra = await somDeFala(5, [1, 2], [4, 4.5]);
  const projeto = await arquivoCom([
    { clipes: [falado({ saida: 4.6 }), clipeDe(4.6, 5, { caminho: outra })] },
  ]);
  // `fingirModelo` returns the path of the fake model, which is deleted at once. The call after
  // the first check puts the model back, so that the crash comes from whisper and not from a
  // missing model.
  rmSync(fingirModelo());
  const feito = await chamar(cortarPausas, { projeto });
  assert.ok('trechos' in feito);
  // Two stretches from each clip.
  assert.equal(feito.trechos, 4);
  fingirModelo();
  fingirWhisper({ status: 1, stderr: 'out of memory' });
  assert.match(await recusa(cortarPausas, { projeto }), /out of memory/);
  // Later tests expect the normal answer again.
  fingirWhisper(OUVIDA);
});

// The second clip starts at 2 in the file, but its first sound comes at 2.5, so cutting its pauses
// moves `entrada` and disturbs the transition that reached into that pause.
test('a transition before the clip lies in the pause again once pauses are cut', async () => {
  const projeto = await arquivoCom([
    {
      clipes: [falado({ entrada: 0, saida: 1.6 }), falado({ id: 'c2', inicio: 1.6, entrada: 2, saida: 6.2 })],
    },
  ]);
  await chamar(ajustarClipe, { projeto, clipe: 0, transicao: 'fade', transicaoDuracao: 0.3 });
  await chamar(cortarPausas, { projeto, clipe: 1, aplicar: true });
  const [a, b] = await clipesSalvos(projeto);
  assert.deepEqual([a!.transicao, b!.entrada > 2], ['fade', true]);
  // The overlap of the two clips on the timeline is the transition's length, and it must be the
  // 0.3 s that were asked for.
  assert.equal(arredondar(fimDoClipe(a!) - b!.inicio, 3), 0.3);
});

// The film is muted and its sound lies on a second track, linked by `grupo`. Both tracks must come
// out with the same times; otherwise picture and sound would drift apart at the first cut.
test('separated sound is cut with its film, and what follows stays in step with its own', async () => {
  const clipes = [falado({ entrada: 3, saida: 6.5, grupo: 'g1' }), clipeDe(3.5, 2, { grupo: 'g2' })];
  const projeto = await arquivoCom([
    { clipes: clipes.map((clipe) => ({ ...clipe, mudo: true })) },
    { tipo: 'audio', clipes },
  ]);
  await chamar(cortarPausas, { projeto, aplicar: true });
  for (const trilha of [0, 1])
    assert.deepEqual(
      (await clipesSalvos(projeto, trilha)).map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
      [
        [0, 3, 4.58],
        [1.58, 5.42, 6.08],
        [2.24, 0, 2],
      ],
    );
});

test('a piece of a muted camera moves with what its microphone recorded, of which nothing is lost', async () => {
  const caminho = await somDeFala(12, [0.5, 1.5], [5.5, 6]);
  const pedaco = (inicio: number, entrada: number, saida: number) =>
    clipeDe(inicio, saida, { entrada, _duracaoArquivo: 12 });
  // In the first case the microphone is cut where the film is, so its pieces change places too. In
  // the second, one unbroken recording runs under both pieces; it must stay whole, since dividing
  // or shortening it would lose sound.
  const casos = [
    {
      filme: [pedaco(0, 0, 5), pedaco(5, 7, 12)],
      som: [pedaco(0, 0, 5), pedaco(5, 7, 12)],
      depois: ['7-12', '0-5'],
    },
    { filme: [pedaco(0, 0, 5), pedaco(5, 5, 12)], som: [pedaco(0, 0, 12)], depois: ['0-12'] },
  ];
  for (const { filme, som, depois } of casos) {
    const projeto = await arquivoCom([
      { clipes: filme.map((clipe) => ({ ...clipe, caminho: FALA, mudo: true })) },
      { tipo: 'audio', clipes: som.map((clipe) => ({ ...clipe, caminho })) },
    ]);
    await chamar(ajustarClipe, { projeto, clipe: 1, inicio: 0, fechar: true });
    // The pieces are compared in the order in which they lie on the track.
    const ouvidos = await clipesSalvos(projeto, 1);
    assert.deepEqual(
      ouvidos.map(({ entrada, saida }) => `${entrada}-${saida}`),
      depois,
    );
  }
});

test('a muted camera and its microphones are cut as one, only where none of them speaks', async () => {
  // The spans of the two voices together are those of `FALA`, so a pause of one is often speech of
  // the other. Only where both are silent may anything be cut.
  const [ana, caio] = await Promise.all([
    somDeFala(12, [0.5, 1.5], [5.5, 6]),
    somDeFala(12, [2.5, 4.5], [7, 11]),
  ]);
  const filme = (caminho: string, campos: object = {}) => [{ ...clipeDe(0, 12), caminho, ...campos }];
  const trilhas = [
    { clipes: filme(FALA, { mudo: true }) },
    { tipo: 'audio' as const, nome: 'Ana', clipes: filme(ana) },
    { tipo: 'audio' as const, nome: 'Caio', clipes: filme(caio) },
  ];
  // Each entry reads start on the timeline, then `entrada` and `saida` in the file. The starts add
  // up the lengths kept so far: 1.16, then 3.32, then 3.98.
  const pausas = '0-0.42-1.58 1.16-2.42-4.58 3.32-5.42-6.08 3.98-6.92-11.08';
  // Takes only the pauses from the plan, because approving the other kinds would cut into speech
  // and give different times. `projeto` is declared further down, which works as the function is
  // called only after that.
  const pausasDe = async (trilha: string): Promise<string[]> => {
    const plano = await chamar(decupar, { projeto, trilha });
    return plano.etapa === 'plano' ? plano.itens.flatMap(({ id, tipo }) => (tipo === 'pausa' ? id : [])) : [];
  };
  const projeto = await arquivoCom(trilhas);
  // Naming one microphone's track must give the same cut on all three tracks as naming the other,
  // whichever tool does it.
  const casos: [Ferramenta, object][] = [
    [cortarPausas, { aplicar: true, trilha: 'Caio' }],
    [decupar, { aprovados: await pausasDe('Ana'), trilha: 'Ana' }],
  ];
  // Kept outside the loop because the project that was cut last is searched again at the end.
  let cortado = '';
  for (const [ferramenta, args] of casos) {
    cortado = await arquivoCom(trilhas);
    await chamar(ferramenta, { projeto: cortado, ...args });
    for (const i of trilhas.keys()) {
      const clipes = await clipesSalvos(cortado, i);
      const tempos = clipes.map(({ inicio, entrada, saida }) => `${inicio}-${entrada}-${saida}`);
      assert.equal(tempos.join(' '), pausas, `${ferramenta.nome}, ${i}`);
    }
  }
  const { cortes: achados } = await chamar(cortesVirais, { caminho: FALA, duracao: 4, quantos: 1, projeto });
  // The default keeps the destructuring from throwing when nothing was found, so the assertion
  // below reports the failure.
  const [{ de, som } = { de: 0, som: undefined }] = achados;
  assert.equal(som?.mudo, true);
  assert.deepEqual(
    som?.microfones.map(({ caminho, inicio, entrada }) => [caminho, inicio, entrada]),
    [
      [ana, 0, de],
      [caio, 0, de],
    ],
  );
  // In the cut film a stretch can consist of several pieces. These three last 1.98 + 0.66 + 4.16 =
  // 6.8 s, within the 6 to 11 asked for, and each one brings both microphones.
  const procura = { caminho: FALA, minDur: 6, maxDur: 11, quantos: 1 };
  const { cortes: doFilme } = await chamar(cortesVirais, { ...procura, projeto: cortado });
  assert.deepEqual(
    doFilme[0]?.trechos?.map((um) => [um.de, um.ate, um.som.microfones.length]),
    [
      [2.6, 4.58, 2],
      [5.42, 6.08, 2],
      [6.92, 11.08, 2],
    ],
  );
});

test('pictures over the film keep to what is said, and a second camera that goes on over the cut is named', async () => {
  const camera = falado({ entrada: 3, saida: 6.5 });
  const projeto = await arquivoCom([
    { clipes: [falado({ entrada: 3, saida: 6.5 })] },
    { tipo: 'video', clipes: [clipeDe(2.8, 0.5, { caminho: '/b-roll.mp4' })] },
    { tipo: 'video', clipes: [{ ...camera, id: 'c2', caminho: '/camera-b.mp4' }] },
  ]);
  const resposta = await chamar(cortarPausas, { projeto, aplicar: true });
  assert.ok('pedacos' in resposta);
  // The picture at 2.8 covers second 5.8 of the speech. That is 0.38 s into the second piece,
  // which now starts at 1.58, so the picture goes to 1.96.
  assert.deepEqual(inicios(resposta).slice(1), [[1.96], [0]]);
  // The other camera runs on over the cut and stays in one piece, so behind the cut it lags by
  // what was removed there: 5.42 - 4.58 = 0.84 s.
  assert.match(String(resposta.aviso), /^1 clipe\(s\) .* atrasados: "camera-b.mp4" 0.84 s\./);
});

test('decupar cuts what was shown under the approved ids, also once the film has changed', async () => {
  const inteiro = [{ clipes: [falado({ saida: 3 }), falado({ inicio: 3, entrada: 3, id: 'c2' })] }];
  const projeto = await arquivoCom(inteiro);
  // Collects the plans as they are shown, to be handed back with the approval. That is how an id
  // keeps its meaning after the film has changed.
  const mostrados: PlanoMostrado[] = [];
  const plano = await chamar(decupar, { projeto }, { aoMostrar: (um) => void mostrados.push(um) });
  assert.ok(plano.etapa === 'plano');
  // Finds an item by a second that it covers, so the test does not depend on how the ids are
  // formed. Second 1 is in the false start, 5.7 in the "hum".
  const idEm = (segundo: number) => plano.itens.find(({ de, ate }) => de <= segundo && segundo < ate)!.id;
  const [doComeco, daMuleta] = [idEm(1), idEm(5.7)];

  // This film starts at 3, so the false start is no longer in it. Approved alone it leaves nothing
  // to do and is refused; together with the "hum" it is only mentioned in the warning.
  const semComeco = await arquivoCom([{ clipes: [falado({ entrada: 3 })] }]);
  const pedir = (aprovados: string[]) => chamar(decupar, { projeto: semComeco, aprovados }, { mostrados });
  await assert.rejects(pedir([doComeco]), /o filme mudou desde o plano, e nada do que foi aprovado/);
  const cortado = await pedir([doComeco, daMuleta]);
  assert.ok(cortado.etapa === 'cortado');
  assert.deepEqual(cortado.aprovados, [daMuleta]);
  assert.match(cortado.aviso!, new RegExp(`, e ${doComeco} já não está nele`));
  // Only the "hum" goes, from 5.48 to 6.02. The pauses around it were not approved and stay.
  assert.deepEqual(await cortes(semComeco), [
    [3, 5.48],
    [6.02, 12],
  ]);
});

test('decupar first shows its plan, then cuts only the ids of that plan', async () => {
  const legenda = (texto: string, inicio: number) => ({
    texto,
    inicio,
    fim: inicio + 0.4,
    origem: 'legenda',
    clipe: 'c1',
    palavras: [{ texto, de: 0, ate: 0.4 }],
  });
  // The clip starts at 3 in the file, so "hum" at 5.5 is heard at 2.5 and "Qual" at 7 is heard at
  // 4, where their captions lie.
  const projeto = await arquivoCom([
    { clipes: [falado({ entrada: 3, saida: 8 })] },
    { textos: [legenda('HUM', 2.5), legenda('QUAL', 4)] },
  ]);
  const antes = await readFile(projeto, 'utf8');
  const legendas = async () =>
    (await salvo(projeto)).trilhas[1]!.textos.map(({ texto, inicio }) => [texto, inicio]);
  const plano = await chamar(decupar, { projeto });
  assert.ok(plano.etapa === 'plano');
  assert.deepEqual(
    plano.itens.map(({ id, tipo, frase }) => [id, tipo, frase]),
    [
      ['p1', 'pausa', null],
      ['p2', 'muleta', 'hum'],
      ['p3', 'pausa', null],
    ],
  );
  const casos: [unknown, RegExp][] = [
    [['p1', 'todos'], /^ids que não estão no plano: todos — os ids do plano são p1, p2, p3$/],
    ['todos', /^aprovados precisa ser uma lista/],
  ];
  for (const [aprovados, frase] of casos) assert.match(await recusa(decupar, { projeto, aprovados }), frase);
  // The path does not exist, yet the complaint is about the empty list: the arguments are judged
  // before the project is read.
  assert.match(await recusa(decupar, { projeto: '/falta', aprovados: [] }), /^aprovados está vazio/);
  assert.equal(await readFile(projeto, 'utf8'), antes);

  // Removes 6.08-6.92, so the caption behind it moves by 0.84 from 4 to 3.16, while the one before
  // it stays.
  await chamar(decupar, { projeto, aprovados: ['p3'] });
  assert.deepEqual(await cortes(projeto), [
    [3, 6.08],
    [6.92, 8],
  ]);
  assert.deepEqual(await legendas(), [
    ['HUM', 2.5],
    ['QUAL', 3.16],
  ]);
  // Puts the first state back, so that the full plan can be cut from the same film.
  await writeFile(projeto, antes);
  const tudo = await chamar(decupar, { projeto, aprovados: ['todos'] });
  assert.ok(tudo.etapa === 'cortado');
  assert.deepEqual(
    [tudo.aprovados, await cortes(projeto)],
    [
      ['p1', 'p2', 'p3'],
      [
        [3, 4.58],
        [6.92, 8],
      ],
    ],
  );
  // The caption of "hum" goes with its word. "Qual" starts 0.08 s into the second piece, which
  // starts at 1.58, hence 1.66.
  assert.deepEqual(await legendas(), [['QUAL', 1.66]]);
  assert.match(await recusa(decupar, { projeto, aprovados: ['todos'] }), /^não há o que cortar/);
});

test('a clip that is moved and trimmed while it is measured is cut as it then is', async () => {
  for (const [ferramenta, args] of [
    [cortarPausas, { aplicar: true }],
    [decupar, { aprovados: ['todos'] }],
  ] as const) {
    const projeto = await arquivoCom([{ clipes: [falado()] }]);
    // Here the clip has slipped to index 1 and starts at 8 in the file. An index or a cut
    // remembered from before the measuring would hit the wrong place.
    const editado = await arquivoCom([{ clipes: [clipeDe(0, 1), falado({ inicio: 1, entrada: 8 })] }]);
    const pasta = pastaNova();
    // Stands in for ffmpeg: it first replaces the project with the edited one, then runs the real
    // program. The old PATH is written into the script, so that the real program does not run with
    // this folder in front.
    const script = `#!/bin/sh\ncp '${editado}' '${projeto}'\nPATH='${process.env.PATH}' exec '${bin('ffmpeg')}' "$@"\n`;
    await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
    const { PATH } = process.env;
    process.env.PATH = `${pasta}:${PATH}`;
    // PATH belongs to the whole process, so it is restored even if the call fails.
    await chamar<unknown>(ferramenta, { projeto, ...args }).finally(() =>
      Object.assign(process.env, { PATH }),
    );
    // The other clip stays untouched, and the moved one is cut from its new start: 8 lies within
    // speech, so only the silence after 11.08 goes.
    assert.deepEqual(await cortes(projeto), [
      [0, 1],
      [8, 11.08],
    ]);
  }
});

test('cortes_virais finds a stretch of the asked length, and refuses what it cannot search', async () => {
  // The length comes as text and must still count as a number. The last question sounds from 7 to
  // 11, exactly the 4 s asked for.
  const { cortes: achados } = await chamar(cortesVirais, { caminho: FALA, duracao: '4', quantos: 1 });
  assert.deepEqual(
    achados.map(({ texto }) => texto),
    ['Qual é o jeito de ganhar tempo aqui?'],
  );
  // An exact length and a range exclude each other. `minDur` alone is held against the default
  // upper limit of 45.
  const casos: [object, RegExp][] = [
    [{ duracao: 30, minDur: 50 }, /^use `duracao` \(alvo exato\) OU/],
    [{ minDur: 50 }, /^minDur=50 tem de ser menor que maxDur=45\.$/],
    [{ caminho: '/sumiu.mp4' }, /^o arquivo não existe/],
    [{ caminho: await video({ tom: 0, largura: 160, altura: 90 }) }, /não há fala para analisar\.$/],
  ];
  for (const [args, frase] of casos)
    assert.match(await recusa(cortesVirais, { caminho: FALA, ...args }), frase);
});
