import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FALA } from '../../testes/ouvir-e-ver.ts';
import { corrigirPalavras } from '../cartelas.ts';
import { vaosEntre } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import {
  type Cartela,
  type Clipe,
  criarNormalizador,
  fimDoClipe,
  type Trilha,
  trechoDoClipe,
} from '../projeto.ts';
import { cortarNoFilme, tirarDoFilme } from './no-filme.ts';
import { cortarVariosNoFilme } from './varios.ts';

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
  const trechos = [{ inicio: 2.2, fim: 4 }];
  cortarNoFilme({ trilhas }, { trilha: trilhas[0]!, clipe: trilhas[0]!.clipes[0]!, trechos, fala });
  const ficaram = trilhas[1]!.textos.map(({ texto, inicio, fim }) => [texto, inicio, fim]);
  assert.deepEqual(ficaram, [['Caju e damasco.', 0.05, 1.55]]);
});

test('a caption that a trim has left behind its words loses the struck one', () => {
  const duas = (i: number) =>
    FALA.slice(i, i + 2).map(({ texto, de, ate }) => ({
      texto,
      de: de - FALA[i]!.de,
      ate: ate - FALA[i]!.de,
    }));
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'fala.mp4', entrada: 0.7, saida: 4 }] },
      {
        tipo: 'texto',
        textos: [
          { texto: 'ABACAXI BANANA', inicio: 0.25, fim: 1.75, _ditas: duas(0), _ouvidaAos: 0.25 },
          { texto: 'CAJU DAMASCO', inicio: 2.25, fim: 3.75, _ditas: duas(2), _ouvidaAos: 2.25 },
        ].map((legenda) => ({ ...legenda, _ouvidaEm: 'fala.mp4' })),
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
  const casos: [caso: string, legenda: Partial<Cartela>, cortado: number, inicio: number][] = [
    ['said by the clip that is cut', { ...legenda, _ouvidaAos: 12.2 }, 1, 9.2],
    ['said by the other', { ...legenda, _ouvidaAos: 14.7 }, 1, 12.2],
    ['said by the other, which is cut', { ...legenda, _ouvidaAos: 14.7 }, 0, 9.2],
    ['an older one, which may be either', legenda, 1, 9.2],
  ];
  for (const [caso, textos, cortado, inicio] of casos) {
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'fala.mp4', inicio: 4.5, entrada: 7, saida: 20 }] },
        { clipes: [{ caminho: 'fala.mp4', inicio: 5, entrada: 5, saida: 13.5 }] },
        { tipo: 'texto', textos: [textos] },
      ],
    });
    const trilha = projeto.trilhas[cortado]!;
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
  assert.deepEqual(
    trilha.clipes.map(({ entrada, inicio }) => [entrada, inicio]),
    [
      [0, 0],
      [5.5, 2],
      [6, 2.1],
    ],
  );
});

/** "praia 2-6" is a clip that lies there; "fade" behind it, a transition into the next one. */
function clipesDe(escritos: readonly string[]): object[] {
  return escritos.map((escrito) => {
    const [nome, tempos = '', transicao = 'corte'] = escrito.split(' ');
    const [inicio = 0, fim = 0] = tempos.split('-').map(Number);
    const campos = { transicao, transicaoDuracao: 0.4, _duracaoArquivo: 60 };
    return { caminho: `${nome}.mp4`, inicio, saida: fim - inicio, ...campos };
  });
}

function escrever(trilha: Trilha): string[] {
  return trilha.clipes.map((clipe) => {
    const [inicio, fim] = [clipe.inicio, fimDoClipe(clipe)].map((t) => arredondar(t, 2));
    return `${clipe.caminho.slice(0, -4)} ${inicio}-${fim}${clipe.transicao === 'corte' ? '' : ' fade'}`;
  });
}

test('what begins over a film that is cut, or behind it, keeps to its moment', () => {
  const casos: [caso: string, tipo: string, antes: string[], depois: string[]][] = [
    ['pictures', 'video', ['a 1-2', 'b 4-6', 'c 9-11', 'd 12-14'], ['a 1-2', 'b 3-5', 'c 6-8', 'd 9-11']],
    ['behind the film', 'video', ['a 20-22', 'b 23-24'], ['a 17-19', 'b 20-21']],
    ['the earlier one gives way', 'video', ['a 1-6', 'b 6-9', 'c 10-11'], ['a 1-4', 'b 4-7', 'c 7-8']],
    ['a transition stays', 'video', ['a 1-6 fade', 'b 5.6-9'], ['a 1-4 fade', 'b 3.6-7']],
    ['one inside of another', 'video', ['a 1-16', 'b 6-7'], ['a 1-16', 'b 4-5']],
    ['seen over the cut alone', 'video', ['a 3-4', 'b 4-9'], ['b 3-8']],
    ['effects', 'audio', ['a 3.2-3.6', 'b 4-4.5', 'c 9-11'], ['a 3-3.4', 'b 3-3.5', 'c 6-8']],
    ['a song', 'audio', ['a 0-20', 'b 5.5-6'], ['a 0-20', 'b 3.5-4']],
    ['an effect behind a song', 'audio', ['a 0-5', 'b 5.5-6'], ['a 0-5', 'b 3.5-4']],
    ['a song that was divided', 'audio', ['a 0-6', 'a 6-12'], ['a 0-6', 'a 6-12']],
    ['a narration over several clips', 'audio', ['a 6-18'], ['a 4-16']],
  ];
  const pausas = [
    [0, 3],
    [5, 7],
    [8, 10],
  ].map(([inicio = 0, fim = 0]) => ({ inicio, fim }));
  for (const [caso, tipo, antes, depois] of casos)
    for (const trancada of [false, true]) {
      const projeto = normalizar({
        trilhas: [
          { tipo: 'video', clipes: clipesDe(['fala 0-10', 'fim 10-20']) },
          { tipo, trancada, clipes: clipesDe(antes) },
        ],
      });
      const [trilha, outra] = projeto.trilhas;
      cortarNoFilme(projeto, { trilha: trilha!, clipe: trilha!.clipes[0]!, trechos: pausas });
      assert.deepEqual(escrever(outra!), trancada ? antes : depois, caso);
    }
});

test('a cut narration takes the film below along only as far as it reaches', () => {
  const casos: [filme: string[], voz: string[], depois: [filme: string[], voz: string[]]][] = [
    [
      ['a 0-6', 'b 6-12', 'c 12-20'],
      ['voz 0-10', 'mais 10-14'],
      [
        ['a 0-4', 'b 4-10', 'c 10-18'],
        ['voz 0-1', 'voz 1-8', 'mais 8-12'],
      ],
    ],
    [
      ['a 0-30', 'b 30-40'],
      ['voz 5-15', 'mais 32-34'],
      [
        ['a 0-30', 'b 30-40'],
        ['voz 5-6', 'voz 6-13', 'mais 32-34'],
      ],
    ],
  ];
  for (const [filme, voz, depois] of casos)
    for (const emendar of [false, true]) {
      const projeto = normalizar({
        trilhas: [{ clipes: clipesDe(filme) }, { tipo: 'audio', clipes: clipesDe(voz) }],
      });
      const trilha = projeto.trilhas[1]!;
      const trechos = [
        { inicio: 0, fim: 1 },
        { inicio: 3, fim: 10 },
      ];
      cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos, emendar });
      assert.deepEqual(projeto.trilhas.map(escrever), depois);
    }
});

test('a gap is closed behind the cut only where nothing else is seen or heard in it', () => {
  const casos: [tipo: string, outros: string[], filme: string[], outrosDepois: string[]][] = [
    ['video', [], ['fala 0-2', 'fim 2-6'], []],
    ['video', ['mar 0-20'], ['fala 0-2', 'fim 2-6'], ['mar 0-20']],
    ['video', ['mar 5-6', 'sol 6-8'], ['fala 0-2', 'fim 6-10'], ['mar 3-4', 'sol 4-6']],
    ['audio', ['voz 5-8'], ['fala 0-2', 'fim 6-10'], ['voz 3-6']],
  ];
  for (const [tipo, outros, filme, outrosDepois] of casos) {
    const projeto = normalizar({
      trilhas: [{ clipes: clipesDe(['fala 0-4', 'fim 8-12']) }, { tipo, clipes: clipesDe(outros) }],
    });
    const trilha = projeto.trilhas[0]!;
    const trechos = [{ inicio: 0, fim: 2 }];
    cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos, emendar: true });
    assert.deepEqual(projeto.trilhas.map(escrever), [filme, outrosDepois]);
  }
});

test('a voice that goes on over the next shot leaves no black behind the cut', () => {
  const grupo = 'g';
  const projeto = normalizar({
    trilhas: [
      { clipes: clipesDe(['fala 0-10', 'mar 10-16']).map((clipe, i) => (i ? clipe : { ...clipe, grupo })) },
      { tipo: 'audio', clipes: clipesDe(['fala 0-14']).map((clipe) => ({ ...clipe, grupo })) },
    ],
  });
  const trilha = projeto.trilhas[0]!;
  const trechos = [
    { inicio: 0, fim: 4 },
    { inicio: 6, fim: 10 },
  ];
  cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos, emendar: true });
  assert.deepEqual(projeto.trilhas.map(escrever), [
    ['fala 0-4', 'fala 4-8', 'mar 8-14'],
    ['fala 0-4', 'fala 4-12'],
  ]);
});

test('a clip inside of the one that is cut stays inside, and what follows moves up', () => {
  const projeto = normalizar({ trilhas: [{ clipes: clipesDe(['fala 0-10', 'dentro 1-2', 'fim 10-12']) }] });
  const trilha = projeto.trilhas[0]!;
  const trechos = [
    { inicio: 0, fim: 4 },
    { inicio: 6, fim: 10 },
  ];
  cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos });
  assert.deepEqual(escrever(trilha), ['fala 0-4', 'dentro 1-2', 'fala 4-8', 'fim 8-10']);
});

test('a title over a clip that is cut out whole begins with what is left under it', () => {
  const projeto = normalizar({
    trilhas: [
      { clipes: clipesDe(['um 0-4', 'dois 4-6', 'tres 6-9']) },
      { tipo: 'texto', textos: [{ texto: 'Título', inicio: 5, fim: 8 }] },
    ],
  });
  const trilha = projeto.trilhas[0]!;
  tirarDoFilme(projeto, { trilha, clipe: trilha.clipes[1]! });
  const [titulo] = projeto.trilhas[1]!.textos;
  assert.deepEqual([titulo?.inicio, titulo?.fim], [4, 6]);
});

test('a title over photos keeps to the words of a narration that is cut, and to its photo when a note goes whole', () => {
  const casos: [voz: [number, number], trechos: [number, number][], antes: number[], depois: number[]][] = [
    [
      [0, 20],
      [
        [0, 5],
        [8, 20],
      ],
      [8.5, 9.9],
      [5.5, 6.9],
    ],
    [
      [0, 20],
      [
        [0, 5],
        [8, 20],
      ],
      [6, 9],
      [5, 6],
    ],
    // Most of what it lay over is gone, and the next photo has nothing to do with it.
    [
      [0, 20],
      [
        [0, 5.5],
        [9.5, 20],
      ],
      [5.2, 7.7],
      [5.2, 6.2],
    ],
    [[5, 8], [], [6, 7.5], [5.4, 6.9]],
  ];
  for (const [[inicio, fim], trechos, antes, depois] of casos) {
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: [0, 5, 10, 15].map((t) => ({ caminho: `${t}.jpg`, inicio: t, congelar: 5 })) },
        { tipo: 'audio', clipes: [{ caminho: 'voz.wav', inicio, saida: fim - inicio }] },
        { tipo: 'texto', textos: [{ texto: 'Sintra', inicio: antes[0], fim: antes[1] }] },
      ],
    });
    const trilha = trilhas[1]!;
    const pedido = {
      trilha,
      clipe: trilha.clipes[0]!,
      trechos: trechos.map(([de, ate]) => ({ inicio: de, fim: ate })),
    };
    cortarVariosNoFilme({ trilhas }, [pedido]);
    assert.deepEqual(
      trilhas[2]!.textos.map((titulo) => [titulo.inicio, titulo.fim]),
      [depois],
    );
  }
});

test('titles and films leave with the struck words that they lay over, but not with a pause beside them', () => {
  const ditas = 'lá vem eu vou eu vou lá eu vou já'.split(' ');
  const palavras = [0, 1, 2, 3, 8, 9, 10, 11, 12, 13].map((t, i) => ({
    texto: ditas[i]!,
    de: t + 0.2,
    ate: t + 0.8,
  }));
  type Caso = [saem: [number, number], lugar: [number, number], titulo: number[][], imagem: number[][]];
  const casos: Caso[] = [
    [[8, 11], [8, 10.6], [], []],
    [[8, 11], [7, 10.6], [[7, 8]], [[7, 10.6]]],
    [[3, 8], [3.8, 6.8], [[3, 6]], [[3, 6]]],
    // It opens the film.
    [[0, 3], [0, 2.5], [[0, 2.5]], [[0, 2.5]]],
    // A false start: the next phrase says it again.
    [[2, 4], [2, 3.8], [[2, 3.8]], [[2, 3.8]]],
  ];
  for (const [[de, ate], [inicio, fim], titulo, imagem] of casos) {
    const mar = { caminho: 'mar.mp4', inicio, saida: fim - inicio };
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'fala.mp4', saida: 14 }] },
        { clipes: [{ ...mar, grupo: 'g' }] },
        { tipo: 'audio', clipes: [{ ...mar, grupo: 'g' }] },
        { clipes: [mar], trancada: true },
        { tipo: 'texto', textos: [{ texto: 'Título', inicio, fim }] },
      ],
    });
    const fala = { palavras, mantidas: palavras.map((dita) => (de < dita.de && dita.de < ate ? 0 : 1)) };
    const trechos = [
      { inicio: 0, fim: de },
      { inicio: ate, fim: 14 },
    ].filter((trecho) => trecho.fim > trecho.inicio);
    cortarNoFilme({ trilhas }, { trilha: trilhas[0]!, clipe: trilhas[0]!.clipes[0]!, trechos, fala });
    assert.deepEqual(
      trilhas
        .slice(1)
        .map(({ clipes, textos }) =>
          [...clipes.map(trechoDoClipe), ...textos].map((um) => [um.inicio, um.fim]),
        ),
      [imagem, imagem, [[inicio, fim]], titulo],
      `${inicio}-${fim}`,
    );
  }
});

test('the separated sound of a talk stays whole when the clip behind a transition is cut out', () => {
  const ligados = clipesDe(['um 0-4 fade', 'dois 3.6-6', 'tres 6-9']).map((clipe, i) => ({
    ...clipe,
    grupo: `g${i}`,
  }));
  const projeto = normalizar({
    trilhas: [{ clipes: ligados }, { tipo: 'audio', clipes: ligados }],
  });
  const trilha = projeto.trilhas[0]!;
  tirarDoFilme(projeto, { trilha, clipe: trilha.clipes[1]! });
  for (const uma of projeto.trilhas) assert.deepEqual(escrever(uma), ['um 0-4 fade', 'tres 3.6-6.6']);
});

test('cuts that follow one another leave the film that one cut of them all leaves', () => {
  const pausas = [2, 5, 9, 14].map((inicio) => ({ inicio, fim: inicio + 1.5 }));
  const cortar = (vezes: (typeof pausas)[]): string[][] => {
    const projeto = normalizar({
      trilhas: [
        { clipes: clipesDe(['fala 0-20', 'fim 20-30']) },
        { clipes: clipesDe(['a 1-4.5 fade', 'b 4.1-7', 'c 9.5-12', 'd 12-21', 'e 21-24']) },
        { tipo: 'audio', clipes: clipesDe(['x 2.2-3', 'y 5.1-5.6', 'canção 8-29']) },
      ],
    });
    const trilha = projeto.trilhas[0]!;
    for (const vez of vezes)
      for (const clipe of trilha.clipes.filter(({ caminho }) => caminho === 'fala.mp4')) {
        const trechos = vaosEntre(vez, 0, 20);
        cortarNoFilme(projeto, { trilha, clipe, trechos });
      }
    return projeto.trilhas.map(escrever);
  };
  const deUmaVez = cortar([pausas]);
  assert.deepEqual(cortar(pausas.map((uma) => [uma])), deUmaVez);
  assert.deepEqual(cortar(pausas.map((uma) => [uma]).reverse()), deUmaVez);
});
