// How long a narration goes on behind the last picture. The film ends there.

import { trechoNaTimeline } from '../../comum/clipes.ts';
import { clipeSoa, trilhaSoa } from '../../comum/ouvidos.ts';
import { type Clipe, duracaoDoFilme, fimDoClipe, fimNoArquivo, type Projeto } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { lerTranscricao } from '../app/transcricoes.ts';

/** Seconds. Nobody misses less of a voice, or sees less of black. */
export const MENOR_SOBRA = 0.1;

/** In seconds, 0 for none. Music may outlast a film. */
export async function sobraDaVoz({ trilhas }: Pick<Projeto, 'trilhas'>): Promise<number> {
  const fim = duracaoDoFilme({ trilhas });
  const depois = trilhas
    .filter((trilha) => trilha.tipo === 'audio' && trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => clipeSoa(clipe) && !clipe._simplesMusica && fimDoClipe(clipe) > fim + MENOR_SOBRA);
  const sobra = Math.max(0, ...(await Promise.all(depois.map(fimDaVoz)))) - fim;
  return sobra > MENOR_SOBRA ? sobra : 0;
}

/** On the timeline. Of a sound that nobody has heard, one without a beat is taken for a voice. */
async function fimDaVoz(clipe: Clipe): Promise<number> {
  const { caminho } = clipe;
  await lerTranscricao(caminho);
  const ouvida = APP.transcricoes[caminho];
  if (ouvida) {
    const ultima = ouvida.palavras.findLast(({ de, ate }) => clipe.entrada < ate && de < fimNoArquivo(clipe));
    return ultima ? trechoNaTimeline(clipe, { inicio: ultima.de, fim: ultima.ate }).fim : 0;
  }
  const medida = await seResponder(pedir('GET /api/batidas', { f: caminho }));
  return medida && !medida.batidas.length ? fimDoClipe(clipe) : 0;
}
