// Reads what was asked of a cover. All that can be refused is refused here, before any frame is looked at.

import {
  type EstiloDeCapa,
  FORMATOS,
  type FormatoDeCapa,
  IDS_DE_ESTILO,
  IDS_DE_FORMATO,
  POSICOES,
  type PosicaoDoTitulo,
} from '../../../../comum/capa.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import * as fontes from '../../letras/fontes.ts';
import { limparTitulo, linhasDoTitulo } from './titulo.ts';

type DoTitulo = 'titulo' | 'estilo' | 'posicao' | 'fonte' | 'cor' | 'corDestaque' | 'porLinha';

/** As they came from outside. What is absent, null or an empty text takes its default. */
export type OpcoesDeCapa = {
  readonly [Opcao in DoTitulo | 'formato' | 'contraste' | 'saturacao' | 'quantas']?: unknown;
};

export type Desenho = {
  formato: FormatoDeCapa;
  estilo: EstiloDeCapa;
  posicao: PosicaoDoTitulo;
  cor: string;
  corDestaque: string;
  /** The file of the font that was asked for. */
  fonte: string | null;
  /** None where no title is drawn. */
  linhas: string[];
  /** Those that were taken out of the title. */
  emojis: string[];
  contraste: number;
  saturacao: number;
};

/** Refuses with a sentence. `quantas` is looked at only where the flag of that name is on. */
export function validar(opcoes: OpcoesDeCapa, { quantas = false } = {}): Desenho {
  const formato = umDe(IDS_DE_FORMATO, opcoes.formato, 'formato de capa') ?? 'youtube';
  const estilo = umDe(IDS_DE_ESTILO, opcoes.estilo, 'estilo de capa') ?? 'contorno';
  const posicao = umDe(POSICOES, opcoes.posicao, 'posição do título') ?? 'rodape';
  const cor = lerCor(opcoes, 'cor') ?? '#FFFFFF';
  const corDestaque = lerCor(opcoes, 'corDestaque') ?? '#C6FF00';
  const fonte = lerFonte(opcoes.fonte);
  if (quantas) lerQuantas(opcoes.quantas);
  const titulo = opcoes.titulo ?? '';
  if (typeof titulo !== 'string') throw new Error('o título precisa ser texto.');
  const { texto, emojis } = limparTitulo(titulo);
  const { largura, altura } = FORMATOS[formato];
  const porLinha = numero(opcoes.porLinha) || (largura >= altura ? 16 : 13);
  return {
    formato,
    estilo,
    posicao,
    cor,
    corDestaque,
    fonte,
    emojis,
    linhas: estilo === 'limpo' ? [] : linhasDoTitulo(texto, porLinha),
    contraste: numero(opcoes.contraste, 1.06),
    saturacao: numero(opcoes.saturacao, 1.1),
  };
}

export function lerQuantas(valor: unknown): number {
  if (!dado(valor)) return 3;
  const quantas = numero(escrito(valor));
  if (Number.isInteger(quantas) && quantas >= 1 && quantas <= 6) return quantas;
  throw recusa(`quantas=${citar(valor)} inválido — um número inteiro de 1 a 6`);
}

function umDe<Id extends string>(ids: readonly Id[], valor: unknown, rotulo: string): Id | null {
  if (!dado(valor)) return null;
  const id = ids.find((conhecido) => conhecido === valor);
  if (id) return id;
  throw recusa(`${rotulo} ${citar(valor)} não existe — as opções são ${ids.join(', ')}`);
}

function lerCor(opcoes: OpcoesDeCapa, nome: 'cor' | 'corDestaque'): string | null {
  const valor = opcoes[nome];
  if (!dado(valor)) return null;
  if (typeof valor === 'string' && /^#[0-9a-f]{6}$/i.test(valor)) return valor;
  throw recusa(`${nome} ${citar(valor)} não é cor em hex — use #RRGGBB, ex. #FFFFFF`);
}

function lerFonte(valor: unknown): string | null {
  if (!dado(valor)) return null;
  const arquivo = fontes.resolver(escrito(valor));
  if (arquivo) return arquivo;
  throw recusa(`a fonte ${citar(valor)} não está instalada — veja a lista em catalogo.fontes`);
}

const dado = (valor: unknown): boolean => (valor ?? '') !== '';

const citar = (valor: unknown): string => `"${escrito(valor) || JSON.stringify(valor)}"`;

export const recusa = (motivo: string): Error => new Error(`${motivo}. Nada foi gerado.`);
