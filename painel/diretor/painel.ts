// The Director's tab of the library: the conversation, or the request for the key that it needs.

import { idiomaAtual, T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { arrastar } from '../kit/arrastar.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter, botao } from '../kit/formulario.ts';
import { repintar } from '../kit/repintar.ts';
import { aoSegurarTecla } from '../kit/segurar.ts';
import { cartaoDaChave, temChave } from './chave.ts';
import { enviarDiretor } from './conversa.ts';
import { comecarVozDiretor, terminarVozDiretor } from './escuta.ts';
import { DIR, DIR_VOZ } from './estado.ts';
import { definirRespostaFalada, listarVozes, respondeFalando } from './fala.ts';
import { atualizarPainel, definirPartes, type Partes } from './pintura.ts';

/** What the engine reads of a message. */
const LETRAS_DA_MENSAGEM = 4000;

let montado: (Partes & { idioma: string }) | null = null;

export function pintarDiretor(alvo: HTMLElement): void {
  if (!temChave()) {
    repintar(alvo, cartaoDaChave());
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
  listarVozes();
  const transcricao = el('div', {
    id: 'dir-transcricao',
    class: 'rola',
    role: 'log',
    'aria-label': T('Diretor'),
    tabindex: -1,
    onkeydown: guardarTeclas,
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

/**
 * The focus waits in the transcript while a message is carried out. What the person goes on typing must not run
 * the editor's one-key commands, which cut and delete.
 */
function guardarTeclas(e: KeyboardEvent): void {
  const copia = (e.ctrlKey || e.metaKey) && ['a', 'c'].includes(e.key.toLowerCase());
  const digitada = DIR.ocupado && !e.ctrlKey && !e.metaKey && e.key !== 'Escape';
  if (copia || digitada) e.stopPropagation();
}

function botaoDeSegurar(): HTMLButtonElement {
  const nome = T('Segure para falar');
  const aoTeclar = aoSegurarTecla(comecarVozDiretor, terminarVozDiretor);
  const botaoDeVoz = el(
    'button',
    {
      id: 'dir-voz',
      type: 'button',
      class: 'ib',
      title: nome,
      'aria-label': nome,
      onpointerdown(e) {
        if (e.button !== 0) return;
        e.preventDefault();
        arrastar(botaoDeVoz, e, { aoMover: () => {}, aoTerminar: () => void terminarVozDiretor() });
        void comecarVozDiretor();
      },
      // Assistive technology clicks without a pointer, and can't hold the button.
      onclick: (e) => e.detail === 0 && void (DIR_VOZ.gravando ? terminarVozDiretor() : comecarVozDiretor()),
      onkeydown: aoTeclar,
      onkeyup: aoTeclar,
      // The release of a key never reaches a window that has lost the focus.
      onblur: () => void terminarVozDiretor(),
    },
    ic('microfone', 16),
  );
  return botaoDeVoz;
}
