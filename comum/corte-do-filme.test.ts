/*
 * Runs `cortarNoFilme` over small projects and reads back what became of their captions and clips.
 * The cut changes the project in place, so each test keeps hold of the normalised tracks, takes
 * the clip to cut out of them and looks at the same objects afterwards. Stretches are given in
 * seconds of the clip's file, captions and clip starts in seconds of the film. No clip sets a
 * speed, so a second cut from the file is a second gone from the film.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FALA } from '../testes/ouvir-e-ver.ts';
import { corrigirPalavras } from './cartelas.ts';
import { cortarNoFilme } from './corte-do-filme.ts';
import { type Cartela, type Clipe, criarNormalizador } from './projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('a struck word leaves its caption with what somebody added beside it, and nothing else goes', () => {
  const casos: [riscada: string, antes: string, depois: string, campos?: Partial<Clipe>][] = [
    ['banana', 'ABACAXI a boa BANANA CAJU', 'ABACAXI CAJU'],
    ['banana', 'Abacaxi, a boa banana, caju.', 'Abacaxi, caju.'],
    ['caju', 'ABACAXI bem maduro BANANA CAJU', 'ABACAXI bem maduro BANANA'],
    ['banana', 'ABACAXI BANANA o cajueirinho', 'ABACAXI o cajueirinho'],
    ['abacaxi', 'abacaxi banana caju', 'banana caju', { reverso: true }],
  ];
  for (const [riscada, texto, depois, campos] of casos) {
    const palavras = FALA.slice(0, 3);
    // Played backwards, the clip's three seconds count from the other end: a word at `de` to `ate`
    // in the file is heard from `3 - ate` to `3 - de`.
    const ditas = palavras.map(({ texto, de, ate }) =>
      campos?.reverso ? { texto, de: 3 - ate, ate: 3 - de } : { texto, de, ate },
    );
    const legenda = { inicio: 0, fim: 3, palavras: null, _ditas: ditas };
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'fala.mp4', saida: 3, ...campos }] },
        { tipo: 'texto', textos: [{ ...legenda, texto, _ditas: corrigirPalavras(legenda, texto) }] },
      ],
    });
    const [trilha, legendas] = [projeto.trilhas[0]!, projeto.trilhas[1]!];
    // One flag for each word at the same index, 0 for the struck one. The stretches built from
    // them hold the kept words alone, and stay in file seconds even when the clip is reversed.
    const mantidas = palavras.map((palavra) => (palavra.texto === riscada ? 0 : 1));
    const trechos = palavras.filter((_, i) => mantidas[i]).map(({ de, ate }) => ({ inicio: de, fim: ate }));
    cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos, fala: { palavras, mantidas } });
    assert.equal(legendas.textos[0]?.texto, depois);
  }
});

test('a caption from an SRT file goes with the phrase that is struck, and the next one keeps its time', () => {
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'fala.mp4', saida: 4 }] },
      {
        tipo: 'texto',
        textos: [
          { texto: 'Abacaxi, banana.', inicio: 0.25, fim: 1.75, origem: 'srt' },
          { texto: 'Caju e damasco.', inicio: 2.25, fim: 3.75, origem: 'srt' },
        ],
      },
    ],
  });
  const fala = { palavras: FALA, mantidas: FALA.map((_, i) => (i < 2 ? 0 : 1)) };
  // The first 2.2 seconds go, so the second caption moves from 2.25 to 0.05 and its end from 3.75
  // to 1.55.
  const trechos = [{ inicio: 2.2, fim: 4 }];
  cortarNoFilme({ trilhas }, { trilha: trilhas[0]!, clipe: trilhas[0]!.clipes[0]!, trechos, fala });
  const ficaram = trilhas[1]!.textos.map(({ texto, inicio, fim }) => [texto, inicio, fim]);
  assert.deepEqual(ficaram, [['Caju e damasco.', 0.05, 1.55]]);
});

test('a caption that a trim has left behind its words loses the struck one', () => {
  // Two neighbouring words with their times counted from the first of them, as `_ditas` is here
  // relative to the caption's start.
  const duas = (i: number) =>
    FALA.slice(i, i + 2).map(({ texto, de, ate }) => ({
      texto,
      de: de - FALA[i]!.de,
      ate: ate - FALA[i]!.de,
    }));
  // The trim starts at 0.7 of the file, so the caption at film second 2.25 lies over file second
  // 2.95, while `_ouvidaAos` still says 2.25. Going by its place alone would look for the wrong
  // words.
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'fala.mp4', entrada: 0.7, saida: 4 }] },
      {
        tipo: 'texto',
        textos: [
          { texto: 'ABACAXI BANANA', inicio: 0.25, fim: 1.75, _ditas: duas(0), _ouvidaAos: 0.25 },
          { texto: 'CAJU DAMASCO', inicio: 2.25, fim: 3.75, _ditas: duas(2), _ouvidaAos: 2.25 },
        ],
      },
    ],
  });
  const trilha = trilhas[0]!;
  const fala = { palavras: FALA, mantidas: FALA.map(({ texto }) => (texto === 'caju' ? 0 : 1)) };
  const trechos = [
    { inicio: 0.7, fim: 1.8 },
    { inicio: 3.2, fim: 4 },
  ];
  cortarNoFilme({ trilhas }, { trilha, clipe: trilha.clipes[0]!, trechos, fala });
  assert.deepEqual(
    trilhas[1]!.textos.map(({ texto }) => texto),
    ['ABACAXI BANANA', 'DAMASCO'],
  );
});

test('a caption follows the clip that says it, where another piece of the file is heard at once', () => {
  const legenda = { texto: 'HORTELÃ', inicio: 12.2, fim: 13, _ouvidaEm: 'fala.mp4' };
  // `cortado` is the index of the track whose clip is cut, `inicio` where the caption must then
  // begin.
  const casos: [caso: string, legenda: Partial<Cartela>, cortado: number, inicio: number][] = [
    ['said by the clip that is cut', { ...legenda, _ouvidaAos: 12.2 }, 1, 9.2],
    ['said by the other', { ...legenda, _ouvidaAos: 14.7 }, 1, 12.2],
    ['said by the other, which is cut', { ...legenda, _ouvidaAos: 14.7 }, 0, 11.7],
    ['an older one, which may be either', legenda, 1, 9.2],
  ];
  for (const [caso, textos, cortado, inicio] of casos) {
    // At film second 12.2 both clips sound: the first plays 13.5 + 1.2 = 14.7 of the file, the
    // second 5 + 7.2 = 12.2. `_ouvidaAos` picks between them.
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'fala.mp4', inicio: 11, entrada: 13.5, saida: 20 }] },
        { clipes: [{ caminho: 'fala.mp4', inicio: 5, entrada: 5, saida: 13.5 }] },
        { tipo: 'texto', textos: [textos] },
      ],
    });
    const trilha = projeto.trilhas[cortado]!;
    // Each clip uses only what lies inside its trim. The second loses 5 to 6 and 8 to 10 before
    // the caption, three seconds, so 12.2 becomes 9.2; the first loses 13.5 to 14, so 12.2 becomes
    // 11.7.
    const trechos = [
      { inicio: 6, fim: 8 },
      { inicio: 10, fim: 13 },
      { inicio: 14, fim: 20 },
    ];
    cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos });
    assert.equal(projeto.trilhas[2]!.textos[0]?.inicio, inicio, caso);
  }
});

test('after a cut under a transition, one caption is read at a time', () => {
  const { trilhas } = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'fala.mp4', saida: 6 },
          { caminho: 'fala.mp4', inicio: 5.5, entrada: 6, saida: 12 },
        ],
      },
      {
        tipo: 'texto',
        textos: [
          { texto: 'FIGO', inicio: 5, fim: 5.8, _ouvidaEm: 'fala.mp4' },
          { texto: 'GOIABA', inicio: 6.2, fim: 7, _ouvidaEm: 'fala.mp4' },
        ],
      },
    ],
  });
  const [trilha, legendas] = [trilhas[0]!, trilhas[1]!];
  // The second clip loses its first 0.6 seconds, which brings GOIABA from 6.2 to 5.6. FIGO would
  // last until 5.8, so it ends at 5.6 instead.
  cortarNoFilme({ trilhas }, { trilha, clipe: trilha.clipes[1]!, trechos: [{ inicio: 6.6, fim: 12 }] });
  assert.deepEqual(
    legendas.textos.map(({ inicio, fim }) => [inicio, fim]),
    [
      [5, 5.6],
      [5.6, 6.4],
    ],
  );
});

test('the next clip never begins before the last piece, however short that is', () => {
  const { trilhas } = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'fala.mp4', saida: 6 },
          { caminho: 'fala.mp4', inicio: 5, entrada: 6, saida: 12 },
        ],
      },
    ],
  });
  const trilha = trilhas[0]!;
  const trechos = [
    { inicio: 0, fim: 2 },
    { inicio: 5.5, fim: 6 },
  ];
  cortarNoFilme({ trilhas }, { trilha, clipe: trilha.clipes[0]!, trechos });
  // The cut removes 3.5 seconds, which alone would put the next clip at 1.5, before the last piece
  // at 2. That piece lasts 0.5 seconds and ends at 2.5; the overlap shrinks from 1 second to 0.4,
  // a share of the piece's length, which gives 2.1.
  assert.deepEqual(
    trilha.clipes.map(({ entrada, inicio }) => [entrada, inicio]),
    [
      [0, 0],
      [5.5, 2],
      [6, 2.1],
    ],
  );
});
