/*
 * Checks which heard words count as somebody else's when one recording is captioned, and what is
 * left of captions that already stand. Each test builds tracks and a map from a clip's path to the
 * words heard in it, then hands over the clips of one track as those being captioned. The expected
 * texts are read from `deOutros`, the words that belong to others, and from `repetidas`, the parts
 * that stay of existing cards. In the first two tests `nivel` decides between microphones: the
 * higher number has the words.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dizer } from '../testes/palavras.ts';
import type { PalavraFalada } from './api.ts';
import { linhasDosOutros } from './microfones.ts';
import { type Clipe, normalizarClipe, normalizarTexto, TRILHA_PADRAO, type Trilha } from './projeto.ts';

const falar = (texto: string, de: number, nivel: number): PalavraFalada[] =>
  dizer(texto, de, 0.5, 0.4).map((dita) => ({ ...dita, nivel }));

/** Each of two microphones hears the other speaker faintly, and not well. */
const FALAS = new Map([
  ['ana', [...falar('o que você faz', 1, -20), ...falar('eu caço cão', 4, -32)]],
  // What nobody can hear, a faint recording may be misheard to say.
  ['rui', [...falar('ah', 0.2, -70), ...falar('é que nós faz', 1, -33), ...falar('eu asso pão', 4, -19)]],
]);

type Caso = { daAna?: object; doRui?: object; tipo?: Trilha['tipo']; falas?: typeof FALAS };

/**
 * Word times count from the card's start: "EU CAÇO" at 2 in a card that begins at 2 stands at
 * second 4, where both recordings have the answer.
 */
function filme({ daAna, doRui, tipo = 'audio' }: Caso): { trilhas: Trilha[] } {
  // `campos` is spread last so that a case can override the defaults, even with an explicit
  // undefined that takes the clip out of group "g".
  const trilha = (caminho: string, campos: object = {}): Trilha => ({
    ...TRILHA_PADRAO,
    tipo,
    clipes: [normalizarClipe({ caminho, saida: 6, _duracaoArquivo: 6, grupo: 'g', ...campos })],
  });
  // Made before anybody had heard the other microphone.
  const legenda = normalizarTexto({
    texto: 'VOCÊ FAZ EU CAÇO',
    inicio: 2,
    fim: 5,
    _ouvidaEm: 'ana',
    palavras: [...dizer('VOCÊ FAZ', 0, 0.5, 0.4), ...dizer('EU CAÇO', 2, 0.5, 0.4)],
  });
  return {
    trilhas: [
      trilha('ana', daAna),
      trilha('rui', doRui),
      { ...TRILHA_PADRAO, tipo: 'texto', textos: [legenda] },
    ],
  };
}

test('of people with a microphone each, everybody gets the captions of what they say', () => {
  // Rui's clips are captioned in each case. Linked, "é que nós faz" is Ana's, as -33 is below her
  // -20, while "eu asso pão" at -19 beats her -32 and stays his. The card thus loses "EU CAÇO" and
  // keeps "VOCÊ FAZ". Without Ana's words to compare, only "ah" at -70 drops out.
  const casos: [string, Caso, deOutros: string, fica: string | undefined][] = [
    ['linked', {}, 'ah é que nós faz', 'VOCÊ FAZ'],
    ['the other one is muted', { daAna: { mudo: true } }, '', undefined],
    ['before anything is linked', { doRui: { grupo: undefined } }, 'ah é que nós faz', 'VOCÊ FAZ'],
    ['two cameras', { tipo: 'video' }, '', undefined],
    ['nobody has heard the other one', { falas: new Map([['rui', FALAS.get('rui')!]]) }, 'ah', undefined],
  ];
  for (const [caso, { falas = FALAS, ...campos }, deOutros, fica] of casos) {
    const projeto = filme(campos);
    const clipes: Clipe[] = projeto.trilhas[1]!.clipes;
    const linhas = linhasDosOutros(projeto, clipes, falas);
    assert.equal([...linhas.deOutros].map(({ texto }) => texto).join(' '), deOutros, caso);
    // Parts of one card are joined with a bar, so that a card cut in two would not pass for one
    // whole text.
    const restos = [...linhas.repetidas.values()].map((partes) => partes.map(({ texto }) => texto).join('|'));
    assert.deepEqual(restos, fica === undefined ? [] : [fica], caso);
  }
});

test('an answer that only one of two other microphones hears is captioned', () => {
  // Bia's -20 beats Rui's -27 twice, though Ana's -30 doesn't. Bia has no words for the answer,
  // and there Rui's -22 beats Ana's -30, so it stays his.
  const falas = new Map([
    ['ana', [...falar('o que faz', 1, -30), ...falar('eu caço', 4, -30), ...falar('que bom', 6, -30)]],
    ['bia', [...falar('o que faz', 1, -20), ...falar('que bom', 6, -20)]],
    ['rui', [...falar('o que faz', 1, -27), ...falar('eu asso pão', 4, -22), ...falar('que bom', 6, -27)]],
  ]);
  const trilhas = [...falas.keys()].map((caminho): Trilha => {
    const clipe = normalizarClipe({ caminho, saida: 9, _duracaoArquivo: 9, grupo: 'g' });
    return { ...TRILHA_PADRAO, tipo: 'audio', clipes: [clipe] };
  });
  const { deOutros } = linhasDosOutros({ trilhas }, trilhas[2]!.clipes, falas);
  assert.equal([...deOutros].map(({ texto }) => texto).join(' '), 'o que faz que bom');
});

test('a muted camera and its microphones have one set of captions, whoever is captioned first', () => {
  const camera = (mudo: boolean): Trilha => ({
    ...TRILHA_PADRAO,
    clipes: [normalizarClipe({ caminho: 'camera', saida: 6, _duracaoArquivo: 6, grupo: 'g', mudo })],
  });
  const { trilhas } = filme({});
  // Changes the cards that all later calls share, so the calls of `ficam` must come before
  // `_ouvidaEm` is set back to "ana".
  for (const cartela of trilhas[2]!.textos) cartela._ouvidaEm = 'camera';
  const [ana, rui] = trilhas.map(({ clipes }) => clipes);
  const ficam = (mudo: boolean, clipes: Clipe[]): string[] =>
    [...linhasDosOutros({ trilhas: [camera(mudo), ...trilhas] }, clipes, FALAS).repetidas.values()].map(
      (partes) => partes.map(({ texto }) => texto).join('|'),
    );
  assert.deepEqual(ficam(true, ana!), ['EU CAÇO']);
  assert.deepEqual(ficam(true, rui!), ['VOCÊ FAZ']);
  assert.deepEqual(ficam(false, ana!), []);

  // Nor does the camera write over what they have.
  for (const cartela of trilhas[2]!.textos) cartela._ouvidaEm = 'ana';
  // Only the camera has words here, so no levels can be compared: what counts as taken comes from
  // the standing card. "o que" and "ah é" aren't on it and remain the camera's.
  const falas = new Map([['camera', falar('o que você faz ah é eu caço', 1, -20)]]);
  const daCamera = (mudo: boolean): string => {
    const muda = camera(mudo);
    const { deOutros } = linhasDosOutros({ trilhas: [muda, ...trilhas] }, muda.clipes, falas);
    return [...deOutros].map(({ texto }) => texto).join(' ');
  };
  assert.equal(daCamera(true), 'você faz eu caço');
  assert.equal(daCamera(false), '');
});
