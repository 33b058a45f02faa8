// The formats and title styles of covers, which the engine draws and the page offers.

export const FORMATOS = {
  youtube: { nome: 'YouTube', largura: 1280, altura: 720, proporcao: '16:9' },
  short: { nome: 'Short / Reels / TikTok', largura: 1080, altura: 1920, proporcao: '9:16' },
  quadrado: { nome: 'Quadrado', largura: 1080, altura: 1080, proporcao: '1:1' },
  feed: { nome: 'Feed vertical', largura: 1080, altura: 1350, proporcao: '4:5' },
  podcast: { nome: 'Capa de podcast', largura: 1400, altura: 1400, proporcao: '1:1' },
} as const;

export const ESTILOS = {
  contorno: { nome: 'Contorno grosso', dica: 'lê sobre qualquer imagem — o mais seguro' },
  faixa: { nome: 'Faixa embaixo', dica: 'barra escura atrás do texto, estilo notícia' },
  bloco: { nome: 'Bloco de cor', dica: 'retângulo cheio na cor de destaque' },
  limpo: { nome: 'Sem texto', dica: 'só o quadro, para escrever em outro lugar' },
} as const;

export const POSICOES = ['rodape', 'centro', 'topo'] as const;

export type FormatoDeCapa = keyof typeof FORMATOS;
export type EstiloDeCapa = keyof typeof ESTILOS;
export type PosicaoDoTitulo = (typeof POSICOES)[number];

export const IDS_DE_FORMATO = Object.keys(FORMATOS) as readonly FormatoDeCapa[];
export const IDS_DE_ESTILO = Object.keys(ESTILOS) as readonly EstiloDeCapa[];
