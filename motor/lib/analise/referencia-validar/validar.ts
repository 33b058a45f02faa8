// Reads a package's four files and runs the steps of the check over them, in order.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { mensagemDe } from '../../../../comum/erros.ts';
import { type Registro, registro, registros } from '../../../../comum/registro.ts';
import { ARQUIVOS } from '../referencia/contrato.ts';
import { errosDasConclusoes } from './conclusoes.ts';
import { avisosDaCobertura, errosDaCobertura, errosDaFonte } from './fonte.ts';
import { errosDeForma } from './forma.ts';
import { conferirMapa, errosDasEvidencias } from './mapa.ts';
import { type Erros, porId, tempo, textos } from './valores.ts';

export type Validacao = {
  /**
   * True when erros is empty; avisos don't count against it.
   */
  ok: boolean;
  erros: string[];
  avisos: string[];
  /** Absent when files or sections were too broken for the check to reach its end. */
  resumo?: Record<'registros' | 'evidencias' | 'achados' | 'regras', number>;
};

type Conteudos = Record<keyof typeof ARQUIVOS, string>;

const LACUNAS_DO_PROMPT = ['[VIDEO DESTINO]', '[FORMATO]', '[MARCA]'];

/** JSON doubles each backslash. */
const CAMINHO_DE_USUARIO = /\/Users\/|[A-Z]:\\{1,2}Users\\/;

/** Never throws, and changes nothing. */
export async function validarPacote(pasta: string): Promise<Validacao> {
  const { conteudos, faltas } = await lerArquivos(pasta);
  if (faltas.length) return interrompida(faltas);
  let receita: Registro;
  try {
    receita = registro(JSON.parse(conteudos.recipe));
  } catch (erro) {
    return interrompida([`${ARQUIVOS.recipe} não é JSON válido: ${mensagemDe(erro)}`]);
  }
  // Shape comes first, so that the later steps meet sections of the right type, and a section of
  // the wrong one brings a single message instead of a run of ids not found.
  const deForma = [...errosDeForma(receita)];
  return deForma.length ? interrompida(deForma) : conferir(receita, conteudos, pasta);
}

/** A file that can't be read counts as missing. */
async function lerArquivos(pasta: string): Promise<{ conteudos: Conteudos; faltas: string[] }> {
  // Filled by ler while the files are read, so it must not be looked at before the last await.
  const faltas: string[] = [];
  const ler = (nome: string) =>
    readFile(join(pasta, nome), 'utf8').catch(() => {
      faltas.push(`falta o arquivo ${nome}`);
      return '';
    });
  // Read one after the other: the messages in faltas then follow this order, which the tests
  // compare. In parallel they would follow whichever read failed first.
  const conteudos = {
    report: await ler(ARQUIVOS.report),
    timeline: await ler(ARQUIVOS.timeline),
    recipe: await ler(ARQUIVOS.recipe),
    recreation_prompt: await ler(ARQUIVOS.recreation_prompt),
  };
  return { conteudos, faltas };
}

function interrompida(erros: string[]): Validacao {
  return { ok: false, erros, avisos: [] };
}

async function conferir(
  receita: Registro,
  { report, timeline, recreation_prompt: prompt }: Conteudos,
  pasta: string,
): Promise<Validacao> {
  const fonte = registro(receita.reference);
  const coberturas = registro(receita.coverage);
  const evidencias = registros(receita.evidence);
  // The map goes first because the evidence is checked against the scenes it yields.
  const { cenas, erros: errosDoMapa } = conferirMapa(timeline, evidencias, tempo(fonte.duration_s));
  const erros = [
    ...errosDaFonte(fonte),
    ...errosDaCobertura(coberturas, fonte),
    ...errosDoMapa,
    ...(await errosDasEvidencias(evidencias, cenas, pasta)),
    ...errosDasConclusoes(receita),
    ...(isDeepStrictEqual(receita.outputs, ARQUIVOS) ? [] : ['outputs diferente do contrato']),
    ...errosDoPrompt(prompt, receita),
  ];
  // The parsed recipe is written out again and not taken from the file, so a path spelled there
  // with '\/' is tested in its plain form. A path in several of the texts gives one message.
  if ([report, prompt, JSON.stringify(receita)].some((texto) => CAMINHO_DE_USUARIO.test(texto)))
    erros.push('há caminho absoluto de usuário dentro do pacote');

  const avisos = avisosDaCobertura(coberturas);
  if ([...cenas.keys()].some((id) => !report.includes(id)))
    avisos.push('o relatório não menciona todos os registros do CSV');

  // Repeated record ids count once in cenas, and rows of the wrong width not at all, so registros
  // can be lower than the number of rows.
  const resumo = {
    registros: cenas.size,
    evidencias: evidencias.length,
    achados: registros(receita.findings).length,
    regras: registros(receita.reusable_rules).length,
  };
  return { ok: !erros.length, erros, avisos, resumo };
}

function* errosDoPrompt(prompt: string, receita: Registro): Erros {
  for (const lacuna of LACUNAS_DO_PROMPT)
    if (!prompt.includes(lacuna)) yield `o prompt perdeu o placeholder ${lacuna}`;
  if (/Insira aqui|Preencha esta/i.test(prompt))
    yield 'o prompt ainda tem a instrução de preenchimento do modelo';
  // porId keeps one entry for each id, so a repeated rule that the prompt lacks is named once.
  for (const id of porId(registros(receita.reusable_rules)).keys())
    if (!prompt.includes(id)) yield `o prompt não cita a regra ${id}`;
  // Each limit must appear word for word; one message stands for however many are lost.
  if (textos(receita.limitations).some((limite) => !prompt.includes(limite)))
    yield 'os limites da receita não reaparecem no prompt';
}
