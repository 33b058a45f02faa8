// What page and agents do to text cards: give them a model's look, and place a file's captions on a clip.

export * from './cartelas/modelos.ts';
export * from './cartelas/no-clipe.ts';
