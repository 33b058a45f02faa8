// Tells an agent, who doesn't look at the film, what an edit has hidden: clips behind others of their track, and moments at
// which nobody sees anything but black.

import { basename } from 'node:path';
import { type Encoberto, encobertosNaTrilha, vaosEntre } from '../../comum/clipes.ts';
import {
  type Clipe,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { avisos, FOLGA } from './cartelas.ts';
import { fimDoVideo } from './medidas.ts';

/** Seconds of black that nobody notices. */
const IMPERCEPTIVEL = 0.05;

/** Call it before an edit, and the function that it returns afterwards, with the clip that was moved or added. */
export function notarOEscondido(projeto: Projeto): (movido: Clipe) => string | undefined {
  const [pretos, encobertos] = [pretosDe(projeto), encobertosDe(projeto)];
  const eraPreto = ({ inicio, fim }: Trecho): boolean =>
    pretos.some((preto) => preto.inicio <= inicio + FOLGA && fim <= preto.fim + FOLGA);
  const eraEncoberto = ({ clipe, ate }: Encoberto): boolean =>
    encobertos.some((um) => um.clipe === clipe && ate - clipe.inicio <= um.ate - um.clipe.inicio + FOLGA);
  return (movido) =>
    avisos(
      ...pretosDe(projeto)
        .filter((preto) => !eraPreto(preto))
        .map((preto) => contarPreto(preto, movido)),
      contarEncobertos(
        projeto,
        encobertosDe(projeto).filter((um) => !eraEncoberto(um)),
      ),
    );
}

/** The same for tracks that the person has hidden or muted: what comes to lie there is neither seen nor heard. */
export function notarOApagado(projeto: Projeto): () => string | undefined {
  const havia = new Set(projeto.trilhas.flatMap(conteudoDe));
  return () =>
    avisos(
      ...projeto.trilhas
        .filter((trilha) => trilha.oculta || (trilha.mudo && trilha.tipo === 'audio'))
        .filter((trilha) => conteudoDe(trilha).some((um) => !havia.has(um)))
        .map(({ nome, oculta, tipo }) => {
          const [esta, some] = [oculta ? 'oculta' : 'muda', tipo === 'audio' ? 'não se ouve' : 'não aparece'];
          return `a trilha "${nome}" está ${esta}, e o que entrou nela ${some} no filme — ponha-o noutra (nova_trilha), ou peça à pessoa que a ligue no editor`;
        }),
    );
}

/** A clip that was cut, or a card that got another look, is nothing new. */
function conteudoDe({ id, clipes, textos }: Trilha): string[] {
  return [...clipes.map(({ caminho }) => caminho), ...textos.map(({ texto }) => texto)].map(
    (um) => `${id} ${um}`,
  );
}

function aVista({ trilhas }: Projeto) {
  return trilhas.filter(({ tipo, oculta, opacidade }) => tipo === 'video' && !oculta && opacidade !== 0);
}

function pretosDe(projeto: Projeto): Trecho[] {
  const vistos = aVista(projeto).flatMap(({ clipes }) => clipes.map(trechoDoClipe));
  return vaosEntre(vistos.sort(porInicio), 0, fimDoVideo(projeto)).filter(
    ({ inicio, fim }) => fim - inicio > IMPERCEPTIVEL,
  );
}

function encobertosDe(projeto: Projeto): Encoberto[] {
  return aVista(projeto).flatMap(encobertosNaTrilha);
}

function contarPreto({ inicio, fim }: Trecho, movido: Clipe): string {
  const [de, ate, buraco] = [inicio, fim, fim - inicio].map((tempo) => tempo.toFixed(2));
  if (Math.abs(fim - movido.inicio) > IMPERCEPTIVEL)
    return `ficou um BURACO de ${buraco} s (${de}–${ate} s) — vira PRETO no render; ajustar_clipe com fechar:true muda um clipe de lugar sem deixar buraco`;
  const saida = inicio
    ? 'use inicio menor ou mova os demais clipes'
    : 'use inicio:0 se o vídeo deve começar já';
  return `o clipe agora começa em ${ate} s e ficou um BURACO de ${buraco} s (${de}–${ate} s) antes dele — vira PRETO no render; ${saida}`;
}

function contarEncobertos({ trilhas }: Projeto, encobertos: readonly Encoberto[]): string | undefined {
  if (!encobertos.length) return undefined;
  const citar = (clipe: Clipe): string => {
    const trilha = trilhas.find(({ clipes }) => clipes.includes(clipe))!;
    return `"${basename(clipe.caminho)}" (clipe ${trilha.clipes.toSorted(porInicio).indexOf(clipe)})`;
  };
  const citados = encobertos.map(
    ({ clipe, ate, por }) =>
      `${citar(clipe)} não aparece de ${clipe.inicio.toFixed(2)} a ${ate.toFixed(2)} s, atrás de ${citar(por[0]!)}`,
  );
  return `uma trilha mostra um clipe por vez: ${citados.join('; ')}. Para os outros abrirem lugar, use ajustar_clipe com inicio e fechar:true; para ele aparecer por cima, ponha-o numa trilha de vídeo acima (nova_trilha)`;
}
