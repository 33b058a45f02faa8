// The text screen, where a clip is edited by striking words of its transcript. Nothing changes on the timeline
// until the cut is applied.

export { ligarTelaTexto, selecionarTodasAsPalavras, temPalavrasSelecionadas } from './texto/controles.ts';
export { lerRiscados } from './texto/guardados.ts';
export { devolverSelecao, riscarSelecao } from './texto/riscar.ts';
export { pintarTelaTexto } from './texto/tela.ts';
