// Tells the person of a lost engine, and of failures that nobody handled: once, however many there are.

import { T } from '../i18n.ts';
import { aviso, estado } from './aviso.ts';

const avisarMotorCaiu = noMaximoACada(15_000, () => {
  estado(T('sem conexão com o motor'), 'erro');
  aviso(
    T(
      'Perdi a conexão com o motor do Quobrin — seu projeto continua na tela. Feche e abra o aplicativo: o rascunho é recuperado.',
    ),
    'erro',
  );
});

const avisarFalha = noMaximoACada(5000, () =>
  aviso(T('algo deu errado — tente de novo; se repetir, feche e abra o Quobrin'), 'erro'),
);

export function vigiarFalhas(): void {
  const dePedidos = new WeakSet<Error>();
  const marcado = window.fetch;
  window.fetch = (alvo, opcoes) =>
    marcado(alvo, opcoes).catch((erro: unknown) => {
      if (erro instanceof Error) dePedidos.add(erro);
      if (typeof alvo === 'string' && alvo.startsWith('/api/') && !opcoes?.signal?.aborted) avisarMotorCaiu();
      throw erro;
    });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (!dePedidos.has(reason)) avisarFalha();
  });
}

function noMaximoACada(intervalo: number, acao: () => void): () => void {
  let ultima = Number.NEGATIVE_INFINITY;
  return () => {
    if (performance.now() - ultima < intervalo) return;
    ultima = performance.now();
    acao();
  };
}
