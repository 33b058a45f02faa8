/*
 * Pins the exact Portuguese sentences that `problemasDoProjeto` returns for faulty projects, and
 * that sound ones return none. Two helpers wrap a single clip or card in an otherwise empty
 * project, so tables of cases can pair an input with its whole list of sentences. The lists are
 * compared entire and in order, so a reworded sentence, a changed limit or a reordered option in
 * the imported tables shows up here as a failure. The last tests cover what single items can't:
 * the fixed order of checks, agreement with the normaliser, and the walk through a whole project.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, normalizarTexto } from './itens.ts';
import { problemasDoProjeto } from './validar.ts';

/**
 * The caller hands in these two lists, so short ones do here. The sentences quote them as the
 * options, in this order.
 */
const IDS = { transicoes: ['corte', 'fade'], movimentos: ['nenhum', 'aproximar'] };

/**
 * The track around the clip has no other field, and absent fields are skipped, so each sentence
 * comes from the clip itself.
 */
const doClipe = (clipe: unknown): string[] => problemasDoProjeto({ trilhas: [{ clipes: [clipe] }] }, IDS);
const daCartela = (cartela: unknown): string[] =>
  problemasDoProjeto({ trilhas: [{ textos: [cartela] }] }, IDS);

/**
 * Besides heading the expected sentences, its length is what the test of the order cuts off each
 * one.
 */
const C = 'trilhas[0].clipes[0]';
const T = 'trilhas[0].textos[0]';
/**
 * Whole-card animations come first, then the keys of `ESTILOS`, in the order in which the
 * validator joins them. An animation that is added or moved there must be added or moved here too.
 */
const ANIMACOES =
  'nenhuma, surgir, subir, maquina, karaoke, destaque, pop, impacto, onda, vultren, capsula, neon, elastico, ' +
  'deslizar, cinema, adesivo, salto, virar, acumular, digitar, preencher, tarja, cascata, girar, queda, varrer, ' +
  'pulsar, piscar, cortina, iris, gigante, extrusao, letras, brilho, carimbar, persiana, bolha, eco';
const EFEITOS =
  'nenhum, tremor, pulo, mola, queda, chicote, glitch, batida, flutuar, balanco, soco, respirar, carimbo, ' +
  'pendulo, orbita';
/**
 * Ends the sentence for text that can't be parsed, which is told once for the whole envelope.
 * Values that parse but lie out of range get a sentence each instead.
 */
const ENVELOPE = 'não é um envelope — escreva "tempo:valor,tempo:valor", ex. "0:0,1.5:1,6:1,8:0"';
const GIRO = 'não existe — opções: 0, 90, 180, 270 (graus; para ângulo livre use chaves[].rotacao)';

test('what a clip may hold passes, and what it may not is told with the way out', () => {
  // Numbers may come as text, so '2' passes, but `true` and [1] are refused rather than converted.
  // A `saida` of 'fim' gets the range sentence alone: it reads as NaN, and NaN <= 0 is false, so
  // the comparison with `entrada` stays silent. 'constructor' is refused because options are
  // compared one by one, not looked up as keys of an object. A key at `t` -1 passes, since cuts
  // leave keys before the clip's start.
  const casos: [clipe: unknown, problemas: string[]][] = [
    [{}, []],
    [null, [`${C} não é um clipe (objeto)`]],
    [{ velocidade: '2' }, []],
    [{ velocidade: 'dois' }, [`${C}.velocidade="dois" fora da faixa — use 0.25 a 4 (0,25× a 4×)`]],
    [{ velocidade: true }, [`${C}.velocidade=true fora da faixa — use 0.25 a 4 (0,25× a 4×)`]],
    [{ velocidade: [1] }, [`${C}.velocidade=[1] fora da faixa — use 0.25 a 4 (0,25× a 4×)`]],
    [{ inicio: -1 }, [`${C}.inicio=-1 fora da faixa — use 0 a 1000000 segundos`]],
    [{ saida: '', girar: '', transicao: '', recorte: null, chroma: null, chaves: null }, []],
    [
      { saida: 2, entrada: 3 },
      [`${C}: saida=2 tem de ser MAIOR que entrada=3 (o trecho precisa ter duração)`],
    ],
    [
      { saida: '1', entrada: '1.0' },
      [`${C}: saida=1 tem de ser MAIOR que entrada=1.0 (o trecho precisa ter duração)`],
    ],
    [{ saida: 0 }, [`${C}: saida=0 tem de ser MAIOR que entrada=0 (o trecho precisa ter duração)`]],
    [{ saida: 'fim' }, [`${C}.saida="fim" fora da faixa — use 0 a 1000000 segundos`]],
    [{ girar: '90' }, []],
    [{ girar: 90.5 }, [`${C}.girar=90.5 ${GIRO}`]],
    [{ girar: true }, [`${C}.girar=true ${GIRO}`]],
    [{ congelar: 600 }, []],
    [{ congelar: 601 }, [`${C}.congelar=601 fora da faixa — use 0 a 600 segundos`]],
    [{ esticarX: 99 }, []],
    [{ transicao: 'constructor' }, [`${C}.transicao="constructor" não existe — opções: corte, fade`]],
    [{ movimento: 1 }, [`${C}.movimento=1 não existe — opções: nenhum, aproximar`]],
    [{ envelopeVelocidade: ' 0 : 0.1 , 1.5 : 8 ' }, []],
    [
      { envelopeVelocidade: '0:1,2:9,3:0.05' },
      [
        `${C}.envelopeVelocidade: valor 9 fora da faixa — use 0.1 a 8`,
        `${C}.envelopeVelocidade: valor 0.05 fora da faixa — use 0.1 a 8`,
      ],
    ],
    ...['-1:0', '.5:1', '0:1e3', '0:1,', '0:1;2:1', 'sobe'].map((texto): [unknown, string[]] => [
      { envelopeVelocidade: texto },
      [`${C}.envelopeVelocidade="${texto}" ${ENVELOPE}`],
    ]),
    [{ envelopeVelocidade: 5 }, [`${C}.envelopeVelocidade=5 ${ENVELOPE}`]],
    [
      { recorte: 'pessoa' },
      [`${C}.recorte tem de ser um objeto {modo, mascara, inverter, suavizar, expandir} ou null`],
    ],
    [
      { recorte: { modo: 'gato', suavizar: 11, expandir: -6 } },
      [
        `${C}.recorte.modo="gato" não existe — opções: pessoa, objeto, rapido`,
        `${C}.recorte.suavizar=11 fora da faixa — use 0 a 10 px`,
        `${C}.recorte.expandir=-6 fora da faixa — use -5 a 5 px`,
      ],
    ],
    [{ chroma: [] }, [`${C}.chroma tem de ser um objeto {cor, similaridade, suavidade, despill} ou null`]],
    [{ chroma: { cor: '00ff00' } }, []],
    [
      { chroma: { cor: '#0f0', similaridade: 0 } },
      [
        `${C}.chroma.cor="#0f0" não é uma cor — use "#RRGGBB", ex. "#00FF00"`,
        `${C}.chroma.similaridade=0 fora da faixa — use 0.01 a 0.6`,
      ],
    ],
    [{ chaves: {} }, [`${C}.chaves tem de ser uma lista [{t, escala, x, y, rotacao, opacidade}]`]],
    [{ chaves: [null, { t: -1 }, { t: 1, curva: null }] }, []],
    [
      { chaves: [{ escala: 1 }, { escala: 0, curva: 'reta' }] },
      [
        `${C}.chaves[1].escala=0 fora da faixa — use 0.1 a 8`,
        `${C}.chaves[1].curva="reta" não existe — opções: linear, entrar, sair, ambos`,
      ],
    ],
  ];
  for (const [clipe, problemas] of casos) assert.deepEqual(doClipe(clipe), problemas);
});

test('what a card may hold passes, and what it may not is told with the way out', () => {
  // `fim` is compared only when `inicio` is there too. Unlike a clip's `saida`, 'logo' fails in
  // that comparison: it reads as NaN, and the check asks for !(NaN > 2), which is true. 'neon' and
  // 'eco' are animations, yet refused as `estilo` and `sfx`, for each field has its own list.
  const casos: [cartela: unknown, problemas: string[]][] = [
    [{ fim: 1 }, []],
    [7, [`${T} não é uma cartela (objeto)`]],
    [{ posicao: 'meio' }, [`${T}.posicao="meio" não existe — opções: topo, centro, baixo`]],
    [{ estilo: 'neon' }, [`${T}.estilo="neon" não existe — opções: contorno, caixa, sombra`]],
    [{ animacao: 'onda', sfx: 'tremor' }, []],
    [{ animacao: 'pula' }, [`${T}.animacao="pula" não existe — opções: ${ANIMACOES}`]],
    [
      { sfx: 'eco', tamanho: 3 },
      [`${T}.sfx="eco" não existe — opções: ${EFEITOS}`, `${T}.tamanho=3 fora da faixa — use 0.4 a 2.5`],
    ],
    [{ inicio: 2, fim: '2' }, [`${T}: fim=2 tem de ser MAIOR que inicio=2`]],
    [{ inicio: 2, fim: 'logo' }, [`${T}: fim=logo tem de ser MAIOR que inicio=2`]],
  ];
  for (const [cartela, problemas] of casos) assert.deepEqual(daCartela(cartela), problemas);
});

test('a clip with every fault tells them in one fixed order', () => {
  // The fields stand in the reverse of the expected order, so sentences that followed the record's
  // own key order would fail.
  const clipe = {
    chaves: 1,
    chroma: 1,
    recorte: 1,
    envelopeVelocidade: 1,
    movimento: 1,
    transicao: 1,
    vinheta: 2,
    limparIA: 2,
    congelar: -1,
    transicaoDuracao: 3,
    opacidade: 2,
    volume: 3,
    girar: 1,
    saida: -1,
    inicio: -1,
    entrada: -1,
    velocidade: 9,
  };
  // Reduces each sentence to its field, such as '.velocidade', or to ':' for the one that compares
  // `saida` with `entrada`. A sentence of another shape becomes undefined and fails the
  // comparison.
  const campos = doClipe(clipe).map((problema) => /^(?:\.\w+|:)/.exec(problema.slice(C.length))?.[0]);
  // Seventeen fields give eighteen entries: `saida` -1 is out of range and also not greater than
  // `entrada` -1. The run from '.volume' to '.vinheta' follows the order of `LIMITES.clipe`.
  assert.deepEqual(campos, [
    ...['.velocidade', '.entrada', '.inicio', '.saida', ':', '.girar', '.volume', '.opacidade'],
    ...['.transicaoDuracao', '.congelar', '.limparIA', '.vinheta', '.transicao', '.movimento'],
    ...['.envelopeVelocidade', '.recorte', '.chroma', '.chaves'],
  ]);
});

test('what the normaliser has completed passes', () => {
  // Unrepaired, `saida` 0 and `girar` 45 would each be refused, as would the card's `tamanho` 7
  // and its end at 1 before its start at 9. The normaliser's repairs must therefore land within
  // the strict limits.
  const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 0, girar: 45, recorte: {}, chroma: {} });
  const cartela = normalizarTexto({ inicio: 9, fim: 1, tamanho: 7 });
  assert.deepEqual([...doClipe(clipe), ...daCartela(cartela)], []);
});

test('a project is read from its loose clips of version 1 to its music, and a sentence is said once', () => {
  assert.deepEqual(problemasDoProjeto(undefined, IDS), []);
  // The null track yields nothing but keeps its index, so the next one is still trilhas[1]. Its
  // envelope holds the value 3 twice, which makes two equal sentences that the Set folds into one.
  const problemas = problemasDoProjeto(
    {
      audio: { envelope: '0:3' },
      trilhas: [
        null,
        {
          textos: [{ tamanho: 9 }],
          clipes: [{}, { volume: 5 }],
          envelope: '0:3,1:3',
          opacidade: 2,
          volume: -1,
          tipo: 'foto',
        },
        { clipes: { caminho: 'a.mp4' } },
      ],
      textos: [{ tamanho: 0 }],
      clipes: [{ velocidade: -1 }],
    },
    IDS,
  );
  // Loose clips and cards come first, then the tracks, then the music, though the record lists
  // them otherwise. Within a track its own fields precede its clips, and those its cards.
  assert.deepEqual(problemas, [
    'clipes[0].velocidade=-1 fora da faixa — use 0.25 a 4 (0,25× a 4×)',
    'textos[0].tamanho=0 fora da faixa — use 0.4 a 2.5',
    'trilhas[1].tipo="foto" não existe — opções: video, audio, texto',
    'trilhas[1].volume=-1 fora da faixa — use 0 a 2',
    'trilhas[1].opacidade=2 fora da faixa — use 0 a 1',
    'trilhas[1].envelope: valor 3 fora da faixa — use 0 a 2',
    'trilhas[1].clipes[1].volume=5 fora da faixa — use 0 a 2',
    'trilhas[1].textos[0].tamanho=9 fora da faixa — use 0.4 a 2.5',
    'trilhas[2].clipes tem de ser uma lista',
    'audio.envelope: valor 3 fora da faixa — use 0 a 2',
  ]);
});
