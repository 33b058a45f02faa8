// Whether text cards can be read. It judges the lines as they were typed; breaking them anew so that they
// fit is the work of `../legibilidade.ts`, whose limits it shares.

import { readFile } from 'node:fs/promises';
import type { AlvoDeLegibilidade, FalhaDeLegibilidade, MedidaDeLegibilidade } from '../../../../comum/api.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { LIMITES } from '../../fala/legibilidade.ts';
import { comVirgula, indeterminado, type Resultado, resultado, semRuido } from './resultado.ts';

type Lida = { rotulo: string; segundos: number; linhas: string[]; letras: number; cps: number };

type Queixa = [motivo: FalhaDeLegibilidade['motivo'], frase: string];

const LETRAS_DO_ROTULO = 28;

/** `entrada` is a list of cards, a project, or the path of a project file. */
export async function legibilidade(
  entrada: unknown,
  {
    cpsMax = LIMITES.cps,
    duracaoMin = LIMITES.durMin,
    duracaoMax = LIMITES.durMax,
    linhasMax = LIMITES.linhas,
    colunasMax = LIMITES.colunas,
  }: Partial<AlvoDeLegibilidade> = {},
): Promise<Resultado<MedidaDeLegibilidade, AlvoDeLegibilidade>> {
  const alvo = { cpsMax, duracaoMin, duracaoMax, linhasMax, colunasMax };
  const criterio = { oraculo: 'legibilidade', alvo, tolerancia: null } as const;
  // A string is taken as a path, not as JSON text, and a file that can't be read or parsed rejects
  // the promise.
  const fonte = typeof entrada === 'string' ? JSON.parse(await readFile(entrada, 'utf8')) : entrada;
  const lidas = cartelasDe(fonte).map(ler);
  // An empty list would raise no complaint and so pass as legible; it has to leave here.
  if (!lidas.length) return indeterminado(criterio, 'o projeto não tem cartelas de texto para medir');

  // One card can add several failures. `cartela` counts from 0, while the `#` in the label counts
  // from 1.
  const falhas = lidas.flatMap((lida, cartela) =>
    queixasDe(lida, alvo).map(([motivo, frase]) => ({ cartela, motivo, msg: `${lida.rotulo}: ${frase}` })),
  );
  // Cards of invalid duration have a `cps` of 0 and can't become the worst. This rounding serves
  // the report only; the limit is compared with the finer value.
  const pior = lidas.reduce((maior, { cps }) => Math.max(maior, cps), 0);
  const medida = { cartelas: lidas.length, cpsPior: arredondar(pior, 1), falhas };
  const outras = falhas.length > 1 ? ` (+${falhas.length - 1})` : '';
  const mensagem = falhas[0]
    ? `${falhas.length} problema(s) em ${lidas.length} cartelas — ${falhas[0].msg}${outras}`
    : `${lidas.length} cartelas legíveis (pior ${comVirgula(pior, 1)} cps)`;
  return resultado(criterio, !falhas.length, medida, mensagem);
}

/**
 * The first form that fits wins. Tracks without text cards give an empty list, which ends as
 * undetermined; an input of none of these forms throws.
 */
function cartelasDe(fonte: unknown): Registro[] {
  if (Array.isArray(fonte)) return registros(fonte);
  const { textos, trilhas } = registro(fonte);
  // Projects of the first version keep their cards at the top.
  if (Array.isArray(textos)) return registros(textos);
  if (Array.isArray(trilhas))
    return registros(trilhas).flatMap((trilha) => (trilha.tipo === 'texto' ? registros(trilha.textos) : []));
  throw new Error(
    'legibilidade: passe um projeto (objeto ou caminho .qbrn.json) ou a lista de cartelas [{texto, inicio, fim}]',
  );
}

function ler(cartela: Registro, indice: number): Lida {
  const texto = escrito(cartela.texto);
  const comeco = texto.replace(/\s+/g, ' ').slice(0, LETRAS_DO_ROTULO);
  const rotulo = `#${indice + 1} "${comeco}${texto.length > LETRAS_DO_ROTULO ? '…' : ''}"`;
  // An unreadable time becomes NaN, which survives the subtraction and is reported as an invalid
  // duration instead of counting as zero.
  const segundos = semRuido(numero(cartela.fim, Number.NaN) - numero(cartela.inicio, Number.NaN));
  // Blank lines vanish, since an empty string gives way to `[]`, which `flatMap` flattens to
  // nothing.
  const linhas = texto.split(/\r\n?|\n/).flatMap((linha) => linha.trim() || []);
  // A line break counts as one space: "Olá" over "mundo" is 3 + 1 + 5 = 9 characters, or 18 cps in
  // half a second.
  const letras = linhas.join(' ').length;
  return { rotulo, segundos, linhas, letras, cps: segundos > 0 ? semRuido(letras / segundos) : 0 };
}

function queixasDe({ segundos, linhas, letras, cps }: Lida, alvo: AlvoDeLegibilidade): Queixa[] {
  // Negated so that NaN lands here too. It returns alone, because the other limits on time mean
  // nothing without a duration.
  if (!(segundos > 0))
    return [['duracao-invalida', `duração ${comVirgula(segundos, 2)} s — fim precisa ser maior que início`]];
  const { cpsMax, duracaoMin, duracaoMax, linhasMax, colunasMax } = alvo;
  // Estimates the lines after wrapping. With 42 columns and 2 lines allowed, one line of 50
  // characters takes 2 and is only a `coluna` complaint; one of 90 takes 3 and becomes `linhas`.
  const naTela = linhas.reduce((soma, { length }) => soma + Math.ceil(length / colunasMax), 0);
  const maior = Math.max(0, ...linhas.map(({ length }) => length));
  // Several complaints can hold at once, and the summary quotes the first. A value equal to its
  // limit passes.
  const queixas: (Queixa | false)[] = [
    cps > cpsMax && [
      'cps',
      `${comVirgula(cps, 1)} cps (limite ${cpsMax}) — estenda para ${comVirgula(letras / cpsMax, 1)} s ou divida o texto em duas cartelas`,
    ],
    segundos < duracaoMin && [
      'curta',
      `fica ${comVirgula(segundos, 2)} s na tela (mínimo ${duracaoMin}) — junte com a vizinha ou estenda`,
    ],
    segundos > duracaoMax && [
      'longa',
      `fica ${comVirgula(segundos, 1)} s na tela (máximo ${duracaoMax}) — divida em duas`,
    ],
    // Breaking a long line only helps while there is room for one more.
    naTela > linhasMax
      ? ['linhas', `${naTela} linhas (máximo ${linhasMax}) — encurte ou divida`]
      : maior > colunasMax && [
          'coluna',
          `linha de ${maior} caracteres (máximo ${colunasMax}) — quebre a linha`,
        ],
  ];
  return queixas.filter((queixa) => queixa !== false);
}
