// The context menu of the timeline and of the track headers. Its rows act on the clip and the track that were
// clicked; a row that needs neither runs the function that names it in the function table.

import type { Clipe, Trilha } from '../../comum/projeto.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { acaoDe, funcaoLigadaA } from '../app/funcoes.ts';
import { nomeDaTrilha } from '../app/projeto.ts';
import { selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import type { Escolha, ItemDeMenu } from '../controles/menu.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { reposicionar } from '../previa.ts';
import type { ContextoDoMenu } from '../timeline/estado.ts';
import { cursor } from '../timeline.ts';
import { alternarNaTrilha, type CampoAlternavel } from '../trilhas/botoes.ts';
import {
  adicionarPontoDeVolume,
  alternarLinhaDeVolume,
  aplainarLinhaDeVolume,
  removerLinhaDeVolume,
  removerPontoDeVolume,
} from '../trilhas/linha-de-volume.ts';
import { alternarNoClipe, cortarNoCursor, duplicar, remover } from './comandos.ts';
import { cortarPausasMarcadas, desmarcarPausas, temPausasMarcadas } from './pausas.ts';
import { alternarRampa, removerRampa } from './rampa.ts';
import { normalizarTrilha, separarAudio } from './som.ts';
import { copiarSelecao, recortarSelecao } from './transferencia.ts';

/** False for a row that isn't offered here. */
type Linhas = (ItemDeMenu | false)[];

/**
 * One shared object stands at each separator, so a change made to it would show at all of them.
 */
const SEPARADOR = { sep: true } as const;

/** Building the list changes nothing. */
export function menuDaTimeline(contexto: ContextoDoMenu): ItemDeMenu[] {
  const { trilha, tipo, indice, tempo } = contexto;
  // A locked track gets a title and the row that unlocks it, and nothing else: even pasting and
  // adding tracks are held back here.
  if (trilha?.trancada) return daTrancada(trilha);
  // Comes out falsy when the click was not on a clip, or when the index finds none; the clip's
  // rows are then left out.
  const clipe = tipo === 'clipe' && trilha?.clipes[indice];
  // Each optional block ends with its own separator, so a block that is left out leaves no stray
  // line behind. The last block is there even for a click outside any track, and ends without one.
  // The filter takes out the rows that came as false.
  return [
    ...(trilha && clipe ? doClipe(trilha, clipe, tempo) : []),
    ...(trilha && trilha.tipo !== 'texto' ? doSom(trilha, contexto) : []),
    ...(trilha ? daTrilha(trilha) : []),
    ...deSempre(),
  ].filter((linha) => linha !== false);
}

/**
 * The action is a toggle and not a plain unlock. It unlocks because this menu is built for a track
 * whose lock is on.
 */
function daTrancada(trilha: Trilha): ItemDeMenu[] {
  const acao = () => alternarNaTrilha(trilha, 'trancada');
  return [
    { titulo: `${nomeDaTrilha(trilha)} · ${T('trancada')}` },
    { id: 'destrancar', rot: chave('Destrancar a trilha'), ic: 'cadeado', acao },
  ];
}

/**
 * The rows reach the clip in two ways. Some pass it on directly, as `foco` or as the clip. The
 * others run commands that take no clip and work on the selection, so those are wrapped to select
 * the clicked clip first.
 */
function doClipe(trilha: Trilha, clipe: Clipe, tempo: number): Linhas {
  const { mudo, reverso, mostrarEnvVel } = clipe;
  const foco = { trilha, c: clipe };
  // Only a channel count of exactly 0 hides the sound rows. A clip whose count is not set still
  // gets them, and a clip on an audio track never does.
  const temSom = trilha.tipo === 'video' && clipe._canais !== 0;
  const comPausas = temPausasMarcadas(clipe);
  const rampa = mostrarEnvVel ? chave('Esconder rampa de velocidade') : chave('Rampa de velocidade');
  // Selecting waits until the row is picked, so opening the menu and closing it again leaves the
  // selection alone. It has to come before the action, which reads it. With no action given, the
  // row still selects.
  const selecionando = (acao: (() => unknown) | undefined) => () => {
    selecionarClicado(trilha, clipe);
    acao?.();
  };
  // For rows whose function comes from the table. When the table has none, `acao` stays undefined
  // instead of becoming a wrapper that would only select.
  const nesteClipe = (escolha: Escolha): Escolha => {
    const { acao } = daTabela(escolha);
    return { ...escolha, acao: acao && selecionando(acao) };
  };
  // biome-ignore format: one line a row
  return [
    { titulo: nomeDoArquivo(clipe.caminho) },
    { id: 'dividir', rot: chave('Dividir aqui'), ic: 'dividir', atalho: 'S', acao: () => dividirEm(tempo) },
    { id: 'dup', rot: chave('Duplicar'), ic: 'duplicar', atalho: '⌘D', acao: selecionando(duplicar) },
    { id: 'copiar', rot: chave('Copiar'), ic: 'duplicar', atalho: '⌘C', acao: selecionando(copiarSelecao) },
    { id: 'recortar', rot: chave('Recortar'), ic: 'corte', atalho: '⌘X', acao: selecionando(recortarSelecao) },
    { id: 'del', rot: chave('Remover'), ic: 'excluir', atalho: '⌫', acao: selecionando(remover) },
    SEPARADOR,
    comPausas && { id: 'cortarPausas', rot: chave('Cortar as pausas marcadas'), ic: 'corte', acao: selecionando(() => cortarPausasMarcadas({ trilha, clipe })) },
    comPausas && { id: 'desmarcarPausas', rot: chave('Desmarcar as pausas'), ic: 'fechar', acao: () => desmarcarPausas(clipe) },
    temSom && { id: 'sep', rot: chave('Separar áudio'), ic: 'audio', acao: () => separarAudio(foco) },
    temSom && nesteClipe({ id: 'legauto', rot: chave('Legenda automática'), ic: 'texto' }),
    temSom && nesteClipe({ id: 'virais', rot: chave('Cortes virais'), ic: 'onda' }),
    { id: 'mudo', rot: chave('Mudo'), ic: 'mudo', ativo: Boolean(mudo), acao: () => alternarNoClipe(foco, 'mudo') },
    { id: 'rev', rot: chave('Reverso'), ic: 'refazer', ativo: Boolean(reverso), acao: () => alternarNoClipe(foco, 'reverso') },
    { id: 'rampa', rot: rampa, ic: 'velocidade', ativo: Boolean(mostrarEnvVel), acao: () => alternarRampa(foco) },
    Boolean(clipe.envelopeVelocidade) && { id: 'semrampa', rot: chave('Voltar à velocidade constante'), ic: 'menos', acao: () => removerRampa(foco) },
    { id: 'prop', rot: chave('Propriedades do clipe'), ic: 'ajustes', acao: selecionando(acaoDe('propriedades_clipe')) },
    SEPARADOR,
  ];
}

/**
 * Offered for video tracks as well as audio ones. The rows that edit the volume line need it to be
 * showing. The point under the pointer carries its own track, so that track's lock is checked
 * here: the check in `menuDaTimeline` covers only the track that was clicked.
 */
function doSom(trilha: Trilha, { tempo, ponto }: ContextoDoMenu): Linhas {
  const comLinha = Boolean(trilha.mostrarEnvelope);
  const linha = comLinha ? chave('Esconder a linha de volume') : chave('Inserir linha de volume');
  // biome-ignore format: one line a row
  return [
    { titulo: `${nomeDaTrilha(trilha)} — ${T('áudio')}` },
    { id: 'env', rot: linha, ic: 'onda', ativo: comLinha, acao: () => alternarLinhaDeVolume(trilha) },
    comLinha && { id: 'ponto', rot: chave('Adicionar ponto aqui'), ic: 'mais', acao: () => adicionarPontoDeVolume(trilha, tempo) },
    comLinha && { id: 'plano', rot: chave('Aplainar a linha de volume'), ic: 'menos', acao: () => aplainarLinhaDeVolume(trilha) },
    comLinha && { id: 'semenv', rot: chave('Remover a linha de volume'), ic: 'excluir', acao: () => removerLinhaDeVolume(trilha) },
    ponto !== null && !ponto.trilha.trancada && { id: 'tirarPonto', rot: chave('Remover este ponto'), ic: 'excluir', acao: () => removerPontoDeVolume(ponto.trilha, ponto.k) },
    SEPARADOR,
    { id: 'tmudo', rot: chave('Mudo da trilha'), ic: 'mudo', ...interruptor(trilha, 'mudo') },
    { id: 'tsolo', rot: chave('Solo da trilha'), ic: 'solo', ...interruptor(trilha, 'solo') },
    { id: 'norm', rot: chave('Normalizar esta trilha para o volume da rede (−14)'), ic: 'ajustes', acao: () => normalizarTrilha(trilha) },
    SEPARADOR,
  ];
}

/**
 * A locked track never gets this far, so the lock row always starts out unticked. Hiding is left
 * out for audio tracks.
 */
function daTrilha(trilha: Trilha): Linhas {
  const atalho = chave('⌥+roda');
  // biome-ignore format: one line a row
  return [
    { id: 'ttrancar', rot: chave('Trancar a trilha'), ic: 'cadeado', ...interruptor(trilha, 'trancada') },
    trilha.tipo !== 'audio' && { id: 'tolho', rot: chave('Ocultar a trilha'), ic: 'olho', ...interruptor(trilha, 'oculta') },
    daTabela({ id: 'altmais', rot: chave('Trilhas mais altas'), ic: 'mais', atalho }),
    daTabela({ id: 'altmenos', rot: chave('Trilhas mais baixas'), ic: 'menos', atalho }),
    SEPARADOR,
  ];
}

function deSempre(): Linhas {
  // With nothing to paste the row stays in its place, switched off, so the menu keeps its shape.
  // This is read once, as the menu is built.
  const desligado = !APP.areaTransferencia;
  return [
    daTabela({ id: 'colarAqui', rot: chave('Colar na agulha'), ic: 'mais', atalho: '⌘V', desligado }),
    SEPARADOR,
    { titulo: T('Nova trilha') },
    daTabela({ id: 'nv', rot: chave('Trilha de vídeo'), ic: 'midia' }),
    daTabela({ id: 'na', rot: chave('Trilha de áudio'), ic: 'audio' }),
    daTabela({ id: 'nl', rot: chave('Trilha de legenda'), ic: 'legenda' }),
    daTabela({ id: 'nt', rot: chave('Trilha de título'), ic: 'texto' }),
  ];
}

/** A multiple selection stays only when the clip is in it: otherwise the action would take other clips. */
function selecionarClicado(trilha: Trilha, clipe: Clipe): void {
  // The index is looked up when the row is picked, so it is right even if the clips have changed
  // order since the menu opened.
  const lugar: Selecao = { trilha: trilha.id, tipo: 'clipe', indice: trilha.clipes.indexOf(clipe) };
  const dentro = APP.selecaoMultipla.some((um) => um.trilha === lugar.trilha && um.indice === lugar.indice);
  // With clips 1 and 3 selected, a row picked on clip 3 acts on both; picked on clip 5, it acts on
  // 5 alone.
  selecionar(lugar, dentro ? APP.selecaoMultipla : []);
  redesenhar();
}

/**
 * `cortarNoCursor` takes no time and cuts where the playhead stands, so the playhead and the
 * preview go to the clicked time first. They stay there after the cut.
 */
function dividirEm(tempo: number): void {
  cursor(tempo);
  reposicionar(tempo);
  cortarNoCursor();
}

/**
 * The tick shows the state at the time the menu was built, while the action flips whatever the
 * track holds when the row is picked.
 */
function interruptor(trilha: Trilha, campo: CampoAlternavel): Pick<Escolha, 'ativo' | 'acao'> {
  return { ativo: Boolean(trilha[campo]), acao: () => alternarNaTrilha(trilha, campo) };
}

/**
 * The row's id is also its key: `nv` runs what is linked to `ctx:nv`. Renaming an id here without
 * its entry in the table leaves the row with no action.
 */
function daTabela(escolha: Escolha): Escolha {
  return { ...escolha, acao: funcaoLigadaA(`ctx:${escolha.id}`)?.executar };
}
