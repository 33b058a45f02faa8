// What the topic dialog asks, and the request that its answers make.

import type { PedidoDeTema } from '../../comum/api.ts';
import { chave, idiomaAtual, T } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { el } from '../kit/el.ts';
import { dica, linha } from '../kit/formulario.ts';

/**
 * The keys double as field names of the request: `lerPedido` writes the text under the chosen one.
 */
type Fonte = keyof typeof FONTES;

type Formulario = {
  corpo: HTMLElement;
  texto: HTMLTextAreaElement;
  /** The request, or what is missing for it. */
  lerPedido: () => PedidoDeTema | string;
};

const FONTES = {
  tema: { nome: chave('Tema — a IA escreve'), pergunta: chave('Sobre o que é o vídeo?') },
  roteiro: { nome: chave('Meu roteiro'), pergunta: chave('Cole o texto da narração') },
} as const;

/**
 * The first two ids go into the request as they stand; "minha" only reveals the path field, and
 * the path is sent in its place.
 */
const MUSICAS = [
  ['ia', chave('Trilha de IA')],
  ['nenhuma', chave('Sem música')],
  ['minha', chave('Minha música…')],
] as const;

const MENOS_LETRAS = 3;

/** What was typed and has made no video yet: a refusal may send the person to the settings first. */
const digitado: { fonte: Fonte; texto: string } = { fonte: 'tema', texto: '' };

/** Once the request has made its video; by then the person may have typed something else. */
export function esquecerDigitado({ tema, roteiro }: PedidoDeTema): void {
  // The request carries the text trimmed, under one of the two fields, so the draft is trimmed
  // before comparing. The chosen source is kept for the next form.
  if (digitado.texto.trim() === (tema ?? roteiro)) digitado.texto = '';
}

/**
 * `temChave` changes only the hint at the bottom; the fields and the request are the same without
 * a key.
 */
export function criarFormulario(temChave: boolean): Formulario {
  const { partes: origem, texto } = camposDoTexto();
  const formatos = ['9:16', '16:9'].map((formato) =>
    el('input', { type: 'checkbox', value: formato, checked: formato === '9:16' }),
  );
  const musica = el(
    'select',
    { id: 'tema-musica', class: 'escolha' },
    ...MUSICAS.map(([id, nome]) => new Option(T(nome), id)),
  );
  const arquivo = campoDeCaminho('tema-arquivo', T('caminho do arquivo de música'));
  const linhaDoArquivo = linha('', arquivo);
  // Agrees with the first option of the list, since no change event fires until the person picks
  // another.
  linhaDoArquivo.hidden = true;
  musica.addEventListener('change', () => {
    linhaDoArquivo.hidden = musica.value !== 'minha';
  });
  const pasta = campoDeCaminho('tema-pasta', T('pasta com os seus vídeos (opcional)'));
  const marcas = formatos.map((marca) => el('label', {}, marca, marca.value));
  const grupo = { id: 'tema-formatos', role: 'group', 'aria-label': T('Formatos') };
  const corpo = el(
    'div',
    { class: 'tema' },
    ...origem,
    linha(T('Formatos'), el('div', grupo, ...marcas)),
    linha(T('Música'), musica),
    linhaDoArquivo,
    linha(T('Material'), pasta),
    dica(
      temChave
        ? T('Cada vídeo sai com estrutura e ritmo diferentes. Revise antes de publicar.')
        : T('Sem a chave do Pexels, só entram os vídeos da sua pasta.'),
    ),
  );

  // Reads the fields at the moment of the call and stops at the first thing missing. A string is
  // therefore a sentence to show, and an object is a request ready to send.
  const lerPedido = (): PedidoDeTema | string => {
    const escrito = texto.value.trim();
    if (escrito.length < MENOS_LETRAS) return T('escreva o tema ou o roteiro');
    const marcados = formatos.filter(({ checked }) => checked).map(({ value }) => value);
    if (!marcados.length) return T('escolha pelo menos um formato');
    // Only a missing path can leave this empty, because the other options send their own id.
    const som = musica.value === 'minha' ? caminhoColado(arquivo.value) : musica.value;
    if (!som) return T('informe o arquivo da música');
    const material = caminhoColado(pasta.value);
    // With "roteiro" chosen, the text goes out as `{ roteiro: escrito }` and there is no `tema`.
    // An empty folder path spreads to nothing, so `pasta` is left out altogether.
    return {
      [digitado.fonte]: escrito,
      formatos: marcados,
      musica: som,
      idioma: idiomaAtual(),
      ...(material && { pasta: material }),
    };
  };
  return { corpo, texto, lerPedido };
}

/** Where the script comes from, and the topic or the text itself. */
function camposDoTexto(): { partes: HTMLElement[]; texto: HTMLTextAreaElement } {
  const texto = el('textarea', { id: 'tema-texto', class: 'entrada', rows: 4, maxlength: 4000 });
  texto.placeholder = T('ex.: como regar plantas de apartamento sem matar');
  texto.value = digitado.texto;
  // Keeps the draft outside the dialog in step with each edit, so a form built later starts from
  // it.
  texto.addEventListener('input', () => {
    digitado.texto = texto.value;
  });
  const pergunta = linha('', texto);
  const opcoes = (['tema', 'roteiro'] as const).map((id) =>
    el(
      'button',
      { class: 'botao', role: 'radio', value: id, onclick: () => escolher(id) },
      T(FONTES[id].nome),
    ),
  );
  // Marks exactly one option as checked and rewords the question above the text; what was typed
  // stays when the source changes.
  const escolher = (fonte: Fonte): void => {
    digitado.fonte = fonte;
    for (const opcao of opcoes) opcao.ariaChecked = String(opcao.value === fonte);
    pergunta.querySelector('label')!.textContent = T(FONTES[fonte].pergunta);
  };
  // Needs the buttons and the row to exist. It restores the source chosen last and fills the
  // label, which was created empty.
  escolher(digitado.fonte);
  const grupo = { class: 'opcoes', role: 'radiogroup', 'aria-label': T('De onde vem o roteiro') };
  return { partes: [el('div', { id: 'tema-fonte', ...grupo }, ...opcoes), pergunta], texto };
}

/**
 * The prompt is also the accessible name, as the music path's row has an empty label.
 */
function campoDeCaminho(id: string, convite: string): HTMLInputElement {
  const nome = { placeholder: convite, 'aria-label': convite };
  return el('input', {
    id,
    class: 'entrada',
    type: 'text',
    autocomplete: 'off',
    spellcheck: 'false',
    ...nome,
  });
}
