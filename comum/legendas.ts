// Captions as page and engine must see them alike: which styles and effects there are, when each word is
// lit, and how it moves.

export * from './legendas/curvas.ts';
export * from './legendas/disposicao.ts';
export * from './legendas/efeitos.ts';
export * from './legendas/em-cena.ts';
export * from './legendas/entradas.ts';
export * from './legendas/estilos.ts';
export * from './legendas/letras.ts';
export * from './legendas/medidas-da-legenda.ts';
export * from './legendas/medidas-do-titulo.ts';
export * from './legendas/palavras.ts';
export * from './legendas/texto-do-titulo.ts';
