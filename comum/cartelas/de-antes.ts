// Captions of earlier versions, which know only their first word's second, and not always the right one.

import { clipesDoArquivo, segundoDoArquivo } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { semPontuacao } from '../palavras.ts';
import { ultimoAte } from '../por-segundo.ts';
import type { Cartela, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';
import { criarQuemDiz } from './onde-se-fala.ts';

type Palavras = readonly PalavraCronometrada[];
type Achadas = ReadonlyMap<PalavraCronometrada, PalavraCronometrada>;

/** Seconds by which another reading of the file may place a word. */
const DE_NOVO = 0.15;
/** Seconds around a caption's own second in which its first word is looked for. */
const PERTO = 0.5;
/** Words that somebody may have deleted between two that a caption writes. */
const APAGADAS = 8;

/**
 * For those of one file, in order of time: finds their words in what is heard then, or where the caption stands, or behind the one
 * before it. One that stands elsewhere than its words, between two that don't, was put there by hand.
 */
export function saberSegundos(
  projeto: Pick<Projeto, 'trilhas'>,
  legendas: readonly Cartela[],
  palavras: Palavras,
): void {
  const velhas = legendas.filter((uma) => ditasDe(uma).length && !ditasDe(uma).some(({ aos }) => aos));
  if (!velhas.length) return;
  const quemDiz = criarQuemDiz(clipesDoArquivo(projeto, velhas[0]!._ouvidaEm));
  const acharEm = criarAcharEm(palavras);
  for (const uma of velhas) {
    const { _ouvidaAos, ...semSegundo } = uma;
    const [sob] = quemDiz(semSegundo);
    const anterior = legendas[legendas.indexOf(uma) - 1];
    const depoisDela = (anterior?._ouvidaAos ?? Number.NaN) + uma.inicio - (anterior?.inicio ?? 0);
    const achadas =
      acharEm(uma, _ouvidaAos) ??
      acharEm(uma, sob && segundoDoArquivo(sob.clipe, uma.inicio)) ??
      acharEm(uma, depoisDela);
    if (!achadas) continue;
    const [[primeira, { de: comeca }]] = [...achadas] as [[PalavraCronometrada, PalavraCronometrada]];
    const antes = primeira.de + uma.inicio - inteira(uma).inicio;
    const sabida = (_ouvidaAos ?? Number.NaN) + antes;
    const { velocidade } = sob?.clipe ?? { velocidade: 1 };
    let [t, aos] = [primeira.de, Math.abs(sabida - comeca) < PERTO ? sabida : comeca];
    uma._ouvidaAos = arredondar(aos - antes, 2);
    for (const [dita, palavra] of achadas) {
      aos += (dita.de - t) * velocidade;
      t = dita.de;
      // Another reading times words a moment beside these. Where it is more, film was cut out between them.
      const cortada = Math.abs(palavra.de - aos) > DE_NOVO;
      if (cortada) aos = palavra.de;
      const ate = cortada ? palavra.ate : aos + (dita.ate - dita.de) * velocidade;
      dita.aos = [arredondar(aos, 3), arredondar(ate, 3)];
    }
  }
  const atrasos = legendas.map((uma) => quemDiz(uma)[0]?.atraso);
  for (const [i, uma] of legendas.entries())
    if (atrasos[i] && atrasos[i - 1] === 0 && atrasos[i + 1] === 0 && velhas.includes(uma))
      uma._afastada = atrasos[i];
}

/** Answers each word of a caption with the one that is heard, if all are heard one after the other, from around this second on. */
function criarAcharEm(palavras: Palavras): (uma: Cartela, aos: number | undefined) => Achadas | undefined {
  const formas = palavras.map(({ texto }) => semPontuacao(texto));
  return (uma, aos) => {
    if (aos === undefined) return undefined;
    const achadas = new Map<PalavraCronometrada, PalavraCronometrada>();
    let i = ultimoAte(palavras, aos - PERTO, ({ de }) => de) + 1;
    for (const dita of ditasDe(uma).filter(({ posta, ouvida }) => !posta && ouvida !== '')) {
      const j = formas.indexOf(semPontuacao(dita.ouvida ?? dita.texto), i);
      const palavra = palavras[j];
      if (!palavra || (achadas.size ? j >= i + APAGADAS : palavra.de > aos + PERTO)) return undefined;
      achadas.set(dita, palavra);
      i = j + 1;
    }
    return achadas.size ? achadas : undefined;
  };
}
