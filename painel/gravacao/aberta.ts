// A take that goes on although the page that started it may be gone: whoever opens the next page can end it.

import { aviso } from '../app/aviso.ts';
import { abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { type Esperas, esperado } from '../app/esperas.ts';
import { registrarMidia } from '../app/midias.ts';
import { ouAvisar, pedir, seResponder } from '../app/motor.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';

/** At start-up, when no take can be this page's own. */
export async function oferecerGravacoesAbertas(): Promise<void> {
  const abertas = await seResponder(pedir('GET /api/gravacoes-abertas'));
  const ids = abertas?.ids.filter((id) => !esperado(id)) ?? [];
  if (!ids.length) return;
  const recolherTodas = async (): Promise<void> => {
    fecharDialogo();
    for (const id of ids) await recolher(id);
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
  if (take.estado !== 'pronto' || !take.arquivo) return aviso(T(take.aviso ?? ''), 'erro');
  await porNaBiblioteca(take.arquivo);
}

/** A take that its page stopped as it went. The engine may have forgotten it since, but the file is there. */
export async function recolherDeixada({ id, familia, arquivo }: Esperas['take']): Promise<void> {
  const agora = await seResponder(pedir(`GET /api/${familia}/estado`, { id }));
  const pronto = agora?.estado === 'pronto' && 'arquivo' in agora;
  const take = pronto ? agora : await seResponder(pedir(`POST /api/${familia}/parar`, { id }));
  const caminho = take?.arquivo || arquivo;
  if (caminho) await porNaBiblioteca(caminho);
  else aviso(T(take?.aviso || 'a gravação terminou mas não consegui recolher o take'), 'erro');
}

async function porNaBiblioteca(caminho: string): Promise<void> {
  const info = await ouAvisar(pedir('GET /api/sondar', { f: caminho }));
  if (!info) return;
  registrarMidia({ tipo: 'video', nome: nomeDoArquivo(caminho), caminho, ...info });
  pintarMidia();
  // As an error the toast stays until the path has been read: another folder takes the file from the library.
  aviso(Tf('a gravação está na biblioteca; o arquivo é {arquivo}', { arquivo: caminho }), 'erro');
}
