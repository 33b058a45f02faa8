// The phone mode of the record-video dialog: a session on the local network, its link, and whether a phone
// has opened it.

import type { SessaoDoCelular } from '../../../comum/api.ts';
import type { Projeto } from '../../../comum/projeto.ts';
import { aviso } from '../../app/aviso.ts';
import { pedir, recusou, seResponder } from '../../app/motor.ts';
import { chave, T, Tf } from '../../i18n.ts';
import { copiarTexto } from '../../kit/copiar-texto.ts';
import { classes, el } from '../../kit/el.ts';
import { dica } from '../../kit/formulario.ts';
import { nomeDoAparelho, posicaoNoFim } from './regras.ts';

const INTERVALO_DO_VIGIA = 700;
const AGUARDANDO = chave('Aguardando o celular abrir o link…');

export type Celular = {
  raiz: HTMLElement;
  sessao: () => SessaoDoCelular | null;
  /** Whether a session is open or has been asked for. */
  ativo: () => boolean;
  abrir: () => Promise<void>;
  /** Gives up the session without ending it: its recording has taken it over. */
  largar: () => void;
  /** Ends the session, also one whose answer is still on its way. */
  fechar: () => Promise<void>;
};

/**
 * `filmeDoTake` gives the film that the take joins. `aoMudar` runs when the session or its connection has changed; `aoFalhar`
 * gets why none could be opened.
 */
export function criarCelular(
  filmeDoTake: () => Projeto,
  aoMudar: () => void,
  aoFalhar: (motivo: string) => void,
): Celular {
  let sessao: SessaoDoCelular | null = null;
  let abrindo = false;
  let geracao = 0;
  let vigia: number | undefined;

  const link = el('code', { id: 'grav-link', class: 'para-copiar' });
  const copiar = el(
    'button',
    { id: 'grav-copiar', class: 'botao', onclick: () => copiarDe(link) },
    T('Copiar'),
  );
  const endereco = el('select', {
    id: 'grav-endereco',
    class: 'escolha',
    'aria-label': T('endereço'),
    onchange: () => link.replaceChildren(sessao?.urls[endereco.selectedIndex] ?? ''),
  });
  const situacao = el('p', { id: 'grav-celular', 'aria-live': 'polite' });
  const raiz = instrucoes([el('div', { class: 'grav-link' }, link, copiar), endereco], situacao);

  async function abrir(): Promise<void> {
    const minha = ++geracao;
    abrindo = true;
    mostrar(null, T(AGUARDANDO));
    const filme = filmeDoTake();
    const pedido = { nome: filme.nome || 'celular', de: posicaoNoFim(filme) };
    const nova = await pedir('POST /api/celular/iniciar', pedido).catch(() => null);
    if (minha !== geracao) {
      // A session that nobody uses would keep the phone's port open until the engine's own deadline.
      if (nova && !recusou(nova)) await cancelar(nova);
      return;
    }
    abrindo = false;
    if (!nova || recusou(nova)) return aoFalhar(nova?.erro ?? chave('o motor não respondeu'));
    mostrar(nova, T(AGUARDANDO));
    vigia = window.setInterval(() => vigiar(nova), INTERVALO_DO_VIGIA);
  }

  async function vigiar(vigiada: SessaoDoCelular): Promise<void> {
    const agora = await pedir('GET /api/celular/estado', { id: vigiada.id }).catch(() => null);
    if (!agora || sessao !== vigiada) return;
    if (recusou(agora)) return largar();
    if (vigiada.conectado === agora.conectado) return;
    vigiada.conectado = agora.conectado;
    const n = agora.dispositivo ? ` — ${nomeDoAparelho(agora.dispositivo)}` : '';
    dizer(agora.conectado ? Tf('Celular conectado{n}', { n }) : T(AGUARDANDO));
  }

  function largar(): void {
    geracao++;
    abrindo = false;
    window.clearInterval(vigia);
    mostrar(null, T('A sessão do celular acabou — escolha Celular de novo para abrir outra.'));
  }

  async function fechar(): Promise<void> {
    const aberta = sessao;
    largar();
    if (aberta) await cancelar(aberta);
  }

  function mostrar(atual: SessaoDoCelular | null, texto: string): void {
    const urls = atual?.urls ?? [];
    sessao = atual;
    link.textContent = urls[0] ?? '';
    copiar.disabled = !atual;
    endereco.hidden = urls.length < 2;
    endereco.replaceChildren(...urls.map((url, i) => new Option(new URL(url).host, `${i}`)));
    dizer(texto);
  }

  function dizer(texto: string): void {
    situacao.textContent = texto;
    situacao.className = classes('selo', sessao?.conectado ? 'ok' : 'alerta');
    aoMudar();
  }

  return { raiz, sessao: () => sessao, ativo: () => abrindo || sessao !== null, abrir, largar, fechar };
}

function instrucoes(doLink: readonly HTMLElement[], situacao: HTMLElement): HTMLElement {
  const passos = el(
    'ol',
    { class: 'grav-passos' },
    el('li', {}, T('Conecte o celular na MESMA rede Wi-Fi deste computador.')),
    el(
      'li',
      {},
      T('Abra este endereço no navegador do celular (digite ou envie para você mesmo):'),
      ...doLink,
    ),
    el(
      'li',
      {},
      T(
        'O navegador vai avisar que a conexão não é particular: toque em "Avançado" e depois em "Continuar". Isso acontece só na primeira vez.',
      ),
    ),
    el(
      'li',
      {},
      T('Permita a câmera e o microfone. Quando aparecer "Conectado" aqui, aperte Começar a gravar.'),
    ),
  );
  const nota = T(
    'Enquanto esta janela estiver aberta, o Quobrin aceita conexões do Wi-Fi apenas para esta câmera, com um endereço secreto que vale só desta sessão. Nada vai para a internet.',
  );
  return el('div', {}, passos, situacao, dica(nota));
}

/** When this fails, the session still ends at the engine's deadline. */
function cancelar({ id }: SessaoDoCelular): Promise<unknown> {
  return seResponder(pedir('POST /api/celular/cancelar', { id }));
}

async function copiarDe(caixa: HTMLElement): Promise<void> {
  // The address stays selected, so that the person can copy it by hand if the clipboard refuses.
  getSelection()?.selectAllChildren(caixa);
  const copiou = await copiarTexto(caixa.textContent);
  aviso(copiou ? T('endereço copiado') : T('não consegui copiar'));
}
