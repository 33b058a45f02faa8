/*
 * Checks captions in both directions: cards written out as SRT, and SRT as text or as bytes read
 * back into cards. Tables of input and expected output carry most cases, and the functions that
 * read are awaited, since they give way to others in long texts. Messages are compared word for
 * word, so a change of wording in the reader has to be made here too.
 */
import assert from 'node:assert/strict';
import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { decodificar, gerar, ler, lerArquivo, segundos, tempoSrt } from './srt.ts';

// 59.9996 s is 59,999.6 ms and rounds to 60,000, which splits into one whole minute. Negative and
// unreadable values come out as zero instead of failing.
test('times are whole milliseconds before they are split', () => {
  const casos: [unknown, string][] = [
    [59.9996, '00:01:00,000'],
    [3661.5, '01:01:01,500'],
    [360_000, '100:00:00,000'],
    [-3, '00:00:00,000'],
    ['x', '00:00:00,000'],
    [undefined, '00:00:00,000'],
  ];
  for (const [valor, texto] of casos) assert.equal(tempoSrt(valor), texto);
});

// The digits after the sign are a decimal fraction, so ",5" is half a second and not 5 ms. Four
// hundred nines pass the pattern but overflow to infinity, which is refused as well.
test('only a complete time is read as one', () => {
  const casos: [string, number | null][] = [
    [' 00:00:01,5 ', 1.5],
    ['0:00:02.05', 2.05],
    ['100:01:00,250', 360_060.25],
    ['00:60:00,000', null],
    ['00:00:01', null],
    ['00:01,000', null],
    ['00:00:01,0000', null],
    [`${'9'.repeat(400)}:00:00,000`, null],
  ];
  for (const [texto, esperado] of casos) assert.equal(segundos(texto), esperado, texto);
});

test('cards that show nothing are skipped without a gap in the numbers', () => {
  const cartelas = [
    { texto: ' a\r\n \n\nb ', inicio: 1, fim: 2.5, cor: '#FFFFFF' },
    { texto: ' \n ', inicio: 3, fim: 4 },
    { texto: 'x', inicio: 4, fim: 4 },
    null,
    { texto: 'depois', inicio: 0, fim: '0.5' },
  ];
  // The second cue begins before the first: cards keep the order given and aren't sorted by time.
  // Its number is 2, although three skipped cards lie between.
  const texto = '1\n00:00:01,000 --> 00:00:02,500\na\nb\n\n2\n00:00:00,000 --> 00:00:00,500\ndepois\n';
  assert.deepEqual(gerar(cartelas), { texto, quantas: 2, puladas: 3 });
  assert.deepEqual(gerar(undefined), { texto: '', quantas: 0, puladas: 0 });
});

test('a bad cue costs only itself, and is named with its reason', async () => {
  const blocos = [
    '\uFEFF0:00:01.5 --> 0:00:02,25 X1:40 X2:600\r\n<i>dois</i>  \r\n<font color="#fff">\tversos</font>',
    'WEBVTT\nNOTE um comentário que se estende por mais de cinquenta letras\nfim',
    '7\n00:02.000 --> 00:03.000\nsem horas',
    '8\n00:00:05,000 --> 00:00:05,000\nparada',
    '9\n00:00:05,000 --> 00:00:06,000\n<b></b>',
    '00:00:06,000 --> 00:00:07,000\n3 < 4',
    '10\n00:00:07,000 --> 00:00:08,000\numa\n11\n00:00:08,000 --> 00:00:09,000\nsem linha em branco',
  ];
  // Lines of mere spaces part the blocks as empty ones do. In the last block no blank line comes
  // before the second cue, so number, time and words of it are read as text of the first. The name
  // of a refused block is cut at 50 characters.
  assert.deepEqual(await ler(blocos.join('\n \t\n\n')), {
    textos: [
      { texto: 'dois versos', inicio: 1.5, fim: 2.25, linhas: ['dois', 'versos'] },
      { texto: '3 < 4', inicio: 6, fim: 7 },
      {
        texto: 'uma 11 00:00:08,000 --> 00:00:09,000 sem linha em branco',
        inicio: 7,
        fim: 8,
        linhas: ['uma', '11', '00:00:08,000 --> 00:00:09,000', 'sem linha em branco'],
      },
    ],
    ignorados: [
      { bloco: 'WEBVTT / NOTE um comentário que se estende por mai', motivo: 'sem linha de tempo (-->)' },
      { bloco: '00:02.000 --> 00:03.000', motivo: 'tempo malformado' },
      { bloco: '00:00:05,000 --> 00:00:05,000', motivo: 'o fim não vem depois do início' },
      { bloco: '00:00:05,000 --> 00:00:06,000', motivo: 'bloco sem texto' },
    ],
  });
});

// Only braces that open with a backslash are marks, hence "{sic}" stays. "\N" breaks the line, and
// the lines are then joined by a space.
test('signs are written out, and marks of other programs go', async () => {
  const casos = [
    ['{\\an8}no alto\\Ne embaixo', 'no alto e embaixo'],
    ['R&amp;B &#39;ao vivo&#39; {sic}', "R&B 'ao vivo' {sic}"],
    ['— Já\u00a0!', '— Já\u00a0!'],
  ] as const;
  for (const [escrito, lido] of casos) {
    const { textos } = await ler(`00:00:01,000 --> 00:00:02,000\n${escrito}\n`);
    assert.equal(textos[0]?.texto, lido);
  }
});

test('a text without any cue is refused with the first reason', async () => {
  const recusa =
    'o arquivo não tem nenhuma legenda válida em formato SRT ' +
    '(esperado: número, linha "00:00:01,000 --> 00:00:03,500" e o texto)';
  await assert.rejects(ler(' \n'), { message: recusa });
  await assert.rejects(ler('[Script Info]\n\nDialogue: 0,0:00:01.00,0:00:02.00,a'), {
    message: `${recusa} — 2 bloco(s) recusado(s), o primeiro: sem linha de tempo (-->)`,
  });
});

test('a file reads the same in every encoding that such files come in', async () => {
  const cue = '1\n00:00:01,000 --> 00:00:02,000\nA ação é já';
  // Each call makes a new buffer, which matters because swap16 turns the bytes around in place. It
  // also throws on an odd length, so the stray byte of the cut files is added after it.
  const le = (texto: string) => Buffer.from(texto, 'utf16le');
  const casos: [nome: string, bytes: Uint8Array][] = [
    ['utf-8', Buffer.from(cue)],
    ['utf-8 with a mark', Buffer.from(`\uFEFF${cue}`)],
    ['utf-16le', le(cue)],
    ['utf-16le with a mark, cut', Buffer.concat([le(`\uFEFF${cue}`), Buffer.of(0x41)])],
    ['utf-16be', le(cue).swap16()],
    ['utf-16be with a mark, cut', Buffer.concat([le(`\uFEFF${cue}`).swap16(), Buffer.of(0)])],
    ['latin-1', Buffer.from(cue, 'latin1')],
  ];
  for (const [nome, bytes] of casos) {
    const arquivo = join(pastaDeTeste(), 'legenda.srt');
    writeFileSync(arquivo, bytes);
    const { textos } = await lerArquivo(arquivo);
    assert.deepEqual(textos, [{ texto: 'A ação é já', inicio: 1, fim: 2 }], nome);
  }
  // Seven bytes are too few for the guess at UTF-16. They are no valid UTF-8 either, and so reach
  // the Windows table.
  assert.equal(decodificar(Buffer.from([0x93, 0xe7, 0x94, 0x20, 0x97, 0x20, 0x85])), '“ç” — …');
  assert.equal(decodificar(Buffer.from('é \uFFFD')), 'Ã© ï¿½');
});

test('what is too large for captions is refused unread, and a maze of brackets is read at once', async () => {
  const arquivo = join(pastaDeTeste(), 'enorme.srt');
  writeFileSync(arquivo, '');
  // Grows the file to 104.8576 million bytes, named as 105 MB because the size is rounded up.
  truncateSync(arquivo, 104_857_600);
  await assert.rejects(lerArquivo(arquivo), /o arquivo tem 105 MB — uma legenda não passa de 5 MB/);
  // Tags are sought only up to the last ">", here within the first eight characters. What remains
  // is "a" and a million brackets.
  const { textos } = await ler(`00:00:01,000 --> 00:00:02,000\n<b>a</b>${'<'.repeat(1_000_000)}`);
  assert.equal(textos[0]?.texto.length, 1_000_001);
});
