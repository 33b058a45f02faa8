import assert from 'node:assert/strict';
import { test } from 'node:test';
import { faladoEm, pacoteDe } from '../../../../testes/referencia.ts';
import { cadenciaDeZoom, parametrosDaCara } from './cara.ts';

const com = (...regras: [kind: string, params: object][]) => ({
  reusable_rules: regras.map(([kind, params]) => ({ kind, params })),
  findings: [],
});

test('each rule of a reference gives its decision, and what could not be seen is told', () => {
  const receita = {
    ...com(
      ['corte_na_fronteira', {}],
      ['abertura', { cortesNosPrimeiros3s: 2, inicioDaFala: 0 }],
      ['enquadramento_rosto', { larguraRelativa: 0.125, cxRelativo: 0.5, cobertura: 1 }],
      ['loudness', { lufs: -9 }],
      ['ritmo_planos', { cortesPor10s: 1.5, mediana: 4 }],
      ['respiro', { pausaMediana: 0.3 }],
      ['respiro', { pausaMediana: 2 }],
    ),
    reference: { id: 'ref-1', media_name: null },
    findings: [
      { category: 'alfa_3d', status: 'nao_verificavel', limitations: [] },
      { category: 'legendas', status: 'nao_verificavel', limitations: ['sem OCR', 'outra'] },
      { category: 'tipografia_hierarquia', status: 'observado', limitations: [] },
      { category: 'cor', status: 'nao_verificavel', limitations: [] },
    ],
  };
  assert.deepEqual(parametrosDaCara(receita), {
    referencia: 'ref-1',
    aplicar: {
      perfilDePausa: 'respiracao',
      cadencia: { cortesPor10s: 1.5, mediana: 4 },
      alvoLufs: -14,
      rosto: { larguraRelativa: 0.125, cxRelativo: 0.5 },
    },
    decisoes: [
      'respiro: pausa mediana de 0.3 s na referência — perfil "respiração" (pausas e respiros fora)',
      'ritmo: 1.5 mudanças de plano por 10 s na referência (plano mediano 4 s) — a mudança visual vem do "aproximar" alternado nos trechos do SEU vídeo, nas fronteiras de frase',
      'som: a referência mede -9 LUFS; o seu vídeo vai ao padrão das redes (-14 LUFS), que as plataformas normalizam — não copio o volume de outra gravação',
      'enquadramento: rosto com ~13% da largura e centro em 50% na referência — use "Seguir rosto" no seu clipe horizontal para chegar perto',
      'abertura: na referência 2 corte(s) nos 3 primeiros segundos e fala a partir de 0 s — o corte de pausas já tira o silêncio inicial do seu vídeo',
      'corte na fronteira da ideia: os trechos nascem das pausas da sua fala, então cada mudança cai entre frases e nunca no meio de uma palavra',
    ],
    naoAplicado: [
      'recorte e 3D: não verificável na referência — mantive o estilo próprio do Quobrin',
      'legendas na tela: sem OCR — mantive o estilo próprio do Quobrin',
    ],
  });
});

test('a reference that breathes is not made dry', () => {
  for (const [pausaMediana, perfilDePausa] of [
    [0.6, null],
    [0.59, 'pausas'],
    [0.31, 'pausas'],
    [null, 'respiracao'],
  ])
    assert.deepEqual(parametrosDaCara(com(['respiro', { pausaMediana }])).aplicar, { perfilDePausa });
});

test('a real package of one shot gives no cadence, and a pause cut only where somebody speaks', () => {
  const falada = parametrosDaCara(pacoteDe(faladoEm([1, 2])).receita);
  assert.deepEqual([falada.referencia, falada.aplicar], ['modelo.mp4', { perfilDePausa: 'respiracao' }]);
  assert.match(
    falada.decisoes.join('\n'),
    /^respiro: .*\nritmo: a referência é de plano único .*\nabertura: /,
  );
  assert.equal(falada.naoAplicado.length, 6);

  const muda = parametrosDaCara(pacoteDe().receita);
  assert.deepEqual(muda.aplicar, {});
  assert.match(muda.naoAplicado[0]!, /^respiro entre frases: a referência não tem fala medida/);
});

test('what is no visual recipe, or an old one, is refused', () => {
  for (const receita of [null, { findings: [] }, { reusable_rules: [], findings: null }])
    assert.throws(() => parametrosDaCara(receita), /: isto não é uma receita visual do Quobrin/);
  assert.throws(() => parametrosDaCara({ reusable_rules: [{}], findings: [] }), /é de uma versão antiga/);
});

test('zoom changes are spread over the boundaries between clips', () => {
  const casos: [clipes: number, duracao: number, cortesPor10s: number, zoom: string][] = [
    [5, 20, 1.5, '-zz-z'],
    [2, 10, 0.3, '-z'],
    [4.9, 60, 3, '-z-z'],
    [3, 10, 0, '---'],
    [1, 10, 3, '-'],
    [Number.NaN, 10, 3, ''],
  ];
  for (const [clipes, duracao, cortes, zoom] of casos)
    assert.deepEqual(
      cadenciaDeZoom(clipes, duracao, cortes),
      [...zoom].map((letra) => letra === 'z'),
    );
});
