// The media vocabulary: what files enter the program, and as what a film leaves it.

export * from '../../../comum/midia.ts';
export * from './codecs/audio.ts';
export * from './codecs/destinos.ts';
export * from './codecs/video.ts';
