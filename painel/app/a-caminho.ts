// Edits that are on their way: work that listens or measures for a while before it changes the film. An export waits for it.

import { APP } from './estado.ts';

type Edicao = {
  /** What the person knows it by, translated. */
  nome: string;
  abertura: number;
  /** Settles once the film is changed, with false where the work has failed. Never rejects. */
  fim: Promise<boolean>;
};

const aCaminho = new Set<Edicao>();

/** `trabalho` is as it was. It counts as failed where it rejects or answers false. */
export function porACaminho<T>(nome: string, trabalho: Promise<T>): Promise<T> {
  const edicao: Edicao = {
    nome,
    abertura: APP.abertura,
    fim: trabalho.then(
      (resposta) => resposta !== false,
      () => false,
    ),
  };
  aCaminho.add(edicao);
  void edicao.fim.then(() => aCaminho.delete(edicao));
  return trabalho;
}

/** The oldest one that is still to change the open film. */
export function edicaoACaminho(): Pick<Edicao, 'nome' | 'fim'> | undefined {
  return [...aCaminho].find(({ abertura }) => abertura === APP.abertura);
}
