// What a call of `legendar` asks for: captions of which clips, and whether those that they have only get another look.

import { legendasDaFala } from '../../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../../comum/clipes.ts';
import { especiePorDuracao, sonsLongosDe } from '../../../comum/cortes.ts';
import { clipesOuvidos } from '../../../comum/falas.ts';
import { quemSoa, vozDe } from '../../../comum/ouvidos.ts';
import {
  type Cartela,
  type Clipe,
  duracaoNaTimeline,
  type Projeto,
  type Trilha,
} from '../../../comum/projeto.ts';
import { type OQueE, podeSerVoz, vozOuCancao } from '../../../comum/voz-ou-cancao.ts';
import { acharTrilha, reencontrarArquivos, reencontrarPedacos, verClipe } from '../../projeto.ts';
import { legendasDoFilme, legendasDosClipes, quemTemLegenda } from './existentes.ts';
import { cabemNo, visualDe } from './vestir.ts';

export type Argumentos = Parameters<typeof visualDe>[0] & {
  trilha?: string | number | undefined;
  clipe?: string | number | undefined;
  idioma: string;
  modelo?: string | undefined;
  palavras?: number | undefined;
  refazer: boolean;
};

export type Pedido = {
  /** The files of the clips. */
  caminhos: string[];
  visual: ReturnType<typeof visualDe>;
  /**
   * The clips, as the project stands when it is asked: slow work lies between. Where some have captions, a look alone is for
   * these: somebody may have deleted those of the others.
   */
  alvosEm: (projeto: Projeto) => ClipeNaTrilha[];
  /** The same for captions that keep their words and get the look. */
  queFicam: (projeto: Projeto) => readonly Cartela[];
  /** Whether it names neither track nor clip, and means all that is said. */
  doFilme: boolean;
};

export function lerPedido(
  antes: Projeto,
  args: Argumentos,
  oQueE: OQueE = (clipe) => vozOuCancao(clipe),
): Pedido {
  const trilha = trilhaDaFala(antes, args, oQueE);
  const ouvidos = trilha.clipes.filter(quemSoa(antes.trilhas));
  // A shot that was dropped on a talk lies within it, too.
  const vozes = trilha.tipo === 'audio' ? quePodemFalar(ouvidos, oQueE) : [];
  const todos = vozes.length ? vozes : ouvidos;
  const pedidos = args.clipe === undefined && todos.length ? todos : [verClipe(trilha, args.clipe ?? 0)];
  const caminhos = [...new Set(pedidos.map(({ caminho }) => caminho))];
  const visual = visualDe(args);
  const soVisual = pedeSoVisual(args);
  const alvosEm: Pedido['alvosEm'] = (projeto) => {
    const todos =
      args.clipe === undefined
        ? reencontrarArquivos(projeto, { trilha, clipe: pedidos[0]! }, caminhos)
        : reencontrarPedacos(projeto, antes, { trilha, clipe: pedidos[0]! });
    const legendado = quemTemLegenda(projeto);
    const legendados = todos.filter(({ clipe }) => legendado(clipe));
    return soVisual && legendados.length ? legendados : todos;
  };
  const doFilme = args.trilha === undefined && args.clipe === undefined;
  const queFicam: Pedido['queFicam'] = (projeto) => {
    if (!soVisual) return [];
    const legendas = doFilme ? legendasDoFilme(projeto) : legendasDosClipes(projeto, alvosEm(projeto));
    return cabemNo(visual, legendas) ? legendas : [];
  };
  return { caminhos, visual, alvosEm, queFicam, doFilme };
}

/**
 * A narration or a podcast lies on an audio track, under a video track that is empty. Under one that nobody hears, it is
 * meant only by who names no clip: first the microphone that a muted camera is linked to.
 */
function trilhaDaFala(projeto: Projeto, { trilha: ref, clipe }: Argumentos, oQueE: OQueE): Trilha {
  const primeira = (tipo: string) => projeto.trilhas.find((trilha) => trilha.tipo === tipo);
  const filme = primeira('video');
  if (ref !== undefined) return acharTrilha(projeto, ref);
  const ouvidos = clipesOuvidos(projeto);
  const deSom = [...new Set(ouvidos.flatMap(({ trilha }) => (trilha.tipo === 'audio' ? trilha : [])))];
  if (!filme?.clipes.length)
    return (
      (clipe === undefined && comVoz(projeto, deSom, oQueE)) || (primeira('audio') ?? acharTrilha(projeto))
    );
  if (clipe !== undefined) return filme;
  const daVoz = vozDe(filme);
  const arquivos = new Set(filme.clipes.map(({ caminho }) => caminho));
  const seus = ouvidos.filter((um) => daVoz(um.clipe, um.trilha));
  const legendas = legendasDaFala(projeto);
  // The person may have corrected those that the camera has.
  if (legendas.length && legendas.every(({ _ouvidaEm = '' }) => arquivos.has(_ouvidaEm))) return filme;
  // Separated sound says what its film does.
  if (seus.some((um) => arquivos.has(um.clipe.caminho))) return filme;
  return seus[0]?.trilha ?? comVoz(projeto, deSom, oQueE) ?? deSom[0] ?? filme;
}

/** A voice lies on another track than a song that came before it. A long sound that may be one is taken if there is no other. */
function comVoz(projeto: Projeto, trilhas: readonly Trilha[], oQueE: OQueE): Trilha | undefined {
  const longos = sonsLongosDe(projeto);
  const faladas = trilhas.filter(({ clipes }) => quePodemFalar(clipes, oQueE).length);
  const fala = (clipe: Clipe): boolean => !longos.has(clipe) || oQueE(clipe) === 'voz';
  return faladas.find(({ clipes }) => clipes.some(fala)) ?? faladas[0];
}

/** The clips of a track without its songs and noises. None if only effects are left. */
function quePodemFalar(clipes: readonly Clipe[], oQueE: OQueE): Clipe[] {
  const ficam = clipes.filter((clipe) => podeSerVoz(oQueE(clipe)));
  const falam = ficam.some((clipe) => especiePorDuracao(clipe, duracaoNaTimeline(clipe)) !== 'efeito');
  return falam ? ficam : [];
}

/** Whether a call names a look and nothing that the words or their cards depend on. */
function pedeSoVisual({ idioma, modelo, palavras, refazer, ...outros }: Argumentos): boolean {
  const dasPalavras = idioma !== 'auto' || refazer || modelo !== undefined || palavras !== undefined;
  return !dasPalavras && Object.keys(visualDe(outros)).length > 0;
}
