/*
 * Reads generated certificates back with Node's own X.509 parser, compares encoded integers byte
 * by byte, and plants files on disk to see which ones the store accepts. The storage test works on
 * one folder under `pastaDados()`, so its steps depend on their order.
 */
import assert from 'node:assert/strict';
import { X509Certificate } from 'node:crypto';
import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { EH_WIN, pastaDados } from '../../sistema/plataforma.ts';
import { type Certificado, certificado, criarCertificado } from './certificado.ts';
import { inteiro } from './der.ts';

test('the certificate is signed by itself and holds what an iPhone demands', () => {
  const agora = new Date('2026-03-05T14:07:09Z');
  const lido = new X509Certificate(criarCertificado({ ips: ['192.168.0.7', 'fe80::1'], agora }).cert);
  assert.ok(lido.verify(lido.publicKey));
  // The IPv6 address is left out of the names, and validity starts an hour before `agora`:
  // 14:07:09 gives 13:07:09.
  assert.deepEqual(
    [lido.subject, lido.subjectAltName, lido.keyUsage, lido.ca, lido.validFrom, lido.validTo],
    [
      'CN=Quobrin Camera',
      'DNS:localhost, IP Address:192.168.0.7',
      ['1.3.6.1.5.5.7.3.1'],
      false,
      'Mar  5 13:07:09 2026 GMT',
      'Mar  5 14:07:09 2027 GMT',
    ],
  );
});

test('a serial number is positive and has no byte too many, however it begins', () => {
  const escrito = (hex: string) => inteiro(Buffer.from(hex, 'hex')).toString('hex');
  // After tag 02 and the length, `0080` keeps its zero and `ff01` gains one, since a leading bit
  // of 1 would mean a negative number.
  assert.deepEqual(['00007f', '0080', 'ff01', '0000'].map(escrito), [
    '02017f',
    '02020080',
    '020300ff01',
    '020100',
  ]);
});

test('the stored certificate is used again only while it serves', async () => {
  const ips = ['192.168.0.1', '10.0.0.2'];
  const pasta = join(pastaDados(), 'celular');
  // Needs a folder without a usable pair, and creates the one that the loop writes into.
  assert.equal((await certificado(ips)).reaproveitado, false);
  if (!EH_WIN) assert.equal(statSync(join(pasta, 'key.pem')).mode & 0o777, 0o600);
  const casos: [caso: string, guardado: Certificado, serve: boolean][] = [
    ['31 days left', criarCertificado({ ips, dias: 31 }), true],
    ['29 days left', criarCertificado({ ips, dias: 29 }), false],
    ['an address that only begins alike', criarCertificado({ ips: ['192.168.0.10', '10.0.0.2'] }), false],
    ['the key of another', { ...criarCertificado({ ips }), key: criarCertificado().key }, false],
    ['damaged', { cert: 'x', key: '' }, false],
  ];
  for (const [caso, { cert, key }, serve] of casos) {
    writeFileSync(join(pasta, 'cert.pem'), cert);
    writeFileSync(join(pasta, 'key.pem'), key);
    const usado = await certificado(ips);
    assert.deepEqual([usado.reaproveitado, usado.cert === cert], [serve, serve], caso);
    // A second call must find the same pair, which proves that a replacement reached the disk.
    assert.deepEqual(await certificado(ips), { ...usado, reaproveitado: true }, caso);
  }
});
