// Captions that a trim hides. Their clip keeps them, and a trim that plays them again puts them back.

import { trechoNaTimeline, trechoNoArquivo } from '../clipes.ts';
import { arredondar, limitar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { TEXTO_PADRAO } from '../projeto/padroes.ts';
import { emComum, fimDoClipe, fimNoArquivo, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { comDitas, comDuracao, comPostas, ditasDe, ditasNoTempo, emOutroInicio, falasDe } from './ditas.ts';
import { comSegundo, ehLegenda } from './dono.ts';
import type { Partes } from './filme.ts';
import { comAnimacao } from './modelos.ts';
import { textoSoCom } from './texto.ts';

/** A clip that was trimmed, and as it was before. */
export type Aparado = { clipe: Clipe; antes: Clipe };

/** Of a card, the words that follow one another and of which the same is known. */
type Parte<D> = { de: D; cartela: Cartela };

/** The fields that say how a card looks. */
const JEITO = ['porPalavra', ...Object.keys(TEXTO_PADRAO)].filter(
  (campo) => !['texto', 'inicio', 'fim', 'palavras'].includes(campo),
);

/**
 * `em` names for each word of the card the clips that say it no more; or for the card, if its words have no times. A film and
 * its separated sound both keep it, since either may be pulled back alone.
 */
export function guardar(cartela: Cartela, em: readonly (readonly Aparado[])[]): void {
  const comElas = comPostas(ditasDe(cartela), em);
  for (const aparado of new Set(em.flat()))
    for (const { de: sua, cartela: parte } of emPartes(
      cartela,
      comElas.map((aparados) => aparados.includes(aparado)),
    )) {
      if (!sua) continue;
      const { clipe, antes } = aparado;
      const guardada = noRelogio(parte, (trecho) => trechoNoArquivo(antes, trecho));
      clipe._legendasGuardadas = [...(clipe._legendasGuardadas ?? []), guardada];
    }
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
        devolverAo(projeto, clipe);
  };
}

function devolverAo(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe): void {
  const deTexto = projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const [primeira] = deTexto;
  if (!primeira) return;
  const ditas = porSegundo(deTexto.flatMap(({ textos }) => textos.filter(ehLegenda).flatMap(falasDe)));
  const escrita = (t: number): boolean => ditas(t).some(({ inicio, fim }) => inicio <= t && t < fim);
  const destinoDe = (fala: Trecho): 'fica' | 'sai' | 'volta' => {
    const t = meioDe(fala);
    if (t < clipe.entrada || t >= fimNoArquivo(clipe)) return 'fica';
    return escrita(meioDe(trechoNaTimeline(clipe, fala))) ? 'sai' : 'volta';
  };
  const partes = (clipe._legendasGuardadas ?? []).flatMap((guardada) =>
    emPartes(guardada, comPostas(ditasDe(guardada), falasDe(guardada).map(destinoDe))),
  );
  const com = (destino: string): Cartela[] =>
    partes.flatMap(({ de, cartela }) => (de === destino ? cartela : []));
  ficarCom(clipe, com('fica'));
  for (const guardada of com('volta')) {
    const noFilme = noRelogio(guardada, (trecho) => noClipe(clipe, trecho));
    const volta = { ...noFilme, _ouvidaAos: guardada.inicio };
    const legendas = deTexto.flatMap((trilha) =>
      trilha.textos
        .filter(ehLegenda)
        .map((cartela) => ({ trilha, cartela, longe: distancia(cartela, volta) })),
    );
    const [ao] = legendas.sort((a, b) => a.longe - b.longe);
    if (ao) abrirLugar(projeto, ao, volta);
    (ao?.trilha ?? primeira).textos.push(ao ? comoVizinha(volta, ao.cartela) : volta);
  }
}

/** A caption that stands over several clips may have lost a word from its middle. */
function abrirLugar(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, cartela }: { trilha: Trilha; cartela: Cartela },
  { inicio }: Trecho,
): void {
  const antes = ditasNoTempo(cartela).map((dita) => dita.inicio < inicio);
  const partes = emPartes(cartela, antes).map((parte) => comSegundo(projeto, parte.cartela, cartela));
  if (partes.length > 1) trilha.textos.splice(trilha.textos.indexOf(cartela), 1, ...partes);
}

/** Of a clip that is captioned anew. */
export function esquecerGuardadas({ trilhas }: Pick<Projeto, 'trilhas'>, novas: readonly Cartela[]): void {
  const em = porSegundo(novas);
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes.filter(temGuardadas))) {
    const lugar = trechoDoClipe(clipe);
    const sua = (nova: Cartela): boolean => nova._ouvidaEm === clipe.caminho && emComum(nova, lugar) > 0;
    if (em(lugar.inicio, lugar.fim).some(sua)) ficarCom(clipe, []);
  }
}

const temGuardadas = ({ _legendasGuardadas }: Clipe): boolean => Boolean(_legendasGuardadas?.length);

function ficarCom(clipe: Clipe, guardadas: Cartela[]): void {
  if (guardadas.length) clipe._legendasGuardadas = guardadas;
  else delete clipe._legendasGuardadas;
}

/** Only the piece beside them can play them again. */
function repartirGuardadas(clipe: Clipe, pedacos: readonly Clipe[]): void {
  const guardadas = clipe._legendasGuardadas ?? [];
  for (const um of [clipe, ...pedacos]) ficarCom(um, []);
  const longe = (pedaco: Clipe, { inicio, fim }: Trecho): number =>
    Math.max(pedaco.entrada - fim, inicio - fimNoArquivo(pedaco));
  for (const guardada of guardadas) {
    const [perto] = pedacos.toSorted((a, b) => longe(a, guardada) - longe(b, guardada));
    if (perto) ficarCom(perto, [...(perto._legendasGuardadas ?? []), guardada]);
  }
}

/** Shares the card's words out by what `de` says of each. Those that follow one another stay on one card. */
function emPartes<D>(cartela: Cartela, de: readonly D[]): Parte<D>[] {
  const ditas = ditasDe(cartela);
  const comecos = de.flatMap((um, i) => (i === 0 || um !== de[i - 1] ? i : []));
  if (comecos.length < 2) return [{ de: de[0]!, cartela }];
  return comecos.map((i, n) => {
    const ate = comecos[n + 1] ?? ditas.length;
    const desde = n ? ditas[i]!.de : 0;
    const texto = textoSoCom(
      cartela.texto,
      ditas,
      ditas.map((_, j) => i <= j && j < ate),
    );
    const tempos = {
      inicio: cartela.inicio + desde,
      fim: ditas[ate] ? cartela.inicio + ditas[ate].de : cartela.fim,
    };
    const suas = emOutroInicio(ditas.slice(i, ate), desde);
    const parte = { ...cartela, texto, ...tempos, ...comDitas(cartela, suas) };
    if (n) delete parte._ouvidaAos;
    return { de: de[i]!, cartela: parte };
  });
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
    ...{ ...resto, inicio: arredondar(inicio, 3), fim: arredondar(fim, 3) },
    ...(ditas.length && comDitas(cartela, ditas)),
  };
}

function noClipe(clipe: Clipe, trecho: Trecho): Trecho {
  const { inicio, fim } = trechoNaTimeline(clipe, trecho);
  const dentro = (t: number): number => limitar(t, clipe.inicio, fimDoClipe(clipe));
  return { inicio: dentro(inicio), fim: dentro(fim) };
}

/** Seconds. Captions of another file, or in another place, may be those of another voice or language. */
function distancia(legenda: Cartela, volta: Cartela): number {
  const outra = legenda._ouvidaEm !== volta._ouvidaEm || legenda.posicao !== volta.posicao;
  return (outra ? 1e6 : 0) - emComum(legenda, volta);
}

function comoVizinha(volta: Cartela, vizinha: Cartela): Cartela {
  const jeito = Object.fromEntries(JEITO.map((campo) => [campo, vizinha[campo]]));
  return comAnimacao({ ...volta, ...jeito }, vizinha.animacao);
}
