// Generated clips: what the person's key can make at which price, and the making of one.

import { join } from 'node:path';
import type { EstadoDoVeo } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import * as veo from '../lib/agente/veo.ts';
import { abrirChave, ajustesDoVeo } from '../lib/sistema/config.ts';
import { pastaRenders } from '../lib/sistema/pastas.ts';
import { pastaDados } from '../lib/sistema/plataforma.ts';
import { anotar, concluir, novaTarefa, type Tarefa, terminar } from '../lib/sistema/tarefas.ts';
import type { CorpoLido, Familia } from './rota.ts';

/**
 * Why a part of the state couldn't be found out. Both fields stay away when nothing failed.
 */
type Falha = Pick<EstadoDoVeo, 'erro' | 'codigo'>;

export const VEO = {
  'GET /api/veo/estado': {
    soGet: true,
    async atender({ query }) {
      const chave = abrirChave('chaveGemini');
      // The service is asked only when there is a key and the page wants the models. Otherwise
      // this is false, and spreading false below adds no fields.
      const listados = chave !== null && query.get('modelos') === '1' && (await listar(chave));
      // Not before: the person may have changed them while the service was asked.
      const config = ajustesDoVeo();
      return {
        temChave: chave !== null,
        teto: config.teto,
        duracoes: veo.DURACOES,
        config,
        ...listados,
        // Last, since without it nothing can be generated, whatever the service says.
        ...gastoHoje(),
      };
    },
  },
  'POST /api/veo/gerar': {
    async atender({ lerCorpo }) {
      const pedido = await lerCorpo();
      const tarefa = novaTarefa('veo', { tipo: 'veo', fase: 'pedindo' });
      // Not awaited: the page gets the id at once and follows the task. `gerar` turns its failures
      // into the end of the task.
      void gerar(tarefa, pedido);
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

/**
 * A failure becomes fields of the answer instead of an error, so the rest of the state still
 * reaches the page.
 */
async function listar(chave: string): Promise<Pick<EstadoDoVeo, 'modelos' | 'padrao'> & Falha> {
  try {
    const modelos = await veo.listarModelos(chave);
    const { modelo: preferido } = ajustesDoVeo();
    // The preferred model counts only if this key can list it; otherwise the cheapest takes its
    // place. With neither, `padrao` is null and the reason goes along.
    const padrao = modelos.find(({ id }) => id === preferido) ?? veo.maisBarato(modelos);
    return { modelos, padrao: padrao?.id ?? null, ...(!padrao && falhaEm(veo.semAcesso())) };
  } catch (erro) {
    return falhaEm(erro);
  }
}

/**
 * Null means that the spending is unknown, which must not be read as 0. The error that goes with
 * it says why.
 */
function gastoHoje(): Pick<EstadoDoVeo, 'gastoHoje'> & Falha {
  try {
    return { gastoHoje: veo.gastoDoDia(arquivoDosGastos()) };
  } catch (erro) {
    return { gastoHoje: null, ...falhaEm(erro) };
  }
}

async function gerar(tarefa: Tarefa, pedido: CorpoLido<'POST /api/veo/gerar'>): Promise<void> {
  try {
    const chave = abrirChave('chaveGemini');
    const { teto, modelo: preferido } = ajustesDoVeo();
    const { prompt, proporcao, segundos, resolucao } = pedido;
    // The model is the one requested, else the preferred one, else the cheapest, and the service
    // is asked for its list only in that last case. The end of the task's id in the file name
    // helps to tell apart clips begun in the same second.
    const feito = await veo.gerar({
      chave,
      teto,
      prompt,
      proporcao,
      segundos,
      resolucao,
      modelo: modeloPedido(pedido.modelo) ?? preferido ?? (await modeloMaisBarato(chave)),
      arqGastos: arquivoDosGastos(),
      destino: join(pastaRenders(), 'IA', `veo-${carimbo()}-${tarefa.id.slice(-3)}.mp4`),
      // The page reads both values when it asks for the task: `fase` among its fields, `progresso`
      // beside them.
      aoAndar(fase, porcento) {
        tarefa.campos.fase = fase;
        tarefa.progresso = porcento;
      },
    });
    const { arquivo: saida, usd, modelo, segundos: duracao } = feito;
    concluir(tarefa, { fase: 'pronto', saida, usd, modelo, segundos: duracao });
  } catch (erro) {
    const falha = falhaEm(erro);
    // The sentence goes into the log as well as into the task's fields, so both places tell why it
    // failed.
    anotar(tarefa, falha.erro);
    terminar(tarefa, 'falhou', falha);
  }
}

/** Null for what is no plain model id: the id becomes part of the service's address. */
function modeloPedido(modelo: unknown): string | null {
  // The pattern covers the whole string, and a slash is not among its characters: "veo-3.1-x"
  // passes, "veo-3/x" gives null.
  return typeof modelo === 'string' && /^veo-[\w.-]+$/.test(modelo) ? modelo : null;
}

async function modeloMaisBarato(chave: string | null): Promise<string> {
  const modelo = veo.maisBarato(await veo.listarModelos(chave));
  if (!modelo) throw veo.semAcesso();
  return modelo.id;
}

function arquivoDosGastos(): string {
  return join(pastaDados(), 'veo-gastos.json');
}

/** "20260131-235959", in UTC. */
function carimbo(): string {
  // "2026-01-31T23:59:59.000Z" loses its milliseconds and zone at 19 characters, then its hyphens
  // and colons, and the T becomes a hyphen. Windows allows no colon in a file name.
  return new Date().toISOString().slice(0, 19).replace(/[-:]/g, '').replace('T', '-');
}

function falhaEm(erro: unknown): { erro: string; codigo?: string } {
  // Only a `FalhaVeo` has a code; other errors bring just their sentence.
  return { erro: mensagemDe(erro), ...(erro instanceof veo.FalhaVeo && { codigo: erro.codigo }) };
}
