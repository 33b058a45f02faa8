// Which version runs, whether a newer one has been published, and its installation.

import { readFile } from 'node:fs/promises';
import type { Instalacao, MotorPedeSaida, VersaoNova } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  baixar,
  instalar,
  type Novidade,
  notasEm,
  type OpcoesDeVerificacao,
  SEM_INSTALADOR,
  type Verificacao,
  verificar,
  versaoDoApp,
} from '../lib/mesa/atualizacao.ts';
import { lerConfig } from '../lib/sistema/config.ts';
import { concluir, emCurso, falhar, novaTarefa, type Tarefa } from '../lib/sistema/tarefas.ts';
import { type Familia, Negativa } from './rota.ts';

const TIPO = 'atualizacao';
const VALIDADE_DA_CONSULTA = 6 * 3_600_000;
/** Time for the page to read that the task is ready, before the app closes. */
const ESPERA_PARA_SAIR = 800;

/** A failed check is kept too: a machine without a network doesn't ask at every page load. */
let ultimaAtualizacao: { t: number; r: Verificacao } | undefined;

export const ATUALIZACAO = {
  'GET /api/versao': {
    soGet: true,
    atender: () => ({ versao: versaoDoApp() }),
  },
  'GET /api/atualizacao': {
    soGet: true,
    async atender({ query }) {
      const forcar = Boolean(query.get('forcar'));
      const ativado = lerConfig().verificarAtualizacao !== false;
      const semFeed = emTeste() && !process.env.QB_URL_ATUALIZACAO;
      if (semFeed || !(ativado || forcar)) return { ativado: false, atual: versaoDoApp() };
      const { atual, nova, erro = null } = await consultar(forcar);
      return { ativado, atual, nova: nova && paraAPagina(nova, query.get('idioma') || 'pt'), erro };
    },
  },
  'POST /api/atualizacao/instalar': {
    atender() {
      // A second download would write into the same partial file.
      const emAndamento = emCurso().find(({ campos }) => campos.tipo === TIPO);
      if (emAndamento) return { id: emAndamento.id };
      const nova = ultimaAtualizacao?.r.nova;
      if (!nova) return new Negativa(409, { erro: 'não há atualização pendente — reabra o aviso de versão' });
      if (!nova.arquivo) {
        const recusa = { erro: SEM_INSTALADOR, paginaDownload: nova.paginaDownload };
        return new Negativa(409, recusa);
      }
      const tarefa = novaTarefa('upd', { tipo: TIPO, etapa: 'baixando', versao: nova.versao });
      atualizar(tarefa, nova).catch((erro) => falhar(tarefa, mensagemDe(erro).slice(0, 300)));
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

function emTeste(): boolean {
  return process.env.QB_ATUALIZACAO_TESTE === '1';
}

async function consultar(forcar: boolean): Promise<Verificacao> {
  const t = Date.now();
  if (forcar || !ultimaAtualizacao || t - ultimaAtualizacao.t > VALIDADE_DA_CONSULTA)
    ultimaAtualizacao = { t, r: await verificar(emTeste() ? await opcoesDeTeste() : {}) };
  return ultimaAtualizacao.r;
}

async function opcoesDeTeste(): Promise<OpcoesDeVerificacao> {
  const { QB_URL_ATUALIZACAO: url, QB_CHAVE_ATUALIZACAO: chave, QB_VERSAO_ATUAL: versaoAtual } = process.env;
  // No feed passes with an empty key, which is the right answer to a key file that can't be read.
  const chavePublica = chave ? await readFile(chave, 'utf8').catch(() => '') : undefined;
  return { url, chavePublica, versaoAtual, permitirLocal: true };
}

function paraAPagina(nova: Novidade, idioma: string): VersaoNova {
  const { arquivo, ...resto } = nova;
  return {
    ...resto,
    notas: notasEm(nova, idioma),
    instalavel: arquivo !== null,
    tamanhoMB: arquivo && arredondar(arquivo.tamanho / 2 ** 20, 1),
  };
}

async function atualizar(tarefa: Tarefa, nova: Novidade): Promise<void> {
  const avancar = (porcento: number): void => {
    tarefa.progresso = porcento;
  };
  const instalador = await baixar(nova, avancar, { permitirLocal: emTeste() });
  tarefa.campos.etapa = 'instalando';
  avancar(100);
  const simulado = process.env.QB_ATUALIZAR_SIMULADO === '1';
  const { arquivoRoteiro } = await instalar(instalador, { simulado });
  const fechaSozinho = !simulado && process.connected;
  const fim: Partial<Instalacao> = fechaSozinho
    ? { arquivoRoteiro }
    : { arquivoRoteiro, semAplicativo: true };
  concluir(tarefa, fim);
  if (fechaSozinho) setTimeout(pedirSaida, ESPERA_PARA_SAIR);
}

function pedirSaida(): void {
  // The callback takes the error of a shell that has quit meanwhile, which is all that was asked of it.
  process.send?.({ sair: true } satisfies MotorPedeSaida, () => {});
}
