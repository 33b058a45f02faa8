// Picks the music that the recipe lays under the film.

import { aviso } from '../app/aviso.ts';
import { semArrasto } from '../app/gesto.ts';
import { registrarMidia } from '../app/midias.ts';
import { enviarArquivo } from '../biblioteca/importar.ts';
import { T, Tf } from '../i18n.ts';
import { escolherArquivos } from '../kit/escolher-arquivos.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { pintar } from './mesa.ts';

/** `aoEscolher` gets the path of the engine's copy. Nothing follows when the person picks none, or no music. */
export function escolherMusica(aoEscolher: (caminho: string) => void): void {
  escolherArquivos({ accept: 'audio/*' }, ([arquivo]) => {
    if (arquivo) void importar(arquivo, aoEscolher);
  });
}

async function importar(arquivo: File, aoEscolher: (caminho: string) => void): Promise<void> {
  const recebido = await enviarArquivo(arquivo, T('não consegui abrir essa música'));
  if (typeof recebido === 'string') return aviso(recebido, 'erro');
  // Its picture would cover the film.
  if (!ehSoAudio(recebido.caminho, recebido))
    return aviso(Tf('"{nome}" tem imagem — escolha um arquivo só de som', { nome: arquivo.name }), 'erro');
  registrarMidia({ ...recebido, tipo: 'video' });
  await semArrasto();
  aoEscolher(recebido.caminho);
  pintar();
}
