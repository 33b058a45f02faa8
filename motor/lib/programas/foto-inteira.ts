// ffmpeg takes the first tile of a phone's HEIC photo for the whole. So the tiles are joined once, and whoever reads
// the photo reads the joined picture: upright, and in the colours of screens.

import { stat } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { bin } from '../sistema/plataforma.ts';
import { chaveDeCache, marcarUso, pastaCacheProxies, podarCacheProxies } from '../sistema/preparados.ts';
import { exigirPrograma, FalhaDePrograma } from '../sistema/processo.ts';
import { estaFeito, feitoUmaVez } from '../sistema/uma-vez.ts';
import { coresDoP3, coresDoPerfil } from './cores-da-foto.ts';
import { CONVERSAO_EXATA } from './grafo.ts';
import { type FotoHeif, lerHeif, type Volta } from './heif.ts';
import { EM_RGBA } from './rec709.ts';
import { SO_MIDIA } from './so-midia.ts';

/** A higher number joins all photos anew. */
const VERSAO = 1;

/** ffmpeg's arguments with the joined picture in the place of each photo that needs it. */
export function comFotosInteiras(args: readonly string[]): Promise<string[]> {
  return Promise.all(
    args.map((arg, i) => (args[i - 1] === '-i' && RE_IMAGEM.test(arg) ? fotoInteira(arg) : arg)),
  );
}

/** A photo that is whole, but too new for the program. A sentence for the person. */
export class FotoNova extends Error {
  constructor(arquivo: string) {
    super(`o FFmpeg deste computador não lê a foto "${basename(arquivo)}" — abra-a e salve como JPEG.`);
  }
}

async function fotoInteira(arquivo: string): Promise<string> {
  const foto = (await lerHeif(arquivo))?.foto;
  if (!foto) return arquivo;
  const chave = chaveDeCache(resolve(arquivo), await stat(arquivo), VERSAO);
  const alvo = join(await pastaCacheProxies(), `${chave}.jpg`);
  if (!(await estaFeito(alvo))) {
    await feitoUmaVez(alvo, (provisorio) => juntar(arquivo, foto, provisorio));
    await podarCacheProxies();
  }
  await marcarUso(alvo);
  return alvo;
}

async function juntar(arquivo: string, foto: FotoHeif, alvo: string): Promise<void> {
  const grafo = await grafoDaFoto(foto);
  await exigirPrograma(bin('ffmpeg'), [
    // A decoder for each tile: more threads would only take memory. Later versions turn some photos by themselves.
    ...['-y', '-v', 'error', '-noautorotate', '-threads', '1', ...SO_MIDIA, '-i', resolve(arquivo)],
    ...['-filter_complex', grafo, '-frames:v', '1', '-update', '1', '-q:v', '2', alvo],
  ]).catch((erro: unknown) => {
    // The photo isn't to blame for a full disk, nor for a program that was killed.
    throw erro instanceof FalhaDePrograma && !erro.code && !erro.signal ? new FotoNova(arquivo) : erro;
  });
}

async function grafoDaFoto(foto: FotoHeif): Promise<string> {
  const { azulejos, lado, inteira, voltas } = foto;
  const colunas = Math.ceil(inteira[0] / lado[0]);
  const lugares = azulejos.map((_, i) => `${(i % colunas) * lado[0]}_${Math.floor(i / colunas) * lado[1]}`);
  return [
    azulejos.map((faixa) => `[0:i:${faixa}]`).join('') +
      (azulejos.length > 1 ? `xstack=inputs=${azulejos.length}:layout=${lugares.join('|')}` : 'null'),
    ...(await coresDe(foto)),
    cortar(inteira, [0, 0]),
    ...voltas.map(filtroDaVolta),
    // Whoever reads a JPEG takes its colours for those of old television.
    `scale=${CONVERSAO_EXATA}:out_color_matrix=bt601:out_range=pc`,
    'format=yuvj444p',
  ].join(',');
}

/** From the numbers that are stored to those of screens, as RGBA. */
async function coresDe({ icc, codigos }: FotoHeif): Promise<readonly string[]> {
  const rotulos = [
    ...(codigos && codigos.matriz !== SEM_MATRIZ ? [`colorspace=${codigos.matriz}`] : []),
    ...(codigos?.faixaCheia ? ['range=pc'] : []),
  ];
  const p3 = codigos?.primarias === PRIMARIAS_P3;
  const filtros = icc ? await coresDoPerfil(icc) : p3 ? await coresDoP3() : [];
  return [
    ...(rotulos.length ? [`setparams=${rotulos.join(':')}`] : []),
    ...(filtros.length ? filtros : EM_RGBA),
  ];
}

const SEM_MATRIZ = 2;
const PRIMARIAS_P3 = 12;

function filtroDaVolta(volta: Volta): string {
  if (volta.tipo === 'cortar') return cortar(volta.lados, volta.canto);
  if (volta.tipo === 'espelhar') return volta.eixo === 'em pé' ? 'hflip' : 'vflip';
  return ['null', 'transpose=cclock', 'hflip,vflip', 'transpose=clock'][volta.quartos] ?? 'null';
}

/** In RGB, where any pixel may be the first. */
function cortar([largura, altura]: readonly [number, number], [x, y]: readonly [number, number]): string {
  return `crop=${largura}:${altura}:${x}:${y}`;
}
