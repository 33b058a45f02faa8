// The tab "Chaves": a clip's motion over time, and the curve of each segment. Values are set in the tab "Clipe".

import { CAMPOS, type Campo, firmarChave, instanteVisto } from '../../comum/chaves.ts';
import { type Chave, type Clipe, duracaoNaTimeline, type NomeDeCurva } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T } from '../i18n.ts';
import { classes, el, svg } from '../kit/el.ts';
import { chavesNoPalco, curvaDaChave, tempoNoClipe } from '../previa/efeitos.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { chavesNaAgulha, criarChave, irParaChave, removerChaves } from './acoes-de-chave.ts';
import { bloco } from './bloco.ts';
import { type ClipeAberto, emUmPasso } from './edicao.ts';
import { AREA, tracarGrafico } from './grafico.ts';
import { botao, dica } from './linhas.ts';

/**
 * The record type demands a label for each `Campo`, so a new field fails to compile until it is
 * named here. The order of the buttons comes from `CAMPOS`, not from this object.
 */
const CAMPOS_CHAVE: Readonly<Record<Campo, string>> = {
  escala: chave('Escala'),
  x: chave('Posição X'),
  y: chave('Posição Y'),
  rotacao: chave('Giro'),
  opacidade: chave('Opacidade'),
};

/** Each is drawn in a box of 36 by 24. */
const CURVAS: readonly { id: NomeDeCurva; nome: string; desenho: string }[] = [
  { id: 'linear', nome: chave('Linear'), desenho: 'M3 21L33 3' },
  { id: 'entrar', nome: chave('Entrar'), desenho: 'M3 21C18 21 33 12 33 3' },
  { id: 'sair', nome: chave('Sair'), desenho: 'M3 21C3 12 18 3 33 3' },
  { id: 'ambos', nome: chave('Ambos'), desenho: 'M3 21C18 21 18 3 33 3' },
];

/**
 * Rebuilt from the clip and `APP` at each paint; nothing is kept here between paints.
 */
export function inspetorChaves(aberto: ClipeAberto): HTMLElement[] {
  const { c } = aberto;
  const lista = chavesAVista(c);
  if (!lista.length) return [convite(aberto)];
  const variam = CAMPOS.filter((campo) => varia(c, campo));
  // A field the person picked wins, even where this clip doesn't vary it. Otherwise the first one
  // that varies is shown, so a clip that only slides sideways opens on `x`, and one whose keys are
  // all equal opens on the scale.
  const mostrado = APP.campoChave ?? variam[0] ?? 'escala';
  return [
    bloco(chave('Chaves'), escolhaDoCampo(mostrado, variam), grafico(c, mostrado)),
    bloco(
      chave('Curva de cada trecho'),
      ...lista.map((uma) => trecho(aberto, uma, uma === lista.at(-1))),
      dica(
        T(
          'Linear anda igual o tempo todo · Entrar começa devagar · Sair freia na chegada · Ambos acelera e freia (o mais natural).',
        ),
      ),
    ),
  ];
}

/**
 * Stands in place of the whole tab while the clip has no keys in view.
 */
function convite(aberto: ClipeAberto): HTMLElement {
  return bloco(
    chave('Chaves'),
    dica(
      T(
        'Este clipe ainda não se mexe. Leve a agulha, toque em "Criar chave aqui", mova a agulha e mude a escala ou a posição no Clipe — vira movimento.',
      ),
    ),
    botao(chave('Criar chave aqui'), () => criarChave(aberto), { classe: 'acento' }),
  );
}

function varia(c: Clipe, campo: Campo): boolean {
  const valores = chavesNoPalco(c).map((uma) => uma[campo]);
  // The tolerance keeps rounding noise from counting as motion: 1 and 1.00005 don't vary, 1 and
  // 1.2 do. With no keys the difference is minus infinity, which gives false. The same threshold
  // serves all fields, whatever their unit.
  return Math.max(...valores) - Math.min(...valores) > 0.0001;
}

function escolhaDoCampo(mostrado: Campo, variam: readonly Campo[]): HTMLElement {
  const botoes = CAMPOS.map((campo) => {
    // Changes only what the inspector shows, so it takes no undo step, but it needs the repaint
    // because the graph is drawn from `APP.campoChave`.
    const mostrar = (): void => {
      APP.campoChave = campo;
      VISTAS.pintarInspetor();
    };
    const classe = variam.includes(campo) && 'varia';
    return botao(CAMPOS_CHAVE[campo], mostrar, { ligado: campo === mostrado, classe });
  });
  return el('div', { class: 'fila campos-chave' }, ...botoes);
}

function grafico(c: Clipe, campo: Campo): SVGElement {
  const { largura, altura, margem } = AREA;
  // The floor of 0.01 keeps the time span above zero when the clip's duration is zero.
  const traco = tracarGrafico(chavesNoPalco(c), campo, Math.max(0.01, duracaoNaTimeline(c)), tempoNoClipe(c));
  // The drawing stretches to its box without keeping proportions. Each key is a square of 10
  // centred on its point and turned by 45 degrees: for a key at 50, 20 it starts at 45, 15 and
  // turns around 50, 20, which gives a diamond.
  return svg(
    'svg',
    {
      class: 'grafico',
      viewBox: `0 0 ${largura} ${altura}`,
      preserveAspectRatio: 'none',
      role: 'img',
      'aria-label': T('curva da propriedade ao longo do clipe'),
    },
    ...[margem, altura - margem].map((y) =>
      svg('path', { class: 'guia', d: `M${margem} ${y}H${largura - margem}` }),
    ),
    svg('polyline', { points: traco.linha.map(({ x, y }) => `${x},${y}`).join(' ') }),
    svg('path', { class: 'agulha', d: `M${traco.agulha} 0V${altura}` }),
    ...traco.chaves.map(({ x, y }) =>
      svg('rect', { x: x - 5, y: y - 5, width: 10, height: 10, transform: `rotate(45 ${x} ${y})` }),
    ),
  );
}

/** The last key starts no segment, and so has no curve. */
function trecho(aberto: ClipeAberto, uma: Chave, ultima: boolean): HTMLElement {
  // Keys are compared by identity, here and in `removerChaves`. A copy of a key would never be
  // marked as under the needle, and its delete button would remove nothing.
  const { c } = aberto;
  return el(
    'div',
    { class: classes('trecho-chave', chavesNaAgulha(c).includes(uma) && 'aqui') },
    botao('◆', () => irParaChave(c, uma), { nome: chave('levar a agulha até esta chave') }),
    el('span', { class: 'instante' }, `${instanteVisto(uma, duracaoNaTimeline(c)).toFixed(2)} s`),
    ultima ? el('span', { class: 'dica' }, T('fim do movimento')) : escolhaDaCurva(aberto, uma),
    botao('×', () => removerChaves(aberto, [uma]), { nome: chave('apagar esta chave') }),
  );
}

/**
 * The curve belongs to the key that starts the segment, so a choice here shapes the way from this
 * key to the next.
 */
function escolhaDaCurva({ trilha, c }: ClipeAberto, uma: Chave): HTMLElement {
  const opcoes = CURVAS.map(({ id, nome, desenho }) => {
    const escolher = () =>
      emUmPasso(trilha, chave('curva da chave'), () => {
        // Runs inside the same step as the change of curve, so one undo takes back both.
        firmarChave(c.chaves ?? [], uma, duracaoNaTimeline(c));
        // `ambos` is stored as a key without `curva`. Code that reads the field directly must
        // expect it to be absent, which is why the current choice is read through `curvaDaChave`.
        if (id === 'ambos') delete uma.curva;
        else uma.curva = id;
      });
    const atual = id === curvaDaChave(uma);
    return el(
      'button',
      { role: 'radio', 'aria-checked': atual, title: T(nome), 'aria-label': T(nome), onclick: escolher },
      svg('svg', { viewBox: '0 0 36 24', 'aria-hidden': 'true' }, svg('path', { d: desenho })),
    );
  });
  return el(
    'div',
    { class: 'opcoes', role: 'radiogroup', 'aria-label': T('curva até a próxima chave') },
    ...opcoes,
  );
}
