// The moving pictures on the cards of the galleries.

import { enviarArquivo, Recusa } from '../lib/mesa/http.ts';
import { caminhoPermitido } from '../lib/mesa/permitidos.ts';
import { aquecer, estado, FalhaDePrevia, previa } from '../lib/mesa/previas.ts';
import { recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';

export const PREVIAS = {
  'GET /api/previa': {
    midia: true,
    async atender({ req, query }, resposta) {
      const f = query.get('f') || undefined;
      // Previews that use no file of the person's skip the folder check. An empty `f` has already
      // become undefined above.
      if (f && !(await caminhoPermitido(f)))
        throw new Recusa(403, 'este arquivo não está numa pasta que o Quobrin abriu');
      // Picks out the known fields, so other query parameters do not reach `previa`. A field that
      // was not sent is null.
      const modelo = Object.fromEntries(CAMPOS_DO_MODELO.map((campo) => [campo, query.get(campo)] as const));
      const opcoes = { ...modelo, f, t: query.get('t'), vertical: query.get('v') === '1' };
      const { arquivo, cache, ms } = await previa(
        query.get('tipo') ?? '',
        query.get('id') ?? '',
        opcoes,
      ).catch(recusar);
      // Headers have to be set before `enviarArquivo` starts the body.
      resposta.setHeader('X-Previa-Cache', cache ? '1' : '0');
      resposta.setHeader('X-Previa-Ms', ms);
      // Whole also for an open range: a loop starts again without asking for the rest.
      const opcoesDeEnvio = { tipo: 'video/mp4', pedaco: Number.POSITIVE_INFINITY };
      // The cached film can vanish between `previa` naming it and the sending. A false result
      // means that, and asking again makes it anew.
      if (!(await enviarArquivo(req, resposta, arquivo, opcoesDeEnvio)))
        throw new Recusa(404, 'a prévia foi apagada — peça-a de novo');
    },
  },
  'GET /api/previas/estado': {
    async atender() {
      return estado();
    },
  },
  'POST /api/previas/aquecer': {
    async atender({ query }) {
      // Shares `recusar` with the preview route, so an unknown type is a 404 here too.
      const enfileiradas = await aquecer(query.get('tipo') ?? '').catch(recusar);
      return { enfileiradas };
    },
  },
} satisfies Familia;

const CAMPOS_DO_MODELO = ['animacao', 'sfx', 'cor', 'corAtiva', 'estilo', 'tamanho', 'posicao'] as const;

/** A failure's message is its whole answer, also when ffmpeg is to blame. */
function recusar(erro: unknown): never {
  // A `FalhaDePrevia` is a 404, except for the code SEM_MOTOR. That one answers 500, as does an
  // error of another class.
  const recusada = erro instanceof FalhaDePrevia && erro.codigo !== 'SEM_MOTOR';
  return recusarCom(recusada ? 404 : 500)(erro);
}
