// Teaches the engine from what the person does anyway: correcting a caption, and exporting. Nobody waits for
// these requests, and one that fails only loses its lesson.

import { aviso, estado } from '../app/aviso.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { Tf } from '../i18n.ts';
import { todasAsCartelas } from './cartelas.ts';

export async function aprenderComEdicao(antes: string, depois: string): Promise<void> {
  if (!antes || !depois || antes.trim() === depois.trim()) return;
  const aprendidos = (await seResponder(pedir('POST /api/aprendizado', { antes, depois })))?.aprendidos;
  if (!aprendidos?.length) return;
  aviso(Tf('aprendi: {l}', { l: aprendidos.map(({ de, para }) => `${de} → ${para}`).join(' · ') }));
  estado(Tf('aprendi {n} correção(ões) — vou acertar da próxima vez', { n: aprendidos.length }), 'ok');
}

export async function ensinarEstiloAtual(): Promise<void> {
  const cartelas = todasAsCartelas();
  if (cartelas.length) await seResponder(pedir('POST /api/aprendizado', { cartelas }));
}
