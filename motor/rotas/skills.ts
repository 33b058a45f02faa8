// The person's skills, as the settings list, import, switch and remove them.

import * as skills from '../lib/agente/skills.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';

export const SKILLS = {
  'GET /api/skills': {
    async atender() {
      // Only the skills that go into the director's instruction are counted in `ligadas`; `listar`
      // also gives those switched off.
      const { nomes, total, cortado, teto } = await skills.instrucaoParaDiretor();
      return {
        skills: await skills.listar(),
        pasta: skills.dir(),
        teto: skills.TETO_DIRETOR,
        diretor: { total, cortado, teto, ligadas: nomes.length },
      };
    },
  },
  'POST /api/skills/importar': {
    async atender({ lerCorpo }) {
      // The body is read before `importar` is called, so a failure in reading it isn't turned into
      // this 400.
      const relatorio = await skills.importar((await lerCorpo()).caminho).catch(recusarCom(400));
      return { ok: true, relatorio, skills: await skills.listar() };
    },
  },
  'POST /api/skills/ativar': {
    async atender({ lerCorpo }) {
      const { id, ativa } = await lerCorpo();
      // Only an explicit false switches off. `exigirId` throws before there is a promise to catch,
      // so its 400 isn't turned into the 404; the removal below relies on the same order.
      const skill = await skills.ativar(exigirId(id), ativa !== false).catch(recusarCom(404));
      return { ok: true, skill, skills: await skills.listar() };
    },
  },
  'POST /api/skills/remover': {
    async atender({ lerCorpo }) {
      await skills.remover(exigirId((await lerCorpo()).id)).catch(recusarCom(404));
      return { ok: true, skills: await skills.listar() };
    },
  },
} satisfies Familia;

/**
 * A number such as 5 is refused rather than converted, and so is an empty id.
 */
function exigirId(id: unknown): string {
  if (typeof id === 'string' && id) return id;
  throw new Recusa(400, 'informe o id da skill');
}
