// The tab "Desempenho": what the caches take on disk, as the engine measures it, and how previews are made.

import type { MedidaDePasta, PedidoCacheLimpar } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { comNumero, T } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { el } from '../kit/el.ts';
import { tamanho } from '../kit/formatar.ts';
import { dica, grupo, linha } from '../kit/formulario.ts';
import { botao, ligarAjuste, lista } from './controles.ts';

/**
 * One call refreshes both sizes. It is handed to the controls that can change what is on disk, so
 * that they measure again when they finish.
 */
type Medir = () => Promise<void>;

export function abaDesempenho(): HTMLElement[] {
  const usoDasPrevias = el('span', { id: 'cfg-uso-previas' }, '…');
  const usoDaFala = el('span', { id: 'cfg-uso-fala' }, '…');
  let pedidos = 0;
  const medir: Medir = async () => {
    const pedido = ++pedidos;
    const caches = await seResponder(pedir('GET /api/cache-info'));
    // Only the latest request may write. If the cache is cleared while the first measurement is
    // still out, `pedidos` is 2 and the late answer, number 1, is dropped instead of bringing back
    // the old sizes. A failed request leaves the texts as they were.
    if (!caches || pedido !== pedidos) return;
    usoDasPrevias.textContent = uso(caches.proxies);
    usoDaFala.textContent = uso(caches.transcricao);
  };
  // Not awaited: the tab is built at once and shows "…" until the engine answers.
  void medir();
  return [grupoDasPrevias(usoDasPrevias, medir), grupoDaFala(usoDaFala, medir), grupoDaAceleracao()];
}

function uso({ bytes, arquivos }: MedidaDePasta): string {
  return `${tamanho(bytes)} · ${comNumero(arquivos, T('arquivos'))}`;
}

function grupoDasPrevias(emUso: HTMLElement, medir: Medir): HTMLElement {
  const limite = lista({
    id: 'cfg-limite',
    opcoes: [
      [512, '512 MB'],
      [1024, '1 GB'],
      [2048, '2 GB'],
      [5120, '5 GB'],
      [0, T('sem limite')],
    ],
    // It must be `??`, since 0 is a real choice, "no limit", and `||` would show it as 2 GB.
    guardado: () => APP.config.limiteCacheMB ?? 2048,
    // The value of an option is always a string, so "5120" is turned back into the number 5120
    // before it is stored.
    mudanca: (valor) => ({ limiteCacheMB: Number(valor) }),
    aoGravar: medir,
  });
  const esvaziar = () => limpar({}, T('cache de prévias limpo'), medir);
  return grupo(
    T('Prévia leve'),
    linha(T('Pasta do cache'), campoDaPasta(medir)),
    linha(T('Em uso'), emUso),
    linha(T('Limite'), limite),
    linha('', botao('cfg-limpar-previas', T('Limpar cache de prévias'), esvaziar)),
    dica(
      T(
        'Acima do limite, as prévias mais antigas são apagadas sozinhas. Limpar não afeta nenhum projeto — a prévia renasce quando o material é aberto.',
      ),
    ),
  );
}

function campoDaPasta(medir: Medir): HTMLInputElement {
  const campo = el('input', {
    id: 'cfg-pasta',
    class: 'entrada',
    type: 'text',
    placeholder: T('padrão do sistema'),
    autocomplete: 'off',
    spellcheck: 'false',
  });
  // A text field fires `change` when the person leaves it or presses Enter, so a half-typed path
  // isn't sent. A refused path gives way to the stored one, unless the person has typed again
  // meanwhile.
  ligarAjuste(campo, {
    mostrar() {
      campo.value = String(APP.config.pastaCache ?? '');
    },
    ler: () => ({ pastaCache: caminhoColado(campo.value) }),
    falha: T('não consegui gravar a configuração — use o caminho completo de uma pasta que aceite gravação'),
    aoGravar: medir,
  });
  return campo;
}

function grupoDaFala(emUso: HTMLElement, medir: Medir): HTMLElement {
  const esvaziar = () => limpar({ alvo: 'transcricao' }, T('cache de transcrição limpo'), medir);
  return grupo(
    T('Transcrição'),
    linha(T('Em uso'), emUso),
    linha('', botao('cfg-limpar-fala', T('Limpar cache de transcrição'), esvaziar)),
    dica(T('Limpar obriga a transcrever de novo o que for reaberto — as legendas já aplicadas ficam.')),
  );
}

/**
 * A request that fails outright is turned into the same shape as a refusal, so one branch reports
 * both.
 */
async function limpar(pedido: PedidoCacheLimpar, feito: string, medir: Medir): Promise<void> {
  const resposta = await pedir('POST /api/cache-limpar', pedido).catch(() => ({
    erro: T('o motor não respondeu'),
  }));
  if (recusou(resposta)) aviso(resposta.erro, 'erro');
  else aviso(feito);
  // After a refusal too, so that the sizes shown are measured and not assumed from the outcome.
  await medir();
}

function grupoDaAceleracao(): HTMLElement {
  const hardware = lista({
    id: 'cfg-hardware',
    opcoes: [
      ['ligada', T('ligada (recomendado)')],
      ['desligada', T('desligada')],
    ],
    // Only a stored `false` counts as off; a setting that was never written shows as on.
    guardado: () => (APP.config.aceleracaoHardware === false ? 'desligada' : 'ligada'),
    mudanca: (valor) => ({ aceleracaoHardware: valor === 'ligada' }),
  });
  return grupo(
    T('Aceleração'),
    linha(T('Decodificar por hardware'), hardware),
    dica(
      T(
        'Vale para a geração de prévias. Desligue só se uma prévia sair com defeito visual — placas raras decodificam errado.',
      ),
    ),
  );
}
