// The last step of the recipe: the loudness that the chosen network plays at, and the chosen music under
// everything.

import { arredondar, numero } from '../../comum/numeros.ts';
import { type Clipe, type Trilha, tempoNoArquivo } from '../../comum/projeto.ts';
import { volumeDoExport } from '../../comum/volume-da-rede.ts';
import { APP, catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { fimDaTrilha } from '../app/projeto.ts';
import { chave } from '../i18n.ts';
import { duracaoTotal } from '../timeline.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { ESTADO, type MusicaEscolhida } from './estado.ts';

/** `norm` is in LUFS. The id is that of the export's destination too, where there is one. */
export const REDES = [
  { id: 'instagram', nome: chave('Instagram e YouTube'), norm: -14 },
  { id: 'tiktok', nome: 'TikTok', norm: -13 },
  { id: 'maxima', nome: 'Podcast', norm: -16 },
] as const;

export type IdDeRede = (typeof REDES)[number]['id'];

const VOLUME_DA_MUSICA = 0.25;
const SUMICO_DA_MUSICA = 1.5;
const MENOR_MUSICA = 0.5;

/**
 * With `redeEscolhida` the person has just pressed a network, and that is what the export delivers: a
 * destination of the project's own that plays at another level gives way.
 */
export function aplicarVolumeEMusica({ redeEscolhida = false } = {}): void {
  const { id, norm } = REDES.find((rede) => rede.id === ESTADO.rede) ?? REDES[0];
  mudar(chave('volume e música'), () => {
    const { projeto } = APP;
    projeto.audio.normalizar = norm;
    if (redeEscolhida && volumeDoExport(projeto.destino, norm) !== norm) projeto.destino = null;
    for (const trilha of trilhasDeAudio())
      trilha.clipes = trilha.clipes.filter(({ _simplesMusica }) => !_simplesMusica);
  });
  APP.exportDestino = catalogo().destinos.some((destino) => destino.id === id) ? id : 'maxima';
  if (ESTADO.musica) porMusica(ESTADO.musica);
}

/** For a film that has become shorter: its music would go on over black. Runs inside the caller's undo step. */
export function terminarMusicaComOFilme(): void {
  const daReceita = ({ _simplesMusica }: Clipe): boolean => Boolean(_simplesMusica);
  const fins = APP.projeto.trilhas.map((trilha) =>
    fimDaTrilha({ ...trilha, clipes: trilha.clipes.filter((clipe) => !daReceita(clipe)) }),
  );
  for (const clipe of trilhasDeAudio().flatMap(({ clipes }) => clipes.filter(daReceita)))
    terminarEm(clipe, Math.max(...fins));
}

/** From the start to the end of the film, a quarter as loud as the rest. */
function porMusica({ caminho }: MusicaEscolhida): void {
  const fim = duracaoTotal();
  const trilha = trilhasDeAudio()[0] ?? adicionarTrilhaSilenciosa('audio');
  // The person may have the same song in the edit, and that clip is not the recipe's.
  const clipe = adicionarNaTimeline(caminho, trilha, 0);
  mudar(chave('volume da música'), () => {
    Object.assign(clipe, {
      _simplesMusica: true,
      volume: VOLUME_DA_MUSICA,
      fadeAudioSaida: SUMICO_DA_MUSICA,
    });
    terminarEm(clipe, fim);
  });
}

function terminarEm(clipe: Clipe, fim: number): void {
  const saida = Math.max(clipe.entrada + MENOR_MUSICA, tempoNoArquivo(clipe, fim - clipe.inicio));
  if (numero(clipe.saida, Number.POSITIVE_INFINITY) > saida) clipe.saida = arredondar(saida, 3);
}

function trilhasDeAudio(): Trilha[] {
  return APP.projeto.trilhas.filter(({ tipo }) => tipo === 'audio');
}
