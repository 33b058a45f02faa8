/*
 * Checks on plain data, without a page or a player, what the preview derives from the tracks at a
 * moment: picture, cut-out layer, transition, next file, sounds and the queue of proxies. Small
 * builders fill in default clips and tracks, and each test places them by seconds, tracks running
 * from bottom to top. Results are reduced to paths and rounded times before they are compared, so
 * a failure reads as a short list. Except where clips are divided in place, the tests only read
 * their tracks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dividirTodas } from '../../comum/clipes.ts';
import { ajustarCrossfades } from '../../comum/crossfades.ts';
import { arredondar } from '../../comum/numeros.ts';
import { CLIPE_PADRAO, type Clipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { CHROMA_PADRAO, RECORTE_PADRAO } from '../../comum/recorte.ts';
import { acharCamada, acharClipe, acharTransicao, proximaFonte } from './cena.ts';
import { andamentoDoLote, assinaturaDosArquivos, ordemDeEdicao } from './fila-de-proxies.ts';
import { planejarSons } from './plano-de-sons.ts';

/**
 * `dura` counts seconds of the file, not of the timeline: start 1, length 2 and `entrada` 5 give
 * `saida` 7. `resto` is spread last and so overrides anything, and the path doubles as the id.
 */
function clipe(caminho: string, inicio: number, dura: number, resto: Partial<Clipe> = {}): Clipe {
  return { ...CLIPE_PADRAO, _id: caminho, caminho, inicio, saida: (resto.entrada ?? 0) + dura, ...resto };
}

/**
 * Tracks share the id `v` unless told otherwise. The lookups in cena.ts tell them apart by object,
 * but the sound plan builds its keys from the id, so two video tracks there need different ones.
 */
function trilha(clipes: Clipe[], resto: Partial<Trilha> = {}): Trilha {
  return { ...TRILHA_PADRAO, id: 'v', clipes, ...resto };
}

const deSom = (clipes: Clipe[]): Trilha => trilha(clipes, { id: 'a', tipo: 'audio' });

test('a clip holds its start and not its end; of two on one track the one that starts first is seen', () => {
  // Listed out of order on purpose. At 1 s both clips lie there and `a` wins with the earlier
  // start; at 2.5 s `b` stands at 5 + 1.5 = 6.5; at 3 s it has ended.
  const trilhas = [trilha([clipe('b', 1, 2, { entrada: 5 }), clipe('a', 0, 2)])];
  const vistos = [0, 1, 2.5, 3].map((t) => acharClipe(trilhas, t, 'video'));
  assert.deepEqual(
    vistos.map((visto) => visto && [visto.c.caminho, visto.dentro]),
    [['a', 0], ['a', 1], ['b', 6.5], null],
  );
});

test('the needle on a cut shows the next clip, also a hair before its rounded start', () => {
  // At 1.2344 `a` is over and `b` starts 0.0006 s later, which the tolerance for touching clips
  // bridges. The file time stays at 5 and doesn't fall below the clip's `entrada`.
  const trilhas = [trilha([clipe('a', 0, 1.2344), clipe('b', 1.235, 2, { entrada: 5 })])];
  const visto = acharClipe(trilhas, 1.2344, 'video');
  assert.deepEqual(visto && [visto.c.caminho, visto.dentro], ['b', 5]);
});

test('the layer is the topmost cut-out above the clip that is seen, else that clip over black', () => {
  const tipos: Record<string, [Partial<Clipe>, Partial<Trilha>?]> = {
    opaco: [{}],
    chroma: [{ chroma: CHROMA_PADRAO }],
    máscara: [{ recorte: { ...RECORTE_PADRAO, mascara: 'm.mkv' } }],
    oculto: [{ chroma: CHROMA_PADRAO }, { oculta: true }],
  };
  // In the second case nothing covers the frame, so the lowest clip is the base and the chroma
  // above it is the layer. In the third the only visible clip is both base and layer, hence over
  // black. In the fourth the upper opaque clip is the base, and the chroma below it no longer
  // counts.
  const casos: [deBaixoParaCima: string, camada: [string, boolean] | null][] = [
    ['opaco chroma máscara', ['máscara', false]],
    ['máscara chroma oculto', ['chroma', false]],
    ['chroma oculto', ['chroma', true]],
    ['opaco chroma opaco', null],
    ['oculto', null],
  ];
  for (const [pilha, esperada] of casos) {
    const trilhas = pilha
      .split(' ')
      .map((tipo) => trilha([clipe(tipo, 0, 2, tipos[tipo]![0])], tipos[tipo]![1]));
    const camada = acharCamada(trilhas, 1);
    assert.deepEqual(camada && [camada.c.caminho, camada.sobrePreto], esperada, pilha);
  }
});

test('the topmost clip that covers the frame is seen, else the lowest', () => {
  const chaves = [{ t: 0, escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 0.5 }];
  // The lower clip is half transparent itself, yet it is the fallback without being tested for
  // cover. A cut-out without a mask file still covers, while keyframes that dip to 0.5 don't, even
  // with the clip's own opacity at its default.
  const casos: [Partial<Clipe>, Partial<Trilha>, string][] = [
    [{}, {}, 'cima'],
    [{ recorte: RECORTE_PADRAO }, {}, 'cima'],
    [{ recorte: { ...RECORTE_PADRAO, mascara: 'm.mkv' } }, {}, 'baixo'],
    [{ chroma: CHROMA_PADRAO }, {}, 'baixo'],
    [{ opacidade: 0.9 }, {}, 'baixo'],
    [{ chaves }, {}, 'baixo'],
    [{}, { opacidade: 0.9 }, 'baixo'],
    [{}, { oculta: true }, 'baixo'],
  ];
  for (const [doClipe, daTrilha, visto] of casos) {
    const trilhas = [
      trilha([clipe('baixo', 0, 2, { opacidade: 0.5 })]),
      trilha([clipe('cima', 0, 2, doClipe)], daTrilha),
    ];
    assert.equal(acharClipe(trilhas, 1, 'video')?.c.caminho, visto, JSON.stringify([doClipe, daTrilha]));
  }
});

test('a transition takes at most 0.8 of either clip, both ends included, and is covered with its track', () => {
  const par = (resto: Partial<Clipe>) => [
    clipe('b', 1, 1, { entrada: 7 }),
    clipe('a', 0, 1, { transicao: 'dissolver', transicaoDuracao: 2, ...resto }),
  ];
  const fracao = (trilhas: Trilha[], t: number) => {
    const achada = acharTransicao(trilhas, t);
    return achada && arredondar(achada.fracao, 3);
  };
  // Both clips last 1 s, so the 2 s asked for shrink to 0.8 and the transition runs from 0.2 to 1.
  // At 0.6 that is 0.4 / 0.8 = 0.5.
  assert.deepEqual(
    [0.19, 0.2, 0.6, 1, 1.01].map((t) => fracao([trilha(par({}))], t)),
    [null, 0, 0.5, 1, null],
  );
  // `b` starts only at 1, so until then it waits on its first frame, second 7 of its file.
  assert.equal(acharTransicao([trilha(par({}))], 0.6)?.dentroB, 7);
  // A plain cut, a length under the 0.01 s floor, a hidden track, and a track covered by an opaque
  // clip.
  for (const trilhas of [
    [trilha(par({ transicao: 'corte' }))],
    [trilha(par({ transicaoDuracao: 0.005 }))],
    [trilha(par({}), { oculta: true })],
    [trilha(par({})), trilha([clipe('cima', 0, 2)])],
  ])
    assert.equal(fracao(trilhas, 1), null);
});

test('nothing dissolves into a clip behind a gap, nor out of or into one that is hidden by an earlier clip', () => {
  const dissolve = { transicao: 'dissolver', transicaoDuracao: 1 };
  // `a` was split at 3.5 s, inside its crossfade to `b`.
  const dividido = [clipe('a1', 0, 3.5), clipe('a2', 3.5, 0.5, dissolve), clipe('b', 3, 4), clipe('c', 7, 2)];
  // The dissolve of `a` runs from 3 to 4. A gap of 0.01 s is let through, one of 0.1 s isn't.
  // `dentro` ends at 3, before `a` does, so it drops out and `b` follows `a` directly. In the last
  // case `a2` ends at 4, inside `b`, and drops out with its dissolve.
  const casos: [Clipe[], visto: string, entra: string | undefined][] = [
    [[clipe('a', 0, 4, dissolve), clipe('b', 4.01, 4)], 'a', 'b'],
    [[clipe('a', 0, 4, dissolve), clipe('b', 4.1, 4)], 'a', undefined],
    [[clipe('a', 0, 4, dissolve), clipe('dentro', 1, 2), clipe('b', 4, 4)], 'a', 'b'],
    [dividido, 'b', undefined],
  ];
  for (const [clipes, visto, entra] of casos) {
    const trilhas = [trilha(clipes)];
    const achados = [acharClipe(trilhas, 3.8, 'video')?.c.caminho, acharTransicao(trilhas, 3.8)?.b.caminho];
    assert.deepEqual(achados, [visto, entra]);
  }
});

test('a clip that is divided inside of a transition is seen as before, also after a later edit', () => {
  const clipes = [
    clipe('a', 0, 4, { transicao: 'dissolver', transicaoDuracao: 1 }),
    clipe('b', 3, 4, { entrada: 7 }),
  ];
  const trilhas = [trilha(clipes)];
  const vistos = () =>
    [3.2, 3.4, 3.6, 3.9, 4.1].map((t) => {
      const [visto, transicao] = [acharClipe(trilhas, t, 'video'), acharTransicao(trilhas, t)];
      const tempos = [visto?.dentro, transicao?.fracao, transicao?.dentroB];
      return [visto?.c.caminho, ...tempos.map((tempo) => tempo && arredondar(tempo, 3))];
    });
  // Taken before the cuts, which change the very array that `trilhas` holds.
  const antes = vistos();
  for (const corte of [3.3, 3.5, 3.8]) dividirTodas({ trilhas }, corte);
  // Without this, a division that did nothing would pass the comparison below.
  assert.ok(clipes.length > 4);
  assert.deepEqual(vistos(), antes);
  ajustarCrossfades(trilhas[0]);
  assert.deepEqual(vistos(), antes);
});

test('the file opened ahead is the next one seen, at the point where it comes into view', () => {
  const trilhas = [
    trilha([clipe('a', 0, 2), clipe('a', 2.001, 6, { entrada: 10 }), clipe('a', 9, 1, { entrada: 3 })]),
    trilha([clipe('b', 4, 1, { entrada: 1 })]),
  ];
  // From 1 s the same file goes on after a gap of 0.001 s, too short to count, so a seek is
  // enough. From 4.5 s `a` returns at 5, at 10 + 5 - 2.001 = 12.999.
  const casos: [number, string, [string, number] | null][] = [
    [1, 'a', null],
    [2.5, 'a', ['b', 1]],
    [4.5, 'b', ['a', 12.999]],
    // The gap will have emptied the element.
    [7.5, 'a', ['a', 3]],
  ];
  for (const [t, noAr, esperada] of casos) {
    const proxima = proximaFonte(trilhas, t, 2, noAr);
    assert.deepEqual(proxima && [proxima.c.caminho, arredondar(proxima.dentro, 3)], esperada, `at ${t}`);
  }
});

test('sounds exist near the needle, wait on their first point, and covered video clips are among them', () => {
  const trilhas = [
    trilha([clipe('baixo', 18, 10), clipe('so', 28, 1)]),
    trilha([clipe('cima', 22, 1)], { id: 'v2' }),
    deSom([
      clipe('antigo', 0, 1),
      clipe('agora', 19, 4, { entrada: 2, velocidade: 2 }),
      clipe('reverso', 19, 4, { reverso: true }),
      clipe('logo', 29, 1, { entrada: 6 }),
      clipe('feito', 32, 1),
      clipe('longe', 33, 1),
    ]),
  ];
  // `agora` plays at double speed, so it stands at 2 + 1 × 2 = 4. `baixo` is covered by `cima`
  // from 22 and waits there on 22 - 18 = 4; the reversed clip gets no sound.
  const plano = planejarSons(trilhas, 20, (chave) => ['a|feito', 'a|antigo'].includes(chave));
  assert.deepEqual(
    plano.map(({ chave, noAr, dentro }) => [chave, noAr, dentro]),
    [
      ['a|agora', true, 4],
      ['a|logo', false, 6],
      ['a|feito', false, 0],
      ['v|baixo', false, 4],
    ],
  );
});

test('of too many sounds, the 24 that are needed first exist', () => {
  // Eighths of a second are exact in binary, so clip 80 starts at 10 sharp, and 24 clips reach up
  // to 103.
  const clipes = Array.from({ length: 200 }, (_, i) => clipe(String(i), i / 8, 1 / 8));
  const plano = planejarSons([deSom(clipes)], 10, () => true);
  assert.deepEqual([plano.length, plano[0]?.chave, plano.at(-1)?.chave], [24, 'a|80', 'a|103']);
});

test('proxies are wanted from the needle on, then backward; only a change of files asks again', () => {
  const clipes = [clipe('a', 0, 1), clipe('b', 1, 1), clipe('c', 2, 2), clipe('a', 9, 1), clipe('d', 5, 1)];
  // `a` lies at 0 and at 9 but is asked for once, at its place ahead of the needle.
  assert.deepEqual(ordemDeEdicao([trilha(clipes), deSom([clipe('z', 0, 0.5)])], 3), [
    'c',
    'd',
    'a',
    'b',
    'z',
  ]);
  assert.equal(assinaturaDosArquivos([trilha(clipes), deSom([clipe('z', 7, 3)])]), 'a,b,c,a,d|z');
});

test('a batch of proxies counts what is done and never reads 100 while it is busy', () => {
  const ativos = (progresso: number) => [{ chave: 'k', nome: 'a', arquivo: 'a', prioridade: 1, progresso }];
  // Half of one file out of three is 0.5 / 3, rounded to 17. Below, 2.99 / 3 would round to 100
  // and is held at 99.
  assert.deepEqual(andamentoDoLote({ total: 3, ativos: ativos(0.5) }, 3), { n: 1, m: 3, p: 17 });
  assert.deepEqual(andamentoDoLote({ total: 1, ativos: ativos(0.99) }, 3), { n: 3, m: 3, p: 99 });
});
