// The caption models: named looks that style a card in one step. A card stores the model's fields and never
// its id, so the model that a card wears is found by comparing them.

import { chave } from '../a-traduzir.ts';
import { acendePalavras } from '../legendas/estilos.ts';
import { TEXTO_PADRAO } from '../projeto/padroes.ts';
import type { Cartela } from '../projeto/tipos.ts';

export type ModeloDeLegenda = Pick<Cartela, 'estilo' | 'cor' | 'tamanho' | 'posicao' | 'animacao'> & {
  /** Portuguese; never copied onto a card. */
  nome: string;
  corAtiva?: string;
  /** Its animation needs a card with timed words. */
  porPalavra?: true;
  sfx?: string;
};

export const CAMPOS_DO_MODELO = [
  'estilo',
  'cor',
  'corAtiva',
  'tamanho',
  'posicao',
  'animacao',
  'porPalavra',
  'sfx',
] as const satisfies readonly (keyof ModeloDeLegenda)[];

export type CamposDoModelo = { [Campo in (typeof CAMPOS_DO_MODELO)[number]]: ModeloDeLegenda[Campo] };

const BRANCO = '#FFFFFF';
const LIMA = '#C6FF00';

/** In the order of the gallery. No two agree on all of `CAMPOS_DO_MODELO`. */
export const ESTILOS_LEGENDA = {
  karaoke: porPalavra(chave('Karaokê'), 'karaoke'),
  destaque: porPalavra(chave('Destaque'), 'destaque'),
  pop: porPalavra(chave('Pop'), 'pop'),
  impacto: porPalavra(chave('Impacto'), 'impacto', { cor: LIMA }),
  onda: porPalavra(chave('Onda'), 'onda'),
  elastico: porPalavra(chave('Elástico'), 'elastico', { tamanho: 1.02 }),
  slide: porPalavra(chave('Slide'), 'deslizar', { tamanho: 1.02 }),
  cinema: porPalavra(chave('Cinemático'), 'cinema', { corAtiva: BRANCO, tamanho: 1.1 }),
  neonpulse: porPalavra(chave('Neon pulsante'), 'neon', { sfx: 'respirar' }),
  chicote: porPalavra(chave('Chicote'), 'vultren', { sfx: 'chicote' }),
  carimbo: porPalavra(chave('Carimbo'), 'impacto', { tamanho: 1.05, sfx: 'carimbo' }),
  orbita: porPalavra(chave('Órbita'), 'pop', { sfx: 'orbita' }),
  soco: porPalavra(chave('Soco'), 'impacto', { tamanho: 1.05, sfx: 'soco' }),
  tremor: porPalavra(chave('Tremor'), 'destaque', { sfx: 'tremor' }),
  quica: porPalavra(chave('Quica'), 'pop', { sfx: 'mola' }),
  glitch: porPalavra(chave('Glitch'), 'karaoke', { sfx: 'glitch' }),
  adesivo: porPalavra(chave('Adesivo'), 'adesivo'),
  salto: porPalavra(chave('Salto'), 'salto'),
  virar: porPalavra(chave('Virar'), 'virar'),
  acumular: porPalavra(chave('Acumular'), 'acumular'),
  digitar: porPalavra(chave('Digitar'), 'digitar'),
  preencher: porPalavra(chave('Preencher'), 'preencher'),
  tarja: porPalavra(chave('Tarja'), 'tarja'),
  cascata: porPalavra(chave('Cascata'), 'cascata'),
  girar: porPalavra(chave('Girar'), 'girar'),
  queda: porPalavra(chave('Queda'), 'queda'),
  varrer: porPalavra(chave('Varrer'), 'varrer'),
  pulsar: porPalavra(chave('Pulsar'), 'pulsar'),
  piscar: porPalavra(chave('Piscar'), 'piscar'),
  cortina: porPalavra(chave('Cortina'), 'cortina'),
  iris: porPalavra(chave('Íris'), 'iris'),
  gigante: porPalavra(chave('Gigante'), 'gigante'),
  extrusao: porPalavra(chave('Extrusão'), 'extrusao'),
  letras: porPalavra(chave('Letras'), 'letras'),
  brilho: porPalavra(chave('Brilho‖da legenda'), 'brilho'),
  carimbar: porPalavra(chave('Carimbar'), 'carimbar'),
  persiana: porPalavra(chave('Persiana'), 'persiana'),
  bolha: porPalavra(chave('Bolha'), 'bolha'),
  eco: porPalavra(chave('Eco'), 'eco'),
  viral: inteiro(chave('Viral'), 'surgir', { tamanho: 1.05 }),
  amarelo: inteiro(chave('Destaque'), 'surgir', { cor: '#F2C94C', tamanho: 1.05 }),
  caixa: inteiro(chave('Caixa'), 'nenhuma', { estilo: 'caixa', tamanho: 0.72, posicao: 'baixo' }),
  legenda: inteiro(chave('Clássica'), 'nenhuma', { estilo: 'sombra', tamanho: 0.62, posicao: 'baixo' }),
  titulo: inteiro(chave('Título'), 'subir', { tamanho: 1.5, posicao: 'topo' }),
  maquina: inteiro(chave('Datilografia'), 'maquina', { estilo: 'sombra', cor: '#C6E82E', tamanho: 0.9 }),
};

/** An id that the table doesn't have is `karaoke`. */
export function modeloDeLegenda(id: string): ModeloDeLegenda {
  return Object.entries(ESTILOS_LEGENDA).find(([nome]) => nome === id)?.[1] ?? ESTILOS_LEGENDA.karaoke;
}

/** All eight keys, also those that the model leaves out: assigned onto a card, these clear its own values. */
export function camposDoModelo(id: string): CamposDoModelo {
  const { estilo, cor, corAtiva, tamanho, posicao, animacao, porPalavra, sfx } = modeloDeLegenda(id);
  return { estilo, cor, corAtiva, tamanho, posicao, animacao, porPalavra, sfx };
}

/** A copy of the card in the model's look and place. An empty `fonte` is the system's. */
export function comModelo(cartela: Readonly<Cartela>, id: string, fonte = cartela.fonte): Cartela {
  const { animacao, posicao, ...campos } = camposDoModelo(id);
  const lugar = lugarDeNome(posicao);
  return Object.assign(comAnimacao(cartela, animacao), campos, lugar, { fonte });
}

/** A named place is where a card goes, also one that was dragged elsewhere. */
export function lugarDeNome(posicao: string): Pick<Cartela, 'posicao' | 'deslocaX' | 'deslocaY'> {
  return { posicao, deslocaX: 0, deslocaY: 0 };
}

/** A copy that moves like this. An animation that lights up word by word is given the words of a spoken card. */
export function comAnimacao(cartela: Readonly<Cartela>, animacao: string): Cartela {
  const { palavras, _ditas } = cartela;
  const acende = acendePalavras(animacao) && !palavras && _ditas;
  return { ...cartela, animacao, ...(acende && { palavras: _ditas, _ditas: undefined }) };
}

/**
 * The id of the model that the card wears, if any, in whatever place. An absent field counts as the card's default, because
 * opening a project fills those in.
 */
export function modeloDaCartela(cartela: Readonly<Partial<Cartela>>): string | null {
  const veste = (modelo: ModeloDeLegenda): boolean =>
    CAMPOS_DO_MODELO.every(
      (campo) =>
        campo === 'posicao' ||
        (cartela[campo] ?? TEXTO_PADRAO[campo]) === (modelo[campo] ?? TEXTO_PADRAO[campo]),
    );
  return Object.entries(ESTILOS_LEGENDA).find(([, modelo]) => veste(modelo))?.[0] ?? null;
}

function porPalavra(nome: string, animacao: string, outros: Partial<ModeloDeLegenda> = {}): ModeloDeLegenda {
  return inteiro(nome, animacao, { corAtiva: LIMA, porPalavra: true, ...outros });
}

function inteiro(nome: string, animacao: string, outros: Partial<ModeloDeLegenda>): ModeloDeLegenda {
  return { nome, estilo: 'contorno', cor: BRANCO, tamanho: 1, posicao: 'centro', animacao, ...outros };
}
