// What engine and page exchange: requests and answers, types only. `Rotas` is the table of all routes.

export type * from './api/acervo.ts';
export type * from './api/atualizacao.ts';
export type * from './api/bibliotecas.ts';
export type * from './api/cache.ts';
export type * from './api/capa.ts';
export type * from './api/casca.ts';
export type * from './api/catalogo.ts';
export type * from './api/celular.ts';
export type * from './api/conferencia.ts';
export type * from './api/config.ts';
export type * from './api/cortes.ts';
export type * from './api/diretor.ts';
export type * from './api/fala.ts';
export type * from './api/gravacao.ts';
export type * from './api/gravacao-video.ts';
export type * from './api/medidor.ts';
export type * from './api/midias.ts';
export type * from './api/modelos-ia.ts';
export type * from './api/plano.ts';
export type * from './api/previas.ts';
export type * from './api/projetos.ts';
export type * from './api/proxies.ts';
export type * from './api/rascunhos.ts';
export type * from './api/recorte.ts';
export type * from './api/referencia.ts';
export type * from './api/render.ts';
export type * from './api/rotas.ts';
export type * from './api/sistema.ts';
export type * from './api/skills.ts';
export type * from './api/tarefas.ts';
export type * from './api/tema-video.ts';
export type * from './api/tratamento.ts';
export type * from './api/veo.ts';
export type * from './api/vozes.ts';

/** Of every request that the engine refuses or can't serve. */
export type RespostaErro = { erro: string };

export type RespostaOk = { ok: true };

/** In a route's row, a body or an answer that is no JSON: a film, a picture, a font. */
export type Bytes = 'bytes';

/** Sent once by the engine to the process that started it. */
export type MotorPronto = { pronto: true; porta: number };
