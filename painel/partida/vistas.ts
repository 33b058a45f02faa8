// What the areas do when the core asks: which views a redraw paints, and who follows an edit, a selection
// or a change of project.

import { APP } from '../app/estado.ts';
import { pintarCada } from '../app/falhas.ts';
import { pintarDesfazer } from '../app/passos.ts';
import type { Troca } from '../app/trocar-projeto.ts';
import { definirVistas } from '../app/vistas.ts';
import { podeDeixar, salvarRascunho } from '../arquivo/automatico.ts';
import { marcarSujo } from '../arquivo/marca.ts';
import { fecharSessao } from '../arquivo/sessao.ts';
import { acompanharUsos } from '../biblioteca/estudio.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { fecharMenu } from '../controles/menu.ts';
import { marcarBatidas } from '../cortes/batidas.ts';
import { pintarAbaEsquerda } from '../cromo/abas-esquerda.ts';
import { pintarCampos } from '../cromo/campos-do-rapido.ts';
import { pintarFormatos } from '../cromo/formatos.ts';
import { pintarNome, pintarTotal } from '../cromo/rotulos.ts';
import { acabarComOFilmeDe } from '../edicao/acabar.ts';
import { acertarAgulha, esquecerAgulha } from '../edicao/agulha-no-momento.ts';
import { desistirDaEspera } from '../exportar/andamento.ts';
import { alternarArmar, pintarTrilhaArmada } from '../gravacao.ts';
import { QIMERSIVO } from '../imersivo.ts';
import { acompanharAgulha, campoDaCartela, pintarInspetor } from '../inspetor.ts';
import { conferirLicoes } from '../legendas/aprender.ts';
import {
  abandonarGizmo,
  abandonarTexto,
  acompanharCom,
  acompanharEdicao,
  agendarAquecimentoDeProxies,
  aplicarFormatoNoPreview,
  atualizarGizmo,
  PLAYER,
  parar,
  pintarTextosNoPreview,
} from '../previa.ts';
import { definirMesa, largarPrevia, largarPreviaVelha, SIMPLES } from '../simples.ts';
import { lerRiscados, pintarTelaTexto } from '../texto.ts';
import {
  abandonarArrasto,
  ajustar,
  cursor,
  definirProjeto,
  duracaoTotal,
  projetoInteiroAVista,
  TL,
} from '../timeline.ts';
import { QTRECHO } from '../trecho.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { fecharFlutuantes } from './flutuantes.ts';
import { aplicarIdiomaNaTela } from './idioma.ts';

export function ligarVistas(): void {
  definirMesa(QIMERSIVO);
  definirVistas({
    redesenhar,
    pintarInspetor,
    pintarAbaEsquerda,
    aplicarIdioma: aplicarIdiomaNaTela,
    fecharFlutuantes,
    aoTrocarModo() {
      const simples = APP.modo === 'simples';
      QIMERSIVO.ligar(simples);
      if (simples) SIMPLES.entrar();
    },
    acabarComOFilme: acabarComOFilmeDe,
    aoEditar() {
      acertarAgulha();
      salvarRascunho();
      pintarCada([acompanharEdicao]);
    },
    campoDaCartela,
    escreverNaCartela: QIMERSIVO.escreverNaCartela,
    abandonarArrasto() {
      pintarCada([abandonarArrasto, abandonarGizmo, abandonarTexto]);
    },
    agulha: cursor,
    porAgulha: cursor,
    aoMoverAgulha() {
      pintarCada([acompanharAgulha, QIMERSIVO.pintar]);
    },
    aoSelecionar(selecao, multipla) {
      TL.selecao = selecao;
      TL.selecaoMultipla = multipla;
      pintarCada([atualizarGizmo, pintarTextosNoPreview, QIMERSIVO.pintar]);
    },
    aoTrazerCancao(caminho) {
      if (APP.modo === 'simples') void SIMPLES.acolherCancao(caminho);
    },
    alternarArmar,
    aoDeixarProjeto() {
      if (!podeDeixar()) return false;
      parar();
      QTRECHO.fechar();
      largarPrevia();
      fecharSessao();
      return true;
    },
    aoComecarProjeto() {
      PLAYER.tocouAte = cursor(0);
      desistirDaEspera();
      marcarSujo();
    },
    aoTrocarProjeto,
  });
}

/** The painters, in order. They run after each edit, so none serialises the project or moves the preview. */
function redesenhar(): void {
  definirProjeto(APP.projeto);
  pintarCada([
    agendarAquecimentoDeProxies,
    aplicarFormatoNoPreview,
    atualizarGizmo,
    pintarCabecasTrilha,
    pintarTrilhaArmada,
    pintarInspetor,
    pintarTotal,
    pintarNome,
    pintarFormatos,
    pintarDesfazer,
    marcarBatidas,
    pintarTelaTexto,
    ...(APP.modo === 'rapido' ? [pintarCampos, pintarMidia] : [acompanharUsos]),
    largarPreviaVelha,
    QIMERSIVO.pintar,
  ]);
}

function aoTrocarProjeto(motivo: Troca['motivo']): void {
  // An undo is an edit, and may shorten the film.
  if (motivo !== 'passo') esquecerAgulha();
  // The rows of an open context menu hold clips and tracks of the record that has just been replaced.
  fecharMenu();
  const inteiro = projetoInteiroAVista();
  redesenhar();
  void lerRiscados();
  if (motivo === 'fora' || motivo === 'falha') pintarCada([acompanharEdicao]);
  // The playhead may stand elsewhere now, and playback goes on from there.
  else pintarCada([() => acompanharCom(cursor())]);
  if (motivo === 'passo') void conferirLicoes();
  // An undo leaves the view alone; any other content may have any length.
  if (motivo === 'passo' || motivo === 'falha') return;
  // Whoever works on a part of the project stays there, as long as it exists, whatever an agent does elsewhere.
  if (motivo !== 'fora' || inteiro || TL.deslocamento >= duracaoTotal()) requestAnimationFrame(ajustar);
}
