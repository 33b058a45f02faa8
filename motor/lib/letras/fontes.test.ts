/*
 * Checks the font catalogue and the choice of a font for each letter, mostly on real files.
 * Import, lookup and removal work with a copy of a system font, so the machine must have one. The
 * cases about missing letters use tiny fonts that helpers assemble byte by byte, which fixes
 * exactly which letters they hold. What such a font lacks, or the whole text when its file can't
 * be read, is expected from a system font.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import test from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exigirPrograma } from '../sistema/processo.ts';
import { copiarAusentes } from './fontes/catalogo.ts';
import { semSinaisAusentes } from './fontes/escolha.ts';
import {
  avisoDeLetras,
  dir,
  dividirPorFonte,
  fonteParaTexto,
  importar,
  listar,
  padroes,
  remover,
  resolver,
} from './fontes.ts';

/**
 * The default content is no font, for tests that look only at paths or want a broken file. A
 * second call with the same name overwrites the first file, which the test of a replaced font
 * relies on.
 */
function arquivo(nome: string, conteudo: string | Uint8Array = 'x'): string {
  const caminho = join(pastaDeTeste(), nome);
  mkdirSync(dirname(caminho), { recursive: true });
  writeFileSync(caminho, conteudo);
  return caminho;
}

test('an imported font is a copy, listed before the system fonts and found before one of its name', async () => {
  const doSistema = listar().find((fonte) => fonte.origem === 'sistema');
  assert.ok(doSistema, 'these tests need a system font');
  const nova = await importar(arquivo(`${doSistema.nome}.TTF`, readFileSync(doSistema.caminho)));
  assert.deepEqual(nova, {
    id: `usuario:${doSistema.nome}.TTF`,
    nome: doSistema.nome,
    caminho: join(dir(), `${doSistema.nome}.TTF`),
  });
  // The order carries the precedence: resolver takes the first entry whose id or name matches, so
  // the plain name finds the copy while the id with "sistema:" still finds the original.
  assert.deepEqual(listar()[0], { ...nova, origem: 'usuario' });
  assert.equal(resolver(doSistema.nome), nova.caminho);
  assert.equal(resolver(doSistema.id), doSistema.caminho);
  assert.equal(remover(nova.id), true);
  assert.equal(existsSync(nova.caminho), false);
  assert.equal(resolver(doSistema.nome), doSistema.caminho);

  // A name that Windows keeps for a device.
  const { id } = await importar(arquivo('nul.ttf', readFileSync(doSistema.caminho)));
  assert.equal(id, 'usuario:_nul.ttf');
  remover(id);
});

test('refuses to import what FFmpeg cannot draw with', async () => {
  await assert.rejects(importar('/nao/existe.ttf'), { message: 'arquivo não existe' });
  await assert.rejects(importar(arquivo('Titulo.ttf.woff2')), /^Error: formato não suportado — use \.ttf/);
  // Both names end in .ttf, so only the check of the content can refuse them. The link leads to a
  // text file without a character map; the pipe is turned down before it is opened, since opening
  // one without a writer would wait.
  const [atalho, cano] = [join(pastaDeTeste(), 'atalho.ttf'), join(pastaDeTeste(), 'cano.ttf')];
  symlinkSync(arquivo('senhas.txt', 'segredo'), atalho);
  await exigirPrograma('mkfifo', [cano]);
  for (const falsa of [atalho, cano])
    await assert.rejects(importar(falsa), /^Error: não consegui ler a fonte "/);
  for (const nome of ['Titulo.ttf.woff2', 'atalho.ttf', 'cano.ttf'])
    assert.equal(existsSync(join(dir(), nome)), false);
});

test('removes nothing outside the folder of imported fonts', () => {
  listar();
  const vizinha = `${dir()}-outra/Marca.ttf`;
  mkdirSync(dirname(vizinha), { recursive: true });
  writeFileSync(vizinha, 'x');
  // In turn: a path that has the folder's path as a bare string prefix, the same file by way of
  // "..", the folder itself, whose relative path is empty, a system font, which resolves to a file
  // elsewhere, and a name that resolves to nothing.
  const alvos = [
    vizinha,
    `${dir()}/../fontes-outra/Marca.ttf`,
    dir(),
    `sistema:${listar().at(-1)?.nome}`,
    'nada',
  ];
  for (const alvo of alvos) {
    assert.throws(() => remover(alvo), { message: 'só dá para apagar fonte importada por você' }, alvo);
  }
  assert.ok(existsSync(vizinha));
});

test('shipped fonts are copied where they are missing and never over one of the person', () => {
  const enviada = arquivo('enviadas/Marca.ttf', 'shipped');
  const minha = arquivo('minhas/Marca.ttf', 'mine');
  arquivo('enviadas/Nova.ttf', 'shipped');
  copiarAusentes(dirname(enviada), dirname(minha));
  assert.equal(readFileSync(minha, 'utf8'), 'mine');
  assert.equal(readFileSync(join(dirname(minha), 'Nova.ttf'), 'utf8'), 'shipped');
});

/** "A" to "C" in a map of format 4, of which "C" leads to the drawing of a missing letter. */
const BASICO = [
  ...[4, 40, 0, 4, 0, 0, 0],
  ...[0x43, 0xffff, 0, 0x41, 0xffff, 0, 1, 4, 0],
  ...[5, 6, 0],
].flatMap(dois);
/** "A" and the letters from U+10300 to U+10302 in a map of format 12. */
const COMPLETO = [12, 0, 0, 40, 0, 0, 0, 2]
  .flatMap(dois)
  .concat([0x41, 0x41, 1, 0x10300, 0x10302, 2].flatMap((n) => [...dois(n >>> 16), ...dois(n & 0xffff)]));

/**
 * High byte first, as the reader expects. Holds 0 to 65535, so COMPLETO splits its larger numbers
 * into two halves first.
 */
function dois(n: number): number[] {
  return [n >> 8, n & 255];
}

/** A font file with nothing but a character map, `antes` bytes into the file. */
function fonteCom(mapa: readonly number[], antes: readonly number[] = []): Uint8Array {
  // The map table follows 12 bytes of header and one directory entry of 16: byte 28 without a
  // prefix, byte 44 behind the 16 bytes of COLECAO.
  const inicio = antes.length + 28;
  const cmap = [0, 1, 3, 10, 0, 12].flatMap(dois).concat(mapa);
  const tabela = [...Buffer.from('cmap'), 0, 0, 0, 0, 0, 0, ...dois(inicio), 0, 0, ...dois(cmap.length)];
  return Uint8Array.from([...antes, 0, 1, 0, 0, ...dois(1), 0, 0, 0, 0, 0, 0, ...tabela, ...cmap]);
}

/**
 * The last four bytes say that the first font starts at byte 16, right behind this header.
 */
const COLECAO = [...Buffer.from('ttcf'), 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 16];

// In "ABC 4A" the C maps to drawing 0 and goes to the system's font. The blank stays with the
// letter before it and 4 is missing too, so one stretch holds "C 4" before A returns to the first
// font.
test('a letter that the font of a text lacks is drawn by another one', async () => {
  const padrao = padroes()[0]!;
  const metade = readFileSync(padrao).subarray(0, statSync(padrao).size / 2);
  // What the system's font draws stands in brackets.
  const casos: [nome: string, fonte: Uint8Array, texto: string, desenhado: string][] = [
    ['basic', fonteCom(BASICO), 'A B', 'A B'],
    ['basic, letter without a drawing', fonteCom(BASICO), 'ABC 4A', 'AB[C 4]A'],
    [
      'full, with joiner and variation selector',
      fonteCom(COMPLETO),
      'A\u{10302}\u200D\uFE0F',
      'A\u{10302}\u200D',
    ],
    ['full, letter in a gap', fonteCom(COMPLETO), 'AB', 'A[B]'],
    ['emoji, and letters that no font has', fonteCom(BASICO), 'A😀\u{10FFFD}❤️B', 'AB'],
    ['collection', fonteCom(COMPLETO, COLECAO), 'A', 'A'],
    ['cut within its map', fonteCom(BASICO).subarray(0, 60), 'A', '[A]'],
    ['cut within its drawings', metade, 'A', '[A]'],
    ['not a font', Buffer.alloc(3000, 0xff), 'A', '[A]'],
    ['empty', Buffer.alloc(0), 'A', '[A]'],
  ];
  for (const [nome, conteudo, texto, desenhado] of casos) {
    const caminho = arquivo(`${nome}.ttf`, conteudo);
    // For a file that can't be read this is already the system's first font, so the whole text
    // ends up in brackets.
    const fonte = await fonteParaTexto(texto, caminho);
    const { trechos } = await dividirPorFonte(texto, fonte!.arquivo);
    const quem = trechos.map((trecho) => (trecho.arquivo === caminho ? trecho.texto : `[${trecho.texto}]`));
    assert.equal(quem.join(''), desenhado, nome);
  }
});

test('Korean text finds its font on a Mac, whose other fonts for the East hold none of it', async () => {
  const doMac = {
    'Hiragino Sans GB.ttc': /[a-z\p{Script=Han}\p{Script=Hiragana}]/iu,
    'AppleSDGothicNeo.ttc': /[a-z\p{Script=Hangul}]/iu,
    'Arial Unicode.ttf': /\p{L}/u,
  };
  // Files outside the table count as unreadable, so the machine's own catalogue fonts drop out and
  // no font file is opened.
  const ler = async (arquivo: string) => {
    const nome = basename(arquivo);
    const letras = Object.entries(doMac).find(([um]) => um === nome)?.[1];
    return letras ? { identidade: nome, tem: (letra: string) => letras.test(letra) } : null;
  };
  for (const [texto, outra] of [
    ['Ana 안녕', 'AppleSDGothicNeo.ttc'],
    ['Ana สวัสดี', 'Arial Unicode.ttf'],
  ] as const) {
    const fonte = await fonteParaTexto(texto, null, ler);
    assert.equal(fonte?.identidade, `Hiragino Sans GB.ttc\n${outra}`, texto);
  }
});

test('names the letters that no font holds, and notices that a font was replaced', async () => {
  const caminho = arquivo('trocada.ttf', fonteCom(COMPLETO));
  const ninguem = '\u{10FFFD}';
  const antes = await fonteParaTexto(`A${ninguem}`, caminho);
  assert.equal(antes?.arquivo, caminho);
  assert.deepEqual(antes.faltam, [ninguem]);
  assert.match(avisoDeLetras(`A${ninguem}`, antes.faltam) ?? '', new RegExp(`faltam ${ninguem}$`, 'u'));
  assert.equal(avisoDeLetras('A™', []), null);
  assert.match(avisoDeLetras('A 👩‍🚀', []) ?? '', /^emoji não aparecem no vídeo.*👩‍🚀$/u);
  // Nothing can draw it, but a broken font can't even try.
  assert.equal((await fonteParaTexto(ninguem, arquivo('quebrada.ttf')))?.arquivo, padroes()[0]);
  // Shrinks the file from 80 to 78 bytes, so the identity changes even if both writes get the same
  // time.
  arquivo('trocada.ttf', fonteCom(BASICO));
  const depois = await fonteParaTexto('B', caminho);
  assert.equal(depois?.arquivo, caminho);
  assert.notEqual(depois.identidade, antes.identidade);
});

// B is missing from this font too but stays, since only invisible signs are removed; tab and line
// end are exempt.
test('leaves out only the invisible signs that a font would draw as boxes', async () => {
  const sem = arquivo('sem-sinais.ttf', fonteCom(COMPLETO));
  assert.equal(await semSinaisAusentes('A\uFE0F\u200D\n\tB\u0007', sem), 'A\n\tB');
});
