// Captions that a trim hides. Their clip keeps them, and a trim that plays them again puts them back.

import { segundoDoArquivo, trechoNaTimeline, trechoNoClipe } from '../clipes.ts';
import { inteira, veioDeSrt } from '../legendas.ts';
import { arredondar, ENCOSTADO, limitar } from '../numeros.ts';
import { juntarPalavras, textoDe } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  contem,
  emComum,
  emVolta,
  fimDoClipe,
  fimNoArquivo,
  meioDe,
  type Trecho,
  trechoDoClipe,
} from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import {
  comDitas,
  comDuracao,
  comPostas,
  type DitaNoTempo,
  ditasDe,
  ditasNoTempo,
  falasDe,
  foiEscrita,
  vezesDe,
} from './ditas.ts';
import { ehLegenda } from './dono.ts';
import { PAUSA_DA_LEGENDA } from './encadear.ts';
import type { Partes } from './filme.ts';
import { emPartes } from './partes.ts';
import { porTempos } from './tempo.ts';
import { comEscrita, textoSoCom } from './texto.ts';
import { comVisual, emCapitais, visualDaCartela } from './visual.ts';

/** A clip that was trimmed, and as it was before. */
export type Aparado = { clipe: Clipe; antes: Clipe };

/**
 * `em` names for each word of the card the clips that play it no more, or not to its end; or for the card, if its words have no
 * times. A film and its separated sound both keep it, since either may be pulled back alone.
 */
export function guardar(cartela: Cartela, em: readonly (readonly Aparado[])[]): void {
  const comElas = comPostas(ditasDe(cartela), em);
  for (const aparado of new Set(em.flat())) {
    const { clipe, antes } = aparado;
    const noArquivo = (t: number): number => arredondar(segundoDoArquivo(antes, t), 3);
    const tocado = (t: number): number => noArquivo(limitar(t, antes.inicio, fimDoClipe(antes)));
    const toda = { inicio: noArquivo(cartela.inicio), fim: noArquivo(cartela.fim) };
    for (const { de: sua, cartela: parte } of emPartes(
      cartela,
      comElas.map((aparados) => aparados.includes(aparado)),
    )) {
      if (!sua) continue;
      const guardada = noRelogio(soComDitasEm(parte, trechoDoClipe(antes)), ({ inicio, fim }) => ({
        inicio: tocado(inicio),
        fim: tocado(fim),
      }));
      clipe._legendasGuardadas = [...(clipe._legendasGuardadas ?? []), parteDe(toda, guardada)];
    }
  }
}

/** A word that is said before a cut may stand there until after it. */
function soComDitasEm(cartela: Cartela, lugar: Trecho): Cartela {
  const ditas = ditasDe(cartela);
  const ficam = ditasNoTempo(cartela).map((dita) => contem(lugar, meioDe(dita)));
  if (!ficam.includes(false)) return cartela;
  const texto = textoSoCom(cartela.texto, ditas, ficam);
  return {
    ...cartela,
    texto,
    ...comDitas(
      cartela,
      ditas.filter((_, i) => ficam[i]),
    ),
  };
}

/**
 * Call it before the clips change, and the function that it returns afterwards. What comes back looks like the captions
 * beside it, which may have another model by now.
 */
export function devolverGuardadas(projeto: Pick<Projeto, 'trilhas'>): (partes: Partes) => void {
  const guardam = projeto.trilhas.flatMap(({ clipes }) =>
    clipes.filter(temGuardadas).map((clipe) => ({ clipe, antes: { ...clipe } })),
  );
  return (partes) => {
    for (const [clipe, pedacos] of partes) repartirGuardadas(clipe, pedacos);
    for (const { clipe, antes } of guardam)
      if (clipe.entrada < antes.entrada || fimNoArquivo(clipe) > fimNoArquivo(antes))
        devolverAo(projeto, clipe, antes);
  };
}

function devolverAo(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, antes: Clipe): void {
  const deTexto = projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  if (!deTexto.length) return;
  const legendas = legendasEm(deTexto);
  const doArquivo = legendas.filter(({ _ouvidaEm }) => _ouvidaEm === clipe.caminho);
  const ditas = porSegundo(doArquivo.flatMap(ditasNoTempo));
  const guardadas = clipe._legendasGuardadas ?? [];
  // The lines of a subtitle file may translate what the captions say: neither tells of the other.
  const [destinoDaLinha, destinoDaDita] = [true, false].map((sao) =>
    criarDestino(
      { clipe, antes },
      legendas.filter((uma) => veioDeSrt(uma) === sao),
    ),
  );
  const doClipe = doArquivo.filter((cartela) => contem(trechoDoClipe(clipe), meioDe(falasDe(cartela)[0]!)));
  // The last trim has hidden what stands next to the words that are left.
  for (const guardada of guardadas.toReversed())
    for (const { de, cartela } of emPartes(
      guardada,
      comPostas(
        ditasDe(guardada),
        falasDe(guardada).map((veioDeSrt(guardada) ? destinoDaLinha : destinoDaDita)!),
      ),
    )) {
      if (de === 'fica') continue;
      const toda = todaNaTimeline(clipe, guardada);
      const volta = noRelogio(cartela, (trecho) => trechoNoClipe(clipe, trecho));
      volta._ouvidaAos = arredondar(cartela.inicio, 2);
      if (!veioDeSrt(volta)) volta.texto = naCaixaDe(doClipe, volta);
      porTempos(volta, volta, comEspera(volta, toda, ditas));
      const resto = restoDe(legendasEm(deTexto), toda, volta);
      if (resto) juntar(resto, volta, de === 'volta');
      else if (de === 'volta' && volta.texto) porAoLado(deTexto, volta);
    }
  ficarCom(
    clipe,
    guardadas.flatMap((guardada) => {
      const deTodo = vezesDe(guardada).map(
        (vez) => emComum(vez, tocadoPor(clipe)) > vez.fim - vez.inicio - ENCOSTADO,
      );
      return emPartes(guardada, deTodo).flatMap(({ de, cartela }) =>
        de ? [] : parteDe(inteira(guardada), cartela),
      );
    }),
  );
}

/** Whether a hidden word stays hidden, was there before this trim, or comes back with it. */
function criarDestino(
  { clipe, antes }: Aparado,
  legendas: readonly Cartela[],
): (fala: Trecho) => 'fica' | 'estava' | 'volta' {
  const faladas = porSegundo(legendas.flatMap(falasDe));
  const escrita = (t: number): boolean => faladas(t).some((fala) => contem(fala, t));
  return (fala) => {
    const t = meioDe(fala);
    if (!contem(tocadoPor(clipe), t)) return 'fica';
    // What was played, and isn't written, somebody has deleted.
    const estava = contem(tocadoPor(antes), t) || escrita(meioDe(trechoNaTimeline(clipe, fala)));
    return estava ? 'estava' : 'volta';
  };
}

function tocadoPor(clipe: Clipe): Trecho {
  return { inicio: clipe.entrada, fim: fimNoArquivo(clipe) };
}

/** It may have waited for the next one, over the clip beside this. Captions that were made anew may stand there now. */
function comEspera(
  volta: Trecho,
  toda: Trecho,
  ditas: (de: number, ate: number) => readonly Trecho[],
): Trecho {
  const espera = (ate: number, t: number): number => {
    const vao = { inicio: Math.min(ate, t), fim: Math.max(ate, t) };
    const livre = !ditas(vao.inicio, vao.fim).some((dita) => contem(vao, meioDe(dita)));
    return vao.fim - vao.inicio < PAUSA_DA_LEGENDA && livre ? ate : t;
  };
  return { inicio: espera(toda.inicio, volta.inicio), fim: espera(toda.fim, volta.fim) };
}

/** The clip's captions may have been made anew meanwhile, from single words in capitals to phrases. */
function naCaixaDe(legendas: readonly Cartela[], volta: Cartela): string {
  const ditas = ditasDe(volta);
  const deAlguem = (uma: Cartela): boolean => ditasDe(uma).some(foiEscrita);
  const altas = emCapitais(legendas.filter((uma) => !deAlguem(uma)));
  if (altas === undefined || emCapitais([volta]) !== !altas) return volta.texto;
  if (altas) return deAlguem(volta) ? volta.texto : volta.texto.toUpperCase();
  return textoDe(ditas.map((dita) => ({ texto: foiEscrita(dita) ? dita.texto : (dita.ouvida ?? '') })));
}

/** Where the whole card stands. Over the clips beside this one, only if all is played that this one has played of it. */
function todaNaTimeline(clipe: Clipe, guardada: Cartela): Trecho {
  const { inicio, fim } = trechoNaTimeline(clipe, inteira(guardada));
  return {
    inicio: guardada.inicio > clipe.entrada - ENCOSTADO ? inicio : Math.max(inicio, clipe.inicio),
    fim: guardada.fim < fimNoArquivo(clipe) + ENCOSTADO ? fim : Math.min(fim, fimDoClipe(clipe)),
  };
}

/** It gave up some of its time, as a card does that is shown for less than it was. */
function parteDe({ inicio: de, fim: ate }: Trecho, parte: Cartela): Cartela {
  const { inicio, fim } = parte;
  return { ...parte, _cedeu: { inicio, fim, de, ate } };
}

/** The caption that a trim has left of the one that this was part of. Who captions a clip twice has two: one lacks it still. */
function restoDe(legendas: readonly Cartela[], toda: Trecho, parte: Cartela): Cartela | undefined {
  const restos = legendas.filter(
    (uma) => uma._ouvidaEm === parte._ouvidaEm && falasDe(uma).some((fala) => contem(toda, meioDe(fala))),
  );
  return maisPerto(restos, parte);
}

/** Gives the caption the time of this part, and its words if they `faltam`. */
function juntar(resto: Cartela, parte: Cartela, faltam: boolean): void {
  const [velhas, novas] = [comEscrita(resto), comEscrita(parte)];
  // What somebody typed has no time of its own, but shares that of the word beside it.
  const mesma = (a: DitaNoTempo, b: DitaNoTempo): boolean =>
    a.texto === b.texto && (a.posta === true || emComum(a, b) > 0);
  const ditas = [
    ...velhas.map((dita) => {
      const { inicio, fim } = novas.find((nova) => mesma(nova, dita)) ?? dita;
      return { ...dita, inicio, fim };
    }),
    ...novas.filter((nova) => faltam && !velhas.some((dita) => mesma(nova, dita))),
  ].sort(porInicio);
  if (parte.inicio < resto.inicio) resto._ouvidaAos = parte._ouvidaAos!;
  porTempos(resto, emVolta([resto, parte]), emVolta([inteira(resto), inteira(parte)]));
  if (parte.ritmo) resto.ritmo = parte.ritmo;
  else delete resto.ritmo;
  if (!ditas.length) return;
  if (ditas.length > velhas.length)
    resto.texto = juntarPalavras(ditas.flatMap(({ escrita }) => escrita)).trimEnd();
  const suas = ditas.map(({ inicio, fim, escrita, ...dita }) => {
    const [de, ate] = [inicio, fim].map((t) => arredondar(t - resto.inicio, 3));
    return comDuracao({ ...dita, de: de!, ate: ate! });
  });
  Object.assign(resto, comDitas(resto, suas));
}

function porAoLado(deTexto: readonly Trilha[], volta: Cartela): void {
  const doMesmo = legendasEm(deTexto).filter((uma) => veioDeSrt(uma) === veioDeSrt(volta));
  const vizinha = maisPerto(doMesmo, volta);
  const trilha = deTexto.find(({ textos }) => textos.some((uma) => uma === vizinha)) ?? deTexto[0]!;
  trilha.textos.push(vizinha ? comVisual(volta, visualDaCartela(vizinha)) : volta);
}

const temGuardadas = ({ _legendasGuardadas }: Clipe): boolean => Boolean(_legendasGuardadas?.length);

function ficarCom(clipe: Clipe, guardadas: Cartela[]): void {
  if (guardadas.length) clipe._legendasGuardadas = guardadas;
  else delete clipe._legendasGuardadas;
}

/** Only the piece beside them can play them again. Each piece was made with a copy of all, or has its share since another cut. */
function repartirGuardadas(clipe: Clipe, pedacos: readonly Clipe[]): void {
  const todas = [clipe, ...pedacos].flatMap((um) => um._legendasGuardadas ?? []);
  const guardadas = new Map(todas.map((guardada) => [JSON.stringify(guardada), guardada])).values();
  for (const um of pedacos) ficarCom(um, []);
  const longe = (pedaco: Clipe, { inicio, fim }: Trecho): number =>
    Math.max(pedaco.entrada - fim, inicio - fimNoArquivo(pedaco));
  for (const guardada of guardadas) {
    const [perto] = pedacos.toSorted((a, b) => longe(a, guardada) - longe(b, guardada));
    if (perto) ficarCom(perto, [...(perto._legendasGuardadas ?? []), guardada]);
  }
}

/** The card by another clock: that of its file, or of the timeline. */
function noRelogio(cartela: Cartela, onde: (trecho: Trecho) => Trecho): Cartela {
  const { inicio, fim } = onde(cartela);
  const ditas = ditasNoTempo(cartela).map(({ inicio: de, fim: ate, ...dita }) => {
    const la = onde({ inicio: de, fim: ate });
    return comDuracao({
      ...dita,
      de: arredondar(la.inicio - inicio, 3),
      ate: arredondar(la.fim - inicio, 3),
    });
  });
  const { _cedeu, fimOriginal, _aparada, ...resto } = cartela;
  return {
    ...resto,
    inicio: arredondar(inicio, 3),
    fim: arredondar(fim, 3),
    ...(ditas.length && comDitas(cartela, ditas)),
  };
}

function legendasEm(trilhas: readonly Trilha[]): Cartela[] {
  return trilhas.flatMap(({ textos }) => textos.filter(ehLegenda));
}

function maisPerto(legendas: readonly Cartela[], volta: Cartela): Cartela | undefined {
  return legendas.toSorted((a, b) => distancia(a, volta) - distancia(b, volta))[0];
}

/** Seconds. Captions of another file, or in another place, may be those of another voice or language. */
function distancia(legenda: Cartela, volta: Cartela): number {
  const outra = legenda._ouvidaEm !== volta._ouvidaEm || legenda.posicao !== volta.posicao;
  return (outra ? 1e6 : 0) - emComum(legenda, volta);
}
