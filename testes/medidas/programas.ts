// What the outside programs cost before they do any work.

import { exec } from '../../motor/lib/programas/ff.ts';
import { relatorio } from '../../motor/lib/programas/requisitos.ts';
import { sondar } from '../../motor/quobrin.ts';
import { video } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';

export const PROGRAMAS: readonly Medida[] = [
  tempo('iniciar o ffmpeg', () => exec(['-version'])),
  tempo('relatório dos programas', relatorio),
  tempo('sondar um arquivo', async () => sondar(await video())),
];
