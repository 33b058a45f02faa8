// Chooses the frames to offer for a cover: sharp and well exposed, better within the hook, and better with a
// large face. Each carries its reasons in words.

import { join } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { EscolhaDeQuadros, GanchoDeCapa, MedidaDeQuadro, QuadroDeCapa } from '../../../../comum/api.ts';
import { RE_IMAGEM } from '../../../../comum/midia.ts';
import { arredondar, limitar, numero } from '../../../../comum/numeros.ts';
import type { Trecho } from '../../../../comum/projeto/tempo.ts';
import { novoLixo } from '../../sistema/lixo.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { candidatos, motivoDoDescarte, notaDe, semImagem, tirarAmostra } from '../capa/candidatos.ts';
import { intervalo } from '../palavras.ts';
import * as rosto from '../rosto.ts';
import { toca } from '../tocados.ts';

export type OpcoesDeEscolha = {
  quantos?: number;
  gancho?: GanchoDeCapa | null;
  /** What the film plays of the video, in order; all of it without them. */
  trechos?: readonly Trecho[] | undefined;
  /** False leaves faces out of the choice, and spares their measuring. */
  rosto?: boolean;
  /** Where the frames are written, and left. Without it they are removed at the end. */
  dir?: string;
  signal?: AbortSignal;
};

/** A frame before it has its place among the others. */
export type Concorrente = Omit<QuadroDeCapa, 'posicao'>;

/** Whoever takes up an offer gets the frame at its `segundo`: the measure of a neighbour would say nothing of it. */
const SO_O_PEDIDO = 1;

/** Where the hook is looked at, as fractions of its length. */
const NO_GANCHO = [0.25, 0.6];
const BONUS_DO_GANCHO = 8;

export const quantosQuadros = (pedido: unknown): number => limitar(Math.floor(numero(pedido) || 6), 1, 10);

export async function escolherQuadros(
  video: string,
  opcoes: OpcoesDeEscolha = {},
  maquina = MAQUINA,
): Promise<EscolhaDeQuadros> {
  const quantos = quantosQuadros(opcoes.quantos);
  const { trechos, signal } = opcoes;
  const lixo = novoLixo();
  try {
    const dir = opcoes.dir ?? (await lixo.temporario('quobrin-capa-q'));
    // All moments of a photo are the same.
    const amostras = RE_IMAGEM.test(video) ? 1 : Math.max(quantos + 4, 8);
    const achados = await candidatos(video, { quantos: amostras, entre: SO_O_PEDIDO, trechos, dir, signal });
    const concorrentes = [
      ...achados.candidatos.map((candidato) => concorrente(candidato, candidato.nota)),
      ...(opcoes.gancho ? await quadrosDoGancho(video, opcoes.gancho, { ...achados, trechos }) : []),
    ];
    const rostos = opcoes.rosto === false ? [] : await amostrasDeRosto(video, maquina, signal);
    signal?.throwIfAborted();
    return {
      quadros: classificar(
        concorrentes.map((quadro) => comRosto(quadro, rostos)),
        quantos,
      ),
      descartados: achados.descartados.map(semImagem),
      duracao: achados.duracao,
      semRosto: !rostos.length,
    };
  } finally {
    await lixo.esvaziar();
  }
}

/** The frame with the bonus of the face that was seen nearest to it, within a second. */
export function comRosto(quadro: Concorrente, amostras: readonly rosto.AmostraDeRosto[]): Concorrente {
  const longe = ({ t }: rosto.AmostraDeRosto): number => distancia(t, quadro.segundo);
  const [perto] = amostras
    .filter((amostra) => (amostra.w ?? 0) > 0 && longe(amostra) <= 1)
    .sort((a, b) => longe(a) - longe(b));
  if (!perto) return quadro;
  const { x = 0, y = 0, w = 0, h = 0 } = perto;
  const area = w * h;
  return {
    ...quadro,
    nota: quadro.nota + Math.round(Math.min(40, 400 * area)),
    motivos: [...quadro.motivos, area >= 0.04 ? chave('rosto grande') : chave('rosto visível')],
    rosto: { cx: arredondar(x, 3), cy: arredondar(y, 3), w: arredondar(w, 3), h: arredondar(h, 3) },
  };
}

/** The best first. Of frames that lie less than a second apart, only the better one stays. */
export function classificar(concorrentes: readonly Concorrente[], quantos: number): QuadroDeCapa[] {
  const mantidos: Concorrente[] = [];
  for (const quadro of [...concorrentes].sort((a, b) => b.nota - a.nota))
    if (mantidos.every(({ segundo }) => distancia(segundo, quadro.segundo) >= 1)) mantidos.push(quadro);
  return mantidos
    .slice(0, quantos)
    .map((quadro, i) => ({ posicao: i + 1, ...quadro, nota: arredondar(quadro.nota, 1) }));
}

async function quadrosDoGancho(
  video: string,
  { de, ate }: GanchoDeCapa,
  { duracao, dir, trechos }: { duracao: number; dir: string } & Pick<OpcoesDeEscolha, 'trechos'>,
): Promise<Concorrente[]> {
  const amostras = await Promise.all(
    NO_GANCHO.map((fracao, n) => {
      const instante = de + fracao * (ate - de);
      if (!(ate > de && instante >= 0 && instante < duracao && toca(trechos, instante))) return null;
      return tirarAmostra(video, instante, { entre: SO_O_PEDIDO, arquivo: join(dir, `gancho-${n}.png`) });
    }),
  );
  return amostras.flatMap((amostra) =>
    amostra && !motivoDoDescarte(amostra)
      ? [concorrente(amostra, notaDe(amostra) + BONUS_DO_GANCHO, chave('no trecho do gancho'))]
      : [],
  );
}

/** None for a video without a face. */
async function amostrasDeRosto(
  video: string,
  maquina: Maquina,
  signal?: AbortSignal,
): Promise<rosto.AmostraDeRosto[]> {
  // Where the meter is missing or fails, the frames are chosen by their picture alone.
  const medida = await rosto.medir(video, { fps: 2, signal }, maquina).catch(() => null);
  return medida?.cobertura ? medida.amostras : [];
}

function concorrente(
  { segundo, brilho, contraste, borrao }: MedidaDeQuadro & { segundo: number },
  nota: number,
  ...motivos: Concorrente['motivos']
): Concorrente {
  return {
    segundo,
    nota,
    motivos: [chave('nítido e bem exposto'), ...motivos],
    rosto: null,
    brilho,
    contraste,
    borrao,
  };
}

const distancia = (a: number, b: number): number => Math.abs(intervalo(a, b));
