// Captions of earlier versions, which know only their first word's second, and not always the right one.

import { clipesDoArquivo, segundoDoArquivo } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { semPontuacao } from '../palavras.ts';
import { ultimoAte } from '../por-segundo.ts';
import type { Cartela, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';
import { criarQuemDiz } from './onde-se-fala.ts';
import { DE_NOVO } from './refazer.ts';

type Palavras = readonly PalavraCronometrada[];
type Achadas = ReadonlyMap<PalavraCronometrada, PalavraCronometrada>;

/** Seconds around a caption's own second in which its first word is looked for. */
const PERTO = 0.5;
/** Words that somebody may have deleted between two that a caption writes. */
const APAGADAS = 8;

/** For those of one file, in order of time. */
export function saberSegundos(
  projeto: Pick<Projeto, 'trilhas'>,
  legendas: readonly Cartela[],
  palavras: Palavras,
): void {
  const semSegundos = (uma: Cartela): boolean =>
    ditasDe(uma).length > 0 && !ditasDe(uma).some(({ aos }) => aos);
  const velhas = new Set(legendas.filter(semSegundos));
  if (!velhas.size) return;
  const quemDiz = criarQuemDiz(clipesDoArquivo(projeto, legendas[0]!._ouvidaEm));
  const acharEm = criarAcharEm(palavras);
  for (const [i, uma] of legendas.entries()) {
    if (!velhas.has(uma)) continue;
    const { _ouvidaAos, ...semSegundo } = uma;
    const [sob] = quemDiz(semSegundo);
    const anterior = legendas[i - 1];
    const depoisDela = (anterior?._ouvidaAos ?? Number.NaN) + uma.inicio - (anterior?.inicio ?? 0);
    // In what is heard then, or where the caption stands, or behind the one before it.
    const achadas =
      acharEm(uma, _ouvidaAos) ??
      acharEm(uma, sob && segundoDoArquivo(sob.clipe, uma.inicio)) ??
      acharEm(uma, depoisDela);
    if (achadas) notarSegundos(uma, achadas, sob?.clipe.velocidade);
  }
  notarMovidas(legendas, velhas, quemDiz);
}

function notarSegundos(uma: Cartela, achadas: Achadas, velocidade = 1): void {
  const [[primeira, { de: comeca }]] = [...achadas] as [[PalavraCronometrada, PalavraCronometrada]];
  const antes = primeira.de + uma.inicio - inteira(uma).inicio;
  const sabida = (uma._ouvidaAos ?? Number.NaN) + antes;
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

/** One that stands elsewhere than its words, between two that don't, was put there by hand. The first and the last have one neighbour. */
function notarMovidas(
  legendas: readonly Cartela[],
  velhas: ReadonlySet<Cartela>,
  quemDiz: ReturnType<typeof criarQuemDiz>,
): void {
  const falas = legendas.map((uma) => quemDiz(uma)[0]);
  for (const [i, uma] of legendas.entries()) {
    const fala = falas[i];
    if (!fala?.atraso || !velhas.has(uma)) continue;
    const vizinhas = [i - 1, i + 1].filter((j) => legendas[j]).map((j) => falas[j]);
    const juntas = vizinhas.length > 1 || vizinhas[0]?.clipe === fala.clipe;
    if (juntas && vizinhas.every((vizinha) => vizinha?.atraso === 0)) uma._afastada = fala.atraso;
  }
}

/** Answers each word of a caption with the one that is heard, from the nearest to this second on from which all follow one another. */
function criarAcharEm(palavras: Palavras): (uma: Cartela, aos: number | undefined) => Achadas | undefined {
  const formas = palavras.map(({ texto }) => semPontuacao(texto));
  const acharDesde = (ditas: readonly PalavraCronometrada[], comeco: number): Achadas | undefined => {
    const achadas = new Map<PalavraCronometrada, PalavraCronometrada>();
    let i = comeco;
    for (const dita of ditas) {
      const j = formas
        .slice(i, i + (achadas.size ? APAGADAS : 1))
        .indexOf(semPontuacao(dita.ouvida ?? dita.texto));
      if (j < 0) return undefined;
      i += j + 1;
      achadas.set(dita, palavras[i - 1]!);
    }
    return achadas;
  };
  return (uma, aos) => {
    const ditas = ditasDe(uma).filter(({ posta, ouvida }) => !posta && ouvida !== '');
    if (aos === undefined || !ditas.length) return undefined;
    const [de, ate] = [aos - PERTO, aos + PERTO].map(
      (t) => ultimoAte(palavras, t, (palavra) => palavra.de) + 1,
    );
    const longe = (i: number): number => Math.abs(palavras[i]!.de - aos);
    const comecos = Array.from({ length: ate! - de! }, (_, n) => de! + n).sort((a, b) => longe(a) - longe(b));
    for (const i of comecos) {
      const achadas = acharDesde(ditas, i);
      if (achadas) return achadas;
    }
    return undefined;
  };
}
