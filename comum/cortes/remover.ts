// Takes whole clips out: in Simple mode, where nobody thinks of tracks, and for an agent. What a clip is to its film decides
// what moves up behind it. What leaves with it is told in com-os-seus.ts.

import { acompanharFilme, ehLegenda } from '../cartelas.ts';
import { type ClipeNaTrilha, dividirClipeEm, levarVinculado, vinculadosA } from '../clipes.ts';
import { quemSoa } from '../ouvidos.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDaImagem, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { comOsSeus } from './com-os-seus.ts';
import { durarComoAntes } from './durar-mais.ts';
import { QUASE } from './folgas.ts';
import { devolverAntesDeSair } from './na-pausa.ts';
import { tirarDoFilme } from './no-filme.ts';
import { papelNoFilme } from './papel.ts';
import { ehImagem, fazOFilme, filmesNoutras, soDele, vaoDe, vizinhosDe } from './so-dele.ts';
import { substitutoDe, trocarPor } from './substituir.ts';
import { tirarSom } from './tirar-som.ts';
import { mantendoPontas, tirarTitulos } from './titulos.ts';
import { mostrarQuemFala } from './vozes-sobre.ts';

type Filme = Pick<Projeto, 'trilhas'>;

type Opcoes = {
  /** Without it, what stood behind the clips and over them stays. */
  fechar?: boolean;
  /** The next film then begins where the one before ends, whatever gap lay behind the removed one. */
  emendar?: boolean;
};

/**
 *     film      | A    | B    | C    |          | A    | C    |
 *     captions  [ UM  ][ DOIS][ TRÊS ]    ->    [ UM  ][ TRÊS ]
 *     pictures    | mar  | sol | lua |            | mar| lua |
 *     effects             !       !                      !
 *     song      |                    |          |                    |
 *
 * A picture over a film moves nothing, and neither does the separated sound of a film, which stays. Behind any other sound,
 * what followed without a gap moves up on its track, unless it was laid to a shot. Counts the captions that went.
 */
export function removerClipes(
  projeto: Filme,
  alvos: readonly ClipeNaTrilha[],
  { fechar = true, emendar = false }: Opcoes = {},
): number {
  const [primeiro] = alvos;
  if (!primeiro) return 0;
  const trocado = alvos.find((alvo) => fechar && substitutoDe(alvo, alvos));
  if (trocado) {
    const novo = substitutoDe(trocado, alvos)!;
    let sairam = 0;
    trocarPor(projeto, trocado, novo, () => {
      sairam = removerClipes(projeto, [trocado], { fechar: false });
    });
    const outros = alvos.filter((alvo) => alvo !== trocado);
    return sairam + removerClipes(projeto, outros, { fechar, emendar });
  }
  const acabava = fimDaImagem(projeto);
  const saem = comOsSeus(projeto, alvos, fechar);
  tirarTitulos(saem.titulos);
  const calaram = tirarLegendasDosMudos(projeto, alvos);
  if (fechar) acabarSemPassar(alvos);
  const levarCartelas = acompanharFilme(projeto, { falada: primeiro.trilha });
  // The cards follow at the end. Until then they only tell which sounds are voices.
  const trilhas = projeto.trilhas.map((uma) => (uma.tipo === 'texto' ? { ...uma, trancada: true } : uma));
  const semMoverTextos = { trilhas };
  const fecham = alvos
    .filter(
      (alvo) => fechar && (ehImagem(alvo) ? fazOFilme(projeto, alvo) : papelNoFilme(projeto, alvo) === 'som'),
    )
    // Sounds leave first, or the other voices would wait for one that is about to go.
    .sort((a, b) => Number(ehImagem(a)) - Number(ehImagem(b)) || porInicio(b.clipe, a.clipe));
  retirar(
    semMoverTextos,
    saem.clipes.filter(({ clipe }) => !fecham.some((um) => um.clipe === clipe)),
  );
  for (const alvo of fecham)
    if (ehImagem(alvo)) tirarFilme(semMoverTextos, alvo, emendar);
    else tirarSom(semMoverTextos, alvo);
  let sairam = calaram;
  const levar = (): void => {
    sairam += levarCartelas();
  };
  if (fechar) mantendoPontas(projeto, levar, { acabava });
  else levar();
  return sairam;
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

/** The last clip that stays passes into nothing any more, and needn't last longer for that. */
function acabarSemPassar(alvos: readonly ClipeNaTrilha[]): void {
  const saem = new Set(alvos.map(({ clipe }) => clipe));
  for (const trilha of new Set(alvos.filter(ehImagem).map((alvo) => alvo.trilha))) {
    const emOrdem = trilha.clipes.toSorted(porInicio);
    const i = emOrdem.findLastIndex((um) => !saem.has(um));
    if (emOrdem[i] && emOrdem[i + 1]) durarComoAntes(emOrdem[i], emOrdem[i + 1]);
  }
}

function retirar({ trilhas }: Filme, lugares: readonly ClipeNaTrilha[]): void {
  const saem = new Set(lugares.map(({ clipe }) => clipe));
  for (const trilha of trilhas) trilha.clipes = trilha.clipes.filter((clipe) => !saem.has(clipe));
}

function tirarFilme(projeto: Filme, lugar: ClipeNaTrilha, emendar: boolean): void {
  devolverAntesDeSair(projeto, lugar);
  const filme = mostrarQuemFala(projeto, lugar);
  const { trilha, clipe } = filme;
  descobrir(projeto, filme);
  const { antes, depois } = vizinhosDe(trilha, clipe);
  const sonsAntes = vinculadosA(projeto, antes).filter((um) => !ehImagem(um));
  const acabam = [...antes, ...sonsAntes.map((um) => um.clipe)].map(fimDoClipe);
  const antesNoutras = filmesNoutras(projeto, trilha, (um) => um.inicio < clipe.inicio);
  const noutras = antesNoutras.map((um) => Math.min(clipe.inicio, fimDoClipe(um)));
  const acaba = acabam.length + noutras.length ? Math.max(...acabam, ...noutras) : clipe.inicio;
  const seguinte = Math.min(...depois.map((um) => um.inicio));
  const seu = soDele(projeto, filme);
  // The gap before it goes, too. Under a transition, a next one that touches it takes its place.
  const comeca = seguinte < seu.fim + QUASE ? Math.min(acaba, clipe.inicio) : acaba;
  const inicio = seu.inicio > clipe.inicio ? Math.max(comeca, seu.inicio) : comeca;
  if (seu.fim < inicio + QUASE) {
    retirar(projeto, [filme]);
    return;
  }
  const vaga = { ...clipe, inicio, congelar: seu.fim - inicio };
  trilha.clipes = trilha.clipes.with(trilha.clipes.indexOf(clipe), vaga);
  tirarDoFilme(projeto, { trilha, clipe: vaga, emendar });
}

/** Pictures that reach over a film lose the seconds for which they do so, and a piece of one that has no others goes. */
function descobrir(projeto: Filme, filme: ClipeNaTrilha): void {
  const vao = vaoDe(projeto, filme);
  const imagens = projeto.trilhas
    .slice(projeto.trilhas.indexOf(filme.trilha) + 1)
    .filter(({ tipo, trancada }) => tipo === 'video' && !trancada)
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
