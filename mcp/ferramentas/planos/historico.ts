// What runs of plans leave in a project's `historico`, and what a later run learns from it.

import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { escrito, type Registro, registro, registros } from '../../../comum/registro.ts';
import {
  EFEITO_EXTERNO,
  ehExterno,
  hashDoPlano,
  hashDoProjeto,
  type Plano,
} from '../../../motor/lib/agente/plano.ts';
import { gravarSobre, interpretar, ProjetoMudou, versaoDe } from '../../../motor/lib/filme/projeto.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { textoDe } from '../../../motor/lib/sistema/texto-de-arquivo.ts';
import { abs } from '../../caminhos.ts';
import type { Numerado, Rodada } from './passos.ts';

/** A project file at one moment. `identidade` is null when it holds no project that this version can open. */
export type Retrato = { bytes: Buffer; versao: string; identidade: string | null; historico: Registro[] };

/** A plan aimed at its project, with what marks its records. */
export type Corrida = {
  alvo: string;
  plano: Plano;
  hash: string;
  hashEdicao: string;
  quem: string;
  /** For a plan that the loop has corrected: the identity of the plan that the caller sent. */
  planoOriginal?: string;
};

export const LETRAS_DO_ERRO = 300;
const REPETICOES = 5;

export function novaCorrida(alvo: string, plano: Plano): Corrida {
  const quem = plano.receita ? `receita:${escrito(plano.receita)}` : 'plano';
  return { alvo, plano, hash: hashDoPlano(plano), hashEdicao: hashDaEdicao(plano), quem };
}

/** The plan's identity without its output steps. */
export function hashDaEdicao(plano: Plano): string {
  return hashDoPlano({ ...plano, passos: plano.passos.filter((passo) => !ehExterno(passo)) });
}

/** Null where there is no file. */
export async function retratar(arquivo: string): Promise<Retrato | null> {
  const bytes = await readFile(arquivo).catch((erro: unknown) => {
    const codigo = codigoDoErro(erro);
    if (codigo === 'ENOENT' || codigo === 'ENOTDIR') return null;
    throw new Error(`não consigo ler o projeto ${arquivo} (${codigo ?? 'erro'}). Nada foi feito.`);
  });
  if (!bytes) return null;
  const lido = { bytes, versao: versaoDe(bytes) };
  try {
    const projeto = interpretar(textoDe(bytes), arquivo);
    return { ...lido, identidade: hashDoProjeto(projeto), historico: registros(projeto.historico) };
  } catch {
    // The first step that loads the project says what is wrong with it.
    return { ...lido, identidade: null, historico: [] };
  }
}

/**
 * Adds to the file as it is now, with whatever the editor has saved meanwhile, and takes out the `provisorio`
 * record that the entries replace. Gives the history's new length.
 */
export async function anexar(
  arquivo: string,
  entradas: readonly Registro[],
  provisorio?: Registro,
): Promise<number> {
  for (let repetida = 0; ; repetida++) {
    const bytes = await readFile(arquivo);
    const projeto: Registro = JSON.parse(textoDe(bytes));
    const historico = acrescido(projeto.historico, entradas).filter(
      (entrada) => JSON.stringify(entrada) !== JSON.stringify(provisorio),
    );
    try {
      await gravarSobre(
        Buffer.from(JSON.stringify({ ...projeto, historico }, null, 2)),
        arquivo,
        versaoDe(bytes),
      );
      return historico.length;
    } catch (erro) {
      if (!(erro instanceof ProjetoMudou) || repetida === REPETICOES) throw erro;
    }
  }
}

export function acrescido(historico: unknown, entradas: readonly Registro[]): unknown[] {
  return [...(Array.isArray(historico) ? historico : []), ...entradas];
}

export function registrosDosPassos({ alvo, hash, quem }: Corrida, { feitos, falha }: Rodada): Registro[] {
  const de = (passo: Numerado): Registro => {
    const { n, ferramenta, razao } = passo;
    return {
      tipo: 'passo',
      plano: hash,
      n,
      ferramenta,
      args: JSON.parse(argsEmTexto(passo, alvo)),
      razao,
      quem,
    };
  };
  const certos = feitos.map(({ passo, resumo, quando }) => ({
    ...de(passo),
    ok: true,
    resultado: resumo,
    quando,
  }));
  if (!falha) return certos;
  const erro = falha.erro.slice(0, LETRAS_DO_ERRO);
  return [...certos, { ...de(falha.passo), ok: false, erro, quando: new Date().toISOString() }];
}

/** `depoisHash` is the project's identity as the plan's edit left it. */
export function registroDoPlano(
  { plano, hash, hashEdicao, quem, planoOriginal }: Corrida,
  { falha }: Pick<Rodada, 'falha'>,
  { depoisHash, retomado }: { depoisHash: string | null; retomado?: true },
): Registro {
  return {
    tipo: 'plano',
    hash,
    hashEdicao,
    objetivo: plano.objetivo,
    receita: plano.receita ?? null,
    quem,
    passos: plano.passos.length,
    planoOriginal,
    retomado,
    externosOk: !falha,
    ...(falha && { falhouNoPasso: falha.passo.n, erro: falha.erro.slice(0, LETRAS_DO_ERRO) }),
    depoisHash,
    quando: new Date().toISOString(),
  };
}

/**
 * Saved together with the edit, and replaced when the run ends. Where the program is killed during the render,
 * this record keeps the next call from applying the edit again.
 */
export function registroProvisorio(corrida: Corrida, depoisHash: string): Registro {
  return { ...registroDoPlano(corrida, {}, { depoisHash }), externosOk: false, emCurso: true };
}

export function ultimoDoTipo({ historico }: Retrato, tipo: 'plano' | 'laco'): Registro | undefined {
  return historico.findLast((entrada) => entrada.tipo === tipo);
}

/** The output steps that have not succeeded on the present edit, or whose file is gone. */
export async function saidasQueFaltam(
  { alvo, hash }: Corrida,
  externos: readonly Numerado[],
  { historico }: Retrato,
): Promise<Numerado[]> {
  const recentes = desdeAEdicao(historico);
  const faltam: Numerado[] = [];
  for (const passo of externos) {
    const feito = recentes.findLast(
      ({ ferramenta, args, plano, n }) =>
        ferramenta === passo.ferramenta &&
        (JSON.stringify(args) === argsEmTexto(passo, alvo) || (plano === hash && n === passo.n)),
    );
    const arquivo = feito && arquivoGravado(feito);
    if (!feito?.ok || (arquivo && !(await existe(arquivo)))) faltam.push(passo);
  }
  return faltam;
}

/** A render as the last run made it: the loop may have moved its loudness target. */
export function comoFoiCorrigido(passo: Numerado, retrato: Retrato): Numerado {
  const corrida = ultimoDoTipo(retrato, 'plano');
  if (!corrida?.planoOriginal || passo.ferramenta !== 'renderizar') return passo;
  const feito = retrato.historico.findLast(
    ({ plano, args }) => plano === corrida.hash && registro(args).saida === passo.args.saida,
  );
  const { normalizar } = registro(feito?.args);
  return typeof normalizar === 'number' ? { ...passo, args: { ...passo.args, normalizar } } : passo;
}

/** The film that the plan's first render wrote last; undefined when it wrote none. */
export function filmeDe({ passos }: Plano, historico: readonly Registro[]): string | undefined {
  const pedida = passos.find(({ ferramenta }) => ferramenta === 'renderizar')?.args.saida;
  const render = historico.findLast(
    ({ ferramenta, args }) => ferramenta === 'renderizar' && registro(args).saida === pedida,
  );
  return render?.ok ? arquivoGravado(render) : undefined;
}

/** As the plan wrote them, except that the project's own path is left out: the file may be moved. */
function argsEmTexto({ args }: Numerado, alvo: string): string {
  return JSON.stringify(args, (_campo, valor: unknown) => (valor === alvo ? '<projeto>' : valor));
}

/** A film that was rendered before the last edit shows another edit, whatever its name. */
function desdeAEdicao(historico: readonly Registro[]): Registro[] {
  const edicao = historico.findLastIndex(({ tipo, retomado }) => tipo === 'plano' && !retomado);
  const anterior = historico.findLastIndex(
    ({ tipo, ferramenta }, i) =>
      i < edicao && (tipo !== 'passo' || !EFEITO_EXTERNO.some((nome) => nome === ferramenta)),
  );
  return historico.slice(anterior + 1);
}

/** The output that a step names, under the name that its tool reported: a codec may change the extension. */
function arquivoGravado({ ferramenta, args, resultado }: Registro): string | undefined {
  const pedido = escrito(registro(args)[ferramenta === 'exportar_srt' ? 'arquivo' : 'saida']);
  const nome = escrito(registro(resultado).arquivo);
  return pedido && nome ? join(dirname(abs(pedido)), nome) : undefined;
}
