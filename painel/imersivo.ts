// Simple mode's desk: the studio dressed as a player, for a person who has never edited. What its buttons run
// is the recipe in `simples/` and the editor's own operations.

import { IM } from './imersivo/estado.ts';
import {
  abrirFolha,
  atualizarPrevia,
  escreverNaCartela,
  fazerTudo,
  fecharFolha,
  ligar,
  pintar,
  porTitulo,
  rodarAuto,
} from './imersivo/mesa.ts';
import { status } from './imersivo/status.ts';

/** `IM` itself: `ativo`, `familia`, `folha` and `fazendo` are always the present ones. */
export const QIMERSIVO = Object.assign(IM, {
  ligar,
  pintar,
  abrirFolha,
  fecharFolha,
  status,
  rodarAuto,
  fazerTudo,
  atualizarPrevia,
  porTitulo,
  escreverNaCartela,
});
