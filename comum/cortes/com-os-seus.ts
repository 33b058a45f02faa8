// What leaves with a clip that is taken out: its sounds, and what lies over it alone.

import {
  type ClipeNaTrilha,
  dividirClipeEm,
  novosGrupos,
  podeDividir,
  repartirSom,
  unidos,
  vinculadosA,
} from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { PONTA } from './folgas.ts';
import { type Coisa, coisasDoFilme, notarLacos, planosDe } from './lacos.ts';
import { ateOSeguinte, ehImagem, fazOFilme, vaoDe } from './so-dele.ts';
import { substitutoDe } from './substituir.ts';
import { menosAbertura, soSob, type TituloNaTrilha } from './titulos.ts';
import { quemFalaSobre, vozesSobre } from './vozes-sobre.ts';

type Filme = Pick<Projeto, 'trilhas'>;

export type OQueSai = { clipes: ClipeNaTrilha[]; titulos: TituloNaTrilha[] };

/**
 * These clips, with their sounds, and with `fechar` also what lies over films among them alone. Divides sounds that others share,
 * and notes in the project where all things of these films belong.
 */
export function comOsSeus(projeto: Filme, alvos: readonly ClipeNaTrilha[], fechar = true): OQueSai {
  for (const trilha of new Set(alvos.map((alvo) => alvo.trilha))) repartirSom(projeto, trilha);
  const filmes = alvos.filter(
    (alvo) => fechar && !substitutoDe(alvo, alvos) && ehImagem(alvo) && fazOFilme(projeto, alvo),
  );
  const coisas = soSobre(projeto, filmes);
  const clipes = coisas.flatMap((coisa) => coisa.clipes);
  const trilhaDe = (clipe: Clipe): Trilha => projeto.trilhas.find((uma) => uma.clipes.includes(clipe))!;
  const seus = [...alvos, ...clipes.map((clipe) => ({ trilha: trilhaDe(clipe), clipe }))];
  const sons = seus.filter(ehImagem).flatMap((imagem) => sonsDe(projeto, imagem));
  sons.push(...filmes.flatMap((filme) => vozesQueSaem(projeto, filme, alvos)));
  const titulos = new Set(coisas.flatMap(({ donos }) => donos.map(({ item }) => item)));
  const vaos = unidos(filmes.map((filme) => ateOSeguinte(projeto, filme)));
  return {
    clipes: [...new Map([...seus, ...sons].map((lugar) => [lugar.clipe, lugar])).values()],
    // One over several pieces of a talk belongs to none of them, and one under a transition to the shot that begins there.
    titulos: menosAbertura(projeto, vaos, (titulo) => titulos.has(titulo) || soSob(vaos, titulo)),
  };
}

/** Its own sound leaves whole; a microphone that was recorded with it goes on under the next film. */
export function sonsDe(projeto: Filme, { clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  return vinculadosA(projeto, [clipe])
    .filter(({ trilha }) => trilha.tipo === 'audio')
    .flatMap((som) =>
      som.clipe.caminho === clipe.caminho ? som : parteEm(projeto, som, trechoDoClipe(clipe)),
    );
}

/** What another film says over this one would be heard together with what the next one says, unless it is seen again. */
function vozesQueSaem(projeto: Filme, filme: ClipeNaTrilha, saem: readonly ClipeNaTrilha[]): ClipeNaTrilha[] {
  const vao = vaoDe(projeto, filme);
  const ficam = quemFalaSobre(projeto, filme).filter(({ quem }) => !saem.some(({ clipe }) => clipe === quem));
  return vozesSobre(projeto, filme)
    .filter(({ clipe }) => !ficam.some(({ som }) => som === clipe))
    .flatMap((som) => {
      const fim = fimDoClipe(som.clipe);
      return parteEm(projeto, som, { ...vao, fim: fim < vao.fim + PONTA ? fim : vao.fim });
    });
}

/** Divides a sound where this span begins and ends. */
function parteEm(projeto: Filme, { trilha, clipe }: ClipeNaTrilha, { inicio, fim }: Trecho): ClipeNaTrilha[] {
  const grupos = novosGrupos(projeto);
  const partes = [clipe];
  for (const t of [inicio, fim])
    if (podeDividir(partes.at(-1)!, t)) partes.push(dividirClipeEm(partes.at(-1)!, t, grupos));
  trilha.clipes.splice(trilha.clipes.indexOf(clipe), 1, ...partes);
  const desta = partes.length > 1 ? partes.filter((um) => um.inicio >= inicio && um.inicio < fim) : partes;
  return desta.map((um) => ({ trilha, clipe: um }));
}

/** What lies over these films alone. A voice stays as long as a piece of its shot does. */
function soSobre(projeto: Filme, filmes: readonly ClipeNaTrilha[]): Coisa[] {
  const saem = new Set(filmes.map(({ clipe }) => clipe));
  return [...new Set(filmes.map(({ trilha }) => trilha))].flatMap((trilha) => {
    const ficam = trilha.clipes.filter((clipe) => !saem.has(clipe));
    const coisas = coisasDoFilme(projeto, planosDe(trilha), { deNovo: true });
    // Known by now, or the first of several cuts would leave the things of the next shot somewhere else.
    notarLacos(coisas, trilha.clipes);
    return coisas.filter(({ som, donos: [{ lugar }] }) => {
      if (!lugar?.seu || !saem.has(lugar.plano.clipe)) return false;
      const { clipe } = lugar.plano;
      const resto = ficam.some(
        (um) => um._plano === clipe._plano && emComum(trechoDoClipe(um), trechoDoClipe(clipe)) > -FRESTA,
      );
      return som !== 'voz' || !resto;
    });
  });
}
