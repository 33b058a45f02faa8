// What somebody should know who exports a film: words that were struck are still in it, or a voice goes on behind its end.

import { chave } from './a-traduzir.ts';
import { trechoNaTimeline, trechoNoClipe, unidos } from './clipes.ts';
import type { Falas } from './falas.ts';
import { clipeSoa, quemSoa, trilhaSoa } from './ouvidos.ts';
import {
  type Clipe,
  duracaoDoFilme,
  emComum,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  type Projeto,
  type Risco,
  type Trecho,
  type Trilha,
} from './projeto.ts';
import { marcasDe, riscosDe, saoMarcas } from './riscos.ts';
import { type OQueSoa, podeSerVoz } from './voz-ou-cancao.ts';

export const RISCADAS_NO_FILME = chave(
  'as palavras riscadas continuam no filme, por {segundos} s — para tirá-las: Texto ▸ Aplicar ao corte',
);
export const VOZ_FORA_DO_FILME = chave('a voz continua {segundos} s depois da última imagem e fica de fora');

/** Seconds. Nobody misses less of a voice, or sees less of black. */
export const MENOR_SOBRA = 0.1;

/**
 * For how long the film still plays words that were struck on the text screen: they leave only once the cut is applied there. In
 * seconds, 0 for none. What two tracks play at the same time, as a film and its separated sound, counts once.
 */
export function duracaoRiscada({ trilhas }: Pick<Projeto, 'trilhas'>, falas: Falas): number {
  const soa = quemSoa(trilhas);
  const filme = { inicio: 0, fim: duracaoDoFilme({ trilhas }) };
  const riscados = trilhas.flatMap((trilha) => {
    const tocam = trilha.clipes.filter((clipe) => (trilha.tipo === 'video' && !trilha.oculta) || soa(clipe));
    return [...riscosDaTrilha(trilha, falas)].flatMap(([caminho, riscos]) =>
      tocam
        .filter((clipe) => clipe.caminho === caminho)
        .flatMap((clipe) => riscos.map(({ de, ate }) => trechoNoClipe(clipe, { inicio: de, fim: ate }))),
    );
  });
  // A trim may leave a sliver of a word.
  const duram = unidos(riscados.filter(({ inicio, fim }: Trecho) => fim - inicio > MENOR_TRECHO));
  return duram.reduce((soma, trecho) => soma + Math.max(0, emComum(trecho, filme)), 0);
}

/** The sounds that are heard up to the last picture and would go on behind it, where the film ends. Music may. */
export function sonsQueSobram({ trilhas }: Pick<Projeto, 'trilhas'>): Clipe[] {
  const fim = duracaoDoFilme({ trilhas });
  return trilhas
    .filter((trilha) => trilha.tipo === 'audio' && trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => clipeSoa(clipe) && !clipe._simplesMusica && fimDoClipe(clipe) > fim + MENOR_SOBRA);
}

/** By how many seconds these sounds speak on there; 0 for none. What may be a voice counts as one. */
export function sobraDaVoz(
  projeto: Pick<Projeto, 'trilhas'>,
  sons: readonly Clipe[],
  { falas, oQueSoa }: { falas: Falas; oQueSoa: (clipe: Clipe) => OQueSoa },
): number {
  const fins = sons.map((clipe) => {
    if (!podeSerVoz(oQueSoa(clipe))) return 0;
    const palavras = falas.get(clipe.caminho);
    if (!palavras) return fimDoClipe(clipe);
    const ultima = palavras.findLast(({ de, ate }) => clipe.entrada < ate && de < fimNoArquivo(clipe));
    return ultima ? trechoNaTimeline(clipe, { inicio: ultima.de, fim: ultima.ate }).fim : 0;
  });
  const sobra = Math.max(0, ...fins) - duracaoDoFilme(projeto);
  return sobra > MENOR_SOBRA ? sobra : 0;
}

/** By file: what is struck in one clip is struck in all that play the file on that track. */
function riscosDaTrilha({ clipes }: Trilha, falas: Falas): Map<string, readonly Risco[]> {
  const riscados = new Set(clipes.flatMap(({ caminho, textoCortado }) => (textoCortado ? caminho : [])));
  return new Map(
    [...riscados].map((caminho) => {
      const palavras = falas.get(caminho);
      const doArquivo = clipes.filter((clipe) => clipe.caminho === caminho);
      if (palavras) return [caminho, riscosDe({ palavras, mantidas: marcasDe(doArquivo, palavras) })];
      // Its words may have been deleted to make room.
      const guardados = doArquivo.flatMap(({ textoCortado = [] }) =>
        saoMarcas(textoCortado) ? [] : textoCortado,
      );
      return [caminho, guardados];
    }),
  );
}
