// Every way in which a caption can be animated: the values of a card's `animacao`, in the order of every
// listing.

import { chave } from '../a-traduzir.ts';

type Estilo = {
  nome: string;
  /** How the spoken word stands out: by colour, by a box behind it, by a glow around it. */
  destaque: 'cor' | 'caixa' | 'halo';
  /** Size of the spoken word beside the others. */
  escala: number;
};

/** The whole card is one image, drawn anew for each word that lights up. */
export type EstiloClassico = Estilo & {
  entrada: 'nenhuma' | 'escala' | 'subir' | 'mola' | 'deslizar' | 'zoom';
  /** Only the spoken word is shown. */
  umaPorVez?: true;
  /** Text size as a fraction of the frame's width, where it isn't the usual one. */
  corpo?: number;
  /** Factor on the width of the outline. */
  contorno?: number;
  /** Corners of the box, as a fraction of the text size. */
  raio?: number;
};

/** Every word is an image of its own. */
export type EstiloPorPalavra = Estilo & {
  motor: 'palavra';
  entrada: EntradaDePalavra;
  /** What stands in on a machine that can't draw single words. */
  reserva: keyof typeof CLASSICOS;
  /** Words come as they are spoken, and stay. */
  acumula?: true;
  /** Corners of the box, as a fraction of its height. */
  raio?: number;
  /** The widest tilt, in degrees. */
  giroMax?: number;
};

export type EntradaDePalavra =
  | 'adesivo'
  | 'salto'
  | 'virar'
  | 'digitar'
  | 'preencher'
  | 'tarja'
  | 'cascata'
  | 'girar'
  | 'queda'
  | 'varrer'
  | 'pulsar'
  | 'piscar'
  | 'cortina'
  | 'iris'
  | 'gigante'
  | 'extrusao'
  | 'letras'
  | 'brilho'
  | 'carimbar'
  | 'persiana'
  | 'bolha'
  | 'eco';

/** Animations of the card as one text, which need no word timings. */
export const ANIMACOES_INTEIRAS = [
  chave('nenhuma'),
  chave('surgir'),
  chave('subir'),
  chave('maquina'),
] as const;

const CLASSICOS = {
  karaoke: classico(chave('Karaokê · palavra acende'), 'cor', 1, 'nenhuma'),
  destaque: classico(chave('Destaque · caixa na palavra'), 'caixa', 1, 'nenhuma'),
  pop: classico(chave('Pop · palavra cresce'), 'cor', 1.18, 'escala'),
  impacto: classico(chave('Impacto · uma palavra enorme'), 'cor', 1, 'escala', {
    umaPorVez: true,
    corpo: 0.135,
  }),
  onda: classico(chave('Onda · palavras sobem'), 'cor', 1, 'subir'),
  vultren: classico(chave('Vultren · cresce com contorno grosso'), 'cor', 1.3, 'escala', { contorno: 1.8 }),
  capsula: classico(chave('Cápsula · pílula na palavra'), 'caixa', 1.04, 'nenhuma', { raio: 0.62 }),
  neon: classico(chave('Neon · palavra brilha'), 'halo', 1.12, 'escala'),
  elastico: classico(chave('Elástico · palavra quica ao entrar'), 'cor', 1.22, 'mola', { contorno: 1.4 }),
  deslizar: classico(chave('Slide · desliza e freia'), 'cor', 1.08, 'deslizar', { contorno: 1.2 }),
  cinema: classico(chave('Cinemático · aproxima suave'), 'cor', 1, 'zoom', { umaPorVez: true }),
};

const POR_PALAVRA = {
  adesivo: porPalavra(chave('Adesivo · entra em escala real'), 1.12, 'adesivo', 'pop'),
  salto: porPalavra(chave('Salto · soca e assenta'), 1.12, 'salto', 'vultren'),
  virar: porPalavra(chave('Virar · a palavra desdobra'), 1.08, 'virar', 'pop'),
  acumular: porPalavra(chave('Acumular · as palavras ficam'), 1.1, 'adesivo', 'karaoke', { acumula: true }),
  digitar: porPalavra(chave('Digitar · letra a letra'), 1, 'digitar', 'karaoke', { acumula: true }),
  preencher: porPalavra(chave('Preencher · a palavra se pinta'), 1, 'preencher', 'karaoke'),
  tarja: porPalavra(chave('Tarja · a caixa desliza'), 1, 'tarja', 'destaque', {
    destaque: 'caixa',
    raio: 0.3,
  }),
  cascata: porPalavra(chave('Cascata · entram em sequência'), 1.1, 'cascata', 'onda'),
  girar: porPalavra(chave('Girar · entra inclinada'), 1.1, 'girar', 'pop', { giroMax: 25 }),
  queda: porPalavra(chave('Queda · cai e achata'), 1.1, 'queda', 'onda'),
  varrer: porPalavra(chave('Varrer · vem da direita'), 1.08, 'varrer', 'deslizar'),
  pulsar: porPalavra(chave('Pulsar · bate no ritmo'), 1.1, 'pulsar', 'karaoke'),
  piscar: porPalavra(chave('Piscar · neon que tremula'), 1.08, 'piscar', 'neon'),
  cortina: porPalavra(chave('Cortina · revela de baixo'), 1.08, 'cortina', 'onda'),
  iris: porPalavra(chave('Íris · abre do centro'), 1.08, 'iris', 'karaoke'),
  gigante: porPalavra(chave('Gigante · chega enorme'), 1.1, 'gigante', 'vultren', { giroMax: 6 }),
  extrusao: porPalavra(chave('Extrusão · relevo 3D'), 1.1, 'extrusao', 'vultren'),
  letras: porPalavra(chave('Letras · uma por vez'), 1.1, 'letras', 'pop'),
  brilho: porPalavra(chave('Brilho · feixe que varre'), 1.1, 'brilho', 'neon'),
  carimbar: porPalavra(chave('Carimbar · bate e gira'), 1.12, 'carimbar', 'vultren', { giroMax: 8 }),
  persiana: porPalavra(chave('Persiana · lâminas'), 1.08, 'persiana', 'karaoke'),
  bolha: porPalavra(chave('Bolha · mola elástica'), 1.12, 'bolha', 'elastico'),
  eco: porPalavra(chave('Eco · fantasma que dobra'), 1.1, 'eco', 'pop'),
};

/** The animations that light up word by word; they need a card with `palavras`. */
export const ESTILOS: Readonly<Record<string, EstiloClassico | EstiloPorPalavra>> = {
  ...CLASSICOS,
  ...POR_PALAVRA,
};

/** Whether captions with this animation are drawn word by word, and not as a whole. */
export const acendePalavras = (animacao: string): boolean => Object.hasOwn(ESTILOS, animacao);

/** Any other id is drawn as `karaoke`. */
export const estiloDaLegenda = (animacao: string): EstiloClassico | EstiloPorPalavra =>
  (acendePalavras(animacao) && ESTILOS[animacao]) || CLASSICOS.karaoke;

export const estiloDeReserva = (estilo: EstiloPorPalavra): EstiloClassico => CLASSICOS[estilo.reserva];

function classico(
  nome: string,
  destaque: EstiloClassico['destaque'],
  escala: number,
  entrada: EstiloClassico['entrada'],
  outros: Partial<EstiloClassico> = {},
): EstiloClassico {
  return { nome, destaque, escala, entrada, ...outros };
}

function porPalavra(
  nome: string,
  escala: number,
  entrada: EntradaDePalavra,
  reserva: keyof typeof CLASSICOS,
  outros: Partial<EstiloPorPalavra> = {},
): EstiloPorPalavra {
  return { motor: 'palavra', nome, destaque: 'cor', escala, entrada, reserva, ...outros };
}
