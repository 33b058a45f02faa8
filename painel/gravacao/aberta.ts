// A take that goes on although the page that started it may be gone: whoever opens the next page can end it.

import { aviso } from '../app/aviso.ts';
import { abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { registrarMidia } from '../app/midias.ts';
import { ouAvisar, pedir, seResponder } from '../app/motor.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';

/** At start-up, when no take can be this page's own. */
export async function oferecerGravacoesAbertas(): Promise<void> {
  const abertas = await seResponder(pedir('GET /api/gravacoes-abertas'));
  if (!abertas?.ids.length) return;
  const recolherTodas = async (): Promise<void> => {
    fecharDialogo();
    for (const id of abertas.ids) await recolher(id);
  };
  const explicacao = T(
    'Ela começou em outra janela do Quobrin, que talvez nem exista mais. Pare-a aqui e o arquivo entra na biblioteca. Se a outra janela ainda está gravando, deixe como está.',
  );
  await abrirNaVez(T('Há uma gravação em aberto'), el('p', {}, explicacao), [
    { rotulo: T('Parar e guardar'), acento: true, acao: recolherTodas },
  ]);
}

/** Into the library only: nobody knows whether the open project is the one that it was recorded for. */
async function recolher(id: string): Promise<void> {
  const take = await ouAvisar(pedir('POST /api/gravacoes-abertas/recolher', { id }));
  if (!take) return;
  const { arquivo: caminho } = take;
  if (take.estado !== 'pronto' || !caminho) return aviso(T(take.aviso ?? ''), 'erro');
  const info = await ouAvisar(pedir('GET /api/sondar', { f: caminho }));
  if (!info) return;
  registrarMidia({ tipo: 'video', nome: nomeDoArquivo(caminho), caminho, ...info });
  pintarMidia();
  // As an error the toast stays until the path has been read: another folder takes the file from the library.
  aviso(Tf('a gravação está na biblioteca; o arquivo é {arquivo}', { arquivo: caminho }), 'erro');
}
