// The home screen: the first thing that a person sees when the app opens without a project.

import { T } from './i18n.ts';
import { soltarNoInicio } from './inicio/arquivos.ts';
import { aberta, camada, fechar, mostrar } from './inicio/camada.ts';
import { DESTINOS } from './inicio/destinos.ts';
import { INICIO, type Passo } from './inicio/estado.ts';
import { pintarLado } from './inicio/lado.ts';
import { atualizarLista, montarLista } from './inicio/lista.ts';
import { pintarNovo } from './inicio/novo.ts';

export const QINICIO = { abrir, fechar, aberta, pintar, DESTINOS, _estado: INICIO };

/** Resolved when the projects are listed; the screen can be used before that. */
async function abrir(passo: Passo = 'lista'): Promise<void> {
  mostrar();
  Object.assign(camada().raiz, { ariaLabel: T('Início'), ondrop: soltarNoInicio });
  pintarLado(() => ir('lista'));
  await ir(passo);
}

async function ir(passo: Passo): Promise<void> {
  INICIO.passo = passo;
  if (passo === 'novo') pintarNovo(() => ir('lista'));
  else montarLista(() => ir('novo'));
  // Before hundreds of cards stand, which the focus would have laid out at once.
  document.getElementById(passo === 'novo' ? 'ini-nome' : 'ini-novo')?.focus({ preventScroll: true });
  if (passo === 'lista') await atualizarLista();
}

async function pintar(): Promise<void> {
  const nome = document.querySelector<HTMLInputElement>('#ini-nome')?.value;
  if (INICIO.passo === 'novo') pintarNovo(() => ir('lista'), nome);
  else await atualizarLista();
}

/** From the new project to the list, which itself is only left by one of its doors. False anywhere else. */
export function voltarDoNovo(): boolean {
  if (!aberta() || INICIO.passo !== 'novo') return false;
  void ir('lista');
  return true;
}
