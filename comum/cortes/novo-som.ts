// Where a new sound goes: to the first track on which it is heard as it is, or to the place of the one of which it is a new version.

import { clipesDoArquivo } from '../clipes.ts';
import { CROSSFADE_MINIMO } from '../crossfades.ts';
import { clipeCalado, ehNeutra, trilhaSoa } from '../ouvidos.ts';
import { semPontuacao } from '../palavras.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  contem,
  emComum,
  emVolta,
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
/** `cartela` is the one that is read out, and `em` the track that was asked for. With `semMomento`, nobody has said when it begins. */
type Pedido = { cartela?: Cartela | undefined; em?: Trilha | undefined; semMomento?: boolean };

/** `fim` is where it ends in the film. */
type NovoSom = Trecho & Partial<Pick<Clipe, '_feito' | '_simplesMusica' | '_duracaoArquivo'>>;

/**
 * With a `nome`, only a track that is called so takes the sound. A voice that is `solto`, which means dropped at its moment, stays
 * with the others, whatever lies there too: where it meets one, that is said anew by it, or makes room once the film is edited.
 */
type Procura = { nome?: string | undefined; solto?: boolean };

/** Seconds between the starts of two versions. A narration is moved a little by hand, and then corrected. */
const JUNTOS = 1;

const LONGOS: ReadonlySet<Som> = new Set(['longo', 'fundo']);

/** What a person has set for a sound in its place, and the name by which its card knows it. */
const DO_LUGAR = [
  '_id',
  ...['volume', 'audio', 'fadeAudioEntrada', 'fadeAudioSaida'],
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
  pedido: Pedido = {},
): { trilha: Trilha; semLegendas: boolean } | undefined {
  const { cartela, em } = pedido;
  const { partes, inicio } = versaoAnterior(projeto, novo, pedido);
  const antes = partes.filter(({ trilha }) => !em || trilha === em);
  const [primeiro] = antes;
  if (!primeiro) return undefined;
  const { trilha, clipes } = primeiro;
  novo.inicio = inicio;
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
export function trilhaDoAnterior(projeto: Filme, novo: Clipe, pedido: Pedido): Trilha | undefined {
  return versaoAnterior(projeto, novo, pedido).partes[0]?.trilha;
}

/**
 * The one that begins so near it that nobody can mean both; or that its card reads out, wherever a hand has put that since; or over
 * which it would only play again. Two cards that stand together may each be read out. It may be in parts, with pauses between. The
 * new one begins at `inicio`.
 */
function versaoAnterior(
  projeto: Filme,
  novo: Clipe,
  { cartela, semMomento }: Pedido,
): { partes: Inteiro[]; inicio: number } {
  const { _feito, inicio } = novo;
  if (_feito !== 'narrado' && _feito !== 'composto') return { partes: [], inicio };
  const feitos = sonsDe(projeto).filter(
    ({ trilha, clipes }) =>
      (clipes[0]._feito === _feito || (_feito === 'composto' && ehMusica(clipes[0]))) &&
      !trilha.trancada &&
      seOuve(trilha) &&
      !clipes.every(clipeCalado),
  );
  const leem = (um: Clipe): Cartela[] =>
    projeto.trilhas.flatMap(({ textos }) =>
      textos.filter((uma) =>
        uma._narrada
          ? uma._narrada === um._id
          : contem(uma, um.inicio) && um._narra === emUmaLinha(uma.texto),
      ),
    );
  const lidas = cartela ? [cartela] : leem(novo);
  const deOutra = ({ clipes }: Inteiro): boolean => {
    const dele = clipes.flatMap(leem);
    return lidas.length > 0 && dele.length > 0 && !dele.some((uma) => lidas.includes(uma));
  };
  const juntos = (um: Inteiro): boolean =>
    Math.abs(um.inicio - inicio) < Math.min(JUNTOS, (um.fim - um.inicio) / 2);
  const trecho = trechoDoClipe(novo);
  // The card was moved away from what it said, or the music from the film's start.
  const repete = (um: Inteiro): boolean => {
    const [{ _feito: feito, _narra }] = um.clipes;
    const juntas = emComum(um, trecho);
    if (_feito === 'narrado')
      return Boolean(cartela) && juntas > 0 && _narra === novo._narra && !um.clipes.flatMap(leem).length;
    const maior = Math.max(um.fim - um.inicio, trecho.fim - inicio);
    return Boolean(semMomento) && feito === _feito && juntas > maior / 2;
  };
  const noLugar =
    feitos.find(({ clipes }) => cartela && clipes.some((um) => leem(um).includes(cartela))) ??
    feitos.find((um) => juntos(um) && !deOutra(um));
  const antes = noLugar ?? feitos.find(repete);
  if (!antes) return { partes: [], inicio };
  return {
    partes: feitos.filter((um) => um === antes || (_feito === 'narrado' && saoPartesDeUma(um, antes))),
    inicio: noLugar || _feito === 'composto' ? antes.inicio : inicio,
  };
}

/** Of a sentence that somebody has divided. A copy plays the same seconds of the file. */
function saoPartesDeUma(a: Inteiro, b: Inteiro): boolean {
  const tocado = ({ clipes }: Inteiro): Trecho =>
    emVolta(clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe) })));
  return a.clipes[0].caminho === b.clipes[0].caminho && emComum(tocado(a), tocado(b)) < MENOR_TRECHO;
}
