// Photos as phones write them: HEVC tiles in a HEIF file, which tells how they are joined, turned and coloured.

import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { midia, pastaDeTeste } from './midia.ts';

export type FotoHeic = {
  /** A colour for each tile, row by row. */
  azulejos: readonly string[];
  colunas?: number;
  /** Of the picture before it is turned; that of one tile unless told. */
  tamanho?: readonly [largura: number, altura: number];
  /** Quarter turns to the left. */
  giros?: number;
  /** 0 exchanges top and bottom, 1 left and right. */
  espelho?: 0 | 1;
  /** Its own colours: a profile, or primaries by their code. */
  cores?: Buffer | number;
};

type Item = { id: number; tipo: string; dados: Buffer; propriedades: readonly Buffer[] };

const LADO = 64;
const PRINCIPAL = 1;
const PRIMEIRO_AZULEJO = 20;

/** Another small picture, for lists, comes before all others. */
export async function heic(nome: string, foto: FotoHeic): Promise<string> {
  const { azulejos, colunas = 1, tamanho = [LADO, LADO], giros = 0, espelho, cores = 1 } = foto;
  const filme = await readFile(await codificar(azulejos));
  const quadros = imagensDe(acharCaixa(filme, 'mdat'));
  const codec = caixa('hvcC', acharCaixa(filme, 'hvcC'));
  const imagem = [codec, cheia('ispe', 0, u32(LADO), u32(LADO))];
  // HEIF applies `irot` and `imir` in the order in which an item lists them, so the turn comes
  // first and the mirror acts on the turned picture; swapping them can change the result.
  const daFoto = [
    cheia('ispe', 0, ...tamanho.map(u32)),
    caixa('irot', [giros]),
    ...(espelho === undefined ? [] : [caixa('imir', [espelho])]),
    typeof cores === 'number'
      ? caixa('colr', Buffer.from('nclx'), u16(cores), u16(13), u16(6), [0x80])
      : caixa('colr', Buffer.from('prof'), cores),
  ];
  // `colunas` has to divide the number of tiles: six tiles in 3 columns make 2 rows, which the
  // grid stores as 1 and 2, one less than each count.
  const [linhas, medidas] = [azulejos.length / colunas, tamanho.flatMap(u16)];
  const grade: Item[] = [
    ...quadros.map((dados, i) => ({ id: PRIMEIRO_AZULEJO + i, tipo: 'hvc1', dados, propriedades: imagem })),
    {
      id: PRINCIPAL,
      tipo: 'grid',
      dados: Buffer.from([0, 0, linhas - 1, colunas - 1, ...medidas]),
      propriedades: daFoto,
    },
  ];
  // A lone tile needs no grid and is itself the main item, so it carries the decoder's `hvcC`
  // along with the size, turn and colours of the picture.
  const inteira = { id: PRINCIPAL, tipo: 'hvc1', dados: quadros[0]!, propriedades: [codec, ...daFoto] };
  const itens: Item[] = [
    { id: 10, tipo: 'hvc1', dados: quadros.at(-1)!, propriedades: imagem },
    ...(azulejos.length > 1 ? grade : [inteira]),
  ];
  // Each link holds the item it starts from, a count and the items it leads to: two tiles give 1,
  // 2, 20, 21. The order of the last ones is what places the tiles, row by row.
  const ligacoes = [
    caixa('thmb', u16(10), u16(1), u16(PRINCIPAL)),
    ...(azulejos.length > 1
      ? [
          caixa(
            'dimg',
            ...[PRINCIPAL, azulejos.length, ...quadros.map((_, i) => PRIMEIRO_AZULEJO + i)].map(u16),
          ),
        ]
      : []),
  ];
  const arquivo = join(pastaDeTeste(), nome);
  await writeFile(arquivo, escrever(itens, ligacoes));
  return arquivo;
}

/** A film of whole pictures, one for each colour. */
function codificar(cores: readonly string[]): Promise<string> {
  const fontes = cores.map((cor, i) => `color=${cor}:s=${LADO}x${LADO}:r=1:d=1[q${i}]`);
  // `setpts=N/TB` puts frame N at second N, so `fps=1` neither drops nor repeats one and each
  // colour stays exactly one picture.
  const juntar = `${cores.map((_, i) => `[q${i}]`).join('')}concat=n=${cores.length},setpts=N/TB,fps=1`;
  return midia('azulejos.mp4', [
    ...['-f', 'lavfi', '-i', [...fontes, `${juntar},scale=out_range=pc:out_color_matrix=bt601`].join(';')],
    ...['-c:v', 'libx265', '-x265-params', 'keyint=1:info=0:log-level=none:range=full:crf=4'],
    ...['-tag:v', 'hvc1', '-pix_fmt', 'yuv420p'],
  ]);
}

function escrever(itens: readonly Item[], ligacoes: readonly Buffer[]): Buffer {
  const propriedades = itens.flatMap((item) => item.propriedades);
  const deCada = itens.map((item) => {
    // Numbers start at 1 in `ipma`. `indexOf` finds the first place of a shared Buffer: for a lone
    // tile without a mirror the thumbnail gets 1 and 2, the main item 1, 4, 5 and 6.
    const numeros = item.propriedades.map((sua) => propriedades.indexOf(sua) + 1);
    return [...u16(item.id), numeros.length, ...numeros];
  });
  const tipo = caixa('ftyp', Buffer.from('heic\0\0\0\0mif1heic'));
  const meta = (inicio: number): Buffer => {
    let onde = inicio;
    const lugares = itens.map(({ id, dados }) => {
      const lugar = [...u16(id), 0, 0, ...u16(1), ...u32(onde), ...u32(dados.length)];
      onde += dados.length;
      return lugar;
    });
    return cheia(
      'meta',
      0,
      cheia('hdlr', 0, u32(0), Buffer.from('pict'), Buffer.alloc(13)),
      cheia('pitm', 0, u16(PRINCIPAL)),
      cheia('iloc', 0, [0x44, 0], u16(itens.length), ...lugares),
      cheia(
        'iinf',
        0,
        u16(itens.length),
        ...itens.map((item) => cheia('infe', 2, u16(item.id), u16(0), Buffer.from(`${item.tipo}\0`))),
      ),
      cheia('iref', 0, ...ligacoes),
      caixa('iprp', caixa('ipco', ...propriedades), cheia('ipma', 0, u32(itens.length), ...deCada)),
    );
  };
  // Offsets take four bytes whatever their value, so `meta(0)` is as long as the final box and can
  // be measured first. The 8 is the header of `mdat`, whose contents must follow the order in
  // which `meta` added up the lengths.
  const inicio = tipo.length + meta(0).length + 8;
  return Buffer.concat([tipo, meta(inicio), caixa('mdat', ...itens.map(({ dados }) => dados))]);
}

type Bytes = Buffer | readonly number[];

const u16 = (n: number): number[] => [n >> 8, n & 255];
const u32 = (n: number): number[] => [...u16(n >>> 16), ...u16(n & 0xffff)];

function caixa(tipo: string, ...partes: Bytes[]): Buffer {
  const corpo = Buffer.concat(partes.map((parte) => Buffer.from(parte)));
  return Buffer.concat([Buffer.from(u32(corpo.length + 8)), Buffer.from(tipo), corpo]);
}

/** A box with a version. */
function cheia(tipo: string, versao: number, ...partes: Bytes[]): Buffer {
  return caixa(tipo, [versao, 0, 0, 0], ...partes);
}

/**
 * Looks for the first bytes that spell the name instead of walking the boxes, so the name must be
 * there and must not turn up earlier by chance. With size 20 stored at 100 and the name at 104,
 * the body is 108 to 120.
 */
function acharCaixa(dados: Buffer, tipo: string): Buffer {
  const nome = dados.indexOf(tipo);
  return dados.subarray(nome + 4, nome - 4 + dados.readUInt32BE(nome - 4));
}

/** Without what only describes them, from type 32 on: `hvcC` holds that once for all. */
function imagensDe(dados: Buffer): Buffer[] {
  const achadas: Buffer[] = [];
  // A unit is a four-byte length and its data. The type sits above the lowest bit of the first
  // data byte: 0x26 gives 19 and is kept, 0x40 gives 32 and is skipped.
  for (let i = 0; i < dados.length; i += 4 + dados.readUInt32BE(i))
    if (dados[i + 4]! >> 1 < 32) achadas.push(dados.subarray(i, i + 4 + dados.readUInt32BE(i)));
  return achadas;
}
