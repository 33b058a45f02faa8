// Captions as SRT files, out of the project and into it.

import { semCobrirASeguinte } from '../../comum/cartelas.ts';
import { aviso, estado } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { chave, T, Tf } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter } from '../kit/formulario.ts';
import { fontesProntas } from '../previa.ts';
import { criarCartela, porLegendas, todasAsCartelas } from './cartelas.ts';

export async function exportarSrt(): Promise<void> {
  const textos = todasAsCartelas();
  if (!textos.length) return aviso(T('nenhuma cartela'));
  const resposta = await pedir('POST /api/srt', { nome: APP.projeto.nome || 'legendas', textos });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  estado(Tf('{n} legendas em {arquivo}', { n: resposta.quantas, arquivo: resposta.arquivo }), 'ok');
  void seResponder(pedir('GET /api/revelar', { f: resposta.arquivo }));
}

export function dialogoImportarSrt(): void {
  let lendo = false;
  const acao = async (): Promise<void> => {
    // The second half of a double click would add every card again.
    if (lendo) return;
    lendo = true;
    await importar(campo).finally(() => {
      lendo = false;
    });
  };
  const campo: HTMLInputElement = el('input', {
    id: 'srt-arquivo',
    class: 'entrada',
    type: 'text',
    placeholder: '/Users/…/legendas.srt',
    autocomplete: 'off',
    spellcheck: 'false',
    onkeydown: aoDarEnter(acao),
  });
  const corpo = el(
    'div',
    {},
    el('p', { class: 'dlg-texto' }, T('Cole o caminho do arquivo .srt. Os tempos entram como estão.')),
    el('div', { class: 'campo' }, el('label', { class: 'rot', for: campo.id }, T('Arquivo')), campo),
  );
  abrirDialogo(T('Importar legendas'), corpo, [{ rotulo: T('Importar'), acento: true, acao }]);
}

async function importar(campo: HTMLInputElement): Promise<void> {
  const arquivo = caminhoColado(campo.value);
  if (!arquivo) return aviso(T('cole o caminho'));
  const { abertura } = APP;
  const resposta = await pedir('GET /api/srt', { arquivo });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  await fontesProntas();
  if (APP.abertura !== abertura)
    return aviso(T('outro projeto foi aberto — as legendas não entraram'), 'erro');
  const novas = semCobrirASeguinte(resposta.textos).map((lida) =>
    criarCartela({ ...lida, origem: 'srt' }, 'legenda'),
  );
  if (campo.isConnected) fecharDialogo();
  porLegendas(chave('importar srt'), novas);
  aviso(Tf('{n} legendas importadas', { n: novas.length }));
}
