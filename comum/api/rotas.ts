// The table of all routes, from which the page's requests and the engine's answers take their types.

import type { RotasDoAcervo } from './acervo.ts';
import type { RotasDaAtualizacao } from './atualizacao.ts';
import type { RotasDasBibliotecas } from './bibliotecas.ts';
import type { RotasDoCache } from './cache.ts';
import type { RotasDaCapa } from './capa.ts';
import type { RotasDoCatalogo } from './catalogo.ts';
import type { RotasDoCelular } from './celular.ts';
import type { RotasDaConferencia } from './conferencia.ts';
import type { RotasDaConfig } from './config.ts';
import type { RotasDosCortes } from './cortes.ts';
import type { RotasDoDiretor } from './diretor.ts';
import type { RotasDaFala } from './fala.ts';
import type { RotasDaGravacao } from './gravacao.ts';
import type { RotasDaGravacaoDeVideo } from './gravacao-video.ts';
import type { RotasDoMedidor } from './medidor.ts';
import type { RotasDasMidias } from './midias.ts';
import type { RotasDosModelosDeIa } from './modelos-ia.ts';
import type { RotasDoPlano } from './plano.ts';
import type { RotasDasPrevias } from './previas.ts';
import type { RotasDosProjetos } from './projetos.ts';
import type { RotasDosProxies } from './proxies.ts';
import type { RotasDosRascunhos } from './rascunhos.ts';
import type { RotasDoRecorte } from './recorte.ts';
import type { RotasDaReferencia } from './referencia.ts';
import type { RotasDoRender } from './render.ts';
import type { RotasDoSistema } from './sistema.ts';
import type { RotasDasSkills } from './skills.ts';
import type { RotasDasTarefas } from './tarefas.ts';
import type { RotasDoTema } from './tema-video.ts';
import type { RotasDoTratamento } from './tratamento.ts';
import type { RotasDoVeo } from './veo.ts';
import type { RotasDasVozes } from './vozes.ts';

/**
 * Each family keeps its rows beside its types. A row is named by method and path, and has the `resposta`
 * that the engine gives with status 200 and, where it takes them, a `query` and a `corpo`. Any route may
 * answer a `RespostaErro` instead. One that starts a task answers `RespostaNovaTarefa<what it brings>`.
 */
export interface Rotas
  extends RotasDoAcervo,
    RotasDaAtualizacao,
    RotasDasBibliotecas,
    RotasDoCache,
    RotasDaCapa,
    RotasDoCatalogo,
    RotasDoCelular,
    RotasDaConferencia,
    RotasDaConfig,
    RotasDosCortes,
    RotasDoDiretor,
    RotasDaFala,
    RotasDaGravacaoDeVideo,
    RotasDaGravacao,
    RotasDoMedidor,
    RotasDasMidias,
    RotasDosModelosDeIa,
    RotasDoPlano,
    RotasDasPrevias,
    RotasDosProjetos,
    RotasDosProxies,
    RotasDosRascunhos,
    RotasDaReferencia,
    RotasDoRecorte,
    RotasDoRender,
    RotasDoSistema,
    RotasDasSkills,
    RotasDasTarefas,
    RotasDoTema,
    RotasDoTratamento,
    RotasDoVeo,
    RotasDasVozes {}

/** "GET /api/existe" */
export type Rota = keyof Rotas;

/** "/api/existe" */
export type CaminhoDe<R extends Rota> = R extends `${string} ${infer Caminho}` ? Caminho : never;

export type QueryDe<R extends Rota> = Parte<Rotas[R], 'query'>;
export type CorpoDe<R extends Rota> = Parte<Rotas[R], 'corpo'>;
export type RespostaDe<R extends Rota> = Rotas[R]['resposta'];

/** The routes whose answer is of this kind. */
export type RotaQueResponde<Resposta> = { [R in Rota]: RespostaDe<R> extends Resposta ? R : never }[Rota];

/** `never` for a row without that part. */
type Parte<Linha, Nome extends string> = Linha extends Record<Nome, infer Tipo> ? Tipo : never;
