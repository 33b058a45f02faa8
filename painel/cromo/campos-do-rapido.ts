// The quick screen's fields. While a film that was made there is open, they say what it was made of; for any other one
// they begin anew.

import type { PedidoRapido } from '../../comum/projeto.ts';
import { ids } from '../../comum/registro.ts';
import { APP, type DitoPeloFilme, RECEITA_INICIAL } from '../app/estado.ts';
import { porComecar, projetoEmBranco } from '../app/projeto.ts';
import { elemento } from '../elementos.ts';
import { marcarReceita, preencherComReceita, receitaMarcada } from './receitas.ts';

export type Escolhas = { pedido: PedidoRapido } & Omit<DitoPeloFilme, 'gancho'>;

const NADA: PedidoRapido = { caminhos: [], receita: RECEITA_INICIAL, gancho: '', legenda: '', corte: '' };

/** Part of every redraw of this screen: what has been changed in its film elsewhere is changed here too. */
export function pintarCampos(): void {
  const dito = ditoPeloFilme();
  const { vistoNoRapido: visto, preparandoRapido } = APP;
  if (!visto) preencher(dito);
  else
    for (const campo of ids(dito)) {
      const deixado = preparandoRapido && elemento(`r-${campo}`).value;
      if (!deixado && dito[campo] && dito[campo] !== visto[campo]) elemento(`r-${campo}`).value = dito[campo];
    }
  APP.vistoNoRapido = dito;
}

export function lerEscolhas(): Escolhas {
  return {
    pedido: {
      caminhos: [...APP.escolhidos],
      receita: receitaMarcada().id,
      gancho: elemento('r-gancho').value.trim(),
      legenda: elemento('r-legenda').value,
      corte: elemento('r-corte').value,
    },
    nome: elemento('r-nome').value.trim(),
    formato: elemento('r-formato').value || APP.projeto.formato,
    resolucao: elemento('r-resolucao').value || APP.projeto.resolucao,
  };
}

/** What the open film was made of on this screen, as long as it plays some of that. */
export function pedidoDoFilme(): PedidoRapido | undefined {
  const { _rapido: pedido, trilhas } = APP.projeto;
  const clipes = trilhas.flatMap((trilha) => trilha.clipes);
  return clipes.some(({ caminho }) => pedido?.caminhos.includes(caminho)) ? pedido : undefined;
}

/** Whether the film that is asked for is the open one, made anew: it plays some of the same files. */
export function ehOMesmoFilme({ caminhos }: PedidoRapido): boolean {
  return pedidoDoFilme()?.caminhos.some((caminho) => caminhos.includes(caminho)) ?? false;
}

function ditoPeloFilme(): DitoPeloFilme {
  const { nome, formato, resolucao, _formatoEscolhido: escolhido } = APP.projeto;
  const feito = pedidoDoFilme();
  if (feito) return { nome, formato, resolucao, gancho: feito.gancho };
  if (!porComecar()) return { nome: '', formato: '', resolucao: '', gancho: '' };
  // It keeps its name without another word. Its shape counts once somebody has chosen it.
  return { nome: '', formato: escolhido ? formato : '', resolucao, gancho: '' };
}

function preencher(dito: DitoPeloFilme): void {
  const { caminhos, receita, gancho, legenda, corte } = pedidoDoFilme() ?? NADA;
  const { formato, resolucao } = projetoEmBranco();
  APP.escolhidos = [...caminhos];
  marcarReceita(receita);
  elemento('r-gancho').value = gancho;
  elemento('r-legenda').value = legenda;
  elemento('r-corte').value = corte;
  elemento('r-nome').value = dito.nome;
  elemento('r-resolucao').value = dito.resolucao || resolucao;
  elemento('r-formato').value = formato;
  if (!caminhos.length) preencherComReceita();
  if (dito.formato) elemento('r-formato').value = dito.formato;
}
