// Which captions hold the words of which clip, and how they stay on these words. The editor's split copies a
// clip's `id` to both halves, and its pause cut leaves it on the first piece alone: among the pieces of one take,
// a caption belongs to the one over which it lies.

import { cartelasNosPedacos } from '../../comum/cartelas.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import {
  type Cartela,
  CLIPE_PADRAO,
  type Clipe,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trilha,
  tempoNoArquivoComReverso,
  tempoParado,
} from '../../comum/projeto.ts';
import { tempoNaTimeline } from '../../comum/trechos.ts';
import { type ClipeNaTrilha, novoIdClipe } from './achar.ts';
import { ehLegenda, removerCartelas, trilhasDeTexto } from './cartelas.ts';

/** Seconds. Clips that are less apart touch, and a caption that reaches no further into one says nothing there. */
const MARGEM = 0.02;

/**
 * Tells, for the project as it stands now, which clips say a caption's words: a film, its separated sound or both.
 * None says a card that was typed, or a caption whose clip was moved away from under it.
 */
export function criarQuemDiz(projeto: Projeto): (cartela: Cartela) => Clipe[] {
  const tomadaDe = criarTomadaDe(projeto);
  return (cartela) => {
    if (!ehLegenda(cartela)) return [];
    const daTomada = tomadaDe(cartela);
    const noMeio = (clipe: Clipe): boolean => tocaEm(clipe, meioDe(cartela));
    return projeto.trilhas.flatMap(({ clipes }) =>
      // Under a transition, the clip that has begun last.
      clipes
        .filter((clipe) => daTomada(clipe) && noMeio(clipe))
        .sort(porInicio)
        .slice(-1),
    );
  };
}

/** Divides the captions that a split in the editor left across two pieces: each piece keeps its own words. */
export function partirLegendas(projeto: Projeto, { clipes }: Trilha, emenda: number): void {
  const antes = clipes.find((clipe) => Math.abs(fimDoClipe(clipe) - emenda) < MARGEM);
  const depois = clipes.find((clipe) => Math.abs(clipe.inicio - emenda) < MARGEM);
  if (!antes || !depois) return;
  const tomadaDe = criarTomadaDe(projeto);
  for (const trilha of trilhasDeTexto(projeto))
    trilha.textos = trilha.textos.flatMap((cartela) =>
      ehLegenda(cartela) && [antes, depois].every(tomadaDe(cartela)) ? partirEm(cartela, emenda) : cartela,
    );
}

/** Those whose words this clip says, and those that lie over no clip any more but carry its `id`. */
export function legendasDoClipe(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): Cartela[] {
  for (const emenda of [clipe.inicio, fimDoClipe(clipe)]) partirLegendas(projeto, trilha, emenda);
  const quemDiz = criarQuemDiz(projeto);
  const guardaAsSoltas = clipe.id && ehAPrimeira(projeto, clipe);
  return trilhasDeTexto(projeto)
    .flatMap(({ textos }) => textos)
    .filter((cartela) => {
      const dizem = quemDiz(cartela);
      const solta = dizem.length === 0 && ehLegenda(cartela) && cartela.clipe === clipe.id;
      return dizem.includes(clipe) || (guardaAsSoltas && solta);
    });
}

/**
 * Removes the captions of a clip, by default those that an agent made, and counts them. Call it while the clip is
 * still in its track.
 */
export function removerCartelasDoClipe(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  quais: (cartela: Cartela) => boolean = ({ origem }) => origem === 'legenda',
): number {
  const saem = new Set(legendasDoClipe(projeto, alvo).filter(quais));
  return removerCartelas(projeto, (cartela) => saem.has(cartela));
}

/** The id for this clip's captions. Of the pieces that share one the first keeps it, and any other gets its own. */
export function garantirId(projeto: Projeto, alvo: ClipeNaTrilha): string {
  const { clipe } = alvo;
  if (clipe.id && ehAPrimeira(projeto, clipe)) return clipe.id;
  const legendas = legendasDoClipe(projeto, alvo);
  const peca = xarasDe(projeto, clipe).filter((xara) => xara.id && saoUmSo(xara, clipe));
  const id = novoIdClipe();
  for (const parte of [clipe, ...peca]) parte.id = id;
  for (const legenda of legendas) if (legenda.clipe) legenda.clipe = id;
  return id;
}

/** Brings captions along with a clip whose place, trim or speed has changed from what it was in `antes`. */
export function levarLegendas(clipe: Clipe, antes: Clipe, legendas: readonly Cartela[]): void {
  if (tempoParado(antes) || tempoParado(clipe) || antes.reverso !== clipe.reverso) return;
  const agora = (t: number): number =>
    tempoNaTimeline(clipe, tempoNoArquivoComReverso(antes, t - antes.inicio));
  for (const legenda of legendas) if (tocaEm(antes, meioDe(legenda))) remarcar(legenda, agora);
}

/** Removes those of a clip's captions whose words were trimmed off and over which another clip now plays. Counts them. */
export function removerLegendasCobertas(
  projeto: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  legendas: readonly Cartela[],
): number {
  const outros = trilha.clipes.filter((outro) => outro !== clipe);
  const coberta = (parte: Cartela): boolean => {
    const meio = meioDe(parte);
    return !tocaEm(clipe, meio) && (meio < 0 || outros.some((outro) => tocaEm(outro, meio)));
  };
  let sairam = 0;
  for (const texto of trilhasDeTexto(projeto))
    texto.textos = texto.textos.flatMap((cartela) => {
      if (!legendas.includes(cartela)) return cartela;
      const partes = partirEm(cartela, clipe.inicio).flatMap((parte) => partirEm(parte, fimDoClipe(clipe)));
      const ficam = partes.filter((parte) => !coberta(parte));
      if (ficam.length === partes.length) return cartela;
      sairam++;
      return ficam;
    });
  return sairam;
}

/** For a caption, whether a clip is of the take in which it was heard. */
function criarTomadaDe({ trilhas }: Projeto): (cartela: Cartela) => (clipe: Clipe) => boolean {
  const arquivos = new Map<unknown, string>(
    trilhas.flatMap(({ clipes }) =>
      clipes.flatMap(({ id, caminho }) => (id ? [[id, caminho] as const] : [])),
    ),
  );
  return ({ clipe: dono, _ouvidaEm }) => {
    const arquivo = arquivos.get(dono) ?? _ouvidaEm;
    return ({ id, caminho }) => caminho === arquivo && (!id || !dono || id === dono);
  };
}

/** Cards of timed words only: nothing tells at which word of the others the moment falls. */
function partirEm(cartela: Cartela, momento: number): Cartela[] {
  const { inicio, fim, palavras } = cartela;
  if (!palavras?.length || inicio > momento - MARGEM || fim < momento + MARGEM) return [cartela];
  const [antes, depois] = cartelasNosPedacos([cartela], [janela(inicio, momento), janela(momento, fim)]);
  if (!antes || !depois) return [cartela];
  delete antes.fimOriginal;
  return [antes, depois];
}

/** A clip that plays the timeline itself. */
function janela(inicio: number, saida: number): Clipe {
  return { ...CLIPE_PADRAO, inicio, entrada: inicio, saida };
}

function remarcar(cartela: Cartela, agora: (t: number) => number): void {
  const inicio = arredondar(agora(cartela.inicio), 3);
  const naCartela = (t: number): number => arredondar(agora(cartela.inicio + t) - inicio, 3);
  const palavras =
    cartela.palavras?.map((palavra) => ({
      ...palavra,
      de: naCartela(palavra.de),
      ate: naCartela(palavra.ate),
    })) ?? null;
  const fim = Math.max(cartela.fim, numero(cartela.fimOriginal));
  Object.assign(cartela, { inicio, fim: arredondar(agora(fim), 3), palavras });
  delete cartela.fimOriginal;
}

function tocaEm(clipe: Clipe, t: number): boolean {
  return clipe.inicio <= t && t < fimDoClipe(clipe);
}

function meioDe({ inicio, fim }: Cartela): number {
  return (inicio + fim) / 2;
}

/** The clips with this one's `id`, the earliest first. */
function xarasDe({ trilhas }: Projeto, { id }: Clipe): Clipe[] {
  return trilhas
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => clipe.id === id)
    .sort(porInicio);
}

function ehAPrimeira(projeto: Projeto, clipe: Clipe): boolean {
  const [primeira = clipe] = xarasDe(projeto, clipe);
  return saoUmSo(primeira, clipe);
}

/** A film and its separated sound share their captions. */
function saoUmSo(um: Clipe, outro: Clipe): boolean {
  return um === outro || (Boolean(um.grupo) && um.grupo === outro.grupo);
}
