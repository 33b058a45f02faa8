// The ready speed ramps, for the engine's callers.

export * from '../../../comum/rampas.ts';
