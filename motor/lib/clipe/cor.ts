// A clip's colour record as FFmpeg filters, in the order of a colour suite: balance, exposure, levels,
// wheels, curves, then the LUT over the corrected picture, then hue, saturation and vibrance.

import {
  COR_PADRAO,
  type ControleDeCor,
  CURVAS_DE_COR,
  controleMexido,
  RODAS_DE_COR,
  rodaMexida,
} from '../../../comum/cor.ts';
import { lerCurva } from '../../../comum/curvas.ts';
import { limitar } from '../../../comum/numeros.ts';
import type { Cor } from '../../../comum/projeto/tipos.ts';
import { curto, decimais, finito, linha } from '../programas/grafo.ts';
import { caminhoParaFiltro } from '../sistema/plataforma.ts';
import { conferir, resolver, tabelaParaFiltro } from './luts.ts';

export { COR_PADRAO, corAtiva as ativa } from '../../../comum/cor.ts';

// From here on a blend with the picture without the LUT would only cost time.
const FORCA_CHEIA = 0.999;

// A project written by hand may ask for any number. These filters fail beyond their range, where the others
// of the chain clamp by themselves.
const KELVIN = [1000, 40_000] as const;
const BALANCO = [-1, 1] as const;
const VIBRANCE = [-2, 2] as const;

export type ContextoDeCor = {
  /** The pads between which the block stands. */
  entrada: string;
  saida: string;
  /** The block's place in the graph: keeps its inner labels apart from those of other blocks. */
  id: string | number;
  /** Adds an input to the command and gives its index; a Hald image needs one. */
  novaEntrada?: ((args: string[]) => number) | undefined;
  /** Filters on the graded picture. */
  depois?: readonly string[];
};

/** The filters before the LUT; null when none is needed. */
export function cadeiaBase(cor: Partial<Cor>): string | null {
  return emCadeia([
    temperatura(cor),
    tint(cor),
    exposicao(cor),
    brilho(cor),
    niveis(cor),
    rodas(cor),
    contraste(cor),
    curvas(cor),
  ]);
}

/** The filters after the LUT; null when none is needed. */
export function cadeiaFinal(cor: Partial<Cor>): string | null {
  return emCadeia([matiz(cor), vibrance(cor)]);
}

/**
 * The graph lines from `entrada` to `saida`. Throws on a LUT that can't be used: a look never goes
 * missing unnoticed.
 */
export async function bloco(cor: Partial<Cor>, ctx: ContextoDeCor): Promise<string[]> {
  const lugar = { ...ctx, base: cadeiaBase(cor), fim: emCadeia([cadeiaFinal(cor), ...(ctx.depois ?? [])]) };
  if (!cor.lut) return [linha([ctx.entrada], [emCadeia([lugar.base, lugar.fim]) ?? 'null'], [ctx.saida])];

  const lut = await resolver(String(cor.lut));
  if (!lut)
    throw new Error(
      `LUT não encontrada: ${cor.lut} — use o caminho completo de um .cube/.3dl/.png (Hald) ou um id da lista (quobrin --luts)`,
    );
  const forca = limitar(valorDe(cor, 'lutForca'), 0, 1);
  return lut.hald ? comImagem(lut.caminho, forca, lugar) : comTabela(lut.caminho, forca, lugar);
}

/** Where a look stands, and the chains before and after it. */
type Lugar = ContextoDeCor & { base: string | null; fim: string | null };

async function comTabela(lut: string, forca: number, lugar: Lugar): Promise<string[]> {
  await exigirUsavel(lut);
  const { caminho, filtro } = await tabelaParaFiltro(lut);
  const modo = filtro === 'lut3d' ? ':interp=tetrahedral' : '';
  const look = `${filtro}=file=${caminhoParaFiltro(caminho)}${modo}`;
  const { entrada, saida, id, base, fim } = lugar;
  if (forca >= FORCA_CHEIA) return [linha([entrada], presentes([base, look, fim]), [saida])];
  return misturar([linha([`cB${id}`], [look], [`cL${id}`])], forca, lugar);
}

/** The image is one frame, which the filter repeats for the whole clip. */
async function comImagem(lut: string, forca: number, lugar: Lugar): Promise<string[]> {
  const { entrada, saida, id, novaEntrada, base, fim } = lugar;
  if (!novaEntrada)
    throw new Error(
      'a LUT Hald (PNG) precisa de uma entrada extra no grafo — quem monta o filtro tem de passar `novaEntrada`',
    );
  await exigirUsavel(lut);
  const tabela = linha([`${novaEntrada(['-i', lut])}:v`], ['format=rgb24'], [`hc${id}`]);
  if (forca >= FORCA_CHEIA)
    return [
      tabela,
      linha([entrada], presentes([base, 'format=rgb24']), [`hv${id}`]),
      linha([`hv${id}`, `hc${id}`], ['haldclut'], [`hr${id}`]),
      linha([`hr${id}`], [fim ?? 'null'], [saida]),
    ];
  const look = [
    linha([`cB${id}`], ['format=rgb24'], [`hb${id}`]),
    linha([`hb${id}`, `hc${id}`], ['haldclut'], [`cL${id}`]),
  ];
  return [tabela, ...misturar(look, forca, lugar)];
}

async function exigirUsavel(lut: string): Promise<void> {
  const problema = await conferir(lut);
  if (problema) throw new Error(problema);
}

/** `look` leads from the pad cB to the pad cL; the picture without it goes by cA. */
function misturar(look: string[], forca: number, { entrada, saida, id, base, fim }: Lugar): string[] {
  // The first input of `blend` is the top layer, and the opacity is that layer's.
  const mistura = `blend=all_mode=normal:all_opacity=${decimais(forca, 3)}`;
  return [
    linha([entrada], presentes([base, 'split=2']), [`cA${id}`, `cB${id}`]),
    ...look,
    linha([`cL${id}`, `cA${id}`], [mistura], [`cM${id}`]),
    linha([`cM${id}`], [fim ?? 'null'], [saida]),
  ];
}

function temperatura(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'temperatura')) return null;
  const kelvin = Math.round(6500 - 2600 * valorDe(cor, 'temperatura'));
  return `colortemperature=temperature=${curto(limitar(kelvin, ...KELVIN))}:mix=1:pl=0.7`;
}

/** Green goes one way, red and blue the other, so that the picture keeps its brightness. */
function tint(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'tint')) return null;
  const t = limitar(valorDe(cor, 'tint') * 0.25, ...BALANCO);
  const [gm, gh, rm] = [-t, -0.6 * t, 0.5 * t].map((valor) => decimais(valor, 3));
  return `colorbalance=gm=${gm}:gh=${gh}:rm=${rm}:bm=${rm}`;
}

/** True stops: out of the sRGB curve, times 2^EV, and back into it. */
function exposicao(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'exposicao')) return null;
  const ganho = decimais(2 ** valorDe(cor, 'exposicao'), 6, 'cor.exposicao');
  const linear = 'if(lte(val/maxval,0.04045),val/maxval/12.92,pow((val/maxval+0.055)/1.055,2.4))';
  const luz = `(${linear}*${ganho})`;
  const sinal = `if(lte(${luz},0.0031308),${luz}*12.92,1.055*pow(${luz},1/2.4)-0.055)`;
  const canal = `'clip(${sinal}*maxval,0,maxval)'`;
  return `lutrgb=r=${canal}:g=${canal}:b=${canal}`;
}

function brilho(cor: Partial<Cor>): string | null {
  return controleMexido(cor, 'brilho') ? `eq=brightness=${decimais(valorDe(cor, 'brilho'), 3)}` : null;
}

/** A picture that has its colours in planes of 10 or 12 bits comes out of `colorlevels` black. */
const EM_PIXELS = 'format=rgb24|rgba|rgb48le|rgba64le';

function niveis(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'pretos') && !controleMexido(cor, 'brancos')) return null;
  const preto = curto(limitar(valorDe(cor, 'pretos'), 0, 0.5));
  const branco = curto(limitar(valorDe(cor, 'brancos'), 0.5, 1));
  return `${EM_PIXELS},colorlevels=rimin=${preto}:gimin=${preto}:bimin=${preto}:rimax=${branco}:gimax=${branco}:bimax=${branco}`;
}

/** Without `pl`, which keeps the lightness: FFmpeg then greys each pixel whose weakest or strongest channel clips. */
function rodas(cor: Partial<Cor>): string | null {
  const sufixos = { sombras: 's', medios: 'm', altas: 'h' };
  const itens = RODAS_DE_COR.filter((roda) => rodaMexida(cor, roda)).flatMap((roda) =>
    (['r', 'g', 'b'] as const).map((canal) => {
      const valor = finito(cor[roda]?.[canal] ?? 0, `cor.${roda}.${canal}`);
      return `${canal}${sufixos[roda]}=${decimais(limitar(valor, ...BALANCO), 3)}`;
    }),
  );
  return itens.length ? `colorbalance=${itens.join(':')}` : null;
}

function contraste(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'contraste') && !controleMexido(cor, 'gama')) return null;
  return `eq=contrast=${curto(valorDe(cor, 'contraste'))}:gamma=${curto(valorDe(cor, 'gama'))}`;
}

/** Written anew from its points: a curve's own text could hold filters that write files. */
function curvas(cor: Partial<Cor>): string | null {
  const letras = { curvaM: 'm', curvaR: 'r', curvaG: 'g', curvaB: 'b' };
  const itens = CURVAS_DE_COR.flatMap((campo) => {
    const pontos = lerCurva(cor[campo], `cor.${campo}`);
    const texto = pontos.map(({ x, y }) => `${curto(x)}/${curto(y)}`).join(' ');
    return texto ? [`${letras[campo]}='${texto}'`] : [];
  });
  return itens.length ? `curves=${itens.join(':')}` : null;
}

function matiz(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'matiz') && !controleMexido(cor, 'saturacao')) return null;
  return `hue=h=${decimais(valorDe(cor, 'matiz'), 2)}:s=${decimais(valorDe(cor, 'saturacao'), 3)}`;
}

function vibrance(cor: Partial<Cor>): string | null {
  if (!controleMexido(cor, 'vibrance')) return null;
  const intensidade = limitar(valorDe(cor, 'vibrance'), ...VIBRANCE);
  return `vibrance=intensity=${decimais(intensidade, 3)}:rbal=1:gbal=1:bbal=1:alternate=0`;
}

/** The control's number, its neutral one when it is missing. */
function valorDe(cor: Partial<Cor>, controle: ControleDeCor | 'lutForca'): number {
  const valor: unknown = cor[controle] ?? '';
  return finito(valor === '' ? COR_PADRAO[controle] : valor, `cor.${controle}`);
}

function emCadeia(filtros: (string | null)[]): string | null {
  return presentes(filtros).join(',') || null;
}

function presentes(filtros: (string | null)[]): string[] {
  return filtros.filter((filtro) => filtro !== null);
}
