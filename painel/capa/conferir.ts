// The cover check: will this cover work in a feed? Its texts are translation keys, which the dialog translates.

import type { MedidaDeQuadro } from '../../comum/api.ts';
import type { EstiloDeCapa, FormatoDeCapa } from '../../comum/capa.ts';
import { chave } from '../i18n.ts';
import { hexRgb, luminancia, razao } from './contraste.ts';
import { ARREDONDAMENTO, areaEmComum, caixaDoRosto, type Retangulo, type Rosto, ZONAS } from './zonas.ts';

/** What the drawing found out about a cover. */
export type MedidasDaCapa = {
  W: number;
  H: number;
  formato: FormatoDeCapa;
  estilo: EstiloDeCapa;
  corTexto: string;
  /** In the title. */
  palavras: number;
  /** The text block in pixels; null when none was drawn. */
  caixa: Retangulo | null;
  /** The title's size in pixels. */
  corpo: number;
  /** As fractions of the cover. */
  rosto: Rosto | null;
  quadro: Pick<MedidaDeQuadro, 'brilho' | 'borrao'> | null;
};

/** A list stands for several labels, each of them a key too. */
type Valores = Readonly<Record<string, string | number | readonly string[]>>;

export type ItemDaConferencia = { id: string; ok: boolean; rot: string; det: string; vars?: Valores };

export type Conferencia = { itens: ItemDaConferencia[]; veredito: 'APROVADA' | 'AJUSTAR' | 'SEM TEXTO' };

/** The width of a cover in a list of videos on a phone. */
const MINIATURA = 320;

/** What the player may cover, as a share of the cover, and the title of a face. */
const COBERTO = { zona: 0.002 + ARREDONDAMENTO, rosto: 0.15 + ARREDONDAMENTO } as const;

export function conferir(m: MedidasDaCapa): Conferencia {
  if (!m.caixa || m.estilo === 'limpo' || m.palavras <= 0) {
    const det = m.estilo === 'limpo' ? chave('estilo "sem texto"') : chave('escreva um título');
    return { itens: [{ id: 'texto', ok: false, rot: chave('Sem título'), det }], veredito: 'SEM TEXTO' };
  }
  const { x, y, w, h } = m.caixa;
  const texto = { x: x / m.W, y: y / m.H, w: w / m.W, h: h / m.H };
  const itens = [
    contraste(m),
    tamanho(m),
    zonas(m, texto),
    ...(m.rosto ? [rosto(m.rosto, texto)] : []),
    comprimento(m),
    ...quadro(m),
  ];
  return { itens, veredito: itens.every(({ ok }) => ok) ? 'APROVADA' : 'AJUSTAR' };
}

/** Against black: both the outline and the dark band are. */
function contraste({ estilo, corTexto }: MedidasDaCapa): ItemDaConferencia {
  const item = { id: 'contraste', rot: chave('Contraste do texto') };
  // The block's text is black on the accent colour.
  if (estilo === 'bloco') return { ...item, ok: true, det: chave('bloco de cor atrás') };
  const r = razao(luminancia(hexRgb(corTexto)), 0);
  const ok = r >= 7;
  const [bom, ruim] =
    estilo === 'faixa'
      ? [chave('faixa escura atrás'), chave('{r}:1 — o texto é escuro demais para a faixa escura')]
      : [chave('{r}:1 com o contorno'), chave('{r}:1 com o contorno — escolha uma cor de texto mais clara')];
  return { ...item, ok, det: ok ? bom : ruim, vars: { r: r.toFixed(1) } };
}

function tamanho({ corpo, W }: MedidasDaCapa): ItemDaConferencia {
  const n = (corpo * MINIATURA) / W;
  const ok = n >= 10;
  return {
    id: 'feed',
    ok,
    rot: chave('Legível em tamanho de celular'),
    det: ok
      ? chave('{n} px de corpo numa miniatura de 320 px')
      : chave('{n} px de corpo numa miniatura de 320 px — encurte o título'),
    vars: { n: n.toFixed(0) },
  };
}

function zonas({ formato }: MedidasDaCapa, texto: Retangulo): ItemDaConferencia {
  const todas = ZONAS[formato] ?? [];
  const z = todas.filter((zona) => areaEmComum(zona, texto) > COBERTO.zona).map(({ rot }) => rot);
  const livre = todas.length ? chave('nada coberto') : chave('este formato não tem zona coberta');
  return {
    id: 'zonas',
    ok: !z.length,
    rot: chave('Fora das zonas do player'),
    det: z.length ? chave('o texto invade: {z} (posição aproximada)') : livre,
    vars: { z },
  };
}

function rosto(medido: Rosto, texto: Retangulo): ItemDaConferencia {
  const caixa = caixaDoRosto(medido);
  const coberto = areaEmComum(texto, caixa) / Math.max(1e-6, caixa.w * caixa.h);
  const ok = coberto <= COBERTO.rosto;
  return {
    id: 'rosto',
    ok,
    rot: chave('Rosto livre'),
    det: ok ? chave('texto não cobre o rosto') : chave('o texto cobre {p}% do rosto'),
    vars: { p: (coberto * 100).toFixed(0) },
  };
}

function comprimento({ palavras: n }: MedidasDaCapa): ItemDaConferencia {
  const ok = n <= 8;
  return {
    id: 'palavras',
    ok,
    rot: chave('Título curto'),
    det: ok ? chave('{n} palavra(s)') : chave('{n} palavra(s) — até 8 lê melhor'),
    vars: { n },
  };
}

/** None for a frame that was not measured. */
function quadro({ quadro: medido }: MedidasDaCapa): ItemDaConferencia[] {
  if (!medido || medido.brilho === null) return [];
  const { brilho, borrao } = medido;
  const ok = brilho >= 28 && brilho <= 232 && (borrao === null || borrao <= 9);
  const det = ok ? chave('medido') : chave('escuro, estourado ou fora de foco — troque o quadro');
  return [{ id: 'quadro', ok, rot: chave('Quadro nítido e bem exposto'), det }];
}
