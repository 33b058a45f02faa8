// The part of the record-video dialog in which the person chooses what to record.

import type { FonteDeGravacao, FontesDeVideo, PedidoGravarVideo } from '../../../comum/api.ts';
import { pedir, seResponder } from '../../app/motor.ts';
import { chave, T } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { linha } from '../../kit/formulario.ts';
import { descreverFonte } from './regras.ts';

/** `lista` is where the engine lists the mode's sources; `palavra` picks the warnings that speak of them. */
const MODOS = {
  tela: {
    nome: chave('Tela'),
    detalhe: chave('o que aparece no monitor'),
    local: {
      lista: 'telas',
      palavra: 'tela',
      dica: chave('Ao gravar a tela, o próprio Quobrin também aparece: minimize-o depois da contagem.'),
    },
  },
  camera: {
    nome: chave('Câmera'),
    detalhe: chave('webcam do computador'),
    local: {
      lista: 'cameras',
      palavra: 'câmera',
      dica: chave(
        'Celular: se ele aparecer como câmera no sistema (iPhone: Câmera de Continuidade; Android: DroidCam, Iriun ou Camo), aparece aqui com 📱.',
      ),
    },
  },
  celular: { nome: chave('Celular'), detalhe: chave('pelo Wi-Fi, sem app'), local: null },
} as const;

/**
 * The order matters: with no earlier choice to keep, the select shows the first entry, so a new
 * dialog starts at 30.
 */
const QUADROS = [30, 60, 24];

export type ModoDeGravar = keyof typeof MODOS;

/**
 * `pintar` has to run before `pedido` means anything: until then the source and frame rate selects
 * hold no options, and the request would carry an empty `fonte` and an `fps` of 0.
 */
export type Escolha = {
  raiz: HTMLElement;
  pintar: (modo: ModoDeGravar) => void;
  /** Of the screen or the camera. `fonte` is empty when the mode has none. */
  pedido: () => PedidoGravarVideo;
};

/** `doCelular` is what the phone mode shows in place of the selects. */
export function criarEscolha(
  fontes: FontesDeVideo,
  doCelular: HTMLElement,
  aoEscolher: (modo: ModoDeGravar) => unknown,
): Escolha {
  // A click only reports the mode. The checked state changes in `pintar`, so a caller that ignores
  // the click leaves the old mode marked.
  const botoes = (['tela', 'camera', 'celular'] as const).map((modo) =>
    el(
      'button',
      { role: 'radio', 'data-modo': modo, onclick: () => aoEscolher(modo) },
      el('b', {}, T(MODOS[modo].nome)),
      el('small', {}, T(MODOS[modo].detalhe)),
    ),
  );
  const fonte = lista('grav-fonte', []);
  // Only a person's choice fires this. Replacing the options from code raises no change event,
  // which is why `pintar` calls `oferecerQuadros` itself.
  fonte.onchange = oferecerQuadros;
  const microfone = lista('grav-microfone', [
    new Option(T('Sem microfone'), ''),
    ...fontes.microfones.map(opcaoDe),
  ]);
  const quadros = lista('grav-quadros', []);
  const campos = el(
    'div',
    {},
    linha(T('Fonte‖da gravação'), fonte),
    linha(T('Microfone'), microfone),
    linha(T('Quadros por segundo'), quadros),
  );
  const avisos = el('div', { id: 'grav-avisos', 'aria-live': 'polite' });
  const dica = el('p', { id: 'grav-dica', class: 'dica' });
  const raiz = el(
    'div',
    { id: 'grav-escolha' },
    el('h3', {}, T('O que gravar')),
    el(
      'div',
      { id: 'grav-modo', class: 'opcoes com-detalhe', role: 'radiogroup', 'aria-label': T('O que gravar') },
      ...botoes,
    ),
    campos,
    doCelular,
    avisos,
    dica,
  );

  // Rebuilds the source list for the mode, while the microphone select is left alone and keeps its
  // choice. The phone mode has no `local`, so its list is empty and `doCelular` takes the place of
  // the fields.
  function pintar(modo: ModoDeGravar): void {
    const { local } = MODOS[modo];
    const opcoes = local ? fontes[local.lista].map(opcaoDe) : [];
    // Warnings show only when the mode has no source at all. The match runs on the engine's
    // Portuguese sentence, before `T` translates it, so `palavra` must stay in Portuguese.
    const faltas =
      local && !opcoes.length ? fontes.avisos.filter((frase) => frase.includes(local.palavra)) : [];
    for (const botao of botoes) botao.ariaChecked = String(botao.dataset.modo === modo);
    campos.hidden = !local;
    doCelular.hidden = Boolean(local);
    fonte.disabled = !opcoes.length;
    // The placeholder's value is empty, so `pedido().fonte` is empty too and the dialog keeps its
    // start button disabled.
    fonte.replaceChildren(...(opcoes.length ? opcoes : [new Option(T('nenhuma fonte disponível'), '')]));
    avisos.replaceChildren(...faltas.map((frase) => el('p', { class: 'selo alerta' }, T(frase))));
    dica.textContent = local ? T(local.dica) : '';
    void oferecerQuadros();
  }

  /** A camera takes only its own frame rates, which it tells after a moment. */
  async function oferecerQuadros(): Promise<void> {
    const escolhida = fonte.value;
    // The usual rates stand in at once, so the select is filled while the camera is asked. They
    // remain for a screen, and for a camera that gives no rates.
    pintarQuadros(QUADROS);
    if (!fontes.cameras.some(({ id }) => id === escolhida)) return;
    const resposta = await seResponder(pedir('GET /api/gravacao-video/quadros', { fonte: escolhida }));
    // The person may have moved on during the request. If camera A answers after B was chosen, its
    // rates are dropped.
    if (resposta?.quadros.length && fonte.value === escolhida) pintarQuadros(resposta.quadros);
  }

  // Keeps the chosen rate if the new list has it, else falls to the first: with 60 chosen, [30,
  // 60] stays at 60 and [15, 30] goes to 15.
  function pintarQuadros(taxas: readonly number[]): void {
    const antes = Number(quadros.value);
    quadros.replaceChildren(...taxas.map((fps) => new Option(`${fps}`)));
    if (taxas.includes(antes)) quadros.value = `${antes}`;
  }

  const pedido = () => ({
    fonte: fonte.value,
    microfone: microfone.value || null,
    fps: Number(quadros.value),
  });
  return { raiz, pintar, pedido };
}

function lista(id: string, opcoes: readonly HTMLOptionElement[]): HTMLSelectElement {
  return el('select', { id, class: 'escolha' }, ...opcoes);
}

/**
 * The value is the source's id, which `oferecerQuadros` looks for among the cameras and `pedido`
 * sends.
 */
function opcaoDe(fonte: FonteDeGravacao): HTMLOptionElement {
  return new Option(descreverFonte(fonte), fonte.id);
}
