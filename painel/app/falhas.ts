// Tells the person of a lost engine, and of failures that nobody handled: once, however many there are.

import { T } from '../i18n.ts';
import { aviso, erroPassageiro, estadoPassageiro } from './aviso.ts';

const ENTRE_PERGUNTAS = 1000;

let esperandoMotor = false;
let retirarAvisos: (() => void)[] = [];

const avisarMotorCaiu = noMaximoACada(15_000, () => {
  retirarAvisos = [
    estadoPassageiro(T('sem conexão com o motor'), 'erro'),
    erroPassageiro(
      T(
        'Perdi a conexão com o motor do Quobrin — seu projeto continua na tela. Feche e abra o aplicativo: o rascunho é recuperado.',
      ),
    ),
  ];
});

const avisarFalha = noMaximoACada(5000, () =>
  aviso(T('algo deu errado — tente de novo; se repetir, feche e abra o Quobrin'), 'erro'),
);

/** `aoVoltar` runs when a lost engine answers again: it may be a new one, which knows nothing of this page. */
export function vigiarFalhas(aoVoltar: () => unknown): void {
  const dePedidos = new WeakSet<Error>();
  const marcado = window.fetch;
  window.fetch = (alvo, opcoes) =>
    marcado(alvo, opcoes).catch((erro: unknown) => {
      if (erro instanceof Error) dePedidos.add(erro);
      if (typeof alvo === 'string' && alvo.startsWith('/api/') && !opcoes?.signal?.aborted) {
        avisarMotorCaiu();
        void esperarMotor(marcado, aoVoltar);
      }
      throw erro;
    });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (!dePedidos.has(reason)) avisarFalha();
  });
}

/**
 * Calls each of these painters, also after one that has failed: an edit that can't be shown whole is still an edit to
 * save. The person hears of the failure as of any that nobody handled.
 */
export function pintarCada(pintores: readonly (() => void)[]): void {
  for (const pintar of pintores) {
    try {
      pintar();
    } catch (erro) {
      void Promise.reject(erro);
    }
  }
}

async function esperarMotor(perguntar: typeof fetch, aoVoltar: () => unknown): Promise<void> {
  if (esperandoMotor) return;
  esperandoMotor = true;
  let voltou = false;
  while (!voltou) {
    await new Promise((seguir) => setTimeout(seguir, ENTRE_PERGUNTAS));
    voltou = await perguntar('/api/ocupado').then(
      () => true,
      () => false,
    );
  }
  esperandoMotor = false;
  for (const retirar of retirarAvisos.splice(0)) retirar();
  aoVoltar();
}

function noMaximoACada(intervalo: number, acao: () => void): () => void {
  let ultima = Number.NEGATIVE_INFINITY;
  return () => {
    if (performance.now() - ultima < intervalo) return;
    ultima = performance.now();
    acao();
  };
}
