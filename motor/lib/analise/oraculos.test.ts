/*
 * Checks the verdicts on finished files, and the wording of their advice, since that text is what
 * tells the user what to change. Loudness, peak and length are judged from made-up readings, so
 * their limits can be hit exactly. Probing runs on small media made for the test, while cards and
 * words come as plain data or as text files. Most tests walk a table of cases and use the message
 * or the input as the assertion's label, so a failing row names itself.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste, som, video } from '../../../testes/midia.ts';
import { julgarDuracao } from './oraculos/duracao.ts';
import { julgarLoudness, julgarPico } from './oraculos/som.ts';
import {
  duracao,
  duracaoEsperada,
  legibilidade,
  loudness,
  palavraCortada,
  palavraCortadaPorTrechos,
  sondar,
  veredito,
} from './oraculos.ts';

const MUDO = /^o arquivo está mudo/;

function arquivoCom(nome: string, texto: string): string {
  const caminho = join(pastaDeTeste(), nome);
  writeFileSync(caminho, texto);
  return caminho;
}

test('loudness passes up to its tolerance, and says which gain mends it', () => {
  // Goes straight to the judge, past the measuring, with -14 as the target throughout.
  const lido = (integrado: number, tolerancia = 0.5) =>
    julgarLoudness({ integrado, lra: 3 }, -14, tolerancia);
  assert.equal(
    veredito(lido(-14.25)),
    '✅ loudness · alvo -14 ± 0.5 — -14,2 LUFS, a 0,25 LU do alvo  [ITU-R BS.1770 / EBU R128 (ponderação K, portão −70 LUFS e −10 LU)]',
  );
  // The limit itself still passes. In floating point -14 + 14.3 comes out slightly above 0.3, so
  // the second case holds only if that noise is taken off before comparing.
  assert.deepEqual([lido(-14.5).ok, lido(-14.3, 0.3).ok, lido(-14.51).ok], [true, true, false]);
  // The verdict rests on the unrounded 0.51, though the message shows 0,5.
  assert.match(lido(-14.51).mensagem, /^-14,5 LUFS, 0,5 LU abaixo do alvo -14: aplique \+0,5 dB de ganho/);
  assert.match(lido(-11).mensagem, /^-11 LUFS, 3 LU acima do alvo -14: aplique -3 dB de ganho/);
  // So far down, a gain of 48 dB would be useless advice, so the message asks for music instead.
  assert.match(lido(-62).mensagem, /^-62 LUFS: quase não há som — ponha uma música$/);
  // Silence and a missing reading fail as undetermined, with no measurement, so neither can pass
  // for a quiet file.
  for (const mudo of [lido(-69.9), lido(-Infinity), julgarLoudness(null, -14, 0.5)]) {
    assert.deepEqual([mudo.ok, mudo.medida, mudo.indeterminado], [false, null, true]);
    assert.match(veredito(mudo), /^❌/);
  }
});

test('the worse of two peak readings counts', () => {
  // The higher reading decides, from whichever meter it comes, and a null one is passed over. The
  // peak is judged with one decimal, so -0.96 counts as -1 and passes. Two readings of -Infinity
  // mean silence, but two nulls mean that nothing could be read.
  const casos: [number | null, number | null, boolean, RegExp][] = [
    [-0.8, -1.3, false, /^-0,8 dBTP passa do teto -1 em 0,2 dB: baixe o ganho em 0,3 dB/],
    [-1.3, -1, true, /^-1 dBTP, 0 dB de folga sob o teto de -1$/],
    [-0.96, -1.2, true, /^-1 dBTP, 0 dB de folga sob o teto de -1$/],
    [null, -3.456, true, /^-3,46 dBTP, 2,46 dB de folga/],
    [-Infinity, -Infinity, false, MUDO],
    [null, null, false, /^não consegui ler o pico/],
  ];
  for (const [ebur128, oversampling4x, ok, frase] of casos) {
    const lido = julgarPico({ ebur128, oversampling4x }, -1);
    assert.equal(lido.ok, ok, lido.mensagem);
    assert.match(lido.mensagem, frase);
  }
});

test('a length may miss by a frame, and only then are the ends of picture and sound compared', () => {
  // At 30 fps a length may miss by 33 ms, and the two ends may differ by 25 ms more, so 58 ms. The
  // second row breaks both rules, but only the wrong length is told. In the fourth the picture is
  // right and the sound ends 80 ms before it. Without a picture, the sound gives the length.
  const casos: [imagem: number | null, som: number | null, ok: boolean, frase: RegExp][] = [
    [9.98, 10, true, /^9,98 s, erro de -20 ms \(limite 33 ms\)$/],
    [9.95, 9, false, /^saiu com 9,95 s e o esperado era 10 s \(faltam 0,05 s\): o final foi cortado/],
    [10.5, 10.5, false, /sobram 0,5 s\): há trecho a mais/],
    [10, 9.92, false, /^imagem 10 s e som 9,92 s .* \(80 ms, limite 58 ms\): o áudio acaba antes/],
    [null, 10, true, /^10 s/],
    [null, null, false, /^o ffprobe não informou a duração/],
  ];
  for (const [imagem, audio, ok, frase] of casos) {
    const fluxo = { quadros: null, fps: 30, inicio: 0 };
    const sonda = {
      container: null,
      video: { ...fluxo, duracao: imagem },
      audio: { inicio: 0, duracao: audio },
    };
    const lido = julgarDuracao(sonda, 10);
    assert.deepEqual([lido.ok, lido.tolerancia], [ok, 0.0333], lido.mensagem);
    assert.match(lido.mensagem, frase);
  }
  // The first slice lasts (5 - 1) / 2 = 2 s at double speed and the second 3 s.
  assert.equal(
    duracaoEsperada([
      { de: 1, ate: 5, velocidade: 2 },
      { de: 0, ate: 3 },
    ]),
    5,
  );
  assert.throws(() => duracaoEsperada([]), /passe a lista de fatias/);
  assert.throws(() => duracaoEsperada([{ de: 0, ate: 1, velocidade: 0 }]), /velocidade precisa ser > 0/);
});

test('real files are probed; a wrong request or an unreadable file throws', async () => {
  const [filme, wav] = await Promise.all([video({ tom: 0, fps: 25 }), som()]);
  assert.deepEqual(await Promise.all([sondar(filme), sondar(wav)]), [
    { container: 1, video: { duracao: 1, quadros: 25, fps: 25, inicio: 0 }, audio: null },
    { container: 1, video: null, audio: { duracao: 1, inicio: 0 } },
  ]);
  // The file exists, so the check for that passes and the failure comes from ffprobe itself.
  await assert.rejects(duracao(arquivoCom('lixo.mp4', 'lixo'), 1), /^Error: ffprobe não leu o arquivo: ./);
  await assert.rejects(loudness(wav, { alvo: Number.NaN }), /"alvo" precisa ser um número \(veio null\)/);
});

test('each rule of reading has its fault', async () => {
  const letras = (n: number) => 'a'.repeat(n);
  // Here `motivos` lists the expected faults in order, and a row without any expects the card to
  // pass.
  const casos: [texto: string, inicio: number, fim: number | undefined, motivos: string, frase: RegExp][] = [
    [letras(30), 0, 1, 'cps', /#1 "a{28}…": 30 cps \(limite 20\) — estenda para 1,5 s/],
    [letras(50), 0, 3, 'coluna', /linha de 50 caracteres \(máximo 42\)/],
    [`${letras(40)}\n${letras(50)}`, 0, 5, 'linhas', /3 linhas \(máximo 2\)/],
    [letras(20), 0, 0.8, 'cps curta', /^2 problema\(s\) em 1 cartelas — .* \(\+1\)$/],
    ['oi', 0, 7.5, 'longa', /fica 7,5 s na tela \(máximo 7\)/],
    [letras(50), 2, 2, 'duracao-invalida', /duração 0 s/],
    ['oi', 2, undefined, 'duracao-invalida', /fim precisa ser maior que início/],
    [' ab\n\ncd ', 1.3, 2.3, '', /^1 cartelas legíveis \(pior 5 cps\)$/],
  ];
  // In the third row 40 and 50 letters make three lines, because the longer one has to be wrapped.
  // An invalid duration is told alone, even where the text is too wide as well. In the last row
  // the blank line and the outer spaces do not count: five characters in one second give 5 cps.
  for (const [texto, inicio, fim, motivos, frase] of casos) {
    const { ok, medida, mensagem } = await legibilidade([{ texto, inicio, fim }]);
    assert.deepEqual([ok, medida?.falhas.map(({ motivo }) => motivo).join(' ')], [!motivos, motivos], texto);
    assert.match(mensagem, frase);
  }
});

test('the cards of a project are those of its text tracks', async () => {
  const trilha = (tipo: string, n: number) => ({
    tipo,
    textos: Array(n).fill({ texto: 'oi', inicio: 0, fim: 2 }),
  });
  // Three and two cards make the five expected below; the one on the video track is left out.
  const projeto = { trilhas: [trilha('texto', 3), trilha('video', 1), trilha('texto', 2)] };
  const lido = await legibilidade(arquivoCom('p.qbrn.json', JSON.stringify(projeto)));
  assert.match(veredito(lido), /^✅ legibilidade · alvo \{"cpsMax":20,.*"colunasMax":42\} — 5 cartelas/);
  // An explicit list of texts wins over the tracks, and an empty one leaves nothing to judge,
  // which is undetermined and not a pass.
  assert.equal((await legibilidade({ ...projeto, textos: [] })).indeterminado, true);
  await assert.rejects(legibilidade({}), /passe um projeto/);
});

test('a word is kept, removed whole or cut in half by its overlap with the kept ranges', () => {
  const palavra = { texto: 'casa', de: 1, ate: 1.4 };
  // Keeps the sound from 0 to `fim`, so the word loses its end.
  const ate = (fim: number) => palavraCortadaPorTrechos([palavra], [{ inicio: 0, fim }]);
  assert.deepEqual(ate(1.3).medida?.cortadas, [{ ...palavra, perdidoMs: 100 }]);
  assert.match(ate(1.3).mensagem, /^1 palavra\(s\) cortada\(s\) ao meio \("casa" −100 ms\)/);
  // The word lasts 400 ms. Losing 100 ms cuts it, while losing 30 ms is let through. With only 40
  // ms left it counts as removed whole, just as it does with no overlap, and that is no fault.
  assert.deepEqual(
    [1.3, 1.37, 1.04, 0.5].map(ate).map(({ ok, medida }) => [ok, medida?.removidas]),
    [
      [false, []],
      [true, []],
      [true, ['casa']],
      [true, ['casa']],
    ],
  );
  // Without words there is nothing to judge, but words without ranges are a wrong call and throw.
  assert.equal(palavraCortadaPorTrechos([], []).indeterminado, true);
  assert.throws(() => palavraCortadaPorTrechos([palavra], []), /passe os trechos mantidos/);
});

test('heard again, every occurrence of a word must still be there', async () => {
  // Empty files are enough: they have to exist, but what is heard in them comes from the
  // `transcritor` below.
  const [original, cortado] = [arquivoCom('antes.wav', ''), arquivoCom('depois.wav', '')];
  const ouvir = (depois: string, opcoes = {}, antes = 'As palavras da casa, é a casa!') =>
    palavraCortada(original, cortado, {
      transcritor: (arquivo) => (arquivo === original ? antes : depois),
      ...opcoes,
    });
  // A near match such as "palavra" for "palavras" counts unless `aproximado` is off, but very
  // short words and "cas" for "casa" do not. Within the tolerance the lost word is still listed,
  // though the result passes. Words named in `removidas` are matched without regard to capitals or
  // punctuation.
  const casos: [depois: string, opcoes: object, ok: boolean, perdidas: string[]][] = [
    ['as palavra da casa é a casa', {}, true, []],
    ['as palavra da casa é a casa', { aproximado: false }, false, ['palavras']],
    ['as palavras da casa e a cas', {}, false, ['é', 'casa']],
    ['as palavras da casa a casa', { tolerancia: 1 }, true, ['é']],
    ['as da casa é a casa', { removidas: ['Palavras,'] }, true, []],
  ];
  for (const [depois, opcoes, ok, perdidas] of casos) {
    const lido = await ouvir(depois, opcoes);
    assert.deepEqual([lido.ok, lido.medida?.perdidas], [ok, perdidas], depois);
  }
  // Four words in the original are too few to conclude anything from.
  assert.equal((await ouvir('', {}, 'só quatro palavras aqui')).indeterminado, true);
});
