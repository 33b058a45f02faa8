// Recording from the page: what the other areas call of it.

export { oferecerGravacoesAbertas, recolherDeixada } from './gravacao/aberta.ts';
export { ligarBarraRec } from './gravacao/controles.ts';
export { recPct, recTempo } from './gravacao/medidas.ts';
export { pintarTrilhaArmada } from './gravacao/pintar.ts';
export {
  alternarArmar,
  armarPrimeiraTrilha,
  desarmarRec,
  dispararRec,
  seguirAjustesDeGravacao,
} from './gravacao/sessao.ts';
export { dialogoGravarVideo } from './gravacao/video/dialogo.ts';
export { QGRAV } from './gravacao/video/regras.ts';
