// What each function does, and which controls do the same. A row only calls an operation of the page; its name
// and synonyms are in `app/funcoes/palavras.ts`.

import { dialogoAtalhos } from '../ajuda/atalhos.ts';
import { dialogoRede } from '../ajuda/recibo.ts';
import { dialogoConfig } from '../ajustes/dialogo.ts';
import { type IdDeFuncao, PALAVRAS } from '../app/funcoes/palavras.ts';
import type { Funcao, Operacao } from '../app/funcoes.ts';
import { desfazer, refazer } from '../app/historico.ts';
import { salvarProjeto } from '../arquivo/salvar.ts';
import { verificarAtualizacao } from '../atualizacao.ts';
import { QAUDIO } from '../audio-local.ts';
import { importarPeloBotao } from '../biblioteca/importar.ts';
import { dialogoCapa } from '../capa.ts';
import { detectarBatidas } from '../cortes/batidas.ts';
import { dialogoDecupar } from '../cortes/decupar.ts';
import { detectarCortes } from '../cortes/pausas.ts';
import { dialogoReferencia } from '../cortes/referencia.ts';
import { dialogoCortesVirais } from '../cortes/virais.ts';
import { irAoFim, irAoInicio } from '../cromo/agulha.ts';
import { alternarBiblioteca } from '../cromo/gaveta.ts';
import { menuNovaTrilha } from '../cromo/menus.ts';
import { alternarImas, alternarLamina, alternarMao, alternarRipple } from '../cromo/modos-de-edicao.ts';
import { menuLayouts } from '../cromo/predefinicoes.ts';
import { trocarModo } from '../cromo/telas.ts';
import { cortarNoCursor, duplicar, remover } from '../edicao/comandos.ts';
import { selecionarTudo } from '../edicao/selecao.ts';
import { normalizarTrilha } from '../edicao/som.ts';
import { colar, copiarSelecao, recortarSelecao } from '../edicao/transferencia.ts';
import { armarPrimeiraTrilha, dialogoGravarVideo } from '../gravacao.ts';
import { chave } from '../i18n.ts';
import { QIMERSIVO } from '../imersivo.ts';
import { QINICIO } from '../inicio.ts';
import { dialogoLegenda } from '../legendas/dialogo.ts';
import { dialogoVocabulario } from '../legendas/vocabulario.ts';
import { abrirPaleta } from '../paleta.ts';
import { restaurarZoomPalco } from '../previa/palco.ts';
import { definirQualidade, PLAYER, tocar } from '../previa.ts';
import { QTEMA } from '../tema-video.ts';
import { ajustar, zoom, zoomVertical } from '../timeline.ts';
import { QTRECHO } from '../trecho.ts';
import { alternarLinhaDeVolume } from '../trilhas/linha-de-volume.ts';
import { adicionarTrilha } from '../trilhas/novas.ts';
import { QVEO } from '../veo.ts';
import {
  alternarNaTrilhaEmFoco,
  alternarNoClipeEmFoco,
  alternarRampaEmFoco,
  comMesaAVista,
  exportarOFilmeAVista,
  irParaAba,
  irParaBusca,
  irParaDiretor,
  irParaInspetor,
  noSomEmFoco,
  seguirRostoEmFoco,
  separarAudioEmFoco,
} from './foco.ts';

/** Out is its exact reciprocal: as many steps in as out end on the same scale. */
const PASSO_DO_ZOOM = 1.35;

// biome-ignore format: one line a row
const OPERACOES: Readonly<Record<IdDeFuncao, Operacao>> = {
  criar_projeto: { liga: ['menu:novo', 'topo:m-projeto'], executar: () => QINICIO.abrir('novo') },
  abrir_projeto: { liga: ['menu:abrir'], executar: () => irParaAba('projetos') },
  salvar: { liga: ['menu:salvar'], executar: salvarProjeto },
  importar: { liga: ['menu:importar'], executar: importarPeloBotao },
  renderizar: { liga: ['menu:exportar', 'topo:topo-exportar'], executar: exportarOFilmeAVista },
  criar_capa: { liga: [], executar: dialogoCapa },
  configuracoes: { liga: ['topo:m-config'], executar: () => dialogoConfig() },
  desfazer: { liga: ['menu:desfazer', 'topo:t-desfazer'], executar: desfazer },
  refazer: { liga: ['menu:refazer', 'topo:t-refazer'], executar: refazer },
  cortar_clipe: { liga: ['menu:cortar', 'ctx:dividir', 'f-cortar'], executar: cortarNoCursor },
  remover_clipe: { liga: ['menu:excluir', 'ctx:del', 'f-excluir'], executar: remover },
  duplicar: { liga: ['menu:duplicar', 'ctx:dup', 'f-duplicar'], executar: duplicar },
  copiar: { liga: ['ctx:copiar'], executar: copiarSelecao },
  recortar: { liga: ['ctx:recortar'], executar: recortarSelecao },
  colar: { liga: ['ctx:colarAqui'], executar: colar },
  selecionar_tudo: { liga: [], executar: selecionarTudo },
  separar_audio: { liga: ['ctx:sep'], executar: separarAudioEmFoco },
  cortar_pausas: { liga: ['f-corte', 'ctx:cortarPausas', 'ctx:desmarcarPausas'], executar: () => comMesaAVista(detectarCortes) },
  cortar_batidas: { liga: ['f-batidas'], executar: () => comMesaAVista(detectarBatidas) },
  cortes_virais: { liga: ['f-virais', 'ctx:virais'], executar: dialogoCortesVirais },
  tirar_trecho: { liga: ['f-trecho'], executar: () => comMesaAVista(QTRECHO.abrir) },
  tema_video: { liga: [], executar: QTEMA.dialogo },
  trilha_musical: { liga: [], executar: QAUDIO.dialogoTrilha },
  clonar_voz: { liga: [], executar: () => QAUDIO.dialogoClonar() },
  video_ia: { liga: [], executar: QVEO.dialogo },
  seguir_rosto: { liga: [], executar: seguirRostoEmFoco },
  velocidade: { liga: ['f-velocidade'], executar: () => irParaInspetor('clipe') },
  rampa_clipe: { liga: ['ctx:rampa', 'ctx:semrampa'], executar: alternarRampaEmFoco },
  mudo_clipe: { liga: ['ctx:mudo'], executar: () => alternarNoClipeEmFoco('mudo') },
  reverso: { liga: ['ctx:rev'], executar: () => alternarNoClipeEmFoco('reverso') },
  propriedades_clipe: { liga: ['ctx:prop', 'aba:dir-clipe'], executar: () => irParaInspetor('clipe') },
  cor_clipe: { liga: ['f-cor', 'aba:dir-cor'], executar: () => irParaInspetor('cor') },
  trancar_trilha: { liga: ['ctx:ttrancar', 'ctx:destrancar'], executar: () => alternarNaTrilhaEmFoco('trancada') },
  ocultar_trilha: { liga: ['ctx:tolho'], executar: () => alternarNaTrilhaEmFoco('oculta') },
  solo_trilha: { liga: ['ctx:tsolo'], executar: () => alternarNaTrilhaEmFoco('solo') },
  mudo_trilha: { liga: ['ctx:tmudo'], executar: () => alternarNaTrilhaEmFoco('mudo') },
  audio_clipe: { liga: ['ctx:env', 'ctx:ponto', 'ctx:plano', 'ctx:semenv', 'ctx:tirarPonto'], executar: () => noSomEmFoco(alternarLinhaDeVolume) },
  normalizar: { liga: ['ctx:norm'], executar: () => noSomEmFoco(normalizarTrilha) },
  trilhas_altas: { liga: ['ctx:altmais'], executar: () => zoomVertical(1.2) },
  trilhas_baixas: { liga: ['ctx:altmenos'], executar: () => zoomVertical(0.84) },
  nova_trilha: { liga: ['f-trilha'], executar: () => comMesaAVista(menuNovaTrilha) },
  nova_trilha_video: { liga: ['ctx:nv'], executar: () => adicionarTrilha('video') },
  nova_trilha_audio: { liga: ['ctx:na'], executar: () => adicionarTrilha('audio') },
  nova_trilha_legenda: { liga: ['ctx:nl'], executar: () => adicionarTrilha('texto', chave('Legendas')) },
  nova_trilha_titulo: { liga: ['ctx:nt'], executar: () => adicionarTrilha('texto', chave('Títulos')) },
  legendar: { liga: ['ctx:legauto', 'f-legenda'], executar: () => comMesaAVista(dialogoLegenda) },
  estilo_texto: { liga: ['f-texto'], executar: () => irParaInspetor('texto') },
  adicionar_texto: { liga: ['f-titulo'], executar: () => comMesaAVista(QIMERSIVO.porTitulo) },
  vocabulario: { liga: [], executar: dialogoVocabulario },
  buscar_fala: { liga: [], executar: irParaBusca },
  gravar_audio: { liga: [], executar: () => comMesaAVista(armarPrimeiraTrilha) },
  saida_exportar: { liga: ['aba:dir-saida'], executar: () => irParaInspetor('saida') },
  tocar: { liga: ['topo:t-tocar'], executar: tocar },
  ir_inicio: { liga: ['topo:t-inicio'], executar: irAoInicio },
  ir_fim: { liga: ['topo:t-fim'], executar: irAoFim },
  lamina: { liga: ['topo:t-lamina'], executar: alternarLamina },
  mao: { liga: ['topo:t-mao'], executar: alternarMao },
  ripple: { liga: ['topo:t-ripple'], executar: alternarRipple },
  ima: { liga: ['topo:t-imas'], executar: alternarImas },
  zoom_mais: { liga: ['topo:t-mais'], executar: () => zoom(PASSO_DO_ZOOM) },
  zoom_menos: { liga: ['topo:t-menos'], executar: () => zoom(1 / PASSO_DO_ZOOM) },
  zoom_ajustar: { liga: ['topo:t-ajustar'], executar: ajustar },
  previa_leve: { liga: ['topo:e-proxy'], executar: () => definirQualidade(!PLAYER.usarProxy) },
  zoom_previa: { liga: ['topo:e-zoom'], executar: restaurarZoomPalco },
  galeria_transicoes: { liga: ['aba:esq-transicoes'], executar: () => irParaAba('transicoes') },
  galeria_looks: { liga: ['aba:esq-looks'], executar: () => irParaAba('looks') },
  galeria_legendas: { liga: ['aba:esq-legendas'], executar: () => irParaAba('legendas') },
  galeria_rampas: { liga: ['aba:esq-rampas'], executar: () => irParaAba('rampas') },
  galeria_movimentos: { liga: ['aba:esq-movimentos'], executar: () => irParaAba('movimentos') },
  midia: { liga: ['aba:esq-midia'], executar: () => irParaAba('midia') },
  fontes: { liga: ['aba:esq-fontes'], executar: () => irParaAba('fontes') },
  projetos_salvos: { liga: ['aba:esq-projetos'], executar: () => irParaAba('projetos') },
  aba_biblioteca: { liga: ['aba:esq-biblioteca'], executar: () => irParaAba('biblioteca') },
  diretor: { liga: ['topo:b-diretor', 'aba:esq-diretor'], executar: irParaDiretor },
  criar_audio: { liga: ['aba:esq-audio', 'aba:esq-sons'], executar: () => irParaAba('sons') },
  aba_texto: { liga: ['aba:esq-texto'], executar: () => irParaAba('texto') },
  inspetor_audio: { liga: ['aba:dir-audio'], executar: () => irParaInspetor('audio') },
  inspetor_recorte: { liga: ['aba:dir-recorte'], executar: () => irParaInspetor('recorte') },
  inspetor_chaves: { liga: ['aba:dir-chaves'], executar: () => irParaInspetor('chaves') },
  modo_simples: { liga: ['topo:modo-simples'], executar: () => trocarModo('simples') },
  modo_rapido: { liga: ['topo:modo-rapido'], executar: () => trocarModo('rapido') },
  modo_texto: { liga: ['topo:modo-texto'], executar: () => trocarModo('texto') },
  modo_estudio: { liga: ['topo:modo-estudio'], executar: () => trocarModo('estudio') },
  modelos_ia: { liga: [], executar: () => dialogoConfig('modelos') },
  atalhos: { liga: ['topo:m-editar'], executar: dialogoAtalhos },
  layout: { liga: ['topo:m-layout'], executar: menuLayouts },
  verificar_atualizacao: { liga: [], executar: verificarAtualizacao },
  biblioteca: { liga: ['topo:b-biblioteca'], executar: () => comMesaAVista(alternarBiblioteca) },
  gravar_video: { liga: [], executar: () => dialogoGravarVideo() },
  decupar: { liga: [], executar: dialogoDecupar },
  cara_de_video: { liga: [], executar: dialogoReferencia },
  recibo_rede: { liga: ['topo:selo-rede'], executar: dialogoRede },
  inicio: { liga: ['topo:topo-logo'], executar: () => QINICIO.abrir() },
  paleta: { liga: ['topo:b-paleta'], executar: abrirPaleta },
};

/** In the order of the words. */
export const FUNCOES: readonly Funcao[] = PALAVRAS.map((palavras) => ({
  ...palavras,
  ...OPERACOES[palavras.id],
}));
