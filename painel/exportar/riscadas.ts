// For how long the film still plays words that were struck on the text screen: they leave only once the cut is applied there.

import { trechoNoClipe, unidos } from '../../comum/clipes.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { duracaoDoFilme, emComum, MENOR_TRECHO } from '../../comum/projeto.ts';
import { riscosDe } from '../../comum/riscos.ts';
import { APP } from '../app/estado.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { clipesRiscados, falasRiscadas } from '../texto/estado.ts';

/** In seconds, 0 for none. What two tracks play at the same time, as a film and its separated sound, counts once. */
export async function duracaoRiscada(): Promise<number> {
  await Promise.all(clipesRiscados().map(({ clipe }) => lerTranscricao(clipe.caminho)));
  const soa = quemSoa(APP.projeto.trilhas);
  const filme = { inicio: 0, fim: duracaoDoFilme(APP.projeto) };
  const riscados = falasRiscadas().flatMap((fala) => {
    const { tipo, oculta } = fala.trilha;
    const tocam = fala.clipes.filter((clipe) => (tipo === 'video' && !oculta) || soa(clipe));
    const riscos = riscosDe(fala).map(({ de, ate }) => ({ inicio: de, fim: ate }));
    return tocam.flatMap((clipe) => riscos.map((risco) => trechoNoClipe(clipe, risco)));
  });
  // A trim may leave a sliver of a word.
  const duram = unidos(riscados.filter(({ inicio, fim }) => fim - inicio > MENOR_TRECHO));
  return duram.reduce((soma, trecho) => soma + Math.max(0, emComum(trecho, filme)), 0);
}
