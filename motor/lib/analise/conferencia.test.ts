/*
 * Runs the delivery check on small media files made by FFmpeg and on deliberately damaged ones,
 * and compares verdicts, counts and sentences. The sounds are built from formulas, so the expected
 * loudness and peak can be worked out by hand. Optional checks that don't apply leave no item,
 * which is why the tests count items and reach the duration at index 2, behind loudness and peak.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { test } from 'node:test';
import { midia, video } from '../../../testes/midia.ts';
import { conferir } from './conferencia.ts';
import { duracaoPerdida } from './oraculos.ts';

const onda = (expressao: string) =>
  midia('onda.wav', ['-f', 'lavfi', '-i', `aevalsrc=${expressao}:s=48000:d=1`]);

test('a sine of known level is approved within 1 LU, and not beyond', async () => {
  // At 1 kHz, with peaks 11.8 dB below full scale: 3 dB less in LUFS.
  const arquivo = await onda('0.257*sin(2*PI*1000*t)');
  // The tone measures -14.8 LUFS. That is 0.8 LU from the default target, within the tolerance of
  // 1, but 1.2 LU from -13.6, which fails. An expected length of 0 and an empty list of captions
  // add no items, so the first check has two and the second three.
  const [perto, longe] = await Promise.all([
    conferir({ arquivo, duracaoEsperada: 0, cartelas: [] }),
    conferir({ arquivo, alvoLufs: -13.6, cartelas: [{ texto: 'oi', inicio: 0, fim: 2 }] }),
  ]);
  assert.equal(perto.veredito, 'APROVADO');
  assert.deepEqual(
    perto.itens.map(({ resumo, problema }) => [resumo, problema]),
    [
      ['-14,8 LUFS, a 0,8 LU do alvo', null],
      ['-11,8 dBTP, 10,8 dB de folga sob o teto de -1', null],
    ],
  );
  assert.deepEqual([longe.veredito, longe.resumo], ['AJUSTAR', { medidos: 3, falhas: 1, naoVerificados: 0 }]);
  const { problema, mudanca, quem } = longe.itens[0]!;
  assert.match(problema ?? '', /^-14,8 LUFS, 1,2 LU abaixo do alvo -13\.6:/);
  assert.deepEqual([mudanca, quem], ['ligue "Normalizar o som" na exportação (alvo -13.6 LUFS)', 'você']);
});

// At 48 kHz a 12 kHz wave has four samples a period. Shifted by PI/4, they all sit at 0.707 of the
// crest: about -3.5 dB, while the crest of 0.95 reaches about -0.4 dB, over the ceiling of -1.
test('a peak between the samples is found', async () => {
  // Every sample lies 3 dB under the wave's crest, well below the ceiling.
  const { itens } = await conferir({ arquivo: await onda('0.95*sin(2*PI*12000*t+PI/4)') });
  const pico = itens.find((item) => item.id === 'picoReal');
  assert.equal(pico?.ok, false);
  assert.ok(pico.medida!.ebur128! > -1 && pico.medida!.oversampling4x! > -1, JSON.stringify(pico.medida));
});

test('what can not be measured is never approved, and never a failure', async () => {
  const [ausente, mudo, semSom] = await Promise.all([
    conferir({ arquivo: 'falta.mp4' }),
    conferir({ arquivo: await onda('0') }),
    conferir({ arquivo: await video({ tom: 0 }), duracaoEsperada: 1 }),
  ]);
  // A missing file makes the measures throw, while a silent one yields an undetermined result.
  // Both end as not verified, but just the silent one carries a `problema`.
  for (const { veredito, resumo } of [ausente, mudo])
    assert.deepEqual([veredito, resumo], ['NÃO VERIFICADO', { medidos: 0, falhas: 0, naoVerificados: 2 }]);
  assert.deepEqual(
    ausente.itens.map(({ resumo, problema }) => [resumo, problema]),
    [
      ['oráculo loudness: o arquivo não existe: falta.mp4', null],
      ['oráculo picoReal: o arquivo não existe: falta.mp4', null],
    ],
  );
  for (const { problema } of mudo.itens) assert.match(problema ?? '', /^o arquivo está mudo/);
  // The duration is the single measure that a film without sound allows, and it is enough for
  // approval.
  assert.deepEqual([semSom.veredito, semSom.resumo.medidos], ['APROVADO', 1]);
  assert.match(semSom.itens[0]!.resumo, /não tem faixa de áudio — o loudness mede o SOM/);
});

test('a file that was cut in half is never approved, though its header is whole', async () => {
  // FFmpeg's sine peaks near -18 dB, about -21 LUFS. The 7 dB added below bring it to about -14,
  // so the whole file passes on loudness.
  const fontes = ['-f', 'lavfi', '-i', 'testsrc2=s=64x64:d=4', '-f', 'lavfi', '-i', 'sine=f=1000:d=4'];
  for (const nome of ['filme.mp4', 'filme.mkv']) {
    const inteiro = await midia(nome, [
      ...fontes,
      '-af',
      'volume=7dB',
      '-c:a',
      'aac',
      '-movflags',
      'faststart',
    ]);
    const bytes = readFileSync(inteiro);
    const arquivo = inteiro.replace('filme', 'metade');
    // With "faststart" the MP4 index lies at the front, so the half still opens and still claims 4
    // s.
    writeFileSync(arquivo, bytes.subarray(0, bytes.length >> 1));
    const [todo, ...metades] = await Promise.all([
      conferir({ arquivo: inteiro }),
      conferir({ arquivo }),
      conferir({ arquivo, duracaoEsperada: 4 }),
    ]);
    assert.deepEqual([todo.veredito, todo.itens.length], ['APROVADO', 2], nome);
    // The loss must be found both without an expected length, from the file alone, and with one.
    for (const { veredito, itens } of metades) {
      assert.deepEqual([veredito, itens[2]?.nome], ['AJUSTAR', 'Duração'], nome);
      assert.match(
        itens[2]?.problema ?? '',
        /^saiu com [12](,\d+)? s e o esperado era 4\b.*o final foi cortado/,
      );
    }
  }
});

test('a whole film that ends on a still picture is not called incomplete', async () => {
  // Half a second of moving picture, then its last frame repeated for as long again.
  const parada = 'testsrc2=s=64x64:r=10:d=0.5,tpad=stop_mode=clone:stop_duration=0.5';
  for (const nome of ['parada.mp4', 'parada.webm', 'parada.gif', 'parada.ogv'])
    assert.equal(await duracaoPerdida(await midia(nome, ['-f', 'lavfi', '-i', parada])), null, nome);
});
