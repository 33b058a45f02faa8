// Where two clips of a track overlap, as under a transition, both are heard at once: their captions take turns.

import { limitar } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { palavrasNoFilme, porTempos, seCobrem } from './no-tempo.ts';
import { MINIMO_POR_PALAVRA } from './texto.ts';

/** Starts are stored to the millisecond, so clips that touch may overlap by this much. */
const ENCOSTADO = 0.001;
/** Nobody can read a card that stands for less. */
const LEGIVEL = 0.1;

/** For clips that have just been captioned. The neighbours that they overlap may have captions already. */
export function revezarLegendas({ trilhas }: Pick<Projeto, 'trilhas'>, clipes: readonly Clipe[]): void {
  const novos = new Set(clipes);
  const legendas = trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap(({ textos }) => textos.filter(({ _ouvidaEm }) => _ouvidaEm));
  const legendasDe = (clipe: Clipe): Cartela[] => {
    const fim = fimDoClipe(clipe);
    return legendas.filter((legenda) => {
      const meio = (legenda.inicio + legenda.fim) / 2;
      return legenda._ouvidaEm === clipe.caminho && clipe.inicio <= meio && meio < fim;
    });
  };
  for (const [a, b] of trilhas.flatMap(clipesSobrepostos))
    if (novos.has(a) || novos.has(b)) revezar(legendasDe(a), legendasDe(b));
}

/** Neighbours of a track, the earlier one first. */
export function clipesSobrepostos({ clipes }: Trilha): [Clipe, Clipe][] {
  const emOrdem = clipes.toSorted(porInicio);
  return emOrdem.flatMap((b, i): [Clipe, Clipe][] => {
    const a = emOrdem[i - 1];
    return a && fimDoClipe(a) - b.inicio > ENCOSTADO ? [[a, b]] : [];
  });
}

/** The cards of two clips, the earlier clip's first. Cards at different places of the picture don't mind each other. */
export function revezar(
  primeiras: readonly Cartela[],
  segundas: readonly Cartela[],
  podem: (a: Cartela, b: Cartela) => boolean = () => true,
): void {
  const desde = Math.min(...segundas.map(({ inicio }) => inicio));
  // The last one first: where the next clip's card has to wait for it, those before it keep their time.
  const ultimas = primeiras.filter(({ fim }) => fim > desde).sort((a, b) => b.inicio - a.inicio);
  for (const a of ultimas)
    for (const b of segundas)
      if (a !== b && a.posicao === b.posicao && seCobrem(a, b) && podem(a, b)) separar(a, b);
}

function separar(a: Cartela, b: Cartela): void {
  if (b.inicio - a.inicio >= LEGIVEL) encurtar(a, a.inicio, b.inicio);
  // In captions of one word, each stands from the moment at which it is spoken.
  else if (a.inicio - b.inicio >= LEGIVEL && b.fim <= a.fim) encurtar(b, b.inicio, a.inicio);
  else {
    const meio = (Math.max(a.inicio, b.inicio) + Math.min(a.fim, b.fim)) / 2;
    encurtar(a, a.inicio, meio);
    encurtar(b, meio, b.fim);
  }
}

/** Words that the card loses are lit at its edges, since some styles write only lit words. A trim has hidden others. */
function encurtar(cartela: Cartela, inicio: number, fim: number): void {
  const palavras = palavrasNoFilme(cartela).map((palavra, i, todas) => {
    if (palavra.ate <= cartela.inicio || palavra.de >= cartela.fim) return palavra;
    const ultimoInstante = Math.max(inicio, fim - (todas.length - i) * MINIMO_POR_PALAVRA);
    return {
      ...palavra,
      de: limitar(palavra.de, inicio, ultimoInstante),
      ate: limitar(palavra.ate, inicio, fim),
    };
  });
  porTempos(cartela, inicio, fim, palavras);
}
