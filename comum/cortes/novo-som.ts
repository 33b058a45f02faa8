// Where a sound goes that the program has made: to a track on which it is heard, or to the place of one that was made before for
// the same moment.

import { A_OLHO } from '../limites.ts';
import { clipeCalado, ehNeutra, trilhaSoa } from '../ouvidos.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, MENOR_TRECHO, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { emUmaLinha } from '../texto.ts';
import { cancoesDe, filmados, type Inteiro, sonsDe } from './lacos.ts';
import { ehMusica, fimSemMusica, terminarMusica } from './musica.ts';

type Filme = Pick<Projeto, 'trilhas'>;
type Pedido = { quando?: Trecho | undefined; em?: Trilha | undefined };

/** What a person has set for a sound in its place. */
const DO_LUGAR = [
  ...['inicio', 'volume', 'audio', 'fadeAudioEntrada', 'fadeAudioSaida'],
  ...['_laco', '_falaCom', '_simplesMusica', '_posta'],
] as const satisfies (keyof Clipe)[];

/**
 * The first track on which a voice is heard, and free at this time; a take may lie over another, which it says anew. Tracks of songs
 * and of a film's own sound are turned down, or muted, for what lies on them. Undefined where it needs a new one.
 */
export function trilhaDaVoz(projeto: Filme, trecho: Trecho, ehTake = false): Trilha | undefined {
  const cancoes = cancoesDe(projeto);
  const doFilme = filmados(projeto);
  const livre = (clipe: Clipe): boolean =>
    !cancoes.has(clipe) &&
    !clipe.grupo &&
    !doFilme.has(clipe.caminho) &&
    ((ehTake && clipe._feito === 'gravado') || emComum(trechoDoClipe(clipe), trecho) < MENOR_TRECHO);
  return projeto.trilhas.find(
    (trilha) =>
      trilha.tipo === 'audio' && !trilha.trancada && serveAVoz(trilha) && trilha.clipes.every(livre),
  );
}

/** Whether a voice is heard as it is on the track that somebody has chosen for it: no song plays there then. */
export function recebeVoz(projeto: Filme, trilha: Trilha, trecho: Trecho): boolean {
  const cancoes = cancoesDe(projeto);
  const comCancao = trilha.clipes.some((um) => cancoes.has(um) && emComum(trechoDoClipe(um), trecho) > 0);
  return trilha.tipo === 'audio' && serveAVoz(trilha) && !comCancao;
}

/** An empty track that is turned down was so for what has left it, such as a song. */
function serveAVoz(trilha: Trilha): boolean {
  return seOuve(trilha) && (trilha.clipes.length > 0 || ehNeutra(trilha));
}

/** Also while somebody listens to another track alone. */
function seOuve(trilha: Trilha): boolean {
  return trilhaSoa(trilha, [trilha]);
}

/**
 * Two sentences, or two songs, that were made for the same moment would be heard at once: the new one takes the place of the
 * earlier, if that lies on the track that was asked for. Such a sentence begins at `quando`. Answers the track, or undefined where
 * none was made before.
 */
export function tomarLugar(
  projeto: Filme,
  novo: Clipe,
  { quando = { inicio: novo.inicio, fim: novo.inicio }, em }: Pedido = {},
): Trilha | undefined {
  const antes = feitosAntes(projeto, novo, quando).filter(({ trilha }) => !em || trilha === em);
  const [primeiro] = antes;
  if (!primeiro) return undefined;
  const { trilha, clipes } = primeiro;
  for (const campo of DO_LUGAR)
    if (clipes[0][campo] !== undefined) Object.assign(novo, { [campo]: clipes[0][campo] });
  const saem = new Set(antes.flatMap((um) => um.clipes));
  for (const { trilha: uma } of antes) uma.clipes = uma.clipes.filter((clipe) => !saem.has(clipe));
  trilha.clipes = [...trilha.clipes, novo].sort(porInicio);
  if (novo._simplesMusica) terminarMusica(novo, fimSemMusica(projeto));
  return trilha;
}

function feitosAntes(projeto: Filme, novo: Clipe, quando: Trecho): Inteiro[] {
  const { _feito, _narra } = novo;
  if (_feito !== 'narrado' && _feito !== 'composto') return [];
  const cartelas = projeto.trilhas.flatMap(({ textos }) => textos);
  const naCartela = (dito: string | undefined, t: number): boolean =>
    cartelas.some((uma) => emUmaLinha(uma.texto) === dito && comecaEm(uma, t));
  return sonsDe(projeto).filter((antigo) => {
    const { trilha, clipes, inicio } = antigo;
    const [primeiro] = clipes;
    if (trilha.trancada || !seOuve(trilha) || clipes.every(clipeCalado)) return false;
    if (_feito === 'composto')
      return (primeiro._feito === _feito || ehMusica(primeiro)) && cobre(trechoDoClipe(novo), antigo);
    if (primeiro._feito !== _feito) return false;
    // Two cards may stand there, each with a sentence of its own.
    const deOutra =
      primeiro._narra !== _narra && naCartela(primeiro._narra, inicio) && naCartela(_narra, quando.inicio);
    return !deOutra && comecaEm(quando, inicio);
  });
}

/** Whether what began at `t` was laid to this time. */
function comecaEm({ inicio, fim }: Trecho, t: number): boolean {
  return t > inicio - A_OLHO && t < Math.max(fim, inicio + A_OLHO);
}

function cobre(a: Trecho, b: Trecho): boolean {
  return emComum(a, b) > Math.min(a.fim - a.inicio, b.fim - b.inicio) / 2;
}
