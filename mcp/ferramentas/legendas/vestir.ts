// Gives the captions that are there another look. Their words and times stay, which the person may have corrected.

import { agrupar } from '../../../comum/agrupar.ts';
import { formatoDasLegendas, lugarDeNome, visualDasLegendas } from '../../../comum/cartelas.ts';
import { acendePalavras, estiloDaLegenda } from '../../../comum/legendas.ts';
import type { Cartela, Projeto } from '../../../comum/projeto.ts';
import { avisos, contarSobrepostos, exigirCartelasSoltas, porNoQuadro } from '../../projeto.ts';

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

/** Without a place: that depends on what else is written there. */
export const VISUAL_PADRAO: Omit<Visual, 'posicao'> = {
  animacao: 'karaoke',
  sfx: 'nenhum',
  cor: '#FFFFFF',
  corAtiva: '#C6FF00',
  tamanho: 1,
};

/** What a call names of the look. */
export function visualDe(args: { [campo in Argumento]?: string | number | undefined }): Partial<Visual> {
  const pedidos = (Object.keys(CAMPOS) as Argumento[]).filter((campo) => args[campo] !== undefined);
  return {
    ...Object.fromEntries(pedidos.map((campo) => [CAMPOS[campo], args[campo]])),
    ...(args.posicao !== undefined && lugarDeNome(String(args.posicao))),
  };
}

/** A look, and how many words its cards hold. */
type Feitio = Partial<Visual> & { palavras?: number | undefined };

/**
 * What a call names, with the colour of the word that is said. Where a single word is read at a time, that is the colour of
 * the text, unless a call names both. Once others stand beside it, it has to stand out again.
 */
export function comCorDaDita(pedido: Partial<Visual>, antes: Feitio, depois: Feitio): Partial<Visual> {
  const { cor, corAtiva = cor } = pedido;
  if (mostraUma(depois)) return corAtiva === undefined ? pedido : { ...pedido, corAtiva };
  const apagada = mostraUma(antes) && antes.cor === antes.corAtiva;
  return apagada ? { corAtiva: VISUAL_PADRAO.corAtiva, ...pedido } : pedido;
}

function mostraUma({ animacao = '', palavras }: Feitio): boolean {
  return palavras === 1 || 'umaPorVez' in estiloDaLegenda(animacao);
}

/** Whether captions can get this look as they are: one that draws them in another way needs cards of other words. */
export function cabemNo({ animacao }: Partial<Visual>, legendas: readonly Cartela[]): boolean {
  return (
    animacao === undefined ||
    legendas.every(({ palavras }) => acendePalavras(animacao) === (palavras !== null))
  );
}

/** Answers what to tell. */
export async function vestir(
  projeto: Projeto,
  legendas: readonly Cartela[],
  pedido: Partial<Visual>,
): Promise<string | undefined> {
  exigirCartelasSoltas(projeto, legendas);
  const { posicao, ...outros } = pedido;
  // Recorded sentences may show one word at a time where the talk shows three.
  const dados = [...agrupar(legendas, ({ _ouvidaEm }) => _ouvidaEm).values()].map((suas) => {
    const antes = { ...visualDasLegendas(suas), palavras: formatoDasLegendas(suas)?.palavras };
    const visual = comCorDaDita(outros, antes, { ...antes, ...outros });
    for (const legenda of suas) Object.assign(legenda, visual);
    return visual;
  });
  const visual = Object.assign({}, pedido, ...dados);
  const nomes = Object.entries(CAMPOS).flatMap(([nome, campo]) => (campo in visual ? nome : []));
  return avisos(
    `${legendas.length} legenda(s) que já estavam no projeto ficaram, com os textos e tempos delas, e receberam: ${nomes.join(', ')}`,
    posicao
      ? await porNoQuadro(projeto, legendas, { posicao, usual: posicao })
      : await contarSobrepostos(projeto, legendas),
  );
}
