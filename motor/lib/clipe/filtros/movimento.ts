// How the camera moves over a framed picture: by the clip's keyframes and, where they stand still, its ready move.

import { andado, antesDoGiro, forcaDoMovimento, PERCURSOS } from '../../../../comum/camera.ts';
import { ladosDaImagem } from '../../../../comum/forma.ts';
import type { Tamanho } from '../../../../comum/formatos.ts';
import { limitar } from '../../../../comum/numeros.ts';
import type { Chave, Clipe } from '../../../../comum/projeto/tipos.ts';
import {
  type Alcance,
  alcanceDaCamera,
  ladosNoQuadro,
  noAlcance,
} from '../../../../comum/quadro-das-chaves.ts';
import { temFiltro } from '../../programas/capacidades.ts';
import { curto, decimais, finito, par } from '../../programas/grafo.ts';
import { caminhoDoRosto } from '../rosto.ts';
import { ativa, chaves, chavesVistas, expressao, movem } from '../transformar.ts';
import { campo } from './campo.ts';
import { comFundo, nada } from './enquadrar.ts';
import { type ContextoDeQuadro, naTaxa, trecho } from './geometria.ts';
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

type Lados = { x: number; y: number };

/** The face's way in the picture, and the picture's sides over those of the frame. */
type RostoSeguido = { caminho: Chave[]; lados: Lados };

type Movido = Pick<Clipe, 'movimento' | 'movimentoForca' | '_parteDoMovimento'>;

/**
 * `cedo` sets the rate ahead of everything: `overlay` and `blend` announce their end at the start of their last
 * frame, and a rate filter after them would drop it.
 */
export function camera(clipe: Clipe, ctx: ContextoDeQuadro, cedo = false, exata?: boolean): Camera {
  const { L, A, fps, duracaoFinal } = ctx;
  const taxa = [naTaxa(fps)];
  const saida: Tamanho = [L, A];
  const rosto = rostoSeguido(clipe, ctx);
  const alcance = alcanceDaCamera(clipe, { proporcao: L / A, encaixe: ctx.encaixe, imagem: ctx.info });
  const proprio = olharDoClipe(clipe, ctx, alcance);
  const olhar = rosto ? seguirRosto(proprio, rosto, fps) : proprio;
  if (!olhar)
    return { quadro: saida, imagem: null, antes: cedo ? taxa : [], filtros: [], depois: cedo ? [] : taxa };
  const exatos = 'parada' in olhar || (exata ?? entrePixels());
  // Small pixels make small steps.
  const menor = exatos ? 1 : maiorAumento(saida);
  const quadro = quadroDaCamera(clipe, rosto ? { ...ctx, encaixe: 'cortar' } : ctx, menor);
  const lados = rosto?.lados ?? ladosVistos(clipe, alcance, duracaoFinal);
  const inteira: Tamanho | null = lados && [par(quadro[0] * lados.x), par(quadro[1] * lados.y)];
  const imagem = comFolga(inteira ?? quadro, quadro, alcance, olhar);
  const folga = imagem === (inteira ?? quadro) ? [] : [nada(...imagem)];
  const medidas = { imagem, quadro, saida, fps };
  const lugar = { quadro, imagem: inteira };
  if ('parada' in olhar) {
    const filtros = [...folga, ...enquadrarParada(olhar.parada, medidas)];
    return { ...lugar, antes: cedo ? taxa : [], filtros, depois: cedo ? [] : taxa };
  }
  const filtros = [...folga, ...(exatos ? seguir : seguirPorPixels)(olhar.percurso, medidas)];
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
function ladosVistos(clipe: Clipe, alcance: Alcance, duracao: number): Lados | null {
  return ativa(clipe.chaves, duracao) && (alcance.x > 1 || alcance.y > 1) ? alcance : null;
}

/** The size of the picture with as much nothing around it as the camera sees beyond its edge. */
function comFolga(imagem: Tamanho, quadro: Tamanho, { alem }: Alcance, olhar: Olhar): Tamanho {
  const longe = 'parada' in olhar ? olhar.parada : olhar.percurso.longe;
  if (!alem || !longe) return imagem;
  const { escala, x, y } = longe;
  const [largura, altura] = [x, y].map((lugar, i) => {
    const falta = (quadro[i]! * (2 * Math.abs(lugar) + 1)) / Math.max(1, escala) - imagem[i]!;
    // Colour may be stored at half the size: the picture then begins at every other pixel.
    return imagem[i]! + 4 * Math.ceil(Math.max(0, falta) / 4);
  });
  return largura === imagem[0] && altura === imagem[1] ? imagem : [largura!, altura!];
}

/** Null for a clip that follows no face, or whose picture has the frame's shape already. */
function rostoSeguido(clipe: Clipe, { L, A, info }: ContextoDeQuadro): RostoSeguido | null {
  const moldura = { proporcao: L / A, encaixe: 'cortar', imagem: info };
  const lados = clipe.rosto?.chaves?.length ? ladosNoQuadro(clipe, moldura) : null;
  if (!lados || Math.max(lados.x, lados.y) < 1.01) return null;
  const { de, ate } = trecho(clipe, info);
  return { lados, caminho: caminhoDoRosto(clipe, de, ate) };
}

/** The frame goes along with the face, and the clip's own camera looks at what that frame shows. */
function seguirRosto(olhar: Olhar | null, { caminho, lados }: RostoSeguido, fps: number): Olhar {
  const [primeiro] = caminho;
  const quieto = caminho.every(({ x, y }) => x === primeiro?.x && y === primeiro.y);
  if (primeiro && quieto && !olhar)
    return { parada: { escala: 1, x: (primeiro.x - 0.5) * lados.x, y: (primeiro.y - 0.5) * lados.y } };
  const parada = { escala: 1, x: 0, y: 0, ...(olhar && 'parada' in olhar && olhar.parada), rotacao: 0 };
  const proprio: Percurso =
    olhar && 'percurso' in olhar
      ? olhar.percurso
      : {
          em: (valor) => curto(parada[valor]),
          escala: { menor: Math.max(1, parada.escala), maior: Math.max(1, parada.escala) },
          giro: 0,
        };
  const em: Percurso['em'] = (valor, n) => {
    if (valor !== 'x' && valor !== 'y') return proprio.em(valor, n);
    const lado = decimais(lados[valor], 6);
    const centro = `clip((${expressao(caminho, valor, `(${n}/${curto(fps)})`)})*${lado},0.5,${lado}-0.5)`;
    const escala = `max(1,${proprio.em('escala', n)})`;
    const sobra = `(${escala}-1)/2`;
    return `((${centro}-${lado}/2)*${escala}+clip(${proprio.em(valor, n)},-${sobra},${sobra}))`;
  };
  return { percurso: { ...proprio, em } };
}

/** How many times the film's size a clip's picture is needed for the closest look at it, within reason. */
export function aproximacao(clipe: Clipe, saida: Tamanho, duracao: number): number {
  const { maior } = escalas(clipe, duracao);
  return limitar(maior, 1, maiorAumento(saida));
}

/** Between which scales the camera sees the picture. */
function escalas(clipe: Clipe, duracao: number): Percurso['escala'] {
  const vistas = ativa(clipe.chaves, duracao) ? vistasDe(clipe, duracao) : [];
  const delas = vistas.length ? vistas.map(({ escala }) => Math.max(1, escala)) : [1];
  const pronto = movem(clipe.chaves) ? null : percursoPronto(clipe, 1);
  const { menor, maior } = pronto?.escala ?? { menor: 1, maior: 1 };
  return { menor: menor * Math.min(...delas), maior: maior * Math.max(...delas) };
}

const vistasDe = (clipe: Clipe, duracao: number): Chave[] =>
  chavesVistas(chaves(clipe.chaves, duracao), 0, duracao);

const maiorAumento = ([L, A]: Tamanho): number => limitar(Math.sqrt(MAIOR_QUADRO / (L * A)), 1, 4);

/** Pixels: those of a 4K film. The time for each frame grows with them. */
const MAIOR_QUADRO = 3840 * 2160;

function olharDoClipe(clipe: Clipe, ctx: ContextoDeQuadro, alcance: Alcance): Olhar | null {
  const { fps, duracaoFinal: duracao } = ctx;
  const pronto = movem(clipe.chaves) ? null : percursoPronto(clipe, duracao * fps);
  if (!ativa(clipe.chaves, duracao)) return pronto && { percurso: pronto };
  const vistas = vistasDe(clipe, duracao);
  const giro = Math.max(...vistas.map(({ rotacao }) => Math.abs(rotacao)));
  const [primeira] = vistas;
  const muda = vistas.some((uma) => GEOMETRIA.some((valor) => uma[valor] !== primeira?.[valor]));
  const parada = primeira && (pronto || !muda) && { ...primeira, ...noAlcance(primeira, alcance) };
  if (parada && !pronto && giro <= GIRO_MINIMO) return { parada };
  const doClipe = { escala: escalas(clipe, duracao), giro: giro > GIRO_MINIMO ? giro : 0 };
  if (parada && pronto) return { percurso: { ...doClipe, ...seguirDaqui(parada, pronto, ctx) } };
  const lista = chaves(clipe.chaves, duracao);
  if (!alcance.alem) return { percurso: { ...doClipe, em: emChaves(lista, fps) } };
  // No edge of the picture holds the camera.
  const presas = lista.map((chave) => ({ ...chave, ...noAlcance(chave, alcance) }));
  const longe = (lado: keyof Lados): number => Math.max(...presas.map((chave) => Math.abs(chave[lado])));
  const maisLonge = { escala: doClipe.escala.menor, x: longe('x'), y: longe('y') };
  return { percurso: { ...doClipe, em: emChaves(presas, fps), longe: maisLonge } };
}

const GEOMETRIA = ['escala', 'x', 'y', 'rotacao'] as const;
/** Degrees that nobody sees. */
const GIRO_MINIMO = 0.01;

function emChaves(lista: readonly Chave[], fps: number): Percurso['em'] {
  return (valor, quadro) => expressao(lista, valor, `(${quadro}/${curto(fps)})`);
}

/** A ready move over a picture that stands there, by the sums of `vistaEm`. */
function seguirDaqui(
  parada: Chave,
  pronto: Percurso,
  { L, A }: ContextoDeQuadro,
): Pick<Percurso, 'em' | 'longe'> {
  const desvio = antesDoGiro(parada.rotacao, L / A);
  const em: Percurso['em'] = (valor, n) => {
    if (valor === 'rotacao') return curto(parada.rotacao);
    const escala = pronto.em('escala', n);
    if (valor === 'escala') return `(${decimais(Math.max(1, parada.escala), 6)}*${escala})`;
    const { x, y } = desvio[valor];
    const [aoLado, acima] = [pronto.em('x', n), pronto.em('y', n)];
    return `(${decimais(parada[valor], 6)}*${escala}+(${decimais(x, 6)})*${aoLado}+(${decimais(y, 6)})*${acima})`;
  };
  return { em, longe: parada };
}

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
