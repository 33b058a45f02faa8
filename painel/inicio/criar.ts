// Starts the new project that the home screen was asked for.

import { confirmarNoLugar } from '../app/dialogo.ts';
import { temMudanca } from '../app/projeto.ts';
import { novoProjeto, type OpcoesDeProjetoNovo } from '../cromo/novo-projeto.ts';
import { T } from '../i18n.ts';
import { fechar, sairPara } from './camada.ts';
import { INICIO } from './estado.ts';

/** The first click only asks while the open project has unsaved work; a key asks nothing, as it has no button to ask on. */
export function criar(opcoes: OpcoesDeProjetoNovo, clique?: MouseEvent): void {
  const botao = clique?.currentTarget;
  const pergunta = T('Clique de novo: o que não foi salvo se perde');
  if (botao instanceof HTMLElement && temMudanca() && !confirmarNoLugar(botao, pergunta)) return;
  novoProjeto(opcoes);
  INICIO.passo = 'lista';
  if (clique) sairPara()(clique);
  else fechar();
}
