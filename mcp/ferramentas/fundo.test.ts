/*
 * Checks how background removal writes to a project file, both by calling the tool directly and
 * through a connected agent on a simulated Mac. The project is read back from disk after the
 * calls, so the assertions cover what was saved as well as what was answered. The second test
 * holds the matte maker at a known point and edits the project meanwhile.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { RECORTE_PADRAO } from '../../comum/recorte.ts';
import { conectar } from '../../testes/agente/programa.ts';
import { arquivoCom, chamar, clipeDe, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { video } from '../../testes/midia.ts';
import { comoMac, macCom, recortador } from '../../testes/nativos.ts';
import { editar } from '../projeto.ts';
import { recortarFundo } from './fundo.ts';

test('a key colour replaces the mask, a mask that fails changes nothing, and both can be switched off', async () => {
  const recorte = { ...RECORTE_PADRAO, mascara: '/m.mkv' };
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 1, { recorte })] }]);
  const fundo = async () => (await salvo(projeto)).trilhas[0]!.clipes.flatMap((c) => [c.recorte, c.chroma]);
  // The call names only the mode, so these are the values filled in for the default green.
  const verde = { cor: '#00FF00', similaridade: 0.27, suavidade: 0.05, despill: true };

  await chamar(recortarFundo, { projeto, clipe: 0, modo: 'cor' });
  // The refusal comes while the mask is being made, before any edit, so the key colour must still
  // be there.
  assert.match(await recusa(recortarFundo, { projeto, clipe: 0 }), /^arquivo não encontrado/);
  assert.deepEqual(await fundo(), [null, verde]);
  await chamar(recortarFundo, { projeto, clipe: 0, desligar: true });
  assert.deepEqual(await fundo(), [null, null]);
});

test('the mask goes to the clip where it is by then, with a warning when nothing lies below', async (t) => {
  const [comecou, siga] = [join(pastaNova(), 'comecou'), join(pastaNova(), 'siga')];
  const preso = `touch '${comecou}'; until [ -e '${siga}' ]; do sleep 0.05; done; ${recortador()}`;
  const agente = await conectar(comoMac(macCom({ recorte: preso })));
  t.after(agente.fechar);
  const caminho = await video({ segundos: 0.2, largura: 64, altura: 36 });
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 0.2, { caminho, id: 'c1' })] }, {}]);
  const recortar = (args: object) =>
    agente.chamar<{ recorte: { cache: boolean; aviso?: string } }>('recortar_fundo', { projeto, ...args });

  const emCima = recortar({ clipe: 0, suavizar: 3 });
  await esperar('the matte maker', () => existsSync(comecou), PRAZO_LONGO);
  // Moves the clip to the second track while its mask is pending.
  await editar(projeto, ({ trilhas }) => void trilhas[1]!.clipes.push(trilhas[0]!.clipes.pop()!));
  await writeFile(siga, '');
  // The clip now has a video track below it, so no warning is due.
  assert.equal((await emCima).recorte.aviso, undefined);
  const { recorte } = (await salvo(projeto)).trilhas[1]!.clipes[0]!;
  assert.deepEqual([recorte?.suavizar, existsSync(recorte!.mascara)], [3, true]);

  // With the first track gone, the clip's track becomes the lowest.
  await editar(projeto, ({ trilhas }) => void trilhas.shift());
  await agente.chamar('estado_projeto', { projeto });
  const { cache, aviso } = (await recortar({ clipe: 0 })).recorte;
  // The earlier mask is reused although `suavizar` differs, since softening isn't part of making
  // it.
  assert.ok(cache);
  assert.match(aviso!, /trilha de vídeo de BAIXO/);
});
