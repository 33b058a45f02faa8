// The dialog that makes a neural voice from a sample of speech, only with the declared consent of its owner.

import type { PedidoDeClone, TakeDeAudio, VozClonada } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, aoSairDoDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { soMidias } from '../app/midias.ts';
import { VISTAS } from '../app/vistas.ts';
import { comFigura, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmssCurto } from '../kit/formatar.ts';
import { linha, linhaDeEstado } from '../kit/formulario.ts';
import { criarGravador } from './gravador.ts';
import { estado, gerar, limparCache, motivoDaFalha } from './servico.ts';

/**
 * Counted after trimming, so " Jo " has two and leaves the button disabled.
 */
const LETRAS_DO_DONO = 3;

/** Closing the dialog doesn't stop a running clone: its toast and `aoPronto` still come. */
export function dialogoClonar(aoPronto?: (clone: VozClonada) => void): HTMLElement {
  const { campos, amostra, lerPedido } = formulario();
  // Only takes judged good enough reach `oferecer`; a refused one just leaves its reason in the
  // recorder's own status line.
  const gravador = criarGravador(oferecer);
  const situacao = linhaDeEstado('dlg-estado');
  const botao = el(
    'button',
    { id: 'clo-clonar', class: 'botao acento', disabled: true, onclick: clonar },
    T('Clonar'),
  );
  const apresentacao = T(
    'Use 10 a 30 s da sua fala, num lugar silencioso. A voz clonada fica só neste computador.',
  );
  // Input events bubble up from the fields, so this one handler re-examines the form after any
  // edit. A value set by code fires none, which is why `oferecer` calls `habilitar` itself.
  const corpo = el(
    'div',
    { class: 'dlg-som', oninput: habilitar },
    el('p', { class: 'dlg-texto' }, apresentacao),
    gravador.bloco,
    ...campos,
    situacao,
    el('div', { class: 'dlg-acoes' }, botao),
  );
  // Kept apart from the button's state, because typing during a clone runs `habilitar` again and
  // would otherwise enable a second start.
  let clonando = false;

  function habilitar(): void {
    const pedido = lerPedido();
    // The sample is an empty text while the list holds only its placeholder, and that alone keeps
    // the form incomplete.
    const completo = pedido.autorizacao && pedido.dono.trim().length >= LETRAS_DO_DONO && pedido.amostra;
    botao.disabled = clonando || !completo;
  }

  function oferecer({ arquivo, duracao }: TakeDeAudio): void {
    // The placeholder is there only if the library had no sound; once a take exists there is
    // something real to choose.
    amostra.querySelector('option[value=""]')?.remove();
    // Takes pile up with the newest on top, so an earlier one can still be chosen.
    amostra.prepend(opcaoDeAmostra(T('Gravada agora'), arquivo, duracao));
    amostra.value = arquivo;
    habilitar();
  }

  async function clonar(): Promise<void> {
    clonando = true;
    habilitar();
    situacao.dizer(T('Clonando…'));
    const aoAndar = (segundos: number): void =>
      situacao.dizer(Tf('Clonando… {t}', { t: mmssCurto(segundos) }));
    // The form is read once, here, so edits made during the clone don't change the request. The
    // catch stands after `concluir` and also reports an error thrown there; then the button is
    // released in either case.
    await gerar('/api/audio-local/clonar', lerPedido(), aoAndar, { cancelado: () => !corpo.isConnected })
      .then(concluir)
      .catch((erro) => situacao.dizer(motivoDaFalha(erro), true));
    clonando = false;
    habilitar();
  }

  function concluir(clone: VozClonada): void {
    limparCache();
    if (!corpo.isConnected) return;
    fecharDialogo();
    aviso(Tf('voz "{n}" pronta no Narrar', { n: clone.nome }));
    aoPronto?.(clone);
    // An open narrate block lists the new voice only once it is built again.
    VISTAS.pintarInspetor();
  }

  const caixa = abrirDialogo(T('Clonar minha voz'), corpo);
  // Leaving the dialog discards a running take, and also one whose input was still opening.
  aoSairDoDialogo(gravador.cancelar);
  // Said at once, so that nobody reads the text aloud for a clone that can't be made.
  void estado().then(({ voz, motivo }) => !voz && motivo && situacao.dizer(comFigura(motivo), true));
  return caixa;
}

function formulario() {
  const amostra = el('select', { id: 'clo-amostra', class: 'escolha' }, ...amostrasDaBiblioteca());
  const texto = (id: string, maxlength: number, placeholder: string): HTMLInputElement =>
    el('input', { id, class: 'entrada', type: 'text', autocomplete: 'off', maxlength, placeholder });
  const nome = texto('clo-nome', 40, T('minha voz'));
  const dono = texto('clo-dono', 80, T('nome completo'));
  const declara = el('input', { id: 'clo-declara', type: 'checkbox' });
  return {
    amostra,
    campos: [
      linha(T('Amostra'), amostra),
      linha(T('Nome da voz'), nome),
      linha(T('Dono da voz'), dono),
      el('label', {}, declara, T('Declaro que a voz é minha ou que o dono autorizou por escrito.')),
    ],
    // Reads the fields afresh at each call. A blank voice name falls back to the owner's: with
    // "Ana Lima" as owner, the voice is called "Ana Lima".
    lerPedido: (): PedidoDeClone => ({
      nome: nome.value.trim() || dono.value,
      dono: dono.value,
      amostra: amostra.value,
      autorizacao: declara.checked,
    }),
  };
}

function amostrasDaBiblioteca(): HTMLOptionElement[] {
  // Keyed by path, so a file found in both lists gets one option, labelled from its last
  // appearance.
  const opcoes = new Map<string, HTMLOptionElement>();
  for (const item of soMidias([...APP.itens, ...(APP.entradaItens ?? [])]))
    if ('temAudio' in item && item.temAudio)
      opcoes.set(item.caminho, opcaoDeAmostra(item.nome, item.caminho, item.duracao));
  // The empty value marks the placeholder: `habilitar` refuses it and `oferecer` removes it.
  return opcoes.size
    ? [...opcoes.values()]
    : [new Option(T('importe ou grave um áudio da sua fala primeiro'), '')];
}

function opcaoDeAmostra(nome: string, caminho: string, duracao: number): HTMLOptionElement {
  // A length of 0 is left out rather than shown as "0 s"; 12.4 gives "12 s" after the name.
  return new Option(duracao ? `${nome} · ${Math.round(duracao)} s` : nome, caminho);
}
