// Commands of the page and of an agent that cut and move a film, each as one function on the project's record. They tell
// which words they take out, so that a test can ask for all the others.

import {
  type ClipeNaTrilha,
  dividirTodas,
  emSincronia,
  pedacosDaTomada,
  segundoDoArquivo,
  tempoNaTimeline,
  trechoNaTimeline,
  vaosEntre,
  vinculadosA,
} from '../comum/clipes.ts';
import {
  acabarComOFilme,
  assentarTransicoes,
  cortarNoFilme,
  cortarVariosNoFilme,
  filmeAntes,
  separarAntesDoCorte,
  tirarDoFilme,
} from '../comum/cortes.ts';
import { ajustarCrossfades } from '../comum/crossfades.ts';
import {
  type Cartela,
  type Clipe,
  fimDoClipe,
  normalizarTexto,
  type PalavraCronometrada,
  porInicio,
  type Trecho,
  tempoParado,
  trechoDoClipe,
} from '../comum/projeto.ts';
import { copiar, type Registro } from '../comum/registro.ts';
import type { Silencio } from '../comum/silencio.ts';
import { ativa } from '../comum/velocidade.ts';
import type { Ferramenta } from '../mcp/ferramenta.ts';
import { ajustarClipe, cortarClipe, removerClipe } from '../mcp/ferramentas/clipes.ts';
import { rampaClipe } from '../mcp/ferramentas/imagem.ts';
import { editar, substituirPorTrechos } from '../mcp/projeto.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { colarEm, recortadosDe } from '../painel/edicao/copiados.ts';
import { apararTomada, comRippleDaTomada, removerComTudo } from '../painel/edicao/ripple.ts';
import { juncoesDe, porTransicao } from '../painel/galerias/juncoes.ts';
import { cortesDeTexto, trechosLocais } from '../painel/texto/corte.ts';
import { apararClipe } from '../painel/timeline/arrastos/aparo.ts';
import { type Juntos, pegarJuntos } from '../painel/timeline/arrastos/juntos.ts';
import { TL } from '../painel/timeline/estado.ts';
import { removerTrecho } from '../painel/trecho/remocao.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import { ehPorCima, falaDoArquivo, noMomento, ouvidasEm } from './ouvir-e-ver.ts';

export type Efeito = {
  /** Another record, where the command doesn't change the one that it was given. */
  projeto?: Projeto;
  /** The words that the command takes out. */
  fora?: string[];
  /** The words that get a caption, and how it writes them once somebody has corrected it: '' is not at all. */
  comLegenda?: string[];
  escritaAssim?: Record<string, string>;
  /** Whether the times alone decide what stays of a text: a word typed into a pause then outlives those beside it. */
  peloTempo?: true;
  /** A word that nobody says, typed between these. */
  posta?: { texto: string; entre: string[] };
};
export type Lugar = ClipeNaTrilha & {
  /** Without it, a command for one word takes the clip's second. */
  dita?: PalavraCronometrada;
  /** The words that were captioned, also those that somebody has deleted from their caption since. */
  legendadas?: ReadonlySet<string>;
};
export type Comando = (projeto: Projeto, lugar: Lugar) => Efeito | Promise<Efeito>;

/** Those whose middle the clip plays: a sliver that a cut has left says nothing. */
export const ditasEm = ({ caminho, entrada, saida }: Pick<Clipe, 'caminho' | 'entrada' | 'saida'>) =>
  falaDoArquivo(caminho).filter(({ de, ate }) => (de + ate) / 2 > entrada && (de + ate) / 2 < saida!);
export const textos = (ditas: readonly { texto: string }[]): string[] => ditas.map(({ texto }) => texto);
const falado = ({ caminho }: Clipe): boolean => falaDoArquivo(caminho).length > 0;
/** Seconds beside a word in which nothing else is said. */
const beiraDe = ({ de }: PalavraCronometrada): number => Math.min(0.1, de % 1);
const comSom = (clipe: Clipe): Trecho[] =>
  ditasEm(clipe).map((dita) => ({ inicio: dita.de - beiraDe(dita), fim: dita.ate + beiraDe(dita) }));
/** It is quiet wherever nobody speaks. */
function silencioDe(caminho: string): Silencio {
  const ditas = falaDoArquivo(caminho).map(({ de, ate }) => ({ inicio: de, fim: ate }));
  return { quieto: vaosEntre(ditas, 0, Number.POSITIVE_INFINITY), ditas };
}
/** Between the first word of a clip and the next; none in a clip of a single word. */
const depoisDaPrimeira = (clipe: Clipe): number | undefined => {
  const [, segunda] = ditasEm(clipe);
  return segunda && Math.floor(segunda.de);
};

export async function chamarNoClipe(
  filme: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  ferramenta: Ferramenta,
  args: Registro = {},
): Promise<Projeto> {
  const projeto = await arquivoCom(filme.trilhas, filme);
  await chamar(ferramenta, { projeto, trilha: trilha.id, clipe: trilha.clipes.indexOf(clipe), ...args });
  return salvo(projeto);
}

/** Edits of a person that follow each other, as every edit in "Simples" ends. */
export function emPassos(projeto: Projeto, ...edicoes: (() => unknown)[]): Efeito {
  for (const edicao of edicoes) {
    const antes = filmeAntes(projeto);
    edicao();
    acabarComOFilme(projeto, antes);
  }
  return { projeto: { ...projeto } };
}

export const DA_PAGINA: Record<string, Comando> = {
  'cortar pausas'(projeto, lugar) {
    const trechos = comSom(lugar.clipe);
    separarAntesDoCorte(projeto, lugar, { trechos, silencioDe });
    cortarNoFilme(projeto, { ...lugar, trechos });
    assentarTransicoes(projeto, lugar.trilha, silencioDe);
    return {};
  },
  'riscar uma palavra'(projeto, { trilha, clipe, dita: riscada = ditasEm(clipe)[1] }) {
    const palavras = falaDoArquivo(clipe.caminho);
    const fala = { palavras, mantidas: palavras.map((dita) => (dita === riscada ? 0 : 1)) };
    const trechos = trechosLocais({ clipe, ...fala });
    if (trechos.length) cortarNoFilme(projeto, { trilha, clipe, trechos, fala });
    else tirarDoFilme(projeto, { trilha, clipe, fala });
    return { fora: riscada ? [riscada.texto] : [] };
  },
  'riscar em vários clipes'(projeto, { trilha, clipe }) {
    const palavras = falaDoArquivo(clipe.caminho);
    const clipes = trilha.clipes.filter(({ caminho }) => caminho === clipe.caminho);
    const riscadas = palavras.filter(
      (dita, i) => i % 4 === 1 && clipes.some((um) => ditasEm(um).includes(dita)),
    );
    const fala = { palavras, mantidas: palavras.map((dita) => (riscadas.includes(dita) ? 0 : 1)) };
    cortarVariosNoFilme(
      projeto,
      cortesDeTexto({ ...fala, clipes }).map((corte) => ({ ...corte, trilha, fala })),
    );
    return { fora: textos(riscadas) };
  },
  'acelerar no modo Simples'(projeto, { trilha, clipe }) {
    const clipes = pedacosDaTomada(trilha, clipe).filter((um) => !ativa(um.envelopeVelocidade));
    comRippleDaTomada(projeto, { trilha, clipes }, (um) => {
      um.velocidade = 1.25;
    });
    return {};
  },
  'aparar no modo Simples'(projeto, { trilha, clipe }) {
    const momento = depoisDaPrimeira(clipe);
    if (!momento) return {};
    const fora = textos(ditasEm(clipe).slice(0, 1));
    const aparado = apararClipe(clipe, 'esq', tempoNaTimeline(clipe, momento) - clipe.inicio);
    apararTomada(projeto, trilha, new Map([[clipe, aparado]]));
    return { fora };
  },
  'Delete no modo Simples'(projeto, lugar) {
    const fora = falaDe(projeto, lugar);
    removerComTudo(projeto, [lugar], silencioDe);
    return { fora };
  },
  'recortar e colar no fim, no modo Simples'(projeto, lugar) {
    // Whoever takes the sound away from its film wants them apart.
    if (lugar.trilha.tipo === 'audio') return {};
    const copiados = recortadosDe(projeto, [lugar]);
    removerComTudo(projeto, [lugar], silencioDe);
    colarEm(projeto, copiados, fimDoFilme(projeto));
    return {};
  },
  'Delete do que nada diz, no modo Simples'(projeto, { dita }) {
    const lugar = queNadaDiz(projeto, dita);
    if (!lugar) return {};
    const antes = copiar(projeto);
    removerComTudo(projeto, [lugar], silencioDe);
    return { fora: caladasCom(lugar, antes, projeto) };
  },
  'pôr uma transição'({ trilhas }, { clipe }) {
    const juncao = juncoesDe(trilhas).find(({ a }) => a === clipe);
    if (juncao) porTransicao(trilhas, juncao, 'fade', silencioDe);
    return {};
  },
};

/** On the timeline, with no clip in focus. */
export const DA_TIMELINE: Record<string, Comando> = {
  S(projeto, { clipe, dita }) {
    const t = tempoNaTimeline(clipe, Math.floor(dita!.de));
    if (!ouvidasEm(projeto).some(({ inicio, fim }) => inicio < t && t < fim)) dividirTodas(projeto, t);
    return {};
  },
  'Tirar trecho': (projeto, lugar) => tirarTrecho(projeto, lugar, beiraDe(lugar.dita!)),
  'Tirar trecho, quase toda a palavra': (projeto, lugar) => tirarTrecho(projeto, lugar, -0.02),
  'arrastar para o fim': (projeto, lugar) =>
    arrastarClipe(
      projeto,
      lugar,
      Math.max(...projeto.trilhas.flatMap(({ clipes }) => clipes.map(fimDoClipe))),
    ),
  'arrastar um pouco por cima do clipe anterior'(projeto, lugar) {
    const { trilha, clipe } = lugar;
    const encostado = trilha.clipes.some((um) => Math.abs(fimDoClipe(um) - clipe.inicio) < 0.01);
    return encostado && trilha.tipo === 'video' ? arrastarClipe(projeto, lugar, clipe.inicio - 0.4) : {};
  },
  'tirar a transição'({ trilhas }, { clipe }) {
    const juncao = juncoesDe(trilhas).find(({ a }) => a === clipe);
    if (juncao) porTransicao(trilhas, juncao, 'corte');
    return {};
  },
  'pôr um título'({ trilhas }, { trilha, clipe, dita }) {
    const inicio = tempoNaTimeline(clipe, dita!.de);
    const titulo = { texto: `título ${inicio}`, posicao: 'topo', inicio, fim: inicio + 2 };
    const acabaNoFilme = trilha.clipes.some((um) => um.inicio <= titulo.fim && titulo.fim < fimDoClipe(um));
    // Two of them might come to lie over each other, and take turns.
    if (acabaNoFilme && !trilhas.at(-1)!.textos.length) trilhas.at(-1)!.textos.push(normalizarTexto(titulo));
    return {};
  },
};

export const DE_UM_AGENTE: Record<string, Comando> = {
  async remover_clipe(projeto, lugar) {
    return {
      projeto: await chamarNoClipe(projeto, lugar, removerClipe),
      fora: falaDe(projeto, lugar),
    };
  },
  async 'remover_clipe do que nada diz'(projeto, { dita }) {
    const lugar = queNadaDiz(projeto, dita);
    if (!lugar) return {};
    const depois = await chamarNoClipe(projeto, lugar, removerClipe);
    return { projeto: depois, fora: caladasCom(lugar, projeto, depois) };
  },
  async cortar_clipe(projeto, lugar) {
    const momento = depoisDaPrimeira(lugar.clipe);
    if (!momento) return {};
    const em = tempoNaTimeline(lugar.clipe, momento);
    return { projeto: await chamarNoClipe(projeto, lugar, cortarClipe, { em }) };
  },
  async 'ajustar_clipe mais curto'(projeto, lugar) {
    const entrada = depoisDaPrimeira(lugar.clipe);
    if (!entrada) return {};
    return {
      projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { entrada, fechar: true }),
      fora: textos(ditasEm(lugar.clipe).slice(0, 1)),
    };
  },
  async 'ajustar_clipe mais rápido'(projeto, lugar) {
    // Refused, and told how.
    if (ativa(lugar.clipe.envelopeVelocidade)) return {};
    return {
      projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { velocidade: 1.25, fechar: true }),
    };
  },
  async 'ajustar_clipe mais tarde'(projeto, lugar) {
    const depois = projeto.trilhas
      .flatMap(({ clipes }) => clipes)
      .filter(({ inicio }) => inicio > lugar.clipe.inicio);
    if (depois.length) return {};
    const inicio = lugar.clipe.inicio + 1;
    return { projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { inicio }) };
  },
  async rampa_clipe(projeto, lugar) {
    return { projeto: await chamarNoClipe(projeto, lugar, rampaClipe, { envelope: '0:1,6:1.25' }) };
  },
  async 'ajustar_clipe com transição'(projeto, lugar) {
    if (!juncoesDe(projeto.trilhas).some(({ a }) => a === lugar.clipe)) return {};
    return { projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { transicao: 'fade' }) };
  },
  async cortar_pausas(projeto, lugar) {
    const arquivo = await arquivoCom(projeto.trilhas, projeto);
    await editar(arquivo, (aberto) =>
      substituirPorTrechos(aberto, [{ ...mesmoLugar(aberto, projeto, lugar), trechos: comSom(lugar.clipe) }]),
    );
    return { projeto: await salvo(arquivo) };
  },
};

export function cartelaQueEscreve({ trilhas }: Projeto, dita: string): Cartela | undefined {
  const cartelas = trilhas.flatMap((trilha) => trilha.textos);
  return cartelas.find(({ texto, posicao }) => posicao !== 'topo' && texto.toLowerCase().includes(dita));
}

/** The clip that plays this second of the speech, on a track of this kind where there is one. */
export function queToca({ trilhas }: Projeto, segundo: number, tipo: string): ClipeNaTrilha | undefined {
  const lugares = trilhas.flatMap((trilha) =>
    trilha.clipes
      .filter(
        ({ caminho, entrada, saida }) =>
          falaDoArquivo(caminho).some(({ de, ate }) => de < segundo && segundo < ate) &&
          entrada <= segundo &&
          segundo < saida!,
      )
      .map((clipe) => ({ trilha, clipe })),
  );
  return lugares.find((lugar) => lugar.trilha.tipo === tipo) ?? lugares[0];
}

/** A silent shot, a picture over the film, a song or an effect: another one for each word. */
function queNadaDiz({ trilhas }: Projeto, dita?: PalavraCronometrada): ClipeNaTrilha | undefined {
  const lugares = trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  const calados = lugares.filter(
    ({ clipe }) => ehPorCima(clipe) || /^(canção|musica|rua)/.test(clipe.caminho),
  );
  return calados[Math.floor(dita?.de ?? 0) % calados.length];
}

/** What a voice says over a silent shot may go with that, where the film of that voice can't be seen saying it. */
function caladasCom({ clipe }: ClipeNaTrilha, antes: Projeto, depois: Projeto): string[] {
  if (clipe.caminho !== 'rua.mp4') return [];
  const ficam = new Set(textos(ouvidasEm(depois)));
  return textos(ouvidasEm(antes).filter((ouvida) => comum(ouvida, trechoDoClipe(clipe)) > 0.2)).filter(
    (palavra) => !ficam.has(palavra),
  );
}

function fimDoFilme({ trilhas }: Projeto): number {
  return Math.max(0, ...trilhas.flatMap(({ clipes }) => clipes.filter(falado).map(fimDoClipe)));
}

/** The same clip in another reading of the project. */
export function mesmoLugar(
  aberto: Projeto,
  { trilhas }: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
): ClipeNaTrilha {
  const aberta = aberto.trilhas[trilhas.indexOf(trilha)]!;
  return { trilha: aberta, clipe: aberta.clipes[trilha.clipes.indexOf(clipe)]! };
}

/** What is said while the clip plays, and what its separated sound says beyond it where no other film is seen. */
function falaDe(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): string[] {
  if (trilha.tipo === 'audio') return textos(ditasEm(clipe));
  const partes = [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)];
  const meios = partes.flatMap((parte) =>
    ditasEm(parte).map(({ texto, de, ate }) => {
      const segundo = (de + ate) / 2;
      return { texto, segundo, t: tempoNaTimeline(parte, segundo) };
    }),
  );
  // Under a transition, the sound of the film beside it is heard while it plays, too.
  const dele = ({ segundo, t }: { segundo: number; t: number }): boolean =>
    clipe.inicio <= t && t < fimDoClipe(clipe) && Math.abs(segundoDoArquivo(clipe, t) - segundo) < 0.1;
  return meios
    .filter((meio) => dele(meio) || noMomento(projeto, meio.t).vistas.length === 0)
    .map(({ texto }) => texto);
}

/**
 * There and beyond, and back to this second. Does nothing where half of a film or of its sound would stay behind, or two
 * talks would be heard at once.
 */
function arrastarClipe(projeto: Projeto, { trilha, clipe }: Lugar, para: number): Efeito {
  const juntos = pegar(projeto, { trilha, clipe });
  const passo = para - clipe.inicio;
  const clipes = projeto.trilhas.flatMap((uma) => uma.clipes).filter(falado);
  const [vao, ficam] = [true, false].map((vai) => clipes.filter((um) => juntos.itens.includes(um) === vai));
  // On several tracks, films follow each other only as long as nobody changes their order, and a photo is their background
  // only as long as they stand over it.
  const numaTrilha =
    projeto.trilhas.filter((uma) => uma.tipo === 'video' && uma.clipes.some(falado)).length < 2;
  const comFundo = projeto.trilhas.some((uma) => uma.clipes.some((um) => tempoParado(um) > 0));
  const podem =
    numaTrilha &&
    !comFundo &&
    vao!.every((um) => {
      const la = { inicio: um.inicio + passo, fim: fimDoClipe(um) + passo };
      return (
        la.inicio >= 0 &&
        !ficam!.some((outro) => emSincronia(outro, um) || comum(trechoDoClipe(outro), la) > 0.5)
      );
    });
  if (!podem) {
    juntos.devolver();
    return {};
  }
  for (const inicio of [para + 3, para]) juntos.levar(inicio);
  largar(projeto, juntos);
  return {};
}

/** In two drags. */
export function levarEVoltar(projeto: Projeto, lugar: ClipeNaTrilha): Efeito {
  const { inicio } = lugar.clipe;
  const acaba = Math.max(...projeto.trilhas.flatMap(({ clipes }) => clipes.map(fimDoClipe)));
  const levar = (para: number) => (): void => {
    const juntos = pegar(projeto, lugar);
    juntos.levar(para);
    largar(projeto, juntos);
  };
  return emPassos(projeto, levar(acaba + 1), levar(inicio));
}

function pegar(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): Juntos {
  Object.assign(TL, { projeto, selecaoMultipla: [] });
  const [iTrilha, indice] = [projeto.trilhas.indexOf(trilha), trilha.clipes.indexOf(clipe)];
  return pegarJuntos({ tipo: 'clipe', item: clipe, trilha, iTrilha, indice, x0: 0, x1: 0 });
}

function largar({ trilhas }: Projeto, juntos: Juntos): void {
  juntos.assentar();
  for (const trilha of trilhas) {
    trilha.clipes.sort(porInicio);
    ajustarCrossfades(trilha);
  }
}

/** With so many seconds around the word. Does nothing where that would cut through another one. */
function tirarTrecho(projeto: Projeto, { clipe, dita }: Lugar, beira: number): Efeito {
  const { inicio, fim } = trechoNaTimeline(clipe, { inicio: dita!.de - beira, fim: dita!.ate + beira });
  const trecho = { inicio: Math.max(0, inicio), fim };
  const cortadas = ouvidasEm(projeto).map((ouvida) => ({
    texto: ouvida.texto,
    parte: comum(ouvida, trecho) / (ouvida.fim - ouvida.inicio),
  }));
  if (cortadas.some(({ parte }) => parte > 0.02 && parte < 0.8)) return {};
  removerTrecho(projeto, trecho);
  return { fora: textos(cortadas.filter(({ parte }) => parte >= 0.8)), peloTempo: true };
}

function comum(a: Trecho, b: Trecho): number {
  return Math.min(a.fim, b.fim) - Math.max(a.inicio, b.inicio);
}
