// Gives the captions that are there another look. Their words and times stay, which the person may have corrected.

import { agrupar } from '../../../comum/agrupar.ts';
import {
  criarDonoDeCartela,
  ehLegenda,
  falasDe,
  formatoDasLegendas,
  semTraducao,
} from '../../../comum/cartelas.ts';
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
  const legendas = todasAsLegendas(projeto);
  const falas = legendas.flatMap(falasDe);
  return (clipe) => falas.some((fala) => arredondar(emComum(fala, trechoDoClipe(clipe)), 3) > 0);
}

/** But for lines that translate others. */
export function legendasDoFilme(projeto: Projeto): readonly Cartela[] {
  return semTraducao(todasAsLegendas(projeto));
}

/** The captions of these clips, whoever made them: what was heard in their own files, or else in those linked to them. */
export function legendasDosClipes(projeto: Projeto, alvos: readonly ClipeNaTrilha[]): Cartela[] {
  const donoDe = criarDonoDeCartela(projeto, alvos[0]?.trilha);
  const legendas = todasAsLegendas(projeto);
  const donos = new Map(legendas.map((legenda) => [legenda, donoDe(legenda)?.clipe]));
  const todas = alvos.flatMap(({ clipe }) => {
    const seus = new Set([clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]);
    return semTraducao(legendas.filter((legenda) => seus.has(donos.get(legenda)!)));
  });
  const arquivos = new Set(alvos.map(({ clipe }) => clipe.caminho));
  const temProprias = todas.some(({ _ouvidaEm = '' }) => arquivos.has(_ouvidaEm));
  return temProprias ? todas.filter(({ _ouvidaEm }) => !_ouvidaEm || arquivos.has(_ouvidaEm)) : todas;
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
  const { posicao, ...outros } = pedido;
  // Recorded sentences may show one word at a time where the talk shows three.
  const dados = [...agrupar(legendas, ({ _ouvidaEm }) => _ouvidaEm).values()].map((suas) => {
    const visual = comCorDaDita(outros, formatoDasLegendas(suas)?.palavras);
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

function todasAsLegendas(projeto: Projeto): Cartela[] {
  return trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(ehLegenda));
}
