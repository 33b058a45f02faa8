// A phone's browser opens the camera only on a secure page, so the phone's server needs a certificate. It is
// self-signed and kept for a year, because the phone warns again about every new one.

import { createPrivateKey, generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto';
import { mkdir, readFile } from 'node:fs/promises';
import { isIPv4 } from 'node:net';
import { join } from 'node:path';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import * as der from './der.ts';

/** Both as PEM. */
export type Certificado = { cert: string; key: string };

export type OpcoesDeCertificado = {
  ips?: readonly string[];
  nome?: string;
  /** iPhones refuse a certificate that is valid for more than 825 days. */
  dias?: number;
  agora?: Date;
};

const OID = {
  ecdsaComSha256: '1.2.840.10045.4.3.2',
  commonName: '2.5.4.3',
  basicConstraints: '2.5.29.19',
  keyUsage: '2.5.29.15',
  extendedKeyUsage: '2.5.29.37',
  subjectAltName: '2.5.29.17',
  serverAuth: '1.3.6.1.5.5.7.3.1',
};

/** The tags that X.509 gives to its own fields. */
const CAMPO = { versao: 0xa0, extensoes: 0xa3, nomeDns: 0x82, enderecoIp: 0x87 };

const HORA = 3_600_000;
const DIA = 24 * HORA;
const VALIDADE_MINIMA = 30 * DIA;

/** The stored certificate while it serves these addresses, else a new one, which replaces it. */
export async function certificado(ips: readonly string[]): Promise<Certificado & { reaproveitado: boolean }> {
  const pasta = join(pastaDados(), 'celular');
  const arquivos = { cert: join(pasta, 'cert.pem'), key: join(pasta, 'key.pem') };
  try {
    const guardado = {
      cert: await readFile(arquivos.cert, 'utf8'),
      key: await readFile(arquivos.key, 'utf8'),
    };
    if (aindaServe(guardado, ips)) return { ...guardado, reaproveitado: true };
  } catch {
    // Missing or damaged files cost the person only one more warning on the phone.
  }
  const novo = criarCertificado({ ips });
  await mkdir(pasta, { recursive: true, mode: 0o700 });
  await gravarAtomico(arquivos.key, novo.key, { mode: 0o600 });
  await gravarAtomico(arquivos.cert, novo.cert);
  return { ...novo, reaproveitado: false };
}

function aindaServe({ cert, key }: Certificado, ips: readonly string[]): boolean {
  const lido = new X509Certificate(cert);
  return (
    Date.parse(lido.validTo) - Date.now() > VALIDADE_MINIMA &&
    ips.every((ip) => lido.checkIP(ip)) &&
    // An engine that ended between the two writes left the new key beside the old certificate.
    lido.checkPrivateKey(createPrivateKey(key))
  );
}

export function criarCertificado(opcoes: OpcoesDeCertificado = {}): Certificado {
  const { ips = [], nome = 'Quobrin Camera', dias = 365, agora = new Date() } = opcoes;
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const algoritmo = der.sequencia(der.oid(OID.ecdsaComSha256));
  const titular = der.sequencia(der.conjunto(der.sequencia(der.oid(OID.commonName), der.texto(nome))));
  const daquiA = (ms: number): Buffer => der.instante(new Date(agora.getTime() + ms));
  const assinado = der.sequencia(
    der.marcar(CAMPO.versao, der.inteiro(Buffer.of(2))),
    der.inteiro(randomBytes(8)),
    algoritmo,
    titular,
    // The phone's clock may be behind this computer's.
    der.sequencia(daquiA(-HORA), daquiA(dias * DIA)),
    titular,
    publicKey.export({ type: 'spki', format: 'der' }),
    der.marcar(CAMPO.extensoes, extensoes(ips)),
  );
  const inteiro = der.sequencia(assinado, algoritmo, der.bits(sign('sha256', assinado, privateKey)));
  return {
    cert: new X509Certificate(inteiro).toString(),
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  };
}

/** iPhones refuse a certificate without `serverAuth`, or without the address among its alternative names. */
function extensoes(ips: readonly string[]): Buffer {
  const extensao = (id: string, valor: Buffer, critica = false): Buffer =>
    der.sequencia(der.oid(id), ...(critica ? [der.verdadeiro()] : []), der.octetos(valor));
  const soAssinatura = der.bits(Buffer.of(0x80), 7);
  const enderecos = ips
    .filter((ip) => isIPv4(ip))
    .map((ip) => der.marcar(CAMPO.enderecoIp, Buffer.from(ip.split('.').map(Number))));
  return der.sequencia(
    extensao(OID.basicConstraints, der.sequencia(), true),
    extensao(OID.keyUsage, soAssinatura, true),
    extensao(OID.extendedKeyUsage, der.sequencia(der.oid(OID.serverAuth))),
    extensao(
      OID.subjectAltName,
      der.sequencia(der.marcar(CAMPO.nomeDns, Buffer.from('localhost')), ...enderecos),
    ),
  );
}
