/*
 * Sends hand-written measurements through the package builder and checks what comes out: the
 * record of each shot, the findings with their evidence, the rules, and the report written from
 * them. Most cases give only the measurements they are about, and the helper supplies the rest.
 * Ids are compared literally, so a change in the order of evidence, findings or rules breaks these
 * tests. ROSTO and TUDO are shared by several tests and must not be changed by any of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortadoEm, faladoEm, INVENTARIO, pacoteDe } from '../../../../testes/referencia.ts';
import { frase, frasesEm } from './frases.ts';
import type { Medicoes } from './medir.ts';
import { escreverRelatorio } from './relatorio.ts';

/**
 * The numbers agree with each other: one of two samples holds a face, hence the coverage of 0.5.
 * That sample falls at 2 s, exactly on the first cut of TUDO.
 */
const ROSTO: Medicoes['rosto'] = {
  cobertura: 0.5,
  amostras: 1,
  total: 2,
  mediana: { x: 0.5, y: 0.4, w: 0.25, h: 0.2 },
  serie: [{ t: 0 }, { t: 2, cx: 0.5, cy: 0.4, w: 0.25, h: 0.2 }],
};

/**
 * Cuts at 2, 4 and 6 divide the 10 s film into four shots, and the phrase from 3 to 4.5 runs
 * across the cut at 4.
 */
const TUDO = {
  ...cortadoEm(2, 4, 6),
  ...faladoEm([0.5, 2], [3, 4.5], [5, 5.5]),
  rosto: ROSTO,
  loudness: { integrado: -16.3, lra: 4, erro: -2.3 },
};

test('a record holds the phrases that reach into its shot, and the faces seen from its start on', () => {
  // A shot includes its start but not its end: the face at 2 s belongs to the second shot alone.
  // The phrase that ends at 2 s doesn't reach into that shot, while the one across the cut at 4 is
  // listed on both sides.
  assert.deepEqual(
    pacoteDe(TUDO).registros.map((registro) => [registro.framing_crop_zoom, registro.speech_cue]),
    [
      ['rosto_nao_detectado_no_intervalo', '0.5–2 s (1 palavras)'],
      ['rosto: largura 25% do quadro, centro x 50%', '3–4.5 s (1 palavras)'],
      ['rosto_nao_detectado_no_intervalo', '3–4.5 s (1 palavras) | 5–5.5 s (1 palavras)'],
      ['rosto_nao_detectado_no_intervalo', 'ausente_no_intervalo_observado'],
    ],
  );
});

test('each finding cites the evidence of its own measurement, which is numbered after the shots', () => {
  const { findings, evidence } = pacoteDe(TUDO).receita;
  // Four shots take E001 to E004, so rhythm is E005, speech E006, loudness E007 and faces E008.
  // The gaps between the finding ids belong to findings with another status, which keep their
  // numbers.
  assert.deepEqual(
    findings
      .filter(({ status }) => status === 'observado')
      .map(({ id, category, evidence_ids }) => [id, category, ...evidence_ids]),
    [
      ['F001', 'enquadramento', 'E008'],
      ['F007', 'transicoes', 'E005'],
      ['F010', 'ritmo_pausas', 'E005', 'E006'],
      ['F011', 'audio_musica_sfx', 'E007'],
      ['F012', 'fala_movimento', 'E005', 'E006'],
    ],
  );
  // Skips the first three shots. The shots last 2, 2, 2 and 4 s, and the pauses of 1 and 0.5 s
  // have a median of 0.75 s.
  assert.deepEqual(
    evidence.slice(3).map(({ description }) => description),
    [
      'plano 4 de 4: 4 s',
      '4 planos; mediana 2 s; p10 2 s; p90 4 s; 3 cortes por 10 s',
      '3 frases, 3 palavras, pausa mediana 0.75 s',
      'loudness integrado -16.3 LUFS; faixa de loudness 4 LU',
      'rosto em 50% das amostras; largura mediana 25% do quadro; centro x 50%',
    ],
  );
});

test('a rule exists only for what was measured, and is a habit only when it was seen often enough', () => {
  const fala = faladoEm([1, 2], [3, 4], [5, 6], [7, 8]);
  const comFala = 'G01 ritmo_planos recorrente, G02 respiro recorrente, G03 abertura proposta_condicional';
  // Two cuts are too few for the boundary rule, even with speech. Among five cuts, 1, 3 and 5 fall
  // on phrase starts, and 3 / 5 = 0.6 is just enough for a habit; with 4 in place of 5 only two
  // match. In the last case the numbering closes up over the rules that are absent.
  const casos: [Partial<Medicoes>, string][] = [
    [{}, 'G01 ritmo_planos pontual'],
    [cortadoEm(1, 3), 'G01 ritmo_planos pontual, G02 abertura proposta_condicional'],
    [
      { ...cortadoEm(1, 3), ...faladoEm([1, 2]) },
      'G01 ritmo_planos pontual, G02 respiro pontual, G03 abertura proposta_condicional',
    ],
    [{ ...cortadoEm(1, 3, 5), ...fala }, `${comFala}, G04 corte_na_fronteira recorrente`],
    [{ ...cortadoEm(1, 3, 5, 6, 9), ...fala }, `${comFala}, G04 corte_na_fronteira recorrente`],
    [{ ...cortadoEm(1, 3, 4, 6, 9), ...fala }, `${comFala}, G04 corte_na_fronteira proposta_condicional`],
    [
      { rosto: ROSTO, loudness: TUDO.loudness },
      'G01 ritmo_planos pontual, G02 loudness pontual, G03 enquadramento_rosto proposta_condicional',
    ],
  ];
  for (const [m, regras] of casos)
    assert.equal(
      pacoteDe(m)
        .receita.reusable_rules.map(({ id, kind, scope }) => `${id} ${kind} ${scope}`)
        .join(', '),
      regras,
    );
});

test('the pause of a single phrase stays null for programs and reads "não medida" for people', () => {
  // The pause rule comes second whenever speech was measured.
  const respiro = pacoteDe(faladoEm([1, 2])).receita.reusable_rules[1]!;
  // One phrase has no pause after it to measure, but its one word in one second still gives a
  // rate.
  assert.deepEqual(respiro.params, {
    pausaMediana: null,
    pausaMaxima: null,
    palavrasPorMinuto: 60,
    frases: 1,
  });
  assert.match(respiro.action, /\(máximo observado não medida\)$/);
});

test('the report keeps each record in one row of six cells', () => {
  const linhas = escreverRelatorio(pacoteDe(TUDO), INVENTARIO, 'modelo.mp4').split('\n');
  // The bar between two phrases is escaped, or it would open a seventh cell in the row.
  for (const linha of [
    '- Arquivo: `modelo.mp4` · sha256 `0123456789abcdef…`',
    '- Duração 00:10.000 (10 s) · 1080×1920 · 29.97 fps · áudio 2 canal(is), 48000 Hz',
    '| R003 | 00:04.000–00:06.000 | 2 s | nao_verificado | rosto_nao_detectado_no_intervalo | 3–4.5 s (1 palavras) \\| 5–5.5 s (1 palavras) |',
    '- F02 00:03.000–00:04.500: olá',
  ])
    assert.ok(linhas.includes(linha), linha);
});

test('the report calls measured only what was measured', () => {
  // Without speech and faces, the report may name neither among the measured things nor among
  // those that can be transferred.
  const casos: [Partial<Medicoes>, naImagem: string, transferiveis: string][] = [
    [{ loudness: TUDO.loudness }, 'planos, ritmo e cor média', 'o ritmo de planos e o loudness-alvo'],
    [
      TUDO,
      'planos, ritmo, cor média e rosto',
      'o ritmo de planos, o respiro entre frases, a posição dos cortes em relação à fala, o loudness-alvo e o enquadramento do rosto',
    ],
  ];
  for (const [m, ...esperados] of casos) {
    const relatorio = escreverRelatorio(pacoteDe(m), INVENTARIO, 'modelo.mp4');
    const ditos = [/^- (.*) foram MEDIDOS/m, /^Podem ser transferidos: (.*) — \*\*medidos/m];
    // A sentence missing from the report gives undefined here, so it fails the comparison too.
    assert.deepEqual(
      ditos.map((frase) => frase.exec(relatorio)?.[1]),
      esperados,
    );
  }
});

test('each sentence that people see of a package is known by its id and values, whatever was measured', () => {
  // Covers a package with nothing measured, one with a null pause, and one with everything.
  for (const m of [{}, faladoEm([1, 2]), TUDO]) {
    const { coverage, findings, reusable_rules } = pacoteDe(m).receita;
    const frases = new Map(frasesEm([coverage, findings, reusable_rules]));
    const vistas = [
      ...Object.values(coverage).flatMap(({ limitations }) => limitations),
      ...findings.flatMap(({ statement, limitations }) => [statement, ...limitations]),
      ...reusable_rules.flatMap(({ trigger, action, validation }) => [trigger, action, validation]),
    ];
    // Comparing with an empty list makes a failure print the unknown sentences themselves.
    assert.deepEqual(
      vistas.filter((vista) => !frases.has(vista)),
      [],
    );
    // The way back must hold as well: id and values alone rebuild the exact text.
    for (const [texto, { id, valores }] of frases) assert.equal(frase(id, valores), texto);
  }
});
