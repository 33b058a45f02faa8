// The section that every panel of the inspector is built from, and which sections the person keeps folded.

import { chave, IDIOMAS, type Idioma, T, traducao } from '../i18n.ts';
import { guardar, lerJsonGuardado } from '../kit/armazenamento.ts';
import { alvoEm, el, type Filho } from '../kit/el.ts';

const GUARDADO_EM = 'qb-acordeao';

/** The advanced sections. */
const FECHADAS_NA_ESTREIA = [
  chave('Sombras'),
  chave('Médios'),
  chave('Altas'),
  chave('Escopos'),
  chave('Curvas'),
  chave('Perfil da câmera'),
  chave('Tratamento de áudio'),
];

/** The titles of the folded sections, as the panels pass them. Read at the first use. */
let ACORDEAO: Set<string> | undefined;

/** A section with these rows. One without a title has no head, and can't be folded. */
export function bloco(titulo: string, ...linhas: Filho[]): HTMLElement {
  const secao = el('section', { class: 'bloco' }, el('div', { class: 'bloco-corpo' }, ...linhas));
  if (!titulo) return secao;

  ACORDEAO ??= lerAcordeao();
  const fechadas = ACORDEAO;
  const seta = el('i', { 'aria-hidden': true });
  const topo = el('button', { class: 'bloco-topo' }, seta, T(titulo));
  const mostrar = (): void => {
    const fechado = secao.classList.toggle('fechado', fechadas.has(titulo));
    seta.textContent = fechado ? '▸' : '▾';
    topo.ariaExpanded = String(!fechado);
  };
  topo.addEventListener('click', (e) => {
    if (alvoEm(e, '.duvida')) return;
    if (!fechadas.delete(titulo)) fechadas.add(titulo);
    guardar(GUARDADO_EM, JSON.stringify([...fechadas]));
    mostrar();
  });
  mostrar();
  secao.prepend(topo);
  return secao;
}

/** Puts a "?" into the section's head, with the Portuguese `explicacao` as its tooltip. */
export function comDuvida(secao: HTMLElement, explicacao: string): HTMLElement {
  secao.querySelector('.bloco-topo')?.append(el('span', { class: 'duvida', title: T(explicacao) }, '?'));
  return secao;
}

function lerAcordeao(): Set<string> {
  const guardadas = lerJsonGuardado(GUARDADO_EM);
  if (Array.isArray(guardadas)) return new Set(guardadas.filter((titulo) => typeof titulo === 'string'));
  const idiomas = Object.keys(IDIOMAS) as Idioma[];
  return new Set(
    FECHADAS_NA_ESTREIA.flatMap((titulo) => idiomas.map((idioma) => traducao(titulo, idioma) || titulo)),
  );
}
