// Commands that caption a film and that correct its captions, each as one function on the project's record. The page and
// an agent ask the engine for the cards first; here they are made from the transcript, by the same rules.

import type { CartelaDeFala } from '../comum/api.ts';
import {
  cartelasNosPedacos,
  comDitas,
  comModelo,
  corrigirPalavras,
  emBloco,
  encadear,
  porPalavra,
  revezarLegendas,
  semCobrirASeguinte,
} from '../comum/cartelas.ts';
import { juntarPalavras, palavrasDe } from '../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  fimDaImagem,
  normalizarTexto,
  type PalavraCronometrada,
} from '../comum/projeto.ts';
import { trocarLegendas } from '../mcp/ferramentas/legendas.ts';
import { editar } from '../mcp/projeto.ts';
import { ajustar } from '../motor/lib/fala/legibilidade.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { legendasDoFilme } from '../painel/simples/legendas.ts';
import { clipesOuvidos, falasDoFilme } from '../painel/simples/ouvidas.ts';
import { cartelasDaFala } from '../painel/texto/legendar.ts';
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
  'Legendar sozinho'(projeto, lugar) {
    const clipes = clipesOuvidos(projeto).map(({ clipe }) => clipe);
    const falas = new Map(clipes.map(({ caminho }) => [caminho, falaDoArquivo(caminho)]));
    const falados = falasDoFilme(projeto, falas).flatMap(({ ditas }) => ditas.map(({ clipe }) => clipe));
    return legendar(
      projeto,
      { ...lugar, clipes: [...new Set(falados)] },
      async () => legendasDoFilme(projeto, falas),
      'viral',
      (cartelas) => cartelas,
    );
  },
  'Virar legenda'(projeto, lugar) {
    const { clipe } = lugar;
    const palavras = falaDoArquivo(clipe.caminho);
    const fala = { clipes: [clipe], palavras, mantidas: palavras.map(() => 1) };
    return legendar(projeto, lugar, frases, 'karaoke', () => cartelasDaFala(fala));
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
  const cartelas = await fazer(caminho);
  const novas = nosClipes(cartelas, clipes).map((cartela) =>
    comModelo(normalizarTexto({ ...cartela, _ouvidaEm: caminho }), modelo),
  );
  const trilha = projeto.trilhas.find(({ tipo }) => tipo === 'texto')!;
  trilha.textos.push(...semCobrirASeguinte(encadear(novas), fimDaImagem(projeto)));
  revezarLegendas(projeto);
  return { comLegenda };
}

async function legendarPorAgente(
  projeto: Projeto,
  { trilha, clipe, legendadas }: Lugar,
  fazer: Fazer,
  animacao: string,
): Promise<Efeito> {
  const comLegenda = textos(ditasEm(clipe));
  const antigas = comLegenda.filter((dita) => legendadas?.has(dita));
  // An agent replaces its own captions.
  const ficam = antigas.some((dita) => cartelaQueEscreve(projeto, dita)?.origem !== 'legenda');
  if (!cabem(projeto, [clipe], comLegenda) || ficam) return {};
  const cartelas = (await fazer(clipe.caminho)).map((cartela) => ({ ...cartela, animacao }));
  const arquivo = await arquivoCom(projeto.trilhas);
  await editar(arquivo, (aberto) =>
    trocarLegendas(aberto, [mesmoLugar(aberto, projeto, { trilha, clipe })], cartelas),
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
  if (novo !== cartela.texto) Object.assign(cartela, comDitas(cartela, corrigirPalavras(cartela, novo)));
  cartela.texto = novo;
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
