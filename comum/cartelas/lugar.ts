// Keeps texts apart in the frame: which cards are titles, where a title or captions go for which nobody has named a place,
// and where a title goes when captions come to stand over it.

import type { LinhasNoQuadro, Retangulo } from '../legendas/disposicao.ts';
import { escritaComoTitulo, veioDeSrt } from '../legendas.ts';
import { LIMITES } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { ehLegenda } from './dono.ts';
import { lidasCom, mostraTextos } from './na-trilha.ts';

/** The part of the frame that a card's lines take, in the film's format or in another one; null when it shows nothing. */
export type Onde = (cartela: Cartela, formato?: string) => LinhasNoQuadro | null;

/** `deslocaY` where a hand has moved the card, and the frame would cut it off there. */
export type LugarNoQuadro = Pick<Cartela, 'posicao' | 'tamanho'> & Partial<Pick<Cartela, 'deslocaY'>>;

type Opcoes = {
  /** In the order of preference. */
  posicoes?: readonly string[];
  /** Whether the letters may be smaller above or below other cards: nobody has chosen their size. */
  encolhe?: boolean;
};

/** Places to try, from the size of the card's letters down to this one. */
type Tentativa = { posicoes: readonly string[]; menor: number; maior?: number };

/** Seconds. Cards that share less are read one after the other. */
const AO_MESMO_TEMPO = 0.1;
/** From one size to the next smaller one that is tried. */
const PASSO = 0.05;
/** Nobody can choose so small a size, but a long list in a wide frame has no room for a larger one. */
const MENOR_DESENHADA = 0.1;
const POSICOES = ['topo', 'baixo', 'centro'];

/** The cards that the film shows, from the bottom up. */
export function cartelasAVista({ trilhas }: Pick<Projeto, 'trilhas'>): Cartela[] {
  return trilhas.flatMap((trilha) => (mostraTextos(trilha) ? trilha.textos : []));
}

/**
 * Whether a card of these, which share a track, is a title: it was written as one, or typed, as by an earlier version, and
 * looks like one or is read at the same time as a caption.
 */
export function ehTitulo(cartela: Cartela, textos: readonly Cartela[]): boolean {
  if (ehLegenda(cartela)) return false;
  return (
    escritaComoTitulo(cartela) ||
    pareceTitulo(cartela) ||
    textos.some((outra) => ehLegenda(outra) && aoMesmoTempo(cartela, outra))
  );
}

/** Earlier versions marked no title, but "Título" gave it this look, which no model has. */
function pareceTitulo({ estilo, animacao, tamanho }: Cartela): boolean {
  return estilo === 'contorno' && animacao === 'nenhuma' && tamanho === 1.2;
}

/** Of these cards, those that a subtitle file tells: what is said, and not the titles. Without captions, all that is written. */
export function legendasOuTudo(cartelas: readonly Cartela[]): readonly Cartela[] {
  const legendas = cartelas.filter((uma) => uma.texto.trim() && !ehTitulo(uma, cartelas));
  return legendas.length ? legendas : cartelas;
}

/** A long text was divided into several cards, which stand in one place. */
export function partesDoTexto(cartela: Cartela, textos: readonly Cartela[]): readonly Cartela[] {
  return cartela.pedido ? textos.filter(({ pedido }) => pedido === cartela.pedido) : [cartela];
}

/** Whether both are read at the same time, and one is written over the other. */
export function ficamSobrepostas(a: Cartela, b: Cartela, onde: Onde): boolean {
  return aoMesmoTempo(a, b) && seTocam(onde(a), onde(b));
}

/** One place for all cards of a text: where it touches no other card, else the top. */
export function lugarDoTitulo(
  cartelas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  { posicoes = ['centro', 'topo', 'baixo'], encolhe = true }: Opcoes = {},
): LugarNoQuadro {
  const { tamanho } = cartelas[0]!;
  const tentativas = posicoes.map((posicao) => ({
    posicoes: [posicao],
    menor: encolhe && posicao !== 'centro' ? LIMITES.cartela.tamanho.menor : tamanho,
  }));
  return lugarLivre(cartelas, outras, onde, tentativas) ?? { posicao: 'topo', tamanho };
}

/**
 * Where new captions go that usually stand at `usual`: in the place of others only if they are read in turn with them, as
 * at a transition between their clips. A title that a hand has moved there stays.
 */
export function posicaoDasLegendas(
  novas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  usual: string,
): string {
  const juntas = lidasCom(outras)(novas);
  const ficam = outras.filter((outra) => (ehLegenda(outra) ? juntas : foiArrastada(outra)));
  if (!novas[0] || !ficam.length) return usual;
  const { tamanho: menor } = novas[0];
  const posicoes = new Set([usual, 'baixo', 'topo', 'centro']);
  const tentativas = [{ posicoes: [...posicoes], menor }];
  return lugarLivre(novas, ficam, onde, tentativas)?.posicao ?? usual;
}

/** The cards of one text, and the place where all of them go. */
export type TituloAfastado = { partes: readonly Cartela[]; lugar: LugarNoQuadro };

/**
 * The titles that these captions come to stand over, in the frame that the title's place was chosen for. One that a hand has
 * moved stays there, as does one on a locked track.
 */
export function afastarTitulos(
  projeto: Pick<Projeto, 'trilhas' | 'formato'>,
  legendas: readonly Cartela[],
  onde: Onde,
): TituloAfastado[] {
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  return textosEscritos({ trilhas: soltas }).flatMap((partes) => {
    const fica = partes.some((parte) => foiArrastada(parte) || legendas.includes(parte));
    const noSeu = noFormatoDe(partes[0]!, projeto, onde);
    if (fica || !cobertasPor(legendas, partes, noSeu)) return [];
    return aoLugar(partes, lugarDoTitulo(partes, semAs(partes, projeto), noSeu, { posicoes: POSICOES }));
  });
}

/**
 * The titles that give way in the film's format: to captions that they aren't written across in the one that their place was chosen
 * for, and to the frame's edge, until all of their lines are in the picture. That place stays theirs: this one holds for a drawing.
 * With `em`, only those that are seen then.
 */
export function titulosQueCedem(
  projeto: Pick<Projeto, 'trilhas' | 'formato'>,
  onde: Onde,
  em?: Trecho,
): TituloAfastado[] {
  const deOutro = ({ _formato = projeto.formato }: Cartela): boolean => _formato !== projeto.formato;
  if (!projeto.trilhas.some(({ textos }) => textos.some(deOutro))) return [];
  const legendas = cartelasAVista(projeto).filter(ehLegenda);
  return textosEscritos(projeto)
    .filter((partes) => deOutro(partes[0]!) && (!em || partes.some((parte) => emComum(parte, em) >= 0)))
    .flatMap((partes) => {
      const noSeu = noFormatoDe(partes[0]!, projeto, onde);
      const arrastada = partes.some(foiArrastada);
      const cortada = partes.some((parte) => onde(parte)?.cortadas && !(arrastada && noSeu(parte)?.cortadas));
      const outras = arrastada || escritasSobre(legendas, partes, noSeu) ? [] : semAs(partes, projeto);
      if (!cortada && !(outras.length && cobertasPor(legendas, partes, onde))) return [];
      return aoLugar(partes, lugarNoFormato(partes, outras, onde));
    });
}

/** One that a hand has moved stays there, as far as the frame holds all of it. */
function lugarNoFormato(
  partes: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
): LugarNoQuadro | null {
  const { posicao, tamanho } = partes[0]!;
  const { menor } = LIMITES.cartela.tamanho;
  const noMesmo = { posicoes: [posicao], menor: MENOR_DESENHADA };
  if (!outras.length) return paraDentro(partes, onde) ?? lugarLivre(partes, [], onde, [noMesmo]);
  const tentativas = [
    // Where somebody wanted it, as long as it still looks like a title.
    { posicoes: [posicao], menor: Math.max(menor, tamanho / 2) },
    ...POSICOES.map((outra) => ({ posicoes: [outra], menor })),
    { posicoes: POSICOES, maior: menor, menor: MENOR_DESENHADA },
  ];
  return lugarLivre(partes, outras, onde, tentativas) ?? lugarLivre(partes, [], onde, [noMesmo]);
}

/** Up or down by no more than is cut off. Smaller only where it is too tall for the frame. Null where no hand has moved it so. */
function paraDentro(partes: readonly Cartela[], onde: Onde): LugarNoQuadro | null {
  const { posicao, tamanho: inteiro, deslocaY } = partes[0]!;
  if (!deslocaY) return null;
  for (let tamanho = inteiro; tamanho >= MENOR_DESENHADA; tamanho = arredondar(tamanho - PASSO, 2)) {
    const cortes = partes.map((parte) => onde({ ...parte, tamanho })?.cortadas ?? 0);
    const fora = cortes.reduce((maior, corte) => (Math.abs(corte) > Math.abs(maior) ? corte : maior), 0);
    const lugar = { posicao, tamanho, deslocaY: arredondar(deslocaY - fora, 4) };
    if (partes.every((parte) => !onde({ ...parte, ...lugar })?.cortadas)) return lugar;
  }
  return null;
}

/** By card, with those that keep a smaller size in this format. */
export function lugaresQueCedem(...quais: Parameters<typeof titulosQueCedem>): Map<Cartela, LugarNoQuadro> {
  const [projeto] = quais;
  const menores = cartelasAVista(projeto).filter((uma) => tamanhoEm(uma, projeto.formato) !== uma.tamanho);
  return new Map([
    ...menores.map((uma): [Cartela, LugarNoQuadro] => {
      return [uma, { posicao: uma.posicao, tamanho: tamanhoEm(uma, projeto.formato) }];
    }),
    ...titulosQueCedem(...quais).flatMap(({ partes, lugar }) =>
      partes.map((parte): [Cartela, LugarNoQuadro] => [parte, lugar]),
    ),
  ]);
}

/** Before a hand changes its place, which is then chosen for this format. The size that it gave up here stays its own in the others. */
export function escolherLugar(cartela: Cartela, formato: string, cedido?: LugarNoQuadro): void {
  if (cedido) {
    const { tamanho, ...lugar } = cedido;
    const inteiro = cartela.tamanho;
    Object.assign(cartela, {
      ...lugar,
      ...(tamanho !== inteiro && { _menorEm: { formato, tamanho, inteiro } }),
    });
  }
  delete cartela._formato;
}

function tamanhoEm({ tamanho, _menorEm }: Cartela, formato: string): number {
  return _menorEm?.formato === formato && _menorEm.inteiro === tamanho ? _menorEm.tamanho : tamanho;
}

/** Where all cards stand in the format that this one's place was chosen for. */
export function noFormatoDe({ _formato }: Cartela, { formato }: Pick<Projeto, 'formato'>, onde: Onde): Onde {
  return (cartela) => {
    const tamanho = tamanhoEm(cartela, _formato ?? formato);
    return onde(tamanho === cartela.tamanho ? cartela : { ...cartela, tamanho }, _formato);
  };
}

/** All that is no caption, each with the cards of its text. */
function textosEscritos(projeto: Pick<Projeto, 'trilhas'>): (readonly Cartela[])[] {
  const escritas = cartelasAVista(projeto).filter((cartela) => !ehLegenda(cartela));
  return escritas.flatMap((escrita) => {
    const partes = partesDoTexto(escrita, escritas);
    return escrita === partes[0] ? [partes] : [];
  });
}

/** Whether any of these captions is written over the title. */
export function cobertasPor(legendas: readonly Cartela[], partes: readonly Cartela[], onde: Onde): boolean {
  return partes.some((parte) => legendas.some((legenda) => ficamSobrepostas(parte, legenda, onde)));
}

/** Whether at least half of it and of a caption lie on each other, as somebody wanted it. Where they only touch, nobody did. */
export function escritasSobre(legendas: readonly Cartela[], partes: readonly Cartela[], onde: Onde): boolean {
  return partes.some((parte) =>
    legendas.some((legenda) => aoMesmoTempo(parte, legenda) && cobreMetade(onde(parte), onde(legenda))),
  );
}

function semAs(partes: readonly Cartela[], projeto: Pick<Projeto, 'trilhas'>): Cartela[] {
  return cartelasAVista(projeto).filter((cartela) => !partes.includes(cartela));
}

/** None where it stands there already, or there is no room. */
function aoLugar(partes: readonly Cartela[], lugar: LugarNoQuadro | null): TituloAfastado[] {
  const titulo = partes[0]!;
  const muda = (['posicao', 'tamanho', 'deslocaY'] as const).some(
    (campo) => lugar?.[campo] !== undefined && lugar[campo] !== titulo[campo],
  );
  return lugar && muda ? [{ partes, lugar }] : [];
}

/** Where the lines of a subtitle file go that have come to stand over captions, which they may translate. All go, to stay in one place. */
export function afastarLinhas(
  projeto: Pick<Projeto, 'trilhas'>,
  onde: Onde,
): { linhas: readonly Cartela[]; posicao: string } | undefined {
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  const linhas = cartelasAVista({ trilhas: soltas }).filter(veioDeSrt);
  const legendas = cartelasAVista(projeto).filter((uma) => ehLegenda(uma) && !veioDeSrt(uma));
  const em = porSegundo(legendas);
  const coberta = linhas.find((linha) =>
    em(linha.inicio, linha.fim).some((legenda) => ficamSobrepostas(linha, legenda, onde)),
  );
  return coberta && { linhas, posicao: posicaoDasLegendas(linhas, legendas, onde, coberta.posicao) };
}

function foiArrastada({ deslocaX, deslocaY }: Cartela): boolean {
  return Boolean(deslocaX || deslocaY);
}

function lugarLivre(
  cartelas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  tentativas: readonly Tentativa[],
): LugarNoQuadro | null {
  const vizinhas = outras
    .filter((outra) => cartelas.some((cartela) => aoMesmoTempo(cartela, outra)))
    .map((outra) => ({ outra, ocupado: onde(outra) }));
  const cabem = (lugar: LugarNoQuadro): boolean =>
    cartelas.every((cartela) => {
      const ocuparia = onde({ ...cartela, ...lugar });
      const toca = vizinhas.some(
        ({ outra, ocupado }) => aoMesmoTempo(cartela, outra) && seTocam(ocuparia, ocupado),
      );
      return !toca && !ocuparia?.cortadas;
    });
  const { tamanho: inteiro } = cartelas[0]!;
  for (const { posicoes, menor, maior = inteiro } of tentativas)
    for (let tamanho = Math.min(maior, inteiro); tamanho >= menor; tamanho = arredondar(tamanho - PASSO, 2))
      for (const posicao of posicoes) if (cabem({ posicao, tamanho })) return { posicao, tamanho };
  return null;
}

/** Whether both are read together. */
export function aoMesmoTempo(a: Trecho, b: Trecho): boolean {
  return emComum(a, b) > AO_MESMO_TEMPO;
}

function seTocam(a: Retangulo | null, b: Retangulo | null): boolean {
  return Boolean(a && b && a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1);
}

/** Of the smaller of them. */
function cobreMetade(a: Retangulo | null, b: Retangulo | null): boolean {
  if (!a || !b || !seTocam(a, b)) return false;
  const area = ({ x0, x1, y0, y1 }: Retangulo): number => (x1 - x0) * (y1 - y0);
  const comum = {
    x0: Math.max(a.x0, b.x0),
    x1: Math.min(a.x1, b.x1),
    y0: Math.max(a.y0, b.y0),
    y1: Math.min(a.y1, b.y1),
  };
  return area(comum) >= Math.min(area(a), area(b)) / 2;
}
