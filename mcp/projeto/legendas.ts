// Which captions hold the words of which clip, and how they stay on these words. The editor's split copies a
// clip's `id` to both halves, and its pause cut leaves it on the first piece alone: among the pieces of one take,
// a caption belongs to the one over which it lies.

import { cartelasNosPedacos, criarDonoDeCartela } from '../../comum/cartelas.ts';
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
import { vinculadosA } from '../../comum/vinculos.ts';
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

/** The captions whose words these clips say, and those that lie over no clip any more but were theirs. */
export function legendasDe(projeto: Projeto, ...alvos: ClipeNaTrilha[]): Cartela[] {
  for (const { trilha, clipe } of alvos)
    for (const emenda of [clipe.inicio, fimDoClipe(clipe)]) partirLegendas(projeto, trilha, emenda);
  const quemDiz = criarQuemDiz(projeto);
  return trilhasDeTexto(projeto)
    .flatMap(({ textos }) => textos.filter(ehLegenda))
    .filter((legenda) => {
      const dizem = quemDiz(legenda);
      const antes = dizem.length ? undefined : quemDizia(projeto, legenda);
      return alvos.some(({ clipe }) => dizem.includes(clipe) || (antes && saoUmSo(antes, clipe)));
    });
}

/** For a caption over no clip: the one whose `id` it carries, else the last one before it that plays its file. */
export function quemDizia({ trilhas }: Projeto, legenda: Cartela): Clipe | undefined {
  const clipes = trilhas.flatMap((trilha) => trilha.clipes).sort(porInicio);
  if (legenda.clipe) return clipes.find(({ id }) => id === legenda.clipe);
  return clipes.findLast(({ caminho, inicio }) => caminho === legenda._ouvidaEm && inicio <= meioDe(legenda));
}

/**
 * Removes the captions of these clips, by default those that an agent made, and counts them. Call it while the clips
 * are still in their tracks.
 */
export function removerLegendasDe(
  projeto: Projeto,
  alvos: readonly ClipeNaTrilha[],
  quais: (cartela: Cartela) => boolean = ({ origem }) => origem === 'legenda',
): number {
  const saem = new Set(legendasDe(projeto, ...alvos).filter(quais));
  return removerCartelas(projeto, (cartela) => saem.has(cartela));
}

/** The id for this clip's captions. Of the pieces that share one the first keeps it, and any other gets its own. */
export function garantirId(projeto: Projeto, alvo: ClipeNaTrilha): string {
  const { clipe } = alvo;
  if (clipe.id && ehAPrimeira(projeto, clipe)) return clipe.id;
  const legendas = legendasDe(projeto, alvo);
  const id = renovarId(projeto, clipe);
  for (const legenda of legendas) if (legenda.clipe) legenda.clipe = id;
  return id;
}

/** A film and its separated sound get the same one, since they share their captions. */
export function renovarId(projeto: Projeto, clipe: Clipe): string {
  const id = novoIdClipe();
  for (const parte of [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]) parte.id = id;
  return id;
}

/** Brings captions along with a clip whose place, trim or speed has changed from what it was in `antes`. */
export function levarLegendas(clipe: Clipe, antes: Clipe, legendas: readonly Cartela[]): void {
  if (tempoParado(antes) || tempoParado(clipe) || antes.reverso !== clipe.reverso) return;
  const agora = (t: number): number =>
    tempoNaTimeline(clipe, tempoNoArquivoComReverso(antes, t - antes.inicio));
  for (const legenda of legendas) remarcar(legenda, agora);
}

/**
 * Removes those of a clip's captions that lost their words to a trim: `levadas`, where they now lie before the clip,
 * and any over which another clip plays. Behind the clip's end they wait for the trim to be undone. Counts them.
 */
export function removerLegendasMudas(
  projeto: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  legendas: readonly Cartela[],
  levadas: readonly Cartela[],
): number {
  const quemDiz = criarQuemDiz(projeto);
  const muda = (cartela: Cartela, parte: Cartela): boolean => {
    const meio = meioDe(parte);
    if (quemDiz(parte).some((um) => saoUmSo(um, clipe))) return false;
    if (meio < clipe.inicio && levadas.includes(cartela)) return true;
    return trilha.clipes.some((outro) => outro !== clipe && tocaEm(outro, meio));
  };
  let sairam = 0;
  for (const texto of trilhasDeTexto(projeto))
    texto.textos = texto.textos.flatMap((cartela) => {
      if (!legendas.includes(cartela)) return cartela;
      const partes = partirEm(cartela, clipe.inicio).flatMap((parte) => partirEm(parte, fimDoClipe(clipe)));
      const ficam = partes.filter((parte) => !muda(cartela, parte));
      if (ficam.length === partes.length) return cartela;
      sairam++;
      return ficam;
    });
  return sairam;
}

/** For a caption, whether a clip is of the take in which it was heard. */
function criarTomadaDe(projeto: Projeto): (cartela: Cartela) => (clipe: Clipe) => boolean {
  const clipes = projeto.trilhas.flatMap((trilha) => trilha.clipes);
  const arquivos = new Map<unknown, string>(
    clipes.flatMap(({ id, caminho }) => (id ? [[id, caminho] as const] : [])),
  );
  const donoDe = criarDonoDeCartela(projeto);
  // Older captions of the editor name neither clip nor file.
  const arquivoSob = (cartela: Cartela): string | undefined =>
    donoDe(cartela)?.clipes.findLast((clipe) => tocaEm(clipe, meioDe(cartela)))?.caminho;
  return (cartela) => {
    const { clipe: dono, _ouvidaEm, palavras } = cartela;
    const arquivo = arquivos.get(dono) ?? _ouvidaEm ?? (palavras?.length ? arquivoSob(cartela) : undefined);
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

/** As a film and its separated sound are. */
function saoUmSo(um: Clipe, outro: Clipe): boolean {
  return um === outro || (Boolean(um.grupo) && um.grupo === outro.grupo);
}
