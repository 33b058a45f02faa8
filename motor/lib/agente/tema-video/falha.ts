// Why a video can't be made from a topic, as one sentence for the person.

export type CodigoDaFalha =
  | 'estrutura'
  | 'vazio'
  | 'longo'
  | 'sem_chave'
  | 'rede'
  | 'chave'
  | 'cota'
  | 'api'
  | 'roteiro'
  | 'pasta'
  | 'sem_chave_pexels';

export class FalhaTema extends Error {
  readonly codigo: CodigoDaFalha;

  constructor(codigo: CodigoDaFalha, frase: string) {
    super(frase);
    this.codigo = codigo;
  }
}
