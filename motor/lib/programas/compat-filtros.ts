// The ffmpeg shipped with the app is an LGPL build, without the GPL filters `eq` and `hqdn3d`. Where
// one is missing, its calls are rewritten into filters that every build has.

import { limitar, numero } from '../../../comum/numeros.ts';
import { temFiltro } from './capacidades.ts';
import { curto, decimais } from './grafo.ts';

type TemFiltro = (nome: string) => boolean;

const ANTES_DE_FILTRO = new Set(['-vf', '-af', '-filter:v', '-filter:a', '-filter_complex', '-lavfi']);

/** Calls in any other form stay as they are, and ffmpeg names the missing filter. */
const TROCAS = [
  {
    filtro: 'eq',
    chamada: /\beq=([a-zA-Z_]+=-?[\d.]+(?::[a-zA-Z_]+=-?[\d.]+)*)(?![^\s,;[\]])/g,
    reescrever: eqParaLutyuv,
  },
  { filtro: 'hqdn3d', chamada: /\bhqdn3d=([\d.:]+)(?![^\s,;[\]])/g, reescrever: hqdn3dParaAta },
];

/** False where `traduzirArgs` has no filter to look up. */
export function podePedirTraducao(args: readonly string[]): boolean {
  return args.some((arg) => TROCAS.some(({ filtro }) => arg.includes(`${filtro}=`)));
}

/** Only filter values are translated: a title that holds "eq=" stays as the person wrote it. */
export function traduzirArgs(args: readonly string[], tem: TemFiltro = temFiltro): string[] {
  return args.map((arg, i) => (ANTES_DE_FILTRO.has(args[i - 1] ?? '') ? traduzir(arg, tem) : arg));
}

export function traduzir(cadeia: string, tem: TemFiltro = temFiltro): string {
  let traduzida = cadeia;
  for (const { filtro, chamada, reescrever } of TROCAS) {
    if (!traduzida.includes(`${filtro}=`) || tem(filtro)) continue;
    traduzida = traduzida.replace(chamada, (_, opcoes: string) => reescrever(opcoes));
  }
  return traduzida;
}

// In `lutyuv`, maxval is the top of limited range (235 or 240 at 8 bits, more at higher depths), but
// already the full scale in full range, where minval is 0.
const CHEIO_LUMA = 'if(gt(minval,0),maxval*255/235,maxval)';
const CHEIO_CROMA = 'if(gt(minval,0),maxval*255/240,maxval)';

/** What `eq` takes for each option, and how far it lets it go. */
const OPCOES_DO_EQ = {
  brightness: { padrao: 0, menor: -1, maior: 1 },
  contrast: { padrao: 1, menor: -1000, maior: 1000 },
  saturation: { padrao: 1, menor: 0, maior: 3 },
  gamma: { padrao: 1, menor: 0.1, maior: 10 },
};

/** Repeats the arithmetic of `eq`, roundings included. */
export function eqParaLutyuv(opcoes: string): string {
  const dados = new Map(
    opcoes.split(':').map((opcao) => {
      const [nome = '', valor] = opcao.split('=');
      return [nome.trim(), valor];
    }),
  );
  const ler = (nome: keyof typeof OPCOES_DO_EQ): number => {
    const { padrao, menor, maior } = OPCOES_DO_EQ[nome];
    // `eq` keeps 32-bit floats; since it truncates right after, that moves whole levels.
    return Math.fround(limitar(numero(dados.get(nome), padrao), menor, maior));
  };
  const brilho = ler('brightness');
  const contraste = ler('contrast');
  const saturacao = ler('saturation');
  const gama = ler('gamma');

  // Only the channels that change: the others are spared the rounding.
  const partes: string[] = [];
  if (gama !== 1) partes.push(`y='${comGama(contraste, brilho, gama)}'`);
  else if (brilho !== 0 || contraste !== 1) partes.push(`y='${emInteiros(CHEIO_LUMA, contraste, brilho)}'`);
  if (saturacao !== 1) {
    const croma = emInteiros(CHEIO_CROMA, saturacao, 0);
    partes.push(`u='${croma}'`, `v='${croma}'`);
  }
  return partes.length ? `lutyuv=${partes.join(':')}` : 'null';
}

/** The integer path of `eq`, which works in 8 bits: the value is brought there and back. */
function emInteiros(cheio: string, contraste: number, brilho: number): string {
  const ci = Math.trunc(contraste * 4096);
  const bi = Math.trunc((Math.trunc(100 * brilho + 100) * 511) / 200) - 128 - Math.trunc(ci / 32);
  return `clip(floor(floor((val*255/(${cheio}))*${curto(ci)}/4096)+(${curto(bi)})),0,255)*(${cheio})/255`;
}

/** With a gamma, `eq` builds a table in floating point, 256 times the value and cut: hence the scale + 1. */
function comGama(contraste: number, brilho: number, gama: number): string {
  const linear = `${curto(contraste)}*(val/(${CHEIO_LUMA})-0.5)+0.5+(${curto(brilho)})`;
  return `clip(floor(((${CHEIO_LUMA})+1)*pow(max((${linear}),0),${decimais(1 / gama, 8)})),0,(${CHEIO_LUMA}))`;
}

/**
 * `hqdn3d` takes a luma strength up to about 20, `atadenoise` how much of the scale a pixel may change
 * to count as noise; 0.02 per unit is the measured best match. It looks at neighbouring frames and
 * never ends on a stream of fewer than four.
 */
export function hqdn3dParaAta(opcoes: string): string {
  const forca = opcoes.split(':').map(Number.parseFloat).find(Number.isFinite) || 1.5;
  const limiar = decimais(limitar(forca * 0.02, 0.01, 0.3), 3);
  return `atadenoise=${[0, 1, 2].map((plano) => `${plano}a=${limiar}:${plano}b=${limiar}`).join(':')}`;
}
