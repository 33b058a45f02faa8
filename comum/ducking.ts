// What gives way to what in the film's mix. The song that "Música" lays gives way to all else; "Voz manda" chooses a track to
// which all others do.

import { ehMusica, sonsLongosDe } from './cortes.ts';
import { clipeSoa, trilhaSoa, vozDe } from './ouvidos.ts';
import { duracaoNaTimeline } from './projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from './projeto/tipos.ts';

type Mixado = Pick<Projeto, 'trilhas' | 'audio'>;

/** Tells the clips to which the others give way; none without ducking. */
export function quemManda(projeto: Mixado): ReturnType<typeof vozDe> {
  if (soAMusicaCede(projeto)) return (clipe) => !ehMusica(clipe);
  const { trilhas, audio } = projeto;
  const voz = audio.ducking && trilhas.find(({ id }) => id === audio.duckingTrilha);
  return voz ? vozDe(voz) : () => false;
}

/** Whether the ducking is as "Música" has laid it. In older films, the song alone tells. */
function soAMusicaCede({ trilhas, audio }: Mixado): boolean {
  const musicas = trilhas.flatMap(({ clipes }) => clipes.filter(ehMusica));
  return (
    audio.ducking && (audio.soAMusica ?? musicas.some(({ _posta }) => _posta?.voz === audio.duckingTrilha))
  );
}

/** Without an id, nothing gives way any more. */
export function porQuemManda(audio: Projeto['audio'], id: Trilha['id'], soAMusica = false): void {
  Object.assign(audio, { ducking: id !== '', duckingTrilha: id });
  if (id && soAMusica) audio.soAMusica = true;
  else delete audio.soAMusica;
}

/**
 * Call it when `item` or its sound has left the track `origem`. If that track lowers the others, the one on which
 * more seconds of its files are now heard takes over: the music would play at full level over the voice. What then lies
 * elsewhere stays part of the voice, unless it is a song.
 */
export function passarDucking(projeto: Mixado, origem: Trilha, item: Clipe | Cartela): void {
  const { trilhas, audio } = projeto;
  if (!audio.ducking || origem.id !== audio.duckingTrilha) return;
  const longos = sonsLongosDe(projeto);
  const partes = [item, ...origem.clipes];
  const vozes = partes.filter((um) => !longos.has(um as Clipe));
  // A long narration passes for a song. Where nothing else lies, it is what somebody has had the others give way to.
  const daVoz = new Set<unknown>(vozes.length ? vozes : partes);
  if (!daVoz.has(item)) return;
  const falas = new Set(partes.filter((um) => daVoz.has(um)).map(({ caminho }) => caminho));
  const comVoz = [origem, ...trilhas.filter((trilha) => trilha !== origem)]
    .map((trilha) => ({
      trilha,
      segundos: segundosDe(trilha, falas),
      daVoz: segundosDaVoz(trilha, trilhas, falas),
    }))
    .filter(({ segundos }) => segundos > 0);
  const ouvidas = comVoz.filter(({ trilha }) => trilhaSoa(trilha, trilhas));
  // The person may have muted the voice for a moment, or be listening to another track alone.
  const [maior] = (ouvidas.length ? ouvidas : comVoz).sort(
    (a, b) => b.daVoz - a.daVoz || b.segundos - a.segundos,
  );
  const { id } = maior?.trilha ?? origem;
  if (!soAMusicaCede(projeto))
    for (const trilha of trilhas.filter((uma) => uma.id !== id))
      for (const clipe of trilha.clipes) if (daVoz.has(clipe)) clipe._falaCom = id;
  entregar(projeto, id);
}

/** Takes tracks out of a project. The render would refuse a voice that isn't there. */
export function manterTrilhas(projeto: Projeto, trilhas: Trilha[]): void {
  const soAMusica = soAMusicaCede(projeto);
  projeto.trilhas = trilhas;
  const { audio } = projeto;
  if (!audio.duckingTrilha || trilhas.some(({ id }) => id === audio.duckingTrilha)) return;
  const outra = trilhas.find(({ clipes }) => clipes.some((clipe) => !ehMusica(clipe) && clipeSoa(clipe)));
  entregar(projeto, (soAMusica && outra?.id) || '', soAMusica);
}

/** Has another track lead the ducking, as the one before did. */
function entregar(projeto: Mixado, id: Trilha['id'], soAMusica = soAMusicaCede(projeto)): void {
  const { trilhas, audio } = projeto;
  const antes = audio.duckingTrilha;
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes)) {
    if (clipe._falaCom === antes) clipe._falaCom = id || undefined;
    if (clipe._posta?.voz === antes) clipe._posta = { ...clipe._posta, voz: id };
  }
  porQuemManda(audio, id, soAMusica);
}

/** With what is linked to its clips, which stays part of its voice. */
function segundosDaVoz(voz: Trilha, trilhas: readonly Trilha[], arquivos: ReadonlySet<unknown>): number {
  const daVoz = vozDe(voz);
  return trilhas.reduce((soma, trilha) => {
    const clipes = trilha.clipes.filter((clipe) => daVoz(clipe, trilha));
    return soma + segundosDe({ clipes }, arquivos);
  }, 0);
}

function segundosDe({ clipes }: Pick<Trilha, 'clipes'>, arquivos: ReadonlySet<unknown>): number {
  return clipes
    .filter((clipe) => arquivos.has(clipe.caminho) && clipeSoa(clipe))
    .reduce((soma, clipe) => soma + duracaoNaTimeline(clipe), 0);
}
