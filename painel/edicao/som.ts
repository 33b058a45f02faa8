// Separating a video's sound onto a track of its own, and bringing a track to the networks' loudness.
// Both may wait for the engine, and an undo meanwhile replaces every record: they find theirs again by id.

import { type ClipeNaTrilha, copiaDoClipe, novosGrupos } from '../../comum/clipes.ts';
import { passarDucking } from '../../comum/ducking.ts';
import { pontosDeVolume } from '../../comum/envelope.ts';
import { arredondar, ENCOSTADO, limitar, numero } from '../../comum/numeros.ts';
import {
  type Clipe,
  fimDoClipe,
  MENOR_TRECHO,
  porInicio,
  type Trilha,
  tempoNoArquivoComReverso,
} from '../../comum/projeto.ts';
import { VOLUME_DA_REDE } from '../../comum/volume-da-rede.ts';
import { aviso, estado, estadoPassageiro, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { mudar } from '../app/historico.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { clipePorId, nomeDaTrilha, trilhaPorId } from '../app/projeto.ts';
import { selecionarChegados } from '../app/selecao.ts';
import { chave, T, Tf } from '../i18n.ts';
import { type ClipeEmFoco, quemMuda } from '../previa.ts';
import { mostrarTrilha } from '../timeline.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { VOLUME_MAXIMO } from '../trilhas/som.ts';
import { recusarTrancada } from './comandos.ts';

const SEM_IMAGEM = {
  movimento: 'nenhum',
  filtro: 'nenhum',
  cor: null,
  espelhar: false,
  girar: 0,
  vinheta: 0,
} satisfies Partial<Clipe>;

/** The videos stay, muted and linked to their sounds, which become the selection. */
export async function separarAudio(foco: ClipeEmFoco): Promise<void> {
  const { abertura } = APP;
  const filmes = quemMuda('som', foco).filter(({ trilha }) => trilha.tipo === 'video');
  for (const { clipe } of filmes) if (typeof clipe._canais !== 'number') await medirCanais(clipe);
  if (APP.abertura !== abertura) return;
  // An undo meanwhile has replaced every record.
  const medidos = filmes.flatMap(({ clipe }) => clipePorId(clipe._id) ?? []);
  const [primeiro] = medidos;
  if (!primeiro || recusarTrancada(primeiro.trilha)) return;
  const comSom = medidos.filter(({ clipe }) => clipe._canais);
  const inteiros = comSom.filter(({ trilha, clipe }) => !trilha.trancada && !jaSeparado(clipe));
  if (!comSom.length) recusarAcao(T('este clipe não tem faixa de áudio'));
  else if (!inteiros.length) recusarAcao(T('o áudio deste clipe já está separado'));
  else separar(inteiros);
}

/** The whole file of the track's first clip that is heard, as loud as that clip plays it, stands for the track. */
export async function normalizarTrilha({ id, clipes }: Trilha): Promise<void> {
  const primeiro = clipes.find(({ volume, mudo }) => volume > 0 && !mudo) ?? clipes[0];
  if (!primeiro) {
    recusarAcao(T('trilha sem clipe'));
    return;
  }
  const { abertura } = APP;
  const terminar = estadoPassageiro(T('medindo o volume…'));
  const lufs = (await seResponder(pedir('GET /api/audio', { f: primeiro.caminho })))?.lufs;
  terminar();
  await semArrasto();
  const trilha = APP.abertura === abertura ? trilhaPorId(id) : undefined;
  if (!trilha) return;
  const medido = clipePorId(primeiro._id)?.clipe ?? primeiro;
  if (typeof lufs === 'number') nivelar(trilha, lufs + ganhoDoClipe(medido));
  else recusarAcao(T('não consegui medir'));
}

/** A failed probe is not noted, so that it can be tried again. */
async function medirCanais({ caminho, _id }: Clipe): Promise<void> {
  const { abertura } = APP;
  const info = await seResponder(pedir('GET /api/sondar', { f: caminho }));
  await semArrasto();
  const clipe = APP.abertura === abertura ? clipePorId(_id)?.clipe : undefined;
  if (!clipe || !info) return;
  clipe._canais = numero(info.canais);
  if (info.duracao) clipe._duracaoArquivo ||= info.duracao;
}

function separar(filmes: readonly ClipeNaTrilha[]): void {
  mudar(chave('separar áudio'), () => selecionarChegados(...filmes.map(porSomAoLado)));
  if (APP.selecao && mostrarTrilha(APP.selecao.trilha)) pintarCabecasTrilha();
  aviso(T('áudio separado e VINCULADO ao vídeo — mover um move o outro'));
}

/** Answers the new sound. */
function porSomAoLado({ trilha, clipe }: ClipeNaTrilha): ClipeNaTrilha {
  const destino = trilhaDoSom(trilha, clipe);
  clipe.grupo ||= novosGrupos(APP.projeto)(undefined);
  const som = { ...copiaDoClipe(clipe), ...SEM_IMAGEM, mudo: false, volume: numero(clipe.volume, 1) };
  destino.clipes.push(som);
  destino.clipes.sort(porInicio);
  clipe.mudo = true;
  passarDucking(APP.projeto, trilha, clipe);
  return { trilha: destino, clipe: som };
}

/**
 * Separated once more, the sound would play twice. It is known by its link; where the blade has cut only the film,
 * by playing the same second of the file at the same time.
 */
function jaSeparado(clipe: Clipe): boolean {
  const sons = APP.projeto.trilhas.filter(({ tipo }) => tipo === 'audio').flatMap(({ clipes }) => clipes);
  return (
    clipe.mudo &&
    sons.some(
      (som) =>
        sobrepoem(som, clipe) &&
        ((clipe.grupo && som.grupo === clipe.grupo) ||
          (som.caminho === clipe.caminho && tocamJuntos(som, clipe))),
    )
  );
}

/**
 * The video track's own sound track, if the clip's span is free on it and it sounds as the picture's does, or else a new one right
 * below. Somebody may have muted it for the first sound.
 */
function trilhaDoSom(video: Trilha, clipe: Clipe): Trilha {
  const { trilhas } = APP.projeto;
  const nome = `Áudio de ${video.nome}`;
  const livre = trilhas.find(
    (uma) =>
      uma.tipo === 'audio' &&
      uma.nome === nome &&
      !uma.trancada &&
      somDaTrilha(uma) === somDaTrilha(video) &&
      !uma.clipes.some((outro) => sobrepoem(outro, clipe)),
  );
  if (livre) return livre;
  const nova = adicionarTrilhaSilenciosa('audio', trilhas.indexOf(video) + 1);
  const { cor, volume, pan = 0, mudo, solo, envelope } = video;
  if (envelope) nova.envelope = envelope;
  return Object.assign(nova, { nome, cor, volume, pan, mudo, solo });
}

function somDaTrilha({ volume, pan = 0, mudo, solo, envelope }: Trilha): string {
  const linha = pontosDeVolume(envelope);
  const reta = linha.every(({ v }) => v === linha[0]!.v);
  return JSON.stringify([volume, pan, mudo, solo, reta ? linha[0]!.v : linha]);
}

function sobrepoem(a: Clipe, b: Clipe): boolean {
  return Math.min(fimDoClipe(a), fimDoClipe(b)) - Math.max(a.inicio, b.inicio) > ENCOSTADO;
}

function tocamJuntos(a: Clipe, b: Clipe): boolean {
  const t = Math.max(a.inicio, b.inicio);
  const [deA, deB] = [a, b].map((clipe) => tempoNoArquivoComReverso(clipe, t - clipe.inicio));
  return Math.abs(deA! - deB!) < MENOR_TRECHO;
}

/** In dB. What else a treatment does leaves a voice as loud as it was. */
function ganhoDoClipe({ volume, audio }: Clipe): number {
  return (volume > 0 ? 20 * Math.log10(volume) : 0) + numero(audio?.ganho);
}

function nivelar(trilha: Trilha, lufs: number): void {
  if (recusarTrancada(trilha)) return;
  const ganho = 10 ** ((VOLUME_DA_REDE - lufs) / 20);
  const volume = limitar(ganho, 0, VOLUME_MAXIMO);
  mudar(chave('normalizar trilha'), () => {
    trilha.volume = volume;
  });
  const db = 20 * Math.log10(volume);
  const dados = {
    nome: nomeDaTrilha(trilha),
    lufs: lufs.toFixed(1),
    db: (arredondar(db, 1) || 0).toFixed(1),
  };
  // Where the fader's end stops the gain short, the sentence gives the level that was reached.
  const frase =
    volume === ganho
      ? Tf('{nome}: volume da rede {lufs} → −14 (fader em {db} dB)', dados)
      : Tf('{nome}: volume da rede {lufs} → {nivel} (fader em {db} dB)', {
          ...dados,
          nivel: (lufs + db).toFixed(1),
        });
  estado(frase, 'ok');
}
