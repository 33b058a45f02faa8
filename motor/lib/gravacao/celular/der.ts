// The few forms of DER, the binary notation of certificates, that a self-signed one needs.

export const sequencia = (...partes: Buffer[]): Buffer => marcar(0x30, ...partes);
export const conjunto = (...partes: Buffer[]): Buffer => marcar(0x31, ...partes);
export const octetos = (conteudo: Buffer): Buffer => marcar(0x04, conteudo);
export const texto = (valor: string): Buffer => marcar(0x0c, Buffer.from(valor));
export const verdadeiro = (): Buffer => marcar(0x01, Buffer.of(0xff));

/** `sobra` counts the bits at the end of the last byte that mean nothing. */
export const bits = (conteudo: Buffer, sobra = 0): Buffer => marcar(0x03, Buffer.of(sobra), conteudo);

/** A positive number from its bytes, highest first. Readers refuse one that has a byte too many. */
export function inteiro(bytes: Buffer): Buffer {
  let justos = Buffer.concat([Buffer.of(0), bytes]);
  while (justos.length > 1 && justos[0] === 0 && justos[1]! < 0x80) justos = justos.subarray(1);
  return marcar(0x02, justos);
}

/** From its dotted form, such as "2.5.4.3". */
export function oid(pontos: string): Buffer {
  const [primeiro = 0, segundo = 0, ...resto] = pontos.split('.').map(Number);
  const arcos = [primeiro * 40 + segundo, ...resto].flatMap((arco) =>
    digitos(arco, 128).map((digito, i, todos) => (i < todos.length - 1 ? digito | 0x80 : digito)),
  );
  return marcar(0x06, Buffer.from(arcos));
}

/** As UTCTime, YYMMDDHHMMSSZ. */
export function instante(data: Date): Buffer {
  return marcar(0x17, Buffer.from(`${data.toISOString().replace(/\D/g, '').slice(2, 14)}Z`));
}

/** Any value: its tag, its length and its content. */
export function marcar(marca: number, ...partes: Buffer[]): Buffer {
  const conteudo = Buffer.concat(partes);
  const tamanho = digitos(conteudo.length, 256);
  const cabeca = conteudo.length < 128 ? tamanho : [0x80 | tamanho.length, ...tamanho];
  return Buffer.concat([Buffer.of(marca, ...cabeca), conteudo]);
}

function digitos(valor: number, base: number): number[] {
  return valor < base ? [valor] : [...digitos(Math.floor(valor / base), base), valor % base];
}
