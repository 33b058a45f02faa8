// What a call of `legendar` asks for: captions of which clips, and whether those that they have only get another look.

import { legendasDaFala } from '../../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../../comum/clipes.ts';
import { clipesOuvidos } from '../../../comum/falas.ts';
import { quemSoa, vozDe } from '../../../comum/ouvidos.ts';
import type { Cartela, Projeto, Trilha } from '../../../comum/projeto.ts';
import { acharClipe, acharTrilha, reencontrarArquivos, reencontrarPedacos } from '../../projeto.ts';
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

export function lerPedido(antes: Projeto, args: Argumentos): Pedido {
  const trilha = trilhaDaFala(antes, args);
  const ouvidos = trilha.clipes.filter(quemSoa(antes.trilhas));
  const pedidos =
    args.clipe === undefined && ouvidos.length ? ouvidos : [acharClipe(trilha, args.clipe ?? 0)];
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
function trilhaDaFala(projeto: Projeto, { trilha: ref, clipe }: Argumentos): Trilha {
  const primeira = (tipo: string) => projeto.trilhas.find((trilha) => trilha.tipo === tipo);
  const filme = primeira('video');
  if (ref !== undefined) return acharTrilha(projeto, ref);
  if (!filme?.clipes.length) return primeira('audio') ?? acharTrilha(projeto);
  if (clipe !== undefined) return filme;
  const [ouvidos, daVoz] = [clipesOuvidos(projeto), vozDe(filme)];
  const arquivos = new Set(filme.clipes.map(({ caminho }) => caminho));
  const seus = ouvidos.filter((um) => daVoz(um.clipe, um.trilha));
  const legendas = legendasDaFala(projeto);
  // The person may have corrected those that the camera has.
  if (legendas.length && legendas.every(({ _ouvidaEm = '' }) => arquivos.has(_ouvidaEm))) return filme;
  // Separated sound says what its film does.
  if (seus.some((um) => arquivos.has(um.clipe.caminho))) return filme;
  return (seus[0] ?? ouvidos.find(({ trilha }) => trilha.tipo === 'audio'))?.trilha ?? filme;
}

/** Whether a call names a look and nothing that the words or their cards depend on. */
function pedeSoVisual({ idioma, modelo, palavras, refazer, ...outros }: Argumentos): boolean {
  const dasPalavras = idioma !== 'auto' || refazer || modelo !== undefined || palavras !== undefined;
  return !dasPalavras && Object.keys(visualDe(outros)).length > 0;
}
