// Where a new sound goes: to the first track on which it is heard as it is, or to the place of the one of which it is a new version.

import { clipesDoArquivo } from '../clipes.ts';
import { CROSSFADE_MINIMO } from '../crossfades.ts';
import { A_OLHO } from '../limites.ts';
import { clipeCalado, ehNeutra, trilhaSoa } from '../ouvidos.ts';
import { semPontuacao } from '../palavras.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  emComum,
  emVolta,
  fimDaImagem,
  fimNoArquivo,
  MENOR_TRECHO,
  type Trecho,
  trechoDoClipe,
} from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { emUmaLinha } from '../texto.ts';
import { especiePorDuracao, filmados, type Inteiro, type Som, sonsDe, sonsLongosDe } from './lacos.ts';
import { ehMusica, fimSemMusica, terminarMusica } from './musica.ts';

type Filme = Pick<Projeto, 'trilhas'>;
/** `cartela` is the one that is read out, and `em` the track that was asked for. */
type Pedido = { cartela?: Cartela | undefined; em?: Trilha | undefined };

/** `fim` is where it ends in the film. */
type NovoSom = Trecho & Partial<Pick<Clipe, '_feito' | '_simplesMusica' | '_duracaoArquivo'>>;

/**
 * With a `nome`, only a track that is called so takes the sound. A voice that is `solto`, which means dropped at its moment, stays
 * with the others, whatever lies there too: where it meets one, that is said anew by it, or makes room once the film is edited.
 */
type Procura = { nome?: string | undefined; solto?: boolean };

const LONGOS: ReadonlySet<Som> = new Set(['longo', 'fundo']);

/** What a person has set for a sound in its place, and the name by which its card knows it. */
const DO_LUGAR = [
  '_id',
  ...['inicio', 'volume', 'audio', 'fadeAudioEntrada', 'fadeAudioSaida'],
  ...['_laco', '_falaCom', '_simplesMusica', '_posta'],
] as const satisfies (keyof Clipe)[];

/**
 * Where a new sound goes, whoever adds it: the first track on which it is heard as it is, and at whose time nothing else sounds.
 * Undefined where it needs a new one. Volume and ducking are those of whole tracks, so songs lie among themselves, the film's music
 * alone, and nothing on the track of a film's own sound.
 */
export function trilhaDoSom(
  projeto: Filme,
  som: NovoSom,
  { nome, solto = false }: Procura = {},
): Trilha | undefined {
  const longos = sonsLongosDe(projeto);
  const doFilme = filmados(projeto);
  const especie = especiePorDuracao(som, som._duracaoArquivo || som.fim - som.inicio);
  const ehLongo = LONGOS.has(especie);
  const vozSolta = solto && especie === 'voz';
  const livre = (clipe: Clipe): boolean =>
    vozSolta ||
    // A take says anew what another one has said.
    (som._feito === 'gravado' && clipe._feito === 'gravado') ||
    emComum(trechoDoClipe(clipe), som) < MENOR_TRECHO;
  const entreSeus = (trilha: Trilha): boolean => {
    const { clipes } = trilha;
    if (som._simplesMusica) return clipes.length === 0;
    if (clipes.some(({ grupo, caminho }) => grupo || doFilme.has(caminho))) return false;
    const seus = clipes.filter((clipe) => longos.has(clipe) === ehLongo);
    return seus.length === clipes.length || (vozSolta && seus.length > 0 && ehNeutra(trilha));
  };
  const serve = (trilha: Trilha): boolean =>
    nome === undefined ? soaComoE(trilha) && entreSeus(trilha) : trilha.nome === nome && seOuve(trilha);
  return projeto.trilhas.find(
    (trilha) => trilha.tipo === 'audio' && !trilha.trancada && serve(trilha) && trilha.clipes.every(livre),
  );
}

/** Whether a voice is heard as it is on the track that somebody has chosen for it: no song plays there then. */
export function recebeVoz(projeto: Filme, trilha: Trilha, trecho: Trecho): boolean {
  const longos = sonsLongosDe(projeto);
  const comLongo = trilha.clipes.some((um) => longos.has(um) && emComum(trechoDoClipe(um), trecho) > 0);
  return trilha.tipo === 'audio' && soaComoE(trilha) && !comLongo;
}

/** Whether another sound of its track is heard at the same time. */
export function tocaComOutro({ clipes }: Pick<Trilha, 'clipes'>, novo: Clipe): boolean {
  return clipes.some(
    (um) =>
      um !== novo && !clipeCalado(um) && emComum(trechoDoClipe(um), trechoDoClipe(novo)) >= CROSSFADE_MINIMO,
  );
}

/** An empty track that is turned down was so for what has left it, such as a song. */
function soaComoE(trilha: Trilha): boolean {
  return seOuve(trilha) && (trilha.clipes.length > 0 || ehNeutra(trilha));
}

/** Also while somebody listens to another track alone. */
function seOuve(trilha: Trilha): boolean {
  return trilhaSoa(trilha, [trilha]);
}

/**
 * A sentence or a song that was made anew takes the place of the one of which it is a new version, if that lies on the track that
 * was asked for. Answers the track, or undefined where there is none. A sentence in other words takes the captions of the first along,
 * if it had any.
 */
export function tomarLugar(
  projeto: Filme,
  novo: Clipe,
  { cartela, em }: Pedido = {},
): { trilha: Trilha; semLegendas: boolean } | undefined {
  const antes = versoesAnteriores(projeto, novo, cartela).filter(({ trilha }) => !em || trilha === em);
  const [primeiro] = antes;
  if (!primeiro) return undefined;
  const { trilha, clipes } = primeiro;
  for (const campo of DO_LUGAR)
    if (clipes[0][campo] !== undefined) Object.assign(novo, { [campo]: clipes[0][campo] });
  const saem = new Set(antes.flatMap((um) => um.clipes));
  for (const { trilha: uma } of antes) uma.clipes = uma.clipes.filter((clipe) => !saem.has(clipe));
  trilha.clipes = [...trilha.clipes, novo].sort(porInicio);
  const semLegendas =
    clipes[0]._narra !== novo._narra &&
    tirarLegendasDe(projeto, clipes[0].caminho, { frase: novo._narra, cartela });
  if (novo._simplesMusica) terminarMusica(novo, fimSemMusica(projeto));
  return { trilha, semLegendas };
}

/** Unless the film still plays the file, or they write what is said now. The card that is read out stays. Answers whether any has left. */
function tirarLegendasDe(
  projeto: Filme,
  arquivo: string,
  { frase = '', cartela: lida }: { frase?: string | undefined; cartela?: Cartela | undefined },
): boolean {
  if (clipesDoArquivo(projeto, arquivo).length) return false;
  const forma = (texto: string): string => semPontuacao(texto).replace(/\s/g, '');
  const trilhas = projeto.trilhas.filter(({ textos, trancada }) => {
    const dele = textos.filter(({ _ouvidaEm }) => _ouvidaEm === arquivo).sort(porInicio);
    return !trancada && dele.length && forma(dele.map(({ texto }) => texto).join('')) !== forma(frase);
  });
  const sai = (cartela: Cartela): boolean => cartela !== lida && cartela._ouvidaEm === arquivo;
  const saem = trilhas.filter(({ textos }) => textos.some(sai));
  for (const trilha of saem) trilha.textos = trilha.textos.filter((cartela) => !sai(cartela));
  return saem.length > 0;
}

/** Where `tomarLugar` would put it, if anywhere. */
export function trilhaDoAnterior(projeto: Filme, novo: Clipe): Trilha | undefined {
  return versoesAnteriores(projeto, novo)[0]?.trilha;
}

/** The card that this sentence reads out, told by its words: an agent narrates without naming one. */
export function cartelaLidaEm(projeto: Filme, clipe: Clipe): Cartela | undefined {
  return cartelasDe(projeto).find((cartela) => diz(cartela, clipe._narra, clipe.inicio));
}

/** A card's sentence is known, wherever it lies by now. Of all else, the moment tells: two at once could not be understood. */
function versoesAnteriores(projeto: Filme, novo: Clipe, pedida?: Cartela): Inteiro[] {
  const { _feito } = novo;
  if (_feito !== 'narrado' && _feito !== 'composto') return [];
  const feitos = sonsDe(projeto).filter(
    ({ trilha, clipes }) =>
      (clipes[0]._feito === _feito || (_feito === 'composto' && ehMusica(clipes[0]))) &&
      !trilha.trancada &&
      seOuve(trilha) &&
      !clipes.every(clipeCalado),
  );
  const cartela = pedida ?? cartelaLidaEm(projeto, novo);
  const cartelas = cartelasDe(projeto);
  const leem = ({ clipes, inicio }: Inteiro): Cartela[] => {
    const ligadas = cartelas.filter(({ _narrada }) => clipes.some(({ _id }) => _id && _id === _narrada));
    return ligadas.length ? ligadas : cartelas.filter((uma) => diz(uma, clipes[0]._narra, inicio));
  };
  const deOutra = (um: Inteiro): boolean =>
    cartela !== undefined && leem(um).length > 0 && !leem(um).includes(cartela);
  const fim = fimDaImagem(projeto);
  const pareceUma = (um: Inteiro): boolean =>
    noMesmoMomento(trechoDoClipe(novo), um, fim) ||
    // Films of earlier versions don't say which clip reads a card out.
    (cartela !== undefined && diz(cartela, um.clipes[0]._narra, um.inicio));
  // A copy of a card names the same sentence, and its words may be others by now.
  const dela = feitos.find(({ clipes }) => clipes.some(({ _id }) => _id && _id === cartela?._narrada));
  const antes =
    dela && leem(dela).length === 1 ? [dela] : feitos.filter((um) => !deOutra(um) && pareceUma(um));
  const partes = _feito === 'narrado' ? saoPartesDeUma : () => false;
  return feitos.filter((um) => antes.some((outro) => um === outro || partes(um, outro)));
}

function diz({ texto, inicio, fim }: Cartela, dito: string | undefined, t: number): boolean {
  return emUmaLinha(texto) === dito && t > inicio - A_OLHO && t < Math.max(fim, inicio + A_OLHO);
}

function cartelasDe({ trilhas }: Filme): Cartela[] {
  return trilhas.flatMap(({ textos }) => textos);
}

/** Whether they begin together, or the film plays more than half of the longer one over the other. */
function noMesmoMomento(a: Trecho, b: Trecho, fim: number): boolean {
  const [um, outro] = [a, b].map((trecho) => ({ inicio: trecho.inicio, fim: Math.min(trecho.fim, fim) }));
  const maior = Math.max(um!.fim - um!.inicio, outro!.fim - outro!.inicio);
  return Math.abs(a.inicio - b.inicio) < A_OLHO || emComum(um!, outro!) > maior / 2;
}

/** Of a sentence that somebody has divided, with a pause between the two. A copy plays the same seconds of the file. */
function saoPartesDeUma(a: Inteiro, b: Inteiro): boolean {
  const tocado = ({ clipes }: Inteiro): Trecho =>
    emVolta(clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe) })));
  return a.clipes[0].caminho === b.clipes[0].caminho && emComum(tocado(a), tocado(b)) < MENOR_TRECHO;
}
