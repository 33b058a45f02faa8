// Shows a reference package: what was covered, what was found, and the rules that can be used again. The recipe
// comes as its file has it, perhaps from an older version, so every field is read as unknown.

import type { ComFrases, PacoteDeReferencia } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../comum/registro.ts';
import { aviso } from '../app/aviso.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { copiarTexto } from '../kit/copiar-texto.ts';
import { classes, el, type Filho } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { acoes, botao, dica, grupo, literal } from '../kit/formulario.ts';
import { aplicarCaraAoClipe } from './cara.ts';
import { type Dizer, dizerFrases } from './frases.ts';

/**
 * Keys are the category codes as the recipe writes them. The names go through `T` when a row is
 * drawn, not when the module loads, so they follow the language that is set by then.
 */
const REF_CATEGORIAS = new Map([
  ['enquadramento', chave('Enquadramento')],
  ['crop_zoom_tracking', chave('Zoom e acompanhamento')],
  ['tipografia_hierarquia', chave('Tipografia')],
  ['cor_luz', chave('Cor e luz')],
  ['legendas', chave('Legendas na tela')],
  ['elementos_insercoes', chave('Elementos e inserções')],
  ['transicoes', chave('Planos e transições')],
  ['composicao_camadas', chave('Composição e camadas')],
  ['alfa_3d', chave('Recorte e 3D')],
  ['ritmo_pausas', chave('Ritmo e pausas')],
  ['audio_musica_sfx', chave('Áudio')],
  ['fala_movimento', chave('Fala e corte')],
]);

// biome-ignore format: one line a row
const REF_STATUS = new Map([
  ['observado', { rot: chave('Medido'), aspecto: 'ok', dica: chave('uma ferramenta mediu isto, com evidência') }],
  ['inferido', { rot: chave('Inferido'), aspecto: 'alerta', dica: chave('plausível, mas o que não prova está declarado') }],
  ['nao_verificavel', { rot: chave('Não verificável'), aspecto: '', dica: chave('nenhuma ferramenta local consegue ver isto') }],
]);

/**
 * The coverage rows are built from these keys and in this order, not from whatever parts the
 * recipe happens to name.
 */
const REF_COBERTURA = { visual: chave('Imagem'), audio: chave('Áudio'), transcription: chave('Fala') };

const REF_COB_STATUS = new Map([
  ['completa', chave('completa')],
  ['parcial', chave('parcial')],
  ['indisponivel', chave('indisponível')],
  ['nao_aplicavel', chave('não se aplica')],
]);

/**
 * Keys are the field names read from a rule, and their order is the reading order on the page:
 * when, what to do, how to check it.
 */
const PARTES_DA_REGRA = {
  trigger: chave('Quando'),
  action: chave('Fazer'),
  validation: chave('Como verificar'),
};

/**
 * Replaces whatever `alvo` held, so another package can be drawn into the same element. The
 * sentences belong to this one package: `dizer` is built once from its `frases` and handed to the
 * helpers, which would otherwise show the engine's wording as it stands.
 */
export function mostrarPacoteReferencia(alvo: HTMLElement, pacote: ComFrases<PacoteDeReferencia>): void {
  const { reference, coverage, findings, reusable_rules } = registro(pacote.receita);
  const dizer = dizerFrases(pacote.frases);
  const coberturas = Object.entries(REF_COBERTURA).map(([parte, nome]) =>
    cobertura(T(nome), registro(registro(coverage)[parte]), dizer),
  );
  alvo.replaceChildren(
    literal(titulo(registro(reference)), 'h2'),
    secao(T('O que foi coberto'), coberturas),
    secao(
      T('O que a referência mostra'),
      registros(findings).map((lido) => achado(lido, dizer)),
    ),
    secao(
      T('Regras que dá para reaproveitar'),
      registros(reusable_rules).map((lida) => regra(lida, dizer)),
    ),
    botoes(pacote),
    dica(
      T(
        'Não há fala, marca, oferta nem arquivo da referência para reutilizar: o pacote guarda só a função de cada decisão.',
      ),
    ),
  );
}

/**
 * Joins what is known of the file into one heading. A width of 1080, a height of 1920 and 30 fps
 * end it with "1080×1920 · 30 fps". Without a name, the id stands first.
 */
function titulo({ media_name, id, duration_s, width_px, height_px, fps }: Registro): string {
  const partes = [
    escrito(media_name) || escrito(id),
    mmss(numero(duration_s)),
    width_px && `${escrito(width_px)}×${escrito(height_px)}`,
    fps && `${escrito(fps)} fps`,
  ];
  // Missing fields have become undefined, 0 or an empty string by now. Dropping them before the
  // join keeps separators from standing next to each other.
  return partes.filter(Boolean).join(' · ');
}

function secao(nome: string, linhas: HTMLElement[]): HTMLElement {
  return grupo(nome, el('ul', { class: 'revisao' }, ...linhas));
}

function cobertura(nome: string, { status, limitations }: Registro, dizer: Dizer): HTMLElement {
  const selo = el('span', { class: 'selo' }, rotulo(REF_COB_STATUS, status));
  return el('li', {}, el('b', {}, nome), selo, limites(limitations, dizer));
}

/**
 * A status outside `REF_STATUS` still gives a row: its raw text becomes the label, and there is
 * neither a hint nor an extra class. The statement goes through `dizer` first, so one that the
 * package has no sentence for appears as the recipe wrote it.
 */
function achado({ category, status, statement, limitations }: Registro, dizer: Dizer): HTMLElement {
  const conhecido = REF_STATUS.get(escrito(status));
  const selo = el(
    'span',
    { class: classes('selo', conhecido?.aspecto), title: conhecido && T(conhecido.dica) },
    conhecido ? T(conhecido.rot) : escrito(status),
  );
  const nome = el('b', {}, rotulo(REF_CATEGORIAS, category));
  return el('li', {}, nome, selo, literal(dizer(escrito(statement)), 'p'), limites(limitations, dizer));
}

/**
 * Draws the three parts whether or not the rule fills them, so an empty one still shows its
 * heading.
 */
function regra(lida: Registro, dizer: Dizer): HTMLElement {
  const partes = Object.entries(PARTES_DA_REGRA).map(([campo, nome]) =>
    el('p', {}, el('i', {}, comRotulo(T(nome), '')), literal(dizer(escrito(lida[campo])))),
  );
  // The scope is a code, not a translated text: "a_b" is shown as "a b", and `translate: 'no'`
  // asks the browser's own translation to leave it alone.
  const alcance = el('span', { class: 'selo', translate: 'no' }, escrito(lida.scope).replaceAll('_', ' '));
  return el('li', {}, literal(escrito(lida.id), 'b'), alcance, ...partes);
}

/** A value that the table doesn't know is shown as it comes. */
function rotulo(tabela: ReadonlyMap<string, string>, valor: unknown): string {
  const nome = tabela.get(escrito(valor));
  return nome ? T(nome) : escrito(valor);
}

/**
 * Gives false instead of an element when there is no list or an empty one, so that no blank small
 * line is drawn. Two limits "a" and "b" become "a · b", each worded on its own before they are
 * joined.
 */
function limites(lista: unknown, dizer: Dizer): Filho {
  if (!Array.isArray(lista) || !lista.length) return false;
  return literal(lista.map((limite) => dizer(escrito(limite))).join(' · '), 'small');
}

function botoes({ id, pasta, prompt }: PacoteDeReferencia): HTMLElement {
  // Lives as long as these buttons do; drawing the package again starts with a fresh flag.
  let aplicando = false;
  const aplicar = async (): Promise<void> => {
    // The dialog stays open until the engine has answered, and a double click would apply the look twice.
    if (aplicando) return;
    // Must be set before the await: a second click can run while the first one waits, and it has
    // to find the flag up.
    aplicando = true;
    await aplicarCaraAoClipe(id);
    aplicando = false;
  };
  const copiar = async (): Promise<void> =>
    aviso((await copiarTexto(prompt)) ? T('prompt copiado') : T('não consegui copiar'));
  // Names the recipe file inside the package folder, not the folder itself.
  const revelar = () => ouAvisar(pedir('GET /api/revelar', { f: `${pasta}/receita-visual.json` }));
  return acoes(
    botao(T('Aplicar essa cara ao clipe selecionado'), aplicar, { acento: true }),
    botao(T('Copiar o prompt de recriação'), copiar),
    botao(T('Mostrar a pasta do pacote'), revelar),
  );
}
