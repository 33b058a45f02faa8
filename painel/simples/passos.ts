// The recipe, step by step and whole. Each run asks the engine first, and changes the project when nothing is missing any
// more: in one undo step, after those of what the person did meanwhile.

import { lembradas, levarDeixadas } from '../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { ditasDe, type Falas } from '../../comum/falas.ts';
import { emComum, fimNoArquivo, trechoDoClipe } from '../../comum/projeto.ts';
import { porACaminho } from '../app/a-caminho.ts';
import { APP } from '../app/estado.ts';
import { completarPasso, mudar } from '../app/historico.ts';
import { clipesDoProjeto } from '../cortes/alvo.ts';
import { arquivosNasPassagens } from '../edicao/silencio.ts';
import { aplicarTrechosAosClipes } from '../edicao/trechos.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { afastandoTitulos, criarLegendas, porLegendas } from '../legendas/cartelas.ts';
import { ESTADO } from './estado.ts';
import { legendasDoFilme, legendasQueFaltam } from './legendas.ts';
import { MESA, pintar } from './mesa.ts';
import { arquivosComSonsSemPalavra, arquivosPorMedir, type Corte, cortesDoFilme } from './pausas.ts';
import { legendasPerdidas } from './perdidas.ts';
import {
  lembrarProximo,
  lerOndaProxima,
  medirProximo,
  medirVolumeProximo,
  ouvirDuvidoso,
  ouvirProximo,
  perguntar,
  type Sabido,
} from './perguntas.ts';
import {
  arquivosDeSonsCurtos,
  arquivosEmDuvida,
  faladas,
  musicasTrazidas,
  ruidosECancoesCurtas,
  semEstes,
  sonsTrazidos,
} from './trazidas.ts';
import { aplicarVolumeEMusica, musicaDoFilme } from './volume.ts';
import { vozDoFilme } from './voz.ts';

export type PausasTiradas = {
  /** How many clips had any. */
  clipes: number;
  /** The names of the files of which less than half is left. */
  encolhidos: string[];
};

/** Goes by what was heard before: nothing is heard for it. */
export async function passoPausas(): Promise<PausasTiradas> {
  const sabido = nadaSabido();
  await perguntar(() => lembrarProximo(sabido.falas) ?? proximaPausa(sabido));
  return emUmPasso(chave('tirar pausas'), () => tirarPausas(sabido));
}

/** Answers how many cards it added. Where nobody speaks, they are the words of the song. */
export async function passoLegenda(): Promise<number> {
  const sabido = nadaSabido();
  await perguntar(() => ouvirProximo(sabido.falas) ?? proximaOnda(sabido));
  return emUmPasso(chave('legenda automática'), () => {
    const semCancoes = faladas(APP.projeto, sabido);
    const ditas = ditasDe(APP.projeto, semCancoes).length ? semCancoes : sabido.falas;
    const escritas = lembradas(APP.projeto);
    const novas = legendasDoFilme({ ...APP.projeto, _escritas: escritas }, ditas);
    legendar({ novas, saem: new Map(), escritas });
    return novas.length;
  });
}

export async function passoTudo(): Promise<PausasTiradas & { temFala: boolean }> {
  const { pausas, legenda } = ESTADO;
  const sabido = nadaSabido();
  const cortes = () => (pausas ? cortesDoFilme(APP.projeto, semCantadas(sabido)) : []);
  const sobVoz = () => ({
    trazidas: musicasTrazidas(APP.projeto, sabido),
    ruidos: ruidosECancoesCurtas(APP.projeto, sabido, cortes),
  });
  await perguntar(
    () =>
      ouvirProximo(sabido.falas) ??
      proximaOnda(sabido) ??
      (pausas ? proximaPausa(semCantadas(sabido)) : undefined) ??
      proximoVolume(sabido, Object.values(sobVoz()).flat(), [musicaDoFilme()?.caminho ?? []].flat()),
  );
  MESA.status(T('ajustando…'));
  return emUmPasso(chave('fazer tudo'), () => {
    const dito = semCantadas(sabido);
    const { falas } = dito;
    // Before the cuts: among their pieces another file may say most, whose loudness nobody has measured.
    aplicarVolumeEMusica({ sabido: dito, ...sobVoz() });
    // Before the cuts, too, which put late captions back as late as they were.
    if (legenda) porNoLugar(falas);
    const tiradas = pausas ? tirarPausas(dito) : { clipes: 0, encolhidos: [] };
    if (legenda) legendar(legendasQueFaltam(APP.projeto, falas));
    return { ...tiradas, temFala: ditasDe(APP.projeto, falas).length > 0 };
  });
}

/**
 * Lays a song under the film, as loud as whoever speaks lets it be, in the place of any that lies there. Of what was not heard
 * before, it hears only the sounds that may be songs.
 */
export function passoMusica(musica: string): Promise<void> {
  return porACaminho(T('Música'), porMusica(musica));
}

async function porMusica(musica: string): Promise<void> {
  const sabido = nadaSabido();
  try {
    await perguntar(() => proximaDasMusicas(sabido, { novas: [musica], ouvir: () => true }));
  } finally {
    MESA.status('');
  }
  const saem = sonsTrazidos(APP.projeto, sabido, 'canção');
  aplicarVolumeEMusica({ musica, sabido: semCantadas(sabido), saem });
}

/**
 * Music or noise that comes once the film was heard, as after "Fazer tudo", makes room for whoever speaks, as that would have seen
 * to. A song that lay there gives way to it, also where "Música" has laid that under a film that nobody has heard.
 */
export function acolherCancao(caminho: string): Promise<void> {
  return porACaminho(T('volume da música'), acolher(caminho));
}

async function acolher(caminho: string): Promise<void> {
  const chegada = APP.desfazer.at(-1);
  const sabido = nadaSabido();
  try {
    // It gives way to who is known to speak, and takes the place of the recipe's music. Without either, it stays as it came.
    const ouvir = (): boolean =>
      musicaDoFilme() !== undefined || ditasDe(APP.projeto, faladas(APP.projeto, sabido)).length > 0;
    await perguntar(
      () => proximaDasMusicas(sabido, { ouvir }),
      () => {},
    );
  } catch {
    // It plays as it came, until the next "Fazer tudo", which tells what is wrong.
    return;
  }
  const velha = musicaDoFilme();
  const cancoes = velha ? sonsTrazidos(APP.projeto, sabido, 'canção') : musicasTrazidas(APP.projeto, sabido);
  const daqui = ({ clipe }: ClipeNaTrilha): boolean => clipe.caminho === caminho;
  const trazidas = cancoes.filter(daqui);
  const ruidos = ruidosECancoesCurtas(APP.projeto, sabido).filter(daqui);
  if (!trazidas.length && !ruidos.length) return;
  const juntas =
    velha && trazidas.some(({ clipe }) => emComum(trechoDoClipe(clipe), trechoDoClipe(velha)) > 0);
  const mudanca = { ...(juntas && { musica: null }), sabido: semCantadas(sabido), trazidas, ruidos };
  completarPasso(chegada, () => aplicarVolumeEMusica(mudanca));
  pintar();
}

export function nadaSabido(): Sabido {
  return { falas: new Map(), comSom: new Map(), volumes: new Map(), ondas: new Map(), emDuvida: new Set() };
}

/** With what was heard of the voices alone. */
function semCantadas(sabido: Sabido): Sabido {
  return { ...sabido, falas: new Map(faladas(APP.projeto, sabido)) };
}

/** Of a sound that may be a song. */
function proximaOnda(sabido: Sabido): ReturnType<typeof lerOndaProxima> {
  return lerOndaProxima(sabido.ondas, [
    ...arquivosEmDuvida(APP.projeto, sabido),
    ...arquivosDeSonsCurtos(APP.projeto, sabido),
  ]);
}

function proximaPausa(sabido: Sabido): ReturnType<typeof medirProximo> {
  return (
    medirProximo(sabido.comSom, arquivosPorMedir(APP.projeto, sabido)) ??
    lerOndaProxima(sabido.ondas, [
      ...arquivosComSonsSemPalavra(sabido),
      ...arquivosNasPassagens(clipesDoProjeto('video')),
    ])
  );
}

/**
 * What has to be known to tell which sounds are songs, and how loud these and `novas` may be. Nothing is heard for it, unless
 * `ouvir` says that a sound in doubt is worth it.
 */
export function proximaDasMusicas(
  sabido: Sabido,
  { novas = [], ouvir }: { novas?: string[]; ouvir: () => boolean },
): ReturnType<typeof medirVolumeProximo> {
  return (
    lembrarProximo(sabido.falas) ??
    proximaOnda(sabido) ??
    (ouvir() ? ouvirDuvidoso(sabido, arquivosEmDuvida(APP.projeto, sabido)) : undefined) ??
    proximoVolume(
      sabido,
      [...sonsTrazidos(APP.projeto, sabido, 'canção'), ...ruidosECancoesCurtas(APP.projeto, sabido)],
      novas,
    )
  );
}

/**
 * Of the songs that the person has laid by hand, of others, and of whoever speaks over them. What nobody has heard may turn out to be
 * noise.
 */
function proximoVolume(
  sabido: Sabido,
  trazidas: readonly ClipeNaTrilha[],
  outras: readonly string[],
): ReturnType<typeof medirVolumeProximo> {
  const musicas = [...outras, ...trazidas.map(({ clipe }) => clipe.caminho)];
  if (!musicas.length) return undefined;
  const voz = vozDoFilme(semEstes(APP.projeto, trazidas), faladas(APP.projeto, sabido));
  if (!voz) return undefined;
  const { caminho } = voz.clipe;
  const porOuvir = sabido.falas.get(caminho) ? [] : [caminho];
  return lerOndaProxima(sabido.ondas, porOuvir) ?? medirVolumeProximo(sabido.volumes, [...musicas, caminho]);
}

function emUmPasso<T>(rotulo: string, mudanca: () => T): T {
  let resposta: T | undefined;
  mudar(rotulo, () => {
    resposta = mudanca();
  });
  return resposta!;
}

/** Captions that the studio has left behind go to their words. */
function porNoLugar(falas: Falas): void {
  afastandoTitulos(() => levarDeixadas(APP.projeto, falas));
  if (legendasPerdidas(APP.projeto, falas).size) legendar(legendasQueFaltam(APP.projeto, falas));
}

function legendar({ novas, saem, escritas }: ReturnType<typeof legendasQueFaltam>): void {
  if (novas.length || saem.size)
    porLegendas(chave('legenda automática'), criarLegendas(novas, 'viral'), { noLugarDe: saem, escritas });
}

function tirarPausas(sabido: Sabido): PausasTiradas {
  const cortes = cortesDoFilme(APP.projeto, sabido);
  aplicarTrechosAosClipes(cortes, sabido.comSom);
  const encolhidos = cortes.filter(sobrouMenosDaMetade).map(({ clipe }) => nomeDoArquivo(clipe.caminho));
  return { clipes: cortes.length, encolhidos: [...new Set(encolhidos)] };
}

function sobrouMenosDaMetade({ clipe, trechos }: Corte): boolean {
  const fica = trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
  return fica < (fimNoArquivo(clipe) - clipe.entrada) / 2;
}
