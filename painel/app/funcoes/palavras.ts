// The words by which a person asks for each function, in the palette or by voice. The file needs no page, so
// that searches and spoken phrases are tested against it in Node.

import { chave } from '../../../comum/a-traduzir.ts';

/**
 * The ids are read off the rows of LINHAS, so the table is the one place where an id is declared.
 * It works because the table ends in `as const`: without it each id would widen to string, and
 * this type would accept any text. As it stands, acaoDe('salvar') compiles and acaoDe('guardar')
 * doesn't, so renaming an id turns up its typed callers. A union drops repeats, so the type can't
 * tell that two rows share an id; acaoDe would then find the earlier one.
 */
export type IdDeFuncao = (typeof LINHAS)[number]['id'];

/** The texts are Portuguese, and are translated where they are shown or searched. */
export type PalavrasDaFuncao = {
  /** The name of the agents' tool, where one does the same. */
  id: IdDeFuncao;
  /**
   * The wording can change without touching what the row does, since acaoDe compares ids and
   * funcaoLigadaA compares hooks, never this text. It is also the text that gets translated, so a
   * new wording is a new text to translate. One name stands for the whole function; narrower or
   * older wordings of the same thing go in `rotulos`, as 'Dividir aqui' does beside 'Dividir no
   * cursor'.
   */
  nome: string;
  /**
   * Plain string to the compiler, so what holds the rows to a fixed set of groups is that they use
   * the constants below. Rows of one group are not all next to each other: `seguir_rosto`, an
   * IMAGEM row, stands between a SOM row and an EDICAO row. Code that shows groups has to gather
   * them, not start a new heading whenever the value changes. Moving rows together to tidy this up
   * would also change which of two equally good matches comes first.
   */
  grupo: string;
  /** What a person would type for it: phrases between commas, translated as one text. */
  sinonimos: string;
  /** What else the tools, tabs and menus are called that do the same, or a part of it. */
  rotulos?: readonly string[];
  /** Only the label: the keys are in `partida/teclado.ts`. */
  atalho?: string;
};

/**
 * These constants must stay above LINHAS, which reads them while the module loads; below it, the
 * first row would throw a ReferenceError. Sharing a constant also gives all the rows of a group
 * the very same text, and a mistyped constant name fails to compile, where a mistyped literal
 * would quietly make a group of its own. This group goes beyond opening and saving: the settings,
 * the home screen, the editing modes, the export panel, the recording of screen or camera and the
 * search in speech are here too.
 */
const PROJETO = chave('Projeto');
/**
 * Holds the manual edits, such as undo, split and paste, along with the automatic ones that cut or
 * create material, such as `cortar_pausas` and `video_ia`. Speed belongs here as well, in
 * `velocidade` and `rampa_clipe`, while playing backwards is under IMAGEM. Two ids are easy to mix
 * up: `recortar` is the cut of cut and paste, while `inspetor_recorte`, whose label is 'Recorte',
 * removes the background.
 */
const EDICAO = chave('Edição');
/**
 * Mixes rows about a clip with rows about a whole track, so the id alone can mislead.
 * `audio_clipe` is named for the volume line of the track, and the clip's own sound is
 * `inspetor_audio`. Muting has one row for each: `mudo_clipe` and `mudo_trilha`. Detaching the
 * sound from a video, `separar_audio`, counts as an edit and is in EDICAO.
 */
const SOM = chave('Som');
/**
 * For what alters the picture of a clip: following a face, reversing, colour, background removal
 * and keyframes. Ready-made looks are in GALERIAS instead, so a search for colour can bring up
 * rows from two groups: `cor_clipe` has 'color grading' among its synonyms and `galeria_looks` has
 * 'efeito de cor'.
 */
const IMAGEM = chave('Imagem');
/**
 * The constant is short for a longer text: what the rows carry is 'Linha do tempo'. It takes in
 * playback, the blade and hand tools, snapping, track height, locking and hiding, and the zoom of
 * the timeline. `zoom_previa` is under PROJETO, since it resets the zoom of the preview and not
 * that of the timeline. New tracks are split by kind: video and audio tracks are here, caption and
 * title tracks in LEGENDAS.
 */
const TEMPO = chave('Linha do tempo');
/**
 * Covers text on the screen in general, not captions alone: `adicionar_texto`, `estilo_texto` and
 * the title track are here beside the automatic captions and their vocabulary. Places to pick
 * something ready-made are under GALERIAS, even when it is text: `galeria_legendas`, `fontes` and
 * `aba_texto`.
 */
const LEGENDAS = chave('Legendas');
/**
 * Wider than the ids that begin with `galeria_`: media, fonts, saved projects and the assistant
 * are here too. Some rows share phrases with rows elsewhere, and then their place in the table
 * matters. 'meus projetos' is a synonym of both `projetos_salvos` and `inicio`; if both match
 * equally well, `projetos_salvos` wins because it comes first. `aba_biblioteca` and `biblioteca`
 * are separate rows, each with its own id and name, so neither can stand in for the other.
 */
const GALERIAS = chave('Galerias');
/**
 * Besides shortcuts, updates and the network receipt, this group has the panel layout and the
 * palette itself. The order of these eight constants has no effect: they are not exported, and the
 * order that a search sees is that of the rows. A new group needs a constant here, wrapped in
 * `chave` like the others, before a row can use it.
 */
const AJUDA = chave('Ajuda');

// biome-ignore format: one line a row
const LINHAS = [
  { id: 'criar_projeto', nome: chave('Novo projeto'), grupo: PROJETO, sinonimos: chave('começar do zero, projeto em branco') },
  { id: 'abrir_projeto', nome: chave('Abrir projeto'), grupo: PROJETO, sinonimos: chave('continuar editando, carregar projeto, retomar o trabalho') },
  { id: 'salvar', nome: chave('Salvar projeto'), grupo: PROJETO, atalho: '⌘S', sinonimos: chave('guardar, gravar o projeto, não perder o trabalho') },
  { id: 'importar', nome: chave('Importar vídeo ou áudio'), grupo: PROJETO, sinonimos: chave('adicionar arquivo, trazer mídia, colocar música, inserir foto') },
  { id: 'renderizar', nome: chave('Exportar o vídeo'), grupo: PROJETO, sinonimos: chave('exportar, renderizar, salvar vídeo, publicar, compartilhar, baixar'), rotulos: [chave('exportação')] },
  { id: 'criar_capa', nome: chave('Criar capa'), grupo: PROJETO, sinonimos: chave('thumbnail, miniatura, imagem de capa'), rotulos: [chave('Capa do vídeo')] },
  { id: 'configuracoes', nome: chave('Configurações'), grupo: PROJETO, sinonimos: chave('preferências, ajustes, opções, trocar o idioma'), rotulos: [chave('Geral'), chave('Desempenho'), chave('Gravação')] },
  { id: 'desfazer', nome: chave('Desfazer'), grupo: EDICAO, atalho: '⌘Z', sinonimos: chave('voltar, errei, desfazer o último passo') },
  { id: 'refazer', nome: chave('Refazer'), grupo: EDICAO, atalho: '⇧⌘Z', sinonimos: chave('fazer de novo, repetir o passo desfeito, redo') },
  { id: 'cortar_clipe', nome: chave('Dividir no cursor'), grupo: EDICAO, atalho: 'S', sinonimos: chave('cortar, partir, separar o clipe'), rotulos: [chave('Dividir aqui')] },
  { id: 'remover_clipe', nome: chave('Excluir'), grupo: EDICAO, atalho: '⌫', sinonimos: chave('apagar, remover, deletar, tirar') },
  { id: 'duplicar', nome: chave('Duplicar'), grupo: EDICAO, atalho: '⌘D', sinonimos: chave('fazer uma cópia, repetir o clipe, dobrar') },
  { id: 'copiar', nome: chave('Copiar'), grupo: EDICAO, atalho: '⌘C', sinonimos: chave('copiar o clipe, área de transferência, copy') },
  { id: 'recortar', nome: chave('Recortar'), grupo: EDICAO, atalho: '⌘X', sinonimos: chave('levar para outro lugar, mover o clipe, área de transferência') },
  { id: 'colar', nome: chave('Colar na agulha'), grupo: EDICAO, atalho: '⌘V', sinonimos: chave('inserir o que copiei, área de transferência, paste') },
  { id: 'selecionar_tudo', nome: chave('Selecionar tudo'), grupo: EDICAO, atalho: '⌘A', sinonimos: chave('marcar tudo, todos os clipes, pegar tudo') },
  { id: 'separar_audio', nome: chave('Separar o áudio do vídeo'), grupo: EDICAO, sinonimos: chave('extrair o som, desvincular, soltar o som da imagem') },
  { id: 'cortar_pausas', nome: chave('Cortar pausas e silêncios'), grupo: EDICAO, sinonimos: chave('corte automático, tirar silêncio, enxugar a fala, respiração'), rotulos: [chave('Corte auto'), chave('Tirar pausas'), chave('Cortar as pausas marcadas'), chave('Desmarcar as pausas')] },
  { id: 'tirar_trecho', nome: chave('Tirar trecho'), grupo: EDICAO, sinonimos: chave('remover um pedaço, apagar um intervalo, cortar o meio, aparar') },
  { id: 'cortar_batidas', nome: chave('Cortar nas batidas'), grupo: EDICAO, sinonimos: chave('ritmo, sincronizar com a música, beat, compasso'), rotulos: [chave('Batidas')] },
  { id: 'cortes_virais', nome: chave('Cortes virais'), grupo: EDICAO, sinonimos: chave('melhores momentos, destaques, shorts, reels') },
  { id: 'tema_video', nome: chave('Do tema ao vídeo'), grupo: EDICAO, sinonimos: chave('roteiro automático, vídeo a partir de uma ideia, vídeo narrado') },
  { id: 'video_ia', nome: chave('Gerar vídeo com IA'), grupo: EDICAO, sinonimos: chave('veo, google, criar vídeo, inteligência artificial, gerar cena') },
  { id: 'trilha_musical', nome: chave('Criar trilha musical'), grupo: SOM, sinonimos: chave('música de fundo, compor música, fundo musical'), rotulos: [chave('Trilha musical')] },
  { id: 'clonar_voz', nome: chave('Clonar minha voz'), grupo: SOM, sinonimos: chave('imitar minha voz, voz sintética, narrar com a minha voz') },
  { id: 'seguir_rosto', nome: chave('Seguir o rosto'), grupo: IMAGEM, sinonimos: chave('reenquadrar, acompanhar a pessoa, manter no centro, face tracking') },
  { id: 'velocidade', nome: chave('Velocidade'), grupo: EDICAO, sinonimos: chave('mais rápido, mais lento, câmera lenta, acelerar') },
  { id: 'rampa_clipe', nome: chave('Rampa de velocidade'), grupo: EDICAO, sinonimos: chave('velocity, speed ramp, acelerar e frear'), rotulos: [chave('Esconder rampa de velocidade'), chave('Voltar à velocidade constante')] },
  { id: 'mudo_clipe', nome: chave('Silenciar o clipe'), grupo: SOM, sinonimos: chave('clipe mudo, tirar o som do clipe, mutar o clipe'), rotulos: [chave('Mudo')] },
  { id: 'reverso', nome: chave('Tocar ao contrário'), grupo: IMAGEM, sinonimos: chave('de trás para frente, inverter, rebobinar, reverse'), rotulos: [chave('Reverso')] },
  { id: 'propriedades_clipe', nome: chave('Propriedades do clipe'), grupo: EDICAO, sinonimos: chave('inspetor, posição, escala, girar, opacidade, aparar, enquadrar, virar'), rotulos: [chave('Clipe'), chave('Transformar'), chave('Enquadramento'), chave('Espelhar'), chave('Congelar')] },
  { id: 'cor_clipe', nome: chave('Cor'), grupo: IMAGEM, sinonimos: chave('brilho, contraste, saturação, temperatura, color grading'), rotulos: [chave('Revelação'), chave('Perfil da câmera'), chave('Vinheta'), chave('Escopos')] },
  { id: 'trancar_trilha', nome: chave('Trancar a trilha'), grupo: TEMPO, sinonimos: chave('bloquear, cadeado, destrancar, proteger a faixa'), rotulos: [chave('Destrancar a trilha')] },
  { id: 'ocultar_trilha', nome: chave('Ocultar a trilha'), grupo: TEMPO, sinonimos: chave('esconder a faixa, mostrar a faixa, deixar invisível') },
  { id: 'solo_trilha', nome: chave('Solo da trilha'), grupo: SOM, sinonimos: chave('ouvir só esta faixa, isolar o som, escutar sozinha') },
  { id: 'mudo_trilha', nome: chave('Silenciar a trilha'), grupo: SOM, sinonimos: chave('faixa muda, tirar o som da faixa, mutar a faixa'), rotulos: [chave('Mudo da trilha')] },
  { id: 'audio_clipe', nome: chave('Linha de volume da trilha'), grupo: SOM, sinonimos: chave('envelope, automação, abaixar a música num ponto'), rotulos: [chave('Inserir linha de volume'), chave('Esconder a linha de volume'), chave('Adicionar ponto aqui'), chave('Aplainar a linha de volume'), chave('Remover a linha de volume'), chave('Remover este ponto')] },
  { id: 'normalizar', nome: chave('Normalizar o volume da trilha'), grupo: SOM, sinonimos: chave('nivelar o som, igualar o volume, som muito baixo, loudness'), rotulos: [chave('Normalizar esta trilha para o volume da rede (−14)')] },
  { id: 'trilhas_altas', nome: chave('Trilhas mais altas'), grupo: TEMPO, sinonimos: chave('aumentar a altura, faixas maiores, ver melhor a onda') },
  { id: 'trilhas_baixas', nome: chave('Trilhas mais baixas'), grupo: TEMPO, sinonimos: chave('diminuir a altura, faixas menores, compactar as faixas') },
  { id: 'nova_trilha', nome: chave('Nova trilha'), grupo: TEMPO, sinonimos: chave('adicionar faixa, outra camada, criar pista') },
  { id: 'nova_trilha_video', nome: chave('Trilha de vídeo'), grupo: TEMPO, sinonimos: chave('faixa de vídeo, sobrepor imagem, overlay') },
  { id: 'nova_trilha_audio', nome: chave('Trilha de áudio'), grupo: TEMPO, sinonimos: chave('faixa de áudio, faixa de música, faixa de narração') },
  { id: 'nova_trilha_legenda', nome: chave('Trilha de legenda'), grupo: LEGENDAS, sinonimos: chave('faixa de legenda, faixa para as falas, segundo idioma') },
  { id: 'nova_trilha_titulo', nome: chave('Trilha de título'), grupo: LEGENDAS, sinonimos: chave('faixa de título, faixa de texto, camada de letreiros') },
  { id: 'legendar', nome: chave('Legenda automática'), grupo: LEGENDAS, sinonimos: chave('legendar, transcrever, legendas, texto da fala, caption'), rotulos: [chave('Legendar sozinho')] },
  { id: 'vocabulario', nome: chave('Vocabulário'), grupo: LEGENDAS, sinonimos: chave('dicionário, nomes próprios, corrigir palavras, glossário') },
  { id: 'estilo_texto', nome: chave('Estilo de texto'), grupo: LEGENDAS, sinonimos: chave('tamanho da letra, cor da letra, contorno, formatar o texto') },
  { id: 'adicionar_texto', nome: chave('Nova cartela de texto'), grupo: LEGENDAS, sinonimos: chave('título, escrever na tela, letreiro, adicionar texto, texto') },
  { id: 'buscar_fala', nome: chave('Buscar na fala'), grupo: PROJETO, sinonimos: chave('procurar palavra, onde eu disse, achar uma frase') },
  { id: 'gravar_audio', nome: chave('Gravar áudio'), grupo: SOM, sinonimos: chave('microfone, locução, gravar a voz, voice over, narração') },
  { id: 'saida_exportar', nome: chave('Painel de saída'), grupo: PROJETO, sinonimos: chave('resolução, codec, qualidade do arquivo, pasta de destino, renomear o projeto'), rotulos: [chave('Formato'), chave('Vertical'), chave('Horizontal'), chave('Volume da rede'), chave("Marca d'água"), chave('Ampliação'), chave('Acabamento'), chave('Ducking')] },
  { id: 'tocar', nome: chave('Tocar ou pausar'), grupo: TEMPO, atalho: chave('Espaço'), sinonimos: chave('play, reproduzir, assistir, parar') },
  { id: 'ir_inicio', nome: chave('Ir ao início'), grupo: TEMPO, sinonimos: chave('começo, primeiro quadro, voltar ao começo') },
  { id: 'ir_fim', nome: chave('Ir ao fim'), grupo: TEMPO, sinonimos: chave('final, último quadro, pular para o final') },
  { id: 'lamina', nome: chave('Lâmina'), grupo: TEMPO, atalho: 'C', sinonimos: chave('tesoura, navalha, cortar com o mouse, blade') },
  { id: 'mao', nome: chave('Mão'), grupo: TEMPO, atalho: 'H', sinonimos: chave('arrastar a vista, rolar a timeline, navegar') },
  { id: 'ripple', nome: chave('Fechar buracos ao cortar'), grupo: TEMPO, sinonimos: chave('ripple, juntar os clipes, sem espaços vazios') },
  { id: 'ima', nome: chave('Ímã nas bordas'), grupo: TEMPO, sinonimos: chave('snap, encaixar, grudar, magnético') },
  { id: 'zoom_mais', nome: chave('Aproximar a linha do tempo'), grupo: TEMPO, sinonimos: chave('zoom in, aumentar o zoom, ampliar, ver de perto') },
  { id: 'zoom_menos', nome: chave('Afastar a linha do tempo'), grupo: TEMPO, sinonimos: chave('zoom out, diminuir o zoom, ver de longe') },
  { id: 'zoom_ajustar', nome: chave('Ajustar tudo na tela'), grupo: TEMPO, sinonimos: chave('zoom para caber, ver tudo, timeline inteira') },
  { id: 'previa_leve', nome: chave('Prévia leve'), grupo: PROJETO, sinonimos: chave('proxy, edição fluida, travando, preview rápido') },
  { id: 'zoom_previa', nome: chave('Visualização em 100%'), grupo: PROJETO, sinonimos: chave('tamanho normal, restaurar o zoom da prévia, centralizar a imagem') },
  { id: 'galeria_transicoes', nome: chave('Transições'), grupo: GALERIAS, sinonimos: chave('passagem entre clipes, dissolver, fade, crossfade') },
  { id: 'galeria_looks', nome: chave('Looks'), grupo: GALERIAS, sinonimos: chave('filtros, lut, visual de filme, efeito de cor'), rotulos: [chave('Preto e branco')] },
  { id: 'galeria_legendas', nome: chave('Estilos de legenda'), grupo: GALERIAS, sinonimos: chave('legenda animada, karaokê, palavra por palavra') },
  { id: 'galeria_rampas', nome: chave('Rampas'), grupo: GALERIAS, sinonimos: chave('curvas de velocidade, velocity, acelerações prontas') },
  { id: 'galeria_movimentos', nome: chave('Movimentos'), grupo: GALERIAS, sinonimos: chave('animar a imagem, panorâmica, ken burns, câmera em movimento') },
  { id: 'midia', nome: chave('Mídia'), grupo: GALERIAS, sinonimos: chave('meus arquivos, vídeos importados, material bruto') },
  { id: 'fontes', nome: chave('Fontes'), grupo: GALERIAS, sinonimos: chave('tipografia, tipo de letra, instalar fonte') },
  { id: 'diretor', nome: chave('Diretor'), grupo: GALERIAS, sinonimos: chave('assistente, inteligência artificial, editar conversando, chat') },
  { id: 'projetos_salvos', nome: chave('Projetos salvos'), grupo: GALERIAS, sinonimos: chave('meus projetos, recentes, trabalhos anteriores') },
  { id: 'inicio', nome: chave('Início'), grupo: PROJETO, sinonimos: chave('tela inicial, meus projetos, abrir projeto, novo projeto') },
  { id: 'modelos_ia', nome: chave('Modelos de IA'), grupo: PROJETO, sinonimos: chave('baixar modelo, whisper, reconhecimento de fala, inteligência artificial') },
  { id: 'aba_biblioteca', nome: chave('Biblioteca'), grupo: GALERIAS, sinonimos: chave('efeitos, galerias, catálogo') },
  { id: 'criar_audio', nome: chave('Criar áudio'), grupo: SOM, sinonimos: chave('trilha sonora, música, narração, texto para voz, efeito sonoro'), rotulos: [chave('Narrar um texto')] },
  { id: 'aba_texto', nome: chave('Aba Texto'), grupo: GALERIAS, sinonimos: chave('títulos, letreiros, textos prontos') },
  { id: 'inspetor_audio', nome: chave('Áudio do clipe'), grupo: SOM, sinonimos: chave('volume, tirar ruído, equalizar, melhorar a voz, mais alto, mais baixo'), rotulos: [chave('Tratamento de áudio')] },
  { id: 'inspetor_recorte', nome: chave('Tirar o fundo'), grupo: IMAGEM, sinonimos: chave('remover o fundo, chroma key, tela verde, máscara'), rotulos: [chave('Recorte')] },
  { id: 'inspetor_chaves', nome: chave('Chaves e curvas'), grupo: IMAGEM, sinonimos: chave('keyframes, quadros-chave, animação') },
  { id: 'modo_simples', nome: chave('Modo Simples'), grupo: PROJETO, sinonimos: chave('fácil, iniciante, passo a passo'), rotulos: [chave('Fazer tudo'), chave('Mais'), chave('Ver os primeiros 12 s')] },
  { id: 'modo_rapido', nome: chave('Modo Rápido'), grupo: PROJETO, atalho: '⌘1', sinonimos: chave('receitas, vídeo pronto, escolher e exportar') },
  { id: 'modo_texto', nome: chave('Modo Texto'), grupo: PROJETO, atalho: '⌘2', sinonimos: chave('editar pelo texto, transcrição, cortar palavras') },
  { id: 'modo_estudio', nome: chave('Modo Estúdio'), grupo: PROJETO, atalho: '⌘3', sinonimos: chave('editor completo, avançado, timeline'), rotulos: [chave('Abrir no Estúdio')] },
  { id: 'atalhos', nome: chave('Atalhos do teclado'), grupo: AJUDA, sinonimos: chave('teclas, ajuda, shortcuts') },
  { id: 'layout', nome: chave('Layout dos painéis'), grupo: AJUDA, sinonimos: chave('arrumar a tela, área de trabalho, organizar os painéis'), rotulos: [chave('Layout padrão'), chave('Organizar'), chave('Vídeo curto')] },
  { id: 'verificar_atualizacao', nome: chave('Verificar atualização'), grupo: AJUDA, sinonimos: chave('versão nova, atualizar o programa, update') },
  { id: 'biblioteca', nome: chave('Biblioteca de mídia'), grupo: GALERIAS, sinonimos: chave('gaveta, mostrar os arquivos, painel lateral') },
  { id: 'gravar_video', nome: chave('Gravar tela ou câmera'), grupo: PROJETO, sinonimos: chave('gravar a tela, gravar a webcam, câmera do celular, gravar vídeo, screen recording, gravação de tela') },
  { id: 'decupar', nome: chave('Decupar pela fala'), grupo: PROJETO, sinonimos: chave('plano de cortes, tirar pausas, falso começo, tirar éé, limpar a fala, revisar cortes') },
  { id: 'cara_de_video', nome: chave('Cara de um vídeo'), grupo: PROJETO, sinonimos: chave('referência, copiar o estilo, imitar a edição, medir o ritmo') },
  { id: 'recibo_rede', nome: chave('Recibo de rede'), grupo: AJUDA, sinonimos: chave('privacidade, internet, conexões, o que saiu do computador') },
  { id: 'paleta', nome: chave('Buscar função'), grupo: AJUDA, atalho: '⌘K', sinonimos: chave('procurar comando, pesquisar função, paleta') },
] as const;

/** The order counts: among equally good matches of a search, the earlier row wins. */
export const PALAVRAS: readonly PalavrasDaFuncao[] = LINHAS;
