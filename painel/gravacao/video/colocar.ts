// A finished video take enters the library and the timeline, and becomes the selected clip.

import type { ItemMidia, TakeDeVideoPronto } from '../../../comum/api.ts';
import { apresentarMidia } from '../../app/midias.ts';
import { trilhaDoClipe } from '../../app/projeto.ts';
import { selecionarChegados } from '../../app/selecao.ts';
import { redesenhar } from '../../app/vistas.ts';
import { adicionarNaTimeline } from '../../trilhas/adicionar.ts';

export function colocarTake(take: TakeDeVideoPronto): void {
  // The timeline takes a new clip's length, size and channels from the library.
  apresentarMidia(itemDe(take));
  const clipe = adicionarNaTimeline(take.arquivo, null, take.inicioNaLinha);
  const trilha = trilhaDoClipe(clipe);
  if (trilha) selecionarChegados({ trilha, clipe });
  redesenhar();
}

function itemDe({
  arquivo,
  nome,
  duracao,
  largura,
  altura,
  tamanho,
  temAudio,
}: TakeDeVideoPronto): ItemMidia {
  return {
    tipo: 'video',
    caminho: arquivo,
    nome,
    duracao,
    largura,
    altura,
    tamanho,
    temAudio,
    soAudio: false,
    canais: temAudio ? 2 : 0,
    arranjo: temAudio ? 'stereo' : '',
    // The take's record doesn't tell these.
    rotacao: 0,
    taxa: 0,
    codecAudio: null,
    codecVideo: null,
    transfer: '',
    primaries: '',
  };
}
