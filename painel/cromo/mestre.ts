// The master meter folds away at a click on its title, and stays so from one start to the next.

import { elemento } from '../elementos.ts';
import { guardar, lerGuardado } from '../kit/armazenamento.ts';

const CHAVE = 'qb-master';
const RECOLHIDO = 'recolhido';

export function ligarMestreRecolhivel(): void {
  const mestre = elemento('tl-mestre');
  const titulo = mestre.querySelector('.mestre-titulo');
  const recolher = (sim: boolean): void => {
    mestre.classList.toggle(RECOLHIDO, sim);
    titulo?.setAttribute('aria-expanded', String(!sim));
  };
  recolher(lerGuardado(CHAVE) === RECOLHIDO);
  titulo?.addEventListener('click', () => {
    const sim = !mestre.classList.contains(RECOLHIDO);
    recolher(sim);
    guardar(CHAVE, sim ? RECOLHIDO : '');
  });
}
