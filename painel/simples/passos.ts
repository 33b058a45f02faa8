// The recipe, step by step and whole. Each run asks the engine first, and changes the project when nothing is missing any
// more: in one undo step, after those of what the person did meanwhile.

import { lembradas } from '../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { ditasDe } from '../../comum/falas.ts';
import { emComum, fimNoArquivo, trechoDoClipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { completarPasso, mudar } from '../app/historico.ts';
import { clipesDoProjeto } from '../cortes/alvo.ts';
import { arquivosNasPassagens } from '../edicao/silencio.ts';
import { aplicarTrechosAosClipes } from '../edicao/trechos.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { criarLegendas, porLegendas } from '../legendas/cartelas.ts';
import { legendasDeixadas } from './deixadas.ts';
import { ESTADO } from './estado.ts';
import { legendasDoFilme, legendasQueFaltam } from './legendas.ts';
import { MESA, pintar } from './mesa.ts';
import { arquivosPorMedir, type Corte, cortesDoFilme } from './pausas.ts';
import {
  lembrarProximo,
  lerOndaProxima,
  medirProximo,
  medirVolumeProximo,
  ouvirProximo,
  perguntar,
  procurarPausasNoProximo,
  type Sabido,
} from './perguntas.ts';
import { cancoesTrazidas, musicasTrazidas, semEstes, talvezCantadas } from './trazidas.ts';
import { aplicarVolumeEMusica, musicaDoFilme } from './volume.ts';
import { vozDoFilme } from './voz.ts';

export type PausasTiradas = {
  /** How many clips had any. */
  clipes: number;
  /** The names of the files of which less than half is left. */
  encolhidos: string[];
};

let acolhendo: Promise<unknown> | null = null;

/** Goes by what was heard before: nothing is heard for it. */
export async function passoPausas(): Promise<PausasTiradas> {
  const sabido = nadaSabido();
  await perguntar(() => lembrarProximo(sabido.falas) ?? proximaPausa(sabido));
  return emUmPasso(chave('tirar pausas'), () => tirarPausas(sabido));
}

/** Answers how many cards it added. Where nobody speaks, they are the words of the song. */
export async function passoLegenda(): Promise<number> {
  const sabido = nadaSabido();
  const { falas, cantadas } = sabido;
  await perguntar(() => ouvirProximo(falas) ?? proximaCantada(sabido));
  return emUmPasso(chave('legenda automática'), () => {
    const ditas = ditasDe(APP.projeto, falas).length ? falas : new Map([...falas, ...cantadas]);
    const escritas = lembradas(APP.projeto);
    const novas = legendasDoFilme({ ...APP.projeto, _escritas: escritas }, ditas);
    legendar({ novas, saem: new Map(), escritas });
    return novas.length;
  });
}

export async function passoTudo(): Promise<PausasTiradas & { temFala: boolean }> {
  const { pausas, legenda } = ESTADO;
  const sabido = nadaSabido();
  await perguntar(
    () =>
      ouvirProximo(sabido.falas) ??
      (pausas ? proximaPausa(sabido) : undefined) ??
      proximaCantada(sabido) ??
      proximoVolume(sabido, musicasTrazidas(APP.projeto, sabido), [musicaDoFilme()?.caminho ?? []].flat()),
  );
  MESA.status(T('ajustando…'));
  return emUmPasso(chave('fazer tudo'), () => {
    // Before the cuts: among their pieces another file may say most, whose loudness nobody has measured.
    aplicarVolumeEMusica({ sabido, trazidas: musicasTrazidas(APP.projeto, sabido) });
    // Before the cuts, too: they take a caption along with the film under it, whatever it writes.
    if (legenda && legendasDeixadas(APP.projeto, sabido.falas).size)
      legendar(legendasQueFaltam(APP.projeto, sabido.falas));
    const tiradas = pausas ? tirarPausas(sabido) : { clipes: 0, encolhidos: [] };
    if (legenda) legendar(legendasQueFaltam(APP.projeto, sabido.falas));
    return { ...tiradas, temFala: ditasDe(APP.projeto, sabido.falas).length > 0 };
  });
}

/**
 * Lays a song under the film, as loud as whoever speaks lets it be, in the place of any that lies there. Goes by what was heard
 * before.
 */
export async function passoMusica(musica: string): Promise<void> {
  const sabido = nadaSabido();
  try {
    await perguntar(() => proximaDasMusicas(sabido, musica));
  } finally {
    MESA.status('');
  }
  aplicarVolumeEMusica({ musica, sabido, saem: cancoesTrazidas(APP.projeto, sabido) });
}

/**
 * Music that comes once the film was heard, as after "Fazer tudo", makes room for whoever speaks, as that would have seen to. One
 * that lay there gives way to it, also where "Música" has laid that under a film that nobody has heard.
 */
export function acolherCancao(caminho: string): Promise<void> {
  const esta = acolher(caminho);
  const todas = Promise.allSettled([acolhendo, esta]).finally(() => {
    if (acolhendo === todas) acolhendo = null;
  });
  acolhendo = todas;
  return esta;
}

/** Settles once no such music is waiting to be measured any more; null where none is. */
export function cancoesPorAcolher(): Promise<unknown> | null {
  return acolhendo;
}

async function acolher(caminho: string): Promise<void> {
  const chegada = APP.desfazer.at(-1);
  const sabido = nadaSabido();
  try {
    await perguntar(
      () => proximaDasMusicas(sabido),
      () => {},
    );
  } catch {
    // It plays as it came, until the next "Fazer tudo", which tells what is wrong.
    return;
  }
  const velha = musicaDoFilme();
  const cancoes = (velha ? cancoesTrazidas : musicasTrazidas)(APP.projeto, sabido);
  const trazidas = cancoes.filter(({ clipe }) => clipe.caminho === caminho);
  if (!trazidas.length) return;
  const juntas =
    velha && trazidas.some(({ clipe }) => emComum(trechoDoClipe(clipe), trechoDoClipe(velha)) > 0);
  completarPasso(chegada, () => aplicarVolumeEMusica({ ...(juntas && { musica: null }), sabido, trazidas }));
  pintar();
}

export function nadaSabido(): Sabido {
  return {
    ...{ falas: new Map(), comSom: new Map(), volumes: new Map() },
    ...{ comPausas: new Set(), comOnda: new Set(), cantadas: new Map() },
  };
}

function proximaCantada(sabido: Sabido): ReturnType<typeof procurarPausasNoProximo> {
  return procurarPausasNoProximo(sabido, talvezCantadas(APP.projeto, sabido.falas));
}

function proximaPausa(sabido: Sabido): ReturnType<typeof medirProximo> {
  return (
    medirProximo(sabido.comSom, arquivosPorMedir(APP.projeto, sabido)) ??
    lerOndaProxima(sabido.comOnda, arquivosNasPassagens(clipesDoProjeto('video')))
  );
}

/** What has to be known to tell which sounds are songs, and how loud these and `novas` may be. Nothing is heard for it. */
export function proximaDasMusicas(sabido: Sabido, ...novas: string[]): ReturnType<typeof medirVolumeProximo> {
  return (
    lembrarProximo(sabido.falas) ??
    proximaCantada(sabido) ??
    proximoVolume(sabido, cancoesTrazidas(APP.projeto, sabido), novas)
  );
}

/** Of the songs that the person has laid by hand, of others, and of whoever speaks over them. */
function proximoVolume(
  { falas, volumes }: Sabido,
  trazidas: readonly ClipeNaTrilha[],
  outras: readonly string[],
): ReturnType<typeof medirVolumeProximo> {
  const musicas = [...outras, ...trazidas.map(({ clipe }) => clipe.caminho)];
  const voz = vozDoFilme(semEstes(APP.projeto, trazidas), falas);
  return musicas.length && voz ? medirVolumeProximo(volumes, [...musicas, voz.clipe.caminho]) : undefined;
}

function emUmPasso<T>(rotulo: string, mudanca: () => T): T {
  let resposta: T | undefined;
  mudar(rotulo, () => {
    resposta = mudanca();
  });
  return resposta!;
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
