// What a person expects of a film that is told over silent shots, beside what regras-do-filme.ts asks of all films: where its
// sentences begin, and its narration.

import { type Clipe, duracaoNaTimeline, fimDoClipe, type Projeto, porInicio } from '../comum/projeto.ts';
import { PUXAR } from './comandos-de-plano.ts';
import { ehDele, ehRetrato, FRASES, falaDoArquivo, nomeDe } from './ouvir-e-ver.ts';

/** Seconds. */
const BEIRA = 0.05;
/** Seconds. What is shorter counts as an effect, which is heard at its moment. */
const MENOR_VOZ = 1.49;
/** Seconds by which a sentence may go on beginning after its shot once it no longer has to wait for the one before. */
const ESPERA = 0.5;

type Filme = { projeto: Projeto; antes: Projeto; comando: string };

export const REGRAS_DOS_PLANOS: Record<string, (filme: Filme) => (string | false)[]> = {
  'a sentence begins with its shot, or once the one before is over, and leaves with it': (filme) => {
    if (/^arrastar|mais tarde/.test(filme.comando)) return [];
    // Shots that are drawn to their sentences come to lie over them.
    const eram = filme.comando === PUXAR ? {} : longeDoPlano(filme.antes);
    const sao = longeDoPlano(filme.projeto);
    return Object.entries(sao).map(([frase, onde]) => !eram[frase] && `${frase}: ${onde}`);
  },
  'a narration that begins with the film still does, and goes on without a pause': (filme) => {
    const [eram, sao] = [narracaoDe(filme.antes), narracaoDe(filme.projeto)];
    const inteira = eram[0] && eram[0].inicio < BEIRA && pausaEm(eram) < BEIRA;
    if (!inteira || !sao[0] || /^arrastar|mais tarde/.test(filme.comando)) return [];
    return [
      sao[0].inicio > BEIRA && `from ${sao[0].inicio}`,
      pausaEm(sao) > BEIRA && `a pause of ${pausaEm(sao).toFixed(2)} s`,
    ];
  },
};

export function retratosDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes.filter(ehRetrato));
}

/** The sentences that are heard elsewhere than with their shots, and where. */
function longeDoPlano({ trilhas }: Projeto): Record<string, string> {
  const clipes = trilhas.flatMap((trilha) => trilha.clipes).sort(porInicio);
  const pedacosDe = (frase: string): Clipe[] => clipes.filter((um) => nomeDe(um) === frase);
  const frases = FRASES.map(pedacosDe)
    .filter((pedacos) => duracaoDe(pedacos) > MENOR_VOZ)
    .flat()
    .sort(porInicio);
  const longe: Record<string, string> = {};
  for (const [i, frase] of frases.entries()) {
    const antes = frases.slice(0, i);
    if (antes.some((uma) => nomeDe(uma) === nomeDe(frase))) continue;
    // It may go with either piece of a shot that the blade has divided.
    const planos = clipes.filter((um) => ehDele(frase, um));
    const certos = planos.map(({ inicio }) => Math.max(inicio, ...antes.map(fimDoClipe)));
    // One that was recorded over its shot began as much later.
    const espera = ESPERA + ((frase.atraso as number | undefined) ?? 0);
    const junto = certos.some((certo) => frase.inicio > certo - BEIRA && frase.inicio < certo + espera);
    if (!junto) longe[nomeDe(frase)] = `at ${frase.inicio}, not ${certos}`;
  }
  return longe;
}

/** The pieces of the one recording that tells all of a film whose speaker nobody sees. */
function narracaoDe(projeto: Projeto): Clipe[] {
  const narram = ({ caminho }: Clipe): boolean =>
    falaDoArquivo(caminho).length > 0 && !FRASES.includes(nomeDe({ caminho }));
  const clipes = projeto.trilhas.flatMap((trilha) => trilha.clipes.filter(narram));
  return retratosDe(projeto).length ? clipes.sort(porInicio) : [];
}

function pausaEm(pedacos: readonly Clipe[]): number {
  return fimDoClipe(pedacos.at(-1)!) - pedacos[0]!.inicio - duracaoDe(pedacos);
}

function duracaoDe(clipes: readonly Clipe[]): number {
  return clipes.reduce((soma, um) => soma + duracaoNaTimeline(um), 0);
}
