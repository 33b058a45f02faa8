// The texts whose translation is the same word: in Portuguese, or in English for the languages after it. A test
// takes every other equal value for a forgotten one. Texts without words, such as "{r}:1", needn't stand here.

import type { Idioma } from '../i18n/consulta.ts';

/** Names and terms that no language translates. */
// biome-ignore format: a list of words
export const EM_TODOS: readonly string[] = [
  'RGB', 'YouTube', 'YouTube 16:9', 'Short / Reels / TikTok', 'Shorts', 'Instagram / Reels', 'TikTok',
  'YouTube Shorts', 'Facebook / Reels', 'Threads', 'LinkedIn', 'Pinterest', 'X (Twitter)', 'WhatsApp Status',
  'Kwai', 'Snapchat Spotlight', 'Spotlight',
];

/**
 * The entries are the Portuguese keys as the tables have them, with any `‖` part, and not the
 * translations. A listed key is freed from two things in the table test: the demand to differ, and
 * the rules of its own language, so that `Delete` may stand in the Japanese table without Japanese
 * script. The rules for all tables still hold for it. The list must stay exact: an entry whose
 * value has since been translated, or whose key has left the table, fails the test. The type asks
 * for a list for each language but Portuguese, and the test takes its languages from these keys.
 */
export const IGUAIS: Readonly<Record<Exclude<Idioma, 'pt'>, readonly string[]>> = {
  // biome-ignore format: a list of words
  en: [
    'Looks', 'Downloads', 'mono', 'Mono', 'Cinema', 'Original', 'ripple', 'solo', 'volume', 'Volume', 'fade',
    'Fade', 'pan', 'Home · End', 'STOPS', 'Look', 'look', 'TEMP', 'TINT', 'VIBRANCE', 'DE-ESSER', 'Podcast',
    'Linear', 'Zoom', 'Teal & orange', 'Pastel', 'Vintage', 'Hyperlapse', 'Pop', 'Slide', 'Glitch', 'Viral',
    'Lo-fi', 'pts', 'Cinemascope', 'Codec', 'codec', 'Neural', 'Ducking', 'ducking', 'normal', 'Vertical',
    'Horizontal', 'Feed', 'Pin', 'Status', 'layout', 'Neural · video', 'Neural · anime',
    'Vertical · Reels, TikTok, Shorts', 'Horizontal · YouTube, TV', 'Pin · Pinterest',
  ],
  // biome-ignore format: a list of words
  es: [
    'neutra', 'Simples', 'Rápido', 'Texto', 'Exportar', 'Biblioteca', 'Áudio', 'Looks', 'Rampas', 'Diretor', 'Clipe',
    'Cor', 'Recorte', 'Importar', 'Vídeos', 'Gancho', 'Corte automático', 'Pausas entre frases', 'Formato',
    'áudio', 'vídeo', 'estéreo', 'mono', 'importado', 'Viral vertical', 'Vídeo de IA', 'Clipes', 'Aplicar',
    'de', 'restaurar', 'clipe', 'clipes', 'corte aplicado', 'Original', 'preparando…', 'erro',
    'transformar', 'Histograma', 'Forma de onda', 'Parade RGB', 'ripple', 'Dividir', 'Duplicar',
    'Estilo de texto', 'Corte auto', 'Título', 'Vídeo', 'Copiar', 'Títulos', 'solo', 'panorama', 'D‖direita',
    'pausa', 'rampa aplicada', 'Cancelar', 'nada', 'duplicar', 'mover', 'corte automático', 'rampa',
    'Modelos de IA', 'Modo Rápido', 'Modo Texto', 'Comando de voz', 'Cancelado', 'Congelar', 'girar', 'suave',
    'Suave', 'Rampa', 'personalizada', 'VÍD IN', 'VÍD OUT', 'Transformar', 'Escala', 'Giro', 'inicio',
    'congelar', 'Material de IA', 'Perfil', 'STOPS', 'Look', 'importar look (.cube)', 'Contraste', 'GAMA',
    'Sombras', 'MATIZ', 'Escopos', 'Curvas', 'curvas', 'cor', 'ÁUD IN', 'ÁUD OUT', 'DE-ESSER', 'Podcast',
    'Rádio', 'Objeto', 'Expandir', 'recorte', 'aplicado', 'Corte seco', 'Zoom', 'Círculo', 'Persiana',
    'Mosaico', 'look', 'contraste suave', 'Teal & orange', 'Vívido', 'Pastel', 'Vintage', 'Contrastado',
    'Impacto', 'Onda', 'Hyperlapse', 'título', 'texto', 'Estilo', 'contorno', 'sombra', 'centro', 'subir',
    'Detectar', 'Idioma', 'Modelo', 'Exportar .srt', 'Importar .srt', 'importar srt', 'Karaokê', 'Pop',
    'Elástico', 'Órbita', 'Glitch', 'Salto', 'Girar', 'Íris', 'Gigante', 'Letras', 'Eco', 'Viral',
    'Girar · entra inclinada', 'Respirar', 'Narrar este texto', 'Voz', 'narrando…', 'Clonar', 'Clonando…',
    'Clonando… {t}', 'Corporativo', 'Lo-fi', 'automático', 'Andamento (BPM)', 'Música', 'Pausas',
    'Pausas encontradas', 'pausa de {n} s', 'número', 'batidas', 'Destino', 'cortes', 'pts', 'Enviando…',
    'parcial', 'Medido', 'Inferido', 'prompt copiado', 'Feed vertical', 'Centro', 'gancho', 'medido',
    'Vertical · Reels, TikTok, Shorts', 'Horizontal · YouTube, TV', 'Pin · Pinterest', 'Cinemascope',
    'GIF animado', 'NITIDEZ', 'Ducking', 'destino', 'formato', 'ducking', 'Renderizar',
    'Renderizando…', 'Finalizando', 'cancelando…', 'render cancelado', 'ajustar', 'Pico real', 'Mono',
    'Estéreo', 'canal', 'pico', 'Descartar', 'Cortar', 'Filtros', 'ajustando…', 'Recomendados', 'Ver todos',
    'normal', 'Vertical', 'Horizontal', 'Retrato', 'Feed', 'Vídeo vertical', 'Pin', 'Pin vertical', 'Abrir',
    'Recuperar', '1 clipe', '{n} clipes', 'usuario', 'sistema', 'Organizar', 'Editar', 'Importar look',
    'importado: {nome}', 'Geral', 'Decodificar por hardware', '44.100 Hz', '48.000 Hz', '96.000 Hz', '{n} bits',
    'Instrumento / sintetizador', 'usando {n}', 'Pausar', '{mb} liberados', 'Conectado', 'Enviar',
    'Diretor: {n}k tokens', 'Abrir Modelos de IA', 'Formatos', 'Material', 'Vídeo montado', 'Copiar créditos',
    'créditos copiados',
  ],
  // biome-ignore format: a list of words
  fr: [
    'Simples', 'Estúdio', 'Áudio', 'Transições', 'Looks', 'Clipe', 'Formato', 'áudio', 'mono',
    'Viral vertical', 'Clipes', 'clipe', 'clipes', 'Original', 'posição', 'Vetorscópio', 'linha do tempo',
    'ripple', 'solo', 'volume', 'D‖direita', 'Mestre', 'pausa', 'Linha do tempo', 'Sugestões', 'Transição',
    'Posição X', 'Posição Y', 'Giro', 'Padrão', 'Look', 'Contraste', 'GAMA', 'Saturação', 'VIBRANCE',
    'Escopos', 'Volume', 'PORTA', 'DE-ESSER', 'GANHO', 'Podcast', 'Rádio', 'transição', 'Zoom', 'look',
    'Teal & orange', 'Pastel', 'Vintage', 'Filme', 'Impacto', 'Soco', 'Hyperlapse', 'Estilo', 'Posição',
    'Animação', 'Origem', 'Pop', 'Glitch', 'Adesivo', 'Cascata', 'Íris', 'Viral', 'Correções', 'Lo-fi',
    'Descrição', 'Andamento (BPM)', 'Pausas', 'Silêncio', 'condição', 'Destino', 'pts', 'Feed vertical',
    'pergunta', 'Vertical · Reels, TikTok, Shorts', 'Horizontal · YouTube, TV', 'Pin · Pinterest', 'Codec',
    'PCM 24 bits', 'GRÃO', 'Volume‖da rede', 'Ducking', 'destino', 'formato', 'codec', 'ducking', 'Mono',
    'canal', 'Fonte‖da gravação', 'Ações', 'normal', 'Vertical', 'Horizontal', 'Retrato', 'Versão', 'Feed',
    'Pin', 'Pin vertical', '1 clipe', '{n} clipes', 'Limite', '{n} bits', 'Pausar', 'Formatos',
  ],
  // biome-ignore format: a list of words
  de: [
    'quente', 'neutra', 'Texto', 'Estúdio', 'Áudio', 'Looks', 'Clipe', 'Chaves', 'Vídeos', 'Área de trabalho', 'Downloads',
    'Gancho', 'Formato', 'Nome', 'Clipes', 'Original', 'Batidas', 'Vídeo', 'E‖esquerda', 'D‖direita', 'Mestre',
    'Linha do tempo', 'Mão', 'Posição X', 'Posição Y', 'Modelo‖predefinição', 'Padrão', 'STOPS', 'Look', 'TEMP',
    'GAMA', 'Vinheta', 'Escopos', 'Predefinições…', 'CORTE GRAVE', 'CORTE AGUDO', 'PORTA', 'DE-ESSER', 'GANHO',
    'Podcast', 'Rádio', 'Pessoa', 'Linear', 'Zoom', 'Quente', 'Vintage', 'Filme', 'Chegada', 'Saída', 'Soco',
    'Hyperlapse', 'Posição', 'Animação', 'Karaokê', 'Pop', 'Órbita', 'Glitch', 'Adesivo', 'Íris', 'Eco',
    'Viral', 'Batida', 'Andamento (BPM)', 'Quadros', 'Horizontal · YouTube, TV', 'Pin · Pinterest',
    'Cinemascope', 'Codec', 'Ducking', 'Mono', 'Estéreo', 'normal', 'Horizontal', 'Versão', 'Feed', 'Pin',
    'Status', 'Atualizações', '44.100 Hz', '48.000 Hz', '96.000 Hz', 'Com problema', 'Material',
  ],
  // biome-ignore format: a list of words
  it: [
    'neutra', 'Início', 'Estúdio', 'Mídia', 'Áudio', 'Clipe', 'Gancho', 'Formato', 'Nome', 'áudio', 'vídeo', 'estéreo',
    'mono', 'Cinema', 'clipe', 'tempo', 'Parade RGB', 'linha do tempo', 'ripple', 'Vídeo', 'nome', 'solo',
    'volume', 'panorama', 'D‖direita', 'Mestre', 'pausa', 'rampa', 'Linha do tempo', 'Tempo', 'Rampa',
    'Movimento', 'VÍD IN', 'VÍD OUT', 'Modelo‖predefinição', 'Padrão', 'Forte', 'Look', 'TEMP', 'GAMA',
    'Volume', 'ÁUD IN', 'ÁUD OUT', 'PORTA', 'DE-ESSER', 'Podcast', 'Rádio',
    'chroma', 'chave', 'Zoom', 'Mosaico', 'look', 'Teal & orange', 'Vintage', 'movimento', 'Onda',
    'Hyperlapse', 'Fonte', 'contorno', 'Karaokê', 'Pop', 'Neon pulsante', 'Glitch', 'Adesivo',
    'Salto', 'Cascata', 'Gigante', 'Eco', 'Corporativo', 'Lo-fi', 'Andamento (BPM)', 'Tipografia', 'Quando',
    'gancho', 'frase forte', 'Pin · Pinterest', 'Cinemascope', 'Codec', 'Quadros‖por segundo', 'Ampliação',
    'Volume‖da rede', 'Arquivo', 'Ducking', 'formato', 'codec', 'fps', 'neural', 'ducking', 'Pronto', 'Mono',
    'Estéreo', 'Instagram e YouTube', 'Reels e TikTok', 'Feed', 'Ultralargo', 'Pin', '1 clipe',
    'sistema', 'layout', 'pronto', 'Limite', '44.100 Hz', '48.000 Hz', '96.000 Hz',
  ],
  ja: ['Delete', 'Home · End', '44.100 Hz', '48.000 Hz', '96.000 Hz'],
  ko: ['Home · End', 'Delete', 'Status', 'Vision do macOS', '44.100 Hz', '48.000 Hz', '96.000 Hz'],
  zh: ['Home · End', 'Delete', 'Lo-fi', '44.100 Hz', '48.000 Hz', '96.000 Hz'],
  // biome-ignore format: a list of words
  id: [
    'Estúdio', 'Mídia', 'Áudio', 'Área de trabalho', 'Gancho', 'Formato', 'áudio', 'vídeo', 'estéreo', 'mono',
    'Histograma', 'Parade RGB', 'Vetorscópio', 'Reta', 'linha do tempo', 'ripple', 'Delete', 'Vídeo', '⌥+roda',
    'solo', 'volume', 'panorama', 'E‖esquerda', 'D‖direita', 'Mestre', 'fade', 'rampa', 'pan', 'Linha do tempo',
    'Home · End', '⌘ roda', '⌥ roda', 'roda', '⇧ roda', 'Rampa', 'Fade', 'VÍD IN', 'VÍD OUT', 'fadeEntrada',
    'fadeSaida', 'Modelo‖predefinição', 'Look', 'TINT', 'GAMA', 'VIBRANCE', 'Volume', 'ÁUD IN', 'ÁUD OUT',
    'CORTE GRAVE', 'CORTE AGUDO', 'RUÍDO', 'PORTA', 'GRAVE', 'MÉDIO', 'AGUDO', 'DE-ESSER', 'GANHO', 'Podcast',
    'Rádio', 'chroma', 'Linear', 'Entrar', 'Sair', 'chave', 'Dissolver', 'Zoom', 'look', 'Teal & orange',
    'Pastel', 'Vintage', 'Filme', 'Hyperlapse', 'Fonte', 'surgir', 'Modelo', 'Karaokê', 'Pop', 'Slide',
    'Órbita', 'Glitch', 'Íris', 'Viral', 'Lo-fi', 'Andamento (BPM)', 'gancho', 'Horizontal · YouTube, TV',
    'Pin · Pinterest', 'Cinemascope', 'Codec', 'Ampliação', 'Neural', 'Neural · foto', 'Neural · video',
    'Neural · anime', 'GRÃO', 'ABRE', 'FECHA', 'Volume‖da rede', 'Arquivo', 'Ducking', 'Pasta', 'formato', 'codec', 'neural',
    'ducking', 'Renderizar', 'Pico real', 'Mono', 'Estéreo', 'normal', 'Horizontal', 'Feed', 'Pin', 'Status',
    'Editar', '44.100 Hz', '48.000 Hz', '96.000 Hz', 'Material',
  ],
};
