// The camera profile by which the stage develops a clip: the one that the export will take.

import { detectarPerfil, perfilDaImagem, perfilEscolhido } from '../../../comum/perfil-de-camera.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { estaMedida, infoDe, medirMidia } from '../../app/midias.ts';
import { VISTAS } from '../../app/vistas.ts';
import { reexibir } from '../reexibir.ts';

const perguntados = new Set<string>();

/** Null for a picture that is shown as it stands. */
export function perfilDe({ log, caminho }: Pick<Clipe, 'log' | 'caminho'>): string | null {
  if (!perfilEscolhido(log) && !estaMedida(caminho)) void perguntar(caminho);
  return perfilDaImagem(log, infoDe(caminho));
}

/** Asked for at every frame. Of an old project's files the page knows nothing until it has them measured. */
async function perguntar(caminho: string): Promise<void> {
  if (perguntados.has(caminho)) return;
  perguntados.add(caminho);
  if (!detectarPerfil(await medirMidia(caminho))) return;
  reexibir();
  VISTAS.pintarInspetor();
}
