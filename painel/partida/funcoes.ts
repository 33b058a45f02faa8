// The rows of the function table. A row only calls an operation of the page.

import { dialogoAtalhos } from '../ajuda/atalhos.ts';
import { dialogoRede } from '../ajuda/recibo.ts';
import { dialogoConfig } from '../ajustes/dialogo.ts';
import type { Funcao } from '../app/funcoes.ts';
import { desfazer, refazer } from '../app/historico.ts';
import { dialogoProjeto } from '../arquivo/dialogo.ts';
import { salvarProjeto } from '../arquivo/salvar.ts';
import { verificarAtualizacao } from '../atualizacao.ts';
import { importarPeloBotao } from '../biblioteca/importar.ts';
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
import { dialogoExportar } from '../exportar/confirmar.ts';
import { ABAS, TIPOS } from '../galerias.ts';
import { armarPrimeiraTrilha } from '../gravacao.ts';
import { chave } from '../i18n.ts';
import { adicionarTitulo } from '../legendas/cartelas.ts';
import { dialogoLegenda } from '../legendas/dialogo.ts';
import { restaurarZoomPalco } from '../previa/palco.ts';
import { definirQualidade, PLAYER, tocar } from '../previa.ts';
import { ajustar, zoom, zoomVertical } from '../timeline.ts';
import { alternarLinhaDeVolume } from '../trilhas/linha-de-volume.ts';
import { adicionarTrilha } from '../trilhas/novas.ts';
import {
  alternarNaTrilhaEmFoco,
  alternarNoClipeEmFoco,
  alternarRampaEmFoco,
  irParaAba,
  irParaBusca,
  irParaInspetor,
  irParaTrecho,
  noSomEmFoco,
  seguirRostoEmFoco,
  separarAudioEmFoco,
} from './foco.ts';

const PROJETO = chave('Projeto');
const EDICAO = chave('Edição');
const SOM = chave('Som');
const IMAGEM = chave('Imagem');
const TEMPO = chave('Linha do tempo');
const LEGENDAS = chave('Legendas');
const GALERIAS = chave('Galerias');
const AJUDA = chave('Ajuda');

/** Out is its exact reciprocal: as many steps in as out end on the same scale. */
const PASSO_DO_ZOOM = 1.35;

/** The order counts: among equally good matches of a search, the earlier row wins. */
// biome-ignore format: one line a row
export const FUNCOES: readonly Funcao[] = [
  { id: 'criar_projeto', nome: chave('Novo projeto'), grupo: PROJETO, liga: ['menu:novo', 'topo:m-projeto'], executar: dialogoProjeto },
  { id: 'abrir_projeto', nome: chave('Abrir projeto'), grupo: PROJETO, liga: ['menu:abrir'], executar: () => irParaAba('projetos') },
  { id: 'salvar', nome: chave('Salvar projeto'), grupo: PROJETO, atalho: '⌘S', liga: ['menu:salvar'], executar: salvarProjeto },
  { id: 'importar', nome: chave('Importar vídeo ou áudio'), grupo: PROJETO, liga: ['menu:importar'], executar: importarPeloBotao },
  { id: 'renderizar', nome: chave('Exportar o vídeo'), grupo: PROJETO, liga: ['menu:exportar', 'topo:topo-exportar'], executar: dialogoExportar },
  { id: 'configuracoes', nome: chave('Configurações'), grupo: PROJETO, liga: ['topo:m-config'], executar: () => dialogoConfig() },
  { id: 'desfazer', nome: chave('Desfazer'), grupo: EDICAO, atalho: '⌘Z', liga: ['menu:desfazer', 'topo:t-desfazer'], executar: desfazer },
  { id: 'refazer', nome: chave('Refazer'), grupo: EDICAO, atalho: '⇧⌘Z', liga: ['menu:refazer', 'topo:t-refazer'], executar: refazer },
  { id: 'cortar_clipe', nome: chave('Dividir no cursor'), grupo: EDICAO, atalho: 'S', liga: ['menu:cortar', 'ctx:dividir', 'f-cortar'], executar: cortarNoCursor },
  { id: 'remover_clipe', nome: chave('Excluir'), grupo: EDICAO, atalho: '⌫', liga: ['menu:excluir', 'ctx:del', 'f-excluir'], executar: remover },
  { id: 'duplicar', nome: chave('Duplicar'), grupo: EDICAO, atalho: '⌘D', liga: ['menu:duplicar', 'ctx:dup', 'f-duplicar'], executar: duplicar },
  { id: 'copiar', nome: chave('Copiar'), grupo: EDICAO, atalho: '⌘C', liga: ['ctx:copiar'], executar: copiarSelecao },
  { id: 'recortar', nome: chave('Recortar'), grupo: EDICAO, atalho: '⌘X', liga: ['ctx:recortar'], executar: recortarSelecao },
  { id: 'colar', nome: chave('Colar na agulha'), grupo: EDICAO, atalho: '⌘V', liga: ['ctx:colarAqui'], executar: colar },
  { id: 'selecionar_tudo', nome: chave('Selecionar tudo'), grupo: EDICAO, atalho: '⌘A', liga: [], executar: selecionarTudo },
  { id: 'separar_audio', nome: chave('Separar o áudio do vídeo'), grupo: EDICAO, liga: ['ctx:sep'], executar: separarAudioEmFoco },
  { id: 'tirar_trecho', nome: chave('Tirar trecho'), grupo: EDICAO, liga: ['f-trecho'], executar: irParaTrecho },
  { id: 'seguir_rosto', nome: chave('Seguir o rosto'), grupo: IMAGEM, liga: [], executar: seguirRostoEmFoco },
  { id: 'velocidade', nome: chave('Velocidade'), grupo: EDICAO, liga: ['f-velocidade'], executar: () => irParaInspetor('clipe') },
  { id: 'rampa_clipe', nome: chave('Rampa de velocidade'), grupo: EDICAO, liga: ['ctx:rampa', 'ctx:semrampa'], executar: alternarRampaEmFoco },
  { id: 'mudo_clipe', nome: chave('Silenciar o clipe'), grupo: SOM, liga: ['ctx:mudo'], executar: () => alternarNoClipeEmFoco('mudo') },
  { id: 'reverso', nome: chave('Tocar ao contrário'), grupo: IMAGEM, liga: ['ctx:rev'], executar: () => alternarNoClipeEmFoco('reverso') },
  { id: 'propriedades_clipe', nome: chave('Propriedades do clipe'), grupo: EDICAO, liga: ['ctx:prop', 'aba:dir-clipe'], executar: () => irParaInspetor('clipe') },
  { id: 'cor_clipe', nome: chave('Cor'), grupo: IMAGEM, liga: ['f-cor', 'aba:dir-cor'], executar: () => irParaInspetor('cor') },
  { id: 'trancar_trilha', nome: chave('Trancar a trilha'), grupo: TEMPO, liga: ['ctx:ttrancar', 'ctx:destrancar'], executar: () => alternarNaTrilhaEmFoco('trancada') },
  { id: 'ocultar_trilha', nome: chave('Ocultar a trilha'), grupo: TEMPO, liga: ['ctx:tolho'], executar: () => alternarNaTrilhaEmFoco('oculta') },
  { id: 'solo_trilha', nome: chave('Solo da trilha'), grupo: SOM, liga: ['ctx:tsolo'], executar: () => alternarNaTrilhaEmFoco('solo') },
  { id: 'mudo_trilha', nome: chave('Silenciar a trilha'), grupo: SOM, liga: ['ctx:tmudo'], executar: () => alternarNaTrilhaEmFoco('mudo') },
  { id: 'audio_clipe', nome: chave('Linha de volume da trilha'), grupo: SOM, liga: ['ctx:env', 'ctx:ponto', 'ctx:plano', 'ctx:semenv', 'ctx:tirarPonto'], executar: () => noSomEmFoco(alternarLinhaDeVolume) },
  { id: 'normalizar', nome: chave('Normalizar o volume da trilha'), grupo: SOM, liga: ['ctx:norm'], executar: () => noSomEmFoco(normalizarTrilha) },
  { id: 'trilhas_altas', nome: chave('Trilhas mais altas'), grupo: TEMPO, liga: ['ctx:altmais'], executar: () => zoomVertical(1.2) },
  { id: 'trilhas_baixas', nome: chave('Trilhas mais baixas'), grupo: TEMPO, liga: ['ctx:altmenos'], executar: () => zoomVertical(0.84) },
  { id: 'nova_trilha', nome: chave('Nova trilha'), grupo: TEMPO, liga: ['f-trilha'], executar: menuNovaTrilha },
  { id: 'nova_trilha_video', nome: chave('Trilha de vídeo'), grupo: TEMPO, liga: ['ctx:nv'], executar: () => adicionarTrilha('video') },
  { id: 'nova_trilha_audio', nome: chave('Trilha de áudio'), grupo: TEMPO, liga: ['ctx:na'], executar: () => adicionarTrilha('audio') },
  { id: 'nova_trilha_legenda', nome: chave('Trilha de legenda'), grupo: LEGENDAS, liga: ['ctx:nl'], executar: () => adicionarTrilha('texto', chave('Legendas')) },
  { id: 'nova_trilha_titulo', nome: chave('Trilha de título'), grupo: LEGENDAS, liga: ['ctx:nt'], executar: () => adicionarTrilha('texto', chave('Títulos')) },
  { id: 'legendar', nome: chave('Legenda automática'), grupo: LEGENDAS, liga: ['ctx:legauto', 'f-legenda'], executar: dialogoLegenda },
  { id: 'estilo_texto', nome: chave('Estilo de texto'), grupo: LEGENDAS, liga: ['f-texto'], executar: () => irParaInspetor('texto') },
  { id: 'adicionar_texto', nome: chave('Nova cartela de texto'), grupo: LEGENDAS, liga: ['f-titulo'], executar: adicionarTitulo },
  { id: 'buscar_fala', nome: chave('Buscar na fala'), grupo: PROJETO, liga: [], executar: irParaBusca },
  { id: 'gravar_audio', nome: chave('Gravar áudio'), grupo: SOM, liga: [], executar: armarPrimeiraTrilha },
  { id: 'saida_exportar', nome: chave('Painel de saída'), grupo: PROJETO, liga: ['aba:dir-saida'], executar: () => irParaInspetor('saida') },
  { id: 'tocar', nome: chave('Tocar ou pausar'), grupo: TEMPO, atalho: chave('Espaço'), liga: ['topo:t-tocar'], executar: tocar },
  { id: 'ir_inicio', nome: chave('Ir ao início'), grupo: TEMPO, liga: ['topo:t-inicio'], executar: irAoInicio },
  { id: 'ir_fim', nome: chave('Ir ao fim'), grupo: TEMPO, liga: ['topo:t-fim'], executar: irAoFim },
  { id: 'lamina', nome: chave('Lâmina'), grupo: TEMPO, atalho: 'C', liga: ['topo:t-lamina'], executar: alternarLamina },
  { id: 'mao', nome: chave('Mão'), grupo: TEMPO, atalho: 'H', liga: ['topo:t-mao'], executar: alternarMao },
  { id: 'ripple', nome: chave('Fechar buracos ao cortar'), grupo: TEMPO, liga: ['topo:t-ripple'], executar: alternarRipple },
  { id: 'ima', nome: chave('Ímã nas bordas'), grupo: TEMPO, liga: ['topo:t-imas'], executar: alternarImas },
  { id: 'zoom_mais', nome: chave('Aproximar a linha do tempo'), grupo: TEMPO, liga: ['topo:t-mais'], executar: () => zoom(PASSO_DO_ZOOM) },
  { id: 'zoom_menos', nome: chave('Afastar a linha do tempo'), grupo: TEMPO, liga: ['topo:t-menos'], executar: () => zoom(1 / PASSO_DO_ZOOM) },
  { id: 'zoom_ajustar', nome: chave('Ajustar tudo na tela'), grupo: TEMPO, liga: ['topo:t-ajustar'], executar: ajustar },
  { id: 'previa_leve', nome: chave('Prévia leve'), grupo: PROJETO, liga: ['topo:e-proxy'], executar: () => definirQualidade(!PLAYER.usarProxy) },
  { id: 'zoom_previa', nome: chave('Visualização em 100%'), grupo: PROJETO, liga: ['topo:e-zoom'], executar: restaurarZoomPalco },
  ...ABAS.map((aba): Funcao => ({ id: `galeria_${aba}`, nome: TIPOS[aba].nome, grupo: GALERIAS, liga: [`aba:esq-${aba}`], executar: () => irParaAba(aba) })),
  { id: 'midia', nome: chave('Mídia'), grupo: GALERIAS, liga: ['aba:esq-midia'], executar: () => irParaAba('midia') },
  { id: 'fontes', nome: chave('Fontes'), grupo: GALERIAS, liga: ['aba:esq-fontes'], executar: () => irParaAba('fontes') },
  { id: 'projetos_salvos', nome: chave('Projetos salvos'), grupo: GALERIAS, liga: ['aba:esq-projetos'], executar: () => irParaAba('projetos') },
  { id: 'aba_biblioteca', nome: chave('Biblioteca'), grupo: GALERIAS, liga: ['aba:esq-biblioteca'], executar: () => irParaAba('biblioteca') },
  { id: 'aba_texto', nome: chave('Aba Texto'), grupo: GALERIAS, liga: ['aba:esq-texto'], executar: () => irParaAba('texto') },
  { id: 'inspetor_audio', nome: chave('Áudio do clipe'), grupo: SOM, liga: ['aba:dir-audio'], executar: () => irParaInspetor('audio') },
  { id: 'inspetor_recorte', nome: chave('Tirar o fundo'), grupo: IMAGEM, liga: ['aba:dir-recorte'], executar: () => irParaInspetor('recorte') },
  { id: 'inspetor_chaves', nome: chave('Chaves e curvas'), grupo: IMAGEM, liga: ['aba:dir-chaves'], executar: () => irParaInspetor('chaves') },
  { id: 'modo_simples', nome: chave('Modo Simples'), grupo: PROJETO, liga: ['topo:modo-simples'], executar: () => trocarModo('simples') },
  { id: 'modo_rapido', nome: chave('Modo Rápido'), grupo: PROJETO, atalho: '⌘1', liga: ['topo:modo-rapido'], executar: () => trocarModo('rapido') },
  { id: 'modo_texto', nome: chave('Modo Texto'), grupo: PROJETO, atalho: '⌘2', liga: ['topo:modo-texto'], executar: () => trocarModo('texto') },
  { id: 'modo_estudio', nome: chave('Modo Estúdio'), grupo: PROJETO, atalho: '⌘3', liga: ['topo:modo-estudio'], executar: () => trocarModo('estudio') },
  { id: 'atalhos', nome: chave('Atalhos do teclado'), grupo: AJUDA, liga: ['topo:m-editar'], executar: dialogoAtalhos },
  { id: 'layout', nome: chave('Layout dos painéis'), grupo: AJUDA, liga: ['topo:m-layout'], executar: menuLayouts },
  { id: 'verificar_atualizacao', nome: chave('Verificar atualização'), grupo: AJUDA, liga: [], executar: verificarAtualizacao },
  { id: 'biblioteca', nome: chave('Biblioteca de mídia'), grupo: GALERIAS, liga: ['topo:b-biblioteca'], executar: alternarBiblioteca },
  { id: 'recibo_rede', nome: chave('Recibo de rede'), grupo: AJUDA, liga: ['topo:selo-rede'], executar: dialogoRede },
];
