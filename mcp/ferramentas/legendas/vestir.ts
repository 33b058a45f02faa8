// Gives the captions that are there another look. Their words and times stay, which the person may have corrected.

import { criarDonoDeCartela, ehLegenda, falasDe, formatoDasLegendas } from '../../../comum/cartelas.ts';
import { type ClipeNaTrilha, vinculadosA } from '../../../comum/clipes.ts';
import { acendePalavras } from '../../../comum/legendas.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { type Cartela, type Clipe, emComum, type Projeto, trechoDoClipe } from '../../../comum/projeto.ts';
import { avisos, contarSobrepostos, porNoQuadro, trilhasDeTexto } from '../../projeto.ts';

/** The fields of a card by the arguments that set them. */
const CAMPOS = {
  estilo: 'animacao',
  sfx: 'sfx',
  cor: 'cor',
  corAtiva: 'corAtiva',
  tamanho: 'tamanho',
  posicao: 'posicao',
} as const;

type Argumento = keyof typeof CAMPOS;

type Visual = Pick<Cartela, (typeof CAMPOS)[Argumento]> & Partial<Pick<Cartela, 'deslocaX' | 'deslocaY'>>;
type Legendados = Map<Clipe, Cartela[]>;

/** Without a place: that depends on what else is written there. */
export const VISUAL_PADRAO: Omit<Visual, 'posicao'> = {
  ...{ animacao: 'karaoke', sfx: 'nenhum', cor: '#FFFFFF', corAtiva: '#C6FF00', tamanho: 1 },
};

/** What a call names of the look. A named place is where the captions go, also those that were dragged elsewhere. */
export function visualDe(args: { [campo in Argumento]?: string | number | undefined }): Partial<Visual> {
  const pedidos = (Object.keys(CAMPOS) as Argumento[]).filter((campo) => args[campo] !== undefined);
  return {
    ...Object.fromEntries(pedidos.map((campo) => [CAMPOS[campo], args[campo]])),
    ...(args.posicao !== undefined && { deslocaX: 0, deslocaY: 0 }),
  };
}

/** Of a single word at a time, it is always the one that is said: its colour is that of the text, unless a call names both. */
export function comCorDaDita(visual: Partial<Visual>, palavras: number | undefined): Partial<Visual> {
  const { cor, corAtiva = cor } = visual;
  return palavras === 1 && corAtiva !== undefined ? { ...visual, corAtiva } : visual;
}

/** Tells whether any caption writes what a clip says. The last one of the clip before may stay on over it. */
export function quemTemLegenda(projeto: Projeto): (clipe: Clipe) => boolean {
  const legendas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(ehLegenda));
  const falas = legendas.flatMap(falasDe);
  return (clipe) => falas.some((fala) => arredondar(emComum(fala, trechoDoClipe(clipe)), 3) > 0);
}

/**
 * The captions of these clips, whoever made them, by the clips that have any. None at all where the look draws them in
 * another way: its cards hold other words.
 */
export function legendasParaVestir(
  projeto: Projeto,
  alvos: readonly ClipeNaTrilha[],
  { animacao }: Partial<Visual>,
): Legendados {
  const donoDe = criarDonoDeCartela(projeto, alvos[0]?.trilha);
  const legendas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(ehLegenda));
  const donos = new Map(legendas.map((legenda) => [legenda, donoDe(legenda)?.clipe]));
  const legendados = alvos.flatMap(({ clipe }): [Clipe, Cartela[]][] => {
    const seus = new Set([clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]);
    const suas = legendas.filter((legenda) => seus.has(donos.get(legenda)!));
    // Those of a file beside them are in another language.
    const daFala = suas.filter(({ origem }) => origem !== 'srt');
    return suas.length ? [[clipe, daFala.length ? daFala : suas]] : [];
  });
  const cabe = ({ palavras }: Cartela): boolean =>
    animacao === undefined || acendePalavras(animacao) === (palavras !== null);
  return new Map(legendados.every(([, suas]) => suas.every(cabe)) ? legendados : []);
}

/** Answers what to tell. */
export async function vestir(
  projeto: Projeto,
  legendados: Legendados,
  pedido: Partial<Visual>,
): Promise<string | undefined> {
  const legendas = [...legendados.values()].flat();
  const visual = comCorDaDita(pedido, formatoDasLegendas(legendas)?.palavras);
  const { posicao, ...outros } = visual;
  for (const legenda of legendas) Object.assign(legenda, outros);
  const nomes = Object.entries(CAMPOS).flatMap(([nome, campo]) => (campo in visual ? nome : []));
  return avisos(
    `${legendas.length} legenda(s) que já estavam no projeto ficaram, com os textos e tempos delas, e receberam: ${nomes.join(', ')}`,
    posicao
      ? await porNoQuadro(projeto, legendas, { posicao, usual: posicao })
      : await contarSobrepostos(projeto, legendas),
  );
}
