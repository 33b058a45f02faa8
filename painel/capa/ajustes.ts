// The studio's settings: everything that is chosen or typed for a cover.

import type { TituloSugerido } from '../../comum/api.ts';
import { ESTILOS, type PosicaoDoTitulo } from '../../comum/capa.ts';
import { ids } from '../../comum/registro.ts';
import { catalogo } from '../app/estado.ts';
import { chave, T, Tf } from '../i18n.ts';
import { el, type Filho } from '../kit/el.ts';
import { mmss, nomeDoArquivo } from '../kit/formatar.ts';
import { botao, dica, linha, linhaDeEstado, literal } from '../kit/formulario.ts';
import { familiaDaFonte } from '../previa.ts';
import { cor, deslizante, lista, texto } from './campos.ts';
import { type EstadoDaCapa, formatosEmUso, IMAGEM_INICIAL, lembrar, posicionar } from './estado.ts';

/**
 * What the rest of the studio holds of the settings. The values themselves live in the
 * `EstadoDaCapa` that was passed in, not here.
 */
export type Ajustes = {
  raiz: HTMLElement;
  titulo: HTMLInputElement;
  /** Where the saves report. */
  saida: ReturnType<typeof linhaDeEstado>;
  /** Brings the fields up to date with what was changed elsewhere. */
  mostrar: () => void;
  /** Offers these titles. The first one becomes the title, unless the person has given one. */
  sugerir: (titulos: readonly TituloSugerido[]) => void;
  /** Puts words in the place of the suggestions. */
  dizerNasSugestoes: (texto: string) => void;
};

type Opcao<Id extends string> = { id: Id; nome: string };

/** `aoTrocarVideo` hears of a film that was chosen from the list. */
type Avisos = { redesenhar: () => void; aoTrocarVideo: () => void };

const ESTILOS_DO_TITULO = ids(ESTILOS).map((id) => ({ id, nome: ESTILOS[id].nome }));

/**
 * The names are keys here; `escolha` translates them when the list is built.
 */
const POSICOES: readonly Opcao<PosicaoDoTitulo>[] = [
  { id: 'topo', nome: chave('Topo') },
  { id: 'centro', nome: chave('Centro') },
  { id: 'rodape', nome: chave('Rodapé') },
];

/**
 * `campo` does three jobs: it is the key in the state, the key of the default in `IMAGEM_INICIAL`,
 * and the end of the element's id, as in `capa-zoom`.
 */
const DESLIZANTES = [
  { campo: 'zoom', rotulo: chave('Zoom'), min: 1, max: 2.5, passo: 0.05 },
  { campo: 'brilho', rotulo: chave('Brilho'), min: 0.6, max: 1.5, passo: 0.02 },
  { campo: 'contraste', rotulo: chave('Contraste'), min: 0.7, max: 1.6, passo: 0.02 },
  { campo: 'saturacao', rotulo: chave('Saturação'), min: 0, max: 2, passo: 0.05 },
  { campo: 'vinheta', rotulo: chave('Vinheta'), min: 0, max: 0.7, passo: 0.02 },
] as const;

/**
 * Partial, because a suggestion may carry another type; `botaoDoTitulo` then falls back to a
 * general label.
 */
const TIPOS_DE_TITULO: Readonly<Partial<Record<string, string>>> = {
  pergunta: chave('pergunta'),
  numero: chave('número'),
  gancho: chave('gancho'),
};

/** Milliseconds in which a font has most likely come from the engine. */
const CHEGADA_DA_FONTE = 400;

/**
 * Builds the fields from `E` and keeps writing into that same object. A field's change goes field,
 * `E`, drawing; a change made elsewhere reaches the fields through `mostrar`.
 */
export function criarAjustes(
  E: EstadoDaCapa,
  videos: readonly string[],
  { redesenhar, aoTrocarVideo }: Avisos,
): Ajustes {
  /** A field's report: these values go into the state, and the cover is drawn again. */
  function mudar(campos: Partial<EstadoDaCapa>): void {
    // Changed in place: whoever else holds this object must see the new values, so it can't be
    // replaced by a copy.
    Object.assign(E, campos);
    redesenhar();
  }

  // No drawing is asked for here; what follows a change of film is left to `aoTrocarVideo`.
  const clipe = lista('capa-clipe', videos.map(opcaoDoVideo), E.video, (video) => {
    E.video = video;
    aoTrocarVideo();
  });
  // Typing anything, even emptying the field, marks the title as the person's, and later
  // suggestions leave it alone.
  const titulo = texto(
    'capa-titulo',
    { nome: chave('Título'), dica: chave('máximo 8 palavras'), maximo: 120 },
    (valor) => mudar({ titulo: valor, tituloManual: true }),
  );
  const apoio = texto(
    'capa-apoio',
    { nome: chave('Apoio'), dica: chave('uma linha menor, opcional'), maximo: 80 },
    (valor) => mudar({ apoio: valor }),
  );
  const estilo = escolha('capa-estilo', ESTILOS_DO_TITULO, E.estilo, (id) => {
    lembrar('estilo', id);
    mudar({ estilo: id });
  });
  // `posicaoManual` records that the position was picked by hand, as `tituloManual` does for the
  // title.
  const posicao = escolha('capa-posicao', POSICOES, E.posicao, (id) =>
    mudar({ posicao: id, posicaoManual: true }),
  );
  const fonte = lista('capa-fonte', opcoesDeFonte(), E.fonteId, (fonteId) => {
    // Asking for the family is what loads a font.
    familiaDaFonte(fonteId);
    // Draws at once, perhaps before the font is there. The delayed call below draws again and
    // clears `_base`, as a change of format also does. It carries no font id, so after two quick
    // choices both late drawings use the latest one.
    mudar({ fonteId });
    window.setTimeout(() => mudar({ _base: null }), CHEGADA_DA_FONTE);
  });
  const corDoTexto = cor('capa-cor', E.cor, (valor) => mudar({ cor: valor }));
  const destaque = cor('capa-destaque', E.destaque, (valor) => mudar({ destaque: valor }));
  // `campo` is kept beside what the slider returns, so that `mostrar` can pair each `definir` with
  // its value in `E`. Moving the zoom also marks the framing as manual; for the other sliders the
  // spread of `false` adds nothing.
  const barras = DESLIZANTES.map(({ campo, rotulo, ...limites }) => ({
    campo,
    ...deslizante(`capa-${campo}`, rotulo, { ...limites, padrao: IMAGEM_INICIAL[campo] }, (valor) =>
      mudar({ [campo]: valor, ...(campo === 'zoom' && { enquadreManual: true }) }),
    ),
  }));
  const formatos = ids(formatosEmUso()).map((id) => {
    const { nome, largura, altura } = formatosEmUso()[id];
    const escolher = (): void => {
      lembrar('formato', id);
      // The order matters: `posicionar` works on `E` and needs the new format in it, `mostrar`
      // then brings the fields in line with the result, and the drawing comes last.
      Object.assign(E, { formato: id, _base: null });
      posicionar(E);
      mostrar();
      redesenhar();
    };
    const atributos = { type: 'button', role: 'radio', 'data-id': id, onclick: escolher };
    return el('button', atributos, el('b', {}, T(nome)), el('small', {}, `${largura}×${altura}`));
  });
  const sugestoes = el('div', { id: 'capa-sugestoes', 'aria-live': 'polite' });
  const saida = Object.assign(linhaDeEstado('dlg-estado'), { id: 'capa-saida', role: 'status' });

  const restaurar = botao(
    T('Restaurar imagem'),
    () => {
      // The restored framing counts as the person's own, just as a move of the zoom slider does.
      // The sliders don't follow `E` by themselves, hence `mostrar` afterwards.
      mudar({ ...IMAGEM_INICIAL, enquadreManual: true });
      mostrar();
    },
    { id: 'capa-restaurar' },
  );
  // The list of films appears from two films on, as with one there is nothing to choose.
  const raiz = el(
    'div',
    { class: 'capa-ajustes' },
    el(
      'div',
      { class: 'capa-campos' },
      videos.length > 1 && linha(T('Clipe'), clipe),
      ...secao(
        chave('Formato'),
        el(
          'div',
          { id: 'capa-formato', class: 'opcoes com-detalhe', role: 'radiogroup', 'aria-label': T('Formato') },
          ...formatos,
        ),
      ),
      ...secao(chave('Título'), titulo, sugestoes),
      ...secao(chave('Apoio'), apoio),
      linha(T('Estilo'), estilo),
      linha(T('Posição'), posicao),
      linha(T('Fonte'), fonte),
      el(
        'div',
        { class: 'capa-cores' },
        linha(T('Cor do texto'), corDoTexto),
        linha(T('Destaque'), destaque),
      ),
      ...secao(chave('Imagem'), ...barras.map((barra) => barra.raiz), restaurar),
    ),
    saida,
  );
  // Has to come after the fields are built, since it reads them. It also gives the format buttons
  // their first checked state, which they are created without.
  mostrar();

  function mostrar(): void {
    // Written only when it differs, so that the caret stays.
    if (titulo.value !== E.titulo) titulo.value = E.titulo;
    // The film can change without this list being touched, so its value is written back from the
    // state.
    clipe.value = E.video;
    posicao.value = E.posicao;
    for (const { campo, definir } of barras) definir(E[campo]);
    for (const um of formatos) um.ariaChecked = String(um.dataset.id === E.formato);
  }

  // Leaves `tituloManual` as it is, so a title put in automatically can still give way to a later
  // suggestion. A click on a suggestion sets the flag itself before coming here.
  function usarTitulo(texto: string): void {
    mudar({ titulo: texto });
    mostrar();
  }

  function botaoDoTitulo({ texto, tipo, de }: TituloSugerido): HTMLElement {
    const escolher = (): void => {
      E.tituloManual = true;
      usarTitulo(texto);
    };
    return el(
      'button',
      { type: 'button', title: Tf('Do que você disse em {t}', { t: mmss(de) }), onclick: escolher },
      el('small', {}, T(TIPOS_DE_TITULO[tipo] ?? chave('frase forte'))),
      literal(texto),
    );
  }

  return {
    raiz,
    titulo,
    saida,
    mostrar,
    sugerir(titulos) {
      E.titulos = titulos;
      // Replaces whatever stood there, a waiting message included. An empty list clears the place
      // and leaves the title untouched, because `melhor` is then undefined.
      sugestoes.replaceChildren(...titulos.map(botaoDoTitulo));
      const [melhor] = titulos;
      if (melhor && !E.tituloManual) usarTitulo(melhor.texto);
    },
    dizerNasSugestoes(frase) {
      sugestoes.replaceChildren(dica(frase));
    },
  };
}

/**
 * Returns the heading and its parts as siblings in an array, to be spread into the parent without
 * a wrapper. `titulo` is a key and is translated here.
 */
function secao(titulo: string, ...partes: Filho[]): Filho[] {
  return [el('h3', {}, T(titulo)), ...partes];
}

/** A list whose names are translated. */
function escolha<Id extends string>(
  campo: string,
  opcoes: readonly Opcao<Id>[],
  atual: Id,
  aoEscolher: (id: Id) => void,
): HTMLSelectElement {
  const itens = opcoes.map(({ id, nome }) => new Option(T(nome), id));
  return lista(campo, itens, atual, (valor) => {
    // The list reports a plain string. Looking it up gives back a value of type `Id` without a
    // cast, and one that matches no option is ignored.
    const escolhida = opcoes.find(({ id }) => id === valor);
    if (escolhida) aoEscolher(escolhida.id);
  });
}

/**
 * The full path is the value and the file's name the label, so two films of the same name in
 * different folders stay distinct. `translate` keeps a browser's translation off the name.
 */
function opcaoDoVideo(video: string): HTMLOptionElement {
  return el('option', { translate: 'no', value: video }, nomeDoArquivo(video));
}

/**
 * The cover's default comes first, then the catalogue's fonts; a font without a name shows its id.
 */
function opcoesDeFonte(): HTMLOptionElement[] {
  const doCatalogo = catalogo().fontes.map(({ id, nome }) =>
    el('option', { translate: 'no', value: id }, nome || id),
  );
  return [new Option(T('Padrão da capa'), ''), ...doCatalogo];
}
