// The section of the settings for an outside service that the person has a key for. The page never learns a
// stored key, only that there is one.

import { T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { classes, el } from './el.ts';
import { aoDarEnter, botao, dica, linha } from './formulario.ts';
import { manterDigitado } from './repintar.ts';

type Servico = {
  /** Opens the ids of the controls: "pexels" gives `#pexels-chave`, `#pexels-salvar` and `#pexels-tirar`. */
  id: string;
  titulo: string;
  servico: string;
  sobre: string;
  selo: { texto: string; classe?: 'ok' | 'alerta' };
  /** What stands above the key. */
  linhas?: readonly HTMLElement[];
  rotuloDaChave: string;
  /** The placeholder while no key is stored. */
  convite: string;
  temChave: boolean;
  /** Gets what was typed, without blanks around it, when the field is empty again. */
  salvar: (chave: string) => unknown;
  tirar: () => unknown;
};

/** All texts come translated. */
export function secaoDoServico(servico: Servico): HTMLElement {
  const { titulo, sobre, selo, linhas = [] } = servico;
  return el(
    'section',
    { class: 'servico' },
    el(
      'header',
      {},
      el('h3', {}, titulo, el('span', { translate: 'no' }, ` · ${servico.servico}`)),
      el('span', { class: classes('selo', selo.classe) }, selo.texto),
    ),
    el('p', {}, sobre),
    ...linhas,
    linhaDaChave(servico),
    rodape(),
  );
}

function linhaDaChave({ id, rotuloDaChave, convite, temChave, salvar, tirar }: Servico): HTMLElement {
  const campo = el('input', {
    id: `${id}-chave`,
    class: 'entrada',
    type: 'password',
    autocomplete: 'off',
    spellcheck: 'false',
    'aria-label': rotuloDaChave,
    placeholder: temChave ? T('guardada — cole outra para trocar') : convite,
    onkeydown: aoDarEnter(() => enviar()),
  });
  manterDigitado(campo);
  const enviar = (): void => {
    const chave = campo.value.trim();
    campo.value = '';
    void salvar(chave);
  };
  const botoes = [botao(T('Salvar'), enviar, { id: `${id}-salvar`, acento: true })];
  if (temChave) botoes.push(botao(T('Tirar a chave'), tirar, { id: `${id}-tirar` }));
  return linha(rotuloDaChave, el('div', { class: 'servico-chave' }, campo, ...botoes));
}

function rodape(): HTMLElement {
  const texto = dica(T('A chave fica só neste computador e nunca aparece de novo na tela.'));
  texto.prepend(ic('cadeado', 14));
  return texto;
}
