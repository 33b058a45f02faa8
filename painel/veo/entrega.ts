// Puts a generated clip on the timeline. It may come minutes after its request, when the person is elsewhere.

import type { VideoGerado } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { semArrasto } from '../app/gesto.ts';
import { medirMidia } from '../app/midias.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { literal } from '../kit/formulario.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { dinheiro } from './estado.ts';

/** `noSeu` tells whether the project of the request is open: a clip never slips into another. */
export async function entregar(video: VideoGerado, noSeu: () => boolean): Promise<void> {
  // The timeline takes a new clip's length and size from its measurement.
  await medirMidia(video.saida);
  await semArrasto();
  if (noSeu()) por(video);
  else await oferecer(video);
}

function por({ saida, segundos, usd }: VideoGerado): void {
  adicionarNaTimeline(saida);
  estado(`${T('Vídeo por IA')} · ${segundos} s · ${dinheiro(usd)}`, 'ok');
  aviso(Tf('vídeo gerado ({usd}) — entrou na linha do tempo', { usd: dinheiro(usd) }));
}

async function oferecer(video: VideoGerado): Promise<void> {
  const corpo = el(
    'div',
    {},
    el(
      'p',
      { class: 'dlg-texto' },
      Tf('O vídeo ficou pronto ({usd}), mas o projeto em que você o pediu não está mais aberto.', {
        usd: dinheiro(video.usd),
      }),
    ),
    el('p', {}, `${T('Ele está guardado em')} `, literal(video.saida)),
  );
  const aceitar = (): void => {
    fecharDialogo();
    por(video);
  };
  await abrirNaVez(T('Vídeo por IA'), corpo, [
    { rotulo: T('Pôr neste projeto'), acento: true, acao: aceitar },
  ]);
}
