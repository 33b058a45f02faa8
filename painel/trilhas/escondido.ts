// Tells of a clip that was laid into the middle of a longer one on its track: neither the stage nor the film shows it.

import { type Clipe, fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import { T } from '../i18n.ts';

/** Empty for a clip that is seen. */
export function noticiaDoEscondido(clipe: Clipe, { tipo, clipes }: Trilha): string {
  const cobre = (outro: Clipe): boolean =>
    outro.inicio < clipe.inicio && fimDoClipe(outro) >= fimDoClipe(clipe);
  return tipo === 'video' && clipes.some(cobre)
    ? T('o clipe mais longo desta trilha o esconde — numa trilha acima ele aparece')
    : '';
}
