// Which words of a caption were struck in the text, and are cut out of the film.

import type { ItemDoPlano } from '../api.ts';
import { trechoNaTimeline, trechoNoArquivo } from '../clipes.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import type { Momento } from './filme.ts';

/** The words of a file, and for each a flag: 1 kept, 0 struck. */
export type Fala = { palavras: readonly PalavraCronometrada[]; mantidas: readonly number[] };

/**
 * For approved items of a plan. Only false starts and filler sounds take words along: a pause that touches one leaves it
 * heard.
 */
export function falaSem(
  itens: readonly ItemDoPlano[],
  palavras: readonly PalavraCronometrada[] | undefined,
): Fala | undefined {
  const saem = itens.filter(({ tipo }) => tipo !== 'pausa');
  const fica = ({ de, ate }: PalavraCronometrada): number =>
    saem.some((item) => item.de <= (de + ate) / 2 && (de + ate) / 2 < item.ate) ? 0 : 1;
  return palavras && { palavras, mantidas: palavras.map(fica) };
}

/** Whether what the clip said in this stretch of its file was struck. */
export type Riscado = (noArquivo: Trecho, clipe: Clipe) => boolean;

/** Somebody may have written one word over several: then most of them decide. */
function riscadoEm({ palavras, mantidas }: Fala): Riscado {
  const emTorno = porSegundo(palavras.map(({ de, ate }, i) => ({ inicio: de, fim: ate, fica: mantidas[i] })));
  return (trecho) => {
    const [riscado, mantido] = [false, true].map((ficam) =>
      emTorno(trecho.inicio, trecho.fim)
        .filter(({ fica }) => Boolean(fica) === ficam)
        .reduce((soma, dita) => soma + Math.max(0, emComum(dita, trecho)), 0),
    );
    return riscado! > Math.max(mantido!, (trecho.fim - trecho.inicio) / 3);
  };
}

/**
 * For cuts that are about to be made. What other microphones have recorded of a struck word is struck, too: the captions
 * may be theirs.
 */
export function riscadoNosCortes(cortes: readonly { clipe: Clipe; fala?: Fala | undefined }[]): Riscado {
  const falas = new Map(cortes.flatMap(({ clipe, fala }) => (fala ? [[clipe.caminho, fala] as const] : [])));
  const riscados = new Map([...falas].map(([caminho, fala]) => [caminho, riscadoEm(fala)]));
  // The clips move with the cuts before them.
  const entre = porSegundo(cortes.map(({ clipe }) => ({ clipe: { ...clipe }, ...trechoDoClipe(clipe) })));
  return (trecho, clipe) => {
    const proprio = riscados.get(clipe.caminho);
    if (proprio) return proprio(trecho, clipe);
    const aqui = trechoNaTimeline(clipe, trecho);
    return entre(aqui.inicio, aqui.fim).some(
      (um) =>
        emComum(um, aqui) > 0 && riscados.get(um.clipe.caminho)?.(trechoNoArquivo(um.clipe, aqui), um.clipe),
    );
  };
}

/** The same for a span of the timeline, and what became of the film there. */
export function foiRiscado(trecho: Trecho, agora: Momento | undefined, riscado: Riscado): boolean {
  const { lugar } = agora ?? {};
  return Boolean(lugar?.cortado && riscado(trechoNoArquivo(lugar.antes, trecho), lugar.antes));
}
