// Builds one project of a topic's video: pictures, narration, captions, and the music under them.

import { mensagemDe } from '../../../comum/erros.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { emUmaLinha } from '../../../comum/texto.ts';
import { inserirNoProjeto } from '../../../motor/lib/gravacao/audio.ts';
import { chamada } from '../../chamada.ts';
import { acharTrilha, editar, garantirTrilha, medir } from '../../projeto.ts';
import { legendar } from '../legendas.ts';
import { criarProjeto, importar } from '../projeto.ts';
import { TRILHA_DE_MUSICA } from '../som.ts';
import type { Escolher } from './material.ts';
import type { Musica } from './musica.ts';
import type { CenaNarrada } from './narracao.ts';
import { type Plano, trechoDoArquivo } from './tempos.ts';

/** What all projects of one video share. */
export type Video = {
  cenas: readonly CenaNarrada[];
  planos: readonly Plano[];
  total: number;
  semente: number;
  idioma: string;
  /** Style of the captions; null for none. */
  legenda: string | null;
  musica: Musica | null;
  avisos: Set<string>;
};

/** Of the music, and of whatever the person's videos sound of: people may speak in them. */
const VOLUME_SOB_A_VOZ = 0.35;
const FADE_DA_MUSICA = 1.5;

/** Gives the project's path. One that is there already is replaced. */
export async function montarProjeto(
  video: Video,
  { caminho, formato, escolher }: { caminho: string; formato: string; escolher: Escolher },
): Promise<string> {
  const { projeto } = await criarProjeto.executar({ caminho, formato, sobrescrever: true });
  const arquivos: (string | undefined)[] = [];
  for (const { cena, inicio, fim } of video.planos)
    arquivos.push(await escolher({ busca: video.cenas[cena]!.busca, numero: cena + 1 }, fim - inicio));
  // A scene without footage keeps the last picture. Before there is any, it takes the first.
  let arquivo = arquivos.find(Boolean);
  for (const [i, plano] of video.planos.entries()) {
    arquivo = arquivos[i] ?? arquivo;
    if (arquivo) await porImagem(projeto, plano, arquivo, video.semente);
  }
  const { voz } = await editar(projeto, (aberto) => ({ voz: garantirTrilha(aberto, 'audio').id }));
  // By itself, a short scene would keep off the track of a long one, which passes for a song.
  for (const { arquivo, inicio } of video.cenas)
    await importar.executar({ projeto, arquivos: [arquivo], em: inicio, trilha: voz });
  await editar(projeto, ({ trilhas }) => {
    for (const clipe of trilhas.flatMap(({ clipes }) => clipes)) {
      const cena = video.cenas.find((uma) => uma.arquivo === clipe.caminho);
      if (cena) Object.assign(clipe, { _feito: 'narrado', _narra: emUmaLinha(cena.fala) });
    }
  });

  if (video.legenda) await legendarCenas(projeto, voz, video.legenda, video);
  if (video.musica) await porMusica(projeto, voz, video.musica, video.total);
  return projeto;
}

async function porImagem(projeto: string, plano: Plano, arquivo: string, semente: number): Promise<void> {
  const { duracao } = await medir(arquivo);
  const { entrada, saida, velocidade } = trechoDoArquivo(plano, duracao, semente);
  const em = plano.inicio;
  await importar.executar({ projeto, arquivos: [arquivo], em, entrada, saida, manterFormato: true });
  await editar(projeto, (aberto) => {
    const clipe = acharTrilha(aberto).clipes.find(({ inicio }) => Math.abs(inicio - em) < 0.002);
    if (clipe) Object.assign(clipe, { velocidade, volume: VOLUME_SOB_A_VOZ });
  });
}

/** A failure ends the captions and not the video: the next scene would fail alike. */
async function legendarCenas(
  projeto: string,
  trilha: string,
  estilo: string,
  { cenas, idioma, avisos }: Video,
): Promise<void> {
  for (const clipe of cenas.keys()) {
    try {
      await legendar.executar({ projeto, trilha, clipe, idioma, estilo, semFala: true });
    } catch (erro) {
      chamada().signal.throwIfAborted();
      avisos.add(`legenda da cena ${clipe + 1}: ${mensagemDe(erro)}`);
      return;
    }
  }
}

async function porMusica(
  projeto: string,
  voz: string,
  { arquivo, duracao, credito }: Musica,
  total: number,
): Promise<void> {
  const saida = arredondar(Math.min(duracao, total), 3);
  await editar(projeto, (aberto) => {
    const som = { arquivo, duracao, _feito: credito ? undefined : ('composto' as const) };
    const { clipe } = inserirNoProjeto(aberto, som, undefined, TRILHA_DE_MUSICA);
    const fadeSaida = Math.min(FADE_DA_MUSICA, saida / 4);
    Object.assign(clipe, { saida, volume: VOLUME_SOB_A_VOZ, fadeSaida, fadeAudioSaida: fadeSaida });
    Object.assign(aberto.audio, { ducking: true, duckingTrilha: voz });
  });
}
