// Takes whole clips out: in Simple mode, where nobody thinks of tracks, and for an agent. What a clip is to its film decides
// what leaves with it, and what moves up behind it.

import { acompanharFilme, ehLegenda } from '../cartelas.ts';
import {
  type ClipeNaTrilha,
  dividirClipeEm,
  levarVinculado,
  novosGrupos,
  podeDividir,
  repartirSom,
  vaosEntre,
  vinculadosA,
} from '../clipes.ts';
import { MENOR_MUSICA } from '../limites.ts';
import { quemSoa } from '../ouvidos.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { devolverAntesDeSair } from './na-pausa.ts';
import { tirarDoFilme } from './no-filme.ts';
import { papelNoFilme } from './papel.ts';
import { sonsInteiros } from './passos.ts';
import { puxarDesde } from './puxar.ts';
import { seguintesDe } from './seguintes.ts';

type Filme = Pick<Projeto, 'trilhas'>;

type Opcoes = {
  /** Without it, what stood behind the clips and over them stays. */
  fechar?: boolean;
  /** The next film then begins where the one before ends, whatever gap lay behind the removed one. */
  emendar?: boolean;
};

/** Seconds. What reaches no further over the next film was not meant for it, and would only flash up there. */
const PONTA = 0.5;
/** Seconds that rounding may put between two clips that touch. */
const QUASE = 0.002;

/**
 *     film      | A    | B    | C    |          | A    | C    |
 *     captions  [ UM  ][ DOIS][ TRÊS ]    ->    [ UM  ][ TRÊS ]
 *     pictures    | mar  | sol | lua |            | mar| lua |
 *     effects             !       !                      !
 *     song      |                    |          |                    |
 *
 * A picture over a film moves nothing, and neither does the separated sound of a film, which stays. Behind any other sound,
 * what followed without a gap moves up on its track. Counts the captions that went.
 */
export function removerClipes(
  projeto: Filme,
  alvos: readonly ClipeNaTrilha[],
  { fechar = true, emendar = false }: Opcoes = {},
): number {
  const [primeiro] = alvos;
  if (!primeiro) return 0;
  const saem = comOsSeus(projeto, alvos, fechar);
  const calaram = tirarLegendasDosMudos(projeto, alvos);
  const levarCartelas = acompanharFilme(projeto, { falada: primeiro.trilha });
  const semTextos = { trilhas: projeto.trilhas.filter(({ tipo }) => tipo !== 'texto') };
  const fecham = alvos
    .filter(
      (alvo) => fechar && (ehImagem(alvo) ? fazOFilme(projeto, alvo) : papelNoFilme(projeto, alvo) === 'som'),
    )
    .sort((a, b) => porInicio(b.clipe, a.clipe));
  retirar(
    semTextos,
    saem.filter(({ clipe }) => !fecham.some((um) => um.clipe === clipe)),
  );
  for (const alvo of fecham)
    if (ehImagem(alvo)) tirarFilme(semTextos, alvo, { seus: saem, emendar });
    else tirarSom(semTextos, alvo);
  return calaram + levarCartelas();
}

/** These clips, with their sounds and with what lies over films among them alone. Divides sounds that others share. */
export function comOsSeus(projeto: Filme, alvos: readonly ClipeNaTrilha[], fechar = true): ClipeNaTrilha[] {
  for (const trilha of new Set(alvos.map((alvo) => alvo.trilha))) repartirSom(projeto, trilha);
  const filmes = alvos.filter((alvo) => ehImagem(alvo) && fazOFilme(projeto, alvo));
  const seus = [...alvos, ...(fechar ? soSobre(projeto, filmes) : [])];
  const sons = seus.filter(ehImagem).flatMap((imagem) => sonsDe(projeto, imagem));
  if (fechar) sons.push(...filmes.flatMap((filme) => vozesSobre(projeto, filme)));
  return [...new Map([...seus, ...sons].map((lugar) => [lugar.clipe, lugar])).values()];
}

/** One that was put among the clips of a film, over them or under them, leaves no gap: they are seen again. */
function fazOFilme(projeto: Filme, { trilha, clipe }: ClipeNaTrilha): boolean {
  const lugar = trechoDoClipe(clipe);
  const outros = trilha.clipes.filter((um) => um !== clipe).map(trechoDoClipe);
  const vaos = vaosEntre(outros.sort(porInicio), lugar.inicio, lugar.fim);
  return vaos.length > 0 && papelNoFilme(projeto, { trilha, clipe }) === 'filme';
}

function ehImagem({ trilha }: ClipeNaTrilha): boolean {
  return trilha.tipo === 'video';
}

/** Its own sound leaves whole; a microphone that was recorded with it goes on under the next film. */
function sonsDe(projeto: Filme, { clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  return vinculadosA(projeto, [clipe])
    .filter(({ trilha }) => trilha.tipo === 'audio')
    .flatMap((som) =>
      som.clipe.caminho === clipe.caminho ? som : parteEm(projeto, som, trechoDoClipe(clipe)),
    );
}

/** What another film says over this one would be heard together with what the next one says. */
function vozesSobre(projeto: Filme, filme: ClipeNaTrilha): ClipeNaTrilha[] {
  const vao = vaoDe(projeto, filme);
  const { grupo } = filme.clipe;
  const fala = quemSoa(projeto.trilhas)(filme.clipe);
  // The end of what was said before is heard over the next film as it was over this one, if that speaks.
  const soAcaba = ({ inicio, fim }: Trecho): boolean =>
    fala && inicio < vao.inicio - QUASE && fim < vao.inicio + PONTA;
  return projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => !(grupo && clipe.grupo === grupo) && emComum(trechoDoClipe(clipe), vao) > QUASE)
    .filter((som) => !soAcaba(trechoDoClipe(som.clipe)) && papelNoFilme(projeto, som) === 'filme')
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
  const coberto = ({ inicio, fim }: Trecho): boolean => {
    const sob = vaos.reduce((soma, vao) => soma + Math.max(0, emComum(vao, { inicio, fim })), 0);
    return sob > Math.max((fim - inicio) / 2, fim - inicio - PONTA);
  };
  return trilhasSobre(projeto, filmes)
    .flatMap((trilha) =>
      sonsInteiros(trilha)
        .map((partes) => ({ partes, inicio: partes[0].inicio, fim: fimDoClipe(partes.at(-1)!) }))
        .filter((um) => coberto(um) && !(trilha.tipo === 'audio' && talvezMusica(projeto, um)))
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

/** Sounds, and the pictures above the lowest of these films. */
function trilhasSobre({ trilhas }: Filme, filmes: readonly ClipeNaTrilha[]): Trilha[] {
  const primeira = Math.min(...filmes.map(({ trilha }) => trilhas.indexOf(trilha)));
  return trilhas.filter(({ tipo, trancada }, i) => !trancada && (tipo === 'audio' || i > primeira));
}

/** What a film shows alone, without the transitions beside it. */
function vaoDe(projeto: Filme, filme: ClipeNaTrilha): Trecho {
  const { antes, depois } = vizinhosDe(filme.trilha, filme.clipe);
  const { inicio, fim } = soDele(projeto, filme);
  return {
    inicio: Math.max(inicio, ...antes.map(fimDoClipe)),
    fim: Math.min(fim, ...depois.map((um) => um.inicio)),
  };
}

/**
 * The film may go on from one track to another before the one there is over:
 *
 *     | a      |
 *          | b      |        b alone:  ...|    |
 */
function soDele(projeto: Filme, { trilha, clipe }: ClipeNaTrilha): Trecho {
  const lugar = trechoDoClipe(clipe);
  const juntos = projeto.trilhas
    .filter((uma) => uma !== trilha && uma.tipo === 'video')
    .flatMap((uma) => uma.clipes.map((um) => ({ trilha: uma, clipe: um, ...trechoDoClipe(um) })))
    .filter((um) => emComum(um, lugar) > QUASE && papelNoFilme(projeto, um) === 'filme')
    .sort(porInicio);
  let { inicio, fim } = lugar;
  for (const um of juntos) if (um.inicio < inicio + QUASE) inicio = Math.min(fim, Math.max(inicio, um.fim));
  for (const um of juntos.reverse())
    if (um.fim > fim - QUASE) fim = Math.max(inicio, Math.min(fim, um.inicio));
  return { inicio, fim };
}

function vizinhosDe({ clipes }: Trilha, clipe: Clipe): Record<'antes' | 'depois', Clipe[]> {
  const antes = clipes.filter((um) => um.inicio < clipe.inicio && fimDoClipe(um) < fimDoClipe(clipe));
  const depois = clipes.filter((um) => um.inicio > clipe.inicio && fimDoClipe(um) > fimDoClipe(clipe));
  return { antes, depois };
}

/** A film whose separated sound goes says nothing any more, unless it is still heard itself or by another microphone. */
function tirarLegendasDosMudos(projeto: Filme, alvos: readonly ClipeNaTrilha[]): number {
  const sons = alvos.filter((alvo) => !ehImagem(alvo)).map(({ clipe }) => clipe);
  const aindaSoa = (filme: Clipe): boolean => {
    const fica = (um: Clipe): boolean =>
      !sons.includes(um) && emComum(trechoDoClipe(um), trechoDoClipe(filme)) > QUASE;
    return quemSoa(projeto.trilhas.map((uma) => ({ ...uma, clipes: uma.clipes.filter(fica) })))(filme);
  };
  const mudos = vinculadosA(projeto, sons).filter((junto) => ehImagem(junto) && !aindaSoa(junto.clipe));
  return acompanharFilme(projeto, { quais: ehLegenda })(new Map(mudos.map(({ clipe }) => [clipe, []])));
}

function retirar({ trilhas }: Filme, lugares: readonly ClipeNaTrilha[]): void {
  const saem = new Set(lugares.map(({ clipe }) => clipe));
  for (const trilha of trilhas) trilha.clipes = trilha.clipes.filter((clipe) => !saem.has(clipe));
}

function tirarFilme(
  projeto: Filme,
  filme: ClipeNaTrilha,
  { seus, emendar }: { seus: readonly ClipeNaTrilha[]; emendar: boolean },
): void {
  const { trilha, clipe } = filme;
  devolverAntesDeSair(projeto, filme);
  descobrir(projeto, filme);
  const { antes, depois } = vizinhosDe(trilha, clipe);
  const sonsAntes = vinculadosA(projeto, antes).filter((um) => !ehImagem(um));
  const acabam = [...antes, ...sonsAntes.map((um) => um.clipe)].map(fimDoClipe);
  const noutras = filmesAntes(projeto, filme).map((um) => Math.min(clipe.inicio, fimDoClipe(um)));
  const acaba = acabam.length + noutras.length ? Math.max(...acabam, ...noutras) : clipe.inicio;
  // The next film may have waited for the end of its sound.
  const sons = seus.flatMap((um) => (clipe.grupo && um.clipe.grupo === clipe.grupo ? um.clipe : []));
  const seguinte = Math.min(...depois.map((um) => um.inicio));
  const seu = soDele(projeto, filme);
  const fim = Math.max(seu.fim, Math.min(seguinte, Math.max(0, ...sons.map(fimDoClipe))));
  // The gap before it goes, too. Under a transition, a next one that touches it takes its place.
  const comeca = seguinte < fim + QUASE ? Math.min(acaba, clipe.inicio) : acaba;
  const inicio = seu.inicio > clipe.inicio ? Math.max(comeca, seu.inicio) : comeca;
  if (fim < inicio + QUASE) {
    retirar(projeto, [filme]);
    return;
  }
  const vaga = { ...clipe, inicio, congelar: fim - inicio };
  trilha.clipes = trilha.clipes.with(trilha.clipes.indexOf(clipe), vaga);
  tirarDoFilme(projeto, { trilha, clipe: vaga, emendar });
}

/** The film may go on from one track to another. */
function filmesAntes(projeto: Filme, { trilha, clipe }: ClipeNaTrilha): Clipe[] {
  return projeto.trilhas
    .filter((uma) => uma !== trilha && uma.tipo === 'video')
    .flatMap((uma) => uma.clipes.map((um) => ({ trilha: uma, clipe: um })))
    .filter((um) => um.clipe.inicio < clipe.inicio && papelNoFilme(projeto, um) === 'filme')
    .map((um) => um.clipe);
}

/** Pictures that reach over a film lose the seconds for which they do so, and a piece of one that has no others goes. */
function descobrir(projeto: Filme, filme: ClipeNaTrilha): void {
  const vao = vaoDe(projeto, filme);
  const imagens = trilhasSobre(projeto, [filme])
    .filter(({ tipo }) => tipo === 'video')
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => emComum(trechoDoClipe(clipe), vao) > QUASE)
    .filter((lugar) => papelNoFilme(projeto, lugar) === 'imagem');
  for (const imagem of imagens) {
    const { clipe } = imagem;
    const antes = { ...clipe };
    const { inicio, fim } = trechoDoClipe(clipe);
    if (inicio >= vao.inicio - QUASE && fim <= vao.fim + QUASE) {
      retirar(projeto, [imagem, ...vinculadosA(projeto, [clipe])]);
      continue;
    }
    if (inicio >= vao.inicio) Object.assign(clipe, dividirClipeEm({ ...clipe }, vao.fim, String));
    else acabarEm(clipe, fim - emComum({ inicio, fim }, vao));
    for (const ligado of vinculadosA(projeto, [clipe]))
      if (!levarVinculado(ligado.clipe, clipe, antes)) retirar(projeto, [ligado]);
  }
}

function acabarEm(clipe: Clipe, t: number): void {
  const { transicao, fadeSaida, fadeAudioSaida } = clipe;
  dividirClipeEm(clipe, t);
  Object.assign(clipe, { transicao, fadeSaida, fadeAudioSaida });
}

function tirarSom(projeto: Filme, lugar: ClipeNaTrilha): void {
  const { trilha, clipe } = lugar;
  const [seguinte] = seguintesDe(projeto, lugar);
  retirar(projeto, [lugar]);
  if (seguinte && papelNoFilme(projeto, { trilha, clipe: seguinte }) === 'som')
    puxarDesde(projeto, { trilha, clipe: seguinte }, seguinte.inicio - clipe.inicio);
}
