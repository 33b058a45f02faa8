/*
 * Hands made-up oracle results to `corrigir` and checks that it answers a changed plan, or a cause
 * when no lever can move. Small builders shape the results, and `reelCom` makes a generated plan
 * with chosen arguments. The expected plans are generated too and compared whole, so a stray
 * change in another step also shows. Only the last test passes a film, because only the milder
 * pause cut reads one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Registro } from '../../../comum/registro.ts';
import { material } from '../../../testes/material.ts';
import { video } from '../../../testes/midia.ts';
import { somDeFala } from '../../../testes/whisper.ts';
import { corrigir, type Julgado } from './correcoes.ts';
import { type Planavel, type Plano, passosDe } from './plano.ts';
import { gerar } from './receitas.ts';

/**
 * `bloqueia` must be true, since `corrigir` drops the other results before it looks for a lever.
 */
const falha = (oraculo: string, medida: object, alvo = 0): Julgado => ({
  oraculo,
  medida,
  alvo,
  mensagem: 'errou',
  bloqueia: true,
});
const volume = (integrado: number) => falha('loudness', { integrado }, -14);
const pico = (dBTP: number, teto = -1) => falha('picoReal', { dBTP }, teto);
const leitura = (...motivos: string[]) =>
  falha('legibilidade', { falhas: motivos.map((motivo) => ({ motivo })) });
/**
 * Only the length of the list is read, so two empty records are enough for "2 palavra(s)".
 */
const CORTADAS = falha('palavraCortada', { cortadas: [{}, {}] });

/** A reel of two clips for Instagram, with these arguments added to each step of one tool. */
function reelCom(ferramenta: Planavel, args: Registro): Plano {
  const plano = gerar('reel', material());
  for (const passo of passosDe(plano, ferramenta)) Object.assign(passo.args, args);
  return plano;
}

test('each lever moves by the measured error, on a copy of the plan', async () => {
  // Loudness: -14 + (-14) - (-16) = -12; from -7.5 with -16.25 measured it would be -5.25, held at
  // -6. Peak: the lower of limit and ceiling, less the excess and a margin of 0.1, so -3 - 1 - 0.1
  // = -4.1. Captions: "linhas" asks for fewer words and wins over "curta", which asks for more, so
  // 3 becomes 2.
  const casos: [Julgado, Planavel, campo: string, antes: unknown, depois: number, frase: string][] = [
    [
      volume(-16),
      'renderizar',
      'normalizar',
      undefined,
      -12,
      'loudness mediu -16 LUFS (alvo -14): renderizar.normalizar de -14 para -12 LUFS',
    ],
    [
      volume(-16.25),
      'renderizar',
      'normalizar',
      -7.5,
      -6,
      'loudness mediu -16,2 LUFS (alvo -14): renderizar.normalizar de -7,5 para -6 LUFS',
    ],
    [
      pico(-0.5),
      'audio_clipe',
      'limite',
      undefined,
      -1.6,
      'pico real -0,5 dBTP (teto -1): limite dos 2 audio_clipe baixado para -1.6 dBTP',
    ],
    [
      pico(-2, -3),
      'audio_clipe',
      'limite',
      -1,
      -4.1,
      'pico real -2 dBTP (teto -3): limite dos 2 audio_clipe baixado para -4.1 dBTP',
    ],
    [
      leitura('curta', 'linhas', 'curta'),
      'legendar',
      'palavras',
      undefined,
      2,
      'legibilidade (curta/linhas): palavras por cartela de 3 para 2 nos 2 legendar',
    ],
    [
      leitura('curta', 'cps'),
      'legendar',
      'palavras',
      7,
      8,
      'legibilidade (curta/cps): palavras por cartela de 7 para 8 nos 2 legendar',
    ],
  ];
  for (const [resultado, ferramenta, campo, antes, depois, frase] of casos) {
    const dado = reelCom(ferramenta, { [campo]: antes });
    // No lever answers for "duracao", so it ends in `semSaida` without holding back the plan that
    // the other failure changed.
    assert.deepEqual(await corrigir(dado, [resultado, falha('duracao', {})]), {
      plano: reelCom(ferramenta, { [campo]: depois }),
      correcoes: [frase],
      movidas: [resultado.oraculo],
      semSaida: ['duracao: errou — não há alavanca no plano para isto'],
    });
    assert.deepEqual(dado, reelCom(ferramenta, { [campo]: antes }));
  }
});

test('a lever at its end, or missing from the plan, gives the cause and no plan', async () => {
  // Each lever is stopped by its range: -6 - 14 + 16.5 = -3.5 is held at -6, a limit of -20 cannot
  // fall, and 8 words cannot become 9. The empty plan has no step for any of its four failures,
  // and their causes are joined in the order of the results.
  const casos: [Plano, Julgado[], causa: string][] = [
    [reelCom('legendar', {}), [{ ...volume(-20), bloqueia: false }], 'nada a corrigir'],
    [
      reelCom('renderizar', { normalizar: -6 }),
      [volume(-16.5)],
      'loudness: o alvo de render já está em -6 LUFS (fim do curso -30…-6) e o arquivo mede -16,5 — não há mais alavanca',
    ],
    [
      reelCom('audio_clipe', { limite: -20 }),
      [pico(0.26)],
      'pico real 0,3 dBTP: o limite dos clipes já está no mínimo (-20 dBTP)',
    ],
    [
      reelCom('legendar', { palavras: 8 }),
      [leitura('curta')],
      'legibilidade: curta e "palavras" já em 8 (fim do curso 1–8)',
    ],
    [
      reelCom('legendar', {}),
      [leitura('cps')],
      'legibilidade: cps, e menos palavras por cartela não deixam a fala mais lenta',
    ],
    [
      { objetivo: 'vazio', passos: [] },
      [volume(-20), pico(0), leitura('cps'), CORTADAS],
      'loudness fora do alvo e o plano não renderiza; pico real 0 dBTP acima do teto -1 e o plano não tem passo audio_clipe para limitar; cartelas ilegíveis e o plano não tem passo legendar para ajustar; palavra cortada e o plano não tem cortar_pausas',
    ],
  ];
  for (const [plano, resultados, causa] of casos)
    assert.deepEqual(await corrigir(plano, resultados), { plano: null, causa });
});

test('a cut word makes the cut milder, and the steps are made again for the new pieces', async () => {
  const som = await somDeFala(5, [1, 2], [2.3, 3], [4, 5]);
  // Each profile moves one rung down `ESCADA_PERFIL`. For "respiracao" the pieces are counted in
  // the sound; "nenhum" is one piece without measuring.
  const casos: [de: string, para: string, frase: string][] = [
    ['agressivo', 'respiracao', 'perfil respiracao, passos por clipe refeitos para 3 clipe(s)'],
    ['pausas', 'nenhum', 'perfil nenhum (sem corte), passos por clipe refeitos para 1 clipe(s)'],
  ];
  // The lever changes the profile of the cut but leaves its `razao` as it was, so only the
  // arguments of that step can be compared.
  const semRazaoDoCorte = ({ passos }: Plano) =>
    passos.map((passo) => (passo.ferramenta === 'cortar_pausas' ? passo.args : passo));
  for (const [de, perfil, frase] of casos) {
    const correcao = await corrigir(reelCom('cortar_pausas', { perfil: de }), [CORTADAS], som);
    assert.ok(correcao.plano);
    assert.deepEqual(correcao.correcoes, [`2 palavra(s) cortada(s) com perfil ${de}: ${frase}`]);
    // Softening the cut afterwards must give the same steps as generating the reel with that
    // profile from the start.
    assert.deepEqual(
      semRazaoDoCorte(correcao.plano),
      semRazaoDoCorte(gerar('reel', material(), { ajustes: { perfil } })),
    );
  }
  // Without sound the profile cannot be measured. The lever catches that error, so `corrigir`
  // still answers, with a cause and no plan.
  const semSom = await video({ largura: 90, altura: 90, tom: 0 });
  const falhou = await corrigir(reelCom('cortar_pausas', { perfil: 'agressivo' }), [CORTADAS], semSom);
  // An unexpected plan becomes an empty string, which fails the match. The end of the sentence is
  // left open, as it carries the message of the failed measure.
  assert.match(
    falhou.plano ? '' : falhou.causa,
    /^palavra cortada, e não consegui medir o perfil respiracao: /,
  );
});
