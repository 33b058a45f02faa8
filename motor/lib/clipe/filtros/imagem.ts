// The picture of one clip: from its file to a stream that the montage can join to its neighbours.

import { type CampoDeFade, trechoDoFade } from '../../../../comum/clipes.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import type { Chroma, Clipe } from '../../../../comum/projeto/tipos.ts';
import { sondar } from '../../programas/capacidades.ts';
import { curto, decimais, linha, tempo } from '../../programas/grafo.ts';
import { comAlfa, semAlfa, YUV } from '../../programas/pix.ts';
import { comoVideo, converter, paraRec709 } from '../../programas/rec709.ts';
import { bloco, ativa as corAtiva } from '../cor.ts';
import { cadeia as limparIA } from '../limpar-ia.ts';
import { filtroDoPerfil } from '../log.ts';
import { chromaAtivo, filtroDespill, normalizarChroma } from '../recorte.ts';
import { alfaDoClipe, type FonteDeMascara, multiplicar, separarFuros } from './alfa.ts';
import { campo } from './campo.ts';
import { barras, comFundo, SEM_BARRAS, VAZIO } from './enquadrar.ts';
import { type ContextoDeQuadro, geometria } from './geometria.ts';
import { camera } from './movimento.ts';
import { FILTROS_COR } from './tabelas.ts';

export type ContextoDeVideo = ContextoDeQuadro & {
  /** Makes the clip's labels unique in the graph. */
  indice: string;
  /** The clip's file among ffmpeg's inputs; `indice` when absent. */
  entradaFfmpeg?: number;
  /** A label to read in place of that input. */
  rotuloFonte?: string;
  /** The input of the clip's cut-out mask. */
  entradaMascara?: number | null;
  /** A label to read in place of the mask's input. */
  rotuloMascara?: string | undefined;
  /** Set where only the mask's times are rounded to milliseconds: the second of its file at which it is opened. */
  mascaraArredondadaDesde?: number | undefined;
  /** Pixel format of the whole graph. */
  pix?: string;
  /** An alpha plane even for an opaque clip: a neighbour that it is joined to has one. */
  alfa?: boolean;
  /** The file's own picture is see-through in places. */
  transparente?: boolean | undefined;
  /** Amount of sharpening. */
  nitidez?: number;
  /** Adds an input to the run and gives its number. */
  novaEntrada: (args: string[]) => number;
};

export type CadeiaDeVideo = { partes: string[]; rotulo: string };

/** The clip's graph lines, and the label of its picture at the output's size, rate and format. */
export async function cadeiaVideo(clipe: Clipe, ctx: ContextoDeVideo): Promise<CadeiaDeVideo> {
  const { indice: i, pix = 'yuv420p' } = ctx;
  await sondar();
  const chroma = chromaAtivo(clipe) ? normalizarChroma(clipe.chroma) : null;
  const cor = corAtiva(clipe.cor) ? clipe.cor : null;
  const movimento = camera(clipe, ctx, cor !== null || comFundo(ctx.encaixe) || ctx.transparente);
  const doLook = look(clipe.filtro);
  const sobra = ctx.encaixe === 'barras' || comFundo(ctx.encaixe);
  const vazio = sobra && ctx.transparente;
  // Drawn before a grade or a look, the bars would take on its colour.
  const barrasPorUltimo = !vazio && ctx.encaixe === 'barras' && (cor !== null || doLook.length > 0);
  const encaixe = vazio ? VAZIO : barrasPorUltimo ? SEM_BARRAS : ctx.encaixe;
  const daMascara = vazio ? 'barras' : encaixe;
  const recorte = alfaDoClipe(clipe, { ...ctx, encaixe: daMascara }, i, fonteDaMascara(ctx, chroma));
  const { matriz = 'bt709' } = ctx.info;
  const numeros = matriz ?? 'bt709';
  const semBrilho = await filtroDespill(chroma);
  // `semBrilho` works in RGB, which the framing must not get: see `comoVideo`.
  const tirarBrilho = semBrilho
    ? [...paraRec709(numeros, { paraRgb: true, direta: false }), semBrilho, ...converter()]
    : [];
  const perfil = await filtroDoPerfil(clipe.log ?? '', { exposicao: campo(clipe, 'logExposicao') });
  const depoisDaCor = cor !== null && FILTROS_COR[clipe.filtro]?.depoisDaCor;
  const looks = [...perfil, ...(depoisDaCor ? [] : doLook)];

  const arquivo = ctx.rotuloFonte ?? `${ctx.entradaFfmpeg ?? i}:v`;
  const lida = comoVideo(ctx.info);
  const enquadrada = cor ? `enq${i}` : `pre_fim${i}`;
  const colorida = cor ? `cor${i}` : enquadrada;
  const pronta = barrasPorUltimo ? `bar${i}` : colorida;
  const tingida = cor !== null || looks.length > 0 || campo(clipe, 'vinheta') > 0;
  const furos =
    ctx.transparente && (tingida || recorte)
      ? separarFuros({ furada: `fur${i}`, indice: i, saida: enquadrada, depois: looks })
      : null;
  const alfa = multiplicar(recorte, furos, `mf${i}`);
  const partes = [
    ...(chroma ? [linha([arquivo], [...lida, 'split=2'], [`src${i}`, `csrc${i}`])] : []),
    ...geometria(clipe, ctx, {
      indice: i,
      fonte: chroma ? `src${i}` : arquivo,
      saida: furos ? `fur${i}` : enquadrada,
      encaixe,
      // First of all: once a compression block is enlarged, no filter can tell it from detail.
      antes: [
        ...(chroma ? [] : lida),
        // Its grain would be drawn in the holes, too.
        ...limparIA(clipe.limparIA, { grao: !ctx.transparente }),
        ...tirarBrilho,
      ],
      taxa: movimento.antes,
      camera: movimento,
      depois: [
        ...(barrasPorUltimo ? [] : movimento.filtros),
        ...paraRec709(semBrilho ? 'bt709' : numeros, {
          paraRgb: cor !== null || looks.length > 0,
          direta: !ctx.transparente,
        }),
        ...(furos ? [] : looks),
      ],
    }),
    ...(cor
      ? await bloco(cor, {
          entrada: enquadrada,
          saida: colorida,
          id: i,
          novaEntrada: ctx.novaEntrada,
          depois: depoisDaCor ? doLook : [],
        })
      : []),
    ...(barrasPorUltimo
      ? [linha([colorida], [barras(...movimento.quadro), ...movimento.filtros], [pronta])]
      : []),
  ];

  const rotulo = `v${i}`;
  const vazada = ctx.alfa || alfa !== null;
  const fades = [
    ...fade(clipe, 'fadeEntrada', 'in', ctx, vazada),
    ...fade(clipe, 'fadeSaida', 'out', ctx, vazada),
  ];
  const retoques = [...acabamento(clipe, ctx), ...(vazada ? [] : fades), ...movimento.depois, 'setsar=1'];
  const fim = [
    `format=${vazada ? comAlfa(pix) : semAlfa(pix)}`,
    ...(vazada ? fades : []),
    // `xfade` demands one time base of both its inputs, and the filters before it deliver different ones.
    'settb=AVTB',
  ];
  if (!alfa) return { partes: [...partes, linha([pronta], [...retoques, ...fim], [rotulo])], rotulo };
  partes.push(
    linha([pronta], [...retoques, `format=${semAlfa(pix)}`], [`op${i}`]),
    ...alfa.partes,
    linha([`op${i}`, alfa.rotulo], ['alphamerge', ...fim], [rotulo]),
  );
  return { partes, rotulo };
}

/** A chroma key wins over a cut-out mask. */
function fonteDaMascara(
  { indice, entradaMascara, rotuloMascara, mascaraArredondadaDesde: arredondadaDesde }: ContextoDeVideo,
  chroma: Chroma | null,
): FonteDeMascara | null {
  if (chroma) return { rotulo: `csrc${indice}`, chroma };
  return entradaMascara == null
    ? null
    : { rotulo: rotuloMascara ?? `${entradaMascara}:v`, chroma: null, arredondadaDesde };
}

function look(id: string): string[] {
  const filtro = Object.hasOwn(FILTROS_COR, id) ? FILTROS_COR[id]?.f : null;
  return filtro ? [filtro] : [];
}

/** Vignette and sharpening, over the graded picture. */
function acabamento(clipe: Clipe, { nitidez = 0 }: ContextoDeVideo): string[] {
  const vinheta = campo(clipe, 'vinheta');
  return [
    ...(vinheta > 0 ? vinhetar(vinheta) : []),
    ...(nitidez > 0 ? [`unsharp=5:5:${curto(Math.min(nitidez, NITIDEZ_MAXIMA))}:5:5:0.0`] : []),
  ];
}

/** From and to black or, with an alpha plane, what lies below. */
function fade(
  clipe: Clipe,
  nome: CampoDeFade,
  sentido: 'in' | 'out',
  { duracaoFinal, fps }: ContextoDeVideo,
  vazada: boolean,
): string[] {
  const trecho = campo(clipe, nome) >= FADE_MINIMO ? trechoDoFade(clipe, nome, duracaoFinal) : null;
  if (!trecho) return [];
  const { inicio, fim } = trecho;
  const desde = sentido === 'in' && inicio <= 0 ? '0' : decimais(Math.max(0, inicio), 3);
  const dura = curto(arredondar(fim - inicio, 6));
  const filtro = `fade=t=${sentido}:st=${desde}:d=${dura}${vazada ? ':alpha=1' : ''}`;
  if (inicio >= 0) return [filtro];
  // The filter knows no time before the stream's own. Newer FFmpegs forget the frame rate on the way.
  const antes = tempo(-inicio);
  const taxa = `fps=${fps}:eof_action=pass`;
  return ['settb=AVTB', `setpts=PTS+${antes}/TB`, filtro, `setpts=PTS-${antes}/TB`, taxa];
}

/**
 * In RGB, which some grades leave behind, the filter would dim shadows less than in a plain clip. It goes by the
 * shape of the pixels too, which a stretch leaves marked as wide or high.
 */
const vinhetar = (forca: number): string[] => [
  `format=${YUV}`,
  'setsar=1',
  `vignette=angle=${decimais((Math.PI / 5) * (1 + forca), 4)}:mode=forward`,
];

/** The filter fails on more, which `--nitidez` or a project written by hand may ask for. */
const NITIDEZ_MAXIMA = 5;

/** FFmpeg counts in microseconds, and takes a fade of none for one of 25 frames. */
const FADE_MINIMO = 1e-6;
