// What a gallery is to the preview service: the things it offers, each with the way to draw it.

import type { Desenho, Tamanho } from './desenho.ts';

/** As they come with a request. */
export type OpcoesDePrevia = {
  vertical?: boolean;
  /** Looks: the clip that wears it, and the second of its file. */
  f?: string | undefined;
  t?: string | undefined;
  /** Captions: the fields of the model. */
  animacao?: string | undefined;
  sfx?: string | undefined;
  cor?: string | undefined;
  corAtiva?: string | undefined;
  estilo?: string | undefined;
  tamanho?: string | undefined;
  posicao?: string | undefined;
};

/** Refuses options that can't be drawn before anything is. */
export type Item = (opcoes: OpcoesDePrevia) => Desenho | Promise<Desenho>;

export type Galeria = {
  /** How a refusal calls one of its items. */
  nome: string;
  /** All that is on offer, in the order of the gallery. */
  itens(): Promise<ReadonlyMap<string, Item>>;
  /** One of them, without a look at the others. */
  item(id: string): Promise<Item | null>;
};

export type CodigoDeFalha =
  'TIPO_INEXISTENTE' | 'ID_INEXISTENTE' | 'FONTE_INEXISTENTE' | 'PARAMETRO_INVALIDO' | 'SEM_MOTOR';

export class FalhaDePrevia extends Error {
  readonly codigo: CodigoDeFalha;

  constructor(codigo: CodigoDeFalha, mensagem: string) {
    super(mensagem);
    this.codigo = codigo;
  }
}

/** The refusal of an id, with those that there are. */
export function naoExiste(
  nome: string,
  id: string,
  opcoes: Iterable<string>,
  codigo: CodigoDeFalha = 'ID_INEXISTENTE',
): FalhaDePrevia {
  return new FalhaDePrevia(codigo, `${nome} "${id}" não existe — opções: ${[...opcoes].join(', ')}`);
}

/** A gallery over one of the program's tables. */
export function galeriaDe<Valor>(
  nome: string,
  tabela: Readonly<Record<string, Valor>>,
  desenhar: (id: string, valor: Valor, tamanho: Tamanho) => Desenho,
): Galeria {
  const itens = new Map(
    Object.entries(tabela).map(([id, valor]): [string, Item] => [
      id,
      ({ vertical }) => desenhar(id, valor, tamanhoDoCartao(vertical)),
    ]),
  );
  return { nome, itens: async () => itens, item: async (id) => itens.get(id) ?? null };
}

export const tamanhoDoCartao = (vertical = false): Tamanho => (vertical ? [90, 160] : [160, 90]);
