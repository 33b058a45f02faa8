// How the camera moves over a framed picture: by the clip's keyframes or, when they don't move it, its ready move.

import { andado, forcaDoMovimento, PERCURSOS } from '../../../../comum/camera.ts';
import { ladosDaImagem } from '../../../../comum/forma.ts';
import type { Tamanho } from '../../../../comum/formatos.ts';
import { limitar } from '../../../../comum/numeros.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { alcanceDaCamera } from '../../../../comum/quadro-das-chaves.ts';
import { temFiltro } from '../../programas/capacidades.ts';
import { curto, decimais, finito, par } from '../../programas/grafo.ts';
import { ativa, chaves, chavesVistas, expressao } from '../transformar.ts';
import { campo } from './campo.ts';
import { comFundo } from './enquadrar.ts';
import type { ContextoDeQuadro } from './geometria.ts';
import { enquadrarParada, type Percurso, seguir, seguirPorPixels, type VistaParada } from './lente.ts';

/** The filters that move the camera, and where the chain comes to the project's frame rate. */
export type Camera = {
  /** The frame in which the picture is composed: larger than the film's where the camera comes closer. */
  quadro: Tamanho;
  /** The whole picture, where the camera sees beyond the frame that it fills. */
  imagem: Tamanho | null;
  /** On the source's stream, before it is framed. */
  antes: string[];
  /** On the framed picture. */
  filtros: string[];
  /** At the end of the chain. */
  depois: string[];
};

/** Whether this ffmpeg can place a picture between the pixels. Whoever makes a moving picture has awaited `sondar`. */
const entrePixels = (): boolean => temFiltro('perspective');

type Olhar = { percurso: Percurso } | { parada: VistaParada };

type Movido = Pick<Clipe, 'movimento' | 'movimentoForca' | '_parteDoMovimento'>;

/**
 * `cedo` sets the rate ahead of everything: `overlay` and `blend` announce their end at the start of their last
 * frame, and a rate filter after them would drop it.
 */
export function camera(clipe: Clipe, ctx: ContextoDeQuadro, cedo = false, exata?: boolean): Camera {
  const { L, A, fps, duracaoFinal } = ctx;
  const taxa = [`fps=${fps}`];
  const saida: Tamanho = [L, A];
  const olhar = olharDoClipe(clipe, fps, duracaoFinal);
  if (!olhar)
    return { quadro: saida, imagem: null, antes: cedo ? taxa : [], filtros: [], depois: cedo ? [] : taxa };
  const exatos = 'parada' in olhar || (exata ?? entrePixels());
  // Small pixels make small steps.
  const menor = exatos ? 1 : maiorAumento(saida);
  const quadro = quadroDaCamera(clipe, ctx, menor);
  const inteira = imagemDaCamera(clipe, ctx, quadro);
  const medidas = { imagem: inteira ?? quadro, quadro, saida, fps };
  const lugar = { quadro, imagem: inteira };
  if ('parada' in olhar) {
    const filtros = enquadrarParada(olhar.parada, medidas);
    return { ...lugar, antes: cedo ? taxa : [], filtros, depois: cedo ? [] : taxa };
  }
  const filtros = (exatos ? seguir : seguirPorPixels)(olhar.percurso, medidas);
  // zoompan writes one frame for each that it reads, so it must be given exactly the project's. A second conversion
  // after it would re-time them and upset the next transition.
  return cedo
    ? { ...lugar, antes: taxa, filtros, depois: [] }
    : { ...lugar, antes: [], filtros: [...taxa, ...filtros], depois: [] };
}

/** The filters of a ready move over a picture of the film's size, or none when the camera stands still. */
export function movimento(clipe: Movido, saida: Tamanho, quadros: number, fps: number): string[] {
  const percurso = percursoPronto(clipe, quadros);
  return percurso
    ? (entrePixels() ? seguir : seguirPorPixels)(percurso, { imagem: saida, quadro: saida, saida, fps })
    : [];
}

/**
 * The frame in which a clip's picture is composed: with the pixels that its file has for the closest look at it, as far
 * as `MAIOR_QUADRO` allows.
 */
function quadroDaCamera(
  clipe: Clipe,
  { L, A, encaixe, info, duracaoFinal }: ContextoDeQuadro,
  menor: number,
): Tamanho {
  const [l, a] = ladosDaImagem(clipe, info);
  const daFonte = (comFundo(encaixe) || encaixe === 'barras' ? Math.max : Math.min)(l / L, a / A);
  const aumento = Math.max(menor, Math.min(daFonte, aproximacao(clipe, [L, A], duracaoFinal)));
  return [par(L * aumento), par(A * aumento)];
}

/** Null where the camera sees no more of the picture than the frame that it fills. */
function imagemDaCamera(
  clipe: Clipe,
  { L, A, encaixe, info, duracaoFinal }: ContextoDeQuadro,
  quadro: Tamanho,
): Tamanho | null {
  if (!ativa(clipe.chaves, duracaoFinal)) return null;
  const { x, y } = alcanceDaCamera(clipe, { proporcao: L / A, encaixe, imagem: info });
  return x > 1 || y > 1 ? [par(quadro[0] * x), par(quadro[1] * y)] : null;
}

/** How many times the film's size a clip's picture is needed for the closest look at it, within reason. */
export function aproximacao(clipe: Clipe, saida: Tamanho, duracao: number): number {
  const olhar = olharDoClipe(clipe, 1, duracao);
  if (!olhar) return 1;
  const escala = 'parada' in olhar ? olhar.parada.escala : olhar.percurso.escala.maior;
  return limitar(escala, 1, maiorAumento(saida));
}

const maiorAumento = ([L, A]: Tamanho): number => limitar(Math.sqrt(MAIOR_QUADRO / (L * A)), 1, 4);

/** Pixels: those of a 4K film. The time for each frame grows with them. */
const MAIOR_QUADRO = 3840 * 2160;

function olharDoClipe(clipe: Clipe, fps: number, duracao: number): Olhar | null {
  if (!ativa(clipe.chaves, duracao)) {
    const percurso = percursoPronto(clipe, duracao * fps);
    return percurso && { percurso };
  }
  const lista = chaves(clipe.chaves, duracao);
  const vistas = chavesVistas(lista, 0, duracao);
  const giro = Math.max(...vistas.map(({ rotacao }) => Math.abs(rotacao)));
  const escalas = vistas.map(({ escala }) => Math.max(1, escala));
  const escala = { menor: Math.min(...escalas), maior: Math.max(...escalas) };
  const [primeira] = vistas;
  const muda = vistas.some((uma) => GEOMETRIA.some((valor) => uma[valor] !== primeira?.[valor]));
  if (primeira && !muda && giro <= GIRO_MINIMO) return { parada: primeira };
  const em: Percurso['em'] = (valor, quadro) => expressao(lista, valor, `(${quadro}/${curto(fps)})`);
  return { percurso: { em, escala, giro: giro > GIRO_MINIMO ? giro : 0 } };
}

const GEOMETRIA = ['escala', 'x', 'y', 'rotacao'] as const;
/** Degrees that nobody sees. */
const GIRO_MINIMO = 0.01;

/** Over `quadros` frames. */
function percursoPronto(clipe: Movido, quadros: number): Percurso | null {
  const id = clipe.movimento;
  if (!id || id === 'nenhum') return null;
  const forca = forcaDoMovimento(campo(clipe, 'movimentoForca'));
  // Those of the whole move, by which the pieces of a divided clip move as it did.
  const [de, ate] = [andado(clipe, 0), andado(clipe, 1)];
  const total = finito(Math.max(2, Math.round(quadros / (ate - de))), '_parteDoMovimento');
  const parte = (n: string): string => `(${n}+${Math.round(de * total)})/${total}`;
  const { zoom, ...lados } = PERCURSOS.get(id) ?? {};
  const ganho = decimais(forca - 1, 4);
  return {
    em(valor, n) {
      if (valor === 'rotacao') return '0';
      if (valor !== 'escala') return lados[valor] ? `${lados[valor]}*${ganho}*(${parte(n)}-0.5)` : '0';
      if (!zoom) return curto(forca);
      return zoom === 1 ? `(1+${ganho}*${parte(n)})` : `(${curto(forca)}-${ganho}*${parte(n)})`;
    },
    escala: { menor: zoom ? 1 : forca, maior: forca },
    giro: 0,
  };
}
