// What leaves with a clip that is taken out: its sounds, and what lies over it alone.

import {
  type ClipeNaTrilha,
  dividirClipeEm,
  novosGrupos,
  podeDividir,
  repartirSom,
  vinculadosA,
} from '../clipes.ts';
import { MENOR_MUSICA } from '../limites.ts';
import { fimDaImagem, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { PONTA } from './folgas.ts';
import { papelNoFilme } from './papel.ts';
import { sonsInteiros } from './passos.ts';
import { ehImagem, fazOFilme, soSob, trilhasSobre, vaoDe } from './so-dele.ts';
import { substitutoDe } from './substituir.ts';
import { quemFalaSobre, vozesSobre } from './vozes-sobre.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** These clips, with their sounds and with what lies over films among them alone. Divides sounds that others share. */
export function comOsSeus(projeto: Filme, alvos: readonly ClipeNaTrilha[], fechar = true): ClipeNaTrilha[] {
  for (const trilha of new Set(alvos.map((alvo) => alvo.trilha))) repartirSom(projeto, trilha);
  const filmes = alvos.filter(
    (alvo) => !substitutoDe(alvo, alvos) && ehImagem(alvo) && fazOFilme(projeto, alvo),
  );
  const seus = [...alvos, ...(fechar ? soSobre(projeto, filmes) : [])];
  const sons = seus.filter(ehImagem).flatMap((imagem) => sonsDe(projeto, imagem));
  if (fechar) sons.push(...filmes.flatMap((filme) => vozesQueSaem(projeto, filme, alvos)));
  return [...new Map([...seus, ...sons].map((lugar) => [lugar.clipe, lugar])).values()];
}

/** Its own sound leaves whole; a microphone that was recorded with it goes on under the next film. */
function sonsDe(projeto: Filme, { clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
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

/** Pictures, effects and narrations of their own. What is in several pieces is one, and a song is part of no take. */
function soSobre(projeto: Filme, filmes: readonly ClipeNaTrilha[]): ClipeNaTrilha[] {
  const vaos = filmes.map((filme) => vaoDe(projeto, filme));
  const acaba = fimDaImagem(projeto);
  return trilhasSobre(projeto, filmes)
    .flatMap((trilha) =>
      sonsInteiros(trilha)
        .map((partes) => ({ partes, inicio: partes[0].inicio, fim: fimDoClipe(partes.at(-1)!) }))
        // A voice may speak on when the last picture is over.
        .filter((um) =>
          trilha.tipo === 'audio' ? soSob(vaos, um, acaba) && !talvezMusica(projeto, um) : soSob(vaos, um),
        )
        .flatMap(({ partes }) => partes.map((clipe) => ({ trilha, clipe }))),
    )
    .filter((lugar) => papelNoFilme(projeto, lugar) === (ehImagem(lugar) ? 'imagem' : 'som'));
}

/** Whether a sound may be a song: nothing but its captions tells that somebody speaks in a long one. */
function talvezMusica(
  { trilhas }: Filme,
  { partes: [som], inicio, fim }: Trecho & { partes: [Clipe, ...Clipe[]] },
): boolean {
  const fala = trilhas.some(({ textos }) => textos.some(({ _ouvidaEm }) => _ouvidaEm === som.caminho));
  return Boolean(som._simplesMusica) || (fim - inicio >= MENOR_MUSICA && !fala);
}
