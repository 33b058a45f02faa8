/*
 * Pins how a clip's keyframes respond to edits at the needle: which key receives a value, where a
 * new one appears, and when a still clip starts to move. Each check builds a clip, places the
 * shared TL.cursor and compares the keys afterwards. The needle and PLAYER.tocouAte outlive a
 * case, so the needle is set before the first write.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PADRAO } from '../../../comum/chaves.ts';
import { dividirClipeEm, movimentoAparado, mudarVelocidade, virarClipe } from '../../../comum/clipes.ts';
import { type Clipe, normalizarClipe } from '../../../comum/projeto.ts';
import { TL } from '../../timeline/estado.ts';
import { PLAYER } from '../estado.ts';
import { chaveParaEscrever, criarChaveNaAgulha, curvaDaChave, definirChave } from './chaves.ts';

test('a value goes into the key under the needle, or into a new one that leaves the rest of the motion alone', () => {
  // The clip spans seconds 10 to 14. At 11.02 the needle is 0.02 from the key at 1, inside
  // MESMO_INSTANTE, so that key is written. At 11.5 the new key takes scale 1.25, a quarter of the
  // way from 1 to 2. Needles at 0 and 99 are held to the clip's ends, 0 and 4.
  const casos: [agulha: number, chaves: string][] = [
    [11.02, '1: 1 9 linear, 3: 2 0 ambos'],
    [11.5, '1: 1 0 linear, 1.5: 1.25 9 ambos, 3: 2 0 ambos'],
    [0, '0: 1 9 ambos, 1: 1 0 linear, 3: 2 0 ambos'],
    [99, '1: 1 0 linear, 3: 2 0 ambos, 4: 2 9 ambos'],
  ];
  for (const [agulha, esperadas] of casos) {
    const chaves = [
      { ...PADRAO, t: 1, curva: 'linear' },
      { ...PADRAO, t: 3, escala: 2 },
    ];
    const clipe = normalizarClipe({ caminho: 'a.mp4', inicio: 10, saida: 4, chaves });
    TL.cursor = agulha;
    definirChave(clipe, 'rotacao', 9);
    const lidas = clipe.chaves?.map((k) => `${k.t}: ${k.escala} ${k.rotacao} ${curvaDaChave(k)}`);
    assert.equal(lidas?.join(', '), esperadas);
  }
});

test('a change at the edge makes a key from outside a real one there, with the view that was seen', () => {
  // The key at -1 counts as standing at the edge, so it becomes the key at 0 and no third one is
  // added. Its scale is 1.5, halfway between 1 and 2.
  const chaves = [{ t: -1 }, { t: 1, escala: 2 }];
  const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 4, chaves });
  TL.cursor = 0;
  definirChave(clipe, 'x', 0.1);
  assert.deepEqual(clipe.chaves, [
    { ...PADRAO, t: 0, escala: 1.5, x: 0.1 },
    { ...PADRAO, t: 1, escala: 2 },
  ]);
});

test('a drag on the stage keeps a clip that shows at most one key still, and finds the key of one that moves', () => {
  // Keys at -1 and 5 are both outside and still move the picture between them, while -3 and -1
  // leave a single still view. The key at 3 is reused because it is 0.03 seconds away.
  const casos: [instantes: number[], escrita: number, depois: number[]][] = [
    [[], 2.97, [2.97]],
    [[2], 2.97, [2.97]],
    [[-3, -1], 2.97, [2.97]],
    [[0, 3], 3, [0, 3]],
    [[0, 3.5], 2.97, [0, 2.97, 3.5]],
    [[-1, 5], 2.97, [-1, 2.97, 5]],
  ];
  TL.cursor = 2.97;
  for (const [instantes, escrita, depois] of casos) {
    const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 4, chaves: instantes.map((t) => ({ t })) });
    // The key is asked for first, since that call changes the list read beside it.
    assert.deepEqual([chaveParaEscrever(clipe).t, clipe.chaves?.map(({ t }) => t)], [escrita, depois]);
  }
});

test('a clip that stands still moves only once the person has gone from the moment of one value to another', () => {
  let valor = 0;
  // Each write gets the next number, so the expected text shows which write a key holds.
  const escrever = (clipe: Clipe): void => definirChave(clipe, 'rotacao', ++valor);
  const endireitar = (clipe: Clipe): void => definirChave(clipe, 'rotacao', 0);
  const puxar = (clipe: Clipe): void => void Object.assign(chaveParaEscrever(clipe), { rotacao: ++valor });
  const ir = (cursor: number) => () => void Object.assign(TL, { cursor });
  // A needle equal to tocouAte counts as brought there by playback, not by the person.
  const tocarAte = (tocouAte: number) => () => {
    ir(tocouAte)();
    Object.assign(PLAYER, { tocouAte });
  };
  const acelerar = (clipe: Clipe): void => mudarVelocidade(clipe, { velocidade: 2 });
  const inverter = (clipe: Clipe): void => virarClipe(clipe, { reverso: true });
  const dividir = (clipe: Clipe): void => void dividirClipeEm(clipe, 13.5);
  const aparar = (entrada: number) => (clipe: Clipe) =>
    void Object.assign(clipe, movimentoAparado(clipe, { entrada, saida: 4 }), { entrada });
  // One expected key means the clip stayed still, two that a motion began. Times are clip seconds
  // after the edits: doubling the speed brings a key from 3 to 1.5, and reversing turns 1 into 4 -
  // 1 = 3.
  const casos: Record<string, [passos: ((clipe: Clipe) => void)[], chaves: string]> = {
    'from elsewhere in the film': [[ir(20), escrever, ir(11), escrever], '1: 2'],
    'and back there': [[ir(11), escrever, ir(20), escrever], '1: 2'],
    'after a drag at the same moment': [[ir(11), puxar, escrever], '1: 2'],
    'at two moments': [[ir(11), escrever, ir(13), escrever, escrever], '1: 1, 3: 3'],
    'at the cut behind it': [[ir(10), escrever, ir(14), escrever], '0: 1, 4: 2'],
    'once the film has ended': [[tocarAte(14), escrever, ir(11), escrever], '1: 2'],
    'a drag at the second': [[ir(11), escrever, ir(13), puxar], '3: 2'],
    'where the film has played on': [[ir(11), escrever, tocarAte(13), escrever], '3: 2'],
    'from a key made for it': [[ir(11), criarChaveNaAgulha, escrever, tocarAte(13), escrever], '1: 1, 3: 2'],
    'a drag from such a key': [[ir(11), criarChaveNaAgulha, ir(13), puxar, puxar], '1: 0, 3: 2'],
    'once it was put back': [[ir(11), escrever, endireitar, ir(13), escrever], '3: 2'],
    'in the first half': [[ir(11), escrever, dividir, ir(13), escrever], '3: 2'],
    'from a moment of the slower clip': [[ir(13), escrever, acelerar, ir(11), escrever], '1: 2, 1.5: 1'],
    'and the needle still there': [[ir(11.5), escrever, acelerar, escrever], '1.5: 2'],
    'from a moment of the reversed clip': [[ir(11), escrever, inverter, ir(12), escrever], '2: 2, 3: 1'],
    'after a trim': [[ir(11), escrever, aparar(0.5), ir(13), escrever], '0.5: 1, 3: 2'],
    'from a moment that was trimmed off': [[ir(11), escrever, aparar(2), ir(11.5), escrever], '1.5: 2'],
  };
  for (const [nome, [passos, chaves]] of Object.entries(casos)) {
    const clipe = normalizarClipe({ caminho: 'a.mp4', inicio: 10, saida: 4 });
    valor = 0;
    // A value left by a case that played could make a needle taken to that same second count as
    // played.
    PLAYER.tocouAte = null;
    for (const passo of passos) passo(clipe);
    assert.equal(clipe.chaves?.map(({ t, rotacao }) => `${t}: ${rotacao}`).join(', '), chaves, nome);
  }
});
