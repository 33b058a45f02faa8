/*
 * Tests lerZip on packages built in memory by the zip helper, so that no fixture file is needed.
 * One test compares the entries that come back, one tries names that leave the folder, and one
 * runs a table of damaged packages against the message each must give. Damage is made either
 * through an entry's declared fields or by overwriting bytes of a finished package.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { zip } from '../../../../testes/zip.ts';
import { lerZip } from './zip.ts';

test('files come back whole, links without data, and folders not at all', async () => {
  const pacote = zip(
    [
      { nome: 'a/' },
      { nome: 'a\\ação..md', dados: 'deflated' },
      { nome: 'a/b.txt', dados: 'stored', metodo: 0 },
      { nome: 'a/vazio.txt' },
      { nome: 'a\\atalho', link: true, metodo: 99 },
    ],
    'a comment',
  );
  // Only a whole ".." segment leaves the folder, so "ação..md" passes. The link keeps its
  // backslash and its method 99 does no harm, because lerZip never extracts a link.
  assert.deepEqual(await lerZip(pacote), [
    { nome: 'a/ação..md', link: false, dados: Buffer.from('deflated') },
    { nome: 'a/b.txt', link: false, dados: Buffer.from('stored') },
    { nome: 'a/vazio.txt', link: false, dados: Buffer.alloc(0) },
    { nome: 'a\\atalho', link: true },
  ]);
  assert.deepEqual(await lerZip(zip([])), []);
});

// The first entry has method 99, which extrair would refuse. Getting the message about the folder
// instead proves that all names are checked before extraction.
test('a name that leaves the folder refuses the package before any entry is read', async () => {
  for (const nome of ['..\\a.md', '/a.md', 'C:a.md', 'a/../../b.md', 'a\0.md'])
    await assert.rejects(lerZip(zip([{ nome: 'ilegível', metodo: 99 }, { nome }])), {
      message: `o pacote tenta gravar fora da pasta de destino ("${nome}") — recusado inteiro`,
    });
});

test('a damaged or unreadable package is refused with its reason', async () => {
  const um = (campos = {}) => zip([{ nome: 'a', dados: 'texto', ...campos }]);
  const riscado = (de: number, ate: number): Buffer => {
    const pacote = um();
    pacote.subarray(de, ate).fill(0xff);
    return pacote;
  };
  // Negative ranges count from the end record, the last 22 bytes: -12 is its entry count, -6 its
  // directory offset. A comment of 65,536 bytes puts that record one byte beyond the search, and
  // two entries of 33 MB declare 66.
  const casos: [Buffer, RegExp][] = [
    [Buffer.from('PK'), /não é um \.zip válido/],
    [zip([], 'x'.repeat(65_536)), /não é um \.zip válido/],
    [riscado(-12, -10), /zip64 não é lido — uma skill cabe/],
    [riscado(-6, -4), /diretório central corrompido/],
    [riscado(0, 4), /cabeçalho local de "a" corrompido/],
    [riscado(35, 37), /invalid block type/],
    [um({ tamanho: 0xffffffff }), /zip64 não é lido — reempacote/],
    [um({ bandeiras: 1 }), /"a" está cifrado/],
    [um({ metodo: 12 }), /"a" usa compressão 12 /],
    [um({ metodo: 0, tamanho: 9 }), /"a" declara 9 bytes e tem 5 — pacote corrompido/],
    [um({ tamanho: 2 }), /"a" declara 2 bytes e tem mais de 2 — pacote corrompido/],
    [zip(['a', 'b'].map((nome) => ({ nome, tamanho: 33 * 2 ** 20 }))), /passa de 64 MB/],
  ];
  for (const [pacote, frase] of casos) await assert.rejects(lerZip(pacote), frase);
});
