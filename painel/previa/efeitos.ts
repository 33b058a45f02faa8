// What the preview lays over the video at each frame: framing, colour, the mix of a transition and a cut-out.

export * from './efeitos/chaves.ts';
export * from './efeitos/cor.ts';
export * from './efeitos/escopos.ts';
export * from './efeitos/estado.ts';
export * from './efeitos/luts.ts';
export * from './efeitos/pintar.ts';
export * from './efeitos/rosto.ts';
