// Repaints the page after a change of language. The markup comes first: it puts back the texts that it
// has kept, also where code has written others since.

import { traduzirEstadoOcioso } from '../app/aviso.ts';
import { redesenhar } from '../app/vistas.ts';
import { traduzirMarca } from '../arquivo/marca.ts';
import { pintarAbaEsquerda } from '../cromo/abas-esquerda.ts';
import { montarReceitas, preencherSelects } from '../cromo/receitas.ts';
import { T, traduzirTela } from '../i18n.ts';
import { mostrarDeNovo } from '../previa.ts';
import { SIMPLES } from '../simples.ts';
import { TL } from '../timeline.ts';

export function aplicarIdiomaNaTela(): void {
  traduzirTela();
  redesenhar();
  mostrarDeNovo();
  montarReceitas();
  traduzirMarca();
  traduzirEstadoOcioso();
  TL.rotuloVao = T('pausa');
  preencherSelects();
  pintarAbaEsquerda();
  SIMPLES.pintar();
}
