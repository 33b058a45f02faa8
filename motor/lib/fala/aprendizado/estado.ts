// What was learned from one person: their terms, what recognition makes of them, and how they like captions.
// Terms are free text, "constructor" among them: tables by term are maps, and records only in the file.

import { numero } from '../../../../comum/numeros.ts';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';

export type Aprendizado = {
  versao: number;
  /** By the term as it is written. */
  lexico: Map<string, Termo>;
  /** By the sound of the heard form, and of its context when it has one. */
  correcoes: Map<string, Correcao>;
  estilo: EstiloAprendido;
  confianca: EstatisticaDeConfianca;
  /** The newest first. */
  historico: LinhaDoHistorico[];
} & Registro;

/** Moments are milliseconds since 1970. */
export type Termo = { contagem: number; variantes: Contagens; quando: number } & Ensino;

/** Said to the program in so many words, and not learned from an edit: then it holds as it stands. */
type Ensino = { aMao?: true };

export type Correcao = Ensino & {
  ouvido: string;
  correto: string;
  /** The words around it for which it holds best; null where it holds anywhere. */
  contexto: string | null;
  contagem: number;
  quando: number;
};

/** Averages over the caption sets that the person exported. */
type EstiloAprendido = {
  amostras: number;
  palavrasPorCartela: number;
  duracaoMedia: number;
  posicao: Contagens;
  estilo: Contagens;
  tamanho: number;
  fonte?: string;
};

/** Over all recognition passes; `baixas` counts those that were hardly understood. */
type EstatisticaDeConfianca = { amostras: number; media: number; baixas: number };

type LinhaDoHistorico = {
  tipo: 'correcao';
  de: string;
  para: string;
  contexto: string | null;
  quando: number;
};

export type Contagens = Map<string, number>;

/** Of an empty record, the state of someone from whom nothing was learned. What is unknown here survives. */
export function interpretar(lido: Registro): Aprendizado {
  return {
    ...lido,
    versao: numero(lido.versao, 1),
    lexico: tabela(lido.lexico, lerTermo),
    correcoes: tabela(lido.correcoes, lerCorrecao),
    estilo: lerEstilo(registro(lido.estilo)),
    confianca: lerConfianca(registro(lido.confianca)),
    historico: registros(lido.historico).map(lerLinha),
  };
}

/** Whether the person's words can be read from it. */
export function inteiro(lido: Registro): boolean {
  return [lido.lexico, lido.correcoes].every((parte) => parte === undefined || ehRegistro(parte));
}

export function emTexto(estado: Aprendizado): string {
  return JSON.stringify(
    estado,
    (_, valor: unknown) => (valor instanceof Map ? Object.fromEntries(valor) : valor),
    2,
  );
}

function tabela<T>(valor: unknown, ler: (item: Registro) => T): Map<string, T> {
  return new Map(Object.entries(registro(valor)).map(([chave, item]) => [chave, ler(registro(item))]));
}

function lerTermo(item: Registro): Termo {
  return {
    ...item,
    contagem: numero(item.contagem),
    variantes: contagens(item.variantes),
    quando: numero(item.quando),
    ...lerEnsino(item),
  };
}

function lerCorrecao(item: Registro): Correcao {
  return {
    ...item,
    ouvido: escrito(item.ouvido),
    correto: escrito(item.correto),
    contexto: escrito(item.contexto) || null,
    contagem: numero(item.contagem),
    quando: numero(item.quando),
    ...lerEnsino(item),
  };
}

function lerEnsino({ aMao }: Registro): Ensino {
  return aMao === true ? { aMao } : {};
}

function lerEstilo(lido: Registro): EstiloAprendido {
  return {
    ...lido,
    amostras: numero(lido.amostras),
    palavrasPorCartela: numero(lido.palavrasPorCartela),
    duracaoMedia: numero(lido.duracaoMedia),
    posicao: contagens(lido.posicao),
    estilo: contagens(lido.estilo),
    tamanho: numero(lido.tamanho),
  };
}

function lerConfianca(lida: Registro): EstatisticaDeConfianca {
  return { ...lida, amostras: numero(lida.amostras), media: numero(lida.media), baixas: numero(lida.baixas) };
}

function lerLinha(linha: Registro): LinhaDoHistorico {
  return {
    tipo: 'correcao',
    de: escrito(linha.de),
    para: escrito(linha.para),
    contexto: escrito(linha.contexto) || null,
    quando: numero(linha.quando),
  };
}

function contagens(valor: unknown): Contagens {
  return new Map(Object.entries(registro(valor)).map(([chave, vezes]) => [chave, numero(vezes)]));
}

export function contar(vezes: Contagens, chave: string): void {
  vezes.set(chave, (vezes.get(chave) ?? 0) + 1);
}
