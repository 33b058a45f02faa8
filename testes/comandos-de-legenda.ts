// Commands that caption a film and that correct its captions, each as one function on the project's record. The page and
// an agent ask the engine for the cards first; here they are made from the transcript, by the same rules.

import type { CartelaDeFala } from '../comum/api.ts';
import {
  apagarCartela,
  cartelasNosPedacos,
  comModelo,
  comSegundo,
  emBloco,
  encadear,
  levarDeixadas,
  porPalavra,
  refazerLegendas,
  revezarLegendas,
  semCobrirASeguinte,
} from '../comum/cartelas.ts';
import { clipesOuvidos, falasDoFilme } from '../comum/falas.ts';
import { juntarPalavras, palavrasDe } from '../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  emComum,
  fimDaImagem,
  normalizarTexto,
  type PalavraCronometrada,
} from '../comum/projeto.ts';
import { trocarLegendas } from '../mcp/ferramentas/legendas.ts';
import { editar } from '../mcp/projeto.ts';
import { ajustar } from '../motor/lib/fala/legibilidade.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { ditasPara } from '../painel/inspetor/corrigida.ts';
import { legendasDoFilme, legendasQueFaltam } from '../painel/simples/legendas.ts';
import { arquivoCom, salvo } from './agente.ts';
import {
  type Comando,
  cartelaQueEscreve,
  ditasEm,
  type Efeito,
  type Lugar,
  mesmoLugar,
  textos,
} from './comandos.ts';
import { FALA, falaDoArquivo, ouvidasEm } from './ouvir-e-ver.ts';

type Fazer = (caminho: string) => Promise<CartelaDeFala[]>;
type NosClipes = (textos: CartelaDeFala[], clipes: readonly Clipe[]) => Partial<Cartela>[];

const DURACAO = FALA.length;
const umaPalavra = umaVez((fala) => porPalavra(fala, { palavras: 1 }, DURACAO));
const tresPalavras = umaVez((fala) => porPalavra(fala, { palavras: 3 }, DURACAO));
const frases = umaVez((fala) => emBloco(fala, {}));

/**
 * These do nothing where some of the words were captioned already, since a second set is meant to stand there twice, nor
 * on a clip with a ramp, whose captions are meant to keep its constant speed, or on one whose sound is gone.
 */
export const LEGENDAS: Record<string, Comando> = {
  'Legenda automática': (projeto, lugar) => legendar(projeto, lugar, umaPalavra, 'viral'),
  'Legenda automática de três palavras': (projeto, lugar) =>
    legendar(projeto, lugar, tresPalavras, 'karaoke'),
  'Legenda automática em bloco': (projeto, lugar) => legendar(projeto, lugar, frases, 'legenda'),
  'Legendar sozinho': (projeto, lugar) => legendarFilme(projeto, lugar, { soNovas: false }),
  'Fazer tudo, menos o corte': (projeto, lugar) => legendarFilme(projeto, lugar, { soNovas: true }),
  'Virar legenda'(projeto, { trilha, clipe, legendadas }) {
    const { caminho } = clipe;
    const palavras = falaDoArquivo(caminho);
    const clipes = trilha.clipes.filter((um) => um.caminho === caminho);
    const ditas = textos(clipes.flatMap(ditasEm));
    if (!cabem(projeto, clipes, ditas)) return {};
    const fala = { clipes, palavras, mantidas: palavras.map(() => 1) };
    const { novas, saem, escritas } = refazerLegendas(projeto, fala);
    // A card may also write what is said behind the end of the film, by its sound alone.
    const soDoSom = [...(legendadas ?? [])].filter((dita) => !ditas.includes(dita));
    if (soDoSom.some((dita) => [...saem.keys()].some(({ texto }) => texto.toLowerCase().includes(dita))))
      return {};
    const semLegenda = ditas.filter((dita) => !legendadas?.has(dita));
    projeto._escritas = escritas;
    for (const uma of projeto.trilhas)
      uma.textos = uma.textos.flatMap((cartela) => saem.get(cartela) ?? cartela);
    porNoFilme(projeto, novas, { caminho, modelo: 'karaoke' });
    return { comLegenda: semLegenda };
  },
  'importar um SRT'(projeto, { legendadas }) {
    const ouvidas = ouvidasEm(projeto).filter(({ parte }) => parte > 0.8);
    // It doesn't tell its file either, and goes along with the film that is heard there.
    const comSom = projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
    if (ouvidas.some(({ texto, clipe }) => legendadas?.has(texto) || !comSom.includes(clipe))) return {};
    const cartelas = ouvidas.map(({ texto, inicio, fim }) => ({ texto, inicio, fim, origem: 'srt' }));
    porNoFilme(projeto, cartelas, { modelo: 'legenda' });
    return { comLegenda: textos(ouvidas) };
  },
  legendar: (projeto, lugar) => legendarPorAgente(projeto, lugar, tresPalavras, 'karaoke'),
  'legendar em bloco': (projeto, lugar) => legendarPorAgente(projeto, lugar, frases, 'nenhuma'),
};

/** In the text of the caption that writes the word. */
export const CORRECOES: Record<string, Comando> = {
  'escrever de outro jeito': (projeto, lugar) =>
    corrigir(projeto, lugar, (escritas, i, dita) => {
      escritas[i] = `super${dita}`;
      return { escritaAssim: { [dita]: escritas[i] } };
    }),
  'escrever uma palavra antes': (projeto, lugar) => corrigir(projeto, lugar, porMaisUma(0)),
  'escrever uma palavra depois': (projeto, lugar) => corrigir(projeto, lugar, porMaisUma(1)),
  'apagar da legenda': (projeto, lugar) =>
    corrigir(projeto, lugar, (escritas, i, dita) => {
      if (escritas.length === 1) return {};
      escritas.splice(i, 1);
      return { escritaAssim: { [dita]: '' } };
    }),
  /** Who deletes the last one, or one that stands elsewhere than its words, wants others. */
  'apagar a legenda'(projeto, { dita }) {
    const cartela = cartelaQueEscreve(projeto, dita!.texto);
    const outras = projeto.trilhas.flatMap((trilha) => trilha.textos.filter(({ _ouvidaEm }) => _ouvidaEm));
    if (!cartela?._ouvidaEm || outras.length < 2) return {};
    const ditas = FALA.filter(({ texto }) => cartela.texto.toLowerCase().includes(texto));
    const ouvidas = ouvidasEm(projeto).filter((ouvida) => emComum(ouvida, cartela) > 0);
    const soEstas = ditas.length === palavrasDe(cartela.texto).length;
    if (!soEstas || !ditas.every(({ texto }) => textos(ouvidas).includes(texto))) return {};
    apagarCartela(projeto, projeto.trilhas.find((trilha) => trilha.textos.includes(cartela))!, cartela);
    return { escritaAssim: Object.fromEntries(ditas.map(({ texto }) => [texto, ''])) };
  },
};

function umaVez(montar: (fala: readonly PalavraCronometrada[]) => CartelaDeFala[]): Fazer {
  const feitas = new Map<string, ReturnType<Fazer>>();
  return (caminho) => {
    const feita =
      feitas.get(caminho) ??
      ajustar(montar(falaDoArquivo(caminho)), { limiteFim: DURACAO }).then(({ cartelas }) => cartelas);
    feitas.set(caminho, feita);
    return feita;
  };
}

async function legendar(
  projeto: Projeto,
  { clipe, clipes = [clipe], legendadas }: Lugar & { clipes?: readonly Clipe[] },
  fazer: Fazer,
  modelo: string,
  nosClipes: NosClipes = cartelasNosPedacos,
): Promise<Efeito> {
  const comLegenda = textos(clipes.flatMap(ditasEm));
  if (!cabem(projeto, clipes, comLegenda) || comLegenda.some((dita) => legendadas?.has(dita))) return {};
  // Of a film that has lost its sound, nothing is heard.
  const caminho = clipes[0]?.caminho;
  if (caminho === undefined) return {};
  porNoFilme(projeto, nosClipes(await fazer(caminho), clipes), { caminho, modelo });
  return { comLegenda };
}

/** All that is said, or what is said in clips without captions. */
function legendarFilme(projeto: Projeto, lugar: Lugar, quais: { soNovas: boolean }): Promise<Efeito> {
  const clipes = clipesOuvidos(projeto).map(({ clipe }) => clipe);
  const falas = new Map(clipes.map(({ caminho }) => [caminho, falaDoArquivo(caminho)]));
  const falados = new Set(
    falasDoFilme(projeto, falas).flatMap(({ ditas }) => ditas.map(({ clipe }) => clipe)),
  );
  const legendado = (clipe: Clipe): boolean =>
    ditasEm(clipe).some(({ texto }) => lugar.legendadas?.has(texto));
  return legendar(
    projeto,
    { ...lugar, clipes: [...falados].filter((clipe) => !quais.soNovas || !legendado(clipe)) },
    async () => {
      if (!quais.soNovas) return legendasDoFilme(projeto, falas);
      levarDeixadas(projeto, falas);
      const { novas, saem } = legendasQueFaltam(projeto, falas);
      for (const trilha of projeto.trilhas) trilha.textos = trilha.textos.filter((uma) => !saem.has(uma));
      return novas;
    },
    'viral',
    (cartelas) => cartelas,
  );
}

export function porNoFilme(
  projeto: Projeto,
  cartelas: readonly Partial<Cartela>[],
  { caminho, modelo }: { caminho?: string; modelo: string },
): void {
  const novas = cartelas.map((cartela) =>
    comModelo(normalizarTexto({ ...(caminho && { _ouvidaEm: caminho }), ...cartela }), modelo),
  );
  const trilha = projeto.trilhas.find(({ tipo }) => tipo === 'texto')!;
  const postas = semCobrirASeguinte(encadear(novas), fimDaImagem(projeto));
  trilha.textos.push(...postas.map((posta) => comSegundo(projeto, posta)));
  revezarLegendas(projeto);
}

async function legendarPorAgente(
  projeto: Projeto,
  { trilha, clipe, legendadas }: Lugar,
  fazer: Fazer,
  animacao: string,
): Promise<Efeito> {
  const ditas = textos(ditasEm(clipe));
  // An SRT doesn't tell what it writes the words of.
  const deFora = ditas.some((dita) => cartelaQueEscreve(projeto, dita)?.origem === 'srt');
  if (!cabem(projeto, [clipe], ditas) || deFora) return {};
  // The others stay as the person has written them.
  const comLegenda = ditas.filter((dita) => !legendadas?.has(dita));
  const cartelas = (await fazer(clipe.caminho)).map((cartela) => ({ ...cartela, animacao }));
  const arquivo = await arquivoCom(projeto.trilhas, projeto);
  await editar(arquivo, (aberto) =>
    trocarLegendas(aberto, [{ alvos: [mesmoLugar(aberto, projeto, { trilha, clipe })], cartelas }]),
  );
  return { projeto: await salvo(arquivo), comLegenda };
}

/** Whether these words are heard, and at a constant speed. */
function cabem(projeto: Projeto, clipes: readonly Clipe[], ditas: readonly string[]): boolean {
  const ouvidas = textos(ouvidasEm(projeto));
  return (
    clipes.every(({ envelopeVelocidade }) => !envelopeVelocidade) &&
    ditas.every((dita) => ouvidas.includes(dita))
  );
}

/** `emenda` changes the list of the card's words, in which the said one stands at `i`. */
function corrigir(
  projeto: Projeto,
  { dita }: Lugar,
  emenda: (escritas: string[], i: number, dita: string) => Efeito,
): Efeito {
  const { texto } = dita!;
  const cartela = cartelaQueEscreve(projeto, texto);
  if (!cartela) return {};
  const escritas = palavrasDe(cartela.texto);
  const efeito = emenda(
    escritas,
    escritas.findIndex((escrita) => escrita.toLowerCase().includes(texto)),
    texto,
  );
  const novo = juntarPalavras(escritas);
  Object.assign(cartela, ditasPara(novo, { ...cartela }, [], projeto), { texto: novo });
  return efeito;
}

function porMaisUma(depois: 0 | 1): Parameters<typeof corrigir>[2] {
  return (escritas, i, dita) => {
    const texto = `${depois ? 'depois' : 'antes'}${FALA.findIndex((uma) => uma.texto === dita)}`;
    if (escritas.includes(texto)) return {};
    const ditas = escritas.map((escrita) => FALA.find((uma) => escrita.toLowerCase().includes(uma.texto)));
    const lugar = i + depois;
    const entre = [ditas.slice(0, lugar).findLast(Boolean), ditas.slice(lugar).find(Boolean)];
    escritas.splice(lugar, 0, texto);
    return { posta: { texto, entre: textos(entre.flatMap((uma) => uma ?? [])) } };
  };
}
