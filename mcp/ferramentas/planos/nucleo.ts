// Runs a plan on one project. By what the project's history says, that is the whole plan, only the outputs that
// a failed run left undone, or nothing at all.

import { codigoDoErro, mensagemDe } from '../../../comum/erros.ts';
import type { Registro } from '../../../comum/registro.ts';
import { ehExterno, type Plano, planoInvalido } from '../../../motor/lib/agente/plano.ts';
import { errosDosPassos, errosEstaticos } from './conferir.ts';
import { aplicarEdicao, semPontoFinal } from './edicao.ts';
import {
  anexar,
  type Corrida,
  comoFoiCorrigido,
  filmeDe,
  novaCorrida,
  type Retrato,
  registroDoPlano,
  registrosDosPassos,
  retratar,
  saidasQueFaltam,
  ultimoDoTipo,
} from './historico.ts';
import { type Feito, type Numerado, numerados, rodarPassos } from './passos.ts';

/**
 * The optional marks tell which way the run went. `aplicado` alone means that the whole plan ran,
 * `retomado` beside it that only outputs were made, and `jaAplicado` that the plan was in place
 * already.
 */
export type Resposta = {
  projeto: string;
  /** The plan's identity. */
  plano: string;
  /**
   * Holds steps that ended well; a step that fails makes the run throw instead. `resumo` is
   * undefined when the tool's answer had no field that the history keeps.
   */
  passos: { n: number; ferramenta: string; ok: true; resumo: Registro | undefined }[];
  aplicado?: true;
  /** The number of its entries. */
  historico?: number;
  jaAplicado?: true;
  /**
   * Present only when at least one output had to be made again.
   */
  arquivosRefeitos?: number;
  retomado?: true;
  editadoAntes?: true;
  /**
   * Output steps of a resumed run that needed no work.
   */
  pulados?: number;
  aviso?: string;
};

/** The answer, and what the loop needs to measure the run and to run it again. */
export type Execucao = {
  resposta: Resposta;
  /** The project file as the run found it. */
  antes: Retrato | null;
  /** The project's identity as the plan's edit left it. */
  identidade: string | null;
  /**
   * Undefined where the run knows of no film; `medir` then reports that there is nothing to
   * measure.
   */
  filme?: string | undefined;
};

/** Where the loop's next pass starts. */
export type Recomeco = {
  /**
   * The identity of the plan as first sent. It goes into the record so that sending that plan
   * again is recognised although a corrected one was applied.
   */
  planoOriginal: string;
  /** The project as the last pass left it. It stays until the new edit is whole. */
  agora: Retrato;
  /** The project before the first pass, or "aplicada" to keep the present edit and only make the outputs. */
  partida: Retrato | null | 'aplicada';
};

/** `alvo` is the project file, absolute and permitted. */
export async function executarPlanoNucleo(alvo: string, plano: Plano, retomar = false): Promise<Execucao> {
  recusarSeHouver(errosDosPassos(plano, alvo));
  const corrida = novaCorrida(alvo, plano);
  const antes = await retratar(alvo);
  // This must come before the check of the starting point. A plan that begins with `criar_projeto`
  // and is sent twice would otherwise be refused, because its own first run made the project.
  if (antes && jaAplicado(corrida, antes)) return refazerSaidas(corrida, antes);

  // Asked to resume where there is no project, the call falls back to the rules of a first run.
  const retomada = retomar ? antes : null;
  if (retomada) exigirRetomavel(corrida, retomada);
  else exigirPontoDePartida(corrida, antes);
  recusarSeHouver(await errosEstaticos(plano, alvo));
  return retomada ? retomarSaidas(corrida, retomada) : rodarInteiro(corrida, antes);
}

/** Runs a plan that the loop has corrected, in place of the one that it ran before. */
export async function executarCorrigido(
  alvo: string,
  plano: Plano,
  { planoOriginal, agora, partida }: Recomeco,
): Promise<Execucao> {
  // `planoOriginal` replaces the one of the new run, so the record ties the corrected plan to the
  // plan that was sent.
  const corrida = { ...novaCorrida(alvo, plano), planoOriginal };
  recusarSeHouver(errosDosPassos(plano, alvo));
  // The check looks at the project before the first pass, not at the present one. A loop that
  // began without a project has since made one, and its `criar_projeto` would be refused if
  // `agora` were judged.
  if (partida !== 'aplicada') exigirPontoDePartida(corrida, partida);
  recusarSeHouver(await errosEstaticos(plano, alvo));
  // `agora` is what lies on disk now, and `partida` is what the edit starts from.
  return partida === 'aplicada' ? retomarSaidas(corrida, agora) : rodarInteiro(corrida, agora, partida);
}

function recusarSeHouver(erros: readonly string[]): void {
  if (erros.length) throw planoInvalido(erros);
}

/**
 * Two things must hold: the last plan on record is this one, and the project is still as that plan
 * left it. If plan A was corrected into B, both A and B match the record. An edit made since then
 * changes the identity, and the plan no longer counts as applied.
 */
function jaAplicado({ hash }: Corrida, antes: Retrato): boolean {
  const ultimo = ultimoDoTipo(antes, 'plano');
  return (ultimo?.hash === hash || ultimo?.planoOriginal === hash) && ultimo.depoisHash === antes.identidade;
}

/**
 * The first reason that holds is the one reported, so the order runs from the basic to the
 * particular. `hashEdicao` covers the edit steps alone, which lets a plan resume with a corrected
 * output argument.
 */
function exigirRetomavel({ hashEdicao }: Corrida, antes: Retrato): void {
  const ultimo = ultimoDoTipo(antes, 'plano');
  const motivo = [
    !antes.identidade && 'o projeto não pôde ser lido',
    !ultimo && 'o histórico não tem nenhum plano aplicado',
    ultimo?.hashEdicao !== hashEdicao &&
      'os passos de EDIÇÃO deste plano são outros (só render/SRT/capa podem mudar numa retomada)',
    ultimo?.depoisHash !== antes.identidade && 'o projeto foi alterado depois do plano',
  ].find(Boolean);
  if (motivo)
    throw new Error(
      `não dá para retomar: ${motivo}. Sem retomar:true, plano que começa criando exige sobrescrever:true no criar_projeto. Nada foi feito.`,
    );
}

/**
 * Relies on the plan having a first step. A project that is absent needs `criar_projeto` there,
 * and one that exists needs `sobrescrever` before that step may replace it.
 */
function exigirPontoDePartida({ alvo, plano }: Corrida, antes: Retrato | null): void {
  const { ferramenta, args } = plano.passos[0]!;
  const cria = ferramenta === 'criar_projeto';
  if (!antes && !cria)
    throw new Error(`o projeto ${alvo} não existe — comece o plano com criar_projeto. Nada foi feito.`);
  if (antes && cria && args.sobrescrever !== true)
    throw new Error(
      `já existe um projeto em ${alvo}. Para recomeçar por cima use sobrescrever:true no criar_projeto do plano. Nada foi feito.`,
    );
}

/**
 * The edit is applied before any output is made, since the outputs are made from the saved
 * project. Without `partida` the edit starts from the project as found.
 */
async function rodarInteiro(corrida: Corrida, antes: Retrato | null, partida = antes): Promise<Execucao> {
  // Steps are numbered before they are filtered, so an error names the step's place in the whole
  // plan.
  const edicao = numerados(corrida.plano).filter((passo) => !ehExterno(passo));
  const { feitos, identidade, provisorio } = await aplicarEdicao(corrida, edicao, antes, partida);
  const rodada = await rodarPassos(externosDe(corrida), corrida.alvo);
  const novos = registrosDosPassos(corrida, rodada);
  // `depoisHash` is what `jaAplicado` and `exigirRetomavel` later compare with the file.
  const final = registroDoPlano(corrida, rodada, { depoisHash: identidade });
  // Written before a failure is thrown. Without this record a call with `retomar` would find no
  // applied plan, and the edit would have to be repeated.
  const historico = await registrar(corrida, [...novos, final], provisorio);
  if (rodada.falha)
    throw new Error(
      `o projeto foi aplicado (passos de edição OK), mas ${semPontoFinal(rodada.falha.erro)}. Corrija o argumento (ex.: saida) e reenvie o plano com retomar:true — a edição não se repete, só os arquivos de saída que faltam. (O MESMO plano, sem corrigir nada, também só refaz as saídas.)`,
    );
  return {
    resposta: { ...responder(corrida, [...feitos, ...rodada.feitos]), aplicado: true, historico },
    antes,
    identidade,
    filme: filmeDe(corrida.plano, novos),
  };
}

/**
 * Touches no edit step, so the identity found in the file is recorded again as it was.
 */
async function retomarSaidas(corrida: Corrida, antes: Retrato): Promise<Execucao> {
  const { identidade } = antes;
  const externos = externosDe(corrida);
  // Outputs that the earlier run made and that need no repeat are left out here.
  const rodada = await rodarPassos(await saidasQueFaltam(corrida, externos, antes), corrida.alvo);
  const novos = registrosDosPassos(corrida, rodada);
  const historico = await registrar(corrida, [
    ...novos,
    registroDoPlano(corrida, rodada, { depoisHash: identidade, retomado: true }),
  ]);
  const { feitos, falha } = rodada;
  if (falha)
    throw new Error(
      `a edição continua aplicada, mas ${semPontoFinal(falha.erro)}. Corrija o argumento e repita executar_plano com retomar:true.`,
    );
  // With three outputs in the plan and one made now, two are counted as skipped. A failed run has
  // thrown above, so no step that was never reached is counted.
  const pulados = externos.length - feitos.length;
  const editados = corrida.plano.passos.length - externos.length;
  const aviso = `retomado: os ${editados} passo(s) de edição já estavam aplicados e NÃO foram repetidos; ${feitos.length} arquivo(s) de saída gerado(s)${pulados ? `, ${pulados} já existia(m)` : ''}`;
  const marcas = { aplicado: true, retomado: true, editadoAntes: true } as const;
  // The render may be among the skipped steps, so the film is looked up in the older history as
  // well as in the new records.
  return {
    resposta: { ...responder(corrida, feitos), ...marcas, pulados, historico, aviso },
    antes,
    identidade,
    filme: filmeDe(corrida.plano, [...antes.historico, ...novos]),
  };
}

/** Adds no record of a run, so the plan stays applied. */
async function refazerSaidas(corrida: Corrida, antes: Retrato): Promise<Execucao> {
  const externos = externosDe(corrida).map((passo) => comoFoiCorrigido(passo, antes));
  const faltam = await saidasQueFaltam(corrida, externos, antes);
  const { feitos, falha } = await rodarPassos(faltam, corrida.alvo);
  if (falha) throw new Error(falha.erro);
  const novos = registrosDosPassos(corrida, { feitos });
  const refeitos = novos.length;
  // With nothing made again the project file is not written at all.
  if (refeitos) await registrar(corrida, novos);
  const aviso = `este plano já foi aplicado a este projeto e nada mudou desde então — não repeti${refeitos ? `; refiz ${refeitos} arquivo(s) de saída que tinham sumido` : ''}`;
  return {
    resposta: {
      ...responder(corrida, []),
      jaAplicado: true,
      aviso,
      ...(refeitos > 0 && { arquivosRefeitos: refeitos }),
    },
    antes,
    identidade: antes.identidade,
    filme: filmeDe(corrida.plano, [...antes.historico, ...novos]),
  };
}

function externosDe({ plano }: Corrida): Numerado[] {
  return numerados(plano).filter(ehExterno);
}

/** A bare failure here would read as "nothing was done". */
function registrar({ alvo }: Corrida, entradas: readonly Registro[], provisorio?: Registro): Promise<number> {
  // By the time this runs the edit is already on disk, so the message says so and asks for a look
  // at the project first.
  return anexar(alvo, entradas, provisorio).catch((erro: unknown) => {
    throw new Error(
      `a edição foi aplicada, mas não consegui gravar o histórico em ${alvo} (${codigoDoErro(erro) ?? mensagemDe(erro)}). Confira o projeto antes de reenviar o plano.`,
    );
  });
}

/**
 * `plano` is the hash of the plan that ran, which after a correction differs from that of the plan
 * first sent.
 */
function responder({ alvo, hash }: Corrida, feitos: readonly Feito[]): Resposta {
  const passos = feitos.map(({ passo: { n, ferramenta }, resumo }) => ({
    n,
    ferramenta,
    ok: true as const,
    resumo,
  }));
  return { projeto: alvo, plano: hash, passos };
}
