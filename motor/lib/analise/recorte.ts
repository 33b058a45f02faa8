// The grey masks that cut a subject out of its background. Each is made once for a file's content and a
// mode, and is then an ordinary file that renders on every system.

export {
  dimensoes,
  disponivel,
  ehModo,
  existente,
  gerar,
  LADO_MAX,
  motivoIndisponivel,
  OPCOES_DE_MODO,
  pastaDeRecortes,
  VERSAO,
} from './recorte/gerar.ts';
