// The music that the recipe lays under the film.

import { aviso } from '../app/aviso.ts';
import { semArrasto } from '../app/gesto.ts';
import { registrarMidia } from '../app/midias.ts';
import { enviarArquivo } from '../biblioteca/importar.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { ESTADO } from './estado.ts';
import { pintar } from './mesa.ts';

/** `depois` runs once the choice has settled: not when the person picks nothing, nor when the engine refuses the file. */
export function escolherMusica(depois?: () => void): void {
  const seletor = el('input', { type: 'file', accept: 'audio/*' });
  seletor.addEventListener('change', () => {
    const [arquivo] = seletor.files ?? [];
    if (arquivo) void importar(arquivo, depois);
  });
  seletor.click();
}

async function importar(arquivo: File, depois?: () => void): Promise<void> {
  const semResposta = T('não consegui abrir essa música');
  const recebido = await enviarArquivo(arquivo, semResposta);
  if (typeof recebido === 'string') {
    aviso(recebido, 'erro');
    if (recebido !== semResposta) return;
  } else if (ehSoAudio(recebido.caminho, recebido)) {
    registrarMidia({ ...recebido, tipo: 'video' });
    ESTADO.musica = { caminho: recebido.caminho, nome: arquivo.name, duracao: recebido.duracao };
  } else {
    // Its picture would cover the film.
    return aviso(Tf('"{nome}" tem imagem — escolha um arquivo só de som', { nome: arquivo.name }), 'erro');
  }
  await semArrasto();
  depois?.();
  pintar();
}
