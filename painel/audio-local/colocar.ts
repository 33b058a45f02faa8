// Brings a sound that the engine has made into the library and onto the timeline.

import type { SomEntregue } from '../../comum/api.ts';
import { trilhaDoAnterior, trilhaDoSom } from '../../comum/cortes.ts';
import { type ModoDeFazer, type Trilha, trechoDoClipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { apresentarMidia } from '../app/midias.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { novoClipe } from '../trilhas/chegada.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';

type Som = Pick<SomEntregue, 'arquivo' | 'duracao'>;

/** `nomeTrilha` is Portuguese. A track that has to be made is no part of the undo step, and outlasts an undo. */
export function porNaTrilha(som: Som, nomeTrilha: string, emTempo = 0, _feito?: ModoDeFazer): Trilha {
  registrarSom(som);
  const { projeto } = APP;
  const nome = T(nomeTrilha);
  const novo = { ...novoClipe(som.arquivo, som, emTempo), _feito };
  const trilha =
    trilhaDoAnterior(projeto, novo, { semMomento: !emTempo }) ??
    trilhaDoSom(projeto, { ...novo, ...trechoDoClipe(novo) }, { nome }) ??
    Object.assign(adicionarTrilhaSilenciosa('audio'), { nome });
  const clipe = adicionarNaTimeline(som.arquivo, trilha, emTempo, { _feito });
  return trilhaDoClipe(clipe) ?? trilha;
}

/** Call it before adding the file to the timeline, which takes its length and kind from the library. */
export function registrarSom({ arquivo, duracao }: Som): void {
  apresentarMidia({
    tipo: 'video',
    caminho: arquivo,
    nome: nomeDoArquivo(arquivo),
    duracao,
    tamanho: 0,
    largura: 0,
    altura: 0,
    rotacao: 0,
    codecVideo: null,
    transfer: '',
    primaries: '',
    temAudio: true,
    soAudio: true,
    canais: 2,
    arranjo: 'stereo',
    taxa: 48_000,
    codecAudio: 'pcm_s24le',
  });
}
