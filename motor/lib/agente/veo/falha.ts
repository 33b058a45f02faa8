// Why nothing was generated, as a sentence for the person.

type Codigo =
  | 'sem_chave'
  | 'prompt'
  | 'preco'
  | 'teto'
  | 'gastos'
  | 'chave'
  | 'permissao'
  | 'cota'
  | 'recusado'
  | 'rede'
  | 'cancelado'
  | 'tempo'
  | 'arquivo';

export class FalhaVeo extends Error {
  readonly codigo: Codigo;

  constructor(codigo: Codigo, mensagem: string, opcoes?: ErrorOptions) {
    super(mensagem, opcoes);
    this.codigo = codigo;
  }
}
