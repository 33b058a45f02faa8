// Every route of the engine, and the one place where they are looked up.

import { ACERVO } from '../rotas/acervo.ts';
import { APRENDIZADO } from '../rotas/aprendizado.ts';
import { CACHE } from '../rotas/cache.ts';
import { CATALOGO } from '../rotas/catalogo.ts';
import { CONFERIR } from '../rotas/conferir.ts';
import { CONFIG } from '../rotas/config.ts';
import { ENVELOPE } from '../rotas/envelope.ts';
import { FALA } from '../rotas/fala.ts';
import { FONTES_E_LUTS } from '../rotas/fontes-e-luts.ts';
import { IMPORTAR } from '../rotas/importar.ts';
import { LISTAR } from '../rotas/listar.ts';
import { MEDIDOR } from '../rotas/medidor.ts';
import { MINIATURAS } from '../rotas/miniaturas.ts';
import { PASTAS } from '../rotas/pastas.ts';
import { PREVIAS } from '../rotas/previas.ts';
import { PROJETOS } from '../rotas/projetos.ts';
import { PROXIES } from '../rotas/proxies.ts';
import { RENDER } from '../rotas/render.ts';
import type { Rota } from '../rotas/rota.ts';
import { SISTEMA } from '../rotas/sistema.ts';
import { SRT } from '../rotas/srt.ts';
import { TAREFAS } from '../rotas/tarefas.ts';
import { VIDEO } from '../rotas/video.ts';

const TABELA: readonly Rota[] = [
  ...PASTAS,
  ...LISTAR,
  ...MINIATURAS,
  ...ENVELOPE,
  ...VIDEO,
  ...PROXIES,
  ...MEDIDOR,
  ...IMPORTAR,
  ...RENDER,
  ...CONFERIR,
  ...CATALOGO,
  ...PROJETOS,
  ...CACHE,
  ...PREVIAS,
  ...CONFIG,
  ...FONTES_E_LUTS,
  ...FALA,
  ...SRT,
  ...APRENDIZADO,
  ...ACERVO,
  ...SISTEMA,
  ...TAREFAS,
];

/** The rows of a path: one for each method that it tells apart. */
export function rotasDe(caminho: string): readonly Rota[] {
  return TABELA.filter((rota) => rota.caminho === caminho);
}
