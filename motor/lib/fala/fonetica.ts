// Comparing by sound, as the engine's modules use it.

export * from '../../../comum/fonetica.ts';
