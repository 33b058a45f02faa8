// News of a newer version: the notice that comes by itself, the check that a person asks for, and their dialog.

export {
  avisarVersaoNova,
  consultarAtualizacao,
  semNovidade,
  verificarAtualizacao,
} from './atualizacao/consulta.ts';
export { mostrarAtualizacao } from './atualizacao/dialogo.ts';
