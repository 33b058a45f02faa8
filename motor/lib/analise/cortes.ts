// Finds the pauses and the changes of scene in a media file. It writes nothing and edits no project.

export { cenas } from './cortes/cenas.ts';
export { cortarPausas, type OpcoesDePausas, trechosComSom } from './cortes/pausas.ts';
export { PERFIS, perfilDe } from './cortes/perfis.ts';
export { emMilesimos } from './cortes/trechos.ts';
