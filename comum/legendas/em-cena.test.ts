/*
 * Feeds cards through `emCena` and looks at what comes out. The first test sets a neighbour beside
 * a card of one second and reads its end and both fades; the second hands the resulting card on to
 * the functions that give its words, line starts and windows.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { type Cartela, TEXTO_PADRAO } from '../projeto.ts';
import { textosAcesos } from './disposicao.ts';
import { emCena } from './em-cena.ts';
import { semAusentes } from './letras.ts';
import { comecosDeLinha, janelas } from './palavras.ts';

test('a card neither fades in behind another of its place nor fades out before one', () => {
  const um: Cartela = { ...TEXTO_PADRAO, texto: 'um', inicio: 1, fim: 2, animacao: 'surgir' };
  // End, fade in, fade out: a third of the second is less than 0.35, and a card longer than 0.9 s
  // fades out in 0.3.
  const sozinha = [2, 0.333, 0.3];
  // Cards touch when less than 0.05 s lies between them, so 0.042 and 0.033 count and 0.06 does
  // not.
  const casos: [nome: string, outra: Partial<Cartela>, esperado: number[]][] = [
    ['the next begins at its end', { inicio: 2, fim: 3 }, [2, 0.333, 0]],
    ['a frame later', { inicio: 2.042, fim: 3 }, [2.042, 0.333, 0]],
    ['a frame earlier', { inicio: 1.967, fim: 3 }, [1.967, 0.333, 0]],
    ['after a breath', { inicio: 2.06, fim: 3 }, sozinha],
    ['the one before ends at its start', { inicio: 0.5, fim: 1 }, [2, 0, 0.3]],
    ['both begin together', { inicio: 1, fim: 2 }, sozinha],
    ['the next stands elsewhere', { inicio: 2, fim: 3, deslocaY: 0.1 }, sozinha],
    ['the next is empty', { inicio: 2, fim: 3, texto: ' ' }, sozinha],
  ];
  for (const [nome, outra, esperado] of casos) {
    const { cartela, surge, some } = emCena(um, [um, { ...um, texto: 'dois', ...outra }], semAusentes);
    // The fade in is a third of the card's own length, before its end moves to the neighbour's
    // start; hence 0.333 for 2.042 and 1.967 alike.
    assert.deepEqual([cartela.fim, Number(surge.toFixed(3)), some], esperado, nome);
  }
});

test('words that nobody has said light up over all of the time of their card, in their lines', () => {
  const lista = { ...TEXTO_PADRAO, texto: '2 Ovos\n\nR$ 5 ✨\n', inicio: 1, fim: 5, animacao: 'pop' };
  const acesas = (campos: Partial<Cartela> = {}): unknown => {
    const { cartela } = emCena({ ...lista, ...campos }, [], (texto) => texto.replace('✨', ''));
    return textosAcesos(cartela) && [textosAcesos(cartela), comecosDeLinha(cartela), janelas(cartela)[1]];
  };
  // The 4 s are shared out as 1, 4 and 4 ninths, so the second word runs from 1 + 4/9 to 1 + 20/9.
  // The emoji leaves no word, and the empty line no line start.
  assert.deepEqual(acesas(), [['2', 'OVOS', 'R$\xa05'], [2], { de: 1.444, ate: 3.222, dita: 1.778 }]);
  assert.equal(acesas({ animacao: 'subir' }), null);
  assert.deepEqual(acesas({ texto: 'Oi', origem: 'titulo' }), [['Oi'], [], undefined]);
  const palavras = [{ texto: 'dois', de: 0, ate: 1 }];
  assert.deepEqual(acesas({ palavras }), [['DOIS'], [], undefined]);
});
