// The column of track headers beside the timeline.
//
// A header lives as long as its track and is brought up to date in place. Most redraws come from its own
// controls, which would otherwise lose the focus, the open colour picker or the name being typed.

import type { Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { TL } from '../timeline/estado.ts';
import { type Cabeca, novaCabeca, tipoDe } from './cabeca.ts';
import { elasticarCabecas } from './largura.ts';

let coluna: { regua: HTMLElement; lista: HTMLElement } | undefined;
let cabecas = new Map<string, Cabeca>();

export function pintarCabecasTrilha(): void {
  coluna ??= montarColuna();
  coluna.regua.style.height = `${TL.alturaRegua}px`;
  coluna.lista.style.transform = `translateY(${-TL.deslocamentoY}px)`;

  const antigas = cabecas;
  const contagem = { video: 0, audio: 0, texto: 0 };
  cabecas = new Map();
  const raizes = APP.projeto.trilhas.map((trilha) => {
    const numero = ++contagem[tipoDe(trilha)];
    // A file written by hand may give two tracks one id.
    const chave = cabecas.has(chaveDe(trilha)) ? `${chaveDe(trilha)} ${numero}` : chaveDe(trilha);
    const cabeca = antigas.get(chave) ?? novaCabeca(trilha, pintarCabecasTrilha);
    cabecas.set(chave, cabeca);
    cabeca.pintar(trilha, numero);
    return cabeca.raiz;
  });
  dispor(coluna.lista, raizes);
  elasticarCabecas();
}

function montarColuna(): NonNullable<typeof coluna> {
  const regua = el('div', { class: 'cab-regua' });
  const lista = el('div', { class: 'cabecas' });
  elemento('tl-cabecas').prepend(regua, lista);
  return { regua, lista };
}

function chaveDe({ tipo, id }: Trilha): string {
  return `${tipo} ${id}`;
}
