// Which stretches of picture one chain of filters draws. The cuts of a talk are often two hundred pieces
// of one file with one look: each chain of its own would hold on to frames until the film's end.

import { movem, opacidadeAnimada } from '../../../../comum/chaves.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { CLIPE_PADRAO } from '../../../../comum/projeto.ts';
import { lerEsparso, SEGURAR } from '../../clipe/esparso.ts';
import { curto, porTrechos, tempo } from '../../programas/grafo.ts';
import type { Pedaco } from './plano.ts';
import type { FonteDeClipe } from './tipos.ts';

export type Fita = Pick<Pedaco, 'quadros' | 'cabeca' | 'passagem'> & {
  /** The first one's, whose look all have. */
  clipe: Clipe;
  fonte: FonteDeClipe;
  /** Makes its labels unique in the graph. */
  indice: string;
  /** The pieces of a shared input, one after the other; none of an input of its own. */
  cortes: Corte[];
  /** More pieces may follow. */
  aberta: boolean;
};

/** The input's seconds from `de` to `ate`, which begin `quadro` frames after the first piece. */
type Corte = { de: number; ate: number; quadro: number };

export function fitas(
  pedacos: readonly Pedaco[],
  { marca, fps, fonteDe }: { marca: string; fps: number; fonteDe: (clipe: Clipe) => FonteDeClipe },
): Fita[] {
  const prontas: Fita[] = [];
  for (const pedaco of pedacos) {
    const { clipe, passagem } = pedaco;
    const nova = comecar(pedaco, fonteDe(clipe), fps);
    const anterior = prontas.at(-1);
    if (anterior && !passagem && continua(anterior, nova)) {
      // In a gap that is too short to be seen, the frame before it stands.
      const quadro = anterior.quadros + anterior.cabeca - nova.cabeca;
      anterior.cortes.push(...nova.cortes.map((corte) => ({ ...corte, quadro })));
      anterior.quadros += nova.quadros;
    } else {
      prontas.push({ ...nova, indice: `${marca}_${pedaco.indice}` });
    }
  }
  return prontas;
}

/** What changes a picture by the clip's own clock, or needs frames beside the present one. */
const COM_RELOGIO = [
  'envelopeVelocidade',
  'suave',
  'reverso',
  'congelar',
  'fadeEntrada',
  'fadeSaida',
  'movimento',
  'recorte',
] as const satisfies (keyof Clipe)[];

/** What doesn't change how a picture looks. */
const SEM_EFEITO: ReadonlySet<string> = new Set([
  ...['inicio', 'entrada', 'saida', 'transicao', 'transicaoDuracao', 'movimentoForca'],
  ...['volume', 'mudo', 'audio', 'fadeAudioEntrada', 'fadeAudioSaida', 'mostrarEnvVel', 'mostrarChaves'],
]);
const APARENCIA = Object.keys(CLIPE_PADRAO).filter((campo) => !SEM_EFEITO.has(campo));

function comecar(pedaco: Pedaco, fonte: FonteDeClipe, fps: number): Omit<Fita, 'indice'> {
  const { clipe, quadros, cabeca, passagem } = pedaco;
  const { trecho, mascara, adiante = 0 } = fonte;
  const aberta =
    trecho !== null &&
    mascara === null &&
    !clipe.rosto &&
    !movem(clipe.chaves) &&
    !opacidadeAnimada(clipe.chaves) &&
    COM_RELOGIO.every((campo) => igual(clipe[campo], CLIPE_PADRAO[campo]));
  // What is cut from the head of a plain piece need not be read.
  const pulados = aberta ? Math.max(0, cabeca) : 0;
  const cortes = trecho
    ? [{ de: trecho.de + (pulados / fps) * clipe.velocidade, ate: trecho.ate + adiante, quadro: 0 }]
    : [];
  return { clipe, fonte, quadros, cabeca: cabeca - pulados, passagem, cortes, aberta };
}

/** Two cuts of one edit differ by the rounding of their times. */
const ARREDONDAMENTO = 0.002;

function continua(anterior: Omit<Fita, 'indice'>, nova: Omit<Fita, 'indice'>): boolean {
  const [ultimo, corte] = [anterior.cortes.at(-1), nova.cortes[0]];
  if (!ultimo || !corte || !anterior.aberta || !nova.aberta) return false;
  return (
    anterior.fonte.entrada === nova.fonte.entrada &&
    corte.de >= ultimo.ate - ARREDONDAMENTO &&
    APARENCIA.every((campo) => igual(anterior.clipe[campo], nova.clipe[campo]))
  );
}

function igual(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}

/** The filters that read a take's pieces from a shared input. */
export function lerCortes(fita: Fita, fps: number): string[] {
  const { fonte, cortes } = fita;
  const [unico, outro] = cortes;
  if (!unico) return [];
  if (outro) return lerEmSerie(fita, fps);
  const esparso = fonte.trecho?.esparso;
  if (esparso) return lerEsparso({ ...unico, ...esparso }, esparso.taxa);
  return [...(fonte.acaba ? [SEGURAR] : []), ...lerUm(unico, fonte.info.fps)];
}

/** From the frame that is on the screen at the cut: less than a whole one earlier, or two would be. */
function lerUm({ de, ate }: Corte, fpsDaFonte: number): string[] {
  const antes = 0.98 / (fpsDaFonte || 30);
  return [
    `trim=start=${tempo(Math.max(0, de - antes))}:end=${tempo(ate)}`,
    `setpts='max(0,T-${tempo(de)})/TB'`,
  ];
}

/**
 * All cuts as one stream: each frame of the file is sent to its time in the take, and those between two
 * cuts to the start of the later one, where the next frame takes their place.
 */
function lerEmSerie({ clipe, quadros, cabeca, cortes }: Fita, fps: number): string[] {
  const desde = (quadro: number, de: number): string =>
    `${tempo(quadro / fps)}+(T-${tempo(de)})/${curto(clipe.velocidade)}`;
  const trechos = cortes.flatMap(({ de, ate, quadro }) => [
    { ate: tempo(de), valor: tempo(quadro / fps) },
    { ate: tempo(ate), valor: desde(quadro, de) },
  ]);
  // What follows the last cut lies behind the take's end.
  const depois = desde(quadros + cabeca, cortes.at(-1)!.ate);
  // In a screen recording no frame may follow for a long time.
  return [SEGURAR, `setpts='(${porTrechos('T', trechos, depois)})/TB'`, `fps=${fps}:start_time=0`];
}
