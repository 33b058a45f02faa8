// What a file becomes when it enters the edit: its kind, its track and its clip.

import type { InfoDaMidia } from '../../comum/api.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { especiePorDuracao, papelNoFilme, trilhaDoSom } from '../../comum/cortes.ts';
import { A_OLHO } from '../../comum/limites.ts';
import { RE_AUDIO, RE_IMAGEM } from '../../comum/midia.ts';
import { detectarPerfil } from '../../comum/perfil-de-camera.ts';
import {
  CLIPE_PADRAO,
  type Clipe,
  duracaoNaTimeline,
  fimDaImagem,
  fimDoClipe,
  MENOR_CORTE,
  MENOR_TRECHO,
  porInicio,
  SEGUNDOS_DE_FOTO,
  type Trilha,
  tempoParado,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { podeSerVoz } from '../../comum/voz-ou-cancao.ts';
import { fimDaTrilha } from '../app/projeto.ts';
import { saoCancaoEVoz, saoDeUmaConversa, saoDuasFalas, soFala, vozOuCancaoDe } from './vozes-e-cancoes.ts';

/** What the page has learned of a file, which may be nothing. */
export type Info = Partial<InfoDaMidia & { nome: string }>;

/** A track that takes the file, or the place in the list for a new one. */
export type Lugar = { trilha: Trilha } | { posicao: number };

/** Seconds of a voice note. */
const NOTA = 10;

const CODECS_DE_CAPA: readonly unknown[] = ['mjpeg', 'png'];

export function ehSoAudio(caminho: string, info: Info = {}): boolean {
  // The probe counts the cover of a song as a picture.
  if (RE_AUDIO.test(caminho) && CODECS_DE_CAPA.includes(info.codecVideo)) return true;
  return info.soAudio ?? (!info.largura && RE_AUDIO.test(caminho));
}

export function lugarPara(trilhas: readonly Trilha[], tipo: 'video' | 'audio', alvo?: Trilha): Lugar {
  const aceita = (trilha: Trilha): boolean => trilha.tipo === tipo && !trilha.trancada;
  const trilha = alvo && aceita(alvo) ? alvo : trilhas.find(aceita);
  if (trilha) return { trilha };
  if (!alvo) return { posicao: trilhas.length };
  return { posicao: trilhas.indexOf(alvo) + (tipo === 'audio' ? 1 : 0) };
}

/** The track on which voice notes follow one another: two at once could not be understood. `nova` is the one that comes. */
export function trilhaDasNotas(trilhas: Trilha[], nova: Clipe): Trilha | undefined {
  return trilhas.find((trilha) => {
    const sons = trilha.tipo === 'audio' && !trilha.trancada ? trilha.clipes : [];
    const ultimo = sons.toSorted(porInicio).findLast((som) => !ehEfeito(som));
    if (!ultimo || !RE_AUDIO.test(ultimo.caminho) || !ehNota(ultimo)) return false;
    return !estaSobOFilme(trilhas, trilha) || (soFala(ultimo) && soFala(nova));
  });
}

/** The only sound of a track may be a song, however short, if it lies under all shots and not just under its own. */
function estaSobOFilme(trilhas: Trilha[], { clipes }: Trilha): boolean {
  if (clipes.length !== 1) return false;
  const som = trechoDoClipe(clipes[0]!);
  const planos = trilhas
    .flatMap((trilha) => (trilha.tipo === 'video' ? trilha.clipes.map((clipe) => ({ trilha, clipe })) : []))
    .filter((lugar) => papelNoFilme({ trilhas }, lugar) === 'filme')
    .map(({ clipe }) => trechoDoClipe(clipe));
  return (
    planos.length > 1 &&
    planos.every(({ inicio, fim }) => som.inicio < inicio + MENOR_TRECHO && fim < som.fim + MENOR_TRECHO)
  );
}

type Som = Pick<Clipe, '_duracaoArquivo' | '_feito' | '_simplesMusica'>;

/** Whether a sound is as long as a voice note, as a whole. One that nobody has measured may be. */
export function ehNota(som: Som): boolean {
  return especiePorDuracao(som, som._duracaoArquivo || NOTA) === 'voz';
}

export function ehEfeito(som: Som): boolean {
  return especiePorDuracao(som, som._duracaoArquivo || NOTA) === 'efeito';
}

function ehCancao(clipe: Clipe): boolean {
  return !ehNota(clipe) && !ehEfeito(clipe);
}

/** Whether there are no pictures yet beside which a sound could begin: then it goes by what the others are. */
export function soHaSons(trilhas: readonly Trilha[]): boolean {
  return (
    trilhas.some(({ clipes }) => clipes.length) &&
    trilhas.every(({ tipo, clipes }) => tipo !== 'video' || !clipes.length)
  );
}

/** Whether all pictures were recorded without sound, as photos are. A camera that was muted since has recorded what is said. */
export function soHaImagensSemSom(trilhas: readonly Trilha[]): boolean {
  const imagens = clipesDe(trilhas, 'video');
  return imagens.length > 0 && imagens.every((clipe) => clipe._canais === 0 || tempoParado(clipe));
}

/** A single photo may be the cover of a talk, and a silent film has recorders beside it: these begin together. */
function soHaFotos(trilhas: readonly Trilha[]): boolean {
  const imagens = clipesDe(trilhas, 'video');
  return imagens.length > 1 && imagens.every(tempoParado);
}

/** A sound that came in the same import. One that has joined the queue of voice notes is `naFila`, and no other one begins with it. */
export type Vindo = ClipeNaTrilha & { naFila: boolean };

/**
 * Where a sound goes that comes together with these. Recorders begin together, and so do a song and a voice. Voice notes follow one
 * another, and so do the parts of a narration over photos. What isn't told is left to `adicionarNaTimeline`.
 */
export function lugarComOsVindos(
  trilhas: Trilha[],
  novo: Clipe,
  vindos: readonly Vindo[],
): { trilha?: Trilha | 'livre'; tempo?: number; naFila: boolean } {
  const juntos = vindos.filter(({ naFila }) => !naFila).map(({ clipe }) => clipe);
  const conversa = juntos.find((um) => saoDeUmaConversa(um, novo));
  const narram =
    !conversa && soHaFotos(trilhas) ? vindos.filter(({ clipe }) => saoDuasFalas(clipe, novo)) : [];
  const calamAos = Math.max(0, ...narram.map(({ clipe }) => fimDoClipe(clipe)));
  const fila = ehNota(novo) && filaDeNotas(trilhas, novo, vindos);
  if (fila) return { trilha: fila, tempo: Math.max(fimDaTrilha(fila), calamAos), naFila: true };
  const par = conversa ?? (soHaSons(trilhas) ? undefined : juntos[0]);
  const tempo = calamAos || par?.inicio;
  return { ...(tempo !== undefined && { trilha: 'livre', tempo }), naFila: false };
}

/**
 * The track of the last note. A song that is as short begins with the voice instead, unless the film had other sounds: a voice may be
 * among them.
 */
function filaDeNotas(trilhas: Trilha[], nova: Clipe, vindos: readonly Vindo[]): Trilha | undefined {
  const notas = vindos.filter(({ clipe }) => ehNota(clipe));
  if (!notas.length) return trilhaDasNotas(trilhas, nova);
  const sons = clipesDe(trilhas, 'audio').filter((som) => !ehEfeito(som));
  const calado = soHaImagensSemSom(trilhas) && sons.length === vindos.length;
  return notas.findLast(({ clipe }) => !calado || !saoCancaoEVoz(clipe, nova))?.trilha;
}

function clipesDe(trilhas: readonly Trilha[], tipo: Trilha['tipo']): Clipe[] {
  return trilhas.flatMap((trilha) => (trilha.tipo === tipo ? trilha.clipes : []));
}

/** Of a long sound, its waveform tells. What may be a voice counts as one: two at once could not be understood. */
function podeFalar(clipe: Clipe): boolean {
  return ehNota(clipe) || podeSerVoz(vozOuCancaoDe(clipe));
}

/**
 * Where a clip goes for which nobody has named a time: to the end of its track. Before there are pictures, a song and a narration
 * begin together, whichever was first, and each follows those of its own kind. A sound that would begin there behind the
 * last picture, where nobody hears it, goes to the needle instead, on a sound track that is free there. A song of which the
 * film would play less than half begins with the film, unless the needle was brought to where another one ends.
 */
export function lugarNoFim(
  trilhas: Trilha[],
  lugar: Lugar,
  clipe: Clipe,
  agulha: number,
): Lugar & { inicio: number } {
  const inicio = 'trilha' in lugar ? fimDaTrilha(lugar.trilha) : 0;
  const fimDoFilme = fimDaImagem({ trilhas });
  const sons = clipesDe(trilhas, 'audio');
  const ehSom = 'trilha' in lugar && lugar.trilha.tipo === 'audio';
  if (ehSom && soHaSons(trilhas) && !ehEfeito(clipe)) {
    const seus = sons.filter((som) => !ehEfeito(som) && podeFalar(som) === podeFalar(clipe));
    const acabam = Math.max(0, ...seus.map(fimDoClipe));
    return inicio && acabam === inicio ? { ...lugar, inicio } : lugarLivre(trilhas, clipe, acabam);
  }
  if (!inicio && ehNota(clipe) && ehSom) return lugarLivre(trilhas, clipe, 0);
  const seOuve = ehCancao(clipe) ? duracaoNaTimeline(clipe) / 2 : MENOR_TRECHO;
  if (!inicio || !ehSom || inicio < fimDoFilme - seOuve) return { ...lugar, inicio };
  const naAgulha =
    !ehCancao(clipe) || sons.some((som) => ehCancao(som) && Math.abs(fimDoClipe(som) - agulha) < A_OLHO);
  return lugarLivre(trilhas, clipe, naAgulha && agulha < fimDoFilme - MENOR_TRECHO ? agulha : 0);
}

/** For a sound that has to begin at this moment. One that is `solto` was dropped there, but on no track of sounds. */
export function lugarLivre(
  trilhas: Trilha[],
  clipe: Clipe,
  inicio: number,
  { solto = false, posicao = trilhas.length } = {},
): Lugar & { inicio: number } {
  const som = { ...clipe, ...trechoDoClipe({ ...clipe, inicio }) };
  const trilha = trilhaDoSom({ trilhas }, som, { solto });
  return { ...(trilha ? { trilha } : { posicao }), inicio };
}

export function novoClipe(caminho: string, info: Info, inicio: number): Clipe {
  const medida = info.duracao || null;
  // A GIF may hold a single picture, and some photos are probed as one frame long.
  const umQuadro = medida !== null && medida <= MENOR_CORTE && !ehSoAudio(caminho, info);
  const foto = RE_IMAGEM.test(caminho) || umQuadro;
  const duracao = foto ? null : medida;
  return {
    ...CLIPE_PADRAO,
    caminho,
    inicio,
    saida: duracao,
    congelar: foto ? SEGUNDOS_DE_FOTO : 0,
    log: detectarPerfil(info) ?? 'nenhum',
    _duracaoArquivo: duracao,
    // A file that nobody has measured yet may well be heard.
    ...(info.canais !== undefined && { _canais: info.canais }),
    _arranjo: info.arranjo ?? '',
  };
}
