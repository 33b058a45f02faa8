// Starts the new project that the home screen was asked for.

import { novoProjeto, type OpcoesDeProjetoNovo } from '../cromo/novo-projeto.ts';
import { fechar, sairPara } from './camada.ts';
import { INICIO } from './estado.ts';

export function criar(opcoes: OpcoesDeProjetoNovo, clique?: MouseEvent): void {
  if (!novoProjeto(opcoes)) return;
  INICIO.passo = 'lista';
  if (clique) sairPara()(clique);
  else fechar();
}
