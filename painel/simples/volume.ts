// The last step of the recipe: the loudness that the chosen network plays at, and the chosen music under
// everything.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { ehMusica, fimSemMusica, terminarMusica, trilhaDoSom } from '../../comum/cortes.ts';
import { porQuemManda } from '../../comum/ducking.ts';
import { clipesQueFalam } from '../../comum/falas.ts';
import type { Clipe, Trilha } from '../../comum/projeto.ts';
import { pedirSaida } from '../../comum/saida-do-filme.ts';
import { VOLUME_DA_REDE, VOLUME_DE_PODCAST, VOLUME_DO_DESTINO } from '../../comum/volume-da-rede.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave } from '../i18n.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import type { Sabido } from './perguntas.ts';
import { VOLUME_DA_MUSICA, volumeSobAVoz, vozDoFilme } from './voz.ts';

/** `norm` is in LUFS. They set how loud the film leaves, and nothing else of the export. */
export const REDES = [
  { id: 'instagram', nome: chave('Instagram e YouTube'), norm: VOLUME_DA_REDE },
  { id: 'tiktok', nome: 'TikTok', norm: VOLUME_DO_DESTINO.tiktok },
  { id: 'maxima', nome: 'Podcast', norm: VOLUME_DE_PODCAST },
] as const;

export type IdDeRede = (typeof REDES)[number]['id'];

const SUMICO_DA_MUSICA = 1.5;

type Escolhas = {
  /** The network that the person has just pressed. */
  rede?: IdDeRede;
  /** The file of the music that they have just chosen; null takes the music out. */
  musica?: string | null;
  /** What is known of the film's sounds. With it the music gives way to whoever speaks. */
  sabido?: Pick<Sabido, 'falas' | 'volumes'>;
  /** Music that the person has laid by hand: it becomes the recipe's. */
  trazidas?: readonly ClipeNaTrilha[];
  /** Noise that lies under whoever speaks, such as rain, and short songs. They give way as music does, and stay when a song comes. */
  ruidos?: readonly ClipeNaTrilha[];
  /** Such music that goes with the recipe's own. */
  saem?: readonly ClipeNaTrilha[];
};

/**
 * What isn't chosen stays as the film has it. A film without a loudness gets that of the first network. The loudness of a
 * pressed network holds: a destination of the project's own that plays at another level gives way.
 */
export function aplicarVolumeEMusica({
  rede,
  musica,
  sabido,
  trazidas = [],
  ruidos = [],
  saem = [],
}: Escolhas = {}): void {
  const { projeto } = APP;
  const norm = REDES.find(({ id }) => id === rede)?.norm ?? projeto.audio.normalizar ?? REDES[0].norm;
  mudar(chave('volume e música'), () => {
    if (rede) pedirSaida(projeto, { normalizar: norm });
    else projeto.audio.normalizar = norm;
    if (musica !== undefined) tirarMusica();
    for (const { trilha, clipe } of saem) trilha.clipes = trilha.clipes.filter((um) => um !== clipe);
    if (musica) porMusica(musica);
    for (const { clipe } of trazidas) darPorMusica(clipe);
    acabarComOFilme([...trazidas, ...ruidos]);
    if (sabido) abaixarSobAVoz(sabido, ruidos);
  });
}

/** The music that the recipe has laid under the open film. */
export function musicaDoFilme(): Clipe | undefined {
  return musicas()[0];
}

/** For music that was chosen for the film before: it plays under all of this one. */
export function levarMusicaAteOFim(): void {
  const musica = musicaDoFilme();
  const fim = fimSemMusica(APP.projeto);
  if (!musica || !fim) return;
  mudar(chave('volume da música'), () => {
    Object.assign(musica, { inicio: 0, saida: musica._duracaoArquivo ?? null });
    terminarMusica(musica, fim);
  });
}

/** From the start to the end of the film. */
function porMusica(caminho: string): void {
  const fim = fimSemMusica(APP.projeto);
  // The person may have the same song in the edit, and that clip is not the recipe's.
  const clipe = adicionarNaTimeline(caminho, trilhaLivre(), 0);
  darPorMusica(clipe);
  clipe.fadeAudioSaida = SUMICO_DA_MUSICA;
  terminarMusica(clipe, fim);
}

/** What the person has laid begins where it lies, and fades out at the film's end. */
function acabarComOFilme(trazidos: readonly ClipeNaTrilha[]): void {
  const fim = fimSemMusica(APP.projeto);
  const deles = new Set(trazidos.map(({ clipe }) => clipe));
  // What somebody has divided fades out once, and as they have set it.
  for (const trilha of new Set(trazidos.map((trazido) => trazido.trilha)))
    trilha.clipes.findLast((clipe) => deles.has(clipe))!.fadeAudioSaida ||= SUMICO_DA_MUSICA;
  for (const { clipe } of trazidos) terminarMusica(clipe, fim);
}

function darPorMusica(clipe: Clipe): void {
  const volume = VOLUME_DA_MUSICA;
  Object.assign(clipe, { _simplesMusica: true, volume, _posta: { volume, voz: '' } });
}

/**
 * Ducking lowers whole tracks, so music leaves one on which something else lies, as sentences that were dropped on their
 * photos later. It is heard as before on its new track.
 */
function separarMusica(): void {
  for (const trilha of trilhasDeAudio()) {
    const musicas = trilha.clipes.filter(ehMusica);
    if (trilha.trancada || !musicas.length || musicas.length === trilha.clipes.length) continue;
    const { mudo, solo, volume, pan, envelope } = trilha;
    const livre = trilhaLivre();
    Object.assign(livre, { mudo, solo, volume, pan, envelope, clipes: musicas });
    trilha.clipes = trilha.clipes.filter((clipe) => !ehMusica(clipe));
  }
}

function trilhaLivre(): Trilha {
  const musica = { inicio: 0, fim: fimSemMusica(APP.projeto), _simplesMusica: true };
  return trilhaDoSom(APP.projeto, musica) ?? adicionarTrilhaSilenciosa('audio');
}

function tirarMusica(): void {
  const { audio } = APP.projeto;
  if (musicas().some(({ _posta }) => _posta?.voz)) porQuemManda(audio, '');
  for (const trilha of trilhasDeAudio()) trilha.clipes = trilha.clipes.filter((clipe) => !ehMusica(clipe));
}

/** Leaves alone what the person has set otherwise since the music was laid. */
function abaixarSobAVoz(
  { falas, volumes }: NonNullable<Escolhas['sabido']>,
  ruidos: readonly ClipeNaTrilha[],
): void {
  separarMusica();
  const { projeto } = APP;
  const { audio } = projeto;
  const voz = vozDoFilme(projeto, falas);
  const falam = clipesQueFalam(projeto, falas);
  const manda = audio.ducking ? audio.duckingTrilha : '';
  for (const { clipe } of ruidos) {
    const volume = volumeSobAVoz(projeto, voz, clipe.caminho, volumes, 0);
    Object.assign(clipe, { volume, _posta: { volume, voz: '' } });
  }
  for (const clipe of musicas()) {
    const { _posta: posta } = clipe;
    if (!posta) continue;
    const nova = { ...posta };
    if (posta.voz === manda) {
      nova.voz = voz?.trilha.id ?? '';
      porQuemManda(audio, nova.voz, true);
      for (const um of projeto.trilhas.flatMap(({ clipes }) => clipes))
        um._falaCom = voz && falam.has(um) ? voz.trilha.id : undefined;
    }
    if (posta.volume === clipe.volume)
      clipe.volume = nova.volume = volumeSobAVoz(projeto, voz, clipe.caminho, volumes);
    clipe._posta = nova;
  }
}

function musicas(): Clipe[] {
  return trilhasDeAudio().flatMap(({ clipes }) => clipes.filter(ehMusica));
}

function trilhasDeAudio(): Trilha[] {
  return APP.projeto.trilhas.filter(({ tipo }) => tipo === 'audio');
}
