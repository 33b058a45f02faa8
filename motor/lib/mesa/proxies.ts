// The order in which edit proxies are made: a batch of new clips must neither start as many encoders at
// once nor keep the person waiting for the clip that they are looking at.

import type { EstadoNaFila, ProxyPedido, ResumoDeProxies } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { arredondar } from '../../../comum/numeros.ts';

/** `chave` tells one job from another. */
export type JobDeProxy = Omit<ProxyPedido, 'prioridade'>;

export type Executar = (
  job: JobDeProxy,
  /** Takes a fraction of 1. */
  aoProgresso: (valor: number) => void,
  prioridade: number,
) => Promise<unknown>;

/** 0 is what the person waits for; 1, 2, 3… follow the order in which the edit reaches the clips. */
type Espera = {
  job: JobDeProxy;
  prioridade: number;
  /** How often it has failed since it was asked for. */
  falhas: number;
};
type Ativo = Espera & { progresso: number };

/** Milliseconds until a job that has failed once, twice is tried again: a scanner or another program was in its way. */
const NOVA_TENTATIVA = [5000, 60_000];

const FORA = { gerando: false, naFila: false, posicao: 0, progresso: 0 };

export class FilaDeProxies {
  private readonly executar: Executar;
  private maximo: number;
  /** In the order of arrival. */
  private fila: Espera[] = [];
  private readonly ativos = new Map<string, Ativo>();
  private readonly falhas = new Map<string, string>();
  private concluidos = 0;

  constructor(executar: Executar, maxSimultaneos = 2) {
    if (typeof executar !== 'function')
      throw new Error('FilaDeProxies precisa de `executar(job, aoProgresso)`');
    this.executar = executar;
    this.maximo = aoMenosUm(maxSimultaneos);
  }

  definirMaximo(maxSimultaneos: number): void {
    this.maximo = aoMenosUm(maxSimultaneos);
    this.iniciar();
  }

  /** Queues the job, or moves it forward when it waits already, and tells how it stands. */
  pedir(job: JobDeProxy, prioridade = 1): EstadoNaFila {
    const { chave } = job;
    if (!chave) throw new Error('o pedido de proxy precisa de uma chave');
    const urgencia = Math.max(0, Math.floor(prioridade));
    const espera = this.fila.find((outra) => outra.job.chave === chave);
    if (espera) espera.prioridade = Math.min(espera.prioridade, urgencia);
    else if (!this.ativos.has(chave)) this.esperar({ job, prioridade: urgencia, falhas: 0 });
    this.iniciar();
    return this.estado(chave);
  }

  /** False for a job that doesn't wait: what has begun is finished. */
  cancelar(chave: string): boolean {
    const antes = this.fila.length;
    this.fila = this.fila.filter(({ job }) => job.chave !== chave);
    return this.fila.length < antes;
  }

  /** A finished job is as unknown as one that never was: its file tells. */
  estado(chave: string): EstadoNaFila {
    const ativo = this.ativos.get(chave);
    if (ativo)
      return { ...FORA, estado: 'gerando', gerando: true, progresso: arredondar(ativo.progresso, 3) };
    const posicao = this.emOrdem().findIndex(({ job }) => job.chave === chave) + 1;
    if (posicao > 0) return { ...FORA, estado: 'na-fila', naFila: true, posicao };
    const erro = this.falhas.get(chave);
    return erro === undefined ? { ...FORA, estado: 'ocioso' } : { ...FORA, estado: 'falhou', erro };
  }

  resumo(): ResumoDeProxies {
    const ativos = [...this.ativos.values()];
    const total = ativos.length + this.fila.length;
    const feito = ativos.reduce((soma, { progresso }) => soma + progresso, 0);
    return {
      ativos: ativos.map((ativo) => ({ ...pedidoDe(ativo), progresso: arredondar(ativo.progresso, 3) })),
      naFila: this.emOrdem().map(pedidoDe),
      total,
      concluidos: this.concluidos,
      falhas: this.falhas.size,
      ocupado: total > 0,
      progressoGeral: total > 0 ? arredondar(feito / total, 3) : 1,
    };
  }

  /** Resolved once nothing is running or waiting. */
  async ocioso(): Promise<void> {
    while (this.ativos.size + this.fila.length > 0) await new Promise((seguir) => setTimeout(seguir, 10));
  }

  /** Equal ones keep the order of their arrival. */
  private emOrdem(): Espera[] {
    return this.fila.toSorted((a, b) => a.prioridade - b.prioridade);
  }

  private esperar(espera: Espera): void {
    this.falhas.delete(espera.job.chave);
    this.fila.push(espera);
  }

  private iniciar(): void {
    // Only ever the first one: what doesn't fit is not overtaken.
    for (const espera of this.emOrdem()) {
      if (!this.cabe(espera)) return;
      this.fila.splice(this.fila.indexOf(espera), 1);
      void this.rodar({ ...espera, progresso: 0 });
    }
  }

  /** One job that the person waits for gets a place beyond the limit. */
  private cabe({ prioridade }: Espera): boolean {
    if (this.ativos.size < this.maximo) return true;
    const temUrgente = [...this.ativos.values()].some((ativo) => ativo.prioridade === 0);
    return prioridade === 0 && !temUrgente && this.ativos.size === this.maximo;
  }

  private async rodar(ativo: Ativo): Promise<void> {
    const { job, prioridade, falhas } = ativo;
    this.ativos.set(job.chave, ativo);
    const aoProgresso = (valor: number): void => {
      if (Number.isFinite(valor)) ativo.progresso = Math.max(ativo.progresso, Math.min(valor, 1));
    };
    // A job that fails at once must not start others while `iniciar` still goes through its list.
    await Promise.resolve();
    try {
      await this.executar(job, aoProgresso, prioridade);
      this.concluidos += 1;
    } catch (erro) {
      this.falhas.set(job.chave, mensagemDe(erro).slice(0, 300));
      this.repetir({ job, prioridade, falhas: falhas + 1 });
    }
    this.ativos.delete(job.chave);
    this.iniciar();
  }

  private repetir(espera: Espera): void {
    const pausa = NOVA_TENTATIVA[espera.falhas - 1];
    if (!pausa) return;
    const tentar = (): void => {
      // Somebody has asked for it meanwhile.
      if (!this.falhas.has(espera.job.chave)) return;
      this.esperar(espera);
      this.iniciar();
    };
    setTimeout(tentar, pausa).unref();
  }
}

function aoMenosUm(quantos: number): number {
  return Math.max(1, Math.floor(quantos));
}

function pedidoDe({ job: { chave, nome, arquivo }, prioridade }: Espera): ProxyPedido {
  return { chave, nome, arquivo, prioridade };
}
