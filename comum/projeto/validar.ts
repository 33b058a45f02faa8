// The strict check of a project written by hand or by an agent. The normaliser repairs without a word,
// and the film would not be the one that was asked for: this reads the record as it came, before any
// repair, and tells every problem at once.

import { CURVAS } from '../chaves.ts';
import { lista } from '../formatos.ts';
import { ANIMACOES_INTEIRAS, ESTILOS, SFX } from '../legendas.ts';
import { GIROS, LIMITES, type Limite } from '../limites.ts';
import { numero } from '../numeros.ts';
import { MODOS } from '../recorte.ts';
import { ehRegistro, emBranco, type Registro, registro } from '../registro.ts';
import { VELOCIDADE_MAX, VELOCIDADE_MIN } from '../velocidade.ts';
import { TIPOS_DE_TRILHA } from './padroes.ts';

/** Of the tables that live with the engine. */
export type IdsDoProjeto = { transicoes: readonly string[]; movimentos: readonly string[] };

type Problemas = Iterable<string>;

export const POSICOES_DE_TEXTO = ['topo', 'centro', 'baixo'] as const;
export const ESTILOS_DE_TEXTO = ['contorno', 'caixa', 'sombra'] as const;
/** One "t:v" of an envelope's text; the group is the value. */
export const PAR_DE_ENVELOPE = /^\s*\d+(?:\.\d+)?\s*:\s*(\d+(?:\.\d+)?)\s*$/;
const VOLUME = [0, 2] as const;

/** One sentence for each problem, in the order of the project; none for one that may be rendered. */
export function problemasDoProjeto(bruto: unknown, ids: IdsDoProjeto): string[] {
  return [...new Set(projeto(registro(bruto), ids))];
}

function* projeto(dados: Registro, ids: IdsDoProjeto): Problemas {
  // Version 1 held its clips and cards without tracks.
  yield* itens('', dados, ids);
  yield* cada('trilhas', dados.trilhas, (lugar, item) => trilha(lugar, registro(item), ids));
  yield* envelope('audio', 'envelope', registro(dados.audio), VOLUME);
}

function* trilha(lugar: string, dados: Registro, ids: IdsDoProjeto): Problemas {
  yield* opcao(lugar, 'tipo', dados, Object.keys(TIPOS_DE_TRILHA));
  yield* faixas(lugar, dados, LIMITES.trilha);
  yield* envelope(lugar, 'envelope', dados, VOLUME);
  yield* itens(`${lugar}.`, dados, ids);
}

function* itens(dentro: string, { clipes, textos }: Registro, ids: IdsDoProjeto): Problemas {
  yield* cada(`${dentro}clipes`, clipes, (lugar, item) => clipe(lugar, item, ids));
  yield* cada(`${dentro}textos`, textos, cartela);
}

function* clipe(lugar: string, dados: unknown, ids: IdsDoProjeto): Problemas {
  if (!ehRegistro(dados)) {
    yield `${lugar} não é um clipe (objeto)`;
    return;
  }
  const { velocidade, entrada, inicio, saida, ...outros } = LIMITES.clipe;
  yield* faixas(lugar, dados, { velocidade, entrada, inicio, saida });
  // What is no number has its sentence already.
  if (!emBranco(dados.saida) && lido(dados.saida) <= lido(dados.entrada || 0))
    yield `${lugar}: saida=${cru(dados.saida)} tem de ser MAIOR que entrada=${cru(dados.entrada || 0)} (o trecho precisa ter duração)`;
  if (!GIROS.includes(lido(dados.girar ?? 0)))
    yield `${lugar}.girar=${JSON.stringify(dados.girar)} não existe — opções: ${lista(GIROS)} (graus; para ângulo livre use chaves[].rotacao)`;
  yield* faixas(lugar, dados, outros);
  yield* opcao(lugar, 'transicao', dados, ids.transicoes);
  yield* opcao(lugar, 'movimento', dados, ids.movimentos);
  yield* envelope(lugar, 'envelopeVelocidade', dados, [VELOCIDADE_MIN, VELOCIDADE_MAX]);
  yield* recorte(`${lugar}.recorte`, dados.recorte ?? null);
  yield* chroma(`${lugar}.chroma`, dados.chroma ?? null);
  yield* cada(
    `${lugar}.chaves`,
    dados.chaves,
    (lugarDaChave, item) => chave(lugarDaChave, registro(item)),
    ' [{t, escala, x, y, rotacao, opacidade}]',
  );
}

function* recorte(lugar: string, dados: unknown): Problemas {
  if (ehRegistro(dados)) {
    yield* opcao(lugar, 'modo', dados, Object.keys(MODOS));
    yield* faixas(lugar, dados, LIMITES.recorte);
  } else if (dados !== null)
    yield `${lugar} tem de ser um objeto {modo, mascara, inverter, suavizar, expandir} ou null`;
}

function* chroma(lugar: string, dados: unknown): Problemas {
  if (ehRegistro(dados)) {
    const { cor = null } = dados;
    if (cor !== null && !/^#?[0-9a-f]{6}$/i.test(cru(cor)))
      yield `${lugar}.cor=${JSON.stringify(cor)} não é uma cor — use "#RRGGBB", ex. "#00FF00"`;
    yield* faixas(lugar, dados, LIMITES.chroma);
  } else if (dados !== null)
    yield `${lugar} tem de ser um objeto {cor, similaridade, suavidade, despill} ou null`;
}

function* chave(lugar: string, dados: Registro): Problemas {
  yield* faixas(lugar, dados, LIMITES.chave);
  yield* opcao(lugar, 'curva', dados, Object.keys(CURVAS));
}

function* cartela(lugar: string, dados: unknown): Problemas {
  if (!ehRegistro(dados)) {
    yield `${lugar} não é uma cartela (objeto)`;
    return;
  }
  yield* opcao(lugar, 'posicao', dados, POSICOES_DE_TEXTO);
  yield* opcao(lugar, 'estilo', dados, ESTILOS_DE_TEXTO);
  yield* opcao(lugar, 'animacao', dados, [...ANIMACOES_INTEIRAS, ...Object.keys(ESTILOS)]);
  yield* opcao(lugar, 'sfx', dados, Object.keys(SFX));
  yield* faixas(lugar, dados, LIMITES.cartela);
  const { fim = null, inicio = null } = dados;
  // These times have no range of their own: what is no number fails here.
  if (fim !== null && inicio !== null && !(lido(fim) > lido(inicio)))
    yield `${lugar}: fim=${cru(fim)} tem de ser MAIOR que inicio=${cru(inicio)}`;
}

/** The entries of a list. In place of one, anything else would leave the film without a word. */
function* cada(
  lugar: string,
  valor: unknown,
  conferir: (lugar: string, item: unknown) => Problemas,
  forma = '',
): Problemas {
  if (Array.isArray(valor)) for (const [i, item] of valor.entries()) yield* conferir(`${lugar}[${i}]`, item);
  else if (valor !== undefined && valor !== null) yield `${lugar} tem de ser uma lista${forma}`;
}

function* faixas(lugar: string, dados: Registro, limites: Readonly<Record<string, Limite>>): Problemas {
  for (const [campo, { menor, maior, estrito = [menor, maior], dica = '' }] of Object.entries(limites)) {
    const valor = dados[campo];
    if (!estrito || emBranco(valor)) continue;
    const [de, ate] = estrito;
    if (typeof valor === 'boolean' || !(lido(valor) >= de && lido(valor) <= ate))
      yield `${lugar}.${campo}=${JSON.stringify(valor)} fora da faixa — use ${de} a ${ate}${dica}`;
  }
}

function* opcao(lugar: string, campo: string, dados: Registro, opcoes: readonly string[]): Problemas {
  const valor = dados[campo];
  if (!emBranco(valor) && !opcoes.some((id) => id === valor))
    yield `${lugar}.${campo}=${JSON.stringify(valor)} não existe — opções: ${lista(opcoes)}`;
}

function* envelope(
  lugar: string,
  campo: string,
  dados: Registro,
  [menor, maior]: readonly [number, number],
): Problemas {
  const texto = dados[campo];
  if (emBranco(texto)) return;
  const pares = cru(texto)
    .split(',')
    .map((par) => PAR_DE_ENVELOPE.exec(par));
  if (pares.includes(null)) {
    yield `${lugar}.${campo}=${JSON.stringify(texto)} não é um envelope — escreva "tempo:valor,tempo:valor", ex. "0:0,1.5:1,6:1,8:0"`;
    return;
  }
  for (const valor of pares.map((par) => Number(par?.[1])))
    if (valor < menor || valor > maior)
      yield `${lugar}.${campo}: valor ${valor} fora da faixa — use ${menor} a ${maior}`;
}

/** NaN for what is no number; an empty text reads as 0. */
function lido(valor: unknown): number {
  return valor === '' ? 0 : numero(valor, Number.NaN);
}

/** As it was written, without the quotes of a text. */
function cru(valor: unknown): string {
  return typeof valor === 'string' ? valor : JSON.stringify(valor);
}
