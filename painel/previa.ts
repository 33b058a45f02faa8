// The preview's player: what the rest of the page calls of it.

import { ligarControlesDaPrevia } from './previa/controles.ts';
import { ligarGizmo } from './previa/gizmo/gestos.ts';
import { mostrarDeNovo } from './previa/mostrar.ts';
import { conferirArquivosAoVoltar } from './previa/proxies.ts';
import { definirReexibicao } from './previa/reexibir.ts';
import { ligarTextoNoPreview } from './previa/textos/arrasto.ts';

export * from './previa/clipes.ts';
export { definirQualidade } from './previa/controles.ts';
export { perfilDe } from './previa/efeitos/perfil.ts';
export { definirEnquadramento, enquadradosCom } from './previa/enquadrar-juntos.ts';
export { ESPIA, PLAYER, tempoDoPreview } from './previa/estado.ts';
export { descartarMidia, fonteDe } from './previa/fontes.ts';
export { atualizarGizmo } from './previa/gizmo/alcas.ts';
export { abandonarGizmo } from './previa/gizmo/gestos.ts';
export * from './previa/mostrar.ts';
export * from './previa/palco.ts';
export { agendarAquecimentoDeProxies, conferirArquivos } from './previa/proxies.ts';
export * from './previa/quadro.ts';
export * from './previa/quem-muda.ts';
export { abandonarTexto } from './previa/textos/arrasto.ts';
export { familiaDaFonte, fontesProntas, recarregarFontes } from './previa/textos/fontes.ts';
export { assumirLugar, lugaresCedidos, ondeFicam } from './previa/textos/onde.ts';
export { pintarTextosNoPreview } from './previa/textos/pintar.ts';
export { temTransparencia } from './previa/transparencia.ts';
export * from './previa/transporte.ts';

/** Once, at start-up. */
export function ligarPrevia(): void {
  // The redisplay function is handed over as a value, ahead of the calls below, so it is already
  // in place when a control or gesture that they attach fires for the first time.
  definirReexibicao(mostrarDeNovo);
  // The elements of the quality switch and the fader must be in the page by now. A second run
  // would add further `change` and `input` listeners, since those are new arrow functions each
  // time; only the gestures that wake the mixer would stay single, because the browser ignores the
  // same function registered twice.
  ligarControlesDaPrevia();
  ligarGizmo();
  ligarTextoNoPreview();
  conferirArquivosAoVoltar();
}
