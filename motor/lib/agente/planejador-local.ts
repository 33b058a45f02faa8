// Lets an optional language model on this machine choose a recipe and its few adjustments. The model never writes
// a step and never makes planning fail: whatever goes wrong with it, the recipe decides alone and the report says why.

import { mensagemDe } from '../../../comum/erros.ts';
import { ehRegistro } from '../../../comum/registro.ts';
import { configurar } from './planejador-local/configurar.ts';
import { type Consulta, consultar } from './planejador-local/consultar.ts';
import {
  gerar,
  type IdDeReceita,
  type Medidas,
  type OpcoesDaReceita,
  type PlanoDeReceita,
} from './receitas.ts';

export { configurar, ehLoopback, TIMEOUT_PADRAO_MS } from './planejador-local/configurar.ts';
export { consultar } from './planejador-local/consultar.ts';
export { esquema, extrairJson, promptDoSistema, validarEscolha } from './planejador-local/escolha.ts';

export type PedidoDePlano = {
  medidas: Medidas;
  /** With it, the model chooses only the adjustments. */
  receita?: string | undefined;
  opcoes?: OpcoesDaReceita;
  /** What the person wants, in a sentence. */
  pedido?: string | undefined;
  /** An address or a configuration in place of the configured one; false asks no model. */
  modelo?: unknown;
};

export type Planejado = {
  plano: PlanoDeReceita;
  fonte: 'receita' | 'modelo-local';
  modelo: Consulta & { url?: string };
};

/** Fails only when the recipe refuses the caller's own options. */
export async function planejar({
  medidas,
  receita,
  opcoes,
  pedido,
  modelo,
}: PedidoDePlano): Promise<Planejado> {
  if (!ehRegistro(medidas)) throw new Error('planejar: passe `medidas` (Receitas.medir do material)');
  const pelaRegra = (relato: Consulta): Planejado => ({
    plano: gerar(receita || receitaPadrao(medidas), medidas, opcoes),
    fonte: 'receita',
    modelo: relato,
  });
  const servidor = configurar(modelo);
  const consulta = await consultar(servidor, { medidas, pedido });
  if (!servidor || !consulta.usado) return pelaRegra(consulta);

  const { escolha, levouMs } = consulta;
  try {
    const plano = gerar(receita || escolha.receita, medidas, { ...opcoes, ajustes: escolha.ajustes });
    const escolheu = `modelo local escolheu ${receita ? 'os ajustes' : `a receita ${escolha.receita}`}`;
    plano.decisoes.unshift(escolha.motivo ? `${escolheu}: ${escolha.motivo}` : escolheu);
    return { plano, fonte: 'modelo-local', modelo: { ...consulta, url: servidor.url } };
  } catch (erro) {
    const motivo = `a receita recusou a escolha do modelo (${mensagemDe(erro)}) — a regra decidiu`;
    return pelaRegra({ usado: false, motivo, levouMs });
  }
}

function receitaPadrao({ temVideo, vertical }: Medidas): IdDeReceita {
  if (!temVideo) return 'podcast';
  return vertical ? 'reel' : 'aula';
}
