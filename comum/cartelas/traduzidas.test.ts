/*
 * Checks how translated subtitle lines keep to the speech of a recording after clips are cut. The
 * first test takes captions and lines through a whole change of the film: what each line
 * translates is noted first, then a clip goes, and the cards are moved after it. The second asks
 * about a single line against different clips, where the answer may be a delay, null or undefined.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dizer } from '../../testes/palavras.ts';
import { type Clipe, normalizarClipe, normalizarTexto, TRILHA_PADRAO } from '../projeto.ts';
import { acompanharFilme } from './com-o-filme.ts';
import { levarDeixadas } from './deixadas.ts';
import { notarLugar } from './onde-se-fala.ts';
import { criarOndeTraduz, criarTraduzido } from './traduzidas.ts';

test('the line of a subtitle file goes with the sentence that it translates', () => {
  const palavras = dizer('um dois três quatro cinco seis sete oito', 0, 1);
  const legendas = palavras.map(({ texto, de }) =>
    normalizarTexto({
      texto,
      inicio: de,
      fim: de + 1,
      palavras: [{ texto, de: 0, ate: 1, ouvida: texto, aos: [de, de + 1] }],
      _ouvidaEm: 'voz',
    }),
  );
  // Noted while the captions still stand at the seconds of the file where they are said. The line
  // at 4 to 6 thus remembers those seconds of "voz".
  const traduzido = criarTraduzido(legendas);
  const linhas = ['First second', 'Third fourth', 'Fifth sixth', 'Seventh eighth'].map((texto, i) => {
    const quando = { inicio: 2 * i, fim: 2 * i + 2 };
    return normalizarTexto({ texto, ...quando, origem: 'srt', posicao: 'topo', _traduz: traduzido(quando) });
  });
  // Plays two seconds of the file from `entrada`. Below, seconds 2 to 4 are skipped, so "cinco
  // seis" is heard at 2 to 4 while its line still stands at 4 to 6.
  const clipe = (inicio: number, entrada: number) =>
    normalizarClipe({ caminho: 'voz', _duracaoArquivo: 8, inicio, entrada, saida: entrada + 2 });
  // The studio has deleted "três quatro", and left all cards where they were.
  const video = { ...TRILHA_PADRAO, clipes: [clipe(0, 0), clipe(2, 4), clipe(4, 6)] };
  const texto = { ...TRILHA_PADRAO, tipo: 'texto' as const, textos: [...legendas, ...linhas] };
  const projeto = { trilhas: [video, texto] };

  // "sete oito" goes with its captions, from under the line of "cinco seis".
  const levarCartelas = acompanharFilme(projeto);
  // `acompanharFilme` has to be called before the clip goes, since what it returns moves the cards
  // by what changed in between.
  video.clipes.pop();
  levarCartelas();
  levarDeixadas(projeto, new Map([['voz', palavras]]));

  const restam = texto.textos.filter(({ origem }) => origem === 'srt');
  assert.deepEqual(
    restam.map((linha) => `${linha.inicio}-${linha.fim} ${linha.texto}`),
    ['0-2 First second', '2-4 Fifth sixth'],
  );

  // Where a hand has put captions or lines, these tell nothing of each other.
  const movidas = legendas.map((uma) => ({ ...uma, _afastada: 2 }));
  assert.equal(criarTraduzido(movidas)({ inicio: 0, fim: 2 }), undefined);
  // Once a hand has placed the line, what it translates is forgotten, and its place alone counts.
  notarLugar(projeto, restam[0]!, 2);
  assert.equal(restam[0]!._traduz, undefined);
});

test('a line that somebody has changed, and one of which only some words are left, go by their place', () => {
  const toca = (inicio: number, entrada: number, saida: number, caminho = 'voz') =>
    normalizarClipe({ caminho, inicio, entrada, saida });
  // The line's middle word is said at second 5 of the file, one second after the line begins.
  const _traduz = { arquivo: 'voz', inicio: 4, fim: 6, aos: 5, em: 1, dura: 2 };
  // When late, the clip plays second 5 at 5 - 3 = 2, while the line expects it at 4 + 1 = 5: 3
  // seconds. Null means that the same recording plays there without these words; undefined leaves
  // the line to its place.
  const casos: [caso: string, clipes: Clipe[], fim: number, atraso: number | null | undefined][] = [
    ['in its place', [toca(0, 0, 8)], 6, undefined],
    ['late', [toca(0, 3, 8)], 6, 3],
    ['said no more', [toca(0, 0, 3.9), toca(3.9, 6, 9)], 6, null],
    ['its end is cut out', [toca(0, 3, 5.5)], 6, undefined],
    ['longer than it came', [toca(0, 3, 8)], 7, undefined],
    ['the recording is gone', [toca(0, 0, 8, 'outra')], 6, undefined],
  ];
  for (const [caso, clipes, fim, atraso] of casos) {
    // The answer is passed on as it is when there is no clip, because the strict comparison must
    // tell null from undefined.
    const onde = criarOndeTraduz(clipes)(normalizarTexto({ texto: 'Third fourth', inicio: 4, fim, _traduz }));
    assert.equal(onde ? onde.atraso : onde, atraso, caso);
  }
});
