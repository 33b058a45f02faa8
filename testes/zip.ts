// ZIP files for tests, sound ones and ones that lie about their entries.

import { deflateRawSync } from 'node:zlib';

export type NoZip = {
  nome: string;
  dados?: string | Buffer;
  /** 8 deflates the data; any other leaves it as it is. */
  metodo?: number;
  /** What the central directory declares. */
  tamanho?: number;
  bandeiras?: number;
  link?: boolean;
};

/** Only the local headers have an extra field, as with the `zip` of many systems. */
export function zip(entradas: readonly NoZip[], comentario = ''): Buffer {
  const locais: Buffer[] = [];
  const centrais: Buffer[] = [];
  for (const { dados = '', metodo = 8, bandeiras = 0, link, ...entrada } of entradas) {
    const nome = Buffer.from(entrada.nome);
    const guardados = metodo === 8 ? deflateRawSync(dados) : Buffer.from(dados);
    const tamanho = entrada.tamanho ?? Buffer.byteLength(dados);
    const curtos = { 8: bandeiras, 10: metodo, 28: nome.length, 40: link ? 0o120777 : 0o100644 };
    const longos = { 0: 0x02014b50, 20: guardados.length, 24: tamanho, 42: Buffer.concat(locais).length };
    centrais.push(cabecalho(46, curtos, longos), nome);
    locais.push(
      cabecalho(30, { 26: nome.length, 28: 4 }, { 0: 0x04034b50 }),
      nome,
      Buffer.alloc(4),
      guardados,
    );
  }
  const fim = cabecalho(22, { 10: entradas.length }, { 0: 0x06054b50, 16: Buffer.concat(locais).length });
  return Buffer.concat([...locais, ...centrais, fim, Buffer.from(comentario)]);
}

/** Fields of 16 and of 32 bits, by their offset. */
function cabecalho(bytes: number, curtos: Record<number, number>, longos: Record<number, number>): Buffer {
  const campos = Buffer.alloc(bytes);
  for (const [onde, valor] of Object.entries(curtos)) campos.writeUInt16LE(valor, Number(onde));
  for (const [onde, valor] of Object.entries(longos)) campos.writeUInt32LE(valor, Number(onde));
  return campos;
}
