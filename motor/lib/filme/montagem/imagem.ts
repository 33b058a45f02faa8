// The picture below the texts: every visible track is one stream of whole frames, laid over those before.

import { tempoParado } from '../../../../comum/projeto/duracao.ts';
import type { Clipe, Projeto, Trilha } from '../../../../comum/projeto/tipos.ts';
import { decimais, linha, porTrechos } from '../../programas/grafo.ts';
import { encanar, lerCano } from './cano.ts';
import { desenharFitas } from './desenho.ts';
import { correr, vazio } from './fluxo.ts';
import { dividirImagem, type Faixa } from './lotes.ts';
import { type Camada, clipesDe, criarPista, type Pista, reler } from './pistas.ts';
import { contarQuadros } from './quadros.ts';
import type { ContextoDeMontagem, LoteDeImagem } from './tipos.ts';

type Quadro = ContextoDeMontagem & {
  /** Frames of the composition. */
  total: number;
};

export type PlanoDeImagem = {
  /** From the bottom up. One with batches reaches the main run through a pipe. */
  camadas: (Camada & { lotes: Faixa[] })[];
  /** Those that the main run reads itself. */
  clipes: Clipe[];
  /** Of the composition. */
  fps: number;
  /** Seconds. */
  duracao: number;
};

export function planejarImagem(projeto: Projeto, ctx: ContextoDeMontagem, duracao: number): PlanoDeImagem {
  const trilhas = projeto.trilhas.filter(({ tipo, oculta }) => tipo === 'video' && !oculta);
  const fps = taxaDeComposicao(trilhas, ctx);
  const quadro = { ...ctx, fps, total: contarQuadros(duracao, fps) };
  const pistas = trilhas.map((trilha, t) => criarPista(trilha, `t${t}`, quadro));
  const pilha = empilhar(pistas, quadro);
  const camadas = dividirImagem(pilha, ctx).map((lotes, i) => ({ ...pilha[i]!, lotes }));
  const clipes = camadas.flatMap(({ lotes, correntes }) => (lotes.length ? [] : clipesDe(correntes)));
  return { camadas, clipes, fps, duracao };
}

/** Writes the composition's lines and gives its label, with the batches that fill its pipes. */
export async function comporImagem(
  partes: string[],
  { camadas, fps, duracao }: PlanoDeImagem,
  projeto: Projeto,
  ctx: ContextoDeMontagem,
): Promise<{ rotulo: string; canos: LoteDeImagem[][] }> {
  const quadro = { ...ctx, fps, total: contarQuadros(duracao, fps) };
  const lidas = camadas.map((camada) =>
    camada.lotes.length
      ? camada
      : { ...camada, correntes: camada.correntes.map((corrente) => reler(corrente, quadro)) },
  );
  const proprias = lidas.filter(({ lotes }) => !lotes.length);
  partes.push(...(await desenharFitas(proprias, projeto, quadro)));

  const canos: LoteDeImagem[][] = [];
  const fluxoDe = async (camada: PlanoDeImagem['camadas'][number], ate: number): Promise<string> => {
    if (!camada.lotes.length) return correr(partes, camada, quadro, ate);
    canos.push(await encanar(camada, camada.lotes, projeto, quadro, ate));
    return lerCano(partes, camada, canos.length - 1, quadro, ate);
  };
  const [base] = lidas;
  // The lowest track is the stage itself, unless the film's black has to show through it.
  const comoPalco = base?.alfa === quadro.fundoTransparente ? base : null;
  let palco = comoPalco
    ? await fluxoDe(comoPalco, quadro.total)
    : vazio(partes, 'palco', quadro.total, quadro.fundoTransparente, quadro);
  for (const camada of lidas) {
    if (camada !== comoPalco) palco = sobrepor(partes, palco, await fluxoDe(camada, 0), camada, fps);
  }
  const rotulo =
    fps === ctx.fps
      ? palco
      : interpolar(partes, palco, { de: fps, para: ctx.fps, total: contarQuadros(duracao, ctx.fps) });
  return { rotulo, canos };
}

/** Above it, sources that are slower than the film would stutter. */
const TAXA_COMUM = 30;
const TAXA_MINIMA = 24;

/**
 * The film's own frame rate or, when that is high and no source moves as fast, the rate of the fastest:
 * new frames can only be drawn between frames that differ.
 */
function taxaDeComposicao(trilhas: readonly Trilha[], { fps, fonteDe }: ContextoDeMontagem): number {
  const taxas = trilhas
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => !tempoParado(clipe))
    .map((clipe) => Math.round(fonteDe(clipe).info.fps) || TAXA_COMUM);
  const maior = Math.max(...taxas);
  return fps > TAXA_COMUM && taxas.length && maior < fps - 1 ? Math.max(TAXA_MINIMA, maior) : fps;
}

/** What there is to see, from the bottom up: nothing shows below an opaque picture of the film's length. */
function empilhar(pistas: readonly Pista[], { fundoTransparente, total }: Quadro): Camada[] {
  const cheias = pistas.filter(({ correntes }) => correntes.length > 0);
  const cobre = ({ transparente, esmaecida, correntes }: Pista): boolean =>
    !transparente &&
    !esmaecida &&
    correntes.length === 1 &&
    correntes[0]?.inicio === 0 &&
    correntes[0].fim >= total;
  return cheias.slice(Math.max(0, cheias.findLastIndex(cobre))).map((pista, i) => ({
    ...pista,
    alfa: i > 0 || pista.transparente || fundoTransparente,
  }));
}

function sobrepor(partes: string[], palco: string, pista: string, camada: Camada, fps: number): string {
  const saida = `${camada.marca}sobre`;
  // Half a frame early, where no rounding can reach a frame.
  const em = (n: number): string => decimais((n - 0.5) / fps, 3);
  // ffmpeg refuses a sum of hundreds of `between`.
  const trechos = camada.correntes.flatMap(({ inicio, fim }) => [
    { ate: em(inicio), valor: '0' },
    { ate: em(fim), valor: '1' },
  ]);
  const quando = porTrechos('t', trechos, '0');
  const sobre = `overlay=0:0:eof_action=pass:repeatlast=0:enable='${quando}'`;
  partes.push(linha([palco, pista], [sobre], [saida]));
  return saida;
}

/** Once for the whole composition, since nothing else in a render costs as much. */
function interpolar(
  partes: string[],
  palco: string,
  { de, para, total }: { de: number; para: number; total: number },
): string {
  const filtros = [
    // Behind a transition `tpad` knows no frame rate, and its frames would take no time.
    `fps=${de}`,
    // `minterpolate` keeps its last frames back, and the composition may be half a frame shorter than the film.
    'tpad=stop_mode=clone:stop=4',
    `minterpolate=fps=${para}:mi_mode=mci:mc_mode=aobmc:me_mode=bidir:vsbmc=1`,
    `trim=end_frame=${total}`,
  ];
  partes.push(linha([palco], filtros, ['fpsx']));
  return 'fpsx';
}
