// Lays out the inputs of the main run: one for each clip, or for many pieces of one file, and one for each
// cut-out mask. Seek and cut stand before "-i", so nothing outside a clip is decoded.

import { tempoParado } from '../../../comum/projeto/duracao.ts';
import type { Clipe, Trilha } from '../../../comum/projeto/tipos.ts';
import type { Entradas, FonteDeClipe } from '../../lib/filme/montagem/tipos.ts';
import { cortar } from '../../lib/programas/busca.ts';
import type { Fonte, Leitura } from './fontes.ts';
import { mostrar } from './parado.ts';
import {
  abrirJanela,
  inicioDoSom,
  type Janela,
  janelaDe,
  mascaraArredondadaDesde,
  quadrosAdiante,
  segundosQueFaltam,
  taxaDeLeitura,
  trechoEm,
} from './trecho.ts';

/** For all clips, or only for `clipes`. */
export function disporEntradas(todas: readonly Fonte[], fps: number, clipes?: ReadonlySet<Clipe>): Entradas {
  const fontes = todas.filter(({ clipe }) => clipes?.has(clipe) ?? true);
  const entradas: string[][] = [];
  const novaEntrada = (args: string[]): number => entradas.push(args) - 1;
  const prontas = new Map<Clipe, FonteDeClipe>();
  const grupos = agrupar(fontes);
  // By all inputs of the film, since several of its runs are alive at one time.
  const linhas = linhasDeLeitura(
    agrupar(todas).filter(({ fontes: [fonte] }) => fonte?.leitura.tipo !== 'parada').length,
  );
  const ler = (leitura: Leitura, corte: string[], parada: number): string[] =>
    leitura.tipo === 'parada'
      ? mostrar(leitura.quadro, parada, fps)
      : [...linhas, ...(leitura.tipo === 'arquivo' ? corte : []), ...['-i', leitura.caminho]];

  for (const { fontes: juntas } of grupos) {
    const primeira = juntas[0]!;
    const janelas = juntas.map(janelaDe);
    const janela = {
      de: Math.min(...janelas.map(({ de }) => de)),
      ate: Math.max(...janelas.map(({ ate }) => ate)),
    };
    const entrada = novaEntrada(ler(primeira.leitura, abrirJanela(janela, primeira), primeira.duracao));
    for (const fonte of juntas) {
      const { clipe, info, duracao, continua, voz } = fonte;
      const adiante = quadrosAdiante(fonte);
      const acaba = segundosQueFaltam(fonte) > 0;
      const comSobra = fonte.busca || adiante || acaba || janela.de < fonte.de;
      const trecho = juntas.length > 1 || comSobra ? situar(fonte, janela, fps) : null;
      const lida = { entrada, trecho, inicioDoSom: inicioDoSom(janela, fonte) };
      prontas.set(clipe, {
        ...lida,
        adiante,
        acaba,
        mascara: null,
        info,
        transparente: info.furos !== undefined,
        duracao,
        continua,
        voz,
      });
    }
  }
  for (const fonte of fontes) {
    const { clipe, mascara, grade, de, ate, duracao } = fonte;
    const pronta = prontas.get(clipe);
    if (!pronta || !mascara) continue;
    // A mask that doesn't move goes through the clip's changes of speed like one that does.
    const parada = tempoParado(clipe) ? duracao : ate - de;
    pronta.mascara = novaEntrada(ler(mascara, grade?.corteDaMascara ?? cortar({ de, ate }), parada));
    pronta.grade = grade;
    pronta.mascaraArredondadaDesde = mascaraArredondadaDesde(fonte);
  }
  return {
    args: () => entradas.flat(),
    novaEntrada,
    apenas: (outros) => disporEntradas(todas, fps, outros),
    fonteDe: (clipe) => {
      const pronta = prontas.get(clipe);
      if (!pronta) throw new Error(`não há entrada para o clipe "${clipe.caminho}"`);
      return pronta;
    },
  };
}

function situar(fonte: Fonte, janela: Janela, fps: number): FonteDeClipe['trecho'] {
  const { quadro, ...trecho } = trechoEm(janela, fonte);
  return fonte.busca?.esparsa ? { ...trecho, esparso: { quadro, taxa: taxaDeLeitura(fonte, fps) } } : trecho;
}

/** `ate` is where its last piece ends in the file. */
type Grupo = { fontes: Fonte[]; ate: number };

/** Reading on costs less than another decoder, as long as little is skipped. */
const SALTO_MAXIMO = 10;
/** Two cuts of one edit differ by the rounding of their times. */
const ARREDONDAMENTO = 0.002;

/**
 * Pieces of one file that follow each other there as on their track share an input: a talk cut into two
 * hundred would otherwise need as many decoders, and 90 MB for each.
 */
function agrupar(fontes: readonly Fonte[]): Grupo[] {
  const grupos: Grupo[] = [];
  const abertos = new Map<string, Grupo>();
  let trilha: Trilha | undefined;
  for (const fonte of fontes) {
    if (fonte.trilha !== trilha) abertos.clear();
    trilha = fonte.trilha;
    const { leitura, de, ate } = fonte;
    // A piece of a shared input may begin a frame earlier than the seek into its mask.
    const arquivo = leitura.tipo === 'arquivo' && !fonte.mascara ? leitura.caminho : '';
    const aberto = abertos.get(arquivo);
    if (aberto && de >= aberto.ate - ARREDONDAMENTO && de < aberto.ate + SALTO_MAXIMO) {
      aberto.fontes.push(fonte);
      aberto.ate = Math.max(aberto.ate, ate);
      continue;
    }
    const novo = { fontes: [fonte], ate };
    grupos.push(novo);
    if (arquivo) abertos.set(arquivo, novo);
  }
  return grupos;
}

/**
 * All decoders are there from the start, and each holds a frame for each of its threads: thirty clips of
 * a phone would take more memory than most computers have.
 */
function linhasDeLeitura(filmes: number): string[] {
  return filmes > 3 ? ['-threads', String(Math.max(1, Math.floor(24 / filmes)))] : [];
}
