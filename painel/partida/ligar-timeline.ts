// What the editor does when the timeline reports. A gesture has changed the project already and the gesture
// watcher records it, so most of these only add what follows from the change, and redraw.

import type { Cartela, Clipe, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itensDe } from '../app/projeto.ts';
import { mantendoSelecao, selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import { cortarClipeEm, recusarTrancada } from '../edicao/comandos.ts';
import { ajustarTodosCrossfades } from '../edicao/crossfades.ts';
import { type Folga, medirFolgas, recolarComFolgas } from '../edicao/ripple.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { abaParaSelecao } from '../inspetor/abas.ts';
import { pintarInspetor } from '../inspetor.ts';
import { espiar, reposicionar } from '../previa.ts';
import { lugarDe } from '../timeline/escolha.ts';
import type { Destino } from '../timeline/estado.ts';
import { ligar, ordenar, TL } from '../timeline.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';

type Item = Clipe | Cartela;

/** By track, from the press of a trim handle; empty with ripple off. */
let folgas = new Map<Trilha, Folga[]>();

export function ligarTimeline(): void {
  ligar(elemento('tl-canvas'));
  TL.rotuloVao = T('pausa');
  TL.aoMudar = editado;
  TL.aoSelecionar = (selecao) =>
    selecionado(selecao && { trilha: selecao.trilha, tipo: selecao.tipo, indice: selecao.indice });
  TL.aoSelecionarVarios = (lista) => selecionar(APP.selecao, lista);
  TL.aoAbrir = (alvo) => {
    selecionado(lugarDe(alvo));
    redesenhar();
  };
  TL.aoMoverCursor = reposicionar;
  TL.aoMudarAltura = pintarCabecasTrilha;
  TL.aoTerminarAltura = () => mudar(chave('altura da trilha'));
  TL.aoRecusar = (mensagem) => aviso(T(mensagem));
  TL.aoEspiar = espiar;
  TL.aoLaminar = ({ trilha, item }, t) => cortarClipeEm(trilha, item, t);
  TL.aoComecarAparar = medirAntesDeAparar;
  TL.aoAparar = (trilha, _clipe, _lado, parceiras) => aparado([trilha, ...parceiras]);
  TL.aoSoltarEmTrilha = soltoEmTrilha;
}

function editado(motivo: string): void {
  if (motivo === 'mover' || motivo === 'aparar') ajustarTodosCrossfades();
  mudar(motivo);
}

function selecionado(selecao: Selecao | null): void {
  selecionar(selecao, APP.selecaoMultipla);
  APP.abaDir = abaParaSelecao(selecao);
  pintarInspetor();
}

function medirAntesDeAparar(): void {
  const livres = APP.projeto.trilhas.filter(({ tipo, trancada }) => tipo !== 'texto' && !trancada);
  folgas = new Map(APP.ripple ? livres.map((trilha) => [trilha, medirFolgas(trilha)]) : []);
}

function aparado(trilhas: readonly Trilha[]): void {
  mantendoSelecao(() => {
    for (const trilha of trilhas) recolarComFolgas(trilha, folgas.get(trilha) ?? []);
  });
  folgas.clear();
  editado(chave('aparar'));
}

function soltoEmTrilha(
  item: Item,
  origem: Trilha,
  destino: Destino,
  tipo: Selecao['tipo'],
  devolver: () => void,
): void {
  if (!destino.nova && recusarDestino(destino.trilha, origem)) {
    devolver();
    return;
  }
  mudar(chave('mover entre trilhas'), () => {
    const alvo = destino.nova
      ? adicionarTrilhaSilenciosa(origem.tipo, destino.onde === 'acima' ? 0 : undefined)
      : destino.trilha;
    transferir(item, itensDe(origem, tipo), itensDe(alvo, tipo));
    selecionar(null);
    ordenar(alvo);
    ajustarTodosCrossfades();
  });
}

/** A track takes only what comes from a track of its own type. */
function recusarDestino(alvo: Trilha, { tipo }: Trilha): boolean {
  if (recusarTrancada(alvo)) return true;
  if (alvo.tipo !== tipo) aviso(`${alvo.nome} não recebe ${tipo}`);
  return alvo.tipo !== tipo;
}

function transferir(item: Item, de: Item[], para: Item[]): void {
  const indice = de.indexOf(item);
  if (indice >= 0) para.push(...de.splice(indice, 1));
}
