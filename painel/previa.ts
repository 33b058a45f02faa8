// The preview's player: what the rest of the page calls of it.

export type { ClipeAchado, TransicaoAchada } from './previa/cena.ts';
export * from './previa/clipes.ts';
export * from './previa/controles.ts';
export { ESPIA, PLAYER, tempoDoPreview, videoNoAr } from './previa/estado.ts';
export { descartarMidia, fonteDe } from './previa/fontes.ts';
export * from './previa/mostrar.ts';
export * from './previa/palco.ts';
export { agendarAquecimentoDeProxies, exigirFonte } from './previa/proxies.ts';
export * from './previa/quadro.ts';
export * from './previa/transporte.ts';
