// The settings section that stores or removes the key of the stock-footage service.

import { BANCO } from '../../comum/banco-de-videos.ts';
import { aviso, estado } from '../app/aviso.ts';
import { pedir, salvarConfig, seResponder } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { repintar } from '../kit/repintar.ts';
import { secaoDoServico } from '../kit/servico.ts';

/**
 * No answer counts as no key.
 */
export async function temChaveDoBanco(): Promise<boolean> {
  return (await seResponder(pedir('GET /api/config')))?.chavePexels === true;
}

export async function pintarConfig(alvo: HTMLElement): Promise<void> {
  const temChave = await temChaveDoBanco();
  // The section may have left the page while the engine was answering.
  if (!alvo.isConnected) return;
  // An empty string removes the key, so one path serves both saving and removing. After either,
  // the section is drawn again from what the engine then reports.
  const guardar = async (chavePexels: string): Promise<void> => {
    try {
      await salvarConfig({ chavePexels });
    } catch {
      // Returns without repainting, so the section stays as it was for another try.
      aviso(T('não consegui salvar — tente de novo'), 'erro');
      return;
    }
    if (chavePexels) estado(T('chave guardada'), 'ok');
    await pintarConfig(alvo);
  };
  const secao = secaoDoServico({
    id: 'pexels',
    titulo: T('Banco de vídeos'),
    servico: BANCO.nome,
    sobre: Tf('Vídeos grátis para as cenas de “Do tema ao vídeo”. A chave também é grátis, em {site}.', {
      site: BANCO.chaves.replace(/^https:\/\/www\.|\/$/g, ''),
    }),
    selo: temChave ? { texto: T('Conectado'), classe: 'ok' } : { texto: T('Sem chave') },
    rotuloDaChave: T('Chave do Pexels'),
    convite: T('cole a chave do Pexels'),
    temChave,
    // An empty field must not reach `guardar`, where it would remove the stored key.
    salvar: (chave) => (chave ? guardar(chave) : aviso(T('cole a chave do Pexels'))),
    tirar: () => guardar(''),
  });
  repintar(alvo, secao);
}
