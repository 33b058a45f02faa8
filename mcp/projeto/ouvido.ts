// Tells an agent, who doesn't listen to the film, what an edit has made of its sounds: one that begins behind the film's end,
// where nobody hears it, and songs or narrations that play at once.

import { basename } from 'node:path';
import { sonsLongosDe } from '../../comum/cortes.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import {
  type Clipe,
  duracaoDoFilme,
  emComum,
  fimDoClipe,
  type Projeto,
  type Trecho,
} from '../../comum/projeto.ts';
import { avisos, FOLGA } from './cartelas.ts';
import { vozesECancoes } from './ondas.ts';

/** Seconds: more than two songs share where one passes into the other, and more than two sentences do that follow each other. */
const JUNTAS = { cancoes: 3, narracoes: 0.25 };

/** The first picture of a film may leave all narrations behind its end that were laid before it. */
const CITADOS = 3;

/** One sound that isn't heard, or two that are heard at once. */
type Caso = [Clipe, Clipe?];

/** Call it before an edit, and the function that it returns once that is saved. */
export function notarOOuvido(projeto: Projeto): () => Promise<string | undefined> {
  const antes = casosDe(projeto);
  const novo = ([a, b]: Caso): boolean => !antes.some((caso) => caso[0] === a && caso[1] === b);
  return async () => {
    const novos = await semVozes(casosDe(projeto).filter(novo));
    const outros = novos.length - CITADOS;
    return avisos(
      ...novos.slice(0, CITADOS).map((caso) => contar(projeto, caso)),
      outros > 0 && `e há mais ${outros} assim`,
    );
  };
}

/** Two long sounds may be the microphones of an interview: an agent that takes one for a song would take a voice out of the film. */
async function semVozes(casos: readonly Caso[]): Promise<Caso[]> {
  const juntas = casos.flatMap(([a, b]) => (b && !saoNarradas(a, b) ? [a, b] : []));
  const oQueE = await vozesECancoes(juntas);
  return casos.filter(
    ([a, b]) => !b || saoNarradas(a, b) || (oQueE(a) === 'canção' && oQueE(b) === 'canção'),
  );
}

function casosDe(projeto: Projeto): Caso[] {
  const fim = duracaoDoFilme(projeto);
  const soa = quemSoa(projeto.trilhas);
  const sons = projeto.trilhas
    .filter(({ tipo }) => tipo === 'audio')
    .flatMap(({ clipes }) => clipes.filter(soa));
  const longos = sonsLongosDe(projeto);
  const comparados = sons.filter((um) => longos.has(um) || saoNarradas(um));
  const noFilme = (uma: Clipe): Trecho => ({ inicio: uma.inicio, fim: Math.min(fim, fimDoClipe(uma)) });
  const juntas = (a: Clipe, b: Clipe): boolean =>
    saoNarradas(a, b)
      ? emComum(noFilme(a), noFilme(b)) > JUNTAS.narracoes
      : longos.has(a) && longos.has(b) && emComum(noFilme(a), noFilme(b)) > JUNTAS.cancoes;
  return [
    ...sons.filter(({ inicio }) => inicio > fim - FOLGA).map((som): Caso => [som]),
    ...comparados.flatMap((a, i) =>
      comparados.slice(i + 1).flatMap((b): Caso[] => (juntas(a, b) ? [[a, b]] : [])),
    ),
  ];
}

function saoNarradas(...sons: readonly Clipe[]): boolean {
  return sons.every(({ _feito }) => _feito === 'narrado');
}

function contar(projeto: Projeto, [som, outro]: Caso): string {
  if (outro) {
    const senao = saoNarradas(som, outro) ? '; senão, mude o lugar de uma com ajustar_clipe e inicio' : '';
    return `${citar(projeto, som)} e ${citar(projeto, outro)} tocam ao mesmo tempo — se uma é para ficar no lugar da outra, tire essa com remover_clipe${senao}`;
  }
  const [inicio, fim] = [som.inicio, duracaoDoFilme(projeto)].map((tempo) => tempo.toFixed(2));
  return `${citar(projeto, som)} só começa em ${inicio} s e não se ouve: o filme acaba em ${fim} s — mude o lugar com ajustar_clipe e inicio`;
}

function citar({ trilhas }: Projeto, som: Clipe): string {
  const trilha = trilhas.find(({ clipes }) => clipes.includes(som))!;
  return `"${basename(som.caminho)}" (clipe ${trilha.clipes.indexOf(som)} da trilha "${trilha.nome}")`;
}
