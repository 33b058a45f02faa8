// Every route of the engine, and the one place where they are looked up.

import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Rota } from '../../comum/api.ts';
import type { Registro } from '../../comum/registro.ts';
import { ACERVO } from '../rotas/acervo.ts';
import { APRENDIZADO } from '../rotas/aprendizado.ts';
import { ATUALIZACAO } from '../rotas/atualizacao.ts';
import { CACHE } from '../rotas/cache.ts';
import { CAPA } from '../rotas/capa.ts';
import { CATALOGO } from '../rotas/catalogo.ts';
import { CELULAR } from '../rotas/celular.ts';
import { CONFERIR } from '../rotas/conferir.ts';
import { CONFIG } from '../rotas/config.ts';
import { CORTES } from '../rotas/cortes.ts';
import { DIRETOR } from '../rotas/diretor.ts';
import { ENTRADA_FALADA } from '../rotas/entrada-falada.ts';
import { ENVELOPE } from '../rotas/envelope.ts';
import { FALA } from '../rotas/fala.ts';
import { FONTES_E_LUTS } from '../rotas/fontes-e-luts.ts';
import { GRAVACAO } from '../rotas/gravacao.ts';
import { GRAVACAO_DE_VIDEO } from '../rotas/gravacao-video.ts';
import { GRAVACOES_ABERTAS } from '../rotas/gravacoes-abertas.ts';
import { IMPORTAR } from '../rotas/importar.ts';
import { LISTAR } from '../rotas/listar.ts';
import { MEDIDOR } from '../rotas/medidor.ts';
import { MINIATURAS } from '../rotas/miniaturas.ts';
import { MODELOS_DE_IA } from '../rotas/modelos-ia.ts';
import { PASTAS } from '../rotas/pastas.ts';
import { PLANO } from '../rotas/plano.ts';
import { PREVIAS } from '../rotas/previas.ts';
import { PROJETOS } from '../rotas/projetos.ts';
import { PROXIES } from '../rotas/proxies.ts';
import { RASCUNHOS } from '../rotas/rascunhos.ts';
import { RECORTE } from '../rotas/recorte.ts';
import { REFERENCIA } from '../rotas/referencia.ts';
import { RENDER } from '../rotas/render.ts';
import type { Acesso, Atendente } from '../rotas/rota.ts';
import { SISTEMA } from '../rotas/sistema.ts';
import { SKILLS } from '../rotas/skills.ts';
import { SRT } from '../rotas/srt.ts';
import { TAREFAS } from '../rotas/tarefas.ts';
import { TEMA_VIDEO } from '../rotas/tema-video.ts';
import { TRATAMENTO } from '../rotas/tratamento.ts';
import { VEO } from '../rotas/veo.ts';
import { VIDEO } from '../rotas/video.ts';
import { VOZES } from '../rotas/vozes.ts';

/** A route as the server sees it, whichever row of `Rotas` it serves. */
export type RotaServida = Acesso & {
  /**
   * Taken from the key under which the row was found, not from the row itself: `rotasDe` adds it.
   */
  metodo: string;
  /**
   * What it gives back decides the answer in servidor.ts: a `Negativa` goes out with its own
   * status, any other value with 200. After undefined nothing more is sent, so the route must
   * answer through `resposta` itself. `lerCorpo` is a function so that the body is read only when
   * a route asks for it.
   */
  atender(
    pedido: { req: IncomingMessage; query: ReadonlyMap<string, string>; lerCorpo(): Promise<Registro> },
    resposta: ServerResponse,
  ): unknown;
};

/** A row of `Rotas` that no family serves is a missing property here. */
const TABELA: { readonly [R in Rota]: Atendente<R> } = {
  ...PASTAS,
  ...LISTAR,
  ...MINIATURAS,
  ...ENVELOPE,
  ...VIDEO,
  ...PROXIES,
  ...MEDIDOR,
  ...IMPORTAR,
  ...RENDER,
  ...REFERENCIA,
  ...CONFERIR,
  ...PLANO,
  ...DIRETOR,
  ...TEMA_VIDEO,
  ...CAPA,
  ...ATUALIZACAO,
  ...RECORTE,
  ...CATALOGO,
  ...PROJETOS,
  ...RASCUNHOS,
  ...CACHE,
  ...PREVIAS,
  ...CONFIG,
  ...FONTES_E_LUTS,
  ...FALA,
  ...GRAVACAO,
  ...ENTRADA_FALADA,
  ...SRT,
  ...APRENDIZADO,
  ...ACERVO,
  ...CORTES,
  ...GRAVACAO_DE_VIDEO,
  ...CELULAR,
  ...GRAVACOES_ABERTAS,
  ...TRATAMENTO,
  ...VOZES,
  ...VEO,
  ...MODELOS_DE_IA,
  ...SISTEMA,
  ...SKILLS,
  ...TAREFAS,
};

/**
 * `rotasDe` asks for these two alone: a key with another method would never be found.
 */
const METODOS = ['GET', 'POST'];
/**
 * A key is the method, one space and the path. Should two families spread the same key into the
 * table, the later one stands. The type forgets which row an entry came from, so that one call in
 * the server fits them all.
 */
const POR_NOME = new Map<string, Omit<RotaServida, 'metodo'>>(Object.entries(TABELA));

/** The routes of a path: one for each method that it tells apart. */
export function rotasDe(caminho: string): readonly RotaServida[] {
  // The path must match exactly. One with both methods gives two entries, GET first; an unknown
  // one gives an empty list, not an error.
  return METODOS.flatMap((metodo) => {
    const rota = POR_NOME.get(`${metodo} ${caminho}`);
    return rota ? [{ ...rota, metodo }] : [];
  });
}

/** Which of a path's routes takes the method. To a method that none takes, the path doesn't exist. */
export function rotaPara(metodo: string | undefined, rotas: readonly RotaServida[]): RotaServida | undefined {
  const [unica, outra] = rotas;
  // A lone GET route takes whatever method comes, HEAD and POST included, unless it sets `soGet`.
  // Once the path has a POST route as well, or only that, the method has to match.
  if (unica?.metodo === 'GET' && !unica.soGet && !outra) return unica;
  // Undefined sends the server on to the page's files, where a path without a file ends as 404.
  return rotas.find((rota) => rota.metodo === metodo);
}
