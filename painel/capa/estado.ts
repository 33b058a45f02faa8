// What the cover studio edits: one record for each time that it is open. The project is only read.

import type { GanchoDeCapa, QuadroDeCapa, TituloSugerido } from '../../comum/api.ts';
import {
  ESTILOS,
  type EstiloDeCapa,
  FORMATOS,
  type FormatoDeCapa,
  type PosicaoDoTitulo,
} from '../../comum/capa.ts';
import { clipesDoArquivo } from '../../comum/clipes.ts';
import { RE_AUDIO, RE_IMAGEM } from '../../comum/midia.ts';
import { numero } from '../../comum/numeros.ts';
import { type Clipe, type Projeto, porInicio, type Trecho } from '../../comum/projeto.ts';
import { ids } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { guardar, lerGuardado } from '../kit/armazenamento.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { rostoNaCapa } from './compor.ts';
import type { MedidasDaCapa } from './conferir.ts';
import { enquadreDoFilme } from './enquadre.ts';
import { escolherPosicao, type Rosto } from './zonas.ts';

export type EstadoDaCapa = {
  /** The file that the cover is made from. */
  video: string;
  formato: FormatoDeCapa;
  estilo: EstiloDeCapa;
  posicao: PosicaoDoTitulo;
  titulo: string;
  apoio: string;
  /** Of the letters. */
  cor: string;
  /** Of the strip and of the block behind them. */
  destaque: string;
  /** Empty for the cover's own families. */
  fonteId: string;
  brilho: number;
  contraste: number;
  saturacao: number;
  /** The opacity of the dark corners. */
  vinheta: number;
  zoom: number;
  /** From −1 to 1. */
  dx: number;
  dy: number;
  /** The picture, and how many have been loaded before it. */
  img: HTMLImageElement | null;
  imgId: number;
  /**
   * Of the picture: its second, the clip that shows it in the film, its face and its measure. Only a frame that the engine
   * chose has the last two.
   */
  t: number;
  clipe: Clipe | undefined;
  rosto: Rosto | null;
  quadroMedida: MedidasDaCapa['quadro'];
  quadros: readonly QuadroDeCapa[];
  titulos: readonly TituloSugerido[];
  gancho: GanchoDeCapa | null;
  /** What the person has chosen, a late result of the engine leaves alone. */
  quadroManual: boolean;
  tituloManual: boolean;
  posicaoManual: boolean;
  enquadreManual: boolean;
  /** Whether the player's zones are shown. */
  zonas: boolean;
  /** The picture layer that was drawn last, and of which values. */
  _base: HTMLCanvasElement | null;
  _baseChave: string;
};

export const IMAGEM_INICIAL = {
  brilho: 1,
  contraste: 1.06,
  saturacao: 1.1,
  vinheta: 0.2,
  zoom: 1,
  dx: 0,
  dy: 0,
} as const;

/** The path of each film, once, in the order of the tracks. */
export function clipesDeVideo({ trilhas }: Pick<Projeto, 'trilhas'>): string[] {
  const caminhos = trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho));
  return [...new Set(caminhos)].filter((caminho) => !RE_AUDIO.test(caminho));
}

/**
 * What the film plays of a video, in the order of the file: the frames and titles of its cover come from there. Undefined
 * for a photo, and while the end of a clip isn't known.
 */
export function trechosTocados(projeto: Pick<Projeto, 'trilhas'>, video: string): Trecho[] | undefined {
  if (RE_IMAGEM.test(video)) return undefined;
  const tocados = clipesDoArquivo(projeto, video).map(({ entrada, saida, _duracaoArquivo }) => ({
    inicio: entrada,
    fim: saida ?? numero(_duracaoArquivo),
  }));
  if (!tocados.every(({ inicio, fim }) => fim > inicio)) return undefined;
  const juntos: Trecho[] = [];
  for (const trecho of tocados.sort(porInicio)) {
    const anterior = juntos.at(-1);
    if (anterior && trecho.inicio <= anterior.fim) anterior.fim = Math.max(anterior.fim, trecho.fim);
    else juntos.push(trecho);
  }
  return juntos;
}

/** Those of the engine, in the order in which they are offered and saved. */
export function formatosEmUso(): typeof FORMATOS {
  const doMotor = APP.catalogo?.formatosCapa;
  return doMotor && ids(doMotor).length ? doMotor : FORMATOS;
}

export function novoEstado(videos: readonly string[]): EstadoDaCapa {
  const alvo = itemSelecionado();
  const selecionado = alvo?.tipo === 'clipe' && videos.find((video) => video === alvo.item?.caminho);
  return {
    video: selecionado || videos[0] || '',
    formato: lembrado('formato', formatosEmUso(), formatoDoFilme()),
    estilo: lembrado('estilo', ESTILOS, 'contorno'),
    posicao: 'rodape',
    titulo: '',
    apoio: '',
    cor: '#FFFFFF',
    destaque: '#C6FF00',
    fonteId: '',
    ...IMAGEM_INICIAL,
    img: null,
    imgId: 0,
    t: 0,
    clipe: undefined,
    rosto: null,
    quadroMedida: null,
    quadros: [],
    titulos: [],
    gancho: null,
    quadroManual: false,
    tituloManual: false,
    posicaoManual: false,
    zonas: false,
    enquadreManual: false,
    _base: null,
    _baseChave: '',
  };
}

/** For the next time that the studio opens. */
export function lembrar(campo: 'formato' | 'estilo', id: string): void {
  guardar(chaveDe(campo), id);
}

/** Shows what the film shows, and puts the title where it covers least, unless the person has chosen either. */
export function posicionar(E: EstadoDaCapa): void {
  const capa = formatosEmUso()[E.formato];
  if (!E.enquadreManual) Object.assign(E, enquadreDoFilme(APP.projeto, E, capa));
  if (!E.posicaoManual) E.posicao = escolherPosicao(E.formato, rostoNaCapa(E, capa));
}

export function nomeBase({ video }: EstadoDaCapa): string {
  return APP.projeto.nome || nomeDoArquivo(video).replace(/\.[^.]*$/, '') || 'capa';
}

function lembrado<Id extends string>(
  campo: 'formato' | 'estilo',
  opcoes: Readonly<Record<Id, unknown>>,
  padrao: Id,
): Id {
  const guardado = lerGuardado(chaveDe(campo));
  return ids(opcoes).find((id) => id === guardado) ?? padrao;
}

/** A short's cover is upright, as it is. */
function formatoDoFilme(): FormatoDeCapa {
  const formatos = formatosEmUso();
  return ids(formatos).find((id) => formatos[id].proporcao === APP.projeto.formato) ?? 'youtube';
}

const chaveDe = (campo: string): string => `quobrin.capa.${campo}`;
