// Ogg files as some screen recorders write them.

import { readFile, writeFile } from 'node:fs/promises';
import { midia } from './midia.ts';

/** A Theora film with Vorbis sound, in which every page of sound begins with many empty packets. */
export async function comPacotesVazios(nome: string, args: readonly string[]): Promise<string> {
  const inteiro = await midia(nome, [...args, '-c:v', 'libtheora', '-q:v', '10', '-c:a', 'libvorbis']);
  const furado = `${inteiro}.ogv`;
  await writeFile(furado, furar(await readFile(inteiro)));
  return furado;
}

function furar(ogg: Buffer): Buffer {
  const paginas: Buffer[] = [];
  let som: number | undefined;
  for (let i = 0; i < ogg.length; ) {
    const tabela = ogg.subarray(i + 27, i + 27 + ogg[i + 26]!);
    const corpo = i + 27 + tabela.length;
    const fim = corpo + tabela.reduce((soma, parte) => soma + parte, 0);
    const serie = ogg.readUInt32LE(i + 14);
    if (ogg.toString('latin1', corpo + 1, corpo + 7) === 'vorbis' && ogg[corpo] === 1) som = serie;
    // The pages of the header stay as they are.
    const toca = serie === som && ogg.readBigInt64LE(i + 6) > 0n;
    const vazios = Buffer.alloc(toca ? 255 - tabela.length : 0);
    const cabeca = Buffer.from(ogg.subarray(i, i + 27));
    cabeca.writeUInt32LE(0, 22);
    cabeca[26] = vazios.length + tabela.length;
    const pagina = Buffer.concat([cabeca, vazios, tabela, ogg.subarray(corpo, fim)]);
    pagina.writeUInt32LE(somaOgg(pagina), 22);
    paginas.push(pagina);
    i = fim;
  }
  return Buffer.concat(paginas);
}

/** The checksum of an Ogg page: CRC-32 without any reflection. */
function somaOgg(pagina: Buffer): number {
  let soma = 0;
  for (const byte of pagina) {
    soma ^= byte << 24;
    for (let bit = 0; bit < 8; bit++) soma = (soma << 1) ^ (soma < 0 ? 0x04c11db7 : 0);
  }
  return soma >>> 0;
}
