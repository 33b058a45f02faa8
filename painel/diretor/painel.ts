// The Director's tab of the library: the conversation, or the request for the key that it needs.

import { aoDarEnter } from '../app/dialogo.ts';
import { idiomaAtual, T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { botao } from '../kit/formulario.ts';
import { cartaoDaChave, temChave } from './chave.ts';
import { enviarDiretor } from './conversa.ts';
import { comecarVozDiretor, terminarVozDiretor } from './escuta.ts';
import { definirRespostaFalada, respondeFalando } from './fala.ts';
import { atualizarPainel, definirPartes, type Partes } from './pintura.ts';

/** What the engine reads of a message. */
const LETRAS_DA_MENSAGEM = 4000;

let montado: (Partes & { idioma: string }) | null = null;

export function pintarDiretor(alvo: HTMLElement): void {
  if (!temChave()) {
    dispor(alvo, [cartaoDaChave()]);
    return;
  }
  if (montado?.idioma !== idiomaAtual()) montado = { ...montar(montado?.texto.value), idioma: idiomaAtual() };
  const { raiz, texto } = montado;
  const jaAberto = alvo.contains(raiz);
  dispor(alvo, [raiz]);
  definirPartes(montado);
  atualizarPainel();
  if (!jaAberto) texto.focus({ preventScroll: true });
}

function montar(rascunho = ''): Partes {
  const transcricao = el('div', {
    id: 'dir-transcricao',
    class: 'rola',
    role: 'log',
    'aria-label': T('Diretor'),
    tabindex: -1,
  });
  const enviarTexto = (): void => {
    const mensagem = texto.value;
    texto.value = '';
    void enviarDiretor(mensagem);
  };
  const aoTeclar = aoDarEnter(enviarTexto);
  const texto: HTMLTextAreaElement = el('textarea', {
    id: 'dir-texto',
    class: 'entrada',
    rows: 1,
    maxlength: LETRAS_DA_MENSAGEM,
    'aria-label': T('o que fazemos?'),
    // With Shift, Enter begins a new line.
    onkeydown: (e) => e.shiftKey || aoTeclar(e),
  });
  texto.value = rascunho;
  const voz = botaoDeSegurar();
  const enviar = botao(T('Enviar'), enviarTexto, { id: 'dir-enviar', acento: true });
  const falar = el('input', {
    id: 'dir-falar',
    type: 'checkbox',
    checked: respondeFalando(),
    onchange: () => definirRespostaFalada(falar.checked),
  });
  const pe = el(
    'footer',
    {},
    el('div', {}, texto, voz, enviar),
    el('label', {}, falar, T('Responder falando')),
  );
  return { raiz: el('div', { class: 'dir-conversa' }, transcricao, pe), transcricao, texto, voz, enviar };
}

function botaoDeSegurar(): HTMLButtonElement {
  const nome = T('Segure para falar');
  const aoTeclar = (e: KeyboardEvent): void => {
    if (e.key !== ' ' && e.key !== 'Enter') return;
    e.preventDefault();
    e.stopPropagation();
    if (!e.repeat) void (e.type === 'keydown' ? comecarVozDiretor() : terminarVozDiretor());
  };
  const soltar = () => terminarVozDiretor();
  return el(
    'button',
    {
      id: 'dir-voz',
      type: 'button',
      class: 'ib',
      title: nome,
      'aria-label': nome,
      onpointerdown: apertar,
      onpointerup: soltar,
      onpointercancel: soltar,
      onkeydown: aoTeclar,
      onkeyup: aoTeclar,
      // The release of a key never reaches a window that has lost the focus.
      onblur: soltar,
    },
    ic('microfone', 16),
  );
}

function apertar(e: PointerEvent): void {
  if (e.button !== 0 || !(e.currentTarget instanceof HTMLElement)) return;
  e.preventDefault();
  // The hand may leave the button before it lets go.
  e.currentTarget.setPointerCapture(e.pointerId);
  void comecarVozDiretor();
}
